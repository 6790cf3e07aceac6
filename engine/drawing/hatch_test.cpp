#include "engine/drawing/hatch.h"
#include <gtest/gtest.h>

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
