/*
 * Tests whether curves lie in a plane, turns frames onto planes, and finds the plane that holds a
 * set of curves. planeOf first tries the plane parallel to the wanted one; only if that fails does
 * it derive a normal from the points. Either candidate goes through laidOn and must pass liesIn
 * for each curve.
 */
#include "engine/geometry/planes.h"

namespace Vantrel::Engine::geo {

static constexpr double kFlat = 10 * kNear;  // from a plane, of what lies in it

template<class F> static void eachPoint(const Curve& c, F f) {
  if (c.kind() == Curve::Kind::line) f(c.from()), f(c.to());
  else
    for (const Vec p : c.tessellate()) f(p);
}

bool liesIn(const Curve& c, const Frame& plane) {
  bool in = true;
  eachPoint(c, [&](Vec p) { in &= std::abs(plane.height(p)) <= kFlat; });
  return in;
}

Trf shortestTurn(Vec from, Vec to) {
  const Vec axis = cross(from, to);
  return length(axis) > kParallel ? Trf::turn({}, axis, std::atan2(length(axis), dot(from, to))) : Trf();
}

Frame laidOn(const Frame& frame, const Frame& plane) {
  const Vec from = frame.z(), to = plane.z();
  const Vec origin = frame.origin - to * plane.height(frame.origin);
  // Opposite normals leave the axis of the turn open, so x stays and y is flipped, which turns z
  // over.
  if (length(cross(from, to)) <= kParallel)
    return dot(from, to) > 0 ? Frame{origin, frame.x, frame.y} : Frame{origin, frame.x, -frame.y};
  const Vec x = unit(shortestTurn(from, to).vector(frame.x));
  return {origin, x, cross(to, x)};
}

std::optional<Frame> planeOf(std::span<const Curve> curves, const Frame& like) {
  if (curves.empty()) return like;
  const auto holdsAll = [&](const Frame& plane) {
    return std::all_of(curves.begin(), curves.end(), [&](const Curve& c) { return liesIn(c, plane); });
  };
  const Vec first = curves[0].from();
  if (const Frame beside = laidOn(like, {first, like.x, like.y}); holdsAll(beside)) return beside;
  Vec along, normal;  // to the farthest point, and across the widest triangle on it
  const auto each = [&](auto f) {
    for (const Curve& c : curves) eachPoint(c, f);
  };
  each([&](Vec p) {
    if (length(p - first) > length(along)) along = p - first;
  });
  each([&](Vec p) {
    if (const Vec n = cross(along, p - first); length(n) > length(normal)) normal = n;
  });
  if (length(along) <= kNear) return {};
  if (length(normal) <= kNear * length(along)) {  // all on one line: planes through it differ, and one is the nearest
    const Vec way = unit(along);
    // What is left of the wanted normal once its part along the line is taken away. For a line
    // along (1, 0, 1) and the normal (0, 0, 1) that is (-0.5, 0, 0.5).
    normal = like.z() - way * dot(like.z(), way);
    // The line runs along the wanted normal itself, and nothing is left; x is square to it.
    if (length(normal) <= kParallel) normal = like.x;
  }
  if (dot(normal, like.z()) < 0) normal = -normal;
  const Frame found = laidOn(like, Frame::onNormal(first, normal));
  // The normal came from only three points, so the others still have to be checked.
  return holdsAll(found) ? std::optional(found) : std::nullopt;
}

}  // namespace Vantrel::Engine::geo
