// What the engine finds by itself when a transaction ends, and what it offers to do about that.
#include "engine/footings/ContFooting.h"
#include "engine/rooms/RoomTag.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/failures/FailureMessage.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementTag.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

using Ids = std::vector<ElementId>;
using Found = std::vector<std::pair<FailureDefinitionId, Ids>>;

// Notes definition and failing elements of each failure before that failure is resolved, so the
// notes stay complete even if the resolution deletes the elements. With an answer set, it chooses
// that resolution and applies it at once; with none, the failure is left as it is.
struct Noting : IFailuresPreprocessor {
  Found found;
  FailureResolutionType answer = FailureResolutionType::Invalid;  // which is none
  FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
    for (const Ref<FailureMessageAccessor>& f : failures->GetFailureMessages()) {
      found.emplace_back(f->GetFailureDefinitionId(), f->GetFailingElementIds());
      if (answer == FailureResolutionType::Invalid) continue;
      f->SetCurrentResolutionType(answer);
      failures->ResolveFailure(f);
    }
    return FailureProcessingResult::Continue;
  }
};

// Runs each change in a transaction of its own and hands back what Noting heard at the commit, in
// the order it was told. Steps made with changed() only prepare the model; their findings are not
// compared here.
struct ModelWarnings : TestModel {
  // What is told after a change. Whoever takes it back and does it again hears the same; so elements that the change
  // makes are those of the second time.
  Found after(const std::function<void()>& change, FailureResolutionType answer = FailureResolutionType::Invalid) {
    eng::ADocument& model = document->native();
    // Compares definitions and numbers of elements but not ids, because elements made by the
    // change may get other ids the second time.
    const auto kindsOf = [](const Found& found) {
      std::vector<std::pair<FailureDefinitionId, std::size_t>> kinds;
      for (const auto& [id, elements] : found) kinds.emplace_back(id, elements.size());
      return kinds;
    };
    const std::size_t steps = model.undoNames().size();
    const Found first = afterOnce(change, answer);
    // If the commit left no new step there is nothing to take back, and undo() would remove an
    // earlier step that the test still needs.
    if (model.undoNames().size() == steps) return first;
    // The change now runs again on the restored model, so it has to work twice; whatever it
    // captures by reference is overwritten by the second run.
    EXPECT_TRUE(model.undo());
    const Found again = afterOnce(change, answer);
    EXPECT_EQ(kindsOf(again), kindsOf(first)) << "the second time";
    return again;
  }
  Found afterOnce(const std::function<void()>& change, FailureResolutionType answer) {
    const auto noting = New<Noting>();
    noting->answer = answer;
    Transaction t(document, "Change");
    t.Start();
    change();
    EXPECT_EQ(t.Commit(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(noting)), TransactionStatus::Committed);
    return noting->found;
  }
  // Opens no transaction itself, so it has to be called from within a change.
  static void reshape(const Ref<Wall>& wall, const XYZ& from, const XYZ& to) {
    as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound(from, to));
  }
};

TEST_F(ModelWarnings, TellOfWallsThatStandInEachOther) {
  const FailureDefinitionId overlap = BuiltInFailures::OverlapFailures::WallsOverlap;
  Ref<Wall> first, other;
  EXPECT_TRUE(after([&] { first = newWall({0, 0, 0}, {10, 0, 0}); }).empty());
  // The first case shares x = 5 to 10 and runs the opposite way, so direction must not matter. End
  // to end touches only at x = 10, and the piece from 1 to 2 shows that the warning comes back
  // after clean cases.
  const struct {
    const char* what;
    XYZ from, to;
    bool overlaps;
  } cases[] = {
      {"a piece of it", {15, 0, 0}, {5, 0, 0}, true}, {"all of it", {0, 0, 0}, {10, 0, 0}, true},
      {"end to end", {10, 0, 0}, {20, 0, 0}, false},  {"across", {5, -5, 0}, {5, 5, 0}, false},
      {"beside it", {0, 3, 0}, {10, 3, 0}, false},    {"once more", {1, 0, 0}, {2, 0, 0}, true},
      {"far away", {100, 0, 0}, {120, 0, 0}, false},
  };
  for (const auto& [what, from, to, overlaps] : cases) {
    // Asked before the change and not inside it: in the first case the second run must build the
    // wall again, although other already refers to the one taken back.
    const bool isThere = bool(other);
    const Found found = after([&] { isThere ? reshape(other, from, to) : void(other = newWall(from, to)); });
    EXPECT_EQ(found, overlaps ? Found({{overlap, {first->get_Id(), other->get_Id()}}}) : Found()) << what;
  }
}

