/*
 * Finds the free stretches of parallel lines across an area with holes. The constructor turns the
 * rings into sides in the bars' own coordinates, u along the bars and v to their left, and both
 * getReach and lay work from these. For each line, lay gathers the intervals that the sides block
 * with their covers, and the points where the line crosses the outline; then it walks along the
 * line and keeps the gaps that lie inside.
 */
#include "engine/reinforcement/BarField.h"
#include "engine/geometry/Interval.h"

namespace Vantrel::Engine {

using geo::Vec2;

// Lines touch the covers of the first and the last bar; so bars count as thinner by this much.
constexpr double kThinner = 1e-6;

BarField::BarField(std::span<const geo::Region> area, Vec2 along, const std::function<double(int)>& cover)
    : along_(along * (1 / length(along))) {
  const auto place = [&](Vec2 p) { return Vec2{dot(p, along_), cross(along_, p)}; };
  const auto slope = [](const Side& s) { return std::abs(s.b.v - s.a.v) / std::max(length(s.b - s.a), geo::kNear); };
  geo::eachRing(area, [&](const geo::Ring& ring) {
    const std::size_t first = sides_.size();
    for (const auto& [from, to, label] : labelledSidesOf(ring))
      sides_.push_back({place(from), place(to), cover(label)});
    for (std::size_t i = first; i < sides_.size(); ++i) {
      Side& own = sides_[i];
      const Side& before = i > first ? sides_[i - 1] : sides_.back();
      // slope is 0 for a side along the bars and 1 for one across them. At a rectangle's corner
      // the side along the bars gives its cover, since a bar passing there lies beside it; between
      // equal slopes the smaller cover counts.
      const double steeper = slope(own) - slope(before);
      own.beside = std::abs(steeper) < geo::kNear ? std::min(own.cover, before.cover)
                   : steeper > 0                  ? before.cover
                                                  : own.cover;
    }
  });
}

std::array<double, 2> BarField::getReach(double diameter) const {
  // Without sides these stay the wrong way round, which tells that no bar fits.
  double low = 1e300, high = -1e300;
  for (const Side& s : sides_) {
    low = std::min(low, s.a.v + s.beside + diameter / 2);
    high = std::max(high, s.a.v - s.beside - diameter / 2);
  }
  return {low, high};
}

// What a side, grown by a circle, takes of a level line. It is convex: so the outermost points tell all.
static void block(Vec2 a, Vec2 b, double around, double line, geo::Interval& taken) {
  for (const Vec2 end : {a, b})
    if (const double off = line - end.v; std::abs(off) < around) {
      // Half the chord that the line cuts from the circle around this end: with around 5 and off 3
      // it is 4.
      const double half = std::sqrt(around * around - off * off);
      taken.add(end.u - half);
      taken.add(end.u + half);
    }
  const Vec2 way = b - a;
  const double l = length(way);
  if (l < 1e-12 || std::abs(way.v) < 1e-12) return;  // a level side: its ends tell it
  for (const double side : {-around, around}) {
    const Vec2 out = Vec2{-way.v, way.u} * (side / l);
    const double share = (line - a.v - out.v) / way.v;
    if (share >= 0 && share <= 1) taken.add(a.u + out.u + way.u * share);
  }
}

std::vector<BarField::Bar> BarField::lay(const Lines& lines, double diameter) const {
  const double half = std::max(0.0, diameter / 2 - kThinner);
  struct Line {
    std::vector<geo::Interval> taken;
    std::vector<double> crossings;
  };
  std::vector<Line> all(std::size_t(std::max(0, lines.count)));
  for (const Side& s : sides_) {
    const double low = std::min(s.a.v, s.b.v) - s.cover - half, high = std::max(s.a.v, s.b.v) + s.cover + half;
    const double step = lines.step > 0 ? lines.step : 1;
    const double first = std::ceil((low - lines.first) / step), last = std::floor((high - lines.first) / step);
    for (double k = std::max(0.0, first); k <= std::min(last, lines.count - 1.0); ++k) {
      Line& line = all[std::size_t(k)];
      const double at = lines.first + k * lines.step;
      // Half open, so a corner exactly on the line counts for one of two sides that pass through
      // it, and the parity below holds.
      if ((s.a.v <= at) != (s.b.v <= at))
        line.crossings.push_back(s.a.u + (s.b.u - s.a.u) * (at - s.a.v) / (s.b.v - s.a.v));
      // The bar's end is a stroke: moved along that, the side becomes a parallelogram.
      const Vec2 up{0, half}, corners[]{s.a - up, s.b - up, s.b + up, s.a + up};
      geo::Interval taken;
      for (const auto& [from, to] : sidesOf(corners)) block(from, to, s.cover, at, taken);
      if (taken.from <= taken.to) line.taken.push_back(taken);  // without a cover, it takes no more than a point
    }
  }
  std::vector<Bar> bars;
  for (std::size_t k = 0; k < all.size(); ++k) {
    auto& [taken, crossings] = all[k];
    std::ranges::sort(taken, {}, &geo::Interval::from);
    std::sort(crossings.begin(), crossings.end());
    double free = -1e300;  // from here on
    std::size_t passed = 0;
    for (const geo::Interval& t : taken) {
      if (t.from > free) {
        // With crossings at 0 and 10 and covers of 0.25, the gap from 0.25 to 9.75 has its middle
        // at 5, behind one crossing. An odd number means inside, so it becomes a bar.
        const double middle = free < -1e299 ? free : (free + t.from) / 2;
        while (passed < crossings.size() && crossings[passed] < middle) ++passed;
        if (passed % 2 == 1 && t.from - free >= geo::kShortCurve) bars.push_back({int(k), free, t.from});
      }
      // Intervals may lie within earlier ones, so the end must not go back.
      free = std::max(free, t.to);
    }
  }
  return bars;
}

}  // namespace Vantrel::Engine
