// Curved walls, and straight ones that meet a curved one: what they cover on the ground is drawn up.
#include "engine/walls/solids/wallSolids.h"

namespace Vantrel::Engine {

using namespace geo;

namespace {

// --- curves on the ground

Curve segment(Vec from, Vec to, Vec origin) {  // counts from where the line passes the origin
  // The parameter is a length along the line and is negative before the origin's foot point: from
  // x = -1 to x = 5 with the origin at 0, it runs from -1 to 5.
  const Vec way = unit(to - from), start = from + way * dot(origin - from, way);
  return Curve::unboundLine(start, way).bound(dot(from - start, way), dot(to - start, way));
}

// A part of a circle around a centre, the shorter way.
Curve around(Vec center, Vec from, Vec to) {
  // Both points must be equally far from the centre, as the radius comes from the first alone. The
  // axis is turned over for a clockwise way, so the turn is always between 0 and half a circle.
  // From (0, 1) to (1, 0) the axis points down, the start is -90 degrees and the turn is 90.
  const Vec a = from - center, b = to - center, up{0, 0, cross(a, b).z < 0 ? -1.0 : 1.0};
  const Frame f{center, {1, 0, 0}, cross(up, {1, 0, 0})};
  const double start = std::atan2(dot(a, f.y), a.x), turn = std::atan2(geo::length(cross(a, b)), dot(a, b));
  return Curve::arc(f, geo::length(a), start, start + turn);
}

Vec lift(const WallShape& w, Vec2 p) { return {p.u, p.v, w.from.z}; }

// Runs from the wall's start to its end. On a curved wall the angle is the length on the base line
// divided by the base radius, whatever the offset: 5 along a radius of 10 is 0.5. The offset
// changes just the radius of the arc, to 9.8 for an offset of 0.2, or to 10.2 if the bend is -10.
Curve sideCurve(const WallShape& w, double offset) {
  const Vec2 a = w.cornerAt(w.ends[0], offset), b = w.cornerAt(w.ends[1], offset);
  if (!w.bend.radius) return segment(lift(w, a), lift(w, b), lift(w, w.plan(0, offset)));
  const double radius = std::abs(w.bend.radius);
  const Vec2 spoke = unit(flat(w.from) - w.bend.center), way = aside(spoke) * (w.bend.radius < 0 ? -1 : 1);
  const Frame f{lift(w, w.bend.center), {spoke.u, spoke.v, 0}, {way.u, way.v, 0}};
  return Curve::arc(f, std::abs(w.bend.radius - offset), w.line().unrolled(a).v / radius,
                    w.line().unrolled(b).v / radius);
}

struct EndCurve {
  Curve curve;
  int face;
};
std::vector<EndCurve> endCurves(const WallShape& w, int end, WallSides sides) {  // from the left to the right
  const EndCut& cut = w.ends[std::size_t(end)];
  std::vector<Vec2> line{w.cornerAt(cut, sides.left)};
  std::size_t first = 0;
  for (std::size_t i = 1; i + 1 < cut.line.size(); ++i) {
    const Vec2 p = cut.line[i];
    // Inner points of the joint run from left to right, so u falls. Those left of this layer only
    // move on the number of its first piece. With u at 0.3, 0.2, 0 and -0.3 and a layer from 0.1
    // to -0.1, the point at 0.2 sets first to 1, the one at 0 is kept, and the pieces are 1 and 2.
    if (p.u >= sides.left - kNear) first = i;
    else if (p.u > sides.right + kNear) line.push_back(w.plan(p.v, p.u));
  }
  line.push_back(w.cornerAt(cut, sides.right));
  std::vector<EndCurve> curves;
  for (std::size_t i = 1; i < line.size(); ++i) {
    const Vec from = lift(w, line[i - 1]), to = lift(w, line[i]);
    curves.push_back({cut.along.radius ? around(lift(w, cut.along.center), from, to)
                                       : segment(from, to, lift(w, w.plan(cut.line[1].v, 0))),
                      w.endFace(end, first + i - 1, cut)});
  }
  return curves;
}

// The outline of another wall. A side that comes in pieces is an arc.
CurveLoop loopAround(const WallCourse::Filled& f, double height) {
  CurveLoop loop;
  const auto at = [&](std::size_t i) {
    const Vec2 p = f.outline[i % f.outline.size()].at;
    return Vec{p.u, p.v, height};
  };
  // Neighbouring entries with one label make one side. Entries 4 to 7 give an arc from point 4 to
  // point 8 through point 6; a single entry gives a line.
  for (std::size_t i = 0, next; i < f.outline.size(); i = next) {
    const int face = f.outline[i].label;
    for (next = i + 1; next < f.outline.size() && f.outline[next].label == face;) ++next;
    if (near(at(i), at(next), kShortCurve)) continue;
    loop.curves.push_back(next - i > 1 ? Curve::arc(at(i), at(next), at((i + next) / 2))
                                       : Curve::line(at(i), at(next)));
    loop.origins.push_back({f.by, face});
  }
  return loop;
}

// --- solids

SolidPtr drawnUp(const WallShape& w, int layer) {  // a wall that is the same over its whole height
  // The foot is a closed loop, counterclockwise seen from above: the right side forwards, the end
  // joint from right to left, the left side backwards, the start joint from left to right. Each
  // curve has to begin where the one before it stopped, hence the reversals.
  const WallSides sides = sidesOf(w, layer);
  CurveLoop foot;
  const auto add = [&](const Curve& c, int face) {
    if (c.length() <= kNear) return;
    foot.curves.push_back(c);
    foot.origins.push_back({{}, face, layer});
  };
  const std::vector<EndCurve> start = endCurves(w, 0, sides), end = endCurves(w, 1, sides);
  add(sideCurve(w, sides.right), w.sideFace(false));
  for (std::size_t i = end.size(); i-- > 0;) add(end[i].curve.reversed(), end[i].face);
  add(sideCurve(w, sides.left).reversed(), w.sideFace(true));
  for (const EndCurve& c : start) add(c.curve, c.face);

  Profile p({&foot, 1}, {0, 0, 1});
  const Frame front = frontOf(w);
  p.plane = {w.from, front.x, -front.z()};  // whatever the joints are
  return renamed(*kernel::extrude(p, {0, 0, w.height}), [&](Origin o) -> Origin {
    return originOf(o.role == Role::side ? o.curve : o.role == Role::start ? kBottom : kTop, layer);
  });
}

SolidPtr courseSolid(const WallShape& w, int layer, const WallCourse& c) {
  WallShape part = w;
  // Course heights count from the wall's foot: a course from 1 to 2.5 on a wall at z = 4 stands at
  // z = 5 and is 1.5 high.
  part.from.z += c.from, part.to.z += c.from, part.height = c.to - c.from, part.ends = c.ends;
  const SolidPtr solid = drawnUp(part, layer);
  std::vector<SolidPtr> others;
  for (const WallCourse::Filled& f : c.filled)
    others.push_back(extrude(std::array{loopAround(f, part.from.z)}, {0, 0, 1}, part.height));
  return others.empty() ? solid : combine(*solid, others, Combine::subtract);
}

}  // namespace

SolidPtr roundSolid(const WallShape& w, int layer) {
  if (w.courses.empty()) return drawnUp(w, layer);
  std::vector<SolidPtr> parts;
  for (const WallCourse& c : w.courses)
    if (const SolidPtr solid = courseSolid(w, layer, c); solid->faces() > 0) parts.push_back(solid);
  // If its neighbours leave nothing of the wall, this is an empty solid and not null, since
  // callers dereference the result.
  return parts.empty() ? PlanarBuilder().finish() : unite(parts);
}

}  // namespace Vantrel::Engine
