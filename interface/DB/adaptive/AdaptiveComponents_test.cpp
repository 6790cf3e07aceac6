// Components that fit themselves to points: a rail whose family draws it along a curve through its points.
#include "interface/DB/adaptive/AdaptiveComponents.h"
#include "engine/adaptive/AdaptiveInstance.h"
#include "interface/DB/adaptive/FamilyPoints.h"
#include "interface/DB/families/FamilyLoadOptions.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/points/PointElementReference.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/paneFamily.h"
#include "interface/testing/railFamily.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using FamilyUtils = AdaptiveComponentFamilyUtils;
using InstanceUtils = AdaptiveComponentInstanceUtils;
static constexpr auto PlacementPoint = AdaptivePointType::PlacementPoint,
                      ShapeHandlePoint = AdaptivePointType::ShapeHandlePoint;

struct AdaptiveComponents : TestModel {
  // Looks the ids up anew at each call, so it also works after an undo, a reload or a new version
  // of the family. The index counts placement points and shape handles together, from 0; at()
  // throws if there are too few.
  Ref<ReferencePoint> pointOf(const Ref<FamilyInstance>& rail, int i) {
    return as<ReferencePoint>(document->get_Element(InstanceUtils::GetInstancePointElementRefIds(rail).at(i)));
  }
  // The cast is unchecked: pass only instances made by CreateAdaptiveComponentInstance, or copies
  // of them.
  static const eng::AdaptiveInstance& native(const Ref<FamilyInstance>& e) {
    return static_cast<const eng::AdaptiveInstance&>(e->native());
  }
  // The rail's cross section has an area of 1, so for a plain rail the volume equals its length;
  // the expected numbers below are distances between points.
  static double volume(const Ref<FamilyInstance>& e) { return native(e).getVolume(); }
};

