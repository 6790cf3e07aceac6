// How much of what is connected is ever needed at once.
#pragma once
#include <limits>
#include "engine/document/ADocument.h"
#include "runtime/enumerations/Circuits.h"

namespace Vantrel::Engine {

using Tarsil::DB::Electrical::ElectricalDemandFactorRule;

// The share that is needed of so many things, or of such a load, both ends included.
struct ElectricalDemandFactorValue {
  static constexpr double unlimited = std::numeric_limits<double>::max();
  double minRange = 0, maxRange = unlimited, factor = 1;
  static constexpr auto members() {
    using V = ElectricalDemandFactorValue;
    return std::tuple(&V::minRange, &V::maxRange, &V::factor);
  }
  void setMaxRangeToUnlimited() { maxRange = unlimited; }
  bool holds(double number) const { return minRange <= number && number <= maxRange; }
  bool isPossible() const;
  // A range has one factor.
  friend bool operator<(const ElectricalDemandFactorValue& a, const ElectricalDemandFactorValue& b) {
    return std::pair(a.minRange, a.maxRange) < std::pair(b.minRange, b.maxRange);
  }
};

// What none of its ranges covers counts in full.
class ElectricalDemandFactorDefinition : public ElementClass<ElectricalDemandFactorDefinition, Element> {
public:
  using Rule = ElectricalDemandFactorRule;
  using Values = kvx::set<ElectricalDemandFactorValue>;
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(Rule, ruleType);
  FIELD(Values, values);
  FIELD(double, additionalLoad);  // that is needed besides
  FIELD(bool, includeAdditionalLoad);

  static ElementId create(ADocument& document, const std::string& name);  // refuses one that is taken
  ElementId getCategoryId() const override { return BuiltInCategory::OST_ElectricalDemandFactorDefinitions; }
  std::string getName() const override { return name; }

  void clearValues() { values.clear(); }
  void addValue(const ElectricalDemandFactorValue& value);  // as the next, refuses a range that is none
  void setValues(const Values& all);
  void removeValue(const ElectricalDemandFactorValue& value) { values.erase(value); }
  int getValuesCount() const { return int(values.size()); }
  double getApplicableDemandFactor(double numberOrLoad) const;
  double getDemand(double load, int count) const;  // of so many things that need as much together
private:
  double getFactorByPortions(double numberOrLoad) const;
};

}  // namespace Vantrel::Engine
