// Floors, foundations, roofs, and the openings in them.
#include "engine/datums/Level.h"
#include "engine/datums/RefPlane.h"
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"
#include "engine/footings/ContFooting.h"
#include "engine/openings/openings.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Document.h"
#include "interface/Creation/profiles.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::Creation {

using Exceptions::ArgumentException;
using Exceptions::InvalidOperationException;

// Curves of a plan on a level, whatever the height at which they were given.
static std::vector<geo::Curve> drawnOn(const eng::Level& level, const std::vector<geo::Curve>& curves) {
  // Each curve is moved straight up or down by its own amount, measured at its start. On a level
  // at 10, a curve starting at 3 rises by 7 and one starting at 12 sinks by 2. A sloping curve
  // keeps its slope, so only flat curves end up wholly on the level.
  std::vector<geo::Curve> all;
  for (const geo::Curve& c : curves)
    all.push_back(c.transformed(geo::Trf::move({0, 0, level.elevation - c.at(c.start()).point.z})));
  return all;
}

// --- floors

struct FloorPlan {
  std::vector<geo::Curve> outline;  // on the level
  // Not null in a plan that planOfFloor returns, as is the type below. Both point at elements of
  // the document and are not owned by the plan.
  const eng::Level* level;
  // Zero when the caller named the level. Otherwise it is what keeps the slab at the height where
  // the profile was drawn.
  double height;  // above it
  const eng::FloorAttributes* type;
};

// None: the face does not suit a floor.
static std::optional<FloorPlan> planOfFloor(eng::ADocument& here, const geo::CurveLoop& loop, const geo::Vec& normal,
                                            const Ref<DB::FloorType>& floorType, const Ref<DB::Level>& level,
                                            bool isFooting) {
  // Either may be null here, which means that a default is to be found further down.
  requireIn(here, floorType, "floorType");
  requireIn(here, level, "level");
  // The normal is taken to have length one, so a z near 1 or -1 means a level face. Facing down is
  // as good as facing up. The empty result leaves it to the caller to word the refusal.
  if (std::abs(normal.z) < 1 - geo::kNear) return {};
  // A type given by the caller is taken as it is, even if it is of the wrong kind. newFloor
  // compares the kind afterwards.
  const eng::FloorAttributes* type = floorType ? &engine(floorType) : nullptr;
  if (!type)
    here.elements().each(eng::classOf<eng::FloorAttributes>(), [&](const eng::Element& e) {
      // The cast relies on each() having been asked for this class alone. The test for a type
      // already found keeps the first match, which later elements would otherwise replace.
      const auto& t = static_cast<const eng::FloorAttributes&>(e);
      if (!type && t.isFooting == isFooting) type = &t;
    });
  if (!type)
    throw InvalidOperationException(isFooting ? "The document has no types of foundation slabs."
                                              : "The document has no floor types.");
  // The start of the first curve stands for the height of the whole face, which the test of the
  // normal has just shown to be level.
  const double z = loop.curves[0].from().z;
  // A given level wins however far away it is. Only without one is the nearest to the face looked
  // up.
  const auto* on = here.find<eng::Level>(level ? level->get_Id() : nearestLevel(here, z));
  if (!on) throw InvalidOperationException("The document has no levels.");
  // With a face at 13 and the nearest level at 10, the outline goes to 10 and the height is 3, so
  // the slab stays at 13. If the caller names that level, the height is 0 and the slab lies on it
  // at 10.
  return FloorPlan{drawnOn(*on, loop.curves), on, level ? 0 : z - on->elevation, type};
}

