/*
 * Checks the nearest place on a segment and the distance to it, before, beside and beyond its
 * ends, for hardly any length and for none.
 */
#include "engine/geometry/segment.h"
#include <gtest/gtest.h>

namespace Vantrel::Engine::geo {
namespace {

TEST(Segment, IsAsFarAwayAsItsNearestPoint) {
  const Vec2 from{500, 500};
  struct Case {
    Vec2 point, way;
    double share, away;
  };
  for (const Case& c : {Case{{1, 3}, {4, 0}, 0.25, 3}, Case{{-3, 4}, {4, 0}, 0, 5}, Case{{7, 4}, {4, 0}, 1, 5},
                        Case{{3, 4}, {0, 0}, 0, 5},            // it has no length
                        Case{{0.0005, 0}, {0.0005, 0}, 1, 0},  // nor hardly any
                        Case{{1e-7, 1e-7}, {1e-7, 0}, 1, 1e-7}}) {
    // Near 500 doubles lie about 6e-14 apart, which is already 6e-7 of a way of 1e-7; hence the
    // wider tolerance for the share.
    EXPECT_NEAR(nearestShare(from + c.point, from, from + c.way), c.share, 1e-5);
    EXPECT_NEAR(distanceToSegment(from + c.point, from, from + c.way), c.away, 1e-11);
  }
  EXPECT_NEAR(distanceToSegment(Vec{2, 3, 4}, Vec{0, 0, 0}, Vec{9, 0, 0}), 5, 1e-12);
}

}  // namespace
}  // namespace Vantrel::Engine::geo
