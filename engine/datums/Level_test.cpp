/*
 * Exercises the lookups of levels by height: the nearest one with the offset from it, the lowest,
 * the one a height stands on and the next above. Both tests add levels within an open transaction
 * to a model that already has one at 0.
 */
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
  // 5 lies as far from 0 as from 10 and goes to the lower level. A height 1e-10 above a level must
  // give an offset of exactly 0, as EXPECT_EQ on doubles allows no tolerance.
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

TEST_F(Levels, KnowTheirOrderWhereverOneIsAddedOrMoved) {
  Transaction t(document, "levels");
  t.start();
  const ElementId attic = make<Level>([](Level& l) { l.elevation = 20; });
  const ElementId cellar = make<Level>([](Level& l) { l.elevation = -10; });
  const ElementId ground = findNearestLevel(document, 0)->id();
  EXPECT_EQ(findLowestLevel(document)->id(), cellar);
  struct Case {
    double height;
    ElementId below, next;
  };
  const auto expect = [&](std::initializer_list<Case> cases) {
    for (const auto& [height, below, next] : cases) {
      EXPECT_EQ(findLevelBelow(document, height)->id(), below) << height;
      const Level* above = findNextLevel(document, height);
      EXPECT_EQ(above ? above->id() : ElementId(), next) << height;
    }
  };
  // At -15 nothing lies below, so the lowest level stands in. At -0.002 the ground already counts
  // as below and still as next: the first lookup forgives a small gap, the second does not.
  expect(
      {{-15, cellar, cellar}, {-10, cellar, ground}, {-0.002, ground, ground}, {19, ground, attic}, {20, attic, {}}});
  document.edit(document.at<Level>(attic))->elevation = 5;  // at once, not only when all is renewed
  expect({{4, ground, attic}, {19, attic, {}}});
  const auto isOther = [&](const Level& l) { return l.id() != cellar; };
  EXPECT_EQ(findLowestLevel(document, isOther)->id(), ground);
  // The cellar at -10 would be the answer but is filtered out, so the lowest of the rest is given
  // although it lies above -9.
  EXPECT_EQ(findLevelBelow(document, -9, isOther)->id(), ground);
  EXPECT_FALSE(findLowestLevel(application.newDocument()));
}
