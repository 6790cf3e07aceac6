// What comes of changing one's mind: levels that rise or go, rooms that change places, families that come again.
#include "engine/rooms/RoomTag.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/rooms/PlanTopology.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/concreteModel.h"
#include "interface/testing/framingModel.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room;

namespace {

struct SecondThoughts : FramingModel {
  // The last wall goes back to the first corner, so the four close a loop that a room can fill.
  std::vector<Ref<Wall>> newBox(double from, double to) {  // 8 deep
    const XYZ corners[]{{from, 0, 0}, {to, 0, 0}, {to, 8, 0}, {from, 8, 0}};
    std::vector<Ref<Wall>> walls;
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    return walls;
  }
  static double lowest(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Min().get_Z(); }
  static double highest(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Max().get_Z(); }
  // A multiset, since two tags can read alike and the second must still be counted.
  std::multiset<std::string> tags() {
    std::multiset<std::string> all;
    document->native().each<eng::RoomTag>([&](const eng::RoomTag& tag) { all.insert(tag.getText()); });
    return all;
  }
};

// Purlins, rafters and braces lie above or below their level, on no plane of it.
TEST_F(SecondThoughts, BeamsGoUpWithTheirLevel) {
  std::vector<Ref<FamilyInstance>> all;
  changed([&] {
    const auto add = [&](const XYZ& from, const XYZ& to, StructuralType kind) {
      all.push_back(create->NewFamilyInstance(Line::get_Bound(from, to), beam, upper, kind));
    };
    add({0, 0, 10}, {9, 0, 10}, StructuralType::Beam);
    add({0, 4, 9.25}, {9, 4, 9.25}, StructuralType::Beam);
    add({0, 8, 12}, {9, 8, 15}, StructuralType::Beam);
    add({20, 0, 11}, {20, 8, 14}, StructuralType::Brace);
  });
  std::vector<double> before;
  for (const auto& e : all) before.push_back(lowest(e));
  changed([&] { upper->set_Elevation(13); });
  // The level was at 10, so at 13 it has taken the beams and the brace up by 3, the sloping ones
  // included.
  for (std::size_t i = 0; i < all.size(); ++i) EXPECT_NEAR(lowest(all[i]), before[i] + 3, 1e-9) << i;
  changed([&] {  // and not twice when all goes up together
    std::vector<ElementId> ids{upper->get_Id()};
    for (const auto& e : all) ids.push_back(e->get_Id());
    ElementTransformUtils::MoveElements(document, ids, XYZ(0, 0, 2));
  });
  // Level and beams were moved by 2 together, which makes 3 + 2. If the beams also followed their
  // level on top of their own move, it would be 7.
  for (std::size_t i = 0; i < all.size(); ++i) EXPECT_NEAR(lowest(all[i]), before[i] + 5, 1e-9) << i;
}

TEST_F(SecondThoughts, WhatReachesUpToALevelStaysAsHighWhenThatGoes) {
  const auto [column, room] = changed([&] {
    upper->set_Elevation(13);
    newBox(0, 10);
    const auto made = create->NewRoom(level, UV(5, 4));
    made->set_UpperLimit(upper);
    // The top of the room is 1 below its limit, so it is 12 high under a level at 13.
    made->set_LimitOffset(-1);
    return std::pair(newColumn({20, 0, 0}), made);
  });
  const auto height = [&, room = room] { return static_cast<const eng::RoomElem&>(room->native()).getHeight(); };
  EXPECT_NEAR(highest(column), 13, 1e-9);
  EXPECT_NEAR(height(), 12, 1e-9);
  // With the level gone there is nothing left to follow, so column and room have to keep the
  // heights they had. The length is checked besides the top, as the foot must not move either.
  changed([&] { document->Delete(upper); });
  EXPECT_NEAR(highest(column), 13, 1e-9);
  EXPECT_NEAR(lengthOf(column), 13, 1e-9);
  EXPECT_NEAR(height(), 12, 1e-9);
  // Brings the level back, and with it the ties to it: at 11 the column ends at 11 and the room at
  // 10.
  document->native().undo();
  changed([&] { upper->set_Elevation(11); });
  EXPECT_NEAR(highest(column), 11, 1e-9) << "it is there again, and they follow it";
  EXPECT_NEAR(height(), 10, 1e-9);
}

// Eaves at 10 and a ridge at 14, over a length of 20.
TEST_F(SecondThoughts, AGableRisesWithTheHeightOfItsWall) {
  const auto gable = changed([&] {
    return create->NewWall(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 0, 10}, {10, 0, 14}, {0, 0, 10}}), false);
  });
  const auto side = [&] { return gable->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(); };
  // The area is 20 x 10 below the eaves and 20 x 4 / 2 above them.
  EXPECT_NEAR(side(), 240, 1e-6);
  // The height counts to the ridge. The eaves go up with it from 10 to 12 and the triangle keeps
  // its 4: 20 x 12 + 40 = 280.
  changed([&] { gable->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(16.0); });
  EXPECT_NEAR(highest(gable), 16, 1e-6);
  EXPECT_NEAR(side(), 280, 1e-6);
  // Tied to a level, the wall no longer goes by the 16 but ends where the level is, first at 10
  // and then at 15. There the eaves are at 11, and 20 x 11 + 40 = 260.
  changed([&] { gable->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(upper->get_Id()); });
  EXPECT_NEAR(highest(gable), 10, 1e-6);
  changed([&] { upper->set_Elevation(15); });
  EXPECT_NEAR(highest(gable), 15, 1e-6);
  EXPECT_NEAR(side(), 260, 1e-6);
}

