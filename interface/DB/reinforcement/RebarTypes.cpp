/*
 * Gives add-ins the types that bars are made with, bar types, hook types and cover types, and the
 * bend data of a single bar, as thin wrappers around engine objects. Plain properties go through
 * the get and set templates, which name an engine member or a built-in parameter. Work with
 * arguments runs inside call, which turns wrapped references into engine objects before the lambda
 * sees them. What a bar type says about one type of hooks is kept in a record per hook id, and its
 * setters share changeHook, which checks a changed copy before it stores it. The document's
 * getters at the end collect the types into sets.
 */
#include "interface/DB/reinforcement/RebarTypes.h"
#include "engine/reinforcement/RebarTypes.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil::DB::Structure {

// --- bars

Ref<RebarBarType> RebarBarType::Create(const Ref<DB::Document>& ADoc) {
  // The engine's factory is passed as a function and not called here: create runs it and wraps the
  // result.
  return call([](eng::ADocument& document) { return create<RebarBarType>(document, "", eng::RebarBarType::create); },
              ARG(ADoc));
}
using Bar = eng::RebarBarType;
// The engine member is a template argument, so a getter and its setter have to name the same one.
// These members are all read as double, and a mixed-up pair would still compile.
double RebarBarType::get_MaximumBendRadius() const { return get<&Bar::maximumBendRadius>(this); }
void RebarBarType::set_MaximumBendRadius(double maximumBendRadius) {
  set<&Bar::maximumBendRadius>(this, ARG(maximumBendRadius));
}
double RebarBarType::get_StandardBendDiameter() const { return get<&Bar::standardBendDiameter>(this); }
void RebarBarType::set_StandardBendDiameter(double standardBendDiam) {
  set<&Bar::standardBendDiameter>(this, ARG(standardBendDiam));
}
double RebarBarType::get_StandardHookBendDiameter() const { return get<&Bar::standardHookBendDiameter>(this); }
void RebarBarType::set_StandardHookBendDiameter(double standardHookBendDiam) {
  set<&Bar::standardHookBendDiameter>(this, ARG(standardHookBendDiam));
}
double RebarBarType::get_StirrupTieBendDiameter() const { return get<&Bar::stirrupTieBendDiameter>(this); }
void RebarBarType::set_StirrupTieBendDiameter(double stirrupTieBendDiam) {
  set<&Bar::stirrupTieBendDiameter>(this, ARG(stirrupTieBendDiam));
}
double RebarBarType::get_BarDiameter() const { return get<&Bar::barDiameter>(this); }
void RebarBarType::set_BarDiameter(double barDiam) { set<&Bar::barDiameter>(this, ARG(barDiam)); }

