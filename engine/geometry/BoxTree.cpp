/*
 * Keeps numbered boxes in a row of trees, each more than twice as long as the one after it, so
 * that a small change rebuilds just the short ones at the end. A put takes in trees from there,
 * drops what has no box, orders the rest along a curve and stacks boxes over it by sixteens. A
 * search goes down from the single box on top of a tree and passes by what is not worth more than
 * the least. Boxes hold no links: their places say what lies below them.
 */
#include "engine/geometry/BoxTree.h"
#include <algorithm>
#include <cstdint>

namespace Vantrel::Engine::geo {

static void add(Outline& to, const Outline& box) { to.add(box.min), to.add(box.max); }

// Puts the boxes in the order of a line that fills one eighth of the space before it goes on to the next one, and each
// eighth of that likewise.
static std::vector<std::size_t> sortByPlace(const std::vector<Outline>& boxes) {
  Outline all;
  for (const Outline& b : boxes) all.add(b.min);
  const Vec size = all.max - all.min;
  constexpr int kBits = 20;
  // One scale serves all three axes. The 1e-9 keeps the divisor above zero when all the corners
  // are in one place.
  const double fine = (1 << kBits) / std::max({size.x, size.y, size.z, 1e-9});
  const auto spread = [&](double along) {  // its bits, with room for two others after each
    const double steps = along * fine;     // nonsense from boxes without end counts as 0
    // The farthest corner comes to 1048576 steps, one more than 20 bits hold, so it is cut to
    // 1048575.
    std::uint64_t bits = steps > 0 ? std::uint64_t(std::min(steps, (1 << kBits) - 1.0)) : 0;
    bits = (bits | bits << 32) & 0x1f00000000ffff;
    bits = (bits | bits << 16) & 0x1f0000ff0000ff;
    bits = (bits | bits << 8) & 0x100f00f00f00f00f;
    bits = (bits | bits << 4) & 0x10c30c30c30c30c3;
    return (bits | bits << 2) & 0x1249249249249249;
  };
  std::vector<std::pair<std::uint64_t, std::size_t>> places;
  places.reserve(boxes.size());
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    const Vec at = boxes[i].min - all.min;
    places.emplace_back(spread(at.x) | spread(at.y) << 1 | spread(at.z) << 2, i);
  }
  std::sort(places.begin(), places.end());
  std::vector<std::size_t> order;
  order.reserve(places.size());
  for (const auto& [place, i] : places) order.push_back(i);
  return order;
}

std::size_t BoxTree::size() const {
  std::size_t sum = 0;
  for (const Tree& t : trees_) sum += t.numbers.size();
  return sum;
}

void BoxTree::put(std::vector<int> numbers, FunctionRef<Outline(int)> boxOf) {
  const auto sort = [](std::vector<int>& all) {
    std::sort(all.begin(), all.end());
    all.erase(std::unique(all.begin(), all.end()), all.end());
  };
  sort(numbers);
  const std::vector<int> changed = numbers;
  // With 10 numbers a last tree of 20 is taken in, and then, with 30, one of 60. What stays is
  // more than twice as long as the new tree, which keeps the row short.
  for (; !trees_.empty() && trees_.back().numbers.size() <= 2 * numbers.size(); trees_.pop_back())
    numbers.insert(numbers.end(), trees_.back().numbers.begin(), trees_.back().numbers.end());
  sort(numbers);
  const bool isLargest = trees_.empty();
  std::vector<Outline> boxes;
  boxes.reserve(numbers.size());
  auto next = changed.begin();
  std::erase_if(numbers, [&](int number) {
    // Both lists are sorted and the changed ones are part of the numbers, so one pass with a
    // single iterator finds them.
    const bool isChanged = next != changed.end() && *next == number;
    if (isChanged) ++next, boxes_.erase(number);
    const auto known = boxes_.find(number);
    Outline box;  // what has changed and is not known has none any more
    if (known != boxes_.end()) box = known->second;
    else if (isChanged || isLargest) box = boxOf(number);
    if (box.isEmpty()) return true;
    // Boxes of the largest tree are not kept: boxOf is asked for them again when it is rebuilt.
    if (isChanged && !isLargest) boxes_.emplace(number, box);
    boxes.push_back(box);
    return false;
  });
  if (isLargest) boxes_.clear();
  if (numbers.empty()) return;

  Tree& tree = trees_.emplace_back();
  tree.numbers.reserve(numbers.size());
  // Rounded up, as the last group may be short: 300 numbers give 19 boxes, then 2, then 1.
  std::vector<Outline> level((numbers.size() + kGroup - 1) / kGroup);
  for (const std::size_t i : sortByPlace(boxes)) {
    add(level[tree.numbers.size() / kGroup], boxes[i]);
    tree.numbers.push_back(numbers[i]);
  }
  while (level.size() > 1) {
    std::vector<Outline> above((level.size() + kGroup - 1) / kGroup);
    for (std::size_t i = 0; i < level.size(); ++i) add(above[i / kGroup], level[i]);
    tree.levels.push_back(std::exchange(level, std::move(above)));
  }
  tree.levels.push_back(std::move(level));
}

void BoxTree::Tree::search(std::size_t level, std::size_t from, const double& least,
                           FunctionRef<double(const Outline&)> worth,
                           FunctionRef<void(std::span<const int>)> visit) const {
  const std::vector<Outline>& boxes = levels[level];
  std::array<std::pair<double, std::size_t>, kGroup> good;
  std::size_t count = 0;
  for (std::size_t i = from; i < std::min(from + kGroup, boxes.size()); ++i)
    if (const double w = worth(boxes[i]); w > least) good[count++] = {w, i};
  std::sort(good.begin(), good.begin() + count, [](const auto& a, const auto& b) { return a.first > b.first; });
  // A visit may have raised the least, so it is read again before each descent. The best come
  // first: one that fails ends the loop.
  for (std::size_t i = 0; i < count && good[i].first > least; ++i) {
    // Box 3 stands for places 48 to 63 of the level below, or of the numbers.
    const std::size_t first = good[i].second * kGroup;
    if (level > 0) search(level - 1, first, least, worth, visit);
    else visit(std::span(numbers).subspan(first, std::min(kGroup, numbers.size() - first)));
  }
}
void BoxTree::eachBest(const double& least, FunctionRef<double(const Outline&)> worth,
                       FunctionRef<void(std::span<const int>)> visit) const {
  for (const Tree& t : trees_) t.search(t.levels.size() - 1, 0, least, worth, visit);
}

}  // namespace Vantrel::Engine::geo
