// Points to draw from, what they stand on, and the curves through them.
#include "interface/DB/points/ReferencePoint.h"
#include "engine/points/ReferencePoint.h"
#include "engine/templates/family.h"
#include "engine/views/takeScene.h"
#include "interface/Creation/Application.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/FamilyElementVisibility.h"
#include "interface/DB/forms/GenericForm.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/CurveByPoints.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/points/PointLocationOnCurve.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/refusals.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// Serves twice: as an input that must be refused, and in a table as the mark of a row that must
// be.
static constexpr double kNan = std::numeric_limits<double>::quiet_NaN();

// Each test gets a new family of its own, and create is that family's factory. The helpers that
// make elements are called inside changed.
struct ReferencePoints : TestModel {
  Ref<Creation::FamilyItemFactory> create;
  ReferencePoints() {
    document = newFamilyOf(BuiltInCategory::OST_Mass);
    create = document->get_FamilyCreate();
  }
  // Each call makes another sketch plane, level and through the origin.
  Ref<SketchPlane> ground() { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); }
  // The line is drawn on a plane at height zero, so both ends are given with z = 0.
  Ref<ModelCurve> line(const XYZ& from, const XYZ& to) {
    return create->NewModelCurve(Line::get_Bound(from, to), ground());
  }
  static Ref<Reference> refTo(const Ref<ModelCurve>& curve) { return curve->get_GeometryCurve()->get_Reference(); }
  Ref<ReferencePoint> on(const Ref<Reference>& curve, PointOnCurveMeasurementType type, double value,
                         PointOnCurveMeasureFrom from = PointOnCurveMeasureFrom::Beginning) {
    return create->NewReferencePoint(New<PointOnEdge>(curve, New<PointLocationOnCurve>(type, value, from)));
  }
  // One corner of the foot is at the origin: a size of (4, 4, 2) fills x and y from 0 to 4 and z
  // from 0 to 2.
  Ref<Extrusion> box(const XYZ& size) {
    const auto foot = profileOf({{}, {size.get_X(), 0, 0}, {size.get_X(), size.get_Y(), 0}, {0, size.get_Y(), 0}});
    return create->NewExtrusion(true, foot, ground(), size.get_Z());
  }
  static Ref<Solid> solidOf(const Ref<Element>& e) {
    const auto options = New<Options>();
    // The tests set points on the faces found here, for which the faces must carry references.
    options->set_ComputeReferences(true);
    return as<Solid>(e->get_Geometry(options)->get_Objects()->get_Item(0));
  }
  // Finds a flat face by the way it looks: (0, 0, 1) gives the top of a box, (1, 0, 0) the side at
  // its greatest x. Null if no flat face looks that way.
  static Ref<PlanarFace> faceOf(const Ref<Element>& e, const XYZ& normal) {
    for (const Ref<Face>& f : solidOf(e)->get_Faces())
      if (const auto plane = as<PlanarFace>(f); plane && plane->get_Normal().IsAlmostEqualTo(normal)) return plane;
    return nullptr;
  }
  static void expectAt(const Ref<ReferencePoint>& point, const XYZ& place, const char* why = "") {
    EXPECT_TRUE(point->get_Position().IsAlmostEqualTo(place)) << why << point->get_Position().ToString();
  }
  // Keeps the order given, and takes repeats and nulls as they come, since the tests on refusals
  // need such arrays.
  template<class... P> static Ref<ReferencePointArray> points(const P&... all) {
    const auto array = New<ReferencePointArray>();
    (array->Append(all), ...);
    return array;
  }
  // A refusal must do two things: give this message, and leave the document's picture as it was.
  // The picture is therefore taken before f runs, and a call that throws halfway through its work
  // fails the second check.
  template<class X = InvalidOperationException> void refuses(const char* message, const std::function<void()>& f) {
    const std::string before = pictureOf(document->native());
    EXPECT_TRUE(says<X>(message, f));
    EXPECT_TRUE(pictureOf(document->native()) == before) << message;
  }
};