// Follows one rail through its life: placed, hosted on a line, moved, copied, saved, opened again
// and deleted. Each step starts from where the one before left the points.
TEST_F(AdaptiveComponents, FollowTheirPoints) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}});
  Ref<FamilyInstance> rail, other;
  Ref<ModelCurve> axis;
  changed([&] {
    const Ref<FamilySymbol> symbol = family.load(document);
    EXPECT_TRUE(InstanceUtils::IsAdaptiveFamilySymbol(symbol));
    EXPECT_FALSE(InstanceUtils::IsAdaptiveFamilySymbol(doorType));
    EXPECT_EQ(FamilyUtils::GetNumberOfPlacementPoints(symbol->get_Family()), 2);
    rail = InstanceUtils::CreateAdaptiveComponentInstance(document, symbol);
    other = InstanceUtils::CreateAdaptiveComponentInstance(document, symbol);
  });
  EXPECT_NEAR(volume(rail), 4, 1e-9);
  EXPECT_EQ(native(rail).getRep(), native(other).getRep()) << "equal components share one shape";

  changed([&] {
    const auto ground = document->get_Create()->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    axis = document->get_Create()->NewModelCurve(Line::get_Bound({0, 6, 0}, {8, 6, 0}), ground);
    pointOf(rail, 0)->set_Position({0, 0, 0});
    // The parameter 1.0 is the far end of the line, (8, 6, 0). From (0, 0, 0) that is sqrt(64 +
    // 36) = 10, the volume expected next.
    pointOf(rail, 1)->SetPointElementReference(New<PointOnEdge>(axis->get_GeometryCurve()->get_Reference(), 1.0));
  });
  EXPECT_NEAR(volume(rail), 10, 1e-9);
  // The other rail shared its shape with this one until now; it must not change along with it.
  EXPECT_NEAR(volume(other), 4, 1e-9);
  const auto box = rail->get_BoundingBox(nullptr);
  // The rail runs in direction (0.8, 0.6) and is 0.5 wide to each side, so its end corner reaches
  // 0.5 * 0.6 = 0.3 beyond x = 8.
  EXPECT_NEAR(box->get_Max().get_X(), 8.3, 1e-6) << "it runs from point to point";

  // Only the line is moved. Its end comes to (0, 6, 0) and takes the hosted point along, which
  // leaves a length of 6.
  changed([&] { ElementTransformUtils::MoveElement(document, axis->get_Id(), {-8, 0, 0}); });
  EXPECT_NEAR(volume(rail), 6, 1e-9);
  document->native().undo();
  EXPECT_NEAR(volume(rail), 10, 1e-9);

  changed([&] {
    // The free point rises to (0, 0, 5) while the hosted one stays at (8, 6, 0): 64 + 36 + 25 =
    // 125.
    InstanceUtils::MoveAdaptiveComponentInstance(rail, Transform::Translation({0, 0, 5}), false);
    document->Regenerate();
    EXPECT_NEAR(volume(rail), std::sqrt(125), 1e-9) << "one of its points stays on the line";
    // Now both points rise by 5, to (0, 0, 10) and (8, 6, 5). The length is the same as before, so
    // the lost reference below is what tells the two moves apart.
    InstanceUtils::MoveAdaptiveComponentInstance(rail, Transform::Translation({0, 0, 5}), true);
    document->Regenerate();
    EXPECT_NEAR(volume(rail), std::sqrt(125), 1e-9);
    EXPECT_FALSE(pointOf(rail, 1)->GetPointElementReference());
    const auto copies = ElementTransformUtils::CopyElement(document, rail->get_Id(), {50, 0, 0});
    document->Regenerate();
    const auto copy = as<FamilyInstance>(document->get_Element(copies[0]));
    // A copy that is only shifted is still equal in shape, and so shares it.
    EXPECT_EQ(native(copy).getRep(), native(rail).getRep());
    EXPECT_NEAR(pointOf(copy, 0)->get_Position().get_X(), 50, 1e-9);
    // A door type has no adaptive points and is refused by the operation, whereas null is already
    // refused as an argument.
    EXPECT_THROW(InstanceUtils::CreateAdaptiveComponentInstance(document, doorType), InvalidOperationException);
    EXPECT_THROW(InstanceUtils::CreateAdaptiveComponentInstance(document, nullptr), ArgumentNullException);
  });

  // The process id keeps test runs that go on at the same time from writing to one file.
  const std::string path = testing::TempDir() + "adaptive" + std::to_string(getpid()) + ".tarsil";
  EXPECT_TRUE(document->SaveAs(path));
  const std::string before = pictureOf(document->native());
  // Only ids outlast the closed document; the rail has to be fetched again from the one that is
  // opened.
  const ElementId id = rail->get_Id(), point = pointOf(rail, 0)->get_Id();
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  // Compared inside EXPECT_TRUE, so that a failure does not print both pictures in full.
  EXPECT_TRUE(pictureOf(document->native()) == before);
  rail = as<FamilyInstance>(document->get_Element(id));
  EXPECT_NEAR(volume(rail), std::sqrt(125), 1e-9);
  changed([&] { document->Delete(rail); });
  EXPECT_FALSE(document->get_Element(point)) << "its points go with it";
}

TEST_F(AdaptiveComponents, HaveEachPointOnce) {
  const auto rail = changed([&] {
    return InstanceUtils::CreateAdaptiveComponentInstance(document,
                                                          RailFamily(host, {{0, 0, 0}, {4, 0, 0}}).load(document));
  });
  // Copies a point that belongs to the rail. The rail must not take the copy for a third point of
  // its own.
  changed([&] { ElementTransformUtils::CopyElement(document, pointOf(rail, 1)->get_Id(), {1, 0, 0}); });
  EXPECT_EQ(InstanceUtils::GetInstancePointElementRefIds(rail).size(), 2u);
  // This would make the rail 9 long; after the undo it has to be 4 again, in spite of the copied
  // point.
  changed([&] { pointOf(rail, 1)->set_Position({9, 0, 0}); });
  EXPECT_TRUE(document->native().undo());
  EXPECT_NEAR(volume(rail), 4, 1e-9);
}

