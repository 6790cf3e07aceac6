#include "engine/geometry/Triangulation.h"

#include <algorithm>
#include <numeric>

namespace Vantrel::Engine::geo {

using Wide = __int128;
using Triangle = Triangulation::Triangle;
static constexpr int kBeyond = -1;  // the corner, infinitely far away, of the triangles around the outline

struct Spot {
  std::int64_t u, v;  // below 2^30: then a product of four differences fits into 128 bits
  bool operator==(const Spot&) const = default;
};

// Near spots are near in this order: so the next triangle is found in a few steps.
static std::uint64_t along(Spot s) {  // the curve that fills the plane
  std::uint64_t way = 0;
  for (std::int64_t side = std::int64_t(1) << 29; side > 0; side /= 2) {
    const bool right = s.u & side, up = s.v & side;
    way = way * 4 + std::uint64_t(right ? (up ? 2 : 3) : (up ? 1 : 0));
    if (up) continue;
    if (right) s = {(2 * side - 1 - s.u) & (2 * side - 1), (2 * side - 1 - s.v) & (2 * side - 1)};
    std::swap(s.u, s.v);
  }
  return way;
}

class Mesher {
public:
  explicit Mesher(std::span<const Vec2> points) {
    Vec2 high = low_ = points[0];
    for (const Vec2 p : points) {
      low_ = {std::min(low_.u, p.u), std::min(low_.v, p.v)};
      high = {std::max(high.u, p.u), std::max(high.v, p.v)};
    }
    cell_ = std::max(kNear, std::max(high.u - low_.u, high.v - low_.v) / ((1 << 30) - 1));
    for (const Vec2 p : points) enter(p);
  }
  int enter(Vec2 p) {  // it takes part when it is inserted
    const auto number = [&](double x) { return std::int64_t(x / cell_ + 0.5); };
    spots_.push_back({number(p.u - low_.u), number(p.v - low_.v)});
    around_.resize(spots_.size() + 1);
    return int(spots_.size()) - 1;
  }
  void forgetLast() { spots_.pop_back(); }

  // All that were entered so far. Gives for each the first in its spot, which stands for all; none: they lie on one
  // line.
  std::vector<int> insertAll() {
    std::vector<std::pair<std::uint64_t, int>> order;
    for (const Spot s : spots_) order.emplace_back(along(s), int(order.size()));
    std::sort(order.begin(), order.end());
    std::vector<int> same(spots_.size()), turn;
    for (std::size_t i = 0; i < order.size(); ++i) {
      const bool again = i > 0 && order[i].first == order[i - 1].first;
      same[std::size_t(order[i].second)] = again ? same[std::size_t(order[i - 1].second)] : order[i].second;
      if (!again) turn.push_back(order[i].second);
    }
    std::size_t third = 2;
    while (third < turn.size() && !begin(turn[0], turn[1], turn[third])) ++third;
    if (third >= turn.size()) return {};
    for (std::size_t i = 2; i < turn.size(); ++i)
      if (i != third) insert(turn[i]);
    return same;
  }

  bool begin(int a, int b, int c) {
    const Wide turn = side(a, b, c);
    if (turn == 0) return false;
    if (turn < 0) std::swap(b, c);
    all = {{{a, b, c}, {1, 2, 3}},
           {{kBeyond, c, b}, {0, 3, 2}},
           {{kBeyond, a, c}, {0, 1, 3}},
           {{kBeyond, b, a}, {0, 2, 1}}};
    around(a) = around(b) = around(c) = 0;
    around(kBeyond) = 1;
    return true;
  }

