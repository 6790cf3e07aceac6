#include "engine/geometry/PlanGrid.h"
#include <gtest/gtest.h>
#include <algorithm>
#include <cmath>

using namespace Vantrel::Engine::geo;

// A forged file may say that something is 1e200 ft long: that costs no more than a wall does.
TEST(PlanGrid, HoldsEndlessBoxes) {
  const Box2 boxes[]{{{-1e200, 0}, {1e200, 1}},
                     {{0, 0}, {1, 1e308}},
                     {{-INFINITY, -INFINITY}, {INFINITY, INFINITY}},
                     {{2, 0}, {3, 1}}};
  PlanGrid grid;
  for (int i = 0; i < 4; ++i) grid.insert(i, boxes[i]);
  std::vector<int> near;
  grid.eachNear({{2, 0}, {2.5, 1}}, [&](int number) {
    if (boxes[number].touches({{2, 0}, {2.5, 1}})) near.push_back(number);
  });
  std::ranges::sort(near);
  EXPECT_EQ(near, (std::vector{0, 2, 3}));
  for (int i = 0; i < 4; ++i) grid.erase(i, boxes[i]);
  grid.eachNear({{-1e9, -1e9}, {1e9, 1e9}}, [&](int number) { ADD_FAILURE() << number; });
}
