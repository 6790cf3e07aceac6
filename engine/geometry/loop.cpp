/*
 * Builds chains of curves, measures them and offsets them to a given thickness. A chain grows
 * through append, which keeps each curve starting where the last one ended, or is made whole by
 * polygon and thicken. The area vector gives a loop its sense of rotation, and plane uses it to
 * choose the side of its normal. Bad input to append and thicken throws GeometryError, while plane
 * and rectangle answer with nothing when the shape does not fit.
 */
#include "engine/geometry/loop.h"

namespace Vantrel::Engine::geo {
namespace {

std::vector<Vec> cornersOf(const CurveLoop& loop) {
  std::vector<Vec> all;
  for (const Curve& c : loop.curves)
    for (const Vec p : c.tessellate()) all.push_back(p);
  return all;
}

// The curve that runs beside another at a distance, to the left when seen against the normal.
Curve beside(const Curve& c, double distance, Vec normal) {
  const auto moved = [&](double t) {
    const Curve::Jet j = c.at(t);
    return j.point + unit(cross(normal, j.d1)) * distance;
  };
  if (c.kind() == Curve::Kind::line) return Curve::line(moved(c.start()), moved(c.end()));
  for (const double t : c.steps()) {  // where it bends around a smaller circle than that, it would fold
    const Curve::Jet j = c.at(t);
    const double speed = length(j.d1), bend = dot(cross(j.d1, j.d2), normal) / (speed * speed * speed);
    // The factor by which the length changes at this distance. A circle of radius 2 that turns
    // left has a bend of 0.5: at distance 1 half the length is left, at distance 2 nothing, and
    // that throws.
    if (1 - bend * distance < 1e-3) throw GeometryError("The curve bends too much for this thickness.");
  }
  if (c.kind() == Curve::Kind::arc) {
    const Ellipse& e = std::get<Ellipse>(c.shape());
    // Left is inward for an arc that runs counterclockwise about the normal and outward for the
    // other: radius 5 at distance 1 becomes 4 or 6.
    const double radius = e.rx - distance * (dot(e.frame.z(), normal) > 0 ? 1 : -1);
    return Curve::arc(e.frame, radius, c.start(), c.end());
  }
  std::vector<Vec> through;  // no spline runs exactly beside another; this one leaves the way by less than can be seen
  const std::vector<double> t = c.steps();
  for (std::size_t i = 0; i + 1 < t.size(); ++i)
    for (int k = 0; k < 8; ++k) through.push_back(moved(t[i] + (t[i + 1] - t[i]) * k / 8));
  // The loop above stops short of each step's end, so the last point has to be added by itself.
  through.push_back(moved(t.back()));
  return Curve::hermite(std::move(through), false, unit(c.at(t.front()).d1), unit(c.at(t.back()).d1));
}

}  // namespace

void CurveLoop::append(const Curve& c) {
  // A full circle or the like may come in unbound, but only as the first curve; it closes the loop
  // at once, and the next append is refused.
  if (!c.isBound() && (!c.period() || !curves.empty())) throw GeometryError("The curve is unbound.");
  if (!curves.empty() && !isOpen()) throw GeometryError("The curve loop is closed already.");
  if (!curves.empty() && !near(curves.back().to(), c.from()))
    throw GeometryError("The curve does not begin where the curve loop ends.");
  if (c.length() <= kNear) throw GeometryError("The curve has no length.");
  curves.push_back(c.isBound() ? c : c.bound(c.start(), c.end()));
}
// An empty chain counts as open, which spares the callers that ask for a closed loop a check of
// their own.
bool CurveLoop::isOpen() const { return curves.empty() || !near(curves.front().from(), curves.back().to()); }
bool CurveLoop::isStraight() const {
  return std::all_of(curves.begin(), curves.end(), [](const Curve& c) { return c.kind() == Curve::Kind::line; });
}
double CurveLoop::length() const {
  double sum = 0;
  for (const Curve& c : curves) sum += c.length();
  return sum;
}

Vec areaVector(std::span<const Vec> corners) {
  Vec sum;
  // A fan of triangles from the first corner; those that turn the other way count negative, so
  // hollow outlines come out right. The unit square gives (1 + 1) / 2 = 1, and fewer than three
  // corners give zero.
  for (std::size_t i = 2; i < corners.size(); ++i) sum += cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
  return sum / 2;
}

// Between a curve and its chord.
static Vec beyondChord(const Curve& c) {
  if (c.kind() == Curve::Kind::line) return {};
  if (const auto* e = std::get_if<Ellipse>(&c.shape())) {
    const double angle = c.end() - c.start();
    // The sector less the triangle under the chord. Half a circle of radius 1 gives (3.14 - 0) / 2
    // = 1.57, and a full one 3.14, as its chord has no length.
    return e->frame.z() * (e->rx * e->ry * (angle - std::sin(angle)) / 2);
  }
  return areaVector(c.tessellate(kSag / 100));
}
Vec areaVector(const CurveLoop& loop) {
  std::vector<Vec> corners;
  Vec sum;
  for (const Curve& c : loop.curves) corners.push_back(c.from()), sum += beyondChord(c);
  // An open chain is measured as if a straight line closed it, which needs its last end as a
  // corner too.
  if (loop.isOpen() && !loop.curves.empty()) corners.push_back(loop.curves.back().to());
  return sum + areaVector(corners);
}

std::optional<Frame> CurveLoop::plane() const {
  const std::vector<Vec> p = cornersOf(*this);
  Vec along, normal;  // to the farthest point, and across the widest triangle on it
  for (const Vec q : p)
    if (geo::length(q - p[0]) > geo::length(along)) along = q - p[0];
  for (const Vec q : p)
    if (const Vec n = cross(along, q - p[0]); geo::length(n) > geo::length(normal)) normal = n;
  // The widest triangle is no higher than the tolerance: all points lie on one line, which has
  // many planes. An empty loop ends here too, with 0 <= 0.
  if (geo::length(normal) <= kNear * geo::length(along)) return {};
  const Frame frame = Frame::onNormal(p[0], dot(normal, areaVector(*this)) < 0 ? -normal : normal);
  for (const Vec q : p)
    if (std::abs(frame.height(q)) > 10 * kNear) return {};
  return frame;
}

CurveLoop CurveLoop::reversed() const {
  CurveLoop r;
  for (std::size_t i = curves.size(); i-- > 0;) r.curves.push_back(curves[i].reversed());
  // Turned round along with the curves, so that with one origin for each curve they still belong
  // together.
  r.origins.assign(origins.rbegin(), origins.rend());
  return r;
}

CurveLoop CurveLoop::transformed(const Trf& trf) const {
  CurveLoop there = *this;
  for (Curve& c : there.curves) c = c.transformed(trf);
  return there;
}

std::optional<CurveLoop::Rectangle> CurveLoop::rectangle(const Frame& plane) const {
  if (isOpen() || !isStraight()) return {};
  std::vector<Vec> corners;  // where it turns: a side may consist of several lines
  for (std::size_t i = 0; i < curves.size(); ++i) {
    // The curve before the first is the last. A line has the same direction everywhere, so any
    // parameter will do.
    const Vec before = curves[(i + curves.size() - 1) % curves.size()].at(0).d1, after = curves[i].at(0).d1;
    if (geo::length(cross(before, after)) > kNear || dot(before, after) < 0) corners.push_back(curves[i].from());
  }
  if (corners.size() != 4) return {};
  const Vec side = corners[1] - corners[0], next = corners[2] - corners[1];
  const double a = geo::length(side), b = geo::length(next);
  // The fourth corner must complete a parallelogram, its sides must stand square to each other,
  // and both must run level with the plane.
  if (!near(corners[0] + next, corners[3], 10 * kNear) || std::abs(dot(side, next)) > 10 * kNear * std::max(a, b) ||
      std::max(std::abs(dot(side, plane.z())), std::abs(dot(next, plane.z()))) > 10 * kNear)
    return {};
  // Compares how closely the two sides follow the plane's x. The tolerance lets the first side win
  // a tie, as in a square turned by 45 degrees.
  const bool first = std::abs(dot(side, plane.x)) / a >= std::abs(dot(next, plane.x)) / b - kNear;
  return first ? Rectangle{a, b} : Rectangle{b, a};
}

CurveLoop CurveLoop::polygon(std::span<const Vec> corners, ElementId source) {
  CurveLoop loop;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    loop.curves.push_back(Curve::line(corners[i], corners[(i + 1) % corners.size()]));
    if (source != ElementId()) loop.origins.push_back({source, std::int32_t(i)});
  }
  return loop;
}

CurveLoop CurveLoop::thicken(const Curve& c, double thickness, Vec normal) {
  if (!c.isBound() || near(c.from(), c.to())) throw GeometryError("The curve has no ends.");
  if (!(thickness >= kShortCurve)) throw GeometryError("The thickness is too small.");
  const Vec up = unit(normal);
  for (const Vec p : c.tessellate())
    if (std::abs(dot(p - c.from(), up)) > 10 * kNear)
      throw GeometryError("The curve does not lie in a plane with this normal.");
  // Along the right side, across, back on the left side and across again. For a line along x with
  // the normal z and thickness 2, that goes forward at y = -1 and back at y = 1, so
  // counterclockwise.
  const Curve right = beside(c, -thickness / 2, up), left = beside(c, thickness / 2, up).reversed();
  return {{right, Curve::line(right.to(), left.from()), left, Curve::line(left.to(), right.from())}};
}

}  // namespace Vantrel::Engine::geo
