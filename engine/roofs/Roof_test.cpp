/*
 * Tests roofs over a footprint through a whole document, not through the geometry alone. One test
 * draws random plans and compares the volumes of a floor and a roof with what the plan's area
 * predicts; the other cuts openings into gables and probes what remains. Both prepare types, a
 * level and a running transaction, create elements, mark eaves as sloping, and read volumes and
 * solids only once regenerate() has returned Err::None.
 */
#include "engine/roofs/Roof.h"
#include <gtest/gtest.h>
#include <random>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/openings/openings.h"
#include "engine/slabs/Floor.h"
#include "engine/solids/feature.h"
#include "engine/solids/make.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine;
using geo::Vec2;

namespace {

// Houses of several wings, half of them askew, some with courtyards: outlines as an architect draws them, in any order.
std::vector<geo::Curve> randomPlan(std::mt19937& random, double& area) {
  const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  // An unsound plan is thrown away whole. The generator has moved on by then, so the next attempt
  // draws different wings.
  while (true) {
    geo::Arrangement wings;
    const bool askew = random() % 2;
    for (int i = 1 + int(random() % 5); i >= 0; --i) {
      const double turn = askew ? number(0, 1.5) : 0;
      const Vec2 at{double(random() % 20), double(random() % 20)}, x{std::cos(turn), std::sin(turn)}, y{-x.v, x.u};
      const double width = 5 + double(random() % 20), depth = 5 + double(random() % 20);
      wings.add({{at, 0}, {at + x * width, 0}, {at + x * width + y * depth, 0}, {at + y * depth, 0}},
                geo::Arrangement::first);
    }
    std::vector<geo::Curve> curves;
    bool isSound = true;  // no corner is too small to be drawn
    area = 0;
    // Any count above zero is inside, so wings that overlap merge and their shared ground enters
    // the area once.
    for (const geo::Region& r : wings.regions([](int inside, int) { return inside > 0; })) {
      area += geo::area(r);
      const auto draw = [&](const geo::Ring& ring) {
        for (std::size_t i = 0; i < ring.size(); ++i) {
          const Vec2 a = ring[i].at, b = ring[(i + 1) % ring.size()].at;
          isSound &= length(b - a) > 0.1;
          if (!isSound) return;
          curves.push_back(geo::Curve::line({a.u, a.v, 0}, {b.u, b.v, 0}));
          // Neither direction nor order tells which curve follows which, so creation has to find
          // the loops from the ends alone.
          if (random() % 2) curves.back() = curves.back().reversed();
        }
      };
      eachRing(r, draw);
    }
    for (const geo::Curve& a : curves)  // nor does it touch another side: then a sketch could be walked in several ways
      for (const geo::Curve& b : curves)
        for (const geo::Vec corner : {a.from(), a.to()}) {
          // A corner is at distance 0 from its own curve and its neighbour's, hence the exception
          // for ends.
          const double away = b.closest(corner).distance;
          isSound &= away > 0.01 || near(corner, b.from()) || near(corner, b.to());
        }
    for (const geo::Curve& a : curves)
      for (const geo::Vec corner : {a.from(), a.to()}) {
        // Two is the corner's own curve plus one neighbour. Where two outlines touch in a point,
        // four ends meet and the plan is refused.
        int meeting = 0;
        for (const geo::Curve& b : curves) meeting += near(corner, b.from()) + near(corner, b.to());
        isSound &= meeting == 2;
      }
    std::shuffle(curves.begin(), curves.end(), random);
    if (isSound) return curves;
  }
}

TEST(Roofs, AddUpOverAnyPlanAsFloorsDo) {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  Transaction t(document);
  t.start();
  const ElementId level = Level::create(document, 10);
  const auto floors = document.add<FloorAttributes>();
  floors->layers = {{0.25, {}}, {0.5, {}}};
  const auto roofs = document.add<RoofAttributesBase>();
  roofs->layers = {{0.25, {}}, {0.75, {}}};
  std::mt19937 random(17);
  // The generator runs on from round to round, so a failing round comes back only if those before
  // it run too.
  for (int round = 0; round < Vantrel::rounds(1000); ++round) {
    SCOPED_TRACE(round);
    double area = 0;
    std::vector<geo::Curve> plan = randomPlan(random, area);
    for (geo::Curve& c : plan) c = c.transformed(geo::Trf::move({0, 0, 10}));
    const ElementId floor = Floor::create(document, plan, *floors, level, 0, false);
    std::vector<ElementId> eaves;
    const ElementId roof = ProfileRoof::create(document, plan, *roofs, level, eaves);
    for (const ElementId id : eaves) {
      const auto eave = document.edit(document.at<FootprintCurve>(id));
      eave->definesSlope = true, eave->slope = 0.6;
    }
    ASSERT_EQ(document.regenerate(), Err::None);
    EXPECT_NEAR(document.at<Floor>(floor).getVolume(), 0.75 * area, 1e-4);
    const ProfileRoof& made = document.at<ProfileRoof>(roof);
    // The layers add up to 1, measured across the slope. With all sides at 0.6 the upper side is
    // the lower one raised by 1 / cos 0.6, about 1.21, so hips and valleys do not change the
    // volume.
    EXPECT_NEAR(made.getVolume(), area / std::cos(0.6), 1e-3);
    if (round % 10 == 0) {
      const double layers = made.getLayerSolid(1)->mass().volume + made.getLayerSolid(2)->mass().volume;
      EXPECT_NEAR(layers, made.getVolume(), 1e-4);
    }
    document.remove({floor, roof});
  }
}

// Cut square to one side of a gable: over the ridge, down to the eave, and beside a steep other side. Nothing is left
// under its outline, each layer has its part of the hole, and nothing else is cut.
TEST(Roofs, HaveHolesRightThroughThem) {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  Transaction t(document);
  t.start();
  const ElementId level = Level::create(document, 10);
  const auto type = document.add<RoofAttributesBase>();
  type->layers = {{0.25, {}}, {0.75, {}}};
  struct Case {
    double slope, from, to;  // up from the eave: the ridge is at 10
    double stays = 19.5;     // there
  };
  // In the steep case, lines square to the near side from 3 and 5 would meet the far underside at
  // about 19.5 and 16.8. Probing at 18.1 thus shows whether the cut went on into it.
  for (const Case& c : {Case{0.5, 6, 14}, {0.5, -2, 5}, {0.5, 8, 19}, {1.2, 3, 5, 18.1}}) {
    const auto draw = [](double x, double from, double length, double to) {
      const geo::Vec corners[]{{x, from, 10}, {x + length, from, 10}, {x + length, to, 10}, {x, to, 10}};
      return geo::CurveLoop::polygon(corners).curves;
    };
    std::vector<ElementId> sides;
    const auto& roof = document.at<ProfileRoof>(ProfileRoof::create(document, draw(0, 0, 30, 20), *type, level, sides));
    // Sides 0 and 2 run along y = 0 and y = 20; the other two stay gables.
    for (const int eave : {0, 2}) {
      const auto side = document.edit(document.at<FootprintCurve>(sides[std::size_t(eave)]));
      side->definesSlope = true, side->slope = c.slope;
    }
    ASSERT_EQ(document.regenerate(), Err::None);
    const double whole = roof.getVolume();
    Opening::create(document, roof, draw(10, c.from, 4, c.to), true);
    ASSERT_EQ(document.regenerate(), Err::None);
    const geo::SolidPtr solid = roof.getSolid();
    // The margin of 1.5 allows for leaning edges: through a thickness of 1, a square cut shifts by
    // sin 0.5, about 0.48. A hole from -2 is probed from 1.5, since the roof begins at 0.
    for (double y = std::max(c.from, 0.0) + 1.5; y < c.to - 1.5; y += 0.5)
      EXPECT_FALSE(geo::sideAt(*solid, {12, y, 10}, true)) << c.slope << " at " << y;
    EXPECT_TRUE(geo::sideAt(*solid, {12, c.stays, 10}, true)) << "the other side stays";
    EXPECT_LT(roof.getVolume(), whole);
    for (const Layer& l : type->layers) {
      const geo::SolidPtr layer = roof.getLayerSolid(l.id);
      // A layer keeps its full volume here only if it lies wholly within the cut solid; material
      // left in the hole would be lost.
      EXPECT_NEAR(combine(*layer, std::array{solid}, geo::Combine::intersect)->mass().volume, layer->mass().volume,
                  1e-6);
    }
  }
}

}  // namespace
