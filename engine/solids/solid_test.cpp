/*
 * Checks the makers of solids, their combination and the questions put to them against values that
 * can be worked out by hand. Each entry of kMade runs through the tests of the suite Makers, which
 * compare measures and topology, look at each face and edge, and find them again by name. The
 * remaining tests build their own solids for meshes, curves on faces, sections, extrusions and
 * kinds of surface, and make sure that input which cannot give a proper solid throws
 * GeometryError.
 */
#include <gtest/gtest.h>

#include "engine/solids/extrusion.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine::geo;

namespace {

CurveLoop rectangle(double x0, double y0, double x1, double y1, double z = 0) {
  return CurveLoop::polygon(std::array<Vec, 4>{Vec{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}});
}
CurveLoop circle(Vec center, double radius) { return {{Curve::arc(Frame{center}, radius)}, {}}; }
// a is the corner with the smallest coordinates and b the one with the largest, as the height is
// b.z - a.z. The source lets a test tell the faces of a tool from those of the solid it works on.
SolidPtr boxSolid(Vec a, Vec b, ElementId source = {}) {
  const std::array<Vec, 4> foot{a, Vec{b.x, a.y, a.z}, Vec{b.x, b.y, a.z}, Vec{a.x, b.y, a.z}};
  return extrude(std::array{CurveLoop::polygon(foot, source)}, {0, 0, 1}, b.z - a.z);
}

struct Made {
  const char* what;
  SolidPtr (*make)();
  double volume, area;
  Vec centroid;
  int faces, edges;
};

// Files and drawings are the same, whether somebody has looked closely before or not.
TEST(Solids, AreTriangulatedAsEachOneWants) {
  const SolidPtr solid = extrude(std::array{circle({}, 3)}, {0, 0, 1}, 2);
  const auto count = [&](double sag) {
    std::size_t points = 0;
    double volume = 0;  // of the pyramids from the origin: all triangles look out of the solid
    for (int f = 0; f < solid->faces(); ++f) {
      const Mesh m = solid->mesh(f, sag);
      points += m.points.size();
      const auto corner = [&](int i) { return m.points[std::size_t(i)]; };
      // Each triangle adds the signed volume of its pyramid with the tip at the origin. One that
      // looked inwards would be subtracted, and the sum would miss 18 pi, which is pi * 3 * 3 * 2.
      for (const auto& [a, b, c] : m.triangles) volume += dot(corner(a), cross(corner(b), corner(c))) / 6;
    }
    EXPECT_NEAR(volume, 18 * std::numbers::pi, 1);
    return points;
  };
  const std::size_t usual = count(kSag), fine = count(kSag / 10);
  // The sag of a chord grows with the square of its length, so a tenth of the sag takes about 3.2
  // times as many chords round the circle. Twice as many points leaves room for rounding.
  EXPECT_GT(fine, 2 * usual);
  // The coarse mesh is asked for again after the fine one. Were the finest mesh kept and handed
  // out for each sag, this count would be too large.
  EXPECT_EQ(count(kSag), usual);
  EXPECT_EQ(count(kSag / 10), fine);
}

// GoogleTest finds this through the namespace of Made and prints the name of the case instead of
// its bytes.
void PrintTo(const Made& m, std::ostream* out) { *out << m.what; }

class Makers : public testing::TestWithParam<Made> {};

TEST_P(Makers, MeasuresAndTopology) {
  const Made& m = GetParam();
  const SolidPtr solid = m.make();
  const Mass mass = solid->mass();
  EXPECT_NEAR(mass.volume, m.volume, 1e-6);
  // The tolerance is relative, so an area in the table that is typed in as a number needs about
  // eight correct digits.
  EXPECT_NEAR(solid->totalArea(), m.area, 1e-7 * m.area);
  EXPECT_TRUE(near(mass.centroid, m.centroid, 1e-6));
  EXPECT_EQ(solid->faces(), m.faces);
  EXPECT_EQ(solid->edges(), m.edges);
  // Every face: normals point out, parameters lead back, triangles cover the area, every edge runs along both faces.
  for (int f = 0; f < solid->faces(); ++f) {
    const Mesh mesh = solid->mesh(f, 0.01);
    double covered = 0;
    for (const auto& [a, b, c] : mesh.triangles) {
      // The cross product is twice as long as the triangle is large and points to the side from
      // which its corners run counterclockwise. One vector thus serves for the area and for the
      // direction.
      const Vec p = mesh.points[a], normal = cross(mesh.points[b] - p, mesh.points[c] - p);
      covered += length(normal) / 2;
      const Vec middle = (p + mesh.points[b] + mesh.points[c]) / 3;
      const Vec2 uv = solid->project(f, middle).value();
      const SurfacePoint s = solid->at(f, uv);
      EXPECT_GT(dot(s.normal, normal), 0) << "face " << f;
      EXPECT_TRUE(near(s.point, middle, 0.02)) << "face " << f;
      EXPECT_NE(solid->where(f, uv).at, Place::outside) << "face " << f;
    }
    if (std::holds_alternative<Plane>(solid->surface(f)))
      for (const Vec2 uv : {Vec2{0, 0}, Vec2{1, 1}}) {
        const SurfacePoint s = solid->at(f, uv);
        // On a plane, du and dv have to span an area of 1 and be right-handed. Swapped parameters
        // would turn the product round, and scaled ones would change its length.
        EXPECT_TRUE(near(cross(s.du, s.dv), s.normal)) << "face " << f;
      }
    EXPECT_NEAR(covered, solid->area(f), 0.01 * solid->area(f)) << "face " << f;
    for (const int first : solid->loops(f))
      for (const int h : solid->loop(first)) {
        const Curve c = solid->curve(h / 2);
        // An odd half runs against its edge's curve and so starts where the curve ends.
        const Vec start = h & 1 ? c.to() : c.from(), middle = c.at((c.start() + c.end()) / 2).point;
        EXPECT_TRUE(near(start, solid->corners[solid->halves[h].from])) << "face " << f;
        const Place p = solid->where(f, solid->project(f, middle).value());
        // The middle of an edge, projected on a face beside it, has to be recognised as a point of
        // just this edge. The middle is taken because several edges meet at a corner.
        EXPECT_EQ(p.at, Place::border) << "face " << f;
        EXPECT_EQ(p.edge, h / 2) << "face " << f;
      }
  }
}

// A name finds its own face or edge, and only twins may go without one.
TEST_P(Makers, NamesFindWhatTheyName) {
  // A quarter turn about z, twice the size, moved by (5, 6, 7). Volumes grow by 2 * 2 * 2 = 8 and
  // areas by 2 * 2 = 4, while the names must still lead to the same faces.
  const SolidPtr solid = GetParam().make(), moved = solid->transformed({{0, 2, 0}, {-2, 0, 0}, {0, 0, 2}, {5, 6, 7}});
  EXPECT_NEAR(moved->mass().volume, 8 * solid->mass().volume, 1e-4);
  for (int f = 0; f < solid->faces(); ++f) {
    const auto name = nameOfFace(*solid, f);
    // Has to end the test, because the name is dereferenced next.
    ASSERT_TRUE(name) << "face " << f;
    EXPECT_EQ(find(*solid, *name).front(), f);
    EXPECT_NEAR(moved->area(find(*moved, *name).at(0)), 4 * solid->area(f), 1e-5);
  }
  for (int e = 0; e < solid->edges(); ++e) {
    const auto name = nameOfEdge(*solid, e);
    ASSERT_TRUE(name) << "edge " << e;
    EXPECT_EQ(find(*solid, *name).front(), e);
  }
}

// Lies in the plane y = 0, where a profile has to be that is turned about z.
CurveLoop upright(double x0, double z0, double x1, double z1) {
  return CurveLoop::polygon(std::array<Vec, 4>{Vec{x0, 0, z0}, {x1, 0, z0}, {x1, 0, z1}, {x0, 0, z1}});
}
// Two cubes of side 2 that share the slab from x = 1 to x = 2. Together they fill 3 * 2 * 2 = 12,
// and either the shared part or the rest of the first is 1 * 2 * 2 = 4. The union is expected to
// have 6 faces, so faces that continue each other in one plane must become one.
SolidPtr boxes(Combine how) {
  return combine(*boxSolid({0, 0, 0}, {2, 2, 2}), std::array{boxSolid({1, 0, 0}, {3, 2, 2}, ElementId(5))}, how);
}

// Volume, area, centroid, faces and edges of each solid. What is turned or swept follows from its
// profile and the way of the profile's centroid: the half ring has the volume 1 * 1.5 * pi and the
// area 4 * 1.5 * pi for its sides, plus 1 for each of its two ends. The blends with straight sides
// follow from their sections: 3 / 6 * (16 + 4 * 9 + 4) = 28.
const Made kMade[]{
    {"box",
     [] {
       return extrude(std::array{rectangle(0, 0, 2, 3)}, {0, 0, 1}, 4);
     },
     24,
     52,
     {1, 1.5, 2},
     6,
     12},
    {"plate with a hole",
     [] {
       // The hole takes 1 from 16 and pulls the centroid away from itself: (16 * 2 - 1 * 1.5) / 15
       // = 2 + 0.5 / 15. The area is 2 * 15 for the ends, 16 for the outer sides and 4 for those
       // of the hole.
       return extrude(std::array{rectangle(0, 0, 4, 4), rectangle(1, 1, 2, 2)}, {0, 0, 1}, 1);
     },
     15,
     50,
     {2 + 0.5 / 15, 2 + 0.5 / 15, 0.5},
     10,
     24},
    {"cylinder",
     [] {
       // A full circle gives two sides, not one: with the ends that makes 4 faces, and four arcs
       // with two upright edges make 6 edges.
       return extrude(std::array{circle({0, 0, 0}, 1)}, {0, 0, 1}, 2);
     },
     2 * kPi,
     6 * kPi,
     {0, 0, 1},
     4,
     6},
    {"elliptic post",
     [] {
       // The long number is the circumference of an ellipse with half axes 1 and 2. Times the
       // height 3 it gives the sides, and each end adds 2 pi.
       return extrude(std::array{CurveLoop{{Curve::ellipse(Frame{}, 1, 2)}, {}}}, {0, 0, 1}, 3);
     },
     6 * kPi,
     4 * kPi + 3 * 9.688448220547675,
     {0, 0, 1.5},
     4,
     6},
    {"half ring",
     [] { return revolve(Frame{}, std::array{upright(1, 0, 2, 1)}, 0, kPi); },
     1.5 * kPi,
     6 * kPi + 2,
     {0, 28 / (9 * kPi), 0.5},
     6,
     12},
    {"ring",
     [] { return revolve(Frame{}, std::array{upright(1, 0, 2, 1)}, 0, 2 * kPi); },
     3 * kPi,
     12 * kPi,
     {0, 0, 0.5},
     6,
     12},
    {"mitred sweep",
     [] {
       // The mitre takes from the inner side what it adds to the outer one, so the path's length
       // of 10 counts in full: 10 * 1 for the volume, 10 * 4 + 2 * 1 for the area.
       const CurveLoop path{{Curve::line({0, 0, 0}, {0, 0, 5}), Curve::line({0, 0, 5}, {5, 0, 5})}, {}};
       return sweep(path, std::array{rectangle(-0.5, -0.5, 0.5, 0.5)});
     },
     10,
     42,
     {1.2375, 0, 3.7625},
     10,
     20},
    {"bent pipe",
     [] {
       // The arc starts at (0, 0, 4) and goes straight up there, so it carries on the line without
       // a kink. The path is 4 + 4 * pi / 2 = 4 + 2 * pi long.
       const CurveLoop path{
           {Curve::line({0, 0, 0}, {0, 0, 4}), Curve::arc(Frame{{4, 0, 4}, {-1, 0, 0}, {0, 0, 1}}, 4, 0, kPi / 2)}, {}};
       return sweep(path, std::array{circle({0, 0, 0}, 1)});
     },
     kPi*(4 + 2 * kPi),
     2 * kPi*(4 + 2 * kPi) + 2 * kPi,
     {0.8638122, 0, 4.8022806},
     6,
     10},
    {"blend",
     [] { return blend(rectangle(0, 0, 4, 4), rectangle(1, 1, 3, 3, 3)); },
     28,
     20 + 12 * std::sqrt(10),
     {2, 2, 33.0 / 28},
     6,
     12},
    {"twisted blend",
     [] {
       // Joins each lower corner with the next upper one. Halfway up the section is a square with
       // the diagonal 2 and the area 2, hence the volume 3 / 6 * (4 + 4 * 2 + 4) = 8.
       const VertexPair quarter[]{{0, 1}, {1, 2}, {2, 3}, {3, 0}};
       return blend(rectangle(-1, -1, 1, 1), rectangle(-1, -1, 1, 1, 3), quarter);
     },
     8,
     28.481431,
     {0, 0, 1.5},
     6,
     12},
    {"from a square to a triangle",
     [] {  // a block without one corner
       const std::array<Vec, 3> top{Vec{0, 0, 3}, {4, 0, 3}, {4, 4, 3}};
       // The lower corner 3 goes to two upper corners, which gives a triangle between them. The
       // block of 4 * 4 * 3 = 48 loses a pyramid of 8 * 3 / 3 = 8 at that corner, and 40 are left.
       const VertexPair pairs[]{{0, 0}, {1, 1}, {2, 2}, {3, 2}, {3, 0}};
       return blend(rectangle(0, 0, 4, 4), CurveLoop::polygon(top), pairs);
     },
     40,
     60 + std::sqrt(136.0),
     {2.2, 1.8, 1.35},
     7,
     12},
    {"picture frame",
     [] {
       // The section stands across the first side of a closed path. Its middle travels 40, and
       // there are no ends: four sides along each of four lines make 16 faces.
       const std::array<Vec, 4> section{Vec{0, -0.5, -0.5}, {0, 0.5, -0.5}, {0, 0.5, 0.5}, {0, -0.5, 0.5}};
       return sweep(rectangle(0, 0, 10, 10), std::array{CurveLoop::polygon(section)});
     },
     40,
     160,
     {5, 5, 0},
     16,
     32},
    {"sweep of a profile that stands in the middle",
     [] {
       const CurveLoop path{{Curve::line({0, 0, 0}, {0, 0, 5}), Curve::line({0, 0, 5}, {5, 0, 5})}, {}};
       const std::array<Vec, 4> section{Vec{2, -0.5, 4.5}, {2, 0.5, 4.5}, {2, 0.5, 5.5}, {2, -0.5, 5.5}};
       // The section is drawn on the second line, 2 from its start, as {1, 2.0} says. The solid
       // must be that of the mitred sweep, wherever along the path the profile was drawn.
       return sweep(path, std::array{CurveLoop::polygon(section)}, {1, 2.0});
     },
     10,
     42,
     {1.2375, 0, 3.7625},
     10,
     20},
    {"bent tube",
     [] {
       // The section has the area pi * (1 - 0.25) = 0.75 * pi and its middle travels 4 * pi / 2 =
       // 2 * pi, which gives 1.5 * pi * pi.
       const CurveLoop path{{Curve::arc(Frame{{4, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, 4, 0, kPi / 2)}, {}};
       return sweep(path, std::array{circle({0, 0, 0}, 1), circle({0, 0, 0}, 0.5)});
     },
     1.5 * kPi* kPi,
     6 * kPi* kPi + 1.5 * kPi,
     {4 - 8.15625 / kPi, 0, 8.15625 / kPi},
     6,
     12},
    {"union", [] { return boxes(Combine::unite); }, 12, 32, {1.5, 1, 1}, 6, 12},
    {"difference", [] { return boxes(Combine::subtract); }, 4, 16, {0.5, 1, 1}, 6, 12},
    {"intersection", [] { return boxes(Combine::intersect); }, 4, 16, {1.5, 1, 1}, 6, 12},
    {"drilled box",
     [] {
       // The drill sticks out by 1 on both sides, so that no end of it lies in a face of the box.
       // The area stays 48, as the wall of the hole, 2 * pi, makes up for the two discs of pi that
       // are lost.
       return combine(*boxSolid({-2, -2, 0}, {2, 2, 1}),
                      std::array{extrude(std::array{circle({0, 0, -1}, 1)}, {0, 0, 1}, 3)}, Combine::subtract);
     },
     16 - kPi,
     48,
     {0, 0, 0.5},
     8,
     18},
};
TEST(Faces, MeetCurves) {
  const SolidPtr post = extrude(std::array{CurveLoop{{Curve::ellipse(Frame{}, 1, 2)}, {}}}, {0, 0, 1}, 3);
  const SolidPtr block = boxSolid({-1, -2, 0}, {1, 2, 3});
  // The ring passes the block's sides x = 1 and x = -1 at y = 1.19 and y = -1.19, which makes 4
  // points, and stays clear of y = 2 with its half axis of 1.6. It also crosses the ellipse of the
  // post 4 times.
  const Curve line = Curve::line({-5, 0.5, 1}, {5, 0.5, 1}), ring = Curve::ellipse(Frame{{0, 0, 1}}, 1.5, 1.6);
  const struct {
    const SolidPtr& solid;
    const Curve& curve;
    std::size_t inside;
  } cases[]{{post, line, 2}, {block, line, 2}, {block, ring, 4}, {post, ring, 4}};
  for (const auto& c : cases) {
    std::size_t inside = 0;
    for (int f = 0; f < c.solid->faces(); ++f)
      for (const Hit& h : c.solid->hits(f, c.curve)) {
        EXPECT_TRUE(near(c.curve.at(h.parameter).point, h.point, 1e-5));
        EXPECT_TRUE(near(c.solid->at(f, h.uv).point, h.point, 1e-5));
        // A hit beyond the face's border is no mistake, but does not count. One on the border
        // does.
        inside += c.solid->where(f, h.uv).at != Place::outside;
      }
    EXPECT_EQ(inside, c.inside);
  }
}

TEST(Faces, KnowCurvesThatRunAlongThem) {
  using enum SetComparisonResult;
  const SolidPtr ring = combine(*boxSolid({-2, -2, 0}, {2, 2, 1}),
                                std::array{extrude(std::array{circle({0, 0, -1}, 1)}, {0, 0, 1}, 3)},
                                Combine::subtract);
  const auto along = [&](const Curve& c) {  // on the top, which has a round hole
    for (int f = 0; f < ring->faces(); ++f) {
      const Surface surface = ring->surface(f);
      const auto* flat = std::get_if<Plane>(&surface);
      // Picks the plane face that looks up, since the number of the face after combining is not
      // fixed by the test.
      if (flat && flat->frame.z().z > 0.5) return runAlong(*ring, f, c);
    }
    return std::optional<SetComparisonResult>();
  };
  // An empty result means that the curve leaves the plane of the face. Disjoint means that it
  // keeps to the plane but misses the face, as between x = -0.5 and 0.5 in a hole of radius 1. The
  // endless line has its origin at x = 500, so the piece that counts lies around its parameter
  // -500.
  const struct {
    const char* what;
    Curve curve;
    std::optional<SetComparisonResult> expected;
  } cases[]{
      {"beside the hole", Curve::line({-2, 1.5, 1}, {2, 1.5, 1}), Subset},
      {"over the hole", Curve::line({-2, 0, 1}, {2, 0, 1}), Overlap},
      {"in the hole", Curve::line({-0.5, 0, 1}, {0.5, 0, 1}), Disjoint},
      {"beyond the border", Curve::line({1.5, 0, 1}, {9, 0, 1}), Overlap},
      {"without end", Curve::unboundLine({500, 1.5, 1}, {1, 0, 0}), Overlap},
      {"a circle around the hole", Curve::arc(Frame{{0, 0, 1}}, 1.5), Subset},
      {"above", Curve::line({-2, 1.5, 1.1}, {2, 1.5, 1.1}), {}},
      {"through", Curve::line({1.5, 0, 0}, {1.5, 0, 2}), {}},
      {"away from it", Curve::line({1.5, 0, 1}, {1.6, 0, 2}), {}},
  };
  for (const auto& c : cases) EXPECT_EQ(along(c.curve), c.expected) << c.what;
}

TEST(Profiles, ThatBoundNoAreaAreRefused) {
  const auto polygon = [](std::initializer_list<Vec> p) { return CurveLoop::polygon(std::vector<Vec>(p)); };
  CurveLoop open = rectangle(0, 0, 2, 2);
  open.curves.pop_back();
  // From the top: no loop at all, a loop that does not close, one that crosses itself, one that is
  // not plane, two that lie apart, a hole that crosses the border, and two holes that overlap. The
  // rest have sides that run back over each other or over the border.
  const std::vector<CurveLoop> bad[]{{},
                                     {open},
                                     {polygon({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 3, 0}})},
                                     {polygon({{0, 0, 0}, {2, 0, 0}, {2, 2, 1}, {0, 2, 0}})},
                                     {rectangle(0, 0, 2, 2), rectangle(5, 0, 6, 1)},
                                     {rectangle(0, 0, 2, 2), rectangle(1, 1, 3, 1.5)},
                                     {rectangle(0, 0, 5, 5), rectangle(1, 1, 3, 3), rectangle(2, 2, 4, 4)},
                                     {polygon({{0, 0, 0}, {4, 0, 0}, {2, 0, 0}})},             // nothing inside
                                     {polygon({{0, 0, 0}, {4, 0, 0}, {2, 0, 0}, {2, 2, 0}})},  // with a spike
                                     {rectangle(0, 0, 4, 4), rectangle(0, 1, 2, 2)}};          // a hole in the border
  for (const std::vector<CurveLoop>& loops : bad)
    EXPECT_THROW(extrude(loops, {0, 0, 1}, 1), GeometryError) << &loops - bad;
  // The profile is fine here, but the direction lies in its plane, so that it would sweep over no
  // volume.
  EXPECT_THROW(extrude(std::array{rectangle(0, 0, 1, 1)}, {1, 0, 0}, 1), GeometryError);
}

// The kernel would give inverted, folded or flat solids for these.
TEST(Makers, RefuseWhatWouldFold) {
  const auto upright = [](double left, double right) {
    return CurveLoop::polygon(std::array{Vec{left, 0, 0}, Vec{right, 0, 0}, Vec{right, 0, 1}, Vec{left, 0, 1}});
  };
  const CurveLoop square = rectangle(-1, -1, 1, 1);
  const auto bend = [](double radius) {  // up, then over
    return CurveLoop{{Curve::arc(Frame{{radius, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, radius, 0, kPi / 2)}};
  };
  const CurveLoop corner{{Curve::line({}, {0, 0, 3}), Curve::line({0, 0, 3}, {4, 0, 3})}};
  // This square lies in the plane z = x and meets the other one along x = 0, so the sides would
  // pass through each other.
  const auto tilted = CurveLoop::polygon(std::array{Vec{-1, -1, -1}, Vec{1, -1, 1}, Vec{1, 1, 1}, Vec{-1, 1, -1}});
  // The refused cases have a profile that reaches over the axis or the centre of the bend, or that
  // lies in the direction it moves. The square goes 1 to the inside, too far for a bend of 0.9 but
  // not for one of 3, which gives 4 * 3 * pi / 2 = 6 * pi. At the corner, a circle 3.5 inside
  // would have to go 3 - 3.5 up, backwards.
  const struct {
    const char* what;
    std::function<SolidPtr()> make;
    double volume;  // 0: refused
  } cases[]{
      {"turned beside the axis", [&] { return revolve({}, std::array{upright(1, 2)}, 0, 1); }, 1.5},
      {"turned on its other side", [&] { return revolve({}, std::array{upright(-2, -1)}, 0, 1); }, 1.5},
      {"turned through the axis", [&] { return revolve({}, std::array{upright(-1, 2)}, 0, 1); }, 0},
      {"turned in its plane", [&] { return revolve({}, std::array{rectangle(1, 0, 2, 1)}, 0, 1); }, 0},
      {"around a wide bend", [&] { return sweep(bend(3), std::array{square}); }, 6 * kPi},
      {"around a narrow bend", [&] { return sweep(bend(0.9), std::array{square}); }, 0},
      {"along itself", [&] { return sweep(bend(3), std::array{upright(1, 2)}); }, 0},
      {"around a corner", [&] { return sweep(corner, std::array{circle({}, 1)}); }, 7 * kPi},
      {"around a corner, far inside",
       [&] {
         return sweep(corner, std::array{circle({3.5, 0, 0}, 1)});
       },
       0},
      {"between profiles in a plane", [&] { return blend(square, rectangle(-2, -2, 2, 2)); }, 0},
      {"between profiles that cross", [&] { return blend(square, tilted); }, 0},
  };
  for (const auto& c : cases)
    if (c.volume > 0) EXPECT_NEAR(c.make()->mass().volume, c.volume, 1e-6) << c.what;
    else EXPECT_THROW(c.make(), GeometryError) << c.what;
}

TEST(Combining, MayLeaveNothing) {
  const SolidPtr box = boxSolid({0, 0, 0}, {1, 1, 1}), large = boxSolid({-1, -1, -1}, {2, 2, 2}, ElementId(5)),
                 beside = boxSolid({1, 0, 0}, {2, 1, 1}, ElementId(6)),
                 far = boxSolid({5, 0, 0}, {6, 1, 1}, ElementId(7));
  // The neighbour shares just the side x = 1 with the box, and what they have in common has no
  // volume. The large cube reaches from -1 to 2 and so has 27.
  const struct {
    const SolidPtr &solid, &tool;
    Combine how;
    double volume;
  } cases[]{{box, far, Combine::intersect, 0},  {box, beside, Combine::intersect, 0},
            {box, large, Combine::subtract, 0}, {box, far, Combine::subtract, 1},
            {box, far, Combine::unite, 2},      {box, large, Combine::unite, 27},
            {box, large, Combine::intersect, 1}};
  for (const auto& c : cases) {
    const SolidPtr left = combine(*c.solid, std::array{c.tool}, c.how);
    EXPECT_NEAR(left->mass().volume, c.volume, 1e-9) << &c - cases;
    // A solid without volume must have no faces either, so that no flat remains are left over.
    EXPECT_EQ(left->faces() == 0, c.volume == 0) << &c - cases;
  }
}

TEST(Combining, TakesManyRoundsThatStandApart) {
  const int count = Vantrel::rounds(200);
  SolidPtr all = extrude(std::array{circle({}, 1)}, {0, 0, 1}, 1);
  for (int i = 1; i < count; ++i) {  // as if somebody drew them one after the other; the last two touch
    // Circles of radius 1 stand 3 apart, but the last is just 1.5 from the one before.
    const double x = i < count - 1 ? 3 * i : 3 * i - 1.5;
    all = combine(*all, std::array{extrude(std::array{circle({x, 0, 0}, 1)}, {0, 0, 1}, 1)}, Combine::unite);
  }
  // What two unit circles share at the distance d = 1.5: 2 * acos(d / 2) - d * sqrt(1 - d * d /
  // 4), about 0.453. It is taken off once, so count has to be at least 2.
  const double overlap = 2 * std::acos(0.75) - 1.5 * std::sqrt(1 - 0.75 * 0.75);
  EXPECT_NEAR(all->mass().volume / (count * kPi - overlap), 1, 1e-9);
}

// Two rods that cross at right angles, the second one a little thicker.
TEST(Combining, MeasuresCrossingRounds) {
  const auto rod = [](const Frame& middle, double radius) {
    const Frame foot{middle.at({}, -5), middle.x, middle.y};
    return extrude(std::array{CurveLoop{{Curve::arc(foot, radius)}, {}}}, foot.z(), 10);
  };
  const SolidPtr rod1 = rod(Frame{}, 1);
  for (const double more : {0.0, 1e-5, 1e-4, 1e-3, 1e-2}) {
    double common = 0;
    const int n = 10000;
    for (int i = 0; i < n; ++i) {  // slice by slice, at the sine of an angle
      // At the height y the rods share a rectangle, 2 * sqrt(1 - y * y) by 2 * sqrt(thick * thick
      // - y * y). With y = sin(a), the first root is cos(a) and the slice is cos(a) * pi / n
      // thick, so the slices get thin towards the ends, where the width falls off steeply. For
      // equal rods the sum is 16 / 3.
      const double a = kPi * ((i + 0.5) / n - 0.5), thick = 1 + more, y = std::sin(a);
      common += 4 * std::cos(a) * std::sqrt(thick * thick - y * y) * std::cos(a) * kPi / n;
    }
    const SolidPtr both = combine(*rod1, std::array{rod(Frame{{}, {0, 1, 0}, {0, 0, 1}}, 1 + more)},
                                  Combine::intersect);
    EXPECT_NEAR(both->mass().volume, common, 1e-6) << more;
  }
  for (const double more : {1e-7, 1e-6})  // as good as equal: wrong solids are refused
    EXPECT_THROW(combine(*rod1, std::array{rod(Frame{{}, {0, 1, 0}, {0, 0, 1}}, 1 + more)}, Combine::subtract),
                 GeometryError);
}

TEST(Blends, LeadFromACircleToASquare) {
  const CurveLoop round = circle({}, 1), square = rectangle(-1, -1, 1, 1, 3);
  for (const bool up : {true, false}) {
    const SolidPtr duct = up ? blend(round, square) : blend(square, round);
    EXPECT_EQ(duct->faces(), 6);
    // From the areas below, halfway and above: 3 / 6 * (3.14 + 4 * 3.59 + 4) = 10.75.
    EXPECT_NEAR(duct->mass().volume, 10.74, 0.02);  // halfway up, an area of 3.59
    EXPECT_TRUE(near(duct->mass().centroid, {0, 0, duct->mass().centroid.z}, 1e-6)) << "it is not twisted";
    for (int f = 0; f < duct->faces(); ++f) EXPECT_TRUE(nameOfFace(*duct, f));
  }
}

TEST(Sweeps, BlendAlongACurve) {  // from a square of side 1 to one of side 2, a quarter turn on
  const CurveLoop small = rectangle(-0.5, -0.5, 0.5, 0.5);
  // Puts the square, twice as large, across the end of the path at (4, 0, 4), in the plane x = 4.
  const Trf there{{0, 0, 2}, {0, 2, 0}, {-2, 0, 0}, {4, 0, 4}};
  CurveLoop large = small;
  for (Curve& c : large.curves) c = c.transformed(there);
  const Curve path = Curve::arc(Frame{{4, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, 4, 0, kPi / 2);
  const SolidPtr horn = sweptBlend(path, std::array{0.0, kPi / 2}, std::array{small, large});
  EXPECT_EQ(horn->faces(), 6);
  // The side grows from 1 to 2, so the mean section is (1 + 2 + 4) / 3 = 7 / 3, times the path's
  // length of 2 * pi. The bend shifts this a little, hence the wide tolerance.
  EXPECT_NEAR(horn->mass().volume, 2 * kPi * 7 / 3, 0.2);  // were it straight
  // The places of the profiles have to go up along the path.
  EXPECT_THROW(sweptBlend(path, std::array{1.0, 0.5}, std::array{small, large}), GeometryError);
}

TEST(Sections, FollowTheSolid) {
  const SolidPtr plate = extrude(std::array{rectangle(0, 0, 4, 4), rectangle(1, 1, 2, 2)}, {0, 0, 1}, 1);
  const SolidPtr tube = extrude(std::array{circle({0, 0, 0}, 2), circle({0, 0, 0}, 1)}, {0, 0, 1}, 3);
  // The upright plane y = 1.5 goes through the middle of the hole. It leaves the plate from x = 0
  // to 1 and from 2 to 4, two loops with the areas 1 and 2.
  const Frame level{{0, 0, 0.5}}, upright{{0, 1.5, 0}, {1, 0, 0}, {0, 0, 1}};
  const struct {
    const char* what;
    const SolidPtr& solid;
    const Frame& plane;
    std::size_t loops;
    double area;
  } cases[]{{"a plate from above", plate, level, 2, 15},
            {"a plate through its hole", plate, upright, 2, 3},
            {"a tube from above", tube, level, 2, 3 * kPi},
            {"beside", plate, Frame{{0, 0, 7}}, 0, 0}};
  for (const auto& c : cases) {
    const std::vector<CurveLoop> cut = section(*c.solid, c.plane);
    double area = 0;
    // Holes run the other way round and count as negative, so the sum is the area of the cut
    // itself: 16 - 1 = 15 for the plate, 4 * pi - pi for the tube.
    for (const CurveLoop& l : cut) area += dot(areaVector(l), c.plane.z());
    EXPECT_EQ(cut.size(), c.loops) << c.what;
    EXPECT_NEAR(area, c.area, 0.01 * c.area) << c.what;  // of chords
    for (const CurveLoop& l : cut) EXPECT_EQ(l.curves.size(), l.origins.size());
  }
}

TEST(Extrusions, AreFoundInSolids) {
  const SolidPtr plain = boxSolid({0, 0, 1}, {4, 2, 6});
  // The notch cuts into the side y = 0 between z = 2 and 3 and touches neither end. The table
  // expects the same values as for the plain box, so the extrusion found has to pass over it.
  const SolidPtr notched = combine(*plain, std::array{boxSolid({1, -1, 2}, {2, 1, 3}, ElementId(5))},
                                   Combine::subtract);
  const SolidPtr column = extrude(std::array{circle({0, 0, 0}, 1)}, {0, 0, 1}, 3);
  using A = Extrusion::Alignment;
  const struct {
    const char* what;
    const SolidPtr& solid;
    double start, end, area;
    int aligned, partly;
  } cases[]{
      {"a box", plain, 1, 6, 8, 6, 0}, {"with a notch", notched, 1, 6, 8, 6, 0}, {"a column", column, 0, 3, kPi, 4, 0}};
  for (const auto& c : cases) {
    const Extrusion e = analyse(*c.solid, Frame{}, {0, 0, 1});
    EXPECT_NEAR(e.start, c.start, 1e-6) << c.what;
    EXPECT_NEAR(e.end, c.end, 1e-6) << c.what;
    EXPECT_NEAR(e.solid->area(e.base), c.area, 1e-4) << c.what;
    EXPECT_EQ(std::count(e.faces.begin(), e.faces.end(), A::fully), c.aligned) << c.what;
    EXPECT_EQ(std::count(e.faces.begin(), e.faces.end(), A::partly), c.partly) << c.what;
  }
  // The direction lies in the plane of the frame, so nothing can be extruded along it.
  EXPECT_THROW(analyse(*plain, Frame{}, {1, 0, 0}), GeometryError);
}

TEST(Surfaces, HaveTheKindsOfThePublicFaces) {
  // The two level lines turn into flat ends, and the line on the axis sweeps over nothing. That
  // leaves the given curve as the one source of a curved face.
  const auto lathe = [](Curve c) {  // the curve turned about z, closed by straight sides along the axis
    const Vec a = c.from(), b = c.to();
    return revolve(
        Frame{},
        std::array{CurveLoop{
            {c, Curve::line(b, {0, 0, b.z}), Curve::line({0, 0, b.z}, {0, 0, a.z}), Curve::line({0, 0, a.z}, a)}, {}}},
        0, 2);
  };
  const Curve wave = Curve::hermite({{0, 0, 0}, {1, 0.5, 0}, {2, 0, 0}});
  const CurveLoop wavy{{wave, Curve::line({2, 0, 0}, {0, -1, 0}), Curve::line({0, -1, 0}, {0, 0, 0})}, {}};
  const struct {
    SolidPtr solid;
    std::size_t kind;
  } cases[]{
      {boxSolid({0, 0, 0}, {1, 1, 1}), 0},
      {lathe(Curve::line({2, 0, 0}, {2, 0, 3})), 1},
      {lathe(Curve::line({2, 0, 0}, {1, 0, 3})), 2},
      {lathe(Curve::arc({2, 0, 0}, {2, 0, 3}, {3, 0, 1.5})), 3},
      {extrude(std::array{wavy}, {0, 0, 1}, 2), 4},
      {sweep({{Curve::hermite({{0, 0, 0}, {0, 1, 3}, {0, 0, 6}})}, {}}, std::array{rectangle(-0.2, -0.2, 0.2, 0.2)}),
       4},
      {sweep({{Curve::hermite({{0, 0, 0}, {0, 1, 3}, {0, 0, 6}})}, {}}, std::array{wavy}), 5},
  };
  for (const auto& c : cases) {
    std::size_t curved = 0;
    // Plane faces have the index 0, so the largest index is that of the curved faces, however many
    // flat ones there are.
    for (int f = 0; f < c.solid->faces(); ++f) curved = std::max(curved, c.solid->surface(f).index());
    EXPECT_EQ(curved, c.kind);
  }
  const Surface cone = cases[2].solid->surface(find(*cases[2].solid, {{{}, 0, 0, Role::side}, {}, {}}).at(0));
  // The radius falls from 2 to 1 over a height of 3. The sign of the angle is left open, as it
  // depends on which way the axis of the cone points.
  EXPECT_NEAR(std::abs(std::get<Cone>(cone).halfAngle), std::atan(1.0 / 3), 1e-9);
}

INSTANTIATE_TEST_SUITE_P(All, Makers, testing::ValuesIn(kMade));

// As high as 1, it has as many cubic feet as its upper side has square ones.
TEST(Solid, MeasuresAllBendsOfASpline) {
  const Curve wave = Curve::hermite({{30, 0, 0}, {25, 14, 0}, {15, 10, 0}, {5, 16, 0}, {0, 0, 0}});
  const CurveLoop outline{{wave, Curve::line({0, 0, 0}, {30, 0, 0})}, {{{}, 1}, {{}, 2}}};
  const SolidPtr slab = extrude({&outline, 1}, {0, 0, 1}, 1);
  double top = 0;
  for (int face = 0; face < slab->faces(); ++face)
    if (slab->origin(face).role == Role::end) top = slab->area(face);
  EXPECT_NEAR(slab->mass().volume, top, 1e-4);
}

}  // namespace
