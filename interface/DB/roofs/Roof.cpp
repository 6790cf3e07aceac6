/*
 * Reads and changes what roofs and the single lines of their footprints have, passing each request
 * from the public handle to the engine's element. Getters take the engine's fields directly.
 * Setters, but for the roof type, go through setParameterOf, so that the model is renewed and a
 * refusal or failure comes out as an exception. Requests about a line first pass lineOf or
 * wallLineOf, which make sure that it belongs to this very roof. Profiles are handed out as arrays
 * of wrapped sketch curves, which can be given back to the methods for lines.
 */
#include "interface/DB/roofs/Roof.h"
#include "engine/roofs/Roof.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/sketches/CurveElement.h"

namespace Vantrel::Tarsil::DB {

using eng::FootprintCurve;
using Exceptions::InvalidOperationException;

Ref<DB::RoofTypeSet> Document::get_RoofTypes() const {
  return call([&] { return collect<DB::RoofTypeSet, RoofType>(engine(this)); });
}

// --- what roofs and their lines have as parameters

[[noreturn]] static void refuse(const char* property, const char* why) {
  // Gives, for example, "Property 'FasciaDepth' is not accessible." It never returns, so callers
  // need no branch for going on.
  throw InvalidOperationException("Property '" + std::string(property) + "' is " + why + ".");
}

template<class T> static T parameterOf(const eng::Element& e, BuiltInParameter id, const char* property) {
  const eng::ParameterValue value = eng::getParameterValue(e, id);
  if (value.index() != int(eng::storageOf<T>())) refuse(property, "not accessible");
  return eng::fromParameter<T>(value);
}

// All or nothing: when the model cannot be renewed, the value is what it was.
template<class T>
static void setParameterOf(const eng::Element& e, BuiltInParameter id, T value, const char* property) {
  // T decides how the value is stored, so callers turn flags and enumerations into int first. A
  // refusal is handled before the other outcomes because only it can be put down to the named
  // property; requireDone deals with the rest.
  const Outcome outcome = attempt(e.document(), [&] { return eng::setParameterValue(e, id, eng::toParameter(value)); });
  if (outcome == Outcome::Refused) refuse(property, "not modifiable");
  requireDone(outcome, "Regenerate failed.");
}

// --- RoofBase

Ref<DB::RoofType> RoofBase::get_RoofType() const { return ref<DB::RoofType, &eng::RoofBase::typeId>(this); }
void RoofBase::set_RoofType(const Ref<DB::RoofType>& value) {
  setType(this, ARG(value), "Roof type is not valid for this roof.");
}
EaveCutterType RoofBase::get_EaveCuts() const { return get<&eng::RoofBase::eaveCut>(this); }
void RoofBase::set_EaveCuts(EaveCutterType eaveCuts) {
  call([&] {
    // An enumeration can hold a number that is none of its members. This has to be tested before
    // the cast below, after which it would be an int like any other.
    if (!isMember(eaveCuts)) throw Exceptions::ArgumentException("The input is not a member of EaveCutterType.", "");
    setParameterOf(engine(this), BuiltInParameter::ROOF_EAVE_CUT_PARAM, int(eaveCuts), "EaveCuts");
  });
}
double RoofBase::get_FasciaDepth() const {
  return call([&] {
    // The engine has a depth for any roof, but with plumb cuts it means nothing, so it is neither
    // given nor taken. Whoever wants to set it must first choose one of the other cuts with
    // set_EaveCuts.
    if (engine(this).eaveCut == EaveCutterType::PlumbCut) refuse("FasciaDepth", "not accessible");
    return engine(this).fasciaDepth;
  });
}
void RoofBase::set_FasciaDepth(double fasciaDepth) {
  call([&] {
    if (engine(this).eaveCut == EaveCutterType::PlumbCut) refuse("FasciaDepth", "not modifiable");
    setParameterOf(engine(this), BuiltInParameter::FASCIA_DEPTH_PARAM, fasciaDepth, "FasciaDepth");
  });
}
Ref<DB::SlabShapeEditor> RoofBase::get_SlabShapeEditor() const {
  // The editor is made from a plain Element, so the roof is wrapped as one here.
  // SlabShapeEditor::of decides whether there is an editor at all.
  return call([&] { return SlabShapeEditor::of(wrap<Element>(&engine(this))); });
}

// --- FootPrintRoof

static const FootprintCurve& lineOf(const FootPrintRoof* roof, const eng::CurveElem& curve) {
  // Two tests are needed. The cast turns away curves that are no footprint lines, and the sketch's
  // id turns away footprint lines of another roof, which would pass the cast.
  const auto* line = eng::cast<FootprintCurve>(&curve);
  if (!line || line->sketchId != eng::Sketch::of(engine(roof)).id())
    throw InvalidOperationException("The input curve doesn't belong to the foot print roof.");
  return *line;
}
static const FootprintCurve& wallLineOf(const FootPrintRoof* roof, const eng::CurveElem& curve) {
  const FootprintCurve& line = lineOf(roof, curve);
  // Looks the wall up in the document instead of only testing the id, so a line whose wall is gone
  // is refused as well. A foreign line has already failed in lineOf, with its own message.
  if (!line.document().find(line.wallId)) throw InvalidOperationException("The roof is not created by pick walls.");
  return line;
}

bool FootPrintRoof::get_DefinesSlope(const Ref<ModelCurve>& pCurve) const {
  // This overload of call takes the curve's handle last and gives the lambda the engine's curve
  // for it. All the methods for lines below work in this way.
  return call(
      this, [&](const eng::CurveElem& c) { return lineOf(this, c).definesSlope; }, ARG(pCurve));
}
void FootPrintRoof::set_DefinesSlope(const Ref<ModelCurve>& pCurve, bool value) {
  call(
      this,
      [&](const eng::CurveElem& c) {
        setParameterOf(lineOf(this, c), BuiltInParameter::ROOF_CURVE_IS_SLOPE_DEFINING, int(value), "DefinesSlope");
      },
      ARG(pCurve));
}
double FootPrintRoof::get_SlopeAngle(const Ref<ModelCurve>& pCurve) const {
  return call(
      this, [&](const eng::CurveElem& c) { return lineOf(this, c).slope; }, ARG(pCurve));
}
void FootPrintRoof::set_SlopeAngle(const Ref<ModelCurve>& pCurve, double value) {
  call(
      this,
      [&](const eng::CurveElem& c) {
        // An angle can be set only on a line from which a plane rises, so set_DefinesSlope with
        // true comes first. The getter has no such condition and gives the stored slope either
        // way.
        if (!lineOf(this, c).definesSlope) refuse("SlopeAngle", "not modifiable");
        setParameterOf(lineOf(this, c), BuiltInParameter::ROOF_SLOPE, value, "SlopeAngle");
      },
      ARG(pCurve));
}
double FootPrintRoof::get_Offset(const Ref<ModelCurve>& pCurve) const {
  return call(
      this, [&](const eng::CurveElem& c) { return lineOf(this, c).heightOffset; }, ARG(pCurve));
}
void FootPrintRoof::set_Offset(const Ref<ModelCurve>& pCurve, double value) {
  call(
      this,
      [&](const eng::CurveElem& c) {
        setParameterOf(lineOf(this, c), BuiltInParameter::ROOF_CURVE_HEIGHT_OFFSET, value, "Offset");
      },
      ARG(pCurve));
}
double FootPrintRoof::get_Overhang(const Ref<ModelCurve>& pCurve) const {
  return call(
      this, [&](const eng::CurveElem& c) { return wallLineOf(this, c).overhang; }, ARG(pCurve));
}
void FootPrintRoof::set_Overhang(const Ref<ModelCurve>& pCurve, double value) {
  call(
      this,
      [&](const eng::CurveElem& c) {
        // Overhang, like ExtendIntoWall, has a meaning only in relation to a wall, so both go
        // through wallLineOf when read and when set.
        setParameterOf(wallLineOf(this, c), BuiltInParameter::CURVE_WALL_OFFSET_ROOFS, value, "Overhang");
      },
      ARG(pCurve));
}
bool FootPrintRoof::get_ExtendIntoWall(const Ref<ModelCurve>& pCurve) const {
  return call(
      this, [&](const eng::CurveElem& c) { return wallLineOf(this, c).fromStructure; }, ARG(pCurve));
}
void FootPrintRoof::set_ExtendIntoWall(const Ref<ModelCurve>& pCurve, bool value) {
  call(
      this,
      [&](const eng::CurveElem& c) {
        setParameterOf(wallLineOf(this, c), BuiltInParameter::MEASURE_FROM_STRUCTURE, int(value), "ExtendIntoWall");
      },
      ARG(pCurve));
}

Ref<ModelCurveArrArray> FootPrintRoof::GetProfiles() const {
  return call([&] {
    const eng::Sketch& sketch = eng::Sketch::of(engine(this));
    const auto loops = New<ModelCurveArrArray>();
    try {
      for (const geo::CurveLoop& loop : sketch.getCurveLoops()) {
        const auto curves = New<ModelCurveArray>();
        // The loops are geometry; each origin in them tells which sketch curve a piece came from.
        // Handing out that curve, not the geometry, lets callers pass it on to the methods for
        // lines, whose test for the sketch it meets.
        for (const geo::Origin& o : loop.origins) curves->Append(wrap<ModelCurve>(sketch.findCurve(o.curve)));
        loops->Append(curves);
      }
    } catch (const InvalidOperationException&) {
      throw InvalidOperationException("Unable to access curves from the roof sketch.");
    }
    // Comes last, when all loops have been appended, as from here on the array is meant to be read
    // only.
    loops->set_IsReadOnlyInternal(true);
    return loops;
  });
}

// --- ExtrusionRoof

Ref<ModelCurveArray> ExtrusionRoof::GetProfile() const {
  return call([&] {
    std::vector<Ref<ModelCurve>> curves;
    // A profile is one run of curves, so the result is a flat array in the engine's order, without
    // the level for loops that a footprint has.
    for (const eng::CurveElem* c : engine(this).getProfile()) curves.push_back(wrap<ModelCurve>(c));
    return arrayOf<ModelCurveArray>(curves);
  });
}

}  // namespace Vantrel::Tarsil::DB
