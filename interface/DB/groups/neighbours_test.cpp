// What a place of a group has to do with its neighbours outside is its own affair.
#include "engine/slabs/Floor.h"
#include "interface/DB/arrays/BaseArray.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/views/View.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;

namespace {

// Edits go through the interface inside changed, while the checks read the engine's own objects
// through document->native(). So a test measures what the model holds once a change is complete,
// and not what a wrapper remembers.
struct GroupsBesideOthers : FamilyModel {
  // The elements go into a set first, as NewGroup takes one. The group comes back through changed,
  // which hands on what its lambda returns.
  Ref<Group> grouped(const std::vector<Ref<Element>>& elements) {
    const auto set = New<ElementSet>();
    for (const Ref<Element>& e : elements) set->Insert(e);
    return changed([&] { return document->get_Create()->NewGroup(set); });
  }
  void move(const Ref<Element>& e, const XYZ& by) {
    changed([&] { ElementTransformUtils::MoveElement(document, e->get_Id(), by); });
  }
  // The reference belongs to the document's current state, so the tests ask for it anew at each
  // measurement instead of keeping it across an edit.
  const eng::VWall& native(ElementId id) { return document->native().at<eng::VWall>(id); }
};

// Flats of one kind on both sides of a corridor: partitions between its walls and the facades.
struct FlatsOnACorridor : GroupsBesideOthers {
  // Gives three values for each door: both ends of its host wall and the place of the door itself,
  // all as y.
  std::vector<double> measure();
  Ref<Wall> south, north, partition, closet;
  void SetUp() override {
    changed([&] {
      south = newWall({0, 0, 0}, {60, 0, 0}), north = newWall({0, 50, 0}, {60, 50, 0});
      newWall({0, 20, 0}, {60, 20, 0}), newWall({0, 30, 0}, {60, 30, 0});
      partition = newWall({20, 0, 0}, {20, 20, 0});
      // The closet wall touches no other wall and has no door. It is a member of the group that
      // measure() does not list.
      closet = newWall({30, 8, 0}, {35, 8, 0});
      newDoor(partition, {20, 8, 0});
    });
    // The door is not named here. It comes along with its host, as the 42 in the first expectation
    // shows.
    const Ref<Group> flat = grouped({partition, closet});
    changed([&] {
      call([&] {
        // The mirror plane is y = 25, the middle of the corridor, so y becomes 50 - y: the
        // partition from 0 to 20 is repeated from 50 to 30, and its door at 8 comes to 42. The
        // copy is made by the engine's own function, hence the call around it.
        eng::ElementTransformUtils::copyElements(
            document->native(), std::vector{flat->get_Id()},
            eng::geo::Trf::mirror(eng::geo::Frame::onNormal({0, 25, 0}, {0, 1, 0})));
      });
    });
  }
};

// Where the partitions end, and where their doors are, from south to north.
std::vector<double> FlatsOnACorridor::measure() {
  std::vector<double> all;
  document->native().each<eng::Insert>([&](const eng::Insert& door) {
    const eng::geo::Curve& line = *native(door.hostId).axis;
    // A door's along counts from the start of its host's axis, and a mirrored axis can run
    // southwards. From 50 to 30 the sign is -1, and 50 - 8 gives 42; without it the door would
    // seem to be at 58.
    const double way = line.to().y > line.from().y ? 1 : -1;
    for (const double y : {line.from().y, line.from().y + way * door.along, line.to().y})
      all.push_back(std::round(y * 1e6) / 1e6);
  });
  // Sorting makes the list independent of the order in which doors are visited and of the
  // direction of each axis. Together with the rounding to a millionth it lets the tests compare
  // whole lists with ==.
  std::ranges::sort(all);
  return all;
}

TEST_F(FlatsOnACorridor, KeepToTheirOwnFacade) {
  using Places = std::vector<double>;
  // Each step below builds on the one before. This first list proves that the mirrored flat is
  // there, as otherwise the later ones would mean nothing.
  ASSERT_EQ(measure(), (Places{0, 8, 20, 30, 42, 50}));
  move(north, {0, 1, 0});
  EXPECT_EQ(measure(), (Places{0, 8, 20, 30, 42, 51})) << "the south stays";
  // Moves add up: 50 + 1 - 3 = 48. The partition has to follow inwards as well as outwards, while
  // its door keeps its place at 42 and is not carried along by the wall's end.
  move(north, {0, -3, 0});
  EXPECT_EQ(measure(), (Places{0, 8, 20, 30, 42, 48}));
  // Here the start of the axis moves, from which the door is measured. To stay at y = 8 its along
  // must shrink from 8 to 6, since the wall now begins at 2.
  move(south, {0, 2, 0});
  EXPECT_EQ(measure(), (Places{2, 8, 20, 30, 42, 48})) << "so does the north";
  // A move along the facades changes no y, so the list must stay the same although the edit
  // reaches both flats, each of which ends at a facade that has been moved. The x of the host
  // walls is therefore counted separately.
  move(partition, {5, 0, 0});
  EXPECT_EQ(measure(), (Places{2, 8, 20, 30, 42, 48}));
  int moved = 0;
  document->native().each<eng::Insert>(
      [&](const eng::Insert& e) { moved += std::abs(native(e.hostId).axis->from().x - 25) < 1e-6; });
  EXPECT_EQ(moved, 2) << "an edit goes to both";
  // With its facade gone the northern partition returns from 48 to the drawn 50. The southern one
  // still has its facade and stays at 2.
  changed([&] { document->Delete(north); });
  EXPECT_EQ(measure(), (Places{2, 8, 20, 30, 42, 50})) << "nobody holds it any more: it is as it was drawn";
}

// Glass ends at facades, and walls at facades of glass, as all others do: the one that is moved concerns its flat
// alone.
TEST_F(GroupsBesideOthers, GlassKeepsToItsOwnFacade) {
  const auto create = document->get_Create();
  Ref<WallType> glass;
  // The last curtain type found is taken; the order among several does not matter here.
  for (const Ref<WallType>& t : document->get_WallTypes())
    if (t->get_Kind() == WallKind::Curtain) glass = t;
  // Two rounds with the roles exchanged: at y = 0 a glass partition ends at ordinary fronts, at y
  // = 100 an ordinary partition ends at glass fronts. The distance of 100 keeps the rounds apart
  // in one model.
  for (const double y : {0.0, 100.0}) {
    const bool isFront = y > 0;
    std::vector<Ref<Wall>> fronts;
    const auto draw = [&](const XYZ& from, const XYZ& to, bool isGlass) {
      return create->NewWall(Line::get_Bound(from, to), isGlass ? glass : wallType, level, 10, 0, false, false);
    };
    const Ref<Wall> partition = changed([&] {
      // The facade consists of two pieces that meet at x = 30. The partition at x = 10 ends at the
      // first and its copy at x = 40 at the second, so that one can move without the other.
      for (const double x : {0.0, 30.0}) fronts.push_back(draw({x, y + 12, 0}, {x + 30, y + 12, 0}, isFront));
      return draw({10, y, 0}, {10, y + 12, 0}, !isFront);
    });
    const Ref<Group> first = grouped({partition});
    changed([&] {
      // PlaceGroup takes the point where the new group's location shall be. Adding the offset to
      // the first group's own location gives a plain shift by 30, wherever within the group that
      // location lies.
      create->PlaceGroup(as<LocationPoint>(first->get_Location())->get_Point() + XYZ(30, 0, 0), first->get_GroupType());
    });
    move(fronts[1], {0, 6, 0});
    std::map<double, double> lengths;
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      // Walls are told apart by where they start: fronts begin at y + 12 and those of the other
      // round at another y, so just the two partitions remain. If one were missing, its entry
      // would read as 0 and fail the check below.
      if (w.axis->from().y == y) lengths[w.axis->from().x] = w.axis->length();
    });
    EXPECT_NEAR(lengths[10], 12, 1e-9) << isFront;
    EXPECT_NEAR(lengths[40], 18, 1e-9) << isFront;
  }
}

