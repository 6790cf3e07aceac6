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

  Track side(double offset) const { return wall->line.beside(offset); }
  bool is(const End& o) const { return wall == o.wall && end == o.end; }
  // How far to the left a point lies, seen from the joint, and how far out.
  Vec2 seen(Vec2 p) const {
    const Vec2 q = wall->line.unrolled(p);
    return end ? Vec2{-q.u, wall->line.length() - q.v} : q;
  }
  double leftmost() const { return end ? -left : left; }  // as seen
  double rightmost() const { return end ? -right : right; }
  // From its line to the farther of its sides: both may lie on one side of that, as those of a stacked wall's members.
  double reach() const { return std::max({wall->width, std::abs(left), std::abs(right)}); }
  bool covers(Vec2 p) const {
    const double offset = seen(p).u;
    return offset < leftmost() - kNear && offset > rightmost() + kNear;
  }
};

End endOf(const WallPlace& w, int end, bool passes, bool leads, Vec2 at, double along) {
  const Vec2 way = w.line.way(along) * (end ? -1 : 1);
  return {
      &w, end, passes, leads, at, way, end ? w.right() : w.left, end ? w.left : w.right(), std::atan2(way.v, way.u)};
}

// Where the left side of one wall meets the right side of the next, seen from the joint. Nothing where the two run on
// in one line or nearly turn back.
std::optional<Vec2> corner(const End& a, const End& next) {
  const double turn = cross(a.away, next.away), ahead = dot(a.away, next.away);
  if (std::abs(turn) < (ahead > 0 ? 0.1 : 1e-6)) return {};
  const auto p = crossing(a.side(a.left), next.side(next.right), a.at);
  // Walls of different widths that hardly bend would meet far away; and those that turn back, beyond a short one.
  const double both = a.reach() + next.reach(), shorter = std::min(a.wall->line.length(), next.wall->line.length()),
               reach = (ahead > 0 ? std::min(2 * both / std::abs(turn), std::max(both, shorter)) : both) + kMiss;
  return p && geo::length(*p - a.at) <= reach ? p : std::nullopt;
}
bool makeCorner(const End& a, const End& b) { return corner(a, b) && corner(b, a); }

// Where two that lead leave each other, from the left side of one to the right side of the next: in a corner, or else
// across the middle of their directions, where the side of one may stand out before that of the other.
std::vector<Vec2> seamBetween(const End& a, const End& next) {
  if (a.passes && next.passes) return {};
  if (makeCorner(a, next)) return {*corner(a, next)};
  const bool goOn = dot(a.away, next.away) < 0;
  std::vector<Vec2> seam;
  for (const End* e : {&a, &next}) {
    const Track cut{e->at, aside(goOn ? unit(a.away - next.away) : e->away)};
    const auto p = crossing(e->side(e == &a ? a.left : next.right), cut, e->at);
    if (const Vec2 at = p.value_or(e->at); seam.empty() || geo::length(at - seam[0]) > kShortCurve) seam.push_back(at);
  }
  return seam;
}

// Of two walls at a corner one may go through: it ends at the far side of the other, which stops at its near side.
// Nothing: both are mitred, as those are that nearly run on in each other: the far side of one lies far away then.
std::optional<EndCut> squared(const End& e, const End& other) {
  const bool runsOn = std::abs(cross(e.away, other.away)) < kAskew;
  if (e.leads == other.leads || runsOn || !makeCorner(e, other)) return {};
  const Track stop = other.side(e.leads == (cross(e.away, other.away) > 0) ? other.left : other.right);
  EndCut cut;
  for (const double side : {e.left, e.right}) {
    const auto p = crossing(e.side(side), stop, e.at);
    if (!p) return {};
    cut.line.push_back({side, e.wall->line.unrolled(*p).v});
  }
  if (stop.radius) cut.along = {stop.at, stop.radius};
  return cut;
}