TEST_F(ModelWarnings, TellOfTwoInOnePlace) {
  const FailureDefinitionId twins = BuiltInFailures::OverlapFailures::DuplicateInstances;
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {3, 0, 0}); });
  ElementId twin;
  EXPECT_TRUE(after([&] { newDoor(wall, {7, 0, 0}); }).empty());
  // The id is kept inside the change, since the door itself is gone once DeleteElements has been
  // applied at the commit.
  const Found found = after([&] { twin = newDoor(wall, {3, 0, 0})->get_Id(); }, FailureResolutionType::DeleteElements);
  EXPECT_EQ(found, Found({{twins, {door->get_Id(), twin}}}));
  EXPECT_TRUE(document->get_Element(door->get_Id())) << "one of them stays";
  EXPECT_FALSE(document->get_Element(twin));

  // A triangle whose right side stands at x = size. With 21 instead of 20 it covers nearly all of
  // the first floor and is still no twin, as the outlines differ.
  const auto floor = [&](double size) {
    return document->get_Create()->NewFloor(loopOf({{0, 50, 0}, {size, 50, 0}, {size, 60, 0}}), false)->get_Id();
  };
  // An arc from (0, 90) to (20, 90) by way of (10, middle). 100 gives a half circle of radius 10;
  // 95 gives a flatter arc of radius (10 * 10 + 5 * 5) / (2 * 5) = 12.5, which shares just the two
  // ends with it.
  const auto round = [&](double middle) {
    const auto arc = Creation::Application().NewArc(XYZ(0, 90, 0), XYZ(20, 90, 0), XYZ(10, middle, 0));
    return document->get_Create()->NewWall(arc, level, false)->get_Id();
  };
  Ids floors(2), walls(2);
  EXPECT_TRUE(after([&] { floors[0] = floor(20), walls[0] = round(100); }).empty());
  EXPECT_TRUE(after([&] { floor(21), round(95); }).empty());
  const Found below = after([&] { floors[1] = floor(20); }), beside = after([&] { walls[1] = round(100); });
  EXPECT_EQ(below, Found({{twins, floors}}));
  EXPECT_EQ(beside, Found({{BuiltInFailures::OverlapFailures::WallsOverlap, walls}}));

  Ref<Level> second;
  EXPECT_TRUE(after([&] { second = document->get_Create()->NewLevel(10); }).empty());
  EXPECT_EQ(after([&] { second->set_Elevation(0); }),
            Found({{BuiltInFailures::OverlapFailures::LevelsOverlap, {level->get_Id(), second->get_Id()}}}));
}

TEST_F(ModelWarnings, TellOfLinesThatCoverEachOther) {
  const FailureDefinitionId overlap = BuiltInFailures::OverlapFailures::CurvesOverlap;
  const auto create = document->get_Create();
  const auto view = first<View>();
  const auto ground = changed([&] { return create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())); });
  // Each line gets a change of its own and the new curve is not kept, so the tests below check the
  // kind of finding and not the ids.
  const auto draw = [&](const XYZ& from, const XYZ& to) {
    return after([&] { create->NewModelCurve(Line::get_Bound(from, to), ground); });
  };
  EXPECT_TRUE(draw({0, 0, 0}, {10, 0, 0}).empty());
  EXPECT_TRUE(draw({10, 0, 0}, {20, 0, 0}).empty()) << "it goes on";
  EXPECT_TRUE(draw({5, 0, 0}, {5, 5, 0}).empty()) << "it ends there";
  // Covers the same stretch as the first model line, but a detail line belongs to its view and
  // does not count against model lines.
  EXPECT_TRUE(after([&] { create->NewDetailCurve(view, Line::get_Bound({}, {10, 0, 0})); }).empty()) << "in one view";
  const Found found = draw({15, 0, 0}, {12, 0, 0});
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].first, overlap);
  // A rise of 0.1 over 100 is a slope of 0.001, or about 0.06 degrees, close enough to the axis to
  // be told.
  EXPECT_EQ(draw({0, 30, 0}, {100, 30.1, 0}).at(0).first, BuiltInFailures::InaccurateFailures::InaccurateLine);
}

