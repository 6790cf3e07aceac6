/*
 * Tries cuts, merges and other heights on a wall of three layers, 1 wide and 10 high. Each test
 * builds it afresh, with regions numbered 1 to 3 from the outer side, so the first cut makes 4.
 */
#include "engine/hosts/LayerRegions.h"
#include <gtest/gtest.h>

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

LayerRegions threeLayers() {
  LayerRegions wall;
  // Set first, since addRegion writes one cell for each row.
  wall.up = {0, 10};
  int layer = 0;
  for (const double width : {0.25, 0.5, 0.25}) wall.addRegion(width, layer++);
  return wall;
}

TEST(LayerRegions, AreCutAndMerged) {
  LayerRegions wall = threeLayers();
  // Four upright borders, and for each layer one at the foot and one at the top.
  EXPECT_EQ(wall.getSegments().size(), 4u + 6u);
  const int plinth = wall.find({0.1, 1}), brick = wall.split({0.1, 3}, false);
  EXPECT_EQ(brick, 4);
  EXPECT_EQ(wall.find({0.1, 1}), plinth);
  EXPECT_EQ(wall.find({0.1, 9}), brick);
  EXPECT_EQ(wall.find({0.4, 9}), 2) << "only the region that was hit is cut";
  EXPECT_EQ(wall.split({0.1, 3}, false), 0) << "a border is there already";
  EXPECT_EQ(wall.split({0.1, 10}, false), 0) << "above the wall";
  const auto segments = wall.getSegments();
  const auto border = std::find_if(segments.begin(), segments.end(),
                                   [&](const auto& s) { return s.before == plinth && s.after == 2; });
  ASSERT_NE(border, segments.end());
  EXPECT_EQ(wall.merge(*border, 1), plinth);
  EXPECT_EQ(wall.getOutline(plinth)[0].outer.size(), 6u) << "an L";
  EXPECT_FALSE(wall.isRectangular(plinth));
  EXPECT_EQ(wall.regions.size(), 3);
  EXPECT_TRUE(wall.isPossible());
}

// A plinth 3 high and a frieze 1 high keep their heights in a higher wall; in a low one, what has no room is gone.
TEST(LayerRegions, FitWallsOfOtherHeights) {
  LayerRegions wall = threeLayers();
  wall.split({0.1, 3}, false);
  const int frieze = wall.split({0.1, 9}, false);
  const LayerRegions high = wall.inWall(20, 5), low = wall.inWall(3.5, 5);
  // The line at 9 was 1 below the top and stays so, at 19; the one at 3 lies under the cut-off and
  // keeps its height.
  EXPECT_EQ(high.up, (Arr<double>{0, 3, 19, 20}));
  EXPECT_EQ(high.getEnvelope(frieze).min.v, 19);
  EXPECT_EQ(low.up, (Arr<double>{0, 3, 3.5}));
  EXPECT_EQ(wall.leastHeight(5), 4);
  EXPECT_TRUE(wall.setWidth(frieze, 1));
  // The lines behind the frieze move on by 0.75.
  EXPECT_EQ(wall.across, (Arr<double>{0, 1, 1.5, 1.75}));
  EXPECT_FALSE(wall.setWidth(frieze, 0));
  EXPECT_FALSE(wall.setWidth(frieze, std::nan("")));
}

}  // namespace
