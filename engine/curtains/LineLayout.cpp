#include "engine/curtains/LineLayout.h"
#include "engine/document/FailureMessage.h"

namespace Vantrel::Engine {

// Cells of equal size, as wide as the rule allows.
static int linesFor(const LineLayout& rule, double length) {
  const double cells = length / rule.distance;
  if (rule.spacing == LineSpacing::MaximumSpacing) return int(std::ceil(cells - geo::kNear)) - 1;
  if (rule.spacing == LineSpacing::MinimumSpacing) return int(std::floor(cells + geo::kNear)) - 1;
  return rule.number;
}

std::vector<LineLayout::Mark> LineLayout::marks(double length, CurtainGridAlignType from, double offset) const {
  std::vector<Mark> marks;
  if (spacing == LineSpacing::None) return marks;
  const double step = spacing == LineSpacing::FixedNumber ? length / (number + 1.0) : distance;
  if (!(length <= step * (kMostLines + 1)) || (spacing == LineSpacing::FixedNumber && number > kMostLines))
    throw ElementFailure(BuiltInFailures::CurtainWallFailures::ExceedMaxDrivenGridlines);
  const auto add = [&](int number, double at) {
    if (at > geo::kShortCurve && at < length - geo::kShortCurve) marks.push_back({number, at});
  };
  if (spacing == LineSpacing::FixedDistance) {
    const bool backwards = from == CurtainGridAlignType::End;
    const double anchor = offset + (backwards ? length : from == CurtainGridAlignType::Center ? length / 2 : 0);
    const int first = int(std::floor(-anchor / distance)), last = int(std::ceil((length - anchor) / distance));
    for (int k = first; k <= last; ++k) add(backwards ? -k : k, anchor + k * distance);
  } else {
    const int lines = linesFor(*this, length);
    for (int k = 1; k <= lines; ++k) add(k, offset + length * k / (lines + 1));
  }
  return marks;
}

}  // namespace Vantrel::Engine
