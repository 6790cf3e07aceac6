/*
 * Offsets base lines and intersects them in plan.
 */
#include "engine/walls/Track.h"

namespace Vantrel::Engine {

using namespace geo;

Track trackOf(const WallShape& w, double offset) {
  // The radius is signed, positive when the arc turns left: at offset 1, 5 becomes 4, but -5
  // becomes 6.
  if (w.bend.radius) return {w.bend.center, {}, std::abs(w.bend.radius - offset)};
  const Vec2 way = unit(flat(w.to) - flat(w.from));
  return {flat(w.from) + aside(way) * offset, way};
}

std::optional<Vec2> crossing(Track a, Track b, Vec2 close) {
  if (a.radius && !b.radius) std::swap(a, b);
  if (!a.radius && !b.radius) {
    const double turn = cross(a.way, b.way);
    if (std::abs(turn) < kParallel) return {};
    return a.at + a.way * (cross(b.at - a.at, b.way) / turn);
  }
  if (a.radius) {  // two circles cross on a line
    const Vec2 between = b.at - a.at;
    const double d = geo::length(between);
    if (d < kNear) return {};
    // Distance from a's centre to the common chord: radii 5 and 5, centres 6 apart, give 3, and
    // the crossings lie 4 to either side.
    const double along = (d * d + a.radius * a.radius - b.radius * b.radius) / (2 * d);
    a = {a.at + between * (along / d), aside(between * (1 / d))};
  }
  const Vec2 foot = a.at + a.way * dot(b.at - a.at, a.way);
  const double away = geo::length(foot - b.at), half = b.radius * b.radius - away * away;
  // The line passes the circle by.
  if (half < 0) return {};
  const Vec2 p = foot + a.way * std::sqrt(half), q = foot - a.way * std::sqrt(half);
  return geo::length(p - close) < geo::length(q - close) ? p : q;
}

}  // namespace Vantrel::Engine
