// Rooms, spaces, areas and zones through the public interface.
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/ifcexchange/measures.h"
#include "engine/links/TxlLink.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/RoomElem.h"
#include "interface/Creation/Application.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/floors/SlabShapeEditor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Construction.h"
#include "interface/DB/rooms/PlanTopology.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/SpaceConstruction.h"
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "interface/DB/rooms/VolumeCalculation.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/walls/WallSweep.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Architecture::BoundaryLocationType, Architecture::Room, Mechanical::Space, Mechanical::Zone;

// The model that each test starts from, built anew every time: walls half a foot thick, one plan
// and the later of the phases. Most numbers below follow from one box of 10 by 8 ft, measured
// along the middle of its walls. Between the wall faces it is 9.5 by 7.5, so 71.25 in area and 34
// around; along the middle it is 80 and 36. What is done in one call of changed is one step, which
// a single undo takes back.
struct SpatialElements : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<ViewPlan> plan = first<ViewPlan>();
  // The phase that new walls and rooms get here. Item 0 is the earlier one, which the tests use to
  // ask for what is not there yet.
  const Ref<Phase> phase = document->get_Phases()->get_Item(1);  // the last one

  // Half a foot thick
  const bool isThin = changed([&] {
    eng::ADocument& model = document->native();
    model.edit(model.at<eng::WallType>(wallType->get_Id()))->layers = {{0.5, {}}};
    return true;
  });
  // The corners are where the walls' middle lines meet, not the inner corners. The order matters
  // to callers that pick a wall by index: 0 is the front at y = 0, 1 the right side, 2 the back, 3
  // the left. The modulo leads the last wall back to the first corner.
  std::vector<Ref<Wall>> newBox(double width, double depth, const XYZ& at = {}) {
    const XYZ corners[]{at, at + XYZ(width, 0, 0), at + XYZ(width, depth, 0), at + XYZ(0, depth, 0)};
    std::vector<Ref<Wall>> walls;
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    return walls;
  }
  static Ref<CurveArray> floorUnder() {  // the box, and a foot more on each side
    return loopOf({{-1, -1, 0}, {11, -1, 0}, {11, 9, 0}, {-1, 9, 0}});
  }
  Ref<VolumeCalculationSetting> setting() { return document->get_Settings()->get_VolumeCalculationSetting(); }
  // Changes the present options and sets them again, in a step of its own that undo would take
  // back. Volumes default to off, so a call that names just the boundary also switches them off.
  void measure(BoundaryLocationType boundary, bool volumes = false) {
    changed([&] {
      const auto options = setting()->get_VolumeCalculationOptions();
      options->set_RoomAreaBoundaryLocation(boundary);
      options->set_VolumeComputationEnable(volumes);
      setting()->set_VolumeCalculationOptions(options);
    });
  }
  // These options apply to one query alone; measure, by contrast, changes how the document itself
  // measures its rooms.
  static Ref<SpatialElementBoundaryOptions> optionsOf(SpatialElementBoundaryLocation location) {
    const auto options = New<SpatialElementBoundaryOptions>();
    options->set_SpatialElementBoundaryLocation(location);
    return options;
  }
  // For tests where the wording counts. The type is checked no further than ApplicationException;
  // tests that care for a narrower one call thrownBy themselves.
  static std::string refusal(auto f) { return thrownBy<ApplicationException>(f).get_Message(); }
};

// The boxes stand 10 ft apart, and each room reports the sum over the level, not its own area. A
// wall across the first box at x = 6 leaves its room 5.5 by 7.5, hence 41.25.
TEST_F(SpatialElements, KnowTheAreaOfTheirWholeLevel) {
  changed([&] { newBox(10, 8), newBox(10, 8, {20, 0, 0}); });
  const auto [room, other] = changed(
      [&] { return std::pair(create->NewRoom(level, UV(5, 4)), create->NewRoom(level, UV(25, 4))); });
  // Compares the expected sum with the areas as the rooms give them, then with what the calculator
  // says for either room. The structured bindings are captured under names of their own.
  const auto expectSum = [&, a = room, b = other](double area) {
    const auto& calculator = eng::IFCPropertyCalculator::get("SpatialElementLevelArea");
    EXPECT_NEAR(a->get_Area() + b->get_Area(), area, 1e-9);
    for (const Ref<Room>& r : {a, b})
      EXPECT_NEAR(std::get<double>(calculator.calculate(r->native())), eng::inFile(document->native(), area, 2), 1e-9);
  };
  expectSum(2 * 71.25);
  changed([&] {
    newWall({6, 0, 0}, {6, 8, 0});
    // The wall has only just been made, in a step that is still open. Without regenerating, the
    // sum would be asked for before the rooms have taken note of it.
    document->Regenerate();
    expectSum(71.25 + 41.25);
  });
  document->native().undo();
  expectSum(2 * 71.25);
  // Along the middle of the walls each box counts in full: 10 by 8, twice.
  measure(BoundaryLocationType::WallCenter);
  expectSum(2 * 80);
}

