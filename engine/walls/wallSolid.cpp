#include "engine/walls/Track.h"
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

using namespace geo;

namespace {

// The offsets of the sides of the whole wall, or of one layer.
std::pair<double, double> sidesOf(const WallShape& w, int layer) {
  double left = w.left;
  for (const WallLayer& l : w.layers) {
    if (l.id == layer) return {left, left - l.thickness};
    if (layer) left -= l.thickness;
  }
  if (layer) throw GeometryError("The wall has no such layer.");
  return {left, w.right()};
}

Frame frontOf(const WallShape& w, double along = 0) {  // x along the wall, y up, so z points to the right
  const Vec2 p = w.plan(along, 0), way = unit(w.plan(along + 1e-3, 0) - w.plan(along - 1e-3, 0));
  return {{p.u, p.v, w.from.z}, {way.u, way.v, 0}, {0, 0, 1}};
}

// What an opening cuts out between two offsets. It goes straight across, also where the wall is curved.
SolidPtr toolOf(const HostOpening& o, int layer, const Frame& front, double middle, double left, double right) {
  Region hole;
  std::vector<Skin> skins;
  const Frame from{front.at({}, -left), -front.x, front.y}, to{front.at({}, -right), front.x, front.y};
  for (std::size_t i = 0; i < o.boundary.size(); ++i) {
    const Vec2 a = o.boundary[i] - Vec2{middle, 0}, b = o.boundary[(i + 1) % o.boundary.size()] - Vec2{middle, 0};
    hole.outer.push_back({a, int(i)});
    Frame f = sweptBy(front.at(b), front.at(a), front.z());
    f.y = -f.y;  // the wall's new face looks into the opening, that of the tool looks out of it
    skins.push_back({{o.id, int(i), layer, Role::side, o.form}, f});
  }
  return drawOut({&hole, 1}, {{o.id, 0, layer, Role::start, o.form}, from}, {{o.id, 0, layer, Role::end, o.form}, to},
                 skins, [&](Vec2 p, std::vector<Vec>& way) {
                   way = {front.at(p, -left), front.at(p, -right)};
                 });
}

// A straight wall or one layer of it, unrolled: along the wall and up, between two offsets.
struct Slice {
  const WallShape& wall;
  int layer;
  Frame front;
  double left, right;  // offsets of the side faces
  double start, end;   // between these the wall is straight at every offset

  Slice(const WallShape& w, int layer)
      : wall(w),
        layer(layer),
        front{w.from, unit(w.to - w.from), {0, 0, 1}},
        left(sidesOf(w, layer).first),
        right(sidesOf(w, layer).second) {
    const auto reach = [&](int e, auto pick) {
      double s = pick(w.ends[e].at(left), w.ends[e].at(right));
      for (const Vec2 p : w.ends[e].line)
        if (p.u < left && p.u > right) s = pick(s, p.v);
      return s;
    };
    start = reach(0, [](double a, double b) { return std::max(a, b); });
    end = reach(1, [](double a, double b) { return std::min(a, b); });
    if (end - start < kShortCurve) throw GeometryError("Nothing of the wall is left between its joints.");
  }
  Vec at(double along, double up, double offset) const { return front.at({along, up}, -offset); }
  Origin origin(int curve, Role role = Role::side) const { return {{}, curve, layer, role}; }

  void way(Vec2 p, std::vector<Vec>& out) const {
    const EndCut* cut = p.u == start ? &wall.ends[0] : p.u == end ? &wall.ends[1] : nullptr;
    out.push_back(at(cut ? cut->at(left) : p.u, p.v, left));
    if (cut)
      for (const Vec2 bend : cut->line)
        if (bend.u < left - kNear && bend.u > right + kNear) out.push_back(at(bend.v, p.v, bend.u));
    out.push_back(at(cut ? cut->at(right) : p.u, p.v, right));
  }

  // The wall's own faces: their skins are numbered as in WallFace, those of a profile behind them.
  Region outline(std::vector<Skin>& skins) const {
    if (wall.profile.empty())
      return {
          {{{start, 0}, kBottom}, {{end, 0}, kEndFace}, {{end, wall.height}, kTop}, {{start, wall.height}, kStartFace}},
          {}};
    Region r;
    const double length = wall.length();
    const auto atEnd = [&](double x) { return x <= kNear ? 0 : x >= length - kNear ? 1 : -1; };
    for (const Curve& c : wall.profile) {
      const Vec a = c.from(), b = c.to();
      const int ends[]{atEnd(a.x), atEnd(b.x)};
      const double x = ends[0] < 0 ? a.x : ends[0] ? end : start;
      if (ends[0] == ends[1] && ends[0] >= 0) r.outer.push_back({{x, a.y}, ends[0] ? kEndFace : kStartFace});
      else {
        r.outer.push_back({{x, a.y}, int(skins.size())});
        const int tag = kFirstOfProfile + int(&c - wall.profile.data());
        skins.push_back({origin(tag), sweptBy(front.at({a.x, a.y}), front.at({b.x, b.y}), front.z())});
      }
    }
    return r;
  }

