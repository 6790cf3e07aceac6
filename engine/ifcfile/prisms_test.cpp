/*
 * Draws out bodies with addSweep, writes their faces as different files would, and checks what
 * findPrisms makes of them. Known bodies go through written, which places, rounds, splits and
 * flips their faces, and the sweeps found are judged by their number and by their volume. Further
 * tests take bodies that are no prisms, skins that need mending first, and a column whose chords
 * should become arcs. The random numbers start from a fixed seed, so a failure comes back on the
 * next run.
 */
#include "engine/ifcfile/prisms.h"
#include <gtest/gtest.h>
#include <numeric>
#include <random>
#include "engine/ifcfile/faces.h"

using namespace Vantrel::Engine;
using geo::Vec;

namespace {

struct Writing {  // how a file shows a body
  bool inTriangles = false, looksAnyWay = false;
  // The step to which coordinates are rounded; 0 leaves them as they are.
  double rounding = 0;
};

std::vector<IFCFace> written(std::vector<IFCFace> faces, const geo::Trf& at, const Writing& how, std::mt19937& random) {
  std::vector<IFCFace> all;
  for (const IFCFace& face : faces) {
    IFCFace placed = face;
    for (std::vector<Vec>& loop : placed)
      for (Vec& p : loop) {
        // Rounded only after it is placed: in a turned body this moves corners a little off the
        // planes of their faces, which is what the search has to bear.
        p = at.point(p);
        const auto round = [&](double& x) { x = how.rounding > 0 ? std::round(x / how.rounding) * how.rounding : x; };
        round(p.x), round(p.y), round(p.z);
      }
    if (!how.inTriangles) {
      all.push_back(std::move(placed));
      continue;
    }
    const geo::Frame plane = geo::Frame::onNormal(placed[0][0], areaVector(placed));
    std::vector<Vec> corners;
    std::vector<geo::Vec2> flat;
    std::vector<std::vector<int>> rings;
    // Corners and flat grow together, so an index that the triangulation returns for a flat point
    // also finds the corner in space.
    for (const std::vector<Vec>& loop : placed) {
      rings.emplace_back();
      for (const Vec p : loop)
        rings.back().push_back(int(corners.size())), corners.push_back(p), flat.push_back(plane.in(p));
    }
    for (const auto& [a, b, c] : geo::triangulate(flat, rings))
      all.push_back({{corners[std::size_t(a)], corners[std::size_t(b)], corners[std::size_t(c)]}});
  }
  // All loops of a face are reversed together, so a hole keeps running opposite to its outline if
  // it did before.
  if (how.looksAnyWay)
    for (IFCFace& f : all)
      if (random() % 2)
        for (std::vector<Vec>& loop : f) std::ranges::reverse(loop);
  return all;
}

// Takes only the start of each curve, so it suits loops of straight lines; arcs would be cut to
// chords. Loops add up with their sign, so a hole that runs opposite to its outline is taken off:
// 20 by 12 less 5 by 2, drawn out by 1, is 230.
double volumeOf(const std::vector<IFCSweep>& sweeps) {
  double volume = 0;
  for (const IFCSweep& sweep : sweeps) {
    Vec spread;
    for (const std::vector<geo::Curve>& loop : sweep.loops) {
      std::vector<Vec> corners;
      for (const geo::Curve& c : loop) corners.push_back(c.from());
      spread += areaVector({corners});
    }
    volume += std::abs(dot(spread, sweep.by));
  }
  return volume;
}

std::vector<Vec> rectangle(double x, double y, double width, double depth, double z = 0) {
  return {{x, y, z}, {x + width, y, z}, {x + width, y + depth, z}, {x, y + depth, z}};
}

// A frame around a hole, a corner, a table on four legs, a post with a chamfer.
std::vector<std::pair<std::vector<IFCFace>, std::size_t>> bodies() {
  // The number beside each body is how many sweeps should be found in it.
  std::vector<std::pair<std::vector<IFCFace>, std::size_t>> all;
  addSweep(all.emplace_back(std::vector<IFCFace>(), 1).first, {rectangle(0, 0, 20, 12), rectangle(4, 3, 5, 2)},
           {0, 0, 1});
  addSweep(all.emplace_back(std::vector<IFCFace>(), 1).first,
           {{{0, 0, 0}, {20, 0, 0}, {20, 8, 0}, {9, 8, 0}, {9, 15, 0}, {0, 15, 0}}}, {0, 0, 0.6});
  // This reference holds only until the next body is added, which may move the list. The legs end
  // at 2.3, where the top begins, so the table is five layers: the top and four legs.
  auto& table = all.emplace_back(std::vector<IFCFace>(), 5).first;
  addSweep(table, {rectangle(0, 0, 6, 3, 2.3)}, {0, 0, 0.2});
  for (const double x : {0.2, 5.6})
    for (const double y : {0.2, 2.6}) addSweep(table, {rectangle(x, y, 0.2, 0.2)}, {0, 0, 2.3});
  addSweep(all.emplace_back(std::vector<IFCFace>(), 1).first,
           {{{0, 0, 0}, {1, 0, 0}, {1, 0.8, 0}, {0.8, 1, 0}, {0, 1, 0}}}, {0, 0, 30});
  return all;
}

TEST(Prisms, AreFoundInAnyPositionHoweverTheyAreWritten) {
  std::mt19937 random(3);
  const Writing ways[]{{},
                       {.inTriangles = true},
                       {.inTriangles = true, .looksAnyWay = true},
                       {.rounding = 0.001 / 0.3048},
                       {.inTriangles = true, .rounding = 0.001 / 0.3048}};
  const auto number = [&] { return double(random() % 2001) / 1000 - 1; };
  for (int turn = 0; turn < 200; ++turn) {
    geo::Trf at;
    // Every fourth body is only moved, not turned, so that upright ones are tried as well.
    if (turn % 4) {
      const double angle = 3 * number();  // on its own: compilers evaluate the arguments of a call in different orders
      at = geo::Trf::turn({}, unit(Vec{number(), number(), number() + 0.1}), angle);
    }
    at.origin = Vec{number(), number(), number()} * 500;
    int kind = 0;
    for (const auto& [faces, count] : bodies())
      for (const Writing& how : ways) {
        // Five ways of writing for each body: 7 is the second body in the third way.
        SCOPED_TRACE(testing::Message() << turn << ", " << kind++);
        const std::vector<IFCSweep> found = findPrisms(written(faces, at, how, random));
        if (how.rounding == 0) {  // else a table may lie on its side, as two frames
          EXPECT_EQ(found.size(), count);
        }
        // Measured before the body is placed, since moving and turning do not change it. As a
        // search without result has a volume of 0, this also fails where nothing was found in
        // rounded corners.
        const double volume = std::abs(Vantrel::Engine::volumeOf(faces));
        EXPECT_NEAR(volumeOf(found), volume, (how.rounding > 0 ? 0.03 : 1e-6) * volume);
      }
  }
}

// A pyramid, a leaning box without its lid, a slab whose top leans.
TEST(Prisms, AreNothingElse) {
  const std::vector<Vec> foot = rectangle(0, 0, 4, 4);
  std::vector<IFCFace> pyramid{{foot}}, box, wedge;
  // Each side runs along its edge of the foot backwards, so that foot and sides agree on which way
  // is out.
  for (std::size_t i = 0; i < 4; ++i) pyramid.push_back({{foot[(i + 1) % 4], foot[i], {2, 2, 3}}});
  EXPECT_TRUE(findPrisms(pyramid).empty());
  addSweep(box, {foot}, {0, 0, 5});
  // Found while it is whole, so that the face taken away next is the only reason for the refusal.
  EXPECT_EQ(findPrisms(box).size(), 1u);
  box.pop_back();
  EXPECT_TRUE(findPrisms(box).empty());
  addSweep(wedge, {{{0, 0, 0}, {9, 0, 0}, {9, 7, 0}, {2, 7, 0}}}, {0, 0, 1});
  // Faces have their own copies of shared corners; as the rise depends on x and y alone, the
  // copies stay together. The top then stands at 1 over {0, 0} and at 3.3 over {9, 7}.
  for (IFCFace& f : wedge)
    for (Vec& p : f[0])
      if (p.z > 0) p.z += 0.1 * p.x + 0.2 * p.y;
  EXPECT_TRUE(findPrisms(wedge).empty());
  EXPECT_TRUE(findPrisms({}).empty());
  const std::vector<IFCFace> lost{{{}}, {}, {{{1, 2, 3}}}};  // of a damaged file
  EXPECT_TRUE(findPrisms(lost).empty());
  EXPECT_FALSE(solidOf(lost));
}

// One face of a tube looks inwards, and an end is open: that is closed with a hole in it.
TEST(Prisms, AreMendedWhereAFaceWasForgotten) {
  std::vector<IFCFace> tube;
  addSweep(tube, {rectangle(0, 0, 1, 1), rectangle(0.2, 0.2, 0.6, 0.6)}, {0, 0, 9});
  std::ranges::reverse(tube[1][0]);
  tube.pop_back();
  EXPECT_TRUE(findPrisms(tube).empty());
  const std::vector<IFCSweep> found = findPrisms(mended(tube));
  ASSERT_EQ(found.size(), 1u);
  // The end is 1 - 0.6 * 0.6 = 0.64 large. The bowl below has no hole in its open end, and mended
  // leaves it open.
  EXPECT_NEAR(volumeOf(found), 9 * 0.64, 1e-9);
  std::vector<IFCFace> bowl;
  addSweep(bowl, {rectangle(0, 0, 4, 4)}, {0, 0, 1});
  bowl.pop_back();
  EXPECT_EQ(mended(bowl).size(), bowl.size());
}

TEST(Prisms, MayBeRound) {
  std::vector<Vec> around;
  // One corner for each 10 degrees, on a radius of 1 around {3, 0}. The two half circles expected
  // below start at {4, 0, 0}, the centre moved by the radius along x.
  for (int i = 0; i < 36; ++i) around.push_back({3 + std::cos(i * geo::kPi / 18), std::sin(i * geo::kPi / 18), 0});
  std::vector<IFCFace> column;
  addSweep(column, {around}, {0, 0, 10});
  const std::vector<IFCSweep> found = findPrisms(column);
  ASSERT_EQ(found.size(), 1u);
  ASSERT_EQ(found[0].loops[0].size(), 2u);
  EXPECT_EQ(found[0].loops[0][0].kind(), geo::Curve::Kind::arc);
  EXPECT_TRUE(near(found[0].loops[0][0].from(), {4, 0, 0}, 1e-6));
}

}  // namespace
