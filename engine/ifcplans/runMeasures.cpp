/*
 * Measures a straight run in two independent ways: by its ports, or by the one profile that its
 * body is drawn out of. Both give its two ends, a direction across it and a profile with width and
 * height. From a body, the outer loop is tried as a circle, then as an oval, then as a box, and a
 * second loop gives the inner width. Ports matter to a body just for a box, where the sweep need
 * not follow the run. An empty result means that no shape fitted.
 */
#include "engine/ifcplans/runMeasures.h"
#include <algorithm>
#include <array>

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// Its ends are the two ports that look away from each other along the line between them.
std::optional<RunMeasures> measuresByPorts(std::span<const IFCPort> ports) {
  std::optional<RunMeasures> found;
  for (const IFCPort& one : ports)
    for (const IFCPort& other : ports) {
      const Vec way = other.place.origin - one.place.origin;
      // Comparing the addresses takes each pair once and leaves out a port with itself. The
      // earlier port in the list therefore becomes the start, and its profile is the one used.
      if (&other <= &one || !one.profile || !other.profile || length(way) < geo::kShortCurve) continue;
      const bool isAlong = dot(unit(way), one.place.z) < 1e-6 - 1 && dot(unit(way), other.place.z) > 1 - 1e-6;
      // Of several such pairs, the one farthest apart wins.
      if (isAlong && (!found || length(way) > distance(found->from, found->to)))
        found = {one.place.origin, other.place.origin, one.place.y, *one.profile};
    }
  return found;
}

namespace {

// Of a round outline, as an arc or by many chords. None: it is another one.
std::optional<std::pair<Vec, double>> circleAround(const std::vector<Curve>& loop) {
  // The middles of the curves, weighted by length, average to the centre: those of two equal half
  // circles lie opposite each other.
  Vec middle;
  double around = 0;
  for (const Curve& c : loop) middle += c.at((c.start() + c.end()) / 2).point * c.length(), around += c.length();
  middle = middle / around;
  const double radius = distance(loop[0].from(), middle);
  const auto isOnIt = [&](Vec p) { return std::abs(distance(p, middle) - radius) < 0.01 * radius; };
  // Chords must also be shorter than the radius. The corners of a square lie on a circle, but its
  // sides are 1.41 times the radius, so it is refused.
  const bool isRound = std::ranges::all_of(loop, [&](const Curve& c) {  // the corners of an oval are so, too
    const bool isArc = c.kind() == Curve::Kind::arc;
    return isOnIt(c.from()) && (isArc ? isOnIt(c.at((c.start() + c.end()) / 2).point) : c.length() < radius);
  });
  return isRound ? std::optional(std::pair(middle, radius)) : std::nullopt;
}
// As wide as it is, and round at both ends.
std::optional<RunMeasures> ovalOf(const std::vector<Curve>& loop, Vec by) {
  const auto isArc = [](const Curve& c) { return c.kind() == Curve::Kind::arc; };
  const auto side = std::ranges::find_if(loop, [&](const Curve& c) { return !isArc(c); });
  // One straight side and two arcs are the least, and more than six curves are refused.
  if (side == loop.end() || std::ranges::count_if(loop, isArc) < 2 || loop.size() > 6) return {};
  const Vec along = unit(side->to() - side->from()), across = unit(cross(by, along));
  // Arcs bulge out beyond their end points, so they are sampled to get the full size.
  geo::Outline box;
  for (const Curve& c : loop)
    for (const Vec p : c.tessellate(1e-4)) box.add({dot(p, along), dot(p, across), dot(p, unit(by))});
  const Vec size = box.max - box.min, middle = (box.min + box.max) / 2;
  const Vec from = along * middle.x + across * middle.y + unit(by) * box.min.z;
  // The more level of the two directions gives the width. With 3 along a level side and 1 across,
  // the profile is 3 wide and 1 high, and across is returned as the direction of its height.
  const bool isWide = std::abs(along.z) <= std::abs(across.z);
  return RunMeasures{from,
                     from + by,
                     isWide ? across : along,
                     {ConnectorProfileType::OvalProfile, isWide ? size.x : size.y, isWide ? size.y : size.x}};
}
// A box leads along the way on which its ports lie, or the longest one.
std::optional<RunMeasures> boxOf(const std::vector<Curve>& loop, Vec by, std::span<const IFCPort> ports) {
  if (loop.size() != 4 || std::ranges::any_of(loop, [](const Curve& c) { return c.kind() != Curve::Kind::line; }))
    return {};
  std::array<Vec, 3> sides{loop[0].to() - loop[0].from(), loop[1].to() - loop[1].from(), by};
  if (std::abs(dot(unit(sides[0]), unit(sides[1]))) > 1e-6) return {};
  const Vec middle = loop[0].from() + (sides[0] + sides[1] + by) / 2;
  // Counts the ports that lie on the line through the middle of the box in this direction.
  const auto liesAlong = [&](Vec side) {
    return std::ranges::count_if(ports, [&](const IFCPort& p) {
      const Vec off = p.place.origin - middle;
      return length(off - side * (dot(off, side) / dot(side, side))) < 0.01;
    });
  };
  // Ports count before length: in a box of 2 by 1 by 0.5 with both ports on the axis of the side
  // that is 1 long, the run follows that side.
  std::ranges::sort(
      sides, [&](Vec a, Vec b) { return std::pair(liesAlong(a), length(a)) > std::pair(liesAlong(b), length(b)); });
  if (std::abs(sides[1].z) > std::abs(sides[2].z)) std::swap(sides[1], sides[2]);  // its height is the steeper one
  return RunMeasures{middle - sides[0] / 2,
                     middle + sides[0] / 2,
                     unit(sides[2]),
                     {ConnectorProfileType::RectProfile, length(sides[1]), length(sides[2])}};
}

}  // namespace

std::optional<RunMeasures> measuresByBody(const IFCBody& body, std::span<const IFCPort> ports) {
  if (!body.isSwept() || body.sweeps.size() != 1) return {};
  const IFCSweep& sweep = body.sweeps[0];
  // Directions are taken from the sweep further on, so it must have a length.
  if (length(sweep.by) < geo::kShortCurve) return {};
  if (const auto circle = circleAround(sweep.loops[0])) {
    // A second loop that is not round leaves the inner width at zero, and the run still counts as
    // round.
    const auto hollow = sweep.loops.size() == 2 ? circleAround(sweep.loops[1]) : std::nullopt;
    return RunMeasures{circle->first,
                       circle->first + sweep.by,
                       {0, 0, 1},
                       {ConnectorProfileType::RoundProfile, 2 * circle->second, 2 * circle->second},
                       hollow ? 2 * hollow->second : 0};
  }
  const auto measuresOf = [&](const std::vector<Curve>& loop) {
    const auto oval = ovalOf(loop, sweep.by);
    return oval ? oval : boxOf(loop, sweep.by, ports);
  };
  auto made = measuresOf(sweep.loops[0]);
  // The hollow is measured by the same rules as the outline, and only its width is kept. If it
  // fits neither shape, the outer measures stand without it.
  if (made && sweep.loops.size() == 2)
    if (const auto hollow = measuresOf(sweep.loops[1])) made->inner = hollow->profile.width;
  return made;
}

}  // namespace Vantrel::Engine