  std::vector<Skin> skins() const {  // labels 0 to 5: the wall's own faces
    const Vec up{0, 0, 1}, along = front.x, across = front.z();
    std::vector<Skin> s(6);
    s[kBottom] = {origin(kBottom), sweptBy(wall.from, wall.to, across)};
    s[kTop] = {origin(kTop), sweptBy(wall.to, wall.from, across)};
    s[kTop].frame.origin = wall.from + up * wall.height;  // also the top counts from the wall's start
    for (const int e : {0, 1}) {
      const std::vector<Vec2>& line = wall.ends[e].line;
      const int first = e ? kEndFace : kStartFace, second = e ? kEndFace2 : kStartFace2;
      const auto skin = [&](int face, std::size_t i) {  // parameters start where the cut meets the base line
        const Vec2 d = line[i + 1] - line[i];
        const Vec foot = wall.from + along * (line[i].v - line[i].u * d.v / d.u);
        s[face] = {origin(face), sweptBy(foot, e ? foot + up : foot - up, along * d.v - across * d.u)};
      };
      skin(first, 0);
      if (line.size() < 3) continue;
      skin(second, 1);
      if (line[1].u < left - kNear && line[1].u > right + kNear) s[first].next = second;
      else if (line[1].u >= left - kNear) s[first] = s[second];
    }
    return s;
  }
  Skin side(Role role, double offset) const {
    return {origin(0, role), {at(0, 0, offset), role == Role::start ? -front.x : front.x, front.y}};
  }
};

// ---- walls with something round

// Where the cut of an end leaves the wall or layer at an offset, seen from above.
Vec2 cornerAt(const WallShape& w, int end, double offset) {
  const EndCut& cut = w.ends[std::size_t(end)];
  std::size_t i = 1;
  while (i + 1 < cut.line.size() && offset < cut.line[i].u) ++i;
  const Vec2 a = w.plan(cut.line[i - 1].v, cut.line[i - 1].u), b = w.plan(cut.line[i].v, cut.line[i].u);
  const double part = (cut.line[i - 1].u - offset) / (cut.line[i - 1].u - cut.line[i].u);
  const Vec2 close = a + (b - a) * part;
  const Track line = cut.along.radius ? Track{cut.along.center, {}, cut.along.radius} : Track{a, unit(b - a)};
  return crossing(trackOf(w, offset), line, close).value_or(close);
}

Curve segment(Vec from, Vec to, Vec origin) {  // counts from where the line passes the origin
  const Vec way = unit(to - from), start = from + way * dot(origin - from, way);
  return Curve::unboundLine(start, way).bound(dot(from - start, way), dot(to - start, way));
}

// A part of a circle around a centre, the shorter way.
Curve around(Vec center, Vec from, Vec to) {
  const Vec a = from - center, b = to - center, up{0, 0, cross(a, b).z < 0 ? -1.0 : 1.0};
  const Frame f{center, {1, 0, 0}, cross(up, {1, 0, 0})};
  const double start = std::atan2(dot(a, f.y), a.x), turn = std::atan2(geo::length(cross(a, b)), dot(a, b));
  return Curve::arc(f, geo::length(a), start, start + turn);
}

// Curved walls, and straight ones that end at one: the foot is drawn up.
SolidPtr roundSolid(const WallShape& w, int layer) {
  constexpr int kLeftSide = -1, kRightSide = -2;
  const auto [left, right] = sidesOf(w, layer);
  const auto lift = [&](Vec2 p) { return Vec{p.u, p.v, w.from.z}; };
  CurveLoop foot;
  const auto add = [&](const Curve& c, int face) {
    if (c.length() <= kNear) return;
    foot.curves.push_back(c);
    foot.origins.push_back({{}, face, layer});
  };
  const auto side = [&](double offset) {
    const Vec2 a = cornerAt(w, 0, offset), b = cornerAt(w, 1, offset);
    if (!w.bend.radius) return segment(lift(a), lift(b), lift(w.plan(0, offset)));
    const double radius = std::abs(w.bend.radius);
    const Vec2 spoke = unit(flat(w.from) - w.bend.center), way = aside(spoke) * (w.bend.radius < 0 ? -1 : 1);
    const Frame f{lift(w.bend.center), {spoke.u, spoke.v, 0}, {way.u, way.v, 0}};
    return Curve::arc(f, std::abs(w.bend.radius - offset), w.unrolled(a).v / radius, w.unrolled(b).v / radius);
  };
  const auto cut = [&](int end) {  // from the left side to the right
    std::vector<Curve> curves;
    const EndCut& c = w.ends[std::size_t(end)];
    std::vector<Vec2> line{cornerAt(w, end, left)};
    for (const Vec2 p : c.line)
      if (p.u < left - kNear && p.u > right + kNear) line.push_back(w.plan(p.v, p.u));
    line.push_back(cornerAt(w, end, right));
    for (std::size_t i = 1; i < line.size(); ++i)
      curves.push_back(c.along.radius ? around(lift(c.along.center), lift(line[i - 1]), lift(line[i]))
                                      : segment(lift(line[i - 1]), lift(line[i]), lift(w.plan(c.line[1].v, 0))));
    return curves;
  };
  add(side(right), kRightSide);
  const std::vector<Curve> start = cut(0), end = cut(1);
  for (std::size_t i = end.size(); i-- > 0;) add(end[i].reversed(), i ? kEndFace2 : kEndFace);
  add(side(left).reversed(), kLeftSide);
  for (std::size_t i = 0; i < start.size(); ++i) add(start[i], i ? kStartFace2 : kStartFace);

  Profile p({&foot, 1}, {0, 0, 1});
  const Frame front = frontOf(w);
  p.plane = {w.from, front.x, -front.z()};  // whatever the joints are
  return renamed(*kernel::extrude(p, {0, 0, w.height}), [&](Origin o) -> Origin {
    if (o.role != Role::side) return {{}, o.role == Role::start ? kBottom : kTop, layer, Role::side};
    if (o.curve < 0) return {{}, 0, layer, o.curve == kLeftSide ? Role::start : Role::end};
    return o;
  });
}

// A straight wall whose profile has arcs: the profile is drawn across.
SolidPtr drawnSolid(const WallShape& w, int layer) {
  const auto [left, right] = sidesOf(w, layer);
  const Frame front = frontOf(w);
  const Trf place{front.x, front.y, front.z(), front.at({}, -left)};
  CurveLoop outline;
  for (const Curve& c : w.profile) {
    outline.curves.push_back(c.transformed(place));
    outline.origins.push_back({{}, kFirstOfProfile + int(&c - w.profile.data()), layer});
  }
  Profile p({&outline, 1}, front.z());
  p.plane = {front.at({}, -left), front.x, front.y};
  return renamed(*kernel::extrude(p, front.z() * (left - right)), [&](Origin o) {
    o.part = layer;
    return o;
  });
}

bool isRound(const WallShape& w) { return w.bend.radius || w.ends[0].along.radius || w.ends[1].along.radius; }

SolidPtr cutOpenings(const WallShape& w, int layer, const SolidPtr& solid) {
  std::vector<SolidPtr> tools;
  const auto [left, right] = sidesOf(w, layer);
  for (const HostOpening& o : w.openings) {
    const auto [first, last] = std::minmax_element(o.boundary.begin(), o.boundary.end(),
                                                   [](Vec2 a, Vec2 b) { return a.u < b.u; });
    const double middle = w.bend.radius ? (first->u + last->u) / 2 : 0, half = (last->u - first->u) / 2;
    const double radius = std::abs(w.bend.radius),
                 rise = radius > half ? radius - std::sqrt(radius * radius - half * half) : radius;
    tools.push_back(toolOf(o, layer, frontOf(w, middle), middle, left + rise + 0.1, right - rise - 0.1));
  }
  return tools.empty() ? solid : combine(*solid, tools, Combine::subtract);
}

}  // namespace

