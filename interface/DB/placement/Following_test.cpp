// One wall, column or beam goes elsewhere, and all else is as if the house had been drawn so.
#include <gtest/gtest.h>
#include <random>
#include "engine/families/FamilyInstance.h"
#include "interface/Creation/Application.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/views/View.h"
#include "interface/testing/framingModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Draws small models, moves one element of each, and checks that the walls, beams, braces and
// rooms joined to it end up as if drawn that way from the start. Drawing and moving both run
// inside changed(), which hands back what its lambda returns and leaves one step to undo. Results
// are read through the same references afterwards: location curves, room areas, volumes or
// lengths. Loops that reuse one document undo their steps before the next case, so a new changed()
// in such a loop has to be matched by its undo. Walls and rooms build on this fixture, columns and
// beams on FramingModel.
struct Following : TestModel {
  const Ref<Creation::Document> make = document->get_Create();
  // The initializer calls typeOf, which needs only the document of the base class. Without a
  // curtain wall type the exception comes while the fixture is constructed, before any test body
  // runs.
  const Ref<WallType> glass = typeOf(WallKind::Curtain);

  Ref<WallType> typeOf(WallKind kind) {
    for (const Ref<WallType>& type : document->get_WallTypes())
      if (type->get_Kind() == kind) return type;
    throw std::runtime_error("there is none");
  }
  Ref<View> first3D() { return first<View3D>(); }
  // Unlike newWall, this takes the level, height and offset, for walls that pass through several
  // storeys or start above their level.
  Ref<Wall> draw(const XYZ& from, const XYZ& to, const Ref<Level>& on, double height, double offset = 0) {
    return make->NewWall(Line::get_Bound(from, to), wallType, on, height, offset, false, false);
  }
  // Each call is a change of its own and therefore one step to undo, which is what the tests that
  // count their undo calls rely on.
  void move(const Ref<Element>& e, const XYZ& by) {
    changed([&] { ElementTransformUtils::MoveElement(document, e->get_Id(), by); });
  }
  static double areaOf(const Ref<Architecture::Room>& room) { return room->get_Area(); }
};

// Outer walls go through three storeys, partitions stand on each.
TEST_F(Following, AFacadeThroughAllStoreysTakesThePartitionsOfEach) {
  const double w = wallType->get_Width();
  Ref<Wall> front;
  std::vector<Ref<Wall>> partitions;
  std::vector<Ref<Architecture::Room>> rooms;
  changed([&] {
    const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}};
    // Counting down makes the wall from (0, 0) to (40, 0) the last one drawn, so that is the one
    // left in front. It is 30 high, as much as the three storeys of 10 together.
    for (int i = 3; i >= 0; --i) front = draw(corners[i], corners[(i + 1) % 4], level, 30);
    for (const double height : {0.0, 10.0, 20.0}) {
      // The ground floor uses the level that is already there; only the storeys at 10 and 20 get
      // new ones.
      const Ref<Level> on = height > 0 ? make->NewLevel(height) : level;
      partitions.push_back(draw({15, 0, height}, {15, 20, height}, on, 10));
      for (const double x : {5.0, 30.0}) rooms.push_back(make->NewRoom(on, UV(x, 10)));
    }
  });
  // Rooms alternate: even ones lie left of the partition, odd ones right of it. Both clear sizes
  // lose half a wall at either side, thus one full width. With the front at y = 2 and the
  // partition at x = 15, the left room has (15 - w) * (18 - w) and the right one (25 - w) * (18 -
  // w).
  const auto expect = [&](double y, double x) {
    for (std::size_t i = 0; i < rooms.size(); ++i)
      EXPECT_NEAR(areaOf(rooms[i]), ((i % 2 ? 40 - x : x) - w) * (20 - y - w), 1e-6)
          << y << ", " << x << ", room " << i;
  };
  expect(0, 15);
  // The moves add up: the front goes from 0 to -1, then by 3 to 2. The partitions are expected to
  // stay at x = 15 both times and only change their length.
  for (const double by : {-1.0, 3.0}) {
    move(front, {0, by, 0});
    expect(by < 0 ? -1 : 2, 15);
  }
}

// Another one ends in the same place behind that, and would be met sooner on the way.
TEST_F(Following, AWallStillEndsAtTheOneThatGoesOnThere) {
  const auto moved = changed([&] {
    // This diagonal passes through the origin and goes on, while the next wall begins there. At y
    // = 3 the diagonal is met at (3, 3) and the other one at (0.6, 3), so taking the first wall on
    // the way would give the wrong end.
    draw({-10, -10, 0}, {20, 20, 0}, level, 10);
    draw({0, 0, 0}, {2, 10, 0}, level, 10);
    return draw({0, 0, 0}, {30, 0, 0}, level, 10);
  });
  move(moved, {0, 3, 0});
  EXPECT_TRUE(as<LocationCurve>(moved->get_Location())->get_Curve()->get_EndPoint(0).IsAlmostEqualTo(XYZ(3, 3, 0)));
}

// Four walls form a closed ring of 30 by 20, wall i running from corner i to the next. So house[0]
// is at x = 0, house[1] at y = 20, house[2] at x = 30 and house[3] at y = 0. The tests pick walls
// by these indices, so the order of the corners must be kept.
struct HouseAlone : Following {
  const std::array<XYZ, 4> corners{XYZ(0, 0, 0), {0, 20, 0}, {30, 20, 0}, {30, 0, 0}};
  std::vector<ElementId> house;
  void SetUp() override {
    changed([&] {
      for (std::size_t i = 0; i < 4; ++i) house.push_back(newWall(corners[i], corners[(i + 1) % 4])->get_Id());
    });
  }
  // Compares both ends of all four walls with the corners as drawn. A wall that was merely turned
  // round fails as well, since start and end are told apart.
  void expectItStays(const char* what) {
    for (std::size_t i = 0; i < 4; ++i) {
      const auto line = as<LocationCurve>(document->get_Element(house[i])->get_Location())->get_Curve();
      EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo(corners[i])) << what << i;
      EXPECT_TRUE(line->get_EndPoint(1).IsAlmostEqualTo(corners[(i + 1) % 4])) << what << i;
    }
  }
};

TEST_F(HouseAlone, DoesNotGoWithItsGardenWall) {
  const auto garden = changed([&] { return newWall({0, 0, 0}, {-20, 0, 0}); });
  const auto place = as<LocationCurve>(garden->get_Location());
  // The garden wall first lies in line with the house wall at y = 0, then at a slant to both walls
  // of the corner. Each position is tried with a move along x, along y and in both directions.
  for (const XYZ& end : {XYZ(-20, 0, 0), XYZ(-20, -20, 0)})
    for (const XYZ& by : {XYZ(-4, 0, 0), XYZ(0, 5, 0), XYZ(-3, -3, 0)}) {
      // Puts the garden wall back to the corner of the house before each move. Without this, the
      // second move would begin with a wall that no longer touches the house and would prove
      // nothing.
      changed([&] { place->set_Curve(Line::get_Bound({}, end)); });
      move(garden, by);
      expectItStays("wall ");
    }
}

// The end of a wall goes aside with its neighbour, and comes back.
TEST_F(HouseAlone, KeepsItsDoorsWhereTheyAreWhenACornerIsMovedAndMovedBack) {
  std::vector<Ref<FamilyInstance>> doors;
  const std::array<XYZ, 2> places{XYZ(12, 0, 0), {9, 20, 0}};
  changed([&] {
    // The first door is in house[3] at (12, 0), the second in house[1] at (9, 20). These two walls
    // run between the sides that are moved below, so each move shifts an end of the walls the
    // doors are in.
    for (const int i : {0, 1}) doors.push_back(newDoor(as<Wall>(document->get_Element(house[i ? 1 : 3])), places[i]));
  });
  for (const ElementId side : {house[0], house[2]})
    for (const XYZ& by : {XYZ(0, 3, 0), XYZ(0, -1.25, 0), XYZ(2, 3, 0), XYZ(-3, 1, 0)}) {
      // Goes out and back as two separate changes, and only then are the doors looked at. Nothing
      // is undone between the cases, so small errors of the eight round trips would add up and
      // show.
      for (const XYZ& way : {by, by * -1.0}) changed([&] { ElementTransformUtils::MoveElement(document, side, way); });
      for (const std::size_t i : {0u, 1u}) {
        const XYZ at = as<LocationPoint>(doors[i]->get_Location())->get_Point();
        EXPECT_LT(at.DistanceTo(places[i]), 1e-6) << by.get_X() << ", " << by.get_Y() << ", door " << i;
      }
    }
}

