// To which storey and to which wall something belongs, when it is copied, or when levels, walls and their types change.
#include "engine/openings/openings.h"
#include "engine/rooms/RoomElem.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/networkModel.h"
#include "interface/testing/toldHouse.h"
#include "interface/testing/warnings.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralType;

namespace {

// Shared helpers for the storey tests on a drawn house. Its levels start at 0, 10, 20 and 30 ft,
// and most tests change one elevation and then ask where things have gone.
struct Upstairs : TestModel {
  static HouseNumbers bare(bool isHigh) {  // walls and floors alone
    HouseNumbers numbers;
    numbers.set("high facades", 0, isHigh);
    return numbers;
  }
  // Read from the box of the built geometry, not from a parameter, so it shows where the element
  // really ends up. No view is passed.
  static double footOf(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Min().get_Z(); }
  static double topOf(const Ref<Element>& e) { return e->get_BoundingBox(nullptr)->get_Max().get_Z(); }
  static double sillOf(const Ref<Element>& e) {
    return e->get_Parameter(BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM)->AsDouble();
  }
  // Goes past the interface to the engine's own wall, so the volume is net of what is cut out of
  // it.
  static double volumeOf(const Ref<Wall>& wall) { return static_cast<const eng::VWall&>(wall->native()).getVolume(); }
};

// A window copied one storey up must take the level there and the wall there as its host. That is
// tried with one facade through all storeys, where both windows share a wall, and with a wall for
// each storey.
TEST_F(Upstairs, WindowsAreCopiedIntoTheWallThatIsThere) {
  for (const bool isHigh : {true, false}) {
    SCOPED_TRACE(isHigh ? "through all storeys" : "by storeys");
    DrawnHouse house(application, bare(isHigh));
    Ref<Element> copy;
    // Taken before any window is put in, so that the difference below counts each opening cut into
    // this wall.
    const double whole = volumeOf(house.wallAt(20, 0, 2));
    // The copy has to find its new host without a warning, so placing and copying both happen
    // inside the watched change.
    EXPECT_TRUE(warningsAfter(house.document, [&] {
                  const auto window = house.put("Fixed window: 60 x 48 in", {9, 0, 3}, 1, house.wallAt(20, 0, 1));
                  const auto copies = ElementTransformUtils::CopyElement(house.document, window->get_Id(), {0, 0, 10});
                  copy = house.document->get_Element(copies[0]);
                }).empty());
    EXPECT_EQ(copy->get_Level()->get_Id(), house.levelOf(2)->get_Id());
    EXPECT_EQ(as<FamilyInstance>(copy)->get_Host()->get_Id(), house.wallAt(20, 0, 2)->get_Id());
    // The window is 5 x 4 ft, so 20 sq ft, in a wall of 14 in: 23.33 cu ft for each hole. A facade
    // through all storeys has lost both the window and its copy, 46.67, while a wall of the second
    // storey alone has lost one.
    EXPECT_NEAR(whole - volumeOf(house.wallAt(20, 0, 2)), (isHigh ? 2 : 1) * 20 * 14 / 12.0, 1e-6);
    // The copy now counts from level 2: with that at 11 and an unchanged sill of 3, its foot comes
    // to 14. Had it stayed tied to level 1, it would still be at 13.
    house.changed([&] { house.levelOf(2)->set_Elevation(11); });
    EXPECT_NEAR(footOf(copy), 14, 1e-9);
    EXPECT_NEAR(sillOf(copy), 3, 1e-9);
  }
}

// The facade is taken down to a new cellar; its head stays.
TEST_F(Upstairs, WhatIsInAFacadeStaysWhenThatGetsAnotherFoot) {
  DrawnHouse house(application, bare(true));
  const auto facade = house.wallAt(20, 0, 1);
  Ref<FamilyInstance> door;
  Ref<Opening> low, high;
  house.changed([&] {
    door = house.put("Single door", {9, 0, 0}, 1, facade);
    // Both openings are in the same wall, but this one lies in the first storey, from 2 to 6 ft,
    // and the next in the second, from 12 to 16. Each is expected to follow the level below it,
    // not the foot of the wall.
    low = house.make->NewOpening(facade, {20, 0, 2}, {24, 0, 6});
    high = house.make->NewOpening(facade, {20, 0, 12}, {24, 0, 16});
  });
  const double before = volumeOf(facade);
  house.changed([&] {
    const auto cellar = house.make->NewLevel(-9);
    // The base goes from 0 to -9 ft. Whatever is measured from the wall's foot has to be counted
    // anew here, or the door and both openings would sink by 9 ft.
    facade->get_Parameter(BuiltInParameter::WALL_BASE_CONSTRAINT)->Set(cellar->get_Id());
  });
  const auto expect = [&](double doorAt, double lowAt, double highAt) {
    EXPECT_NEAR(footOf(door), doorAt, 1e-9);
    // Openings are checked by their first stored corner, which is the lower one they were drawn
    // from, as 2 and 12 ft show.
    for (const auto& [e, at] : {std::pair(low, lowAt), {high, highAt}})
      EXPECT_NEAR(static_cast<const eng::WallRectOpening&>(e->native()).getCorners()[0].z, at, 1e-9);
  };
  expect(0, 2, 12);
  EXPECT_EQ(door->get_Level()->get_Id(), house.levelOf(1)->get_Id());
  // The facade gains a strip 9 ft high, about 41.17 ft long and 1.17 ft thick, some 432 cu ft. The
  // tolerance of 20 leaves room for how the corners are joined, yet would show a missing strip or
  // a lost hole as large as the door's beside it.
  EXPECT_NEAR(volumeOf(facade) - before, 9 * (40 + 14 / 12.0) * 14 / 12, 20);  // but for its corners
  // Level 2 rises by 1 ft, so only the high opening goes along, from 12 to 13. The door and the
  // low one belong to level 1.
  house.changed([&] { house.levelOf(2)->set_Elevation(11); });
  expect(0, 2, 13);
  // Moving the wall itself is another matter than changing its base: all it holds goes up by the
  // same 1 ft, whatever storey it is on.
  house.changed([&] { ElementTransformUtils::MoveElement(house.document, facade->get_Id(), {0, 0, 1}); });
  expect(1, 3, 14);
}

// It ends above a shop, and its lower door has lost its wall: that is told. A wall that goes up takes its only door
// along.
TEST_F(Upstairs, WindowsStayOnTheirStoreysWhenAFacadeGetsAHigherFoot) {
  // The facade has a door on each of two storeys, and a separate wall of one storey has a single
  // door. Raising the foot by a storey must leave the first two where they are but lift the third.
  DrawnHouse house(application, bare(true));
  const auto facade = house.wallAt(20, 0, 1);
  std::vector<Ref<FamilyInstance>> doors;
  Ref<Wall> low;
  house.changed([&] {
    low = house.wall(1, 2, {60, 0, 0}, {80, 0, 0}, "Outer wall 14 in");
    // The height given to put counts from the storey, so 0 means a foot at 0 ft for the first door
    // and at 10 ft for the second.
    for (const int storey : {1, 2}) doors.push_back(house.put("Single door", {9, 0, 0}, storey, facade));
    doors.push_back(house.put("Single door", {70, 0, 0}, 1, low));
  });
  // With its foot at 10 ft the facade no longer reaches the door at 0 ft. The one warning expected
  // is for that door; the door on the second storey still has its wall and gives none.
  const auto found = warningsAfter(house.document, [&] {
    facade->get_Parameter(BuiltInParameter::WALL_BASE_CONSTRAINT)->Set(house.levelOf(2)->get_Id());
  });
  EXPECT_EQ(found.size(), 1u);
  // The top goes up first. With the base set to level 2 while the top was still there, the wall
  // would have had no height in between.
  house.changed([&] {
    low->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(house.levelOf(3)->get_Id());
    low->get_Parameter(BuiltInParameter::WALL_BASE_CONSTRAINT)->Set(house.levelOf(2)->get_Id());
  });
  // Door 0 stays at 0 though its wall has gone, door 1 stays at 10, and door 2 has risen from 0 to
  // 10 with its wall.
  for (const int i : {0, 1, 2}) EXPECT_NEAR(footOf(doors[std::size_t(i)]), i ? 10 : 0, 1e-9) << i;
}

// What reaches up to the next storey does so in its copy, too, where that one is higher.
TEST_F(Upstairs, CopiesReachTheNextStorey) {
  DrawnHouse house(application, bare(false));
  // Makes the third storey 12 ft high where the others have 10, so a copy that merely kept its
  // height would end at 30 instead of 32.
  house.changed([&] { house.levelOf(4)->set_Elevation(32); });
  std::vector<ElementId> storey, copies;
  house.changed([&] {
    // Makes a member from its axis instead of a point. Both uses run from 0 to 10 ft, so their
    // heads meet level 2 without a top level being set.
    const auto member = [&](StructuralType kind, const XYZ& from, const XYZ& to) {
      const char* type = kind == StructuralType::Brace ? "Steel tube: 4 in" : "Rectangular concrete column: 12 x 12 in";
      return house.make->NewFamilyInstance(Line::get_Bound(from, to), house.typeCalled<FamilySymbol>(type),
                                           house.levelOf(1), kind);
    };
    const auto column = house.put("Rectangular concrete column: 12 x 12 in", {60, 20, 0}, 1, nullptr,
                                  StructuralType::Column);
    column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(house.levelOf(2)->get_Id());
    // The offset is cleared, too, so the column ends exactly at level 2, whatever offset it was
    // placed with.
    column->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(0.0);
    const auto wall = house.wall(1, 2, {60, 0, 0}, {80, 0, 0}, "Outer wall 14 in");
    const auto shaft = house.make->NewOpening(house.levelOf(1), house.levelOf(2),
                                              loopOf({{62, 2, 0}, {64, 2, 0}, {64, 4, 0}, {62, 4, 0}}));
    const auto room = house.make->NewRoom(house.levelOf(1), UV(5, 10));
    room->set_UpperLimit(house.levelOf(2)), room->set_LimitOffset(0);
    // The order counts: the copies are read by the same index below, and the group further down
    // takes the first two, the wall and the upright column.
    storey = {wall->get_Id(),
              column->get_Id(),
              shaft->get_Id(),
              room->get_Id(),
              member(StructuralType::Brace, {60, 5, 0}, {70, 5, 10})->get_Id(),
              member(StructuralType::Column, {60, 8, 0}, {62, 8, 10})->get_Id()};
  });
  // Going up 10 leads from level 2 to level 3, and 20 leads from level 3 to level 4 at 32. At 32
  // there is no higher level to reach, so the copies keep their own 10 ft and end at 42.
  for (const auto& [up, top] : {std::pair(10, 20), {20, 32}, {32, 42}}) {
    house.changed([&] { copies = ElementTransformUtils::CopyElements(house.document, storey, {0, 0, double(up)}); });
    for (std::size_t i = 0; i < storey.size(); ++i) {
      const eng::Element& e = house.document->get_Element(copies[i])->native();
      // The axis is asked of family instances alone. Other elements may have a curve as well, and
      // a wall's would tell its course, not its head.
      const eng::CurvePtr line = eng::cast<eng::FamilyInstance>(&e) ? e.getCurve() : eng::CurvePtr();
      const auto* shaft = eng::cast<eng::ShaftOpening>(&e);
      const auto* room = eng::cast<eng::RoomElem>(&e);
      // Each kind tells its head in its own way: a room by foot and height, a slanted member by
      // the higher end of its axis, a shaft by its top level and offset. For the wall and the
      // upright column the extent is enough, but for slanted members it can pass the end of the
      // axis.
      const double head = room    ? room->getFoot() + room->getHeight()
                          : line  ? std::max(line->from().z, line->to().z)
                          : shaft ? shaft->topOffset + e.document().at<eng::Level>(shaft->topLevelId).elevation
                                  : e.getExtent().max.z;
      EXPECT_NEAR(head, top, 1e-6) << e.getRuntimeClass().name << " " << i << " in storey at " << up;
    }
    // Each round starts from the originals alone, so earlier copies can't become hosts or bounds
    // for later ones.
    house.changed([&] { house.document->Delete(copies); });
  }
  const auto members = New<ElementSet>();
  for (const std::size_t i : {0, 1}) members->Insert(house.document->get_Element(storey[i]));
  const auto group = house.changed([&] { return house.make->NewGroup(members); });
  // The same rule inside a group: copied 20 ft up, its members stand on level 3 and must end at
  // 32, not at 30.
  house.changed([&] { copies = ElementTransformUtils::CopyElements(house.document, {group->get_Id()}, {0, 0, 20}); });
  for (const auto& member : as<Group>(house.document->get_Element(copies[0]))->get_Members())
    EXPECT_NEAR(topOf(member), 32, 1e-6) << "in a group";
  // The originals must not have been stretched along with their copies, as members of the same
  // type of group might be.
  for (const std::size_t i : {0, 1}) EXPECT_NEAR(topOf(house.document->get_Element(storey[i])), 10, 1e-6) << i;
}

// A socket on a wall's face goes with its own wall, in a copy as well.
TEST_F(Upstairs, EachSocketFollowsItsOwnWall) {
  DrawnHouse house(application, bare(false));
  const auto wall = house.wallAt(18, 15, 1);
  // Wall first, socket second. The copies are read in that order, so copies[0] is the copied wall
  // and copies[1] its socket.
  std::vector<ElementId> flat{wall->get_Id()}, copies;
  house.changed([&] {
    const auto face = HostObjectUtils::GetSideFaces(wall, ShellLayerType::Interior)[0];
    flat.push_back(
        house.make->NewFamilyInstance(face, XYZ(18, 12, 1), XYZ(0, 1, 0), house.typeCalled<FamilySymbol>("Socket"))
            ->get_Id());
  });
  // The copied socket has to hang on the copied wall's face. A reference still leading to the
  // first wall would go unnoticed here, as the place is right either way, and shows only in the
  // moves that follow.
  house.changed([&] { copies = ElementTransformUtils::CopyElements(house.document, flat, {4, 0, 0}); });
  const auto xOf = [&](ElementId id) {
    return house.document->get_Element(id)->get_BoundingBox(nullptr)->get_Min().get_X();
  };
  const double first = xOf(flat[1]), second = xOf(copies[1]);
  EXPECT_NEAR(second - first, 4, 1e-9);
  // The original wall goes 1 ft back and its socket with it, while the copy 4 ft away stays.
  house.changed([&] { house.move(wall, {-1, 0, 0}); });
  EXPECT_NEAR(xOf(flat[1]), first - 1, 1e-9);
  EXPECT_NEAR(xOf(copies[1]), second, 1e-9);
  // Now the copied wall alone is moved, so the first socket keeps its place and the second goes 2
  // ft on.
  house.changed([&] { house.move(house.document->get_Element(copies[0]), {2, 0, 0}); });
  EXPECT_NEAR(xOf(flat[1]), first - 1, 1e-9);
  EXPECT_NEAR(xOf(copies[1]), second + 2, 1e-9);
}

// A lamp on a wall's face is placed by the face, not by a height above a level. It still has to
// rise and sink with the storey its wall stands on.
TEST_F(Upstairs, WhatHangsOnAFaceGoesUpWithTheStorey) {
  DrawnHouse house(application, bare(false));
  const auto wall = house.wallAt(18, 15, 2);
  const Ref<Element> lamp = house.changed([&] {
    const auto face = HostObjectUtils::GetSideFaces(wall, ShellLayerType::Interior)[0];
    // At 16 ft the lamp is 6 ft above level 2, which is at 10 when it is placed.
    return house.make->NewFamilyInstance(face, XYZ(18, 12, 16), XYZ(0, 1, 0),
                                         house.typeCalled<FamilySymbol>("Wall lamp"));
  });
  const double first = footOf(lamp);
  house.changed([&] { house.levelOf(2)->set_Elevation(13); });
  EXPECT_NEAR(footOf(lamp), first + 3, 1e-9);
  house.changed([&] {
    // Level and wall are moved together. The lamp must go down by 1 ft once, from 3 above its
    // first height to 2, and not a second time because its wall was moved as well.
    ElementTransformUtils::MoveElements(house.document, {house.levelOf(2)->get_Id(), wall->get_Id()}, {0, 0, -1});
  });
  EXPECT_NEAR(footOf(lamp), first + 2, 1e-9);
  // Level 3 only bounds the wall at its top. The face grows, but the lamp on it stays.
  house.changed([&] { house.levelOf(3)->set_Elevation(25); });
  EXPECT_NEAR(footOf(lamp), first + 2, 1e-9);
}

// Braces and columns drawn from one level to the next keep both ends on their levels, whichever
// level they were made on and whichever way they were drawn.
TEST_F(Upstairs, SlantedMembersReachFromLevelToLevel) {
  DrawnHouse house(application, bare(false));
  std::vector<Ref<FamilyInstance>> all;
  house.changed([&] {
    const auto add = [&](const char* type, StructuralType kind, const XYZ& from, const XYZ& to, int on) {
      all.push_back(house.make->NewFamilyInstance(Line::get_Bound(from, to), house.typeCalled<FamilySymbol>(type),
                                                  house.levelOf(on), kind));
    };
    add("Steel tube: 4 in", StructuralType::Brace, {10, 5, 0}, {20, 5, 10}, 1);
    // Drawn downwards and on level 2, so its first end is the high one and its own level is the
    // upper one.
    add("Steel tube: 4 in", StructuralType::Brace, {10, 8, 10}, {20, 8, 0}, 2);
    add("Rectangular concrete column: 12 x 12 in", StructuralType::Column, {10, 20, 0}, {12, 20, 10}, 1);
  });
  const auto expect = [&](double low, double high) {
    for (const auto& e : all) {
      const auto line = as<LocationCurve>(e->get_Location())->get_Curve();
      // Sorted, as one brace runs downwards. The list form of minmax gives back values; the form
      // with two arguments would leave references to temporaries.
      const auto [foot, head] = std::minmax({line->get_EndPoint(0).get_Z(), line->get_EndPoint(1).get_Z()});
      EXPECT_NEAR(foot, low, 1e-9);
      EXPECT_NEAR(head, high, 1e-9);
    }
  };
  // Only the heads follow level 2, to 13, so the members get longer. The lower ends follow level 1
  // in the next step.
  house.changed([&] { house.levelOf(2)->set_Elevation(13); });
  expect(0, 13);
  house.changed([&] { house.levelOf(1)->set_Elevation(-2); });
  expect(-2, 13);
  // Both levels and all members in one move: each end goes up by 1 ft once, to -1 and 14, though
  // the level it is tied to and the member itself are both moved.
  std::vector<ElementId> whole{house.levelOf(1)->get_Id(), house.levelOf(2)->get_Id()};
  for (const auto& e : all) whole.push_back(e->get_Id());
  house.changed([&] { ElementTransformUtils::MoveElements(house.document, whole, {0, 0, 1}); });
  expect(-1, 14);
}

// From a column to the beam above it, whichever of their levels it was drawn on.
TEST_F(Upstairs, KneeBracesStayBelowTheirBeam) {
  // The head of the brace is at level 2, its foot 4 ft below that and on no level. So the whole
  // brace goes with the upper level and keeps its length, even where its own level is the lower
  // one.
  DrawnHouse house(application, bare(false));
  for (const int own : {1, 2}) {
    SCOPED_TRACE(own);
    const auto brace = house.changed([&] {
      return house.make->NewFamilyInstance(Line::get_Bound({10, 5, 6}, {10, 8.5, 10}),
                                           house.typeCalled<FamilySymbol>("Steel tube: 4 in"), house.levelOf(own),
                                           StructuralType::Brace);
    });
    const auto expect = [&](double foot, double head) {
      const auto line = as<LocationCurve>(brace->get_Location())->get_Curve();
      EXPECT_NEAR(line->get_EndPoint(0).get_Z(), foot, 1e-9);
      EXPECT_NEAR(line->get_EndPoint(1).get_Z(), head, 1e-9);
    };
    // Level 2 rises by 3 ft, and so do both ends: 6 and 10 become 9 and 13. A foot tied to level 1
    // would have stayed at 6.
    house.changed([&] { house.levelOf(2)->set_Elevation(13); });
    expect(9, 13);
    house.changed([&] { house.levelOf(1)->set_Elevation(-2); });
    expect(9, 13);
    // Both rounds use one house, so the levels go back to 0 and 10 before the next brace is drawn.
    // The brace has to come back with them, to 6 and 10.
    house.changed([&] {
      house.levelOf(1)->set_Elevation(0);
      house.levelOf(2)->set_Elevation(10);
    });
    expect(6, 10);
  }
}

// A typical storey, placed on others of other heights: each brace ends where its own storey does.
TEST_F(Upstairs, BracesOfATypicalStoreyReachTheNextOne) {
  DrawnHouse house(application, bare(false));
  const auto frame = New<ElementSet>();
  house.changed([&] {
    const auto tube = house.typeCalled<FamilySymbol>("Steel tube: 4 in");
    for (const auto& [from, to] : {std::pair(XYZ(10, 5, 0), XYZ(20, 5, 10)), {XYZ(10, 8, 10), XYZ(20, 8, 0)}})
      frame->Insert(
          house.make->NewFamilyInstance(Line::get_Bound(from, to), tube, house.levelOf(1), StructuralType::Brace));
  });
  const auto storey = house.changed([&] { return house.make->NewGroup(frame); });
  const XYZ at = as<LocationPoint>(storey->get_Location())->get_Point();
  // Counted from the group's own point, so the placed groups stand exactly one and two storeys
  // above the first.
  for (const double up : {10, 20})
    house.changed([&] { house.make->PlaceGroup(at + XYZ(0, 0, up), storey->get_GroupType()); });
  using Ends = std::vector<std::pair<long, long>>;  // in hundredths
  // The lower and upper end of each brace in the document, in the engine's order. Rounded to whole
  // hundredths, they can be compared as one list without a tolerance.
  const auto ends = [&] {
    Ends all;
    house.document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      if (e.structuralType != StructuralType::Brace) return;
      const auto [foot, head] = std::minmax({e.driver->from().z, e.driver->to().z});
      all.push_back({std::lround(100 * foot), std::lround(100 * head)});
    });
    return all;
  };
  EXPECT_EQ(ends(), (Ends{{0, 1000}, {0, 1000}, {1000, 2000}, {1000, 2000}, {2000, 3000}, {2000, 3000}}));
  // Level 3 is the head of the second storey and the foot of the third. The braces of one get
  // longer, to 23, and those of the other shorter, from 23 to 30, though all belong to one group
  // type.
  house.changed([&] { house.levelOf(3)->set_Elevation(23); });
  EXPECT_EQ(ends(), (Ends{{0, 1000}, {0, 1000}, {1000, 2300}, {1000, 2300}, {2300, 3000}, {2300, 3000}}));
  // What is said of one place holds in all, counted from the storey there.
  house.changed([&] {
    const Ref<Element> first = *frame->begin();
    // The first brace's upper end goes from 10 down to 9.5, half a foot below the next level. In
    // the other places that half foot counts from the level above there: 22.5 below 23 and 29.5
    // below 30.
    first->get_Parameter(BuiltInParameter::STRUCTURAL_BEAM_END1_ELEVATION)->Set(9.5);
  });
  EXPECT_EQ(ends(), (Ends{{0, 950}, {0, 1000}, {1000, 2250}, {1000, 2300}, {2300, 2950}, {2300, 3000}}));
}

