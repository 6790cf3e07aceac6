// How far something reaches along a line. Heights of a building are `Heights`.
#pragma once
#include <algorithm>

namespace Vantrel::Engine::geo {

struct Interval {
  double from = 1e300, to = -1e300;  // nothing yet. Finite: its middle is a number
  void add(double x) { from = std::min(from, x), to = std::max(to, x); }
  double size() const { return to - from; }
  double middle() const { return (from + to) / 2; }
  bool meets(const Interval& o) const { return from < o.to && to > o.from; }
  Interval common(const Interval& o) const { return {std::max(from, o.from), std::min(to, o.to)}; }
};

}  // namespace Vantrel::Engine::geo
