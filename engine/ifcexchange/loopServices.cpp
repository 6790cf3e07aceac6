/*
 * Sorts closed loops of one plane into outlines and holes, and measures and turns them by that
 * grouping. Curves become rings of points in the plane's coordinates, and the nesting is judged on
 * these rings. In a group from sortLoops the first number is the outline and the rest are its
 * holes; areaOfLoops and orientLoops rely on that order. The other functions take one loop or a
 * set of points: they join straight runs, find a convex hull, or tell whether a loop is convex.
 */
#include "engine/ifcexchange/loopServices.h"
#include <algorithm>

namespace Vantrel::Engine {

using geo::CurveLoop, geo::Frame, geo::Vec, geo::Vec2;

// The last point of a curve is left out, because the next curve begins there. In a closed loop no
// corner is lost or doubled that way.
geo::Ring ringOf(const CurveLoop& loop, const Frame& plane) {
  geo::Ring ring;
  for (const geo::Curve& c : loop.curves) {
    const std::vector<Vec> points = c.tessellate();
    for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane.in(points[i])});
  }
  return ring;
}
static geo::Ring outerRing(geo::Ring ring) {
  if (geo::area(ring) < 0) std::ranges::reverse(ring);
  return ring;
}

// A loop's depth is the number of larger loops around it; even depths are outlines, odd ones
// holes. Squares of side 10, 6 and 2 inside one another have depths 0, 1 and 2, which gives the
// groups {0, 1} and {2}.
std::vector<std::vector<int>> sortLoops(std::span<const CurveLoop> loops) {
  if (loops.empty()) return {};
  const auto plane = loops[0].plane();
  if (!plane) throw geo::GeometryError("The loops lie in no plane.");
  std::vector<geo::Region> areas;
  for (const CurveLoop& loop : loops) {
    if (loop.isOpen()) throw geo::GeometryError("A loop is not closed.");
    areas.push_back({outerRing(ringOf(loop, *plane)), {}});
  }
  // The smallest that holds it is the one that it lies in.
  const auto size = [&](int loop) { return geo::area(areas[std::size_t(loop)].outer); };
  std::vector<int> within(loops.size(), -1), depth(loops.size());
  for (int i = 0; i < int(loops.size()); ++i)
    for (int other = 0; other < int(loops.size()); ++other) {
      // One point of the inner loop stands for the whole of it, so loops must not cross. Loops of
      // equal size do not hold each other.
      if (other == i || size(other) <= size(i) ||
          !contains(areas[std::size_t(other)], areas[std::size_t(i)].outer[0].at))
        continue;
      ++depth[std::size_t(i)];
      if (within[std::size_t(i)] < 0 || size(other) < size(within[std::size_t(i)])) within[std::size_t(i)] = other;
    }
  std::vector<std::vector<int>> groups;
  std::vector<int> groupOf(loops.size(), -1);
  // Outlines get their groups first, since a hole may come before its outline in the input.
  for (int i = 0; i < int(loops.size()); ++i)
    if (depth[std::size_t(i)] % 2 == 0) groupOf[std::size_t(i)] = int(groups.size()), groups.push_back({i});
  for (int i = 0; i < int(loops.size()); ++i)
    if (depth[std::size_t(i)] % 2 != 0) groups[std::size_t(groupOf[std::size_t(within[std::size_t(i)])])].push_back(i);
  return groups;
}

// A 10 by 10 outline with a 2 by 2 hole gives 100 - 4 = 96; a 1 by 1 island in that hole is an
// outline again and makes it 97.
double areaOfLoops(std::span<const CurveLoop> loops) {
  double area = 0;
  for (const std::vector<int>& group : sortLoops(loops))
    for (const int loop : group) area += (loop == group[0] ? 1 : -1) * length(areaVector(loops[std::size_t(loop)]));
  return area;
}

bool orientLoops(std::vector<CurveLoop>& loops, Vec direction) {
  for (const std::vector<int>& group : sortLoops(loops))
    for (const int number : group) {
      CurveLoop& loop = loops[std::size_t(number)];
      const double side = dot(areaVector(loop), direction);
      // Loops that were turned before this one stay turned when the result is false.
      if (std::abs(side) < geo::kParallel) return false;
      // An outline needs a positive side and a hole a negative one. An outline with -4 is
      // reversed, a hole with -4 stays.
      if ((side > 0) != (number == group[0])) loop = loop.reversed();
    }
  return true;
}

CurveLoop withoutBreaks(const CurveLoop& loop) {
  CurveLoop clean;
  const auto goesOn = [](const geo::Curve& a, const geo::Curve& b) {
    const auto *one = std::get_if<geo::Line>(&a.shape()), *next = std::get_if<geo::Line>(&b.shape());
    return one && next && geo::near(one->direction, next->direction);
  };
  for (std::size_t i = 0; i < loop.curves.size(); ++i) {
    const geo::Curve& c = loop.curves[i];
    if (!clean.curves.empty() && goesOn(clean.curves.back(), c))
      clean.curves.back() = geo::Curve::line(clean.curves.back().from(), c.to());
    else {
      clean.curves.push_back(c);
      if (i < loop.origins.size()) clean.origins.push_back(loop.origins[i]);
    }
  }
  // The loop may begin in the middle of a straight run, so its last line is compared with its
  // first as well. The joined line takes the first place, and the last origin goes with the last
  // curve.
  if (clean.curves.size() > 2 && !clean.isOpen() && goesOn(clean.curves.back(), clean.curves.front())) {
    clean.curves.front() = geo::Curve::line(clean.curves.back().from(), clean.curves.front().to());
    clean.curves.pop_back();
    if (clean.origins.size() > clean.curves.size()) clean.origins.pop_back();
  }
  return clean;
}

// Two walks over the sorted points build the lower side and then, backwards, the upper one, so the
// corners run counterclockwise.
std::vector<Vec2> hullOf(std::vector<Vec2> points) {
  std::ranges::sort(points, [](Vec2 a, Vec2 b) { return std::pair(a.u, a.v) < std::pair(b.u, b.v); });
  std::vector<Vec2> hull;
  for (const bool isLower : {true, false}) {
    const std::size_t start = hull.size();
    for (const Vec2 p : points) {
      // Popping at 0 also drops points on a straight side. The bound at start keeps the second
      // walk from removing corners of the first.
      while (hull.size() >= start + 2 && cross(hull.back() - hull[hull.size() - 2], p - hull.back()) <= 0)
        hull.pop_back();
      hull.push_back(p);
    }
    hull.pop_back();  // the other half begins there
    if (isLower) std::ranges::reverse(points);
  }
  return hull;
}

LoopForm formOf(const CurveLoop& loop) {
  const auto plane = loop.isOpen() ? std::nullopt : loop.plane();
  if (!plane) return {.isDegenerate = true};
  // Once the ring runs counterclockwise, a convex corner turns left and has a positive cross
  // product. The small tolerance below lets straight runs and chords of arcs pass.
  const geo::Ring ring = outerRing(ringOf(loop, *plane));
  LoopForm form{.isConvex = true, .isDegenerate = geo::area(ring) < geo::kNear};
  for (std::size_t i = 0; i < ring.size(); ++i) {
    const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at, c = ring[(i + 2) % ring.size()].at;
    form.isConvex = form.isConvex && cross(b - a, c - b) > -geo::kNear;
  }
  return form;
}

}  // namespace Vantrel::Engine
