/*
 * Gives the straight sides of a sketch new lines and finds the corners again where neighbours
 * meet. Each closed row is worked out and tested first, and its new curves are gathered. They are
 * written only after all rows have passed, so returning false leaves the sketch as it was.
 */
#include "engine/sketches/moveSides.h"
#include "engine/geometry/loop.h"

namespace Vantrel::Engine {

using geo::Curve, geo::Vec;

// None: one of them is round, and stays for that.
static std::optional<Vec> cornerOf(const Curve& before, const Curve& after, Vec old) {
  if (before.kind() != Curve::Kind::line || after.kind() != Curve::Kind::line) return {};
  const geo::Crossings met = intersect(before.unbound(), after.unbound());
  // Parallel lines do not meet, so the old corner is dropped onto the second one.
  return met.points.empty() ? after.unbound().closest(old).point : met.points[0].point;
}

bool moveSides(const Sketch& sketch, const std::map<int, Curve>& lines) {
  struct Moved {
    const CurveElem* side;
    Curve to;
  };
  std::vector<Moved> all;
  for (const geo::CurveLoop& loop : sketch.getRows()) {
    if (loop.isOpen()) return false;
    const std::size_t n = loop.curves.size();
    const auto lineOf = [&](std::size_t i) {
      const auto moved = lines.find(loop.origins[i % n].curve);
      return moved == lines.end() ? loop.curves[i % n] : moved->second;
    };
    std::vector<Vec> before, now;
    for (std::size_t i = 0; i < n; ++i) {
      before.push_back(loop.curves[i].from());
      const bool stays = !lines.contains(loop.origins[i].curve) && !lines.contains(loop.origins[(i + n - 1) % n].curve);
      const std::optional<Vec> corner = stays ? before[i] : cornerOf(lineOf(i + n - 1), lineOf(i), before[i]);
      if (!corner) return false;
      now.push_back(*corner);
    }
    // Zero or less means that the outline has collapsed or runs the other way round. If the left
    // side of a row 4 wide moves 5 to the right, the width becomes -1 and the sign flips.
    if (dot(geo::areaVector(before), geo::areaVector(now)) <= 0) return false;
    for (std::size_t i = 0; i < n; ++i) {
      const Vec from = now[i], to = now[(i + 1) % n];
      // A round side without a new line always ends here, as both its corners stay.
      if (near(from, before[i], geo::kEqual) && near(to, before[(i + 1) % n], geo::kEqual)) continue;
      if (distance(from, to) < geo::kShortCurve) return false;
      const CurveElem* side = sketch.findCurve(loop.origins[i].curve);
      // A side may be drawn against the row, and keeps its own direction.
      const bool isBack = dot(side->curve->to() - side->curve->from(), before[(i + 1) % n] - before[i]) < 0;
      all.push_back({side, isBack ? Curve::line(to, from) : Curve::line(from, to)});
    }
  }
  for (const Moved& m : all) sketch.document().edit(*m.side)->curve = m.to;
  return true;
}

}  // namespace Vantrel::Engine
