/*
 * Builds sets of walls, has join() cut them, and holds the volumes of their solids against numbers
 * found another way: by hand for single joints, from a union of rectangles for plans on a grid, or
 * from a second set that is mirrored, moved or simpler. Two tests ask a WallPlan directly who
 * meets whom. Where no exact result is at hand, fitTogether() checks that a joint has no hole,
 * fills nothing twice and lets thin walls reach another. Random cases come from fixed seeds, so a
 * round that fails will fail again.
 */
#include "engine/walls/WallPlan.h"
#include <gtest/gtest.h>
#include <random>

using namespace Vantrel::Engine;
using namespace Vantrel::Engine::geo;

namespace {

// At the usual height of 10, each unit of length is worth a volume of 5.
constexpr double kWide = 0.5;
// Half the width lies to the left, so the line runs in the middle, and turning the wall round
// changes nothing.
WallShape planned(int id, Vec from, Vec to, double height = 10) {
  return {ElementId(id), from, to, height, kWide / 2, {{1, kWide}}, {}, {}};
}
// Each wall is counted by itself, so what two of them fill shows up twice.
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
    // Two to ten walls, each 10 to 30 long, with corners on a grid of 4 by 4 points that lie 10
    // apart.
    for (int i = 2 + upTo(9); i > 0; --i) plain.push_back({upTo(4), upTo(4), 1 + upTo(3), upTo(2) == 1});
    const auto isMet = [&](const Plain& w, int end) {  // by one that runs across
      const int x = w.x + (w.isUpright ? 0 : end * w.length), y = w.y + (w.isUpright ? end * w.length : 0);
      return std::any_of(plain.begin(), plain.end(), [&](const Plain& o) {
        // How far along the other wall the point lies; its two ends count as met too, which makes
        // corners.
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
        // Half of the ends that meet something are moved by up to 0.23 either way, less than
        // kMiss. Ends that meet nobody stay put, as moving them would change the area expected.
        ends[end] = at + (met && upTo(2) ? (upTo(47) - 23) / 100.0 : 0);
        // The foot goes to the far side of the wall it meets, wherever the line was moved to. Two
        // walls of 10 in a corner cover 2 * 10.25 * 0.5 - 0.25 = 10.
        feet[end] = at + (met ? kWide / 2 : 0) * (end ? 1 : -1);
      }
      const double beside = (w.isUpright ? w.x : w.y) * 10;
      const auto point = [&](double along, double offset) {
        // The left of a wall that runs up the plan is towards smaller x, hence the minus.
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
    // Any number of feet over a region counts once, so this is the area of their union.
    for (const Region& r : plan.regions([](int n, int) { return n > 0; })) covered += area(r);
    join(walls);
    ASSERT_NEAR(volumeOf(walls), covered * 10, 1e-4) << "round " << round << ", " << walls.size() << " walls";
  }
}

// Walls of several storeys, some of which reach through others, are put, moved and taken out. Who meets whom is the
// same when all of them are a hundred times as low, and lie in one piece of the grid.
TEST(WallPlan, NeighboursAreFoundAtEachHeight) {
  // Heights shrink by one factor, so the shares that meets() compares stay the same.
  constexpr double kLower = 0.01;
  std::mt19937 random(5);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  WallPlan tall, low;
  constexpr int kWalls = 60;
  // Ids, not numbers, as only these mean the same wall in both plans whatever their insides look
  // like.
  const auto idsOf = [](const WallPlan& plan, ElementId wall, int end) {
    const WallPlan::Meeting m = plan.meetingAt(wall, end);
    std::vector<ElementId> all;
    for (const WallEnd e : m.ends) all.push_back(plan[e.wall].id);
    for (const int w : m.passing) all.push_back(plan[w].id);
    return all;
  };
  const auto overlapping = [](const WallPlan& plan, ElementId wall) {
    std::vector<ElementId> all = plan.overlapping(*plan.find(wall));
    // Sorted, since overlapping() lists walls as the search finds them, and that order may differ
    // between the plans.
    std::sort(all.begin(), all.end());
    return all;
  };
  int met = 0;
  for (int step = 0; step < 600; ++step) {
    // Only 60 ids for 600 steps, so most of the time a wall is put again in another place, which
    // moves it.
    WallPlace place{ElementId(1 + upTo(kWalls)), ElementId(100 + upTo(3))};
    place.line = {{upTo(4) * 10.0, upTo(4) * 10.0}, {}};
    const double length = (1 + upTo(3)) * 10;
    place.line.to = place.line.from + (upTo(2) ? Vec2{length, 0} : Vec2{0, length});
    place.left = 0.25, place.width = 0.5;
    // Storeys are 12 high. One wall in four is 30 high and reaches through two and a half of them.
    place.base = upTo(6) * 12, place.top = place.base + (upTo(4) ? 12 : 30);
    // One step in five takes a wall out, which may not be there at all.
    if (upTo(5)) {
      tall.put(place);
      place.base *= kLower, place.top *= kLower;
      low.put(place);
    } else tall.remove(place.id), low.remove(place.id);
    // All walls are compared after each tenth step.
    for (int i = 1; i <= kWalls && step % 10 == 9; ++i) {
      const ElementId id(i);
      ASSERT_EQ(!tall.find(id), !low.find(id));
      if (!tall.find(id)) continue;
      for (const int end : {0, 1}) {
        ASSERT_EQ(idsOf(tall, id, end), idsOf(low, id, end)) << "step " << step;
        met += idsOf(tall, id, end).size() > 1;
      }
      ASSERT_EQ(overlapping(tall, id), overlapping(low, id)) << "step " << step;
    }
  }
  // Without this, the test would also pass if nobody ever met.
  EXPECT_GT(met, 100);
}

TEST(WallPlan, WallsOfTwoLevelsMeetWhereTheyStandBesideEachOther) {
  const struct {
    const char* what;
    double base, top;  // beside one from 0 to 30 on another level, and beside one from 0 to 10
    bool meetsFacade, meetsStorey;
  } cases[]{
      {"upstairs", 10, 20, true, false},       {"upstairs, over the edge of the slab", 9, 20, true, false},
      {"on a split level", 3, 13, true, true}, {"half a storey up", 5, 15, true, false},
      {"a parapet", 29, 32, false, false},     {"a plinth", 0, 2, true, true},
  };
  for (const auto& c : cases)
    for (const double top : {30.0, 10.0}) {
      WallPlan plan;
      const auto put = [&](int id, Vec2 to, double from, double up) {
        // Each wall has a level of its own, so meets() has to decide by the heights alone.
        WallPlace place{ElementId(id), ElementId(100 + id), {}, {{}, to}};
        place.left = 0.25, place.width = 0.5, place.base = from, place.top = up;
        plan.put(place);
      };
      // Both start in one point at a right angle. Over the edge of the slab, 9 to 20 shares 1 with
      // 0 to 10, too little of 10, but all its 11 with the facade. The parapet shares 1 of its 3
      // with the facade, below 0.55 * 3; the plinth shares all of its 2.
      put(1, {20, 0}, 0, top), put(2, {0, 20}, c.base, c.top);
      EXPECT_EQ(plan.meetingAt(ElementId(2), 0).ends.size() > 1, top > 10 ? c.meetsFacade : c.meetsStorey) << c.what;
    }
}

TEST(WallPlan, TheTallerWallLeadsAboveTheLowerOne) {
  const struct {
    const char* what;
    WallShape tall, low;
    // In a corner of equal widths the cut runs slanting, and each wall keeps the volume of its
    // line's length. Above the low one, the tall one goes on by half a width, to 10.25. Where it
    // ends at the side of the low one, it keeps 9.75 all the way up. In the crossing the low one
    // is the elder, and the tall one loses 0.5 * 0.5 over a height of 6. The bridge shares heights
    // 4 to 6 with the low wall; outside of these each goes through.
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

// Whichever is to go through the corner, and however little it bends.
TEST(WallPlan, WallsThatNearlyRunOnKeepTheirLengths) {
  for (const double bend : {0.0, 0.001, 0.006, 0.05, -0.05})
    for (const std::size_t leader : {0, 1}) {
      std::vector<WallShape> walls{planned(1, {0, 0, 0}, {20, 0, 0}),
                                   planned(2, {20, 0, 0}, {20 + 30 * std::cos(bend), 30 * std::sin(bend), 0})};
      // Both ends are set to lead; only the one at the joint has a neighbour.
      walls[leader].leads.fill(true);
      join(walls);
      EXPECT_NEAR(wallSolid(walls[0])->mass().volume, 20 * 10 * kWide, 1e-6) << bend << ", " << leader;
      EXPECT_NEAR(wallSolid(walls[1])->mass().volume, 30 * 10 * kWide, 1e-6) << bend << ", " << leader;
    }
}

// As if the two were one: above them, the third goes through the corner.
TEST(WallPlan, WallsThatStandOnEachOtherAreMetAsOne) {
  std::vector<WallShape> walls{planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {10, 0, 0}, {10, 10, 0}, 3),
                               planned(3, {10, 0, 3}, {10, 10, 3}, 3)};
  join(walls);
  // Below 6 the corner is shared with the lower or the upper piece, and the change between them at
  // 3 leaves no trace. Only from 6 to 10 does the first wall reach 10.25.
  EXPECT_NEAR(wallSolid(walls[0])->mass().volume, (10 * 6 + 10.25 * 4) * kWide, 1e-6);
}

// Where two nearly turn back, their corner would lie far beyond the short one.
// At a slant, each ends in the other. The one that comes out goes on to its end, where glass may begin.
TEST(WallPlan, OneGoesOnWhereAnotherMeetsItShortlyBeforeItsEnd) {
  const double length = std::hypot(17, 1.7);
  // Age must not matter here: the first wall comes out of the second by about 0.25, the second
  // does not come out of the first at all.
  for (const bool isOlder : {true, false}) {
    std::vector<WallShape> walls{planned(isOlder ? 1 : 3, {0, 0, 0}, {0, 16, 0}),
                                 planned(2, {0, 15.5, 0}, {-17, 17.2, 0})};
    join(walls);
    EXPECT_NEAR(wallSolid(walls[0])->mass().volume, 16 * kWide * 10, 1e-6) << isOlder;
    // The second one stops at the near face of the first, at x = -0.25, which takes that share of
    // 17 off its length.
    EXPECT_NEAR(wallSolid(walls[1])->mass().volume, length * (1 - kWide / 2 / 17) * kWide * 10, 1e-6) << isOlder;
  }
}

TEST(WallPlan, AShortWallDrawsNoLongPointOutOfAnother) {
  std::vector<WallShape> walls{planned(1, {0, 0, 0}, {20, 0, 0}), planned(2, {20, 0, 0}, {18, 0.3, 0})};
  join(walls);
  // The walls are about 8.5 degrees apart, so a full corner would reach some 3.35 beyond the
  // joint.
  EXPECT_LT(wallSolid(walls[0])->outline().max.x, 20 + kWide);
}

TEST(WallPlan, LeavesOfADoubleWallDoNotMeet) {
  std::vector<WallShape> leaves{planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {0, 0.3, 0}, {10, 0.3, 0})};
  for (WallShape& w : leaves) w.layers = {{1, 0.2}}, w.left = 0.1;
  join(leaves);
  for (const WallShape& w : leaves) EXPECT_NEAR(wallSolid(w)->mass().volume, 20, 1e-9);
}

// A wall of any size costs the same.
TEST(WallPlan, ThickAndLongWallsAreNotSearchedSquareBySquare) {
  // One wall is ten million long, another ten thousand thick; a search that visits each square
  // they cover would hardly come to an end.
  std::vector<WallShape> walls{planned(1, {0, 0, 0}, {10, 0, 0}), planned(2, {0, 50, 0}, {1e7, 50, 0}),
                               planned(3, {0, 1e6, 0}, {10, 1e6, 0})};
  walls[2].layers = {{1, 10000}}, walls[2].left = 5000;
  // All of these end in the middle of the long wall and stop at its face, so each keeps 49.75 of
  // its 50.
  for (int i = 4; i < 200; ++i) walls.push_back(planned(i, {i * 20.0, 0, 0}, {i * 20.0, 50, 0}));
  join(walls);
  EXPECT_NEAR(wallSolid(walls[2])->mass().volume, 1e6, 1e-3);
  EXPECT_NEAR(wallSolid(walls[100])->mass().volume, (50 - kWide / 2) * kWide * 10, 1e-6);
}

// --- joints of any kind

std::string tell(const std::vector<WallShape>& walls) {
  std::string text;
  for (const WallShape& w : walls) {
    char line[200];
    std::snprintf(line, sizeof line, "  %d: (%.4f %.4f) (%.4f %.4f) width %.4f, left %.4f\n", w.id.get_IntegerValue(),
                  w.from.x, w.from.y, w.to.x, w.to.y, w.width(), w.left);
    text += line;
  }
  return text;
}
// No hole, and nothing filled twice. Walls thinner than two others go on until they reach another one.
::testing::AssertionResult fitTogether(std::vector<WallShape> walls, Vec2 joint = {}) {
  join(walls);
  // The solids come from the joined walls, the outlines from a second plan of the same walls. All
  // must stand at height 0, as this plan takes that for their base.
  WallPlan plan;
  for (const WallShape& w : walls)
    plan.put({w.id, {}, {}, w.line(), w.left, w.width(), 0, w.height, w.free, w.leads, w.mirrored});
  const bool isShort = std::ranges::any_of(walls, [](const WallShape& w) { return w.length() < 4; });
  Arrangement drawing;
  std::vector<Region> covered;
  double filled = 0;
  for (const WallShape& w : walls) {
    // At half height; a sag of 0 asks for the coarse division of round sides.
    covered.push_back({plan.coveredAt(w.id, w.height / 2, 0), {}});
    drawing.add(covered.back(), Arrangement::first);
    const double volume = wallSolid(w)->mass().volume / w.height;
    if (volume < -1e-9) return ::testing::AssertionFailure() << "a wall has less than nothing\n" << tell(walls);
    filled += volume;
  }
  // The sum of the volumes over the height, less the area covered by any of them, is what is
  // filled twice. Less than nothing means that something covered stays empty.
  for (const Region& r : drawing.regions([](int n, int) { return n != 0; })) {
    filled -= area(r);
    // Holes run the other way round, so their area is negative.
    for (const Ring& hole : r.holes)  // between the ends of a short wall, others may leave some
      if (area(hole) < -1e-4 && !isShort)
        return ::testing::AssertionFailure() << "a hole of " << -area(hole) << "\n" << tell(walls);
  }
  if (std::abs(filled) > 2e-4)
    return ::testing::AssertionFailure() << "filled twice: " << filled << "\n" << tell(walls);
  for (const WallShape& w : walls) {
    const auto endsHere = [&](const WallShape& other) {
      return std::min(geo::length(flat(other.to) - joint), geo::length(flat(other.from) - joint)) < kNear;
    };
    const auto isThicker = [&](const WallShape& other) { return endsHere(other) && other.width() > w.width() + kNear; };
    // Left out are walls with fewer than two thicker neighbours at the joint, short ones, those
    // that end elsewhere, and those not drawn in their middle.
    if (std::ranges::count_if(walls, isThicker) < 2 || w.length() < 4 || !endsHere(w) ||
        std::abs(w.left - w.width() / 2) > kNear)
      continue;
    const bool isEnd = geo::length(flat(w.to) - joint) < kNear;
    bool meets = false;
    for (const double part : {0.02, 0.27, 0.53, 0.74, 0.97})
      for (double out = 3.0007; out > -1 && !meets; out -= 0.02) {
        const Vec2 p = w.plan(isEnd ? w.length() - out : out, w.left - part * w.width());
        bool isOwn = false;
        for (std::size_t i = 0; i < walls.size(); ++i) (walls[i].id == w.id ? isOwn : meets) |= contains(covered[i], p);
        if (!isOwn) break;
      }
    if (!meets) return ::testing::AssertionFailure() << w.id.get_IntegerValue() << " meets nobody\n" << tell(walls);
  }
  return ::testing::AssertionSuccess();
}

// The framework makes a new one for each test, so the numbers start afresh and no test depends on
// those before it.
class Joints : public ::testing::Test {
  std::mt19937 random_{7};
public:
  static constexpr std::array kWidths{0.3, 0.5, 1.0, 1.5};
  int upTo(int n) { return int(random_() % unsigned(n)); }
  double part() { return upTo(10000) / 10000.0; }
  Vec from(Vec at, double angle, double length) { return at + Vec{std::cos(angle), std::sin(angle), 0} * length; }
  // Drawn in its middle, or along one of its faces.
  WallShape wall(int id, Vec a, Vec b, double width, int locationLine) {
    // Turned round, left becomes right, so the sign of the location line goes with it and the wall
    // covers the same ground.
    if (upTo(2)) std::swap(a, b), locationLine = -locationLine;
    // -1 puts the line on the left face, 0 in the middle, 1 on the right face.
    return {ElementId(id), a, b, 10, width / 2 * (1 + locationLine), {{1, width}}, {}, {}};
  }
};

TEST_F(Joints, EndsInOnePointLeaveNoGapAndNoOverlap) {
  for (int round = 0; round < 3000; ++round) {
    std::vector<WallShape> walls;
    std::vector<double> angles;
    for (int i = 3 + upTo(4); i > 0; --i) {
      const double angle = upTo(3) ? upTo(8) * kPi / 4 : part() * 2 * kPi;
      // Angles are compared around the circle: 6.2 and 0.1 differ by 0.18, not by 6.1. Walls
      // closer than 0.35 to an earlier one are dropped, so fewer than three may remain.
      const bool isFree = std::ranges::none_of(
          angles, [&](double a) { return std::abs(std::remainder(a - angle, 2 * kPi)) < 0.35; });
      if (!isFree) continue;
      angles.push_back(angle);
      walls.push_back(
          wall(i, {}, from({}, angle, 20 + part()), kWidths[std::size_t(upTo(4))], upTo(4) ? 0 : upTo(3) - 1));
    }
    ASSERT_TRUE(fitTogether(walls)) << "round " << round;
  }
}

TEST_F(Joints, ThickWallsAreAsTheyWouldBeWithoutAThinOne) {
  for (int round = 0; round < 500; ++round) {
    // b keeps at least 0.4 away from a on either side; the thin wall may lie anywhere, also within
    // a thick one.
    const double a = part() * 2 * kPi, b = a + 0.4 + part() * (2 * kPi - 0.8), c = part() * 2 * kPi;
    std::vector<WallShape> alone{wall(1, {}, from({}, a, 20), 1, 0),
                                 wall(2, {}, from({}, b, 20), round % 2 ? 1 : 1.3, 0)};
    std::vector<WallShape> all = alone;
    all.push_back(wall(round % 3, {}, from({}, c, 15), 0.4, 0));
    // In one round of three the thin wall has id 0 and is the eldest, in the others it is the
    // youngest. Neither may change the thick ones.
    if (all[2].id == ElementId(1) || all[2].id == ElementId(2)) all[2].id = ElementId(3);
    join(alone), join(all);
    for (const std::size_t i : {0, 1})
      ASSERT_NEAR(wallSolid(alone[i])->mass().volume, wallSolid(all[i])->mass().volume, 1e-6) << round << "\n"
                                                                                              << tell(all);
  }
}

static std::map<Origin, double> areasOf(const WallShape& wall) {  // by the names of its faces
  const SolidPtr solid = wallSolid(wall);
  std::map<Origin, double> all;
  // Several pieces of one face add up under their common name.
  for (int face = 0; face < solid->faces(); ++face) all[solid->origin(face)] += solid->area(face);
  return all;
}

// Also where one lies in another. Who has moved a face, or measures from it, means the same one.
TEST_F(Joints, AreTheSameInAMirror) {
  for (int round = 0; round < 3000; ++round) {
    std::vector<WallShape> walls;
    for (int i = 2 + upTo(4); i > 0; --i) {
      const double angle = upTo(3) ? upTo(8) * kPi / 4 : part() * 2 * kPi, length = upTo(2) ? 20 : 15;
      walls.push_back(wall(i, {}, from({}, angle, length), kWidths[std::size_t(upTo(4))], upTo(4) ? 0 : upTo(3) - 1));
    }
    std::vector<WallShape> mirrored = walls;
    // In the mirror left and right change places, so the offset is taken from the other side, and
    // the flag tells that front and back have changed too.
    for (WallShape& w : mirrored) w.from.y *= -1, w.to.y *= -1, w.left = w.width() - w.left, w.mirrored = !w.mirrored;
    join(walls), join(mirrored);
    for (std::size_t i = 0; i < walls.size(); ++i)
      ASSERT_NEAR(wallSolid(walls[i])->mass().volume, wallSolid(mirrored[i])->mass().volume, 1e-6) << round << "\n"
                                                                                                   << tell(walls);
    for (std::size_t i = 0; i < walls.size(); ++i) {
      const std::map<Origin, double> faces = areasOf(walls[i]), others = areasOf(mirrored[i]);
      // Both maps are sorted by name. A face that is missing or named otherwise in one of them
      // fails as surely as a wrong area.
      const bool areSame = std::ranges::equal(faces, others, [](const auto& a, const auto& b) {
        return a.first == b.first && std::abs(a.second - b.second) < 1e-4;
      });
      ASSERT_TRUE(areSame) << round << ", " << i << "\n" << tell(walls);
    }
  }
}

// Whole plans, in which walls also run in or beside others.
TEST_F(Joints, AreTheSameWhereverAPlanLies) {
  // Mirrored, turned by a right angle, turned by some 37 degrees so that no wall follows an axis
  // any more, and moved far away.
  const Trf ways[]{Trf::mirror({{2000, 0, 0}, {0, 1, 0}, {0, 0, 1}}), Trf::turn({1000, 0, 0}, {0, 0, 1}, kPi / 2),
                   Trf::turn({10, 0, 0}, {0, 0, 1}, 0.65), Trf::move({3000, 30, 0})};
  for (int round = 0; round < 2000; ++round) {
    std::vector<WallShape> walls;
    for (int i = 2 + upTo(4); i > 0; --i) {
      const Vec a{upTo(5) * 5.0, upTo(5) * 5.0, 0};
      const double length = 5.0 * (1 + upTo(4));
      walls.push_back(wall(i, a, a + (upTo(2) ? Vec{length, 0, 0} : Vec{0, length, 0}), kWidths[std::size_t(upTo(4))],
                           upTo(4) ? 0 : upTo(3) - 1));
    }
    std::vector<WallShape> here = walls;
    join(here);
    for (const Trf& way : ways) {
      std::vector<WallShape> there = walls;
      for (WallShape& w : there) {
        w.from = way.point(w.from), w.to = way.point(w.to);
        // The offset counts from the left, which only a mirror turns into the right; turns and
        // moves leave it alone.
        if (way.mirrors()) w.left = w.width() - w.left, w.mirrored = !w.mirrored;
      }
      join(there);
      for (std::size_t i = 0; i < walls.size(); ++i)
        ASSERT_NEAR(wallSolid(here[i])->mass().volume, wallSolid(there[i])->mass().volume, 1e-5)
            << round << ", way " << &way - ways << "\n"
            << tell(walls);
    }
  }
}

// Whichever of its pieces is the elder.
TEST_F(Joints, APierStopsAtAWallInTwoPieces) {
  for (const int first : {1, 2}) {
    std::vector<WallShape> walls{wall(first, {}, {20, 0, 0}, 0.5, 0), wall(3 - first, {}, {-20, 0, 0}, 0.5, 0),
                                 wall(3, {}, {0, 20, 0}, 1.5, 0)};
    join(walls);
    EXPECT_NEAR(wallSolid(walls[0])->mass().volume, 20 * 0.5 * 10, 1e-6);
    // The pier is three times as thick as the wall, yet it stops at its face, half of 0.5 before
    // the line.
    EXPECT_NEAR(wallSolid(walls[2])->mass().volume, (20 - 0.25) * 1.5 * 10, 1e-6);
  }
}

TEST_F(Joints, LinesMayRunOnToTheFarSide) {
  for (int round = 0; round < 500; ++round) {
    const double turn = 0.5 + part() * (2 * kPi - 1), one = 1 + part() / 2, other = 1 + part() / 2;
    if (std::abs(turn - kPi) < 0.3) continue;
    // Each line starts up to half the other's width beyond the joint, on the side away from its
    // own wall, and must come out like one that starts in the joint. wall() turns lines round at
    // random, so this also shows that their direction does not matter.
    const Vec past = from({}, kPi, part() * other / 2), its = from({}, turn + kPi, part() * one / 2);
    std::vector<WallShape> walls{wall(1, past, {20, 0, 0}, one, 0), wall(2, its, from({}, turn, 20), other, 0)},
        exact{wall(1, {}, {20, 0, 0}, one, 0), wall(2, {}, from({}, turn, 20), other, 0)};
    join(walls), join(exact);
    for (const std::size_t i : {0, 1})
      ASSERT_NEAR(wallSolid(walls[i])->mass().volume, wallSolid(exact[i])->mass().volume, 1e-6) << round << "\n"
                                                                                                << tell(walls);
  }
}

TEST_F(Joints, TwoThatEndAtTheSideOfAWallShareIt) {
  for (int round = 0; round < 1000; ++round) {
    // Ids 0, 5 or 10 against 1 and 2 for the others: the wall that passes is the elder in a third
    // of the rounds.
    std::vector<WallShape> walls{wall(upTo(3) * 5, {-20, 0, 0}, {20, 0, 0}, kWidths[std::size_t(upTo(4))], 0)};
    // Both lie on one side of the long wall, at least 0.35 from it and from each other. If a
    // leaves no room for that, b falls short and the round is skipped.
    const double a = 0.35 + part() * 2, b = a + 0.35 + part() * (kPi - 1.05 - a);
    if (b > kPi - 0.35 || b < a + 0.35) continue;
    for (const double angle : {a, b})
      walls.push_back(wall(int(walls.size()), {}, from({}, angle, 15), kWidths[std::size_t(upTo(4))], 0));
    ASSERT_TRUE(fitTogether(walls)) << "round " << round;
  }
}

// As members of a stacked wall do that is drawn by its outer face.
TEST_F(Joints, AreClosedWhereWallsLieBesideTheirLines) {
  constexpr double kThin = 0.4;
  for (const double beside : {-1.5, 1.0}) {
    const Vec corners[]{{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
    std::vector<WallShape> walls;
    for (int i = 0; i < 4; ++i) {
      walls.push_back(wall(i + 1, corners[i], corners[(i + 1) % 4], kThin, 0));
      const bool isTurned = walls.back().from != corners[i];
      // The left of this course of corners is the inside. At 1.0 the walls lie within their lines,
      // at -1.5 outside of them; a line that wall() has turned round is measured from the other
      // face.
      walls.back().left = isTurned ? kThin - beside : beside;
    }
    join(walls);
    const auto areaAt = [](double out) { return (30 + 2 * out) * (20 + 2 * out); };  // of the outline so far out
    // The ring between its outer and its inner outline: for 1.0 that is 28.8 * 18.8 - 28 * 18 =
    // 37.44.
    EXPECT_NEAR(volumeOf(walls) / 10, areaAt(kThin - beside) - areaAt(-beside), 1e-6) << beside;
  }
}

// Their cuts cross within them.
TEST_F(Joints, ShortWallsStaySound) {
  for (int round = 0; round < 1000; ++round) {
    const double length = 0.4 + part() * 2, a = 0.6 + part() * 5, b = part() * 2 * kPi;
    // Left out are third walls that nearly run back along the short one, and pairs on the same
    // side of it that do not spread by at least 0.1, as those would run into each other farther
    // out.
    if (std::abs(std::remainder(b - kPi, 2 * kPi)) < 0.6 || (a < kPi ? b < kPi && a < b + 0.1 : b > kPi && a > b - 0.1))
      continue;
    const Vec end{length, 0, 0};
    const auto width = [&] { return kWidths[std::size_t(upTo(4))]; };
    const std::vector<WallShape> walls{wall(1, {}, end, width(), 0), wall(2, {}, from({}, a, 15), width(), 0),
                                       wall(3, end, from(end, b, 15), width(), 0)};
    ASSERT_TRUE(fitTogether(walls)) << "round " << round;
  }
}

TEST(WallPlan, AWallMayBeAsLowAsItsLimit) {
  std::vector<WallShape> walls{planned(1, {0, 0, 3.3}, {10, 0, 3.3}, kShortCurve), planned(2, {10, 0, 0}, {10, 10, 0})};
  join(walls);
  // The wall is no higher than the least height of a course, and must still get a foot. The
  // tolerance lets its length be 9.75, 10 or 10.25, so who leads in the corner is left open.
  EXPECT_NEAR(wallSolid(walls[0])->mass().volume / kShortCurve / kWide, 10, 0.3);
}

}  // namespace