// Makes floors and foundation slabs alike. The name only goes into the message, while isFooting
// chooses the default type and the kind that a given type must have. A null normal leaves faceOf
// to do without one.
static Ref<DB::Floor> newFloor(eng::ADocument& here, const std::string& name, const Ref<DB::CurveArray>& profile,
                               const Ref<DB::FloorType>& floorType, const Ref<DB::Level>& level, bool structural,
                               const DB::XYZ* normal, bool isFooting) {
  // Must come before the profile is dereferenced on the next line.
  require(bool(profile));
  const auto [loop, out] = faceOf(*profile, normal);
  const auto plan = planOfFloor(here, loop, out, floorType, level, isFooting);
  // Always throws. The lines after a call to it count on that, as they use the plan without
  // testing it again.
  const auto refuse = [&](const char* why = "") {
    throw InvalidOperationException("Could not construct a proper face with the input curves to create a " + name +
                                    " correctly." + why);
  };
  if (!plan) refuse();
  // Can only fail for a type that the caller gave, since the default was picked by this same flag.
  if (plan->type->isFooting != isFooting)
    refuse(isFooting ? " The type is none of foundation slabs." : " The type is one of foundation slabs.");
  return create<DB::Floor>(here, "Regeneration failed.", [&](eng::ADocument& document) {
    const DB::ElementId floor = eng::Floor::create(document, plan->outline, *plan->type, plan->level->id(),
                                                   plan->height, structural);
    try {
      // Called only for its failure, and the result is dropped. It needs the sketch of a floor
      // that exists, so the test cannot come before the creation. The engine's exception is turned
      // into the same refusal that an unsuitable face gets.
      eng::Sketch::of(*document.find(floor)).getPlan();
    } catch (const eng::ElementFailure&) { refuse(); }  // it crosses itself
    return floor;
  });
}

// The normal reaches newFloor by its address, because there a null pointer means that none was
// given.
Ref<DB::Floor> Document::NewFloor(const Ref<DB::CurveArray>& profile, const Ref<DB::FloorType>& floorType,
                                  const Ref<DB::Level>& level, bool structural, const DB::XYZ& normal) {
  return call(
      [&](const DB::XYZ& n) {
        return newFloor(engine(getDocument()), "floor", profile, floorType, level, structural, &n, false);
      },
      ARG(normal));
}
// Differs from the version above only in passing no normal.
Ref<DB::Floor> Document::NewFloor(const Ref<DB::CurveArray>& profile, const Ref<DB::FloorType>& floorType,
                                  const Ref<DB::Level>& level, bool structural) {
  return call(
      [&] { return newFloor(engine(getDocument()), "floor", profile, floorType, level, structural, nullptr, false); });
}
// With neither type nor level, the floor gets the first floor type found that is not a footing,
// and the nearest level with an offset that keeps its height. The four arguments pick the version
// without a normal.
Ref<DB::Floor> Document::NewFloor(const Ref<DB::CurveArray>& profile, bool structural) {
  return call([&] { return NewFloor(profile, nullptr, nullptr, structural); });
}
// Goes the same way as NewFloor, but with the footing flag set. A null type becomes the first
// foundation slab type found, and a given floor type of the ordinary kind is refused.
Ref<DB::Floor> Document::NewFoundationSlab(const Ref<DB::CurveArray>& profile, const Ref<DB::FloorType>& floorType,
                                           const Ref<DB::Level>& level, bool structural, const DB::XYZ& normal) {
  return call(
      [&](const DB::XYZ& n) {
        return newFloor(engine(getDocument()), "foundation slab", profile, floorType, level, structural, &n, true);
      },
      ARG(normal));
}

Ref<DB::Floor> Document::NewSlab(const Ref<DB::CurveArray>& profile, const Ref<DB::Level>& level,
                                 const Ref<DB::Line>& slopedArrow, double slope, bool isStructural) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    // The arrow is tested before the profile, so it is the one reported when both are null.
    if (!slopedArrow) throw ArgumentException("The slopedArrow parameter should not be null.", "");
    // Refuses a slope that is infinite or not a number, besides a missing profile.
    require(bool(profile) && std::isfinite(slope));
    const auto [loop, out] = faceOf(*profile, nullptr);
    const geo::Curve& arrow = engine(slopedArrow);
    const geo::Vec on = loop.curves[0].from();
    // Measures how far a point lies from the plane of the profile, along its normal. For a face at
    // height 5 facing up, a point at 5.2 is 0.2 away and so counts as off the face.
    const auto isAway = [&, n = out](geo::Vec p) { return std::abs(dot(p - on, n)) > 1e-9; };
    // An unbounded curve has no ends to compare, so this is tested first and the || keeps from()
    // and to() from being reached. Both ends have to lie in the plane.
    if (!arrow.isBound() || isAway(arrow.from()) || isAway(arrow.to()))
      throw ArgumentException("The slopedArrow should be in the same face with profile.", "");
    // No type can be given for this kind of slab, so the first floor type that is not a footing is
    // used. The level may still be null.
    const auto plan = planOfFloor(here, loop, out, nullptr, level, false);
    if (!plan) throw InvalidOperationException("");
    return create<DB::Floor>(here, "", [&](eng::ADocument& document) {
      const DB::ElementId floor = eng::Floor::create(document, plan->outline, *plan->type, plan->level->id(),
                                                     plan->height, isStructural);
      // planOfFloor has moved the outline onto the level, so the arrow must be moved there as well
      // or it would no longer lie in the plane of the sketch. As the face is level, both move by
      // the same amount. The slab's height above the level is kept apart from either.
      document.at<eng::Floor>(floor).drawSlopeArrow(drawnOn(*plan->level, {arrow})[0], slope);
      return floor;
    });
  });
}