// It was copied so far that both have a wall in one place.
TEST_F(HouseAlone, DoesNotGoWithTheNextOne) {
  // The copied wall at x = 30 coincides with house[2]. The moves take it off sideways, slide it
  // along the shared line by 5, slide it by 60 and thus clear of the 20 deep house, and do both at
  // once.
  for (const XYZ& by : {XYZ(10, 0, 0), XYZ(0, 5, 0), XYZ(0, 60, 0), XYZ(3, 5, 0)}) {
    const auto next = changed([&] { return ElementTransformUtils::CopyElements(document, house, {30, 0, 0}); });
    changed([&] { ElementTransformUtils::MoveElements(document, next, by); });
    expectItStays("wall ");
    // Deletes the copy instead of undoing, so the same house goes through all four moves and must
    // still be in place at the end.
    changed([&] { document->Delete(next); });
  }
}

// They touch at a corner alone.
TEST_F(HouseAlone, DoesNotGoWithOneAtItsCorner) {
  for (const XYZ& by : {XYZ(10, 0, 0), XYZ(0, 5, 0), XYZ(-3, -5, 0), XYZ(3, 5, 0)}) {
    // The copy's first corner comes to (30, 20), which is the third corner of the house. No walls
    // overlap here, unlike with a copy that is shifted by 30 alone.
    const auto next = changed([&] { return ElementTransformUtils::CopyElements(document, house, {30, 20, 0}); });
    changed([&] { ElementTransformUtils::MoveElements(document, next, by); });
    expectItStays("wall ");
    for (std::size_t i = 0; i < 4; ++i) {
      const auto line = as<LocationCurve>(document->get_Element(next[i])->get_Location())->get_Curve();
      // The copy must arrive whole, too: its corner at the house has to go along by the full move
      // and not be held back by the walls it touched.
      EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo(corners[i] + XYZ(30, 20, 0) + by)) << "wall " << i;
    }
    changed([&] { document->Delete(next); });
  }
}

// A house ends at the party wall of the next one, and is set back farther than that one is deep.
TEST_F(HouseAlone, HasAPartyWallThatReachesTheNextOne) {
  // Three walls only: the neighbour has none of its own at x = 30 and is closed by house[2], which
  // runs from (30, 20) to (30, 0).
  const auto next = changed([&] {
    std::vector<ElementId> walls;
    for (const auto& [from, to] :
         {std::pair(XYZ(30, 20, 0), XYZ(60, 20, 0)), {XYZ(60, 20, 0), XYZ(60, 0, 0)}, {XYZ(60, 0, 0), XYZ(30, 0, 0)}})
      walls.push_back(newWall(from, to)->get_Id());
    return walls;
  });
  // The neighbour covers y = 0 to 20 before and 25 to 45 after. The party wall is therefore
  // stretched from 20 to 45 at its start, while its other end stays at 0, although the wall that
  // met it there has gone to 25.
  changed([&] { ElementTransformUtils::MoveElements(document, next, {0, 25, 0}); });
  const auto party = as<LocationCurve>(document->get_Element(house[2])->get_Location())->get_Curve();
  EXPECT_TRUE(party->get_EndPoint(0).IsAlmostEqualTo({30, 45, 0}));
  EXPECT_TRUE(party->get_EndPoint(1).IsAlmostEqualTo({30, 0, 0})) << "its own house needs it there";
}

// Its ends slide along its own circle, one after the other.
TEST_F(Following, ABayStaysWhereItIsWhenItsFacadeIsMoved) {
  const auto facade = changed([&] { return newWall({20, 30, 0}, {20, 0, 0}); });
  const auto bay = changed([&] {
    // The arguments are the two ends and a point between them. All three lie 4 away from (20, 15),
    // so this is a half circle that bulges towards larger x.
    return make->NewWall(application->get_Create()->NewArc({20, 11, 0}, {20, 19, 0}, {24, 15, 0}), level, false);
  });
  // The facade goes from x = 20 to 21 and then by -3 to 18. The arc is first less and then more
  // than a half circle, and its centre and radius must stay the same in both cases.
  for (const double by : {1.0, -3.0}) {
    move(facade, {by, 0, 0});
    const auto arc = as<Arc>(as<LocationCurve>(bay->get_Location())->get_Curve());
    EXPECT_TRUE(arc->get_Center().IsAlmostEqualTo({20, 15, 0})) << by;
    EXPECT_NEAR(arc->get_Radius(), 4, 1e-9);
    // Half the chord that the facade cuts from the circle: sqrt(16 - 1), about 3.87, at x = 21 and
    // sqrt(16 - 4), about 3.46, at x = 18. The ends are that far below and above y = 15.
    const double x = by > 0 ? 21 : 18, half = std::sqrt(16 - (x - 20) * (x - 20));
    EXPECT_TRUE(arc->get_EndPoint(0).IsAlmostEqualTo({x, 15 - half, 0})) << by;
    EXPECT_TRUE(arc->get_EndPoint(1).IsAlmostEqualTo({x, 15 + half, 0})) << by;
  }
}

// Houses of one kind stand in a row, each a group between party walls that belong to none. One front is moved.
TEST_F(Following, AllFrontsOfOneKindTakeThePartyWallsAlong) {
  constexpr int kHouses = 4;
  const double w = wallType->get_Width();
  // Both directions are tried with the front of each house in turn, because the original group and
  // its copies must behave alike whichever of them is touched.
  for (const double by : {-1.0, 1.5})
    for (int which = 0; which < kHouses; ++which) {
      // Remembers how many steps could be undone, so that the loop at the end takes back just this
      // case, however many changes it made.
      const std::size_t before = document->native().undoNames().size();
      std::vector<Ref<Architecture::Room>> rooms;
      std::vector<Ref<Wall>> party;
      std::vector<Ref<Group>> houses;
      changed([&] {
        for (int i = 0; i <= kHouses; ++i) party.push_back(newWall({i * 20.0, 0, 0}, {i * 20.0, 30, 0}));
        const auto all = New<ElementSet>();
        // The group holds the front at y = 0, the back at y = 30 and a partition at y = 12. The
        // party walls stay outside of it, so they can follow only by being joined to its members.
        for (const double y : {0.0, 30.0, 12.0}) all->Insert(newWall({0, y, 0}, {20, y, 0}));
        houses.push_back(make->NewGroup(all));
      });
      changed([&] {
        // CopyElement returns ids, of which the first is that of the new group. Copies stand 20
        // apart, which puts each between the next two party walls.
        for (int i = 1; i < kHouses; ++i)
          houses.push_back(as<Group>(document->get_Element(
              ElementTransformUtils::CopyElement(document, houses[0]->get_Id(), {i * 20.0, 0, 0})[0])));
      });
      changed([&] {
        for (int i = 0; i < kHouses; ++i) rooms.push_back(make->NewRoom(level, UV(i * 20 + 10, 6)));
      });
      Ref<Element> front;
      // Finds the front of the chosen house by its start at y = 0. The back and the partition
      // start at 30 and 12, so exactly one of the three walls drawn fits.
      for (const Ref<Element>& e : houses[std::size_t(which)]->get_Members())
        if (std::abs(as<LocationCurve>(e->get_Location())->get_Curve()->get_EndPoint(0).get_Y()) < 1e-6) front = e;
      move(front, {0, by, 0});
      // The rooms lie between front and partition. With by = -1 each is 13 - w deep, and this is
      // expected of all four houses although only one front was moved.
      for (const auto& room : rooms) EXPECT_NEAR(room->get_Area(), (20 - w) * (12 - by - w), 1e-6) << by << which;
      for (const Ref<Wall>& wall : party) {
        const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
        // The party walls were drawn from the front to the back, so end 0 is the one that follows.
        // Comparing its x with that of the other end shows that the wall has not become slanted.
        EXPECT_TRUE(line->get_EndPoint(0).IsAlmostEqualTo({line->get_EndPoint(1).get_X(), by, 0}))
            << by << ", house " << which << ": " << std::string(line->get_EndPoint(0).ToString());
      }
      while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
    }
}

