// What a result is called, what it is counted in, and how it looks.
#pragma once
#include <vector>
#include "engine/elements/FieldType.h"

namespace Vantrel::Engine {

struct ResultUnits {  // in which numbers can be read; none: as they were given
  Arr<std::string> names;
  Arr<double> multipliers;
  int current = 0;
  static constexpr auto members() {
    return std::tuple(&ResultUnits::names, &ResultUnits::multipliers, &ResultUnits::current);
  }
  void setUnits(const std::vector<std::string>& to, const std::vector<double>& factors);
  void setCurrent(int to);
  const std::string& nameAt(int index) const;
  double multiplierAt(int index) const;
  double multiplier() const { return multipliers.empty() ? 1 : multipliers[current]; }
  std::string name() const { return names.empty() ? std::string() : names[current]; }
  bool isPossible() const;
  bool operator==(const ResultUnits& o) const;
};

struct AnalysisResultSchema {
  std::string name{}, description{};
  ElementId analysisDisplayStyleId{};  // invalid: that of the view
  bool isVisible = true;
  double scale = 1;  // of the height of fences and the length of arrows
  ResultUnits units{};
  static constexpr auto members() {
    using Self = AnalysisResultSchema;
    return std::tuple(&Self::name, &Self::description, &Self::analysisDisplayStyleId, &Self::isVisible, &Self::scale,
                      &Self::units);
  }
  AnalysisResultSchema() = default;
  AnalysisResultSchema(const std::string& n, const std::string& d) : name(n), description(d) {}
  void setScale(double to);
  void setUnits(const std::vector<std::string>& names, const std::vector<double>& multipliers) {
    units.setUnits(names, multipliers);
  }
  int getCurrentUnits() const { return units.current; }
  void setCurrentUnits(int to) { units.setCurrent(to); }
  int getNumberOfUnits() const { return units.names.size(); }
  bool isPossible() const;
  bool operator==(const AnalysisResultSchema&) const = default;
};

}  // namespace Vantrel::Engine
