// What it costs to move a grid on which other elements hang, in small and in large plans.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/dimensions/equations.h"
#include "engine/dimensions/kinds.h"
#include "engine/document/UndoScope.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel::Engine;

struct Plan {
  static constexpr int kGrids = 40, kHeld = 500;
  ADocument& document;
  std::vector<ElementId> grids, walls;

  ElementId lock(ElementId a, ElementId b) {
    // Needs an open transaction. Two references leave one segment, index 0; locking it keeps their
    // distance along x.
    const ElementId id = LinearDimString::create(document, {{}, {1, 0, 0}}, {{{a}, {}}, {{b}, {}}}, {});
    document.edit(document.at<LinearDimString>(id))->setSegLocked(0, true);
    return id;
  }
  // wallCount must be at least kHeld, since the first 500 walls are the ones that get locked.
  Plan(TarsilApplication& application, int wallCount, bool chained) : document(application.newDocument()) {
    Transaction t(document);
    t.start();
    const ElementId level = document.add<Level>()->id();
    const auto type = document.add<WallType>();
    type->layers = {{0.5, {}}};
    const ElementId typeId = type->id();
    for (int i = 0; i < kGrids; ++i)
      grids.push_back(Grid::create(document, geo::Curve::line({i * 25., -9, 0}, {i * 25., 9, 0})));
    for (int i = 0; i < wallCount; ++i) {
      // Wall 47 goes to x = 7 * 25 + 5 = 180 and y = 1 * 15 = 15: five feet beside grid 7, in the
      // second row.
      const double x = i % kGrids * 25. + 5, y = i / kGrids * 15.;
      const auto w = document.add<VWall>();
      w->axis = geo::Curve::line({x, y, 0}, {x, y + 10, 0});
      w->typeId = typeId;
      w->levelId = level;
      walls.push_back(w->id());
    }
    // The same remainder that placed the wall picks its grid, so grid 7 holds walls 7, 47 and so
    // on up to 487: 13 of them.
    for (int i = 0; i < kHeld; ++i) lock(grids[std::size_t(i % kGrids)], walls[std::size_t(i)]);
    // 39 locks between neighbours: whichever grid is moved, all 40 and their walls have to follow.
    for (int i = 1; chained && i < kGrids; ++i) lock(grids[std::size_t(i - 1)], grids[std::size_t(i)]);
    t.commit();
  }
  double place(ElementId wall) { return document.at<VWall>(wall).axis->from().x; }
  // Moves elements and commits, so many times. Gives milliseconds for each; the first one fills what is kept.
  double move(const std::vector<ElementId>& ids) {
    constexpr int times = 20;
    // Wall 7 hangs on grid 7 and goes along in both kinds of plan. Its place is read anew for each
    // call, as the plan is never moved back.
    const double before = place(walls[7]);
    const auto step = [&] {
      Transaction t(document);
      t.start();
      ElementTransformUtils::moveElements(document, ids, XYZ(0.25, 0, 0));
      if (t.commit() != TransactionStatus::Committed) std::abort();
    };
    step();
    const double all = once([&] {
      for (int i = 1; i < times; ++i) step();
    });
    // Twenty steps of 0.25 must bring it 5 feet on; otherwise the locks did not carry it and the
    // time means nothing.
    if (std::abs(place(walls[7]) - before - times * 0.25) > 1e-6) std::abort();
    return all / (times - 1);
  }
};

int main() {
  TarsilApplication application;
  for (const bool chained : {false, true}) {
    std::printf(chained ? "40 grids in a locked chain: all and 500 walls go along\n"
                        : "40 free grids: 13 walls go along\n");
    for (const int count : {500, 10'000, 100'000}) {
      Plan plan(application, count, chained);
      std::vector<ElementId> all;  // that go along
      for (int i = 0; i < Plan::kHeld; ++i)
        if (chained || i % Plan::kGrids == 7) all.push_back(plan.walls[std::size_t(i)]);
      // By hand means 500 walls and 40 grids in the chain, 13 walls and one grid without it.
      if (chained) all.insert(all.end(), plan.grids.begin(), plan.grids.end());
      else all.push_back(plan.grids[7]);
      const std::string what = "  moved and committed among " + std::to_string(count) + " walls, all by hand";
      compareTimes(
          what.c_str(), 2, 9, [&] { return plan.move({plan.grids[7]}); }, [&] { return plan.move(all); });
    }
  }
  const auto chain = [](int links) {
    std::vector<Equation> all;
    for (int i = 0; i < links; ++i) all.push_back({{{i, 1}, {i + 1, -1}}, 1});
    return once([&] { solve(all, links + 1, links); });
  };
  // Both sides solve 100,000 equations. Work that grew with the square of the length would give a
  // ratio of 10, far beyond 2.
  compareTimes(
      "a chain of 100,000 equations, ten of 10,000", 2, 5, [&] { return chain(100'000); },
      [&] {
        double sum = 0;
        for (int i = 0; i < 10; ++i) sum += chain(10'000);
        return sum;
      });
  return beyond;
}
