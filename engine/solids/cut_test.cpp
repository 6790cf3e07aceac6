#include "engine/solids/cut.h"
#include <gtest/gtest.h>
#include <random>
#include "engine/solids/make.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine::geo;

namespace {

SolidPtr box(int id, Vec from, Vec to) {
  const std::vector<Vec> foot{from, {to.x, from.y, from.z}, {to.x, to.y, from.z}, {from.x, to.y, from.z}};
  return extrude(std::array{CurveLoop::polygon(foot, ElementId(id))}, {0, 0, 1}, to.z - from.z);
}

// Whether a hole in a face shares a point with the border around it: then it is a notch, and no hole.
bool hasNotchAsHole(const Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face) {
    const std::span<const int> loops = solid.loops(face);
    for (std::size_t hole = 1; hole < loops.size(); ++hole)
      for (const int half : solid.loop(loops[hole])) {
        const Vec p = solid.corners[std::size_t(solid.halves[std::size_t(half)].from)];
        for (const int side : solid.loop(loops[0]))
          if (distance(solid.curveAlong(side).closest(p).point, p) < 1e-6) return true;
      }
  }
  return false;
}

// Floors with stairs, walls with windows: they are divided where these begin and end as often as elsewhere.
TEST(Cut, GoesAlongTheSidesOfOpenings) {
  std::mt19937 random(3);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  for (int round = 0; round < Vantrel::rounds(300); ++round) {
    std::vector<SolidPtr> openings;
    for (int x = 1; x < 8; x += 2)
      for (int y = 1; y < 8; y += 2) {
        if (upTo(3)) continue;
        const double low = upTo(3) ? -1 : 0.5, width = upTo(4) ? 1 : 2;  // some touch the next one, or the border
        openings.push_back(box(10 * x + y, {double(x), double(y), low}, {x + width, y + 1.0, 2}));
      }
    SolidPtr whole = box(1, {0, 0, 0}, {9, 9, 1});
    if (!openings.empty()) whole = combine(*whole, openings, Combine::subtract);
    const Vec along = upTo(4) ? Vec{1, 0, 0} : upTo(2) ? Vec{0, 0, 1} : unit({1, 1, 0});
    const Vec at{double(upTo(10)), double(upTo(10)), 0.5 * upTo(3)};
    const Frame plane = Frame::onNormal(at, along);
    double sum = 0;
    for (const Frame& side : {plane, Frame{plane.origin, plane.y, plane.x}})
      if (const SolidPtr part = cut(whole, side, {ElementId(2), 0, 0, Role::end})) {
        sum += part->mass().volume;
        EXPECT_FALSE(hasNotchAsHole(*part)) << round;
        EXPECT_GT(part->mass().volume, 0) << round;
      }
    ASSERT_NEAR(sum, whole->mass().volume, 1e-6) << round;
  }
}

}  // namespace
