// A typical storey: drawn once, as a group, and placed on those above.
#include "engine/groups/ElementGroup.h"
#include "engine/rooms/RoomElem.h"
#include "engine/slabs/Floor.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;

namespace {

// SetUp draws one storey on the ground and places its type 10 and 20 higher, so levels 0 to 2
// carry a storey each and the one at 30 just closes the last. The partition and the desks form a
// group within the group of the storey, so the tests also cover members that are nested twice.
// Index i in storeys stands on levels[i].
struct TypicalStoreys : FamilyModel {
  std::vector<Ref<Level>> levels{level};
  std::vector<Ref<Group>> storeys;
  Ref<Wall> wall, partition;  // of the first one

  Ref<Group> grouped(std::initializer_list<Ref<Element>> elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return document->get_Create()->NewGroup(set);
  }
  void SetUp() override {
    const auto create = document->get_Create();
    const Ref<FamilySymbol> table = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
    changed([&] {
      for (const double height : {10, 20, 30}) levels.push_back(create->NewLevel(height));
      wall = newWall({0, 0, 0}, {20, 0, 0}), partition = newWall({10, 0, 0}, {10, 15, 0});
      newDoor(wall, {5, 0, 0});
      call([&] {
        // The wall is tied to the next level and has to change its height with it. The partition
        // gets a fixed height of 8, which also lets a test find it again by that number.
        document->native().edit(document->native().at<eng::VWall>(wall->get_Id()))->topLevelId = levels[1]->get_Id();
        document->native().edit(document->native().at<eng::VWall>(partition->get_Id()))->height = 8;
      });
    });
    const Ref<Floor> floor = changed([&] {
      return create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}}), false);
    });
    const Ref<Element> desk = changed([&] { return place(table, {4, 8, 0}); });
    // The step is from one desk to the next, so the three stand at x = 4, 9 and 14. The array and
    // not the single desk goes into the group.
    const Ref<Element> desks = changed([&]() -> Ref<Element> {
      return LinearArray::Create(document, first<View>(), desk->get_Id(), 3, {5, 0, 0}, ArrayAnchorMember::Second);
    });
    const Ref<Group> room = changed([&] { return grouped({partition, desks}); });
    storeys.push_back(changed([&] { return grouped({wall, floor, room}); }));
    const XYZ at = as<LocationPoint>(storeys[0]->get_Location())->get_Point();
    for (const double up : {10, 20})
      storeys.push_back(changed([&] { return create->PlaceGroup(at + XYZ(0, 0, up), storeys[0]->get_GroupType()); }));
  }

  // foot and head start far beyond any real height, so the first element replaces both. A level
  // without elements keeps them and so equals none.
  struct Row {
    int count = 0;
    double foot = 1e9, head = -1e9;
    friend bool operator==(const Row& a, const Row& b) {
      return a.count == b.count && std::abs(a.foot - b.foot) < 1e-6 && std::abs(a.head - b.head) < 1e-6;
    }
    friend std::ostream& operator<<(std::ostream& out, const Row& row) {
      return out << row.count << " from " << row.foot << " to " << row.head;
    }
  };
  // As lists have them: of that class, by storey.
  template<class E> std::vector<Row> list() {
    std::vector<Row> rows;
    for (const Ref<Level>& l : levels) {
      Row row;
      document->native().each<E>([&](const E& e) {
        if (e.levelId != l->get_Id()) return;
        const eng::geo::Extent box = e.getExtent();
        // Widens the range to take in each element on that level, so a lower partition doesn't
        // show beside a higher wall. Elements whose level isn't in levels are left out.
        row = {row.count + 1, std::min(row.foot, box.min.z), std::max(row.head, box.max.z)};
      });
      rows.push_back(row);
    }
    return rows;
  }
  const eng::VWall& native(const Ref<Wall>& w) { return document->native().at<eng::VWall>(w->get_Id()); }
};
const TypicalStoreys::Row none;

TEST_F(TypicalStoreys, BelongToTheirLevels) {
  using Rows = std::vector<Row>;
  // The two are the wall and the partition. The head of 10 comes from the wall, as the partition
  // ends at 8 above its floor. The slabs are 1 thick and hang below their level, hence -1 to 0.
  EXPECT_EQ(list<eng::VWall>(), (Rows{{2, 0, 10}, {2, 10, 20}, {2, 20, 30}, none}));
  EXPECT_EQ(list<eng::Floor>(), (Rows{{1, -1, 0}, {1, 9, 10}, {1, 19, 20}, none}));
}

TEST_F(TypicalStoreys, RiseWithTheirLevels) {
  using Rows = std::vector<Row>;
  changed([&] {
    levels[2]->set_Elevation(21);
    levels[3]->set_Elevation(33);
  });
  EXPECT_EQ(list<eng::VWall>(), (Rows{{2, 0, 10}, {2, 10, 21}, {2, 21, 33}, none}));
  EXPECT_EQ(list<eng::Floor>(), (Rows{{1, -1, 0}, {1, 9, 10}, {1, 20, 21}, none}));
  changed([&] { call([&] { document->native().edit(native(partition))->height = 9.5; }); });
  changed([&] { ElementTransformUtils::MoveElement(document, wall->get_Id(), {0, -2, 0}); });
  int moved = 0, higher = 0;
  document->native().each<eng::VWall>([&](const eng::VWall& w) {
    // Both ends must lie at y = -2, which the partition can't fulfil with its far end at 15. Just
    // the three long walls are counted.
    moved += std::abs(w.axis->from().y + 2) < 1e-6 && std::abs(w.axis->to().y + 2) < 1e-6;
    higher += w.height == 9.5;
  });
  EXPECT_EQ(moved, 3) << "an edit goes to all";
  EXPECT_EQ(higher, 3);
  // A partition of 9.5 is still lower than the lowest storey of 10, so the rows stay as they were.
  EXPECT_EQ(list<eng::VWall>(), (Rows{{2, 0, 10}, {2, 10, 21}, {2, 21, 33}, none}));
}

