/*
 * Checks roofSolid against answers worked out another way: closed formulas for plain houses, the
 * lowest of the planes for convex plans, the plan's own area for random ones. Footprint keeps a
 * plan and its eaves with matching numbers; a test changes slopes and heights and then calls roof,
 * which reads both as they are at that moment. heightAt and planArea read the result back from the
 * solid's faces. The random tests start from fixed seeds, so a round that fails comes again as
 * long as the order of the draws stays.
 */
#include "engine/roofs/roofSolid.h"
#include "runtime/rounds.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace Vantrel::Engine::geo;

namespace {

// A plan with an eave for each of its sides.
struct Footprint {
  Region plan;
  std::vector<Eave> eaves;

  Footprint(Region r, double slope) : plan(std::move(r)) {
    lay(plan.outer, slope);
    for (Ring& hole : plan.holes) lay(hole, slope);
  }
  SolidPtr roof(double thickness) const { return roof({0, thickness}); }
  SolidPtr roof(const RoofBody& body) const { return roofSolid({&plan, 1}, eaves, body); }

private:
  // A side's label is the index its eave is about to get, so it is set before the eave is added.
  // The count runs on from the outer ring through the holes. The eave's own number is one more
  // than its index.
  void lay(Ring& ring, double slope) {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      ring[i].label = int(eaves.size());
      eaves.push_back({{{}, int(eaves.size()) + 1}, ring[i].at, ring[(i + 1) % ring.size()].at, 0, slope});
    }
  }
};

Footprint polygon(std::initializer_list<Vec2> corners, double slope) {
  Region r;
  for (const Vec2 at : corners) r.outer.push_back({at, 0});
  return {std::move(r), slope};
}

// The height of a roof's upper side over a point of its plan; none beside it.
double heightAt(const Solid& roof, Vec2 p) {
  // Far below any roof here, so a point beside the plan fails a comparison instead of passing as
  // height 0.
  double top = -1e9;
  for (int f = 0; f < roof.faces(); ++f) {
    const SurfacePoint s = roof.at(f, {0, 0});
    // Undersides look down, and upright sides would divide by zero below.
    if (s.normal.z < 1e-6) continue;
    // Solves the face's plane for z at p, so it holds for flat faces only. With the normal (-1, 0,
    // 1) / √2 through the origin, p = (3, 0) gives 0 - (-3) = 3.
    const Vec at{p.u, p.v, s.point.z - (s.normal.x * (p.u - s.point.x) + s.normal.y * (p.v - s.point.y)) / s.normal.z};
    // A point on an edge counts for both faces that meet there; the higher one wins.
    if (roof.where(f, *roof.project(f, at)).at != Place::outside) top = std::max(top, at.z);
  }
  return top;
}

// A face's area times the upright part of its normal is its area in plan: 14.14 at 45 degrees
// counts as 10. The normal is taken at one point, so the faces must be flat.
double planArea(const Solid& roof, Role role) {
  double sum = 0;
  for (int f = 0; f < roof.faces(); ++f)
    if (roof.origin(f).role == role) sum += roof.area(f) * std::abs(roof.at(f, {0, 0}).normal.z);
  return sum;
}

// Between the underside of a hip roof at 45 degrees and a level plane: a frustum less than the prism around it.
double wedgeAround(double length, double depth, double height) {
  // At 45 degrees each side moves in by as much as it rises, so both lengths shrink by twice the
  // height. For 20 by 10 and a height of 1: a = 200, b = 18 * 8 = 144, middle = 19 * 9 = 171. The
  // frustum is (200 + 684 + 144) / 6 = 171.33, which leaves a wedge of 28.67. The height must stay
  // below half the depth.
  const double a = length * depth, b = (length - 2 * height) * (depth - 2 * height);
  const double middle = (length - height) * (depth - height);
  return height * a - height / 6 * (a + 4 * middle + b);
}

TEST(Roof, GablesHipsEavesAndLayers) {
  const double half = kPi / 4, across = std::sqrt(2);
  Footprint house = polygon({{0, 0}, {20, 0}, {20, 10}, {0, 10}}, half);
  SolidPtr roof = house.roof(1);
  // The ridge lies over half the depth, 5 in and so 5 up; a thickness of 1 across the slope is √2
  // upright. The volume is likewise the plan's 200 times √2.
  EXPECT_NEAR(roof->outline().max.z, 5 + across, 1e-9);
  EXPECT_NEAR(roof->mass().volume, 200 * across, 1e-9);
  // Four slopes, each with an upper and a lower face, and four sides.
  EXPECT_EQ(roof->faces(), 12);
  // Its eaves are cut level: the wedge below them is gone, on both long sides and around the corners.
  EXPECT_NEAR(house.roof({0, 1, across / 2})->mass().volume, 200 * across - wedgeAround(20, 10, across / 2), 1e-9);
  EXPECT_NEAR(house.roof({0, 0.25})->mass().volume + house.roof({0.25, 1})->mass().volume, 200 * across,
              1e-9);                                 // layers
  house.eaves[1].slope = house.eaves[3].slope = {};  // gables
  roof = house.roof(1);
  EXPECT_NEAR(roof->outline().max.z, 5 + across, 1e-9);
  // Two slopes with two faces each, two eaves and two gable ends. The steps build on each other:
  // later ones keep these gables.
  EXPECT_EQ(roof->faces(), 8);
  house.eaves[0].slope = {};  // only one side rises
  roof = house.roof(1);
  // The one slope left runs over the whole depth of 10 instead of half of it.
  EXPECT_NEAR(roof->outline().max.z, 10 + across, 1e-9);
  EXPECT_EQ(roof->faces(), 6);
  house.eaves[2].slope = {};  // none does: flat
  EXPECT_NEAR(house.roof(1)->mass().volume, 200, 1e-9);
}

