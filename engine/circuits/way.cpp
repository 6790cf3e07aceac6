#include "engine/circuits/way.h"
#include <numeric>

namespace Vantrel::Engine {

using geo::Vec;

static double alongAxes(Vec a, Vec b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z); }

// The places lie sorted by x; those that are left know each other. So the search goes out on both sides, no further
// than the nearest that it knows.
WireWay findWay(Vec from, const std::vector<Vec>& places) {
  const int count = int(places.size());
  std::vector<int> sorted(places.size()), next(places.size() + 2), before(places.size() + 2);
  std::iota(sorted.begin(), sorted.end(), 0);
  std::stable_sort(sorted.begin(), sorted.end(),
                   [&](int a, int b) { return places[std::size_t(a)].x < places[std::size_t(b)].x; });
  for (int i = 0; i <= count + 1; ++i) {  // 1 to count are places; beyond them there are none
    next[std::size_t(i)] = i + 1;
    before[std::size_t(i)] = i - 1;
  }
  const auto at = [&](int i) { return places[std::size_t(sorted[std::size_t(i) - 1])]; };
  WireWay way;
  int right = 1;
  while (right <= count && at(right).x < from.x) ++right;
  int left = right - 1;
  for (int done = 0; done < count; ++done) {
    int nearest = 0;
    double least = HUGE_VAL;
    const auto look = [&](int i) {
      const double distance = alongAxes(from, at(i));
      const bool isFirst = distance == least && sorted[std::size_t(i) - 1] < sorted[std::size_t(nearest) - 1];
      if (distance < least || isFirst) least = distance, nearest = i;
    };
    for (int i = left; i >= 1 && from.x - at(i).x <= least; i = before[std::size_t(i)]) look(i);
    for (int i = right; i <= count && at(i).x - from.x <= least; i = next[std::size_t(i)]) look(i);
    way.order.push_back(sorted[std::size_t(nearest) - 1]);
    way.length += least;
    from = at(nearest);
    left = before[std::size_t(nearest)];
    right = next[std::size_t(nearest)];
    next[std::size_t(left)] = right;
    before[std::size_t(right)] = left;
  }
  return way;
}

}  // namespace Vantrel::Engine
