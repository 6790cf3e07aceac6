#include "engine/circuits/way.h"
#include <numeric>

namespace Vantrel::Engine {

using geo::kNear, geo::Vec;

static double alongAxes(Vec a, Vec b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y) + std::abs(a.z - b.z); }

// The places lie sorted by x; those that are left know each other. So the search goes out on both sides, no further
// than the nearest that it knows.
WireWay findWay(const geo::Trf& begin, const std::vector<Vec>& everywhere) {
  Vec from;  // as the first has it in its axes, and so are the places
  std::vector<Vec> places;
  const std::optional<geo::Trf> back = begin.inverse();
  for (const Vec& p : everywhere) places.push_back(back ? back->point(p) : p);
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
    const auto look = [&](int i) {  // of those that are as near, the first one: also where the building is turned
      const double distance = alongAxes(from, at(i));
      const auto isFirst = [&] { return sorted[std::size_t(i) - 1] < sorted[std::size_t(nearest) - 1]; };
      if (distance < least - kNear || (distance <= least + kNear && isFirst())) nearest = i;
      least = std::min(least, distance);
    };
    for (int i = left; i >= 1 && from.x - at(i).x <= least + kNear; i = before[std::size_t(i)]) look(i);
    for (int i = right; i <= count && at(i).x - from.x <= least + kNear; i = next[std::size_t(i)]) look(i);
    way.order.push_back(sorted[std::size_t(nearest) - 1]);
    way.length += alongAxes(from, at(nearest));
    from = at(nearest);
    left = before[std::size_t(nearest)];
    right = next[std::size_t(nearest)];
    next[std::size_t(left)] = right;
    before[std::size_t(right)] = left;
  }
  return way;
}

}  // namespace Vantrel::Engine
