/*
 * Reduces a face, edge, curve or point to a simple shape that can be measured. featureOf() puts
 * the shape in its place first, so the methods of Feature work in the element's axes and choose by
 * what the variant holds. parametersOf() and at() are a pair: one turns a point into two numbers,
 * the other turns them back, perhaps on a feature that has moved since. sideAt() stands apart and
 * searches solids face by face.
 */
#include "engine/solids/feature.h"
#include "engine/geometry/planes.h"

namespace Vantrel::Engine::geo {

std::optional<Vec> Feature::point() const {
  if (const Vec* p = as<Vec>()) return *p;
  if (const Line* l = as<Line>()) return l->origin;
  if (const Ellipse* e = as<Ellipse>()) return e->frame.origin;
  if (const Frame* f = as<Frame>()) return f->origin;
  return {};
}

std::optional<double> Feature::position(const Vec& along) const {
  const Line* line = as<Line>();
  const Frame* plane = as<Frame>();
  const Ellipse* arc = as<Ellipse>();  // stands where its centre does
  // Ground and an empty feature pass none of these tests, which is why point() may be dereferenced
  // below. A plane through (0, 0, 3) with normal z stands at 3 along z and has no position along
  // x.
  const bool isSquare = as<Vec>() || (arc && std::abs(dot(arc->frame.z(), along)) < kNear) ||
                        (line && std::abs(dot(line->direction, along)) < kNear) ||
                        (plane && length(cross(plane->z(), along)) < kNear);
  return isSquare ? std::optional(dot(*point(), along)) : std::nullopt;
}

std::optional<Line> Feature::traceIn(const Vec& normal) const {
  if (const Line* line = as<Line>(); line && std::abs(dot(line->direction, normal)) < kNear) return *line;
  const Frame* plane = as<Frame>();
  // Two planes meet along the cross product of their normals, which is near zero if they are
  // parallel. What is no plane keeps the zero vector, so the test below also keeps a null plane
  // from being read.
  const Vec along = plane ? cross(normal, plane->z()) : Vec();
  return length(along) < kNear ? std::nullopt : std::optional(Line{plane->origin, unit(along)});
}

Vec2 Feature::parametersOf(const Vec& point) const {
  if (const Line* l = as<Line>()) return {dot(point - l->origin, l->direction), 0};
  if (const Frame* f = as<Frame>()) return f->in(point);
  if (const Relief* r = as<Relief>()) {
    const Vec own = r->place.inverse().value_or(Trf()).point(point);
    return {own.x, own.y};
  }
  const Ellipse* e = as<Ellipse>();
  if (!e) return {};
  const Vec2 flat = e->frame.in(point);
  // The angle about the axis and the height along it, which serves circles and cylinders alike:
  // with radius 2, the point (0, 2, 3) in the frame's axes gives (pi/2, 3), and at() leads back
  // there.
  return {std::atan2(flat.v, flat.u), e->frame.height(point)};
}
Vec Feature::at(const Vec2& parameters) const {
  const auto [u, v] = parameters;
  if (const Line* l = as<Line>()) return l->origin + l->direction * u;
  if (const Frame* f = as<Frame>()) return f->at(parameters);
  if (const Relief* r = as<Relief>()) {
    const Vec at = r->place.point({u, v, 0});
    // Only x and y of the placed point count; the height is asked anew, so the point stays on the
    // ground.
    return {at.x, at.y, r->heightAt({at.x, at.y})};
  }
  const Ellipse* e = as<Ellipse>();
  // One radius serves both axes, since featureOf() makes an Ellipse only of arcs and cylinders.
  return e ? e->frame.at({e->rx * std::cos(u), e->rx * std::sin(u)}, v) : point().value_or(Vec());
}

Feature featureOf(const Curve& curve) {
  if (const auto* line = std::get_if<Line>(&curve.shape())) return {*line};
  const auto* arc = std::get_if<Ellipse>(&curve.shape());
  return arc && arc->isArc ? Feature{*arc} : Feature();
}

static Feature featureOf(const Surface& surface, const Trf& trf) {
  const auto placed = [&](const Frame& f) {
    return Frame{trf.point(f.origin), unit(trf.vector(f.x)), unit(trf.vector(f.y))};
  };
  if (const auto* plane = std::get_if<Plane>(&surface)) return {placed(plane->frame)};
  if (const auto* round = std::get_if<Cylinder>(&surface)) {
    const double radius = round->radius * trf.scale();
    return {Ellipse{placed(round->frame), radius, radius, true}};
  }
  return {};
}

Frame touching(const Located& found, int face, Vec2 uv) {
  const SurfacePoint p = found.solid().at(face, uv);
  const Vec normal = unit(found.trf.vector(p.normal)), x = unit(found.trf.vector(p.du));
  return {found.trf.point(p.point), x, cross(normal, x)};
}

Feature featureOf(const Located& found, const Reference& part) {
  if (found.face >= 0) return featureOf(found.solid().surface(found.face), found.trf);
  if (const Vec* point = std::get_if<Vec>(&found.node->shape)) return {found.trf.point(*point)};
  const Curve* own = std::get_if<Curve>(&found.node->shape);
  if (!own && found.edge < 0) return {};
  const Curve curve = (own ? *own : found.solid().curve(found.edge)).transformed(found.trf);
  // The tip that the reference names, if the edge has it, goes before part.end. Below zero stands
  // for the whole curve, 0 for its start and 1 for its end.
  int end = part.end;
  for (const int e : {0, 1})
    if (!own && part.tip.role != Role::none && tipOf(found.solid(), found.edge, e) == part.tip) end = e;
  return end < 0 ? featureOf(curve) : Feature{end ? curve.to() : curve.from()};
}

// Where the plumb line through the place meets a face.
static std::optional<Frame> crossed(const Solid& solid, int face, Vec place) {
  const Surface surface = solid.surface(face);
  if (const auto* plane = std::get_if<Plane>(&surface)) {
    if (std::abs(plane->frame.z().z) < kNear) return {};
    const Vec at = plumbOnto(plane->frame, place);
    if (solid.where(face, *solid.project(face, at)).at == Place::outside) return {};
    return Frame{at, plane->frame.x, plane->frame.y};
  }
  std::optional<Frame> highest;
  for (const Hit& hit : solid.hits(face, Curve::unboundLine(place, {0, 0, 1})))
    if (solid.where(face, hit.uv).at != Place::outside && (!highest || hit.point.z > highest->origin.z))
      highest = Frame::onNormal(hit.point, solid.at(face, hit.uv).normal);
  return highest;
}
std::optional<Frame> sideAt(const Solid& solid, Vec place, bool isUpper) {
  std::optional<Frame> side;
  for (int face = 0; face < solid.faces(); ++face) {
    const std::optional<Frame> there = crossed(solid, face, place);
    if (!there || (isUpper ? there->z().z < kNear : there->z().z > -kNear)) continue;
    // Comparing with isUpper turns the order round: of tops at 3 and 5 the upper search keeps 5,
    // of undersides at 0 and 2 the lower one keeps 0.
    if (!side || (there->origin.z > side->origin.z) == isUpper) side = there;
  }
  return side;
}
std::optional<Frame> sideAt(const Rep& shape, const Trf& placed, Vec place, bool isUpper) {
  std::optional<Frame> side;
  const auto take = [&](const std::optional<Frame>& there) {
    if (there && (!side || (there->origin.z > side->origin.z) == isUpper)) side = there;
  };
  // solidsOf() has already moved the solids, so the place must be given in the axes that placed
  // leads to. Voids are not among them.
  for (const SolidPtr& solid : solidsOf(shape, placed)) take(sideAt(*solid, place, isUpper));
  return side;
}

}  // namespace Vantrel::Engine::geo
