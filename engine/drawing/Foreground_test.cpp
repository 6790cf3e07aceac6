/*
 * Holds the grid of depths to two promises: random tilted faces must not make it hide a box whose
 * top can be seen, and walls stacked on each other must hide what spans their joints. Both tests
 * build the grid from the outlines first, then lay the faces into it with one buffer of cells, and
 * only then ask what is hidden. Larger z is nearer to the viewer.
 */
#include "engine/drawing/Foreground.h"
#include <gtest/gtest.h>
#include <random>

using namespace Vantrel::Engine;
using geo::Vec;

namespace {

// Along and up must turn counterclockwise in the picture: lay() drops a face whose normal points
// away, and isUnder() takes the left of each side as inside. The diagonal from a to c is left out
// of the border, since it would mark the cells it passes as crossed.
LargeFace rectangle(Vec a, Vec along, Vec up) {
  const Vec b = a + along, c = b + up, d = a + up;
  return {{{a, b, c}, {a, c, d}}, {{a, b}, {b, c}, {c, d}, {d, a}}};
}
bool isUnder(const LargeFace& face, Vec p) {
  return std::ranges::any_of(face.triangles, [&](const auto& t) {
    for (std::size_t i = 0; i < 3; ++i) {
      const Vec a = t[i], way = t[(i + 1) % 3] - a;
      if (way.x * (p.y - a.y) - way.y * (p.x - a.x) < -1e-9) return false;
    }
    const Vec n = cross(t[1] - t[0], t[2] - t[0]);
    return dot(n, p - t[0]) < 0;
  });
}

constexpr geo::Outline kPicture{{0, 0, 0}, {100, 100, 50}};

// Whatever it says is hidden: no point of that sees the sky.
TEST(Foreground, HidesNothingThatIsSeen) {
  std::mt19937 random(3);
  const auto upTo = [&](double most) { return std::uniform_real_distribution<double>(0, most)(random); };
  int hidden = 0;
  for (int round = 0; round < 50; ++round) {
    std::vector<LargeFace> faces;
    std::vector<geo::Outline> boxes;
    for (int i = 0; i < 12; ++i) {
      const Vec at{upTo(70), upTo(70), 20 + upTo(20)};
      const bool isSkew = i % 2;  // half of them end along the lines of the picture
      faces.push_back(
          rectangle(at, {10 + upTo(20), isSkew ? upTo(5) : 0, upTo(9)}, {isSkew ? -upTo(5) : 0, 10 + upTo(20), 0}));
      boxes.emplace_back();
      for (const auto& t : faces.back().triangles)
        for (const Vec p : t) boxes.back().add(p);
    }
    Foreground foreground(boxes, kPicture, 2);
    std::vector<char> cells;
    for (const LargeFace& face : faces) foreground.lay(face, cells);
    for (int i = 0; i < 200; ++i) {
      const Vec low{upTo(95), upTo(95), upTo(30)}, high = low + Vec{upTo(5), upTo(5), upTo(5)};
      if (!foreground.hides({low, high})) continue;
      ++hidden;
      for (int k = 0; k < 30; ++k) {
        // The points are taken from the top of the box: where a face covers one of them, it covers
        // all of the box that lies below.
        const Vec p{low.x + upTo(high.x - low.x), low.y + upTo(high.y - low.y), high.z};
        EXPECT_TRUE(std::ranges::any_of(faces, [&](const LargeFace& f) { return isUnder(f, p); }))
            << round << ": " << p.x << " " << p.y << " " << p.z;
      }
    }
  }
  // Without this, a grid that hides nothing at all would pass.
  EXPECT_GT(hidden, 500);
}

// Walls of two storeys end along one line: what stands behind both is hidden, but not behind the window between them.
TEST(Foreground, HasNoGapsBetweenStoreys) {
  std::vector<geo::Outline> walls;
  for (int storey = 0; storey < 8; ++storey) walls.push_back({{0, storey * 12.1, 20}, {100, storey * 12.1 + 12.1, 20}});
  Foreground foreground(walls, kPicture, 3);
  std::vector<char> cells;
  for (std::size_t i = 0; i < walls.size(); ++i) {
    const Vec low = walls[i].min, high = walls[i].max;
    // Storey 3 is the hole, from 36.3 to 48.4. A box that ends at 36.3 is hidden, one that reaches
    // up to 37 is not.
    if (i != 3) foreground.lay(rectangle(low, {high.x - low.x, 0, 0}, {0, high.y - low.y, 0}), cells);
  }
  EXPECT_TRUE(foreground.hides({{5, 10, 0}, {9, 30, 19}}));
  EXPECT_TRUE(foreground.hides({{0, 0, 0}, {100, 36.3, 19}}));
  EXPECT_FALSE(foreground.hides({{5, 10, 0}, {9, 30, 21}}));
  EXPECT_FALSE(foreground.hides({{5, 10, 0}, {9, 37, 19}}));
}

}  // namespace
