/*
 * Gives the colour that belongs to a value on a scale of ascending stops.
 */
#include "engine/drawing/ColoredMesh.h"
#include <algorithm>

namespace Vantrel::Engine {

std::uint32_t ColorScale::at(double value) const {
  const auto next = std::ranges::upper_bound(stops, value, {}, &Stop::value);
  if (next == stops.begin()) return next->color;
  const Stop& stop = next[-1];
  if (inRanges || next == stops.end()) return stop.color;
  // The next stop lies strictly above the value, so the divisor is positive. Halfway between parts
  // of 0 and 200, the result is 100.
  const double share = (value - stop.value) / (next->value - stop.value);
  std::uint32_t color = 0;
  for (int shift = 0; shift < 24; shift += 8) {
    const auto part = [&](const Stop& s) { return double(s.color >> shift & 255); };
    color |= std::uint32_t(std::lround(part(stop) + (part(*next) - part(stop)) * share)) << shift;
  }
  return color;
}

}  // namespace Vantrel::Engine
