/*
 * Turns what bounds rooms into circuits, the regions it leaves free, and circuits into boundary
 * curves. findCircuits lays the rings of the bounds into one arrangement; BorderFinder then cuts
 * the sides of the plan down to those a ring touches, and Circuit::add joins these into one list.
 * Labels on a ring are indices into such a list and must be renumbered when it changes.
 * getBoundary goes from corners to runs along one side, to pieces at the asked location, which are
 * tidied, and at last to curves with their origins.
 */
#include "engine/rooms/circuits.h"
#include <numeric>
#include "engine/walls/WallShape.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Box2, geo::Curve, geo::CurveLoop, geo::Ellipse, geo::Frame, geo::Region, geo::Ring,
    geo::Side, geo::Trf, geo::Vec, geo::Vec2;
using geo::kNear, geo::kPi, geo::kSag, geo::kShortCurve;

// isGap holds this against twice the area divided by the length around, which for a long strip is
// nearly its width: 10 by 0.05 gives 1 / 20.1, just under 0.05, so that is a gap.
constexpr double kNarrowest = 1.0 / 12;  // where nobody can stand is no room: gaps between the leaves of a double wall

// --- what bounds rooms

RoomSide RoomBound::side(int face) const {
  RoomSide s{element, firstFace + face, model, key, outline.empty() ? line : outline[std::size_t(face)], {}, drawn};
  s.isOfColumn = !outline.empty();
  if (isLine || !outline.empty()) return s;
  s.isEnd = face != kFront && face != kBack;
  // The front takes left, or right when the bound is mirrored; the back takes the other one.
  s.offsets = (face == kFront) != isMirrored ? left : right;
  return s;
}

bool RoomBound::isSameAs(const RoomBound& o) const {
  const auto same = [](const Side& a, const Side& b) { return a.at == b.at && a.label == b.label; };
  return outline == o.outline && line == o.line && left == o.left && right == o.right && drawn.isSameAs(o.drawn) &&
         isMirrored == o.isMirrored && std::equal(ring.begin(), ring.end(), o.ring.begin(), o.ring.end(), same);
}

Ring walkedBack(const Ring& ring) {
  // A label belongs to the side that starts at its corner, so labels shift by one against the
  // corners: A, B, C with sides a, b, c becomes C, B, A with b, a, c.
  Ring back;
  for (std::size_t i = 0, n = ring.size(); i < n; ++i)
    back.push_back({ring[n - 1 - i].at, ring[(2 * n - 2 - i) % n].label});
  return back;
}

RoomBound RoomBound::placed(const Trf& trf) const {
  const bool turnsOver = trf.mirrors();  // then its left is its right
  const auto there = [&](Vec2 p) {
    const Vec at = trf.point({p.u, p.v, 0});
    return Vec2{at.x, at.y};
  };
  const auto lineThere = [&](const WallLine& l) -> WallLine {
    return {there(l.from), there(l.to), {there(l.bend.center), turnsOver ? -l.bend.radius : l.bend.radius}};
  };
  RoomBound now = *this;
  now.line = lineThere(line);
  for (WallLine& side : now.outline) side = lineThere(side);
  for (Side& s : now.ring) s.at = there(s.at);
  if (drawn) now.drawn = drawn->transformed(trf);
  if (!turnsOver) return now;
  // Front and back keep their numbers, and side() swaps the offsets by this flag. The offsets
  // themselves change places and signs: left 0.5 and right -0.25 become left 0.25 and right -0.5.
  now.isMirrored = !isMirrored;
  for (std::size_t i = 0; i < left.size(); ++i) now.left[i] = -right[i], now.right[i] = -left[i];
  if (!isLine) now.ring = walkedBack(now.ring);
  return now;
}

Box2 boxAround(const Box2& a, const Box2& b) {
  return {{std::min(a.min.u, b.min.u), std::min(a.min.v, b.min.v)},
          {std::max(a.max.u, b.max.u), std::max(a.max.v, b.max.v)}};
}
static Box2 boxOf(const Ring& ring) {
  Box2 box{ring[0].at, ring[0].at};
  for (const Side& s : ring) box = boxAround(box, {s.at, s.at});
  return box;
}
Box2 RoomBound::box() const { return boxOf(ring); }