// One side is a gable on its left, and on its right an eave, which sets out after others.
TEST(Roof, PlanesBeginAtTheirOwnHeight) {
  Footprint house = polygon({{0, 0}, {10, 0}, {20, 0}, {20, 10}, {0, 10}}, kPi / 4);
  house.eaves[0].slope = {};
  house.eaves[1].height = 2;
  house.eaves[2].height = 1;
  const SolidPtr roof = house.roof(0.1);
  // At (15, 1) the front eave gives 2 + 1 = 3 and the right one 1 + 5 = 6, so the front one is
  // lowest. At (15, 9) the back eave, which starts at 0, gives 1. The thickness adds 0.1 * √2 to
  // both.
  EXPECT_NEAR(heightAt(*roof, {15, 1}), 3 + 0.1 * std::sqrt(2), 1e-9);
  EXPECT_NEAR(heightAt(*roof, {15, 9}), 1 + 0.1 * std::sqrt(2), 1e-9);
}

// Over a convex plan the roof is the lowest of all planes, whatever their slopes and heights.
TEST(Roof, LowestPlaneOverConvexPlans) {
  std::mt19937 random(7);
  const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  for (int round = 0; round < 1000; ++round) {
    SCOPED_TRACE(round);
    const int n = 3 + int(random() % 8);
    std::vector<double> angles;
    // Each corner stays in the first 80 % of its own sector, so the corners run counterclockwise
    // and never coincide. On an ellipse that makes the plan convex.
    for (int i = 0; i < n; ++i) angles.push_back((i + number(0, 0.8)) * 2 * kPi / n);
    Region r;
    for (const double a : angles) r.outer.push_back({{30 * std::cos(a), 20 * std::sin(a)}, 0});
    Footprint house(std::move(r), 0.5);
    int sloped = 0;
    for (Eave& e : house.eaves) {
      if (random() % 4 == 0) e.slope = {};
      else e.slope = number(0.2, 1.2), ++sloped;
    }
    // Without any slope the roof is flat and there is no plane to compare with.
    if (sloped == 0) continue;
    const SolidPtr roof = house.roof(0.5);
    // The upper faces must cover the plan once, without gaps or overlaps.
    EXPECT_NEAR(planArea(*roof, Role::end), area(house.plan), 1e-4);
    for (int k = 0; k < 20; ++k) {
      const Vec2 p{number(-30, 30), number(-20, 20)};
      // The points are drawn from the box around the ellipse; heightAt finds nothing for those
      // beside the plan.
      if (!contains(house.plan, p)) continue;
      double lowest = 1e9;
      // The distance from the eave's line times the tangent is the plane's height, and the
      // thickness of 0.5 is added upright: 4 inside at 45 degrees gives 4 + 0.707. The eaves all
      // start at 0 here, so their heights are left out.
      for (const Eave& e : house.eaves)
        if (e.slope)
          lowest = std::min(lowest, cross(e.to - e.from, p - e.from) / length(e.to - e.from) * std::tan(*e.slope) +
                                        0.5 / std::cos(*e.slope));
      EXPECT_NEAR(heightAt(*roof, p), lowest, 1e-5);
    }
  }
}