// Two huts of one kind touch at a corner, or stand side by side. One goes elsewhere, and both stay as they were.
TEST_F(GroupsBesideOthers, NobodyIsBentWhenOneOfThemGoesAway) {
  const auto create = document->get_Create();
  const XYZ corners[]{{0, 0, 0}, {0, 8, 0}, {12, 8, 0}, {12, 0, 0}};
  std::vector<Ref<Element>> walls;
  changed([&] {
    // The index wraps round, so the fourth wall leads back to the first corner and the hut is
    // closed: 12 wide and 8 deep.
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
  });
  const Ref<Group> first = grouped(walls);
  const XYZ middle = as<LocationPoint>(first->get_Location())->get_Point();
  // Relative to the first hut the other one touches the corner at the origin, then shares the
  // whole side x = 0, then the whole side y = 8. Each position is tried with a move and with a
  // turn.
  for (const XYZ& beside : {XYZ(-12, -8, 0), XYZ(-12, 0, 0), XYZ(0, 8, 0)})
    for (const bool turns : {false, true}) {
      const Ref<Group> other = changed([&] { return create->PlaceGroup(middle + beside, first->get_GroupType()); });
      if (turns)
        changed([&] {
          // The axis is vertical through the origin, which lies on the first hut's corner and not
          // in the middle of the other hut.
          ElementTransformUtils::RotateElement(document, other->get_Id(), Line::get_Bound({}, {0, 0, 1}), 0.5);
        });
      else move(other, {-3, 5, 0});
      document->native().each<eng::VWall>([&](const eng::VWall& w) {
        // Length is measured because it stays the same under moves and turns. A wall may be 8 or
        // 12 long: 12 gives min(4, 0) = 0, while one stretched to 13 gives min(5, 1) = 1 and
        // fails.
        const double length = w.axis->length();
        EXPECT_NEAR(std::min(std::abs(length - 8), std::abs(length - 12)), 0, 1e-9) << length << ", turned: " << turns;
      });
      // The next position must start with the first hut alone, or walls of an earlier round would
      // join in.
      changed([&] { document->Delete(other); });
    }
}

