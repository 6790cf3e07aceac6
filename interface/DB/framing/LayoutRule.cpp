/*
 * Checks the numbers that describe how beams are spread. Constructors go through the setters, so a
 * rule cannot be made with a number that its setter would refuse.
 */
#include "interface/DB/framing/LayoutRule.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

// What is no such number is refused, too.
static void setSpacing(double& to, const Arg<double>& value, double least) {
  call(
      [&](double spacing) {
        // Written as a negation because comparisons with NaN are false, so NaN is refused as well.
        // The upper bound itself is refused, the lower one accepted, and the old value stays if
        // this throws.
        if (!(spacing >= least && spacing < 30000.0))
          throw Exceptions::ArgumentException("", "", FunctionId::ofMember());
        to = spacing;
      },
      value);
}
static constexpr double kLeast = 1e-09;

LayoutRuleFixedDistance::LayoutRuleFixedDistance(double spacing, BeamSystemJustifyType justifyType)
    : m_JustifyType(justifyType) {
  set_Spacing(spacing);
}
void LayoutRuleFixedDistance::set_Spacing(double value) { setSpacing(spacing_, ARG(value), kLeast); }

LayoutRuleFixedNumber::LayoutRuleFixedNumber(int numberOfLines) { set_NumberOfLines(numberOfLines); }
void LayoutRuleFixedNumber::set_NumberOfLines(int value) {
  call([&] {
    if (value <= 0) throw Exceptions::ArgumentException("", "", FunctionId::ofMember());
    numberOfLines_ = value;
  });
}

LayoutRuleMaximumSpacing::LayoutRuleMaximumSpacing(double spacing) { set_Spacing(spacing); }
void LayoutRuleMaximumSpacing::set_Spacing(double value) { setSpacing(spacing_, ARG(value), kLeast); }

LayoutRuleClearSpacing::LayoutRuleClearSpacing(double spacing, BeamSystemJustifyType justifyType)
    : m_JustifyType(justifyType) {
  set_Spacing(spacing);
}
// Zero is allowed because this is the gap between sides: at 0 the beams touch, whereas 0 between
// their axes would put them all in one place.
void LayoutRuleClearSpacing::set_Spacing(double value) { setSpacing(spacing_, ARG(value), 0); }

}  // namespace Vantrel::Tarsil::DB
