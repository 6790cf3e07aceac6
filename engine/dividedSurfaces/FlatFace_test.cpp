// Faces that are laid out flat.
#include "engine/dividedSurfaces/FlatFace.h"
#include <gtest/gtest.h>
#include "engine/solids/loft.h"

using namespace Vantrel::Engine;
using namespace geo;

// A round hole through a tower that gets narrower: its sides are plane still, and their parameters lean.
TEST(FlatFaces, RunLevelBesideRoundHoles) {
  // The front edge rises by 1/15 of the width, so it is not along an axis. Both sections are
  // scaled alike, which keeps their edges parallel and the sides between them plane.
  const auto square = [](double wide, double height) {
    return geo::Section{CurveLoop::polygon(
        std::array<Vec, 4>{Vec{0, 0, height}, {wide, wide / 15, height}, {wide, wide, height}, {0, wide, height}})};
  };
  const SolidPtr tower = loft(std::array{square(30, 0), square(12, 40)});
  // The hole runs along y from -5 to 55, through front and back. At its height of 15 the tower is
  // 23.25 wide.
  const CurveLoop ring{{Curve::arc(Frame::onNormal({6, -5, 15}, {0, 1, 0}), 2)}, {}};
  const SolidPtr pierced = combine(*tower, std::array{extrude({&ring, 1}, {0, 1, 0}, 60)}, Combine::subtract);
  ASSERT_FALSE(pierced->isPlanar());
  int leaning = 0;
  for (int face = 0; face < pierced->faces(); ++face) {
    const Surface surface = pierced->surface(face);
    const auto* plane = std::get_if<Plane>(&surface);
    // Leaves out the hole's round wall, the top and the bottom.
    if (!plane || std::abs(plane->frame.z().z) > 0.9) continue;
    ++leaning;
    const FlatFace flat({pierced, face}, {0.5, 0.5}, {});
    const Vec2 half = flat.getSize() * 0.5;
    EXPECT_NEAR(flat.at({half.u, 0}).point.z, 40, 1e-6);
    // Places with the same u must be equally high, right across the face.
    for (const double v : {-half.v, 0.0, half.v}) EXPECT_NEAR(flat.at({3, v}).point.z, flat.at({3, 0}).point.z, 1e-6);
  }
  // Without this count the test would pass even if no side had been looked at.
  EXPECT_EQ(leaning, 4);
}