TEST_F(ReferencePoints, FollowTheCurveOnWhichTheyStand) {
  using enum PointOnCurveMeasurementType;
  using enum PointOnCurveMeasureFrom;
  Ref<ModelCurve> axis;
  Ref<ReferencePoint> middle, late, free;
  Ref<CurveByPoints> spline;
  changed([&] {
    axis = line({}, {10, 0, 0});
    middle = on(refTo(axis), NormalizedCurveParameter, 0.5);
    // Three back from the end of a line of length 10, hence at x = 7.
    late = on(refTo(axis), SegmentLength, 3, End);
    free = create->NewReferencePoint({0, 5, 5});
    expectAt(middle, {5, 0, 0});
    expectAt(late, {7, 0, 0});
    spline = create->NewCurveByPoints(points(middle, free, late));
    // Only the line is moved. That the points on it, and the curve through them, have gone along
    // is checked after the change has ended.
    ElementTransformUtils::MoveElement(document, axis->get_Id(), {0, 2, 0});
  });
  expectAt(late, {7, 2, 0});
  EXPECT_TRUE(spline->get_GeometryCurve()->get_EndPoint(1).IsAlmostEqualTo({7, 2, 0}));
  // The free point did not move with the line, so the curve, whose other two points did, must bend
  // anew to pass through it.
  EXPECT_LT(spline->get_GeometryCurve()->Project(free->get_Position())->get_Distance(), 1e-6);
  EXPECT_EQ(late->GetInterpolatingCurves()->get_Size(), 1);

  // The line is now 2 long, while the point is measured 3 back from its end. That would be x = -1,
  // off the line, so the point is held at the start. A new point with such a measure is refused
  // instead, as AreMeasuredOnAnyCurve shows.
  changed([&] { axis->set_GeometryCurve(Line::get_Bound({0, 2, 0}, {2, 2, 0})); });
  expectAt(late, {0, 2, 0}, "where the line is too short, it stays at the end");
  // With the line of length 10 back, the measure of 3 gives x = 7 again.
  document->native().undo();
  expectAt(late, {7, 2, 0});
  changed([&] {
    // The nearest place on the line at y = 2 is (4, 2, 0). Counted from the end at x = 10 that is
    // 6, so the measure is rewritten but keeps its kind and its end.
    late->set_Position({4, 9, 9});
    expectAt(late, {4, 2, 0}, "it slides along the line");
    EXPECT_NEAR(as<PointOnEdge>(late->GetPointElementReference())->get_LocationOnCurve()->get_MeasurementValue(), 6,
                1e-9);
    // The move asks for (5, 3, 0), but the line is still at y = 2, so just the part along it
    // counts.
    ElementTransformUtils::MoveElement(document, late->get_Id(), {1, 1, 0});
    expectAt(late, {5, 2, 0});
    ElementTransformUtils::MoveElements(document, {axis->get_Id(), late->get_Id()}, {0, 1, 0});
    expectAt(late, {5, 3, 0}, "it went along with its host");
    // The point was 5 from the end; 1 from the end is x = 9.
    EXPECT_TRUE(late->get_Parameter(BuiltInParameter::POINT_ELEMENT_SEGMENT_LENGTH)->Set(1.0));
  });
  expectAt(late, {9, 3, 0}, "a parameter can drive it");

  const std::string path = testing::TempDir() + "points" + std::to_string(getpid()) + ".tarsilf";
  // Taken before saving, to be held against the picture of the document as it is read back.
  const std::string before = pictureOf(document->native());
  EXPECT_TRUE(document->SaveAs(path));
  // The id is what carries over to the reopened document; the point and its host are looked up
  // there anew, the host through the point's own reference.
  const ElementId id = late->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  EXPECT_TRUE(pictureOf(document->native()) == before);
  late = as<ReferencePoint>(document->get_Element(id));
  const ElementId host = as<PointOnEdge>(late->GetPointElementReference())->GetEdgeReference()->get_ElementId();
  // Deleting the host must not take the point with it: it keeps its last place and becomes free.
  changed([&] { document->Delete(document->get_Element(host)); });
  expectAt(late, {9, 3, 0});
  EXPECT_FALSE(late->GetPointElementReference()) << "free, now that its host is gone";
}