Ref<DB::ContFooting> Document::NewFoundationWall(const Ref<DB::ContFootingType>& contFootingType,
                                                 const Ref<DB::Wall>& wall) {
  return call(
      getDocument().ptr(),
      [&](const eng::ContFootingType& type, const eng::VWall& above) {
        // The footing is made in the document of the wall, taken from the wall itself.
        return create<DB::ContFooting>(above.document(), "",
                                       [&](eng::ADocument& d) { return eng::ContFooting::create(d, type, above); });
      },
      ARG(contFootingType), ARG(wall));
}

// --- roofs

// What can be part of a sketch.
static std::vector<geo::Curve> curvesOfRoof(const DB::CurveArray& profile) {
  // One unfit curve refuses the whole profile, so the result has exactly as many curves as the
  // profile, in the same order.
  std::vector<geo::Curve> curves;
  for (const Ref<DB::Curve>& c : profile) {
    // A bounded curve must not be shorter than kShortCurve. An unbounded one passes only if it is
    // periodic, as a full circle is, so an endless line is refused. The null test comes first
    // because everything after it reads the curve.
    const bool fits = c && (engine(c).isBound() ? engine(c).length() >= geo::kShortCurve : bool(engine(c).period()));
    if (!fits) throw InvalidOperationException("Addition of one of the curves to the profile failed.");
    curves.push_back(engine(c));
  }
  return curves;
}

Ref<DB::FootPrintRoof> Document::NewFootPrintRoof(const Ref<DB::CurveArray>& footPrint, const Ref<DB::Level>& level,
                                                  const Ref<DB::RoofType>& roofType,
                                                  const Ref<DB::ModelCurveArray>& footPrintToModelCurvesMapping) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    // Nothing is optional here, not even the array that only receives results, as it is written to
    // at the end.
    requireGiven(footPrint, level, roofType, footPrintToModelCurvesMapping);
    requireIn(here, level, "level");
    requireIn(here, roofType, "roofType");
    std::vector<geo::Curve> curves = curvesOfRoof(*footPrint);
    // Each curve is compared with its own start, not with the others. One flat at 3 and another
    // flat at 4 both pass, and drawnOn then brings them to the same level. A curve that rises by
    // more than kNear is refused, since moving it would not make it flat. The points of the
    // tessellation also catch an arc that bulges upwards between level ends.
    for (const geo::Curve& c : curves)
      for (const geo::Vec p : c.tessellate())
        if (std::abs(p.z - c.at(c.start()).point.z) > geo::kNear) throw InvalidOperationException("Invalid footprint.");
    // Filled while the roof is created and read after create() has returned, so it has to be
    // declared outside the lambda.
    std::vector<DB::ElementId> drawn;
    const auto roof = create<DB::FootPrintRoof>(here, "Regenerate failed.", [&](eng::ADocument& document) {
      const DB::ElementId made = eng::ProfileRoof::create(document, drawnOn(engine(level), curves), engine(roofType),
                                                          level->get_Id(), drawn);
      try {
        // As with floors, the sketch is asked for its plan only to learn whether the outline can
        // enclose an area, and that takes a roof already made.
        eng::Sketch::of(*document.find(made)).getPlan();
      } catch (const eng::ElementFailure&) { throw InvalidOperationException("Invalid footprint."); }
      return made;
    });
    // The caller's array is filled only once the roof has been created, so a refused footprint
    // leaves it untouched.
    for (const DB::ElementId id : drawn) footPrintToModelCurvesMapping->Append(wrap<DB::ModelCurve>(here.find(id)));
    // Has to follow the last Append, because it closes the array to further changes.
    footPrintToModelCurvesMapping->set_IsReadOnlyInternal(true);
    return roof;
  });
}