// What ends of others see between two that lead: the left face of the one on their right, the right face of the next,
// and the seam between these.
class Corner {
  const End &right_, &left_;
  const std::vector<Vec2> seam_;

  // Where a side reaches the face of one that leads. Nothing where it runs along that: it is cut square then, and what
  // both fill is left to who comes first.
  std::optional<Vec2> faceOf(const End& leader, double face, const End& e, double side) const {
    const double turn = std::abs(cross(leader.away, e.away));
    const auto p = turn < 0.1 ? std::nullopt : crossing(e.side(side), leader.side(face), e.at);
    const double reach = 2 * (leader.reach() + e.reach()) / turn + kMiss;
    return p && geo::length(*p - e.at) <= reach ? p : std::nullopt;
  }
public:
  Corner(const End& right, const End& left) : right_(right), left_(left), seam_(seamBetween(right, left)) {}

  Vec2 stopOf(const End& e, double side) const {  // where one of its sides comes out
    const double offset = side == e.left ? e.leftmost() : e.rightmost();
    const auto seen = [&](std::size_t i) { return e.seen(seam_[i]); };
    const bool atRight = seam_.empty() || offset <= seen(0).u + kNear,
               atLeft = !seam_.empty() && offset >= seen(seam_.size() - 1).u - kNear;
    std::optional<Vec2> p;
    if (atRight) p = faceOf(right_, right_.left, e, side);
    if (atLeft) {  // where both are, one hides behind the other
      const auto its = faceOf(left_, left_.right, e, side);
      if (its && (!p || e.seen(*its).v > e.seen(*p).v)) p = its;
    }
    if (!atRight && !atLeft) p = seam_[0] + (seam_[1] - seam_[0]) * ((offset - seen(0).u) / (seen(1).u - seen(0).u));
    const WallLine& line = e.wall->line;
    return p.value_or(line.plan(line.unrolled(e.at).v, side));
  }
  // Nothing to stop at: one that leads hides behind the other, or a side passes by both, as they begin at the seam and
  // one leads away from it there.
  bool passesBy(const End& e) const {
    if (seam_.empty()) return false;
    const double first = e.seen(seam_.front()).u, last = e.seen(seam_.back()).u;
    const auto leadsAway = [&](const End& leader, double turn) { return turn < 0.1 && dot(leader.away, e.away) < 0; };
    return (seam_.size() > 1 && last - first < kShortCurve) ||
           (e.rightmost() < first + kNear && leadsAway(right_, cross(right_.away, e.away))) ||
           (e.leftmost() > last - kNear && leadsAway(left_, cross(e.away, left_.away)));
  }
  std::vector<Vec2> pointsIn(const End& e) const {  // from its right to its left
    std::vector<Vec2> points;
    for (const Vec2 p : seam_)
      if (e.covers(p) && (points.empty() || e.seen(points.back()).u < e.seen(p).u - kNear)) points.push_back(p);
    return points;
  }
  Bend roundFaceOf(const End& e) const {  // the face at which all of it stops, if that is round
    if (!pointsIn(e).empty()) return {};
    const bool isRight = seam_.empty() || e.leftmost() <= e.seen(seam_[0]).u;
    const Track face = isRight ? right_.side(right_.left) : left_.side(left_.right);
    return face.radius ? Bend{face.at, face.radius} : Bend();
  }

  // Two that stop here side by side share what lies between both: from a point that both cover to the corner that they
  // make. Nothing: they don't, or one comes out of the other.
  std::optional<std::array<Vec2, 2>> sharedBy(const End& right, const End& left) const {
    const auto out = corner(right, left);
    const Vec2 from = stopOf(left, left.right), to = stopOf(right, right.left);
    if (!out || !right.covers(from) || !left.covers(to)) return {};
    if (right.seen(*out).v < right.seen(to).v + kNear || left.seen(*out).v < left.seen(from).v + kNear) return {};
    Vec2 sum;  // of a seam's ends, both may cover each
    int count = 0;
    for (const Vec2 p : seam_)
      if (right.covers(p) && left.covers(p)) sum = sum + p, ++count;
    return std::array{count ? sum * (1.0 / count) : (from + to) * 0.5, *out};
  }
};

