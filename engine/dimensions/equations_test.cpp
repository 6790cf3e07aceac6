/*
 * Checks solve() from outside: small systems are given as lists of equations, and what comes back
 * is compared with changes and conflicts worked out by hand. Two helpers build the equations, one
 * for each way solve() treats them: those that tie two unknowns, and those that go through
 * elimination. Conflicts name equations by their index in the list, so the order in a list matters
 * to what is expected.
 */
#include "engine/dimensions/equations.h"
#include <gtest/gtest.h>
#include <random>

using namespace Vantrel::Engine;

// The second goes so much further than the first.
static Equation further(int first, int second, double value) { return {{{first, -1}, {second, 1}}, value}; }
// The middle goes half as far as both others together, and so much further.
static Equation between(int first, int middle, int last, double value) {
  return {{{first, -0.5}, {middle, 1}, {last, -0.5}}, value};
}

TEST(Equations, MoveTheFirstAndKeepTheLast) {
  const Solution s = solve({further(0, 1, 10), further(1, 2, 5)}, 3, 3);
  EXPECT_EQ(s.changes, (std::vector<double>{-15, -5, 0}));
  EXPECT_TRUE(s.conflicts.empty());
}

// The third equation only ties 3 to 4, apart from the circle. Between 0 and 2 the first two add up
// to 10 + 5 = 15, so 15 closes it and 16 does not.
TEST(Equations, ACircleHoldsOrNamesWhatContradicts) {
  std::vector<Equation> circle{further(0, 1, 10), further(1, 2, 5), further(3, 4, 1), further(0, 2, 15)};
  EXPECT_TRUE(solve(circle, 5, 5).conflicts.empty());
  circle.back().value = 16;
  const Solution s = solve(circle, 5, 5);
  ASSERT_EQ(s.conflicts.size(), 1u);
  EXPECT_EQ(s.conflicts[0].equations, (std::vector<int>{0, 1, 3})) << "not the third, which has no part in it";
}

// From 1 on all are fixed, so 0 must change by -10 to keep the first equation, while the last asks
// for -11.
TEST(Equations, WhatIsFixedHasAPartInTheConflict) {
  const Solution s = solve({further(0, 1, 10), further(3, 4, 1), further(0, 2, 11)}, 5, 1);
  ASSERT_EQ(s.conflicts.size(), 2u);
  EXPECT_EQ(s.conflicts[0].equations, (std::vector<int>{1}));
  EXPECT_EQ(s.conflicts[0].fixed, (std::vector<int>{3, 4}));
  EXPECT_EQ(s.conflicts[1].equations, (std::vector<int>{0, 2}));
  EXPECT_EQ(s.conflicts[1].fixed, (std::vector<int>{1, 2}));
}

// With 0 changing by x, 1 and 3 change by x + 2, so equal spaces put 2 at x + 4 and 4 at x. The
// last equation wants 4 one further than 2. This fails for any x, so the tie to the fixed 5 is not
// named.
TEST(Equations, EqualSpacesContradictWhatBindsTheirEnds) {
  const std::vector<Equation> all{further(5, 0, 1),    further(0, 3, 2),    further(1, 3, 0),
                                  between(0, 1, 2, 0), between(2, 3, 4, 0), further(2, 4, 1)};
  const Solution s = solve(all, 6, 5);
  ASSERT_EQ(s.conflicts.size(), 1u);
  EXPECT_EQ(s.conflicts[0].equations, (std::vector<int>{1, 2, 3, 4, 5}));
  EXPECT_TRUE(s.conflicts[0].fixed.empty());
}

// Any mixture that has a solution gets one that keeps all equations.
TEST(Equations, HoldInAnyMixture) {
  std::mt19937 random(7);
  for (int round = 0; round < 500; ++round) {
    const int count = 3 + int(random() % 30), fixed = count - 1;
    std::vector<double> wanted;
    for (int i = 0; i < count; ++i) wanted.push_back(i == fixed ? 0 : int(random() % 1000));
    std::vector<Equation> all;
    for (int i = 0; i < 2 * count; ++i) {
      const int a = int(random() % unsigned(count)), b = int(random() % unsigned(count)),
                c = int(random() % unsigned(count));
      const auto at = [&](int n) { return wanted[std::size_t(n)]; };
      // No unknown may stand twice in a sum, so a repeated one makes a plain tie instead.
      if (a != b && (c == a || c == b)) all.push_back(further(a, b, at(b) - at(a)));
      else if (a != b) all.push_back(between(a, b, c, at(b) - (at(a) + at(c)) / 2));
    }
    const Solution s = solve(all, count, fixed);
    EXPECT_TRUE(s.conflicts.empty());
    EXPECT_EQ(s.changes.back(), 0);
    for (const Equation& e : all) {
      double sum = 0;
      for (const Term& t : e.sum) sum += t.factor * s.changes[std::size_t(t.of)];
      EXPECT_NEAR(sum, e.value, 1e-6);
    }
  }
}

// However many hang on one, whichever of them gives way first.
TEST(Equations, AStarCostsNoMoreThanAChain) {
  constexpr int many = 200'000;
  std::vector<Equation> star;
  for (int i = 1; i <= many; ++i) star.push_back(further(0, i, i));
  const Solution s = solve(star, many + 1, many + 1);
  EXPECT_EQ(s.changes[0], -many);
  EXPECT_EQ(s.changes[1], 1 - many);
}
