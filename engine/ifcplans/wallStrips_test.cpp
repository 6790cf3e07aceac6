/*
 * Checks stripsOf on drawn plans by the number, order, length and width of the strips found. The
 * cases range from a plain wall to corners, a court, a T and round walls, and end with two shapes
 * that have to give none.
 */
#include "engine/ifcplans/wallStrips.h"
#include <gtest/gtest.h>
#include <numbers>

using namespace Vantrel::Engine;
using geo::Vec2;

namespace {

geo::Ring ringOf(std::initializer_list<Vec2> corners) {
  geo::Ring ring;
  for (const Vec2 p : corners) ring.push_back({p});
  return ring;
}
// Gives one corner more than chords, as both ends are included. With from above to, it runs
// clockwise, as the inner side of a wall has to.
geo::Ring circleOf(double radius, double from, double to, int chords) {
  geo::Ring ring;
  for (int i = 0; i <= chords; ++i) {
    const double angle = from + (to - from) * i / chords;
    ring.push_back({{50 + radius * std::cos(angle), 80 + radius * std::sin(angle)}});
  }
  return ring;
}

}  // namespace

// Walls end where their lines meet, or where the plan does.
TEST(WallStrips, AreFoundInPlans) {
  constexpr double kTurn = 2 * std::numbers::pi;
  // The inner arc is appended backwards to close the ring. The full circles end on the corner they
  // began with, so the last one goes.
  geo::Ring arc = circleOf(10, 0, 2, 24), around = circleOf(10, 0, kTurn, 40), within = circleOf(9, kTurn, 0, 40);
  for (const geo::Side& s : circleOf(9, 2, 0, 24)) arc.push_back(s);
  around.pop_back(), within.pop_back();
  // Lengths are those of the middle lines: a corner takes half a width off 12, leaving 11.5, and
  // an arc over the angle 2 at radius 9.5 is 19 long.
  const struct {
    const char* name;
    geo::Region plan;
    std::vector<std::pair<double, double>> strips;  // how long and how wide
  } cases[]{
      {"a wall", {ringOf({{0, 0}, {12, 0}, {12, 1}, {0, 1}}), {}}, {{12, 1}}},
      {"mitred", {ringOf({{0, 0}, {12, 0}, {11, 1}, {1, 1}}), {}}, {{11, 1}}},
      {"of an old house", {ringOf({{0, 0}, {12, 0}, {12, 1.2}, {0, 1}}), {}}, {{12, 1.1}}},
      {"around a corner", {ringOf({{0, 0}, {12, 0}, {12, 1}, {1, 1}, {1, 9}, {0, 9}}), {}}, {{11.5, 1}, {8.5, 1}}},
      {"around a court",
       {ringOf({{0, 0}, {9, 0}, {9, 9}, {0, 9}}), {ringOf({{1, 1}, {1, 8}, {8, 8}, {8, 1}})}},
       {{8, 1}, {8, 1}, {8, 1}, {8, 1}}},
      {"a T", {ringOf({{0, 0}, {12, 0}, {12, 1}, {7, 1}, {7, 9}, {5, 9}, {5, 1}, {0, 1}}), {}}, {{12, 1}, {8.5, 2}}},
      {"a part of a tower", {arc, {}}, {{19, 1}}},
      {"a tower", {around, {within}}, {{9.5 * kTurn / 2, 1}, {9.5 * kTurn / 2, 1}}},
      {"a wedge", {ringOf({{0, 0}, {12, 0}, {12, 1}, {0, 3}}), {}}, {}},
      {"with a pier", {ringOf({{0, 0}, {12, 0}, {12, 1}, {8, 1}, {8, 3}, {5, 3}, {5, 1}, {0, 1}}), {}}, {}},
  };
  for (const auto& [name, plan, wanted] : cases) {
    SCOPED_TRACE(name);
    const std::vector<WallStrip> strips = stripsOf(plan);
    // A wrong number ends the test here, before the loop could read past the end of wanted.
    ASSERT_EQ(strips.size(), wanted.size());
    for (std::size_t i = 0; i < strips.size(); ++i) {
      EXPECT_NEAR(strips[i].line.length(), wanted[i].first, 0.01);
      EXPECT_NEAR(strips[i].width, wanted[i].second, 0.01);
    }
  }
}
