/*
 * Builds triangulations over points that are regular, random or turned askew and asks for what
 * must hold whichever way squares are cut: the area covered, heights between corners, the number
 * of open sides, and no triangle across a given line. Points that come one by one are compared
 * with a triangulation built from all of them at once. The random numbers start from fixed seeds,
 * so a failure comes back on the next run.
 */
#include "engine/geometry/Triangulation.h"

#include <gtest/gtest.h>

#include <random>

using namespace Vantrel::Engine::geo;

namespace {

// Corners run counterclockwise, so each cross product is twice a positive area; a triangle turned
// over fails here instead of quietly lowering the sum. The small negative bound leaves room for
// rounding.
double areaOf(const Triangulation& mesh, std::span<const Vec2> p) {
  double sum = 0;
  for (const auto& t : mesh.triangles) {
    const auto at = [&](std::size_t k) { return p[std::size_t(t.corners[k])]; };
    const double twice = cross(at(1) - at(0), at(2) - at(0));
    EXPECT_GT(twice, -1e-9);
    sum += twice / 2;
  }
  return sum;
}

TEST(Triangulation, CoversGridsAndCrowds) {
  std::mt19937 random(5);
  std::vector<Vec2> grid, crowd{{0, 0}, {100, 0}, {100, 100}, {0, 100}};
  // Every grid point goes in twice, once as (i, j) and once as (j, i), so this also covers
  // duplicates.
  for (int i = 0; i <= 100; ++i)
    for (int j = 0; j <= 100; ++j) grid.push_back({double(i), double(j)}), grid.push_back({double(j), double(i)});
  while (crowd.size() < 10000) crowd.push_back({double(random() % 100000) / 1000, double(random() % 100000) / 1000});
  for (const auto& points : {grid, crowd}) {
    const Triangulation mesh(points);
    EXPECT_NEAR(areaOf(mesh, points), 10000, 1e-3);
    // A height that is linear in u and v comes out the same from whichever triangle covers the
    // spot, so no particular triangles are expected.
    const auto height = [&](int corner) { return 3 * points[std::size_t(corner)].u - points[std::size_t(corner)].v; };
    for (int i = 0; i < 1000; ++i) {
      const Vec2 p{double(random() % 100000) / 1000, double(random() % 100000) / 1000};
      const auto there = mesh.at(p, height);
      ASSERT_TRUE(there);
      EXPECT_NEAR(*there, 3 * p.u - p.v, 1e-6);
    }
    EXPECT_FALSE(mesh.at({101, 50}, height));
  }
  EXPECT_TRUE(Triangulation(std::vector<Vec2>{{0, 0}, {1, 1}, {2, 2}, {3, 3}}).triangles.empty());
}

// Points on a side of what stands askew lie on it but for rounding: no triangle stands between them.
TEST(Triangulation, HasNothingFlatAtItsRim) {
  for (int degree = 0; degree < 180; ++degree) {
    const double turn = degree * kPi / 180, c = std::cos(turn), s = std::sin(turn);
    std::vector<Vec2> points;
    for (int i = 0; i <= 6; ++i)
      for (int j = 0; j <= 4; ++j) points.push_back({500 + i * c * 1.7 - j * s * 3.1, i * s * 1.7 + j * c * 3.1});
    const Triangulation mesh(points);
    // The 7 by 5 points make 24 cells of two triangles each, 48 in all. A flat triangle at the rim
    // would raise this count and hardly change the area.
    EXPECT_EQ(mesh.triangles.size(), 2u * 6 * 4) << degree;
    EXPECT_NEAR(areaOf(mesh, points), 6 * 1.7 * 4 * 3.1, 1e-3) << degree;
    int open = 0;
    for (const auto& t : mesh.triangles)
      for (const int next : t.beside) open += next < 0;
    // Only sides on the rim lack a neighbour: 6 and 4 of them, twice, make 20.
    EXPECT_EQ(open, 2 * (6 + 4)) << degree;
  }
}

// Points that come one by one find the triangle that all of them together make, or learn that several are possible.
TEST(Triangulation, GrowsWithItsPoints) {
  std::mt19937 random(7);
  for (const bool isGrid : {false, true}) {
    std::vector<Vec2> points{{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    GrowingTriangulation growing(points);
    int known = 0;
    for (int i = 0; i < 2000; ++i) {
      const double step = isGrid ? 1 : 1.0 / 1024;
      const Vec2 p{step * double(random() % unsigned(100 / step + 1)),
                   step * double(random() % unsigned(100 / step + 1))};
      // The point is asked about before it is added, so neither side of the comparison has it as a
      // corner. Building the whole anew is slow, so only every tenth point is compared.
      if (const auto corners = growing.around(p); corners && i % 10 == 0) {
        const Triangulation whole(points);
        // A product is not linear: a different triangle would in general give another height at
        // the same spot.
        const auto height = [&](int corner) { return points[std::size_t(corner)].u * points[std::size_t(corner)].v; };
        const std::array spots{points[std::size_t((*corners)[0])], points[std::size_t((*corners)[1])],
                               points[std::size_t((*corners)[2])]};
        const auto there = Triangulation(spots).at(p, [&](int k) { return height((*corners)[std::size_t(k)]); });
        ASSERT_TRUE(there);
        EXPECT_NEAR(*there, *whole.at(p, height), 1e-4) << i;
        ++known;
      }
      growing.add(p);
      points.push_back(p);
    }
    // Without this the test would pass if no answer ever came. On the grid many spots lie in
    // squares that can be cut two ways, so fewer answers are expected.
    EXPECT_GT(known, isGrid ? 20 : 150);
  }
}

TEST(Triangulation, LinesBecomeSides) {
  std::mt19937 random(6);
  for (int round = 0; round < 300; ++round) {
    SCOPED_TRACE(round);
    std::vector<Vec2> points;  // two rows with a crowd between, and lines that fan out without crossing
    const int n = 20;
    for (int i = 0; i < n; ++i) points.push_back({double(i), 0}), points.push_back({double(i), 20});
    for (int i = 0; i < 60; ++i) points.push_back({double(random() % 20), double(1 + random() % 19)});
    std::vector<std::array<int, 2>> lines;
    // Even numbers are the lower row, odd ones the upper. Each step moves one end only, so
    // neighbouring lines share a point: after 0-1 comes 2-1 or 0-3.
    for (int i = 0, j = 0; i < n && j < n; (random() % 2 ? i : j) += 1) lines.push_back({2 * i, 2 * j + 1});
    const Triangulation mesh(points, lines);
    EXPECT_NEAR(areaOf(mesh, points), 19 * 20, 1e-3);
    for (const auto& [a, b] : lines) {  // no triangle lies on both sides of a line
      const Vec2 from = points[std::size_t(a)], way = points[std::size_t(b)] - from;
      for (const auto& t : mesh.triangles) {
        double left = 0, right = 0;
        for (const int c : t.corners) {
          // The signed distance from the line. Lines reach from row to row and all points lie
          // between the rows, so the endless line may stand for the piece.
          const double away = cross(way, points[std::size_t(c)] - from) / length(way);
          left = std::max(left, away), right = std::min(right, away);
        }
        EXPECT_FALSE(left > 1e-5 && right < -1e-5);
      }
    }
  }
}

}  // namespace
