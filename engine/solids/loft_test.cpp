// Free forms: what they enclose, and that none passes through itself.
#include "engine/solids/loft.h"
#include <gtest/gtest.h>
#include <random>
#include "runtime/rounds.h"

using namespace Vantrel::Engine::geo;

namespace {

Section star(int corners, double radius, double turn, Vec at) {
  std::vector<Vec> all;
  for (int k = 0; k < corners; ++k) {
    const double a = turn + 2 * kPi * k / corners;
    all.push_back(at + Vec{radius * std::cos(a), radius * std::sin(a), 0});
  }
  return {CurveLoop::polygon(all)};
}

// How often the skin of a solid goes around a point.
double winding(const std::vector<Mesh>& skin, Vec p) {
  double angle = 0;
  for (const Mesh& m : skin)
    for (const auto& [i, j, k] : m.triangles) {
      const Vec a = m.points[std::size_t(i)] - p, b = m.points[std::size_t(j)] - p, c = m.points[std::size_t(k)] - p;
      const double la = length(a), lb = length(b), lc = length(c);
      angle += 2 * std::atan2(dot(a, cross(b, c)), la * lb * lc + dot(a, b) * lc + dot(b, c) * la + dot(c, a) * lb);
    }
  return angle / (4 * kPi);
}

// Five profiles, each turned a little further: what lies between is smooth, and each side is one face.
TEST(Lofts, AreSmoothThroughTheirProfiles) {
  std::vector<Section> tower;
  for (int i = 0; i < 5; ++i) tower.push_back(star(4, 30, i * 0.25, {0, 0, i * 75.0}));
  const SolidPtr solid = loft(tower);
  EXPECT_EQ(solid->faces(), 6);
  EXPECT_NEAR(solid->mass().volume, 1800 * 300, 5);
}

TEST(Lofts, StandStillNowhere) {
  const auto row = [](double length, double height) {
    return Section{{{Curve::line({0, 0, height}, {length, 0, height})}, {}}};
  };
  const Section foot = star(4, 5, 0, {}), top = star(4, 5, 0, {0, 0, 9});
  const std::vector<Section> cases[] = {{foot, top, top},
                                        {foot, foot, top, star(4, 3, 0, {0, 0, 12})},
                                        {foot, foot, foot},
                                        {row(5, 0), row(6, 3), row(6, 3)}};
  for (const std::vector<Section>& profiles : cases) EXPECT_THROW(loft(profiles), GeometryError);
}

TEST(Lofts, BecomePlainSolidsWhereTheyCan) {
  const Section square = star(4, 1, 0, {}), above = star(4, 1, 0, {0, 0, 3});
  const Section ring{CurveLoop{{Curve::arc(Frame{}, 2)}, {}}, CurveLoop{{Curve::arc(Frame{}, 1)}, {}}};
  Section higher = ring;
  for (CurveLoop& l : higher) l = l.transformed(Trf::move({0, 0, 5}));
  EXPECT_NEAR(loft(std::array{square, above})->mass().volume, 6, 1e-9);
  const SolidPtr pipe = loft(std::array{ring, higher});
  EXPECT_NEAR(pipe->mass().volume, 15 * kPi, 1e-6);
  int round = 0;
  for (int f = 0; f < pipe->faces(); ++f) round += std::holds_alternative<Cylinder>(pipe->surface(f));
  EXPECT_EQ(round, 4);
  // From a ring to a wider one, around a hole that stays
  Section wider{CurveLoop{{Curve::arc(Frame{{0, 0, 5}}, 3)}, {}}, higher[1]};
  EXPECT_NEAR(loft(std::array{ring, wider})->mass().volume, kPi * 5 * (4 + 6 + 9) / 3 - 5 * kPi, 1e-4);
}

TEST(Lofts, OfUnequalProfilesAreEvenedOut) {
  const Section round{CurveLoop{{Curve::arc(Frame{{0, 0, 8}}, 1)}, {}}};
  const double volume = loft(std::array{star(4, 2, 0, {}), star(8, 2, 0, {0, 0, 4}), round})->mass().volume;
  EXPECT_GT(volume, 8 * 5);
  EXPECT_LT(volume, 8 * 12);
  // A closed spline gets corners where the others have them, the last piece leads past the point where it closes.
  std::vector<Vec> through;
  for (int k = 0; k < 12; ++k) through.push_back({2 * std::cos(k * kPi / 6), 2 * std::sin(k * kPi / 6), 4});
  const Section smooth{CurveLoop{{Curve::hermite(through, true)}, {}}};
  const Section square = star(4, 2, 1, {}), ring{CurveLoop{{Curve::arc(Frame{{0, 0, 4}}, 2)}, {}}};
  EXPECT_NEAR(loft(std::array{square, smooth})->mass().volume, loft(std::array{square, ring})->mass().volume, 0.1);
}

// A sheet has two faces for each side, and nothing between them.
TEST(Lofts, OfOneProfileOrOfOpenOnesAreSheets) {
  struct {
    std::vector<Section> profiles;
    int faces;
    double area;
  } cases[]{
      {{star(4, 1, 0, {})}, 2, 2},
      {{{CurveLoop{{Curve::arc(Frame{}, 2)}, {}}}}, 2, 4 * kPi},
      {{{{{Curve::line({}, {2, 0, 0}), Curve::line({2, 0, 0}, {2, 1, 0})}, {}}},
        {{{Curve::line({0, 0, 4}, {2, 0, 4}), Curve::line({2, 0, 4}, {2, 1, 4})}, {}}}},
       4,
       12},
      {{{{{Curve::arc(Frame{}, 1, 0, kPi)}, {}}}, {{{Curve::arc(Frame{{0, 0, 3}}, 1, 0, kPi)}, {}}}}, 2, 3 * kPi},
  };
  for (const auto& c : cases) {
    const SolidPtr sheet = loft(c.profiles);
    EXPECT_EQ(sheet->faces(), c.faces);
    EXPECT_NEAR(sheet->mass().volume, 0, 1e-9);
    EXPECT_NEAR(sheet->totalArea(), 2 * c.area, 1e-4);
    for (int f = 0; f < sheet->faces(); ++f) EXPECT_TRUE(nameOfFace(*sheet, f));
  }
}

// A quarter of a circle on top of a line, beside the axis or up to it: faces, edges and normals as of any solid.
TEST(Lofts, TurnOpenRows) {
  const Curve arc = Curve::arc(Frame{{}, {1, 0, 0}, {0, 0, 1}}, 2, 0, kPi / 2);  // up to the axis
  struct {
    CurveLoop row;
    double area, volume;  // of a radian
  } cases[]{{{{Curve::line({2, 0, -1}, {2, 0, 0}), arc}}, 2 + 4, 0},
            {{{Curve::line({2, 0, -1}, {2, 0, 0})}}, 2, 0},
            {{{Curve::line({0, 0, 0}, {2, 0, 0}), Curve::line({2, 0, 0}, {2, 0, 1})}}, 2 + 2, 0},
            {{{Curve::line({0, 0, 0}, {2, 0, 0}), arc}}, 0, 8.0 / 3}};
  for (const auto& c : cases)
    for (const double angle : {1.0, kPi, 5.0, 2 * kPi}) {
      SCOPED_TRACE(angle);
      const SolidPtr made = turnedRow({}, c.row, 0.5, 0.5 + angle);
      EXPECT_NEAR(made->mass().volume, c.volume * angle, 1e-6);
      EXPECT_NEAR(c.area > 0 ? made->totalArea() : 0, 2 * c.area * angle, 1e-6);
      for (int f = 0; f < made->faces(); ++f) EXPECT_TRUE(nameOfFace(*made, f));
    }
}

// A pane over four points of which one is lifted, with a hole or without; drawn out, or to a plane end.
TEST(Lofts, AreFoldedWhereTheirEndsAreNotPlane) {
  const auto profile = [](double lift, double height, bool hole) {
    Section s{CurveLoop::polygon(
        std::array<Vec, 4>{Vec{0, 0, height}, {10, 0, height}, {10, 8, height + lift}, {0, 8, height}})};
    if (hole)
      s.push_back(
          CurveLoop::polygon(std::array<Vec, 4>{Vec{1, 1, height}, {1, 3, height}, {4, 3, height}, {4, 1, height}}));
    return s;
  };
  for (const double lift : {0.0, 1.0 / 96, 2.0, -2.0})
    for (const bool hole : {false, true}) {
      SCOPED_TRACE(lift);
      const SolidPtr pane = loft(std::array{profile(lift, 0, hole), profile(lift, 0.5, hole)});
      EXPECT_NEAR(pane->mass().volume, (80 - 6 * hole) * 0.5, 1e-9);
      for (int f = 0; f < pane->faces(); ++f) EXPECT_TRUE(nameOfFace(*pane, f));
      const double above = loft(std::array{profile(lift, 0, hole), profile(0, 5, hole)})->mass().volume;
      EXPECT_NEAR(above, (80 - 6 * hole) * 5, 1e-9 + 80 * std::abs(lift) / 3);
    }
  EXPECT_THROW(loft(std::array{profile(1, 0, false), profile(1, 0, false)}), GeometryError);
  // An arrow: three of its corners lie on one line, but for a hair
  for (const double hair : {0.0, 1e-9, -1e-9, 1e-5, -1e-5}) {
    Section arrow{CurveLoop::polygon(
        std::array<Vec, 6>{Vec{0, 0, 0.1}, {2, 2 + hair, 0}, {4, 0, 0}, {4, 2, 0}, {2, 4, 0.2}, {0, 2, 0}})};
    const Section above{arrow[0].transformed(Trf::move({0, 0, 0.25}))};
    EXPECT_NEAR(loft(std::array{arrow, above})->mass().volume, 2, 1e-4) << hair;
  }
}

TEST(Lofts, FollowPathsOfSeveralCurves) {
  const Curve up = Curve::line({}, {0, 0, 10}),
              bend = Curve::arc(Frame{{5, 0, 10}, {-1, 0, 0}, {0, 0, 1}}, 5, 0, kPi / 2),
              on = Curve::line({5, 0, 15}, {15, 0, 15});
  Section end;
  end.push_back(CurveLoop::polygon(std::array<Vec, 4>{Vec{15, -1, 14}, {15, 1, 14}, {15, 1, 16}, {15, -1, 16}}));
  const Section start{CurveLoop::polygon(std::array<Vec, 4>{Vec{1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, {-1, -1, 0}})};
  const CurveLoop path{{up, bend, on}, {}};
  const double length = 20 + 2.5 * kPi;
  EXPECT_NEAR(loftAlong(path, std::array{start})->mass().volume, 4 * length, 1e-3);
  EXPECT_NEAR(loftAlong(path, std::array{start, end})->mass().volume, 4 * length, 1e-3);
  EXPECT_THROW(loftAlong(path, std::array{star(4, 1, 0, {0, 0, -3})}), GeometryError);
}

// Of random profiles the kernel makes many solids that pass through themselves, closed and of a good volume. None of
// them gets through: a point lies inside once, or not at all.
TEST(Lofts, NeverPassThroughThemselves) {
  std::mt19937 random(7);
  const auto any = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  int refused = 0, made = 0;
  for (int round = 0; round < Vantrel::rounds(30); ++round) {
    std::vector<Section> profiles;
    const int corners = int(any(3, 7)), count = int(any(2, 6));
    double height = 0;
    for (int i = 0; i < count; ++i) {
      Section s = star(corners, any(1, 10), any(0, 2), {any(-8, 8), any(-8, 8), height += any(2, 20)});
      s[0] = s[0].transformed(Trf::turn(s[0].curves[0].from(), {1, 0, 0}, any(-0.8, 0.8)));
      profiles.push_back(s);
    }
    SolidPtr solid;
    try {
      solid = loft(profiles);
    } catch (const GeometryError&) {
      ++refused;
      continue;
    }
    ++made;
    std::vector<Mesh> skin;
    for (int f = 0; f < solid->faces(); ++f) skin.push_back(solid->mesh(f, kSag));
    const Outline box = solid->outline();
    for (int i = 0; i < 40; ++i) {
      const double times = winding(skin,
                                   {any(box.min.x, box.max.x), any(box.min.y, box.max.y), any(box.min.z, box.max.z)});
      EXPECT_TRUE(std::abs(times) < 0.05 || std::abs(times - 1) < 0.05) << "round " << round << ": " << times;
    }
  }
  EXPECT_GT(made, refused / 4);
}

}  // namespace
