/*
 * Puts 4000 boxes into a tree, then changes or removes a few in each of 300 steps and compares a
 * search with a plain map of the same boxes.
 */
#include "engine/geometry/BoxTree.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

using namespace Vantrel::Engine::geo;

namespace {

TEST(BoxTree, FindsWhatHasChangedAndMeasuresNothingElse) {
  std::mt19937 random{7};
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  const auto place = [&]() -> Outline {
    const Vec at{double(upTo(400)), double(upTo(400)), double(upTo(300))};
    return {at, at + Vec{double(upTo(30)), double(upTo(30)), 10}};
  };
  constexpr int kCount = 4000, kSteps = 300;
  std::map<int, Outline> boxes;
  std::vector<int> all;
  for (int i = 0; i < kCount; ++i) boxes[i] = place(), all.push_back(i);
  BoxTree tree;
  tree.put(all, [&](int i) { return boxes[i]; });

  for (int step = 0; step < kSteps; ++step) {
    std::set<int> changed;
    // Only numbers below 500 change. So the small trees hold fewer than 1000 together, and the
    // first, with 4000, would be taken in only from 2000 on: that is why boxOf may be asked for
    // changed numbers alone.
    for (int n = 1 + upTo(8); n > 0; --n) changed.insert(upTo(kCount / 8));
    for (const int i : changed) boxes[i] = upTo(3) ? place() : Outline();  // a third of them goes
    tree.put({changed.begin(), changed.end()}, [&](int i) {
      EXPECT_TRUE(changed.contains(i)) << "in step " << step;
      return boxes[i];
    });

    const Outline near = place();
    std::set<int> found;
    tree.eachBest(
        0, [&](const Outline& box) { return double(box.intersects(near)); },
        [&](std::span<const int> numbers) { found.insert(numbers.begin(), numbers.end()); });
    // Checks one way only: the tree may tell too many, but must not miss one.
    for (const auto& [i, box] : boxes)
      EXPECT_TRUE(found.contains(i) || !box.intersects(near)) << i << " in step " << step;
  }
  EXPECT_LT(tree.size(), std::size_t(kCount + kCount / 4)) << "what has gone is let go";
}

}  // namespace