// Its type lays a line every 8 feet: a higher storey has one more, a lower one has none, and the others keep theirs.
TEST_F(TypicalStoreys, HaveAsMuchGlassAsTheyAreHigh) {
  const auto create = document->get_Create();
  const Ref<Wall> front = changed([&] {
    Ref<WallType> glass;  // the last one has lines and bars
    for (const Ref<WallType>& t : document->get_WallTypes())
      if (t->get_Kind() == WallKind::Curtain) glass = t;
    const auto made = create->NewWall(Line::get_Bound({0, 40, 0}, {20, 40, 0}), glass, level, 10, 0, false, false);
    made->get_Parameter(BuiltInParameter::WALL_HEIGHT_TYPE)->Set(levels[1]->get_Id());
    return made;
  });
  const Ref<Group> first = changed([&] { return grouped({front}); });
  const XYZ at = as<LocationPoint>(first->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { create->PlaceGroup(at + XYZ(0, 0, up), first->get_GroupType()); });

  const auto rows = [&] {
    std::map<ElementId, int> all;  // by levels
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      const Ref<CurtainGrid> grid = wrap<Wall>(&w)->get_CurtainGrid();
      if (!grid) return;
      const int panels = grid->get_NumPanels(), row = panels / 4;
      // The glass has four panels in a row. Five upright lines with one bar per row and four bars
      // on each of row + 1 level lines make 5 * row + 4 * (row + 1) = 9 * row + 4, or 22 for two
      // rows.
      EXPECT_EQ(grid->get_Mullions()->get_Size(), 9 * row + 4) << panels << " panels";
      all[w.levelId] = row;
    });
    return std::array{all[levels[0]->get_Id()], all[levels[1]->get_Id()], all[levels[2]->get_Id()]};
  };
  EXPECT_EQ(rows(), (std::array{2, 2, 2}));
  // In the first case the middle storey is 17 - 10 = 7 high, too low for a line at 8, so it has
  // one row. In the second it is 27 - 10 = 17 high, with lines at 8 and 16 and three rows.
  const std::pair<std::array<double, 3>, std::array<int, 3>> heights[]{
      {{10, 17, 27}, {2, 1, 2}}, {{10, 27, 37}, {2, 3, 2}}, {{7, 17, 27}, {1, 2, 2}}, {{10, 20, 30}, {2, 2, 2}}};
  for (const auto& [elevations, wanted] : heights) {
    changed([&, &elevations = elevations] {
      // Goes from the top down: on the way from 17 and 27 to 27 and 37, the upper level has left
      // 27 before the one below it arrives there.
      for (std::size_t i : {2, 1, 0}) levels[i + 1]->set_Elevation(elevations[i]);
    });
    EXPECT_EQ(rows(), wanted);
  }
}

TEST_F(TypicalStoreys, HaveTheirRooms) {
  const auto create = document->get_Create();
  const auto members = New<ElementSet>();
  changed([&] {
    const XYZ corners[]{{100, 0, 0}, {120, 0, 0}, {120, 15, 0}, {100, 15, 0}};
    for (int i = 0; i < 4; ++i) members->Insert(newWall(corners[i], corners[(i + 1) % 4]));
    for (const Ref<Element>& e : members)
      call([&] { document->native().edit(document->native().at<eng::VWall>(e->get_Id()))->height = 9; });
  });
  const auto room = changed([&] { return create->NewRoom(level, UV(110, 7)); });
  members->Insert(room);
  const double area = room->get_Area();
  // The walls enclose 20 by 15, or 300 between their axes. This makes sure that the room has found
  // them before its area serves as the measure for the copies.
  ASSERT_GT(area, 200);
  const Ref<Group> storey = changed([&] { return create->NewGroup(members); });
  const XYZ at = as<LocationPoint>(storey->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { create->PlaceGroup(at + XYZ(0, 0, up), storey->get_GroupType()); });
  std::vector<ElementId> where;
  document->native().each<eng::RoomElem>([&](const eng::RoomElem& each) {
    where.push_back(each.levelId);
    EXPECT_NEAR(each.getArea(), area, 1e-6) << where.size();
  });
  EXPECT_EQ(where, (std::vector{levels[0]->get_Id(), levels[1]->get_Id(), levels[2]->get_Id()}));
}

TEST_F(TypicalStoreys, StayWhenAnotherGoes) {
  using Rows = std::vector<Row>;
  // The storey on this level must go with it, and the two above must keep both their walls and
  // their heights.
  changed([&] { document->Delete(levels[0]); });
  levels.erase(levels.begin());
  EXPECT_EQ(list<eng::VWall>(), (Rows{{2, 10, 20}, {2, 20, 30}, none}));
  const eng::VWall* left = nullptr;
  // Picks the last partition visited, known by its height of 8. The first one has gone with its
  // level, so the member partition can't be used here.
  document->native().each<eng::VWall>([&](const eng::VWall& w) { left = w.height == 8 ? &w : left; });
  ASSERT_TRUE(left);
  changed([&] { call([&] { document->native().edit(*left)->height = 9; }); });
  int higher = 0;
  document->native().each<eng::VWall>([&](const eng::VWall& w) { higher += w.height == 9; });
  EXPECT_EQ(higher, 2);
}

}  // namespace
