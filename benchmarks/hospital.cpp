// What storeys cost that lie above each other: one change to a hospital, in the middle of few storeys and of many, and
// what is said of all of it. The program fails when a change is dearer in the higher house, or the whole grows faster
// than its storeys. Usage: bench_hospital [storeys] [folder, into which it then writes files to compare]
#include <cstdlib>
#include <string>
#include "benchmarks/Project.h"
#include "engine/drawing/draw.h"
#include "engine/drawing/paint.h"
#include "engine/exchange/exportGbxml.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/views/Page.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Room.h"

// Five rows of rooms along two corridors; each room has a door, a chair and a tag.
struct Hospital : Project {
  static constexpr int kAcross = 30;
  static constexpr double kHigh = 12, kWide = 12, kLong = kAcross * kWide;
  struct Storey {
    Ref<Level> level;
    Ref<ViewPlan> plan;
    Ref<Wall> corridor;
    std::vector<Ref<Wall>> walls;
    std::vector<ElementId> rooms;
  };
  const int count;
  std::vector<Storey> storeys{};
  const Ref<WallType> wallType = [&] {
    ElementId found;
    model.elements().each(eng::classOf<eng::WallType>(), [&](const eng::Element& e) {
      if (e.getName() == "Inner wall 5 in") found = e.id();
    });
    return wrap<WallType>(model.find(found));
  }();

  Hospital(eng::TarsilApplication& application, int high) : Project(application), count(high) {
    while (int(storeys.size()) < count) change([&] { storeys.push_back(build(int(storeys.size()))); });
  }
  Storey build(int number) {
    const double z = number * kHigh;
    Storey s{create->NewLevel(z), {}, {}, {}, {}};
    s.plan = create->NewViewPlan("Storey " + std::to_string(number), s.level, ViewPlanType::FloorPlan);
    const auto wall = [&](double x, double y, double x2, double y2) {
      s.walls.push_back(
          create->NewWall(Line::get_Bound({x, y, z}, {x2, y2, z}), wallType, s.level, kHigh, 0, false, false));
      return s.walls.back();
    };
    for (const double y : {0, 40, 80, 96}) wall(0, y, kLong, y);
    const double rows[]{0, 24, 40, 64, 80}, doors[]{16, 24, 56, 64, 80};
    for (const double y : {56, 16, 24, 64}) s.corridor = wall(0, y, kLong, y);
    for (const double y : rows)
      for (int i = 0; i <= kAcross; ++i) wall(i * kWide, y, i * kWide, y + 16);
    for (const double x : {0.0, kLong})
      for (const double y : {16, 56}) wall(x, y, x, y + 8);
    const auto wallAt = [&](double y) {
      return *std::find_if(s.walls.begin(), s.walls.end(), [&](const Ref<Wall>& w) {
        const auto& axis = model.at<eng::VWall>(w->get_Id()).axis;
        return axis->from().y == y && axis->to().y == y;
      });
    };
    for (int row = 0; row < 5; ++row) {
      const Ref<Wall> along = wallAt(doors[row]);
      for (int i = 0; i < kAcross; ++i) {
        const double x = i * kWide + 6, y = rows[row] + 8;
        create->NewFamilyInstance({x, doors[row], z}, door, along, s.level, StructuralType::NonStructural);
        create->NewFamilyInstance({x + 2, y, z}, chair, s.level, StructuralType::NonStructural);
        const Ref<Architecture::Room> room = create->NewRoom(s.level, UV(x, y));
        create->NewRoomTag(room, UV(x, y), s.plan);
        s.rooms.push_back(room->get_Id());
      }
    }
    return s;
  }
  const Storey& middle() const { return storeys[std::size_t(count / 2)]; }
  double areas() const {
    double sum = 0;
    for (const ElementId id : middle().rooms) sum += model.at<eng::RoomElem>(id).getArea();
    return sum;
  }
  eng::Drawing draw(const Ref<View>& view) const {
    return eng::draw(eng::takePage(model.at<eng::DBView>(view->get_Id())));
  }
};

struct Step {
  const char* name;
  void (*change)(Hospital&);
  void (*ask)(Hospital&);
  double limit = 1.5;
};
static void moveCorridor(Hospital& h) { Utils::MoveElement(h.document, h.middle().corridor->get_Id(), {0, 0.5, 0}); }
static const Step steps[] = {
    {"move a corridor wall with 30 doors", moveCorridor, [](Hospital&) {}},
    {"and ask for the areas beside it", moveCorridor, [](Hospital& h) { keep(h.areas()); }},
    {"give a storey's walls another type, and ask for areas",
     [](Hospital& h) {
       const auto type = as<WallType>(h.wallType->Duplicate("Another"));
       for (const Ref<Wall>& w : h.middle().walls) w->set_WallType(type);
     },
     [](Hospital& h) { keep(h.areas()); }},
    {"build another storey", [](Hospital& h) { h.build(h.count); }, [](Hospital&) {}},
    {"draw a plan again", moveCorridor, [](Hospital& h) { keep(h.draw(h.middle().plan).points.size()); }},
    {"collect what a plan shows", moveCorridor,
     [](Hospital& h) {
       keep(New<FilteredElementCollector>(h.document, h.middle().plan->get_Id())->ToElementIds().size());
     }},
};

static void writeFiles(Hospital& h, const std::string& folder) {
  for (const int i : {0, h.count / 2, h.count - 1})
    eng::writeSvg(folder + "/plan" + std::to_string(i) + ".svg", h.draw(h.storeys[std::size_t(i)].plan));
  eng::exportGbxml(h.model, folder + "/hospital.xml");
  h.change([&] { h.document->Export(folder, "hospital.ifc", New<IFCExportOptions>()); });
}

int main(int argc, char** argv) {
  const int high = argc > 1 ? std::atoi(argv[1]) : 50, low = std::max(2, high / 10);
  eng::TarsilApplication application;
  apiInitialise();
  std::vector<Hospital> houses;
  houses.reserve(2);
  for (const int count : {low, high})
    std::printf("%3d storeys built in %9.1f ms\n", count, once([&] { houses.emplace_back(application, count); }));
  std::printf("%-56s %9d %9d   storeys (ms, the median)\n", "one change in the middle", low, high);
  constexpr int kRounds = 5;
  for (const Step& step : steps) {
    std::vector<double> times[2];
    for (int round = -1; round < kRounds; ++round)  // the first one makes what is kept from then on
      for (int i = 0; i < 2; ++i) {
        Hospital& h = houses[std::size_t(i)];
        const double time = h.change([&] { step.change(h); }) + once([&] { step.ask(h); });
        h.model.undo();
        if (round >= 0) times[i].push_back(time);
      }
    for (auto& all : times) std::nth_element(all.begin(), all.begin() + kRounds / 2, all.end());
    const double a = times[0][kRounds / 2], b = times[1][kRounds / 2];
    std::printf("%-56s %9.2f %9.2f   ratio %5.2f %s %.2f\n", step.name, a, b, b / a,
                b / a > step.limit ? "BEYOND" : "of", step.limit);
    std::fflush(stdout);
    beyond += b / a > step.limit;
  }
  if (argc > 2) writeFiles(houses[1], argv[2]);
  return beyond > 0;
}
