// Each type of a new project is made in round measures of the units in which that shows its own, and named after them.
#pragma once
#include <cstdio>
#include <initializer_list>
#include <string>
#include "engine/drawing/Drawing.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {

struct RoundLength {
  double inches, millimetres;
};
struct RoundLengths {
  const Tarsil::DB::DisplayUnit system;
  double operator()(RoundLength m) const {
    return system == Tarsil::DB::DisplayUnit::METRIC ? m.millimetres * kMillimetre : m.inches / 12;
  }
  std::string name(const char* what, std::initializer_list<double> sizes) const {
    const bool metric = system == Tarsil::DB::DisplayUnit::METRIC;
    std::string all = what;
    for (const double& size : sizes) {
      char text[32];
      std::snprintf(text, sizeof text, "%.4g", metric ? size / kMillimetre : size * 12);
      if (!all.empty()) all += &size == sizes.begin() ? " " : " x ";
      all += text;
    }
    return all + (metric ? " mm" : " in");
  }
};

}  // namespace Vantrel::Engine