// A knee brace is tied to the level above it, so its copy has to hang from the next level above
// the copy. It is tried with a plain copy and with the copy of a group.
TEST_F(Upstairs, KneeBracesOfATypicalStoreyHangBelowTheNextOne) {
  for (const bool isGroup : {false, true}) {
    SCOPED_TRACE(isGroup ? "group" : "copies");
    DrawnHouse house(application, bare(false));
    Ref<Element> storey = house.changed([&] {
      return house.make->NewFamilyInstance(Line::get_Bound({10, 5, 6}, {10, 8.5, 10}),
                                           house.typeCalled<FamilySymbol>("Steel tube: 4 in"), house.levelOf(1),
                                           StructuralType::Brace);
    });
    if (isGroup) {
      const auto all = New<ElementSet>();
      all->Insert(storey);
      // From here on the group stands in for the brace, so that the same copy call serves both
      // cases.
      storey = house.changed([&] { return house.make->NewGroup(all); });
    }
    // Done before copying, so the second storey is 13 ft high when the copy arrives. A mere shift
    // by 10 ft would put it at 16 to 20; hanging 4 ft below level 3 it must be at 19 to 23.
    house.changed([&] { house.levelOf(3)->set_Elevation(23); });
    house.changed([&] { ElementTransformUtils::CopyElement(house.document, storey->get_Id(), {0, 0, 10}); });
    const auto expect = [&](const std::vector<std::pair<double, double>>& wanted) {
      std::size_t i = 0;
      house.document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
        if (e.structuralType != StructuralType::Brace) return;
        // Leaves only the inner function, for this one brace, but keeps the index inside the list
        // if there are more braces than wanted. Too few are told by the check after the loop.
        ASSERT_LT(i, wanted.size());
        EXPECT_NEAR(e.driver->from().z, wanted[i].first, 1e-9);
        EXPECT_NEAR(e.driver->to().z, wanted[i++].second, 1e-9);
      });
      EXPECT_EQ(i, wanted.size());
    };
    expect({{6, 10}, {19, 23}});
    house.changed([&] { house.levelOf(3)->set_Elevation(21); });
    expect({{6, 10}, {17, 21}});
    // Level 2 is the head for the original, which rises to 8 and 12. The copy stands on that level
    // but hangs from level 3, so it stays.
    house.changed([&] { house.levelOf(2)->set_Elevation(12); });
    expect({{8, 12}, {17, 21}});
  }
}

