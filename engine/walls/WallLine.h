// Walls seen from above: the line that a wall follows, what runs beside it, and where two such lines cross.
#pragma once
#include <algorithm>
#include <optional>
#include "engine/geometry/name.h"
#include "engine/geometry/PlanGrid.h"

namespace Vantrel::Engine {

using geo::ElementId, geo::Vec2;

inline Vec2 flat(geo::Vec p) { return {p.x, p.y}; }
inline Vec2 aside(Vec2 way) { return {-way.v, way.u}; }  // to its left
inline Vec2 unit(Vec2 a) { return a * (1 / geo::length(a)); }

// The arc that a wall follows.
struct Bend {
  Vec2 center;
  double radius = 0;  // below zero when the wall turns right; 0: it is straight
  bool operator==(const Bend&) const = default;
};

// A line, or a circle when it has a radius.
struct Track {
  Vec2 at, way;  // of a circle: its centre
  double radius = 0;
};
std::optional<Vec2> crossing(Track a, Track b, Vec2 close);  // closest to that point

// Points beside it are told by their offset to the left (u) and how far along they lie (v).
struct WallLine {
  Vec2 from, to;
  Bend bend{};
  bool operator==(const WallLine&) const = default;

  double length() const;
  Vec2 end(int number) const { return number ? to : from; }
  Vec2 plan(double along, double offset) const;  // seen from above
  Vec2 unrolled(Vec2 plan) const;
  Vec2 way(double along) const;  // where it leads there, of unit length
  Track beside(double offset) const;
  geo::Box2 box() const {
    const geo::Box2 ends{{std::min(from.u, to.u), std::min(from.v, to.v)},
                         {std::max(from.u, to.u), std::max(from.v, to.v)}};
    return bend.radius ? boxOfArc(ends) : ends;
  }
private:
  geo::Box2 boxOfArc(geo::Box2 ends) const;
};

}  // namespace Vantrel::Engine