// Takes one room through a new wall, another way of measuring and a missing wall, and undoes the
// steps in between so that each check starts from the closed box.
TEST_F(SpatialElements, FollowWhatStandsAroundThem) {
  const std::vector<Ref<Wall>> walls = changed([&] { return newBox(10, 8); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  EXPECT_NEAR(room->get_Area(), 71.25, 1e-9);
  EXPECT_NEAR(room->get_Perimeter(), 34, 1e-9);
  EXPECT_EQ(room->get_Number(), String("1"));
  EXPECT_TRUE(as<LocationPoint>(room->get_Location())->get_Point().IsAlmostEqualTo({5, 4, 0}));
  EXPECT_EQ(refusal([&] { as<LocationPoint>(room->get_Location())->get_Rotation(); }),
            "Room does not support Rotation property!");

  // The options ask for the middle of the walls, although the document measures to the faces. So
  // the length is 2 * (10 + 8) = 36, while the room's own perimeter stays 34.
  const auto center = room->GetBoundarySegments(optionsOf(SpatialElementBoundaryLocation::Center));
  ASSERT_EQ(center.size(), 1u);
  ASSERT_EQ(center[0].size(), 4u);
  double length = 0;
  // The ids are compared as sets, since the loop may begin at any wall. With four segments and
  // four different ids, each wall accounts for one segment.
  std::set<int> around, expected;
  for (const auto& s : center[0])
    length += s->get_Curve()->get_Length(), around.insert(s->get_Element()->get_Id().get_IntegerValue());
  for (const auto& w : walls) expected.insert(w->get_Id().get_IntegerValue());
  EXPECT_NEAR(length, 36, 1e-9);
  EXPECT_EQ(around, expected);

  // A circuit is the closed ring of walls as such, whether or not a room lies in it. There is one
  // box, so there is one circuit, and the first of the set will do.
  const Ref<PlanTopology> topology = document->get_PlanTopology(level);
  ASSERT_EQ(topology->get_Circuits()->get_Size(), 1);
  const Ref<PlanCircuit> circuit = *topology->get_Circuits()->begin();
  EXPECT_EQ(circuit->get_SideNum(), 4);
  EXPECT_NEAR(circuit->get_Area(), 71.25, 1e-9);
  EXPECT_TRUE(circuit->get_IsRoomLocated());
  EXPECT_TRUE(topology->get_Rooms()->Contains(room));

  // The room stays with its point at x = 5, in the left part, and shrinks to 5.5 by 7.5. The
  // topology fetched earlier sees both circuits, but the circuit held from before stands for the
  // ring of four walls and is not valid while that ring is divided.
  const Ref<Wall> across = changed([&] { return newWall({6, 0, 0}, {6, 8, 0}); });
  EXPECT_NEAR(room->get_Area(), 41.25, 1e-9);
  EXPECT_EQ(topology->get_Circuits()->get_Size(), 2);
  EXPECT_THROW(circuit->get_Area(), InvalidObjectException) << "other walls bound what is there now";
  document->native().undo();
  EXPECT_NEAR(circuit->get_Area(), 71.25, 1e-9) << "it is there again";

  measure(BoundaryLocationType::WallCenter);
  EXPECT_NEAR(room->get_Area(), 80, 1e-9);
  // Back to the faces before the wall goes, so that the undo below, which takes back the deletion
  // alone, leads to 71.25 and not to 80.
  measure(BoundaryLocationType::WallFinish);
  // Without the right wall the ring is open. The room still exists, but it has an area of 0, a
  // null boundary and an empty list of segments rather than an exception.
  changed([&] { document->Delete(walls[1]); });
  EXPECT_EQ(room->get_Area(), 0);
  EXPECT_FALSE(room->get_Boundary());
  EXPECT_TRUE(room->GetBoundarySegments(New<SpatialElementBoundaryOptions>()).empty());
  document->native().undo();
  EXPECT_NEAR(room->get_Area(), 71.25, 1e-9);
  EXPECT_EQ(room->get_Boundary()->get_Item(0)->get_Size(), 4);
  EXPECT_TRUE(room->get_Boundary()->get_IsReadOnly());
}

// The box has its inner faces at 0.25, and a room is 10 ft high unless told otherwise.
TEST_F(SpatialElements, KnowWhichPointsTheyHold) {
  changed([&] { newBox(10, 8); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  // In order: inside; within the left wall, whose face is at x = 0.25; beyond the right wall;
  // above the top at 10; below the floor. The room and the document have to agree on each.
  const struct {
    XYZ point;
    bool isIn;
  } cases[]{{{1, 1, 1}, true}, {{0.1, 4, 1}, false}, {{20, 4, 1}, false}, {{5, 4, 11}, false}, {{5, 4, -1}, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(room->IsPointInRoom(c.point), c.isIn);
    EXPECT_EQ(bool(document->GetRoomAtPoint(c.point)), c.isIn);
  }
  // The largest finite numbers stand in for what an XYZ cannot hold. One query has it in x, the
  // other in z. std::function gives the two lambdas a common type, so that one list can hold both.
  for (const double x : {1.7976931348623157e+308, -1.7976931348623157e+308})  // points refuse what is no number
    for (const auto& ask : {std::function([&] {
                              room->IsPointInRoom({x, 0, 0});
                            }),
                            std::function([&] {
                              document->GetRoomAtPoint({0, 0, x});
                            })})
      EXPECT_EQ(refusal(ask), "The coordinate of input point is not a valid number.");
  // No phase given is as good as the room's own here. For the earlier phase the answer is null,
  // not an error.
  EXPECT_EQ(document->GetRoomAtPoint({5, 4, 1}, nullptr)->get_Id(), room->get_Id());
  EXPECT_FALSE(document->GetRoomAtPoint({5, 4, 1}, document->get_Phases()->get_Item(0))) << "it comes later";
}

// Lines on the floor of an L.
TEST_F(SpatialElements, AreMadeInEachCircuitThatHasNone) {
  // The two arms of the L measure 10 by 2 and 2 by 8, so 36 together. Lines have no thickness, so
  // nothing is taken off at the sides as it is with walls.
  const Ref<ModelCurveArray> lines = changed([&] {
    const auto curves = loopOf({{0, 0, 0}, {10, 0, 0}, {10, 2, 0}, {2, 2, 0}, {2, 10, 0}, {0, 10, 0}});
    return create->NewRoomBoundaryLines(create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), curves, plan);
  });
  const Ref<ElementSet> made = changed([&] { return create->NewRooms(level, phase); });
  ASSERT_EQ(made->get_Size(), 1);
  const Ref<Room> room = as<Room>(*made->begin());
  // The middle of the surrounding square, (5, 5), lies outside the L. A place for the room has to
  // be found within the shape, here in the middle of the lower arm.
  EXPECT_TRUE(as<LocationPoint>(room->get_Location())->get_Point().IsAlmostEqualTo({5, 1, 0}));
  EXPECT_NEAR(room->get_Area(), 36, 1e-9);
  EXPECT_TRUE(changed([&] { return create->NewRooms(level, phase); })->get_IsEmpty()) << "it has one";

  // No tag was asked for: NewRooms with a level has put one in the plan along with the room.
  FilteredElementCollector tags(document);
  const Ref<Architecture::RoomTag> tag = as<Architecture::RoomTag>(
      tags.WherePasses(New<Architecture::RoomTagFilter>())->FirstElement());
  ASSERT_TRUE(tag);
  EXPECT_EQ(tag->get_Room()->get_Id(), room->get_Id());
  EXPECT_EQ(tag->get_View()->get_Id(), plan->get_Id());
  EXPECT_EQ(as<LocationPoint>(tag->get_Location())->get_Rotation(), 0);
  // Deleting the room leaves the tag in the document, with null for its room. The refused name
  // change alters nothing, so the undo that follows brings back the room and the tag finds it
  // again.
  changed([&] { document->Delete(room); });
  EXPECT_FALSE(tag->get_Room()) << "it has outlived the room";
  EXPECT_EQ(refusal([&] { tag->set_Name("x"); }), "The name cannot be changed for this tag.");
  document->native().undo();
  EXPECT_TRUE(tag->get_Room());
}

// It ends at the wall that is moved, and lies on the plans of its level.
TEST_F(SpatialElements, StayApartAtTheLineBetweenThem) {
  // Wall 0 is the front, at y = 0. The line at x = 4 runs from its middle to that of the back
  // wall.
  const Ref<Wall> front = changed([&] { return newBox(10, 8)[0]; });
  const auto curves = New<CurveArray>();
  curves->Append(Line::get_Bound({4, 0, 0}, {4, 8, 0}));
  const Ref<ModelCurve> line = changed([&] {
    const Ref<SketchPlane> ground = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    return create->NewRoomBoundaryLines(ground, curves, plan)->get_Item(0);
  });
  const auto [left, right] = changed(
      [&] { return std::pair(create->NewRoom(level, UV(2, 4)), create->NewRoom(level, UV(7, 4))); });
  // The moves add up: the front goes to y = -3 and from there to y = 2. The back stays at 8, so
  // the middles are 11 and then 6 apart, and the faces 10.5 and 5.5. Left of the line the rooms
  // have 4 - 0.25 = 3.75 in width, right of it 6 - 0.25 = 5.75. The line reaches from middle to
  // middle, hence half a foot more than the depth.
  for (const double by : {-3, 5}) {
    changed([&] { ElementTransformUtils::MoveElement(document, front->get_Id(), {0, by, 0}); });
    const double depth = by < 0 ? 10.5 : 5.5;
    EXPECT_NEAR(left->get_Area(), 3.75 * depth, 1e-9);
    EXPECT_NEAR(right->get_Area(), 5.75 * depth, 1e-9);
    EXPECT_NEAR(line->get_GeometryCurve()->get_Length(), depth + 0.5, 1e-9);
  }
  // The line belongs to the level, so it has to rise with it although its sketch plane was made at
  // height 0.
  changed([&] { level->set_Elevation(2); });
  EXPECT_NEAR(line->get_GeometryCurve()->get_EndPoint(0).get_Z(), 2, 1e-9);
}

// It ends where the face of that does: a little further on, once no other wall stands there.
TEST_F(SpatialElements, FollowAWallOnAWallThatEndedAtAnother) {
  Ref<Wall> other;
  // A free-standing wall runs into the cross wall at x = 12, and a face wall of the same thickness
  // is laid along its side.
  const Ref<Room> room = changed([&] {
    newBox(20, 20);
    const Ref<Wall> wall = newWall({5, 10, 0}, {12, 10, 0});
    other = newWall({12, 5, 0}, {12, 15, 0});
    // The side faces are read next, and the wall has them, cut off at the cross wall, only after
    // regeneration.
    document->Regenerate();
    for (const Ref<Reference>& side : HostObjectUtils::GetSideFaces(wall, ShellLayerType::Interior))
      FaceWall::Create(document, wallType->get_Id(), WallLocationLine::FinishFaceInterior, side);
    return create->NewRoom(level, UV(2, 2));
  });
  // The first wall ends at the near face of the cross wall, x = 11.75, so it and the face wall are
  // 6.75 long; the cross wall takes 10 by 0.5. That makes 380.25 - 6.75 - 5 = 368.5. Once the
  // cross wall is gone both reach x = 12, and the room has 380.25 - 7 = 373.25.
  const double whole = 19.5 * 19.5, before = whole - 2 * 6.75 * 0.5 - 10 * 0.5;
  EXPECT_NEAR(room->get_Area(), before, 1e-6);
  changed([&] { document->Delete(other); });
  EXPECT_NEAR(room->get_Area(), whole - 2 * 7 * 0.5, 1e-6);
  document->native().undo();
  EXPECT_NEAR(room->get_Area(), before, 1e-6);
}

TEST_F(SpatialElements, CanWaitForAPlace) {
  changed([&] { newBox(10, 8); });
  // Made with a phase alone, the room has no location, no level and no area. The topology of that
  // phase lists it all the same, though its one circuit counts as free.
  const Ref<Room> room = changed([&] { return create->NewRoom(phase); });
  EXPECT_FALSE(room->get_Location() || room->get_Level());
  EXPECT_EQ(room->get_Area(), 0);
  const Ref<PlanTopology> topology = document->get_PlanTopology(level, phase);
  EXPECT_TRUE(topology->get_Rooms()->Contains(room));
  const Ref<PlanCircuit> circuit = *topology->get_Circuits()->begin();
  EXPECT_FALSE(circuit->get_IsRoomLocated());
  // Given a room, NewRoom places that one instead of making another. It keeps its number, as the
  // numbers at the end show.
  changed([&] { create->NewRoom(room, circuit); });
  EXPECT_NEAR(room->get_Area(), 71.25, 1e-9);
  EXPECT_TRUE(circuit->get_IsRoomLocated());
  // The refusal leaves the room as it was, so it can be unplaced in the same step. Taking it out a
  // second time is an error, not something passed over in silence.
  changed([&] {
    EXPECT_EQ(refusal([&] { create->NewRoom(room, circuit); }), "Room must be unplaced.\nParameter name: room");
    room->Unplace();
  });
  EXPECT_FALSE(room->get_Location());
  EXPECT_THROW(changed([&] { room->Unplace(); }), InvalidOperationException);
  const auto set = changed([&] {
    EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] { create->NewRooms(phase, 0); }).get_Message(),
              "Count must be >= 1\nParameter name: count");
    return create->NewRooms(phase, 3);
  });
  // The first room holds "1" even while it is unplaced, so three more continue with 2, 3 and 4.
  std::set<std::string> numbers;
  for (const Ref<Element>& e : set) numbers.insert(as<Room>(e)->get_Number());
  EXPECT_EQ(numbers, (std::set<std::string>{"2", "3", "4"}));
}

// Under a roof that rises from 6 to 10 feet; and the one of two rooms in one circuit that came first counts.
TEST_F(SpatialElements, AreAsHighAsTheirLimits) {
  changed([&] { newBox(10, 8); });
  const Ref<Level> upper = changed([&] { return create->NewLevel(12); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  // Two rooms can be put in one circuit. While they overlap in height, the later one has an area
  // of 0 and the earlier one keeps it all.
  const Ref<Room> other = changed([&] { return create->NewRoom(level, UV(3, 3)); });
  EXPECT_EQ(other->get_Area(), 0);
  EXPECT_EQ(room->get_Volume(), 0) << "nobody wants to know";
  // Volumes read 0 until the document is told to compute them. Then 71.25 * 10 is due, from the
  // height a room has at first.
  measure(BoundaryLocationType::WallFinish, true);
  EXPECT_NEAR(room->get_Volume(), 712.5, 1e-6);
  // The top is now one foot under the upper level, at 11, and the bottom at 0.5, which leaves
  // 10.5. The two refused values must not disturb what was set before them.
  changed([&] {
    room->set_UpperLimit(upper);
    room->set_LimitOffset(-1);
    room->set_BaseOffset(0.5);
    EXPECT_EQ(thrownBy<InvalidOperationException>([&] { room->set_UpperLimit(nullptr); }).get_Message(), "");
    EXPECT_THROW(room->set_LimitOffset(std::nan("")), ArgumentException);
  });
  EXPECT_NEAR(room->get_UnboundedHeight(), 10.5, 1e-9);
  EXPECT_NEAR(room->get_Volume(), 71.25 * 10.5, 1e-6);
  EXPECT_NEAR(as<Solid>(room->get_ClosedShell()->get_Objects()->get_Item(0))->get_Volume(), 71.25 * 10.5, 1e-6);
  // The other room still counts from its own level, so it reaches from 11 to 20, and the first one
  // ends at 11. Touching is no overlap. The limit is set before the base, so that the top is not
  // below the bottom in between.
  changed([&] {  // one above the other, both are there
    other->set_LimitOffset(20);
    other->set_BaseOffset(11);
  });
  EXPECT_NEAR(other->get_Area(), 71.25, 1e-9);
  // The first room now reaches 12, one foot into the other, and the later of the two loses its
  // area again.
  changed([&] { room->set_LimitOffset(0); });  // it grows into the other one
  EXPECT_EQ(other->get_Area(), 0);
}

TEST_F(SpatialElements, LieOnBothSidesOfADoor) {
  const auto [wall, left, right] = changed([&] {
    newBox(10, 8);
    const Ref<Wall> across = newWall({6, 0, 0}, {6, 8, 0});
    return std::tuple(across, create->NewRoom(level, UV(3, 4)), create->NewRoom(level, UV(8, 4)));
  });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {6, 4, 0}); });
  // A missing room counts as 0, so a door with a room on one side alone gives a set that differs
  // from both.
  const auto id = [](const Ref<Element>& e) { return e ? e->get_Id().get_IntegerValue() : 0; };
  // Compared without regard to direction: which side is "from" depends on how the door faces.
  const std::set<int> both{id(left), id(right)};
  EXPECT_EQ((std::set<int>{id(door->get_FromRoom()), id(door->get_ToRoom())}), both);
  const Ref<WallType> plain = wall->get_WallType();
  // A stacked wall consists of walls one above the other, and the door must still find the rooms
  // beside it. Where the document has no such type, the loop checks nothing. The plain type is put
  // back before the door is flipped.
  for (const Ref<WallType>& type : document->get_WallTypes()) {
    if (type->get_Kind() != WallKind::Stacked) continue;
    changed([&] { wall->set_WallType(type); });
    EXPECT_EQ((std::set<int>{id(door->get_FromRoom()), id(door->get_ToRoom())}), both) << "one beyond the base";
  }
  changed([&] { wall->set_WallType(plain); });
  // Both flips exchange the two sides, so after the second the door leads where it led at first.
  const int to = id(door->get_ToRoom());
  changed([&] { door->FlipFromToRoom(); });
  EXPECT_EQ(id(door->get_FromRoom()), to);
  changed([&] { door->flipFacing(); });
  EXPECT_EQ(id(door->get_ToRoom(phase)), to);
  const Ref<Phase> earlier = document->get_Phases()->get_Item(0);
  const std::string get = "Vantrel::Tarsil::DB::FamilyInstance::";
  // Each getter names itself in the exception. With get and the suffix added, the entry "Room" is
  // expected as Vantrel::Tarsil::DB::FamilyInstance::Room::get. A null phase is a different
  // mistake from a phase in which the door does not stand yet, and has an exception of its own.
  const std::pair<std::string, std::function<void()>> refused[]{{"Room", [&] { door->get_Room(earlier); }},
                                                                {"Space", [&] { door->get_Space(earlier); }},
                                                                {"FromRoom", [&] { door->get_FromRoom(earlier); }},
                                                                {"ToRoom", [&] { door->get_ToRoom(earlier); }}};
  for (const auto& [name, f] : refused) {
    const auto x = thrownBy<InvalidOperationException>(f);
    EXPECT_EQ(x.get_Message(), "The target instance does not exist in the given phase.");
    EXPECT_EQ(x.get_FunctionId().get_Function(), get + name + "::get");
  }
  EXPECT_THROW(door->get_FromRoom(nullptr), ArgumentNullException);
}

