/*
 * Checks curves, curve loops, profiles and polylines through the interface that add-ins call,
 * comparing results with values that can be worked out by hand. Small builders make a line, an arc
 * of radius 2, a full circle and a read-only arc, and the tests start from these or from engine
 * shapes wrapped by the interface. Refused calls go through one helper that pins exception type,
 * message and parameter name, so the wording is part of what is tested. Several tests go on using
 * an object after a refusal, which also shows that the failed call left it as it was.
 */
#include "interface/DB/geometry/Curve.h"
#include <gtest/gtest.h>
#include <functional>
#include <limits>
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// NaN stands in for a parameter that is not finite; it also shows which check comes first when a
// call has two reasons to refuse.
constexpr double kPi = geo::kPi, kNone = std::numeric_limits<double>::quiet_NaN();

// Points are compared as text, so tiny rounding differences matter only as far as ToString prints
// them.
std::string textOf(const XYZ& p) { return p.ToString(); }
Ref<Line> line(const XYZ& from, const XYZ& to) { return Line::get_Bound(from, to); }
// With radius 2 the length is twice the parameter span: from 1 to 2.5 it is 3.
Ref<Curve> arc(double from, double to) { return Curve::of(geo::Curve::arc(geo::Frame{}, 2, from, to)); }
Ref<Curve> circle() {
  const Ref<Curve> all = arc(0, 1);
  all->MakeUnbound();
  return all;
}
// The flag is set on a finished arc, so a test that gets a refusal from it knows that the curve
// itself was valid.
Ref<Curve> readOnly() {
  const Ref<Curve> curve = arc(0, 1);
  curve->set_IsReadOnlyInternal(true);
  return curve;
}

// Runs the call and expects exactly E with this text. With a name given, the message must also end
// in a second line with the parameter's name; an empty name means that no such line may be there.
// No exception, or one of another type, is a test failure rather than a crash.
template<class E> void refuses(const std::function<void()>& call, const std::string& text, const char* name = "") {
  try {
    call();
    ADD_FAILURE() << "nothing refused: " << text;
  } catch (const E& e) {
    EXPECT_EQ(e.get_Message(), *name ? text + "\nParameter name: " + name : text);
    // The name is compared if E has one; the requires test lets the same template compile for
    // InvalidOperationException, which is used here without a parameter name.
    if constexpr (requires { e.get_ParamName(); }) { EXPECT_EQ(e.get_ParamName(), name); }
  } catch (const std::exception& e) { ADD_FAILURE() << "another exception: " << e.what(); }
}
using Operation = InvalidOperationException;
using Argument = ArgumentException;
using Range = ArgumentOutOfRangeException;

