#include "interface/DB/framing/LayoutRule.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

// What is no such number is refused, too.
static void setSpacing(double& to, double value, double least) {
  call([&] {
    if (!(value >= least && value < 30000.0)) throw Exceptions::ArgumentException("", "", FunctionId::ofMember());
    to = value;
  });
}
static constexpr double kLeast = 1e-09;

LayoutRuleFixedDistance::LayoutRuleFixedDistance(double spacing, BeamSystemJustifyType justifyType)
    : m_JustifyType(justifyType) {
  set_Spacing(spacing);
}
void LayoutRuleFixedDistance::set_Spacing(double value) { setSpacing(spacing_, value, kLeast); }

LayoutRuleFixedNumber::LayoutRuleFixedNumber(int numberOfLines) { set_NumberOfLines(numberOfLines); }
void LayoutRuleFixedNumber::set_NumberOfLines(int value) {
  call([&] {
    if (value <= 0) throw Exceptions::ArgumentException("", "", FunctionId::ofMember());
    numberOfLines_ = value;
  });
}

LayoutRuleMaximumSpacing::LayoutRuleMaximumSpacing(double spacing) { set_Spacing(spacing); }
void LayoutRuleMaximumSpacing::set_Spacing(double value) { setSpacing(spacing_, value, kLeast); }

LayoutRuleClearSpacing::LayoutRuleClearSpacing(double spacing, BeamSystemJustifyType justifyType)
    : m_JustifyType(justifyType) {
  set_Spacing(spacing);
}
void LayoutRuleClearSpacing::set_Spacing(double value) { setSpacing(spacing_, value, 0); }

}  // namespace Vantrel::Tarsil::DB
