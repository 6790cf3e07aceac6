// Where beams and columns meet for the analysis, and what can be said of that.
#include "engine/footings/ContFooting.h"
#include "interface/Creation/Application.h"
#include "interface/DB/analytical/AnalyticalChecks.h"
#include "interface/DB/analytical/Hub.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/framing/StructuralSettings.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/solids/Face.h"
#include "interface/testing/frameModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Structure;
using namespace Vantrel::Tarsil::Exceptions;

// Two columns, a girder drawn a little short of them and a joist drawn short of the girder. The
// members are made in the order in which they are declared, each in a change of its own. The gaps,
// such as the girder's start at (0.5, 0.2) beside a column at (0, 0), let a test tell a line that
// was pulled to its neighbour from one that stays as drawn. Tests edit inside changed and then
// read the line again, since it follows from the state of the neighbours.
struct Frames : FrameModel {
  Ref<FamilyInstance> left = changed([&] { return column({0, 0, 0}, {0, 0, 10}); });
  Ref<FamilyInstance> right = changed([&] { return column({20, 0, 0}, {20, 0, 10}); });
  Ref<FamilyInstance> girder = changed([&] { return beam({0.5, 0.2, 10.4}, {19.6, 0.2, 10.4}); });
  Ref<FamilyInstance> joist = changed([&] { return beam({10, 0.6, 10.2}, {10, 8, 10.2}); });
};

