/*
 * Holds the planar combination against the solid kernel on random bodies, then a union of a
 * thousand boxes against numbers known beforehand. A round draws a first body and one to four
 * tools from one generator with a fixed seed, combines them in all three ways and compares one of
 * these with the kernel by volume, area and face origins. Since the bodies come out of one
 * sequence, an added draw changes those that follow.
 */
#include "engine/solids/combinePlanar.h"
#include <gtest/gtest.h>
#include <random>
#include <set>
#include "runtime/rounds.h"

using namespace Vantrel::Engine::geo;

namespace {

// Bodies whose faces often lie in common planes, as those of buildings do; some are notched, some stand askew.
class Bodies {
  std::mt19937 random_{5};
  int upTo(int n) { return int(random_() % unsigned(n)); }

public:
  SolidPtr next(int id) {
    const double x = upTo(5), y = upTo(5), z = upTo(4), w = 1 + upTo(4), d = 1 + upTo(4);
    std::vector<Vec> foot{{x, y, z}, {x + w, y, z}, {x + w, y + d, z}, {x, y + d, z}};
    // One in three loses the quarter at its far corner and becomes an L.
    if (upTo(3) == 0)
      foot = {foot[0], foot[1], {x + w, y + d / 2, z}, {x + w / 2, y + d / 2, z}, {x + w / 2, y + d, z}, foot[3]};
    const SolidPtr upright = extrude(std::array{CurveLoop::polygon(foot, ElementId(id))}, {0, 0, 1}, 1 + upTo(4));
    if (upTo(4) > 0) return upright;
    // The axis always has 1 as its y before it is made a unit, so it can't be zero.
    return upright->transformed(Trf::turn({2, 2, 2}, unit({double(upTo(3)), 1, double(upTo(3))}), 0.1 * (1 + upTo(9))));
  }
  int count() { return 1 + upTo(4); }
};

struct Measures {
  double volume = 0, area = 0;
  std::multiset<Origin> origins;
};
Measures measure(const SolidPtr& s) {
  // An intersection may leave nothing, which then counts as zero volume and area without origins.
  if (!s || s->faces() == 0) return {};
  return {s->mass().volume, s->totalArea(), {s->origins.begin(), s->origins.end()}};
}

}  // namespace

TEST(PlanarCombination, GivesWhatTheKernelGives) {
  Bodies bodies;
  int compared = 0;
  const int all = Vantrel::rounds(60);
  for (int i = 0; i < all; ++i) {
    const SolidPtr first = bodies.next(1);
    std::vector<SolidPtr> tools;
    for (int n = bodies.count(); n > 0; --n) tools.push_back(bodies.next(10 + n));
    const auto combined = [&](Combine how) { return measure(combinePlanar(*first, tools, how)); };
    // The order has to be that of the values of Combine, as how indexes this array below.
    const std::array ours{combined(Combine::unite), combined(Combine::subtract), combined(Combine::intersect)};
    // What subtracting leaves and what intersecting keeps make up the first body, which needs no
    // kernel to check.
    EXPECT_NEAR(ours[1].volume + ours[2].volume, first->mass().volume, 1e-6) << i;
    const auto how = Combine(i % 3);
    const Measures& own = ours[std::size_t(how)];
    const auto kernels = [&](Combine how) { return measure(kernel::combine(*first, tools, how)); };
    Measures its;
    try {  // some of them are too hard for it: it gives up, or what it takes and what it leaves do not add up
      its = kernels(how);
      if (std::abs(own.volume - its.volume) > 1e-6 &&
          std::abs(kernels(Combine::subtract).volume + kernels(Combine::intersect).volume - first->mass().volume) >
              1e-6)
        continue;
    } catch (const GeometryError&) { continue; }
    ++compared;
    EXPECT_NEAR(own.volume, its.volume, 1e-6) << i;
    EXPECT_NEAR(own.area, its.area, 1e-5) << i;
    EXPECT_LE(own.origins.size(), its.origins.size()) << i;  // it also parts faces where another one touches them
    EXPECT_EQ(std::set(own.origins.begin(), own.origins.end()), std::set(its.origins.begin(), its.origins.end())) << i;
  }
  EXPECT_GT(compared, all * 4 / 5);
}

TEST(PlanarCombination, TakesHundredsAtOnce) {
  std::vector<SolidPtr> rows;
  const auto box = [](double x, double y, double size) {
    const std::vector<Vec> foot{{x, y, 0}, {x + size, y, 0}, {x + size, y + size, 0}, {x, y + size, 0}};
    return extrude(std::array{CurveLoop::polygon(foot, ElementId(int(x * 100 + y)))}, {0, 0, 1}, 1);
  };
  for (int x = 0; x < 40; ++x)
    for (int y = 0; y < 25; ++y) rows.push_back(box(x, 2 * y, 1));  // 25 rows of boxes that touch
  const SolidPtr all = combine(*rows[0], std::span(rows).subspan(1), Combine::unite);
  EXPECT_NEAR(all->mass().volume, 1000, 1e-6);
  // Boxes touch along x, while rows stand 1 apart, so each row becomes one box with 6 faces.
  EXPECT_EQ(all->faces(), 25 * 6);
}
