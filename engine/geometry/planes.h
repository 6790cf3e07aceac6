// Curves and the planes that they lie in.
#pragma once
#include <span>
#include "engine/geometry/curve.h"

namespace Vantrel::Engine::geo {

bool liesIn(const Curve& c, const Frame& plane);

// Where a plumb line through a point meets a plane, which is not upright.
inline Vec plumbOnto(const Frame& plane, Vec p) { return p - Vec{0, 0, plane.height(p) / plane.z().z}; }

// The shortest turn about the origin from one direction to another; half a turn has no one axis and is none.
Trf shortestTurn(Vec from, Vec to);

// A frame laid onto a plane by the shortest way: what is drawn in it moves no further than it must.
Frame laidOn(const Frame& frame, const Frame& plane);

// The plane in which all these curves lie, as near to the given one as it can be. None: there is no one plane.
std::optional<Frame> planeOf(std::span<const Curve> curves, const Frame& like);

}  // namespace Vantrel::Engine::geo
