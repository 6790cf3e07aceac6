/*
 * Tests a geometry factory from three sides: the input it refuses, the curves it builds, and the
 * spots where reference points land on edges, faces and planes. GeometryFactory holds a factory
 * with no document behind it, plus helpers that turn plain vectors into the arrays the calls take.
 * PointPlaces takes its factory from the application of a concept model instead, because its
 * points need drawn curves and solid faces to sit on. Most checks are rows of a table run by one
 * loop, so a new case is usually one more row.
 */
#include "interface/Creation/Application.h"
#include <gtest/gtest.h>
#include <functional>
#include "engine/application/TarsilApplication.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/PointLocationOnCurve.h"
#include "interface/DB/points/ReferencePoint.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/conceptModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

const XYZ kO, kX = XYZ::get_BasisX(), kY = XYZ::get_BasisY(), kZ = XYZ::get_BasisZ();
constexpr double kTurn = 2 * geo::kPi;

struct GeometryFactory : testing::Test {
  Creation::Application make;
  // Joins neighbouring corners, so n corners give n - 1 lines. The chain is not closed for the
  // caller: a loop must repeat its first corner at the end.
  Ref<CurveArray> chain(const std::vector<XYZ>& corners) {
    const Ref<CurveArray> curves = make.NewCurveArray();
    for (std::size_t i = 1; i < corners.size(); ++i) curves->Append(make.NewLineBound(corners[i - 1], corners[i]));
    return curves;
  }
  Ref<DoubleArray> numbers(const std::vector<double>& values) { return arrayOf<DoubleArray>(values); }
};

TEST_F(GeometryFactory, RefusesWhatMakesNoShape) {
  // As a chain, the first list leaves a gap from kY back to kO; the second closes it.
  const std::vector<XYZ> three{kO, kX, kY}, closed{kO, kX, kY, kO};
  // Six knots fit three points at degree 2, since 3 + 2 + 1 = 6. The spline rows below break this
  // sum or one other rule at a time.
  const Ref<DoubleArray> ones = numbers({1, 1, 1}), knots = numbers({0, 0, 0, 1, 1, 1});
  // The message is compared exactly, so an empty string demands an exception with an empty
  // message; it does not mean that any text will do.
  const struct {
    std::function<void()> call;
    const char* message;
  } cases[]{
      {[&] { make.NewLine(nullptr, kX, true); }, "Value cannot be null."},
      {[&] { make.NewPlane(kX, kY, nullptr); }, "Value cannot be null."},
      {[&] { make.NewPlane(nullptr); }, "The curve loop cannot be null or empty.\nParameter name: curveloop"},
      {[&] { make.NewPlane(chain(three)); }, "It is not a closed curve loop.\nParameter name: curveloop"},
      {[&] { make.NewArc(kO, kX, kX * 2); }, ""},
      {[&] { make.NewArc(kO, -1, 0, 1, kX, nullptr); }, "Value cannot be null."},
      {[&] { make.NewArc(kO, -1, 0, 1, kX, kY); }, ""},
      {[&] { make.NewArc(kO, 1, 0, 1, kX * 2, kY * 2); }, ""},
      {[&] { make.NewArc(kO, 1, 0, 1, kX, XYZ(1e-6, 1, 0)); }, ""},
      {[&] { make.NewArc(kO, 1, 1, 1, kX, kY); }, ""},
      {[&] { make.NewArc(kO, 1, 1e300, 2e300, kX, kY); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kY, 0, 6.3); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kY, 1, 1); }, ""},
      {[&] { make.NewEllipse(kO, 2, 1, kX, kX + kY, 0, 1); }, ""},
      {[&] {
         // Two values in the second list cannot match three points.
         make.NewNurbSpline(three, {1, 1});
       },
       ""},
      {[&] { make.NewNurbSpline(three, ones, knots, 3, false, false); }, ""},
      {[&] { make.NewNurbSpline(closed, ones, knots, 2, false, true); }, ""},
      {[&] { make.NewNurbSpline(three, ones, knots, 2, true, true); }, ""},
      {[&] {
         // Both points coincide, so there is no length to run a curve through.
         make.NewHermiteSpline({kX, kX}, false);
       },
       "Can't construct hermite spline using given input."},
      {[&] {
         // Five knots where three points at degree 2 need six.
         make.NewNurbSpline(three, ones, numbers({0, 0, 1, 1, 1}), 2, false, true);
       },
       ""},
      {[&] {
         // The count is right, but the knots fall from 1 back to 0, and a knot vector must not
         // decrease.
         make.NewNurbSpline(three, ones, numbers({0, 0, 1, 0, 1, 1}), 2, false, true);
       },
       ""},
      {[&] {
         // The last flag is true here, so the weights count, and a zero among them is refused.
         make.NewNurbSpline(three, numbers({1, 0, 1}), knots, 2, false, true);
       },
       ""},
      {[&] {
         // NaN compares false with everything, so a plain test for weight <= 0 would let it
         // through; this row pins that case.
         make.NewNurbSpline(three, numbers({1, std::nan(""), 1}), knots, 2, false, true);
       },
       ""},
  };
  // The try sits inside the loop, so one row that refuses nothing is recorded and the rest still
  // run. The pointer difference is the row's index. An exception of another type is not caught
  // here and leaves the loop.
  for (const auto& c : cases) try {
      c.call();
      ADD_FAILURE() << "nothing refused: " << &c - cases;
    } catch (const ApplicationException& e) { EXPECT_EQ(e.get_Message(), c.message) << &c - cases; }
}

