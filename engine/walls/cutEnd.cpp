#include "engine/walls/cutEnd.h"

namespace Vantrel::Engine {

using namespace geo;

double EndCut::at(double offset) const {
  std::size_t i = 1;
  while (i + 1 < line.size() && offset < line[i].u) ++i;
  const Vec2 a = line[i - 1], b = line[i];
  return a.v + (b.v - a.v) * (offset - a.u) / (b.u - a.u);
}

namespace {

// An end of a wall, or a half of one that passes, as seen from the joint.
struct End {
  const WallPlace* wall;
  int end;  // where its base line begins, seen from there
  bool passes, leads;
  Vec2 at, away;       // the joint, and the way from there along the wall
  double left, right;  // the offsets of the sides seen on the left and right
  double angle;
};

End endOf(const WallPlace& w, int end, bool passes, bool leads, Vec2 at, double along) {
  const Vec2 way = w.line.way(along) * (end ? -1 : 1);
  return {
      &w, end, passes, leads, at, way, end ? w.right() : w.left, end ? w.left : w.right(), std::atan2(way.v, way.u)};
}

// Where the left side of one wall meets the right side of the next, seen from the joint. Nothing where the two run on
// in one line or nearly turn back: both are cut square there.
std::optional<Vec2> corner(const End& a, const End& next) {
  const double turn = cross(a.away, next.away), ahead = dot(a.away, next.away);
  if (std::abs(turn) < (ahead > 0 ? 0.1 : 1e-6)) return {};
  const auto p = crossing(a.wall->line.beside(a.left), next.wall->line.beside(next.right), a.at);
  // Walls of different widths that hardly bend would meet far away.
  const double reach = 2 * (a.wall->width + next.wall->width) / (ahead > 0 ? std::abs(turn) : 1) + kMiss;
  return p && geo::length(*p - a.at) <= reach ? p : std::nullopt;
}

// Of two walls at a corner one may go through: it ends at the far side of the other, which stops at its near side.
// Nothing: both are mitred.
std::optional<EndCut> squared(const End& e, const End& other) {
  if (e.leads == other.leads || !corner(e, other) || !corner(other, e)) return {};
  const double face = e.leads == (cross(e.away, other.away) > 0) ? other.left : other.right;
  const Track stop = other.wall->line.beside(face);
  EndCut cut;
  for (const double side : {e.left, e.right}) {
    const auto p = crossing(e.wall->line.beside(side), stop, e.at);
    if (!p) return {};
    cut.line.push_back({side, e.wall->line.unrolled(*p).v});
  }
  if (stop.radius) cut.along = {stop.at, stop.radius};
  return cut;
}

}  // namespace

EndCut cutEnd(std::span<const JoinedEnd> joined, const WallPlace* passing, Vec2 at) {
  std::vector<End> ends;
  for (const JoinedEnd& j : joined)
    ends.push_back(endOf(*j.wall, j.end, false, j.leads, at, j.end ? j.wall->line.length() : 0));
  if (passing)
    for (const int half : {0, 1}) ends.push_back(endOf(*passing, half, true, false, at, passing->line.unrolled(at).v));
  const End e = ends[0];
  std::sort(ends.begin(), ends.end(), [](const End& a, const End& b) {
    return a.angle != b.angle ? a.angle < b.angle : a.wall->id < b.wall->id;
  });
  const std::size_t n = ends.size();
  std::size_t i = 0;
  while (ends[i].wall != e.wall || ends[i].end != e.end || ends[i].passes) ++i;
  const End &next = ends[(i + 1) % n], &last = ends[(i + n - 1) % n];
  const WallLine& line = e.wall->line;
  const Vec2 middle = line.unrolled(at);
  const auto place = [&](std::optional<Vec2> p, double offset) {  // where the cut leaves a side
    return Vec2{offset, p ? line.unrolled(*p).v : middle.v};
  };
  const auto bendAt = [&](EndCut& cut, Vec2 p) {
    if (std::min(std::abs(p.u - e.left), std::abs(p.u - e.right)) > kNear && (p.u - e.left) * (p.u - e.right) < 0)
      cut.line.insert(cut.line.begin() + 1, p);
  };
  EndCut cut;
  if (n > 1) cut.line = {place(corner(e, next), e.left), place(corner(last, e), e.right)};
  else cut.line = {{e.left, middle.v}, {e.right, middle.v}};
  if (const auto square = n == 2 ? squared(e, next) : std::nullopt) cut = *square;
  else if (passing) {
    const auto half = std::find_if(ends.begin(), ends.end(), [](const End& o) { return o.passes; });
    const bool onLeft = (cross(half->away, e.away) > 0) == (half->end == 0);
    const double face = onLeft ? passing->left : passing->right();
    if (!next.passes || !last.passes)  // others end on this side, too: they share a point of the face
      bendAt(cut, line.unrolled(passing->line.plan(passing->line.unrolled(at).v, face)));
    else if (passing->line.bend.radius)
      cut.along = {passing->line.bend.center, std::abs(passing->line.bend.radius - face)};
  } else if (n > 2) bendAt(cut, middle);  // they share the joint's middle
  if (e.end) std::reverse(cut.line.begin(), cut.line.end());
  return cut;
}

}  // namespace Vantrel::Engine
