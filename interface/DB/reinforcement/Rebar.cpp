/*
 * Passes calls on a set of bars to the engine's Rebar and hands the results back as interface
 * objects. The two creators check their arguments and then build the set inside create; setters do
 * their work through change or setType, so that an edit is made as one step. Spacing, count and
 * length live in the engine's BarLayout, where the rule decides which of them are given and which
 * are worked out. The SetLayoutAs methods all end in lay, and both scaling methods in scale.
 * Getters ask the engine for a value where the stored one may be a mere filler.
 */
#include "interface/DB/reinforcement/Rebar.h"
#include "engine/reinforcement/Rebar.h"
#include "engine/reinforcement/RebarHost.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/reinforcement/RebarShape.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/views/ViewKinds.h"

namespace Vantrel::Tarsil::DB::Structure {

using Set = eng::Rebar;

// --- new sets

Ref<Rebar> Rebar::CreateFromCurves(const Ref<DB::Document>& doc, RebarStyle style, const Ref<RebarBarType>& barType,
                                   const Ref<RebarHookType>& startHook, const Ref<RebarHookType>& endHook,
                                   const Ref<Element>& host, const XYZ& norm, const std::vector<Ref<DB::Curve>>& curves,
                                   RebarHookOrientation startHookOrient, RebarHookOrientation endHookOrient,
                                   bool useExistingShapeIfPossible, bool createNewShape) {
  // The lambda sees both forms of an argument: the captured handles, which requireIn wants, and
  // the engine objects, which the engine wants. The hook types are optional and so arrive as
  // pointers, null for an end without a hook, while bar type and host arrive as references.
  return callChecked(
      [&](eng::ADocument& document, const auto& type, const auto* start, const auto* end, const eng::Element& in,
          const XYZ& normal, const auto& drawn) {
        // These checks come before create, so that an element of another document or a number that
        // is no member of its enumeration is refused under the argument's name before a set is
        // begun.
        requireIn(document, barType, "barType");
        requireIn(document, startHook, "startHook");
        requireIn(document, endHook, "endHook");
        requireIn(document, host, "host");
        requireMember(style, "style");
        requireMember(startHookOrient, "startHookOrient");
        requireMember(endHookOrient, "endHookOrient");
        // The engine takes its own curve type, so the handles are unpacked into a list of values
        // first. The order is kept, since the curves follow each other along the bar.
        std::vector<geo::Curve> line;
        for (const auto& c : drawn) line.push_back(engine(c));
        // The hooks go in as two pairs, first the types and then the orientations, each with the
        // start before the end. Swapping one pair alone would give an end the orientation of the
        // other.
        return create<Rebar>(document, "", [&](eng::ADocument& here) {
          return Set::createFromCurves(here, style, type, {{start, end}, {startHookOrient, endHookOrient}}, in,
                                       geo::toVec(normal), line, useExistingShapeIfPossible, createNewShape);
        });
      },
      ARG(doc), ARG(barType), OPTIONAL(startHook), OPTIONAL(endHook), ARG(host), ARG(norm), ARG(curves));
}

Ref<Rebar> Rebar::CreateFromRebarShape(const Ref<DB::Document>& doc, const Ref<DB::Structure::RebarShape>& rebarShape,
                                       const Ref<RebarBarType>& barType, const Ref<Element>& host, const XYZ& origin,
                                       const XYZ& xVec, const XYZ& yVec) {
  // Needs no normal and no curves: the shape brings the form, and the two vectors span the box
  // from its corner. With xVec (4, 0, 0) and yVec (0, 2, 0) the box is 4 wide and 2 high. No hooks
  // are passed either.
  return callChecked(
      [&](eng::ADocument& document, const auto& shape, const auto& type, const eng::Element& in, const XYZ& corner,
          const XYZ& x, const XYZ& y) {
        requireIn(document, rebarShape, "rebarShape");
        requireIn(document, barType, "barType");
        requireIn(document, host, "host");
        return create<Rebar>(document, "", [&](eng::ADocument& here) {
          return Set::createFromShape(here, shape, type, in, geo::toVec(corner), geo::toVec(x), geo::toVec(y));
        });
      },
      ARG(doc), ARG(rebarShape), ARG(barType), ARG(host), ARG(origin), ARG(xVec), ARG(yVec));
}

// --- what they are

Ref<RebarBarType> Rebar::get_BarType() const { return ref<RebarBarType, &Set::typeId>(this); }
// Works in two steps. The document is compared first, in a call of its own, because setType comes
// after it and should only meet a type of the same document.
void Rebar::set_BarType(const Ref<RebarBarType>& value) {
  call([&] {  // also one of another document is no type for it
    if (value && &documentOf(value.ptr()) != &documentOf(this))
      throw Exceptions::ArgumentException("Rebar type is not valid for this rebar.", "value", FunctionId::ofMember());
  });
  // A null value slips past the comparison above and is left to this step. The message is the same
  // in both, so a caller sees one kind of refusal for a type that does not fit.
  setType(this, ARG(value), "Rebar type is not valid for this rebar.");
}

Ref<Element> Rebar::get_Host() const { return ref<Element, &Set::hostId>(this); }
void Rebar::set_Host(const Ref<Element>& value) {
  // The order matters: null is refused first, then an element of another document, and only then
  // is the engine asked whether the element can hold bars. The change begins when all three have
  // passed.
  call([&] {
    requireGiven(value);
    requireIn(documentOf(this), value, "value");
    // The same test as RebarHostData::IsValidHost, so a caller can ask there before setting the
    // host.
    if (!eng::RebarHost::canHold(engine(value)))
      throw Exceptions::ArgumentOutOfRangeException("", "", FunctionId::ofMember());
    change(this, [&] { edit(this)->setHost(engine(value)); });
  });
}

Ref<DB::Structure::RebarShape> Rebar::get_RebarShape() const {
  return ref<DB::Structure::RebarShape, &Set::shapeId>(this);
}
void Rebar::set_RebarShape(const Ref<DB::Structure::RebarShape>& rebarShape) {
  // Both checks stand outside change, so a refused shape leaves the set as it was.
  call([&] {
    requireGiven(rebarShape);
    requireIn(documentOf(this), rebarShape, "rebarShape");
    change(this, [&] { edit(this)->setShape(engine(rebarShape)); });
  });
}

// --- how they follow each other

static const char* const kWorkedOut = "The layout rule works that out itself.";

RebarLayoutRule Rebar::get_LayoutRule() const {
  return call([&] { return engine(this).layout.rule; });
}
double Rebar::get_MaxSpacing() const {
  return call([&] {
    // Under FixedNumber the stored spacing is just the 1 that SetLayoutAsFixedNumber puts there,
    // so the real one is asked of the engine. Five positions over a length of 8 lie 2 apart,
    // though the layout says 1. Under the other rules the stored number is returned.
    const eng::BarLayout& l = engine(this).layout;
    return l.rule == RebarLayoutRule::FixedNumber ? *engine(this).getSpacing() : l.spacing;
  });
}
// Whether the present rule leaves this value to the caller is decided in the engine's setter;
// kWorkedOut is the text that goes with a refusal. The setters for first bar, last bar, number and
// length work the same way.
void Rebar::set_MaxSpacing(double maxSpacing) { change<&Set::setMaxSpacing>(this, kWorkedOut, ARG(maxSpacing)); }
bool Rebar::get_IncludeFirstBar() const {
  return call([&] { return engine(this).layout.hasFirst; });
}
void Rebar::set_IncludeFirstBar(bool includeFirstBar) {
  change<&Set::setIncludeFirstBar>(this, kWorkedOut, ARG(includeFirstBar));
}
bool Rebar::get_IncludeLastBar() const {
  return call([&] { return engine(this).layout.hasLast; });
}
void Rebar::set_IncludeLastBar(bool includeLastBar) {
  change<&Set::setIncludeLastBar>(this, kWorkedOut, ARG(includeLastBar));
}
// Asked of the set and not read from the layout, because the rules that go by spacing store a 1
// there, whatever number of bars fits the length.
int Rebar::get_NumberOfBarPositions() const { return get<&Set::getPositions>(this); }
void Rebar::set_NumberOfBarPositions(int numberOfBarPositions) {
  change<&Set::setPositions>(this, kWorkedOut, ARG(numberOfBarPositions));
}
XYZ Rebar::get_Normal() const {
  return call([&] { return geo::toXYZ(engine(this).getNormal()); });
}
bool Rebar::get_BarsOnNormalSide() const {
  return call([&] { return engine(this).layout.onNormalSide; });
}
// Written straight into the layout, without kWorkedOut: the side is a plain choice that no rule
// works out, so no refusal is passed along here.
void Rebar::set_BarsOnNormalSide(bool barsOnNormalSide) {
  call([&] { change(this, [&] { edit(this)->layout.onNormalSide = barsOnNormalSide; }); });
}
// Goes through getLength since NumberWithSpacing stores a length of 0. Four positions 0.5 apart
// make three gaps, so 1.5 from first to last.
double Rebar::get_ArrayLength() const {
  return call([&] { return engine(this).layout.getLength(); });
}
void Rebar::set_ArrayLength(double arrayLength) { change<&Set::setArrayLength>(this, kWorkedOut, ARG(arrayLength)); }
// With five positions and both end bars left out this gives 3, while the number of positions stays
// 5.
int Rebar::get_Quantity() const { return get<&Set::getQuantity>(this); }
Ref<DB::Curve> Rebar::get_DistributionPath() const {
  return call([&]() -> Ref<DB::Curve> {
    const std::optional<geo::Curve> path = engine(this).getDistributionPath();
    return path ? DB::Curve::of(*path) : nullptr;
  });
}

// Replaces the layout as a whole in a single change, so no half-set mixture of an old and a new
// rule is ever handed to the engine.
static void lay(const Rebar* self, eng::BarLayout layout) {
  change(self, [&] { edit(self)->setLayout(layout); });
}
void Rebar::SetLayoutAsSingle() {
  call([&] {
    // Works on a copy, as the set itself may be altered only in lay. Number, spacing, length and
    // side are carried over and just the rule differs; the other SetLayoutAs methods fill in all
    // values anew.
    eng::BarLayout layout = engine(this).layout;
    layout.rule = RebarLayoutRule::Single;
    lay(this, layout);
  });
}
void Rebar::SetLayoutAsFixedNumber(int numberOfBarPositions, double arrayLength, bool barsOnNormalSide,
                                   bool includeFirstBar, bool includeLastBar) {
  call([&] {
    // The values follow the order of BarLayout's fields: rule, number, spacing, length, side,
    // first, last. Since they go by position, a new field in the middle would shift them. The
    // spacing of 1 is a filler, as number and length settle it.
    lay(this, {RebarLayoutRule::FixedNumber, numberOfBarPositions, 1, arrayLength, barsOnNormalSide, includeFirstBar,
               includeLastBar});
  });
}
void Rebar::SetLayoutAsMaximumSpacing(double spacing, double arrayLength, bool barsOnNormalSide, bool includeFirstBar,
                                      bool includeLastBar) {
  call([&] {
    // Here the number is the filler: it follows from length and spacing.
    lay(this,
        {RebarLayoutRule::MaximumSpacing, 1, spacing, arrayLength, barsOnNormalSide, includeFirstBar, includeLastBar});
  });
}
void Rebar::SetLayoutAsNumberWithSpacing(int numberOfBarPositions, double spacing, bool barsOnNormalSide,
                                         bool includeFirstBar, bool includeLastBar) {
  call([&] {
    // Number and spacing settle the length, so 0 stands in its place.
    lay(this, {RebarLayoutRule::NumberWithSpacing, numberOfBarPositions, spacing, 0, barsOnNormalSide, includeFirstBar,
               includeLastBar});
  });
}
void Rebar::SetLayoutAsMinimumClearSpacing(double spacing, double arrayLength, bool barsOnNormalSide,
                                           bool includeFirstBar, bool includeLastBar) {
  call([&] {
    // Filled like MaximumSpacing, with 1 for the number, but the spacing means the gap between
    // bars and not the distance of their centres. get_MaxSpacing reads this same field under this
    // rule too.
    lay(this, {RebarLayoutRule::MinimumClearSpacing, 1, spacing, arrayLength, barsOnNormalSide, includeFirstBar,
               includeLastBar});
  });
}

// --- spirals, and shapes in several planes

using eng::Spiral;
// One pair of engine templates, getSpiral and setSpiral, serves all four spiral values; the
// pointer to the member picks the field. A further value of Spiral needs no new engine method.
double Rebar::get_Height() const { return get<&Set::getSpiral<&Spiral::height>>(this); }
void Rebar::set_Height(double height) { change<&Set::setSpiral<&Spiral::height>>(this, ARG(height)); }
int Rebar::get_BaseFinishingTurns() const { return get<&Set::getSpiral<&Spiral::baseTurns>>(this); }
void Rebar::set_BaseFinishingTurns(int turns) { change<&Set::setSpiral<&Spiral::baseTurns>>(this, ARG(turns)); }
int Rebar::get_TopFinishingTurns() const { return get<&Set::getSpiral<&Spiral::topTurns>>(this); }
void Rebar::set_TopFinishingTurns(int turns) { change<&Set::setSpiral<&Spiral::topTurns>>(this, ARG(turns)); }
double Rebar::get_Pitch() const { return get<&Set::getSpiral<&Spiral::pitch>>(this); }
void Rebar::set_Pitch(double pitch) { change<&Set::setSpiral<&Spiral::pitch>>(this, ARG(pitch)); }
double Rebar::get_MultiplanarDepth() const { return get<&Set::getDepth>(this); }
void Rebar::set_MultiplanarDepth(double multiplanarDepth) { change<&Set::setDepth>(this, ARG(multiplanarDepth)); }

// --- the bar itself

std::vector<Ref<DB::Curve>> Rebar::GetCenterlineCurves(bool adjustForSelfIntersection) const {
  return call([&] {
    std::vector<Ref<DB::Curve>> curves;
    for (const geo::Curve& c : engine(this).getCenterlineCurves(adjustForSelfIntersection))
      curves.push_back(DB::Curve::of(c));
    return curves;
  });
}
Ref<RebarBendData> Rebar::GetBendData() const {
  return call([&] { return copyOut<RebarBendData>(engine(this).getBendData()); });
}
// Shared by both scaling methods. They wrap the arguments themselves, so that the names of their
// own parameters go along. An empty height means a flat box.
static void scale(const Rebar* self, const Arg<XYZ>& origin, const Arg<XYZ>& xVec, const Arg<XYZ>& yVec,
                  std::optional<double> height) {
  call(
      [&](const XYZ& corner, const XYZ& x, const XYZ& y) {
        change(self, [&] { edit(self)->scaleToBox(geo::toVec(corner), geo::toVec(x), geo::toVec(y), height); });
      },
      origin, xVec, yVec);
}
// The braces give no height at all, which is not the same as a height of 0.
void Rebar::ScaleToBox(const XYZ& origin, const XYZ& xVec, const XYZ& yVec) {
  scale(this, ARG(origin), ARG(xVec), ARG(yVec), {});
}
void Rebar::ScaleToBoxFor3D(const XYZ& origin, const XYZ& xVec, const XYZ& yVec, double height) {
  scale(this, ARG(origin), ARG(xVec), ARG(yVec), height);
}

// --- views

bool Rebar::get_IsShownInFrontOfGeometryInView(const Ref<View>& dbView) const {
  // Reads the same engine flag as IsUnobscuredInView, and the two setters write the same one. What
  // is set under one name shows under the other.
  return call(
      this, [&](const eng::DBView& in) { return engine(this).isInFrontIn(in); }, ARG(dbView));
}
void Rebar::set_IsShownInFrontOfGeometryInView(const Ref<View>& dbView, bool on) {
  set<&Set::setInFrontIn>(this, ARG(dbView), ARG(on));
}
bool Rebar::IsUnobscuredInView(const Ref<View>& view) const {
  return call(
      this, [&](const eng::DBView& in) { return engine(this).isInFrontIn(in); }, ARG(view));
}
void Rebar::SetUnobscuredInView(const Ref<View>& view, bool unobscured) {
  set<&Set::setInFrontIn>(this, ARG(view), ARG(unobscured));
}
// The lambda takes a plain DBView; that the view is a 3D one is asked for here by the parameter's
// type.
bool Rebar::IsSolidInView(const Ref<View3D>& view) const {
  return call(
      this, [&](const eng::DBView& in) { return engine(this).isSolidIn(in); }, ARG(view));
}
void Rebar::SetSolidInView(const Ref<View3D>& view, bool solid) { set<&Set::setSolidIn>(this, ARG(view), ARG(solid)); }

}  // namespace Vantrel::Tarsil::DB::Structure
