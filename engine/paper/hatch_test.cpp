#include "engine/paper/hatch.h"
#include <gtest/gtest.h>
#include "engine/drawing/HatchAlongHosts.h"

using namespace Vantrel::Engine;
using geo::Vec2;

// A square with a hole, and a triangle beside it: lines cover an area with their distance, whatever their angle.
// No line runs along a side, where in and out are the same.
TEST(Hatches, EndWhereTheirAreaEnds) {
  Drawing d;
  const geo::Region frame{{{{0, 0}}, {{6, 0}}, {{6, 6}}, {{0, 6}}}, {{{{2, 2}}, {{2, 4}}, {{4, 4}}, {{4, 2}}}}};
  const geo::Region triangle{{{{10, 0}}, {{14, 0}}, {{10, 4}}}, {}};
  d.area({}, std::array{frame, triangle});
  constexpr double step = 0.0097, area = 36 - 4 + 8;
  for (const double angle : {0.0, 0.3, geo::kPi / 4, geo::kPi / 2, 2.0}) {
    double length = 0;
    eachHatchLine(d, d.items[0], FillGrid(angle, step / 2), 2, [&](Vec2 from, Vec2 to, double) {
      length += geo::length(to - from);
      const Vec2 middle = (from + to) * 0.5;
      EXPECT_TRUE(contains(frame, middle) || contains(triangle, middle)) << middle.u << ", " << middle.v;
    });
    EXPECT_NEAR(length * step, area, 0.1) << angle;
  }
}

// A file from outside may say anything.
TEST(Hatches, HaveNoLinesTooFarToCount) {
  Drawing d;
  const geo::Region square{{{{0, 0}}, {{1, 0}}, {{1, 1}}, {{0, 1}}}, {}};
  d.area({}, {&square, 1});
  FillGrid grid(0, 0.1);
  grid.origin = {0, 1e200};
  int lines = 0;
  eachHatchLine(d, d.items[0], grid, 1, [&](Vec2, Vec2, double) { ++lines; });
  EXPECT_EQ(lines, 0);
}

// Also far away, for rings of any beginning, and with a door in it.
TEST(Hatches, KnowWhichWayTheirAreaRuns) {
  constexpr double degree = geo::kPi / 180;
  for (const double angle : {0.0, 30.0, 89.0, 90.0, 120.0, -45.0})
    for (const Vec2 at : {Vec2{}, Vec2{5000, -7000}}) {
      const double c = std::cos(angle * degree), s = std::sin(angle * degree);
      const auto ring = [&](std::initializer_list<Vec2> corners) {
        geo::Ring made;
        for (const Vec2 p : corners) made.push_back({at + Vec2{p.u * c - p.v * s, p.u * s + p.v * c}});
        return made;
      };
      const std::vector<geo::Region> wall{{ring({{0, 0}, {4, 0}, {4, 1}, {0, 1}}), {}},
                                          {ring({{9, 1}, {6, 1}, {6, 0}, {9, 0}}), {}}};
      const double expected = angle > 90 ? angle - 180 : angle;
      ASSERT_TRUE(findDirection(wall)) << angle;
      EXPECT_NEAR(*findDirection(wall) / degree, expected, 1e-3) << at.u;
      const std::vector<geo::Region> column{{ring({{0, 0}, {2, 0}, {2, 2}, {0, 2}}), {}}};
      EXPECT_FALSE(findDirection(column)) << angle;
    }
}