// Terraced houses, each as far back as its owner wants. A party wall reaches to the one of its fronts that lies farther
// out, and the other one ends at its side.
TEST_F(Following, PartyWallsReachBothTheirFronts) {
  const double w = wallType->get_Width(), width = 20, depth = 30;
  for (const double left : {0.0, -3.0})
    for (const double before : {1.5, 0.0, -2.0})
      for (const double after : {1.5, 0.0, -2.0, -5.0}) {
        if (before == after) continue;
        std::array<double, 3> fronts{left, before, 0};
        // A party wall begins at the smaller y of the two fronts beside it; the outermost ones
        // have a single front, hence the clamped indices. With fronts at -3, 1.5 and 0 the four
        // walls begin at -3, -3, 0 and 0. The array is captured by reference, so after fronts[1]
        // is changed the same function gives the new expectation.
        const auto reach = [&](std::size_t i) { return std::min(fronts[i > 0 ? i - 1 : 0], fronts[std::min(i, 2ul)]); };
        std::vector<Ref<Wall>> party, front;
        std::vector<Ref<Architecture::Room>> rooms;
        changed([&] {
          for (std::size_t i = 0; i < 4; ++i) {
            const double x = double(i) * width;
            party.push_back(newWall({x, reach(i), 0}, {x, depth, 0}));
            // Three houses need four party walls. The last one only closes the row and has no
            // front, back or room after it.
            if (i == 3) break;
            front.push_back(newWall({x, fronts[i], 0}, {x + width, fronts[i], 0}));
            newWall({x, depth, 0}, {x + width, depth, 0});
            rooms.push_back(make->NewRoom(level, UV(x + width / 2, 10)));
          }
        });
        move(front[1], {0, after - before, 0});
        // From here on reach and the expected areas describe the model after the move. Changing
        // this before the walls are drawn would draw them in the final place at once.
        fronts[1] = after;
        SCOPED_TRACE(std::to_string(before) + " to " + std::to_string(after) + " beside " + std::to_string(left));
        // Also the neighbours' rooms are checked. When the middle front goes to -5, its room
        // becomes 35 - w deep, while those beside it must keep the depth of their own fronts.
        for (std::size_t i = 0; i < 3; ++i)
          EXPECT_NEAR(areaOf(rooms[i]), (width - w) * (depth - fronts[i] - w), 1e-6) << "house " << i;
        for (std::size_t i = 0; i < 4; ++i)
          EXPECT_NEAR(as<LocationCurve>(party[i]->get_Location())->get_Curve()->get_EndPoint(0).get_Y(), reach(i), 1e-9)
              << "party wall " << i;
        // One step for the move and one for the drawing, which leaves the document empty of this
        // case.
        document->native().undo(), document->native().undo();
      }
}

// The floor upstairs is drawn where the lower walls end and the upper ones begin.
TEST_F(Following, FloorsGoWithTheirWallsInAMirrorAndBehindGlass) {
  const struct {
    const char* what;
    Ref<WallType> type;
    bool isMirrored;
    // Half a wall's width outwards, the same inwards, or zero on the line itself. Floors along
    // either face must keep that distance from the walls' lines when one of the walls goes.
    double beside;  // how far out of the walls' lines the floor reaches
  } cases[]{{"brick, along outer faces", wallType, false, wallType->get_Width() / 2},
            {"the same in a mirror", wallType, true, wallType->get_Width() / 2},
            {"the same along inner faces", wallType, true, -wallType->get_Width() / 2},
            {"glass", glass, false, 0},
            {"glass in a mirror", glass, true, 0}};
  for (const auto& c : cases) {
    const std::size_t before = document->native().undoNames().size();
    std::vector<ElementId> house;
    Ref<Wall> east;
    Ref<Floor> floor;
    changed([&] {
      const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}};
      const Ref<Level> upper = make->NewLevel(10);
      // Each storey has its own four walls, the lower ones ending at height 10 and the upper ones
      // starting there, so the edge of the floor touches both.
      for (const auto& [on, height] : {std::pair(level, 0.0), {upper, 10.0}})
        for (int i = 0; i < 4; ++i) {
          const XYZ up(0, 0, height);
          const auto wall = make->NewWall(Line::get_Bound(corners[i] + up, corners[(i + 1) % 4] + up), c.type, on, 10,
                                          0, false, false);
          house.push_back(wall->get_Id());
          // This is met once per storey, and the upper one comes last. So the wall that is moved
          // is the one standing on the floor, not the one under it.
          if (i == 1) east = wall;
        }
      const double b = c.beside;
      floor = make->NewFloor(loopOf({{-b, -b, 10}, {40 + b, -b, 10}, {40 + b, 20 + b, 10}, {-b, 20 + b, 10}}), nullptr,
                             upper, false);
      house.push_back(floor->get_Id());
    });
    if (c.isMirrored)
      changed([&] { ElementTransformUtils::MirrorElements(document, house, New<Plane>(XYZ(1, 0, 0), XYZ(50, 0, 0))); });
    // Both directions lead away from the house: from 40 to 42 as drawn, from 60 to 58 in the
    // mirror. The floor is thus 42 wide between the walls' lines in all cases.
    move(east, {c.isMirrored ? -2.0 : 2.0, 0, 0});
    EXPECT_NEAR(floor->get_Parameter(BuiltInParameter::HOST_AREA_COMPUTED)->AsDouble(),
                (42 + 2 * c.beside) * (20 + 2 * c.beside), 1e-6)
        << c.what;
    while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
  }
}

TEST_F(Following, CornersAreClosedWhereAWallStandsOnALevelOfItsOwn) {
  // Builds a ring of four walls, the fourth of which stands 3 higher, and returns the volume of
  // all four. The sum is compared and not single walls, so it does not matter which of two walls
  // gets the material of a corner.
  const auto volumeWith = [&](const Ref<Level>& own, double offset) {
    std::vector<Ref<Wall>> walls;
    changed([&] {
      const XYZ corners[]{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}};
      for (int i = 0; i < 3; ++i) walls.push_back(draw(corners[i], corners[i + 1], level, 12));
      // The base is at 3 either way: a level at 3 without an offset, or the line at 0 with an
      // offset of 3. Only the way of saying it differs.
      const XYZ up(0, 0, 3 - offset);
      walls.push_back(draw(corners[3] + up, corners[0] + up, own, 12, offset));
    });
    double sum = 0;
    for (const Ref<Wall>& wall : walls) sum += wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble();
    // Takes the walls back, so that the second call starts without them and the order of the two
    // calls makes no difference. The level at 3 was made in a change of its own before and
    // remains.
    document->native().undo();
    return sum;
  };
  const Ref<Level> split = changed([&] { return make->NewLevel(3); });
  // Same geometry, so same volume. It would differ if corners were closed only between walls that
  // share a level.
  EXPECT_NEAR(volumeWith(split, 0), volumeWith(level, 3), 1e-6);
}

// Two rows of beams end at the columns of a third one, which goes aside with its beams, or alone.
struct FollowingFrames : FramingModel {};

// A girder goes along with its columns, and so does what ends at it. The brace of the next storey stands on the same
// column, and stays.
TEST_F(FollowingFrames, JoistsGoWithTheGirderOfMovedColumnsAndBracesAboveStay) {
  std::vector<ElementId> columns;
  Ref<FamilyInstance> joist, brace;
  changed([&] {
    for (const double y : {0.0, 18.0}) {
      columns.push_back(newColumn({20, y, 0})->get_Id());
      create->NewFamilyInstance(XYZ(20, y, 10), post, upper, StructuralType::Column);
    }
    // The joist ends at the middle of this girder and touches no column. It can follow the columns
    // only by way of the girder.
    newBeam({20, 0, 10}, {20, 18, 10});
    joist = newBeam({0, 9, 10}, {20, 9, 10});
    // It begins at (20, 0, 10), where the lower column ends, the upper one starts and the girder
    // ends. It is the upper storey's, so neither the column below nor the girder may pull it.
    brace = newBeam({20, 0, 10}, {20, 18, 20}, nullptr, StructuralType::Brace);
  });
  for (const ElementId column : columns)
    changed([&] { ElementTransformUtils::MoveElement(document, column, {-3, 0, 0}); });
  // Measured after both columns have gone, one by one, when the girder is parallel to its old
  // place again: 20 - 3 = 17.
  EXPECT_NEAR(lengthOf(joist), 17, 1e-9);
  const auto line = as<LocationCurve>(brace->get_Location())->get_Curve();
  for (const int end : {0, 1}) EXPECT_NEAR(line->get_EndPoint(end).get_X(), 20, 1e-9);
}

