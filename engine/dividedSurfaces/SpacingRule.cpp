#include "engine/dividedSurfaces/SpacingRule.h"
#include <cmath>
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

static constexpr int kMostDivisions = 10000;  // in one direction: a slip of the pen must not fill the memory

bool SpacingRule::isPossible() const {
  return isMember(layout) && isMember(justification) && distance >= geo::kShortCurve && distance <= geo::kFarthest &&
         number >= 1 && number <= kMostDivisions && std::abs(rotation) <= 1000 && std::abs(offset) <= geo::kFarthest &&
         belt >= 0 && belt <= 1;
}

std::vector<SpacingRule::Line> SpacingRule::lay(double low, double high) const {
  using enum SpacingRuleLayout;
  const double length = high - low;
  if (layout == None) return {{0, low}, {1, high}};
  double step = distance, start = low;
  const auto divide = [&](double parts) { step = length / std::max(1.0, parts); };
  if (layout == FixedNumber) divide(number);
  else if (layout == MaximumSpacing) divide(std::ceil(length / distance - geo::kNear));
  else if (layout == MinimumSpacing) divide(std::floor(length / distance + geo::kNear));
  else if (justification != SpacingRuleJustification::Beginning)
    start = justification == SpacingRuleJustification::End ? high : (low + high) / 2;
  start += offset;
  const double first = std::floor((low - start) / step + geo::kNear),
               last = std::ceil((high - start) / step - geo::kNear);
  if (!(last - first <= kMostDivisions && std::abs(first) < 1e9 && step >= geo::kShortCurve))
    throw geo::GeometryError("The lines of the surface lie too close together.");
  std::vector<Line> lines;
  for (int k = int(first); k <= int(last); ++k) lines.push_back({k, start + k * step});
  return lines;
}

}  // namespace Vantrel::Engine
