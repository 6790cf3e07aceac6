// What bars have in common: their sizes and the bends that these allow, hooks, covers.
#pragma once
#include "engine/reinforcement/BarLine.h"
#include "engine/types/ElementType.h"
#include "runtime/enumerations/Reinforcement.h"

namespace Vantrel::Engine {

using Tarsil::DB::Structure::RebarHookOrientation, Tarsil::DB::Structure::RebarStyle;

class RebarBarType;

inline RebarHookOrientation opposite(RebarHookOrientation side) { return RebarHookOrientation(-int(side)); }

struct HookForm {
  double angle = geo::kPi / 2;  // by which the bar turns there
  double factor = 12;           // of the bar's diameter: the straight piece behind the bend
  bool isPossible() const;
  static constexpr auto members() { return std::tuple(&HookForm::angle, &HookForm::factor); }
};

class RebarHookType : public ElementClass<RebarHookType, ElementType> {
public:
  FIELD(RebarStyle, style, {}, BuiltInParameter::REBAR_HOOK_STYLE);
  FIELD(HookForm, form);

  static ElementId create(ADocument& document, double angle, double multiplier);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Rebar; }
  std::string getFamilyName() const override { return "Rebar hook"; }
  double getAngle() const { return form.angle; }
  void setAngle(double angle) { form.angle = angle; }
  double getFactor() const { return form.factor; }
  void setFactor(double factor) { form.factor = factor; }
  int getDegrees() const;
  bool isOffsetLengthRequired() const;  // its tip runs neither across the bar nor along it
  double getDefaultHookLength(double barDiameter) const { return form.factor * barDiameter; }
  double getHookExtensionLength(const RebarBarType& bar) const;
  static void properties(Properties<RebarHookType>& p);
};

struct HookOfBar {  // what a type of bars says of a type of hooks
  bool isAllowed = true, isAutomatic = true;
  double length = 0, offset = 0;  // of its own, where they are not worked out
  bool isPossible() const;
  static constexpr auto members() {
    return std::tuple(&HookOfBar::isAllowed, &HookOfBar::isAutomatic, &HookOfBar::length, &HookOfBar::offset);
  }
};

class RebarBarType : public ElementClass<RebarBarType, ElementType> {
public:
  // Bends are measured at their inner side, as the pin is thick around which they are made.
  FIELD(double, barDiameter, 0.5 / 12, {BuiltInParameter::REBAR_BAR_DIAMETER, Limit::Size});
  FIELD(double, standardBendDiameter, 3.0 / 12, {BuiltInParameter::REBAR_STANDARD_BEND_DIAMETER, Limit::Size});
  FIELD(double, standardHookBendDiameter, 3.0 / 12, {BuiltInParameter::REBAR_STANDARD_HOOK_BEND_DIAMETER, Limit::Size});
  FIELD(double, stirrupTieBendDiameter, 2.0 / 12, {BuiltInParameter::REBAR_BAR_STIRRUP_BEND_DIAMETER, Limit::Size});
  FIELD(double, maximumBendRadius, 60, {BuiltInParameter::REBAR_BAR_MAXIMUM_BEND_RADIUS, Limit::Size});
  using Hooks = kvx::map<ElementId, HookOfBar>;
  FIELD(Hooks, hooks, {}, Link::Uses);  // those that it says something of

  static ElementId create(ADocument& document);
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Rebar; }
  std::string getFamilyName() const override { return "Rebar"; }
  HookOfBar getHook(ElementId hookId) const;
  double getHookLength(const RebarHookType& hook) const;
  double getHookOffsetLength(const RebarHookType& hook) const;  // how far its tip lies from the bar, outside to outside
  double getHookBendDiameter(RebarStyle style) const {
    return style == RebarStyle::StirrupTie ? stirrupTieBendDiameter : standardHookBendDiameter;
  }
  template<auto member> void changeHook(ElementId hookId, const auto& value) {
    HookOfBar hook = getHook(hookId);
    hook.*member = value;
    hooks[hookId] = hook;
  }
};

class CoverType : public ElementClass<CoverType, ElementType> {
public:
  FIELD(double, coverDistance, 1.5 / 12, {BuiltInParameter::COVER_TYPE_LENGTH, Limit::Offset});

  static ElementId create(ADocument& document, const std::string& name, double distance);
  // Of those who say nothing else: the document's first one. Null: it has none.
  static const CoverType* getUsual(const ADocument& document) { return document.only<CoverType>(); }
  ElementId getCategoryId() const override { return BuiltInCategory::OST_CoverType; }
  std::string getFamilyName() const override { return "Rebar cover"; }
  static void properties(Properties<CoverType>& p);
};

// How one bar is bent, apart from any model.
struct RebarBendData {
  double bendRadius = 0, barDiameter = 0;  // radii are those of the inner side
  double hookLength0 = 0, hookLength1 = 0, hookBendRadius = 0;
  RebarBendData() = default;
  RebarBendData(const RebarBarType& bar, const RebarHookType* hook0, const RebarHookType* hook1, RebarStyle style);
};
// With hooks that turn to these sides.
BarSize sizeOf(const RebarBendData& bends, std::array<const RebarHookType*, 2> hooks,
               std::array<RebarHookOrientation, 2> sides);

}  // namespace Vantrel::Engine
