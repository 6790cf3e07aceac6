/*
 * Turns a hatch so that it runs along the area it fills. The direction is the main axis of the
 * area, from moments summed over the sides of its rings; draw() keeps the turned patterns for
 * reuse.
 */
#include "engine/drawing/HatchAlongHosts.h"

namespace Vantrel::Engine {

using geo::Vec2;

std::optional<double> findDirection(std::span<const geo::Region> area) {
  if (area.empty()) return {};
  const Vec2 near = area[0].outer[0].at;  // far from the origin, squares would differ in their last digits only
  double size = 0, u = 0, v = 0, uu = 0, uv = 0, vv = 0;
  eachRing(area, [&](const geo::Ring& ring) {
    for (const auto& [from, to] : sidesOf(ring)) {
      const Vec2 a = from - near, b = to - near;
      // Twice the signed area of the triangle between this side and the reference point: rings
      // that run clockwise take away.
      const double part = a.u * b.v - b.u * a.v;
      size += part / 2;
      u += part * (a.u + b.u) / 6;
      v += part * (a.v + b.v) / 6;
      uu += part * (a.u * a.u + a.u * b.u + b.u * b.u) / 12;
      vv += part * (a.v * a.v + a.v * b.v + b.v * b.v) / 12;
      uv += part * (a.u * b.v + 2 * a.u * a.v + 2 * b.u * b.v + b.u * a.v) / 24;
    }
  });
  if (!(size > 0)) return {};
  // Moves the moments to the centre of the area, so that its place does not sway the angle.
  uu -= u * u / size, vv -= v * v / size, uv -= u * v / size;
  // A rectangle of 10 by 9.6 gives about 0.04 and has no direction, one of 10 by 9 gives about
  // 0.10 and has one.
  if (std::hypot(uu - vv, 2 * uv) < 0.05 * (uu + vv)) return {};
  const double angle = std::atan2(2 * uv, uu - vv) / 2;
  return angle <= -geo::kPi / 2 + 1e-9 ? angle + geo::kPi : angle;
}

void HatchAlongHosts::draw(Drawing& out, std::span<const geo::Region> area) {
  if (area.empty()) return;
  const double angle = findDirection(area).value_or(0);
  // 30 degrees become key 3000. The first area with a key sets the exact angle for those that
  // follow.
  Shared<FillPattern>& pattern = turned_[std::lround(angle * 18000 / geo::kPi)];
  if (!pattern) pattern = hatch_.hatch->turned(angle);
  Fill fill = hatch_;
  fill.hatch = pattern;
  out.area(fill, area);
}

}  // namespace Vantrel::Engine