// The right half of a front was renewed. What goes there or is drawn there belongs to the new wall.
TEST_F(Upstairs, WhatComesToARenewedWallBelongsToTheNewOne) {
  DrawnHouse house(application, bare(false));
  const auto phases = house.document->get_Phases();
  // The earliest and the latest phase. The old walls are made in the first, and the right one is
  // taken down in the last.
  const ElementId before = phases->get_Item(0)->get_Id(), now = phases->get_Item(phases->get_Size() - 1)->get_Id();
  Ref<Wall> stays, goes, comes;
  Ref<FamilyInstance> door;
  house.changed([&] {
    stays = house.wall(1, 2, {0, 100, 0}, {20, 100, 0}, "Outer wall 14 in");
    goes = house.wall(1, 2, {20, 100, 0}, {40, 100, 0}, "Outer wall 14 in");
    for (const auto& wall : {stays, goes}) wall->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before);
    door = house.put("Single door", {10, 100, 0}, 1, stays);
  });
  house.changed([&] {
    goes->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now);
    // On the very line of the wall that was taken down, so the place alone can't tell which of the
    // two is meant. The phase has to decide.
    comes = house.wall(1, 2, {20, 100, 0}, {40, 100, 0}, "Outer wall 14 in");
  });
  Ref<Element> copy;
  house.changed([&] {
    // The copy is made while the door is still at x = 10 and so lands at 30; the door itself then
    // goes to 25. Both lie between 20 and 40, where old and new wall coincide. After the move, the
    // copy would land at 45, past the end of both.
    copy = house.document->get_Element(
        ElementTransformUtils::CopyElement(house.document, door->get_Id(), {20, 0, 0})[0]);
    house.move(door, {15, 0, 0});
  });
  EXPECT_EQ(as<FamilyInstance>(copy)->get_Host()->get_Id(), comes->get_Id());
  EXPECT_EQ(door->get_Host()->get_Id(), comes->get_Id());

  const auto floor = house.changed([&] {
    return house.make->NewFloor(loopOf({{20, 100, 0}, {40, 100, 0}, {40, 120, 0}, {20, 120, 0}}), nullptr,
                                house.levelOf(1), false);
  });
  // The floor's edge was drawn where both walls lie. If it belongs to the new one, it follows by 2
  // ft and the floor grows from 20 x 20 to 20 x 22 ft; tied to the old wall, it would stay.
  house.changed([&] { house.move(comes, {0, -2, 0}); });
  EXPECT_NEAR(floor->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(), 20 * 22, 1e-6);
}