TEST_F(Frames, MeetInTheirNodes) {
  // The girder takes x and y from the column axes and keeps its own height, so its start moves
  // from (0.5, 0.2, 10.4) to (0, 0, 10.4).
  EXPECT_EQ(lineOf(girder), "(0, 0, 10.4) (20, 0, 10.4)");
  EXPECT_EQ(lineOf(left), "(0, 0, 0) (0, 0, 10.4)") << "a column reaches up to what lies on it";
  // Only the start is pulled, from (10, 0.6, 10.2) onto the girder's line. The far end meets
  // nothing and stays as drawn.
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (10, 8, 10.2)");

  // With rigid links the girder's line keeps its drawn ends, and short links bridge the gaps to
  // the columns. The joist then meets that line at y 0.2 instead of 0.
  changed([&] { modelOf(girder)->set_RigidLinksOption(AnalyticalRigidLinksOption::Enabled); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (19.6, 0.2, 10.4)");
  EXPECT_EQ(lineOf(joist), "(10, 0.2, 10.4) (10, 8, 10.2)");
  const auto link = modelOf(girder)->GetRigidLink(New<AnalyticalModelSelector>(AnalyticalCurveSelector::StartPoint));
  ASSERT_TRUE(link);
  // End 1 of the link is the node on the column's axis, at the height of the girder.
  EXPECT_TRUE(link->get_EndPoint(1).IsAlmostEqualTo({0, 0, 10.4}));
  EXPECT_TRUE(modelOf(girder)->HasRigidLinksWith(left->get_Id()));
  // The joist lies on the girder's line without a link, so there is one link for each end of the
  // girder, which gives the 2 below.
  EXPECT_FALSE(modelOf(girder)->HasRigidLinksWith(joist->get_Id()));
  EXPECT_EQ(modelOf(girder)->GetCurves(AnalyticalCurveType::AllRigidLinks).size(), 2u);
}

TEST_F(Frames, FollowWhatChanges) {
  changed([&] { ElementTransformUtils::MoveElement(document, left->get_Id(), {0, -0.3, 0}); });
  // Nothing was set on the girder itself: its start follows the moved column to y -0.3, while the
  // other end keeps its node.
  EXPECT_EQ(lineOf(girder), "(0, -0.3, 10.4) (20, 0, 10.4)");
  changed([&] { modelOf(left)->Enable(false); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (20, 0, 10.4)") << "what is switched off bears nobody";
  changed([&] { modelOf(left)->Enable(true); });
  // The left column is on again before the right one goes, so the line below shows both: the start
  // back at its node, the end fallen back to its drawn (19.6, 0.2).
  changed([&] { document->Delete(right); });
  EXPECT_EQ(lineOf(girder), "(0, -0.3, 10.4) (19.6, 0.2, 10.4)");
}

// An extension has columns of its own, beside those of the taller building.
TEST_F(Frames, AreBorneByTheColumnsThatStandRightThere) {
  // The tall column passes 0.8 beside the beam's start, and the short one stands right under it.
  // The line must stay at 100.8 and not be pulled to 100. The name beam_ is needed because a
  // structured binding already hides the outer name within its own initializer.
  const auto [own, beam_] = changed([&] {
    column({100, 0, 0}, {100, 0, 30});
    const auto made = column({100.8, 0, 0}, {100.8, 0, 10});
    return std::pair(made, beam({100.8, 0, 10}, {120, 0, 10}));
  });
  EXPECT_EQ(lineOf(beam_), "(100.8, 0, 10) (120, 0, 10)");
  EXPECT_EQ(modelOf(beam_)->GetAnalyticalModelSupports().at(0)->GetSupportingElement(), own->get_Id());
}

// Under a steel beam of 16 in they end far below its axis.
TEST_F(Frames, AreBorneByAllColumnsBelowThem) {
  const auto settings = StructuralSettings::GetStructuralSettings(document);
  std::vector<ElementId> posts;
  const auto deep = changed([&] {
    // The posts stop at 8.67 and the beam's axis lies at 10, a gap of 1.33, so the vertical
    // tolerance is set to 2 before they are made.
    settings->set_AnalyticalModelVerticalAutofixTolerance(2);
    for (const double x : {100.0, 110.0, 120.0}) posts.push_back(column({x, 0, 0}, {x, 0, 8.67})->get_Id());
    // It ends only 1 below the axis, nearer than the others, but stands 1.5 to the side and must
    // not be found.
    column({115, 1.5, 0}, {115, 1.5, 9});  // beside it
    return beam({100, 0, 10}, {120, 0, 10});
  });
  std::vector<ElementId> found;
  for (const auto& support : modelOf(deep)->GetAnalyticalModelSupports())
    found.push_back(support->GetSupportingElement());
  // Sorting keeps the order of the supports out of the comparison. The posts stay in order of
  // creation, so the test counts on ids that rise as elements are made.
  std::sort(found.begin(), found.end());
  EXPECT_EQ(found, posts);
}

TEST_F(Frames, SayWhoBearsThem) {
  using enum AnalyticalDirection;
  const auto model = modelOf(girder);
  EXPECT_EQ(model->GetAutoDetectMatchedElements(Horizontal), (std::vector{left->get_Id(), right->get_Id()}));
  EXPECT_EQ(model->GetAnalyticalModelSupports().size(), 2u);
  EXPECT_EQ(model->GetAnalyticalModelSupports()[0]->GetPriority(), AnalyticalSupportPriority::HighestPriority);
  EXPECT_TRUE(model->IsElementFullySupported());
  EXPECT_FALSE(modelOf(joist)->IsElementFullySupported()) << "its other end lies in the air";
  EXPECT_FALSE(modelOf(left)->IsElementFullySupported()) << "nor does anything stand under the column";
  // Members like the joist and the left column make this check fail for the document, whereas the
  // consistency check accepts the same frame.
  EXPECT_FALSE(AnalyticalSupportChecking::CheckMemberSupports(document, "Checking"));
  EXPECT_TRUE(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document));

  // Detection is off for the start alone: that end returns to its drawn place, and the other keeps
  // its node.
  changed([&] { model->EnableAutoDetect(HorizontalStart, false); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (20, 0, 10.4)");
  // An offset counts from the drawn end and not from the node: the end leaves (20, 0) for (19.6,
  // 0.2), and its height becomes 10.4 + 1 = 11.4.
  changed([&] { model->SetOffset(AnalyticalElementSelector::EndOrTop, {0, 0, 1}); });
  EXPECT_EQ(lineOf(girder), "(0.5, 0.2, 10.4) (19.6, 0.2, 11.4)");
  EXPECT_TRUE(model->IsModified());
}

// What was said of them goes along with their beams.
TEST_F(Frames, AreTakenElsewhereAsTheyAre) {
  const auto own = modelOf(joist);
  changed([&] {
    // The offset shifts the far end from x 10 to 10.5, and the datum plane puts it at the level's
    // height of 0. The start stays on the girder.
    own->SetOffset(AnalyticalElementSelector::EndOrTop, {0.5, 0, 0});
    own->SetAnalyticalProjectionDatumPlane(AnalyticalDirection::VerticalTop, level->get_Id());
  });
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (10.5, 8, 0)");
  changed([&] { ElementTransformUtils::MoveElement(document, joist->get_Id(), {0, 0, 0.2}); });
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (10.5, 8, 0)") << "raised a little, it ends in its plane";
  changed([&] {
    // The move comes first, since the axis of the turn stands at x 110, where the move takes the
    // beam. The quarter turn brings the drawn start from (110, 0.6) to (109.4, 0) and the shifted
    // end from (110.5, 8) to (102, 0.5). The two raises add up to 0.2 + 11.8 = 12, and the plane
    // goes along, so the end lies at 12.
    ElementTransformUtils::MoveElement(document, joist->get_Id(), {100, 0, 11.8});
    ElementTransformUtils::RotateElement(document, joist->get_Id(), Line::get_Unbound({110, 0, 0}, {0, 0, 1}),
                                         std::acos(0.0));
  });
  EXPECT_EQ(lineOf(joist), "(109.4, 0, 22.2) (102, 0.5, 12)");
  // No height tells the one from the other: so the model keeps how far it was taken.
  changed([&] { own->SetAnalyticalProjectionDatumPlane(AnalyticalDirection::VerticalTop, level->get_Id()); });
  // Setting the same plane again drops the 12 that was carried along, and the end falls back to
  // the level.
  EXPECT_EQ(lineOf(joist), "(109.4, 0, 22.2) (102, 0.5, 0)") << "projected from up there";
}

TEST_F(Frames, LieWhereHandsPutThem) {
  using enum AnalyticalCurveSelector;
  const auto model = modelOf(joist);
  // The source is the joist's free end, the target the top of the right column.
  const auto source = partOf(joist, EndPoint), target = partOf(right, EndPoint);
  EXPECT_TRUE(model->IsValidForManualAdjustment(source));
  EXPECT_FALSE(model->IsValidForManualAdjustment(target)) << "it is another model's";
  changed([&] { EXPECT_TRUE(model->ManuallyAdjust(source, target, true)); });
  EXPECT_EQ(lineOf(joist), "(10, 0, 10.4) (20, 0, 10.4)");
  EXPECT_EQ(model->GetManualAdjustmentMatchedElements(), std::vector{right->get_Id()});
  changed([&] { ElementTransformUtils::MoveElement(document, right->get_Id(), {0, 0.5, 0}); });
  // The adjusted end follows its target to y 0.5. The girder now runs askew from (0, 0) to (20,
  // 0.5), and the joist starts at the foot of the perpendicular from its drawn (10, 0.6): 200.3 /
  // 400.25 of the way along, about (10.01, 0.25).
  EXPECT_EQ(lineOf(joist), "(10.01, 0.25, 10.4) (20, 0.5, 10.4)");
  changed([&] { EXPECT_TRUE(model->ResetManualAdjustment()); });
  // The reset gives up only the far end's place; the start stays on the skewed girder.
  EXPECT_EQ(lineOf(joist), "(10.01, 0.25, 10.4) (10, 8, 10.2)");
}

TEST_F(Frames, RefuseWhatIsNothing) {
  const auto model = modelOf(girder);
  // Runs a call that must throw and returns the name of the argument it complains of.
  const auto nullName = [](auto f) { return std::string(thrownBy<ArgumentNullException>(f).get_ParamName()); };
  EXPECT_EQ(nullName([&] { model->GetReference(nullptr); }), "selector");
  EXPECT_EQ(nullName([&] { model->HasRigidLinksWith(nullptr); }), "neighborId");
  EXPECT_EQ(nullName([&] { model->SetAnalyticalOffset(nullptr); }), "offset");
  // With both null, the first argument is the one that is named.
  EXPECT_EQ(nullName([&] { model->ManuallyAdjust(nullptr, nullptr, true); }), "source");
  EXPECT_EQ(nullName([&] { model->IsValidManualAdjustmentTarget(nullptr, nullptr, AnalyticalDirection::Any); }),
            "target");
  EXPECT_EQ(nullName([&] { New<AnalyticalModelSelector>(Ref<Curve>(), AnalyticalCurveSelector::EndPoint); }), "curve");
  EXPECT_EQ(nullName([&] { AnalyticalSupportChecking::CheckMemberSupports(document, nullptr); }),
            "progressIndicatorText");
  changed([&] {
    // A bare number is cast to the enumeration to get a value that must be refused. IsModified
    // after this change shows that the refused calls left no mark on the girder.
    EXPECT_THROW(model->SetAnalyzeAs(AnalyzeAs(6)), ArgumentException);
    EXPECT_THROW(model->SetApproximationDeviation(-1), ArgumentException);
    EXPECT_THROW(model->Approximate(true), InvalidOperationException) << "it is straight";
    EXPECT_THROW(modelOf(left)->set_RigidLinksOption(AnalyticalRigidLinksOption::FromColumn), ArgumentException);
  });
  EXPECT_FALSE(model->IsModified());
  changed([&] { document->Delete(girder); });
  EXPECT_EQ(std::string(thrownBy<InvalidObjectException>([&] { model->IsEnabled(); }).get_Message()),
            "Object has not been initialized yet.");
  // The argument is checked before the object, so the null id is reported and not the missing
  // beam.
  EXPECT_EQ(nullName([&] { model->HasRigidLinksWith(nullptr); }), "neighborId") << "also when the beam is gone";
}

// Walls and slabs are surfaces: slabs end where what bears them has its middle.
struct Surfaces : FrameModel {
  // Walls are 10 high, so one that is 20 long has a surface of 200.
  Ref<Wall> bearing(const XYZ& from, const XYZ& to) {
    return document->get_Create()->NewWall(Line::get_Bound(from, to), wallType, level, 10, 0, false, true);
  }
  // Reads from the analytical model and not from the element; it suits only parameters that hold a
  // real number.
  static double valueOf(const Ref<Element>& e, BuiltInParameter id) {
    return modelOf(e)->get_Parameter(id)->AsDouble();
  }
};

TEST_F(Surfaces, LieOnWhatBearsThem) {
  const auto south = changed([&] { return bearing({0, 0, 0}, {20, 0, 0}); });
  const auto north = changed([&] { return bearing({20, 10, 0}, {0, 10, 0}); });
  const auto upper = changed([&] { return document->get_Create()->NewLevel(10); });
  const auto slab = changed([&] {  // half a foot short of the middle of each wall, and as long as they are
    return document->get_Create()->NewFloor(loopOf({{0, 0.5, 10}, {20, 0.5, 10}, {20, 9.5, 10}, {0, 9.5, 10}}), nullptr,
                                            upper, true);
  });
  EXPECT_FALSE(modelOf(slab)->IsSingleCurve());
  // A surface has several curves, so the single curve is null and not the first of the four.
  EXPECT_FALSE(modelOf(slab)->GetCurve());
  EXPECT_EQ(modelOf(slab)->GetCurves(AnalyticalCurveType::ActiveCurves).size(), 4u);
  // Drawn 20 by 9, which is 180. The two long sides move out to the middles of the walls at y 0
  // and 10, which gives 20 by 10.
  EXPECT_NEAR(valueOf(slab, BuiltInParameter::ANALYTICAL_MODEL_AREA), 200, 1e-6);
  EXPECT_NEAR(valueOf(south, BuiltInParameter::ANALYTICAL_MODEL_AREA), 200, 1e-6);
  EXPECT_NEAR(valueOf(south, BuiltInParameter::ANALYTICAL_MODEL_PERIMETER), 60, 1e-6);
  EXPECT_EQ(modelOf(slab)->GetAnalyticalModelSupports().size(), 2u);
  EXPECT_TRUE(modelOf(slab)->IsElementFullySupported());

  const auto lines = modelOf(slab)->GetAnalyticalModelSketchComponents();
  ASSERT_EQ(lines.size(), 4u);
  EXPECT_EQ(lines[0]->GetAutoDetectMatchedElements(), std::vector{south->get_Id()});
  EXPECT_TRUE(lines[1]->GetAutoDetectMatchedElements().empty());
  // Back on its sketch, this side lies at y 0.5 again while the north side stays at 10: 20 by 9.5
  // is 190.
  changed([&] { lines[0]->SetAnalyticalProjectionType(AnalyticalProjectionType::SketchCurve); });
  EXPECT_NEAR(valueOf(slab, BuiltInParameter::ANALYTICAL_MODEL_AREA), 190, 1e-6);
  changed([&] { lines[0]->EnableAutoDetect(); });
  EXPECT_NEAR(valueOf(slab, BuiltInParameter::ANALYTICAL_MODEL_AREA), 200, 1e-6);

  using enum AnalyticalDirection;
  changed([&] { modelOf(south)->SetAnalyticalProjectionType(Horizontal, AnalyticalProjectionType::SideOne); });
  // The wall is drawn from west to east along y 0 and the side asked for lies to its left, so the
  // line moves by half the width towards positive y.
  const double out = wallType->get_Width() / 2;
  EXPECT_NEAR(modelOf(south)->GetCurves(AnalyticalCurveType::ActiveCurves)[0]->get_EndPoint(0).get_Y(), out, 1e-9);
  changed([&] { modelOf(south)->SetAnalyticalProjectionDatumPlane(VerticalTop, upper->get_Id()); });
  // The wall was made 10 high, but the top of its surface is now tied to this level: 20 by 12 is
  // 240.
  changed([&] { upper->set_Elevation(12); });
  EXPECT_NEAR(valueOf(south, BuiltInParameter::ANALYTICAL_MODEL_AREA), 240, 1e-6);
  // Nothing is compared after this; the test fails if deleting the borne slab throws.
  changed([&] { document->Delete(slab); });
}

// Flush with the outer sides of its edge beams, which reach from column to column.
TEST_F(Surfaces, EndAtTheLinesOfTheirEdgeBeamsOverSeveralBays) {
  std::vector<ElementId> front;
  const auto slab = changed([&] {
    for (const double y : {0, 30}) {
      for (const double x : {0, 20, 40}) column({x, y, 0}, {x, y, 10});
      // Only the beams at y 0 are kept, from west to east, because the first line of the outline
      // must name both bays in this order.
      for (const double x : {0, 20})
        if (const auto made = beam({x, y, 10}, {x + 20, y, 10}); y == 0) front.push_back(made->get_Id());
    }
    for (const double x : {0, 40}) beam({x, 0, 10}, {x, 30, 10});
    return document->get_Create()->NewFloor(
        loopOf({{-0.5, -0.5, 10}, {40.5, -0.5, 10}, {40.5, 30.5, 10}, {-0.5, 30.5, 10}}), nullptr,
        document->get_Create()->NewLevel(10), true);
  });
  // The outline is 41 by 31. Each side moves in by 0.5 to the line of its beams, which leaves 40
  // by 30.
  EXPECT_NEAR(valueOf(slab, BuiltInParameter::ANALYTICAL_MODEL_AREA), 1200, 1e-6);
  EXPECT_EQ(modelOf(slab)->GetAnalyticalModelSketchComponents()[0]->GetAutoDetectMatchedElements(), front);
}

TEST_F(Surfaces, StandOnFootings) {
  const auto wall = changed([&] { return bearing({0, 0, 0}, {20, 0, 0}); });
  EXPECT_FALSE(modelOf(wall)->IsElementFullySupported());
  const auto strip = changed([&] { return document->get_Create()->NewFoundationWall(first<ContFootingType>(), wall); });
  EXPECT_TRUE(modelOf(strip)->IsSingleCurve());
  EXPECT_EQ(lineOf(strip), "(0, 0, 0) (20, 0, 0)");
  EXPECT_TRUE(modelOf(wall)->IsElementFullySupported());
  EXPECT_EQ(modelOf(wall)->GetAnalyticalModelSupports()[0]->GetSupportingElement(), strip->get_Id());

  const Ref<FamilySymbol> pad = newMember("Pad", BuiltInCategory::OST_StructuralFoundation, {0, 0, 1});
  const auto post = changed([&] { return column({0, 30, 0}, {0, 30, 9}); });
  const auto footing = changed(
      [&] { return document->get_Create()->NewFamilyInstance(XYZ(0, 30, -0.5), pad, level, StructuralType::Footing); });
  EXPECT_TRUE(modelOf(footing)->IsSinglePoint());
  EXPECT_TRUE(modelOf(footing)->GetPoint().IsAlmostEqualTo({0, 30, -0.5}));
  // The post was drawn from 0, but its line reaches down to the footing's point at -0.5, so that
  // the two meet in one node.
  EXPECT_EQ(lineOf(post), "(0, 30, -0.5) (0, 30, 9)");
  EXPECT_TRUE(modelOf(post)->IsElementFullySupported());
  // A post has a line, so asking for its point throws instead of giving one of its ends.
  EXPECT_THROW(modelOf(post)->GetPoint(), InvalidOperationException);

  const auto mat = changed([&] {
    return document->get_Create()->NewFoundationSlab(loopOf({{30, 0, 0}, {50, 0, 0}, {50, 20, 0}, {30, 20, 0}}),
                                                     nullptr, level, true, {0, 0, 1});
  });
  const auto on = changed([&] { return column({40, 10, 0.3}, {40, 10, 9}); });
  // The base was drawn 0.3 above the mat and is brought down to its surface at 0.
  EXPECT_EQ(lineOf(on), "(40, 10, 0) (40, 10, 9)");
  const auto support = modelOf(on)->GetAnalyticalModelSupports().at(0);
  EXPECT_EQ(support->GetSupportingElement(), mat->get_Id());
  EXPECT_EQ(support->GetSupportType(), AnalyticalSupportType::SurfaceSupport);
  ASSERT_TRUE(support->GetFace());
  // 20 by 20: the whole face of the mat, not just the spot under the column.
  EXPECT_NEAR(support->GetFace()->get_Area(), 400, 1e-6);
  EXPECT_FALSE(modelOf(post)->GetAnalyticalModelSupports().at(0)->GetFace()) << "a footing bears it at a point";
}

// However the house is turned: the last digits must not tell whether an edge belongs to the raft.
TEST_F(Surfaces, RaftsBearTheWallsAtTheirEdges) {
  for (int turn = 0; turn < 12; ++turn) {
    // Each round turns the 24 by 16 raft by another 0.37 radians and sets it 100 further north.
    // Its diagonal is about 29, so the rafts of different rounds keep apart and cannot bear each
    // other's walls.
    const double c = std::cos(turn * 0.37), s = std::sin(turn * 0.37);
    std::vector<XYZ> corners;
    for (const auto& [x, y] : {std::pair{0, 0}, {24, 0}, {24, 16}, {0, 16}})
      corners.emplace_back(300 + x * c - y * s, 100 * turn + x * s + y * c, 0);
    const auto walls = changed([&] {
      document->get_Create()->NewFoundationSlab(loopOf(corners), nullptr, level, true, {0, 0, 1});
      std::vector<Ref<Wall>> made;
      // The remainder closes the ring: the last wall runs from corner 3 back to corner 0.
      for (std::size_t i = 0; i < 4; ++i)
        made.push_back(document->get_Create()->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), level, true));
      return made;
    });
    for (const auto& wall : walls) EXPECT_TRUE(modelOf(wall)->IsElementFullySupported()) << turn;
  }
}

TEST_F(Frames, AreSweptAndBent) {
  const auto sweep = modelOf(girder)->GetSweptProfile();
  ASSERT_TRUE(sweep);
  EXPECT_EQ(sweep->GetSweptProfile()->get_Curves()->get_Size(), 4);
  const auto arch = changed([&] {
    return document->get_Create()->NewFamilyInstance(
        application->get_Create()->NewArc(XYZ(0, 40, 0), 10, 0, std::acos(0.0), {1, 0, 0}, {0, 1, 0}), beamType, level,
        StructuralType::Beam);
  });
  const auto model = modelOf(arch);
  EXPECT_FALSE(model->HasSweptProfile());
  EXPECT_TRUE(model->GetCurves(AnalyticalCurveType::ApproximatedCurves).empty());
  // There are chords only once approximation is switched on; until then the list is empty, as seen
  // above.
  changed([&] {
    model->Approximate(true);
    model->SetApproximationDeviation(0.1);
  });
  const auto chords = model->GetCurves(AnalyticalCurveType::ApproximatedCurves);
  EXPECT_GT(chords.size(), 2u);
  // A chord is farthest from its arc in the middle. Two equal chords over this quarter circle
  // would miss it there by about 0.76, so a limit of 0.1 takes more of them. The last term allows
  // for rounding.
  for (const Ref<Curve>& chord : chords)
    EXPECT_GT((chord->Evaluate(0.5, true) - XYZ(0, 40, 0)).GetLength(), 10 - 0.1 - 1e-6);
  changed([&] {  // a beam that ends on it makes a hard point
    // It starts at the arc's centre and meets the arc at 0.3 radians, at about (9.55, 42.96).
    beam({0, 40, 0}, XYZ(0, 40, 0) + XYZ(10 * std::cos(0.3), 10 * std::sin(0.3), 0));
    model->SetUsesHardPoints(true);
  });
  bool isHard = false;
  // Looking at the starts is enough: a hard point within the arc ends one chord and begins the
  // next.
  for (const Ref<Curve>& chord : model->GetCurves(AnalyticalCurveType::ApproximatedCurves))
    isHard |= (chord->get_EndPoint(0) - XYZ(10 * std::cos(0.3), 40 + 10 * std::sin(0.3), 0)).GetLength() < 1e-6;
  EXPECT_TRUE(isHard);
}

TEST_F(Frames, AreReleased) {
  const auto value = [&](BuiltInParameter id) { return modelOf(girder)->get_Parameter(id); };
  EXPECT_EQ(value(BuiltInParameter::STRUCTURAL_START_RELEASE_TYPE)->AsInteger(), int(StructuralReleaseType::kFixed));
  // The type governs the single releases: pinning the start also frees its moment about y, which
  // then reads 1.
  changed([&] { value(BuiltInParameter::STRUCTURAL_START_RELEASE_TYPE)->Set(int(StructuralReleaseType::kPinned)); });
  EXPECT_EQ(value(BuiltInParameter::STRUCTURAL_START_RELEASE_MY)->AsInteger(), 1);
  EXPECT_TRUE(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document));
  changed([&] { value(BuiltInParameter::STRUCTURAL_END_RELEASE_MX)->Set(1); });
  EXPECT_FALSE(AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document)) << "it turns about its line";
  EXPECT_FALSE(modelOf(left)->get_Parameter(BuiltInParameter::STRUCTURAL_START_RELEASE_TYPE)) << "a column has a base";
  EXPECT_EQ(girder->get_Parameter(BuiltInParameter::STRUCTURAL_ANALYTICAL_MODEL)->AsInteger(), 1);
  // The beam's own parameter switches its model: 0 here turns the model off.
  changed([&] { girder->get_Parameter(BuiltInParameter::STRUCTURAL_ANALYTICAL_MODEL)->Set(0); });
  EXPECT_FALSE(modelOf(girder)->IsEnabled());
}

TEST_F(Frames, HaveHubs) {
  changed([&] { AnalyticalConsistencyChecking::CheckAnalyticalConsistency(document); });
  std::vector<std::string> hubs;
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Hub>()) {
    const Ref<Hub> hub = as<Hub>(e);
    // The rounded x and the number of connectors make a short text that does not hang on the last
    // digits.
    hubs.push_back(std::to_string(std::lround(hub->GetOrigin().get_X())) + ": " +
                   std::to_string(hub->GetHubConnectorManager()->get_Connectors()->get_Size()));
  }
  // The girder meets a column at 0 and at 20, and the joist at 10. The joist's free end and the
  // feet of the columns make no hub. The comparison also depends on the order in which the
  // collector gives them.
  EXPECT_EQ(hubs, (std::vector<std::string>{"0: 2", "20: 2", "10: 2"}));
}