// Alternatives may stand where the other one does, and what is new where something was torn down.
TEST_F(ModelWarnings, LeaveAloneWhatNeverStandsTogether) {
  const auto phases = document->get_Phases();
  // The phases are written straight into the engine's wall: created in the first and demolished in
  // the second, so that the next wall in its place does not meet it.
  changed([&] {
    const auto old = document->native().edit(static_cast<const eng::VWall&>(newWall()->native()));
    old->phaseCreated = phases->get_Item(0)->get_Id();
    old->phaseDemolished = phases->get_Item(1)->get_Id();
  });
  EXPECT_TRUE(after([&] { newWall(); }).empty());
  // This wall meets the one from the line before, and the demolished one still adds nothing: one
  // finding, not two.
  EXPECT_EQ(after([&] { newWall(); }).size(), 1u) << "the second one does";
}

TEST_F(ModelWarnings, TellOfLinesThatAreNearlyStraight) {
  using Failures = BuiltInFailures::InaccurateFailures;
  const auto create = document->get_Create();
  Ref<Wall> wall;
  // Silent on both sides of the limit: a slope of 5 in 100 is too steep to count as a slip, and
  // the other wall is exactly parallel to the y axis.
  EXPECT_TRUE(after([&] { newWall({0, 50, 0}, {100, 55, 0}), newWall({-50, 90, 0}, {-50, 190, 0}); }).empty());
  EXPECT_EQ(after(
                [&] {
                  wall = newWall({0, 0, 0}, {0.1, 100, 0});
                },
                FailureResolutionType::FixElements)
                .at(0)
                .first,
            Failures::InaccurateWall);
  const Ref<Curve> axis = as<LocationCurve>(wall->get_Location())->get_Curve();
  // The repair turns the wall about its middle (0.05, 50) and keeps its length, which is sqrt(100
  // * 100 + 0.1 * 0.1), about 100.00005. The lower end thus comes to 50 - 50.000025 = -0.000025,
  // and the tolerance is small enough to tell this from y = 0.
  EXPECT_TRUE(axis->get_EndPoint(0).IsAlmostEqualTo({0.05, -0.000025, 0}, 1e-6));
  EXPECT_NEAR(axis->get_EndPoint(0).get_X(), axis->get_EndPoint(1).get_X(), 1e-12);
  EXPECT_EQ(after([&] {
              create->NewGrid(Line::get_Bound({0, 0, 0}, {100, 0.1, 0}));
            })
                .at(0)
                .first,
            Failures::InaccurateGrid);
  EXPECT_EQ(after([&] {
              create->NewReferencePlane({100, 0.1, 0}, {0, 0, 0}, {0, 0, 1}, nullptr);
            })
                .at(0)
                .first,
            Failures::InaccurateRefPlane);
}

TEST_F(ModelWarnings, TellOfDoorsThatLostTheirWall) {
  const Ref<Wall> wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {18, 0, 0}); });
  const auto shorten = [&] { reshape(wall, {0, 0, 0}, {10, 0, 0}); };
  EXPECT_EQ(after(shorten, FailureResolutionType::MoveElements),
            Found({{BuiltInFailures::InfillFailures::InsertOverlapsOrOut, {door->get_Id()}}}));
  const double at = as<LocationPoint>(door->get_Location())->get_Point().get_X();
  // A door 30 in wide fits if its middle is at most at 10 - 1.25 = 8.75; the range asks only that
  // it stay near the new end.
  EXPECT_TRUE(at > 8 && at < 10) << at;
}