TEST_F(AdaptiveComponents, KeepTheirShapeHandlesAtTheirDistance) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}, {8, 2, 0}});
  family.change([&] {
    const ElementId first = family.points[0]->get_Id(), last = family.points[2]->get_Id();
    EXPECT_EQ(FamilyUtils::GetPlacementNumber(family.drawn, last), 3);
    // The last point takes number 1 and pushes the first on to 2. Giving it 3 again restores the
    // old order, on which the rest of the test relies.
    FamilyUtils::SetPlacementNumber(family.drawn, last, 1);
    EXPECT_EQ(FamilyUtils::GetPlacementNumber(family.drawn, first), 2);
    FamilyUtils::SetPlacementNumber(family.drawn, last, 3);
    // With three points the numbers 1 to 3 can be taken; these lie just outside at both ends, and
    // one is negative.
    for (const int wrong : {0, -1, 4})
      EXPECT_EQ(thrownBy<InvalidOperationException>([&] {
                  FamilyUtils::SetPlacementNumber(family.drawn, last, wrong);
                }).get_Message(),
                "This operation failed.");
    FamilyUtils::MakeAdaptivePoint(family.drawn, last, ShapeHandlePoint);
    EXPECT_TRUE(FamilyUtils::IsAdaptiveShapeHandlePoint(family.drawn, last));
    FamilyUtils::SetPointConstraintType(family.drawn, last, AdaptivePointConstraintType::Axis_Y);
    // 7 is no member of the enum, so setOf refuses it before the point is touched.
    EXPECT_THROW(FamilyUtils::SetPointConstraintType(family.drawn, last, AdaptivePointConstraintType(7)),
                 InvalidOperationException);
    EXPECT_EQ(FamilyUtils::GetNumberOfPlacementPoints(family.drawn->get_OwnerFamily()), 2);
    EXPECT_EQ(FamilyUtils::GetNumberOfAdaptivePoints(family.drawn->get_OwnerFamily()), 3);
  });
  changed([&] {
    const auto rail = InstanceUtils::CreateAdaptiveComponentInstance(document, family.load(document));
    document->Regenerate();
    const auto handle = as<ReferencePoint>(
        document->get_Element(InstanceUtils::GetInstanceShapeHandlePointElementRefIds(rail).at(0)));
    EXPECT_FALSE(handle->GetPointElementReference());
    pointOf(rail, 0)->set_Position({100, 0, 0});
    pointOf(rail, 1)->set_Position({104, 0, 0});
    // The handle was drawn at (8, 2, 0) with the first point at the origin; with that point at x =
    // 100 it stands at 108.
    EXPECT_TRUE(handle->get_Position().IsAlmostEqualTo({108, 2, 0}));
    // Of this position only y = 5 is taken over; x and z stay as the first point gives them.
    handle->set_Position({200, 5, 7});
    EXPECT_TRUE(handle->get_Position().IsAlmostEqualTo({108, 5, 0})) << "along y alone";
    // The second point is still at x = 104, yet the handle returns to x = 8: it goes by the first
    // point. The y that was set by hand is kept.
    pointOf(rail, 0)->set_Position({0, 0, 0});
    EXPECT_TRUE(handle->get_Position().IsAlmostEqualTo({8, 5, 0}));
  });
}

