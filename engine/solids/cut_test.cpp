#include "engine/solids/cut.h"
#include <gtest/gtest.h>
#include <random>
#include <set>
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

// A round wall with a window, cut at once and in two steps: the same parts, with the same names.
TEST(Cut, HalvesRoundSolids) {
  CurveLoop foot;
  foot.append(Curve::arc(Frame{{0, 0, 0}}, 10, 0, kPi));
  foot.append(Curve::line({-10, 0, 0}, {-9, 0, 0}));
  foot.append(Curve::arc(Frame{{0, 0, 0}}, 9, 0, kPi).reversed());
  foot.append(Curve::line({9, 0, 0}, {10, 0, 0}));
  for (const int curve : {1, 2, 3, 4}) foot.origins.push_back({ElementId(1), curve});
  const SolidPtr wall = combine(*extrude(std::array{foot}, {0, 0, 1}, 8), std::array{box(2, {-2, 5, 3}, {2, 15, 6})},
                                Combine::subtract);
  const Origin below{ElementId(3), 0, 0, Role::end}, above{ElementId(3), 0, 0, Role::start};
  const auto facesOf = [](const SolidPtr& s) {
    std::multiset<Origin> all;
    for (int face = 0; s && face < s->faces(); ++face) all.insert(s->origin(face));
    return all;
  };
  const auto volumeOf = [](const SolidPtr& s) { return s ? s->mass().volume : 0; };
  for (const auto& [at, up] :
       std::initializer_list<std::pair<Vec, Vec>>{{{0, 0, 4}, {0, 0, 1}},      // through the window
                                                  {{0, 0, 6}, {0, 0, 1}},      // along its head
                                                  {{0, 0, 0}, {1, 0, 0}},      // through its middle
                                                  {{0, 9.5, 0}, {0, 1, 0}},    // leaves two pieces on one side
                                                  {{0, 0, 5}, {1, 1, 1}},      // slanted
                                                  {{0, 10, 0}, {0, 1, 0}},     // touches it
                                                  {{0, 0, 20}, {0, 0, 1}}}) {  // beside it
    const Frame plane = Frame::onNormal(at, up);
    const auto [low, high] = halve(wall, plane, below, above);
    const SolidPtr first = cut(wall, plane, below), second = cut(wall, backOf(plane), above);
    EXPECT_NEAR(volumeOf(low), volumeOf(first), 1e-6);
    EXPECT_NEAR(volumeOf(high), volumeOf(second), 1e-6);
    EXPECT_EQ(facesOf(low), facesOf(first));
    EXPECT_EQ(facesOf(high), facesOf(second));
  }
}

}  // namespace
