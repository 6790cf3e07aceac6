/*
 * Lays shapes that run along x along a curve, by reading x as the length travelled on it. `Bend`
 * turns each x into a placement on the curve. Lines along x become curves and solids are swept
 * anew from their end section, while other curves, points and instances are only moved as they
 * are. `bent` applies this to each part and fills a new representation.
 */
#include "engine/solids/bend.h"
#include <cmath>
#include "engine/geometry/planes.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {
namespace {

struct Bend {
  // Only a reference, so the curve must outlive the `Bend`. It stands first because the two
  // members below are computed from it.
  const Curve& way;
  const double whole = way.length();
  const Vec normal = [&] {  // that of the way's plane does not turn
    const std::optional<Frame> plane = planeOf({&way, 1}, {});
    return plane ? plane->z() : Vec{0, 0, 1};
  }();

  double parameterAt(double x) const {
    // Overshoot within kNear is forgiven and clamped to the ends; beyond that it throws.
    if (x < -kNear || x > whole + kNear) throw GeometryError("A part of the family reaches beyond the curve.");
    return way.parameterAt(std::clamp(x, 0.0, whole));
  }
  // What stands at the origin, square to x, comes to stand here.
  Trf placeAt(double x) const {
    const auto axes = [&](Vec x) {
      // Taking away the share along x leaves z square to it. This needs a direction that is not
      // parallel to the normal.
      const Vec z = unit(normal - x * dot(normal, x));
      return Trf{x, cross(z, x), z, {}};
    };
    const Curve::Jet here = way.at(parameterAt(x));
    // Read from the right: slide x back to the origin, undo the axes of the straight shape, take
    // on those of the curve, move to its point. Where the curve starts at the origin along x, this
    // changes nothing at x = 0.
    return Trf::move(here.point) * axes(unit(here.d1)) * *axes({1, 0, 0}).inverse() * Trf::move({-x, 0, 0});
  }

  Curve operator()(const Curve& c) const {
    const Vec from = c.at(c.start()).point, to = c.at(c.end()).point, run = to - from;
    const bool isAlong = c.kind() == Curve::Kind::line && std::abs(run.y) < kNear && std::abs(run.z) < kNear;
    if (!isAlong) return c.transformed(placeAt(from.x));
    const auto at = [&](double share) {
      const Vec p = from + run * share;
      return placeAt(p.x).point(p);
    };
    // Points at a fixed distance from an arc's path run on an arc too, so three of them are
    // enough. Other ways are approximated through 17 points.
    if (way.kind() == Curve::Kind::arc) return Curve::arc(at(0), at(1), at(0.5));
    constexpr int kSteps = 16;
    std::vector<Vec> through;
    for (int i = 0; i <= kSteps; ++i) through.push_back(at(double(i) / kSteps));
    return Curve::hermite(std::move(through));
  }

  SolidPtr operator()(const Solid& solid) const {
    const auto faceTowards = [&](double x) {
      int found = -1;
      for (int f = 0; f < solid.faces(); ++f) {
        const Surface surface = solid.surface(f);
        const auto* plane = std::get_if<Plane>(&surface);
        if (plane && plane->frame.z().x * x > 1 - kParallel) found = found < 0 ? f : -2;
      }
      return found;
    };
    const int first = faceTowards(-1), last = faceTowards(1);
    const auto placeOf = [&](int face) { return std::get<Plane>(solid.surface(face)).frame.origin.x; };
    const double from = first < 0 ? 0 : placeOf(first), to = last < 0 ? 0 : placeOf(last);
    // A constant section means area times length is the volume: 0.02 over a length of 5 must give
    // 0.1. A tapered or notched solid fails here.
    if (first < 0 || last < 0 ||
        std::abs(solid.area(first) * (to - from) - solid.mass().volume) > kNear * (1 + solid.mass().volume))
      throw GeometryError("A part of the family cannot follow a curve: its section changes.");
    const Trf place = placeAt(from);
    std::vector<CurveLoop> section;
    for (const int start : solid.loops(first)) {
      CurveLoop& loop = section.emplace_back();
      for (const int half : solid.loop(start)) {
        loop.curves.push_back(solid.curveAlong(half).transformed(place));
        // The other half of an edge, found by flipping the lowest bit, belongs to the side face
        // there, whose name the swept face takes over.
        loop.origins.push_back(solid.origin(solid.halves[std::size_t(half ^ 1)].face));
      }
    }
    const CurveLoop path{{way.bound(parameterAt(from), parameterAt(to))}, {{}}};
    // The sweep names its ends by role only; they get back the names of the faces they replace.
    return renamed(*sweep(path, section), [&](Origin o) {
      return o.role == Role::start ? solid.origin(first) : o.role == Role::end ? solid.origin(last) : o;
    });
  }

  Node operator()(Node n) const {
    if (auto* solid = std::get_if<SolidPtr>(&n.shape)) *solid = (*this)(**solid);
    else if (auto* curve = std::get_if<Curve>(&n.shape)) *curve = (*this)(*curve);
    else if (auto* point = std::get_if<Vec>(&n.shape)) *point = placeAt(point->x).point(*point);
    else if (auto* part = std::get_if<Instance>(&n.shape)) part->trf = placeAt(part->trf.origin.x) * part->trf;
    else throw GeometryError("A part of the family cannot follow a curve.");
    return n;
  }
};

}  // namespace

RepPtr bent(const Rep& rep, const Curve& along) {
  const Bend bend{along};
  const auto made = std::make_shared<Rep>();
  for (const Node& n : rep.nodes) made->nodes.push_back(bend(n));
  for (const Node& n : rep.symbols) made->symbols.push_back(bend(n));
  for (const SolidPtr& s : rep.voids) made->voids.push_back(bend(*s));
  return made;
}

}  // namespace Vantrel::Engine::geo