TEST_F(SecondThoughts, RoomsTakeTheirNamesAlong) {
  const auto phase = document->get_Phases()->get_Item(1);
  const auto [left, right] = changed([&] {
    newBox(0, 10), newBox(20, 30);
    const auto make = [&](double x, const char* name) {
      const auto room = create->NewRoom(level, UV(x, 4));
      room->set_Name(name);
      return room;
    };
    return std::pair(make(5, "Kitchen"), make(25, "Bath"));
  });
  changed([&] {
    // Each tag goes where its room is: the left one was placed at x 5 and the right one at 25.
    for (const auto& room : {left, right})
      create->NewRoomTag(room, as<LocationPoint>(room->get_Location())->get_Point().get_X() < 9 ? UV(5, 4) : UV(25, 4),
                         first<ViewPlan>());
  });
  const std::multiset<std::string> before = tags();
  ASSERT_EQ(before.size(), 2u);
  changed([&] {  // they change places
    // Both have to leave before either is placed again, so that both circuits are free.
    left->Unplace(), right->Unplace();
    const auto circuits = document->get_PlanTopology(level, phase)->get_Circuits();
    std::vector<Ref<PlanCircuit>> free(circuits->begin(), circuits->end());
    create->NewRoom(left, free[0]);
    create->NewRoom(right, free[1]);
  });
  EXPECT_LE(tags().size(), 2u) << "no name is left where the room was";

  const auto tag = changed([&] { return create->NewRoomTag(left, UV(5, 4), first<ViewPlan>()); });
  // The tag is not in the list: it has to follow its room from 4 to 104. The walls go along so
  // that the room stays closed.
  std::vector<ElementId> flat{left->get_Id()};
  for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Wall>()) flat.push_back(e->get_Id());
  changed([&] { ElementTransformUtils::MoveElements(document, flat, XYZ(0, 100, 0)); });
  EXPECT_NEAR(static_cast<const eng::RoomTag&>(tag->native()).point.get_Y(), 104, 1e-9);
  const auto copy = changed(
      [&] { return ElementTransformUtils::CopyElement(document, tag->get_Id(), XYZ(0, 3, 0))[0]; });
  EXPECT_EQ(document->native().at<eng::RoomTag>(copy).roomId, left->get_Id()) << "alone, it speaks of the same room";
}

TEST_F(SecondThoughts, WhatIsPastedTwiceIsTold) {
  const auto girder = changed([&] { return newBeam({0, 0, 9}, {10, 0, 9}); });
  // Gives the warnings that come of a copy. An empty vector puts it right on the girder, where one
  // warning is due.
  const auto told = [&](const XYZ& to) {
    return warningsAfter(document, [&] { ElementTransformUtils::CopyElement(document, girder->get_Id(), to); });
  };
  EXPECT_TRUE(told({0, 5, 0}).empty());
  const auto found = told({});
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].first, BuiltInFailures::OverlapFailures::DuplicateInstances);
  changed([&] { newBeam({0, 20, 9}, {10, 20, 9}); });
  EXPECT_EQ(warningsAfter(document, [&] { newBeam({10, 20, 9}, {0, 20, 9}); }).size(), 1u) << "drawn the other way";
  EXPECT_TRUE(warningsAfter(document, [&] { newBeam({0, 20, 9}, {0, 30, 9}); }).empty()) << "two begin at one point";
}

// The office's parameter takes the place of the family's own one, and what people have entered stays.
TEST_F(SecondThoughts, AFamilyThatComesAgainKeepsWhatIsEntered) {
  const Ref<Document> family = newTable();
  const auto manager = family->get_FamilyManager();
  // The last argument tells whether each placed piece has a value of its own. So Fabric is entered
  // at the type below and Price at the table.
  in(family, [&] {
    manager->AddParameter("Fabric", PG_DATA, ParameterType::Text, false);
    manager->AddParameter("Price", PG_DATA, ParameterType::Number, true);
  });
  const auto symbol = type(changed([&] { return family->LoadFamily(document); }), "A");
  const auto table = changed([&] {
    symbol->get_Parameter("Fabric")->Set("Linen");
    const auto made = place(symbol);
    made->get_Parameter("Price")->Set(420.0);
    return made;
  });
  const auto shared = as<ExternalDefinition>(newSharedParameter("Fabric"));
  in(family, [&] {
    // The own parameter is first called Old, which frees the name for the shared one that replaces
    // it.
    const auto own = manager->get_Parameter("Fabric");
    manager->RenameParameter(own, "Old");
    manager->ReplaceParameter(own, shared, PG_DATA, false);
  });
  const auto again = New<Answers>();
  changed([&] { family->LoadFamily(document, again); });
  EXPECT_TRUE(symbol->get_Parameter("Fabric")->get_IsShared());
  // The parameter behind the name is another one now, yet the value entered in the project must be
  // found under it.
  EXPECT_EQ(symbol->get_Parameter("Fabric")->AsString(), String("Linen"));
  EXPECT_EQ(table->get_Parameter("Price")->AsDouble(), 420);
}

struct SameBars : Structure::ConcreteModel {};
TEST_F(SameBars, AreTold) {
  const auto bars = changed([&] { return newUs(newConcreteWall({}, {20, 0, 0})); });
  // The copy is not moved at all, so it lies in the bars themselves. Bars have a failure of their
  // own, other than that of the beams above.
  const auto found = warningsAfter(document, [&] { ElementTransformUtils::CopyElement(document, bars->get_Id(), {}); });
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].first, BuiltInFailures::OverlapFailures::DuplicateRebar);
}

}  // namespace
