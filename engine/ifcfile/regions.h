// What several areas in one plane have together, and how far something reaches along a line.
#pragma once
#include <algorithm>
#include <cmath>
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// The regions where keep(whether it lies in the first, whether it lies in the second) holds.
template<class F>
std::vector<geo::Region> combined(const std::vector<geo::Region>& a, const std::vector<geo::Region>& b, F keep) {
  geo::Arrangement both;
  for (const geo::Region& r : a) both.add(r, geo::Arrangement::first);
  for (const geo::Region& r : b) both.add(r, geo::Arrangement::second);
  return both.regions([&](int inFirst, int inSecond) { return keep(inFirst > 0, inSecond > 0); });
}
inline std::vector<geo::Region> common(const std::vector<geo::Region>& a, const std::vector<geo::Region>& b) {
  return combined(a, b, [](bool inFirst, bool inSecond) { return inFirst && inSecond; });
}
inline std::vector<geo::Region> united(std::vector<geo::Region> a, std::vector<geo::Region> b) {
  if (a.empty()) return b;
  if (b.empty()) return a;
  return combined(a, b, [](bool inFirst, bool inSecond) { return inFirst || inSecond; });
}

struct Interval {
  double from = INFINITY, to = -INFINITY;
  void add(double x) { from = std::min(from, x), to = std::max(to, x); }
  double size() const { return to - from; }
  double middle() const { return (from + to) / 2; }
  // Nearly: some programs draw their openings as deep as a wall without its plaster.
  bool leadsThrough(const Interval& whole) const {
    const double slack = std::max(0.03, 0.1 * whole.size());
    return from < whole.from + slack && to > whole.to - slack;
  }
};
// Why a niche is left out: nothing has one here.
inline constexpr const char* kNiche = "It does not lead through.";

}  // namespace Vantrel::Engine