// Higher than the wall: because the door was put up, because the wall was made lower, and because the type grew.
TEST_F(ModelWarnings, TellOfDoorsThatAreHigherThanTheirWall) {
  const Ref<Wall> wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {8, 0, 0}); });
  // Gives back the change instead of making it, so that after() can run it twice. The arguments
  // are captured by value because they are gone by then.
  const auto set = [](const Ref<Element>& e, BuiltInParameter p, double feet) {
    return [=] { EXPECT_TRUE(e->get_Parameter(p)->Set(feet)); };
  };
  const double head = door->get_Parameter(BuiltInParameter::INSTANCE_HEAD_HEIGHT_PARAM)->AsDouble();
  const double top = wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->AsDouble();
  const Found reachesOut{{BuiltInFailures::InfillFailures::InsertOverlapsOrOut, {door->get_Id()}}};
  // With its sill 1 ft under the top of the wall, the door sticks out by its own height less 1 ft.
  // The resolution lowers it until head and top are level.
  EXPECT_EQ(
      after(set(door, BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM, top - 1), FailureResolutionType::MoveElements),
      reachesOut);
  EXPECT_NEAR(door->get_Parameter(BuiltInParameter::INSTANCE_HEAD_HEIGHT_PARAM)->AsDouble(), top, 1e-9);
  EXPECT_TRUE(after(set(door, BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM, 0)).empty());
  EXPECT_TRUE(after(set(wall, BuiltInParameter::WALL_USER_HEIGHT_PARAM, head)).empty());
  EXPECT_EQ(after(set(wall, BuiltInParameter::WALL_USER_HEIGHT_PARAM, head - 1)), reachesOut);
  // The door still sticks out by 1 ft, but a new mark changes neither its place nor its size, so
  // the old finding is not told again.
  EXPECT_TRUE(after([&] { door->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(String("D1")); }).empty());
  EXPECT_TRUE(after(set(wall, BuiltInParameter::WALL_USER_HEIGHT_PARAM, head)).empty());
  // The type is what changes, yet the finding names the door: the check has to follow a type to
  // its instances.
  EXPECT_EQ(after(set(doorType, BuiltInParameter::FAMILY_HEIGHT_PARAM, head + 1)), reachesOut);
}

// Whoever places a window upstairs may forget how high the level is.
TEST_F(ModelWarnings, TellOfDoorsThatStandOverOrUnderTheirWall) {
  const FailureDefinitionId cutsNothing = BuiltInFailures::CutFailures::InstanceNotCuttingAnything;
  const Ref<Wall> wall = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  Ref<FamilyInstance> door;
  EXPECT_TRUE(after([&] { door = newDoor(wall, {5, 0, 0}); }).empty());
  const auto lift = [&](double by) {
    return after([&] { wall->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(by); });
  };
  EXPECT_FALSE(lift(3).empty()) << "the door stays on its floor, where there is no wall now";
  // One place lies wholly below the wall and the other wholly above it. The new door is deleted
  // each time, so it is not in the way of the next step.
  for (const double height : {-10.0, 25.0}) {
    const auto place = [&] { newDoor(wall, {10, 0, height}); };
    EXPECT_EQ(after(place, FailureResolutionType::DeleteElements).at(0).first, cutsNothing) << height;
  }
  changed([&] { door->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(8.0); });
  // The wall starts at 3 and becomes 5 high, so it ends at 8, just where the door now begins. They
  // only touch, which counts as cutting nothing and not as reaching out of the wall.
  const auto lower = [&] { wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(5.0); };
  EXPECT_EQ(after(lower), Found({{cutsNothing, {door->get_Id()}}}));
}

