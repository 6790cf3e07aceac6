/*
 * Turns the underside of a wall's profile into the closed outline of its strip. Doorways are
 * closed first, then each piece of the way adds a block one thickness high or wide, and the union
 * of the blocks gives the outer ring. Heights count from the foot of the strip, so what is 0 on
 * the wall's underside is the strip's top at one thickness.
 */
#include "engine/footings/underside.h"
#include <algorithm>
#include "engine/geometry/region.h"
#include "engine/walls/outline.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

using geo::Vec2;

// A way up that comes down again to the same height, both upright, is a doorway.
static void closeDoorways(std::vector<Vec2>& way) {
  const auto isUpright = [&](std::size_t i) { return std::abs(way[i + 1].u - way[i].u) <= geo::kNear; };
  // For (3,0), (3,7), (6,7), (6,0) the search starts at the first corner and stops at the last,
  // back at height 0; the two between are erased and the way runs level from 3 to 6.
  for (std::size_t i = 0; i + 1 < way.size(); ++i) {
    if (!isUpright(i) || way[i + 1].v < way[i].v) continue;
    std::size_t end = i + 1;
    while (end + 1 < way.size() && way[end].v > way[i].v + geo::kNear) ++end;
    if (std::abs(way[end].v - way[i].v) <= geo::kNear && isUpright(end - 1))
      way.erase(way.begin() + std::ptrdiff_t(i) + 1, way.begin() + std::ptrdiff_t(end));
  }
}

std::vector<geo::Curve> outlineUnder(const VWall& wall, double thickness) {
  std::vector<Vec2> way = undersideOf(wall.profile);
  closeDoorways(way);
  const auto isLevel = [&](Vec2 p) { return std::abs(p.v - way[0].v) <= geo::kNear; };
  // Also true of an empty way, for which isLevel and its way[0] are never reached.
  if (std::ranges::all_of(way, isLevel)) return {};
  geo::Arrangement strip;
  const auto add = [&](std::initializer_list<Vec2> corners) {
    geo::Ring ring;
    for (const Vec2 p : corners) ring.push_back({p, 0});
    if (geo::area(ring) > geo::kNear * thickness) strip.add(ring, geo::Arrangement::first);
  };
  const Vec2 up{0, thickness};
  for (std::size_t i = 1; i < way.size(); ++i) {
    const Vec2 a = way[i - 1], b = way[i];
    if (b.u - a.u > geo::kNear) {
      add({a, b, b + up, a + up});  // from its foot, which lies lower than the wall by its thickness
      continue;
    }
    // Steps go on in the ground, where the wall stands higher.
    const bool rises = b.v > a.v;
    // The block lies on the higher side of the step. A rise at 5 from 0 to 3 with thickness 1
    // fills 5 to 6 along and 0 to 4 up; a fall there fills 4 to 5. The extra thickness on top lets
    // it meet the strip under the higher part.
    const double from = rises ? a.u : a.u - thickness, low = std::min(a.v, b.v), high = std::max(a.v, b.v);
    add({{from, low}, {from + thickness, low}, {from + thickness, high + thickness}, {from, high + thickness}});
  }
  const std::vector<geo::Region> whole = strip.regions([](int inside, int) { return inside > 0; });
  if (whole.empty()) return {};
  const geo::Ring& ring = whole[0].outer;
  std::vector<geo::Curve> outline;
  for (const auto& [a, b] : sidesOf(ring)) outline.push_back(geo::Curve::line({a.u, a.v, 0}, {b.u, b.v, 0}));
  return outline;
}

}  // namespace Vantrel::Engine
