/*
 * Holds the geometry of a grid's face: it turns places (u, v) into points and back, finds where
 * lines run over the glass, and cuts out the cells between lines. Everything is computed in the
 * flat (u, v) plane, and a bend matters only when places are turned into points, normals or back.
 * Outlines run counterclockwise, and the tests for convexity and for the inward direction rely on
 * it. settle() has to follow a change of the area, since stretches() and within() choose their
 * short way for convex faces by the flag it sets.
 */
#include "engine/curtains/GridFace.h"

namespace Vantrel::Engine {

using geo::Vec, geo::Vec2;

GridFace GridFace::rectangle(const geo::Frame& plane, double length, double height) {
  return {plane, {{{{0, 0}, 0}, {{length, 0}, 1}, {{length, height}, 2}, {{0, height}, 3}}, {}}};
}

GridFace GridFace::mirrored() const {
  GridFace made = *this;
  const geo::Interval u = across({1, 0});
  // Each u becomes both - u, and the origin moves by both along x, so that points stay where they
  // are. With u from 2 to 10, both is 12: a corner at 3 gets 9, and 12 - 9 along the old x is 3
  // again.
  const double both = u.from + u.to;
  made.plane.origin = plane.origin + plane.x * both, made.plane.x = -plane.x;
  if (bend)
    made.bend = bend->reversed(), made.plane = {made.bend->from(), unit(made.bend->at(made.bend->start()).d1), plane.y};
  // Turning u around also turns the cross product in getNormal(), so this flag has to change for
  // the outer side to stay the same.
  made.looksBack = !looksBack;
  eachRing(made.area, [&](geo::Ring& ring) {
    for (geo::Side& s : ring) s.at.u = both - s.at.u;
    // Mirrored corners run clockwise; the reversed order makes them counterclockwise again.
    std::reverse(ring.begin(), ring.end());
  });
  return made;
}

GridFace GridFace::fromItsCorner() const {
  GridFace made = *this;
  const Vec2 corner{across({1, 0}).from, across({0, 1}).from};
  // The origin moves to the lower left of the outline's box while the corners move back by as
  // much, so no point moves in space. That corner need not lie on the outline itself.
  made.plane.origin = plane.at(corner);
  eachRing(made.area, [&](geo::Ring& ring) {
    for (geo::Side& s : ring) s.at = s.at - corner;
  });
  return made;
}

void GridFace::settle() {
  geo::Ring& outer = area.outer;
  const std::size_t n = outer.size();
  isConvex = area.holes.empty();
  isRectangle = n == 4 && isConvex;
  for (std::size_t i = 0; i < n; ++i) {
    const Vec2 side = outer[(i + 1) % n].at - outer[i].at, next = outer[(i + 2) % n].at - outer[(i + 1) % n].at;
    // Each corner must turn left or go straight on, within the tolerance. Any hole rules out a
    // convex face from the start.
    isConvex = isConvex && cross(side, next) > -geo::kNear;
    isRectangle = isRectangle && std::min(std::abs(side.u), std::abs(side.v)) < geo::kNear;
  }
  if (!isRectangle) return;  // its sides have the numbers of all rectangles
  const auto isLower = [](const geo::Side& a, const geo::Side& b) { return a.at.u + a.at.v < b.at.u + b.at.v; };
  // The corner with the smallest u + v is the lower left one, and it comes first so that label 0
  // falls on the side below. Corners (4, 0), (4, 3), (0, 3), (0, 0) have the sums 4, 7, 3, 0, so
  // the last one leads.
  std::rotate(outer.begin(), std::min_element(outer.begin(), outer.end(), isLower), outer.end());
  for (int i = 0; i < 4; ++i) outer[std::size_t(i)].label = i;
}

// Corners are compared in space and in order, so the same outline begun at another corner is not
// alike. Openings are not compared.
bool GridFace::isLike(const GridFace& other) const {
  const auto isSame = [&](const geo::Ring& a, const geo::Ring& b) {
    return std::ranges::equal(
        a, b, [&](const geo::Side& x, const geo::Side& y) { return near(at(x.at), other.at(y.at), geo::kNear); });
  };
  return isSame(area.outer, other.area.outer) && std::ranges::equal(area.holes, other.area.holes, isSame);
}

Vec GridFace::at(Vec2 place) const {
  if (!bend) return plane.at(place);
  return bend->at(bend->parameterAt(place.u)).point + plane.y * place.v;
}

Vec2 GridFace::placeOf(Vec point) const {
  if (!bend) return plane.in(point);
  // The height is taken off first, so that the nearest point is sought at the level of the bend; u
  // is then the length of curve up to it.
  const double rise = dot(point - plane.origin, plane.y);
  return {bend->length(bend->start(), bend->closest(point - plane.y * rise).parameter), rise};
}

Vec GridFace::getNormal(Vec2 place) const {
  const Vec along = bend ? unit(bend->at(bend->parameterAt(place.u)).d1) : plane.x;
  const Vec normal = cross(along, plane.y);
  return looksBack ? -normal : normal;
}

std::optional<Vec> GridFace::wayInto(Vec from, Vec to) const {
  if (bend || std::max(std::abs(plane.height(from)), std::abs(plane.height(to))) > geo::kShortCurve) return {};
  for (const auto& [a, b] : sidesOf(area.outer)) {
    const Vec2 side = b - a;
    const double length = geo::length(side);
    // So short a side has no reliable direction, and the division below needs a length.
    if (length < geo::kShortCurve) continue;
    // The inward direction is the side's own, turned left: a side running along (1, 0) has (0, 1).
    // Both points must lie on the same side to get it.
    const Vec2 along = side * (1 / length), inward{-along.v, along.u};
    const auto liesThere = [&](Vec p) {
      const Vec2 own = plane.in(p)-a;
      const double t = dot(own, along);
      return std::abs(dot(own, inward)) < geo::kShortCurve && t > -geo::kShortCurve && t < length + geo::kShortCurve;
    };
    if (liesThere(from) && liesThere(to)) return plane.x * inward.u + plane.y * inward.v;
  }
  return {};
}

std::array<Vec2, 2> cornersAround(const std::vector<geo::Region>& area) {
  // Without any corners these values remain, and low lies above high.
  Vec2 low{1e300, 1e300}, high{-1e300, -1e300};
  for (const geo::Region& r : area)
    for (const geo::Side& s : r.outer) {
      low = {std::min(low.u, s.at.u), std::min(low.v, s.at.v)};
      high = {std::max(high.u, s.at.u), std::max(high.v, s.at.v)};
    }
  return {low, high};
}

bool isUprightRectangle(const std::vector<geo::Region>& area) {
  if (area.size() != 1) return false;
  const auto [low, high] = cornersAround(area);
  // Only an upright rectangle fills its box: an L in a box of 4 by 3 that lacks a square of 1 has
  // 11 of 12, and fails.
  return (high.u - low.u) * (high.v - low.v) - geo::area(area[0]) <= geo::kShortCurve * geo::kShortCurve;
}

geo::Interval GridFace::across(Vec2 normal) const {
  geo::Interval span;
  for (const geo::Side& s : area.outer) span.add(dot(s.at, normal));
  return span;
}

// Where a line crosses the sides of a ring; and the ends of those along which it runs, if these are wanted.
static void addTurns(std::vector<double>& turns, const geo::Ring& ring, const GridDirection& way, double position,
                     bool withSidesAlong) {
  for (const auto& [a, b] : sidesOf(ring)) {
    const double x = way.positionOf(a) - position, y = way.positionOf(b) - position;
    // A corner right on the line counts as above it, so a line through a corner meets one of its
    // two sides, not both. The signs differ, so x - y is never 0: with x = -1 and y = 3 the
    // crossing lies a quarter of the way from a to b.
    if ((x < 0) != (y < 0)) turns.push_back(dot(a + (b - a) * (x / (x - y)), way.along));
    else if (withSidesAlong && std::max(std::abs(x), std::abs(y)) < geo::kShortCurve)
      turns.insert(turns.end(), {dot(a, way.along), dot(b, way.along)});
  }
}

// Where a line runs through an area, in ascending order.
static std::vector<geo::Interval> stretchesIn(const geo::Region& area, const GridDirection& way, double position) {
  std::vector<double> ends;
  eachRing(area, [&](const geo::Ring& ring) { addTurns(ends, ring, way, position, false); });
  std::sort(ends.begin(), ends.end());
  std::vector<geo::Interval> spans;
  // A closed ring is crossed an even number of times, so the sorted ends pair up as way in and way
  // out.
  for (std::size_t i = 0; i + 1 < ends.size(); i += 2) spans.push_back({ends[i], ends[i + 1]});
  return spans;
}

// Where it crosses sides, or runs along them, in ascending order.
static std::vector<double> turnsAlong(const GridFace& face, const GridDirection& way, double position) {
  std::vector<double> turns;
  const auto look = [&](const geo::Ring& ring) { addTurns(turns, ring, way, position, true); };
  eachRing(face.area, look);
  eachRing(face.openings, look);
  std::sort(turns.begin(), turns.end());
  return turns;
}

// On the edge of a hole there is glass beside the line, wherever rounding puts it.
std::vector<geo::Interval> GridFace::stretches(const GridDirection& way, double position) const {
  std::vector<geo::Interval> spans;
  if (isConvex && openings.empty()) spans = stretchesIn(area, way, position);
  else {
    const auto isGlass = [&](Vec2 p) {
      return contains(area, p) && std::ranges::none_of(openings, [p](const geo::Region& o) { return contains(o, p); });
    };
    const std::vector<double> turns = turnsAlong(*this, way, position);
    // Between two neighbouring turns nothing changes, so the middle speaks for the whole piece.
    // With turns at 0, 2, 3 and 5 and a hole from 2 to 3, this gives 0 to 2 and 3 to 5; a line
    // along the hole's edge has glass on one side and gets 0 to 5 in one piece.
    for (std::size_t i = 1; i < turns.size(); ++i) {
      const double from = turns[i - 1], to = turns[i], middle = (from + to) / 2;
      if (to - from <= geo::kNear || !(isGlass(way.at(position - geo::kShortCurve, middle)) ||
                                       isGlass(way.at(position + geo::kShortCurve, middle))))
        continue;
      if (!spans.empty() && from - spans.back().to <= geo::kNear) spans.back().to = to;
      else spans.push_back({from, to});
    }
  }
  std::erase_if(spans, [](const geo::Interval& s) { return s.size() <= geo::kNear; });
  return spans;
}

// Of a convex ring.
static geo::Ring cutOff(const geo::Ring& ring, const HalfPlane& limit) {
  // A convex ring stays in one piece when cut, which is why a single ring can hold the rest.
  geo::Ring rest;
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const geo::Side& a = ring[i];
    const Vec2 b = ring[(i + 1) % ring.size()].at;
    const double x = limit.depthOf(a.at), y = limit.depthOf(b);
    if (x >= -geo::kNear) rest.push_back(a);
    // A crossing is added only between a corner clearly inside and one clearly outside; a corner
    // on the limit is already kept, and would otherwise appear twice. Cutting at u = 1 a side from
    // (0, 0) to (4, 0) has depths -1 and 3, and gives (1, 0).
    if ((x < -geo::kNear && y > geo::kNear) || (x > geo::kNear && y < -geo::kNear))
      rest.push_back({a.at + (b - a.at) * (x / (x - y)), a.label});
  }
  return rest;
}