// From its left side to its right one, in offsets of the wall.
EndCut cutAlong(const End& e, std::vector<Vec2> points) {  // from its right to its left
  EndCut cut;
  const WallLine& line = e.wall->line;
  for (auto p = points.rbegin(); p != points.rend(); ++p) cut.line.push_back(line.unrolled(*p));
  cut.line.front().u = e.left, cut.line.back().u = e.right;
  return cut;
}

EndCut cutSquare(const End& e) {
  const double along = e.wall->line.unrolled(e.at).v;
  return {{{e.left, along}, {e.right, along}}};
}

EndCut cutOfLeader(const End& e, std::span<const End> leaders, Vec2 middle) {
  const std::size_t n = leaders.size(),
                    i = std::size_t(std::ranges::find_if(leaders, [&](const End&o) { return o.is(e); }) -
                                    leaders.begin());
  if (n == 1) return cutSquare(e);
  const End &next = leaders[(i + 1) % n], &last = leaders[(i + n - 1) % n];
  if (const auto square = n == 2 ? squared(e, next) : std::nullopt) return *square;
  std::vector<Vec2> points{seamBetween(last, e).back(), seamBetween(e, next).front()};
  if (n > 2 && e.covers(middle)) points.insert(points.begin() + 1, middle);
  return cutAlong(e, points);
}

bool runsWith(const End& leader, const End& e) {  // in it or beside it
  return dot(leader.away, e.away) > 0 && std::abs(cross(leader.away, e.away)) < kAskew;
}
bool liesIn(const End& leader, const End& e) { return !leader.passes && runsWith(leader, e); }
// As the leader would be in which it lies. Nothing: it runs on its own.
std::optional<EndCut> cutWithin(const End& e, std::vector<End> leaders, Vec2 middle) {
  const auto leader = std::ranges::find_if(leaders, [&](const End& l) { return liesIn(l, e); });
  if (leader == leaders.end()) return {};
  *leader = e;
  return cutOfLeader(e, leaders, middle);
}

EndCut cutAtFaces(const End& e, std::span<const End> ends, std::span<const End> leaders) {
  const auto isBehind = [](const End& a, const End& b) { return a.angle < b.angle; };
  const auto next = std::ranges::upper_bound(leaders, e, isBehind);
  const End &left = next == leaders.end() ? leaders.front() : *next,
            &right = next == leaders.begin() ? leaders.back() : *(next - 1);
  const Corner between(right, left);
  if (between.passesBy(e)) {  // it reaches in as far as any of them, and the rest is left to the ranks
    const EndCut square = cutSquare(e);
    EndCut cut = cutAlong(e, {between.stopOf(e, e.right), between.stopOf(e, e.left)});
    for (const std::size_t i : {0, 1}) {
      const double own = cut.line[i].v, deep = square.line[i].v;
      cut.line[i].v = e.end ? std::max(own, deep) : std::min(own, deep);
    }
    return cut;
  }
  std::vector<const End*> here;  // who ends there, too; from the right
  const auto fromRight = [&](const End& o) {
    const double turn = o.angle - right.angle;
    return turn < 0 ? turn + 2 * kPi : turn;
  };
  const double all = fromRight(left) > 0 ? fromRight(left) : 2 * kPi;
  for (const End& o : ends)
    if (fromRight(o) < all && std::ranges::none_of(leaders, [&](const End& l) { return l.is(o) || runsWith(l, o); }))
      here.push_back(&o);
  std::ranges::sort(here, [&](const End* a, const End* b) { return fromRight(*a) < fromRight(*b); });
  const bool allStop = std::ranges::none_of(here, [&](const End* o) { return between.passesBy(*o); });
  const auto shared = here.size() == 2 && allStop ? between.sharedBy(*here[0], *here[1]) : std::nullopt;
  std::vector<Vec2> points = between.pointsIn(e);
  if (shared) {
    const auto [on, out] = *shared;
    const bool isRight = here[0]->is(e);
    const double limit = e.seen(on).u;
    std::erase_if(points,
                  [&](Vec2 p) { return (e.seen(p).u < limit) != isRight || std::abs(e.seen(p).u - limit) < kNear; });
    points.insert(isRight ? points.end() : points.begin(), on);
    points.insert(isRight ? points.end() : points.begin(), out);
    points.insert(isRight ? points.begin() : points.end(), between.stopOf(e, isRight ? e.right : e.left));
    return cutAlong(e, points);
  }
  points.insert(points.begin(), between.stopOf(e, e.right));
  points.push_back(between.stopOf(e, e.left));
  EndCut cut = cutAlong(e, points);
  const Bend face = between.roundFaceOf(e);
  const auto isOnFace = [&](Vec2 p) { return std::abs(geo::length(p - face.center) - face.radius) < kNear; };
  if (std::ranges::all_of(points, isOnFace)) cut.along = face;  // a side may end square before it comes there
  return cut;
}