// What is family.drawn on a plane of a point stands where the point stands, and turns with it.
TEST_F(AdaptiveComponents, CarryWhatIsDrawnOnTheirPoints) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}});
  Ref<SketchPlane> top;
  Ref<Extrusion> post;
  Ref<ReferencePoint> mark;
  family.change([&] {
    const auto create = family.drawn->get_FamilyCreate();
    const auto onTop = New<PointOnPlane>(family.points[1]->GetCoordinatePlaneReferenceXY(), UV(0, 0), UV(1, 0), 0.0);
    mark = create->NewReferencePoint(onTop);
    // Gets at the sketch plane behind the point's reference by way of the mark that stands on it,
    // so that the post can be drawn on that very plane.
    top = as<SketchPlane>(family.drawn->get_Element(
        as<PointOnPlane>(mark->GetPointElementReference())->GetPlaneReference()->get_ElementId()));
    const auto loops = New<CurveArrArray>();
    loops->Append(New<CurveArray>());
    // Measures 2 by 1, and is extruded by 3 below: the post has a volume of 6.
    const XYZ square[]{{4, 0, 0}, {6, 0, 0}, {6, 1, 0}, {4, 1, 0}};
    // The remainder closes the loop, as the fourth line runs from corner 3 back to corner 0.
    for (int i = 0; i < 4; ++i) loops->get_Item(0)->Append(Line::get_Bound(square[i], square[(i + 1) % 4]));
    post = create->NewExtrusion(true, loops, top, 3);
  });
  // Only the point is moved, and the post must follow from x = 4 to x = 5.
  family.change([&] { ElementTransformUtils::MoveElement(family.drawn, family.points[1]->get_Id(), {1, 0, 0}); });
  EXPECT_TRUE(post->get_BoundingBox(nullptr)->get_Min().IsAlmostEqualTo({5, 0, 0}));
  family.change([&] {
    // Post and mark are moved by name and also hang on the moved point. Counting both would put
    // them at x = 3 instead of 4.
    ElementTransformUtils::MoveElements(family.drawn, {family.points[1]->get_Id(), post->get_Id(), mark->get_Id()},
                                        {-1, 0, 0});
  });
  EXPECT_TRUE(post->get_BoundingBox(nullptr)->get_Min().IsAlmostEqualTo({4, 0, 0})) << "once, not twice";
  EXPECT_TRUE(mark->get_Position().IsAlmostEqualTo({4, 0, 0}));
  changed([&] {
    const auto rail = InstanceUtils::CreateAdaptiveComponentInstance(document, family.load(document));
    // Turns first and shifts afterwards. Seen from its point the post covers x 0 to 2 and y 0 to
    // 1; a quarter turn makes that x -1 to 0 and y 0 to 2, and the shift y 8 to 10.
    pointOf(rail, 1)->SetCoordinateSystem(
        Transform::Translation({0, 8, 0})->Multiply(Transform::Rotation({}, {0, 0, 1}, M_PI / 2)));
    const auto box = rail->get_BoundingBox(nullptr);
    // The 10 and the 3 come from the post, the 0.5 from half the width of the rail.
    EXPECT_TRUE(box->get_Max().IsAlmostEqualTo({0.5, 10, 3})) << box->get_Max().ToString();
    EXPECT_TRUE(box->get_Min().IsAlmostEqualTo({-1, 0, -0.5})) << box->get_Min().ToString();
    // The rail is 8 long and ends at y = 8, where the post begins, so the two volumes of 8 and 6
    // simply add up.
    EXPECT_NEAR(volume(rail), 8 + 6, 1e-9);
  });
}

// Answers true so that a family which is already in the document is loaded again; the flags passed
// by reference are left as they come.
struct Again final : IFamilyLoadOptions {
  bool OnFamilyFound(bool, bool&) override { return true; }
  bool OnSharedFamilyFound(const Ref<Family>&, bool, FamilySource&, bool&) override { return true; }
};

TEST_F(AdaptiveComponents, GetTheNewPointsOfTheirFamily) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}});
  Ref<FamilyInstance> rail;
  changed([&] {
    rail = InstanceUtils::CreateAdaptiveComponentInstance(document, family.load(document));
    // The rail gets a length of 5 and a height of 9, both unlike the family, so that kept
    // positions can be told from reset ones.
    pointOf(rail, 0)->set_Position({0, 0, 9});
    pointOf(rail, 1)->set_Position({5, 0, 9});
  });
  const std::string before = pictureOf(document->native());
  family.change([&] {
    const auto more = family.drawn->get_FamilyCreate()->NewReferencePoint({0, 3, 0});
    FamilyUtils::MakeAdaptivePoint(family.drawn, more->get_Id(), PlacementPoint);
    const auto all = New<ReferencePointArray>();
    all->Append(family.points[0]);
    all->Append(more);
    // The curve now runs from the first point to the new one. The second is still an adaptive
    // point but no longer shapes the rail.
    as<CurveByPoints>(*family.points[0]->GetInterpolatingCurves()->begin())->SetPoints(all);
  });
  changed([&] { family.drawn->LoadFamily(document, New<Again>()); });
  ASSERT_EQ(InstanceUtils::GetInstancePointElementRefIds(rail).size(), 3u);
  EXPECT_TRUE(pointOf(rail, 1)->get_Position().IsAlmostEqualTo({5, 0, 9}));
  // The new point has no position in the instance yet. It gets its place in the family, (0, 3, 0),
  // relative to the first point, which stands at z = 9.
  EXPECT_TRUE(pointOf(rail, 2)->get_Position().IsAlmostEqualTo({0, 3, 9})) << "as it stands in the family";
  // The distance from (0, 0, 9) to (0, 3, 9).
  EXPECT_NEAR(volume(rail), 3, 1e-9);
  // One undo must bring back the old family and the two points together, and with them the length
  // of 5.
  document->native().undo();
  EXPECT_TRUE(pictureOf(document->native()) == before);
  EXPECT_NEAR(volume(rail), 5, 1e-9);
}