  // All triangles whose circle holds the point make room for new ones around it.
  void insert(int p) {
    hole_.assign(1, locate(p));
    rim_.clear();
    const std::uint32_t now = ++mark_;
    marks_.resize(all.size());
    marks_[std::size_t(hole_[0])] = now;
    for (std::size_t i = 0; i < hole_.size(); ++i)
      for (std::size_t k = 0; k < 3; ++k) {
        const Triangle& t = all[std::size_t(hole_[i])];
        const int other = t.beside[k];
        if (marks_[std::size_t(other)] == now) continue;
        if (holds(all[std::size_t(other)], p)) marks_[std::size_t(other)] = now, hole_.push_back(other);
        else rim_.push_back({t.corners[(k + 1) % 3], t.corners[(k + 2) % 3], other});
      }
    for (const Rim& r : rim_) {
      int place = int(all.size());
      if (hole_.empty()) all.emplace_back(), marks_.push_back(0);
      else place = hole_.back(), hole_.pop_back();
      // The side opposite to the far corner must be the first one.
      all[std::size_t(place)] = {{p, r.from, r.to}, {r.beyond, -1, -1}};
      Triangle& outer = all[std::size_t(r.beyond)];
      for (std::size_t k = 0; k < 3; ++k)
        if (outer.corners[(k + 1) % 3] == r.to && outer.corners[(k + 2) % 3] == r.from) outer.beside[k] = place;
      around(r.from) = place;
      last_ = place;
    }
    around(p) = last_;
    for (const Rim& r : rim_) {  // the one from a corner lies beside the one that ends there
      const int here = around(r.from), next = around(r.to);
      all[std::size_t(here)].beside[1] = next;
      all[std::size_t(next)].beside[2] = here;
    }
  }

  // Turns sides that cross the line until it is one itself.
  void draw(int a, int b) {
    if (a == b) return;
    std::vector<std::array<int, 2>> crossing;
    if (const int over = findCrossings(a, b, crossing); over >= 0) {
      draw(a, over);
      draw(over, b);
      return;
    }
    for (std::size_t i = 0; i < crossing.size(); ++i) {
      const auto [p, q] = crossing[i];
      const auto [r, s] = flip(p, q);
      if (r == s) crossing.push_back({p, q});  // its neighbours must turn first
      else if (r != a && r != b && s != a && s != b && (side(a, b, r) > 0) != (side(a, b, s) > 0))
        crossing.push_back({r, s});
    }
  }

  // Rounding makes the corners of a square that stands askew lie beside their circle. Turns sides until the choice is
  // the one that Triangulation promises. Each turn lifts the ground, so it comes to an end.
  void settle(std::span<const double> heights) {
    std::vector<std::array<int, 2>> open;
    for (const Triangle& t : all)
      for (std::size_t k = 0; k < 3; ++k)
        if (const int p = t.corners[(k + 1) % 3], q = t.corners[(k + 2) % 3]; kBeyond < p && p < q)
          open.push_back({p, q});
    while (!open.empty()) {
      const auto [p, q] = open.back();
      open.pop_back();
      const auto [r, s] = cornersBeside(p, q);
      if (r == kBeyond || s == kBeyond || !isEither(p, q, r, s) || !isBetter(r, s, p, q, heights)) continue;
      flip(p, q);
      for (const int from : {p, q})
        for (const int to : {r, s}) open.push_back({from, to});
    }
  }

  std::vector<Triangle> all;

  int locate(int p) const {
    int t = last_;
    for (bool moved = true; moved;) {
      moved = false;
      const Triangle& here = all[std::size_t(t)];
      const auto far = std::find(here.corners.begin(), here.corners.end(), kBeyond);
      if (far != here.corners.end()) {
        if (holds(here, p)) return t;
        t = here.beside[std::size_t(far - here.corners.begin())];
        moved = true;
        continue;
      }
      for (std::size_t k = 0; k < 3 && !moved; ++k)
        if (side(here.corners[(k + 1) % 3], here.corners[(k + 2) % 3], p) < 0) t = here.beside[k], moved = true;
    }
    return t;
  }
  bool isTaken(int t, int p) const {  // a corner of the triangle is in that spot
    const auto& corners = all[std::size_t(t)].corners;
    return std::any_of(corners.begin(), corners.end(), [&](int c) { return c != kBeyond && spot(c) == spot(p); });
  }
  // Whether the corner of a triangle beside it lies on its circle: then two others could be there.
  bool isOneOfSeveral(int t) const {
    const Triangle& here = all[std::size_t(t)];
    return std::any_of(here.beside.begin(), here.beside.end(), [&](int other) {
      for (const int tip : all[std::size_t(other)].corners)
        if (tip != kBeyond && std::find(here.corners.begin(), here.corners.end(), tip) == here.corners.end())
          return isOnCircle(here, tip);
      return false;
    });
  }

private:
  struct Rim {
    int from, to, beyond;
  };
  Spot spot(int i) const { return spots_[std::size_t(i)]; }
  int& around(int corner) { return around_[std::size_t(corner + 1)]; }