// The order of the checks counts here: where an input breaks two rules, the expected message tells
// which one is tested first. Callers see these texts, so reordering checks in a method can break
// this test.
TEST(Curve, RefusesWhatHasNoAnswer) {
  const Ref<Line> bound = line({0, 0, 0}, {10, 0, 0}), unbound = Line::get_Unbound({0, 0, 0}, {0, 0, 3});
  const Ref<Curve> fixed = readOnly();
  refuses<Argument>(
      [] {
        // The two points differ, yet 1e-4 is below the shortest length allowed, and the blame
        // falls on the end point.
        line({0, 0, 0}, {1e-4, 0, 0});
      },
      "Line length is too small for Tarsil's tolerance (a little less that 1/32\")", "endPoint");
  refuses<Argument>([] { Line::get_Unbound({0, 0, 0}, {0, 0, 0}); }, "");
  refuses<Range>([&] { bound->Evaluate(1.5, true); }, "Cannot evaluate the curve at the input parameter.");
  // 0.5 would be fine on a bounded line; without bounds there is no span to take a fraction of.
  refuses<Range>([&] { unbound->Evaluate(0.5, true); }, "Cannot evaluate the curve at the input parameter.");
  refuses<Range>([&] { bound->Evaluate(kNone, false); }, "Cannot evaluate the curve at the input parameter.");
  // The index is checked before the bounds: 2 is out of range even on an unbound line, while the
  // valid index 0 gets the message about the missing end.
  refuses<Range>([&] { unbound->get_EndPoint(2); }, "Value must be either 0 or 1.", "index");
  refuses<Operation>([&] { unbound->get_EndPoint(0); }, "Cannot obtain an endpoint for an unbound curve.");
  refuses<Operation>([&] { unbound->get_EndPointReference(0); },
                     "Cannot get an endpoint reference from an unbound curve.");
  refuses<Operation>([&] { unbound->get_EndParameter(1); }, "An unbound curve has no parameters.");
  // The missing bounds are reported ahead of the NaN; on the bounded read-only arc in the next
  // check, the NaN is reported ahead of the read-only state.
  refuses<Operation>([&] { unbound->set_EndParameter(1, kNone); }, "Cannot set parameter on an unbound curve.");
  refuses<Argument>([&] { fixed->set_EndParameter(1, kNone); }, "parameter must be finite.", "parameter");
  refuses<Operation>([&] { fixed->set_EndParameter(1, 3); }, "Cannot modify the curve.");
  // The line ends at 10. A start of 10.000001 counts as past the end, but 10 + 1e-10 is close
  // enough to count as equal and fails for the length that would remain.
  refuses<Operation>([&] { bound->set_EndParameter(0, 10.000001); },
                     "The input start parameter is greater than the current end parameter.");
  refuses<Operation>([&] { bound->set_EndParameter(0, 10 + 1e-10); }, "The input parameter made the curve too short.");
  refuses<Argument>([&] { bound->MakeBound(0, kNone); }, "Both parameters must be finite",
                    "startParameter & endParameter");
  refuses<Operation>([&] { bound->MakeBound(1, 0.5); }, "startParameter must be less than endParameter");
  // 1 and 2 are valid bounds, so the read-only state is the sole reason left to refuse.
  refuses<Operation>([&] { fixed->MakeBound(1, 2); }, "Unable to modify the curve");
  refuses<Operation>([&] { fixed->MakeUnbound(); }, "Unable to modify the curve.");
  refuses<Operation>([&] { unbound->get_Length(); }, "Length cannot be computed for unbound or cyclic curves.");
  refuses<Operation>([&] { unbound->Tessellate(); }, "Cannot tesellate the input curve.");
  refuses<Operation>([&] { unbound->ComputeRawParameter(0); }, "Parameter cannot be computed for unbound curves.");
  // Unlike the raw parameter above, this call looks at its argument before it asks for bounds.
  refuses<Argument>([&] { unbound->ComputeNormalizedParameter(kNone); }, "rawParameter must be finite", "rawParameter");
  refuses<Operation>([&] { bound->get_Period(); }, "Curve is not cyclic");
  refuses<Range>([&] { bound->ComputeDerivatives(-0.1, true); }, "Cannot evaluate derivatives at the input parameter.");
  refuses<Operation>(
      [&] {
        const auto wide = New<Transform>();
        // Doubling one basis vector stretches space in one direction, which is refused even for a
        // line that would remain a line.
        wide->set_BasisX({2, 0, 0});
        bound->get_Transformed(wide);
      },
      "The transformation could not be applied to the curve.");
  // A projection onto a curve fills in no UV point, and reading a missing value throws with an
  // empty message.
  refuses<Operation>([&] { bound->Project({5, 1, 0})->get_UVPoint(); }, "");
  // Exact equality is meant: the line must still run from 0 to 10 after all the refused changes to
  // its bounds.
  EXPECT_EQ(bound->get_Length(), 10) << "what was refused changed nothing";
}

// Bounds can be moved on a writable curve, while a read-only one has to be cloned first.
TEST(Curve, ChangesOnlyWhatTheAddInMade) {
  const Ref<Curve> own = arc(1, 2), all = circle();
  own->set_EndParameter(1, 2.5);
  EXPECT_DOUBLE_EQ(own->get_Length(), 3);
  // Equal bounds are accepted here and leave a length of 0, although moving a single end that
  // close to the other is refused.
  own->MakeBound(1, 1);
  EXPECT_EQ(own->get_Length(), 0);
  own->MakeUnbound();
  EXPECT_FALSE(own->get_IsBound());
  EXPECT_DOUBLE_EQ(own->get_Length(), 4 * kPi) << "a whole turn has a length, bound or not";
  // Read-only is set after the circle has become unbound, so the next call asks for a state that
  // is already there.
  all->set_IsReadOnlyInternal(true);
  EXPECT_NO_THROW(all->MakeUnbound()) << "there is nothing to change";
  // The clone of a read-only arc is still an Arc but can be changed: its start moves from 0 to
  // 0.5.
  const Ref<Curve> copy = readOnly()->Clone();
  EXPECT_TRUE(as<Arc>(copy));
  copy->set_EndParameter(0, 0.5);
  EXPECT_DOUBLE_EQ(copy->get_EndParameter(0), 0.5);
}

