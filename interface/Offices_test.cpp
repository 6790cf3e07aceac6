// Storeys as offices draw them: two flats at a party wall, each a row of rooms with doors; then changed, copied,
// repeated and raised at random. The lists agree with sums from the drawn plan, at the origin as on a site far away,
// high up and askew.
#include <random>
#include "engine/categories/Category.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room;
using eng::geo::Trf, eng::geo::Vec;

namespace {

// Walls are 0.5 thick, a flat is 12 deep between wall axes, and storeys are first set 10 apart;
// the walls are built 1 lower than that.
constexpr double kThick = 0.5, kDepth = 12, kHigh = 10;

struct Storey {
  Ref<Level> level;
  // Where the cross walls of each flat stand; places of one group share them. At first those of both are in one line.
  using Lines = std::array<std::vector<double>, 2>;
  // copyUp gives a storey lines of its own; repeatAsGroup hands on the pointer, so one moved
  // partition changes the plan of each storey that shares it.
  std::shared_ptr<Lines> lines;
};

// Keeps the model and a plain drawn plan side by side. The deeds change both alike, and check()
// works out areas and volumes from the plan to compare them with the model. The parameter seeds
// the generator, so a run can be repeated.
struct Offices : TestModel, testing::WithParamInterface<int> {
  Ref<Creation::Document> create = document->get_Create();
  std::mt19937 random{unsigned(GetParam())};
  Trf site;  // from the drawn plan to the model
  std::vector<Storey> storeys;

  double any(double from, double to) { return from + (to - from) * double(random() % 1000) / 1000; }
  XYZ at(double x, double y, double z) const { return eng::geo::toXYZ(site.point({x, y, z})); }
  UV plan(double x, double y) const {
    const XYZ p = at(x, y, 0);
    return {p.get_X(), p.get_Y()};
  }
  Vec drawn(const XYZ& p) const { return site.inverse()->point(eng::geo::toVec(p)); }

  void begin(bool isFar) {
    if (isFar) {
      const double turn = 17 * eng::geo::kPi / 180, c = std::cos(turn), s = std::sin(turn);
      // Turned by 17 degrees and shifted. This must be set before the first call of at(), as what
      // is built gets its place through it.
      site = {{c, s, 0}, {-s, c, 0}, {0, 0, 1}, {500, -300, 412}};
    }
    changed([&] {
      eng::ADocument& model = document->native();
      model.edit(model.at<eng::WallType>(wallType->get_Id()))->layers = {{kThick, {}}};
      if (isFar) {
        document->get_SiteLocation()->set_Latitude(0.6936);
        document->get_SiteLocation()->set_Longitude(-1.8325);
      }
      level->set_Elevation(at(0, 0, 0).get_Z());
    });
    std::vector<double> across{0};
    // Three to five rooms, each from 9 to just under 15 wide, as running sums from 0.
    for (int i = 3 + int(random() % 3); i > 0; --i) across.push_back(across.back() + any(9, 15));
    storeys = {{level, std::make_shared<Storey::Lines>(Storey::Lines{across, across})}};
    changed([&] {
      const auto wall = [&](double x0, double y0, double x1, double y1) {
        return create->NewWall(Line::get_Bound(at(x0, y0, 0), at(x1, y1, 0)), wallType, level, kHigh - 1, 0, false,
                               false);
      };
      const std::array fronts{wall(0, 0, across.back(), 0), wall(0, 2 * kDepth, across.back(), 2 * kDepth)};
      wall(0, kDepth, across.back(), kDepth);
      for (const int flat : {0, 1}) {
        // Each flat has its own piece of every cross wall, 12 long, so that one can move without
        // the other.
        for (const double x : across) wall(x, flat * kDepth, x, (flat + 1) * kDepth);
        for (std::size_t i = 1; i < across.size(); ++i)
          newDoor(fronts[std::size_t(flat)], at((across[i - 1] + across[i]) / 2, flat * 2 * kDepth, 0));
      }
    });
    addRooms(storeys[0]);
  }
  void addRooms(const Storey& storey) {
    changed([&] {
      for (std::size_t flat = 0; flat < 2; ++flat)
        for (std::size_t i = 1; i < (*storey.lines)[flat].size(); ++i) {
          const std::vector<double>& x = (*storey.lines)[flat];
          create->NewRoom(storey.level, plan((x[i - 1] + x[i]) / 2, kDepth * (double(flat) + 0.5)));
        }
    });
  }
  template<class E> std::vector<const E*> on(const Storey& storey) const {
    std::vector<const E*> all;
    document->native().each<E>([&](const E& e) {
      if (e.levelId == storey.level->get_Id()) all.push_back(&e);
    });
    return all;
  }