TEST_F(ReferencePoints, AreMeasuredOnAnyCurve) {
  using enum PointOnCurveMeasurementType;
  using enum PointOnCurveMeasureFrom;
  // A row gives a measure and the angle at which the point must come to stand; NaN there means
  // that the measure must be refused. For example, 0.25 of the parameter from the end is 2 - 0.25
  // * 1.5 = 1.625, and a length of 1 on radius 2 is half a radian, so 0.5 + 0.5 = 1. A chord over
  // half a radian is 2 * 2 * sin(0.25), which is where 4 * sin(0.25) comes from.
  struct {
    PointOnCurveMeasurementType type;
    double value;
    PointOnCurveMeasureFrom from;
    double angle;  // on a quarter of a circle with radius 2, from 0.5
  } const rows[]{
      {NonNormalizedCurveParameter, 1, Beginning, 1}, {NonNormalizedCurveParameter, 0.5, End, 1.5},
      {NormalizedCurveParameter, 0.25, End, 1.625},   {SegmentLength, 1, Beginning, 1},
      {NormalizedSegmentLength, 1, Beginning, 2},     {ChordLength, 4 * std::sin(0.25), Beginning, 1},
      {ChordLength, 4 * std::sin(0.25), End, 1.5},    {Angle, 0.5, Beginning, 1},
      {SegmentLength, 3.5, Beginning, kNan},          {ChordLength, 3, Beginning, kNan},
      {NormalizedCurveParameter, -0.1, End, kNan},    {Angle, 1e200, End, kNan},
  };
  changed([&] {
    // From 0.5 to 2 radians on radius 2 the arc is 2 * 1.5 = 3 long, and its longest chord from an
    // end is 4 * sin(0.75), about 2.73. So a length of 3.5 and a chord of 3 both run past it.
    const auto arc = create->NewModelCurve(
        application->get_Create()->NewArc(XYZ(), 2, 0.5, 2, XYZ(1, 0, 0), XYZ(0, 1, 0)), ground());
    for (const auto& row : rows) {
      SCOPED_TRACE(Vantrel::nameOf(row.type) + " " + std::to_string(row.value));
      if (std::isnan(row.angle)) {
        refuses<ArgumentException>(
            "The PointLocationOnCurve properties are not valid for the given curve or edge assigned to this reference "
            "point.\nParameter name: locationOnCurve",
            [&] { on(refTo(arc), row.type, row.value, row.from); });
        continue;
      }
      const auto point = on(refTo(arc), row.type, row.value, row.from);
      expectAt(point, {2 * std::cos(row.angle), 2 * std::sin(row.angle), 0});
      // Setting the point where it already stands makes it be measured again. The number must come
      // back the same, which it would not if the place were turned into another kind of measure or
      // counted from the other end.
      point->set_Position(point->get_Position());
      const auto location = as<PointOnEdge>(point->GetPointElementReference())->get_LocationOnCurve();
      EXPECT_NEAR(location->get_MeasurementValue(), row.value, 1e-7) << "it is measured as before";
    }
    // These two are refused by the location itself, before a curve comes into it: one is not a
    // finite number, the other not a member of the enumeration.
    EXPECT_THROW(New<PointLocationOnCurve>(SegmentLength, kNan, End), ArgumentException);
    EXPECT_THROW(New<PointLocationOnCurve>(PointOnCurveMeasurementType(0), 1.0, End), ArgumentException);
  });
}