// One of two rooms has no area any more: that is told, as it is when the wall is deleted.
TEST_F(Upstairs, RoomsThatRunTogetherAreTold) {
  HouseNumbers numbers = bare(false);
  numbers.set("rooms", 0, 1);
  DrawnHouse house(application, numbers);
  house.look();  // so their areas are known
  const auto found = warningsAfter(house.document, [&] {
    // The wall stays where it is and only stops bounding rooms, so the two beside it become one
    // region.
    house.wallAt(18, 15, 2)->get_Parameter(BuiltInParameter::WALL_ATTR_ROOM_BOUNDING)->Set(0);
  });
  // Ends the test here if nothing was told, as the next line reads the first entry.
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].first, BuiltInFailures::RoomFailures::RoomsInSameRegionRooms);
}

// Above the highest level there is none on which they could lie.
TEST_F(Upstairs, BeamsLieAsHighAboveTheHighestLevel) {
  DrawnHouse house(application, bare(false));
  std::vector<ElementId> storey;
  house.changed([&] {
    // Beams at 10 ft, on level 2. One lies on top of the wall at y = 60, the other is free at 65,
    // so neither a wall below nor its absence may change the result.
    const auto beam = [&](double y) {
      return house.make->NewFamilyInstance(Line::get_Bound({0, y, 10}, {10, y, 10}),
                                           house.typeCalled<FamilySymbol>("Steel beam"), house.levelOf(2),
                                           StructuralType::Beam);
    };
    for (const auto& e : std::initializer_list<Ref<Element>>{
             house.wall(1, 2, {0, 60, 0}, {10, 60, 0}, "Outer wall 14 in"), beam(60), beam(65)})
      storey.push_back(e->get_Id());
  });
  const auto heightOf = [&](ElementId id) { return house.document->get_Element(id)->native().getCurve()->from().z; };
  std::vector<ElementId> copies;
  // Up 20 the beams lie at 30, just on the highest level. Up 30 they are at 40, where they can
  // only be held as 10 ft above it. The ids of the second round are the ones kept for the checks
  // below.
  for (const double up : {20, 30}) {
    house.changed([&] { copies = ElementTransformUtils::CopyElements(house.document, storey, {0, 0, up}); });
    for (const std::size_t i : {1, 2}) EXPECT_NEAR(heightOf(copies[i]), 10 + up, 1e-9);
    EXPECT_NEAR(topOf(house.document->get_Element(copies[0])), 10 + up, 1e-9);
  }
  // The beams above the highest level still follow it: at 32 they lie at 42, and back at 30 they
  // are at 40 again.
  for (const double to : {32, 30}) {
    house.changed([&] { house.levelOf(4)->set_Elevation(to); });
    for (const std::size_t i : {1, 2}) EXPECT_NEAR(heightOf(copies[i]), 10 + to, 1e-9);
  }
}