// Houses of several wings, at right and at slanted angles, with courtyards.
TEST(Roof, ClosesOverAnyPlan) {
  std::mt19937 random(11);
  const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  const int all = Vantrel::rounds(1000);
  int courtyards = 0;
  for (int round = 0; round < all; ++round) {
    SCOPED_TRACE(round);
    Arrangement wings;
    const int n = 2 + int(random() % 8);
    for (int i = 0; i < n; ++i) {
      // Odd rounds turn each wing by itself, even ones keep right angles. Two rounds of every four
      // use whole numbers, so that sides often fall on one line or corners on one another.
      const double turn = round % 2 ? number(0, 1.5) : 0;
      const auto size = [&](int least) {
        return round % 4 < 2 ? least + int(random() % 20) : number(least, least + 20);
      };
      const Vec2 at{size(0), size(0)}, x{std::cos(turn), std::sin(turn)}, y{-x.v, x.u};
      const double width = size(2), depth = size(2);
      wings.add({{at, 0}, {at + x * width, 0}, {at + x * width + y * depth, 0}, {at + y * depth, 0}},
                Arrangement::first);
    }
    // Everything inside at least one wing counts. Wings that do not touch give several plans, each
    // with a roof of its own.
    for (const Region& plan : wings.regions([](int inside, int) { return inside > 0; })) {
      courtyards += int(plan.holes.size());
      Footprint house(plan, 0.6);
      // With one slope everywhere, the volume follows from the plan's area alone, however the
      // ridges and valleys run.
      EXPECT_NEAR(house.roof(0.8)->mass().volume, area(plan) * 0.8 / std::cos(0.6), 1e-4);
      if (round % 5 != 0) continue;  // the rest takes longer
      // With unequal slopes that formula fails, so only the covering of the plan is checked, first
      // with slopes on all sides, then with about a quarter of them taken away.
      for (Eave& e : house.eaves) e.slope = number(0.2, 1.2), e.height = number(0, 1);
      EXPECT_NEAR(planArea(*house.roof(0.8), Role::end), area(plan), 1e-4);
      for (Eave& e : house.eaves)
        if (random() % 4 == 0) e.slope = {};
      EXPECT_NEAR(planArea(*house.roof(0.8), Role::end), area(plan), 1e-4);
    }
  }
  // Makes sure that the draws did give courtyards, or holes would go untested unnoticed.
  EXPECT_GT(courtyards, all / 20);
}

// Eaves in the plane of a lower one, as where that is cut off over an inner corner: rounding must not say which of them
// has the faces there.
TEST(Roof, IsDividedAlikeWhereverItStands) {
  std::mt19937 random(5);
  // Sorted, since the faces may come in another order once the house is moved.
  const auto areasOf = [](const Solid& roof) {
    std::vector<double> all;
    for (int f = 0; f < roof.faces(); ++f) all.push_back(roof.area(f));
    std::ranges::sort(all);
    return all;
  };
  int shared = 0;
  const int all = Vantrel::rounds(300);
  for (int round = 0; round < all; ++round) {
    SCOPED_TRACE(round);
    Arrangement wings;
    for (int i = 2 + int(random() % 3); i > 0; --i) {
      const auto whole = [&](int least, int more) { return double(least + int(random() % unsigned(more))); };
      const double left = whole(0, 10), front = whole(0, 10), right = left + whole(2, 12), back = front + whole(2, 12);
      wings.add({{{left, front}, 0}, {{right, front}, 0}, {{right, back}, 0}, {{left, back}, 0}}, Arrangement::first);
    }
    for (const Region& plan : wings.regions([](int inside, int) { return inside > 0; })) {
      Footprint house(plan, 0.6);
      for (Eave& e : house.eaves)
        if (random() % 3 == 0) e.slope = {};
      for (Eave& e : house.eaves)
        for (const Eave& lower : house.eaves) {
          // Looks for an eave without a slope that runs the same way as a sloped one starting at
          // 0, farther inside. The cross product can be compared with exactly 0 because all
          // corners are whole numbers.
          const Vec2 way = lower.to - lower.from, own = e.to - e.from;
          const double within = cross(way, e.from - lower.from) / length(way);
          if (e.slope || !lower.slope || lower.height > 0 || cross(way, own) != 0 || dot(way, own) < 0 || within <= 0)
            continue;
          // Puts the eave into the other's plane: 3 inside a slope of 0.6, it starts at 3 * tan
          // 0.6 = 2.05. Having a slope now, it is passed over for the remaining ones.
          e.slope = lower.slope, e.height = within * std::tan(*lower.slope), ++shared;
        }
      // Taken once the slopes are settled, so both houses share them. Plan and eaves hold corners
      // of their own, and both must be moved alike.
      Footprint moved = house;
      const auto move = [](Vec2 p) {
        return Vec2{150 + p.u * std::cos(0.3) - p.v * std::sin(0.3), p.u * std::sin(0.3) + p.v * std::cos(0.3) - 80};
      };
      eachRing(moved.plan, [&](Ring& ring) {
        for (Side& s : ring) s.at = move(s.at);
      });
      for (Eave& e : moved.eaves) {
        e.from = move(e.from), e.to = move(e.to);
        // Adds up to 4e-12, so that planes which were one now differ by about as much as rounding
        // would make them.
        if (e.slope) *e.slope += 1e-12 * double(random() % 5);
      }
      const std::vector<double> here = areasOf(*house.roof(0.5)), there = areasOf(*moved.roof(0.5));
      // Stops here if the counts differ, as the loop reads both lists by one index.
      ASSERT_EQ(here.size(), there.size());
      for (std::size_t i = 0; i < here.size(); ++i) ASSERT_NEAR(here[i], there[i], 1e-4);
    }
  }
  EXPECT_GT(shared, all / 5);
}

}  // namespace