TEST_F(ReferencePoints, StandOnPlanesFacesAndCrossings) {
  changed([&] {
    const Ref<Extrusion> block = box({4, 4, 2});
    const auto top = faceOf(block, {0, 0, 1}), side = faceOf(block, {1, 0, 0});
    // The holder wants the place in the face's own u and v, so the model's (1, 3, 2) is first
    // projected on the face.
    const auto onTop = create->NewReferencePoint(
        New<PointOnFace>(top->get_Reference(), top->Project({1, 3, 2})->get_UVPoint()));
    expectAt(onTop, {1, 3, 2});
    // Starts inside the block and leaves it through the side at x = 4, so they cross at (4, 3, 0).
    const auto axis = line({3, 3, 0}, {9, 3, 0});
    const auto crossing = create->NewReferencePoint(
        New<PointOnEdgeFaceIntersection>(refTo(axis), side->get_Reference(), false));
    expectAt(crossing, {4, 3, 0});
    // With orientWithEdge false the axes come from the face, and z is its normal.
    EXPECT_TRUE(crossing->GetCoordinateSystem()->get_BasisZ().IsAlmostEqualTo({1, 0, 0}));
    // The second line runs along x = 6 and meets the first, at y = 3, in (6, 3, 0).
    const auto met = create->NewReferencePoint(
        New<PointOnEdgeEdgeIntersection>(refTo(axis), refTo(line({6, 0, 0}, {6, 8, 0}))));
    expectAt(met, {6, 3, 0});
    // Place and direction are given in the model's coordinates. The top is at z = 2, so z = 5
    // becomes an offset of 3, and (0, 1, 0) becomes the point's x axis.
    const auto reference = PointOnPlane::NewPointOnPlane(document, top->get_Reference(), {2, 2, 5}, {0, 1, 0});
    const auto above = create->NewReferencePoint(reference);
    expectAt(above, {2, 2, 5});
    EXPECT_TRUE(above->GetCoordinateSystem()->get_BasisX().IsAlmostEqualTo({0, 1, 0}));

    // The block grows from 2 to 3. The point on the face rises with it from 2 to 3, the one above
    // from 5 to 6, its offset of 3 unchanged.
    EXPECT_TRUE(block->get_Parameter(BuiltInParameter::EXTRUSION_END_PARAM)->Set(3.0));
    document->Regenerate();
    expectAt(onTop, {1, 3, 3}, "the face went up");
    expectAt(above, {2, 2, 6});
    const auto plane = as<PointOnPlane>(above->GetPointElementReference());
    // A face of the block was given, yet the reference read back names a sketch plane: the point
    // stands on that plane, which in turn follows the face.
    EXPECT_TRUE(as<SketchPlane>(document->get_Element(plane->GetPlaneReference()->get_ElementId())));
    EXPECT_NEAR(plane->get_Offset(), 3, 1e-9);

    const auto drawn = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    EXPECT_TRUE(PointOnPlane::IsValidPlaneReference(document, above->GetCoordinatePlaneReferenceYZ()));
    EXPECT_FALSE(PointOnPlane::IsValidPlaneReference(document, refTo(axis)));
    // The place (1, 0) is in the coordinates of the other point's XY plane, whose x axis is the
    // model's (0, 1, 0). One step along it leads from (2, 2, 6) to (2, 3, 6).
    const auto next = create->NewReferencePoint(
        New<PointOnPlane>(above->GetCoordinatePlaneReferenceXY(), UV(1, 0), UV(1, 0), 0.0));
    expectAt(next, {2, 3, 6}, "points have planes of their own");
    // The second point stands on a plane of the first, so it must rise with it from 6 to 8.
    above->set_Position({2, 2, 8});
    expectAt(next, {2, 3, 8});

    met->SetPointElementReference(nullptr);
    EXPECT_FALSE(met->GetPointElementReference());
    // Axes can be turned freely now that the point stands on nothing. One radian about z takes the
    // x axis to (cos 1, sin 1, 0).
    met->SetCoordinateSystem(Transform::Rotation({}, {0, 0, 1}, 1));
    EXPECT_NEAR(met->GetCoordinateSystem()->get_BasisX().get_Y(), std::sin(1), 1e-9);

    // The line lies level at z = 0 and the top of the block at z = 3, so they never cross; the
    // holder is sound in itself, and it is its apply that finds no place.
    refuses<ArgumentException>("Unable to compute point location\nParameter name: pref", [&] {
      met->SetPointElementReference(
          New<PointOnEdgeFaceIntersection>(refTo(axis), faceOf(block, {0, 0, 1})->get_Reference(), true));
    });
    refuses<ArgumentException>(
        "Not a valid plane reference. Check IsValidPlaneReference before calling.\nParameter name: planeRef",
        [&] { met->SetPointElementReference(New<PointOnPlane>(refTo(axis), UV(), UV(), 0.0)); });
    // An empty XYZ is the origin and a good position; XYZ(nullptr) is null, and as a direction it
    // is refused, not taken for zero.
    refuses<ArgumentNullException>("Value cannot be null.\nParameter name: m_xvec", [&] {
      met->SetPointElementReference(PointOnPlane::NewPointOnPlane(document, top->get_Reference(), {}, XYZ(nullptr)));
    });
    // Moved off the origin first, or the null after it would show nothing.
    met->set_Position({1, 2, 3});
    met->set_Position(XYZ(nullptr));
    expectAt(met, {0, 0, 0}, "which null stands for");
    // Scaling by 2 leaves the axes square and right-handed, so it is their length alone that is
    // refused.
    refuses<ArgumentException>(
        "The axes must be of unit length, square to each other, and right-handed.\nParameter name: coordinateSystem",
        [&] { met->SetCoordinateSystem(Transform::get_Identity()->ScaleBasis(2)); });
    met->SetVisibility(met->GetVisibility());
  });
}