// A slab, and what is fixed below it with all that leads there. An air handler stands on the ground of the storey.
struct BelowSlabs : NetworkModel {
  static constexpr double kOver = 2;  // so high above the slab lie the mains
  // All that is copied, in the order of making. Tests find a copy by its index here, so another
  // add in between shifts the numbers they use.
  std::vector<ElementId> storey;
  // The slab drawn last. It must be there and regenerated before fix can ask for its underside,
  // and heights takes its thickness for all slabs.
  Ref<Floor> slab;

  template<class E> E add(E e) {
    storey.push_back(e->get_Id());
    return e;
  }
  // Fixes a family to the slab's underside. The instance put at x = 80 serves only to get the
  // type: it isn't added to the storey, and heights leaves it out.
  Ref<FamilyInstance> fix(const char* family, double x, double y) {
    const auto face = HostObjectUtils::GetBottomFaces(slab)[0];
    const auto made = add(create->NewFamilyInstance(face, XYZ(x, y, slab->native().getExtent().min.z), XYZ(1, 0, 0),
                                                    put(family, {80, 0, 0})->get_Symbol()));
    document->Regenerate();
    return made;
  }
  void draw(const Ref<Level>& above) {
    // The mains run 2 ft above the slab, so in height they already belong to the storey above.
    // Still they serve what hangs below, and a copy has to keep them with it.
    const double top = above->get_Elevation(), over = top + kOver;
    slab = add(
        create->NewFloor(loopOf({{0, 0, top}, {30, 0, top}, {30, 20, top}, {0, 20, top}}), nullptr, above, false));
    document->Regenerate();
    const auto lamps = New<ElementSet>();
    for (const double x : {3, 6}) lamps->Insert(fix("Ceiling lamp", x, 3));
    create->NewElectricalSystem(lamps, Electrical::ElectricalSystemType::PowerCircuit);

    const auto outlet = of(fix("Sprinkler", 3, 8), Domain::DomainPiping);
    const auto drop = add(create->NewPipe(XYZ(3, 8, over), outlet, nullptr));
    // As wide as the sprinkler's outlet, so that the elbow joins two equal pipes. Both ends
    // numbered 0 lie at the same corner.
    const auto branch = add(pipe({3, 8, over}, {12, 8, over}, 2 * outlet->get_Radius()));
    add(create->NewElbowFitting(end(drop, 0), end(branch, 0)));

    const auto out = of(add(put("Air handler", {20, 15, 0})), Domain::DomainHvac);
    const XYZ neck = out->get_Origin(), corner(neck.get_X(), neck.get_Y(), over);
    const auto riser = add(create->NewDuct(corner, out, nullptr));
    const auto main = add(duct(corner, corner - XYZ(15, 0, 0), "Round duct"));
    // Set to the handler's outlet before the elbow is made, since the riser gets its size from
    // there.
    end(main, 0)->set_Radius(out->get_Radius());
    add(create->NewElbowFitting(end(riser, 0), end(main, 0)));
    // Sits 10 ft along a main of 15, so its duct meets the main between the ends and a takeoff is
    // the fitting for it.
    const auto inlet = of(fix("Supply diffuser", corner.get_X() - 10, corner.get_Y()), Domain::DomainHvac);
    const XYZ at = inlet->get_Origin();
    add(create->NewTakeoffFitting(end(add(create->NewDuct(XYZ(at.get_X(), at.get_Y(), over), inlet, nullptr)), 0),
                                  main));
  }
  // The ground, one at 12 ft, and these.
  std::vector<Ref<Level>> levelsUpTo(std::initializer_list<double> higher) {
    std::vector<Ref<Level>> levels;
    document->native().each<eng::Level>([&](const eng::Level& l) { levels.push_back(wrap<Level>(&l)); });
    changed([&] {
      // Relies on the model starting with two levels, ground first. Then {22, 35} gives 0, 12, 22
      // and 35 at the indices 0 to 3.
      levels[1]->set_Elevation(12);
      for (const double z : higher) levels.push_back(create->NewLevel(z));
    });
    return levels;
  }
  // How high all lies: the handlers, what is fixed below slabs, and flat runs above these.
  std::multiset<long> heights() const {
    std::multiset<long> all;
    // Added to what hangs below a slab, this gives the height of its top. With a slab at 12, a
    // lamp at 12 less the thickness and a main at 14 both count as 12, so one number stands for
    // the whole storey.
    const double thick = slab->native().getExtent().max.z - slab->native().getExtent().min.z;
    document->native().elements().each([&](const eng::Element& e) {
      const auto* thing = eng::cast<eng::FamilyInstance>(&e);
      const eng::CurvePtr& line = e.getCurve();
      if (e.getExtent().max.x > 40) return;  // only there for their types
      if (thing && e.getCategoryId() == BuiltInCategory::OST_MechanicalEquipment)
        all.insert(std::lround(100 * thing->getTrf().origin.z));
      if (thing && thing->workPlane) all.insert(std::lround(100 * (thing->getTrf().origin.z + thick)));
      // Only level runs count, as risers and drops have no single height.
      if (eng::ConnectorOwner::find(e) && line && std::abs(line->from().z - line->to().z) < 1e-6)
        all.insert(std::lround(100 * (line->from().z - kOver)));
    });
    return all;
  }
};