TEST_F(FollowingFrames, BeamsAndFootingsGoWithTheirColumn) {
  const Ref<FamilySymbol> footing = newMember("Cap", BuiltInCategory::OST_StructuralFoundation, {-0.5, -0.5, 0},
                                              {0, 0, 1});
  for (const bool isRow : {true, false}) {
    std::vector<Ref<FamilyInstance>> columns, across, caps;
    std::vector<ElementId> moved;
    changed([&] {
      for (const double y : {0.0, 18.0}) {
        for (const double x : {0.0, 20.0, 40.0}) columns.push_back(newColumn({x, y, 0}));
        for (const double x : {0.0, 20.0}) across.push_back(newBeam({x, y, 10}, {x + 20, y, 10}));
        // Three columns were just added for this row, so the last but one is that at x = 20. It
        // becomes the host of the footing.
        caps.push_back(create->NewFamilyInstance(XYZ(20, y, 0), footing, columns[columns.size() - 2], level,
                                                 StructuralType::Footing));
      }
      const auto along = newBeam({20, 0, 10}, {20, 18, 10});
      // The columns are stored row by row, so 1 and 4 are the middle ones of the two rows. Moved
      // alone, column 1 pulls what ends at it; moved as a row, the beam between them is part of
      // the selection.
      moved = {columns[1]->get_Id()};
      if (isRow) moved.push_back(columns[4]->get_Id()), moved.push_back(along->get_Id());
    });
    EXPECT_EQ(caps[0]->get_Host()->get_Id(), columns[1]->get_Id());
    changed([&] { ElementTransformUtils::MoveElements(document, moved, {2, 0, 0}); });
    for (std::size_t i = 0; i < 4; ++i) {
      const bool goes = isRow || i < 2;
      // Beams with an even index end at the middle column and grow from 20 to 22, odd ones begin
      // there and shrink to 18. If column 1 goes alone, only the first two are concerned, and
      // those of the second row keep 20.
      EXPECT_NEAR(lengthOf(across[i]), goes ? i % 2 ? 18 : 22 : 20, 1e-9) << isRow << i;
      // The cut length is 1 less than that between the axes, before and after. It has to be worked
      // out anew and not just carried along.
      EXPECT_NEAR(lengthOf(across[i], BuiltInParameter::STRUCTURAL_FRAME_CUT_LENGTH), goes ? i % 2 ? 17 : 21 : 19,
                  1e-6);
    }
    EXPECT_NEAR(as<LocationPoint>(caps[0]->get_Location())->get_Point().get_X(), 22, 1e-9);
    EXPECT_NEAR(as<LocationPoint>(caps[1]->get_Location())->get_Point().get_X(), isRow ? 22 : 20, 1e-9);

    // A copy that stands elsewhere is no more of that column.
    const ElementId copy = changed([&] {
      return ElementTransformUtils::CopyElement(document, caps[0]->get_Id(), {100, 0, 0})[0];
    });
    changed([&] { ElementTransformUtils::MoveElement(document, columns[1]->get_Id(), {-2, 0, 0}); });
    // The cap stood at 22 when it was copied by 100. Its column then goes back by 2, and the copy
    // must not go with it to 120.
    EXPECT_NEAR(as<LocationPoint>(document->get_Element(copy)->get_Location())->get_Point().get_X(), 122, 1e-9);
    // Four changes were made in this round: drawing, moving, copying and moving back.
    for (int i = 0; i < 4; ++i) document->native().undo();
  }
}

// A frame of two columns and a beam, with a knee brace and a chevron under that, and a diagonal in the next storey.
struct BracedFrames : FollowingFrames {
  const Ref<FamilySymbol> tube = newMember("Tube", BuiltInCategory::OST_StructuralFraming, {0, -0.5, -0.5}, {1, 0, 0});
  Ref<FamilyInstance> column, girder;
  std::vector<Ref<FamilyInstance>> braces;
  void SetUp() override {
    changed([&] {
      // The column at x = 0 comes last and is therefore the one that the tests move. The columns
      // on top of them are not kept, but must be there so that beams and braces have two
      // candidates at each head.
      for (const double x : {20.0, 0.0}) {
        column = newColumn({x, 0, 0});
        create->NewFamilyInstance(XYZ(x, 0, 10), post, upper, StructuralType::Column);
      }
      girder = newBeam({0, 0, 10}, {20, 0, 10});
      // The order is that of the text compared in the tests: knee brace, the two legs of the
      // chevron, then the diagonal of the next storey, which starts at the head of the lower
      // column.
      const std::pair<XYZ, XYZ> lines[]{
          {{0, 0, 6}, {4, 0, 10}}, {{0, 0, 0}, {10, 0, 10}}, {{20, 0, 0}, {10, 0, 10}}, {{0, 0, 10}, {20, 0, 20}}};
      for (const auto& [from, to] : lines) braces.push_back(newBeam(from, to, tube, StructuralType::Brace));
    });
  }
  // Writes the ends of all braces into one string, so that one comparison covers them all and a
  // failure shows the whole frame.
  std::string text() {
    std::string all;
    for (const Ref<FamilyInstance>& brace : braces)
      for (const int end : {0, 1}) {
        const XYZ p = as<LocationCurve>(brace->get_Location())->get_Curve()->get_EndPoint(end);
        // Rounds to six decimals to hide noise of the calculation. Adding 0.0 turns a negative
        // zero into a plain one, which would otherwise be printed as -0 and spoil the comparison.
        const auto rounded = [](double x) { return std::round(x * 1e6) / 1e6 + 0.0; };
        char each[99];
        std::snprintf(each, sizeof each, "%g,%g,%g%s", rounded(p.get_X()), rounded(p.get_Y()), rounded(p.get_Z()),
                      end ? "; " : " ");
        all += each;
      }
    return all;
  }
  void move(const Ref<Element>& e, const XYZ& by) {
    changed([&] { ElementTransformUtils::MoveElement(document, e->get_Id(), by); });
  }
};
TEST_F(BracedFrames, KeepTheirBracesWhereTheyAreAlongTheBeam) {
  const std::string before = text();
  move(column, {0, 1.25, 0});
  // The girder now runs from (0, 1.25) to (20, 0), and the heads stay on it at their x: 1.25 * 16
  // / 20 = 1 at x = 4, and 0.625 at x = 10. Feet at the moved column go the full 1.25.
  EXPECT_EQ(text(), "0,1.25,6 4,1,10; 0,1.25,0 10,0.625,10; 20,0,0 10,0.625,10; 0,0,10 20,0,20; ")
      << "out of the frame";
  move(column, {0, -1.25, 0});
  EXPECT_EQ(text(), before);
  move(girder, {0, 0, 1});
  // Only the ends on the girder rise. The feet stay at their columns, and so does the diagonal
  // that merely starts at the same height.
  EXPECT_EQ(text(), "0,0,6 4,0,11; 0,0,0 10,0,11; 20,0,0 10,0,11; 0,0,10 20,0,20; ") << "up";
  move(girder, {0, 0, -1});
  EXPECT_EQ(text(), before);
}