TEST_F(AdaptiveComponents, NameThePointsThatPlaceThem) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}, {8, 2, 0}});
  family.change([&] {
    // Only the second point gets a name; the first is then listed by its number, "1".
    family.points[1]->get_Parameter(BuiltInParameter::POINT_NAME_PARAM)->Set("End");
    FamilyUtils::MakeAdaptivePoint(family.drawn, family.points[2]->get_Id(), ShapeHandlePoint);
  });
  Ref<FamilyInstance> rail;
  changed([&] {
    rail = InstanceUtils::CreateAdaptiveComponentInstance(document, family.load(document));
    pointOf(rail, 1)->set_Position({0, 7, 1});
  });
  const auto there = rail->get_Symbol()->GetFamilyPointLocations();
  ASSERT_EQ(there.size(), 2u) << "handles place nothing";
  EXPECT_EQ(there[0]->get_Name(), "1");
  EXPECT_EQ(there[1]->get_Name(), "End");
  // The symbol gives the place in the family, though the instance's point has been moved to (0, 7,
  // 1).
  EXPECT_TRUE(there[1]->get_Location()->get_Origin().IsAlmostEqualTo({4, 0, 0}));
  const auto here = rail->GetFamilyPointPlacementReferences();
  ASSERT_EQ(here.size(), 2u);
  EXPECT_EQ(here[1]->get_Name(), "End");
  EXPECT_TRUE(here[1]->get_Location()->get_Origin().IsAlmostEqualTo({0, 7, 1}));
  EXPECT_EQ(here[1]->get_PointReference()->get_ElementId(), pointOf(rail, 1)->get_Id());
  EXPECT_TRUE(doorType->GetFamilyPointLocations().empty());
  EXPECT_FALSE(rail->get_Symbol()->get_Family()->get_IsCurtainPanelFamily());
  EXPECT_FALSE(rail->get_Symbol()->get_Family()->get_IsConceptualMassFamily());
  changed([&] { document->Delete(rail); });
  // The list was fetched before the deletion. Its location is a kept value and stays, while the
  // reference is looked up again and finds nothing.
  EXPECT_FALSE(here[1]->get_PointReference()) << "the point has gone with its component";
  EXPECT_TRUE(here[1]->get_Location()->get_Origin().IsAlmostEqualTo({0, 7, 1}));
}

TEST_F(AdaptiveComponents, LieOnEitherSideOfTheirPoints) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}});
  changed([&] {
    const auto rail = InstanceUtils::CreateAdaptiveComponentInstance(document, family.load(document));
    pointOf(rail, 1)->set_Position({0, 4, 0});
    const auto before = rail->get_BoundingBox(nullptr);
    InstanceUtils::SetInstanceFlipped(rail, true);
    document->Regenerate();
    EXPECT_TRUE(InstanceUtils::IsInstanceFlipped(rail));
    EXPECT_NEAR(volume(rail), 4, 1e-9);
    // The rail is as wide on one side of its axis as on the other, so turning it over must leave
    // its box where it was.
    EXPECT_TRUE(rail->get_BoundingBox(nullptr)->get_Max().IsAlmostEqualTo(before->get_Max()));
  });
}

