/*
 * Shortens, lengthens and saws off solids at their two ends, each end given by a point and the
 * direction out of the shape. For an end that is not whole, the flat face there is first moved by
 * the reach; then the planes cut one after the other, each what the one before has left. Solids of
 * which nothing remains fall out of the result, while voids and symbols pass unchanged.
 */
#include "engine/memberEnds/trimEnds.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Origin, geo::SolidPtr, geo::Vec, geo::Vec2;

static int faceAt(const geo::Solid& solid, const TrimmedEnd& end) {  // -1: it does not reach that end
  for (int f = 0; f < solid.faces(); ++f) {
    const geo::Surface surface = solid.surface(f);
    const auto* plane = std::get_if<geo::Plane>(&surface);
    if (plane && dot(plane->frame.z(), end.out) > 1 - geo::kParallel &&
        std::abs(dot(plane->frame.origin - end.at, end.out)) < geo::kNear)
      return f;
  }
  return -1;
}

// Of a bent shape, a plane without end would meet the other end, too.
static SolidPtr cutNear(const SolidPtr& solid, const TrimmedEnd& end, const Frame& plane, const Origin& cap) {
  if (solid->isPlanar()) return geo::cut(solid, plane, cap);
  const Vec middle = end.at - plane.z() * plane.height(end.at);
  // The tool is a finite block that stands on the plane and grows with its slope. With a width of
  // 1 and end.at on the plane, size is 2 where the plane is square to the end, and 4 where the dot
  // product is 0.5. The floor of 0.1 keeps steep planes from an endless block.
  const double size = 2 * (end.width + std::abs(plane.height(end.at))) / std::max(dot(plane.z(), end.out), 0.1);
  std::vector<Vec> corners;
  for (const Vec2 c : {Vec2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
    corners.push_back(middle + plane.x * (c.u * size) + plane.y * (c.v * size));
  const SolidPtr block = geo::extrude(std::array{geo::CurveLoop::polygon(corners)}, plane.z(), size);
  const SolidPtr tool = geo::renamed(*block, [&](Origin o) { return o.role == geo::Role::start ? cap : o; });
  const SolidPtr left = geo::combine(*solid, std::array{tool}, geo::Combine::subtract);
  return left->faces() ? left : nullptr;
}

static SolidPtr trimmed(SolidPtr solid, const TrimmedEnd& end) {
  const int face = faceAt(*solid, end);
  Origin cap = face < 0 ? Origin{{}, 0, 0, geo::Role::end} : solid->origin(face);
  if (end.cut.reach != 0) {
    // Where the face is missing or cannot be moved, a reach outwards is left undone, but one
    // inwards is cut instead.
    const SolidPtr moved = face < 0 ? nullptr : geo::withFaceMoved(*solid, face, end.cut.reach);
    if (moved) solid = moved;
    else if (end.cut.reach < 0)
      solid = cutNear(solid, end, Frame::onNormal(end.at + end.out * end.cut.reach, end.out), cap);
  }
  for (const Frame& plane : end.cut.planes) {
    if (solid) solid = cutNear(solid, end, plane, cap);
    ++cap.part;  // faces of one name lie in one plane
  }
  return solid;
}

geo::RepPtr trimmed(const geo::Rep& whole, const std::array<TrimmedEnd, 2>& ends) {
  geo::Rep rest{.nodes = {}, .voids = whole.voids, .symbols = whole.symbols};
  for (geo::Node n : whole.nodes) {
    if (auto* solid = std::get_if<SolidPtr>(&n.shape)) {
      for (const TrimmedEnd& end : ends)
        if (*solid && !end.cut.isWhole()) *solid = trimmed(*solid, end);
      if (!*solid) continue;
    }
    rest.nodes.push_back(std::move(n));
  }
  return std::make_shared<const geo::Rep>(std::move(rest));
}

}  // namespace Vantrel::Engine