TEST_F(ReferencePoints, HaveHoldersThatSayWhatTheyRefuse) {
  changed([&] {
    const auto axis = refTo(line({}, {10, 0, 0}));
    const auto face = faceOf(box({4, 4, 2}), {0, 0, 1})->get_Reference();
    // The ends have a margin of 1e-9: just that much below 0 or above 1 is still taken, twice as
    // much is not.
    for (const double good : {-1e-9, 0.5, 1.000000001}) EXPECT_NO_THROW(New<PointOnEdge>(axis, good));
    for (const double bad : {-2e-9, 1.000000002, kNan}) EXPECT_THROW(New<PointOnEdge>(axis, bad), ArgumentException);
    const auto holder = New<PointOnEdge>(axis, 0.25);
    EXPECT_EQ(holder->get_CurveParameter(), 0.25);
    refuses<ArgumentException>("Must have ElementReferenceType of REFERENCE_TYPE_LINEAR\nParameter name: reference",
                               [&] { holder->SetEdgeReference(face); });
    // The holder gives out its own location, not a copy, so this changes the holder too, as the
    // calls after it show.
    holder->get_LocationOnCurve()->set_MeasureFrom(PointOnCurveMeasureFrom::End);
    // A curve parameter counts from the beginning, so a location counted from the end cannot be
    // read as one.
    EXPECT_THROW(holder->get_CurveParameter(), InapplicableDataException);
    // 2 is wrong on both counts, out of range and on an unsuitable location, and the range must be
    // reported. The 0 after it is within range and so brings out the other refusal.
    EXPECT_THROW(holder->set_CurveParameter(2), ArgumentOutOfRangeException) << "the range comes first";
    EXPECT_THROW(holder->set_CurveParameter(0), InapplicableDataException);
    // The refused calls have left the holder as it was, still on the line and not on the face: a
    // quarter back from the end is 10 - 2.5 = 7.5.
    expectAt(create->NewReferencePoint(holder), {7.5, 0, 0});
  });
}

TEST_F(ReferencePoints, ShowTheirPlanesWhenTold) {
  // Counts the line ends noted in the scene of the first 3D view, taken anew at each call. The
  // checks go by differences from the first count, so what else the view shows does not matter.
  const auto strokes = [&] {
    return eng::takeScene(static_cast<const eng::DBView&>(first<View3D>()->native())).notes.ends.size();
  };
  const std::size_t before = strokes();
  const auto point = changed([&] { return create->NewReferencePoint({1, 2, 3}); });
  EXPECT_EQ(strokes(), before);
  // One stroke for each of the three planes; with the normal one alone, a single stroke is left.
  changed([&] { point->set_CoordinatePlaneVisibility(CoordinatePlaneVisibility::Always); });
  EXPECT_EQ(strokes(), before + 3);
  changed([&] { point->set_ShowNormalReferencePlaneOnly(true); });
  EXPECT_EQ(strokes(), before + 1);
}