// However steep the facade is in which it stands.
TEST_F(AdaptiveComponents, AreAsThickAsTheyWereDrawn) {
  // A pane of 10 by 10 and 0.5 thick has a volume of 50, which is expected at every angle.
  const auto family = newPaneFamily(host, {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, 0.5);
  Ref<FamilySymbol> type;
  changed([&] { type = as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin()); });
  // From lying flat over upright at a quarter turn to 2.5, which leans past upright, and hanging
  // straight down at the end.
  for (const double angle : {0.0, M_PI / 6, M_PI / 3, M_PI / 2, 2.5, -M_PI / 2}) {
    SCOPED_TRACE(angle);
    changed([&] {
      const auto pane = InstanceUtils::CreateAdaptiveComponentInstance(document, type);
      const auto turned = InstanceUtils::CreateAdaptiveComponentInstance(document, type);
      // Points 0 and 1 stay as a hinge along x, and the other two swing around it at a distance of
      // 10. The pane thus remains a square of the same size.
      for (const int i : {2, 3})
        pointOf(pane, i)->set_Position({i == 2 ? 10.0 : 0.0, 10 * std::cos(angle), 10 * std::sin(angle)});
      // Brings a second pane to the same pose by turning it as a whole, which gives the first one
      // something to be measured against.
      InstanceUtils::MoveAdaptiveComponentInstance(turned, Transform::Rotation({}, {1, 0, 0}, angle), true);
      document->Regenerate();
      EXPECT_NEAR(volume(pane), 50, 1e-6);
      EXPECT_NEAR(volume(turned), 50, 1e-6);
      const auto a = pane->get_BoundingBox(nullptr), b = turned->get_BoundingBox(nullptr);
      // Equal boxes show that the thickness lies on the same side in both; the volume alone would
      // not reveal a pane that grew the other way.
      EXPECT_TRUE(a->get_Max().IsAlmostEqualTo(b->get_Max()) && a->get_Min().IsAlmostEqualTo(b->get_Min()));
    });
  }
}

// A corner that is lifted by as little as 1/8 in: the pane is folded there.
TEST_F(AdaptiveComponents, AreFoldedOverPointsThatLieInNoPlane) {
  const auto family = newPaneFamily(host, {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, 0.5);
  changed([&] {
    const auto type = as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin());
    const auto pane = InstanceUtils::CreateAdaptiveComponentInstance(document, type);
    // Lengths are in feet, so 1/96 is the 1/8 in. The corner goes up, down and far up, and the
    // last value lays the pane flat again after it was folded.
    for (const double lift : {1.0 / 96, -1.0 / 96, 1.0, 0.0}) {
      SCOPED_TRACE(lift);
      pointOf(pane, 2)->set_Position({10, 10, lift});
      document->Regenerate();
      // The tolerance grows with the lift, as folding changes the area a little; at 0 the volume
      // has to be exact again.
      EXPECT_NEAR(volume(pane), 50, 1e-9 + std::abs(lift));
      // The thickness lies above the points, so only a lowered corner gets below 0. At -1/96,
      // about -0.0104, the tolerance of 0.01 is just narrow enough to notice a corner that was
      // ignored.
      EXPECT_NEAR(pane->get_BoundingBox(nullptr)->get_Min().get_Z(), std::min(lift, 0.0), 0.01);
    }
  });
}

TEST_F(AdaptiveComponents, ComeInThousands) {
  const RailFamily family(host, {{0, 0, 0}, {4, 0, 0}});
  const int count = Vantrel::rounds(3000);
  std::vector<Ref<FamilyInstance>> all;
  changed([&] {
    const Ref<FamilySymbol> symbol = family.load(document);
    for (int i = 0; i < count; ++i) all.push_back(InstanceUtils::CreateAdaptiveComponentInstance(document, symbol));
    document->Regenerate();
    for (int i = 0; i < count; ++i) {
      const auto& rail = native(all[i]);
      // Edits the engine's point directly, without going through interface objects for each of the
      // many rails.
      const auto point = document->native().edit(*rail.getPoints()[1]);
      // Each rail gets a length of its own, so they can no longer share one shape: for i = 100 the
      // point is at (4.1, 1, 0), which makes about 4.22.
      point->setPosition({4 + i * 0.001, i * 0.01, 0});
    }
  });
  double sum = 0;
  for (const auto& rail : all) sum += volume(rail);
  // Only the rail with i = 0 keeps the length 4 and the others are longer. If the moved points had
  // no effect, the sum would stay at about count * 4.
  EXPECT_GT(sum, count * 4);
}
