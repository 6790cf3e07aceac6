// Rooms in houses whose storeys are lower than rooms are at first, with a cellar and walls that stand on each other.
#include "engine/walls/VWall.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/rooms/SpatialElementGeometry.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room;

struct LowStoreys : TestModel {
  const Ref<Creation::Document> create = document->get_Create();
  // Closes a square of 20 by 20 with four walls; the remainder in the index leads the fourth one
  // back to the first corner. The lines lie at z 0 for every storey, so only the level passed
  // tells on which one the walls stand.
  void newBox(const Ref<Level>& on, const Ref<WallType>& type, double height) {
    const XYZ corners[]{{0, 0, 0}, {0, 20, 0}, {20, 20, 0}, {20, 0, 0}};  // the outer sides look out
    for (int i = 0; i < 4; ++i)
      create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), type, on, height, 0, false, false);
  }
};

TEST_F(LowStoreys, DoorsAndPointsLeadToTheRoomsOfTheirOwnStorey) {
  struct Storey {
    Ref<Room> west, east;
    Ref<FamilyInstance> door;
  };
  std::vector<Storey> storeys;
  // With walls 7 high, the cellar from -7 reaches just to 0, where the ground floor begins, while
  // between 0, 8 and 16 a gap of 1 is left above each wall. Both cases must keep the storeys
  // apart.
  for (const double height : {0.0, 8.0, 16.0, -7.0}) {  // the cellar comes last: no order of making may matter
    const Ref<Level> on = height == 0 ? level : changed([&] { return create->NewLevel(height); });
    // The walls come in a change of their own, since the door needs its host and the rooms need
    // their bounds. The wall at x 10 parts the box into a west and an east room.
    const Ref<Wall> between = changed([&] {
      newBox(on, wallType, 7);
      return create->NewWall(Line::get_Bound({10, 0, 0}, {10, 20, 0}), wallType, on, 7, 0, false, false);
    });
    storeys.push_back(changed([&] {
      return Storey{create->NewRoom(on, UV(5, 10)), create->NewRoom(on, UV(15, 10)),
                    create->NewFamilyInstance(XYZ(10, 10, height), doorType, between, on,
                                              Structure::StructuralType::NonStructural)};
    }));
  }
  for (const Storey& s : storeys) {
    const double foot = s.west->get_Level()->get_Elevation();
    // Just above the floor, in the middle, and just below the top of the walls. In the cellar 6.9
    // comes to -0.1, a tenth under the ground floor, and must still lead to the cellar's room.
    for (const double above : {0.1, 3.0, 6.9}) {
      EXPECT_TRUE(document->GetRoomAtPoint({5, 10, foot + above}) == s.west) << foot << " + " << above;
      EXPECT_TRUE(document->GetRoomAtPoint({15, 10, foot + above}) == s.east) << foot << " + " << above;
    }
    const Ref<Room> from = s.door->get_FromRoom(), to = s.door->get_ToRoom();
    // Which side is the from side doesn't matter here, so both orders pass. What counts is that
    // both rooms are of the door's own storey.
    EXPECT_TRUE((from == s.west && to == s.east) || (from == s.east && to == s.west)) << foot;
  }
}

TEST_F(LowStoreys, TagsLieOnTheirOwnStorey) {
  std::vector<ElementId> tags;
  std::vector<Ref<Level>> levels;
  for (const double height : {0.0, 8.0, 16.0}) {
    levels.push_back(height == 0 ? level : changed([&] { return create->NewLevel(height); }));
    changed([&] { newBox(levels.back(), wallType, 7); });
    // The tag is made in a plan of its own level, at the same point of the plane on every storey,
    // so that height is all that tells the tags apart.
    tags.push_back(changed([&] {
      const auto view = create->NewViewPlan("Plan at " + std::to_string(int(height)), levels.back(),
                                            ViewPlanType::FloorPlan);
      return create->NewRoomTag(create->NewRoom(levels.back(), UV(5, 10)), UV(5, 10), view)->get_Id();
    }));
  }
  // The box goes around the tags' point (5, 10) and takes in what lies between the two heights.
  // Only the class and the box choose, not the view or the level.
  const auto tagsBetween = [&](double low, double high) {
    const auto box = New<BoundingBoxIntersectsFilter>(New<Outline>(XYZ(0, 5, low), XYZ(10, 15, high)));
    return New<FilteredElementCollector>(document)->OfClass<SpatialElementTag>()->WherePasses(box)->ToElementIds();
  };
  for (std::size_t i = 0; i < tags.size(); ++i) {
    const double height = levels[i]->get_Elevation();
    // The levels lie 8 apart and the box reaches 1 up and down, so a neighbour's tag can't come
    // in. Comparing whole lists also finds a tag that is missing or one too many.
    EXPECT_EQ(tagsBetween(height - 1, height + 1), std::vector{tags[i]});
  }
  // The tag must follow its level from 16 to 30 and leave nothing behind at the old height.
  changed([&] { levels[2]->set_Elevation(30); });
  EXPECT_EQ(tagsBetween(29, 31), std::vector{tags[2]});
  EXPECT_EQ(tagsBetween(15, 17), std::vector<ElementId>());
}