TEST_F(ReferencePoints, CarryCurves) {
  changed([&] {
    const auto at = [&](double x, double y) { return create->NewReferencePoint({x, y, 0}); };
    // The twin lies where the first point does but is another element, which sets apart the two
    // ways of being the same that are tried below.
    const auto a = at(0, 0), b = at(4, 0), c = at(8, 1), d = at(12, 0), twin = at(0, 0);
    const Ref<SketchPlane> floor = ground();
    const auto curve = create->NewCurveByPoints(points(a, d));
    EXPECT_NEAR(curve->get_GeometryCurve()->get_Length(), 12, 1e-9);
    // One point, none, or the same element twice are refused alike, with this message.
    const char* const tooFew = "Need at least 2 points, and all must be distinct elements\nParameter name: points";
    refuses<ArgumentException>(tooFew, [&] { curve->SetPoints(points(a)); });
    refuses<ArgumentException>(tooFew, [&] { curve->SetPoints(points()); });
    refuses<ArgumentException>(tooFew, [&] { curve->SetPoints(points(a, b, a)); });
    refuses<ArgumentException>("Null pointer in array\nParameter name: points",
                               [&] { curve->SetPoints(points(a, Ref<ReferencePoint>())); });
    // Two elements, so the check for distinct ones lets them pass. Their one place gives no curve,
    // which comes out when the document is regenerated, hence the other message.
    refuses("Document regeneration failed.", [&] { curve->SetPoints(points(a, twin)); });
    refuses("CurveByPoints does not support the SketchPlane property.", [&] { curve->set_SketchPlane(floor); });
    EXPECT_FALSE(curve->get_SketchPlane());

    // Out of order on purpose; SortPoints rearranges this very array, which then goes to the
    // curve.
    const auto mixed = points(b, d, a, c);
    EXPECT_TRUE(CurveByPoints::SortPoints(mixed));
    curve->SetPoints(mixed);
    const auto order = curve->GetPoints();
    // The sorted row may start at either end, so the test asks for the distance between first and
    // last, 12 both ways.
    EXPECT_EQ(std::abs(order->get_Item(0)->get_Position().get_X() - order->get_Item(3)->get_Position().get_X()), 12);
    // Points in one place have no order along a curve.
    EXPECT_FALSE(CurveByPoints::SortPoints(points(a, twin)));
    // In order, the curve is little longer than the 12 between its ends. Left as they were mixed,
    // the points would send it to and fro over 8 + 12 + 8 = 28 at least.
    EXPECT_LT(curve->get_GeometryCurve()->get_Length(), 13);

    ElementTransformUtils::MoveElement(document, curve->get_Id(), {0, 0, 3});
    expectAt(b, {4, 0, 3}, "who moves a curve moves its points");
    curve->SetVisibility(curve->GetVisibility());
    curve->set_IsReferenceLine(true);
    curve->set_Visible(false);
    EXPECT_TRUE(curve->get_IsReferenceLine() && !curve->get_Visible());
    // The curve gives up a deleted point and runs on through the rest, until fewer than two are
    // left.
    document->Delete(b);
    document->Delete(c);
    EXPECT_EQ(curve->GetPoints()->get_Size(), 2);
    // Taken while the curve still exists, since it is deleted along with the next point.
    const ElementId id = curve->get_Id();
    document->Delete(d);
    EXPECT_FALSE(document->get_Element(id)) << "one point carries no curve";
  });
}

