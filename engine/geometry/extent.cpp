/*
 * Grows a box along the axes until it holds whatever is added. Curves, solids and representations
 * are taken apart into single points, and these widen min and max in the overload for a point.
 * Placements are applied on the way down, before a point is counted.
 */
#include "engine/geometry/extent.h"

namespace Vantrel::Engine::geo {

static constexpr double kSag = 1e-3;  // for what has no formula

void Extent::add(Vec p) {
  // The first point sets both corners, so what min and max held before does not count.
  if (std::exchange(empty_, false)) min = max = p;
  min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
  max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
}

void Extent::add(const Curve& c) {
  if (const auto* e = std::get_if<Ellipse>(&c.shape())) {
    const auto turning = [&](double x, double y) {  // where the curve turns back along an axis
      // The slope along this axis is zero where tan t = ry*y / (rx*x), and again each half turn.
      // On an arc from 0 to 3.5 with first at 1.57, the loop adds the point at 1.57 and stops at
      // 4.71.
      const double first = std::atan2(e->ry * y, e->rx * x);
      for (double t = first + std::ceil((c.start() - first) / kPi) * kPi; t < c.end(); t += kPi) add(c.at(t).point);
    };
    turning(e->frame.x.x, e->frame.y.x);
    turning(e->frame.x.y, e->frame.y.y);
    turning(e->frame.x.z, e->frame.y.z);
  } else if (c.spline())
    for (const Vec p : c.tessellate(kSag)) add(p);
  add(c.from());
  add(c.to());
}

// Flat faces and those that run straight in one direction reach furthest at their edges.
void Extent::add(const Solid& s, const Trf& placed) {
  for (int e = 0; e < s.edges(); ++e) add(s.curve(e).transformed(placed));
  for (int f = 0; f < s.faces(); ++f) {
    const Surface surface = s.surface(f);
    if (std::holds_alternative<Plane>(surface) || std::holds_alternative<Cylinder>(surface) ||
        std::holds_alternative<Cone>(surface))
      continue;
    for (const Vec p : s.mesh(f, kSag).points) add(placed.point(p));
  }
}

void Extent::add(const Rep& r, const Trf& placed) {
  struct Add {
    Extent& all;
    const Trf& placed;
    void operator()(const SolidPtr& s) const { all.add(*s, placed); }
    void operator()(const Curve& c) const { all.add(c.transformed(placed)); }
    void operator()(const std::shared_ptr<const Mesh>& m) const {
      for (const Vec p : m->points) all.add(placed.point(p));
    }
    void operator()(const PolyLine& l) const {
      for (const Vec p : l.points) all.add(placed.point(p));
    }
    void operator()(Vec p) const { all.add(placed.point(p)); }
    // The instance's own placement comes first, then the outer one, however deep they nest.
    void operator()(const Instance& i) const { all.add(*i.rep, then(i.trf, placed)); }
  };
  for (const Node& n : r.nodes)
    if (n.visible) std::visit(Add{*this, placed}, n.shape);
}

}  // namespace Vantrel::Engine::geo