// An annex stands at one of two houses of a kind. Wherever it goes, both houses stay as they are.
TEST_F(GroupsBesideOthers, HousesStayWhenAnAnnexGoesAway) {
  // The first four corners are the house, the last two the far side of the annex. The annex has
  // three walls and uses the house's wall at x = 12 as its fourth side.
  const XYZ corners[]{{0, 0, 0}, {0, 8, 0}, {12, 8, 0}, {12, 0, 0}, {20, 8, 0}, {20, 0, 0}};
  const auto wall = [&](int from, int to) { return newWall(corners[from], corners[to]); };
  std::vector<Ref<Element>> walls, annex;
  changed([&] {
    for (int i = 0; i < 4; ++i) walls.push_back(wall(i, (i + 1) % 4));
  });
  const Ref<Group> house = grouped(walls);
  changed([&] {
    document->get_Create()->PlaceGroup(as<LocationPoint>(house->get_Location())->get_Point() + XYZ(0, 50, 0),
                                       house->get_GroupType());
    // The annex is drawn after the house was grouped and stays outside the group. Its ends at
    // corners 2 and 3 meet corners of the first house; the second house, 50 further on, has no
    // neighbour.
    annex = {wall(2, 4), wall(4, 5), wall(5, 3)};
  });
  for (const bool isWhole : {false, true}) {
    std::vector<ElementId> ids;
    // In the first round the ids hold one wall of the annex, which is torn from the others and
    // from the house. In the second they hold all three, which move together.
    for (const Ref<Element>& e : annex)
      if (isWhole || ids.empty()) ids.push_back(e->get_Id());
    changed([&] { ElementTransformUtils::MoveElements(document, ids, {3, 1, 0}); });
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      // Walls without a group are those of the annex. When one of them is moved the others may
      // change their length, so they are not measured.
      if (w.groupId == ElementId()) return;
      const double length = w.axis->length();
      EXPECT_NEAR(std::min(std::abs(length - 8), std::abs(length - 12)), 0, 1e-9) << length << ", whole: " << isWhole;
    });
    // Taking the move back gives the second round the same starting point as the first.
    document->native().undo();
  }
}