TEST_F(ReferencePoints, DrawRectanglesOnSurfaces) {
  changed([&] {
    const auto loops = New<CurveArrArray>();
    loops->Append(New<CurveArray>());
    // Half a circle of radius 5, closed by its diameter: the extrusion is half a drum, 10 high,
    // with one round face.
    loops->get_Item(0)->Append(application->get_Create()->NewArc(XYZ(), 5, 0, M_PI, XYZ(1, 0, 0), XYZ(0, 1, 0)));
    loops->get_Item(0)->Append(Line::get_Bound({-5, 0, 0}, {5, 0, 0}));
    const auto drum = create->NewExtrusion(true, loops, ground(), 10);
    Ref<Face> round;
    for (const Ref<Face>& f : solidOf(drum)->get_Faces())
      if (as<CylindricalFace>(f)) round = f;
    // Takes an angle about the drum's axis and a height, and sets a point on the round face there.
    const auto at = [&](double angle, double z) {
      const XYZ place(5 * std::cos(angle), 5 * std::sin(angle), z);
      return create->NewReferencePoint(New<PointOnFace>(round->get_Reference(), round->Project(place)->get_UVPoint()));
    };
    // Opposite corners, 1.5 radians and 6 in height apart: on the surface the rectangle is 1.5 * 5
    // = 7.5 wide and 6 high.
    const auto start = at(0.5, 2), end = at(2, 8);
    std::vector<ElementId> curves, corners;
    CurveByPointsUtils::CreateRectangle(document, start, end, CurveProjectionType::FollowSurfaceUV, true, true, curves,
                                        corners);
    ASSERT_EQ(curves.size(), 4u);
    // The two corners that had to be made; the other two are the points given.
    ASSERT_EQ(corners.size(), 2u);
    document->Regenerate();
    double around = 0;
    for (const ElementId id : curves) {
      const auto side = as<CurveByPoints>(document->get_Element(id));
      around += side->get_GeometryCurve()->get_Length();
      EXPECT_EQ(CurveByPointsUtils::GetHostFace(side)->get_ElementId(), drum->get_Id());
      // Under both kinds the middle of a side must lie on the surface, 5 from the axis. A straight
      // line over 1.5 radians would pass at 5 * cos(0.75), about 3.66. The kind that follows the
      // surface comes last, so the regions below are bounded by such sides.
      for (const auto how : {CurveProjectionType::ParallelToLevel, CurveProjectionType::FollowSurfaceUV}) {
        CurveByPointsUtils::SetProjectionType(side, how);
        document->Regenerate();
        const XYZ middle = side->get_GeometryCurve()->Evaluate(0.5, true);
        EXPECT_NEAR(std::hypot(middle.get_X(), middle.get_Y()), 5, 1e-3) << Vantrel::nameOf(how);
      }
    }
    EXPECT_NEAR(around, 2 * (6 + 1.5 * 5), 1e-2);
    EXPECT_TRUE(CurveByPointsUtils::ValidateCurveElementIdArrayForFaceRegions(document, curves));
    // Two sides alone enclose nothing.
    EXPECT_FALSE(CurveByPointsUtils::ValidateCurveElementIdArrayForFaceRegions(document, {curves[0], curves[1]}));
    EXPECT_TRUE(CurveByPointsUtils::GetFaceRegions(document, round->get_Reference()).empty());
    CurveByPointsUtils::AddCurvesToFaceRegion(document, curves);
    const auto regions = CurveByPointsUtils::GetFaceRegions(document, round->get_Reference());
    // The region inside the curves comes first, then what is left of the face.
    ASSERT_EQ(regions.size(), 2u);
    const auto inner = as<Face>(regions[0]->get_GeometryObject()), rest = as<Face>(regions[1]->get_GeometryObject());
    ASSERT_TRUE(inner && rest);
    EXPECT_NEAR(inner->get_Area(), 6 * 1.5 * 5, 0.05);
    // The round face is half a drum's, pi * 5 * 10, about 157; with 45 inside the rectangle, the
    // rest must make up the difference.
    EXPECT_NEAR(rest->get_Area(), M_PI * 5 * 10 - inner->get_Area(), 1e-6);
    EXPECT_EQ(round->GetRegions().size(), 2u);
    // The corner goes from 2 radians to pi / 2 at the same height, and the other three stay. The
    // upper side is now pi / 2 - 0.5 wide, about 1.07, the lower one still 1.5, so the area is
    // their mean times 6 * 5, about 38.6.
    end->set_Position({0, 5, 8});
    EXPECT_NEAR(as<Face>(regions[0]->get_GeometryObject())->get_Area(), (1.5 + M_PI / 2 - 0.5) / 2 * 6 * 5, 0.05)
        << "regions follow their curves";
    // With one side gone the loop is open, and the face is whole again.
    document->Delete(document->get_Element(curves[0]));
    EXPECT_TRUE(CurveByPointsUtils::GetFaceRegions(document, round->get_Reference()).empty());

    // Straight above the first corner: seen from the top both fall on one place, and the rectangle
    // has no width.
    const auto above = at(0.5, 4);
    refuses("Unable to create rectangle.", [&] {
      CurveByPointsUtils::CreateRectangle(document, start, above, CurveProjectionType::FromTopDown, false, false,
                                          curves, corners);
    });
    // The array still held the four ids from before, so a refusal must empty it too.
    EXPECT_TRUE(curves.empty());
  });
}

