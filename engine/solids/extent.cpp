#include "engine/solids/extent.h"

namespace Vantrel::Engine::geo {

static constexpr double kFine = 1e-3;  // for what has no formula

void Extent::add(const Extent& other) {
  lasts &= other.lasts;
  if (!other.isEmpty()) add(other.min), add(other.max);
}

void Extent::add(const Curve& c) {
  if (const auto* e = std::get_if<Ellipse>(&c.shape())) {
    const auto turning = [&](double x, double y) {  // where the curve turns back along an axis
      const double first = std::atan2(e->ry * y, e->rx * x);
      for (double t = first + std::ceil((c.start() - first) / kPi) * kPi; t < c.end(); t += kPi) add(c.at(t).point);
    };
    turning(e->frame.x.x, e->frame.y.x);
    turning(e->frame.x.y, e->frame.y.y);
    turning(e->frame.x.z, e->frame.y.z);
  } else if (c.spline())
    for (const Vec p : c.tessellate(kFine)) add(p);
  add(c.from());
  add(c.to());
}

// Flat faces and those that run straight in one direction reach furthest at their edges, and edges between flat faces
// at their ends.
void Extent::add(const Solid& s, const Trf& placed) {
  const bool isMoved = placed.isNear(Trf::move(placed.origin));
  bool flat = true;
  for (int f = 0; f < s.faces(); ++f) {
    const Surface surface = s.surface(f);
    if (std::holds_alternative<Plane>(surface)) continue;
    flat = false;
    if (std::holds_alternative<Cylinder>(surface) || std::holds_alternative<Cone>(surface)) continue;
    if (isMoved) {  // the solid knows its box, and keeps it: triangles as fine as that are many
      const Outline box = s.outline();
      add(box.min + placed.origin);
      return add(box.max + placed.origin);
    }
    for (const Vec p : s.mesh(f, kFine).points) add(placed.point(p));
  }
  if (flat)
    for (const Vec p : s.corners) add(placed.point(p));
  else
    for (int e = 0; e < s.edges(); ++e) add(s.curve(e).transformed(placed));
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
    void operator()(const PolyCurve& p) const {
      for (const Curve& c : p.curves) all.add(c.transformed(placed));
    }
    void operator()(Vec p) const { all.add(placed.point(p)); }
    void operator()(const Instance& i) const { all.add(*i.rep, placed * i.trf); }
  };
  for (const Node& n : r.nodes)
    if (n.visible) std::visit(Add{*this, placed}, n.shape);
}

}  // namespace Vantrel::Engine::geo
