#include "engine/geometry/curve.h"

#include <limits>

namespace Vantrel::Engine::geo {
namespace {

// A stretch of a curve that turns little, and so lies near its chord.
struct Piece {
  const Curve* curve;
  double a, b;
  Vec from, to, direction;  // of unit length
  double chord = 0;
  double bend = 0;   // how far the curve's direction leaves the chord's, about
  double bulge = 0;  // how far the curve leaves the chord, at most

  Piece(const Curve& c, double a, double b) : curve(&c), a(a), b(b), from(c.at(a).point), to(c.at(b).point) {
    chord = distance(from, to);
    direction = chord > 0 ? (to - from) / chord : Vec{};
    if (c.kind() == Curve::Kind::line) return;
    for (const double t : {a, b}) {
      const Vec d = c.at(t).d1;
      bend = std::max(bend, length(d / std::max(length(d), 1e-300) - direction));
    }
    bend *= 1.5;
    bulge = chord * bend / 2;
  }
  bool hasHalves() const {  // far away there are no smaller steps
    const double middle = (a + b) / 2;
    return a < middle && middle < b;
  }
  std::pair<Piece, Piece> halves() const {
    const double middle = (a + b) / 2;
    return {Piece(*curve, a, middle), Piece(*curve, middle, b)};
  }
};
std::vector<Piece> piecesOf(const Curve& c) {
  std::vector<Piece> all;
  const std::vector<double> t = c.steps();
  for (std::size_t i = 1; i < t.size(); ++i) all.emplace_back(c, t[i - 1], t[i]);
  return all;
}

// Where on each of two chords, from 0 to 1, they come nearest to each other.
std::pair<double, double> nearest(const Piece& p, const Piece& q) {
  const Vec u = p.to - p.from, v = q.to - q.from, w = p.from - q.from;
  const double uu = dot(u, u), vv = dot(v, v), uv = dot(u, v), uw = dot(u, w), vw = dot(v, w);
  const double det = uu * vv - uv * uv;
  const auto share = [](double x, double of) { return of > 0 ? std::clamp(x / of, 0.0, 1.0) : 0; };
  double s = det > kParallel * kParallel * uu * vv ? share(uv * vw - vv * uw, det) : 0.5;
  const double t = share(uv * s + vw, vv);
  s = share(uv * t - uw, uu);
  return {s, t};
}

struct Meeting {
  const Curve &a, &b;
  std::vector<std::pair<Crossing, double>> found{};  // each with the gap that is left
  bool alongside = false;                            // somewhere they run in one direction, too near to tell them apart
  bool goOn = false;                                 // even so
  int patience = 100'000;  // pairs of pieces: at 1e12 feet nobody can tell where curves touch that run alongside

  void refine(const Piece& p, const Piece& q, double s, double t) {
    Crossing best;
    double gap = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 50; ++i) {
      const Curve::Jet j = a.at(s), k = b.at(t);
      const Vec between = k.point - j.point;
      if (length(between) < gap) gap = length(between), best = {s, t, j.point};
      const double aa = dot(j.d1, j.d1), bb = dot(k.d1, k.d1), ab = dot(j.d1, k.d1);
      const double det = aa * bb - ab * ab + 1e-14 * aa * bb, ga = dot(between, j.d1), gb = dot(between, k.d1);
      const double nextS = std::clamp(s + (ga * bb - gb * ab) / det, p.a, p.b);
      const double nextT = std::clamp(t + (ga * ab - gb * aa) / det, q.a, q.b);
      const double step = std::abs(nextS - s) + std::abs(nextT - t);
      s = nextS, t = nextT;
      if (!(step > 1e-15 * (1 + std::abs(s) + std::abs(t)))) break;
    }
    if (gap <= kNear) found.push_back({best, gap});
  }

  void search(const Piece& p, const Piece& q) {
    if ((alongside && !goOn) || --patience < 0) return;
    const auto [x, y] = nearest(p, q);
    const double gap = distance(p.from + (p.to - p.from) * x, q.from + (q.to - q.from) * y);
    if (!(gap <= p.bulge + q.bulge + kNear)) return;  // also where numbers are too large to say
    // Where their directions cannot agree, the pieces meet at most once.
    const double across = length(cross(p.direction, q.direction));
    const bool crosswise = across > std::sin(std::min(p.bend + q.bend, kPi / 2)) &&
                           across * std::min(p.chord, q.chord) > 4 * kNear;
    const bool halvesFirst = p.bulge > q.bulge;
    if (crosswise || p.bulge + q.bulge < kNear / 4) {
      alongside |= !crosswise;
      refine(p, q, p.a + (p.b - p.a) * x, q.a + (q.b - q.a) * y);
    } else if (!(halvesFirst ? p : q).hasHalves()) {
      patience = 0;
    } else if (halvesFirst) {
      const auto [first, second] = p.halves();
      search(first, q);
      search(second, q);
    } else {
      const auto [first, second] = q.halves();
      search(p, first);
      search(p, second);
    }
  }