// Another wall that ends at this one's corner leaves it another face: nobody has touched the wall itself.
struct FaceRegions : TestModel {};
TEST_F(FaceRegions, FollowTheNeighboursOfTheirWall) {
  const Ref<DB::Wall> wall = changed([&] { return newWall({0, 0, 0}, {12, 0, 0}); });
  // Looked up anew at each call, because the new neighbour changes the face; one kept from before
  // would not show that.
  const auto face = [&] {
    return as<Face>(
        wall->GetGeometryObjectFromReference(HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior)[0]));
  };
  // Sets a point at the given share of the face's extent in both u and v. It is first made free at
  // that place in the model, then given the face to stand on.
  const auto at = [&](double share) {
    const auto box = face()->GetBoundingBox();
    const UV place = box->get_Min() + (box->get_Max() - box->get_Min()) * share;
    const ElementId made = eng::ReferencePoint::create(document->native(), {eng::geo::toVec(face()->Evaluate(place))});
    const auto point = as<ReferencePoint>(document->get_Element(made));
    point->SetPointElementReference(New<PointOnFace>(face()->get_Reference(), place));
    return point;
  };
  changed([&] {
    std::vector<ElementId> curves, corners;
    const auto from = at(0.3), to = at(0.7);
    CurveByPointsUtils::CreateRectangle(document, from, to, CurveProjectionType::FollowSurfaceUV, true, true, curves,
                                        corners);
    document->Regenerate();
    CurveByPointsUtils::AddCurvesToFaceRegion(document, curves);
  });
  // The regions must add up to the whole face, with no gap or overlap. The sum is returned so that
  // the face can be compared before and after.
  const auto expectWhole = [&] {
    double area = 0;
    for (const Ref<Face>& region : face()->GetRegions()) area += region->get_Area();
    EXPECT_NEAR(area, face()->get_Area(), 1e-6);
    return area;
  };
  const double alone = expectWhole();
  changed([&] { newWall({12, 0, 0}, {20, 20, 0}); });
  // The new wall starts where the first one ends and must really have altered the face; otherwise
  // the sum checked again here would prove nothing.
  EXPECT_GT(std::abs(expectWhole() - alone), 1);
}

// Each of ten thousand points is moved by the one line on which it stands.
TEST_F(ReferencePoints, ComeInThousands) {
  Ref<ModelCurve> axis;
  Ref<ReferencePoint> last;
  changed([&] {
    axis = line({}, {10000, 0, 0});
    eng::ADocument& model = document->native();
    const eng::geo::Reference on{{axis->get_Id()}, {}};
    // Written straight into the engine, with the place left for the regeneration to find. The
    // lengths run from 0 to 9999 on a line of 10000, so none falls beyond its end, and the last
    // point stands at x = 9999.
    for (int i = 0; i < 10000; ++i) {
      const ElementId id = eng::ReferencePoint::create(model, {});
      const auto p = model.edit(model.at<eng::ReferencePoint>(id));
      p->host = {.kind = eng::PointHost::OnCurve, .on = on};
      p->host.location.type = PointOnCurveMeasurementType::SegmentLength;
      p->host.location.value = i;
      last = wrap<ReferencePoint>(model.find(id));
    }
  });
  expectAt(last, {9999, 0, 0});
  // One id is moved, and the last point must have followed by the same 5.
  changed([&] { ElementTransformUtils::MoveElement(document, axis->get_Id(), {0, 5, 0}); });
  expectAt(last, {9999, 5, 0});
}