// A partition 14 in thick ends in a wall with a door that is 30 in wide: whichever of the two has come.
TEST_F(ModelWarnings, TellOfDoorsAtPartitions) {
  const Ref<Wall> wall = changed([&] { return newWall({0, 0, 0}, {40, 0, 0}); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {20, 0, 0}); });
  Ref<Wall> across;
  const Found atJoint{{BuiltInFailures::InfillFailures::InsertJoinedWall, {door->get_Id()}}};
  EXPECT_TRUE(after([&] { across = newWall({30, 0, 0}, {30, 15, 0}); }).empty());
  // Moves to an absolute x. The present position is read inside the change, so the second run
  // finds the same distance after the undo.
  const auto moveTo = [&](double x) {
    return after([&] {
      const double from = as<LocationCurve>(across->get_Location())->get_Curve()->get_EndPoint(0).get_X();
      across->get_Location()->Move({x - from, 0, 0});
    });
  };
  // 22 in, or about 1.8333 ft. With the partition at 21.7333 the two overlap by 0.1 ft; at 21.8333
  // they touch, and touching is no conflict.
  const double beside = (30.0 + 14) / 2 / 12;  // from the middle of the one to the middle of the other
  EXPECT_EQ(moveTo(20 + beside - 0.1), atJoint);
  EXPECT_TRUE(moveTo(20 + beside).empty());
  EXPECT_EQ(moveTo(20 - beside + 0.1), atJoint);
  EXPECT_TRUE(moveTo(10).empty());
  // Now the partition stays at x = 10 and the door comes to it from 20, so the check must also
  // start from the door.
  EXPECT_EQ(after([&] { door->get_Location()->Move({-10, 0, 0}); }), atJoint);
  EXPECT_TRUE(after([&] { door->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->Set(3.0); }).size() == 1);
  EXPECT_TRUE(after([&] { across->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(2.5); }).empty())
      << "it ends under the window";
}

// Whoever draws an opening on the wrong spot hears of it; one that reaches into its floor cuts it.
TEST_F(ModelWarnings, TellOfOpeningsThatMissTheirFloor) {
  const auto create = document->get_Create();
  const auto square = [](double x) { return loopOf({{x, 2, 0}, {x + 4, 2, 0}, {x + 4, 6, 0}, {x, 6, 0}}); };
  const auto floor = changed([&] {
    return create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}}), false);
  });
  Ref<Opening> opening;
  // This opening runs from x = 18 to 22, half of it in the floor, which ends at 20. The next one
  // runs from 30 to 34 and misses the floor altogether.
  EXPECT_TRUE(after([&] { create->NewOpening(floor, square(18), true); }).empty());
  const Found found = after([&] { opening = create->NewOpening(floor, square(30), true); });
  EXPECT_EQ(found, Found({{BuiltInFailures::OpeningFailures::OpeningDoesnotCutHost, {opening->get_Id()}}}));
}

// Two strips of concrete under one wall.
TEST_F(ModelWarnings, TellOfASecondFooting) {
  const auto wall = changed([&] { return newWall(20); });
  Ref<ContFooting> strips[2];
  // One strip per call, each in its own change, so the second call finds the first strip already
  // in place.
  const auto lay = [&](int i) {
    return after([&] { strips[i] = document->get_Create()->NewFoundationWall(first<ContFootingType>(), wall); });
  };
  EXPECT_TRUE(lay(0).empty());
  const Found found = lay(1);
  EXPECT_EQ(
      found,
      Found({{BuiltInFailures::OverlapFailures::DuplicateInstances, {strips[0]->get_Id(), strips[1]->get_Id()}}}));
}

TEST_F(ModelWarnings, OfferANewMark) {
  const auto mark = [](const Ref<Wall>& w) { return w->get_Parameter(BuiltInParameter::ALL_MODEL_MARK); };
  const Ref<Wall> first = changed([&] { return newWall(); }), second = changed([&] {
                                                                return newWall({0, 9, 0}, {5, 9, 0});
                                                              });
  changed([&] { mark(first)->Set(String("W1")), mark(second)->Set(String("W2")); });
  after([&] { mark(second)->Set(String("W1")); }, FailureResolutionType::SetValue);
  EXPECT_EQ(mark(first)->AsString(), String("W1"));
  // W2 is free again because this wall has just given it up. It also follows W1, so the result
  // does not show whether the old mark or the next free one was taken.
  EXPECT_EQ(mark(second)->AsString(), String("W2"));
}