  Wide side(int a, int b, int c) const {  // above zero: c lies to the left
    const Spot p = spot(a), q = spot(b), r = spot(c);
    return Wide(q.u - p.u) * (r.v - p.v) - Wide(q.v - p.v) * (r.u - p.u);
  }
  // The sides between a and b, from right to left; none where these are joined. The way may run over another point:
  // then that is returned, otherwise -1.
  int findCrossings(int a, int b, std::vector<std::array<int, 2>>& crossing) {
    for (const int t : fan(a)) {  // which triangle at `a` does it leave through?
      const Triangle& tri = all[std::size_t(t)];
      const std::size_t k = std::size_t(std::find(tri.corners.begin(), tri.corners.end(), a) - tri.corners.begin());
      const int p = tri.corners[(k + 1) % 3], q = tri.corners[(k + 2) % 3];
      if (p == b || q == b) return -1;
      if (p == kBeyond || q == kBeyond) continue;
      for (const int on : {p, q})
        if (side(a, b, on) == 0 && ahead(a, b, on)) return on;
      if (side(a, b, p) >= 0 || side(a, b, q) <= 0) continue;
      crossing.push_back({p, q});
      for (int next = tri.beside[k];;) {
        const Triangle& n = all[std::size_t(next)];
        const auto [right, left] = crossing.back();
        std::size_t far = 0;
        while (n.corners[far] == right || n.corners[far] == left) ++far;
        const int tip = n.corners[far];
        if (tip == b) return -1;
        const Wide where = side(a, b, tip);
        if (where == 0) return tip;
        crossing.push_back(where > 0 ? std::array{right, tip} : std::array{tip, left});
        const int opposite = where > 0 ? left : right;
        next = n.beside[std::size_t(std::find(n.corners.begin(), n.corners.end(), opposite) - n.corners.begin())];
      }
    }
    return -1;
  }
  bool ahead(int a, int b, int c) const {
    const Spot p = spot(a), q = spot(b), r = spot(c);
    return (q.u - p.u) * (r.u - p.u) + (q.v - p.v) * (r.v - p.v) > 0;
  }

  bool holds(const Triangle& t, int p) const {
    for (std::size_t k = 0; k < 3; ++k) {
      if (t.corners[k] != kBeyond) continue;
      const int a = t.corners[(k + 1) % 3], b = t.corners[(k + 2) % 3];
      const Wide where = side(a, b, p);
      return where > 0 || (where == 0 && ahead(a, b, p) && ahead(b, a, p));
    }
    const Wide where = within(t, p);
    if (where != 0) return where > 0;
    // On the circle, as the corners of a square are: the side from the first of them wins, however they lie.
    const auto first = std::ranges::min_element(t.corners);
    const std::size_t k = std::size_t(first - t.corners.begin());
    return p < *first || side(t.corners[(k + 1) % 3], t.corners[(k + 2) % 3], p) < 0;
  }
  Wide within(const Triangle& t, int p) const {  // above zero: in its circle; zero: on it
    const Spot o = spot(p);
    std::array<Wide, 3> u, v, d;
    for (std::size_t k = 0; k < 3; ++k) {
      const Spot c = spot(t.corners[k]);
      u[k] = c.u - o.u, v[k] = c.v - o.v, d[k] = u[k] * u[k] + v[k] * v[k];
    }
    return d[0] * (u[1] * v[2] - v[1] * u[2]) + d[1] * (u[2] * v[0] - v[2] * u[0]) + d[2] * (u[0] * v[1] - v[0] * u[1]);
  }

  bool isOnCircle(const Triangle& t, int p) const {  // but for rounding
    constexpr double most = 16;                      // cells beside it
    double sides = 1;
    for (std::size_t k = 0; k < 3; ++k) sides *= between(t.corners[k], t.corners[(k + 1) % 3]);
    return std::abs(double(within(t, p))) <= most * sides;
  }
  double between(int a, int b) const { return std::hypot(spot(a).u - spot(b).u, spot(a).v - spot(b).v); }

