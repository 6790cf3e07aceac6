// Solids drawn from regions: flat faces between two copies of them.
#pragma once
#include "engine/geometry/region.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

// What a side of a region becomes when the region is drawn out: the origin and the parameters of its face.
struct Skin {
  Origin origin;
  Frame frame;
  int next = -1;  // the skin of the face behind the rails' next bend
};

// The parameters of the face that a line makes on its way: u runs along the way. `out` is (to - from) x way.
inline Frame sweptBy(Vec from, Vec to, Vec way) {
  const Vec x = unit(way), out = unit(cross(to - from, x));
  return {from, x, cross(out, x)};
}

// A corner's way from the first copy of the region to the last: appends two points, or more where it bends.
using Rail = std::function<void(Vec2 corner, std::vector<Vec>& way)>;

// The solid between two copies of some regions; the first copy is the face `start`, the last one `end`.
// Labels of the regions' sides are indexes into `sides`.
SolidPtr drawOut(std::span<const Region>, const Skin& start, const Skin& end, std::span<const Skin> sides, const Rail&);

}  // namespace Vantrel::Engine::geo
