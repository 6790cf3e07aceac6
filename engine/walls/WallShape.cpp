#include "engine/walls/WallShape.h"

#include <map>
#include <numeric>
#include "engine/walls/Track.h"

namespace Vantrel::Engine {

using namespace geo;

double WallShape::width() const {
  return std::accumulate(layers.begin(), layers.end(), 0.0,
                         [](double w, const WallLayer& l) { return w + l.thickness; });
}

static Vec2 turned(Vec2 a, double angle) { return a * std::cos(angle) + aside(a) * std::sin(angle); }

double WallShape::length() const {
  if (!bend.radius) return distance(from, to);
  const Vec2 a = flat(from) - bend.center, b = flat(to) - bend.center;
  const double angle = std::atan2(cross(a, b), dot(a, b)) * (bend.radius < 0 ? -1 : 1);
  return std::abs(bend.radius) * (angle > 0 ? angle : angle + 2 * kPi);
}
Vec2 WallShape::plan(double along, double offset) const {
  if (!bend.radius) {
    const Vec2 way = unit(flat(to) - flat(from));
    return flat(from) + way * along + aside(way) * offset;
  }
  const Vec2 spoke = flat(from) - bend.center;
  return bend.center + turned(spoke, along / bend.radius) * ((bend.radius - offset) / bend.radius);
}
Vec2 WallShape::unrolled(Vec2 p) const {
  if (!bend.radius) {
    const Vec2 way = unit(flat(to) - flat(from)), d = p - flat(from);
    return {cross(way, d), dot(way, d)};
  }
  const Vec2 spoke = flat(from) - bend.center, d = p - bend.center;
  const double along = std::atan2(cross(spoke, d), dot(spoke, d)) * bend.radius;
  const double turn = 2 * kPi * std::abs(bend.radius), middle = length() / 2;
  return {bend.radius - std::copysign(geo::length(d), bend.radius), along - turn * std::round((along - middle) / turn)};
}
bool WallShape::passes(Vec2 p) const {
  const Vec2 at = unrolled(p);
  return at.u <= left + kNear && at.u >= right() - kNear && at.v > kShortCurve && at.v < length() - kShortCurve;
}

double EndCut::at(double offset) const {
  std::size_t i = 1;
  while (i + 1 < line.size() && offset < line[i].u) ++i;
  const Vec2 a = line[i - 1], b = line[i];
  return a.v + (b.v - a.v) * (offset - a.u) / (b.u - a.u);
}

// ---- joints

namespace {

// An end of a wall, or a half of one that passes, as seen from the joint.
struct End {
  const WallShape* wall;
  int end;             // where its base line begins, seen from there
  WallShape* cut;      // null: it passes
  Vec2 at, away;       // the joint, and the way from there along the wall
  double left, right;  // the offsets of the sides seen on the left and right
  double angle;
};

End endOf(const WallShape& w, int end, WallShape* cut, Vec2 at, double along) {
  const Vec2 way = unit(w.plan(along + 1e-3, 0) - w.plan(along - 1e-3, 0)) * (end ? -1 : 1);
  return {&w, end, cut, at, way, end ? w.right() : w.left, end ? w.left : w.right(), std::atan2(way.v, way.u)};
}

// Where the left side of one wall meets the right side of the next, seen from the joint. Nothing where the two run on
// in one line or nearly turn back: both are cut square there.
std::optional<Vec2> corner(const End& a, const End& next) {
  const double turn = cross(a.away, next.away), ahead = dot(a.away, next.away);
  if (std::abs(turn) < (ahead > 0 ? 0.1 : 1e-6)) return {};
  const auto p = crossing(trackOf(*a.wall, a.left), trackOf(*next.wall, next.right), a.at);
  // Walls of different widths that hardly bend would meet far away.
  const double reach = 2 * (a.wall->width() + next.wall->width()) / (ahead > 0 ? std::abs(turn) : 1);
  return p && geo::length(*p - a.at) <= reach ? p : std::nullopt;
}

// Of two walls at a corner one may go through: it ends at the far side of the other, which stops at its near side.
// Nothing: both are mitred.
std::optional<EndCut> squared(const End& e, const End& other) {
  const bool leads = e.wall->leads[std::size_t(e.end)];
  if (leads == other.wall->leads[std::size_t(other.end)] || !corner(e, other) || !corner(other, e)) return {};
  const double face = leads == (cross(e.away, other.away) > 0) ? other.left : other.right;
  const Track stop = trackOf(*other.wall, face);
  EndCut cut;
  for (const double side : {e.left, e.right}) {
    const auto p = crossing(trackOf(*e.wall, side), stop, e.at);
    if (!p) return {};
    cut.line.push_back({side, e.wall->unrolled(*p).v});
  }
  if (stop.radius) cut.along = {stop.at, stop.radius};
  return cut;
}

void cutAt(std::vector<End> ends) {
  std::sort(ends.begin(), ends.end(), [](const End& a, const End& b) { return a.angle < b.angle; });
  const std::size_t n = ends.size();
  const auto passing = std::find_if(ends.begin(), ends.end(), [](const End& e) { return !e.cut; });
  for (std::size_t i = 0; i < n; ++i) {
    const End &e = ends[i], &next = ends[(i + 1) % n], &last = ends[(i + n - 1) % n];
    if (!e.cut) continue;
    const double length = e.end ? e.wall->length() : 0;
    const auto place = [&](std::optional<Vec2> p, double offset) {  // where the cut leaves a side
      return Vec2{offset, p ? e.wall->unrolled(*p).v : length};
    };
    EndCut cut{{place(corner(e, next), e.left), place(corner(last, e), e.right)}};
    if (const auto square = n == 2 ? squared(e, next) : std::nullopt) cut = *square;
    else if (passing != ends.end()) {
      const WallShape& through = *passing->wall;
      const bool onLeft = (cross(passing->away, e.away) > 0) == (passing->end == 0);
      const double face = onLeft ? through.left : through.right();
      if (!next.cut && !last.cut) {
        if (through.bend.radius) cut.along = {through.bend.center, std::abs(through.bend.radius - face)};
      } else {  // others end on this side, too: they share a point of the face
        const Vec2 p = e.wall->unrolled(through.plan(through.unrolled(e.at).v, face));
        if ((p.u - e.left) * (p.u - e.right) < 0) cut.line.insert(cut.line.begin() + 1, p);
      }
    } else if (n > 2) cut.line.insert(cut.line.begin() + 1, Vec2{0, length});  // they share the joint's middle
    if (e.end) std::reverse(cut.line.begin(), cut.line.end());
    e.cut->ends[std::size_t(e.end)] = std::move(cut);
  }
}

}  // namespace

void join(std::span<WallShape> walls, std::span<const WallShape> passing) {
  std::vector<End> ends;
  for (WallShape& w : walls)
    for (const int end : {0, 1}) {
      const End e = endOf(w, end, &w, flat(end ? w.to : w.from), end ? w.length() : 0);
      if (w.free[std::size_t(end)]) cutAt({e});
      else ends.push_back(e);
    }
  // A point near the border of its cell looks into the next ones, too.
  std::multimap<std::pair<long long, long long>, std::size_t> cells;
  std::vector<std::vector<End>> groups;
  const auto cell = [](Vec2 p) {
    return std::pair(std::llround(p.u / (8 * kShortCurve)), std::llround(p.v / (8 * kShortCurve)));
  };
  const auto groupAt = [&](Vec2 at) {
    for (const double du : {-kShortCurve, kShortCurve})
      for (const double dv : {-kShortCurve, kShortCurve})
        for (auto [i, last] = cells.equal_range(cell(at + Vec2{du, dv})); i != last; ++i)
          if (geo::length(groups[i->second][0].at - at) <= kShortCurve) return i->second;
    cells.emplace(cell(at), groups.size());
    groups.emplace_back();
    return groups.size() - 1;
  };
  for (const End& e : ends) groups[groupAt(e.at)].push_back(e);
  for (std::vector<End>& meeting : groups) {
    const Vec2 at = meeting[0].at;
    const auto through = std::find_if(passing.begin(), passing.end(), [&](const WallShape& w) { return w.passes(at); });
    if (through != passing.end())
      for (const int half : {0, 1}) meeting.push_back(endOf(*through, half, nullptr, at, through->unrolled(at).v));
    cutAt(std::move(meeting));
  }
}

}  // namespace Vantrel::Engine
