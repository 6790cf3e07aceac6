/*
 * Checks the units and the scale of a result. The setters refuse bad values before they change
 * anything; isPossible asks for the same of a whole schema, whose members can also be set
 * directly.
 */
#include "engine/results/AnalysisResultSchema.h"
#include <algorithm>
#include <cmath>
#include "foundation/utf8.h"

namespace Vantrel::Engine {

// The legend divides by it, so 0 cannot be allowed. Negative ones can.
static bool isMultiplier(double factor) { return std::isfinite(factor) && factor != 0; }

void ResultUnits::setUnits(const std::vector<std::string>& to, const std::vector<double>& factors) {
  if (to.size() != factors.size()) throw ArgumentsInconsistentException("There must be one multiplier for each name.");
  if (!std::ranges::all_of(factors, isMultiplier))
    throw ArgumentOutOfRangeException("multipliers", "A multiplier is a number other than 0.");
  names = to;
  multipliers = factors;
  // The old choice might lie beyond the end of a shorter list.
  current = 0;
}
void ResultUnits::setCurrent(int to) {
  // Without names 0 is still allowed, as the first value is 0 and multiplier() then gives 1.
  if (to < 0 || to >= std::max(names.size(), 1))
    throw ArgumentOutOfRangeException("currentUnits", "There are no such units.");
  current = to;
}
// Stricter than setCurrent: in an empty list not even 0 is there to be read.
static void requireIndex(const Arr<std::string>& names, int index) {
  if (index < 0 || index >= names.size()) throw ArgumentOutOfRangeException("index", "There are no such units.");
}
const std::string& ResultUnits::nameAt(int index) const {
  requireIndex(names, index);
  return names[index];
}
double ResultUnits::multiplierAt(int index) const {
  requireIndex(names, index);
  return multipliers[index];
}
bool ResultUnits::isPossible() const {
  // name() and multiplier() read both lists at current without asking, so the sizes must agree.
  return names.size() == multipliers.size() && current >= 0 && current < std::max(names.size(), 1) &&
         std::ranges::all_of(multipliers, isMultiplier) && std::ranges::all_of(names, isUtf8);
}
bool ResultUnits::operator==(const ResultUnits& o) const {
  return current == o.current && std::ranges::equal(names, o.names) && std::ranges::equal(multipliers, o.multipliers);
}

void AnalysisResultSchema::setScale(double to) {
  // The negation refuses what is not a number as well.
  if (!(to > 0 && to <= 1e6)) throw ArgumentOutOfRangeException("scale", "A scale is above 0.");
  scale = to;
}
bool AnalysisResultSchema::isPossible() const {
  return isUtf8(name) && isUtf8(description) && scale > 0 && scale <= 1e6 && units.isPossible();
}

}  // namespace Vantrel::Engine
