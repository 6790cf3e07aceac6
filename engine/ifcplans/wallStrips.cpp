/*
 * Takes the plan of a wall apart into arcs or straight strips, each with a middle line and a
 * width. roundStrips comes first and wants all corners on two circles about one point. Otherwise
 * straightStrips pairs sides that face each other, joins pairs in one line, and lets the strips
 * end where their middle lines cross. Its result counts only if the strips cover about the area of
 * the plan; if not, the list is empty, which tells the caller that the shape is another one.
 */
#include "engine/ifcplans/wallStrips.h"
#include <algorithm>
#include <optional>
#include "engine/ifcfile/regions.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Region, geo::Vec, geo::Vec2;

static Vec onGround(Vec2 p) { return {p.u, p.v, 0}; }

// --- round walls

static std::optional<Vec2> middleAround(Vec2 a, Vec2 b, Vec2 c) {
  // The centre of the circle through three points, reckoned from a. For (0, 0), (2, 0) and (0, 2),
  // turn is 8 and both squares are 4, which gives (1, 1). Points nearly in one line have no usable
  // centre.
  const Vec2 first = b - a, second = c - a;
  const double turn = 2 * cross(first, second);
  if (std::abs(turn) < geo::kNear * length(first) * length(second)) return {};
  const double one = dot(first, first), other = dot(second, second);
  return a + Vec2{second.v * one - first.v * other, first.u * other - second.u * one} * (1 / turn);
}

// All of its corners lie on two circles about one point. A ring comes in halves.
static std::vector<WallStrip> roundStrips(const Region& plan) {
  constexpr std::size_t kFewest = 8;  // corners of an arc that is drawn with chords
  const geo::Ring& outer = plan.outer;
  if (outer.size() < kFewest || plan.holes.size() > 1) return {};
  constexpr double kSlip = 0.003;
  for (std::size_t i = 0; i < 4; ++i) {  // an end may lie between the first three
    const auto middle = middleAround(outer[i].at, outer[i + 1].at, outer[i + 2].at);
    if (!middle) continue;
    // The nearest and the farthest corner, those of a hole included, give the two circles to test.
    // If a corner lies on neither, the centre was wrong, and the next three corners are tried.
    Interval radius;
    geo::eachRing(plan, [&](const geo::Ring& ring) {
      for (const geo::Side& s : ring) radius.add(length(s.at - *middle));
    });
    const auto isOn = [&](double r) {
      return [&, r](const geo::Side& s) { return std::abs(length(s.at - *middle) - r) < kSlip; };
    };
    const auto isOutside = isOn(radius.to), isInside = isOn(radius.from);
    const auto isOnEither = [&](const geo::Side& s) { return isOutside(s) || isInside(s); };
    if (radius.size() < 10 * kSlip || !std::ranges::all_of(outer, isOnEither)) continue;
    const double way = radius.middle();
    // Moves a corner towards or away from the centre, onto the circle midway between the two
    // faces.
    const auto at = [&](Vec2 corner) {
      return onGround(*middle + (corner - *middle) * (way / length(corner - *middle)));
    };
    if (plan.holes.size() == 1) {
      if (!std::ranges::all_of(outer, isOutside) || !std::ranges::all_of(plan.holes[0], isInside)) return {};
      const geo::Frame circle{onGround(*middle), {1, 0, 0}, {0, 1, 0}};
      return {{Curve::arc(circle, way, 0, geo::kPi), radius.size()},
              {Curve::arc(circle, way, geo::kPi, 2 * geo::kPi), radius.size()}};
    }
    std::vector<Vec2> along;  // of its outer side
    std::size_t first = 0;
    // Looks for the corner where the outer side begins, just after one of the inner side, since
    // the ring may start anywhere. If there is none, the run below takes in all corners and the
    // next check refuses it.
    while (first < outer.size() &&
           !(isOutside(outer[first]) && isInside(outer[(first + outer.size() - 1) % outer.size()])))
      ++first;
    for (std::size_t k = 0; k < outer.size() && isOutside(outer[(first + k) % outer.size()]); ++k)
      along.push_back(outer[(first + k) % outer.size()].at);
    if (along.size() < 3 || along.size() + 2 > outer.size()) return {};
    // The corner halfway along tells which way round the arc goes; its ends alone would fit two
    // arcs.
    return {{Curve::arc(at(along.front()), at(along.back()), at(along[along.size() / 2])), radius.size()}};
  }
  return {};
}

