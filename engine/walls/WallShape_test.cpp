/*
 * Builds small walls, lets join settle their ends, and checks the solids from wallSolid against
 * volumes worked out by formula. Since join fills in the end cuts, it comes before wallSolid,
 * while openings and profiles may still change between the two. Some tests compare the planar road
 * with the kernel, others intersect neighbours or lay their footprints over one another. The last
 * ones write references as text, change the walls or their numbers, and look for the same faces
 * and edges again.
 */
#include "engine/walls/WallPlan.h"
#include "runtime/rounds.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>
#include <sstream>

using namespace Vantrel::Engine;
using namespace Vantrel::Engine::geo;

namespace {

// Together 0.5 wide. With left at 0.25, as wall() sets it, the base line runs down the middle, so
// what a slanted end gains on one side it loses on the other, and volume is length on that line
// times 0.5 times height.
const std::vector<WallLayer> kLayers{{1, 0.1}, {2, 0.3}, {3, 0.1}};

// The last two braces are the openings and the end cuts; the cuts stay empty until join.
WallShape wall(int id, Vec from, Vec to) { return {ElementId(id), from, to, 10, 0.25, kLayers, {}, {}}; }
// The order of corners matters: side 0 is the sill and side 1 the jamb at x1, which tests name by
// number, and corners 0 and 2 lie opposite each other, which is all that Document saves.
HostOpening opening(int id, double x0, double z0, double x1, double z1) {
  return {ElementId(id), {{x0, z0}, {x1, z0}, {x1, z1}, {x0, z1}}};
}

// The wall of these tests: a door and a window, and a neighbour at each end. WallShape 1 is the first.
std::vector<WallShape> corner(double length = 20) {
  // Wall 2 begins where wall 1 ends, and wall 3 ends where wall 1 begins, so neither end of wall 1
  // is free and both kinds of contact occur.
  std::vector<WallShape> w{wall(1, {0, 0, 0}, {length, 0, 0}), wall(2, {length, 0, 0}, {length, 12, 0}),
                           wall(3, {-5, 9, 0}, {0, 0, 0})};
  w[0].openings = {opening(11, 3, 0, 6, 7), opening(12, 9, 3, 12, 6)};
  join(w);
  return w;
}

TEST(WallShape, LayersAndOpeningsMeasure) {
  WallShape w = wall(1, {0, 0, 0}, {20, 0, 0});
  join({&w, 1});
  EXPECT_NEAR(wallSolid(w)->mass().volume, 100, 1e-9);
  w.openings = {opening(11, 5, 2, 8, 5)};
  // The window takes 3 * 3 * 0.5 = 4.5 from 20 * 0.5 * 10 = 100. Below, the layers must lose the
  // same amount between them.
  EXPECT_NEAR(wallSolid(w)->mass().volume, 95.5, 1e-9);
  double layers = 0;
  for (const WallLayer& l : w.layers) layers += wallSolid(w, l.id)->mass().volume;
  EXPECT_NEAR(layers, 95.5, 1e-9);
}

// Drawings show no lines between pieces of one curve.
TEST(WallShape, AnArchIsOneCurve) {
  WallShape w = wall(1, {0, 0, 0}, {20, 0, 0});
  join({&w, 1});
  HostOpening arch{ElementId(11), {{8, 2}, {12, 2}}};
  // Thirteen points, 15 degrees apart, from (12, 5) over the top to (8, 5). The half circle starts
  // and ends upright, so it goes on from both jambs without a bend.
  for (int i = 0; i <= 12; ++i)
    arch.boundary.push_back(Vec2{10 + 2 * std::cos(i * kPi / 12), 5 + 2 * std::sin(i * kPi / 12)});
  w.openings = {arch};
  for (const int layer : {0, 2}) {
    const SolidPtr solid = wallSolid(w, layer);
    std::set<int> curves;
    std::set<Origin> origins;
    for (int f = 0; f < solid->faces(); ++f)
      if (const Origin o = solid->origin(f); o.source == arch.id) curves.insert(o.curve), origins.insert(o);
    EXPECT_EQ(curves.size(), 2u) << "the sill, and what goes on smoothly from jamb to jamb";
    // Each side still has an origin of its own: the sill, two jambs and twelve pieces of the arch
    // make 15, though all but the sill share one curve.
    EXPECT_EQ(origins.size(), 15u);
  }
}

// Walls around a joint fill its neighbourhood exactly once: no gap, no overlap, whatever their number, angles and
// widths.
TEST(WallShape, JointsLeaveNoGap) {
  const std::vector<std::vector<double>> joints{
      {0, 90}, {0, 135}, {10, 190}, {0, 120, 240}, {0, 90, 180}, {0, 90, 180, 270}, {5, 80, 150, 200, 300}};
  for (const std::vector<double>& angles : joints) {
    std::vector<WallShape> walls;
    for (const double a : angles) {
      walls.push_back(wall(int(walls.size()) + 1, {}, Vec{std::cos(a * kPi / 180), std::sin(a * kPi / 180), 0} * 20));
      // The second wall is made 0.8 wide and off its base line, from 0.45 to -0.35, so that joints
      // also have to close between unequal sides.
      if (walls.size() == 2) walls[1].layers[0].thickness = 0.4, walls[1].left = 0.45;
      // The first, third and fifth walls are turned round to end at the joint while the others
      // start there: left and right change places for them, and both ends of a wall get tried.
      if (walls.size() % 2) std::swap(walls.back().from, walls.back().to);
    }
    for (const int leader : {0, 1, 2}) {  // or neither of two
      // Only joints of two walls are tried with a leader. With leader 0 the line below clears the
      // flag on every wall, which also undoes what an earlier pass has set.
      if (leader && walls.size() != 2) continue;
      for (int i = 0; i < int(walls.size()); ++i) walls[std::size_t(i)].leads.fill(leader == i + 1);
      join(walls);
      Arrangement plan;
      double sum = 0;
      for (const WallShape& w : walls) {
        const SolidPtr s = wallSolid(w);
        sum += s->mass().volume / w.height;
        const Name bottom{originOf(kBottom), {}, {}};
        Ring ring;
        for (const int h : s->loop(s->loops(find(*s, bottom)[0])[0])) {
          const Vec p = s->corners[s->halves[h].from];
          // The bottom face is seen from below, so its loop runs clockwise from above. Putting
          // each corner in front turns the ring round.
          ring.insert(ring.begin(), Side{{p.x, p.y}});
        }
        plan.add(ring, Arrangement::first);
      }
      double covered = 0;
      for (const Region& r : plan.regions([](int n, int) { return n > 0; })) covered += area(r);
      // An overlap counts twice in the sum but once in the covered area, so equality rules
      // overlaps out. It would not notice a gap; the two checks after it do, by asking for one
      // connected region without a hole.
      EXPECT_NEAR(covered, sum, 1e-6) << angles.size() << " walls";
      EXPECT_EQ(plan.regions([](int n, int) { return n > 0; }).size(), 1u);
      EXPECT_TRUE(plan.regions([](int n, int) { return n == 0; }).empty());  // no hole in the middle
    }
  }
}

TEST(WallShape, ButtsAgainstAWallThatGoesOn) {
  std::vector<WallShape> w{wall(1, {0, 0, 0}, {20, 0, 0}), wall(2, {8, 0, 0}, {12, 10, 0}),
                           wall(3, {10, -9, 0}, {10, 0, 0})};
  join(w);
  // The wall stops at the near face of wall 1, at y = 0.25. It climbs 10 over a length of hypot(4,
  // 10), about 10.77, so it loses 0.25 / 10 of that length, about 0.27. Wall 3 comes in squarely
  // and keeps 9 - 0.25 = 8.75.
  EXPECT_NEAR(wallSolid(w[1])->mass().volume, 10 * 0.5 * (std::hypot(4, 10) - 0.25 * std::hypot(4, 10) / 10), 1e-9);
  EXPECT_NEAR(wallSolid(w[2])->mass().volume, 10 * 0.5 * 8.75, 1e-9);
}

// ---- curved walls

WallShape curved(int id, double radius, double from, double to) {  // about the origin
  // The sign of the radius only tells the direction, positive for counterclockwise, so the end
  // points take its absolute value. The angles must run the same way: from below to for a positive
  // radius, above it for a negative one.
  WallShape w = wall(id, Vec{std::cos(from), std::sin(from), 0} * std::abs(radius),
                     Vec{std::cos(to), std::sin(to), 0} * std::abs(radius));
  w.bend.radius = radius;
  return w;
}
// Zero, within a tolerance, for walls that merely touch.
double common(const SolidPtr& a, const SolidPtr& b) {
  return combine(*a, std::array{b}, Combine::intersect)->mass().volume;
}
// Counts the corners of a that b has too. Two walls that meet cleanly over their full height share
// four: two at the foot and two at the top.
int sharedCorners(const SolidPtr& a, const SolidPtr& b) {
  int shared = 0;
  for (const Vec p : a->corners)
    shared += std::any_of(b->corners.begin(), b->corners.end(), [&](Vec q) { return near(p, q, 1e-5); });
  return shared;
}

TEST(WallShape, FollowsAnArc) {
  for (const double radius : {10.0, -10.0}) {  // counterclockwise and clockwise
    WallShape w = radius > 0 ? curved(1, radius, 0, kPi / 2) : curved(1, radius, kPi / 2, 0);
    join({&w, 1});
    EXPECT_NEAR(w.length(), 5 * kPi, 1e-9);
    // Exact for a ring as well: the outer half gains what the inner half loses, so the length of
    // the middle line, 5 pi, times 0.5 times 10 is the volume.
    EXPECT_NEAR(wallSolid(w)->mass().volume, 5 * kPi * 0.5 * 10, 1e-6);
    double layers = 0;
    for (const WallLayer& l : w.layers) layers += wallSolid(w, l.id)->mass().volume;
    EXPECT_NEAR(layers, 25 * kPi, 1e-6);
    w.openings = {opening(11, 6, 0, 9, 7)};
    // The area under a circle of radius r between x = -1.5 and 1.5. The opening from 6 to 9 is cut
    // straight through with parallel jambs 3 apart, not towards the centre, so it removes the
    // difference of two such areas, times its height of 7.
    const auto under = [](double r) { return 1.5 * std::sqrt(r * r - 2.25) + r * r * std::asin(1.5 / r); };
    const SolidPtr cut = wallSolid(w);
    EXPECT_NEAR(cut->mass().volume, 25 * kPi - 7 * (under(10.25) - under(9.75)), 1e-6);
    const std::vector<int> left = find(*cut, {originOf(kFront), {}, {}});
    ASSERT_EQ(left.size(), 1u);
    // Going counterclockwise, the left side looks to the centre: 10 - 0.25 = 9.75. Going clockwise
    // it is the outer one, 10.25.
    EXPECT_NEAR(std::get<Cylinder>(cut->surface(left[0])).radius, radius > 0 ? 9.75 : 10.25, 1e-9);
    EXPECT_EQ(find(*cut, {{ElementId(11), 1, 0, Role::side}, {}, {}}).size(), 1u) << "a jamb";
  }
}

TEST(WallShape, CurvedAndStraightWallsMeet) {
  std::vector<WallShape> corner{curved(1, 10, 0, kPi / 2), wall(2, {10, 0, 0}, {18, 0, 0}),
                                wall(3, {-7, 14, 0}, {0, 10, 0})};
  join(corner);
  const SolidPtr arc = wallSolid(corner[0]);
  for (const int i : {1, 2}) {
    const SolidPtr other = wallSolid(corner[std::size_t(i)]);
    EXPECT_NEAR(common(arc, other), 0, 1e-6) << i;
    EXPECT_EQ(sharedCorners(arc, other), 4) << i;
  }
  // One that ends at the arc has a hollow end, or a round one from inside; the arc goes on whole.
  std::vector<WallShape> ending{wall(4, Vec{0.6, 0.8, 0} * 10, Vec{0.6, 0.8, 0} * 16),
                                wall(5, {0, 2, 0}, Vec{0.6, 0.8, 0} * 10)};
  // The arc goes first, so the ending walls stand at 1 and 2. Both touch it at (6, 8), a point on
  // its way and not one of its ends.
  ending.insert(ending.begin(), corner[0]);
  join(ending);
  // Wall 4 starts from outside and takes the radius of the outer face; wall 5 arrives from inside
  // and takes that of the inner one.
  const double radii[]{10.25, 9.75};
  for (const int i : {0, 1}) {
    const SolidPtr end = wallSolid(ending[std::size_t(i) + 1]);
    EXPECT_NEAR(common(arc, end), 0, 1e-6) << i;
    const std::vector<int> face = find(*end, {originOf(i ? kEndFace : kStartFace), {}, {}});
    ASSERT_EQ(face.size(), 1u);
    EXPECT_NEAR(std::get<Cylinder>(end->surface(face[0])).radius, radii[i], 1e-9);
  }
}

// At sharp angles the way across a round wall leaves it before the corner, and a side may miss the face of an arc.
TEST(WallShape, RoundWallsHaveABodyAtAnyAngle) {
  int number = 0;
  const CurveLoop plane = CurveLoop::polygon(
      std::array<Vec, 4>{Vec{-99, -99, 5}, {99, -99, 5}, {99, 99, 5}, {-99, 99, 5}});
  // Covers the heights from 5 to 14, which is the upper half of a wall 10 high and some room above
  // it.
  const SolidPtr above = extrude(std::array{plane}, {0, 0, 1}, 9);
  const auto isSound = [&](const WallShape& w) {  // what crosses itself cannot be cut on
    try {
      // The cut must leave exactly half, as these walls are the same all the way up. A body that
      // can't be built or cut throws, and counts as unsound too.
      const SolidPtr solid = wallSolid(w), half = combine(*solid, std::array{above}, Combine::subtract);
      return std::abs(half->mass().volume - solid->mass().volume / 2) < 1e-5;
    } catch (const GeometryError&) { return false; }
  };
  for (const int degrees : {-116, -109, -102, -95, -85, -78, -71, -64, 64, 71, 78, 85, 95, 102, 109, 116})
    for (const double bend : {0.0, 10.0, -20.0})  // of another one, which leaves the arc's end or a point on its way
      for (const double turn : {0.0, 0.5}) {
        // The number goes up for skipped cases as well, so a case keeps its number whichever ones
        // are tried. There are 16 * 3 * 2 = 96 in all.
        if (!Vantrel::isTried(number++)) continue;
        SCOPED_TRACE(testing::Message() << degrees << " degrees, radius " << bend << ", at " << turn);
        const double angle = degrees * kPi / 180;
        // On the arc of wall 1, which spans angles 0 to 1: turn 0 is its start, 0.5 its middle.
        const Vec from{10 * std::cos(turn), 10 * std::sin(turn), 0}, way{std::cos(angle), std::sin(angle), 0};
        std::vector<WallShape> walls{curved(1, 10, 0, 1), wall(2, from, from + way * 9)};
        if (bend) {
          // The centre lies square to the way, so the wall still sets out at the given angle. Its
          // far end has to move onto the new arc, and is found 9 along the base line.
          walls[1].bend = {flat(from) + aside(flat(way)) * bend, bend};
          const Vec2 to = walls[1].plan(9, 0);
          walls[1].to = {to.u, to.v, 0};
        }
        join(walls);
        for (const WallShape& w : walls) EXPECT_TRUE(isSound(w)) << w.id.get_IntegerValue();
      }
}

TEST(WallShape, FillsAProfile) {
  WallShape gable = wall(1, {0, 0, 0}, {10, 0, 0});
  const auto outline = [&](std::initializer_list<Vec> p) {
    gable.profile = CurveLoop::polygon(std::vector<Vec>(p)).curves;
  };
  // The rectangle up to 8 has an area of 80 and the triangle above it 10 * 4 / 2 = 20. The height
  // of the wall stays 10 although the peak is at 12: the profile decides.
  outline({{0, 0, 0}, {10, 0, 0}, {10, 8, 0}, {5, 12, 0}, {0, 8, 0}});
  join({&gable, 1});
  gable.openings = {opening(11, 3, 0, 6, 7)};
  EXPECT_NEAR(wallSolid(gable)->mass().volume, 0.5 * (100 - 21), 1e-9);
  // One arc takes the place of both slopes, curves 2 and 3, so the second one is erased to keep
  // the outline closed. The half circle of radius 5 adds 12.5 pi to the 80.
  gable.profile[2] = Curve::arc({10, 8, 0}, {0, 8, 0}, {5, 13, 0});  // a round top
  gable.profile.erase(gable.profile.begin() + 3);
  EXPECT_NEAR(wallSolid(gable)->mass().volume, 0.5 * (80 + 12.5 * kPi - 21), 1e-6);
}

// Gables close the corners of a house as upright walls do, whether their neighbours are as high or lower.
TEST(WallShape, ProfilesReachThroughTheJoints) {
  const auto line = [](Vec a, Vec b) { return Curve::line(a, b); };
  // Ends at (10, 8), where each of the tops begins; the tops lead back to (0, 8), so the curves
  // close when put one after the other.
  const std::vector<Curve> upright{line({0, 8, 0}, {0, 0, 0}), line({0, 0, 0}, {10, 0, 0}),
                                   line({10, 0, 0}, {10, 8, 0})};
  const struct {
    std::vector<Curve> top;
    double height, above;  // the area above the corners
  } tops[]{{{line({10, 8, 0}, {5, 12, 0}), line({5, 12, 0}, {0, 8, 0})}, 12, 20},
           {{Curve::arc({10, 8, 0}, {0, 8, 0}, {5, 13, 0})}, 13, 12.5 * kPi}};
  for (const auto& top : tops) {
    std::vector<WallShape> house{wall(1, {0, 10, 0}, {0, 0, 0}), wall(2, {0, 0, 0}, {20, 0, 0}),
                                 wall(3, {20, 0, 0}, {20, 10, 0}), wall(4, {20, 10, 0}, {0, 10, 0})};
    for (WallShape& w : house) w.height = 8;
    // Only the two short walls, 10 long, get a profile. The long ones between them stay upright
    // and 8 high, lower than the peaks.
    for (const std::size_t i : {0, 2}) {
      house[i].profile = upright, house[i].height = top.height;
      house[i].profile.insert(house[i].profile.end(), top.top.begin(), top.top.end());
    }
    join(house);
    double sum = 0;
    std::vector<SolidPtr> solids;
    for (const WallShape& w : house) {
      solids.push_back(wallSolid(w));
      sum += solids.back()->mass().volume;
      double layers = 0;
      for (const WallLayer& l : w.layers) layers += wallSolid(w, l.id)->mass().volume;
      EXPECT_NEAR(layers, solids.back()->mass().volume, 1e-6);
    }
    // The base lines measure 60 around the house, and with walls centred on them the corners even
    // out. Each gable then adds its area above 8, times the width.
    EXPECT_NEAR(sum, 0.5 * 60 * 8 + 2 * 0.5 * top.above, 1e-6) << top.height;
    for (const std::size_t i : {0, 1, 2, 3}) EXPECT_NEAR(common(solids[i], solids[(i + 1) % 4]), 0, 1e-6) << top.height;
  }
}

TEST(WallShape, BothRoadsGiveTheSameSolid) {
  std::mt19937 random(5);
  std::uniform_real_distribution<double> along(2, 16), up(0, 9), size(0.5, 4);
  for (int round = 0; round < 20; ++round) {
    // Taken after join, so the ends are already cut by the neighbours; the openings added below
    // don't touch them.
    WallShape w = corner()[0];
    for (int i = 0; i < round % 4; ++i) {
      const double x = along(random), z = up(random);
      // They may overlap one another or rise past the top: z goes up to 9 and the size up to 4, in
      // a wall 10 high.
      w.openings.push_back(opening(20 + i, x, z, x + size(random), z + size(random)));
    }
    for (const int layer : {0, 2}) {
      const SolidPtr a = wallSolid(w, layer), b = wallSolid(w, layer, Road::kernel);
      EXPECT_NEAR(a->mass().volume, b->mass().volume, 1e-6);
      ASSERT_EQ(a->faces(), b->faces());
      ASSERT_EQ(a->edges(), b->edges());
      for (int f = 0; f < a->faces(); ++f) {
        const auto name = nameOfFace(*a, f);
        if (!name) continue;
        // The roads may number their faces differently, so faces are matched by name. A name that
        // the other solid lacks makes at(0) throw, which fails the test.
        const int g = find(*b, *name).at(0);
        EXPECT_NEAR(a->area(f), b->area(g), 1e-6);
        // The same pair of parameters must give the same point and normal on both, since things
        // hosted on a face are kept by such pairs. Equal areas alone would not show a shifted or
        // turned surface.
        EXPECT_TRUE(near(a->at(f, {1, 2}).point, b->at(g, {1, 2}).point)) << "parameters differ";
        EXPECT_TRUE(near(a->at(f, {1, 2}).normal, b->at(g, {1, 2}).normal));
      }
    }
  }
}

// A curved wall with doors and windows is put together, not cut. Nobody can tell.
TEST(WallShape, BothRoadsGiveTheSameCurvedWall) {
  std::mt19937 random(3);
  const auto any = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  for (int round = 0; round < Vantrel::rounds(12); ++round) {
    // Every third round may turn by up to 5, well past a half circle. Odd rounds go
    // counterclockwise, even ones clockwise.
    const double radius = any(8, 30) * (round % 2 ? 1 : -1), start = any(0, 6), turn = any(1, round % 3 ? 3 : 5);
    WallShape w = radius > 0 ? curved(1, radius, start, start + turn) : curved(1, radius, start + turn, start);
    std::vector<WallShape> all{w, wall(2, w.to, w.to + Vec{any(-5, 5), any(5, 9), 0})};
    // Even rounds join the curved wall alone, odd ones together with its neighbour, so both square
    // and cut ends occur.
    join({all.data(), std::size_t(1 + round % 2)});
    w = all[0];
    for (int i = 0; i <= round % 4; ++i) {
      // The wall is at least 8 long, which leaves room for x between 1 and 3. Even ones stand on
      // the foot as doors do; at most 3 wide, they all stay 2 or more short of the end.
      const double x = any(1, w.length() - 5), z = i % 2 ? any(1, 8) : 0;
      w.openings.push_back(opening(20 + i, x, z, x + any(0.5, 3), z + any(1, 4)));
    }
    for (const int layer : {0, 2}) {
      SCOPED_TRACE(std::to_string(round) + ", " + std::to_string(layer));
      const SolidPtr a = wallSolid(w, layer), b = wallSolid(w, layer, Road::kernel);
      EXPECT_NEAR(a->mass().volume, b->mass().volume, 1e-5);
      ASSERT_EQ(a->faces(), b->faces());
      EXPECT_EQ(a->edges(), b->edges());
      const auto lower = [&](const SolidPtr& s) {  // it can be cut on
        const CurveLoop all = CurveLoop::polygon(
            std::array<Vec, 4>{Vec{-99, -99, 5}, {99, -99, 5}, {99, 99, 5}, {-99, 99, 5}});
        return combine(*s, std::array{extrude(std::array{all}, {0, 0, 1}, 9)}, Combine::subtract)->mass().volume;
      };
      EXPECT_NEAR(lower(a), lower(b), 1e-5);
      double drawn = 0;  // its skin closes
      // Each triangle spans a signed tetrahedron with the origin, and over a closed skin with
      // outward faces these add up to the volume. The tolerance grows with the area because flat
      // triangles stray from round faces.
      for (int f = 0; f < a->faces(); ++f)
        for (const Mesh m = a->mesh(f, kSag); const auto& [i, j, k] : m.triangles)
          drawn += dot(m.points[std::size_t(i)], cross(m.points[std::size_t(j)], m.points[std::size_t(k)])) / 6;
      EXPECT_NEAR(drawn, a->mass().volume, 0.01 * a->totalArea());
      for (int f = 0; f < a->faces(); ++f) {
        const auto name = nameOfFace(*a, f);
        if (!name) continue;
        const int g = find(*b, *name).at(0);
        EXPECT_NEAR(a->area(f), b->area(g), 1e-5);
        EXPECT_TRUE(near(a->at(f, {1, 2}).point, b->at(g, {1, 2}).point)) << "parameters differ";
        EXPECT_TRUE(near(a->at(f, {1, 2}).normal, b->at(g, {1, 2}).normal));
      }
    }
  }
}

// ---- references

// Just enough of a document: elements have stable texts; their numbers change when the file is read again.
struct Document {
  std::vector<WallShape> walls;
  std::map<int, std::string> stable;
  // Both functions hold a pointer to this document, so it must stay where it is while they are
  // used. An id without a text throws; a text without an id gives nothing.
  StableIds ids() const {
    return {[this](ElementId id) { return stable.at(id.get_IntegerValue()); },
            [this](std::string_view text) -> std::optional<ElementId> {
              for (const auto& [id, t] : stable)
                if (t == text) return ElementId(id);
              return {};
            }};
  }
  std::string save() const {
    std::ostringstream out;
    // Enough digits for a double to come back unchanged.
    out.precision(17);
    for (const auto& [id, text] : stable) out << id << ' ' << text << ' ';
    // Zero ends the list of texts, so no element may have it as its number.
    out << "0\n";
    for (const WallShape& w : walls) {
      out << w.id.get_IntegerValue() << ' ' << w.from.x << ' ' << w.from.y << ' ' << w.to.x << ' ' << w.to.y << ' '
          << w.openings.size();
      for (const HostOpening& o : w.openings)
        out << ' ' << o.id.get_IntegerValue() << ' ' << o.boundary[0].u << ' ' << o.boundary[0].v << ' '
            << o.boundary[2].u << ' ' << o.boundary[2].v;
      out << '\n';
    }
    return out.str();
  }
  static Document load(const std::string& text) {
    Document d;
    std::istringstream in(text);
    std::map<int, int> now;
    std::string s;
    // Every element gets a new number, 11 becoming 989 for example, and the old one leads to it
    // through now. A reference that kept a number instead of the text would miss.
    for (int id; in >> id && id;) in >> s, d.stable[now[id] = 1000 - id] = s;
    int id;
    // One wall is filled again for each line and pushed after the body. What the text lacks, such
    // as height and layers, comes from wall(), and old openings must be cleared.
    for (WallShape w = wall(0, {}, {}); in >> id >> w.from.x >> w.from.y >> w.to.x >> w.to.y; d.walls.push_back(w)) {
      w.id = ElementId(now[id]);
      std::size_t n;
      in >> n;
      w.openings.clear();
      // The count is tested before anything is read; otherwise the loop would swallow the number
      // of the next wall.
      for (double x0, z0, x1, z1; n-- > 0 && in >> id >> x0 >> z0 >> x1 >> z1;)
        w.openings.push_back(opening(now[id], x0, z0, x1, z1));
    }
    // The cuts of the ends are not saved, so they are worked out again from the positions read.
    join(d.walls);
    return d;
  }
};

// The point must lie on the surface and strictly within the face: one on an edge finds neither of
// the faces beside it. -1 if there is none.
int faceAt(const Solid& s, Vec p) {
  for (int f = 0; f < s.faces(); ++f) {
    const auto uv = s.project(f, p);
    if (uv && near(s.at(f, *uv).point, p) && s.where(f, *uv).at == Place::inside) return f;
  }
  return -1;
}
int edgeAt(const Solid& s, Vec p) {
  for (int e = 0; e < s.edges(); ++e)
    if (s.curve(e).closest(p).distance <= kNear) return e;
  return -1;
}

// A place on wall 1 of corner(), and where the face or edge of that name is looked for later. The
// two points differ if the first is no longer on it, or to show that it reaches into the new part.
struct Case {
  const char* what;
  bool edge;
  Vec before, after;  // a point on it, and one after the wall has changed
};

// The wall grows by 10, gets a window before the old one and a second door behind, is saved and read again.
const Case kCases[]{
    {"left side face", false, {1, 0.25, 8}, {28, 0.25, 8}},
    {"right side face", false, {1, -0.25, 8}, {28, -0.25, 8}},
    {"top", false, {10, 0, 10}, {28, 0, 10}},
    {"door jamb", false, {6, 0, 4}, {6, 0, 4}},
    {"door head", false, {4, 0, 7}, {4, 0, 7}},
    {"window sill", false, {10, 0, 3}, {10, 0, 3}},
    {"bottom before the door", false, {2, 0, 0}, {2, 0, 0}},
    {"bottom behind the door, up to the end", false, {8, 0, 0}, {28, 0, 0}},
    {"upper edge on the left", true, {10, 0.25, 10}, {20, 0.25, 10}},
    {"upright edge of the corner", true, {19.75, 0.25, 5}, {29.75, 0.25, 5}},
    {"lower edge before the door", true, {2, -0.25, 0}, {1, -0.25, 0}},
    {"edge of the window's head", true, {10, 0.25, 6}, {10, 0.25, 6}},
    {"upright edge of the door", true, {3, 0.25, 2}, {3, 0.25, 2}},
};

TEST(WallShape, ReferencesOutliveChangesAndFiles) {
  Document doc{corner(), {{1, "5f0e-01"}, {2, "5f0e-02"}, {3, "5f0e-03"}, {11, "5f0e-0b"}, {12, "5f0e-0c"}}};
  const SolidPtr before = wallSolid(doc.walls[0]);
  std::vector<std::string> texts;
  for (const Case& c : kCases) {
    const int at = c.edge ? edgeAt(*before, c.before) : faceAt(*before, c.before);
    ASSERT_GE(at, 0) << c.what;
    const auto name = c.edge ? nameOfEdge(*before, at) : nameOfFace(*before, at);
    ASSERT_TRUE(name) << c.what;
    texts.push_back(toText({{doc.walls[0].id}, *name, -1}, doc.ids()));
  }
  // Wall 2 moves along by the same 10, so the walls still meet, now at x = 30. Nothing is joined
  // here: that happens on loading.
  doc.walls[0].to.x += 10;
  doc.walls[1].from.x += 10;
  doc.walls[1].to.x += 10;
  doc.walls[0].openings.insert(doc.walls[0].openings.begin() + 1, opening(13, 7, 3, 8, 6));
  // It reaches below the foot and so splits the bottom again. The bottom behind the first door now
  // ends at 20, and the reference to the part up to the end has to find the one from 23 on.
  doc.walls[0].openings.push_back(opening(14, 20, -1, 23, 7));
  doc.stable[13] = "5f0e-0d", doc.stable[14] = "5f0e-0e";

  const Document read = Document::load(doc.save());
  const SolidPtr after = wallSolid(read.walls[0]);
  for (std::size_t i = 0; i < std::size(kCases); ++i) {
    const Case& c = kCases[i];
    const auto r = fromText(texts[i], read.ids());
    ASSERT_TRUE(r) << c.what << ": " << texts[i];
    EXPECT_EQ(r->path, std::vector{read.walls[0].id});
    const std::vector<int> found = find(*after, *r->name);
    ASSERT_FALSE(found.empty()) << c.what;
    // A name may find several faces; the first must be the one that a search by position gives.
    EXPECT_EQ(found[0], c.edge ? edgeAt(*after, c.after) : faceAt(*after, c.after)) << c.what << ": " << texts[i];
    if (c.edge) continue;  // a point hosted on the face by its parameters has not moved
    // The parameters come from the old solid and are put into the new one. They give the old point
    // even where the face has since been cut or made longer, as the start of the wall has not
    // moved.
    const Vec2 uv = before->project(faceAt(*before, c.before), c.before).value();
    EXPECT_TRUE(near(after->at(found[0], uv).point, c.before)) << c.what;
  }
}

TEST(WallShape, ReferencesToWhatIsGoneFindNothing) {
  Document doc{corner(), {{1, "a-1"}, {2, "a-2"}, {3, "a-3"}, {11, "a-b"}, {12, "a-c"}}};
  const SolidPtr solid = wallSolid(doc.walls[0]);
  const std::string sill = toText({{ElementId(1)}, nameOfFace(*solid, faceAt(*solid, {10, 0, 3})), -1}, doc.ids());
  // The wall, then side 0 of the opening that made the face: the sill, by the text of the opening
  // and not by its place in the list.
  EXPECT_EQ(sill, "a-1:side0@a-c");
  WallShape copy = doc.walls[0];  // the wall was copied with its openings: the copy's reference finds the copy's sill
  const auto later = [](ElementId id) { return ElementId(id.get_IntegerValue() + 100); };
  copy.id = later(copy.id);
  for (HostOpening& o : copy.openings) o.id = later(o.id);
  Reference copied = *fromText(sill, doc.ids());
  // Renumbers the opening within the name as well as the wall in the path: 1 becomes 101 and 12
  // becomes 112, the ids of the copy.
  copied.mapIds(later);
  EXPECT_EQ(copied.path, std::vector{copy.id});
  EXPECT_EQ(find(*wallSolid(copy), *copied.name).size(), 1u);
  // The window goes but its text stays known, so the reference can still be read and merely finds
  // no face. Once the text is erased too, reading itself fails.
  doc.walls[0].openings.pop_back();
  EXPECT_TRUE(find(*wallSolid(doc.walls[0]), *fromText(sill, doc.ids())->name).empty());
  doc.stable.erase(12);
  EXPECT_FALSE(fromText(sill, doc.ids()));
  // The wall a-1 is still known, so texts that begin with it fail by what follows: an unknown
  // role, a missing number, one too large for an int, or something left over. Each must give
  // nothing rather than a partly read reference.
  for (const char* bad : {"", "a-9", "a-1:", "a-1:roof0", "a-1:side", "a-1:side0x", "a-1:side0!2",
                          "a-1:side99999999999", "a-1:side0+", "/a-1", "a-1:side0~"})
    EXPECT_FALSE(fromText(bad, doc.ids())) << bad;
}

}  // namespace
