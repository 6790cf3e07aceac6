#include "engine/drawing/draw.h"
#include <gtest/gtest.h>
#include "engine/drawing/Shell.h"
#include "engine/solids/make.h"

using namespace Vantrel::Engine;
using geo::Vec;

namespace {

geo::SolidPtr box(Vec a, Vec b) {
  const std::array<Vec, 4> foot{a, Vec{b.x, a.y, a.z}, Vec{b.x, b.y, a.z}, Vec{a.x, b.y, a.z}};
  return geo::extrude(std::array{geo::CurveLoop::polygon(foot)}, {0, 0, 1}, b.z - a.z);
}
geo::SolidPtr column(double radius, double height) {
  const geo::CurveLoop circle{{geo::Curve::arc({{0, 0, 0}}, radius)}, {}};
  return geo::extrude(std::array{circle}, {0, 0, 1}, height);
}
double lineLength(const Drawing& d) {
  double sum = 0;
  for (const Drawing::Item& item : d.items)
    for (int i = item.first; item.kind == Drawing::Kind::Lines && i < item.last; ++i)
      for (std::size_t k = 1; k < d.path(i).size(); ++k) sum += geo::length(d.path(i)[k] - d.path(i)[k - 1]);
  return sum;
}

// How long all lines are that a viewer sees, in directions and of shapes where one can tell by hand.
TEST(Drawings, ShowWhatIsSeen) {
  const geo::Frame above{}, front{{}, {1, 0, 0}, {0, 0, 1}};
  const struct {
    const char* what;
    std::vector<geo::SolidPtr> solids;
    geo::Frame from;
    std::optional<double> eye;
    double length;
    bool apart = false;
  } cases[]{
      {"a box", {box({0, 0, 0}, {4, 2, 3})}, above, {}, 12},
      {"two that go on in each other", {box({0, 0, 0}, {4, 2, 3}), box({4, 0, 0}, {8, 2, 3})}, above, {}, 20},
      {"two pieces", {box({0, 0, 0}, {4, 2, 3}), box({4, 0, 0}, {8, 2, 3})}, above, {}, 22, true},
      {"a step: its line is drawn once", {box({0, 0, 0}, {4, 2, 3}), box({4, 0, 0}, {8, 2, 2})}, above, {}, 22},
      {"one below another", {box({0, 0, 2}, {4, 2, 3}), box({1, 0.5, 0}, {3, 1.5, 1})}, above, {}, 12},
      {"one that looks out below", {box({0, 0, 2}, {4, 2, 3}), box({3, 0, 0}, {6, 2, 1})}, above, {}, 12 + 6},
      {"a column, with its outline", {column(1, 10)}, front, {}, 10 + 10 + 2 + 2},
      {"a straight wall that goes on in a round one", {box({-5, -1, 0}, {0, 0, 10}), column(1, 10)}, front, {}, 2 * 16},
      {"one that meets a round one askew", {box({-5, -0.8, 0}, {-0.6, 0, 10}), column(1, 10)}, front, {}, 2 * 16 + 10},
      {"a box seen by an eye, with one side", {box({10, 0, -10}, {14, 2, 0})}, above, 10, 12 + 1 + 5 + std::sqrt(26)},
  };
  for (const auto& c : cases) {
    Scene scene;
    scene.look = {.plane = c.from, .eye = c.eye, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
    scene.inks = {Ink()};
    for (const geo::SolidPtr& s : c.solids)
      scene.bodies.push_back({.solid = s, .placed = {}, .ink = 0, .apart = c.apart});
    EXPECT_NEAR(lineLength(draw(scene)), c.length, 0.02) << c.what;
  }
}

// A wall 1 thick and 10 high ends at a slab, which goes through it: its area and its contour do.
TEST(Drawings, EndWallsAtSlabs) {
  Scene scene;
  scene.look = {.plane = {{}, {1, 0, 0}, {0, 0, 1}}, .cuts = true, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
  scene.inks = {Ink{.cut = {.width = 1}, .ground = 1}, Ink{.cut = {.width = 2}, .ground = 2}};
  const auto contourOf = [&](double width) {
    const Drawing d = draw(scene);
    double sum = 0;
    for (const Drawing::Item& item : d.items)
      for (int i = item.first; item.kind == Drawing::Kind::Lines && i < item.last; ++i)
        for (std::size_t k = 1; k < d.path(i).size(); ++k)
          if (d.pens[std::size_t(item.look)].width == width) sum += geo::length(d.path(i)[k] - d.path(i)[k - 1]);
    return sum;
  };
  using enum Scene::Body::Meets;
  scene.bodies = {{.solid = box({0, -5, 0}, {1, 5, 10}), .placed = {}, .ink = 0, .meets = Ends},
                  {.solid = box({-3, -5, 4}, {9, 5, 5}), .placed = {}, .ink = 1, .meets = GoesOn}};
  EXPECT_NEAR(contourOf(1), 2 * 9 + 2, 1e-6);
  EXPECT_NEAR(contourOf(2), 2 * (12 + 1), 1e-6);
}

// From above, a flat roof covers the walls that go up through it, with their lines, patterns and colours. A tower that
// stands higher is seen.
TEST(Drawings, CoverWallsWithRoofs) {
  using enum Scene::Body::Meets;
  const geo::Frame above{}, aslant = geo::Frame::onNormal({}, geo::unit({1, 2, 3}));
  Scene scene;
  const auto see = [&](const geo::Frame& from, bool withWalls) {
    scene.look = {.plane = from, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
    scene.inks = {Ink{.surface = {0x0000FF}}, Ink{.line = {.width = 1}, .surface = {0xFF0000}}};
    scene.shading = {true, {.sun = {0, 0, 1}, .shadows = false}};
    scene.bodies = {{.solid = box({0, 0, 9}, {10, 10, 10}), .placed = {}, .ink = 0, .meets = GoesOn}};
    if (withWalls)
      for (const auto& [a, b] :
           {std::pair(Vec{0, 0, 9}, Vec{10, 1, 10}), {{0, 1, 9}, {1, 10, 10}}, {{4, 1, 9}, {5, 9, 10}}})
        scene.bodies.push_back({.solid = box(a, b), .placed = {}, .ink = 1, .meets = Ends});
    return draw(scene, 1);
  };
  for (const geo::Frame& from : {above, aslant}) {
    const Drawing bare = see(from, false), full = see(from, true);
    EXPECT_NEAR(lineLength(full), lineLength(bare), 0.02);
    if (from.z().z == 1) { EXPECT_EQ(full.pictures[0].image.pixels, bare.pictures[0].image.pixels); }
  }
  see(above, true);
  scene.bodies.push_back({.solid = box({6, 6, 0}, {8, 8, 11}), .placed = {}, .ink = 1, .meets = Ends});
  EXPECT_NEAR(lineLength(draw(scene)), 40 + 8, 0.02);
}

// Round faces are drawn as plane pieces, of which some stand before the lines on them.
TEST(Drawings, ShowLinesOnHollowFaces) {
  Scene scene;
  scene.look = {.plane = {{}, {1, 0, 0}, {0, 0, 1}}, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
  scene.inks = {Ink()};
  scene.bodies = {{combine(*box({-2, 0, 0}, {2, 2, 4}), std::array{column(1, 4)}, geo::Combine::subtract), {}, 0}};
  const double bare = lineLength(draw(scene));
  scene.wires.push_back({geo::Curve::arc({{0, 0, 2}}, 1, 0, geo::kPi), 0, false});
  EXPECT_NEAR(lineLength(draw(scene)) - bare, 2, 0.01);
}

// The outline of a bent pipe is the same from wherever it is seen, though rounding turns the faces at its sides.
TEST(Drawings, ShowOutlinesOfBentPipes) {
  const geo::CurveLoop circle{{geo::Curve::arc({{1, 0, 0}, {1, 0, 0}, {0, 1, 0}}, 0.5)}, {}};
  const geo::SolidPtr elbow = geo::revolve({{}, {1, 0, 0}, {0, 0, 1}}, std::array{circle}, 0, geo::kPi / 2);
  Scene scene;
  scene.look = {.plane = {}, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
  scene.inks = {Ink()};
  scene.bodies = {{.solid = elbow, .placed = {}, .ink = 0}};
  const double length = lineLength(draw(scene));
  for (const double turn : {0.3, 1.0, 2.5}) {
    scene.bodies[0].placed = geo::Trf::turn({}, {0, 0, 1}, turn);
    EXPECT_NEAR(lineLength(draw(scene)), length, 1e-6) << turn;
  }
}

// Where a round roof ends in a point, some of its triangles have no area. They have no lines, either.
TEST(Drawings, ShowNoLinesUpRoundRoofs) {
  const std::array<Vec, 3> side{Vec{0, 0, 0}, {10, 0, 0}, {0, 0, 6}};
  const geo::SolidPtr cone = geo::revolve({{}, {1, 0, 0}, {0, 1, 0}}, std::array{geo::CurveLoop::polygon(side)}, 0,
                                          geo::kPi),
                      other = cone->transformed(geo::Trf::turn({}, {0, 0, 1}, geo::kPi));
  Scene scene;
  scene.look = {.plane = {}, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
  scene.inks = {Ink()};
  scene.bodies = {{.solid = combine(*cone, std::array{other}, geo::Combine::unite), .placed = {}, .ink = 0}};
  EXPECT_NEAR(lineLength(draw(scene)), 20 * geo::kPi, 0.1);
}

// A pattern shows where its face does: courses on a box 4 wide and 3 high, of which another one hides a part.
TEST(Drawings, ShowThePatternsOfSurfaces) {
  Scene scene;
  scene.look = {.plane = {{}, {1, 0, 0}, {0, 0, 1}}, .min = {-20, -20}, .max = {20, 20}, .scale = 1};
  FillPattern courses("Courses", FillPatternTarget::Model, FillPatternHostOrientation::ToView);
  Vantrel::Arr<FillGrid> grids;
  grids.appendOne(FillGrid(0, 0.5));
  FillGrid joints(geo::kPi / 2, 1);
  Vantrel::Arr<double> dashes;
  for (int i = 0; i < 2; ++i) dashes.appendOne(0.5);
  joints.setSegments(dashes);
  grids.appendOne(joints);
  courses.setFillGrids(grids);
  scene.inks = {Ink(), Ink{.surface = {0xFFFFFF, {0, courses}}}};
  scene.bodies = {{box({0.25, 0, 0.25}, {4.25, 2, 3.25}), {}, 1}};
  const auto patternLength = [&] {
    Scene bare = scene;
    bare.inks[1].surface = {};
    return lineLength(draw(scene)) - lineLength(draw(bare));
  };
  const double dashed = 0.25 + 0.5 + 0.5 + 0.25;  // of each of four joints
  EXPECT_NEAR(patternLength(), 6 * 4 + 4 * dashed, 1e-3);
  scene.bodies.push_back({box({-1, -5, -1}, {2.25, -4, 9}), {}, 0});  // hides two joints, and half of each course
  EXPECT_NEAR(patternLength(), 6 * 2 + 2 * dashed, 1e-3);
  scene.look.scale = 1000;  // too fine to be told apart
  EXPECT_EQ(patternLength(), 0);
}

// Of thousands of things under a roof only those are worked out that show, or whose shadows do: the picture is the
// same.
TEST(Drawings, AreTheSameWithAndWithoutWhatIsHidden) {
  Scene scene;
  scene.look = {.plane = {}, .min = {-1, -1}, .max = {101, 101}, .scale = 10};
  scene.inks = {Ink{.surface = {0x6080A0}}};
  scene.shading = {true, {.sun = geo::unit({-1, -1, 2}), .ground = -1}};
  scene.bodies = {{box({0, 0, 30}, {90, 100, 31}), {}, 0}, {box({90, 0, 30}, {100, 60, 31}), {}, 0}};
  const auto stand = [&](double x, double y) {
    scene.bodies.push_back({box({0, 0, 0}, {0.8, 0.8, 20}), geo::Trf::move({x, y, 0}), 0});
  };
  for (int x = 91; x < 100; ++x)  // beside the roof
    for (int y = 61; y < 100; ++y) stand(x, y);
  const Drawing bare = draw(scene, 10);
  for (int x = 45; x < 85; x += 2)
    for (int y = 1; y < 60; ++y)
      for (int i = 0; i < 5; ++i) stand(x, y);
  ASSERT_GT(scene.bodies.size(), 5000U);
  const Drawing full = draw(scene, 10);
  EXPECT_NEAR(lineLength(full), lineLength(bare), 1e-9);
  EXPECT_EQ(full.pictures[0].image.pixels, bare.pictures[0].image.pixels);
}

// A slab, its edge and a footing in it, each with a pen of its own, look from above as they are cast: as one.
TEST(Drawings, ShowNoLinesInWhatIsCastTogether) {
  Scene scene;
  scene.look = {.plane = {}, .min = {0, 0}, .max = {10, 10}, .scale = 1};
  scene.inks = {Ink{.line = {.width = 1}}, Ink{.line = {.width = 2}}, Ink{.line = {.width = 3}}};
  scene.bodies = {
      {box({1, 1, 0}, {5, 5, 1}), {}, 0}, {box({5, 1, -1}, {6, 5, 1}), {}, 1}, {box({2, 2, -1}, {3, 3, 1}), {}, 2}};
  constexpr double around = 2 * (5 + 4);
  EXPECT_GE(lineLength(draw(scene)), around + 4 + 4 - 1e-3);
  scene.bodies[1].yields = scene.bodies[2].yields = true;
  EXPECT_NEAR(lineLength(draw(scene)), around, 1e-2);
}

// Behind glass, lines and colours go on, but not in elevations.
TEST(Drawings, LookThroughWhatIsClear) {
  Scene scene;
  scene.look = {.plane = {}, .min = {0, 0}, .max = {10, 10}, .scale = 1};
  scene.inks = {Ink{.surface = {0x0000FF}}, Ink{.surface = {0x80FF0000}}};  // red, and blue that half is clear
  scene.bodies = {{box({2, 2, 0}, {4, 4, 1}), {}, 0}, {box({1, 1, 5}, {9, 9, 6}), {}, 1}};
  EXPECT_NEAR(lineLength(draw(scene)), 8 + 32, 1e-3);
  scene.look.cuts = true, scene.look.plane.origin.z = 10;
  EXPECT_NEAR(lineLength(draw(scene)), 32, 1e-3);
  scene.look.cuts = false, scene.look.plane.origin.z = 0;
  scene.shading = {true, {.sun = {0, 0, 1}, .shadows = false}};
  const geo::Image image = draw(scene, 1).pictures[0].image;  // 120 pixels wide
  const auto at = [&](int x, int y) { return image.pixels[std::size_t((119 - y) * 120 + x)]; };
  EXPECT_EQ(at(36, 36) >> 24, 0U);
  EXPECT_NEAR(at(36, 36) & 255, 128, 2);
  EXPECT_NEAR(at(36, 36) >> 16 & 255, 127, 2);
  EXPECT_EQ(at(80, 80), 0x80FF0000);  // and the paper
  EXPECT_EQ(at(5, 5), ~0U);
}

}  // namespace

// Sections are often drawn right along the ridge of a roof. Rounding puts its corners on either side.
TEST(Drawings, CutAlongRidges) {
  constexpr double length = 9, thick = 0.4;
  const std::array<Vec, 6> gable{Vec{-4, 0, 0}, {0, 0, 2}, {4, 0, 0}, {4, 0, thick}, {0, 0, 2 + thick}, {-4, 0, thick}};
  const geo::SolidPtr roof = geo::extrude(std::array{geo::CurveLoop::polygon(gable)}, {0, 1, 0}, length);
  for (int i = 0; i < 200; ++i) {
    const Vec along{std::cos(i), std::sin(i), 0}, at = Vec{i / 0.3048, 3.5 / 0.3048, 0};
    const geo::Trf placed{{along.y, -along.x, 0}, along, {0, 0, 1}, at};
    const geo::Frame section{at + along * (i * 0.1), along, {0, 0, 1}};
    const Look look{.plane = section, .cuts = true};
    Shell shell;
    shell.take({.solid = roof, .placed = placed, .ink = 0}, look);
    double sum = 0;
    for (const geo::Region& r : shell.cut()) sum += geo::area(r);
    EXPECT_NEAR(sum, length * thick, 1e-6) << i;
  }
}

// Sections are as often drawn along the face of a wall, which ends there or begins there: it is not cut.
TEST(Drawings, CutAlongFaces) {
  const geo::SolidPtr wall = box({0, 0, 0}, {1, 9, 4});
  for (int i = 0; i < 200; ++i)
    for (const bool isBehind : {false, true}) {
      const Vec along{std::cos(i), std::sin(i), 0}, across{along.y, -along.x, 0}, at{i / 0.3048, 3.5 / 0.3048, 0};
      Scene scene;
      scene.look = {.plane = {at + along * (i * 0.1), along, {0, 0, 1}},
                    .cuts = true,
                    .min = {-200, -200},
                    .max = {200, 200},
                    .scale = 1};
      scene.inks = {Ink{.cut = {.width = 1}, .ground = 1}};
      scene.bodies = {{.solid = wall, .placed = {across, along, {0, 0, 1}, at - across * isBehind}, .ink = 0}};
      const Drawing d = draw(scene);
      EXPECT_NEAR(lineLength(d), isBehind ? 2 * (9 + 4) : 0, 1e-6) << i;
      for (const Pen& pen : d.pens) EXPECT_NE(pen.width, 1) << i;
    }
}