Ref<DB::ExtrusionRoof> Document::NewExtrusionRoof(const Ref<DB::CurveArray>& profile,
                                                  const Ref<DB::ReferencePlane>& refPlane, const Ref<DB::Level>& level,
                                                  const Ref<DB::RoofType>& roofType, double extrusionStart,
                                                  double extrusionEnd) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    requireGiven(profile, refPlane, level, roofType);
    requireIn(here, refPlane, "refPlane");
    requireIn(here, level, "level");
    requireIn(here, roofType, "roofType");
    // Written as a negated comparison so that a value which is not a number is refused as well,
    // since any comparison with it is false. The start may lie beyond the end, as only the
    // distance counts.
    if (!(std::abs(extrusionEnd - extrusionStart) > geo::kEqual))
      throw ArgumentException("Extrusion Start should not equal with Extrusion End.", "");
    // Also stops a single infinite end, which passes the test above because its distance from the
    // other end is infinite.
    require(std::abs(extrusionStart) <= geo::kFarthest && std::abs(extrusionEnd) <= geo::kFarthest);
    // Unlike a footprint, the profile is not moved onto the level. It goes to the engine just as
    // it was drawn, together with the reference plane.
    const std::vector<geo::Curve> curves = curvesOfRoof(*profile);
    return create<DB::ExtrusionRoof>(here, "Regenerate failed.", [&](eng::ADocument& document) {
      const DB::ElementId made = eng::Roof::create(document, curves, engine(refPlane), engine(roofType),
                                                   level->get_Id(), extrusionStart, extrusionEnd);
      try {
        // Reads the profile back only to see whether it fails, and replaces the engine's exception
        // with one for the caller.
        document.at<eng::Roof>(made).getProfile();
      } catch (const eng::ElementFailure&) { throw InvalidOperationException("Invalid profile."); }
      return made;
    });
  });
}

// --- openings

static std::vector<geo::Curve> curvesOfOpening(const Ref<DB::CurveArray>& profile) {
  // Null entries are skipped while copying and are found afterwards by counting.
  std::vector<geo::Curve> curves;
  if (profile)
    for (const Ref<DB::Curve>& c : *profile)
      if (c) curves.push_back(engine(c));
  // Covers a missing profile, an empty one and one with a null among its curves. With four entries
  // of which one is null, three are copied, and 3 is not 4. Null is tested first, as get_Size()
  // needs a profile.
  if (!profile || curves.empty() || int(curves.size()) != profile->get_Size()) throw InvalidOperationException("");
  return curves;
}

// Refuses without a word what encloses nothing.
template<class F> static Ref<DB::Opening> newOpening(eng::ADocument& here, F make) {
  // The inner catch swaps the message of any refusal thrown by make() for an empty one. It
  // surrounds make() alone, and other kinds of exception pass through unchanged.
  return create<DB::Opening>(here, "", [&](eng::ADocument& document) {
    try {
      return make(document);
    } catch (const InvalidOperationException&) { throw InvalidOperationException(""); }
  });
}

Ref<DB::Opening> Document::NewOpening(const Ref<DB::Element>& hostElement, const Ref<DB::CurveArray>& profile,
                                      bool bPerpendicularFace) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    // A missing host and one that is not a slab both end up as a null pointer, so one test answers
    // for the two.
    const auto* host = hostElement ? eng::cast<eng::Slab>(&engine(hostElement)) : nullptr;
    if (!host) throw InvalidOperationException("");
    requireIn(here, hostElement, "hostElement");
    const std::vector<geo::Curve> curves = curvesOfOpening(profile);
    return newOpening(here, [&](eng::ADocument& document) {
      return eng::Opening::create(document, *host, curves, bPerpendicularFace);
    });
  });
}

