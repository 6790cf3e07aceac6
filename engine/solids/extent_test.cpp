/*
 * Checks boxes against values worked out by hand, for arcs and for a block under two nested
 * transformations.
 */
#include "engine/solids/extent.h"
#include <gtest/gtest.h>
#include "engine/solids/make.h"

using namespace Vantrel::Engine::geo;

static void expectBox(const Extent& e, Vec min, Vec max) {
  EXPECT_TRUE(near(e.min, min) && near(e.max, max))
      << e.min.x << " " << e.min.y << " " << e.min.z << "; " << e.max.x << " " << e.max.y << " " << e.max.z;
}

TEST(Extent, ReachesWhereACurveTurnsBack) {
  const Frame upright{{5, 0, 0}, {1, 0, 0}, {0, 0, 1}};
  Extent arc;
  arc.add(Curve::arc(upright, 2, kPi / 4, 5 * kPi / 4));
  // The arc runs from 45 to 225 degrees: it turns at the top, z = 2, and at the left, x = 5 - 2 =
  // 3, while its ends give 5 + s and -s.
  const double s = std::sqrt(2);
  expectBox(arc, {3, 0, -s}, {5 + s, 0, 2});
  Extent many;
  many.add(Curve::arc(upright, 2, 4 * kPi + 0.1, 4 * kPi + 0.2));
  expectBox(many, {5 + 2 * std::cos(0.2), 0, 2 * std::sin(0.1)}, {5 + 2 * std::cos(0.1), 0, 2 * std::sin(0.2)});
}

TEST(Extent, FollowsPlacedShapes) {
  EXPECT_TRUE(Extent().isEmpty());
  const Vec foot[]{{0, 0, 0}, {4, 0, 0}, {4, 2, 0}, {0, 2, 0}};
  const SolidPtr block = extrude(std::array{CurveLoop::polygon(foot, ElementId(1))}, {0, 0, 1}, 3);
  const auto symbol = std::make_shared<const Rep>(Rep{{Node{block}}});
  const Trf turned = Trf::turn({0, 0, 0}, {0, 0, 1}, kPi / 2);
  Extent placed;
  // Turned, the 4 by 2 foot covers x from -2 to 0 and y from 0 to 4; the move then adds 10 to x.
  placed.add(Rep{{Node{Instance{ElementId(0), ElementId(2), turned, symbol}}}}, Trf::move({10, 0, 0}));
  expectBox(placed, {8, 0, 0}, {10, 4, 3});
}