// The same of houses in a row, and of two rows that stand side by side.
TEST_F(GroupsBesideOthers, HousesOfARowStayWhenAnAnnexGoesAway) {
  const XYZ corners[]{{0, 0, 0}, {0, 8, 0}, {12, 8, 0}, {12, 0, 0}, {20, 8, 0}, {20, 0, 0}};
  const auto wall = [&](int from, int to) { return newWall(corners[from], corners[to])->get_Id(); };
  std::vector<ElementId> house, annex;
  changed([&] {
    for (int i = 0; i < 4; ++i) house.push_back(wall(i, (i + 1) % 4));
    annex = {wall(2, 4), wall(4, 5), wall(5, 3)};
  });
  const auto repeat = [&](const std::vector<ElementId>& ids) {
    // Three members stand 50 apart, the given walls being the first. What is returned is the id of
    // the array, so that a whole row can be moved by it later.
    return changed([&] {
      return LinearArray::Create(document, first<View3D>(), ids, 3, {0, 50, 0}, ArrayAnchorMember::Second)->get_Id();
    });
  };
  // The lambda reads annex at the time of each call, so what it leaves out depends on what annex
  // holds then. It takes its move back at the end, and each call starts from the same model.
  const auto expectAllStayWhen = [&](const std::vector<ElementId>& moved, const char* what) {
    changed([&] { ElementTransformUtils::MoveElements(document, moved, {3, 1, 0}); });
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      if (std::ranges::find(annex, w.id()) != annex.end()) return;
      const double length = w.axis->length();
      EXPECT_NEAR(std::min(std::abs(length - 8), std::abs(length - 12)), 0, 1e-9) << length << " without " << what;
    });
    document->native().undo();
  };
  const ElementId row = repeat(house);
  expectAllStayWhen({annex[0]}, "a wall");
  expectAllStayWhen(annex, "the annex");
  // Emptying annex in the same step means that from here on no wall is left out. The annex walls
  // pass the same check, as each of the three is 8 long: 20 - 12 along x, or the depth of the
  // house.
  const ElementId other = repeat(std::exchange(annex, {}));
  expectAllStayWhen({other}, "its row");
  expectAllStayWhen({row}, "the houses");
}