TEST_F(BracedFrames, KeepTheirBracesWhenTheBeamIsSetAsideInSteps) {
  const std::string before = text();
  for (const double by : {0.25, 1.25}) {
    // The second step begins with a girder that is already off the columns' line. The braces must
    // still be known as its own then, or they would stop halfway.
    for (int i = 0; i < 2; ++i) move(girder, {0, by, 0});
    char there[99];
    // After two steps the heads are at twice the single move, 0.5 or 2.5, while feet and diagonal
    // stay.
    std::snprintf(there, sizeof there, "0,0,6 4,%g,10; 0,0,0 10,%g,10; 20,0,0 10,%g,10; 0,0,10 20,0,20; ", 2 * by,
                  2 * by, 2 * by);
    EXPECT_EQ(text(), there);
    for (int i = 0; i < 2; ++i) move(girder, {0, -by, 0});
    EXPECT_EQ(text(), before);
  }
}
TEST_F(BracedFrames, GoAlongWhenTheBeamIsSetUpright) {
  changed([&] {
    // A quarter turn about an axis through the girder's start that points to -y, so the girder
    // goes from lying along x to rising from z = 10 to 30.
    ElementTransformUtils::RotateElement(document, girder->get_Id(), Line::get_Bound({0, 0, 10}, {0, -1, 10}),
                                         eng::geo::kPi / 2);
  });
  // The heads keep their distance from the start of the girder: 4 along it becomes z = 14, and 10
  // becomes z = 20.
  EXPECT_EQ(text(), "0,0,6 0,0,14; 0,0,0 0,0,20; 20,0,0 0,0,20; 0,0,10 20,0,20; ");
}
// Posts stand, knee braces stay at their own columns, and a chevron keeps its point in the middle.
TEST_F(BracedFrames, StandUprightInAWiderBay) {
  changed([&] {
    // A post at x = 7, which is neither near a column nor in the middle of the girder, and a knee
    // brace at the column that stays.
    braces.push_back(newBeam({7, 0, 0}, {7, 0, 10}, tube, StructuralType::Brace));
    braces.push_back(newBeam({20, 0, 6}, {16, 0, 10}, tube, StructuralType::Brace));
  });
  const std::string before = text();
  for (int i = 0; i < 2; ++i) {
    move(column, {-3, 0, 0});
    // The bay grows from 20 to 23, and each kind follows its own rule. The knee brace keeps 4 from
    // its column and ends at 1, the chevron meets at the new middle (-3 + 20) / 2 = 8.5, the post
    // stays upright at 7. Stretching all in proportion would have put the post's head at 5.05.
    EXPECT_EQ(text(),
              "-3,0,6 1,0,10; -3,0,0 8.5,0,10; 20,0,0 8.5,0,10; 0,0,10 20,0,20; 7,0,0 7,0,10; 20,0,6 16,0,10; ");
    move(column, {3, 0, 0});
    EXPECT_EQ(text(), before);
  }
}
// A hall with a tie beam, on which posts and struts bear its rafters.
TEST_F(BracedFrames, StandUprightUnderRafters) {
  Ref<FamilyInstance> last;
  // Forgets the braces of the frame, so that text() tells only of the hall. They remain in the
  // model, 50 away.
  braces.clear();
  changed([&] {
    for (const double x : {0.0, 40.0}) last = newColumn({x, 50, 0});
    for (const double x : {0.0, 40.0}) newBeam({x, 50, 10}, {20, 50, 20}, tube);
    newBeam({0, 50, 10}, {40, 50, 10}, tube);
    const std::pair<XYZ, XYZ> lines[]{{{0, 50, 5}, {5, 50, 12.5}},
                                      {{40, 50, 5}, {35, 50, 12.5}},
                                      {{10, 50, 10}, {10, 50, 15}},
                                      {{30, 50, 10}, {30, 50, 15}},
                                      {{20, 50, 10}, {30, 50, 15}}};
    for (const auto& [from, to] : lines) braces.push_back(newBeam(from, to, tube, StructuralType::Brace));
  });
  const std::string before = text();
  move(last, {5, 0, 0});
  // The right rafter now falls from (20, 20) to (45, 10), that is by 0.4 per unit. The strut at
  // the column keeps its 5 from that and ends at x = 40, z = 12; the post stays upright at x = 30
  // and grows to z = 16, and the inner strut still meets its head.
  EXPECT_EQ(text(), "0,50,5 5,50,12.5; 45,50,5 40,50,12; 10,50,10 10,50,15; 30,50,10 30,50,16; 20,50,10 30,50,16; ");
  move(last, {-5, 0, 0});
  EXPECT_EQ(text(), before);
}

TEST_F(BracedFrames, HaveRaftersThatMeetAgainWhenOneOfThemIsSetAsideAndBack) {
  braces.clear();
  changed([&] {
    // The rafters themselves go into the list here, so text() reports their ends at the eaves and
    // at the ridge.
    for (const double x : {0.0, 40.0}) braces.push_back(newBeam({x, 50, 10}, {20, 50, 20}, tube));
  });
  const std::string before = text();
  for (const double by : {0.125, 1.25, -6.0}) {
    move(braces[1], {0, by, 0});
    char there[99];
    // The other rafter follows at the ridge alone, with its foot staying at y = 50. The moved one
    // goes as a whole.
    std::snprintf(there, sizeof there, "0,50,10 20,%g,20; 40,%g,10 20,%g,20; ", 50 + by, 50 + by, 50 + by);
    EXPECT_EQ(text(), there);
    move(braces[1], {0, -by, 0});
    EXPECT_EQ(text(), before) << by;
  }
}

// Two bays, in which beams of any age meet at columns, beside their heads or on them. Each member goes any way, once or
// twice, and back.
TEST_F(FollowingFrames, LieAsBeforeWhenAnyOfThemIsMovedAndMovedBack) {
  const Ref<FamilySymbol> tube = newMember("Tube", BuiltInCategory::OST_StructuralFraming, {0, -0.5, -0.5}, {1, 0, 0});
  // The order of creation and the height of the column heads are varied. With head = -1 the lower
  // columns end 1 below the upper level, so the beams lie on top of them rather than beside them.
  for (const auto& [isAcrossFirst, head] : {std::pair(false, 0.0), {true, 0.0}, {false, -1.0}, {true, -1.0}}) {
    std::vector<Ref<FamilyInstance>> all;
    changed([&] {
      const auto along = [&] {
        for (const double y : {0.0, 18.0})
          for (const double x : {0.0, 20.0}) all.push_back(newBeam({x, y, 10}, {x + 20, y, 10}));
      };
      for (const double y : {0.0, 18.0})
        for (const double x : {0.0, 20.0, 40.0}) {
          all.push_back(newColumn({x, y, 0}));
          all.back()->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(upper->get_Id());
          all.back()->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(head);
          all.push_back(create->NewFamilyInstance(XYZ(x, y, 10), post, upper, StructuralType::Column));
        }
      if (!isAcrossFirst) along();
      for (const double x : {0.0, 20.0, 40.0}) all.push_back(newBeam({x, 0, 10}, {x, 18, 10}));
      if (isAcrossFirst) along();
      all.push_back(newBeam({10, 0, 10}, {10, 18, 10}));
      const std::pair<XYZ, XYZ> lines[]{{{0, 0, 6}, {4, 0, 10}},     {{20, 0, 6}, {16, 0, 10}},
                                        {{0, 18, 6}, {0, 14, 10}},   {{20, 18, 0}, {30, 18, 10}},
                                        {{40, 18, 0}, {30, 18, 10}}, {{28, 0, 0}, {28, 0, 10}}};
      for (const auto& [from, to] : lines) all.push_back(newBeam(from, to, tube, StructuralType::Brace));
    });
    // Collects the ends of all members that have a location curve, in the order of the list. Since
    // that order does not change, the ends before and after can be compared by index.
    const auto lines = [&] {
      std::vector<XYZ> ends;
      for (const Ref<FamilyInstance>& e : all)
        if (const auto line = as<LocationCurve>(e->get_Location()))
          for (const int end : {0, 1}) ends.push_back(line->get_Curve()->get_EndPoint(end));
      return ends;
    };
    const std::vector<XYZ> before = lines();
    for (std::size_t i = 0; i < all.size(); ++i)
      for (const XYZ& by : {XYZ(0, 0, 0.25), XYZ(0, 0, -1.25), XYZ(0, 0.25, 0), XYZ(0, -1.25, 0), XYZ(0.25, 0, 0),
                            XYZ(-1.25, 0, 0), XYZ(0.25, 0.25, 0)})
        for (const int steps : {1, 2}) {
          // Each case is undone on its own, so it starts from the model as drawn and an error of
          // one member does not spread to the next.
          const std::size_t done = document->native().undoNames().size();
          // Goes all steps out first and then all steps back. With two steps, the second one
          // starts from a state that the first has already changed.
          for (const double sign : {1.0, -1.0})
            for (int step = 0; step < steps; ++step)
              changed([&] { ElementTransformUtils::MoveElement(document, all[i]->get_Id(), by * sign); });
          const std::vector<XYZ> now = lines();
          for (std::size_t end = 0; end < now.size(); ++end)
            EXPECT_TRUE(now[end].IsAlmostEqualTo(before[end]))
                << "heads at " << 10 + head << ", member " << i << " by " << std::string(by.ToString()) << ", " << steps
                << " steps: " << std::string(before[end].ToString()) << " became " << std::string(now[end].ToString());
          while (document->native().undoNames().size() > done) ASSERT_TRUE(document->native().undo());
        }
    // By now only the drawing of this arrangement is left to undo, as each case has taken back its
    // own moves.
    document->native().undo();
  }
}