TEST(Application, KeepsOneFactory) {
  eng::TarsilApplication host;
  const auto application = ApplicationServices::Application::of(host);
  EXPECT_TRUE(application->get_Create());
  // Two calls must give equal references, not a new factory per call.
  EXPECT_EQ(application->get_Create(), application->get_Create());
}

TEST_F(GeometryFactory, MakesCurves) {
  // The angles are given as 3 then 1, yet the arc must start at parameter 1.
  const auto arc = make.NewArc(kO, 2, 3, 1, kX, kY);
  EXPECT_EQ(arc->get_EndParameter(0), 1) << "in whichever order the angles are given";
  // Radius 2 over the angles 1 to 3 gives a length of 2 * (3 - 1) = 4.
  EXPECT_DOUBLE_EQ(make.NewArc(make.NewPlane(kZ, kX), 2, 1, 3)->get_Length(), 4);
  // The first two points are the ends and the third lies between them: half a unit circle about
  // the origin, hence length pi.
  const auto through = make.NewArc(kX, -kX, kY);
  EXPECT_DOUBLE_EQ(through->get_Length(), geo::kPi);
  EXPECT_TRUE(through->get_Center().IsZeroLength());
  // An axis of length 5 is accepted here, and a full turn yields an unbound curve, while the range
  // 0 to 3 below stays bound.
  EXPECT_FALSE(make.NewEllipse(kO, 2, 1, kX * 5, kY, 0, kTurn)->get_IsBound());
  EXPECT_TRUE(make.NewEllipse(kO, 2, 1, kX, kY, 0, 3)->get_IsBound());
  EXPECT_TRUE(as<Ellipse>(make.NewEllipse(kO, 2, 2, kX, kY, 0, 3)->Clone())) << "a round one is no arc";
  // The tangent is given for the start only; the first derivative at parameter 0 must match it in
  // direction and length.
  const auto spline = make.NewHermiteSpline({kO, kX, kX * 2}, false, kY, nullptr);
  EXPECT_TRUE(spline->ComputeDerivatives(0, true)->get_BasisX().IsAlmostEqualTo(kY));
  // One weight for three points passes because the last flag is false: the list is ignored and the
  // weights read back as 1.
  const auto weighted = make.NewNurbSpline({kO, kX, kY}, numbers({9}), numbers({0, 0, 0, 1, 1, 1}), 2, false, false);
  EXPECT_EQ(weighted->get_Weights()->get_Item(0), 1) << "without weights, none counts more than another";
  EXPECT_EQ(make.NewNurbSpline({kO, kX, kY, kZ, kO}, {1, 2, 1, 1, 1})->get_Degree(), 3);
  // Going from kO to kX to kY turns counter-clockwise about kZ, so the normal points up, not down.
  EXPECT_EQ(make.NewPlane(chain({kO, kX, kY, kO}))->get_Normal().ToString(), kZ.ToString());
  EXPECT_EQ(make.NewPoint(kY)->get_Coord().ToString(), kY.ToString());
}

