// Each type of a new project is made in round measures of the units in which it shows its own, and named after them.
#pragma once
#include <initializer_list>
#include <string>
#include "engine/paper/Drawing.h"
#include "foundation/digits.h"
#include "runtime/Units.h"

namespace Vantrel::Engine {

struct RoundLength {
  double inches, millimetres;
};
struct RoundLengths {
  const Tarsil::DB::DisplayUnit system;
  bool isMetric() const { return system == Tarsil::DB::DisplayUnit::METRIC; }
  double operator()(RoundLength m) const { return isMetric() ? m.millimetres * kMillimetre : m.inches / 12; }
  std::string name(const char* what, std::initializer_list<double> sizes) const {
    std::string all = what;
    for (const double& size : sizes) {
      if (!all.empty()) all += &size == sizes.begin() ? " " : " x ";
      all += toDigits(isMetric() ? size / kMillimetre : size * 12, 4);
    }
    return all + (isMetric() ? " mm" : " in");
  }
};

}  // namespace Vantrel::Engine
