/*
 * Changes walls at random through 200 transactions and compares the groups of OverlappingWalls
 * with a plain comparison of each pair. It asks both for all groups and for those of the changed
 * walls only. The fixed seed makes a failure repeatable, and the step is printed with it.
 */
#include "engine/walls/checks.h"
#include <random>
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;

// Whatever has happened to the walls before, those are found that stand in another one, and no others.
TEST_F(Model, OverlappingWallsAreFoundAmidManyChanges) {
  std::mt19937 random(7);
  const auto upTo = [&](int end) { return int(random() % unsigned(end)); };
  std::vector<ElementId> walls;
  const auto place = [&](VWall& w) {
    // Whole numbers let walls share lines and ends exactly, so that touching and overlapping both
    // occur often.
    const double x = upTo(60), y = upTo(4), length = 1 + upTo(5);
    w.axis = upTo(2) ? line({x, y, 0}, {x + length, y, 0}) : line({x + length, y, 0}, {x, y, 0});
    w.typeId = type, w.levelId = level, w.baseOffset = 20 * upTo(2);
  };
  const auto meet = [&](ElementId first, ElementId second) {
    const VWall &a = at<VWall>(first), &b = at<VWall>(second);
    const auto [fromA, toA] = std::minmax({a.axis->from().x, a.axis->to().x});
    const auto [fromB, toB] = std::minmax({b.axis->from().x, b.axis->to().x});
    // Walls that only touch don't meet: for 0 to 3 and 3 to 5, 3 < 3 is false.
    return a.axis->from().y == b.axis->from().y && a.baseOffset == b.baseOffset && fromA < toB && fromB < toA;
  };
  const auto listWalls = [&] {
    walls.clear();
    document.each<VWall>([&](const VWall& e) { walls.push_back(e.id()); });
  };
  for (int step = 0; step < 200; ++step) {
    listWalls();
    Transaction t(document, "change");
    t.start();
    std::vector<ElementId> changed;
    // One to six changes. A draw of 0 makes a wall, 1 or 2 moves one and 3 deletes one; while
    // there are none, one is made.
    for (int i = upTo(6); i >= 0; --i)
      if (const int n = walls.empty() ? 0 : upTo(4); n == 0) changed.push_back(make<VWall>(place));
      else if (ElementId& one = walls[std::size_t(upTo(int(walls.size())))]; n < 3) {
        // The list dates from before the transaction, so an earlier change in this step may have
        // deleted this wall.
        if (document.find(one)) place(*document.edit(at<VWall>(one))), changed.push_back(one);
      } else if (document.find(one)) document.remove({one});
    t.commit();
    listWalls();
    const auto isFound = [](const Traces::Groups& groups, ElementId id) {
      return std::any_of(groups.begin(), groups.end(),
                         [&](const auto& g) { return std::binary_search(g.begin(), g.end(), id); });
    };
    auto& overlapping = document.overview<OverlappingWalls>();
    const Traces::Groups all = overlapping.meeting(), ofChanged = overlapping.meeting(changed);
    for (const ElementId id : walls) {
      const bool meets = std::any_of(walls.begin(), walls.end(),
                                     [&](ElementId o) { return !(o == id) && meet(id, o); });
      ASSERT_EQ(isFound(all, id), meets) << step;
      const bool asked = std::find(changed.begin(), changed.end(), id) != changed.end();
      ASSERT_TRUE(!asked || isFound(ofChanged, id) == meets) << step;
    }
    // The next step then starts from an earlier state, which its first listing picks up.
    if (step % 50 == 49) document.undo();
  }
}