// --- circuits

bool isGap(double area, const Ring& outline) { return 2 * area < kNarrowest * lengthAround(outline); }

// Finds the borders of a region among the sides of a whole plan.
class BorderFinder {
  const std::vector<RoomSide>& sides_;
  // -1 stands for a side not met yet. along() puts that back for the sides it used, so that one
  // finder serves many rings without clearing the whole list each time.
  std::vector<int> numbers_;  // of each side on the ring that is looked at
public:
  explicit BorderFinder(const std::vector<RoomSide>& sides) : sides_(sides), numbers_(sides.size(), -1) {}
  Border along(const Ring& ring) {
    Border border{ring, {}, boxOf(ring)};
    std::vector<int> used;
    for (Side& s : border.ring) {
      int& number = numbers_[std::size_t(s.label)];
      if (number < 0) {
        number = int(used.size());
        used.push_back(s.label);
        border.sides.push_back(sides_[std::size_t(s.label)]);
      }
      s.label = number;
    }
    for (const int s : used) numbers_[std::size_t(s)] = -1;
    return border;
  }
};

void Circuit::add(const Border& border) {
  // The outer border has to come first: whatever is added after it becomes a hole.
  const bool isOuter = region.outer.empty();
  Ring& ring = isOuter ? region.outer : region.holes.emplace_back();
  ring = border.ring;
  // Sides are appended, so labels move up by the number already there: after an outer border with
  // 4 sides, label 0 of a hole becomes 4.
  for (Side& s : ring) s.label += int(sides.size());
  sides.insert(sides.end(), border.sides.begin(), border.sides.end());
  if (isOuter) box = border.box;
}
std::vector<Border> Circuit::borders() const {
  BorderFinder finder(sides);
  std::vector<Border> all{finder.along(region.outer)};
  for (const Ring& hole : region.holes) all.push_back(finder.along(hole));
  return all;
}

// Steps lie beside the places where walls do: what differs by rounding alone falls into the same one.
static double stepOf(double feet, double step) { return std::floor(feet / step + 0.3137); }
// Orders circuits as a page is read: rows from the top down, and from left to right within a row.
// Tops at 20.02 and 19.98 both fall into row 20, so the left edge decides; the finer steps settle
// what is still equal.
bool isReadBefore(const Circuit& a, const Circuit& b) {
  const auto place = [](const Circuit& c) {
    constexpr double kRow = 1, kFine = 0.01;
    return std::array{-stepOf(c.box.max.v, kRow), stepOf(c.box.min.u, kFine), -stepOf(c.box.max.v, kFine),
                      -stepOf(c.box.min.v, kFine), stepOf(c.box.max.u, kFine)};
  };
  return place(a) < place(b);
}

// Bounds other than lines cover the area inside their rings; lines and the frame are dividers,
// which separate without covering. A region that nothing covers is a circuit.
std::vector<Circuit> findCircuits(const std::vector<const RoomBound*>& bounds, const Box2* frame) {
  Arrangement plan(kShortCurve);
  std::vector<RoomSide> sides;
  for (const RoomBound* b : bounds) {
    std::vector<int> numbers(std::max<std::size_t>(b->outline.size(), kFirstOfProfile), -1);  // of its faces
    const std::size_t count = b->ring.size() - (b->isLine ? 1 : 0);
    for (std::size_t i = 0; i < count; ++i) {
      int& number = numbers[std::size_t(b->ring[i].label)];
      if (number < 0) number = int(sides.size()), sides.push_back(b->side(b->ring[i].label));
      plan.add(b->ring[i].at, b->ring[(i + 1) % b->ring.size()].at, number,
               b->isLine ? Arrangement::divider : Arrangement::first);
    }
  }
  // The frame closes the plan at its edge. Its four sides share the label of the one blank side
  // that is added after them.
  if (frame) {
    const Vec2 corners[]{frame->min, {frame->max.u, frame->min.v}, frame->max, {frame->min.u, frame->max.v}};
    for (const auto& [from, to] : sidesOf(corners)) plan.add(from, to, int(sides.size()), Arrangement::divider);
    sides.emplace_back();
  }
  std::vector<Circuit> found;
  BorderFinder finder(sides);
  for (const Region& region : plan.regions([](int covered, int) { return covered == 0; })) {
    Circuit& c = found.emplace_back();
    c.add(finder.along(region.outer));
    for (const Ring& hole : region.holes) c.add(finder.along(hole));
  }
  return found;
}

