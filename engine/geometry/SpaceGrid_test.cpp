/*
 * Checks the grid against a plain list of boxes through thousands of random moves, and then that a
 * search at one height leaves the other storeys alone.
 */
#include "engine/geometry/SpaceGrid.h"

#include <gtest/gtest.h>

#include <random>

using namespace Vantrel::Engine::geo;

namespace {

TEST(SpaceGrid, TellsEachThingThatIsNearOnce) {
  constexpr double kNowhere = Outline::kNowhere;
  std::mt19937 random{7};
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  const auto place = [&]() -> Outline {
    // Corners lie on both sides of zero, so that negative squares and pieces are tried too.
    const Vec at{upTo(400) - 200.0, upTo(400) - 200.0, upTo(300) - 100.0};
    switch (upTo(20)) {
      case 0:
        return {};  // nowhere
      case 1:
        return {{at.x, at.y, -kNowhere}, {at.x, at.y, kNowhere}};  // a shaft
      case 2:
        return {{-kNowhere, -kNowhere, at.z}, {kNowhere, kNowhere, at.z + 1}};  // a level
      case 3:
        return {at, at + Vec{1, 1, 900}};  // a tower
      default:
        return {at, at + Vec{double(upTo(30)), double(upTo(30)), double(upTo(40))}};
    }
  };
  SpaceGrid grid;
  // All start empty, so the first move of a number is an insertion, and a move to an empty box
  // takes it out.
  std::vector<Outline> things(300);
  for (int step = 0; step < 5000; ++step) {
    const int number = upTo(int(things.size()));
    const Outline next = place();
    grid.move(number, things[std::size_t(number)], next);
    things[std::size_t(number)] = next;
    const Outline asked = place();
    std::vector<int> told(things.size());
    grid.eachNear(asked, [&](int i) { ++told[std::size_t(i)]; });
    for (std::size_t i = 0; i < things.size(); ++i) {
      // A box may lie in several squares and pieces, and still must be told only once. The next
      // check goes one way: some that are told may not be near.
      ASSERT_LE(told[i], 1) << i << " in step " << step;
      ASSERT_TRUE(told[i] == 1 || !things[i].intersects(asked)) << i << " in step " << step;
    }
  }
}

TEST(SpaceGrid, PassesByWhatLiesOnOtherStoreys) {
  SpaceGrid grid;
  for (int storey = 0; storey < 100; ++storey)
    grid.insert(storey, {{0, 0, storey * 12.0 + 0.1}, {30, 1, storey * 12.0 + 11.9}});
  int told = 0;
  // Storey 50 reaches from 600.1 to 611.9. Any other would add 100, and telling it twice would
  // give 2.
  grid.eachNear({{10, 0, 601}, {11, 1, 602}}, [&](int i) { told += i == 50 ? 1 : 100; });
  EXPECT_EQ(told, 1);
}

}  // namespace
