// Rooms are numbered by where they lie, whatever has happened to the plan before.
#include <random>
#include "interface/DB/elements/Collections.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Room.h"
#include "interface/testModel.h"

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
};

TEST_F(NumberedRooms, AreTheSameAfterSavingAndOpening) {
  const std::string path = testing::TempDir() + "numbered" + std::to_string(getpid()) + ".tarsil";
  for (unsigned seed = 0; seed < 12; ++seed) {
    SCOPED_TRACE(seed);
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
      fill(plan);
    };
    step([&] { wall(0, 0, 0, 60), wall(0, 60, 80, 60), wall(80, 60, 80, 0), wall(80, 0, 0, 0); });
    for (int i = 0; i < 8; ++i)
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
            if (walls.size() == 4) return;
            const auto gone = walls.begin() + 4 + std::ptrdiff_t(random() % (walls.size() - 4));
            plan->Delete(*gone);
            walls.erase(gone);
        }
      });
    const Places before = fill(plan);
    std::filesystem::remove(path);
    plan->SaveAs(path);
    plan->Close(false);
    const Ref<Document> opened = application->OpenDocumentFile(path);
    EXPECT_EQ(fill(opened), before);
    opened->Close(false);
  }
  std::filesystem::remove(path);
}
