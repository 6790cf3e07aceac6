// Walls seen from above: what runs beside a base line, and where two such lines cross.
#pragma once
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

using geo::Vec2;

inline Vec2 flat(geo::Vec p) { return {p.x, p.y}; }
inline Vec2 aside(Vec2 way) { return {-way.v, way.u}; }  // to its left
inline Vec2 unit(Vec2 a) { return a * (1 / geo::length(a)); }

// A line, or a circle when it has a radius.
struct Track {
  Vec2 at, way;  // of a circle: its centre
  double radius = 0;
};

Track trackOf(const WallShape& w, double offset);
std::optional<Vec2> crossing(Track a, Track b, Vec2 close);  // closest to that point

}  // namespace Vantrel::Engine