// One storey is copied onto two of other heights. The handler must stand on the floor there, the
// slab and what hangs on it must go to the next level, and the ducts and pipes between must
// stretch without coming apart.
TEST_F(BelowSlabs, AllStaysThereInCopies) {
  const std::vector<Ref<Level>> levels = levelsUpTo({22, 35});
  changed([&] { draw(levels[1]); });
  EXPECT_EQ(openJoints(), 0);
  // Up 12, a mere shift would bring the slab to 24, but the next level is at 22; up 22, it would
  // come to 34 instead of 35.
  for (const double up : {12, 22}) changed([&] { ElementTransformUtils::CopyElements(document, storey, {0, 0, up}); });
  const auto expect = [&](const std::vector<double>& wanted) {
    std::multiset<long> all;
    for (std::size_t i = 0; i + 1 < wanted.size(); ++i) {
      all.insert(std::lround(100 * wanted[i]));
      // Six at each slab: two lamps, the sprinkler, the diffuser and the two flat mains. The
      // handler is the single one, at the level below.
      for (int n = 0; n < 6; ++n) all.insert(std::lround(100 * wanted[i + 1]));
    }
    EXPECT_EQ(heights(), all);
    EXPECT_EQ(openJoints(), 0);
  };
  expect({0, 12, 22, 35});
  // This level carries one storey's handler and the slab of the storey below it, so both have to
  // move, and their ducts with them.
  changed([&] { levels[2]->set_Elevation(24); });
  expect({0, 12, 24, 35});
  changed([&] { levels[2]->set_Elevation(22); });
  expect({0, 12, 22, 35});
}