// A straight cut through a round wall, or a round one through any, may leave the wall before it comes to the corner
// that was found for it, and only come back there. So it ends where it first leaves.
void endAtSides(const WallLine& line, EndCut& cut) {
  if (!line.bend.radius && !cut.along.radius) return;
  const std::size_t last = cut.line.size() - 1;
  const auto endAtSide = [&](Vec2& end, Vec2 before) {
    const Vec2 from = line.plan(before.v, before.u), way = line.plan(end.v, end.u) - from;
    if (geo::length(way) < kNear) return;
    const Track along = cut.along.radius ? Track{cut.along.center, {}, cut.along.radius} : Track{from, unit(way)};
    const auto p = crossing(line.beside(end.u), along, from);
    if (p && dot(*p - from, way) > 0 && geo::length(*p - from) < geo::length(way) - kNear) end.v = line.unrolled(*p).v;
  };
  endAtSide(cut.line[0], cut.line[1]);
  endAtSide(cut.line[last], cut.line[last - 1]);
}

}  // namespace

EndCut cutEnd(std::span<const JoinedEnd> joined, const WallPlace* passing, Vec2 at) {
  const auto placed = [&](const JoinedEnd& j) {
    return endOf(*j.wall, j.end, false, j.leads, at, j.end ? j.wall->line.length() : 0);
  };
  std::vector<End> ends, leaders;
  for (const JoinedEnd& j : joined) ends.push_back(placed(j));
  Vec2 middle = at;
  if (passing)
    for (const int half : {0, 1})
      leaders.push_back(endOf(*passing, half, true, false, at, passing->line.unrolled(at).v));
  else {
    const LeadingEnds first = leadersOf(joined, at);
    middle = first.middle;
    for (const JoinedEnd& j : first.ends) leaders.push_back(placed(j));
  }
  std::ranges::sort(leaders, [](const End& a, const End& b) {
    return a.angle != b.angle ? a.angle < b.angle : a.wall->id < b.wall->id;
  });
  const End e = ends[0];
  const bool leads = !passing && std::ranges::any_of(leaders, [&](const End& o) { return o.is(e); });
  const auto within = leads ? std::nullopt : cutWithin(e, leaders, middle);
  // In or beside one half of a wall that passes, none of its faces stops it.
  const bool runsAlong = passing && std::ranges::any_of(leaders, [&](const End& l) { return runsWith(l, e); });
  EndCut cut = leads       ? cutOfLeader(e, leaders, middle)
               : within    ? *within
               : runsAlong ? cutSquare(e)
                           : cutAtFaces(e, ends, leaders);
  endAtSides(e.wall->line, cut);
  if (e.end) std::reverse(cut.line.begin(), cut.line.end());
  return cut;
}

}  // namespace Vantrel::Engine