// It ends on top of the lower column; the next one stands on it.
TEST_F(FollowingFrames, BeamsGoWithTheColumnOnWhoseHeadTheyLie) {
  Ref<FamilyInstance> below, above, beam;
  changed([&] {
    // The columns at x = 0 are made last, so below and above both refer to the place where the
    // beam starts.
    for (const double x : {20.0, 0.0}) {
      below = newColumn({x, 0, 0});
      below->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_PARAM)->Set(upper->get_Id());
      below->get_Parameter(BuiltInParameter::FAMILY_TOP_LEVEL_OFFSET_PARAM)->Set(-1.0);
      above = create->NewFamilyInstance(XYZ(x, 0, 10), post, upper, StructuralType::Column);
    }
    beam = newBeam({0, 0, 10}, {20, 0, 10});
  });
  // Moves the given columns by 2, measures the beam and moves them back. The length must be 20
  // again before the next call, which uses the same model.
  const auto expect = [&](std::vector<ElementId> moved, double length) {
    changed([&] { ElementTransformUtils::MoveElements(document, moved, {2, 0, 0}); });
    EXPECT_NEAR(lengthOf(beam), length, 1e-9) << moved.size();
    changed([&] { ElementTransformUtils::MoveElements(document, moved, {-2, 0, 0}); });
    EXPECT_NEAR(lengthOf(beam), 20, 1e-9) << moved.size();
  };
  // The upper column also touches the beam's end but does not bear it. Moved together, the two
  // must shift the end once, giving 18 and not 16.
  expect({above->get_Id()}, 20);
  expect({below->get_Id()}, 18);
  expect({below->get_Id(), above->get_Id()}, 18);
}

// They hang below the feet of their columns. Upstairs, beams belong to what bears them.
TEST_F(FollowingFrames, GroundBeamsGoWithTheirColumnUnlessSomebodyElseBearsThem) {
  // These enumerators are unscoped, so within this test the name Wall means a bearer and hides the
  // class of that name.
  enum Bearer { Nobody, LowerColumn, Girder, Wall };
  for (const Bearer bearer : {Nobody, LowerColumn, Girder, Wall}) {
    Ref<FamilyInstance> column, along, across;
    changed([&] {
      if (bearer == LowerColumn) newColumn({0, 0, 0});
      if (bearer == Girder) newBeam({0, -10, 10}, {0, 10, 10});
      // The wall is 9 high and the beam's line is at 10, so there is a distance of 1 between them,
      // and the wall must still count as what bears it.
      if (bearer == Wall) create->NewWall(Line::get_Bound({0, -10, 0}, {0, 10, 0}), wallType, level, 9, 0, false, true);
      column = create->NewFamilyInstance(XYZ(0, 0, 10), post, upper, StructuralType::Column);
      // Starts at the foot of the column and at whatever the case has put below that. Only with
      // nothing there does the beam follow the column, and becomes 23 long.
      along = newBeam({0, 0, 10}, {20, 0, 10});
      if (bearer == Nobody) across = newBeam({0, 0, 10}, {0, 20, 10});
    });
    changed([&] { ElementTransformUtils::MoveElement(document, column->get_Id(), {-3, 0, 0}); });
    EXPECT_NEAR(lengthOf(along), bearer == Nobody ? 23 : 20, 1e-9) << bearer;
    // Drawn only when nobody else bears it. This beam runs across the move, so it is turned rather
    // than stretched: its length becomes sqrt(9 + 400), about 20.22.
    if (across) { EXPECT_NEAR(lengthOf(across), std::hypot(3, 20), 1e-9); }
    for (int i = 0; i < 2; ++i) document->native().undo();
  }
}

// A truss lies on the columns of one storey and rises beside those of the next.
TEST_F(FollowingFrames, TrussesGoWithTheColumnsOnWhichTheyLie) {
  Ref<Family> family;
  std::vector<Ref<FamilyInstance>> columns;
  const auto truss = changed([&] {
    EXPECT_TRUE(document->LoadFamily("Flat truss", New<Answers>(), family));
    for (const double x : {0.0, 24.0}) {
      // Lower and upper columns alternate in the list, so at x = 24 the lower one is columns[2]
      // and the upper one columns[3].
      columns.push_back(newColumn({x, 0, 0}));
      columns.push_back(create->NewFamilyInstance(XYZ(x, 0, 10), post, upper, StructuralType::Column));
    }
    return create->NewTruss(as<Structure::TrussType>(*family->get_Symbols()->begin()),
                            create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, 10))),
                            Line::get_Bound({0, 0, 10}, {24, 0, 10}));
  });
  const auto length = [&] { return as<LocationCurve>(truss->get_Location())->get_Curve()->get_Length(); };
  // The upper column goes first and must leave the truss at 24. Then the lower one goes the same
  // way, and that has to count although the two stood apart in between.
  changed([&] { ElementTransformUtils::MoveElement(document, columns[3]->get_Id(), {-3, 0, 0}); });
  EXPECT_NEAR(length(), 24, 1e-9) << "the upper one";
  changed([&] { ElementTransformUtils::MoveElement(document, columns[2]->get_Id(), {-3, 0, 0}); });
  EXPECT_NEAR(length(), 21, 1e-9) << "the lower one";
}

// The next column begins a little under the floor, beside the beam.
TEST_F(FollowingFrames, BeamsGoWithTheColumnThatBearsThem) {
  const auto [column, beam] = changed([&] {
    const auto bearing = newColumn({0, 0, 0}),
               above = create->NewFamilyInstance(XYZ(0, 0, 10), post, upper, StructuralType::Column);
    // The upper column thus starts at 9.75, below the beam's line at 10, and passes the end of the
    // beam. It must not be taken for the bearing one because of that.
    above->get_Parameter(BuiltInParameter::FAMILY_BASE_LEVEL_OFFSET_PARAM)->Set(-0.25);
    return std::pair(bearing, newBeam({0, 0, 10}, {20, 0, 10}));
  });
  changed([&] { ElementTransformUtils::MoveElement(document, column->get_Id(), {-3, 0, 0}); });
  EXPECT_NEAR(lengthOf(beam), 23, 1e-9);
}

TEST_F(FollowingFrames, BeamsStayAtTheirColumnWhenACopyOfThatLeavesIt) {
  const auto [column, beam] = changed([&] {
    return std::pair(newColumn({0, 0, 0}), newBeam({0, 0, 10}, {20, 0, 10}));
  });
  // A copy without any shift, so two columns stand in exactly the same place and both could claim
  // the beam.
  const ElementId copy = changed([&] { return ElementTransformUtils::CopyElement(document, column->get_Id(), {})[0]; });
  // As the original still stands under the end, the beam stays when the copy leaves. Only the last
  // one to go takes it along.
  changed([&] { ElementTransformUtils::MoveElement(document, copy, {-3, 0, 0}); });
  EXPECT_NEAR(lengthOf(beam), 20, 1e-9);
  changed([&] { ElementTransformUtils::MoveElement(document, column->get_Id(), {-3, 0, 0}); });
  EXPECT_NEAR(lengthOf(beam), 23, 1e-9) << "it stands alone there again";
}

TEST_F(FollowingFrames, BeamsStayAtTheirColumnWhenOneOfThemLeavesIt) {
  for (const double by : {2.0, -2.0}) {
    Ref<FamilyInstance> goes, stays;
    changed([&] {
      for (const XYZ& at : {XYZ(0, 0, 0), XYZ(20, 0, 0), XYZ(0, 18, 0)}) newColumn(at);
      // Both beams start at the same column. The second runs along y, the direction in which the
      // first is moved, so following it would make it 16 or 20 long instead of 18.
      goes = newBeam({0, 0, 10}, {20, 0, 10}), stays = newBeam({0, 0, 10}, {0, 18, 10});
    });
    changed([&] { ElementTransformUtils::MoveElement(document, goes->get_Id(), {0, by, 0}); });
    EXPECT_NEAR(lengthOf(goes), 20, 1e-9) << by;
    EXPECT_NEAR(lengthOf(stays), 18, 1e-9) << by;
    for (int i = 0; i < 2; ++i) document->native().undo();
  }
}

