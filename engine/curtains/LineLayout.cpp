/*
 * Lays the lines of a grid between two borders by a spacing rule, then drops those on or beyond
 * the borders and fails if there are too many.
 */
#include "engine/curtains/LineLayout.h"
#include <cmath>
#include "engine/document/FailureMessage.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

// A distance that is not a number fails the first comparison. No lines at all, a number of 0, is
// allowed.
bool LineLayout::isPossible() const { return distance >= geo::kShortCurve && std::isfinite(distance) && number >= 0; }

static SpacingRuleJustification justificationOf(CurtainGridAlignType from) {
  using enum SpacingRuleJustification;
  return from == CurtainGridAlignType::End ? End : from == CurtainGridAlignType::Center ? Center : Beginning;
}

std::vector<Spacing::Line> LineLayout::lay(double low, double high, CurtainGridAlignType from, double offset) const {
  const bool isCounted = spacing == SpacingRuleLayout::FixedNumber;
  // The number is limited before 1 is added, so that the largest int cannot overflow.
  const Spacing rule{spacing, distance, std::min(number, kMostLines + 1) + 1, justificationOf(from), offset};
  std::optional lines = rule.lay(low, high, kMostLines + 2);  // the outermost ones may lie beside the borders
  if (!lines || (isCounted && number > kMostLines))
    throw ElementFailure(BuiltInFailures::CurtainWallFailures::ExceedMaxDrivenGridlines);
  std::erase_if(*lines, [&](const Spacing::Line& line) {
    const bool isWithin = line.at > low + geo::kShortCurve && line.at < high - geo::kShortCurve;
    return !isWithin || (isCounted && (line.number < 1 || line.number > number));  // moved lines bring no others
  });
  if (spacing == SpacingRuleLayout::FixedDistance && from == CurtainGridAlignType::End)
    for (Spacing::Line& line : *lines) line.number = -line.number;
  return std::move(*lines);
}

}  // namespace Vantrel::Engine