TEST(Curve, KnowsPlacesAlongIt) {
  const Ref<Curve> c = arc(1, 3);
  // On bounds 1 to 3 the fraction 0.25 is 1 + 0.25 * 2 = 1.5, and the next check goes the way
  // back.
  EXPECT_DOUBLE_EQ(c->ComputeRawParameter(0.25), 1.5);
  EXPECT_DOUBLE_EQ(c->ComputeNormalizedParameter(1.5), 0.25);
  EXPECT_EQ(textOf(c->Evaluate(0.25, true)), textOf(c->Evaluate(1.5, false)));
  // A raw parameter may lie beyond the bounds: 1.5 on a line from 0 to 1 gives a point past its
  // end.
  EXPECT_EQ(textOf(line({0, 0, 0}, {1, 0, 0})->Evaluate(1.5, false)), textOf({1.5, 0, 0}));
  // The expected end is 0 at the start, 1 at the end and -1 elsewhere. An arc repeats after 2 pi,
  // so 2 + 2 pi lies inside like 2, and 3 - 2 pi still counts as the end at 3.
  const struct {
    double parameter;
    bool inside;
    int end;
  } places[]{{1, true, 0},     {2, true, -1},           {3, true, 1},
             {0.5, false, -1}, {2 + 2 * kPi, true, -1}, {3 - 2 * kPi, true, 1}};
  for (const auto& p : places) {
    // 7 is no valid answer, so a call that forgot to write the end would be noticed.
    int end = 7;
    EXPECT_EQ(c->IsInside(p.parameter, end), p.inside) << p.parameter;
    EXPECT_EQ(end, p.end) << p.parameter;
  }
  // The transform carries the point as origin, the first and second derivatives as X and Y, and
  // their cross product as Z. At angle 0 on radius 2 that is (0, 2, 0) x (-2, 0, 0) = (0, 0, 4).
  // The bounds 0 to 1 make normalized and raw parameters the same.
  const Ref<Transform> jet = arc(0, 1)->ComputeDerivatives(0, true);
  EXPECT_EQ(textOf(jet->get_Origin()), textOf({2, 0, 0}));
  EXPECT_EQ(textOf(jet->get_BasisX()), textOf({0, 2, 0}));
  EXPECT_EQ(textOf(jet->get_BasisY()), textOf({-2, 0, 0}));
  EXPECT_EQ(textOf(jet->get_BasisZ()), textOf({0, 0, 4}));
  // The nearest point is (2, 0, 0), which is 1 away in x and 4 in z: the distance is the root of 1
  // + 16.
  const Ref<IntersectionResult> foot = arc(0, 1)->Project({3, 0, 4});
  EXPECT_EQ(textOf(foot->get_XYZPoint()), textOf({2, 0, 0}));
  EXPECT_DOUBLE_EQ(foot->get_Distance(), std::sqrt(17));
}

TEST(Curve, Intersections) {
  // The array starts out non-null so that the first call can be seen to reset it to null when
  // nothing meets.
  Ref<IntersectionResultArray> results = New<IntersectionResultArray>();
  const Ref<Curve> x = line({0, 0, 0}, {10, 0, 0});
  EXPECT_EQ(x->Intersect(line({0, 1, 0}, {10, 1, 0}), results), SetComparisonResult::Disjoint);
  EXPECT_EQ(results, nullptr);
  // The other line starts at y = -1, so it reaches the crossing after length 1, while this one has
  // gone 2 from its origin; hence UV(2, 1).
  EXPECT_EQ(x->Intersect(line({2, -1, 0}, {2, 5, 0}), results), SetComparisonResult::Overlap);
  ASSERT_EQ(results->get_Size(), 1);
  EXPECT_EQ(textOf(results->get_Item(0)->get_XYZPoint()), textOf({2, 0, 0}));
  EXPECT_EQ(results->get_Item(0)->get_UVPoint().ToString(), UV(2, 1).ToString()) << "on this one, on the other";
  EXPECT_EQ(x->Intersect(Line::get_Unbound({0, 0, 0}, {1, 0, 0})), SetComparisonResult::Subset);
}