// Storeys of two walls each, with beams from one to the other. One of the walls goes elsewhere.
TEST_F(FollowingFrames, BeamsGoWithTheWallOnWhichTheyLie) {
  std::vector<Ref<Wall>> walls;  // from the lowest storey up
  std::vector<Ref<FamilyInstance>> beams;
  Ref<FamilyInstance> passing, held, slanted;
  changed([&] {
    for (const double height : {0.0, 10.0}) {
      const Ref<Level> on = height > 0 ? upper : level;
      // The order gives walls[1] as the right one of the lower storey and walls[3] as the right
      // one of the upper storey. These two are moved below.
      for (const double x : {0.0, 20.0})
        walls.push_back(
            create->NewWall(Line::get_Bound({x, 0, height}, {x, 30, height}), wallType, on, 10, 0, false, true));
      beams.push_back(newBeam({0, 5, height + 10}, {20, 5, height + 10}));
    }
    // Runs past the wall at x = 20 to x = 26, so its end is not at the wall and its length must
    // stay.
    passing = newBeam({0, 10, 10}, {26, 10, 10});
    slanted = newBeam({0, 12, 10}, {20, 17, 10});
    // This column stands under the end of the beam drawn next, in the line of the wall. That beam
    // has to stay with the column when the wall goes.
    newColumn({20, 25, 0});
    held = newBeam({0, 25, 10}, {20, 25, 10});
  });
  const auto expect = [&](double below, double above, const char* when) {
    EXPECT_NEAR(lengthOf(beams[0]), 20 + below, 1e-9) << when;
    EXPECT_NEAR(lengthOf(beams[1]), 20 + above, 1e-9) << when;
    // The slanted beam is prolonged along its own direction. With the wall 4 farther out it covers
    // 24 by 6 instead of 20 by 5, so the length grows by the factor 24 / 20.
    EXPECT_NEAR(lengthOf(slanted), std::hypot(20, 5) * (20 + below) / 20, 1e-9) << when;
    EXPECT_NEAR(lengthOf(passing), 26, 1e-9) << when;
    EXPECT_NEAR(lengthOf(held), 20, 1e-9) << when;
    for (const auto& beam : beams) {
      const auto line = as<LocationCurve>(beam->get_Location())->get_Curve();
      EXPECT_NEAR(line->get_EndPoint(0).get_Z(), line->get_EndPoint(1).get_Z(), 1e-9) << when;
    }
  };
  const auto move = [&](int wall, const XYZ& by) {
    changed([&] { ElementTransformUtils::MoveElement(document, walls[std::size_t(wall)]->get_Id(), by); });
  };
  expect(0, 0, "as drawn");
  move(1, {4, 0, 0});
  expect(4, 0, "the lower wall went out");
  move(1, {-7, 0, 0});
  expect(-3, 0, "and in");
  // The part along the wall, 1 in y, must change nothing. The beam upstairs grows only by the 2
  // across.
  move(3, {2, 1, 0});
  expect(-3, 2, "the upper wall went out");
  const auto grid = changed([&] {
    const auto made = create->NewGrid(Line::get_Bound({50, 0, 0}, {50, 30, 0}));
    const auto both = New<ReferenceArray>();
    both->Append(New<Reference>(made)), both->Append(New<Reference>(walls[1]));
    // The locked dimension holds the distance from the grid at 50 to the wall at 17. When the grid
    // goes by 5, the wall goes to 22, which makes the lower beam 2 longer than drawn.
    create->NewDimension(first<View3D>(), Line::get_Bound({17, 15, 0}, {50, 15, 0}), both)->set_IsLocked(true);
    return made;
  });
  changed([&] { ElementTransformUtils::MoveElement(document, grid->get_Id(), {5, 0, 0}); });
  expect(2, 2, "a dimension took the lower wall along");
}

// A storey stands twice, with its walls, its beams or both in the group.
TEST_F(FollowingFrames, BeamsGoWithTheirWallsInAllPlacesOfAGroup) {
  const struct { bool hasWalls, hasBeams; } cases[]{{true, true}, {true, false}, {false, true}};
  for (const auto& [hasWalls, hasBeams] : cases)
    for (const bool isFirst : {true, false}) {
      const std::size_t before = document->native().undoNames().size();
      std::vector<Ref<Element>> walls;  // the right one of each place
      const auto draw = [&](double y, const Ref<ElementSet>& members, bool withWalls, bool withBeams) {
        for (const double x : {0.0, 20.0})
          if (withWalls) {
            const auto wall = create->NewWall(Line::get_Bound({x, y, 0}, {x, y + 30, 0}), wallType, level, 10, 0, false,
                                              true);
            members->Insert(wall);
            if (x > 0) walls.push_back(wall);
          }
        for (const double at : {5.0, 15.0})
          if (withBeams) members->Insert(newBeam({0, y + at, 10}, {20, y + at, 10}));
      };
      const auto members = New<ElementSet>(), others = New<ElementSet>();
      // The group gets what hasWalls and hasBeams say; the rest is drawn loose in both places once
      // the copy exists. If the walls are loose, draw itself collects both right ones in order of
      // y.
      const Ref<Group> group = changed([&] {
        draw(0, members, hasWalls, hasBeams);
        return create->NewGroup(members);
      });
      const Ref<Group> copy = changed([&] {
        return as<Group>(
            document->get_Element(ElementTransformUtils::CopyElement(document, group->get_Id(), {0, 100, 0})[0]));
      });
      changed([&] {
        for (const double y : {0.0, 100.0}) draw(y, others, !hasWalls, !hasBeams);
      });
      if (hasWalls)
        for (const Ref<Element>& e : copy->get_Members())
          if (const eng::CurvePtr& line = e->native().getCurve(); line && std::min(line->from().x, line->to().x) > 1)
            walls.push_back(e);
      ASSERT_EQ(walls.size(), 2u);
      changed([&] { ElementTransformUtils::MoveElement(document, walls[isFirst ? 0 : 1]->get_Id(), {4, 0, 0}); });
      int count = 0;
      document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
        if (!e.driver) return;
        // Walls in a group go in both places, so all beams grow to 24, whether they are members or
        // not. If the walls are loose, only the place of the moved one changes, although its beams
        // belong to a group that stands twice. The places are told apart by y, below or above 50.
        const bool isLong = hasWalls || (e.driver->from().y < 50) == isFirst;
        EXPECT_NEAR(e.driver->length(), isLong ? 24 : 20, 1e-9)
            << hasWalls << hasBeams << isFirst << " at " << e.driver->from().y;
        ++count;
      });
      // Two beams in each of two places. The count makes sure that the checks above did run and
      // that no beam was lost or doubled.
      EXPECT_EQ(count, 4);
      while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
    }
}

