/*
 * Checks that zones neither lose nor double any volume, by comparing the sum over their solids
 * with the volume of the body. One test draws bodies, floors and depths at random, with the number
 * of the round as seed, which its messages print. The other takes a building with a courtyard and
 * depths around half the breadth of its narrowest wing. Both run with the perimeter divided and
 * undivided.
 */
#include "engine/masses/divideMass.h"
#include <gtest/gtest.h>
#include <random>
#include "engine/solids/make.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine::geo;

namespace {

// Masses as architects draw them first: notched ones, courtyards, leaning, round and cut out of others.
class Masses {
  std::mt19937 random_;
  double upTo(double most) { return most * double(random_()) / std::mt19937::max(); }
  static CurveLoop rectangle(Vec at, double width, double depth, int id) {
    return CurveLoop::polygon(
        std::array<Vec, 4>{at, at + Vec{width, 0, 0}, at + Vec{width, depth, 0}, at + Vec{0, depth, 0}},
        Vantrel::Tarsil::DB::ElementId(id));
  }
  CurveLoop around(Vec middle, double radius, int corners, double turn) {
    std::vector<Vec> points;
    for (int i = 0; i < corners; ++i) {
      // Corners run counterclockwise: four of them with radius 10 and no turn give (10, 0), (0,
      // 10), (-10, 0) and (0, -10).
      const double a = turn + 2 * M_PI * i / corners;
      points.push_back(middle + Vec{radius * std::cos(a), radius * std::sin(a), 0});
    }
    return CurveLoop::polygon(points, Vantrel::Tarsil::DB::ElementId(1));
  }

public:
  explicit Masses(int seed) : random_(unsigned(seed)) {}
  enum Kind { Notched, Courtyard, Leaning, Twisted, Round, Joined, kKinds };
  SolidPtr next(Kind kind) {
    const double w = 30 + upTo(60), d = 30 + upTo(60), h = 20 + upTo(60), turn = upTo(3);
    const auto turned = [&](const SolidPtr& s) { return s->transformed(Trf::turn({}, {0, 0, 1}, turn)); };
    switch (kind) {
      case Notched: {
        // The inner corner stays between 0.2 and 0.8 of both sides, so the notch neither vanishes
        // nor cuts the shape apart.
        const double x = w * (0.2 + upTo(0.6)), y = d * (0.2 + upTo(0.6));
        const std::array<Vec, 6> foot{Vec{}, {w, 0, 0}, {w, y, 0}, {x, y, 0}, {x, d, 0}, {0, d, 0}};
        return turned(extrude(std::array{CurveLoop::polygon(foot, Vantrel::Tarsil::DB::ElementId(1))}, {0, 0, 1}, h));
      }
      case Courtyard:
        return turned(
            extrude(std::array{rectangle({}, w, d, 1), rectangle({8 + upTo(4), 9, 0}, w / 3, d / 3, 2)}, {0, 0, 1}, h));
      case Leaning: {
        const int corners = 3 + int(upTo(5));
        return blend(around({}, w, corners, turn), around({upTo(20), upTo(20), h}, w * (0.4 + upTo(1)), corners, turn));
      }
      case Twisted: {
        const int corners = 3 + int(upTo(5));
        return blend(around({}, w, corners, turn), around({0, 0, h}, w * (0.7 + upTo(0.6)), corners, turn + upTo(0.4)));
      }
      case Round:
        return extrude(std::array{CurveLoop{{Curve::arc(Frame{}, w / 2)}, {}}}, {0, 0, 1}, h);
      default:
        return unite(std::array{turned(extrude(std::array{rectangle({}, w, d, 1)}, {0, 0, 1}, h)),
                                extrude(std::array{rectangle({5, 5, 0}, d, w, 3)}, {0, 0, 1}, h * (0.3 + upTo(1)))});
    }
  }
  std::vector<double> floors(double height) {
    std::vector<double> all;
    // Ascending, as divideMass needs them, and 9 to 14 apart. Running on to 10 above the height
    // brings in floors over the top as well.
    for (double z = upTo(5); z < height + 10; z += 9 + upTo(5)) all.push_back(z);
    return all;
  }
  double depth() { return upTo(25); }
};

}  // namespace

TEST(MassZones, FillTheMass) {
  for (int i = 0, all = Vantrel::rounds(40); i < all; ++i) {
    Masses masses(i);
    const auto kind = Masses::Kind(i % Masses::kKinds);
    const SolidPtr body = masses.next(kind);
    const std::vector<double> floors = masses.floors(body->outline().max.z);
    const double depth = masses.depth(), whole = body->mass().volume;
    for (const bool divides : {true, false}) {
      double sum = 0;
      for (const ZoneShape& z : divideMass(body, floors, depth, divides))
        for (const SolidPtr& s : z.solids) {
          EXPECT_GT(s->mass().volume, 0) << i;
          sum += s->mass().volume;
          // The parts of a zone inside and outside the section at half height must come out
          // joined, as addLeaning does it.
          if (kind == Masses::Leaning || kind == Masses::Twisted) { EXPECT_EQ(z.solids.size(), 1u) << i; }
        }
      // A ratio, so that one tolerance fits small and large bodies.
      EXPECT_NEAR(sum / whole, 1, 1e-5) << i << ": " << kind << ", " << depth << " deep";
    }
  }
}

// The zones of a wing, one along the street and one along the courtyard, meet in its middle: just so, or by a hair.
TEST(MassZones, MeetInTheMiddleOfAWing) {
  const auto rectangle = [](Vec at, Vec to, int id) {
    return CurveLoop::polygon(std::array<Vec, 4>{at, {to.x, at.y, 0}, to, {at.x, to.y, 0}},
                              Vantrel::Tarsil::DB::ElementId(id));
  };
  // 60 by 50 less a courtyard of 20 by 20 is 2600, and 10 high that makes 26000. The wing at x
  // from 0 to 10 is the narrowest, so strips 5 deep from both its sides just meet.
  const SolidPtr body = extrude(std::array{rectangle({}, {60, 50, 0}, 1), rectangle({10, 15, 0}, {30, 35, 0}, 2)},
                                {0, 0, 1}, 10);
  for (const double depth : {4.999, 5.0, 5.00001, 5.001, 5.1})
    for (const bool divides : {true, false}) {
      double sum = 0;
      for (const ZoneShape& z : divideMass(body, {}, depth, divides))
        for (const SolidPtr& s : z.solids) sum += s->mass().volume;
      // A depth of 4.999 leaves 0.002 between the strips in that wing. Along the courtyard's 20
      // and 10 high, that is a volume of 0.4, well over the 0.026 allowed here, so losing it would
      // show.
      EXPECT_NEAR(sum / 26000, 1, 1e-6) << depth << ", " << divides;
    }
}
