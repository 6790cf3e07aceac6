// What can be done to dimensions, and to what they hold.
#include "engine/dimensions/kinds.h"
#include "interface/Creation/Application.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Draws a grid 20 long in Y for each place, then one dimension that refers to them in the order
// given. Places are offsets in X from at, so {0, 12, 25} gives three grids and a chain of two
// segments. The dimension line runs at half the grids' length and is 9 long whatever the places
// are: with {30, 40} it does not reach the grids.
static Ref<Dimension> newChain(Doer& d, const XYZ& at, std::initializer_list<double> places) {
  const auto references = New<ReferenceArray>();
  for (const double x : places) {
    const XYZ from = at + XYZ(x, 0, 0);
    references->Append(New<Reference>(d.create()->NewGrid(Line::get_Bound(from, from + XYZ(0, 20, 0)))));
  }
  const XYZ middle = at + XYZ(0, 10, 0);
  return d.create()->NewDimension(d.one<ViewPlan>(), Line::get_Bound(middle, middle + XYZ(9, 0, 0)), references);
}

// Lays out what the deeds below look for with d.one: a chain of more than one segment, a floor
// with a face to mark, and a spot elevation. Both types are duplicated, so the deeds that set a
// type have more than one to choose from.
static void addDimensions(Doer& d) {
  const XYZ at = d.plot();
  newChain(d, at, {0, 12, 25})->get_DimensionType()->Duplicate(d.newName());
  newChain(d, at, {30, 40});
  d.create()->NewFloor(loopOf({at, at + XYZ(9, 0, 0), at + XYZ(9, 9, 0)}), false);
  d.create()
      ->NewSpotElevation(d.one<ViewPlan>(), New<Reference>(d.one<Level>()), at, at, at, at, false)
      ->get_SpotDimensionType()
      ->Duplicate(d.newName());
}

static const Deed toDimensions[] = {
    {"NewDimension",
     [](Doer& d) {
       const auto references = New<ReferenceArray>();
       // With pick(3) giving 0 to 2, i starts at 1 to 3 and runs down to 0, so the dimension gets
       // two to four references. Two is the least that a distance needs.
       for (int i = 1 + d.pick(3); i >= 0; --i) references->Append(New<Reference>(d.one<Grid>()));
       const auto line = d.line();
       d.create()->NewDimension(d.one<ViewPlan>(), line, references);
     }},
    {"NewSpotElevation",
     [](Doer& d) {
       // C++ leaves the order in which arguments are evaluated open. Taking each value in a
       // statement of its own fixes the order of the calls on d.
       const auto view = d.one<ViewPlan>();
       const auto level = d.one<Level>();
       const XYZ at = d.point();
       d.create()->NewSpotElevation(view, New<Reference>(level), at, at, at, at, false);
     }},
    {"NewSpotCoordinate",
     [](Doer& d) {
       const auto view = d.one<ViewPlan>();
       const auto face = d.faceOf(d.one<Floor>());
       const XYZ at = d.point();
       d.create()->NewSpotCoordinate(view, face->get_Reference(), at, at + XYZ(1, 1, 0), at + XYZ(2, 1, 0), at, true);
     }},
    {"NewAlignment",
     [](Doer& d) {
       const auto view = d.one<ViewPlan>();
       const auto a = d.one<Grid>(), b = d.one<Grid>();
       d.create()->NewAlignment(view, New<Reference>(a), New<Reference>(b))->set_IsLocked(true);
     }},
    SETS(Dimension, IsLocked, d.perhaps()),
    SETS(Dimension, AreSegmentsEqual, d.perhaps()),
    SETS(Dimension, DimensionType, d.one<DimensionType>()),
    SETS(SpotDimension, SpotDimensionType, d.one<SpotDimensionType>()),
    {"DimensionSegment.IsLocked",
     [](Doer& d) {
       // The filter leaves out dimensions between just two references. The index then comes from
       // the chain's own count, so it stays within its segments.
       const auto chain = d.one<Dimension>([](const Ref<Dimension>& e) { return e->get_NumberOfSegments() > 1; });
       const int segment = d.pick(chain->get_NumberOfSegments());
       chain->get_Segments()->get_Item(segment)->set_IsLocked(d.perhaps());
     }},
};
static const Subject dimensions("Dimensions", addDimensions, toDimensions);

