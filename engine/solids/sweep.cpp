#include "engine/solids/draw.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine::geo {
namespace {

// The smallest turn from one direction to another, about a point.
Trf turnTo(Vec at, Vec from, Vec to) {
  const Vec axis = cross(from, to);
  const double sine = length(axis), cosine = dot(from, to);
  if (sine < kParallel && cosine < 0) throw GeometryError("A path turns back on itself.");
  return sine < kParallel ? Trf{} : Trf::turn(at, axis, std::atan2(sine, cosine));
}

// Carries a profile along a path, without twisting it.
class Carrier {
  std::optional<Curve::Jet> at_;  // where it has arrived
public:
  Trf way{};  // from where it stood
  void goTo(const Curve::Jet& next) {
    if (at_) way = turnTo(next.point, unit(at_->d1), unit(next.d1)) * Trf::move(next.point - at_->point) * way;
    at_ = next;
  }
};

Trf carriedBack(const CurveLoop& path, Attachment from) {  // to the path's start
  Carrier profile;
  for (std::size_t i = std::size_t(from.curve) + 1; i-- > 0;) {
    const Curve& c = path.curves[i];
    const double last = i == std::size_t(from.curve) ? *from.parameter : c.end();
    profile.goTo(c.at(last));
    const std::vector<double> stops = c.steps();
    for (std::size_t k = stops.size(); k-- > 0;)
      if (stops[k] < last) profile.goTo(c.at(stops[k]));
  }
  return profile.way;
}

// A profile that reaches further inwards than the path has room would fold the solid: where a bend is narrow, or where
// a line is too short for the mitres at its ends.
void requireRoom(const CurveLoop& path, const Profile& p) {
  std::vector<Vec> outline;
  for (const Curve& c : p.loops[0].curves)
    for (const Vec point : c.tessellate()) outline.push_back(point);
  const auto room = [](bool enough) {
    if (!enough) throw GeometryError("A profile is too large for its path.");
  };
  const std::size_t n = path.curves.size();
  const bool open = path.isOpen();
  Carrier profile;
  for (std::size_t i = 0; i < n; ++i) {
    const Curve& c = path.curves[i];
    for (const double t : c.steps()) {
      const Curve::Jet here = c.at(t);
      profile.goTo(here);
      const Vec bend = (here.d2 - here.d1 * (dot(here.d2, here.d1) / dot(here.d1, here.d1))) / dot(here.d1, here.d1);
      for (const Vec point : outline) room(dot(profile.way.point(point) - here.point, bend) <= 1 + kNear);
    }
    if (c.kind() != Curve::Kind::line) continue;
    const Curve &last = path.curves[(i + n - 1) % n], &next = path.curves[(i + 1) % n];
    const Vec way = unit(c.at(c.end()).d1);
    const Vec in = open && i == 0 ? way : way + unit(last.at(last.end()).d1);  // normal to the planes at both ends
    const Vec out = open && i + 1 == n ? way : way + unit(next.at(next.start()).d1);
    for (const Vec point : outline) {
      const Vec offset = profile.way.point(point) - c.to(), aside = offset - way * dot(offset, way);
      room(c.length() - dot(aside, out) / dot(way, out) + dot(aside, in) / dot(way, in) > kNear);
    }
  }
}

// A closed path that starts where the profile stands.
CurveLoop startingAt(CurveLoop path, Attachment at) {
  std::rotate(path.curves.begin(), path.curves.begin() + at.curve, path.curves.end());
  if (!path.origins.empty()) std::rotate(path.origins.begin(), path.origins.begin() + at.curve, path.origins.end());
  const Curve whole = path.curves[0];
  const double cut = *at.parameter;
  if (cut - whole.start() > kNear && whole.end() - cut > kNear) {
    path.curves[0] = whole.bound(cut, whole.end());
    path.curves.push_back(whole.bound(whole.start(), cut));
    if (!path.origins.empty()) path.origins.push_back(path.origins[0]);
  }
  return path;
}

// Faces are named by the segment that they follow: by its tag, where it has one, for segments come and go.
int segment(const CurveLoop& path, std::size_t i) {  // a forged file may name them by any number
  return i < path.origins.size() ? path.origins[i].curve % (1 << 28) : int(i);
}

Vec along(const CurveLoop& path, std::size_t i) { return std::get<Line>(path.curves[i].shape()).direction; }

// The plane in which a straight path bends at its corner i, or in which it ends.
Frame stationAt(const CurveLoop& path, std::size_t i) {
  const std::size_t n = path.curves.size();
  const bool open = path.isOpen();
  const Vec at = i < n ? path.curves[i].from() : path.curves[n - 1].to();
  const Vec normal = open && i == n ? along(path, n - 1) : along(path, (i + n - 1) % n) + along(path, i % n);
  if (length(normal) < 0.1) throw GeometryError("A path turns back on itself.");
  return Frame::onNormal(at, normal);
}

Vec slide(Vec from, Vec way, const Frame& to) { return from - way * (to.height(from) / dot(way, to.z())); }

// Around a closed path of lines: every corner of the profile runs once around, mitred at each bend.
SolidPtr frameAround(const CurveLoop& path, const Profile& p) {
  const std::size_t n = path.curves.size();
  PlanarBuilder solid;
  std::vector<Frame> stations;
  for (std::size_t i = 0; i < n; ++i) stations.push_back(stationAt(path, i));
  for (const CurveLoop& loop : p.loops) {
    const std::size_t m = loop.curves.size();
    std::vector<int> first(m);  // its corner at the path's start; the next bends follow
    std::vector<Vec> points;
    for (std::size_t k = 0; k < m; ++k) {
      Vec at = slide(loop.curves[k].from(), along(path, 0), stations[0]);
      first[k] = solid.corner(at);
      points.push_back(at);
      for (std::size_t i = 1; i < n; ++i) {
        const Vec next = slide(at, along(path, i - 1), stations[i]);
        if (dot(next - at, along(path, i - 1)) < kNear) throw GeometryError("A profile is too large for its path.");
        solid.corner(at = next);
        points.push_back(at);
      }
    }
    for (std::size_t i = 0; i < n; ++i)
      for (std::size_t k = 0; k < m; ++k) {
        const int next = int((i + 1) % n), a = first[k], b = first[(k + 1) % m];
        Origin o = withRole(loop.origins[k], Role::side);
        o.part += 2 * segment(path, i);
        solid.face(o, sweptBy(points[k * n + i], points[(k + 1) % m * n + i], along(path, i)),
                   std::array{a + int(i), b + int(i), b + next, a + next});
      }
  }
  return solid.finish();
}

// Along an open path of lines: where it bends, the profile's corners meet the plane between both directions.
SolidPtr mitred(const CurveLoop& path, const Profile& p) {
  const std::size_t n = path.curves.size();
  std::vector<Frame> stations{p.plane};
  for (std::size_t i = 1; i <= n; ++i) stations.push_back(stationAt(path, i));
  const Rail rail = [&](Vec2 from, std::vector<Vec>& way) {
    way.push_back(p.plane.at(from));
    for (std::size_t i = 1; i <= n; ++i) {
      const Vec next = slide(way.back(), along(path, i - 1), stations[i]);
      if (dot(next - way.back(), along(path, i - 1)) < kNear)
        throw GeometryError("A profile is too large for its path.");
      way.push_back(next);
    }
  };
  std::vector<Skin> sides;  // for every segment of the path a face of every curve
  const Region r = p.region();
  std::size_t count = 0;
  for (const CurveLoop& loop : p.loops) count += loop.curves.size();
  for (std::size_t i = 0; i < n; ++i)
    for (const CurveLoop& loop : p.loops)
      for (std::size_t k = 0; k < loop.curves.size(); ++k) {
        std::vector<Vec> from, to;
        rail(p.plane.in(loop.curves[k].from()), from);
        rail(p.plane.in(loop.curves[k].to()), to);
        Origin o = withRole(loop.origins[k], Role::side);
        o.part += 2 * segment(path, i);  // odd parts are second halves of circles
        sides.push_back({o, sweptBy(from[i], to[i], along(path, i)), i + 1 < n ? int(sides.size() + count) : -1});
      }
  return drawOut({&r, 1}, {p.cap(Role::start), backOf(p.plane)}, {p.cap(Role::end), stations.back()}, sides, rail);
}

// Along arcs and splines, or of profiles that have some.
SolidPtr bent(const CurveLoop& path, const Profile& p) {
  requireRoom(path, p);
  Profile outside = p;
  outside.loops.resize(1);
  const SolidPtr whole = kernel::sweep(path, outside);
  std::vector<SolidPtr> holes;
  for (std::size_t i = 1; i < p.loops.size(); ++i) {
    Profile hole = p;
    hole.loops = {p.loops[i].reversed()};
    holes.push_back(kernel::sweep(path, hole));
  }
  return holes.empty() ? whole : combine(*whole, holes, Combine::subtract);
}

}  // namespace