TEST(Curve, SplinesShowWhatShapesThem) {
  using Points = std::vector<XYZ>;
  const auto through = as<HermiteSpline>(Curve::of(geo::Curve::hermite({{0, 0, 0}, {3, 4, 0}, {6, 0, 0}})));
  // The parameters grow with the distance between the points: each leg is 3-4-5 long, so the third
  // point is at 5 + 5 = 10.
  EXPECT_EQ(through->get_Parameters()->get_Item(2), 10);
  refuses<ApplicationException>(
      [&] {
        // Two equal points span nothing; the check after it shows that the old three points are
        // still there.
        through->set_ControlPoints(Points{{1, 1, 1}, {1, 1, 1}});
      },
      "Can't construct Hermite spline using given ctrlPoints.");
  EXPECT_EQ(through->get_ControlPoints().size(), 3u);
  through->set_ControlPoints(Points{{0, 0, 0}, {5, 0, 0}});
  EXPECT_DOUBLE_EQ(through->get_Length(), 5);

  // A curve of degree 2 with three control points and weights of 1, without knots of its own.
  const auto pulled = as<NurbSpline>(
      Curve::of(geo::Curve::nurbs({{2}, {}, {{1, {}}, {1, {1, 2, 0}}, {1, {2, 0, 0}}}})));
  const auto weights = New<DoubleArray>();
  for (const double w : {1.0, 2.0}) weights->Append(w);
  const Points three{{0, 0, 0}, {1, 0, 0}, {4, 0, 0}};
  // Three points meet two weights, which must be refused before anything is replaced; the same
  // two-item array then serves as a knot list of the wrong size.
  refuses<Argument>([&] { pulled->SetControlPointsAndWeights(three, weights); }, "");
  refuses<Argument>([&] { pulled->set_Knots(weights); }, "");
  refuses<Argument>([&] { pulled->set_isClosed(true); }, "");
  weights->Append(1);
  pulled->SetControlPointsAndWeights(three, weights);
  // The three points lie on one straight line, so the curve runs from 0 to 4 whatever the weights;
  // the middle weight of 2 makes it rational.
  EXPECT_NEAR(pulled->get_Length(), 4, 1e-9);
  EXPECT_TRUE(pulled->get_isRational());
  pulled->SetControlPointsAndWeights(Points{{0, 0, 0}, {1, 0, 0}}, arrayOf<DoubleArray>(std::vector{1.0, 1.0}));
  EXPECT_EQ(pulled->get_Degree(), 1) << "two points make a line";
  pulled->set_IsReadOnlyInternal(true);
  // Even a value that the spline already has is refused once it is read-only.
  refuses<Operation>([&] { pulled->set_isClosed(false); }, "Unable to modify the curve.");
}

TEST(CurveLoop, IsAChainOfCopies) {
  const std::vector<XYZ> p{{0, 0, 5}, {4, 0, 5}, {4, 3, 5}, {0, 3, 5}};
  const auto loop = New<DB::CurveLoop>();
  loop->Append(line(p[0], p[1]));
  // The loop ends at p[1] but this line starts at p[2]; the refused line must not become part of
  // the chain.
  refuses<Argument>([&] { loop->Append(line(p[2], p[3])); }, "The curve does not begin where the curve loop ends.",
                    "curve");
  // Both planes go through the origin while the loop lies at z = 5. The second one has its first
  // axis along y, which swaps width and height.
  const auto up = New<Plane>(XYZ::get_BasisZ(), XYZ()), turned = New<Plane>(XYZ(0, 1, 0), XYZ(-1, 0, 0), XYZ());
  // A single straight line lies in endlessly many planes, so there is none to return.
  refuses<Operation>([&] { loop->GetPlane(); }, "The curve loop does not lie in one plane.");
  for (int i = 1; i < 4; ++i) {
    EXPECT_TRUE(loop->IsOpen());
    // The modulo brings the last line back to p[0], which closes the 4 by 3 rectangle with a
    // length of 14.
    loop->Append(line(p[i], p[(i + 1) % 4]));
  }
  EXPECT_FALSE(loop->IsOpen());
  EXPECT_EQ(loop->GetExactLength(), 14);
  EXPECT_TRUE(loop->IsCounterclockwise({0, 0, 1}));
  EXPECT_EQ(textOf(loop->GetPlane()->get_Normal()), textOf({0, 0, 1}));
  EXPECT_TRUE(loop->IsRectangular(up));
  EXPECT_FALSE(loop->IsRectangular(New<Plane>(XYZ::get_BasisX(), XYZ())));
  EXPECT_EQ(loop->GetRectangularWidth(New<Plane>(XYZ(1, 0, 0), XYZ(0, 1, 0), XYZ())), 4);
  EXPECT_EQ(loop->GetRectangularWidth(turned), 3);
  EXPECT_EQ(loop->GetRectangularHeight(turned), 4);
  // The copy is taken before the flip and must keep the old direction.
  const Ref<DB::CurveLoop> copy = DB::CurveLoop::CreateViaCopy(loop);
  loop->Flip();
  EXPECT_FALSE(loop->IsCounterclockwise({0, 0, 1}));
  EXPECT_TRUE(copy->IsCounterclockwise({0, 0, 1}));
}

