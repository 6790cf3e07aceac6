#include "engine/drawing/hatch.h"
#include <gtest/gtest.h>

using namespace Vantrel::Engine;
using geo::Vec2;

// A square with a hole, and a triangle beside it: lines cover an area with their distance, whatever their angle.
TEST(Hatches, EndWhereTheirAreaEnds) {
  Drawing d;
  const geo::Region frame{{{{0, 0}}, {{6, 0}}, {{6, 6}}, {{0, 6}}}, {{{{2, 2}}, {{2, 4}}, {{4, 4}}, {{4, 2}}}}};
  const geo::Region triangle{{{{10, 0}}, {{14, 0}}, {{10, 4}}}, {}};
  d.area({}, std::array{frame, triangle});
  constexpr double step = 0.01, area = 36 - 4 + 8;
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