  // --- what is done

  void movePartition() {
    const Storey& storey = storeys[random() % storeys.size()];
    const std::size_t flat = random() % 2;
    std::vector<double>& lines = (*storey.lines)[flat];
    // Takes an inner line: with 4 lines the index is 1 or 2. The outer ones stay, so the length of
    // the building does not change.
    double& x = lines[1 + random() % (lines.size() - 2)];
    const double by = any(-1, 1);
    for (const eng::VWall* wall : on<eng::VWall>(storey)) {
      const Vec from = drawn(eng::geo::toXYZ(wall->axis->from())), to = drawn(eng::geo::toXYZ(wall->axis->to()));
      // Finds the wall by its place in the plan: both ends on the line, and its middle in the
      // flat, which for flat 1 means 18 / 12 - 1 - 0.5 = 0.
      const bool isMeant = std::abs(from.x - x) < 0.01 && std::abs(to.x - x) < 0.01 &&
                           std::abs((from.y + to.y) / 2 / kDepth - double(flat) - 0.5) < 0.01;
      if (!isMeant) continue;
      // The difference of two points drops the shift of the site and keeps its turn.
      changed([&] { ElementTransformUtils::MoveElement(document, wall->id(), at(by, 0, 0) - at(0, 0, 0)); });
      // x refers into the storey's lines, so the plan follows the model. The loop ends here, as
      // its pointers were collected before the change.
      x += by;
      return;
    }
    FAIL() << "no wall at " << x;
  }
  Ref<Level> addLevel() {
    return changed([&] { return create->NewLevel(storeys.back().level->get_Elevation() + kHigh); });
  }
  void copyUp() {  // with its rooms
    // A copy and not a reference, since push_back below may move the storeys in memory.
    const Storey from = storeys.back();
    std::vector<ElementId> all;
    for (const eng::VWall* wall : on<eng::VWall>(from)) all.push_back(wall->id());
    for (const eng::RoomElem* room : on<eng::RoomElem>(from)) all.push_back(room->id());
    const Ref<Level> upper = addLevel();
    const std::vector<ElementId> copies = changed(
        [&] { return ElementTransformUtils::CopyElements(document, all, XYZ(0, 0, kHigh)); });
    changed([&] {  // rooms find their level, walls keep theirs until somebody gives them another one
      for (const ElementId id : copies)
        if (const auto wall = as<Wall>(document->get_Element(id))) {
          // The level comes first and the offset after it, so that the foot ends at the new level
          // whatever offset the copy had.
          wall->get_Parameter(BuiltInParameter::WALL_BASE_CONSTRAINT)->Set(upper->get_Id());
          wall->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(0.0);
        }
    });
    storeys.push_back({upper, std::make_shared<Storey::Lines>(*from.lines)});
  }
  void repeatAsGroup() {
    const Storey from = storeys.back();
    const auto members = New<ElementSet>();
    for (const eng::VWall* wall : on<eng::VWall>(from)) {
      if (wall->groupId != ElementId()) return;  // it stands in one already
      members->Insert(document->get_Element(wall->id()));
    }
    const Ref<Group> group = changed([&] { return create->NewGroup(members); });
    const Ref<Level> upper = addLevel();
    changed([&] {
      const XYZ here = as<LocationPoint>(group->get_Location())->get_Point();
      create->PlaceGroup(here + XYZ(0, 0, kHigh), group->get_GroupType());
    });
    storeys.push_back({upper, from.lines});
    // The group was made of walls, so the rooms have to be placed anew.
    addRooms(storeys.back());
  }
  void raise() {
    const std::size_t from = random() % storeys.size();
    const double by = any(0.1, 1);
    changed([&] {
      // From the top down, so no level comes nearer to the one above it on the way. The walls keep
      // their height, and the wanted areas and volumes stay the same.
      for (std::size_t i = storeys.size(); i-- > from;)
        storeys[i].level->set_Elevation(storeys[i].level->get_Elevation() + by);
    });
  }

