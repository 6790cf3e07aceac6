/*
 * Turns a spacing rule into numbered line positions: lay settles a step and a place to count from,
 * with getParts where the length decides the step, and lists the multiples that reach both
 * borders.
 */
#include "engine/spacing/Spacing.h"
#include <cmath>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

bool Spacing::isPossible() const {
  return isMember(layout) && isMember(justification) && distance >= geo::kShortCurve && std::isfinite(distance) &&
         number >= 1 && std::abs(offset) <= geo::kFarthest;
}

double Spacing::getParts(double length) const {
  using enum SpacingRuleLayout;
  if (layout == FixedNumber) return number;
  // Length 10 at distance 3 makes 4 parts here and 3 for a minimum; kNear keeps a quotient just
  // above 2 from becoming 3.
  if (layout == MaximumSpacing) return std::ceil(length / distance - geo::kNear);
  return layout == MinimumSpacing ? std::floor(length / distance + geo::kNear) : 1;
}

std::optional<std::vector<Spacing::Line>> Spacing::lay(double low, double high, int mostParts) const {
  using enum SpacingRuleLayout;
  const double length = high - low;
  if (layout == None) return std::vector<Line>{{0, low}, {1, high}};
  double step = distance, start = low;
  if (layout != FixedDistance) step = length / std::max(1.0, getParts(length));
  else if (justification != SpacingRuleJustification::Beginning)
    start = justification == SpacingRuleJustification::End ? high : (low + high) / 2;
  start += offset;
  // From 0 to 10 with a fixed distance of 4, centred, start is 5 and the numbers run from -2 to 2:
  // lines at -3, 1, 5, 9, 13.
  const double first = std::floor((low - start) / step + geo::kNear),
               last = std::ceil((high - start) / step - geo::kNear);
  // Put as a negation so that NaN is refused too, and ahead of the casts to int.
  if (!(last - first <= mostParts && std::abs(first) < 1e9 && step >= geo::kShortCurve)) return {};
  std::vector<Line> lines;
  for (int k = int(first); k <= int(last); ++k) lines.push_back({k, start + k * step});
  return lines;
}

}  // namespace Vantrel::Engine