// Finds a hook type in the document that the bar type itself belongs to, so an id from elsewhere,
// or of another kind of element, ends in an exception. The name in it is fixed: it fits because
// the public methods that come here call their parameter hookId.
static const eng::RebarHookType& hookAt(const Bar& bar, ElementId hookId) {
  const auto* hook = bar.document().find<eng::RebarHookType>(hookId);
  if (!hook) throw Exceptions::ArgumentException("The document has no such type of hooks.", "hookId");
  return *hook;
}
// Changes one field of what a bar type says about a hook type. The order matters: find the hook,
// copy the record, change and check the copy, and only then open the bar type for editing. A
// refused value therefore leaves the type as it was. For example, SetHookLength with 0.5 stores a
// length of 0.5 and turns the calculation off in the same step.
template<auto member> static void changeHook(const RebarBarType* self, const Arg<ElementId>& hookId, auto value) {
  call(
      [&](ElementId id) {
        // Called for its exception alone; the hook it returns is not needed. Without it, a record
        // could be stored under an id that names no hook.
        hookAt(engine(self), id);
        eng::HookOfBar changed = engine(self).getHook(id);
        changed.*member = value;
        // Lengths and offsets come as double, permissions and switches as bool. A length given by
        // hand has to end the calculation, while a bool must leave that switch to its own setter.
        if constexpr (std::is_same_v<decltype(value), double>) changed.isAutomatic = false;
        // The whole record is checked, not just the new field, so a bool setter can be refused
        // here too.
        if (!changed.isPossible()) throw Exceptions::ArgumentException("There is no such length.", "");
        // The record is stored whole under the hook's id and replaces what stood there.
        edit(self)->hooks[id] = changed;
      },
      hookId);
}
// Reads the record by id alone. The two length getters below need the hook type itself, so they go
// through hookAt and refuse an unknown id.
bool RebarBarType::GetHookPermission(ElementId hookId) const {
  return call([&](ElementId id) { return engine(this).getHook(id).isAllowed; }, ARG(hookId));
}
// Whether lengths are calculated stays as it is, since the value is a bool.
void RebarBarType::SetHookPermission(ElementId hookId, bool permission) {
  changeHook<&eng::HookOfBar::isAllowed>(this, ARG(hookId), permission);
}
bool RebarBarType::GetAutoCalcHookLengths(ElementId hookId) const {
  return call([&](ElementId id) { return engine(this).getHook(id).isAutomatic; }, ARG(hookId));
}
// Only the switch changes. A length and an offset stored earlier stay in the record, whichever way
// it is turned.
void RebarBarType::SetAutoCalcHookLengths(ElementId hookId, bool autoCalculated) {
  changeHook<&eng::HookOfBar::isAutomatic>(this, ARG(hookId), autoCalculated);
}
// The engine is asked for the length instead of the record's field, because the answer depends on
// the hook type while lengths are calculated.
double RebarBarType::GetHookLength(ElementId hookId) const {
  return call([&](ElementId id) { return engine(this).getHookLength(hookAt(engine(this), id)); }, ARG(hookId));
}
void RebarBarType::SetHookLength(ElementId hookId, double hookLength) {
  changeHook<&eng::HookOfBar::length>(this, ARG(hookId), hookLength);
}
// Works as GetHookLength does, with the hook type looked up first.
double RebarBarType::GetHookOffsetLength(ElementId hookId) const {
  return call([&](ElementId id) { return engine(this).getHookOffsetLength(hookAt(engine(this), id)); }, ARG(hookId));
}
// This turns off the one switch that length and offset share, so afterwards the hook's length is
// no longer calculated either.
void RebarBarType::SetHookOffsetLength(ElementId hookId, double newLength) {
  changeHook<&eng::HookOfBar::offset>(this, ARG(hookId), newLength);
}

// --- hooks and covers

using Hook = eng::RebarHookType;
Ref<RebarHookType> RebarHookType::Create(const Ref<DB::Document>& doc, double angle, double multiplier) {
  return call(
      [&](eng::ADocument& document) {
        // The factory takes more than the document, so a lambda carries the angle, in radians, and
        // the multiplier along.
        return create<RebarHookType>(document, "",
                                     [&](eng::ADocument& in) { return Hook::create(in, angle, multiplier); });
      },
      ARG(doc));
}
RebarStyle RebarHookType::get_Style() const { return get<&Hook::style>(this); }
void RebarHookType::set_Style(RebarStyle style) {
  // An enumeration can hold a number that is none of its members, so the value is checked before
  // set passes it on.
  call([&] { requireMember(style, "style"); });
  set<&Hook::style>(this, ARG(style));
}
double RebarHookType::get_HookAngle() const { return get<&Hook::getAngle>(this); }
// Written through the built-in parameter, though read straight from the engine. The multiplier
// below is split in the same way, so each of these two properties has one way in and another way
// out.
void RebarHookType::set_HookAngle(double hookAngle) { set<BuiltInParameter::REBAR_HOOK_ANGLE>(this, ARG(hookAngle)); }
double RebarHookType::get_StraightLineMultiplier() const { return get<&Hook::getFactor>(this); }
void RebarHookType::set_StraightLineMultiplier(double straightLineMultiplier) {
  set<BuiltInParameter::REBAR_HOOK_LINE_LEN_FACTOR>(this, ARG(straightLineMultiplier));
}
bool RebarHookType::IsOffsetLengthRequired() const { return get<&Hook::isOffsetLengthRequired>(this); }
// The diameter is a plain number and captured by the lambda, so there is no argument to unwrap.
double RebarHookType::GetDefaultHookLength(double barDiameter) const {
  return call([&] { return engine(this).getDefaultHookLength(barDiameter); });
}
// The extension depends on both types: the hook type is this one, and the bar type arrives already
// unwrapped.
double RebarHookType::GetHookExtensionLength(const Ref<RebarBarType>& barType) const {
  return call(
      this, [&](const Bar& bar) { return engine(this).getHookExtensionLength(bar); }, ARG(barType));
}

