#include "engine/drawing/GroundLine.h"
#include <gtest/gtest.h>
#include "engine/solids/make.h"

using namespace Vantrel::Engine;

// Sums that are made in another order leave corners a hair above the ground or below it: the drawing is the same.
TEST(GroundLine, RunsWhereSomethingReachesIntoTheGround) {
  const GroundLine ground({{{-10, -10, 0}, {10, -10, 0}, {0, 10, 0}}, {{0, 1, 2}}});
  const auto countLines = [&](double foot, double hair) {
    const geo::Vec corners[]{{-1, -1, foot + hair}, {1, -1, foot - hair}, {1, 1, foot + hair}, {-1, 1, foot - hair}};
    const geo::CurveLoop loop = geo::CurveLoop::polygon(corners);
    int lines = 0;
    ground.eachMeeting(*geo::extrude({&loop, 1}, {0, 0, 1}, 3), {}, [&](geo::Vec, geo::Vec) { ++lines; });
    return lines;
  };
  EXPECT_GE(countLines(-1, 0), 4) << "one on each side";
  EXPECT_EQ(countLines(0, 0), 0) << "it stands on it";
  EXPECT_EQ(countLines(0, 1e-15), 0);
}
