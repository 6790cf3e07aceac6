/*
 * Works out how much of a connected load is needed. Ranges are checked when they are added or set,
 * and kept in order of their lower, then their upper ends. getDemand looks up the count or the
 * load, whichever the rule asks for, and the factor comes from a single range or, for the rules
 * per portion, from an average over the ranges.
 */
#include "engine/demand/ElectricalDemandFactorDefinition.h"
#include <cmath>
#include "engine/demand/createNamed.h"

namespace Vantrel::Engine {

bool ElectricalDemandFactorValue::isPossible() const {
  // The unlimited upper end is the largest double and so still finite: it passes, while infinity
  // and NaN do not.
  return std::isfinite(minRange) && std::isfinite(maxRange) && std::isfinite(factor) && minRange <= maxRange &&
         factor >= 0;
}

ElementId ElectricalDemandFactorDefinition::create(ADocument& document, const std::string& name) {
  return createNamed<ElectricalDemandFactorDefinition>(document, name);
}

static void requireRange(const ElectricalDemandFactorValue& value, const char* argName) {
  if (!value.isPossible())
    throw ArgumentException("A range leads from a number to one that is not below it, and has a factor from 0 on.",
                            argName);
}
void ElectricalDemandFactorDefinition::addValue(const ElectricalDemandFactorValue& value) {
  requireRange(value, "dfValue");
  values.insert(value);
}
void ElectricalDemandFactorDefinition::setValues(const Values& all) {
  // Each is checked before any is taken over, so a refusal leaves the old values in place.
  for (const ElectricalDemandFactorValue& value : all) requireRange(value, "values");
  values = all;
}

// --- the factor

double ElectricalDemandFactorDefinition::getApplicableDemandFactor(double numberOrLoad) const {
  using enum Rule;
  if (values.empty()) return 1;
  if (ruleType == Constant) return values.begin()->factor;
  if (numberOrLoad > 0 && (ruleType == QuantityTablePerPortion || ruleType == LoadTablePerPortion))
    return getFactorByPortions(numberOrLoad);
  // Both ends belong to a range, so where two share a boundary the earlier in order gives the
  // factor.
  const auto found = std::find_if(values.begin(), values.end(), [&](const auto& v) { return v.holds(numberOrLoad); });
  return found == values.end() ? 1 : found->factor;
}

// Things are counted: the first of a range belongs to it as a whole.
double ElectricalDemandFactorDefinition::getFactorByPortions(double numberOrLoad) const {
  // With 1 to 10 at 1 and 11 to 20 at 0.5, 15 things need 15 + 5 * (0.5 - 1) = 12.5, a factor of
  // 0.83. Taking 1 off each lower end closes the gap between 10 and 11.
  const double first = ruleType == Rule::QuantityTablePerPortion ? 1 : 0;
  double needed = numberOrLoad, reached = 0;
  for (const ElectricalDemandFactorValue& v : values) {
    const double from = std::max(reached, v.minRange - first), to = std::min(numberOrLoad, v.maxRange);
    if (to <= from) continue;
    needed += (to - from) * (v.factor - 1);
    reached = to;
  }
  return needed / numberOrLoad;
}

double ElectricalDemandFactorDefinition::getDemand(double load, int count) const {
  const bool counts = ruleType == Rule::QuantityTable || ruleType == Rule::QuantityTablePerPortion;
  // The additional load is added after the factor, so it is not reduced by it.
  return load * getApplicableDemandFactor(counts ? count : load) + (includeAdditionalLoad ? additionalLoad : 0);
}

}  // namespace Vantrel::Engine