// Drawn once, it is copied to the next level, and then moved on to the one above.
TEST_F(LowStoreys, GoUpWithTheirRooms) {
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<ViewPlan>> plans;
  changed([&] {
    // With the first level at 0 this makes four. The last one is needed though no room stands on
    // it: a room on levels[2] has levels[3] as its upper limit.
    for (const double height : {8, 16, 24}) levels.push_back(create->NewLevel(height));
    for (const Ref<Level>& l : levels)
      plans.push_back(create->NewViewPlan("Plan " + l->get_Name(), l, ViewPlanType::FloorPlan));
    newBox(level, wallType, 7);
  });
  const Ref<Room> room = changed([&] { return create->NewRoom(level, UV(5, 10)); });
  const auto tag = changed([&] { return create->NewRoomTag(room, UV(5, 10), plans[0]); });
  // One below the level at 8 gives a height of 7, the same as the walls. After copying, this holds
  // only if the upper limit goes up together with the room's own level.
  changed([&] { room->set_UpperLimit(levels[1]), room->set_LimitOffset(-1); });
  const double area = room->get_Area();
  // The box holds 400 less what the walls take. Without this check, later comparisons could pass
  // with a room that has no area at all.
  ASSERT_GT(area, 300);
  std::vector<ElementId> storey{room->get_Id(), tag->get_Id()};
  // The walls go along, or the copied room would have nothing to bound it on the next level.
  document->native().each<eng::VWall>([&](const eng::VWall& wall) { storey.push_back(wall.id()); });
  const std::vector<ElementId> copies = changed([&] {
    return ElementTransformUtils::CopyElements(document, storey, {0, 0, 8});
  });
  Ref<Room> there;
  Ref<SpatialElementTag> name;
  // The copies are told apart by class, so nothing rests on the order in which they are returned.
  for (const ElementId id : copies) {
    if (const auto copy = as<Room>(document->get_Element(id))) there = copy;
    if (const auto copy = as<SpatialElementTag>(document->get_Element(id))) name = copy;
  }
  ASSERT_TRUE(there && name);
  // Asks for the level, its upper neighbour and the plan of the same number, so number + 1 must
  // still be a level.
  const auto expectOn = [&](std::size_t number) {
    EXPECT_EQ(there->get_Level()->get_Id(), levels[number]->get_Id());
    EXPECT_EQ(there->get_UpperLimit()->get_Id(), levels[number + 1]->get_Id());
    EXPECT_NEAR(there->get_UnboundedHeight(), 7, 1e-9);
    EXPECT_NEAR(there->get_Area(), area, 1e-6);
    EXPECT_EQ(name->get_OwnerViewId(), plans[number]->get_Id());
  };
  expectOn(1);
  // The copied walls stand above the first storey and must not change the room that was drawn
  // there.
  EXPECT_NEAR(room->get_Area(), area, 1e-6);
  changed([&] { ElementTransformUtils::MoveElements(document, copies, {0, 0, 8}); });
  expectOn(2);
  // This brings the room from 16 to 18, where there is no level, so it stays with the one at 16.
  changed([&] { ElementTransformUtils::MoveElements(document, copies, {0, 0, 2}); });
  EXPECT_EQ(there->get_Level()->get_Id(), levels[2]->get_Id()) << "no level lies there";
}