TEST(CurveLoop, AThickCurveIsALoopAroundIt) {
  const XYZ up = XYZ::get_BasisZ();
  const auto thick = [&](const Ref<Curve>& c) { return DB::CurveLoop::CreateViaThicken(c, 1, up); };
  const Ref<DB::CurveLoop> straight = thick(line({0, 0, 0}, {10, 0, 0})), round = thick(arc(0, kPi));
  // Two sides of 10 and two caps of 1 make 22.
  EXPECT_EQ(straight->GetExactLength(), 22);
  EXPECT_TRUE(straight->IsCounterclockwise(up));
  // Half the thickness goes to either side: the arc of radius 2 becomes half turns of radius 2.5
  // and 1.5, joined by two caps of 1.
  EXPECT_DOUBLE_EQ(round->GetExactLength(), 2.5 * kPi + 1.5 * kPi + 2);
  EXPECT_TRUE(round->IsCounterclockwise(up));
  // The tightest bend of this ellipse has radius 3 * 3 / 4 = 2.25, wide enough for the offset of
  // 0.5.
  const Ref<Curve> bent = Curve::of(geo::Curve::ellipse({}, 4, 3, 0, kPi));
  EXPECT_NEAR(thick(bent)->GetExactLength(), 2 * bent->get_Length() + 2, 1e-4);  // what one side gains the other loses
  // Half of 5 is 2.5, more than the arc's radius of 2, so the inner side could not be built.
  refuses<Argument>([&] { DB::CurveLoop::CreateViaThicken(arc(0, 1), 5, up); },
                    "The curve bends too much for this thickness.", "pCurve");
}

TEST(Profile, ShowsItsCurvesAndFill) {
  const geo::Extract shape = geo::Extract::own({geo::PolyCurve{{geo::Curve::line({0, 0, 0}, {1, 0, 0})}}});
  // The clone is made before the fill is set, so it shows that the two do not share their state.
  const auto profile = as<Profile>(GeometryObject::of(shape)), copy = profile->Clone();
  profile->set_Filled(true);
  EXPECT_TRUE(profile->get_Filled());
  EXPECT_FALSE(copy->get_Filled());
  const auto moved = profile->get_Transformed(Transform::Translation({0, 0, 2}));
  EXPECT_TRUE(moved->get_Filled());
  EXPECT_EQ(textOf(moved->get_Curves()->get_Item(0)->get_EndPoint(1)), textOf({1, 0, 2}));
  // Curves handed out by a profile are read-only, even when the profile itself can be changed.
  EXPECT_TRUE(moved->get_Curves()->get_Item(0)->get_IsReadOnly());
  profile->set_IsReadOnlyInternal(true);
  refuses<Operation>([&] { profile->set_Filled(false); }, "");
}

TEST(PolyLine, RunsFromPointToPoint) {
  const Ref<PolyLine> way = PolyLine::Create({{0, 0, 0}, {3, 0, 0}, {3, 1, 0}});
  // The fraction is of the whole length 3 + 1 = 4, not of the number of points: half is 2, still
  // on the first leg.
  EXPECT_EQ(textOf(way->Evaluate(0.5)), textOf({2, 0, 0}));
  EXPECT_EQ(textOf(way->Evaluate(1)), textOf({3, 1, 0}));
  EXPECT_EQ(textOf(way->GetOutline()->get_MaximumPoint()), textOf({3, 1, 0}));
  EXPECT_EQ(textOf(way->GetTransformed(Transform::Translation({0, 0, 1}))->GetCoordinate(2)), textOf({3, 1, 1}));
  refuses<Argument>([] { PolyLine::Create({{0, 0, 0}}); }, "There must be no less than 2 coordinates.", "coordinates");
  refuses<Range>([&] { way->GetCoordinate(-1); }, "The value should be in the range of [0, NumberOfCoordinates -1].",
                 "index");
  refuses<Range>([&] { way->Evaluate(1.1); }, "The param value must between 0.0 and 1.0.", "param");
}

}  // namespace
