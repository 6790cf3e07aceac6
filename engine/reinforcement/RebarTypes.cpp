/*
 * Creates the types of bars, hooks and covers, and works out the hook measures on which bending
 * rests. A bar type may keep its own length and offset for a hook type; where it does not, they
 * follow from the hook's form and the bar's diameter. RebarBendData gathers these for one bar with
 * radii at the inner side, and sizeOf() turns them into the middle-line radii that BarSize takes.
 */
#include "engine/reinforcement/RebarTypes.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

using geo::kPi;

bool HookForm::isPossible() const {
  // The limit above allows for rounding, so that a half turn worked out from degrees still passes.
  // A NaN fails these comparisons and is refused.
  return angle > 0.01 && angle <= kPi + geo::kEqual && factor >= 0 && factor <= 1000;
}
bool HookOfBar::isPossible() const {
  return length >= 0 && length <= geo::kLongest && offset >= 0 && offset <= geo::kLongest;
}

// Fills the element before its name is made unique. The name given is only a proposal, so repeated
// calls do not fail for want of a free one.
template<class T> static ElementId addNamed(ADocument& document, const char* name, auto fill) {
  const Edit<T> made = document.add<T>();
  made->name = name;
  fill(*made);
  makeNameUnique(*made);
  return made->id();
}

// --- hooks

ElementId RebarHookType::create(ADocument& document, double angle, double multiplier) {
  const HookForm form{angle, multiplier};
  // The angle is tested apart from isPossible() so that each exception names its own argument;
  // what fails after this can only be the multiplier.
  if (!(angle > 0.01 && angle <= kPi + geo::kEqual))
    throw ArgumentException("A hook turns by more than 0, and by half a turn at most.", "angle");
  if (!form.isPossible()) throw ArgumentException("There is no such length of a hook.", "multiplier");
  return addNamed<RebarHookType>(document, "Rebar hook", [&](RebarHookType& hook) { hook.form = form; });
}
// Rounds to whole degrees: 1.5 radians, or 85.94 degrees, gives 86.
int RebarHookType::getDegrees() const { return int(std::lround(form.angle * 180 / kPi)); }
bool RebarHookType::isOffsetLengthRequired() const {
  // Quarter and half turns need no offset, within a millionth of a radian; a hook of 135 degrees
  // does.
  return std::abs(form.angle - kPi / 2) > 1e-6 && std::abs(form.angle - kPi) > 1e-6;
}
double RebarHookType::getHookExtensionLength(const RebarBarType& bar) const { return bar.getHookLength(*this); }
void RebarHookType::properties(Properties<RebarHookType>& p) {
  p.add<&RebarHookType::getAngle, &RebarHookType::setAngle>(BuiltInParameter::REBAR_HOOK_ANGLE, &RebarHookType::form);
  p.add<&RebarHookType::getFactor, &RebarHookType::setFactor>(BuiltInParameter::REBAR_HOOK_LINE_LEN_FACTOR,
                                                              &RebarHookType::form);
}

// --- bars

ElementId RebarBarType::create(ADocument& document) {
  return addNamed<RebarBarType>(document, "Rebar", [](RebarBarType&) {});
}
// A hook type without an entry is allowed and automatic, the defaults of HookOfBar. changeHook()
// starts from this copy, so changing one member keeps the others.
HookOfBar RebarBarType::getHook(ElementId hookId) const {
  const auto own = hooks.find(hookId);
  return own == hooks.end() ? HookOfBar() : own->second;
}
double RebarBarType::getHookLength(const RebarHookType& hook) const {
  const HookOfBar own = getHook(hook.id());
  // With a factor of 12, a bar of 0.5 inch gets 6 inches. A length of its own counts as it is,
  // even 0.
  return own.isAutomatic ? hook.getDefaultHookLength(barDiameter) : own.length;
}
double RebarBarType::getHookOffsetLength(const RebarHookType& hook) const {
  const HookOfBar own = getHook(hook.id());
  if (!own.isAutomatic) return own.offset;
  const double angle = hook.form.angle, radius = (getHookBendDiameter(hook.style) + barDiameter) / 2;
  // The bend's rise, then that of the straight piece, then a half diameter at either side. With a
  // bar of 0.5 inch and a pin of 3 inches the radius is 1.75 inches, so a half turn gives 3.5 + 0
  // + 0.5 = 4 inches.
  return radius * (1 - std::cos(angle)) + getHookLength(hook) * std::sin(angle) + barDiameter;
}

// --- covers

ElementId CoverType::create(ADocument& document, const std::string& name, double distance) {
  validateNameString(name, "name");
  if (!(distance >= 0 && distance <= geo::kLongest))
    throw ArgumentException("A cover cannot be less than 0.", "coverDistance");
  const Edit<CoverType> made = document.add<CoverType>();
  made->coverDistance = distance;
  // Unlike addNamed(), this refuses a name that is taken instead of altering it.
  if (!isNameFree(*made, name)) throw ArgumentException("Name must be unique.", "name");
  made->name = name;
  return made->id();
}

void CoverType::properties(Properties<CoverType>& p) { p.add<&CoverType::getName>(BuiltInParameter::COVER_TYPE_NAME); }

// --- bends

RebarBendData::RebarBendData(const RebarBarType& bar, const RebarHookType* hook0, const RebarHookType* hook1,
                             RebarStyle style)
    : bendRadius((style == RebarStyle::StirrupTie ? bar.stirrupTieBendDiameter : bar.standardBendDiameter) / 2),
      barDiameter(bar.barDiameter),
      hookLength0(hook0 ? bar.getHookLength(*hook0) : 0),
      hookLength1(hook1 ? bar.getHookLength(*hook1) : 0),
      hookBendRadius(bar.getHookBendDiameter(style) / 2) {}

BarSize sizeOf(const RebarBendData& b, std::array<const RebarHookType*, 2> hooks,
               std::array<RebarHookOrientation, 2> sides) {
  BarSize size{b.barDiameter, b.bendRadius + b.barDiameter / 2};
  // An end without a hook keeps the defaults of BarSize. The two sides are opposite numbers, so
  // the sign of the angle tells which way the hook turns. The hooks must be those from which the
  // bend data was made, in the same order, or lengths and angles do not match.
  for (std::size_t end = 0; end < 2; ++end)
    if (hooks[end])
      size.hooks[end] = {hooks[end]->form.angle * int(sides[end]), end ? b.hookLength1 : b.hookLength0,
                         b.hookBendRadius + b.barDiameter / 2};
  return size;
}

}  // namespace Vantrel::Engine