// In a section each name stands in its room.
TEST_F(LowStoreys, SectionsNameTheRoomsOfAllStoreys) {
  const auto section = changed([&] {
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // The section's right is the model's north, its up is the model's up, and it is seen along the
    // x axis. The plane stands at x 10, through the middle of the box.
    upright->set_BasisX({0, 1, 0});
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({1, 0, 0});
    upright->set_Origin({10, 0, 0});
    box->set_Transform(upright);
    // Along the walls this leaves 5 on both sides of the 20, and in height it goes up to 40, above
    // the third storey's top at 23. The depth from -20 to 0 means x from -10 to 10, where the
    // rooms' point at x 5 lies.
    box->set_Min({-5, -5, -20});
    box->set_Max({25, 40, 0});
    return create->NewViewSection(box);
  });
  for (const double height : {0.0, 8.0, 16.0}) {
    const Ref<Level> on = height == 0 ? level : changed([&] { return create->NewLevel(height); });
    changed([&] { newBox(on, wallType, 7); });
    const auto [room, tag] = changed([&] {
      const auto made = create->NewRoom(on, UV(5, 10));
      return std::pair(made, create->NewRoomTag(made, UV(5, 8), section));
    });
    const auto expectInMiddle = [&, room = room, tag = tag](double y) {
      const auto box = tag->get_BoundingBox(nullptr);
      const XYZ middle = (box->get_Min() + box->get_Max()) / 2;
      // The name belongs halfway up the room, on the section's plane at x 10, though the tag was
      // made with x 5.
      const double top = room->get_UnboundedHeight();
      EXPECT_TRUE(middle.IsAlmostEqualTo({10, y, height + top / 2}, 0.1)) << middle.get_Y() << ", " << middle.get_Z();
    };
    expectInMiddle(8);
    // The 3 along the section are followed, from 8 to 11, but the 5 upwards are not: the name
    // stays at half the height.
    changed([&] { tag->get_Location()->Move({0, 3, 5}); });
    expectInMiddle(11);
  }
}

TEST_F(LowStoreys, WarnOnceOfRoomsInOneCircuit) {
  changed([&] { newBox(level, wallType, 8); });
  Transaction t(document, "three in one");
  t.Start();
  // All three points lie in the one box, so three rooms share a circuit.
  for (const double x : {5, 10, 15}) create->NewRoom(level, UV(x, 10));
  t.Commit();
  int warnings = 0;
  // Were there a line for each pair of rooms, Room 3 would stand in two of them.
  for (const std::string& line : host.journal)
    if (line.find("same") != line.npos && line.find("Room 3 (") != line.npos) ++warnings;
  EXPECT_EQ(warnings, 1) << "and it names them as people do";
}

TEST_F(LowStoreys, AllPartsOfStackedWallsBoundTheRoom) {
  Ref<WallType> stacked;
  for (const Ref<WallType>& type : document->get_WallTypes())
    if (type->get_Kind() == WallKind::Stacked) stacked = type;
  const Ref<Room> room = changed([&] {
    newBox(level, stacked, 10);
    return create->NewRoom(level, UV(10, 10));
  });
  const auto results = New<SpatialElementGeometryCalculator>(document)->CalculateSpatialElementGeometry(room);
  double bounded = 0;
  std::map<int, double> byWall;
  for (const Ref<Face>& face : results->GetGeometry()->get_Faces())
    for (const auto& part : results->GetBoundaryFaceInfo(face)) {
      // Floor and ceiling are left out, so that the sum can be compared with perimeter times
      // height.
      if (part->get_SubfaceType() != SubfaceType::Side) continue;
      bounded += part->GetSubface()->get_Area();
      byWall[part->get_SpatialBoundaryElement().get_HostElementId().get_IntegerValue()] +=
          part->GetSubface()->get_Area();
    }
  // The sides must be covered over the full height of 10. If only one wall of each stack counted,
  // the sum would fall short.
  EXPECT_NEAR(bounded, room->get_Perimeter() * 10, 1e-6);
  EXPECT_EQ(byWall.size(), 8u) << "a base and what stands on it, on each side";
}