// --- straight ones

namespace {

struct WallEdge {
  Vec2 from, to;
  // Needs a length above zero: straightStrips leaves out shorter edges than kNear.
  Vec2 way() const { return (to - from) * (1 / length(to - from)); }
};

// Between two sides that face each other.
struct StraightStrip {
  // at lies on the middle line, and all positions count from there along way.
  Vec2 at, way;
  Interval along, outside;  // where both sides are, and where any of them is
  double width;
  double positionOf(Vec2 p) const { return dot(p - at, way); }
};

}  // namespace

static bool isFree(const std::vector<WallEdge>& edges, std::size_t one, std::size_t other, Vec2 from, Vec2 to) {
  // Whether the straight way between two sides meets no third one. If it does, something lies
  // between them, and they do not bound the same wall.
  const Vec2 way = to - from;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    if (i == one || i == other) continue;
    const Vec2 side = edges[i].to - edges[i].from;
    const double turn = cross(way, side);
    if (std::abs(turn) < geo::kNear) continue;
    const double here = cross(edges[i].from - from, side) / turn, there = cross(edges[i].from - from, way) / turn;
    if (here > 0 && here < 1 && there >= 0 && there <= 1) return false;
  }
  return true;
}

static std::vector<StraightStrip> facingSides(const std::vector<WallEdge>& edges) {
  constexpr double kTurned = 0.05;  // old walls are not as straight as new ones
  std::vector<StraightStrip> strips;
  for (std::size_t i = 0; i < edges.size(); ++i)
    for (std::size_t j = i + 1; j < edges.size(); ++j) {
      // Facing sides run in opposite directions, so their difference is the mean direction: (1, 0)
      // and (-1, 0) give (2, 0), which is then brought to length 1.
      const Vec2 own = edges[i].way(), its = edges[j].way(), way = own - its;
      if (dot(own, its) > 0 || std::abs(cross(own, its)) > kTurned) continue;
      StraightStrip s{edges[i].from, way * (1 / length(way)), {}, {}, 0};
      // The second side runs backwards, so its ends change places to keep the interval in order.
      const Interval first{s.positionOf(edges[i].from), s.positionOf(edges[i].to)},
          second{s.positionOf(edges[j].to), s.positionOf(edges[j].from)};
      s.along = first.common(second);
      s.outside = {std::min(first.from, second.from), std::max(first.to, second.to)};
      if (s.along.size() <= geo::kShortCurve) continue;
      const auto pointOn = [&](const WallEdge& e) {
        return e.from + (e.to - e.from) *
                            ((s.along.middle() - s.positionOf(e.from)) / (s.positionOf(e.to) - s.positionOf(e.from)));
      };
      // Measured halfway along the common stretch, so sides that spread from 1 to 1.2 give 1.1.
      const Vec2 here = pointOn(edges[i]), there = pointOn(edges[j]);
      s.width = cross(s.way, there - here);  // the wall lies on the left
      // Sides with the open court between them give a negative width, as the wall lies on their
      // other side. The short ends of a plan of 12 by 1 are dropped because they would make a
      // strip 1 long and 12 wide.
      if (s.width <= geo::kShortCurve || s.along.size() < s.width * (1 - geo::kNear)) continue;
      if (!isFree(edges, i, j, here, there)) continue;
      const Vec2 middle = (here + there) * 0.5;
      // Moves at across onto the middle line but not along it, so the positions in along and
      // outside stay valid.
      const double moved = s.positionOf(middle);
      s.at = middle - s.way * moved;
      strips.push_back(s);
    }
  return strips;
}

