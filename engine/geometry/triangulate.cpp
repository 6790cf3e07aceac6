#include <algorithm>
#include "engine/geometry/region.h"

namespace Vantrel::Engine::geo {
namespace {

// Joins holes to the outside of a polygon, then cuts its ears off.
class Ears {
  using Ring = std::vector<int>;  // numbers of points
  std::span<const Vec2> points_;
  Ring poly_;

  // Above 0 where the way from a over b turns left to c.
  double turn(int a, int b, int c) const { return cross(points_[b] - points_[a], points_[c] - points_[a]); }
  int corner(std::size_t i) const { return poly_[i % poly_.size()]; }
  double turnAt(std::size_t i) const { return turn(corner(i + poly_.size() - 1), corner(i), corner(i + 1)); }

  bool crosses(const Ring& ring, int a, int b) const {
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const int c = ring[i], d = ring[(i + 1) % ring.size()];
      if (c == a || c == b || d == a || d == b) continue;
      if ((turn(a, b, c) > 0) != (turn(a, b, d) > 0) && (turn(c, d, a) > 0) != (turn(c, d, b) > 0)) return true;
    }
    return false;
  }

  bool isEar(std::size_t i) const {  // no other corner lies in its triangle
    if (turnAt(i) <= 0) return false;
    const int a = corner(i + poly_.size() - 1), b = corner(i), c = corner(i + 1);
    return std::none_of(poly_.begin(), poly_.end(), [&](int q) {
      const auto isAt = [&](int k) { return length(points_[q] - points_[k]) == 0; };
      return !isAt(a) && !isAt(b) && !isAt(c) && turn(a, b, q) >= 0 && turn(b, c, q) >= 0 && turn(c, a, q) >= 0;
    });
  }

public:
  Ears(std::span<const Vec2> points, Ring outside) : points_(points), poly_(std::move(outside)) {}

  // By a bridge along the shortest way that crosses neither the polygon nor a hole that is still to come.
  void join(std::span<const Ring> holes) {
    const Ring& hole = holes[0];
    std::size_t from = 0, to = 0;
    double best = 1e300;
    const auto isBlocked = [&](int a, int b) {
      const auto isInTheWay = [&](const Ring& ring) { return crosses(ring, a, b); };
      return isInTheWay(poly_) || std::any_of(holes.begin(), holes.end(), isInTheWay);
    };
    for (std::size_t i = 0; i < poly_.size(); ++i)
      for (std::size_t j = 0; j < hole.size(); ++j) {
        const double d = length(points_[poly_[i]] - points_[hole[j]]);
        if (d < best && !isBlocked(poly_[i], hole[j])) best = d, from = i, to = j;
      }
    Ring detour;
    for (std::size_t j = 0; j <= hole.size(); ++j) detour.push_back(hole[(to + j) % hole.size()]);
    detour.push_back(poly_[from]);
    poly_.insert(poly_.begin() + std::ptrdiff_t(from) + 1, detour.begin(), detour.end());
  }

  std::vector<std::array<int, 3>> cut() {
    std::vector<std::array<int, 3>> triangles;
    while (poly_.size() > 2) {
      const std::size_t n = poly_.size();
      std::size_t i = 0;
      while (i < n && !isEar(i)) ++i;
      if (i < n) triangles.push_back({corner(i + n - 1), corner(i), corner(i + 1)});
      else {  // only flat corners are left: drop the flattest
        i = 0;
        for (std::size_t k = 1; k < n; ++k)
          if (std::abs(turnAt(k)) < std::abs(turnAt(i))) i = k;
      }
      poly_.erase(poly_.begin() + std::ptrdiff_t(i));
    }
    return triangles;
  }
};

}  // namespace

std::vector<std::array<int, 3>> triangulate(std::span<const Vec2> points, std::vector<std::vector<int>> rings) {
  Ears ears(points, std::move(rings[0]));
  for (std::size_t hole = 1; hole < rings.size(); ++hole) ears.join(std::span(rings).subspan(hole));
  return ears.cut();
}

}  // namespace Vantrel::Engine::geo