// Flats between party walls, each with a partition, straight or at a slant. Fronts and party walls are in one line or
// in pieces, all of brick or glass. One of all these is moved sideways: the others keep their directions, and no room
// opens.
class Flats {
public:
  // So far away from where they usually are, and without one of the walls.
  Flats(Following& model, unsigned seed, const XYZ& shift = {}, int without = -1)
      : model_(model),
        random_(seed),
        shift_(shift),
        without_(without) {
    // The order of the random draws is part of the plan: adding, dropping or swapping one gives
    // another plan for the same seed. Depth is 24 to 32, and about a third of the plans are
    // turned.
    const double depth = 24 + upTo(9), turn = upTo(3) ? 0 : upTo(628) / 100.0;
    slant_ = upTo(2) ? 0 : (upTo(13) - 6) / 10.0, cos_ = std::cos(turn), sin_ = std::sin(turn);
    far_ = upTo(2) * 500;
    std::vector<double> party{0}, partitions;
    for (int i = 2 + upTo(3); i > 0; --i) {
      party.push_back(party.back() + 14 + upTo(10));
      // Either in line with the partition before it or anywhere from 11 to depth - 11, so both
      // rooms of a flat are at least 11 deep. With a depth of 24 that gives 11 to 13.
      partitions.push_back(upTo(2) && !partitions.empty() ? partitions.back() : 11 + upTo(int(depth) - 21));
    }
    const std::size_t n = partitions.size();
    for (const double y : {0.0, depth}) {
      // Front and back are decided on separately: one wall across all flats, or one piece for
      // each.
      if (upTo(2)) build({party[0], y}, {party[n], y});
      else
        for (std::size_t i = 0; i < n; ++i) build({party[i], y}, {party[i + 1], y});
    }
    for (std::size_t i = 0; i <= n; ++i) {
      // A party wall in two pieces is divided where the partition of the flat at its left or right
      // meets it. The test for i > 0 keeps the index from going below zero, and the minimum covers
      // the last party wall, which has no flat at its right.
      const double split = partitions[std::min(n - 1, i - (i > 0 && upTo(2)))];
      if (upTo(2)) build({party[i], 0}, {party[i], depth});
      else build({party[i], 0}, {party[i], split}), build({party[i], split}, {party[i], depth});
    }
    for (std::size_t i = 0; i < n; ++i) {
      build({party[i], partitions[i]}, {party[i + 1], partitions[i]});
      for (const double y : {partitions[i] / 2, (partitions[i] + depth) / 2}) {
        const XYZ at = place({(party[i] + party[i + 1]) / 2, y});
        rooms_.push_back(model_.make->NewRoom(model_.level, UV(at.get_X(), at.get_Y())));
      }
    }
  }
  // Takes the remainder of the generator's raw value, whose sequence the standard fixes for a
  // given seed. The distributions of the library may differ from one implementation to another.
  // The argument must be above zero.
  int upTo(int n) { return int(random_() % unsigned(n)); }
  const std::vector<Ref<Wall>>& walls() const { return walls_; }
  // Fills the gap that build left for the omitted wall. This has to happen before ways() or tell()
  // is called, since both go through all walls and use each.
  void complete(const Ref<Wall>& wall) { walls_[std::size_t(without_)] = wall; }
  // The direction goes from start to end, so a wall that was turned round counts as changed even
  // if it lies in the same line.
  static XYZ wayOf(const Ref<Wall>& wall) {
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    return (line->get_EndPoint(1) - line->get_EndPoint(0)).Normalize();
  }
  static XYZ middleOf(const Ref<Wall>& wall) {
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    return (line->get_EndPoint(1) + line->get_EndPoint(0)) / 2;
  }
  std::vector<XYZ> ways() const {
    std::vector<XYZ> all;
    for (const Ref<Wall>& wall : walls_) all.push_back(wayOf(wall));
    return all;
  }
  // The limit only separates real rooms from those without a proper area. As drawn, the smallest
  // room is 14 by 11 between the walls' lines, far above 20.
  bool areClosed() const {
    return std::ranges::all_of(rooms_, [](const auto& room) { return room->get_Area() > 20; });
  }
  // Lists the ends and material of each wall and the area of each room, so that a failure can be
  // drawn by hand. Glass is recognised by its width of zero.
  std::string tell(const Ref<Wall>& moved, const XYZ& by) const {
    std::string text;
    for (const Ref<Wall>& wall : walls_) {
      const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
      text += std::string(line->get_EndPoint(0).ToString()) + " " + std::string(line->get_EndPoint(1).ToString()) +
              (wall->get_Width() > 0 ? " brick" : " glass") +
              (wall->get_Id() == moved->get_Id() ? " moved by " + std::string(by.ToString()) : "") + "\n";
    }
    for (const auto& room : rooms_) text += std::to_string(room->get_Area()) + " ";
    return text;
  }

private:
  XYZ place(const UV& p) const {
    // Shears first and turns afterwards. With a slant of 0.5 the point (10, 20) goes to (20, 20),
    // so party walls lean while fronts and partitions stay parallel and areas remain the same. The
    // distance and the shift come last and are not turned.
    const double x = p.get_U() + slant_ * p.get_V(), y = p.get_V();
    return XYZ(far_ + x * cos_ - y * sin_, x * sin_ + y * cos_, 0) + shift_;
  }
  void build(UV from, UV to) {
    // About half of the walls are drawn from their other end, so nothing can depend on which end
    // is the start.
    if (upTo(2)) std::swap(from, to);
    const Ref<WallType> type = upTo(3) ? model_.wallType : model_.glass;
    // Decided only after both random draws for this wall. The flats with a wall left out thus use
    // up the same numbers and get the same plan as the complete ones.
    const bool isLeftOut = int(walls_.size()) == without_;
    walls_.push_back(isLeftOut ? nullptr
                               : model_.make->NewWall(Line::get_Bound(place(from), place(to)), type, model_.level, 10,
                                                      0, false, false));
  }

  Following& model_;
  std::mt19937 random_;
  const XYZ shift_;
  // Index of the wall that is left out, in the order in which they are built; -1 matches none.
  const int without_;
  double slant_ = 0, cos_ = 1, sin_ = 0, far_ = 0;
  std::vector<Ref<Wall>> walls_;
  std::vector<Ref<Architecture::Room>> rooms_;
};

TEST_F(Following, AWallMovedSidewaysLeavesOthersTheirDirections) {
  const char* const only = std::getenv("SEED");
  const char* const rounds = std::getenv("ROUNDS");
  // SEED runs a single plan, for repeating a failure, and takes precedence over ROUNDS, which runs
  // 20 plans per round. Without either there are 150.
  const unsigned first = only ? unsigned(std::atoi(only)) : 0, last = only     ? first + 1
                                                                      : rounds ? 20 * unsigned(std::atoi(rounds))
                                                                               : 150;
  int wrong = 0;
  for (unsigned seed = first; seed < last; ++seed) {
    const std::size_t before = document->native().undoNames().size();
    std::vector<std::unique_ptr<Flats>> all;
    all.push_back(changed([&] { return std::make_unique<Flats>(*this, seed); }));
    // The reference stays valid when a second plan is added to the vector, because that moves only
    // the pointers and not the object.
    Flats& flats = *all[0];
    // Continues the sequence with which the flats were drawn, so the seed alone also decides which
    // wall is moved, how far and in what way.
    const int number = flats.upTo(int(flats.walls().size()));
    const Ref<Wall> moved = flats.walls()[std::size_t(number)];
    // Perpendicular to the wall, to either side, by 1.2 to 3.1.
    const XYZ way = Flats::wayOf(moved), across(-way.get_Y(), way.get_X(), 0),
              by = across * ((flats.upTo(2) ? 1 : -1) * (1.2 + flats.upTo(20) / 10.0));  // more than they are thick
    // 0 moves the wall itself, 1 moves it as a member of a group with a copy elsewhere, 2 moves a
    // grid to which a locked dimension ties it.
    const int how = flats.upTo(3);
    if (how == 1) {  // the same flats once more, where this wall is another one of its group
      const XYZ shift(0, 300, 0);
      // The same seed gives the same plan 300 away, with a gap where the copied wall will stand.
      // Wall number is thus the same one in both plans.
      all.push_back(changed([&] { return std::make_unique<Flats>(*this, seed, shift, number); }));
      const auto group = changed([&] {
        const auto one = New<ElementSet>();
        one->Insert(moved);
        one->Insert(newWall({0, -100, 0}, {9, -100, 0}));  // the group itself stays
        return make->NewGroup(one);
      });
      const ElementId copy = changed(
          [&] { return ElementTransformUtils::CopyElement(document, group->get_Id(), shift)[0]; });
      for (const Ref<Element>& e : as<Group>(document->get_Element(copy))->get_Members())
        if (const auto wall = as<Wall>(e);
            wall && (Flats::middleOf(wall) - Flats::middleOf(moved) - shift).GetLength() < 1)
          all[1]->complete(wall);  // panels are members, too
    }
    // Taken after the copy is complete and before anything moves. The plan must be closed at this
    // point, or a room found open later would say nothing about the move.
    std::vector<std::vector<XYZ>> ways;
    for (const auto& each : all) {
      ASSERT_TRUE(each->areClosed()) << seed;
      ways.push_back(each->ways());
    }
    if (how == 2) {
      // The grid is 60 to the side of the wall and parallel to it, so the dimension between them
      // is perpendicular to both, and moving the grid by the same vector must carry the wall
      // along.
      const XYZ middle = Flats::middleOf(moved), away = middle + across * 60;
      const auto grid = changed([&] {
        const auto made = make->NewGrid(Line::get_Bound(away - way * 9, away + way * 9));
        const auto both = New<ReferenceArray>();
        both->Append(New<Reference>(made)), both->Append(New<Reference>(moved));
        make->NewDimension(first3D(), Line::get_Bound(middle, away), both)->set_IsLocked(true);
        return made;
      });
      move(grid, by);
    } else move(moved, by);
    for (std::size_t k = 0; k < all.size(); ++k) {
      const std::vector<XYZ> now = all[k]->ways();
      bool isRight = all[k]->areClosed();
      // The moved wall is among them: it goes sideways and must not turn either. Lengths may
      // change, so only directions are compared.
      for (std::size_t i = 0; i < now.size(); ++i) isRight = isRight && now[i].IsAlmostEqualTo(ways[k][i]);
      if (isRight) continue;
      ADD_FAILURE() << "seed " << seed
                    << (how == 2 ? ", locked"
                        : k      ? ", in another place"
                                 : "")
                    << "\n"
                    << all[k]->tell(all[k]->walls()[std::size_t(number)], by);
      ++wrong;
    }
    // Leaves after the sixth wrong plan, which keeps the output short. The model is not taken back
    // then, as no further plan is drawn.
    if (wrong > 5) break;
    while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
  }
}

}  // namespace
