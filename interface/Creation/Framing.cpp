// Beam systems and trusses.
#include "engine/datums/Level.h"
#include "engine/families/FamilySymbol.h"
#include "engine/framing/JoistSystem.h"
#include "engine/framing/TrussElement.h"
#include "engine/geometry/planes.h"
#include "engine/rooms/placing.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/framing/BeamSystem.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/sketches/Sketch.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;

// A null item refuses the whole profile. An empty array gives an empty list.
static std::vector<geo::Curve> curvesOf(const DB::CurveArray& profile) {
  std::vector<geo::Curve> curves;
  for (const Ref<DB::Curve>& c : profile) {
    if (!c) throw InvalidObjectException("Invalid GCurve object");
    curves.push_back(engine(c));
  }
  return curves;
}
static void validateCanCreate(const eng::ADocument& document) {
  validateCanModifyDocument(document, "Creating BeamSystem requires that document is modifiable.");
}

static Ref<DB::BeamSystem> newBeamSystem(eng::ADocument& here, const std::vector<geo::Curve>& profile,
                                         const eng::Element& plane, const std::optional<geo::Vec>& direction,
                                         bool is3d) {
  // plane is a level or a sketch plane. For a sketch plane that rests on something, the support is
  // the element its support path begins with; otherwise plane itself is tested, so a level passes
  // the 3D test directly.
  const auto* drawnOn = eng::cast<eng::SketchPlane>(&plane);
  const eng::Element* support = drawnOn && !drawnOn->support.path.empty() ? here.find(drawnOn->support.path[0])
                                                                          : &plane;
  if (is3d && !eng::cast<eng::Level>(support))
    throw InvalidOperationException("The sketch plane for 3D BeamSystem must be a level.");
  // The cross product is near zero when the direction runs along the normal or has no length. With
  // a normal of (0, 0, 1), (0, 0, 5) gives 0 and is refused, while (1, 0, 0) gives 1 and passes.
  if (direction && length(cross(*direction, plane.getPlane()->z())) < geo::kNear)
    throw InternalException("Fail to set direction.");
  const auto make = [&](eng::ADocument& document) {
    const DB::ElementId made = eng::JoistSystem::create(document, profile, plane, direction, is3d);
    // getPlan is called for its errors alone; its result is dropped. Handlers are tried in order,
    // so a GeometryError leaves as it is even if it would also match the second one, which puts a
    // fixed message in place of the original.
    try {
      eng::Sketch::of(*document.find(made)).getPlan();
    } catch (const eng::geo::GeometryError&) { throw; } catch (const InvalidOperationException&) {
      throw InvalidOperationException("Scketch is not valid.");
    }
    return made;
  };
  // made is filled inside attempt but looked up only once requireDone has let the outcome pass.
  // NotRenewed is picked out first for an exception of its own.
  DB::ElementId made;
  const Outcome outcome = attempt(here, [&] { made = make(here); });
  if (outcome == Outcome::NotRenewed)
    throw RegenerationFailedException("Failied to regenerate with the sketch applied.");
  requireDone(outcome, "");
  return wrap<DB::BeamSystem>(here.find(made));
}

Ref<DB::BeamSystem> Document::NewBeamSystem(const Ref<DB::CurveArray>& profile, const Ref<DB::Level>& level,
                                            const std::optional<DB::XYZ>& direction, bool is3d) {
  return call(
      getDocument().ptr(),
      [&](const Ref<DB::CurveArray>& drawn, const eng::Level& on) {
        eng::ADocument& here = on.document();
        validateCanCreate(here);
        if (!eng::findPlanOf(here, on.id()))
          throw ArgumentException("the input level does not have associated plan view.", "level");
        std::vector<geo::Curve> curves = curvesOf(*drawn);
        // Each curve is moved by the height of its own start: on a level at 10, one that starts at
        // 3 moves up by 7. The move is a plain shift, so a sloping curve keeps its slope and its
        // start lands on the level.
        for (geo::Curve& c : curves)  // at whatever height they were given
          c = c.transformed(geo::Trf::move({0, 0, on.elevation - c.at(c.start()).point.z}));
        return newBeamSystem(here, curves, on, direction ? std::optional(geo::toVec(*direction)) : std::nullopt, is3d);
      },
      ARG(profile), ARG(level));
}
Ref<DB::BeamSystem> Document::NewBeamSystem(const Ref<DB::CurveArray>& profile, const Ref<DB::Level>& level) {
  // With no direction, newBeamSystem skips its test against the normal.
  return call([&] { return NewBeamSystem(profile, level, std::nullopt, false); });
}

static Ref<DB::BeamSystem> newOnPlane(eng::ADocument& here, const DB::CurveArray& profile,
                                      const Ref<DB::SketchPlane>& sketchPlane, const std::optional<geo::Vec>& direction,
                                      bool is3d) {
  // Curves given with a sketch plane are not moved as they are for a level; each must lie in it
  // already. The plane tested is the one chosen for model elements, and that same one carries the
  // system.
  const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(true);
  const std::vector<geo::Curve> curves = curvesOf(profile);
  for (const geo::Curve& c : curves)
    if (!liesIn(c, *plane.getPlane())) throw ArgumentException("The profile is not in the sketch plane", "profile");
  validateCanCreate(here);
  return newBeamSystem(here, curves, plane, direction, is3d);
}
Ref<DB::BeamSystem> Document::NewBeamSystem(const Ref<DB::CurveArray>& profile, const Ref<DB::SketchPlane>& sketchPlane,
                                            const DB::XYZ& direction, bool is3d) {
  return call(
      getDocument().ptr(),
      [&](const Ref<DB::CurveArray>& drawn, const DB::XYZ& way, const eng::SketchPlane& on) {
        return newOnPlane(on.document(), *drawn, sketchPlane, geo::toVec(way), is3d);
      },
      ARG(profile), ARG(direction), ARG(sketchPlane));
}
Ref<DB::BeamSystem> Document::NewBeamSystem(const Ref<DB::CurveArray>& profile,
                                            const Ref<DB::SketchPlane>& sketchPlane) {
  return call(
      getDocument().ptr(),
      [&](const Ref<DB::CurveArray>& drawn, const eng::SketchPlane& on) {
        // The braces make an absent direction, not a zero vector, which would be refused.
        return newOnPlane(on.document(), *drawn, sketchPlane, {}, false);
      },
      ARG(profile), ARG(sketchPlane));
}

Ref<DB::Structure::Truss> Document::NewTruss(const Ref<DB::Structure::TrussType>& trussType,
                                             const Ref<DB::SketchPlane>& sketchPlane, const Ref<DB::Curve>& baseCurve) {
  return call(
      getDocument().ptr(),
      [&](const eng::FamilySymbol& type, const eng::SketchPlane&, const geo::Curve& base) {
        // The unwrapped plane is left unnamed in the callback because this chosen one is used in
        // its place, both for the test of the base and for the truss.
        const eng::SketchPlane& plane = sketchPlane->chooseSketchPlaneForModelElement(false);
        if (!eng::TrussElement::canBeBase(base, plane))
          throw ArgumentException("The curve is invalid to be the base curve of a truss.", "baseCurve");
        return create<DB::Structure::Truss>(
            type.document(), {"Falied to create Truss element.", "Regenerate failed."},
            [&](eng::ADocument& d) { return eng::TrussElement::create(d, type, plane, base); });
      },
      ARG(trussType), ARG(sketchPlane), ARG(baseCurve));
}

}  // namespace Vantrel::Tarsil::Creation
