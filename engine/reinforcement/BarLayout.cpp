/*
 * Turns a layout rule into a number of positions and the step between them. lay does so for each
 * rule, and the counts build on it; getLength needs the rule alone.
 */
#include "engine/reinforcement/BarLayout.h"
#include <algorithm>
#include "engine/geometry/vec.h"
#include "engine/spacing/Spacing.h"

namespace Vantrel::Engine {

BarLayout::Row BarLayout::lay(double diameter) const {
  using enum RebarLayoutRule;
  if (rule == Single) return {};
  if (rule == NumberWithSpacing) return {double(number), number > 1 ? spacing : 0};
  const bool isClear = rule == MinimumClearSpacing;
  Spacing words;
  words.layout = rule == FixedNumber ? SpacingRuleLayout::FixedNumber
                 : isClear           ? SpacingRuleLayout::MinimumSpacing
                                     : SpacingRuleLayout::MaximumSpacing;
  // A clear spacing lies between surfaces, the step between middles: 0.5 clear with a diameter of
  // 0.1 makes 0.6.
  words.distance = isClear ? spacing + diameter : spacing;
  words.number = number - 1;
  const double parts = words.getParts(length);
  return {parts + 1, parts > 0 ? length / parts : 0};
}

int BarLayout::getPositions(double diameter) const {
  const Row row = lay(diameter);
  // Tested while still a double, since a huge number would not fit an int.
  return row.isTooMany() ? 0 : int(row.positions);
}

int BarLayout::getQuantity(double diameter) const {
  const int n = getPositions(diameter);
  // A single bar stays whatever hasFirst and hasLast say, as in eachBar.
  return n <= 1 ? n : std::max(0, n - !hasFirst - !hasLast);
}

double BarLayout::getLength() const {
  if (rule == RebarLayoutRule::Single) return 0;
  return rule == RebarLayoutRule::NumberWithSpacing ? (number - 1) * spacing : length;
}

bool BarLayout::isPossible() const {
  return isMember(rule) && number >= 1 && spacing > 0 && spacing <= geo::kLongest && length >= 0 &&
         length <= geo::kLongest;
}

}  // namespace Vantrel::Engine