  // The tips of the two triangles at a side.
  std::array<int, 2> cornersBeside(int p, int q) const {
    std::array<int, 2> tips{kBeyond, kBeyond};
    for (const int t : fan(p)) {
      const auto& c = all[std::size_t(t)].corners;
      const std::size_t k = std::size_t(std::find(c.begin(), c.end(), p) - c.begin());
      if (c[(k + 1) % 3] == q) tips[0] = c[(k + 2) % 3];
      if (c[(k + 2) % 3] == q) tips[1] = c[(k + 1) % 3];
    }
    return tips;
  }
  // Whether the side could as well run from r to s.
  bool isEither(int p, int q, int r, int s) const {
    const auto isClear = [&](int a, int b, int c) {
      constexpr double least = 64;  // cells beside the line: else a triangle would be flat
      return std::abs(double(side(a, b, c))) > least * between(a, b);
    };
    return (side(r, s, p) > 0) != (side(r, s, q) > 0) && isClear(r, s, p) && isClear(r, s, q) && isClear(p, q, r) &&
           isClear(p, q, s) && isOnCircle({{p, q, r}, {}}, s);
  }
  bool isBetter(int r, int s, int p, int q, std::span<const double> heights) const {
    if (heights.empty()) return std::min(r, s) < std::min(p, q);
    const auto heightOn = [&](int a, int b, int c,
                              int d) {  // of the side from a to b, where that from c to d crosses it
      const double fromA = std::abs(double(side(c, d, a))), fromB = std::abs(double(side(c, d, b)));
      return (heights[std::size_t(a)] * fromB + heights[std::size_t(b)] * fromA) / (fromA + fromB);
    };
    return heightOn(r, s, p, q) > heightOn(p, q, r, s) + kNear;
  }

  std::vector<int> fan(int corner) const {
    std::vector<int> found;
    const int first = around_[std::size_t(corner + 1)];
    int t = first;
    do {
      found.push_back(t);
      const Triangle& tri = all[std::size_t(t)];
      const std::size_t k = std::size_t(std::find(tri.corners.begin(), tri.corners.end(), corner) -
                                        tri.corners.begin());
      t = tri.beside[(k + 1) % 3];
    } while (t != first);
    return found;
  }

  // Gives the side between p and q to the other two corners around it. Twice the same number: they do not see each
  // other.
  std::array<int, 2> flip(int p, int q) {
    for (const int t : fan(p)) {
      Triangle& one = all[std::size_t(t)];
      const std::size_t k = std::size_t(std::find(one.corners.begin(), one.corners.end(), p) - one.corners.begin());
      if (one.corners[(k + 1) % 3] != q) continue;
      const int r = one.corners[(k + 2) % 3], u = one.beside[(k + 2) % 3];
      Triangle& two = all[std::size_t(u)];
      const std::size_t m = std::size_t(std::find(two.corners.begin(), two.corners.end(), q) - two.corners.begin());
      const int s = two.corners[(m + 2) % 3];  // one: p q r, two: q p s
      if (r == kBeyond || s == kBeyond || side(s, r, p) * side(s, r, q) >= 0 || side(s, r, p) == 0) return {0, 0};
      const int qr = one.beside[k], rp = one.beside[(k + 1) % 3], ps = two.beside[m], sq = two.beside[(m + 1) % 3];
      one = {{r, s, q}, {sq, qr, u}};
      two = {{s, r, p}, {rp, ps, t}};
      const auto now = [&](int outer, int before, int after) {
        auto& beside = all[std::size_t(outer)].beside;
        *std::find(beside.begin(), beside.end(), before) = after;
      };
      now(sq, u, t);
      now(rp, t, u);
      around(q) = around(r) = around(s) = t;
      around(p) = u;
      return {r, s};
    }
    return {0, 0};
  }