// Those in one line are one, where others meet them in between.
static void joinInLine(std::vector<StraightStrip>& strips, const Region& plan) {
  for (std::size_t i = 0; i < strips.size(); ++i)
    for (std::size_t j = i + 1; j < strips.size(); ++j) {
      StraightStrip& s = strips[i];
      StraightStrip other = strips[j];
      // The other strip may run the opposite way. If it starts 5 further on and runs backwards,
      // its positions 2 to 4 become 3 to 1 here.
      const double side = dot(s.way, other.way) < 0 ? -1 : 1;
      const Vec2 away = other.at - s.at;
      const bool isInLine = std::abs(cross(s.way, other.way)) < geo::kNear && std::abs(cross(s.way, away)) < 0.003 &&
                            std::abs(s.width - other.width) < 0.003;
      if (!isInLine) continue;
      const auto own = [&](const Interval& r) {
        Interval seen;
        for (const double u : {r.from, r.to}) seen.add(dot(away, s.way) + side * u);
        return seen;
      };
      const Interval its = own(other.along), beyond = own(other.outside);
      // The middle of the gap: 0 to 5 and 7 to 12 give 6. If that point lies outside the plan,
      // there is open ground between, and they stay two walls.
      const Vec2 between = s.at + s.way * ((std::max(s.along.from, its.from) + std::min(s.along.to, its.to)) / 2);
      if (!contains(plan, between)) continue;
      s.along = {std::min(s.along.from, its.from), std::max(s.along.to, its.to)};
      s.outside = {std::min(s.outside.from, beyond.from), std::max(s.outside.to, beyond.to)};
      strips.erase(strips.begin() + std::ptrdiff_t(j));
      j = i;  // it is longer now, and may reach others
    }
}

// The walls end where their lines meet: there they make the corner together, and cover what the file shows.
static std::vector<WallStrip> straightStrips(const Region& plan) {
  // Each pair of sides may be checked against all the others, so the work grows with the cube of
  // their number.
  constexpr std::size_t kMostEdges = 200;
  std::vector<WallEdge> edges;
  geo::eachRing(plan, [&](const geo::Ring& ring) {
    for (const auto& [a, b] : sidesOf(ring))
      if (const WallEdge e{a, b}; length(e.to - e.from) > geo::kNear) edges.push_back(e);
  });
  if (edges.size() > kMostEdges) return {};
  std::vector<StraightStrip> strips = facingSides(edges);
  joinInLine(strips, plan);
  std::ranges::stable_sort(strips, std::greater(), [](const StraightStrip& s) { return s.along.size(); });
  // Both pairs of sides of a square pass as strips and would cover it twice.
  if (strips.size() > 1 && edges.size() == 4) strips.resize(1);  // a square
  std::vector<WallStrip> walls;
  double covered = 0, slack = 0.01 * area(plan);
  for (const StraightStrip& s : strips) {
    Interval whole;
    for (const int end : {0, 1}) {
      const double here = end ? s.along.to : s.along.from;
      double nearest = INFINITY, stop = 0, hidden = 0;
      for (const StraightStrip& other : strips) {
        const double turn = std::abs(cross(s.way, other.way));
        if (turn < 0.05) continue;
        const double crossing = cross(other.at - s.at, other.way) / cross(s.way, other.way);
        // Half of both widths, stretched by the angle, is how far a crossing may lie from the end
        // and still be the corner of both walls.
        const double there = other.positionOf(s.at + s.way * crossing),
                     reach = (s.width + other.width) / 2 / turn + 0.003;
        const double away = std::abs(crossing - here);
        if (away > reach || there < other.along.from - reach || there > other.along.to + reach || away >= nearest)
          continue;
        nearest = away, stop = crossing;
        // Where this strip ends inside the run of another, half of that one's width would count
        // twice. In a T with a bar of 12 by 1 and a stem 2 wide, 12 + 17 - 1 is the area, 28.
        hidden = there > other.along.from && there < other.along.to ? other.width / 2 / turn : 0;
      }
      if (std::isfinite(nearest)) covered -= hidden * s.width;
      else {  // it may be cut off aslant, or a joint has taken a part of it
        // A mitred end that is common from 1 and begins at 0 is put at 0.5, which keeps the area.
        // If the sides differ by three widths or more, only the common stretch counts.
        const double beyond = end ? s.outside.to : s.outside.from;
        stop = std::abs(beyond - here) < 3 * s.width ? (beyond + here) / 2 : here;
        slack += s.width * s.width / 2;
      }
      whole.add(stop);
    }
    if (whole.size() <= geo::kShortCurve) continue;
    covered += whole.size() * s.width;
    walls.push_back({Curve::line(onGround(s.at + s.way * whole.from), onGround(s.at + s.way * whole.to)), s.width});
  }
  // Strips that leave out a part of the plan, or cover one twice, miss its area, and none of them
  // is kept.
  return std::abs(covered - area(plan)) < slack ? walls : std::vector<WallStrip>();
}

std::vector<WallStrip> stripsOf(const Region& plan) {
  std::vector<WallStrip> strips = roundStrips(plan);
  return strips.empty() ? straightStrips(plan) : strips;
}

}  // namespace Vantrel::Engine
