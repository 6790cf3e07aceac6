/*
 * Checks the loops of a profile and puts them into the order and direction that solids are built
 * from. The constructor closes gaps in the naming, finds the outer loop by its area, sets the
 * plane by it and turns the loops to suit. It then compares the sums over the loops with what an
 * arrangement of them really encloses, and throws if they differ. region() relies on that order
 * and gives the straight outline.
 */
#include "engine/solids/profile.h"

#include <numeric>

namespace Vantrel::Engine::geo {
namespace {

// A single closed curve becomes two halves, so that no face and no edge of a solid ever closes on itself.
CurveLoop halved(CurveLoop loop) {
  if (loop.curves.size() != 1) return loop;
  const Curve& c = loop.curves[0];
  // A circle from 0 to 2π becomes 0 to π and π to 2π. Both keep the name of the curve and differ
  // only in the part.
  const double mid = (c.start() + c.end()) / 2;
  Origin second = loop.origins[0];
  second.part += 1;
  return {{c.bound(c.start(), mid), c.bound(mid, c.end())}, {loop.origins[0], second}};
}

}  // namespace

Profile::Profile(std::span<const CurveLoop> input, Vec up) {
  if (input.empty()) throw GeometryError("A profile without loops.");
  std::int32_t number = 0;
  std::size_t outer = 0;
  double largest = 0;
  for (CurveLoop loop : input) {
    if (loop.isOpen()) throw GeometryError("A profile loop is open.");
    for (std::size_t i = 0; i + 1 < loop.curves.size(); ++i)
      if (!near(loop.curves[i].to(), loop.curves[i + 1].from())) throw GeometryError("A profile loop has a gap.");
    // Runs before halved(), so the two halves of a closed curve share a number. The count goes on
    // across loops: two unnamed loops of four curves get 0 to 3 and 4 to 7.
    for (std::size_t i = loop.origins.size(); i < loop.curves.size(); ++i) loop.origins.push_back({{}, number++});
    const double size = length(areaVector(loop));
    if (size > largest) largest = size, outer = loops.size();
    loops.push_back(halved(std::move(loop)));
  }
  if (!(largest > kNear * kNear)) throw GeometryError("A profile encloses nothing.");
  std::swap(loops[0], loops[outer]);
  const Vec normal = areaVector(loops[0]);
  plane = Frame::onNormal(loops[0].curves[0].from(), dot(normal, up) < 0 ? -normal : normal);
  Arrangement plan;
  double enclosed = 0, border = 0;
  for (CurveLoop& loop : loops) {
    // Turns the outer loop if it runs clockwise about z, and a hole if it runs counterclockwise.
    if ((dot(areaVector(loop), plane.z()) > 0) != (&loop == &loops[0])) loop = loop.reversed();
    Ring ring;
    for (const Curve& c : loop.curves) {
      const std::vector<Vec> points = c.tessellate();
      // The last point is left out because the next curve starts with it.
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane.in(points[i])});
      for (const Vec p : points)
        if (std::abs(plane.height(p)) > 10 * kNear) throw GeometryError("A profile does not lie in a plane.");
    }
    plan.add(ring, Arrangement::first);
    enclosed += area(ring);
    border += lengthAround(ring);
  }
  // Loops that cross themselves or each other, or lie side by side, enclose other areas than their sum says. Where they
  // run along each other or back on themselves, the border is shorter.
  for (const Region& r : plan.regions([](int n, int) { return n == 1; })) {
    enclosed -= area(r);
    border -= std::accumulate(r.holes.begin(), r.holes.end(), lengthAround(r.outer),
                              [](double sum, const Ring& hole) { return sum + lengthAround(hole); });
  }
  if (std::abs(enclosed) > 1e-6 * largest || std::abs(border) > kShortCurve ||
      !plan.regions([](int n, int) { return n != 0 && n != 1; }).empty())
    throw GeometryError("The loops of a profile cross, overlap, or lie side by side.");
}
bool Profile::isStraight() const {
  return std::all_of(loops.begin(), loops.end(), [](const CurveLoop& l) { return l.isStraight(); });
}
Region Profile::region() const {
  Region r;
  int label = 0;
  for (const CurveLoop& loop : loops) {
    Ring ring;
    // Only the start of each curve goes in, as the next one supplies its end. With four outer
    // curves, the first hole starts at label 4.
    for (const Curve& c : loop.curves) ring.push_back({plane.in(c.from()), label++});
    if (&loop == &loops[0]) r.outer = std::move(ring);
    else r.holes.push_back(std::move(ring));
  }
  return r;
}

}  // namespace Vantrel::Engine::geo