// Two storeys with a basin each, on one stack, are copied onto two of other heights: 10 and 14 ft instead of 12 and 10.
TEST_F(BelowSlabs, StacksReachAllStoreysInCopies) {
  const std::vector<Ref<Level>> levels = levelsUpTo({22, 32, 46});
  changed([&] {
    const auto stack = add(pipe({5, 15, -3}, {5, 15, 12}));
    for (const std::size_t s : {0, 1}) {
      // Set before the basin and its pipes are made, as put and pipe are given no level of their
      // own.
      level = levels[s];
      const double foot = level->get_Elevation();
      const auto drain = of(add(put("Wash basin", {5, 5, foot})), Domain::DomainPiping);
      // One foot below the floor, at -1 and 11 ft, so both branches meet the stack between its
      // ends at -3 and 12.
      const XYZ corner(drain->get_Origin().get_X(), drain->get_Origin().get_Y(), foot - 1);
      const auto drop = add(create->NewPipe(corner, drain, nullptr));
      const auto branch = add(pipe(corner, {5, 15, foot - 1}, 2 * drain->get_Radius()));
      add(create->NewElbowFitting(end(drop, 0), end(branch, 0)));
      add(create->NewTakeoffFitting(end(branch, 1), stack));
    }
  });
  EXPECT_EQ(openJoints(), 0);
  std::vector<ElementId> copies;
  changed([&] { copies = ElementTransformUtils::CopyElements(document, storey, {0, 0, 22}); });
  EXPECT_EQ(openJoints(), 0);
  // The stack is copy 0 and each storey adds five elements, so the basins are 1 and 6. A mere
  // shift by 22 would put the second at 34, but its level is at 32.
  for (const auto& [i, z] : {std::pair(1, 22.), {6, 32.}})
    EXPECT_NEAR(as<LocationPoint>(document->get_Element(copies[std::size_t(i)])->get_Location())->get_Point().get_Z(),
                z, 1e-9);
  // The upper end of the stack was at level 12 and must be at the level two storeys further up, 32
  // and not 34.
  EXPECT_NEAR(at(as<MEPCurve>(document->get_Element(copies[0])), 1).get_Z(), 32, 1e-9);
}

