/*
 * Finds the values that give a bent bar a wanted width and height, and reads further dimensions
 * off a finished bar. The search goes in rounds: bend the bar, compare its outer size with the
 * wanted one, scale the line or the arc, and measure that for new values. Bends and constraints
 * need not scale along, so one round may not be enough.
 */
#include "engine/reinforcement/ShapeDefinition.h"

namespace Vantrel::Engine {

using geo::Vec2;

// Reaches to both sides of the origin are added, so it does not matter where the bar lies.
Vec2 sizeOf(const BentBar& bar, double diameter) {
  const auto across = [&](geo::Vec axis) {
    return reachOf(bar.pieces, diameter, axis) + reachOf(bar.pieces, diameter, -axis);
  };
  return {across({1, 0, 0}), across({0, 1, 0})};
}

// Draws the line wider or higher. Bends stay as they are, but a half turn is as wide as it becomes.
static std::optional<BarLine> drawn(const SegmentShape& shape, const BarLine& line, Vec2 more) {
  BarLine bare = line.withoutHooks();
  Vec2 low{1e300, 1e300}, high{-1e300, -1e300};
  for (const BarLine::Corner& c : bare.corners) {
    low = {std::min(low.u, c.at.u), std::min(low.v, c.at.v)};
    high = {std::max(high.u, c.at.u), std::max(high.v, c.at.v)};
  }
  const auto factor = [](double size, double grows) {
    // Without growth the factor is 1 even for a flat line, which can so be stretched along its
    // length. A flat line that should grow in height gives 0, and is refused.
    if (std::abs(grows) < 1e-9) return 1.0;
    return size > geo::kShortCurve ? (size + grows) / size : 0.0;
  };
  const double wider = factor(high.u - low.u, more.u), higher = factor(high.v - low.v, more.v);
  if (wider <= 0 || higher <= 0) return {};
  for (BarLine::Corner& c : bare.corners) c.at = {c.at.u * wider, c.at.v * higher};
  for (int i = 1; i + 1 < shape.segments.size(); ++i)
    if (shape.isHalfTurn(i)) {
      // Both corners of a half turn follow the scaled distance of the legs: 0.4 apart gives a
      // radius of 0.2.
      BarLine::Corner &a = bare.corners[std::size_t(i)], &b = bare.corners[std::size_t(i) + 1];
      a.radius = b.radius = length(b.at - a.at) / 2;
    }
  return bare;
}

std::optional<ShapeValues> ShapeDefinition::stretch(const ShapeValues& values, const BarSize& size, Vec2 wanted) const {
  ShapeValues now = values;
  std::optional<BentBar> bar = bend(now, size, {});
  for (int round = 0; bar && round < 30; ++round) {
    const Vec2 has = sizeOf(*bar, size.diameter), more = wanted - has;
    if (std::abs(more.u) < 1e-8 && std::abs(more.v) < 1e-8) return now;
    ShapeValues measured;
    if (isArc) {
      ArcLine arc = *bar->arc;
      // The side that is further off decides. The thickness does not grow: from 1.04 to 2.04 with
      // a diameter of 0.04 the radius doubles.
      const double factor = std::abs(more.u) > std::abs(more.v) ? (wanted.u - size.diameter) / (has.u - size.diameter)
                                                                : (wanted.v - size.diameter) / (has.v - size.diameter);
      // Written as a negation so that NaN is refused, too.
      if (!(factor > 0 && factor < 1e6)) return {};
      arc.radius *= factor;
      measured = measureAll(byArc, arc, size);
    } else {
      const std::optional<BarLine> line = drawn(bySegments, *bar->line, more);
      if (!line) return {};
      measured = measureAll(bySegments, line->withHooks(size), size);
    }
    // Measured parameters are overwritten, others keep their values until complete.
    for (const ShapeValue& v : measured) set(now, v.parameter, v.value);
    complete(now);
    bar = bend(now, size, {});
  }
  return {};
}

void ShapeDefinition::listen(ShapeValues& values, const BentBar& bar, const BarSize& size) const {
  if (!bar.line) return;
  for (const ListeningDimension& d : bySegments.listening) set(values, d.parameter, measure(d, *bar.line, size));
}

}  // namespace Vantrel::Engine
