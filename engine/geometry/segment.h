// Where a straight line between two points comes nearest to another one.
#pragma once
#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

// From 0, at its start, to 1. All of a segment without length lies at its start.
template<class P> double nearestShare(P point, P from, P to) {
  const P way = to - from;
  const double square = dot(way, way);
  return square > 0 ? std::clamp(dot(point - from, way) / square, 0.0, 1.0) : 0;
}
template<class P> double distanceToSegment(P point, P from, P to) {
  return length(point - from - (to - from) * nearestShare(point, from, to));
}

}  // namespace Vantrel::Engine::geo
