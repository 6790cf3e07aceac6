/*
 * Converts between the plan and a wall's own coordinates, offset and distance along, for straight
 * walls and arcs. plan goes one way and unrolled goes back; beside yields tracks for crossing to
 * intersect. The sign of the radius carries the direction of turn through the arc formulas. A
 * straight line needs two different ends, since unit divides by their distance.
 */
#include "engine/walls/WallLine.h"

namespace Vantrel::Engine {

using namespace geo;

static Vec2 turned(Vec2 a, double angle) { return a * std::cos(angle) + aside(a) * std::sin(angle); }

double WallLine::length() const {
  if (!bend.radius) return geo::length(to - from);
  const Vec2 a = from - bend.center, b = to - bend.center;
  const double angle = std::atan2(cross(a, b), dot(a, b)) * (bend.radius < 0 ? -1 : 1);
  // An angle of zero counts as a full turn: an arc whose ends coincide is a whole circle.
  return std::abs(bend.radius) * (angle > 0 ? angle : angle + 2 * kPi);
}
Vec2 WallLine::plan(double along, double offset) const {
  if (!bend.radius) {
    const Vec2 way = unit(to - from);
    return from + way * along + aside(way) * offset;
  }
  // With radius 10, offset 2 scales the spoke by 8/10; with radius -10, by 12/10.
  return bend.center + turned(from - bend.center, along / bend.radius) * ((bend.radius - offset) / bend.radius);
}
Vec2 WallLine::unrolled(Vec2 p) const {
  if (!bend.radius) {
    const Vec2 way = unit(to - from), d = p - from;
    return {cross(way, d), dot(way, d)};
  }
  const Vec2 spoke = from - bend.center, d = p - bend.center;
  const double along = std::atan2(cross(spoke, d), dot(spoke, d)) * bend.radius;
  const double turn = 2 * kPi * std::abs(bend.radius), middle = length() / 2;
  // atan2 reaches half a turn each way, so whole turns are shifted until the point lies within
  // half a turn of the wall's middle. With radius 10 and length 50, -22.8 becomes 40.
  return {bend.radius - std::copysign(geo::length(d), bend.radius), along - turn * std::round((along - middle) / turn)};
}
Vec2 WallLine::way(double along) const {
  if (!bend.radius) return unit(to - from);
  return unit(aside(turned(from - bend.center, along / bend.radius))) * (bend.radius < 0 ? -1 : 1);
}
Track WallLine::beside(double offset) const {
  if (bend.radius) return {bend.center, {}, std::abs(bend.radius - offset)};
  const Vec2 way = unit(to - from);
  return {from + aside(way) * offset, way};
}

Box2 WallLine::boxOfArc(Box2 all) const {
  constexpr int kParts = 16;
  const double part = length() / kParts, angle = part / std::abs(bend.radius);
  for (int i = 1; i < kParts; ++i) {
    const Vec2 p = plan(part * i, 0);
    all = {{std::min(all.min.u, p.u), std::min(all.min.v, p.v)}, {std::max(all.max.u, p.u), std::max(all.max.v, p.v)}};
  }
  return all.grown(std::abs(bend.radius) * (1 - std::cos(angle / 2)));  // the arc between two of these points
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
    // Radii 5 and 5, centres 6 apart: the line runs 3 from the first centre, and the points lie
    // sqrt(25 - 9) = 4 to each side.
    const double along = (d * d + a.radius * a.radius - b.radius * b.radius) / (2 * d);
    a = {a.at + between * (along / d), aside(between * (1 / d))};
  }
  const Vec2 foot = a.at + a.way * dot(b.at - a.at, a.way);
  const double away = geo::length(foot - b.at), half = b.radius * b.radius - away * away;
  if (half < 0) return {};
  const Vec2 p = foot + a.way * std::sqrt(half), q = foot - a.way * std::sqrt(half);
  return geo::length(p - close) < geo::length(q - close) ? p : q;
}

}  // namespace Vantrel::Engine