  Vec2 low_;
  double cell_ = 0;
  std::vector<Spot> spots_;
  std::vector<int> around_;  // one of the triangles at each corner
  std::vector<int> hole_;
  std::vector<Rim> rim_;
  std::vector<std::uint32_t> marks_;
  std::uint32_t mark_ = 0;
  int last_ = 0;
};

// Points on a straight side that is not parallel to an axis lie on it but for rounding. What stands between them is no
// surface: it goes, from the rim inwards.
static void leaveOutFlat(std::vector<Triangle>& triangles, std::span<const Vec2> points) {
  const auto isFlat = [&](const Triangle& t, std::size_t tip) {
    const Vec2 from = points[std::size_t(t.corners[(tip + 1) % 3])], to = points[std::size_t(t.corners[(tip + 2) % 3])];
    return std::abs(cross(to - from, points[std::size_t(t.corners[tip])] - from)) <= kNear * length(to - from);
  };
  std::vector<bool> isGone(triangles.size());
  std::vector<int> toAsk(triangles.size());
  std::iota(toAsk.begin(), toAsk.end(), 0);
  while (!toAsk.empty()) {
    const int number = toAsk.back();
    toAsk.pop_back();
    const Triangle& t = triangles[std::size_t(number)];
    const auto isOpen = [&](std::size_t k) { return t.beside[k] < 0 && isFlat(t, k); };
    if (isGone[std::size_t(number)] || !(isOpen(0) || isOpen(1) || isOpen(2))) continue;
    isGone[std::size_t(number)] = true;
    for (const int next : t.beside) {
      if (next < 0) continue;
      std::ranges::replace(triangles[std::size_t(next)].beside, number, -1);
      toAsk.push_back(next);
    }
  }
  std::vector<int> place(triangles.size(), -1);
  int left = 0;
  for (std::size_t i = 0; i < triangles.size(); ++i)
    if (!isGone[i]) place[i] = left, triangles[std::size_t(left++)] = triangles[i];
  triangles.resize(std::size_t(left));
  for (Triangle& t : triangles)
    for (int& next : t.beside)
      if (next >= 0) next = place[std::size_t(next)];
}

Triangulation::Triangulation(std::span<const Vec2> points, std::span<const std::array<int, 2>> lines,
                             std::span<const double> heights)
    : points_(points.begin(), points.end()) {
  if (points.size() < 3) return;
  Mesher mesher(points);
  const std::vector<int> same = mesher.insertAll();
  if (same.empty()) return;
  mesher.settle(heights);
  for (const auto& [a, b] : lines) mesher.draw(same[std::size_t(a)], same[std::size_t(b)]);

  std::vector<int> number(mesher.all.size(), -1);
  const auto isReal = [](const Triangle& t) {
    return std::find(t.corners.begin(), t.corners.end(), kBeyond) == t.corners.end();
  };
  for (std::size_t i = 0; i < mesher.all.size(); ++i)
    if (isReal(mesher.all[i])) number[i] = int(triangles.size()), triangles.push_back(mesher.all[i]);
  for (Triangle& t : triangles)
    for (int& b : t.beside) b = number[std::size_t(b)];
  leaveOutFlat(triangles, points_);
}

int Triangulation::find(Vec2 p, int from) const {
  if (triangles.empty()) return -1;
  int t = from;
  for (std::size_t steps = 0; steps <= triangles.size(); ++steps) {
    const Triangle& here = triangles[std::size_t(t)];
    double least = -kNear;
    int next = t;
    for (std::size_t k = 0; k < 3; ++k) {
      const Vec2 a = points_[std::size_t(here.corners[(k + 1) % 3])],
                 b = points_[std::size_t(here.corners[(k + 2) % 3])];
      const double away = cross(b - a, p - a) / length(b - a);
      if (away < least) least = away, next = here.beside[k];
    }
    if (next == t || next < 0) return next;
    t = next;
  }
  return -1;
}

// --- points that come one by one

GrowingTriangulation::GrowingTriangulation(std::span<const Vec2> points) : mesher_(new Mesher(points)) {
  mesher_->insertAll();
}
GrowingTriangulation::~GrowingTriangulation() = default;

void GrowingTriangulation::add(Vec2 p) {
  const int number = mesher_->enter(p);
  if (!mesher_->isTaken(mesher_->locate(number), number)) mesher_->insert(number);
}

std::optional<std::array<int, 3>> GrowingTriangulation::around(Vec2 p) {
  const int t = mesher_->locate(mesher_->enter(p));
  mesher_->forgetLast();
  const auto& corners = mesher_->all[std::size_t(t)].corners;
  const bool isBeyond = std::find(corners.begin(), corners.end(), kBeyond) != corners.end();
  return isBeyond || mesher_->isOneOfSeveral(t) ? std::nullopt : std::optional(corners);
}

}  // namespace Vantrel::Engine::geo
