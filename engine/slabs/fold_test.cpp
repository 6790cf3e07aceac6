/*
 * Tests folded slabs on one small floor: the count and names of faces, volumes, turned plans,
 * level undersides and random points. Each test starts from a fresh `Slab`, changes its points or
 * creases, and builds the solid anew with each call of `solid`, so later changes do not touch
 * solids made before.
 */
#include "engine/slabs/fold.h"

#include <gtest/gtest.h>

#include <random>

using namespace Vantrel::Engine::geo;

namespace {

// A floor 10 x 10 with a hole 2 x 2, 0.5 thick.
struct Slab {
  Region plan{{{{0, 0}, 0}, {{10, 0}, 1}, {{10, 10}, 2}, {{0, 10}, 3}},
              {{{{2, 2}, 4}, {{2, 4}, 5}, {{4, 4}, 6}, {{4, 2}, 7}}}};
  std::vector<Origin> sides;
  std::vector<FoldPoint> points;
  std::vector<std::array<int, 2>> creases{};
  // Labels run from 0 to 7 in the order of the loops, so each is also the index of its side in
  // `sides`, as `folded` expects. The corners get the tags 1 to 8.
  Slab() {
    for (const Ring& ring : {plan.outer, plan.holes[0]})
      for (const Side& s : ring) {
        sides.push_back({{}, s.label + 1, 0, Role::side});
        points.push_back({s.label + 1, s.at, 0});
      }
  }
  SolidPtr solid(Underside underside = Underside::Folded) const {
    return folded({&plan, 1}, sides, points, creases, 3, 0.5, underside);
  }
};

TEST(Fold, PointsAndCreasesLiftASlab) {
  Slab slab;
  // Eight sides, one upper and one lower face.
  EXPECT_EQ(slab.solid()->faces(), 10);
  slab.points.push_back({9, {7, 7}, 1});
  EXPECT_NEAR(slab.solid()->outline().max.z, 4, 1e-9);
  EXPECT_NEAR(slab.solid()->mass().volume, 96 * 0.5, 1e-6);  // upright it is as thick as before
  slab.points = Slab().points;
  slab.points.push_back({9, {5, 0}, 1});  // a ridge across
  slab.points.push_back({10, {5, 10}, 1});
  // Creases hold indexes, not tags: 8 and 9 are the two points added behind the eight corners.
  slab.creases = {{8, 9}};
  const SolidPtr roof = slab.solid();
  EXPECT_NEAR(roof->mass().volume, 96 * 0.5, 1e-6);
  std::size_t tops = 0;
  for (int f = 0; f < roof->faces(); ++f) tops += roof->origin(f).role == Role::end;
  EXPECT_GT(tops, 2u);  // the corners of the hole stayed where they were
}

// A drive whose edge is lifted, and a valley across a flat roof, at any angle to the axes.
TEST(Fold, IsTheSameHoweverItLies) {
  for (int degree = 0; degree < 360; degree += 7) {
    const double turn = degree * kPi / 180, c = std::cos(turn), s = std::sin(turn);
    // Turned about the origin and moved by 412 along u, so that rounding far from the origin is
    // tried as well.
    const auto turned = [&](Vec2 p) { return Vec2{412 + p.u * c - p.v * s, p.u * s + p.v * c}; };
    Slab slab;
    slab.points.push_back({9, {10, 3.3}, 1});
    slab.points.push_back({10, {10, 6.1}, 1});
    slab.points.push_back({11, {0, 3.3}, 0});
    // From (10, 3.3) to (0, 3.3), which leads through the hole between v = 2 and 4.
    slab.creases = {{8, 10}};
    // The tags run from 58 to 106, clear of those above. The offsets go from 0 to 6/9: i = 5, j =
    // 1 gives 25 % 7 = 4, so 4/9.
    for (int i = 5; i < 10; ++i)  // levelled in a grid
      for (int j = 1; j < 10; ++j) slab.points.push_back({7 + i * 10 + j, {double(i), double(j)}, i * i * j % 7 / 9.0});
    const double before = slab.solid()->mass().volume, surface = slab.solid()->totalArea();
    for (Ring* ring : {&slab.plan.outer, &slab.plan.holes[0]})
      for (Side& side : *ring) side.at = turned(side.at);
    for (FoldPoint& p : slab.points) p.at = turned(p.at);
    SolidPtr solid;
    ASSERT_NO_THROW(solid = slab.solid()) << degree;
    EXPECT_NEAR(solid->mass().volume, before, 1e-3) << degree;
    EXPECT_NEAR(solid->totalArea(), surface, 1e-3) << degree;
  }
}

TEST(Fold, MayStayLevelBelow) {
  Slab slab;
  slab.points.push_back({9, {7, 7}, 1});
  const SolidPtr folded = slab.solid(), level = slab.solid(Underside::Level);
  // The underside stays at 3 - 0.5, whatever is lifted above it.
  EXPECT_NEAR(level->outline().min.z, 2.5, 1e-9);
  EXPECT_NEAR(level->outline().max.z, 4, 1e-9);
  const auto under = [](const SolidPtr& s) {
    int all = 0;
    for (int f = 0; f < s->faces(); ++f) all += s->origin(f).role == Role::start;
    return all;
  };
  EXPECT_GT(under(folded), 1);
  EXPECT_EQ(under(level), 1);
  EXPECT_GT(level->mass().volume, folded->mass().volume + 5);
  // Sunk by the whole thickness, the point leaves a depth of 0.
  slab.points.back().offset = -0.5;
  EXPECT_THROW(slab.solid(Underside::Level), GeometryError);
}

TEST(Fold, ClosesWithAnyPoints) {
  // A fixed seed, so a round that fails can be repeated.
  std::mt19937 random(3);
  for (int round = 0; round < 500; ++round) {
    SCOPED_TRACE(round);
    Slab slab;
    for (FoldPoint& p : slab.points) p.offset = double(random() % 100) / 50;
    for (int i = 0; i < 20; ++i) {
      const Vec2 at{double(random() % 11), double(random() % 11)};
      // Places are whole numbers and come up again; a second point at the same place is skipped.
      const auto there = [&](const FoldPoint& p) { return length(p.at - at) < 0.1; };
      const bool inHole = at.u >= 2 && at.u <= 4 && at.v >= 2 && at.v <= 4;
      // Tags so far are 1 to the number of points, so the next one is free.
      if (!inHole && std::none_of(slab.points.begin(), slab.points.end(), there))
        slab.points.push_back({int(slab.points.size()) + 1, at, double(random() % 100) / 50});
    }
    EXPECT_NEAR(slab.solid()->mass().volume, 96 * 0.5, 1e-6);
  }
}

}  // namespace
