/*
 * Works out where a load acts and what it amounts to, from its stored fields and from the
 * analytical model that hosts it. When the host is found, its point, curve or outline comes before
 * the geometry kept in the load. Components stay in the load's own frame until toModel turns them
 * by the axes of getFrame, just before they become arrows. Each kind of load overrides getArrows
 * and getComponents, and those with curves getCurves. The shared geometry, text and zero check are
 * built on these, so changing an override changes them too.
 */
#include "engine/loads/LoadBase.h"
#include "engine/analytical/surfaces.h"
#include "engine/checks/warnings.h"
#include "engine/elements/Properties.h"
#include "engine/geometry/chains.h"
#include "engine/loads/orders.h"
#include "engine/units/values.h"

namespace Vantrel::Engine {

using geo::Curve, geo::CurveLoop, geo::Vec;
using Tarsil::DB::UnitType;

// Adds without looking for types that are there already, so a second call would give a second set.
void addLoadTypes(ADocument& document) {
  document.add<PointLoadType>()->name = "Point load";
  document.add<LineLoadType>()->name = "Line load";
  document.add<AreaLoadType>()->name = "Area load";
}

// --- what all have in common

const LoadCaseElem* LoadBase::getCase() const { return document().find<LoadCaseElem>(caseId); }
// Empty when the case is gone, and also when the case is there but its nature is not.
std::string LoadBase::getNatureName() const {
  const LoadCaseElem* own = getCase();
  return own ? own->getNatureName() : std::string();
}
// A load whose host cannot be found counts as free and so stays enabled.
bool LoadBase::isEnabled() const {
  const AnalyticalModel* host = getHost();
  return !host || host->isEnabled();
}
// Stores only an id and two indices. The load's own point, line or outline is left as it was and
// serves again when the host gives no place.
void LoadBase::put(const LoadHost& host) {
  hostId = host.modelId;
  hostCurve = host.part.curve;
  hostEnd = host.part.end;
}

std::vector<Curve> LoadBase::getHostCurves() const {
  const AnalyticalModel* host = getHost();
  return host ? host->getCurves(AnalyticalCurveType::ActiveCurves) : std::vector<Curve>();
}
// Gives none for a negative number and for one past the end: with two curves, 0 and 1 fit and 2
// does not. Callers then fall back on the plane or on the load's own geometry.
static std::optional<Curve> curveOf(const LoadBase& load, const std::vector<Curve>& all) {
  const auto number = std::size_t(load.hostCurve);
  return load.hostCurve >= 0 && number < all.size() ? std::optional(all[number]) : std::nullopt;
}

// The host's curve comes first, then the plane, then the default frame. A load that is not local
// never looks at either.
geo::Frame LoadBase::getFrame() const {
  if (!isLocal) return {};
  if (const std::optional<Curve> along = curveOf(*this, getHostCurves())) {
    // The first axis follows the tangent at the curve's start, even on an arc. Crossing it with
    // the vertical keeps y level, but for a nearly vertical curve that product would vanish, so -X
    // takes its place. A curve along (1,0,0) gets y = (0,1,0), and a column along (0,0,1) gets
    // (0,1,0) too.
    const Vec x = unit(along->at(along->start()).d1), side = std::abs(x.z) < 0.999 ? Vec{0, 0, 1} : Vec{-1, 0, 0};
    const Vec y = unit(cross(side, x));
    return {along->from(), x, y};
  }
  const Element* plane = document().find(planeId);
  return plane ? plane->getPlane().value_or(geo::Frame()) : geo::Frame();
}
// Uses the axes of the frame and not its origin, since forces and moments have a direction but no
// place.
XYZ LoadBase::toModel(const Components& c) const {
  const geo::Frame f = getFrame();
  return geo::toXYZ(f.x * c.x + f.y * c.y + f.z() * c.z);
}

// Empty exactly when each listed component is zero, which checkZero relies on. The raw value is
// tested and not its formatted text, so a tiny force is still listed even if it is shown rounded.
std::string LoadBase::getAllText() const {
  std::string all;
  for (const Named& c : getComponents())
    if (c.value != 0)
      all += (all.empty() ? "" : ", ") + c.name + " " + formatValue(c.unit, getAUnits(document()), c.value);
  return all;
}

geo::RepPtr LoadBase::getGeometry() const {
  geo::Rep rep;
  for (const Curve& c : getCurves()) rep.nodes.push_back({.shape = c});
  // A point load has no curves, so the place of its arrow becomes a point node instead.
  if (rep.nodes.empty())
    for (const Arrow& a : getArrows(0)) rep.nodes.push_back({.shape = a.at});
  // Numbers start at 1 and follow the order of the nodes, so putting a curve in front shifts those
  // after it.
  int number = 0;
  for (geo::Node& n : rep.nodes) n.origin = {{}, ++number, 0, geo::Role::curve};
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}

static void checkZero(ADocument& document) {
  // A change in any field of a load brings it here, while other classes ask for no fields at all.
  for (const ElementId id : idsOfChanged(document, [](const ARuntimeClass& c) {
         return c.isKindOf(classOf<LoadBase>()) ? kAllFields : FieldSet(0);
       })) {
    using F = BuiltInFailures;
    const LoadBase& load = document.at<LoadBase>(id);
    if (!load.getAllText().empty()) continue;
    // Whatever is neither a point nor a line load gets the message for areas, so a further kind of
    // load would need its own case.
    const auto& what = cast<PointLoad>(&load)  ? F::LoadFailures::PointLoadAllZero
                       : cast<LineLoad>(&load) ? F::LoadFailures::LineLoadAllZero
                                               : F::SketchFailures::AreaLoadNoForce;
    document.postFailure(FailureMessage(what).setFailingElement(id));
  }
}
std::span<const Check> LoadBase::getChecks() const {
  // Static, because the returned span only points into the array and must stay valid after the
  // call.
  static constexpr Check all[]{checkZero};
  return all;
}

// One flag is shown as two parameters, for free and for hosted loads. The two getters test the
// host in opposite ways, so exactly one of them has a value at a time.
static std::optional<bool> isLocalAlone(const LoadBase& e) {
  return e.getHost() ? std::nullopt : std::optional(e.isLocal);
}
static std::optional<bool> isLocalHosted(const LoadBase& e) {
  return e.getHost() ? std::optional(e.isLocal) : std::nullopt;
}
static void setLocal(LoadBase& e, bool to) { e.isLocal = to; }
static bool isOfAddIn(const LoadBase&) { return true; }  // nobody else makes any
void LoadBase::properties(Properties<LoadBase>& p) {
  using enum BuiltInParameter;
  p.add<&LoadBase::getNatureName>(LOAD_CASE_NATURE_TEXT);
  p.add<&LoadBase::getAllText>(LOAD_ALL_NON_0_LOADS);
  p.add<&isOfAddIn>(LOAD_IS_CREATED_BY_API);
  p.add<&isLocalAlone, &setLocal>(LOAD_USE_LOCAL_COORDINATE_SYSTEM);
  p.add<&isLocalHosted, &setLocal>(LOAD_USE_LOCAL_COORDINATE_SYSTEM_HOSTED);
}

// --- components as parameters

template<class E, Components E::*field, int axis> static double read(const E& e) {
  // Reads from a copy, because at() is not const and the element is.
  return Components(e.*field).at(axis);
}
template<class E, Components E::*field, int axis> static void write(E& e, double to) { (e.*field).at(axis) = to; }
// Field and axis are template arguments, so each pair of read and write is a plain function with
// nothing captured. The parameters must be passed in the order x, y, z.
template<class E, Components E::*field>
static void addComponents(Properties<E>& p, BuiltInParameter x, BuiltInParameter y, BuiltInParameter z) {
  p.template add<&read<E, field, 0>, &write<E, field, 0>>(x, field);
  p.template add<&read<E, field, 1>, &write<E, field, 1>>(y, field);
  p.template add<&read<E, field, 2>, &write<E, field, 2>>(z, field);
}

// --- at a point

XYZ PointLoad::getPoint() const {
  // A host that is itself at a point decides alone. Otherwise the chosen curve gives its end for
  // hostEnd 1 and its start for any other value, -1 included. The stored point serves when there
  // is no host or the curve number does not fit.
  const AnalyticalModel* host = getHost();
  if (!host) return point;
  if (const std::optional<Vec> own = host->getPoint()) return geo::toXYZ(*own);
  const std::optional<Curve> on = curveOf(*this, getHostCurves());
  return on ? geo::toXYZ(hostEnd == 1 ? on->to() : on->from()) : point;
}
// One arrow is given even when all is zero, so that getGeometry still finds the place; drawing
// leaves out what has no length.
std::vector<LoadBase::Arrow> PointLoad::getArrows(double) const {
  return {{geo::toVec(getPoint()), geo::toVec(toModel(force)), geo::toVec(toModel(moment))}};
}
std::vector<LoadBase::Named> PointLoad::getComponents() const {
  using enum UnitType;
  return {{"Fx", UT_Force, force.x},   {"Fy", UT_Force, force.y},   {"Fz", UT_Force, force.z},
          {"Mx", UT_Moment, moment.x}, {"My", UT_Moment, moment.y}, {"Mz", UT_Moment, moment.z}};
}
void PointLoad::properties(Properties<PointLoad>& p) {
  using enum BuiltInParameter;
  addComponents<PointLoad, &PointLoad::force>(p, LOAD_FORCE_FX, LOAD_FORCE_FY, LOAD_FORCE_FZ);
  addComponents<PointLoad, &PointLoad::moment>(p, LOAD_MOMENT_MX, LOAD_MOMENT_MY, LOAD_MOMENT_MZ);
}

// --- along a line

std::vector<Curve> LineLoad::getCurves() const {
  // Gives at most one curve, which is why getEnd and getLength look only at the first. A host
  // whose curve number does not fit leaves the load on its own line.
  const std::optional<Curve> on = getHost() ? curveOf(*this, getHostCurves()) : std::nullopt;
  if (on) return {*on};
  return line ? std::vector{*line} : std::vector<Curve>();
}
// Any end but 0 means the far one. Without a curve the result is the zero point.
XYZ LineLoad::getEnd(int end) const {
  const std::vector<Curve> own = getCurves();
  return own.empty() ? XYZ() : geo::toXYZ(end ? own[0].to() : own[0].from());
}
double LineLoad::getLength() const {
  const std::vector<Curve> own = getCurves();
  return own.empty() ? 0 : own[0].length();
}
std::vector<LoadBase::Arrow> LineLoad::getArrows(double separation) const {
  std::vector<Arrow> all;
  // The frame is the same along the whole curve, so both ends are turned once and blended
  // afterwards. For a uniform load both ends give the first values, and the blend stays constant.
  const Vec f0 = geo::toVec(toModel(forceAt(0))), f1 = geo::toVec(toModel(forceAt(1)));
  const Vec m0 = geo::toVec(toModel(momentAt(0))), m1 = geo::toVec(toModel(momentAt(1)));
  for (const Curve& c : getCurves()) {
    const double length = c.length();
    constexpr double kMost = 1000;  // arrows: more are a black stripe
    // A length of 10 with a separation of 3 rounds to 3 pieces, so 4 arrows stand 3.33 apart. At
    // least one piece is kept, or the division by pieces below would fail on short lines. Without
    // a separation there is still an arrow at each end.
    const int pieces = separation > 0 ? int(std::clamp(std::round(length / separation), 1.0, kMost)) : 1;
    for (int i = 0; i <= pieces; ++i) {
      const double t = double(i) / pieces;
      // Goes by length and not by the curve's parameter, so the arrows are evenly spaced. Fz from
      // -2 to -6 gives -4 halfway.
      all.push_back({c.at(c.parameterAt(t * length)).point, f0 * (1 - t) + f1 * t, m0 * (1 - t) + m1 * t});
    }
  }
  return all;
}
std::vector<LoadBase::Named> LineLoad::getComponents() const {
  using enum UnitType;
  std::vector<Named> all;
  for (const int end : {0, 1}) {
    // A uniform load lists its first end alone and without a number; otherwise the names end in 1
    // and 2, as in "Fz 2".
    if (end && isUniform) break;
    const std::string number = isUniform ? "" : end ? " 2" : " 1";
    const Components &f = forceAt(end), &m = momentAt(end);
    for (const Named& n :
         {Named{"Fx", UT_LinearForce, f.x}, Named{"Fy", UT_LinearForce, f.y}, Named{"Fz", UT_LinearForce, f.z},
          Named{"Mx", UT_LinearMoment, m.x}, Named{"My", UT_LinearMoment, m.y}, Named{"Mz", UT_LinearMoment, m.z}})
      all.push_back({n.name + number, n.unit, n.value});
  }
  return all;
}
void LineLoad::properties(Properties<LineLoad>& p) {
  using enum BuiltInParameter;
  p.add<&LineLoad::getLength>(LOAD_LINEAR_LENGTH);
  addComponents<LineLoad, &LineLoad::force1>(p, LOAD_LINEAR_FORCE_FX1, LOAD_LINEAR_FORCE_FY1, LOAD_LINEAR_FORCE_FZ1);
  addComponents<LineLoad, &LineLoad::force2>(p, LOAD_LINEAR_FORCE_FX2, LOAD_LINEAR_FORCE_FY2, LOAD_LINEAR_FORCE_FZ2);
  addComponents<LineLoad, &LineLoad::moment1>(p, LOAD_MOMENT_MX1, LOAD_MOMENT_MY1, LOAD_MOMENT_MZ1);
  addComponents<LineLoad, &LineLoad::moment2>(p, LOAD_MOMENT_MX2, LOAD_MOMENT_MY2, LOAD_MOMENT_MZ2);
}

// --- on an area

std::vector<CurveLoop> AreaLoad::getLoops() const {
  if (const AnalyticalModel* host = getHost()) return host->getOutline();
  std::vector<Curve> curves;
  for (const CurvePtr& c : outline) curves.push_back(*c);
  std::vector<CurveLoop> loops;
  // The curves may be stored in any order and direction, so they are chained into loops here. This
  // works on a copy, because refPoints count in the stored order of outline.
  for (const geo::Chain& chain : geo::chainsOf(curves).all) {
    CurveLoop loop;
    for (const geo::Step& s : chain.steps) {
      const Curve& c = curves[std::size_t(s.curve)];
      // A step that runs backwards needs its curve reversed, so that each one starts where the
      // last ended.
      loop.curves.push_back(s.back ? c.reversed() : c);
    }
    loops.push_back(std::move(loop));
  }
  return loops;
}
std::vector<Curve> AreaLoad::getCurves() const {
  std::vector<Curve> all;
  for (const CurveLoop& loop : getLoops()) all.insert(all.end(), loop.curves.begin(), loop.curves.end());
  return all;
}
double AreaLoad::getArea() const { return areaWithin(getLoops()); }

// Looks in the load's own outline and not in the host's. A number that does not fit gives none,
// and forceAt then needs fewer points.
std::optional<Vec> AreaLoad::getRefPoint(int number) const {
  if (number < 0 || number >= refPoints.size()) return {};
  const RefPoint& r = refPoints[number];
  if (r.curve < 0 || r.curve >= outline.size()) return {};
  return r.end ? outline[r.curve]->to() : outline[r.curve]->from();
}
// The result is in the load's frame, as the forces are stored; getArrows turns it into model axes.
Vec AreaLoad::forceAt(const Vec& place) const {
  const Vec f1 = force1.vec(), f2 = force2.vec(), f3 = force3.vec();
  const std::optional<Vec> a = getRefPoint(0), b = getRefPoint(1), c = getRefPoint(2);
  if (!a || !b) return f1;
  const Vec u = *b - *a, at = place - *a;
  const double uu = dot(u, u);
  // Two reference points in the same place give no direction for a change, so the first force
  // holds everywhere.
  if (uu < geo::kNear) return f1;
  // With two points only the distance along the line between them counts, and it runs on past
  // both. With forces 0 and 10 set 4 apart, a place 1 along gets 2.5 and one 6 along gets 15.
  if (!c) return f1 + (f2 - f1) * (dot(at, u) / uu);
  const Vec v = *c - *a;
  const double uv = dot(u, v), vv = dot(v, v), det = uu * vv - uv * uv;
  // Three points nearly in a row span no plane, and dividing by det would blow up.
  if (det < geo::kNear) return f1;
  // Solves at = s*u + t*v by least squares, so a distance off the plane drops out. With u = (4,0),
  // v = (0,2) and the place (1,1), det is 64, s is 0.25 and t is 0.5: a quarter each of the first
  // two forces and half of the third.
  const double s = (dot(at, u) * vv - dot(at, v) * uv) / det, t = (dot(at, v) * uu - dot(at, u) * uv) / det;
  return f1 + (f2 - f1) * s + (f3 - f1) * t;
}

std::vector<LoadBase::Arrow> AreaLoad::getArrows(double separation) const {
  std::vector<Arrow> all;
  const std::vector<CurveLoop> loops = getLoops();
  const std::optional<geo::Frame> plane = loops.empty() ? std::nullopt : loops[0].plane();
  if (!plane) return all;
  const auto add = [&](Vec at) {
    const Vec f = forceAt(at);
    all.push_back({at, geo::toVec(toModel({f.x, f.y, f.z})), {}});
  };
  // Also true for a separation that is not a number.
  if (!(separation > 0)) {
    add(loops[0].curves[0].from());
    return all;
  }
  geo::Outline box;  // in the plane
  std::vector<CurveLoop> flat;
  // Brings the loops into the coordinates of the plane, so that the box is measured along its axes
  // and the grid can be laid out with z = 0.
  const geo::Trf back = *geo::Trf{plane->x, plane->y, plane->z(), plane->origin}.inverse();
  for (const CurveLoop& loop : loops) {
    flat.push_back(loop.transformed(back));
    // Points along each curve go into the box and not just its ends, since an arc can bulge beyond
    // them.
    for (const Curve& c : flat.back().curves)
      for (const Vec p : c.tessellate()) box.add(p);
  }
  constexpr double kMost = 100;  // rows
  const auto rows = [&](double size) { return std::clamp(std::round(size / separation), 1.0, kMost); };
  const double wide = box.max.x - box.min.x, high = box.max.y - box.min.y, m = rows(wide), n = rows(high);
  // Arrows stand in the middle of the cells. A width of 10 with a separation of 6 gives 2 columns,
  // at 2.5 and 7.5.
  for (double i = 0.5; i < m; ++i)
    for (double j = 0.5; j < n; ++j) {
      const Vec at{box.min.x + wide * i / m, box.min.y + high * j / n, 0};
      // The grid fills the whole box, so places outside the loops are dropped here. An outline
      // that misses every middle gets no arrows.
      if (covers(flat, at)) add(plane->at({at.x, at.y}));
    }
  return all;
}
std::vector<LoadBase::Named> AreaLoad::getComponents() const {
  std::vector<Named> all;
  const Components* const forces[]{&force1, &force2, &force3};
  // Without reference points the first force still counts, as it does in forceAt. Forces beyond
  // the number of points are not listed, so neither the text nor the zero check sees them.
  const int count = std::clamp(refPoints.size(), 1, 3);
  for (int i = 0; i < count; ++i) {
    const std::string number = count == 1 ? "" : " " + std::to_string(i + 1);
    all.push_back({"Fx" + number, UnitType::UT_AreaForce, forces[i]->x});
    all.push_back({"Fy" + number, UnitType::UT_AreaForce, forces[i]->y});
    all.push_back({"Fz" + number, UnitType::UT_AreaForce, forces[i]->z});
  }
  return all;
}
void AreaLoad::properties(Properties<AreaLoad>& p) {
  using enum BuiltInParameter;
  p.add<&AreaLoad::getArea>(LOAD_AREA_AREA);
  addComponents<AreaLoad, &AreaLoad::force1>(p, LOAD_AREA_FORCE_FX1, LOAD_AREA_FORCE_FY1, LOAD_AREA_FORCE_FZ1);
  addComponents<AreaLoad, &AreaLoad::force2>(p, LOAD_AREA_FORCE_FX2, LOAD_AREA_FORCE_FY2, LOAD_AREA_FORCE_FZ2);
  addComponents<AreaLoad, &AreaLoad::force3>(p, LOAD_AREA_FORCE_FX3, LOAD_AREA_FORCE_FY3, LOAD_AREA_FORCE_FZ3);
}

}  // namespace Vantrel::Engine