// Diffusers that hang free below their ceiling, of two storeys that are copied onto two of other heights.
TEST_F(BelowSlabs, WhatHangsFreeGoesWithItsStorey) {
  const std::vector<Ref<Level>> levels = levelsUpTo({22, 32, 46});
  changed([&] {
    for (const std::size_t s : {0, 1}) {
      level = levels[s];
      const double foot = level->get_Elevation();
      // Held by no face: only its height of 7 ft above the level ties it to the storey.
      const auto inlet = of(add(put("Supply diffuser", {5, 5, foot + 7})), Domain::DomainHvac);
      const XYZ neck = inlet->get_Origin(), corner(neck.get_X(), neck.get_Y(), foot + 9);
      const auto drop = add(create->NewDuct(corner, inlet, nullptr));
      const auto main = add(duct(corner, corner + XYZ(15, 0, 0), "Round duct"));
      end(main, 0)->set_Radius(inlet->get_Radius());
      add(create->NewElbowFitting(end(drop, 0), end(main, 0)));
    }
  });
  std::vector<ElementId> copies;
  changed([&] { copies = ElementTransformUtils::CopyElements(document, storey, {0, 0, 22}); });
  EXPECT_EQ(openJoints(), 0);
  // Each storey adds a diffuser, a drop, a main and an elbow, so its diffuser is copy 0 or 4 and
  // its main two further on. In the second storey they must be at 39 and 41, where a mere shift
  // would give 41 and 43.
  for (const auto& [i, foot] : {std::pair(0, 22.), {4, 32.}}) {
    const auto copy = [&](int next) { return document->get_Element(copies[std::size_t(i + next)]); };
    EXPECT_NEAR(as<LocationPoint>(copy(0)->get_Location())->get_Point().get_Z(), foot + 7, 1e-9);
    EXPECT_NEAR(at(as<MEPCurve>(copy(2)), 1).get_Z(), foot + 9, 1e-9);
  }
}

}  // namespace
