/*
 * Checks triangulate() by area: every triangle must turn left, and together they must cover as
 * much as the outline less its holes. A Facade gathers points and rings and sums the expected area
 * while they are added; covered() triangulates them and sums what came out. One test draws walls
 * from seeded random numbers, the other lets holes touch the outline and each other.
 */
#include <gtest/gtest.h>
#include <random>
#include "engine/geometry/region.h"

using namespace Vantrel::Engine::geo;

namespace {

// A wall as an upright face has it: turned in its plane by some angle, the outline beginning at some corner.
struct Facade {
  std::vector<Vec2> points;
  std::vector<std::vector<int>> rings;
  double area = 0;

  // Corners come counter-clockwise, holes too. Reversing a hole makes its area negative, so a
  // window of 2 by 4 takes 8 from the sum. Any number will do for first, as it wraps around.
  void add(std::vector<Vec2> corners, std::size_t first, double turned, bool isHole) {
    std::rotate(corners.begin(), corners.begin() + std::ptrdiff_t(first % corners.size()), corners.end());
    if (isHole) std::reverse(corners.begin(), corners.end());
    rings.emplace_back();
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const Vec2 a = corners[i], b = corners[(i + 1) % corners.size()];
      // Taken from the corners before they are turned, so the expected area is free of the
      // rounding that turning brings.
      area += (a.u * b.v - b.u * a.v) / 2;
      rings.back().push_back(int(points.size()));
      points.push_back(
          {a.u * std::cos(turned) - a.v * std::sin(turned), a.u * std::sin(turned) + a.v * std::cos(turned)});
    }
  }
  double covered() const {
    double sum = 0;
    for (const auto& [a, b, c] : triangulate(points, rings)) {
      const double twice = cross(points[b] - points[a], points[c] - points[a]);
      // Without this, a triangle turning right could cancel out an overlap in the sum.
      EXPECT_GT(twice, 0);
      sum += twice / 2;
    }
    return sum;
  }
};

std::vector<Vec2> box(double x, double y, double width, double height) {
  return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

Facade facade(std::mt19937& random, int columns, int rows, std::size_t first = 0) {
  const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  Facade made;
  // At 1e-15 upright sides lean by hardly more than rounding, which puts the order of their
  // corners from left to right to the test.
  const double angles[]{0, number(0, 7), kPi / 2, kPi, 1e-15};
  const double turned = angles[random() % 5], noise = random() % 2 ? 0 : 1e-15;
  std::vector<Vec2> outline{{0, 0}};  // with doors at its foot, and perhaps a gable
  for (int x = 0; x < columns; ++x)
    if (random() % 4 == 0)
      for (const Vec2 p : {Vec2{x * 4 + 0.5, 0}, Vec2{x * 4 + 0.5, 1}, Vec2{x * 4 + 1.0, 1}, Vec2{x * 4 + 1.0, 0}})
        outline.push_back(p);
  outline.push_back({columns * 4.0, 0}), outline.push_back({columns * 4.0, rows * 10.0 + 2});
  if (random() % 2) outline.push_back({columns * 2.0, rows * 10.0 + 9});
  outline.push_back({0, rows * 10.0 + 2});
  made.add(outline, first, turned, false);
  for (int x = 0; x < columns; ++x)
    for (int y = 0; y < rows; ++y) {
      // In the first column and row a window ends before 3.3 and, with its peak, before 9. The
      // next ones begin at 4.3 and 12, so holes never touch here.
      const double width = random() % 2 ? 2 : number(0.3, 3), height = random() % 2 ? 4 : number(1, 6);
      std::vector<Vec2> hole = box(x * 4 + 0.3, y * 10 + 2, width, height);
      if (random() % 3 == 0)
        hole = {hole[0], hole[1], hole[2], {x * 4 + 0.3 + width / 2, y * 10 + 3 + height}, hole[3]};
      for (Vec2& p : hole) p.v += noise * double(random() % 3);
      made.add(hole, random(), turned, true);
    }
  return made;
}

TEST(Triangulate, CoversFacadesWithWindowsInRowsWhereverTheOutlineBegins) {
  std::mt19937 random(7);
  const auto expectCovered = [](const Facade& wall, int which) {
    // A failed ASSERT leaves only this lambda, so the remaining walls are still tried.
    ASSERT_NEAR(wall.covered(), wall.area, 1e-9 * wall.area) << which;
  };
  for (int i = 0; i < 3000; ++i)
    expectCovered(facade(random, 1 + int(random() % 6), 1 + int(random() % 4), random()), i);
  // The fixed seed draws the same wall each time. Its outline has at most 45 corners, so 50 rounds
  // reach them all.
  for (int i = 0; i < 50; ++i) {  // 300 windows, beginning at each corner in turn
    std::mt19937 same(5);
    expectCovered(facade(same, 10, 30, std::size_t(i)), i);
  }
}

TEST(Triangulate, HolesMayTouchTheOutlineAndEachOther) {
  struct Case {
    const char* what;
    std::vector<std::vector<Vec2>> holes;
  };
  // They touch but do not overlap: the expected area subtracts each hole in full.
  const Case cases[]{
      {"corner to corner", {box(2, 2, 2, 2), box(4, 4, 2, 2)}},
      {"three in a row", {box(1, 4, 2, 1), box(3, 5, 2, 1), box(5, 6, 2, 1)}},
      {"a corner on the left side", {{{0, 5}, {2, 3}, {2, 7}}}},
      {"a corner on the right side", {{{8, 3}, {10, 5}, {8, 7}}}},
      {"corners on foot and head", {{{5, 0}, {6, 5}, {5, 10}, {4, 5}}}},
  };
  // Turning rounds each corner by itself, so one that lies on a side at 0 may fall slightly beside
  // it at other angles.
  for (const Case& c : cases)
    for (const double turned : {0.0, 0.3, 1.5707963267948966, 2.0, 3.141592653589793}) {
      Facade wall;
      wall.add(box(0, 0, 10, 10), 0, turned, false);
      for (const std::vector<Vec2>& hole : c.holes) wall.add(hole, 0, turned, true);
      EXPECT_NEAR(wall.covered(), wall.area, 1e-9) << c.what << ", turned by " << turned;
    }
}

}  // namespace