// A table in a group stands on the floor that is there.
TEST_F(GroupsBesideOthers, TablesStandOnTheirOwnFloors) {
  const auto create = document->get_Create();
  const Ref<FamilySymbol> kind = type(changed([&] { return newTable()->LoadFamily(document); }), "A");
  std::vector<Ref<Floor>> floors;
  changed([&] {
    for (const double height : {10, 20}) create->NewLevel(height);
  });
  changed([&] { floors.push_back(create->NewFloor(loopOf({{0, 0, 0}, {20, 0, 0}, {20, 15, 0}, {0, 15, 0}}), false)); });
  // The copies come in a change of their own, after the one that makes the floor, since they need
  // a finished floor to start from. CopyElement returns ids, of which the first is the floor's
  // copy.
  changed([&] {
    for (const double up : {10, 20})
      floors.push_back(as<Floor>(
          document->get_Element(ElementTransformUtils::CopyElement(document, floors[0]->get_Id(), {0, 0, up})[0])));
  });
  const Ref<Element> table = changed([&] {
    // The floor is given as the host, so the table stands on it and follows its height.
    return create->NewFamilyInstance({4, 8, 0}, kind, Ref<Element>(floors[0]), StructuralType::NonStructural);
  });
  const Ref<Element> second = changed([&] { return place(kind, {40, 8, 0}); });  // beside the floors
  const Ref<Group> group = grouped({table, second});
  const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
  for (const double up : {10, 20}) changed([&] { create->PlaceGroup(at + XYZ(0, 0, up), group->get_GroupType()); });
  const auto feet = [&] {
    std::vector<double> all;
    document->native().each<eng::FamilyInstance>([&](const eng::FamilyInstance& e) {
      // The member beside the floors, at x = 40, has no floor to follow and is left out. The
      // lowest z of a table's box is where its feet are.
      if (e.position.get_X() < 30) all.push_back(std::round(e.getExtent().min.z * 1e6) / 1e6);
    });
    std::ranges::sort(all);
    return all;
  };
  const auto raise = [&](const Ref<Floor>& floor, double by) {
    changed([&] { floor->get_Parameter(BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(by); });
  };
  ASSERT_EQ(feet(), (std::vector<double>{0, 10, 20}));
  // Only the floor below the first table rises, so that table follows while its copies stay at 10
  // and 20. The highest floor is then raised for a copy, to show that it works the other way, too.
  raise(floors[0], 0.5);
  EXPECT_EQ(feet(), (std::vector<double>{0.5, 10, 20}));
  raise(floors[2], 0.25);
  EXPECT_EQ(feet(), (std::vector<double>{0.5, 10, 20.25}));
  // An edit of one table renews the others of its kind. It must not bring the first one's 0.5 to
  // them, nor lose the 0.25 of the highest.
  move(table, {2, 0, 0});
  EXPECT_EQ(feet(), (std::vector<double>{0.5, 10, 20.25}));
}

// A typical storey consists of its floor and a partition; the facades of each storey belong to nobody. Beside a stair
// the floor ends at no wall.
struct FloorsOfOneKind : GroupsBesideOthers {
  static constexpr int kStoreys = 3;
  std::vector<Ref<Wall>> fronts;  // from below
  Ref<Wall> partition;
  Ref<Group> first;
  void SetUp() override {
    const auto create = document->get_Create();
    changed([&] {
      for (int i = 0; i < kStoreys; ++i) {
        const XYZ up(0, 0, i * 10.0);
        // The lowest storey uses the level that is already there. The others get one each at 10
        // and 20, so a storey can be raised by itself.
        const Ref<Level> on = i ? create->NewLevel(up.get_Z()) : level;
        const XYZ corners[]{{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
        for (int k = 0; k < 4; ++k) {
          const auto wall = create->NewWall(Line::get_Bound(corners[k] + up, corners[(k + 1) % 4] + up), wallType, on,
                                            10, 0, false, false);
          // Kept is the wall along y = 0 of each storey, the one that the tests move.
          if (k == 0) fronts.push_back(wall);
        }
      }
      partition = newWall({12, 0, 0}, {12, 20, 0});
    });
    const Ref<Floor> floor = changed([&] {
      // The outline is 30 by 20 without a corner of 5 by 8 for the stair: 600 - 40 = 560.
      return create->NewFloor(loopOf({{0, 0, 0}, {25, 0, 0}, {25, 8, 0}, {30, 8, 0}, {30, 20, 0}, {0, 20, 0}}), false);
    });
    first = grouped({floor, partition});
    changed([&] {
      for (int i = 1; i < kStoreys; ++i) place(i);
    });
  }
  void place(int storey) {
    const XYZ at = as<LocationPoint>(first->get_Location())->get_Point();
    document->get_Create()->PlaceGroup(at + XYZ(0, 0, storey * 10.0), first->get_GroupType());
  }
  std::vector<double> areas() const {  // from below
    std::map<double, double> all;
    // The map is ordered by height, which yields the storeys from below in whatever order the
    // engine visits them. It holds one floor for each height.
    document->native().each<eng::Floor>(
        [&](const eng::Floor& f) { all[f.getHeight()] = std::round(f.getArea() * 1e6) / 1e6; });
    std::vector<double> list;
    for (const auto& [height, area] : all) list.push_back(area);
    return list;
  }
  // Finds a side of a floor's outline by a point on it, in plan and height, so the same side can
  // be taken on a chosen storey. Without a match the result is empty.
  Ref<Element> sideAt(const XYZ& middle) {
    Ref<Element> found;
    document->native().each<eng::BoundaryCurve>([&](const eng::BoundaryCurve& c) {
      if (c.curve->closest(eng::geo::toVec(middle)).distance < 1e-6) found = wrap<Element>(&c);
    });
    return found;
  }
};

TEST_F(FloorsOfOneKind, EndAtTheirOwnFacades) {
  using Areas = std::vector<double>;
  ASSERT_EQ(areas(), (Areas{560, 560, 560}));
  // The floor meets this front over 25, as the stair takes the last 5 of 30. Two further out adds
  // 50: 610.
  move(fronts[0], {0, -2, 0});
  EXPECT_EQ(areas(), (Areas{610, 560, 560})) << "25 ft of it";
  move(fronts[2], {0, 1, 0});
  EXPECT_EQ(areas(), (Areas{610, 560, 535})) << "upstairs, too";
  // The stair's side goes from x = 25 to 20 everywhere, but the loss depends on where each
  // storey's front is: 5 * 10 = 50 below, 5 * 8 = 40 in the middle and 5 * 7 = 35 on top.
  move(sideAt({25, 4, 0}), {-5, 0, 0});
  EXPECT_EQ(areas(), (Areas{560, 520, 500})) << "a wider stair is the same everywhere";
  // This side is now 10 long, from x = 20 to 30, and moves by 2, so each storey loses 20. It is
  // picked on the middle storey to show that an edit may start at any copy.
  move(sideAt({22, 8, 10}), {0, 2, 0});
  EXPECT_EQ(areas(), (Areas{540, 500, 480})) << "also from upstairs";
  move(partition, {1, 0, 0});
  EXPECT_EQ(areas(), (Areas{540, 500, 480}));
  changed([&] { as<Level>(fronts[1]->get_Level())->set_Elevation(11); });
  EXPECT_EQ(areas(), (Areas{540, 500, 480}));
  // The lowest front returns from -2 to the drawn 0. It is 20 long since the stair was widened, so
  // 40 are lost and 500 remain.
  changed([&] { document->Delete(fronts[0]); });
  EXPECT_EQ(areas(), (Areas{500, 500, 480})) << "nobody holds it any more: it is as it was drawn";
  move(fronts[1], {0, -1, 0});
  EXPECT_EQ(areas(), (Areas{500, 520, 480}));
  // Moving the outline's own side, and not the wall, changes what is drawn. From y = 1 it comes to
  // 4, and each floor loses 4 * 20 of the 500 it has with its front at 0, also the one whose wall
  // stands at -1.
  move(sideAt({10, 1, 20}), {0, 3, 0});
  EXPECT_EQ(areas(), (Areas{420, 420, 420})) << "taken away from its wall, it is so everywhere";
}

TEST_F(FloorsOfOneKind, KeepToTheirFacadesWhenTheModelIsOpened) {
  using Areas = std::vector<double>;
  move(fronts[0], {0, -2, 0});
  // The process id in the name keeps runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "floors" + std::to_string(getpid()) + ".tarsil";
  host.saveDocument(document->native(), path);
  // From here on document is the opened one. The walls kept in fronts belong to the one before, so
  // the walls needed below are looked up by position.
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  const auto wallAt = [&](const XYZ& at) {
    Ref<Element> found;
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      if (w.axis->closest(eng::geo::toVec(at)).distance < 1e-6) found = wrap<Element>(&w);
    });
    return found;
  };
  // An edit of a copy renews all storeys. The 610 below shows that the tie to the moved front was
  // kept in the file and not just in memory.
  move(wallAt({12, 5, 10}), {1, 0, 0});
  EXPECT_EQ(areas(), (Areas{610, 560, 560}));
  move(wallAt({15, 0, 10}), {0, -1, 0});
  EXPECT_EQ(areas(), (Areas{610, 585, 560}));
  // The front of the middle storey is at -1 by now, so the losses are 5 * 10, 5 * 9 and 5 * 8.
  move(sideAt({25, 4, 20}), {-5, 0, 0});
  EXPECT_EQ(areas(), (Areas{560, 540, 520}));
  // Two steps back undo the stair and the middle front, but not the partition. Both must come back
  // with redo, including the areas that follow from them.
  EXPECT_TRUE(document->native().undo() && document->native().undo());
  EXPECT_EQ(areas(), (Areas{610, 560, 560}));
  EXPECT_TRUE(document->native().redo() && document->native().redo());
  EXPECT_EQ(areas(), (Areas{560, 540, 520}));
}

// What goes elsewhere leaves its facade, and is as it was drawn.
TEST_F(FloorsOfOneKind, AreAsTheyWereDrawnWhenTheyGoAway) {
  using Areas = std::vector<double>;
  move(fronts[0], {0, -2, 0});
  // The group leaves alone, its front stays behind at -2. Its floor drops from 610 to 560, and the
  // height by which areas() sorts is unchanged.
  move(first, {0, -100, 0});
  EXPECT_EQ(areas(), (Areas{560, 560, 560}));
}

// Hotel rooms in a row, each with its left party wall, its front and its wall to the corridor. What else stands there
// belongs to none: the right party wall of the last one, and the corridor's other walls. Or the same rooms lie on its
// other side, too.
struct RowsOfUnits : GroupsBesideOthers {
  enum Drawn { Groups, Array, BothSides };
  static constexpr int kUnits = 3;
  // Rows lie along x and depths along y. With three units of 14 the row ends at 42, and the
  // corridor between 20 and 26 is 6 wide.
  static constexpr double kWidth = 14, kFront = 0, kCorridor = 20, kBack = 26, kEnd = kUnits * kWidth;
  std::vector<Ref<Architecture::Room>> rooms;  // that of the corridor comes last

  // Can be called repeatedly within a test, provided that the earlier drawing was undone. Walls
  // come first and rooms last, as a room needs its walls to be bounded.
  void draw(Drawn how) {
    const auto create = document->get_Create();
    const std::vector<ElementId> unit = changed([&] {
      return std::vector{newWall({0, kFront, 0}, {0, kCorridor, 0})->get_Id(),
                         newWall({0, kFront, 0}, {kWidth, kFront, 0})->get_Id(),
                         newWall({0, kCorridor, 0}, {kWidth, kCorridor, 0})->get_Id()};
    });
    if (how == Array)
      changed([&] {
        LinearArray::Create(document, first<View3D>(), unit, kUnits, {kWidth, 0, 0}, ArrayAnchorMember::Second);
      });
    else {
      std::vector<Ref<Element>> members;
      for (const ElementId id : unit) members.push_back(document->get_Element(id));
      const Ref<Group> group = grouped(members);
      std::vector<ElementId> all{group->get_Id()};
      const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
      changed([&] {
        for (int i = 1; i < kUnits; ++i)
          all.push_back(create->PlaceGroup(at + XYZ(i * kWidth, 0, 0), group->get_GroupType())->get_Id());
      });
      // The plane lies in the middle of the corridor, at y = 23. Corridor walls at 20 come to 26
      // and fronts at 0 to 46, so the second row's corridor walls form the corridor's other side.
      const auto middle = eng::geo::Frame::onNormal({0, (kCorridor + kBack) / 2, 0}, {0, 1, 0});
      if (how == BothSides)
        changed([&] {
          call([&] {
            eng::ElementTransformUtils::copyElements(document->native(), all, eng::geo::Trf::mirror(middle));
          });
        });
    }
    changed([&] {
      for (const double x : {0.0, kEnd}) newWall({x, kCorridor, 0}, {x, kBack, 0});
      newWall({kEnd, kFront, 0}, {kEnd, kCorridor, 0});
      // The second row needs a right party wall, too, from 26 to 46. Otherwise one long wall
      // closes the corridor at 26.
      if (how == BothSides) newWall({kEnd, kBack, 0}, {kEnd, kBack + kCorridor - kFront, 0});
      else newWall({0, kBack, 0}, {kEnd, kBack, 0});
    });
    rooms.clear();
    changed([&] {
      for (int i = 0; i < kUnits; ++i) rooms.push_back(create->NewRoom(level, UV((i + 0.5) * kWidth, 10)));
      for (int i = 0; i < kUnits && how == BothSides; ++i)
        rooms.push_back(create->NewRoom(level, UV((i + 0.5) * kWidth, 36)));
      rooms.push_back(create->NewRoom(level, UV(5, 23)));
    });
  }
  ElementId wallAt(double x, double y) {
    ElementId found;
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      // The point takes its height from the wall itself, so just the plan counts.
      if (w.axis->closest({x, y, w.axis->from().z}).distance < 1e-6) found = w.id();
    });
    return found;
  }
  std::set<std::pair<double, double>> partyWalls() {  // where those between units begin and end
    std::set<std::pair<double, double>> all;
    document->native().each<eng::VWall>([&](const eng::VWall& w) {
      const eng::geo::Vec a = w.axis->from(), b = w.axis->to();
      // The smaller y comes first whichever way a wall was drawn or mirrored. As the result is a
      // set, party walls that end alike become one entry, and a single one that differs shows up
      // as an extra entry.
      const auto [low, high] = std::minmax({std::round(a.y * 1e6) / 1e6, std::round(b.y * 1e6) / 1e6});
      // Walls along y have the same x at both ends. The bounds leave out x = 0 and x = 42, where
      // the row ends and no second unit follows.
      if (std::abs(a.x - b.x) < 1e-6 && a.x > 1 && a.x < kEnd - 1) all.emplace(low, high);
    });
    return all;
  }
};