TEST_F(SpatialElements, SpacesSayWhatTheyNeed) {
  // A space and a room share the circuit without taking area from each other, and the space knows
  // the room it lies in.
  changed([&] { newBox(10, 8); });
  const Ref<Space> space = changed([&] { return create->NewSpace(level, UV(5, 4)); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  EXPECT_NEAR(space->get_Area(), 71.25, 1e-9);
  EXPECT_EQ(space->get_Room()->get_Id(), room->get_Id());
  EXPECT_EQ(document->GetSpaceAtPoint({5, 4, 1})->get_Id(), space->get_Id());
  changed([&] {
    space->set_CeilingReflectance(0.001);
    // The lower limit, 0.001, is itself allowed. Values just outside, a zero, a negative one and
    // NaN are all refused, and the value set before them remains.
    for (const double wrong : {0.0009, 1.0001, 0.0, -1.0, std::nan("")})
      EXPECT_THROW(space->set_CeilingReflectance(wrong), ArgumentOutOfRangeException) << wrong;
    EXPECT_EQ(space->get_CeilingReflectance(), 0.001);
    const auto why = thrownBy<ArgumentOutOfRangeException>([&] { space->set_CeilingReflectance(2); });
    EXPECT_NE(std::string(why.what()).find("CeilingReflectance"), std::string::npos) << why.what();

    // The unit decides which of the two values can be entered; the other is derived. At 7.125 for
    // each person, 71.25 gives 10 people, who can be read but not set.
    space->set_OccupancyUnit(Mechanical::OccupancyUnit::AreaPerPerson);
    EXPECT_EQ(refusal([&] { space->set_NumberofPeople(3); }),
              "This property is only available when the OccupancyUnit is NumberOfPeople!");
    space->set_AreaperPerson(7.125);
    EXPECT_NEAR(space->get_NumberofPeople(), 10, 1e-9);
    // Only the first 21 characters of the message are compared, which is the length of the
    // expected text.
    EXPECT_EQ(refusal([&] { space->set_BaseHeatLoadOn(BaseLoadOn::kUseCalculatedLoad); }).substr(0, 21),
              "Invalid heat load-on.");
    // The order is the point here: the same setter is refused before entered loads are chosen and
    // works after. The negative value leaves the 100 in place.
    EXPECT_THROW(space->set_SensibleHeatGainperPerson(1), InvalidOperationException);
    space->set_BaseHeatLoadOn(BaseLoadOn::kUseEnteredLoad);
    space->set_SensibleHeatGainperPerson(100);
    EXPECT_THROW(space->set_SensibleHeatGainperPerson(-1), ArgumentException);
    EXPECT_EQ(space->get_SensibleHeatGainperPerson(), 100);
    EXPECT_THROW(space->set_SpaceType(Mechanical::SpaceType(200)), ArgumentOutOfRangeException);
    EXPECT_THROW(space->set_ConditionType(Mechanical::ConditionType(7)), ArgumentOutOfRangeException);
    space->set_SpaceType(Mechanical::SpaceType::kOfficeEnclosed);
  });
  // A load that was never computed is reported as an error, so that it cannot be mistaken for a
  // load of 0.
  EXPECT_EQ(refusal([&] { space->get_CalculatedHeatingLoad(); }), "Not Computed!");
  EXPECT_TRUE(space->get_Parameter(BuiltInParameter::ROOM_SPACE_TYPE_PARAM));
  EXPECT_FALSE(room->get_Parameter(BuiltInParameter::ROOM_SPACE_TYPE_PARAM)) << "rooms have none";
}

TEST_F(SpatialElements, ZonesGatherSpaces) {
  // The wall at x = 6 makes two circuits, so NewSpaces returns two spaces.
  changed([&] {
    newBox(10, 8);
    newWall({6, 0, 0}, {6, 8, 0});
  });
  const Ref<ElementSet> made = changed([&] { return create->NewSpaces(level, phase, plan); });
  ASSERT_EQ(made->get_Size(), 2);
  const Ref<Mechanical::SpaceSet> spaces = New<Mechanical::SpaceSet>();
  for (const Ref<Element>& e : made) spaces->Insert(as<Space>(e));
  const Ref<Space> one = as<Space>(*made->begin());
  // The spaces start in the default zone of their phase. The new zone is still empty, so it has no
  // boundary, and asking for its gross area is refused.
  const Ref<Zone> usual = one->get_Zone(), zone = changed([&] { return create->NewZone(level, phase); });
  EXPECT_TRUE(usual->get_IsDefaultZone());
  EXPECT_EQ(refusal([&] { zone->get_GrossArea(); }), "Not Computed!");
  EXPECT_FALSE(zone->get_Boundary());
  EXPECT_TRUE(changed([&] { return zone->AddSpaces(spaces); }));
  EXPECT_EQ(one->get_Zone()->get_Id(), zone->get_Id());
  EXPECT_EQ(zone->get_Spaces()->get_Size(), 2);
  // The net area is that between the faces, 41.25 + 26.25 = 67.5. The gross area runs along the
  // middle of the outer walls and includes the one between the spaces: 10 * 8 = 80. The perimeter
  // follows the same outline, so the dividing wall adds nothing to 36.
  EXPECT_NEAR(zone->get_Area(), 7.5 * 5.5 + 7.5 * 3.5, 1e-9);
  EXPECT_NEAR(zone->get_GrossArea(), 80, 1e-9);
  EXPECT_NEAR(zone->get_Perimeter(), 36, 1e-9) << "around both";
  // A space is not left without a zone: whether it is removed from one or its zone is deleted, it
  // falls back to the default zone it came from.
  EXPECT_TRUE(changed([&] { return zone->RemoveSpaces(spaces); }));
  EXPECT_EQ(one->get_Zone()->get_Id(), usual->get_Id());
  EXPECT_THROW(changed([&] { zone->RemoveSpaces(spaces); }), InvalidOperationException) << "they are not in it";
  changed([&] { zone->AddSpaces(spaces); });
  changed([&] { document->Delete(zone); });
  EXPECT_EQ(one->get_Zone()->get_Id(), usual->get_Id()) << "its zone is gone";
}

TEST_F(SpatialElements, ZonesLieOnOneLevel) {
  changed([&] { newBox(10, 8); });
  const Ref<Level> upper = changed([&] { return create->NewLevel(20); });
  const Ref<Space> space = changed([&] { return create->NewSpace(level, UV(5, 4)); }),
                   above = changed([&] { return create->NewSpace(upper, UV(5, 4)); });
  const Ref<Zone> zone = changed([&] { return create->NewZone(level, phase); });
  const auto setOf = [](const Ref<Space>& s) {
    const auto spaces = New<Mechanical::SpaceSet>();
    spaces->Insert(s);
    return spaces;
  };
  changed([&] {
    // One space fixes the zone to its level, so the one from the level at 20 is refused, although
    // nothing else speaks against it.
    zone->AddSpaces(setOf(space));
    EXPECT_THROW(zone->AddSpaces(setOf(above)), InvalidOperationException);
  });
  const auto spacesIn = [](const Ref<Zone>& z) { return z->get_Spaces()->get_Size(); };
  // Copies the elements 40 ft up and returns the first space among the new ones, or null when
  // there is none.
  const auto copyOf = [&](const std::vector<ElementId>& ids) {
    for (const ElementId id : changed([&] { return ElementTransformUtils::CopyElements(document, ids, {0, 0, 40}); }))
      if (const auto copy = as<Space>(document->get_Element(id))) return copy;
    return Ref<Space>();
  };
  // Level and space are copied together, so the new space stands on the new level. It must not
  // follow the original into its zone, which would then lie on two levels.
  const auto copy = copyOf({level->get_Id(), space->get_Id()});  // a storey with its level
  EXPECT_FALSE(copy->get_Level() == level);
  EXPECT_EQ(spacesIn(zone), 1);
  EXPECT_FALSE(copy->get_Zone() == zone);
}

TEST_F(SpatialElements, AreasHavePlansOfTheirOwn) {
  // Without a name the plan is called after its level. That is why a second one for the same level
  // is refused below: it would get the same name.
  const Ref<ViewPlan> gross = changed([&] { return create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); });
  EXPECT_TRUE(gross->get_AreaScheme()->get_IsGrossBuildingArea());
  EXPECT_FALSE(first<ViewPlan>()->get_AreaScheme());
  EXPECT_EQ(gross->get_ViewName(), level->get_Name());
  EXPECT_EQ(gross->get_ViewType(), ViewType::AreaPlan);
  changed([&] {
    EXPECT_EQ(refusal([&] { create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); }),
              "The name is not unique!");
    const auto floor = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    const XYZ corners[]{{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
    // A closed ring of 20 by 10. The lines have no thickness, so the area is exactly 200.
    for (int i = 0; i < 4; ++i)
      create->NewAreaBoundaryLine(floor, Line::get_Bound(corners[i], corners[(i + 1) % 4]), gross);
  });
  const Ref<Area> area = changed([&] { return create->NewArea(gross, UV(5, 5)); });
  EXPECT_NEAR(area->get_Area(), 200, 1e-9);
  EXPECT_TRUE(area->get_IsGrossInterior());
  EXPECT_TRUE(area->get_AreaScheme()->get_IsGrossBuildingArea());
  EXPECT_EQ(area->get_Boundary()->get_Item(0)->get_Size(), 4);
  // The wall is built right on the front line and then moved by 2. Had the line gone with it, 20 *
  // 8 = 160 would be left.
  const Ref<Wall> front = changed([&] { return newWall({0, 0, 0}, {20, 0, 0}); });
  changed([&] { ElementTransformUtils::MoveElement(document, front->get_Id(), {0, 2, 0}); });
  EXPECT_NEAR(area->get_Area(), 200, 1e-9) << "its lines stay together";
  const Ref<AreaTag> tag = changed([&] { return create->NewAreaTag(gross, area, UV(5, 5)); });
  EXPECT_EQ(tag->get_Area()->get_Id(), area->get_Id());
  const Ref<ViewPlan> rentable = changed(
      [&] { return create->NewAreaViewPlan("Rent", level, AreaElemType::BOMAArea); });
  // Counts the curve elements that show in one view. Both other plans are on the same level as the
  // gross plan, so the lines stay away because of the scheme and not because of the height.
  const auto linesIn = [&](const Ref<View>& view) {
    return New<FilteredElementCollector>(document, view->get_Id())->OfClass<CurveElement>()->ToElementIds().size();
  };
  EXPECT_EQ(linesIn(gross), 4u);
  EXPECT_EQ(linesIn(rentable) + linesIn(first<ViewPlan>()), 0u) << "they are drawn on the plans of their scheme alone";
  // The same point as that of the first area, but in the other scheme. It is made without
  // complaint, yet has no boundary and an area of 0.
  const Ref<Area> free = changed([&] { return create->NewArea(rentable, UV(5, 5)); });
  EXPECT_EQ(free->get_Area(), 0) << "those lines belong to the other scheme";
  EXPECT_FALSE(free->get_Boundary() || free->get_IsGrossInterior());
}

TEST_F(SpatialElements, AreBuiltOfConstructions) {
  using enum Analysis::ConstructionType;
  // The space needs no place: constructions are a matter of the element, not of the walls around
  // it. At first it uses that of the building.
  const Ref<Space> space = changed([&] { return create->NewSpace(phase); });
  const auto sets = space->get_SpaceConstruction();
  const Ref<Mechanical::MEPBuildingConstruction> building = sets->get_CurrentConstruction();
  ASSERT_TRUE(building);
  EXPECT_EQ(building->GetBuildingConstruction(Ceiling)->get_Id(), String("CE-01"));
  changed([&] {
    EXPECT_EQ(refusal([&] { sets->DeleteConstruction(building); }), "<Building> Construction cannot be deleted!");
    // Duplicate on the type makes an element that the space does not take up. It is deleted again,
    // so that the three counted further down are the building's, "Old part" and its copy.
    const Ref<ElementType> twin = building->Duplicate("As it was");
    EXPECT_EQ(sets->get_CurrentConstruction(), building) << "copies take no place of it";
    document->Delete(twin);
    const auto own = sets->NewConstruction("Old part");
    const auto walls = own->GetConstructions(ExteriorWall);
    own->SetBuildingConstruction(ExteriorWall, walls.back());
    // The list was read for exterior walls, and what it holds does not fit a roof. The choice made
    // before stays and is carried into the copy.
    EXPECT_EQ(refusal([&] { own->SetBuildingConstruction(Roof, walls.back()); }),
              "set construction type to an invalid value!");
    const auto copy = sets->DuplicateConstruction(own, "Old part 2");
    EXPECT_EQ(copy->GetBuildingConstruction(ExteriorWall)->get_Id(), walls.back()->get_Id());
    // The copy is in use when it is deleted, so the space needs something to fall back on.
    sets->set_CurrentConstruction(copy);
    EXPECT_EQ(sets->get_SpaceConstructions()->get_Size(), 3);
    sets->DeleteConstruction(copy);
  });
  EXPECT_EQ(sets->get_CurrentConstruction()->get_Id(), building->get_Id()) << "that of the building stands in for it";
}

// Behind each face of a room lies what bounds it, as far as it reaches: a door takes its part away.
TEST_F(SpatialElements, TellWhatLiesBehindTheirFaces) {
  const std::vector<Ref<Wall>> walls = changed([&] { return newBox(10, 8); });
  const Ref<Room> room = changed([&] {
    // The floor reaches a foot beyond the walls, so it lies under the whole room. The door goes
    // into wall 0, the front.
    create->NewFloor(floorUnder(), nullptr, level, false);
    newDoor(walls[0], {5, 0, 0});
    return create->NewRoom(level, UV(5, 4));
  });
  const auto calculator = New<SpatialElementGeometryCalculator>(document);
  EXPECT_TRUE(calculator->CanCalculateGeometry(room) && calculator->IsRoomOrSpace(room));
  const Ref<SpatialElementGeometryResults> results = calculator->CalculateSpatialElementGeometry(room);
  const Ref<Solid> solid = results->GetGeometry();
  EXPECT_NEAR(solid->get_Volume(), 712.5, 1e-6);
  std::map<int, double> areas;
  int bottoms = 0;
  // One face of the room can have several parts behind it. Their areas are summed by element, and
  // each part comes from an element's face that is at least as large as the part itself.
  for (const Ref<Face>& face : solid->get_Faces())
    for (const auto& part : results->GetBoundaryFaceInfo(face)) {
      areas[part->get_SpatialBoundaryElement().get_HostElementId().get_IntegerValue()] +=
          part->GetSubface()->get_Area();
      bottoms += part->get_SubfaceType() == SubfaceType::Bottom;
      EXPECT_TRUE(part->get_SubfaceArisesFromElementFace());
      EXPECT_GE(part->GetBoundingElementFace()->get_Area(), part->GetSubface()->get_Area() - 1e-6);
    }
  const auto behind = [&](int wall) { return areas[walls[std::size_t(wall)]->get_Id().get_IntegerValue()]; };
  // The back wall covers a face of 9.5 by 10. The front lacks the opening of 2.5 by 7, so 95 -
  // 17.5 = 77.5. The single bottom part is the floor.
  EXPECT_NEAR(behind(2), 9.5 * 10, 1e-6);
  EXPECT_NEAR(behind(0), 9.5 * 10 - 2.5 * 7, 1e-6) << "less the door";
  EXPECT_EQ(bottoms, 1);
  const auto all = New<SpatialElementBoundaryOptions>();
  // With this option, parts that have nothing behind them are reported too, under an invalid
  // element id. They are the opening with 17.5 and the top with 71.25, together 88.75.
  all->set_StoreFreeBoundaryFaces(true);
  const auto complete = New<SpatialElementGeometryCalculator>(document, all)->CalculateSpatialElementGeometry(room);
  double free = 0;
  for (const Ref<Face>& face : complete->GetGeometry()->get_Faces())
    for (const auto& part : complete->GetBoundaryFaceInfo(face))
      if (part->get_SpatialBoundaryElement().get_HostElementId() == ElementId()) free += part->GetSubface()->get_Area();
  EXPECT_NEAR(free, 2.5 * 7 + 71.25, 1e-6) << "the door, and nothing hangs above";
  // Null is an error in the call, whereas an unplaced room is a proper question to which the
  // answer is null.
  EXPECT_THROW(calculator->CalculateSpatialElementGeometry(nullptr), ArgumentNullException);
  const Ref<Room> unplaced = changed([&] { return create->NewRoom(phase); });
  EXPECT_FALSE(calculator->CalculateSpatialElementGeometry(unplaced));
}

TEST_F(SpatialElements, HaveTheirWholeFloorWhereItFallsToADrain) {
  changed([&] { newBox(10, 8); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  const std::pair<const char*, std::vector<XYZ>> floors[]{{"a drain", {{3, 4, 0}}},
                                                          {"a shower", {{2, 2, 0}, {5, 2, 0}, {5, 5, 0}, {2, 5, 0}}}};
  // Each floor is deleted at the end of its round, so the second shape is tested alone and not on
  // top of the first.
  for (const auto& [what, sunk] : floors) {
    const auto floor = changed([&] { return create->NewFloor(floorUnder(), nullptr, level, false); });
    changed([&, &sunk = sunk] {
      const auto shape = floor->get_SlabShapeEditor();
      std::vector<Ref<SlabShapeVertex>> points;
      // All points are drawn while the slab is still flat and lowered only then. The four corners
      // of the shower thus go down by the same 0.1 and enclose a flat part.
      for (const XYZ& at : sunk) points.push_back(shape->DrawPoint(at));
      for (const auto& point : points) shape->ModifySubElement(point, -0.1);
    });
    const auto results = New<SpatialElementGeometryCalculator>(document)->CalculateSpatialElementGeometry(room);
    double area = 0;
    for (const Ref<Face>& face : results->GetGeometry()->get_Faces())
      for (const auto& part : results->GetBoundaryFaceInfo(face))
        if (part->get_SpatialBoundaryElement().get_HostElementId() == floor->get_Id())
          area += part->GetSubface()->get_Area();
    // Expected is the full flat measure of the room, 71.25, however many pieces the sunken slab
    // has been divided into.
    EXPECT_NEAR(area, 9.5 * 7.5, 1e-3) << what;
    changed([&] { document->Delete(floor->get_Id()); });
  }
}

// A roof that rises from one long side to the other cuts the room as its solid says.
TEST_F(SpatialElements, EndUnderTheRoof) {
  changed([&] { newBox(10, 8); });
  const Ref<Level> eaves = changed([&] { return create->NewLevel(6); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  changed([&] {
    const auto lines = New<ModelCurveArray>();
    const auto roof = create->NewFootPrintRoof(floorUnder(), eaves, first<RoofType>(), lines);
    roof->set_DefinesSlope(lines->get_Item(0), true);
    roof->set_SlopeAngle(lines->get_Item(0), std::atan(0.25));
    room->set_LimitOffset(30);
  });
  measure(BoundaryLocationType::WallFinish, true);
  // The underside begins at the eaves over y = -1 and rises by a quarter: in the middle of the room, by 1.25.
  EXPECT_NEAR(room->get_Volume(), 71.25 * 7.25, 1e-3);
  // The underside is at 6.5, 7.25 and 8 for these three. A point 0.01 below it is in the room and
  // one 0.01 above is not. The last distance, 5, is still well under the limit of 30, so it is the
  // roof that shuts it out.
  for (const double y : {1.0, 4.0, 7.0}) {
    const double under = 6 + (y + 1) / 4;
    EXPECT_TRUE(room->IsPointInRoom({5, y, 0}) && room->IsPointInRoom({5, y, under - 0.01})) << y;
    for (const double above : {0.01, 0.5, 5.0}) EXPECT_FALSE(room->IsPointInRoom({5, y, under + above})) << y;
  }
  // This height comes from the limits alone and takes no notice of the roof.
  EXPECT_NEAR(room->get_UnboundedHeight(), 30, 1e-9);
}

// A curtain wall is as thin as its line.
TEST_F(SpatialElements, EndAtCurtainWalls) {
  const std::vector<Ref<Wall>> walls = changed([&] { return newBox(10, 8); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  changed([&] {
    // A copy of the type, so that the other three walls keep their thickness. Without layers the
    // wall has no width, and the room gains the quarter foot on the right: 9.75 by 7.5.
    const auto glass = as<WallType>(wallType->Duplicate("Glass"));
    document->native().edit(document->native().at<eng::WallType>(glass->get_Id()))->layers = {};
    walls[1]->set_WallType(glass);
  });
  EXPECT_NEAR(room->get_Area(), 9.75 * 7.5, 1e-6);
  // The wall still stands but no longer counts as a boundary, which opens the ring just as
  // deleting it would.
  changed([&] { walls[1]->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(0); });
  EXPECT_EQ(room->get_Area(), 0);
}

// A column stands in one corner, and the wall on the right is that of a linked model.
TEST_F(SpatialElements, EndAtColumnsAndLinkedWalls) {
  // The process id keeps test runs that go on at the same time from writing to one file.
  const std::string path = testing::TempDir() + "core" + std::to_string(getpid()) + ".txl";
  const Ref<Document> core = newProject();
  {
    // This is another document, so it needs a transaction of its own. It has to be saved after the
    // commit, because the link reads the wall from the file.
    Transaction t(core, "A wall");
    t.Start();
    // From y = -1 to 9, the wall reaches past both corners of the box. Moved 10 ft to the right by
    // the link, it closes the gap.
    core->get_Create()->NewWall(Line::get_Bound({0, -1, 0}, {0, 9, 0}), wrap<Level>(core->native().only<eng::Level>()),
                                false);
    t.Commit();
    core->SaveAs(path);
  }
  const Ref<Room> room = changed([&] {
    document->Delete(newBox(10, 8)[1]);
    return create->NewRoom(level, UV(5, 4));
  });
  EXPECT_EQ(room->get_Area(), 0) << "it is open on the right";
  const Ref<Element> link = changed([&] {
    eng::ADocument& model = document->native();
    const ElementId type = eng::TxlLinkSymbol::create(model, path);
    return document->get_Element(eng::TxlLinkInstance::create(model, type, eng::geo::Trf::move({10, 0, 0})));
  });
  EXPECT_EQ(room->get_Area(), 0) << "links bound rooms when somebody says so";
  changed([&] { link->get_ObjectType()->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(1); });
  // The linked document has its own wall type, which was not thinned, so the width is read from
  // there. The left side takes off 0.25 as usual.
  const double half = core->native().only<eng::WallType>()->getWidth() / 2;
  EXPECT_NEAR(room->get_Area(), (10 - 0.25 - half) * 7.5, 1e-6);
  // Seen from this document, the boundary is the link as a whole, not the wall inside it.
  std::set<int> around;
  const auto loops = room->GetBoundarySegments(New<SpatialElementBoundaryOptions>());
  for (const auto& s : loops.at(0)) around.insert(s->get_Element()->get_Id().get_IntegerValue());
  EXPECT_TRUE(around.contains(link->get_Id().get_IntegerValue()));

  const double before = room->get_Area();
  // The column's family is written straight into the model with just the sizes that matter: 1 by
  // 1, and 10 high. Standing free, it takes 1 from the area and adds a second loop to the
  // boundary.
  changed([&] {
    eng::ADocument& model = document->native();
    const auto family = model.add<eng::Family>();
    family->category = BuiltInCategory::OST_Columns;
    const auto type = model.add<eng::FamilySymbol>();
    type->familyId = family->id();
    type->width = 1, type->thickness = 1, type->height = 10;
    create->NewFamilyInstance({3, 3, 0}, wrap<FamilySymbol>(&*type), level, Structure::StructuralType::Column);
  });
  EXPECT_NEAR(room->get_Area(), before - 1, 1e-6);
  EXPECT_EQ(room->get_Boundary()->get_Size(), 2) << "around the column, too";
  std::filesystem::remove(path);
}

// A house is divided later: each phase has rooms of its own, in the circuits of the walls that stand then.
TEST_F(SpatialElements, BelongToTheirPhase) {
  const Ref<Phase> before = document->get_Phases()->get_Item(0);
  const auto [outer, across] = changed([&] { return std::pair(newBox(10, 8), newWall({6, 0, 0}, {6, 8, 0})); });
  changed([&] {
    // The outer walls go to the earlier phase, and the one across stays in the later. So there is
    // one circuit of 71.25 at first, and afterwards two, of 41.25 and 26.25.
    for (const Ref<Wall>& w : outer) w->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
  });
  // Rounded to hundredths, because a set compares doubles exactly. A multiset keeps two rooms of
  // equal area apart.
  const auto areasOf = [](const Ref<ElementSet>& rooms) {
    std::multiset<double> all;
    for (const Ref<Element>& e : rooms) all.insert(std::round(as<Room>(e)->get_Area() * 100) / 100);
    return all;
  };
  const auto shown = [&] { return static_cast<const eng::DBView&>(plan->native()).shows(across->native()); };
  const Ref<Parameter> shows = plan->get_Parameter(BuiltInParameter::VIEW_PHASE);
  EXPECT_EQ(shows->AsElementId(), phase->get_Id());
  EXPECT_TRUE(shown());
  changed([&] {
    // NewRooms for a level also works in its plan, so the phase of the plan has to match. That is
    // why the plan is switched to the earlier phase before the rooms of that phase are made, and
    // back before those of the later one.
    EXPECT_EQ(refusal([&] { create->NewRooms(level, before); }),
              "Phase associated with view does not match input phase\nParameter name: phase");
    EXPECT_FALSE(shows->Set(level->get_Id())) << "it is no phase";
    EXPECT_TRUE(shows->Set(before->get_Id()));
  });
  EXPECT_FALSE(shown()) << "it is built later";
  const Ref<ElementSet> first = changed([&] { return create->NewRooms(level, before); });
  EXPECT_EQ(areasOf(first), (std::multiset<double>{71.25}));
  const auto record = New<Creation::RoomCreationData>(level, UV(3, 3));
  const Ref<ElementSet> second = changed([&] { return create->NewRooms({record}); });
  EXPECT_EQ(areasOf(second), (std::multiset<double>{0})) << "it lies where the first one does, also in time";
  changed([&] { shows->Set(phase->get_Id()); });
  // The room of the earlier phase does not occupy these circuits: both get a room of their own,
  // and the earlier one keeps its 71.25.
  EXPECT_EQ(areasOf(changed([&] { return create->NewRooms(level, phase); })), (std::multiset<double>{26.25, 41.25}));
  const auto tags = New<FilteredElementCollector>(document, plan->get_Id());
  EXPECT_EQ(tags->WherePasses(New<Architecture::RoomTagFilter>())->ToElementIds().size(), 2u)
      << "those of earlier rooms do not stand in this plan";
  EXPECT_EQ(areasOf(first), (std::multiset<double>{71.25}));
  EXPECT_EQ(document->GetRoomAtPoint({5, 4, 1}, before)->get_Id(), (*first->begin())->get_Id());
  // Now the dividing wall stands in the earlier phase as well. The first room shrinks to the part
  // that its point lies in, the left one.
  changed([&] { across->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id()); });
  EXPECT_EQ(areasOf(first), (std::multiset<double>{41.25})) << "now it has always been there";
}

TEST_F(SpatialElements, GetNumbersOfTheirOwnWhenCopied) {
  // The unplaced rooms take 1 and 2, so the placed one gets 3.
  const auto made = changed([&] { return create->NewRooms(phase, 2); });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 4)); });
  const Ref<Space> space = changed([&] { return create->NewSpace(level, UV(5, 4)); });
  const auto numberOf = [&](ElementId id) {
    return std::string(as<SpatialElement>(document->get_Element(id))->get_Number());
  };
  changed([&] {
    std::set<std::string> numbers{"1", "2", "3"};
    // Each of the three copies must find a free number: insert says false for one that is taken.
    // The space has "1" in a count of its own, so its copy gets "2" although a room has that
    // number too.
    for (int i = 0; i < 3; ++i)
      for (const ElementId id : ElementTransformUtils::CopyElement(document, room->get_Id(), {10, 0, 0}))
        EXPECT_TRUE(numbers.insert(numberOf(id)).second) << numberOf(id);
    EXPECT_EQ(numbers, (std::set<std::string>{"1", "2", "3", "4", "5", "6"}));
    for (const ElementId id : ElementTransformUtils::CopyElement(document, space->get_Id(), {10, 0, 0}))
      EXPECT_EQ(numberOf(id), "2") << "spaces are counted apart";
  });
  EXPECT_EQ(room->get_Number(), String("3"));
  // Undoing the copies frees their numbers, so the next room is 4 again and not 7.
  document->native().undo();
  EXPECT_EQ(changed([&] { return create->NewRoom(phase); })->get_Number(), String("4"));

  const auto members = New<ElementSet>();
  members->Insert(room);
  const Ref<Group> group = changed([&] { return create->NewGroup(members); });
  const Ref<Group> twin = changed([&] { return create->PlaceGroup({20, 0, 0}, group->get_GroupType()); });
  // The twin has to have all in common with its model except the number, which must stay its own.
  // 4 was given out just above, hence 5.
  const Ref<Room> other = as<Room>(twin->get_Members()->get_Item(0));
  changed([&] { room->set_LimitOffset(7); });
  EXPECT_EQ(other->get_LimitOffset(), 7) << "what its twin is, it is too";
  EXPECT_EQ(other->get_Number(), String("5")) << "but for the number";
}

// A column that ends at half its height, and a curtain wall: each covers what it covers, and has faces of its own. The
// same when they stand in a linked model.
TEST_F(SpatialElements, TellOfColumnsAndCurtainWalls) {
  Ref<WallType> glass;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (!glass && type->get_Kind() == WallKind::Curtain) glass = type;  // the first has no lines of its own
  // The type is looked up by its id in the document that gets the wall. The id found in the first
  // document is later used for the second too, so it has to name a curtain type in both.
  // Regenerating at once gives the wall its grid and panels before anybody asks for them.
  const auto addCurtain = [&](const Ref<Document>& to, const XYZ& from, const XYZ& end, ElementId type) {
    const auto on = wrap<Level>(to->native().only<eng::Level>());
    const auto wall = to->get_Create()->NewWall(Line::get_Bound(from, end), as<WallType>(to->get_Element(type)), on, 10,
                                                0, false, false);
    to->Regenerate();
    return wall;
  };
  const auto addColumn = [](const Ref<Document>& to, const XYZ& at) {  // 1 by 2, and 5 high
    eng::ADocument& model = to->native();
    const auto family = model.add<eng::Family>();
    family->category = BuiltInCategory::OST_Columns;
    const auto type = model.add<eng::FamilySymbol>();
    type->familyId = family->id();
    type->width = 1, type->thickness = 2, type->height = 5;
    return to->get_Create()->NewFamilyInstance(at, wrap<FamilySymbol>(&*type), wrap<Level>(model.only<eng::Level>()),
                                               Structure::StructuralType::Column);
  };
  // The curtain wall takes the place of the right side, at x = 20, and the column stands free in
  // the room.
  const auto [room, column, curtain] = changed([&] {
    document->Delete(newBox(20, 8)[1]);
    const auto made = addCurtain(document, {20, 0, 0}, {20, 8, 0}, glass->get_Id());
    return std::tuple(create->NewRoom(level, UV(8, 4)), addColumn(document, {3, 3, 0}), made);
  });
  // A line at y = 4 divides the glass into two panels, so that what lies behind the face is more
  // than one element's face.
  changed([&, curtain = curtain] { curtain->get_CurtainGrid()->AddGridLine(false, {20, 4, 0}, false); });
  std::map<int, double> areas;
  std::set<std::string> behind;
  for (const auto location : {SpatialElementBoundaryLocation::Finish, SpatialElementBoundaryLocation::Center}) {
    areas.clear();
    const auto results =
        New<SpatialElementGeometryCalculator>(document, optionsOf(location))->CalculateSpatialElementGeometry(room);
    for (const Ref<Face>& face : results->GetGeometry()->get_Faces())
      for (const auto& part : results->GetBoundaryFaceInfo(face)) {
        const Ref<Face> own = part->GetBoundingElementFace();
        ASSERT_TRUE(own && part->get_SubfaceArisesFromElementFace());
        ASSERT_TRUE(own->get_Reference());
        // The stable form of a reference names one face of one element, so the set counts
        // different faces and not parts. At least the four sides of the column and one for each
        // panel are expected.
        behind.insert(own->get_Reference()->ConvertToStableRepresentation(document));
        areas[part->get_SpatialBoundaryElement().get_HostElementId().get_IntegerValue()] +=
            part->GetSubface()->get_Area();
      }
    // Four sides, 1 + 2 + 1 + 2 around and 5 high, make 30, whichever location is asked for: a
    // column has no middle line for the room to reach to.
    EXPECT_NEAR(areas[column->get_Id().get_IntegerValue()], 2 * (1 + 2) * 5, 1e-6) << "as high as it is";
    // The glass is seen between the front and back walls, so its width is 7.5 from face to face or
    // 8 from middle to middle.
    const double depth = location == SpatialElementBoundaryLocation::Finish ? 7.5 : 8;
    EXPECT_NEAR(areas[curtain->get_Id().get_IntegerValue()], depth * 10, 0.2) << "two panels";
  }
  EXPECT_GE(behind.size(), 4u + 2u);

  const std::string path = testing::TempDir() + "glass" + std::to_string(getpid()) + ".txl";
  const Ref<Document> other = newProject();
  ElementId linkedColumn;
  const ElementId linked = [&] {
    // The same pair again, made in a second document: the glass at x = 0 and the column 5 ft to
    // its left. The link moves them by 20, to x = 20 and x = 15.
    Transaction t(other, "Glass");
    t.Start();
    const auto wall = addCurtain(other, {0, 0, 0}, {0, 8, 0}, glass->get_Id());
    linkedColumn = addColumn(other, {-5, 4, 0})->get_Id();
    t.Commit();
    other->SaveAs(path);
    return wall->get_Id();
  }();
  const ElementId link = changed([&, curtain = curtain] {
    // The glass must go first, or the room would be closed without the link and would not show
    // whether the link bounds it.
    document->Delete(curtain);
    eng::ADocument& model = document->native();
    const ElementId type = eng::TxlLinkSymbol::create(model, path);
    model.edit(model.at<eng::TxlLinkSymbol>(type))->boundsRooms = true;
    return eng::TxlLinkInstance::create(model, type, eng::geo::Trf::move({20, 0, 0}));
  });
  double glazed = 0, around = 0;
  const auto results = New<SpatialElementGeometryCalculator>(document)->CalculateSpatialElementGeometry(room);
  ASSERT_TRUE(results);
  for (const Ref<Face>& face : results->GetGeometry()->get_Faces())
    for (const auto& part : results->GetBoundaryFaceInfo(face)) {
      // An element in a link is known by two ids, that of the link and its own in the linked
      // document. Its own alone could be that of some other element here.
      const bool isGlass = part->get_SpatialBoundaryElement() == LinkElementId(link, linked);
      if (!isGlass && !(part->get_SpatialBoundaryElement() == LinkElementId(link, linkedColumn))) continue;
      (isGlass ? glazed : around) += part->GetSubface()->get_Area();
      // The faces have to come in the coordinates of this document. Left in those of the linked
      // one, they would lie near x = 0 and x = -5.
      EXPECT_NEAR(part->GetBoundingElementFace()->Evaluate(UV(0, 0)).get_X(), isGlass ? 20 : 15, 1) << "where it is";
    }
  EXPECT_NEAR(glazed, 7.5 * 10, 0.2);
  EXPECT_NEAR(around, 2 * (1 + 2) * 5, 1e-6);
  std::filesystem::remove(path);
}

// One end of the room is half a circle, with a door in it; nothing hangs above.
TEST_F(SpatialElements, TellWhatLiesBehindRoundFaces) {
  Ref<Wall> round;
  const Ref<Room> room = changed([&] {
    newWall({0, 0, 0}, {10, 0, 0});
    newWall({10, 0, 0}, {10, 8, 0});
    // From (10, 8) over (5, 13) to (0, 8): half a circle around (5, 8) with a radius of 5, along
    // the middle of the wall.
    round = create->NewWall(Creation::Application().NewArc(XYZ(10, 8, 0), XYZ(0, 8, 0), XYZ(5, 13, 0)), level, false);
    newWall({0, 8, 0}, {0, 0, 0});
    return create->NewRoom(level, UV(5, 4));
  });
  changed([&] { newDoor(round, {5, 13, 0}); });
  for (const auto location : {SpatialElementBoundaryLocation::Finish, SpatialElementBoundaryLocation::Center}) {
    const auto options = optionsOf(location);
    options->set_StoreFreeBoundaryFaces(true);
    const auto results =
        New<SpatialElementGeometryCalculator>(document, options)->CalculateSpatialElementGeometry(room);
    ASSERT_TRUE(results);
    // Three sums for the upright faces: the straight walls, the round one, and what has nothing
    // behind it. Top and bottom are left out of these but count in the sum for their own face.
    double walls = 0, bounded = 0, free = 0;
    for (const Ref<Face>& face : results->GetGeometry()->get_Faces()) {
      double sum = 0;
      for (const auto& part : results->GetBoundaryFaceInfo(face)) {
        const double area = part->GetSubface()->get_Area();
        const ElementId id = part->get_SpatialBoundaryElement().get_HostElementId();
        sum += area;
        if (part->get_SubfaceType() != SubfaceType::Side) continue;
        (id == round->get_Id() ? bounded : id == ElementId() ? free : walls) += area;
        // A part without an element has no element's face to show either; the two always go
        // together.
        EXPECT_EQ(bool(part->GetBoundingElementFace()), !(id == ElementId()));
        EXPECT_EQ(part->get_SubfaceArisesFromElementFace(), !(id == ElementId()));
      }
      // With free parts stored, the parts must cover the face completely: neither gaps nor areas
      // counted twice.
      EXPECT_NEAR(sum, face->get_Area(), 0.05) << "all of it is told";
    }
    // Within the wall, both its faces count: the outer one has the narrower angle for the door.
    const auto [radius, seen] = location == SpatialElementBoundaryLocation::Center ? std::pair(5.0, 5.25)
                                                                                   : std::pair(4.75, 4.75);
    // The opening is 2.5 wide, so half of it, 1.25, is seen from the centre under asin(1.25 /
    // seen). Twice that angle times the radius is the length of arc, and 7 is the height. From the
    // faces this gives about 17.7, along the middle about 16.8.
    const double door = 2 * radius * std::asin(1.25 / seen) * 7;
    // Half the circumference times the height of 10, less the door: about 131.5 from the faces and
    // 140.3 along the middle. The wide tolerance leaves room for curved faces that are measured in
    // small flat pieces.
    EXPECT_NEAR(bounded, eng::geo::kPi * radius * 10 - door, 0.1);
    EXPECT_NEAR(free, door, 0.1);
    // A rough check that the straight walls are there at all: along the middle they come to (10 +
    // 8 + 8) * 10 = 260, and a little less between the faces.
    EXPECT_GT(walls, 200);
  }
}
