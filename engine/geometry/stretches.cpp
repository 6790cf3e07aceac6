/*
 * Splits stretches where they touch or cross, so that those which meet share a numbered point.
 * MergedPoints gives places close together one number through a hash grid, and the Cutter names
 * places by these numbers alone. It copies the stretches into spans sorted from west to east,
 * compares neighbours band by band and only notes the cuts; the caller's list is rebuilt from them
 * at the end. Too many cuts throw before that list is touched, though points may have been added
 * by then.
 */
#include "engine/geometry/stretches.h"
#include <algorithm>
#include <cmath>
#include <utility>
#include "engine/geometry/effort.h"
#include "foundation/hash.h"

namespace Vantrel::Engine::geo {

// --- points

MergedPoints::MergedPoints(double tolerance, std::size_t expected) : tolerance_(tolerance) {
  // A power of two, since bucket() masks with the size less one: 100 expected points get 128
  // heads.
  std::size_t n = 16;
  while (n < expected) n *= 2;
  heads_.assign(n, -1);
  at.reserve(expected);
}

// Returns the first point within the tolerance, not the nearest, so what merges with what depends
// on the order of calls. The stored point keeps its coordinates.
int MergedPoints::find(Vec2 p) {
  constexpr double kFarthest = 1e18;  // a forged file may lead anywhere
  const auto cell = [&](double x) {
    // Clamped before the cast, which is undefined beyond the integer's range. NaN becomes
    // kFarthest, but only with the arguments in this order.
    return std::int64_t(std::max(-kFarthest, std::min(kFarthest, std::floor(x / (4 * tolerance_)))));
  };
  // Cells are four tolerances wide, the search two, so it may reach into a neighbour: with a
  // tolerance of 1, p.u = 3.5 asks cells 0 and 1.
  const std::int64_t u0 = cell(p.u - tolerance_), u1 = cell(p.u + tolerance_);
  const std::int64_t v0 = cell(p.v - tolerance_), v1 = cell(p.v + tolerance_);
  for (std::int64_t u = u0; u <= u1; ++u)
    for (std::int64_t v = v0; v <= v1; ++v)
      for (int i = heads_[bucket(u, v)]; i >= 0; i = next_[i])
        if (length(at[i] - p) <= tolerance_) return i;
  at.push_back(p);
  // Puts point i at the head of its bucket and returns the former head, to be stored as next_[i].
  // It reads at[i], so the point must be there already.
  const auto list = [&](int i) {
    const Vec2 point = at[std::size_t(i)];
    return std::exchange(heads_[bucket(cell(point.u), cell(point.v))], i);
  };
  const int number = int(next_.size());
  next_.push_back(list(number));
  if (at.size() > 2 * heads_.size()) {  // far more crossings than anybody expected
    // The mask changes with the size, so all points are chained anew: the 33rd turns 16 heads into
    // 64.
    heads_.assign(4 * heads_.size(), -1);
    for (int i = 0; i <= number; ++i) next_[std::size_t(i)] = list(i);
  }
  return number;
}

std::size_t MergedPoints::bucket(std::int64_t u, std::int64_t v) const {
  return std::size_t(mixed(mixed(0, std::uint64_t(u)), std::uint64_t(v)) & (heads_.size() - 1));
}

// --- cuts

namespace {

class Cutter {
  struct Cut {
    int stretch;
    double t;  // how far along it, from 0 to 1
    int point;
  };
  struct Span {  // a stretch, as those see it who look for its neighbours
    double west, east, low, high;
    Vec2 a, d;
    double l;
    int stretch;
    double height(Vec2 p) const { return cross(d, p - a) / l; }  // to its left
  };
  std::vector<Stretch>& stretches_;
  MergedPoints& points_;
  const double tolerance_ = points_.tolerance();
  std::vector<Span> spans_;
  std::vector<Cut> cuts_;
  bool hasMoved_ = false;

  // Only west and low get the tolerance as a margin: each test sets one span's lower bound against
  // the other's upper one, so one margin suffices. Stretches that begin and end in one point are
  // left out, as heights divide by the length.
  void listSpans() {
    spans_.reserve(stretches_.size());
    for (std::size_t i = 0; i < stretches_.size(); ++i) {
      const Vec2 a = points_.at[stretches_[i].a], b = points_.at[stretches_[i].b];
      if (stretches_[i].a != stretches_[i].b)
        spans_.push_back({std::min(a.u, b.u) - tolerance_, std::max(a.u, b.u), std::min(a.v, b.v) - tolerance_,
                          std::max(a.v, b.v), a, b - a, length(b - a), int(i)});
    }
    std::sort(spans_.begin(), spans_.end(),
              [](const Span& a, const Span& b) { return a.west != b.west ? a.west < b.west : a.stretch < b.stretch; });
  }

