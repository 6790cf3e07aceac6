#include "engine/datums/Level.h"
#include <gtest/gtest.h>
#include "engine/testModel.h"

using namespace Vantrel::Engine;

using Levels = Model;  // with one at 0

TEST_F(Levels, AHeightBelongsToTheNearest) {
  Transaction t(document, "levels");
  t.start();
  for (const double elevation : {10.0, 20.0}) make<Level>([&](Level& l) { l.elevation = elevation; });
  struct Case {
    double height, elevation, offset;
  };
  for (const auto& [height, elevation, offset] :
       {Case{-3, 0, -3}, {4, 0, 4}, {5, 0, 5}, {6, 10, -4}, {10 + 1e-10, 10, 0}, {99, 20, 79}}) {
    double found = 1e9;
    const Level* level = findNearestLevel(document, height, &found);
    ASSERT_TRUE(level);
    EXPECT_EQ(level->elevation, elevation) << height;
    EXPECT_EQ(found, offset) << height;
  }
  EXPECT_FALSE(findNearestLevel(application.newDocument(), 1));
}
