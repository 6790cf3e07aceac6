/*
 * Checks on a hill of three faces that height lines too short to draw, just below the summit, are
 * left out.
 */
#include "engine/drawing/surfaces.h"
#include <gtest/gtest.h>
#include "engine/geometry/curve.h"

using namespace Vantrel::Engine;

TEST(HeightLines, EndBelowSummitsThatHardlyReachThem) {
  for (const double summit : {5 + 1e-10, 5.0001, 5.001, 5.01, 5.9}) {
    const geo::Mesh hill{{{-20, -20, 0}, {20, -20, 0}, {0, 20, 0}, {0, 0, summit}}, {{0, 1, 3}, {1, 2, 3}, {2, 0, 3}}};
    int lines = 0;
    eachHeightLine(hill, [&](geo::Vec from, geo::Vec to) { lines += geo::Curve::line(from, to).length() > 0; });
    // Lines at 1 to 4 make 12; the one at 5 adds 3 once it is long enough.
    EXPECT_EQ(lines, summit < 5.001 ? 12 : 15) << summit;
  }
}