// --- of arcs and angles, as people draw them

struct ArcAndRays {
  eng::geo::Curve drawn;  // half as far out as the arc
  // The planes pass through the arc's centre: first along X, where the arc starts, and second
  // through the point where it ends.
  eng::geo::Reference arc, first, second;
};
// The direction (0.6, 0.8, 0) has length 1 and stands at acos(0.6), about 0.927 radians, from X.
// An arc of radius 8 over that angle therefore starts on the first plane, at (8, 0, 0) from the
// centre, and ends on the second, at (4.8, 6.4, 0).
static ArcAndRays newArcAndRays(Doer& d, const XYZ& at) {
  const auto create = d.create();
  // Each plane runs from 1 behind the centre to 12 beyond it, so it crosses both the arc at 8 and
  // the drawn curve at 4.
  const auto ray = [&](const XYZ& way) {
    return New<Reference>(create->NewReferencePlane(at - way, at + way * 12, XYZ(0, 0, 1), d.one<ViewPlan>()))
        ->native();
  };
  const eng::geo::Reference first = ray({1, 0, 0}), second = ray({0.6, 0.8, 0});
  const double angle = std::acos(0.6);
  const auto round = d.application->get_Create()->NewArc(at, 8, 0, angle, XYZ(1, 0, 0), XYZ(0, 1, 0));
  const auto ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at));
  const Ref<Element> arc = create->NewModelCurve(round, ground);
  // Brings the model up to date with the new planes and arc before anything is measured on them.
  d.document->Regenerate();
  return {eng::geo::Curve::arc({eng::geo::toVec(at)}, 4, 0, angle), New<Reference>(arc)->native(), first, second};
}
template<class Make> static void measure(Doer& d, const XYZ& at, Make make) {
  const ArcAndRays what = newArcAndRays(d, at);
  // The engine reports failure by an empty id and does not throw, so the id is checked here;
  // otherwise a dimension that was not made would pass unnoticed.
  if (make(d.document->native(), what, d.one<ViewPlan>()->get_Id()) == ElementId())
    throw Exceptions::InvalidOperationException("It cannot be measured.");
}
// Refers to the arc alone. The drawn curve serves just to give a point, its from() end.
static constexpr auto radius = [](eng::ADocument& model, const ArcAndRays& what, ElementId view) {
  return eng::RadialDim::create(model, what.arc, eng::geo::toXYZ(what.drawn.from()), view);
};
// Here the two planes are what is measured and the arc is not referred to; the drawn curve says
// where the dimension lies.
static constexpr auto angle = [](eng::ADocument& model, const ArcAndRays& what, ElementId view) {
  return eng::AngularDim::create(model, what.drawn, what.first, what.second, view);
};
// Needs the arc, whose length is measured, as well as the two planes that bound it.
static constexpr auto arcLength = [](eng::ADocument& model, const ArcAndRays& what, ElementId view) {
  return eng::ArcLengthDim::create(model, what.drawn, what.arc, what.first, what.second, view);
};

// Each kind gets a plot, an arc and two planes of its own, so the three do not share what they
// refer to.
static void addRoundDimensions(Doer& d) {
  measure(d, d.plot(), radius);
  measure(d, d.plot(), angle);
  measure(d, d.plot(), arcLength);
}

static const Deed toRoundDimensions[] = {
    {"a radius is measured", [](Doer& d) { measure(d, d.point(), radius); }},
    {"an angle is measured", [](Doer& d) { measure(d, d.point(), angle); }},
    {"an arc is measured", [](Doer& d) { measure(d, d.point(), arcLength); }},
    {"Dimension.IsLocked, of an arc",
     [](Doer& d) {
       d.one<Dimension>([](const Ref<Dimension>& e) {
          return e->get_DimensionShape() != DimensionShape::Linear;
        })->set_IsLocked(d.perhaps());
     }},
};
static const Subject roundDimensions("RoundDimensions", addRoundDimensions, toRoundDimensions);
