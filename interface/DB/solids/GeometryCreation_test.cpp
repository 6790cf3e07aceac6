// Solids that add-ins make and combine.
#include <numbers>
#include "interface/Creation/Application.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryCreationUtilities.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Make = GeometryCreationUtilities;

namespace {

// Closes itself: the remainder makes the last line run from the final corner back to the first, as
// from corner 3 to corner 0 of four. The first corner must not be repeated.
Ref<CurveLoop> polygon(const std::vector<XYZ>& corners) {
  const auto loop = New<CurveLoop>();
  for (std::size_t i = 0; i < corners.size(); ++i)
    loop->Append(Line::get_Bound(corners[i], corners[(i + 1) % corners.size()]));
  return loop;
}
// Expects a to be the lower corner on every axis. The foot is drawn at the height of a and raised
// by the difference in z.
Ref<Solid> box(const XYZ& a, const XYZ& b) {
  const auto foot = polygon(
      {a, {b.get_X(), a.get_Y(), a.get_Z()}, {b.get_X(), b.get_Y(), a.get_Z()}, {a.get_X(), b.get_Y(), a.get_Z()}});
  return Make::CreateExtrusionGeometry({foot}, XYZ(0, 0, 1), b.get_Z() - a.get_Z());
}

using GeometryCreation = TestModel;

TEST_F(GeometryCreation, AnExtrusionMeasures) {
  const auto loop = polygon({{0, 0, 0}, {2, 0, 0}, {2, 3, 0}, {0, 3, 0}});
  const auto solid = Make::CreateExtrusionGeometry({loop}, XYZ(0, 0, 1), 4);
  // The volume is 2 * 3 * 4 = 24, and the surface is twice 6 + 8 + 12, which makes 52.
  EXPECT_NEAR(solid->get_Volume(), 24, 1e-9);
  EXPECT_NEAR(solid->get_SurfaceArea(), 52, 1e-9);
  EXPECT_EQ(solid->get_Faces()->get_Size(), 6);
  EXPECT_EQ(solid->get_Edges()->get_Size(), 12);
  EXPECT_TRUE(solid->ComputeCentroid().IsAlmostEqualTo(XYZ(1, 1.5, 2)));
  EXPECT_FALSE(solid->get_IsElementGeometry());
  EXPECT_FALSE(solid->get_IsReadOnly());
  // Twice 2 + 3, the outline of the rectangle, read after the solid was made.
  EXPECT_NEAR(loop->GetExactLength(), 10, 1e-12) << "the loop stays with its owner";
}

TEST_F(GeometryCreation, RevolutionsSweepsAndBlends) {
  // A unit square whose middle is 1.5 from the z axis. A full turn carries that middle along 2 pi
  // * 1.5, so the volume is 3 pi.
  const auto square = polygon({{1, 0, 0}, {2, 0, 0}, {2, 0, 1}, {1, 0, 1}});
  const double pi = std::numbers::pi;
  EXPECT_NEAR(Make::CreateRevolvedGeometry(New<Frame>(), {square}, 0, 2 * pi)->get_Volume(), 3 * pi, 1e-9);
  const auto path = New<CurveLoop>();
  path->Append(Line::get_Bound(XYZ(0, 0, 0), XYZ(0, 0, 5)));
  path->Append(Line::get_Bound(XYZ(0, 0, 5), XYZ(5, 0, 5)));
  const auto foot = polygon({{-0.5, -0.5, 0}, {0.5, -0.5, 0}, {0.5, 0.5, 0}, {-0.5, 0.5, 0}});
  // The path is 5 up and 5 across, and the section has area 1 with its middle on the path. What
  // the corner takes away on the inside it adds on the outside, leaving 10.
  EXPECT_NEAR(Make::CreateSweptGeometry(path, 0, 0, {foot})->get_Volume(), 10, 1e-9);
  const auto top = polygon({{-1, -1, 3}, {1, -1, 3}, {1, 1, 3}, {-1, 1, 3}});
  // A frustum from area 1 to area 4 over height 3: 3 / 3 * (1 + 4 + 2) = 7, where 2 is the root of
  // 1 * 4.
  EXPECT_NEAR(Make::CreateBlendGeometry(foot, top, {})->get_Volume(), 7, 1e-9);
  // The last pair is there twice on purpose, and must not change the volume.
  const Make::VertexPairs pairs{New<VertexPair>(0, 0), New<VertexPair>(1, 1), New<VertexPair>(2, 2),
                                New<VertexPair>(3, 3), New<VertexPair>(3, 3)};
  EXPECT_NEAR(Make::CreateBlendGeometry(foot, top, pairs)->get_Volume(), 7, 1e-9) << "a pair counts once";
  const auto way = Line::get_Bound(XYZ(0, 0, 0), XYZ(0, 0, 3));
  // Parameters 0 and 3 are the ends of the line, so this gives the same body as the blend above.
  // Two profiles need one list of pairs.
  EXPECT_NEAR(Make::CreateSweptBlendGeometry(way, {0, 3}, {foot, top}, {pairs})->get_Volume(), 7, 1e-9);
  // A null inside the list is reported under the name of the whole list.
  EXPECT_EQ(thrownBy<Exceptions::ArgumentNullException>([&] {
              Make::CreateExtrusionGeometry({nullptr}, XYZ(0, 0, 1), 1);
            }).get_ParamName(),
            "profileLoops");
  // The path has curves 0 and 1, so 2 is the first index past its end.
  EXPECT_THROW(Make::CreateSweptGeometry(path, 2, 0, {foot}), Exceptions::InvalidOperationException);
}

// Each kind of surface, with what its class tells of it held against points of the face.
TEST_F(GeometryCreation, FacesAreOfTheClassOfTheirSurface) {
  Creation::Application make;
  // Here x and y are points on the z axis at the heights of the side's two ends. The loop runs
  // along the side, in to the axis, along it and out again, and is turned by 2 radians, not all
  // the way round.
  const auto lathe = [&](const Ref<Curve>& side) {  // turned about z, closed along the axis
    const XYZ a = side->get_EndPoint(0), b = side->get_EndPoint(1), x(0, 0, a.get_Z()), y(0, 0, b.get_Z());
    const auto loop = New<CurveLoop>();
    for (const Ref<Curve>& c : {side, Ref<Curve>(Line::get_Bound(b, y)), Ref<Curve>(Line::get_Bound(y, x)),
                                Ref<Curve>(Line::get_Bound(x, a))})
      loop->Append(c);
    return Make::CreateRevolvedGeometry(New<Frame>(), {loop}, 0, 2);
  };
  // The first argument is a null reference that only carries the class to look for. The result
  // stays null if the solid has no such face, which is why each use is followed by an assertion.
  const auto only = [](const auto& kind, const Ref<Solid>& solid) {
    std::remove_cvref_t<decltype(kind)> found;
    for (const Ref<Face>& f : solid->get_Faces())
      if (const auto own = as<std::remove_reference_t<decltype(*kind)>>(f)) found = own;
    return found;
  };
  // Here u and v are fractions of the face's parameter box, so 0 and 1 are its ends whatever range
  // the surface uses.
  const auto at = [](const Ref<Face>& f, double u, double v) {  // between the least and the greatest parameters
    const auto box = f->GetBoundingBox();
    const UV a = box->get_Min(), b = box->get_Max();
    return f->Evaluate(UV(a.get_U() + (b.get_U() - a.get_U()) * u, a.get_V() + (b.get_V() - a.get_V()) * v));
  };

  const auto cylinder = only(Ref<CylindricalFace>(), lathe(Line::get_Bound(XYZ(2, 0, 0), XYZ(2, 0, 3))));
  ASSERT_TRUE(cylinder);
  EXPECT_NEAR(cylinder->get_Radius(1).GetLength(), 2, 1e-9);
  // The length of the z part is compared without its sign, so the axis may point up or down.
  EXPECT_NEAR(std::abs(cylinder->get_Axis().get_Z()), 1, 1e-9);
  EXPECT_TRUE(cylinder->get_IsCyclic(0));
  // The period belongs to the whole cylinder and stays 2 pi, though this face covers only 2
  // radians.
  EXPECT_NEAR(cylinder->get_Period(0), 2 * std::numbers::pi, 1e-9);
  // Radius 2 times angle 2 gives an arc of 4, and height 3 makes the area 12.
  EXPECT_NEAR(cylinder->get_Area(), 2 * 2 * 3, 1e-9);

  const auto cone = only(Ref<ConicalFace>(), lathe(Line::get_Bound(XYZ(2, 0, 0), XYZ(1, 0, 3))));
  ASSERT_TRUE(cone);
  // The radius shrinks from 2 to 1 over a height of 3, so the tangent of the half angle is 1 / 3.
  EXPECT_NEAR(std::abs(cone->get_HalfAngle()), std::atan(1.0 / 3), 1e-9);
  EXPECT_NEAR(cone->get_Radius(0).DotProduct(cone->get_Axis()), 0, 1e-9);

  const auto bulge = only(Ref<RevolvedFace>(), lathe(make.NewArc(XYZ(2, 0, 0), XYZ(2, 0, 3), XYZ(3, 0, 1.5))));
  ASSERT_TRUE(bulge);
  // The chord of the arc is 3 long, so the bulging profile has to be longer.
  EXPECT_GT(bulge->get_Curve()->get_Length(), 3);
  // The product is 1 when both radii and the axis are unit vectors at right angles and
  // right-handed.
  EXPECT_NEAR(bulge->get_Radius(0).CrossProduct(bulge->get_Radius(1)).DotProduct(bulge->get_Axis()), 1, 1e-9);

  // A spline closed by two straight lines, at height z. Only the side over the spline can't be a
  // plane, so the extrusion has a single face for the search to find.
  const auto wave = [&](double z) {
    const auto loop = New<CurveLoop>();
    loop->Append(make.NewHermiteSpline({XYZ(0, 0, z), XYZ(1, 0.5, z), XYZ(2, 0, z)}, false));
    loop->Append(Line::get_Bound(XYZ(2, 0, z), XYZ(0, -1, z)));
    loop->Append(Line::get_Bound(XYZ(0, -1, z), XYZ(0, 0, z)));
    return loop;
  };
  const auto ruled = only(Ref<RuledFace>(), Make::CreateExtrusionGeometry({wave(0)}, XYZ(0, 0, 1), 2));
  ASSERT_TRUE(ruled);
  for (const int end : {0, 1}) {
    EXPECT_NEAR(ruled->get_Curve(end)->Distance(ruled->get_Point(end)), 0, 1e-9);
    // The second parameter runs from one profile to the other, so fraction 0 must lie on curve 0
    // and fraction 1 on curve 1.
    EXPECT_LT(ruled->get_Curve(end)->Distance(at(ruled, 0.3, end)), 1e-6);
  }

  const auto path = New<CurveLoop>();
  // Path and section are both splines here, so the swept side is neither plane nor ruled and comes
  // out as a grid of points and derivatives.
  path->Append(make.NewHermiteSpline({XYZ(0, 0, 0), XYZ(0, 1, 3), XYZ(0, 0, 6)}, false));
  const auto free = only(Ref<HermiteFace>(), Make::CreateSweptGeometry(path, 0, 0, {wave(0)}));
  ASSERT_TRUE(free);
  const int across = free->get_Params(0)->get_Size(), along = free->get_Params(1)->get_Size();
  ASSERT_EQ(int(free->get_Points().size()), across * along);
  // Item 1 is the second u at the first v, which pins down that u runs fastest.
  EXPECT_TRUE(free->get_Points()[1].IsAlmostEqualTo(
      free->Evaluate(UV(free->get_Params(0)->get_Item(1), free->get_Params(1)->get_Item(0)))));
  EXPECT_EQ(free->get_Tangents(1).size(), free->get_MixedDerivs().size());
}

TEST_F(GeometryCreation, SolidsCombine) {
  // The first two boxes have volume 8 each and share the slab from x = 1 to 2, which is 1 * 2 * 2
  // = 4. Hence 8 + 8 - 4 = 12 together and 8 - 4 = 4 for the difference. The third box touches
  // neither.
  const auto a = box({0, 0, 0}, {2, 2, 2}), b = box({1, 0, 0}, {3, 2, 2}), far = box({7, 0, 0}, {8, 1, 1});
  const struct {
    BooleanOperationsType type;
    double volume;
  } cases[]{{BooleanOperationsType::Union, 12},
            {BooleanOperationsType::Difference, 4},
            {BooleanOperationsType::Intersect, 4}};
  for (const auto& c : cases)
    EXPECT_NEAR(BooleanOperationsUtils::ExecuteBooleanOperation(a, b, c.type)->get_Volume(), c.volume, 1e-9);
  const auto none = BooleanOperationsUtils::ExecuteBooleanOperation(a, far, BooleanOperationsType::Intersect);
  EXPECT_EQ(none->get_Volume(), 0) << "solids that do not meet";
  EXPECT_TRUE(none->get_Faces()->get_IsEmpty());
  // A solid without faces is a valid result, but it has no volume to find a centre of, so the
  // centroid throws.
  EXPECT_EQ(thrownBy<Exceptions::InternalException>([&] { none->ComputeCentroid(); }).get_Message(),
            "Unable to complete the centroid calculation successfully.");
  // Comes last because it changes a, which the checks above still need at volume 8. The second
  // solid must keep its own.
  BooleanOperationsUtils::ExecuteBooleanOperationModifyingOriginalSolid(a, b, BooleanOperationsType::Union);
  EXPECT_NEAR(a->get_Volume(), 12, 1e-9);
  EXPECT_NEAR(b->get_Volume(), 8, 1e-9);
}

// Rings of round and of half-round section are cut in half along their seams, wherever their arcs begin; and a ball
// meets a square ring.
TEST_F(GeometryCreation, RoundSolidsCombine) {
  const double pi = std::numbers::pi;
  const auto create = application->get_Create();
  const auto turned = [&](const std::vector<Ref<Curve>>& curves, const Ref<Frame>& about) {
    return Make::CreateRevolvedGeometry(about, {CurveLoop::Create(curves)}, 0, 2 * pi);
  };
  // The section is a circle of radius 1 around x = 4, made of two arcs that meet at x = 3 and x =
  // 5. The ring's volume is 2 pi * 4 times pi, or 8 pi squared, and the case below expects half of
  // it.
  const auto ring = turned({create->NewArc(XYZ(5, 0, 0), XYZ(3, 0, 0), XYZ(4, 0, 1)),
                            create->NewArc(XYZ(3, 0, 0), XYZ(5, 0, 0), XYZ(4, 0, -1))},
                           New<Frame>());
  // The arc bulges towards the axis to x = 3, and the straight line closes the section at x = 4.
  const auto moulding = turned(
      {create->NewArc(XYZ(4, 0, 1), XYZ(4, 0, -1), XYZ(3, 0, 0)), Line::get_Bound(XYZ(4, 0, -1), XYZ(4, 0, 1))},
      New<Frame>());
  // The ball has radius 2 and turns about the direction of y, not z. The three axes are chosen so
  // that x cross y is z, because a left-handed frame would be refused.
  const XYZ middle(0.5, 0, 1), x(0, 0, -1), y(-1, 0, 0), z(0, 1, 0);
  const auto ball = turned(
      {create->NewArc(middle - z * 2, middle + z * 2, middle + x * 2), Line::get_Bound(middle + z * 2, middle - z * 2)},
      New<Frame>(middle, x, y, z));
  // The ring also turns about the direction of y, but its section starts 0.3 radians away from the
  // upright, so its seam doesn't line up with that of the ball.
  const XYZ hub(2, 0, 0.5), out(std::sin(0.3), 0, std::cos(0.3));
  const auto square = Make::CreateRevolvedGeometry(
      New<Frame>(hub, out, z.CrossProduct(out), z),
      {polygon({hub + out, hub + out * 3, hub + out * 3 + z, hub + out + z})}, 0, 2 * pi);
  const struct {
    // The box of a case starts at x = 0 and reaches past the ring on the other sides, so it cuts
    // off exactly the half with positive x.
    Ref<Solid> one, other;
    double common;
  } cases[]{{ring, box({0, -9, -9}, {9, 9, 9}), 4 * pi * pi},
            {moulding, box({0, -9, -9}, {9, 9, 9}), moulding->get_Volume() / 2},
            {ball, square, 8.19929}};
  for (const auto& c : cases) {
    const auto volume = [&](BooleanOperationsType type) {
      return BooleanOperationsUtils::ExecuteBooleanOperation(c.one, c.other, type)->get_Volume();
    };
    EXPECT_NEAR(volume(BooleanOperationsType::Intersect), c.common, 1e-4);
    // What is cut away and what is left must add up to the whole, which checks the two operations
    // against each other.
    EXPECT_NEAR(volume(BooleanOperationsType::Difference), c.one->get_Volume() - c.common, 1e-4);
  }
  const Ref<Face> face = ring->get_Faces()->get_Item(0);
  const auto bounds = face->GetBoundingBox();
  // The middle of the parameter box is taken to be a point on the face, and projecting a point
  // that is already there must give it back.
  const XYZ on = face->Evaluate((bounds->get_Min() + bounds->get_Max()) / 2);
  ASSERT_TRUE(face->Project(on));
  EXPECT_TRUE(face->Project(on)->get_XYZPoint().IsAlmostEqualTo(on));
}

// Where a cone has its tip, all ways round it lead to one point.
TEST_F(GeometryCreation, ARayMeetsTheTipOfACone) {
  // The triangle has one side on the axis, so turning it gives a cone with base radius 2 and its
  // tip at (0, 0, 3).
  const auto cone = Make::CreateRevolvedGeometry(New<Frame>(), {polygon({{0, 0, 0}, {2, 0, 0}, {0, 0, 3}})}, 0,
                                                 2 * std::numbers::pi);
  for (const Ref<Face>& face : cone->get_Faces())
    if (as<ConicalFace>(face)) {
      Ref<IntersectionResultArray> hits;
      // The line runs up the axis from z = 2 to 4 and meets the cone only at the tip.
      EXPECT_EQ(face->Intersect(Line::get_Bound({0, 0, 2}, {0, 0, 4}), hits), SetComparisonResult::Overlap);
      ASSERT_TRUE(hits);
      EXPECT_TRUE(hits->get_Item(0)->get_XYZPoint().IsAlmostEqualTo(XYZ(0, 0, 3)));
      // Many values of the angle name the tip, so the parameters reported for it must still lead
      // to a usable normal.
      EXPECT_TRUE(face->ComputeNormal(hits->get_Item(0)->get_UVPoint()).IsUnitLength());
    }
}

TEST_F(GeometryCreation, AnElementsSolidIsNotChangedInPlace) {
  const auto wall = changed([&] { return newWall(XYZ(), XYZ(10, 0, 0)); });
  // Fetches the solid from the wall anew at each call, so the last check sees what the element
  // holds and not a copy kept from before.
  const auto solid = [&] { return as<Solid>(wall->get_Geometry(New<Options>())->get_Objects()->get_Item(0)); };
  const double volume = solid()->get_Volume();
  const auto x = thrownBy<Exceptions::ArgumentException>([&] {
    // The small box reaches into the start of the wall, so the volume would change if the
    // operation were carried out.
    BooleanOperationsUtils::ExecuteBooleanOperationModifyingOriginalSolid(solid(), box({0, -1, 0}, {1, 1, 1}),
                                                                          BooleanOperationsType::Difference);
  });
  EXPECT_EQ(x.get_Message(),
            "The first solid object cannot be obtained directly from an element.\nParameter name: solid0");
  EXPECT_NEAR(solid()->get_Volume(), volume, 1e-12);
}

TEST_F(GeometryCreation, AWallIsNearlyAnExtrusion) {
  const auto wall = changed([&] {
    const auto made = newWall(XYZ(), XYZ(10, 0, 0));
    newDoor(made, XYZ(5, 0, 0));
    return made;
  });
  const auto solid = as<Solid>(wall->get_Geometry(New<Options>())->get_Objects()->get_Item(0));
  // The plane is level through the origin and the direction is up, so the start and end are
  // heights above the floor.
  const auto found = ExtrusionAnalyzer::Create(solid, New<Plane>(XYZ(0, 0, 1), XYZ()), XYZ(0, 0, 1));
  EXPECT_NEAR(found->get_StartParameter(), 0, 1e-9);
  EXPECT_NEAR(found->get_EndParameter(), 20, 1e-9);
  // The outline is that of the whole wall, 10 long and as thick as the wall: seen from above, the
  // part over the door hides the opening.
  EXPECT_NEAR(found->GetExtrusionBase()->get_Area(), 10 * wall->get_Width(), 1e-9);
  int unaligned = 0;
  // The comparison counts as 1 or 0, so the sum is the number of faces that don't lie on the
  // extrusion.
  for (const auto& [face, alignment] : found->CalculateFaceAlignment())
    unaligned += alignment == ExtrusionAnalyzerFaceAlignment::Unaligned;
  EXPECT_EQ(unaligned, 3) << "two jambs and the head of the door";
}

}  // namespace
