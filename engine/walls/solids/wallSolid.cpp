// Which way a wall is built, and how openings are cut out of those that are finished without them.
#include "engine/walls/solids/wallSolids.h"

namespace Vantrel::Engine {

using namespace geo;

// --- what all ways share

WallSides sidesOf(const WallShape& w, int layer) {
  double left = w.left;
  for (const WallLayer& l : w.layers) {
    if (l.id == layer) return {left, left - l.thickness};
    if (layer) left -= l.thickness;
  }
  if (layer) throw GeometryError("The wall has no such layer.");
  return {left, w.right()};
}

Frame frontOf(const WallShape& w, double along) {
  const Vec2 p = w.plan(along, 0), way = w.line().way(along);
  return {{p.u, p.v, w.from.z}, {way.u, way.v, 0}, {0, 0, 1}};
}

std::optional<UprightHole> uprightHoleOf(const HostOpening& o) {
  if (o.boundary.size() != 4) return {};
  UprightHole h{&o, 1e300, -1e300, 1e300, -1e300};
  for (const auto& [p, b] : sidesOf(o.boundary)) {
    const Vec2 d = b - p;
    if (d.u != 0 && d.v != 0) return {};
    h = {&o, std::min(h.from, p.u), std::max(h.to, p.u), std::min(h.low, p.v), std::max(h.high, p.v)};
  }
  return h;
}

std::size_t firstOfArch(std::span<const Vec2> outline, std::size_t side) {
  constexpr double kLittle = 0.9;  // a cosine
  const auto way = [&](std::size_t i) { return unit(outline[(i + 1) % outline.size()] - outline[i]); };
  while (side > 0 && dot(way(side - 1), way(side)) > kLittle) --side;
  return side;
}
Origin originOfSide(const HostOpening& o, std::size_t side, int layer) {
  const std::size_t first = firstOfArch(o.boundary, side);
  return {o.id, int(first), layer + int(side - first) * kPieceOfArch, Role::side, o.form};
}

// --- openings

// What an opening cuts out between two offsets. It goes straight across, also where the wall is curved.
static SolidPtr toolOf(const HostOpening& o, int layer, const Frame& front, double middle, WallSides sides) {
  Region hole;
  std::vector<Skin> skins;
  const Frame from{front.at({}, -sides.left), -front.x, front.y}, to{front.at({}, -sides.right), front.x, front.y};
  for (std::size_t i = 0; i < o.boundary.size(); ++i) {
    const Vec2 a = o.boundary[i] - Vec2{middle, 0}, b = o.boundary[(i + 1) % o.boundary.size()] - Vec2{middle, 0};
    hole.outer.push_back({a, int(i)});
    Frame f = sweptBy(front.at(b), front.at(a), front.z());
    f.y = -f.y;  // the wall's new face looks into the opening, that of the tool looks out of it
    skins.push_back({originOfSide(o, i, layer), f});
  }
  return drawOut({&hole, 1}, {{o.id, 0, layer, Role::start, o.form}, from}, {{o.id, 0, layer, Role::end, o.form}, to},
                 skins, [&](Vec2 p, std::vector<Vec>& way) {
                   way = {front.at(p, -sides.left), front.at(p, -sides.right)};
                 });
}

SolidPtr cutOpenings(const WallShape& w, int layer, const SolidPtr& solid) {
  std::vector<SolidPtr> tools;
  const WallSides sides = sidesOf(w, layer);
  const double radius = std::abs(w.bend.radius);
  for (const HostOpening& o : w.openings) {
    const auto [first, last] = std::minmax_element(o.boundary.begin(), o.boundary.end(),
                                                   [](Vec2 a, Vec2 b) { return a.u < b.u; });
    const double middle = w.bend.radius ? (first->u + last->u) / 2 : 0, half = (last->u - first->u) / 2;
    // How far a curved wall leaves the plane of the opening's middle until the opening ends.
    const double rise = radius > half ? radius - std::sqrt(radius * radius - half * half) : radius;
    tools.push_back(toolOf(o, layer, frontOf(w, middle), middle, {sides.left + rise + 0.1, sides.right - rise - 0.1}));
  }
  return tools.empty() ? solid : combine(*solid, tools, Combine::subtract);
}

// --- which way

static bool isRound(const WallShape& w) { return w.bend.radius || w.ends[0].along.radius || w.ends[1].along.radius; }
static bool isRound(const WallCourse::Filled& f) {  // arcs come in pieces
  const auto isSame = [](const Side& a, const Side& b) { return a.label == b.label; };
  return std::adjacent_find(f.outline.begin(), f.outline.end(), isSame) != f.outline.end();
}
static bool isRoundSomewhere(const WallShape& w) {
  return isRound(w) || std::any_of(w.courses.begin(), w.courses.end(), [](const WallCourse& c) {
           return c.ends[0].along.radius || c.ends[1].along.radius ||
                  std::any_of(c.filled.begin(), c.filled.end(), [](const auto& f) { return isRound(f); });
         });
}
static bool hasRoundProfile(const WallShape& w) {
  return std::any_of(w.profile.begin(), w.profile.end(), [](const Curve& c) { return c.kind() != Curve::Kind::line; });
}

// Whether the profile can be drawn across the wall at once: its ends are square, or only level sides reach the joints.
static bool isDrawnAtOnce(const WallShape& w) {
  const auto isSquare = [&](int end) {
    const std::vector<Vec2>& line = w.ends[std::size_t(end)].line;
    return line.size() == 2 && std::abs(line[0].v - line[1].v) < kNear &&
           (end ? line[0].v > w.length() - kNear : line[0].v < kNear);
  };
  const auto goesAlong = [&](const Curve& c) {
    const double a = c.from().x, b = c.to().x;
    const bool reaches = std::min(a, b) <= kNear || std::max(a, b) >= w.length() - kNear;
    return !reaches || isLevel(c) || (std::abs(a - b) < kNear && c.kind() == Curve::Kind::line);
  };
  if (!w.courses.empty() || isRound(w)) return false;
  return (isSquare(0) && isSquare(1)) ||
         (!hasRoundProfile(w) && std::all_of(w.profile.begin(), w.profile.end(), goesAlong));
}

SolidPtr wallSolid(const WallShape& wall, int layer, Road road) {
  const bool isProfiled = !wall.profile.empty() && !wall.bend.radius;  // one that was bent fills its whole height
  if (isProfiled && !isDrawnAtOnce(wall)) return profiledSolid(wall, layer);
  if (isRoundSomewhere(wall)) {
    const bool isPlain = road == Road::fitting && wall.courses.empty() && !wall.openings.empty();
    if (const SolidPtr rolled = isPlain ? rolledSolid(wall, layer) : nullptr) return rolled;
    return cutOpenings(wall, layer, roundSolid(wall, layer));
  }
  if (hasRoundProfile(wall)) return cutOpenings(wall, layer, drawnSolid(wall, layer));
  return straightSolid(wall, layer, road);
}

}  // namespace Vantrel::Engine
