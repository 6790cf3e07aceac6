#include "engine/terrain/SiteSurface.h"
#include <gtest/gtest.h>

using namespace Vantrel::Engine;

TEST(GroundPoints, LieSomewhere) {  // a damaged file may bring one that does not
  GroundPoints points;
  points.appendOne(XYZ(1, 2, 3));
  EXPECT_TRUE(points.isPossible());
  points.appendOne(XYZ(nullptr));
  EXPECT_FALSE(points.isPossible());
}