// Rooms of another phase may have the same numbers.
TEST_F(ModelWarnings, TellOfRoomsWithOneNumber) {
  const auto create = document->get_Create();
  const auto phases = document->get_Phases();
  const auto newRoom = [&](int phase) { return changed([&] { return create->NewRoom(phases->get_Item(phase)); }); };
  const Ref<Architecture::Room> first = newRoom(0), second = newRoom(0), later = newRoom(1);
  EXPECT_EQ(after([&] { first->set_Number("7"), later->set_Number("7"); }), Found());
  // Only second is changed here, and it is the one that gets another number. The room called later
  // has a 7 too but is not listed.
  EXPECT_EQ(after([&] { second->set_Number("7"); }, FailureResolutionType::SetValue),
            Found({{BuiltInFailures::GeneralFailures::DuplicateValue, {first->get_Id(), second->get_Id()}}}));
  EXPECT_EQ(first->get_Number(), "7");
  EXPECT_NE(second->get_Number(), "7");
}

// A wall that ends one level higher buries the one that stands on it.
TEST_F(ModelWarnings, TellOfWallsThatGrowIntoOthers) {
  const Ref<Wall> lower = changed([&] { return newWall(); }), upper = changed([&] { return newWall(); });
  const auto set = [](const Ref<Wall>& wall, BuiltInParameter p, double feet) { wall->get_Parameter(p)->Set(feet); };
  // Both settings go into one transaction, because findings come at its end: by then lower reaches
  // from 0 to 10 and upper starts at 10.
  EXPECT_TRUE(after([&] {
                set(lower, BuiltInParameter::WALL_USER_HEIGHT_PARAM, 10);
                set(upper, BuiltInParameter::WALL_BASE_OFFSET, 10);
              }).empty());
  EXPECT_EQ(after([&] { set(lower, BuiltInParameter::WALL_USER_HEIGHT_PARAM, 20); }),
            Found({{BuiltInFailures::OverlapFailures::WallsOverlap, {lower->get_Id(), upper->get_Id()}}}));
}

// Two rooms with their names; that of the right one stands beside the partition.
struct RoomWarnings : ModelWarnings {
  using RoomFailures = BuiltInFailures::RoomFailures;
  Ref<Wall> front, partition;
  Ref<Architecture::Room> left, right;
  Ref<Architecture::RoomTag> name;
  // Builds a house of 40 by 20 whose partition at x = 15 makes two rooms. The tag called name
  // stands at x = 20 although its room was placed at 35, so a partition moved past 20 comes
  // between the tag and its room.
  RoomWarnings() {
    changed([&] {
      const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}};
      // Counts down so that the wall along y = 0, from corner 0 to corner 1, is made last and
      // stays in front. The remainder closes the ring from corner 3 to corner 0.
      for (std::size_t i = 4; i-- > 0;) front = newWall(corners[i], corners[(i + 1) % 4]);
      partition = newWall({15, 0, 0}, {15, 20, 0});
      const auto create = document->get_Create();
      const auto plan = create->NewViewPlan("Rooms", level, ViewPlanType::FloorPlan);
      left = create->NewRoom(level, UV(5, 10)), right = create->NewRoom(level, UV(35, 10));
      create->NewRoomTag(left, UV(5, 10), plan);
      name = create->NewRoomTag(right, UV(20, 10), plan);
    });
  }
};

TEST_F(RoomWarnings, TellOfRoomsThatComeTogetherOrLieOpen) {
  const Found together{{RoomFailures::RoomsInSameRegionRooms, {left->get_Id(), right->get_Id()}}};
  // after() leaves its second run in force, so each case must be taken back before the next can
  // start from two closed rooms.
  const auto undo = [&] { EXPECT_TRUE(document->native().undo()); };
  const auto leave = [&] { partition->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(0); };
  EXPECT_EQ(after(leave), together);
  undo();
  EXPECT_EQ(after([&] { document->Delete(partition); }), together);
  undo();
  EXPECT_EQ(after(leave), together) << "in another way";
  undo();
  // Both rooms lie open now, and each gets a finding of its own, unlike the pair above that shares
  // one.
  EXPECT_EQ(after([&] { document->Delete(front); }), Found({{RoomFailures::RoomNotEnclosedRooms, {left->get_Id()}},
                                                            {RoomFailures::RoomNotEnclosedRooms, {right->get_Id()}}}));
}

