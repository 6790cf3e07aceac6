// What changes cost those who use the public classes: many small transactions, and one with many changes. Beside each
// the plainest program that can take its changes back: its walls stand in a vector, and it keeps a copy of those that
// it changes. Nobody hears of that, nothing follows from it, and no value is refused. The program fails when a ratio is
// not kept.
#include <deque>
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/templates/project.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Tarsil;
using DB::ElementId;

constexpr int kWalls = 100'000, kSteps = 3, kRuns = 9;

struct PlainWall {  // as much as a wall of the model holds
  ElementId links[10];
  int choices[8] = {};
  eng::CurvePtr axis;
  double sizes[4] = {};
  Vantrel::Arr<eng::CurvePtr> profile;
  std::string mark;
};
struct PlainModel {
  struct Change {
    int wall;
    PlainWall before;
  };
  std::vector<PlainWall> walls = std::vector<PlainWall>(kWalls);
  std::deque<std::vector<Change>> steps;
  void begin() {
    steps.emplace_back();
    if (steps.size() > kSteps) steps.pop_front();
  }
  void change(int i) {
    steps.back().push_back({i, walls[std::size_t(i)]});
    walls[std::size_t(i)].sizes[0] += 1;
  }
  void changeAll() {
    begin();
    for (int i = 0; i < kWalls; ++i) change(i);
  }
  void swap() {  // back or forth
    for (Change& c : steps.back()) std::swap(c.before, walls[std::size_t(c.wall)]);
  }
};

struct Change {
  const char* name;
  void (*make)(DB::Wall& wall, int round);
  double large, undo, small;  // what their ratios may be
};
static const Change changes[] = {
    {"pin", [](DB::Wall& wall, int round) { wall.set_Pinned(round % 2); }, 6, 15, 55},
    {"set the height of",
     [](DB::Wall& wall, int round) {
       wall.get_Parameter(DB::BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(10.0 + round);
     },
     20, 15, 80},  // walls that grow are checked for overlapping others
};

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  eng::ADocument& model = application.newDocument();
  model.setUndoLimit(kSteps);
  std::vector<Ref<DB::Wall>> walls;
  {
    eng::Transaction t(model);
    t.start();
    eng::addProjectContent(model);
    const ElementId type = model.only<eng::WallType>()->id(), level = model.only<eng::Level>()->id();
    for (int i = 0; i < kWalls; ++i) {
      const auto wall = model.add<eng::VWall>();
      const eng::geo::Vec from{i % 1000 * 12.0, i / 1000 * 12.0, 0};  // each with room around it
      wall->axis = eng::geo::Curve::line(from, from + eng::geo::Vec{8, 0, 0});
      wall->typeId = type;
      wall->levelId = level;
      walls.push_back(wrap<DB::Wall>(&*wall));
    }
    t.commit();
  }
  const Ref<DB::Document> document = DB::Document::of(model);
  PlainModel plain;
  for (int i = 0; i < kWalls; ++i)
    plain.walls[std::size_t(i)].axis =
        static_cast<const eng::VWall&>(*model.find(walls[std::size_t(i)]->get_Id())).axis;

  int round = 0;
  for (const Change& change : changes) {
    const auto each = [&] {  // a transaction for each
      ++round;
      for (const Ref<DB::Wall>& wall : walls) {
        DB::Transaction t(document, "Change");
        t.Start();
        change.make(*wall, round);
        t.Commit();
      }
    };
    const auto all = [&] {  // in one
      ++round;
      DB::Transaction t(document, "Change");
      t.Start();
      for (const Ref<DB::Wall>& wall : walls) change.make(*wall, round);
      t.Commit();
    };
    const auto undoAndRedo = [&] { model.undo(), model.redo(); };
    for (int i = 0; i <= kSteps; ++i) all(), plain.changeAll();  // from now on both work in memory that they had before
    std::printf("%s 100,000 walls\n", change.name);
    compare("  in one transaction", change.large, kRuns, all, [&] { plain.changeAll(); });
    compare("  undo and redo that", change.undo, kRuns, undoAndRedo, [&] { plain.swap(), plain.swap(); });
    compare("  each in a transaction of its own", change.small, kRuns, each, [&] {
      for (int i = 0; i < kWalls; ++i) plain.begin(), plain.change(i);
    });
  }
  return beyond > 0;
}