Ref<DB::Opening> Document::NewOpening(const Ref<DB::Wall>& wall, const DB::XYZ& pntStart, const DB::XYZ& pntEnd) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    requireGiven(pntStart, pntEnd);
    // A wall without an axis is refused just like a missing one.
    if (!wall || !engine(wall).axis) throw InvalidOperationException("");
    requireIn(here, wall, "wall");
    const double foot = engine(wall).getFoot(), top = foot + engine(wall).height;
    // The two points may come in either order, as only the lowest and the highest z are used. For
    // a wall from 0 to 10, heights of 8 and 12 pass because they overlap it, while 10 and 12
    // merely touch the top and are refused.
    if (std::max(pntStart.get_Z(), pntEnd.get_Z()) <= foot || std::min(pntStart.get_Z(), pntEnd.get_Z()) >= top)
      throw InvalidOperationException("");  // it would cut nothing
    return newOpening(here, [&](eng::ADocument& document) {
      const DB::ElementId made = eng::WallRectOpening::create(document, engine(wall), geo::toVec(pntStart),
                                                              geo::toVec(pntEnd));
      // An empty id means that the engine made nothing. Throwing here, inside the lambda, keeps
      // that id from being returned as if an element existed.
      if (made == DB::ElementId()) throw InvalidOperationException("");
      return made;
    });
  });
}

Ref<DB::Opening> Document::NewOpening(const Ref<DB::Element>& famInstElement, const Ref<DB::CurveArray>& profile,
                                      eRefFace iFace) {
  using enum eng::StructuralType;
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    const auto* instance = famInstElement ? eng::cast<eng::FamilyInstance>(&engine(famInstElement)) : nullptr;
    if (!instance) throw InvalidOperationException("");
    requireIn(here, famInstElement, "famInstElement");
    const bool isColumn = instance->structuralType == Column;
    const bool isFraming = instance->structuralType == Beam || instance->structuralType == Brace;
    // CenterY suits columns and framing alike. CenterX is for columns only, and CenterZ for
    // whatever is not a column, which is why the next line must still turn away instances that are
    // neither column nor framing.
    const bool fits = iFace == eRefFace::CenterY ||
                      (isColumn ? iFace == eRefFace::CenterX : iFace == eRefFace::CenterZ);
    if (!fits || (!isColumn && !isFraming)) throw InvalidOperationException("");
    // The plane goes through the origin of the instance and is spanned by the two axes that the
    // face is not named after, so CenterX uses y and z. Both are brought to length one for the
    // frame.
    const geo::Trf at = instance->getTrf();
    const geo::Frame plane = iFace == eRefFace::CenterX   ? geo::Frame{at.origin, unit(at.y), unit(at.z)}
                             : iFace == eRefFace::CenterY ? geo::Frame{at.origin, unit(at.x), unit(at.z)}
                                                          : geo::Frame{at.origin, unit(at.x), unit(at.y)};
    const std::vector<geo::Curve> curves = curvesOfOpening(profile);
    return newOpening(
        here, [&](eng::ADocument& document) { return eng::FrameOpening::create(document, *instance, plane, curves); });
  });
}

// The bottom level is required, the top one is optional. Every refusal made directly in this body
// has an empty message.
Ref<DB::Opening> Document::NewOpening(const Ref<DB::Level>& bottomLevel, const Ref<DB::Level>& topLevel,
                                      const Ref<DB::CurveArray>& profile) {
  return call([&] {
    eng::ADocument& here = engine(getDocument());
    if (!bottomLevel) throw InvalidOperationException("");
    requireIn(here, bottomLevel, "bottomLevel");
    requireIn(here, topLevel, "topLevel");
    // Levels at the same elevation are let through, and only a top below the bottom is refused.
    // For a bottom at 10, a top at 10 passes and one at 9 does not.
    if (topLevel && engine(topLevel).elevation < engine(bottomLevel).elevation) throw InvalidOperationException("");
    const std::vector<geo::Curve> curves = curvesOfOpening(profile);
    return newOpening(here, [&](eng::ADocument& document) {
      // An empty id tells the engine that there is no top level.
      return eng::ShaftOpening::create(document, curves, bottomLevel->get_Id(),
                                       topLevel ? topLevel->get_Id() : DB::ElementId());
    });
  });
}

}  // namespace Vantrel::Tarsil::Creation
