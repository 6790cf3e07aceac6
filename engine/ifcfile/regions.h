// What several areas in one plane have together, and whether something leads through.
#pragma once
#include "engine/geometry/Interval.h"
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

using geo::Interval;

// Nearly: some programs draw their openings as deep as a wall without its plaster.
inline bool leadsThrough(const Interval& cut, const Interval& whole) {
  const double slack = std::max(0.03, 0.1 * whole.size());
  return cut.from < whole.from + slack && cut.to > whole.to - slack;
}
// Why a niche is left out: nothing has one here.
inline constexpr const char* kNiche = "It does not lead through.";

}  // namespace Vantrel::Engine
