// The forms of families.
#include "engine/cuts/SolidCut.h"
#include "engine/families/FamilySymbol.h"
#include "engine/forms/RevolutionElem.h"
#include "engine/forms/SweepElem.h"
#include "engine/geometry/planes.h"
#include "engine/openings/openings.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/corners.h"
#include "engine/walls/VWall.h"
#include "interface/core/checks.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/forms/SweepProfile.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/sketches/Sketch.h"

namespace Vantrel::Tarsil::Creation {

using namespace Exceptions;
using Curves = std::vector<geo::Curve>;

// The codes by which a form says why it cannot be made.
static constexpr eng::Err kWrongInput = eng::Err(5), kNotInPlane = eng::Err(7);

// A new form, or nothing at all: fill(form) gives it its sketches and measures.
template<class P, class F> static Ref<P> newForm(const Ref<DB::Document>& in, bool isSolid, F fill) {
  using Form = typename P::Engine;
  return create<P>(engine(in), "Document regeneration failed.", [&](eng::ADocument& document) {
    const eng::Edit<Form> form = document.add<Form>();
    form->isCutting = !isSolid;
    // A solid form needs no host, so none is looked up. A void form is added as a cut of the host
    // object the document yields; where only() yields null, the form is still made and stays
    // marked as cutting.
    if (const auto* host = isSolid ? nullptr : document.only<eng::HostObj>()) eng::addCut(document, *form, *host);
    // A geometry error raised while the sketches are drawn leaves as kWrongInput; an exception of
    // another type passes through unchanged.
    try {
      fill(form);
    } catch (const geo::GeometryError&) { errToExceptionHandler(kWrongInput); }
    return form->id();
  });
}

// A null plane is refused under the caller's own parameter name, so a caller for whom the plane is
// optional must test it first, as NewBlend does.
static const eng::SketchPlane& planeFor(const Ref<DB::SketchPlane>& plane, const char* argName) {
  if (!plane) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  return plane->chooseSketchPlaneForModelElement(true);
}
// One curve outside the plane refuses the whole list with kNotInPlane. An empty list passes, since
// all_of holds for nothing, so emptiness has to be caught before. The requireIn calls with a
// document and an argument name are a different overload that takes elements.
static void requireIn(const eng::SketchPlane& plane, const Curves& curves) {
  const geo::Frame in = *plane.getPlane();
  if (!std::all_of(curves.begin(), curves.end(), [&](const geo::Curve& c) { return liesIn(c, in); }))
    errToExceptionHandler(kNotInPlane);
}

// All curves of all loops. None: there are none.
static Curves curvesIn(const Ref<DB::CurveArrArray>& loops) {
  // The loops are flattened: one of four curves and one of three give a list of seven, in the
  // order of the loops and of the curves in each, with no mark where one loop ends.
  Curves all;
  if (!loops) return all;
  for (const Ref<DB::CurveArray>& loop : loops)
    for (const geo::Curve& c : getCurvesByCurveArray(loop).value_or(Curves())) all.push_back(c);
  return all;
}
// A null array and one whose loops hold no curves both come back empty from curvesIn, so one test
// covers both. The callers can count on at least one curve.
static Curves profileOf(const Ref<DB::CurveArrArray>& profile) {
  Curves curves = curvesIn(profile);
  if (curves.empty())
    throw ArgumentException("The profile cannot be null or empty.", "profile", FunctionId::ofMember());
  return curves;
}

// --- forms on a plane

Ref<DB::Extrusion> FamilyItemFactory::NewExtrusion(bool isSolid, const Ref<DB::CurveArrArray>& profile,
                                                   const Ref<DB::SketchPlane>& sketchPlane, double end) {
  return call([&] {
    const Curves outline = profileOf(profile);
    const eng::SketchPlane& plane = planeFor(sketchPlane, "sketchPlane");
    requireIn(engine(getDocument()), sketchPlane, "sketchPlane");
    requireIn(plane, outline);
    return newForm<DB::Extrusion>(getDocument(), isSolid, [&](const eng::Edit<eng::ExtrusionElem>& form) {
      form->up = geo::toXYZ(plane.getPlane()->z());
      form->endOffset = end;
      form->draw(plane, outline);
    });
  });
}

// Where nobody gives a plane, it is that of the lower profile.
Ref<DB::Blend> FamilyItemFactory::NewBlend(bool isSolid, const Ref<DB::CurveArray>& topProfile,
                                           const Ref<DB::CurveArray>& baseProfile,
                                           const Ref<DB::SketchPlane>& sketchPlane) {
  // The top outline is moved onto the plane of the base, and its height is kept as a number
  // instead. With the base at 0, the top at 10 and a normal of (0, 0, 1), the top curves move by
  // (0, 0, -10) and topOffset becomes 10.
  return call([&] {
    const auto top = getCurvesByCurveArray(topProfile), base = getCurvesByCurveArray(baseProfile);
    if (!top) throw ArgumentException("The top profile cannot be null and empty.", "topProfile");
    if (!base) throw ArgumentException("The base profile cannot be null and empty.", "baseProfile");
    requireIn(engine(getDocument()), sketchPlane, "sketchPlane");
    // Without a given plane, the frame is worked out from the base curves. Where that yields none,
    // the blend fails here, before a form is added.
    const auto under = sketchPlane ? planeFor(sketchPlane, "sketchPlane").getPlane() : geo::planeOf(*base, {});
    if (!under) errToExceptionHandler(kNotInPlane);
    return newForm<DB::Blend>(getDocument(), isSolid, [&](const eng::Edit<eng::BlendElem>& form) {
      eng::ADocument& document = form->document();
      // A new sketch plane is a change to the document, so it is made in here, with the document
      // of the form, and not next to the frame above.
      const eng::SketchPlane& plane = sketchPlane
                                          ? engine(sketchPlane)
                                          : document.at<eng::SketchPlane>(eng::SketchPlane::create(document, *under));
      requireIn(plane, *base);
      // One point measures the height of the whole top: the start of its first curve. A top
      // outline that is tilted or uneven is not flat on the plane after the move, and the
      // requireIn below refuses it.
      const double height = under->height(top->at(0).from());
      geo::CurveLoop lowered{*top};  // both outlines are drawn on one plane
      lowered = lowered.transformed(geo::Trf::move(under->z() * -height));
      requireIn(plane, lowered.curves);
      // The base goes in as a temporary copy, so what beginAlike changes can show in lowered but
      // not in the base that is drawn below.
      geo::beginAlike({*base}, lowered);
      form->up = geo::toXYZ(under->z());
      // A height within kShortCurve of zero leaves topOffset as the new form had it. The sign is
      // kept: a top 3 below the base gives -3, while up still follows the normal.
      if (std::abs(height) > geo::kShortCurve) form->topOffset = height;
      form->draw(plane, *base, eng::BlendElem::Bottom);
      form->draw(plane, lowered.curves, eng::BlendElem::Top);
    });
  });
}

Ref<DB::Revolution> FamilyItemFactory::NewRevolution(bool isSolid, const Ref<DB::CurveArrArray>& profile,
                                                     const Ref<DB::SketchPlane>& sketchPlane, const Ref<DB::Line>& axis,
                                                     double startAngle, double endAngle) {
  return call([&] {
    const Curves outline = profileOf(profile);
    const eng::SketchPlane& plane = planeFor(sketchPlane, "sketchPlane");
    requireIn(engine(getDocument()), sketchPlane, "sketchPlane");
    return call(
        [&](const geo::Curve& given) {
          // An endless axis is cut to the piece between parameters 0 and 1, while a bounded one is
          // drawn at its own length. It becomes a list of one curve because requireIn and draw
          // take lists.
          const Curves line{given.isBound() ? given : given.bound(0, 1)};
          requireIn(plane, outline);
          requireIn(plane, line);
          return newForm<DB::Revolution>(getDocument(), isSolid, [&](const eng::Edit<eng::RevolutionElem>& form) {
            form->startAngle = startAngle;
            form->endAngle = endAngle;
            form->draw(plane, outline, eng::RevolutionElem::Profile);
            form->draw(plane, line, eng::RevolutionElem::Axis);
          });
        },
        ARG(axis));
  });
}

// --- openings

Ref<DB::Opening> FamilyItemFactory::NewOpening(const Ref<DB::Element>& host, const Ref<DB::CurveArray>& profile) {
  static const char* const kFailed = "Opening creation failed.";
  return call(
      getDocument().ptr(),
      [&](const eng::Element& in, const auto&) {
        // The later static_cast to HostObj rests on this test.
        if (!eng::cast<eng::VWall>(&in) && !eng::cast<eng::Ceiling>(&in))
          throw ArgumentException("Only wall or ceiling can be the host.", "host");
        const auto outline = getCurvesByCurveArray(profile);
        if (!outline) throw ArgumentException("The profile cannot be empty.", "profile");
        return create<DB::Opening>(engine(getDocument()), kFailed, [&](eng::ADocument& document) {
          // The document is brought up to date before the opening is made. This failure is thrown
          // outside the try below, so its message stays empty rather than becoming kFailed.
          if (document.regenerate() != eng::Err::None) throw InvalidOperationException("");
          try {
            return eng::FamilyOpening::create(document, static_cast<const eng::HostObj&>(in), *outline);
          } catch (const InvalidOperationException&) { throw InvalidOperationException(kFailed); }
        });
      },
      ARG(host), ARG(profile));
}

// --- forms along a path

// A profile that is drawn, or one of a family.
struct ProfileData {
  std::vector<geo::CurveLoop> loops{};
  eng::SymbolProfile ofFamily{};
  // number says which profile of the form this is: 0 for a sweep or the bottom of a swept blend, 1
  // for the top. Filled loops mean a drawn profile; empty ones send the family data instead.
  void give(const eng::PathForm& form, int number) {
    if (!loops.empty()) return form.drawProfile(loops, number);
    ofFamily.number = number;
    form.takeProfile(ofFamily);
  }
};
static ProfileData dataOf(const Ref<DB::Document>& in, const Ref<DB::SweepProfile>& profile, const char* argName) {
  if (!profile) throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
  // The kind is found by casting, a family profile first. Something that is neither kind leaves
  // curves empty further down and is refused with the same error as an empty drawing.
  if (const auto own = as<DB::FamilySymbolProfile>(profile)) {
    const Ref<DB::FamilySymbol> symbol = own->get_Profile();
    if (!symbol)
      throw ArgumentException("The family symbol profile cannot be null.", "profile", FunctionId::ofMember());
    requireIn(engine(in), symbol, argName);
    // The empty loops mark this as a family profile. The leading 0 is its number, which give sets
    // again.
    return {{}, {0, symbol->get_Id(), own->get_XOffset(), own->get_YOffset(), own->get_Angle(), own->get_IsFlipped()}};
  }
  const auto loops = as<DB::CurveLoopsProfile>(profile);
  const Curves curves = loops ? curvesIn(loops->get_Profile()) : Curves();
  if (curves.empty())
    throw ArgumentException("The curve loops profile cannot be null and empty.", "profile", FunctionId::ofMember());
  // All curves go into one CurveLoop, even if the profile had several loops, so loops.size() is 1
  // for a drawn profile. newSweptBlend tests for that.
  return {{{curves}}};
}

// A path that follows edges and lines, curve by curve.
static void follow(const eng::PathForm& form, const std::vector<geo::Reference>& path) {
  const eng::ADocument& document = form.document();
  // The path sketch is made first and the curves are drawn into it in the order of the references.
  // newSweep counts on that order, as it finds the profile's curve by its number.
  const auto& drawn = document.at<eng::Path3d>(eng::Path3d::create(form, eng::PathForm::kPath));
  for (const geo::Reference& r : path) {
    // A reference that yields no curve stops the whole form; skipping it would shift the numbers
    // of the curves after it.
    const std::optional<geo::Curve> now = eng::curveAt(document, r);
    if (!now) errToExceptionHandler(kWrongInput);
    drawn.draw<eng::FollowingCurve>(*now)->source = r;
  }
}

// Which of the path's curves the profile stands on, and where on that.
struct Place {
  int curve;
  DB::ProfilePlaneLocation location;
  // count is the number of curves in the path. With three curves, 0 to 2 pass while -1 and 3 are
  // refused. The location is tested first.
  void check(int count) const {
    requireMember(location, "profilePlaneLocation");
    if (curve < 0 || curve >= count)
      throw ArgumentOutOfRangeException("profileLocationCurveIndex", "", FunctionId::ofMember());
  }
};
// The profile is taken by value because give writes its number into it, while both callers hold
// theirs as const.
template<class F> static Ref<DB::Sweep> newSweep(const Ref<DB::Document>& in, bool isSolid, const Place& place,
                                                 ProfileData profile, F drawPath) {
  return newForm<DB::Sweep>(in, isSolid, [&](const eng::Edit<eng::SweepElem>& form) {
    drawPath(*form);
    // An index of 0 becomes tag 1, and 2 becomes 3.
    form->pathTag = place.curve + 1;  // curves are numbered as they are drawn
    form->location = place.location;
    profile.give(*form, 0);
  });
}

Ref<DB::Sweep> FamilyItemFactory::NewSweep(bool isSolid, const Ref<DB::CurveArray>& path,
                                           const Ref<DB::SketchPlane>& pathPlane, const Ref<DB::SweepProfile>& profile,
                                           int profileLocationCurveIndex,
                                           DB::ProfilePlaneLocation profilePlaneLocation) {
  return call(
      [&](const Ref<DB::CurveArray>& given) {
        if (given->get_IsEmpty()) throw ArgumentException("it cannot be empty.", "path");
        const ProfileData data = dataOf(getDocument(), profile, "profile");
        const eng::SketchPlane& plane = planeFor(pathPlane, "pathPlane");
        const Place place{profileLocationCurveIndex, profilePlaneLocation};
        place.check(given->get_Size());
        requireIn(engine(getDocument()), pathPlane, "pathPlane");
        const Curves way = *getCurvesByCurveArray(given);
        requireIn(plane, way);
        return newSweep(getDocument(), isSolid, place, data,
                        [&](const eng::SweepElem& form) { form.draw(plane, way, eng::PathForm::kPath); });
      },
      ARG(path));
}
Ref<DB::Sweep> FamilyItemFactory::NewSweep(bool isSolid, const Ref<DB::ReferenceArray>& path,
                                           const Ref<DB::SweepProfile>& profile, int profileLocationCurveIndex,
                                           DB::ProfilePlaneLocation profilePlaneLocation) {
  return call([&] {
    if (!path) throw ArgumentNullException("pickedPath");
    if (path->get_IsEmpty()) throw ArgumentException("it cannot be empty.", "pickedPath");
    const ProfileData data = dataOf(getDocument(), profile, "profile");
    const Place place{profileLocationCurveIndex, profilePlaneLocation};
    place.check(path->get_Size());
    std::vector<geo::Reference> picks;
    for (const Ref<DB::Reference>& r : path) {
      if (!r) throw ArgumentException("Items in path cannot be null.", "pickedPath");
      picks.push_back(r->usedIn(engine(getDocument()), "pickedPath"));
    }
    return newSweep(getDocument(), isSolid, place, data, [&](const eng::SweepElem& form) { follow(form, picks); });
  });
}

template<class F> static Ref<DB::SweptBlend> newSweptBlend(const Ref<DB::Document>& in, bool isSolid,
                                                           const Ref<DB::SweepProfile>& bottomProfile,
                                                           const Ref<DB::SweepProfile>& topProfile, F drawPath) {
  ProfileData bottom = dataOf(in, bottomProfile, "bottomProfile"), top = dataOf(in, topProfile, "topProfile");
  // Start points can be matched only between two drawn outlines. A family profile has no loops
  // here, so a drawn bottom and a top from a family give sizes 1 and 0, and the step is skipped.
  if (bottom.loops.size() == 1 && top.loops.size() == 1) geo::beginAlike(bottom.loops[0], top.loops[0]);
  return newForm<DB::SweptBlend>(in, isSolid, [&](const eng::Edit<eng::SweptBlendElem>& form) {
    drawPath(*form);
    bottom.give(*form, 0);
    top.give(*form, 1);
  });
}
Ref<DB::SweptBlend> FamilyItemFactory::NewSweptBlend(bool isSolid, const Ref<DB::Curve>& path,
                                                     const Ref<DB::SketchPlane>& pathPlane,
                                                     const Ref<DB::SweepProfile>& bottomProfile,
                                                     const Ref<DB::SweepProfile>& topProfile) {
  return call(
      [&](const geo::Curve& given) {
        const eng::SketchPlane& plane = planeFor(pathPlane, "pathPlane");
        requireIn(engine(getDocument()), pathPlane, "pathPlane");
        const Curves way{given};
        requireIn(plane, way);
        return newSweptBlend(getDocument(), isSolid, bottomProfile, topProfile,
                             [&](const eng::SweptBlendElem& form) { form.draw(plane, way, eng::PathForm::kPath); });
      },
      ARG(path));
}
Ref<DB::SweptBlend> FamilyItemFactory::NewSweptBlend(bool isSolid, const Ref<DB::Reference>& path,
                                                     const Ref<DB::SweepProfile>& bottomProfile,
                                                     const Ref<DB::SweepProfile>& topProfile) {
  return call(
      [&](const auto&) {
        const geo::Reference& given = path->usedIn(engine(getDocument()), "path");
        return newSweptBlend(getDocument(), isSolid, bottomProfile, topProfile,
                             [&](const eng::SweptBlendElem& form) { follow(form, {given}); });
      },
      ARG(path));
}

}  // namespace Vantrel::Tarsil::Creation
