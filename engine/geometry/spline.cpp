/*
 * Turns splines into separate Bézier pieces and evaluates these. split does so for a spline given
 * by knots; for one given by points to pass through, smooth finds the tangents and connect then
 * makes cubic pieces from them, so smooth has to come first where tangents are still to be found.
 * Both ways leave degree + 1 weighted points for each piece between two breaks, which is the
 * layout that evaluate reads.
 */
#include "engine/geometry/spline.h"

#include <array>

namespace Vantrel::Engine::geo {
namespace {

struct Homogeneous {
  double w = 0;
  Vec p;  // multiplied by the weight
};
Homogeneous mix(Homogeneous a, Homogeneous b, double t) { return {a.w + (b.w - a.w) * t, a.p + (b.p - a.p) * t}; }
Homogeneous lift(Weighted c) { return {c.w, c.p * c.w}; }

}  // namespace

Curve::Jet evaluate(const Spline& s, double t) {
  // The search leaves out the outer breaks, so a t beyond them falls to the first or last piece.
  // With breaks 0, 1 and 3, t = 1 gives the second piece at x = 0, and t = 3 the same piece at x =
  // 1.
  const auto next = std::upper_bound(s.breaks.begin() + 1, s.breaks.end() - 1, t);
  const std::size_t piece = std::size_t(next - s.breaks.begin()) - 1;
  const double h = s.breaks[piece + 1] - s.breaks[piece], x = (t - s.breaks[piece]) / h;
  const int d = s.degree;
  std::array<Homogeneous, kMaxDegree + 1> c;
  for (int i = 0; i <= d; ++i) c[i] = lift(s.points[piece * std::size_t(d + 1) + std::size_t(i)]);
  int n = d + 1;
  const auto castDown = [&](int points) {  // de Casteljau until so many points are left
    for (; n > points; --n)
      for (int i = 0; i + 1 < n; ++i) c[i] = mix(c[i], c[i + 1], x);
  };
  Homogeneous d2;
  // The second derivative needs the last three points, so it is taken before the cast goes down to
  // two.
  if (d >= 2) {
    castDown(3);
    const double k = d * (d - 1) / (h * h);
    d2 = {(c[2].w - 2 * c[1].w + c[0].w) * k, (c[2].p - 2 * c[1].p + c[0].p) * k};
  }
  castDown(2);
  const Homogeneous d1{(c[1].w - c[0].w) * d / h, (c[1].p - c[0].p) * (d / h)}, v = mix(c[0], c[1], x);
  // The quotient rule, since the point is v.p / v.w and both parts change with t.
  const Vec point = v.p / v.w, first = (d1.p - point * d1.w) / v.w;
  return {point, first, (d2.p - first * (2 * d1.w) - point * d2.w) / v.w};
}

// By its blossom, span for span.
void split(NurbSpline& s) {
  const auto p = std::size_t(s.degree);
  const std::vector<double>& u = s.knots;
  for (std::size_t k = p; k < s.control.size(); ++k) {
    // Repeated knots make spans without length. Skipping them also keeps hi - lo below above zero,
    // as lo is at most u[k] and hi at least u[k + 1].
    if (!(u[k] < u[k + 1])) continue;
    if (s.breaks.empty()) s.breaks.push_back(u[k]);
    s.breaks.push_back(u[k + 1]);
    for (std::size_t j = 0; j <= p; ++j) {
      std::array<Homogeneous, kMaxDegree + 1> d;
      for (std::size_t i = 0; i <= p; ++i) d[i] = lift(s.control[k - p + i]);
      for (std::size_t r = 1; r <= p; ++r) {
        // Point j takes j rounds at the span's end and the others at its start, so j = 0 gives the
        // first point and j = p the last.
        const double x = r <= j ? u[k + 1] : u[k];
        // Downward, because d[i - 1] must still be that of the round before.
        for (std::size_t i = p; i >= r; --i) {
          const double lo = u[k - p + i], hi = u[i + k + 1 - r];
          d[i] = mix(d[i - 1], d[i], (x - lo) / (hi - lo));
        }
      }
      s.points.push_back({d[p].w, d[p].p / d[p].w});
    }
  }
}

std::vector<double> evenKnots(std::size_t points, int degree) {
  std::vector<double> knots(std::size_t(degree) + 1, 0);
  // There must be more points than the degree. Five points of degree 3 make 2 spans and the knots
  // 0 0 0 0 1 2 2 2 2.
  const std::size_t spans = points - std::size_t(degree);
  for (std::size_t i = 1; i < spans; ++i) knots.push_back(double(i));
  knots.insert(knots.end(), std::size_t(degree) + 1, double(spans));
  return knots;
}

void connect(HermiteSpline& s) {
  for (std::size_t i = 0; i + 1 < s.through.size(); ++i) {
    const double third = (s.breaks[i + 1] - s.breaks[i]) / 3;
    s.points.push_back({1, s.through[i]});
    s.points.push_back({1, s.through[i] + s.tangents[i] * third});
    s.points.push_back({1, s.through[i + 1] - s.tangents[i + 1] * third});
    s.points.push_back({1, s.through[i + 1]});
  }
}

// The curvature is continuous where pieces meet; at free ends there is none. The system is diagonally dominant: each
// sweep at least halves the error.
void smooth(HermiteSpline& s, bool start, bool end) {
  const std::vector<Vec>& p = s.through;
  const std::vector<double>& t = s.breaks;
  std::vector<Vec>& m = s.tangents;
  const std::size_t n = p.size();
  const auto between = [&](std::size_t before, std::size_t i, std::size_t after, double h0, double h1) {
    // For values 0, 1, 2 at steps of 1 and neighbours with slope 1, this is 6, and (6 - 1 - 1) / 4
    // gives slope 1 again.
    const Vec right = 3 * ((p[i] - p[before]) / (h0 * h0) + (p[after] - p[i]) / (h1 * h1));
    return (right - m[before] / h0 - m[after] / h1) / (2 / h0 + 2 / h1);
  };
  const double first = t[1] - t[0], last = t[n - 1] - t[n - 2];
  // Halved 60 times, the error is below 1e-18 of what it was, finer than a double can tell.
  for (int sweep = 0; sweep < 60; ++sweep) {
    // The last point of a periodic spline repeats the first, so the one before the first is n - 2.
    if (s.periodic) m[0] = between(n - 2, 0, 1, last, first);
    else if (start) m[0] = 1.5 * (p[1] - p[0]) / first - 0.5 * m[1];
    for (std::size_t i = 1; i + 1 < n; ++i) m[i] = between(i - 1, i, i + 1, t[i] - t[i - 1], t[i + 1] - t[i]);
    if (s.periodic) m[n - 1] = m[0];
    else if (end) m[n - 1] = 1.5 * (p[n - 1] - p[n - 2]) / last - 0.5 * m[n - 2];
  }
}

}  // namespace Vantrel::Engine::geo
