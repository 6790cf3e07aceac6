// Triangles between points seen from above, as round as they can be. Terrain and slabs with points of their own height
// stand on it.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/geometry/vec.h"

namespace Vantrel::Engine::geo {

// Points lie on a fine grid, so every question has an exact answer: no arrangement of points is too flat.
class Triangulation {
public:
  struct Triangle {
    std::array<int, 3> corners;  // counterclockwise
    std::array<int, 3> beside;   // the triangle across the side opposite to each corner; -1: none
  };
  // `lines` become sides, in pieces where they run over a point; they may meet in points only. Where others would do as
  // well, as between the corners of a square, the side from the first point wins; or the ridge, when heights are given:
  // then the order of the points does not matter.
  explicit Triangulation(std::span<const Vec2> points, std::span<const std::array<int, 2>> lines = {},
                         std::span<const double> heights = {});

  std::vector<Triangle> triangles;       // none when all points lie on one line
  int find(Vec2 p, int from = 0) const;  // the triangle that covers a point, looked for from another one; -1: none
  // What holds at the corners, in between; nothing beside the triangles.
  template<class F> std::optional<double> at(Vec2 p, F value, int from = 0) const {
    const int t = find(p, from);
    if (t < 0) return {};
    const auto& [a, b, c] = triangles[std::size_t(t)].corners;
    const Vec2 ab = points_[std::size_t(b)] - points_[std::size_t(a)],
               ac = points_[std::size_t(c)] - points_[std::size_t(a)];
    const Vec2 way = p - points_[std::size_t(a)];
    const double all = cross(ab, ac), towardsB = cross(way, ac) / all, towardsC = cross(ab, way) / all;
    return value(a) + (value(b) - value(a)) * towardsB + (value(c) - value(a)) * towardsC;
  }

private:
  std::vector<Vec2> points_;
};

class Mesher;

// For points that come one by one, and each asks between which others it lies.
class GrowingTriangulation {
public:
  // They must not all lie on one line. All others come to lie between them.
  explicit GrowingTriangulation(std::span<const Vec2> points);
  ~GrowingTriangulation();
  void add(Vec2 p);
  // The corners of the triangle that covers a point in a Triangulation without lines. Nothing: it lies beside all, or
  // that might as well have another triangle there, as between the corners of a square.
  std::optional<std::array<int, 3>> around(Vec2 p);

private:
  std::unique_ptr<Mesher> mesher_;
};

}  // namespace Vantrel::Engine::geo
