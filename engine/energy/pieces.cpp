/*
 * Measures flat regions and breaks them up so that each can be written as a single outline.
 * Regions with holes go through withoutHoles before outlineOf, which writes the outer ring alone.
 */
#include "engine/energy/pieces.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::Vec2;

// A long strip passes if it is clearly wider than narrow: for 3, a piece 4 by 20 gives 160 against
// 144, and one 3 by 20 gives 120 against 138.
bool isSurface(const Region& region, double narrow) { return 2 * area(region) > narrow * lengthAround(region.outer); }

std::vector<Vec2> pointsIn(const Region& region) {
  constexpr std::size_t kMost = 8;
  std::vector<Vec2> corners;
  std::vector<std::vector<int>> rings;
  eachRing(region, [&](const Ring& ring) {
    std::vector<int>& numbers = rings.emplace_back();
    for (const geo::Side& s : ring) numbers.push_back(int(corners.size())), corners.push_back(s.at);
  });
  std::vector<std::pair<double, std::array<Vec2, 3>>> triangles;
  for (const auto& [a, b, c] : geo::triangulate(corners, rings)) {
    const Vec2 p = corners[std::size_t(a)], q = corners[std::size_t(b)], r = corners[std::size_t(c)];
    // Negative sizes bring the largest triangle to the front.
    triangles.push_back({-std::abs(cross(q - p, r - p)), {p, q, r}});
  }
  std::ranges::stable_sort(triangles, {}, [](const auto& t) { return t.first; });
  std::vector<Vec2> points;
  const auto middleOf = [](const std::array<Vec2, 3>& t) { return (t[0] + t[1] + t[2]) * (1.0 / 3); };
  for (const auto& [size, t] : triangles) points.push_back(middleOf(t));
  // Without triangles a corner has to do, so the region must have one.
  if (triangles.empty()) points.push_back(corners[0]);
  else
    for (const Vec2 corner : triangles[0].second) points.push_back(corner * 0.7 + middleOf(triangles[0].second) * 0.3);
  if (points.size() > kMost) points.resize(kMost);
  return points;
}

std::vector<Region> withoutHoles(const Region& region) {
  if (region.holes.empty()) return {region};
  Arrangement cut(10 * geo::kNear);
  cut.add(region, Arrangement::first);
  const auto [low, high] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.v; });
  for (const Ring& hole : region.holes) {
    const auto [left, right] = std::ranges::minmax(hole, {}, [](const geo::Side& s) { return s.at.u; });
    const double middle = (left.at.u + right.at.u) / 2;
    // Runs 1 past the region at both ends to cut right through. A hole from 4 to 6 is cut at 5.
    cut.add({middle, low.at.v - 1}, {middle, high.at.v + 1}, 0, Arrangement::divider);
  }
  return cut.regions([](int own, int) { return own > 0; });
}

Outline3 outlineOf(const Region& region, const Frame& frame) {
  Outline3 outline;
  for (const geo::Side& corner : turnsOf(region.outer, 10 * geo::kNear)) outline.push_back(frame.at(corner.at));
  return outline;
}

}  // namespace Vantrel::Engine