  // Two curves that only touch do so over a small stretch, within the tolerance. Its best point stands for all.
  std::vector<Crossing> crossings() {
    std::sort(found.begin(), found.end(), [](auto& x, auto& y) { return x.first.a < y.first.a; });
    std::vector<std::pair<Crossing, double>> apart;
    for (const auto& next : found) {
      const bool same = !apart.empty() &&
                        b.closest(a.at((apart.back().first.a + next.first.a) / 2).point).distance <= kNear;
      if (!same) apart.push_back(next);
      else if (next.second < apart.back().second) apart.back() = next;
    }
    std::vector<Crossing> all;
    for (const auto& [next, gap] : apart)  // a curve may pass a place twice, at its seam for one
      if (std::none_of(all.begin(), all.end(), [&](const Crossing& c) { return near(c.point, next.point); }))
        all.push_back(next);
    return all;
  }
};

// How much of a lies on b. A shared stretch ends where one of them ends or a piece of a spline does: between such
// places, a few points decide.
enum class Share { none, part, whole };
Share shareOf(const Curve& a, const Curve& b) {
  std::vector<double> marks = a.joints();
  for (const double t : b.joints())
    if (const Curve::Foot foot = a.closest(b.at(t).point); foot.distance <= kNear) marks.push_back(foot.parameter);
  std::sort(marks.begin(), marks.end());
  int shared = 0, apart = 0;
  for (std::size_t i = 1; i < marks.size(); ++i) {
    const double from = marks[i - 1], range = marks[i] - from;
    if (a.length(from, marks[i]) < 10 * kNear) continue;
    bool on = true;
    for (const double x : {0.5, 0.21, 0.83}) on = on && b.closest(a.at(from + range * x).point).distance <= kNear;
    ++(on ? shared : apart);
  }
  return shared == 0 ? Share::none : apart == 0 ? Share::whole : Share::part;
}

// An unbound line, as long as the other curve needs.
Curve cut(const Curve& line, const Curve& other) {
  if (line.isBound() || line.kind() != Curve::Kind::line) return line;
  const Line& l = std::get<Line>(line.shape());
  double lo = std::numeric_limits<double>::infinity(), hi = -lo;
  for (const Vec p : other.tessellate(1)) {
    const double t = dot(p - l.origin, l.direction);
    lo = std::min(lo, t), hi = std::max(hi, t);
  }
  return line.bound(lo - 10, hi + 10);
}

Crossings meetLines(const Line& a, const Line& b) {  // both unbound
  const Vec n = cross(a.direction, b.direction), gap = b.origin - a.origin;
  if (length(n) <= kParallel) {
    if (length(cross(gap, a.direction)) > kNear) return {};
    return {SetComparisonResult::Equal};
  }
  const double s = dot(cross(gap, b.direction), n) / dot(n, n), t = dot(cross(gap, a.direction), n) / dot(n, n);
  const Vec p = a.origin + a.direction * s;
  if (!near(p, b.origin + b.direction * t)) return {};
  return {SetComparisonResult::Overlap, {{s, t, p}}};
}

}  // namespace

Crossings intersect(const Curve& first, const Curve& second) {
  const auto isEndless = [](const Curve& c) { return !c.isBound() && c.kind() == Curve::Kind::line; };
  if (isEndless(first) && isEndless(second))
    return meetLines(std::get<Line>(first.shape()), std::get<Line>(second.shape()));
  const auto isOutOfReach = [](const Curve& c) { return c.spline() && !c.isPossible(); };
  if (isOutOfReach(first) || isOutOfReach(second)) return {};  // of any model: their pieces would be numberless
  const Curve a = cut(first, second), b = cut(second, first);

  Meeting meeting{a, b};
  const std::vector<Piece> ofFirst = piecesOf(a), ofSecond = piecesOf(b);
  const auto search = [&] {
    for (const Piece& p : ofFirst)
      for (const Piece& q : ofSecond) meeting.search(p, q);
  };
  search();
  if (meeting.alongside) {
    const Share ofA = shareOf(a, b), ofB = shareOf(b, a);
    if (ofA != Share::none || ofB != Share::none)
      return {ofA == Share::whole   ? ofB == Share::whole ? SetComparisonResult::Equal : SetComparisonResult::Subset
              : ofB == Share::whole ? SetComparisonResult::Superset
                                    : SetComparisonResult::Overlap};
    meeting.goOn = true;  // they only touch
    meeting.found.clear();
    search();
  }
  std::vector<Crossing> points = meeting.crossings();
  if (points.empty()) return {};
  return {SetComparisonResult::Overlap, std::move(points)};
}

}  // namespace Vantrel::Engine::geo