  void add(const Span& s, double t, int point) {
    cuts_.push_back({s.stretch, t, point});
    // A distance from the line, with both sides multiplied by s.l instead of divided. Up to a
    // thousandth of the tolerance does not count as moved.
    hasMoved_ |= std::abs(cross(s.d, points_.at[point] - s.a)) > 1e-3 * tolerance_ * s.l;
  }
  // Whether an end of another one lies on it, as far beside its line as the height says. Ends that they share need no
  // cut.
  bool touch(const Span& on, double height, int end) {
    const Stretch& its = stretches_[on.stretch];
    if (end == its.a || end == its.b) return true;
    const double t = dot(points_.at[end] - on.a, on.d) / (on.l * on.l);
    if (std::abs(height) > tolerance_ || t <= 0 || t >= 1) return false;
    add(on, t, end);
    return true;
  }
  // An end that touches the other stretch becomes the cut itself. A crossing is computed only
  // where nothing touches, neither lies along the other's line, and each has its ends on both
  // sides of the other.
  void meet(const Span& s, const Span& r) {
    const double ra = s.height(r.a), rb = s.height(r.a + r.d), sa = r.height(s.a), sb = r.height(s.a + s.d);
    const Stretch &p = stretches_[s.stretch], &q = stretches_[r.stretch];
    const int touches = touch(s, ra, q.a) + touch(s, rb, q.b) + touch(r, sa, p.a) + touch(r, sb, p.b);  // asks them all
    const auto along = [&](double a, double b) { return std::max(std::abs(a), std::abs(b)) <= tolerance_; };
    if (touches || along(ra, rb) || along(sa, sb) || (ra > 0) == (rb > 0) || (sa > 0) == (sb > 0)) return;
    // The signs differ here, so ra - rb is not zero: with ra = 3 and rb = -1 the crossing lies 3/4
    // along r. find() may return a point already there, so several lines through one place can
    // share it.
    const int crossing = points_.find(r.a + r.d * (ra / (ra - rb)));
    add(s, sa / (sa - sb), crossing);
    add(r, ra / (ra - rb), crossing);
  }

  // No drawing that anybody could read.
  void requireSense() const {
    constexpr std::size_t kMostCuts = 2'000'000, kMostOfEach = 10;
    if (cuts_.size() > kMostCuts + kMostOfEach * spans_.size()) throw GeometryError("Its lines cross too often.");
  }

  // In horizontal bands, so that stretches meet only those near them. Two are compared in the first band they share.
  void meetAll() {
    double tall = 0, low = INFINITY, high = -INFINITY;
    for (const Span& s : spans_) tall += s.high - s.low, low = std::min(low, s.low), high = std::max(high, s.high);
    const bool isOneBand = spans_.size() < 64 || !(high - low < 1e300);  // a forged file may lead anywhere
    // With bands four mean heights tall, all spans together fill fewer than 2.25 places each on
    // average, even if a few are very tall. The limit keeps band numbers within an int.
    const double band = 4 * tall / double(spans_.size()), last = 2e9;
    const auto bandOf = [&](double v) { return isOneBand ? 0 : int(std::min(last, (v - low) / band)); };
    std::vector<std::pair<int, int>> places;  // band, span; within a band from west to east
    places.reserve(2 * spans_.size());
    for (std::size_t i = 0; i < spans_.size(); ++i)
      for (int k = bandOf(spans_[i].low); k <= bandOf(spans_[i].high); ++k) places.push_back({k, int(i)});
    if (!isOneBand) std::sort(places.begin(), places.end());
    for (std::size_t i = 0, j; i < places.size(); ++i, requireSense()) {
      for (j = i + 1; j < places.size() && places[j].first == places[i].first; ++j) {
        const Span &s = spans_[places[i].second], &r = spans_[places[j].second];
        if (r.west > s.east) break;
        const bool areApart = r.low > s.high || r.high < s.low;
        // The higher of the two lower edges lies in the first band they share: spans in bands 2 to
        // 5 and 4 to 6 meet in band 4 and are passed over in band 5.
        if (!areApart && bandOf(std::max(s.low, r.low)) == places[i].first) meet(s, r);
      }
      effort += std::int64_t(j - i);
    }
  }

  void apply() {
    std::sort(cuts_.begin(), cuts_.end(),
              [](const Cut& a, const Cut& b) { return a.stretch != b.stretch ? a.stretch < b.stretch : a.t < b.t; });
    std::vector<Stretch> out;
    out.reserve(stretches_.size() + cuts_.size());
    auto cut = cuts_.begin();
    for (std::size_t i = 0; i < stretches_.size(); ++i) {
      int from = stretches_[i].a;
      const int segment = stretches_[i].segment;
      const auto go = [&](int to) {
        if (to == from) return;
        // Among points that lie hardly further apart than the tolerance, it would go back and forth ever more often.
        const std::size_t n = out.size();
        const auto was = [&](const Stretch& s, int a, int b) { return s.a == a && s.b == b && s.segment == segment; };
        // A to B, B to A, A to B leaves one A to B: without the way back, the list ends at B
        // again.
        if (n > 1 && was(out[n - 1], to, from) && was(out[n - 2], from, to)) out.pop_back();
        else out.push_back({from, to, segment});
        from = to;
      };
      for (; cut != cuts_.end() && cut->stretch == int(i); ++cut) go(cut->point);
      go(stretches_[i].b);
    }
    stretches_ = std::move(out);
  }

public:
  // Good for one run, since spans_ and cuts_ are never emptied.
  Cutter(std::vector<Stretch>& stretches, MergedPoints& points) : stretches_(stretches), points_(points) {}
  bool run() {
    listSpans();
    meetAll();
    apply();
    return hasMoved_;
  }
};

}  // namespace

bool cutWhereTheyMeet(std::vector<Stretch>& stretches, MergedPoints& points) { return Cutter(stretches, points).run(); }

}  // namespace Vantrel::Engine::geo