SolidPtr sweep(const CurveLoop& route, std::span<const CurveLoop> loops, Attachment at) {
  if (route.curves.empty()) throw GeometryError("A sweep without a path.");
  double length = 0;
  for (const Curve& c : route.curves) length += c.length();
  if (!(length <= kLongest)) throw GeometryError("A path is too long.");  // nobody could wait for its triangles
  if (at.curve < 0 || at.curve >= int(route.curves.size())) throw GeometryError("The path has no such curve.");
  const Curve& base = route.curves[std::size_t(at.curve)];
  if (!at.parameter) at.parameter = base.start();
  if (!(*at.parameter >= base.start() - kNear && *at.parameter <= base.end() + kNear))
    throw GeometryError("The profile does not stand on the path.");
  CurveLoop path = route.isOpen() ? route : startingAt(route, at);
  if (path.curves.size() == 1 && !path.isOpen()) {  // a closed curve becomes two
    const Curve c = path.curves[0];
    const double middle = (c.start() + c.end()) / 2;
    path.curves = {c.bound(c.start(), middle), c.bound(middle, c.end())};
  }
  std::vector<CurveLoop> standing(loops.begin(), loops.end());
  if (route.isOpen() && (at.curve > 0 || *at.parameter > base.start() + kNear)) {
    const Trf back = carriedBack(route, at);
    for (CurveLoop& l : standing) l = l.transformed(back);
  }
  const Profile p(standing, path.curves[0].at(path.curves[0].start()).d1);
  if (std::abs(dot(p.plane.z(), unit(path.curves[0].at(path.curves[0].start()).d1))) < kNear)
    throw GeometryError("The profile stands along its path.");
  return !p.isStraight() || !path.isStraight() ? bent(path, p) : path.isOpen() ? mitred(path, p) : frameAround(path, p);
}

}  // namespace Vantrel::Engine::geo
