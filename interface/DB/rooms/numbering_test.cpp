// Rooms are numbered by where they lie, and lie where their points are, whatever has happened to the plan before.
#include <random>
#include "interface/DB/elements/Collections.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Architecture::Room;

struct NumberedRooms : TestModel {
  using Places = std::map<std::string, std::pair<long, long>>;  // a hundredth of a foot
  static Places fill(const Ref<Document>& plan) {
    Places places;
    Transaction t(plan, "Fill");
    t.Start();
    const Ref<Level> ground = wrap<Level>(plan->native().only<eng::Level>());
    for (const Ref<Element>& e : plan->get_Create()->NewRooms(ground)) {
      const XYZ at = as<LocationPoint>(e->get_Location())->get_Point();
      places[std::string(as<Room>(e)->get_Number())] = {std::lround(at.get_X() * 100), std::lround(at.get_Y() * 100)};
    }
    t.RollBack();
    return places;
  }

  // A house that is divided step by step. Somebody looks at it after each.
  template<class Look> Ref<Document> divide(unsigned seed, Look look) {
    std::mt19937 random(seed);
    const Ref<Document> plan = newProject();
    const Ref<Level> ground = wrap<Level>(plan->native().only<eng::Level>());
    std::vector<Ref<Wall>> walls;
    const auto wall = [&](double x, double y, double x2, double y2) {
      walls.push_back(plan->get_Create()->NewWall(Line::get_Bound({x, y, 0}, {x2, y2, 0}), ground, false));
    };
    const auto step = [&](auto f) {
      Transaction t(plan, "Step");
      t.Start();
      f();
      t.Commit();
      look(plan);
    };
    const auto house = [&](double x, double width, double depth) {
      wall(x, 0, x, depth), wall(x, depth, x + width, depth);
      wall(x + width, depth, x + width, 0), wall(x + width, 0, x, 0);
    };
    step([&] {
      for (int i = 0; i < 12; ++i)
        house(100 + 20 * i, 10, 10);  // neighbours: a change is only a small part of the plan
      house(0, 80, 60);
    });
    const std::size_t outer = walls.size();
    for (int i = 0; i < 8; ++i) {
      if (i == 4) {  // it stands open for a while
        step([&] { plan->Delete(walls[outer - 1]); });
        step([&] { wall(80, 0, 0, 0); });
        std::swap(walls[outer - 1], walls.back());
        walls.pop_back();
      }
      step([&] {
        const double x = 8 * (1 + int(random() % 9)), y = 6 * (1 + int(random() % 9));
        switch (random() % 5) {
          case 0:
            return wall(x, 0, x, 60);
          case 1:
            return wall(0, y, 80, y);
          case 2:
            return wall(0, y, x, 60);  // across others
          case 3:
            return wall(x, y, x, 60);  // ends in the middle of a room, perhaps
          default:
            if (walls.size() == outer) return;
            const auto gone = walls.begin() + std::ptrdiff_t(outer + random() % (walls.size() - outer));
            plan->Delete(*gone);
            walls.erase(gone);
        }
      });
    }
    return plan;
  }
  Ref<Document> reopen(const Ref<Document>& plan) {
    const std::string path = testing::TempDir() + "numbered" + std::to_string(getpid()) + ".tarsil";
    std::filesystem::remove(path);
    plan->SaveAs(path);
    plan->Close(false);
    const Ref<Document> opened = application->OpenDocumentFile(path);
    std::filesystem::remove(path);
    return opened;
  }
};

TEST_F(NumberedRooms, AreTheSameAfterSavingAndOpening) {
  for (unsigned seed = 0; seed < 40; ++seed) {
    SCOPED_TRACE(seed);
    const Ref<Document> plan = divide(seed, fill);
    const Places before = fill(plan);
    const Ref<Document> opened = reopen(plan);
    EXPECT_EQ(fill(opened), before);
    opened->Close(false);
  }
}

// Walls are built on the points of rooms, and taken away again.
TEST_F(NumberedRooms, LieWhereTheyLayAfterSavingAndOpening) {
  using Sizes = std::map<std::string, std::array<long, 3>>;  // area, perimeter, and who is found at its point
  constexpr int kFine = 64;  // parts of a foot: measures of the plan lie at none of their middles
  const auto measure = [](const Ref<Document>& plan) {
    Sizes sizes;
    for (const auto& e : New<FilteredElementCollector>(plan)->OfCategory(BuiltInCategory::OST_Rooms)->ToElements()) {
      const Ref<Room> room = as<Room>(e);
      const XYZ at = as<LocationPoint>(room->get_Location())->get_Point();
      const Ref<Room> there = plan->GetRoomAtPoint({at.get_X(), at.get_Y(), 1});
      sizes[std::string(room->get_Number())] = {std::lround(room->get_Area() * kFine),
                                                std::lround(room->get_Perimeter() * kFine),
                                                there ? there->get_Id().get_IntegerValue() : 0};
    }
    return sizes;
  };
  int divided = 0;
  for (unsigned seed = 0; seed < 24; ++seed) {
    SCOPED_TRACE(seed);
    const Ref<Document> plan = divide(seed, [&](const Ref<Document>& now) {
      if (!measure(now).empty()) return;
      Transaction t(now, "Rooms where walls will be");
      t.Start();
      const Ref<Level> ground = wrap<Level>(now->native().only<eng::Level>());
      for (int i = 1; i < 10; ++i) now->get_Create()->NewRoom(ground, UV(8 * i, 6 * (i * 7 % 10)));
      t.Commit();
    });
    const Sizes before = measure(plan);
    EXPECT_EQ(before.size(), 9u);
    for (const auto& [number, size] : before) divided += size[0] > 0;
    const Ref<Document> opened = reopen(plan);
    EXPECT_EQ(measure(opened), before);
    opened->Close(false);
  }
  EXPECT_GT(divided, 2 * 24);
}