SolidPtr wallSolid(const WallShape& wall, int layer, Road road) {
  if (isRound(wall)) return cutOpenings(wall, layer, roundSolid(wall, layer));
  if (std::any_of(wall.profile.begin(), wall.profile.end(),
                  [](const Curve& c) { return c.kind() != Curve::Kind::line; }))
    return cutOpenings(wall, layer, drawnSolid(wall, layer));
  const Slice slice(wall, layer);
  std::vector<Skin> skins = slice.skins();
  const Region whole = slice.outline(skins);
  std::vector<Region> holes;
  for (const HostOpening& o : wall.openings) {
    Region hole;
    for (std::size_t i = 0; i < o.boundary.size(); ++i) {
      const Vec2 a = o.boundary[i], b = o.boundary[(i + 1) % o.boundary.size()];
      if (a.u <= slice.start + kNear || a.u >= slice.end - kNear) road = Road::kernel;
      hole.outer.push_back({a, int(skins.size())});
      skins.push_back(
          {{o.id, int(i), layer, Role::side, o.form}, sweptBy(slice.front.at(b), slice.front.at(a), slice.front.z())});
    }
    holes.push_back(std::move(hole));
  }
  const auto draw = [&](std::span<const Region> regions) {
    return drawOut(regions, slice.side(Role::start, slice.left), slice.side(Role::end, slice.right), skins,
                   [&](Vec2 p, std::vector<Vec>& way) { slice.way(p, way); });
  };
  if (holes.empty()) return draw({&whole, 1});
  return road == Road::fitting ? draw(subtract(whole, holes)) : cutOpenings(wall, layer, draw({&whole, 1}));
}

}  // namespace Vantrel::Engine