  void saveAndOpen() {
    const std::string path = testing::TempDir() + "offices" + std::to_string(getpid()) + ".tarsil";
    // Ids outlast the closed document, while the references belong to it; so document, create,
    // levels and door type are all fetched again after opening.
    std::vector<ElementId> levels;
    for (const Storey& storey : storeys) levels.push_back(storey.level->get_Id());
    const ElementId door = doorType->get_Id();
    document->SaveAs(path);
    document->Close(false);
    document = application->OpenDocumentFile(path);
    create = document->get_Create();
    for (std::size_t i = 0; i < levels.size(); ++i) storeys[i].level = as<Level>(document->get_Element(levels[i]));
    doorType = as<FamilySymbol>(document->get_Element(door));
    std::filesystem::remove(path);
  }

  // --- what the lists must say

  void check() {
    for (std::size_t s = 0; s < storeys.size(); ++s) {
      SCOPED_TRACE("storey " + std::to_string(s));
      const Storey& storey = storeys[s];
      std::vector<double> areas, wanted;
      for (const eng::RoomElem* room : on<eng::RoomElem>(storey)) areas.push_back(room->getArea());
      // Clear size between the wall faces: a room 10 wide from axis to axis has 9.5 * 11.5 =
      // 109.25.
      for (const std::vector<double>& x : *storey.lines)
        for (std::size_t i = 1; i < x.size(); ++i) wanted.push_back((x[i] - x[i - 1] - kThick) * (kDepth - kThick));
      // Sorted because the model need not list its rooms in the order of the plan.
      std::ranges::sort(areas), std::ranges::sort(wanted);
      ASSERT_EQ(areas.size(), wanted.size());
      for (std::size_t i = 0; i < areas.size(); ++i) EXPECT_NEAR(areas[i], wanted[i], 1e-5);

      double volume = 0;
      int doors = 0;
      for (const eng::VWall* wall : on<eng::VWall>(storey)) {
        volume += wall->getVolume();
        EXPECT_NEAR(wall->getFoot(), storey.level->get_Elevation(), 1e-6);
      }
      document->native().each<eng::FamilyInstance>(
          [&](const eng::FamilyInstance& e) { doors += e.levelId == storey.level->get_Id(); });
      const double length = (*storey.lines)[0].back(), rooms = double(wanted.size());
      const auto& type = static_cast<const eng::FamilySymbol&>(doorType->native());
      // The outline less the clear rooms, times the wall height, so corners and crossings count
      // once. A length of 30 with 6 rooms gives 30.5 * 24.5 - 57 * 11.5 = 91.75, and times 9 that
      // is 825.75.
      const double whole =
          ((length + kThick) * (2 * kDepth + kThick) - (2 * length - kThick * rooms) * (kDepth - kThick)) * (kHigh - 1);
      // Each room has one door, whose hole goes through the full thickness of the wall.
      EXPECT_NEAR(volume, whole - rooms * type.width * type.height * kThick, 1e-4);
      EXPECT_EQ(doors, int(rooms));
    }
  }
  void work() {
    check();
    for (int step = 0; step < 10 && !HasFailure(); ++step) {
      // Two of the seven deeds move a partition. The last one takes a step back and does it again,
      // so the plan needs no change.
      const int what = int(random() % 7);
      SCOPED_TRACE("step " + std::to_string(step) + ", deed " + std::to_string(what));
      if (what <= 1) movePartition();
      else if (what == 2) copyUp();
      else if (what == 3) repeatAsGroup();
      else if (what == 4) raise();
      else if (what == 5) saveAndOpen();
      else if (document->native().undo()) { ASSERT_TRUE(document->native().redo()); }
      check();
    }
  }
};

TEST_P(Offices, HaveTheListsOfTheirPlanAtTheOrigin) {
  begin(false);
  work();
}
// The same seeds lead to the same plan and deeds as at the origin, so a failure here alone points
// to the site.
TEST_P(Offices, HaveTheSameListsOnTheirSite) {
  begin(true);
  work();
}
INSTANTIATE_TEST_SUITE_P(Any, Offices, testing::Range(0, 12));

}  // namespace
