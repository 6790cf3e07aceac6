/*
 * Cuts hatch lines to their area, then into dashes. eachHatchLine collects where the lines cross
 * the area's sides, sorts these crossings and hands out the piece between each pair with its
 * phase. eachDash takes one such piece and phase and draws its dashes.
 */
#include "engine/paper/hatch.h"

namespace Vantrel::Engine {

using geo::Vec2;

void eachHatchLine(const Drawing& drawing, const Drawing::Item& area, const FillGrid& grid, double size,
                   DrawHatchLine draw) {
  const Vec2 along = grid.getSegmentDirection(), across = grid.getHatchingDirection(), origin = grid.origin * size;
  const double step = std::abs(grid.offset * size);
  struct Crossing {  // of a line with a side of the area
    std::int64_t line;
    double at;
    bool operator<(const Crossing& o) const { return line != o.line ? line < o.line : at < o.at; }
  };
  std::vector<Crossing> crossings;
  for (int i = area.first; i < area.last; ++i) {
    const std::span<const Vec2> path = drawing.path(i);
    for (const auto& [start, end] : sidesOf(path)) {
      const Vec2 a = start - origin, b = end - origin;
      const double from = dot(a, across) / step, to = dot(b, across) / step;
      const double low = std::min(from, to), high = std::max(from, to);
      constexpr double kCountable = 1e15;  // beyond, one line more is the same number
      // Written so that NaN returns too, as does the infinity from a step of zero, before anything
      // is drawn.
      if (!(low > -kCountable && high < kCountable)) return;
      for (double line = std::ceil(low); line < high; ++line)  // a corner on a line belongs to one of its two sides
        crossings.push_back(
            {std::int64_t(line), dot(a, along) + (line - from) / (to - from) * (dot(b, along) - dot(a, along))});
    }
  }
  std::sort(crossings.begin(), crossings.end());
  // Across a hole, crossings at 0, 2, 4 and 6 give 0 to 2 and 4 to 6.
  for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {  // in and out again
    const Crossing &in = crossings[i], &out = crossings[i + 1];
    const Vec2 start = origin + across * (double(in.line) * step);
    draw(start + along * in.at, start + along * out.at, in.at - double(in.line) * grid.shift * size);
  }
}

void eachDash(const Arr<double>& dashes, double size, Vec2 from, Vec2 to, double phase,
              FunctionRef<void(Vec2, Vec2)> draw) {
  double cycle = 0;
  for (const double d : dashes) cycle += d * size;
  const double end = length(to - from);
  if (end == 0 || !(cycle > 1e-5 * end)) return draw(from, to);  // there are none, or nobody could tell them apart
  const Vec2 way = (to - from) * (1 / end);
  // Starts at or before zero: dashes 3 and 1 with phase 5 begin at -1, so the first is drawn from
  // 0 to 2.
  for (double at = -(phase - std::floor(phase / cycle) * cycle); at < end;)
    for (int i = 0; i < dashes.size(); ++i) {
      const double next = at + dashes[i] * size, a = std::max(at, 0.0), b = std::min(next, end);
      if (i % 2 == 0 && a <= b) draw(from + way * a, from + way * b);
      at = next;
    }
}

}  // namespace Vantrel::Engine
