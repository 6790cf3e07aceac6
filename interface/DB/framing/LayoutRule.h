// How a beam system spreads its beams. A rule is a value: a system takes one over, and gives out copies.
#pragma once
#include "runtime/enumerations/Framing.h"
#include "runtime/Object.h"
#include "runtime/Property.h"

namespace Vantrel::Tarsil::DB {

class LayoutRule : public APIObject {
protected:
  LayoutRule() = default;
};

class LayoutRuleFixedDistance : public LayoutRule {
  double spacing_ = 0;
public:
  LayoutRuleFixedDistance(double spacing, BeamSystemJustifyType justifyType);
  double get_Spacing() const { return spacing_; }  // from beam to beam
  void set_Spacing(double value);
  STORED(BeamSystemJustifyType, JustifyType, {});  // from where it is measured
};

class LayoutRuleFixedNumber : public LayoutRule {
  int numberOfLines_ = 1;
public:
  explicit LayoutRuleFixedNumber(int numberOfLines);
  int get_NumberOfLines() const { return numberOfLines_; }
  void set_NumberOfLines(int value);
};

class LayoutRuleMaximumSpacing : public LayoutRule {
  double spacing_ = 0;
public:
  explicit LayoutRuleMaximumSpacing(double spacing);
  double get_Spacing() const { return spacing_; }
  void set_Spacing(double value);
};

class LayoutRuleClearSpacing : public LayoutRule {
  double spacing_ = 0;
public:
  LayoutRuleClearSpacing(double spacing, BeamSystemJustifyType justifyType);
  double get_Spacing() const { return spacing_; }  // between the sides of two beams
  void set_Spacing(double value);
  STORED(BeamSystemJustifyType, JustifyType, {});
};

}  // namespace Vantrel::Tarsil::DB
