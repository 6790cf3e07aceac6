// Bars over random areas with holes: none too near to a side, none that could be longer, none missing at the rims.
#include "engine/reinforcement/BarField.h"
#include <gtest/gtest.h>
#include <random>
#include "engine/geometry/segment.h"
#include "runtime/rounds.h"

namespace Vantrel::Engine {
namespace {

using geo::Arrangement, geo::kPi, geo::Vec2;

// Segments that truly cross have each other's ends on opposite sides, and their distance is 0.
// Otherwise an end of one of them is among the nearest points, so four distances from point to
// segment are enough; a mere touch comes out as 0 there.
double between(Vec2 p, Vec2 q, Vec2 a, Vec2 b) {  // of two segments
  if (cross(b - a, p - a) * cross(b - a, q - a) < 0 && cross(q - p, a - p) * cross(q - p, b - p) < 0) return 0;
  return std::min(
      {distanceToSegment(p, a, b), distanceToSegment(q, a, b), distanceToSegment(a, p, q), distanceToSegment(b, p, q)});
}

// All draws come from one generator, so a seed gives the same case again. A draw added in between
// changes all that follow it.
struct AnyArea {
  std::mt19937 random;
  std::vector<geo::Region> regions;
  double diameter, cover;
  Vec2 along;
  // The generator yields 32 bits; divided by 2 to the 32nd they lie from 0 to below 1. A draw of
  // 2147483648 between 2 and 4 gives 3.
  double number(double from, double to) { return from + (to - from) * (random() / 4294967296.0); }
  // Corners follow each other at equal angles, at random distances from the middle. With three or
  // more, the ring cannot cross itself.
  geo::Ring star(Vec2 middle, double low, double high, int corners) {
    geo::Ring ring;
    for (int i = 0; i < corners; ++i) ring.push_back({middle + turnedBy(2 * kPi * i / corners) * number(low, high)});
    return ring;
  }
  static Vec2 turnedBy(double angle) { return {std::cos(angle), std::sin(angle)}; }
  explicit AnyArea(int seed) : random(unsigned(seed)) {
    Arrangement drawing;
    drawing.add(star({}, 6, 15, 3 + int(random() % 8)), Arrangement::first);
    // Up to eight holes, which may overlap, reach over the rim or cut the area into several
    // regions.
    for (int holes = int(random() % 9); holes > 0; --holes) {
      const double x = number(-10, 10), y = number(-10, 10);
      drawing.add(star({x, y}, 0.1, 3, 3 + int(random() % 4)), Arrangement::second);
    }
    regions = drawing.regions([](int inside, int inHoles) { return inside > 0 && inHoles == 0; });
    diameter = number(0.02, 0.2);
    // One draw in four has no cover at all.
    cover = random() % 4 ? number(0.01, 0.4) : 0;
    along = turnedBy(number(0, 2 * kPi));
  }
  // The stroke is shortened by 2e-6 at each end, a little more than lay takes off, so a bar that
  // just touches a cover does not fail by rounding.
  double roomFor(Vec2 at) const {  // for the stroke at which a bar ends there
    const Vec2 half = Vec2{-along.v, along.u} * (diameter / 2 - 2e-6);
    double room = 1e9;
    geo::eachRing(regions, [&](const geo::Ring& ring) {
      for (std::size_t i = 0; i < ring.size(); ++i)
        room = std::min(room, between(at - half, at + half, ring[i].at, ring[(i + 1) % ring.size()].at));
    });
    return room;
  }
  bool contains(Vec2 at) const {
    return std::any_of(regions.begin(), regions.end(), [&](const geo::Region& r) { return geo::contains(r, at); });
  }
};

// Lays bars over the whole reach for each seed. Points along each bar must be free, its ends must
// touch something, and sampled places outside the bars must have no room.
TEST(BarFields, LayBarsAsLongAsTheyCanBe) {
  for (int seed = 0; seed < rounds(300); ++seed) {
    SCOPED_TRACE(seed);
    AnyArea area(seed);
    const BarField field(area.regions, area.along, [&](int) { return area.cover; });
    const auto [low, high] = field.getReach(area.diameter);
    if (area.regions.empty() || high <= low) continue;
    // Rounded up, so the step is no wider than the number drawn, and the lines include both rims:
    // a reach of 2.5 and a draw of 1 give 3 parts and 4 lines.
    const int parts = int(std::ceil((high - low) / area.number(0.3, 1)));
    const BarField::Lines lines{low, (high - low) / parts, parts + 1};
    std::vector<std::vector<BarField::Bar>> byLine(std::size_t(lines.count));
    for (const BarField::Bar& bar : field.lay(lines, area.diameter)) {
      byLine[std::size_t(bar.line)].push_back(bar);
      const double line = lines.first + bar.line * lines.step;
      const auto isFree = [&](double at, double room) {
        return area.contains(field.at(at, line)) && area.roomFor(field.at(at, line)) >= room;
      };
      // Without a cover the ends lie on the outline itself, so this check does not apply there.
      for (int i = 0; i <= 10; ++i)
        ASSERT_TRUE(isFree(bar.from + (bar.to - bar.from) * i / 10, area.cover - 1e-5) || area.cover == 0);
      // It touches what ends it. Just beyond that there may be room again, where a corner reaches into its way.
      ASSERT_FALSE(isFree(bar.from, area.cover + 1e-5));
      ASSERT_FALSE(isFree(bar.to, area.cover + 1e-5));
    }
    for (int i = 0; i < lines.count; ++i)
      for (double at = -16; at < 16 && (i % 5 == 0 || i + 1 == lines.count); at += 0.1) {
        // Corners of the area lie within 15 of the origin, so going from -16 to 16 passes all of
        // it.
        const Vec2 place = field.at(at, lines.first + i * lines.step);
        const auto& bars = byLine[std::size_t(i)];
        if (std::any_of(bars.begin(), bars.end(), [&](auto& b) { return at >= b.from && at <= b.to; })) continue;
        // lay drops gaps shorter than geo::kShortCurve, so a place outside the bars may have
        // slightly more room than the cover.
        ASSERT_FALSE(area.contains(place) && area.roomFor(place) > area.cover + 0.01);
      }
  }
}

// As in a wall that ends at the side of another one, or in a slab of precast concrete.
TEST(BarFields, ReachSidesThatNeedNoCover) {
  // Labels run from the foot counterclockwise: 0 foot, 1 right, 2 top, 3 left; they pick from the
  // covers below.
  const geo::Region area{{{{0, 0}, 0}, {{10, 0}, 1}, {{10, 6}, 2}, {{0, 6}, 3}}, {}};
  constexpr double d = 0.04;
  for (const std::array<double, 4> cover : {std::array{0.125, 0.0, 0.125, 0.25}, std::array{0.0, 0.0, 0.0, 0.0}})
    for (const bool isLevel : {true, false}) {
      const BarField field({&area, 1}, isLevel ? Vec2{1, 0} : Vec2{0, 1},
                           [&](int label) { return cover[std::size_t(label)]; });
      const double left = cover[3], right = 10 - cover[1], foot = cover[0], top = 6 - cover[2];
      const auto [low, high] = field.getReach(d);
      // For bars along y, lines count to the left, which is against x. So the right side gives the
      // low end: without a cover, -10 + 0.02 = -9.98.
      EXPECT_NEAR(low, (isLevel ? foot : -right) + d / 2, 1e-9);
      EXPECT_NEAR(high, (isLevel ? top : -left) - d / 2, 1e-9);
      // The outer lines touch the covers of the rims and still get their bars, because lay counts
      // bars as slightly thinner.
      const std::vector<BarField::Bar> bars = field.lay({low, (high - low) / 4, 5}, d);
      EXPECT_EQ(bars.size(), 5u);
      for (const BarField::Bar& bar : bars) {
        EXPECT_NEAR(bar.from, isLevel ? left : foot, 1e-9);
        EXPECT_NEAR(bar.to, isLevel ? right : top, 1e-9);
      }
    }
}

}  // namespace
}  // namespace Vantrel::Engine