TEST_F(RoomWarnings, TellOfNamesInOtherRooms) {
  // Shifts by a distance, so the calls add up: the partition goes from 15 to 17, 27, 17 and again
  // 27, while the tag stays at x = 20.
  const auto moveBy = [&](double x) { return after([&] { partition->get_Location()->Move({x, 0, 0}); }); };
  const Found outside{{RoomFailures::RoomTagNotInRoom, {name->get_Id()}}};
  EXPECT_TRUE(moveBy(2).empty());
  EXPECT_EQ(moveBy(10), outside);
  EXPECT_TRUE(moveBy(-10).empty());
  changed([&] { name->set_HasLeader(true); });
  EXPECT_TRUE(moveBy(10).empty()) << "its leader shows where it belongs";
}

// A closet has no room for its name. Nothing comes between them when another wall changes.
TEST_F(RoomWarnings, DoNotTellOfNamesThatAlwaysStoodBeside) {
  // The closet takes the corner from (0, 0) to (4, 6) out of the left room, so its tag at (8, 3)
  // is outside from the start.
  changed([&] {
    newWall({0, 6, 0}, {4, 6, 0}), newWall({4, 6, 0}, {4, 0, 0});
    const auto create = document->get_Create();
    const auto closet = create->NewRoom(level, UV(2, 3));
    create->NewRoomTag(closet, UV(8, 3), first<ViewPlan>());
  });
  const auto thicker = changed([&] { return as<WallType>(wallType->Duplicate("Thicker")); });
  const auto move = [&](const Ref<Element>& e, double x, double y) {
    return after([&] { e->get_Location()->Move({x, y, 0}); });
  };
  // This wall bounds the closet too, so the closet is looked at again; standing outside is not
  // enough for a warning if it was so before.
  EXPECT_EQ(move(front, 0, -2), Found());
  EXPECT_EQ(after([&] { front->set_WallType(thicker); }), Found());
  EXPECT_EQ(move(partition, 2, 0), Found());
  std::vector<ElementId> all;
  document->native().elements().each([&](const eng::Element& e) {
    if (eng::cast<eng::VWall>(&e) || eng::cast<eng::RoomElem>(&e) || eng::cast<eng::RoomTag>(&e)) all.push_back(e.id());
  });
  EXPECT_EQ(after([&] { ElementTransformUtils::MoveElements(document, all, {3, 7, 0}); }), Found());
  EXPECT_EQ(move(front, 0, 2), Found());
}

// One impossible change need not cost all the others.
TEST_F(ModelWarnings, CanTakeBackTheChangesToOneElement) {
  const Ref<Wall> good = changed([&] { return newWall(); }), bad = changed([&] {
                                                               return newWall({0, 9, 0}, {5, 9, 0});
                                                             });
  ElementId made;
  const auto heightOf = [](const Ref<Wall>& w) { return w->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM); };
  const double before = heightOf(bad)->AsDouble();
  const Found found = after(
      [&] {
        eng::ADocument& d = document->native();
        heightOf(good)->Set(7.0);
        made = newWall({0, 30, 0}, {5, 30, 0})->get_Id();
        // Writes the height into the engine's walls and not through the parameter. One wall was
        // there before and one is new, the two cases that SkipElements has to handle.
        for (const ElementId id : {bad->get_Id(), made}) d.edit(d.at<eng::VWall>(id))->height = -1;
      },
      FailureResolutionType::SkipElements);
  // One finding names both walls, and the commit still succeeds. The good wall keeps its new
  // height, the bad one gets its former height back, and the new one vanishes, as it has no
  // earlier state to return to.
  EXPECT_EQ(found, Found({{BuiltInFailures::WallFailures::WallNegativeHeight, {bad->get_Id(), made}}}));
  EXPECT_EQ(heightOf(good)->AsDouble(), 7);
  EXPECT_EQ(heightOf(bad)->AsDouble(), before);
  EXPECT_FALSE(document->get_Element(made));
}