static constexpr double kLeast = geo::kShortCurve * geo::kShortCurve;  // smaller areas are nothing but rounding

std::vector<geo::Region> GridFace::within(std::span<const HalfPlane> limits) const {
  std::vector<geo::Region> pieces = piecesWithin(limits);
  if (openings.empty()) return pieces;
  std::vector<geo::Region> rest;
  for (const geo::Region& whole : pieces)
    for (geo::Region& left : subtract(whole, openings))
      if (geo::area(left) >= kLeast) rest.push_back(std::move(left));
  return rest;
}

std::vector<geo::Region> GridFace::piecesWithin(std::span<const HalfPlane> limits) const {
  const auto cutAll = [&](geo::Ring ring) {
    for (const HalfPlane& limit : limits) ring = cutOff(ring, limit);
    return geo::area(ring) < kLeast ? geo::Ring() : ring;
  };
  if (isConvex) {
    geo::Ring rest = cutAll(area.outer);
    return rest.empty() ? std::vector<geo::Region>() : std::vector<geo::Region>{{std::move(rest), {}}};
  }
  const geo::Interval u = across({1, 0}), v = across({0, 1});
  // cutOff() cannot take a concave outline or holes, so the limits cut a rectangle around the face
  // instead, and the face is then intersected with it. The margin of 1 keeps the rectangle's own
  // edges off the outline.
  const geo::Ring window = cutAll(
      {{{u.from - 1, v.from - 1}}, {{u.to + 1, v.from - 1}}, {{u.to + 1, v.to + 1}}, {{u.from - 1, v.to + 1}}});
  if (window.empty()) return {};
  geo::Arrangement cut;
  cut.add(area, geo::Arrangement::first);
  cut.add(window, geo::Arrangement::second);
  std::vector<geo::Region> pieces = cut.regions([](int own, int other) { return own > 0 && other > 0; });
  std::erase_if(pieces, [](const geo::Region& r) { return geo::area(r) < kLeast; });
  return pieces;
}

}  // namespace Vantrel::Engine