struct PointPlaces : ConceptModel {
  // The base class is constructed before this member, so its application is ready to be asked
  // here.
  const Ref<Creation::Application> make = application->get_Create();
};

TEST_F(PointPlaces, TakeReferencePoints) {
  changed([&] {
    const Ref<Form> block = create->NewExtrusionForm(true, picksOf(rectangle(0, 0, 10, 10)), {0, 0, 5});
    const auto options = make->NewGeometryOptions();
    // Must be set before the geometry is fetched, as the reference of the side face is used
    // further down.
    options->set_ComputeReferences(true);
    Ref<PlanarFace> side;
    for (const Ref<Face>& f : as<Solid>(block->get_Geometry(options)->get_Objects()->get_Item(0))->get_Faces())
      if (as<PlanarFace>(f)->get_Normal().IsAlmostEqualTo(kX)) side = as<PlanarFace>(f);
    // Stops the lambda before a null face is used. It returns from the lambda alone, so the check
    // after changed() is still reached.
    ASSERT_TRUE(side);
    // Draws the line in the model and returns the reference of the drawn curve, not of the loose
    // line passed in.
    const auto refTo = [&](const XYZ& from, const XYZ& to) {
      return draw(make->NewLineBound(from, to), kZ, from)->get_GeometryCurve()->get_Reference();
    };
    const Ref<Reference> along = refTo({2, 3, 0}, {22, 3, 0}), across = refTo({6, 0, 0}, {6, 8, 0}),
                         face = side->get_Reference(),
                         plane = create->NewSketchPlane(make->NewPlane(kZ, kZ * 4))->get_PlaneReference();
    // Projecting a known point finds its UV, so the test need not know how the face is
    // parametrised.
    const UV inFace = side->Project({10, 2, 1})->get_UVPoint();
    // Measured back from the end: the line stops at x = 22, so the point falls at 22 - 3 = 19.
    const auto third = New<PointLocationOnCurve>(PointOnCurveMeasurementType::SegmentLength, 3.0,
                                                 PointOnCurveMeasureFrom::End);
    // Expected spots follow from the inputs: 0.25 along a line from x = 2 to 22 is 2 + 0.25 * 20 =
    // 7, and an offset of 3 from the plane at z = 4 gives z = 7.
    const struct {
      Ref<PointElementReference> place;
      XYZ at;
    } places[]{{make->NewPointOnEdge(along, 0.25), {7, 3, 0}},
               {make->NewPointOnEdge(along, third), {19, 3, 0}},
               {make->NewPointOnFace(face, inFace), {10, 2, 1}},
               {make->NewPointOnPlane(plane, {1, 2}, {1, 0}, 3), {1, 2, 7}},
               {make->NewPointOnEdgeEdgeIntersection(along, across), {6, 3, 0}},
               {make->NewPointOnEdgeFaceIntersection(along, face, true), {10, 3, 0}}};
    for (const auto& p : places)
      EXPECT_LT(create->NewReferencePoint(p.place)->get_Position().DistanceTo(p.at), 1e-9) << &p - places;

    const struct {
      std::function<void()> call;
      const char* name;
    } cases[]{{[&] { make->NewPointOnEdge(nullptr, 0.5); }, "edgeReference"},
              {[&] { make->NewPointOnEdge(along, std::nan("")); }, "edgeParam"},
              {[&] { make->NewPointOnEdge(along, Ref<PointLocationOnCurve>()); }, "locationOnCurve"},
              {[&] { make->NewPointOnFace(face, nullptr); }, "uv"},
              {[&] { make->NewPointOnPlane(plane, {}, nullptr, 0); }, "xvec"},
              {[&] {
                 // HUGE_VAL is infinity, so the offset must be finite as well as a number.
                 make->NewPointOnPlane(plane, {}, {1, 0}, HUGE_VAL);
               },
               "offset"},
              {[&] { make->NewPointOnEdgeEdgeIntersection(along, nullptr); }, "edgeReference2"},
              {[&] { make->NewPointOnEdgeFaceIntersection(along, nullptr, false); }, "faceReference"}};
    for (const auto& c : cases) EXPECT_EQ(thrownBy<ArgumentException>(c.call).get_ParamName(), c.name);
  });
  EXPECT_FALSE(make->NewVolumeCalculationOptions()->get_VolumeComputationEnable());
}

}  // namespace