Ref<RebarCoverType> RebarCoverType::Create(const Ref<DB::Document>& doc, const String& name, double coverDistance) {
  return call(
      [&](eng::ADocument& document, const std::string& called) {
        // The name arrives as the engine's kind of string. The factory runs inside this call, so
        // capturing it by reference is enough.
        return create<RebarCoverType>(
            document, "", [&](eng::ADocument& in) { return eng::CoverType::create(in, called, coverDistance); });
      },
      ARG(doc), ARG(name));
}
double RebarCoverType::get_CoverDistance() const { return get<&eng::CoverType::coverDistance>(this); }
void RebarCoverType::set_CoverDistance(double coverDistance) {
  set<&eng::CoverType::coverDistance>(this, ARG(coverDistance));
}

// --- one bar

using Bends = eng::RebarBendData;
RebarBendData::RebarBendData() : Owning(make<Bends>()) {}
// The engine's object is built in the initializer, because the base class has to own it from the
// start. OPTIONAL lets a hook be null, and the engine then gets a null pointer for that end; the
// bar type has no such way out.
RebarBendData::RebarBendData(const Ref<RebarBarType>& barType, const Ref<RebarHookType>& hookType0,
                             const Ref<RebarHookType>& hookType1, RebarStyle style)
    : Owning(callChecked(
          [&](const Bar& bar, const Hook* hook0, const Hook* hook1) {
            // Checked before the object is built from it.
            requireMember(style, "style");
            // The new object goes into its owner at once, so nothing else has to free it.
            return Owner<Bends>(new Bends(bar, hook0, hook1, style));
          },
          ARG(barType), OPTIONAL(hookType0), OPTIONAL(hookType1))) {}
// These properties belong to a loose object and not to an element, so setting them changes no
// document.
double RebarBendData::get_BendRadius() const { return get<&Bends::bendRadius>(this); }
void RebarBendData::set_BendRadius(double bendRadius) { set<&Bends::bendRadius>(this, ARG(bendRadius)); }
double RebarBendData::get_BarDiameter() const { return get<&Bends::barDiameter>(this); }
void RebarBendData::set_BarDiameter(double barDiameter) { set<&Bends::barDiameter>(this, ARG(barDiameter)); }
double RebarBendData::get_HookLength0() const { return get<&Bends::hookLength0>(this); }
void RebarBendData::set_HookLength0(double hookLength0) { set<&Bends::hookLength0>(this, ARG(hookLength0)); }
double RebarBendData::get_HookLength1() const { return get<&Bends::hookLength1>(this); }
void RebarBendData::set_HookLength1(double hookLength1) { set<&Bends::hookLength1>(this, ARG(hookLength1)); }
double RebarBendData::get_HookBendRadius() const { return get<&Bends::hookBendRadius>(this); }
void RebarBendData::set_HookBendRadius(double hookBendRadius) {
  set<&Bends::hookBendRadius>(this, ARG(hookBendRadius));
}

}  // namespace Vantrel::Tarsil::DB::Structure
namespace Vantrel::Tarsil::DB {

// The first type given to collect is the set to fill, the second the kind of element to look for.
// The two getters below differ in these alone.
Ref<Structure::RebarBarTypeSet> Document::get_RebarBarTypes() const {
  return call([&] { return collect<Structure::RebarBarTypeSet, Structure::RebarBarType>(engine(this)); });
}
Ref<Structure::RebarHookTypeSet> Document::get_RebarHookTypes() const {
  return call([&] { return collect<Structure::RebarHookTypeSet, Structure::RebarHookType>(engine(this)); });
}
Ref<Structure::RebarCoverTypeSet> Document::get_RebarCoverTypes() const {
  return call([&] { return collect<Structure::RebarCoverTypeSet, Structure::RebarCoverType>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
