#include "engine/walls/WallPlan.h"
#include <gtest/gtest.h>
#include <random>

using namespace Vantrel::Engine;
using namespace Vantrel::Engine::geo;

namespace {

constexpr double kWide = 0.5;
WallShape planned(int id, Vec from, Vec to, double height = 10) {
  return {ElementId(id), from, to, height, kWide / 2, {{1, kWide}}, {}, {}};
}
double volumeOf(const std::vector<WallShape>& walls) {
  double sum = 0;
  for (const WallShape& w : walls) sum += wallSolid(w)->mass().volume;
  return sum;
}

// Walls on a grid meet in corners, end in the middle of others, cross, lie on each other, and miss each other by up to
// 100 mm. What they fill is the union of their feet, each going on to the far side of what it meets, times the height.
TEST(WallPlan, NothingIsMissingOrCountedTwice) {
  std::mt19937 random(11);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  for (int round = 0; round < 400; ++round) {
    struct Plain {
      int x, y, length;
      bool isUpright;  // it runs up the plan
    };
    std::vector<Plain> plain;
    for (int i = 2 + upTo(9); i > 0; --i) plain.push_back({upTo(4), upTo(4), 1 + upTo(3), upTo(2) == 1});
    const auto isMet = [&](const Plain& w, int end) {  // by one that runs across
      const int x = w.x + (w.isUpright ? 0 : end * w.length), y = w.y + (w.isUpright ? end * w.length : 0);
      return std::any_of(plain.begin(), plain.end(), [&](const Plain& o) {
        const int along = o.isUpright ? y - o.y : x - o.x;
        return o.isUpright != w.isUpright && (o.isUpright ? o.x == x : o.y == y) && along >= 0 && along <= o.length;
      });
    };
    std::vector<WallShape> walls;
    Arrangement plan;
    for (const Plain& w : plain) {
      double ends[2], feet[2];
      for (const int end : {0, 1}) {
        const double at = (w.isUpright ? w.y : w.x) * 10 + end * w.length * 10;
        const bool met = isMet(w, end);
        ends[end] = at + (met && upTo(2) ? (upTo(47) - 23) / 100.0 : 0);
        feet[end] = at + (met ? kWide / 2 : 0) * (end ? 1 : -1);
      }
      const double beside = (w.isUpright ? w.x : w.y) * 10;
      const auto point = [&](double along, double offset) {
        return w.isUpright ? Vec2{beside - offset, along} : Vec2{along, beside + offset};
      };
      const Vec2 from = point(ends[0], 0), to = point(ends[1], 0);
      walls.push_back(planned(int(walls.size()) + 1, {from.u, from.v, 0}, {to.u, to.v, 0}));
      if (upTo(2)) std::swap(walls.back().from, walls.back().to);
      const double half = kWide / 2;
      plan.add(Ring{{point(feet[0], -half)}, {point(feet[1], -half)}, {point(feet[1], half)}, {point(feet[0], half)}},
               Arrangement::first);
    }
    double covered = 0;
    for (const Region& r : plan.regions([](int n, int) { return n > 0; })) covered += area(r);
    join(walls);
    ASSERT_NEAR(volumeOf(walls), covered * 10, 1e-4) << "round " << round << ", " << walls.size() << " walls";
  }
}

TEST(WallPlan, TheTallerWallLeadsAboveTheLowerOne) {
  const struct {
    const char* what;
    WallShape tall, low;
    double ofTall, ofLow;
  } cases[]{
      {"a corner", planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {10, 0, 0}, {10, 10, 0}, 6),
       (10 * 6 + 10.25 * 4) * kWide, 10 * 6 * kWide},
      {"one after the other", planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {10, 0, 0}, {20, 0, 0}, 6), 100 * kWide,
       60 * kWide},
      {"it ends at the lower one", planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {10, -10, 0}, {10, 10, 0}, 6),
       9.75 * 10 * kWide, 120 * kWide},
      {"they cross", planned(2, {0, 0, 0}, {10, 0, 0}), planned(1, {5, -5, 0}, {5, 5, 0}, 6), (100 - 6 * kWide) * kWide,
       60 * kWide},
      {"a low one under a bridge", planned(1, {0, 0, 4}, {10, 0, 4}), planned(2, {10, 0, 0}, {10, 10, 0}, 6),
       (10 * 2 + 10.25 * 8) * kWide, (10 * 2 + 10.25 * 4) * kWide},
  };
  for (const auto& c : cases) {
    std::vector<WallShape> walls{c.tall, c.low};
    join(walls);
    EXPECT_NEAR(wallSolid(walls[0])->mass().volume, c.ofTall, 1e-6) << c.what;
    EXPECT_NEAR(wallSolid(walls[1])->mass().volume, c.ofLow, 1e-6) << c.what;
  }
}

TEST(WallPlan, LeavesOfADoubleWallDoNotMeet) {
  std::vector<WallShape> leaves{planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {0, 0.3, 0}, {10, 0.3, 0})};
  for (WallShape& w : leaves) w.layers = {{1, 0.2}}, w.left = 0.1;
  join(leaves);
  for (const WallShape& w : leaves) EXPECT_NEAR(wallSolid(w)->mass().volume, 20, 1e-9);
}

// A wall of any size costs the same.
TEST(WallPlan, ThickAndLongWallsAreNotSearchedSquareBySquare) {
  std::vector<WallShape> walls{planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {0, 50, 0}, {1e7, 50, 0}),
                               planned(3, {0, 1e6, 0}, {10, 1e6, 0})};
  walls[2].layers = {{1, 10000}}, walls[2].left = 5000;
  for (int i = 4; i < 200; ++i) walls.push_back(planned(i, {i * 20.0, 0, 0}, {i * 20.0, 50, 0}));
  join(walls);
  EXPECT_NEAR(wallSolid(walls[2])->mass().volume, 1e6, 1e-3);
  EXPECT_NEAR(wallSolid(walls[100])->mass().volume, (50 - kWide / 2) * kWide * 10, 1e-6);
}

}  // namespace