TEST_F(RowsOfUnits, PartyWallsEndWhereTheirFrontsAre) {
  const double w = wallType->get_Width();
  for (const Drawn how : {Groups, Array, BothSides})
    for (const double wall : {kFront, kCorridor})
      for (int unit = 0; unit < kUnits; ++unit)
        for (const double by : {1.5, -1.5}) {
          // The number of undo steps is noted before drawing. At the end of each case steps are
          // taken back until it is reached, so the next case finds the model as this one did.
          const std::size_t before = document->native().undoNames().size();
          draw(how);
          changed([&] {
            // One unit's wall is moved, yet the same result is expected whichever unit it was: the
            // change goes to all of its kind, and the party walls must end at the new place.
            ElementTransformUtils::MoveElement(document, wallAt((unit + 0.5) * kWidth, wall), {0, by, 0});
          });
          // The order must be that of Drawn, whose values serve as the index.
          const char* const names[]{"groups", "array", "both sides"};
          SCOPED_TRACE(names[how] + std::string(wall == kFront ? ", front " : ", corridor ") + std::to_string(unit) +
                       " by " + std::to_string(by));
          // With both sides, a corridor wall moved by 1.5 goes to 21.5 and its mirror image from
          // 26 to 24.5, so the corridor narrows by 3. A moved front leaves the corridor as it is.
          // With one row the back wall stays at 26.
          const double front = kFront + (wall == kFront ? by : 0), corridor = kCorridor + (wall == kFront ? 0 : by),
                       back = kBack - (how == BothSides ? corridor - kCorridor : 0);
          std::set<std::pair<double, double>> party{{front, corridor}};
          if (how == BothSides) party.emplace(back, back + corridor - front);
          EXPECT_EQ(partyWalls(), party);
          // Walls are centred on their axes, so a room loses half a thickness at each side, one
          // whole in each direction. The last room is the corridor and is checked separately.
          for (std::size_t i = 0; i + 1 < rooms.size(); ++i)
            EXPECT_NEAR(rooms[i]->get_Area(), (kWidth - w) * (corridor - front - w), 1e-6) << "room " << i;
          EXPECT_NEAR(rooms.back()->get_Area(), (kEnd - w) * (back - corridor - w), 1e-6) << "the corridor";
          while (document->native().undoNames().size() > before) ASSERT_TRUE(document->native().undo());
        }
}

}  // namespace