// A sum does not depend on where the ring starts. Corners do not enter either, so the key stays
// while the same faces bound a border that has changed its shape.
std::uint64_t keyOf(const Border& border) {
  std::uint64_t sum = 0;
  for (const RoomSide& s : border.sides) {
    std::uint64_t key = std::uint64_t(std::uint32_t(s.element.get_IntegerValue())) << 32 | std::uint32_t(s.face);
    for (int i = 0; i < 2; ++i) key = (key ^ key >> 29 ^ 0xcbf29ce484222325) * 0x9e3779b97f4a7c15;
    sum += key ^ key >> 32;
  }
  return sum;
}

// --- boundaries

namespace {

struct Piece {  // of a boundary
  const RoomSide* side;
  Vec2 from, to;
  double turn = 0;  // above zero: it is an arc that turns left; below: right
  Vec2 center{};
  bool isClosed = false;  // a whole circle

  bool isDrawn() const { return bool(side->drawn); }
  Vec2 middle() const {
    if (turn == 0) return (from + to) * 0.5;
    const Vec2 a = from - center, b = to - center;
    // The angle is brought into the sense of the turn and above zero before it is halved. From (1,
    // 0) to (0, 1) about the origin, a left turn has its middle at 45 degrees; a right turn goes
    // the long way, 270 degrees, and has its middle opposite.
    double angle = std::atan2(cross(a, b), dot(a, b)) * (turn > 0 ? 1 : -1);
    if (angle <= 0) angle += 2 * kPi;
    angle *= turn > 0 ? 0.5 : -0.5;
    return center + a * std::cos(angle) + aside(a) * std::sin(angle);
  }
  Vec2 way(bool atEnd) const {
    const Vec2 spoke = (atEnd ? to : from) - center;
    return turn == 0 ? to - from : aside(spoke) * (turn > 0 ? 1 : -1);
  }
};

// The corners of a ring that lie on one side, in a row.
struct SideRun {
  const RoomSide* side;
  std::vector<Vec2> corners;
};

std::vector<SideRun> runsOf(const Ring& ring, const std::vector<RoomSide>& sides) {
  std::vector<SideRun> runs;
  const std::size_t n = ring.size();
  const auto way = [&](std::size_t i) { return ring[(i + 1) % n].at - ring[i % n].at; };
  const auto goesOn = [&](std::size_t i) {  // from the side before; it may also come back along a loose end
    return ring[i % n].label == ring[(i + n - 1) % n].label && dot(way(i), way(i + n - 1)) > 0;
  };
  // Starts where a run does, or a run that crosses the start of the ring would be cut in two. If
  // there is no such corner, as with one round side alone, first is n and the whole ring becomes
  // one run.
  std::size_t first = 0;
  while (first < n && goesOn(first)) ++first;
  for (std::size_t i = 0; i < n; ++i) {
    const std::size_t at = (first + i) % n;
    if (i == 0 || !goesOn(at)) runs.push_back({&sides[std::size_t(ring[at].label)], {ring[at].at}});
    runs.back().corners.push_back(ring[(at + 1) % n].at);
  }
  return runs;
}

Vec2 footOn(const Track& t, Vec2 p) {
  if (!t.radius) return t.at + t.way * dot(p - t.at, t.way);
  const Vec2 spoke = p - t.at;
  return geo::length(spoke) > 0 ? t.at + spoke * (t.radius / geo::length(spoke)) : p;
}

// Where the boundary leaves one side and goes on along the next. Two points: they run beside each other, and a short
// step leads across.
std::pair<Vec2, Vec2> cornerBetween(const SideRun& a, const SideRun& b, std::size_t at) {
  const Vec2 end = a.corners.back(), start = b.corners.front();
  const auto isRound = [](const SideRun& r) { return r.side->line.bend.radius && !r.side->isEnd; };
  const bool isExact = a.side->isEnd || b.side->isEnd ||
                       (!isRound(a) && !isRound(b));  // round ones are found as chords
  // The corners of the arrangement already lie at offset 0, so there they are kept; but round
  // sides went in as chords and have to be crossed anew.
  if ((at == 0 && isExact) || a.side->drawn || b.side->drawn) return {end, start};
  const Track one = a.side->line.beside(a.side->offsets[at]), other = b.side->line.beside(b.side->offsets[at]);
  const double shift = std::abs(a.side->offsets[at] - a.side->offsets[0]) +
                       std::abs(b.side->offsets[at] - b.side->offsets[0]);
  const Vec2 near = (end + start) * 0.5;
  const std::optional<Vec2> corner = crossing(one, other, near);
  // Nearly parallel tracks cross far away. A crossing counts up to 12 times the shift, plus the
  // gap between the ends: offsets that move by 0.25 each allow 6. Beyond that both ends are put
  // onto their own tracks, and a step joins them.
  if (corner && geo::length(*corner - near) <= 12 * shift + geo::length(end - start) + kShortCurve)
    return {*corner, *corner};
  return {footOn(one, end), footOn(other, start)};
}

// Whether the second leads back over the first, as around a wall that ends in the room when only its middle counts.
bool leadsBack(const Piece& a, const Piece& b) {
  return geo::length(a.from - b.to) <= kShortCurve && geo::length(a.middle() - b.middle()) <= kShortCurve;
}
bool goesOn(const Piece& a, const Piece& b) {
  if (!(a.side->element == b.side->element) || a.side->face != b.side->face || a.side->model != b.side->model ||
      a.isDrawn())
    return false;
  const Vec2 out = a.way(true), in = b.way(false);
  return (a.turn > 0) == (b.turn > 0) && (a.turn < 0) == (b.turn < 0) && dot(out, in) > 0 &&
         std::abs(cross(out, in)) <= kNear * geo::length(out) * geo::length(in);
}

void tidy(std::vector<Piece>& pieces) {
  // Goes round until a whole lap changes nothing. After two pieces cancel it steps back by one, as
  // their neighbours now meet and may cancel too.
  for (std::size_t i = 0, quiet = 0; pieces.size() > 1 && quiet <= pieces.size();) {
    i %= pieces.size();
    const std::size_t next = (i + 1) % pieces.size();
    if (leadsBack(pieces[i], pieces[next])) {
      // The higher index goes first, or erasing the lower one would shift it.
      pieces.erase(pieces.begin() + std::ptrdiff_t(std::max(i, next)));
      pieces.erase(pieces.begin() + std::ptrdiff_t(std::min(i, next)));
      i = i > 0 ? i - 1 : 0, quiet = 0;
    } else if (pieces.size() > 2 && goesOn(pieces[i], pieces[next])) {
      pieces[i].to = pieces[next].to;
      pieces.erase(pieces.begin() + std::ptrdiff_t(next));
      quiet = 0;
    } else ++i, ++quiet;
  }
  if (pieces.size() == 1 && !pieces[0].isClosed && !pieces[0].isDrawn()) pieces.clear();
}

std::vector<Piece> piecesOf(std::vector<SideRun> runs, std::size_t at, bool withColumns) {
  if (!withColumns) std::erase_if(runs, [](const SideRun& r) { return r.side->isOfColumn; });
  // Ends count at location 0 alone. Elsewhere the sides next to them are joined directly, so that
  // both faces of a wall that ends in the room can meet on its middle and cancel in tidy(). Where
  // there is nothing but ends, they stay.
  if (at != 0 && std::any_of(runs.begin(), runs.end(), [](const SideRun& r) { return !r.side->isEnd; }))
    std::erase_if(runs, [](const SideRun& r) { return r.side->isEnd; });
  std::vector<std::pair<Vec2, Vec2>> corners;  // before each run
  for (std::size_t i = 0; i < runs.size(); ++i)
    corners.push_back(cornerBetween(runs[(i + runs.size() - 1) % runs.size()], runs[i], at));
  std::vector<Piece> pieces;
  for (std::size_t i = 0; i < runs.size(); ++i) {
    const SideRun& r = runs[i];
    const auto& [before, start] = corners[i];
    if (geo::length(start - before) > kNear) pieces.push_back({r.side, before, start});
    Piece p{r.side, start, corners[(i + 1) % runs.size()].first};
    if (const Bend& bend = r.side->line.bend; bend.radius && !r.side->isEnd && !r.side->drawn) {
      p.center = bend.center;
      p.turn = cross(r.corners[0] - bend.center, r.corners[1] - bend.center);
      p.isClosed = runs.size() == 1;
    }
    // Pieces that shrank to nothing are dropped, but a circle or a closed drawn curve also ends
    // where it starts and must stay.
    if (p.isClosed || r.side->drawn || geo::length(p.to - p.from) > kNear) pieces.push_back(p);
  }
  tidy(pieces);
  return pieces;
}

Curve curveOf(const Piece& p, double height) {
  const auto there = [&](Vec2 at) { return Vec{at.u, at.v, height}; };
  if (p.side->drawn) {  // the part of it between two points
    const Curve whole = p.side->drawn->transformed(Trf::move({0, 0, height - p.side->drawn->from().z}));
    double start = whole.closest(there(p.from)).parameter, end = whole.closest(there(p.to)).parameter;
    if (std::abs(end - start) <= kNear) return whole;  // all of a closed one
    const bool back = end < start;
    if (back) std::swap(start, end);
    return back ? whole.bound(start, end).reversed() : whole.bound(start, end);
  }
  if (p.turn != 0) {
    const double side = p.turn > 0 ? 1 : -1;
    const Vec2 spoke = p.from - p.center;
    const double radius = geo::length(spoke);
    // For a right turn y is turned over, so that the angle grows from 0 along the way in both
    // cases: right from (1, 0) to (0, -1) gives 90 degrees, not -90.
    const Vec2 x = spoke * (1 / radius), y = aside(x) * side;
    const Frame frame{there(p.center), {x.u, x.v, 0}, {y.u, y.v, 0}};
    const Vec2 end = p.to - p.center;
    double angle = std::atan2(dot(end, y), dot(end, x));
    if (angle <= kNear || p.isClosed) angle += 2 * kPi;
    return Curve::arc(frame, radius, 0, std::min(angle, 2 * kPi));
  }
  const Vec a = there(p.from), b = there(p.to);
  return Curve::unboundLine(a, b - a).bound(0, distance(a, b));  // it may be shorter than a drawn line
}

}  // namespace

std::vector<CurveLoop> Circuit::getBoundary(BoundaryLocationType at, double height, bool withColumns) const {
  std::vector<CurveLoop> loops;
  const auto add = [&](const Ring& ring) {
    CurveLoop loop;
    for (const Piece& p : piecesOf(runsOf(ring, sides), std::size_t(at), withColumns)) {
      loop.curves.push_back(curveOf(p, height));
      loop.origins.push_back({p.side->element, p.side->face, 0, geo::Role::side, p.side->model});
    }
    if (!loop.curves.empty()) loops.push_back(std::move(loop));
  };
  eachRing(region, add);
  return loops;
}

// Areas are signed by the sense in which a loop turns: a 10 by 10 outline and a 2 by 2 hole walked
// the other way come to 96.
double areaOf(const std::vector<CurveLoop>& loops) {
  double sum = 0;
  for (const CurveLoop& loop : loops) sum += areaVector(loop).z;
  return sum;
}

}  // namespace Vantrel::Engine
