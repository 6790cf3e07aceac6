// What is built against a house, or through a roof, has its outline there too.
#include "engine/drawing/draw.h"
#include "engine/geometry/planes.h"
#include "engine/links/TxlLink.h"
#include "engine/roofs/Roof.h"
#include "engine/slabs/Floor.h"
#include "engine/views/takeScene.h"
#include "engine/walls/VWall.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct RoofOutlines : TestModel {
  // The roof of a garage that goes up to the middle of a wall, with a chimney in it.
  Ref<FootPrintRoof> buildGarage() {
    // The wall of the house runs along y = 0. The second, only 3 long and at y = -6, is the
    // chimney, and stands in the middle of the roof's depth.
    newWall({0, 0, 0}, {30, 0, 0});
    newWall({8, -6, 0}, {11, -6, 0});
    const auto eaves = New<ModelCurveArray>();
    // The footprint is 20 wide and 12 deep. Its back edge lies on the wall's middle line, not on
    // its face, so the wall cuts into the roof. NewFootPrintRoof fills eaves with the lines it
    // makes.
    const auto made = document->get_Create()->NewFootPrintRoof(
        loopOf({{5, -12, 0}, {25, -12, 0}, {25, 0, 0}, {5, 0, 0}}), level, first<RoofType>(), eaves);
    // Only the first line, the front edge at y = -12, gets a slope. The roof is therefore a single
    // plane that rises towards the wall, and its height depends on y alone.
    made->set_DefinesSlope(*eaves->begin(), true);
    made->get_Parameter(BuiltInParameter::ROOF_LEVEL_OFFSET_PARAM)->Set(8.0);
    return made;
  }
  eng::Scene seenFrom(const eng::geo::Vec& direction) {
    eng::ADocument& model = document->native();
    // Adds a view to the document each time, which is why it happens inside changed.
    return eng::takeScene(model.at<eng::DBView>(changed([&] { return eng::DBView3d::create(model, direction); })));
  }
};

// From the front.
TEST_F(RoofOutlines, AreClosedAtWallsAndChimneys) {
  eng::ADocument& model = document->native();
  const auto [roof, section] = changed([&] {
    const auto made = buildGarage();
    // The axes are x to the right, z up and -y towards the viewer, from an origin at y = -20.
    // Depths from -40 to 0 therefore reach from y = 20 to y = -20, which takes in the garage and
    // the wall behind it.
    const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, -20, 0}}, {-5, -5, -40}, {35, 45, 0}};
    return std::pair(made, eng::DBViewSection::create(model, box));
  });
  // Drops the point onto the roof's plane to get its height there. Any x within the roof would do,
  // as the plane rises with y only.
  const auto heightAt = [&](double y) {
    const XYZ at(15, y, 0);
    return plumbOnto(*static_cast<const eng::Slab&>(roof->native()).getSideAt(at, true), eng::geo::toVec(at)).z;
  };
  const auto& view = model.at<eng::DBView>(section);
  const eng::Scene scene = eng::takeScene(view);
  const eng::Drawing picture = eng::draw(scene);
  // Adds up the lines drawn level at a given height. A piece counts if both its ends are at that
  // height on paper, and the scale turns its length on paper back into one in the model.
  const auto levelLinesAt = [&](double height) {
    const double v = scene.look.onPaper(eng::geo::Vec2{0, height}).v;
    double sum = 0;
    for (const eng::Drawing::Item& item : picture.items)
      for (int i = item.first; i < item.last && item.kind == eng::Drawing::Kind::Lines; ++i) {
        const auto path = picture.path(i);
        for (std::size_t k = 1; k < path.size(); ++k)
          if (std::abs(path[k].v - v) + std::abs(path[k - 1].v - v) < 1e-5)
            sum += std::abs(path[k].u - path[k - 1].u) * picture.scale;
      }
    return sum;
  };
  // Half the thickness of the walls, in feet. Their front faces are at this distance before their
  // middle lines, at y = -7/12 for the house.
  const double half = 7.0 / 12;
  // The roof meets the wall over its 20 feet, but the chimney, from x = 8 to 11, stands in front
  // of 3 of them. That leaves 17.
  EXPECT_NEAR(levelLinesAt(heightAt(-half)), 20 - 3, 0.01) << "the chimney hides a part of it";
  // At the front face of the chimney nothing is in the way, so its whole width shows.
  EXPECT_NEAR(levelLinesAt(heightAt(-6 - half)), 3, 0.01);
  double upright = 0;  // seen from the side
  // The wires are in model coordinates, so those that run in the front face of the wall can be
  // told by y at both ends. Only their rise is added, and level ones give nothing.
  for (const eng::Scene::Wire& w : scene.wires)
    if (std::abs(w.curve.from().y + half) + std::abs(w.curve.to().y + half) < 1e-6)
      upright += std::abs(w.curve.to().z - w.curve.from().z);
  EXPECT_GT(upright, 1) << "its sides end at the wall, too";
}

// A site plan shows the house as its own picture does, also in a mirror.
TEST_F(RoofOutlines, AreTheSameInLinks) {
  // The process number keeps test runs at the same time from writing to the same file.
  const std::string path = testing::TempDir() + "garage" + std::to_string(getpid()) + ".tarsil";
  const auto sumOfWires = [&] {
    eng::geo::Vec sum;  // length, and that times the height
    // Adds each wire's length to x, and its length times its middle height to z. An upright wire
    // from 0 to 2 gives 2 and 2 * 1 = 2. The sums do not depend on the order of the wires or on
    // where the house stands in plan.
    for (const eng::Scene::Wire& w : seenFrom({1, 1, -1}).wires)
      sum += eng::geo::Vec{1, 0, (w.curve.from().z + w.curve.to().z) / 2} * w.curve.length();
    return sum;
  };
  changed([&] { buildGarage(); });
  const eng::geo::Vec own = sumOfWires();
  EXPECT_GT(own.x, 20 + 3);
  // The link below reads the house from this file, so it has to be saved before the document is
  // closed.
  document->SaveAs(path);
  document->Close(false);
  for (const double way : {1, -1}) {
    document = newProject();
    changed([&] {
      eng::ADocument& model = document->native();
      // With -1 the x axis is turned round, which makes the mirror; both times the house is moved
      // by 40 along x. Neither changes lengths or heights, so both sums must stay the same.
      eng::TxlLinkInstance::create(model, eng::TxlLinkSymbol::create(model, path),
                                   {{way, 0, 0}, {0, 1, 0}, {0, 0, 1}, {40, 0, 0}});
    });
    const eng::geo::Vec linked = sumOfWires();
    EXPECT_NEAR(linked.x, own.x, 1e-6) << way;
    EXPECT_NEAR(linked.z, own.z, 1e-6) << way;
  }
  std::filesystem::remove(path);
}

// How much of a line in the model some line of the picture runs along.
static double drawnAlong(const eng::Scene& scene, const eng::geo::Vec& from, const eng::geo::Vec& to) {
  const auto onPaper = [&](const eng::geo::Vec& p) {
    const eng::geo::Vec seen = scene.look.see(p);
    return scene.look.onPaper(eng::geo::Vec2{seen.x, seen.y});
  };
  // The line is tested at 200 points, so an answer is good to a two-hundredth of the length: 0.05
  // for 10 feet and 0.09 for 18, just within the 0.1 that the tests allow.
  constexpr int kPoints = 200;
  const eng::Drawing picture = eng::draw(scene);
  const eng::geo::Vec2 start = onPaper(from), way = onPaper(to) - start;
  // Later steps divide by this, so the line must not be seen end on.
  const double length = eng::geo::length(way);
  // Marks points instead of adding lengths, so that lines drawn over each other count once.
  std::array<bool, kPoints> areDrawn{};
  for (const eng::Drawing::Item& item : picture.items)
    for (int i = item.first; i < item.last && item.kind == eng::Drawing::Kind::Lines; ++i) {
      const auto path = picture.path(i);
      for (std::size_t k = 1; k < path.size(); ++k) {
        const eng::geo::Vec2 a = path[k - 1] - start, b = path[k] - start;
        // A cross product divided by the length is the distance from the line. Pieces whose two
        // ends are together more than 1e-5 away on paper do not run along it.
        if (std::abs(cross(way, a)) + std::abs(cross(way, b)) > 1e-5 * length) continue;
        // Gives places along the line, 0 at its start and 1 at its end. A piece may run either
        // way, hence the sorting, and may reach past the ends, where there are no points to mark.
        // One from 0.25 to 0.75 marks points 50 to 149, which is half.
        const auto [low, high] = std::minmax({dot(a, way) / length / length, dot(b, way) / length / length});
        for (int p = 0; p < kPoints; ++p)
          areDrawn[std::size_t(p)] |= low <= (p + 0.5) / kPoints && (p + 0.5) / kPoints <= high;
      }
    }
  // The marked share is taken of the length in the model, not on paper, so that the tests can
  // compare with feet.
  return double(std::ranges::count(areDrawn, true)) / kPoints * distance(from, to);
}

// A house of two storeys without a roof, with a balcony over a part of its front. Whether its walls end at the storey
// or go through, they have a line where they come out of the floor, and none where nothing stands before them.
TEST_F(RoofOutlines, AreClosedAtBalconies) {
  for (const bool isSplit : {false, true}) {
    // Each round starts with an empty project, and the level has to be fetched again because the
    // earlier one belongs to the earlier document.
    document = newProject();
    level = first<Level>();
    eng::ADocument& model = document->native();
    changed([&] {
      const ElementId upper = eng::Level::create(model, 10);
      const eng::geo::Vec corners[]{{0, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
      for (std::size_t i = 0; i < 4; ++i)
        for (const bool isUpper : {false, true}) {
          // Walls that go through are 20 high and need no second set. Split ones are 10 high and
          // are repeated 10 higher, on the upper level.
          if (isUpper && !isSplit) continue;
          const eng::geo::Vec up{0, 0, isUpper ? 10.0 : 0};
          eng::VWall::create(
              model, {eng::geo::Curve::line(corners[i] + up, corners[(i + 1) % 4] + up), isSplit ? 10.0 : 20.0, 0},
              *model.only<eng::WallType>(), isUpper ? upper : level->get_Id(), false, false);
        }
      // The outline follows the middle lines of the walls and steps out by 6 between x = 10 and
      // 20, which makes the balcony.
      const eng::geo::Vec floor[]{{0, 0, 0},  {10, 0, 0}, {10, -6, 0}, {20, -6, 0},
                                  {20, 0, 0}, {30, 0, 0}, {30, 20, 0}, {0, 20, 0}};
      eng::Floor::create(model, eng::geo::CurveLoop::polygon(floor).curves, *model.only<eng::FloorAttributes>(), upper,
                         0, false);
    });
    const double half = model.only<eng::WallType>()->getWidth() / 2;
    // Looks down as steeply as it looks towards the back. A ray over the front wall's top at
    // height 20 comes down to the floor at 10 about 10 feet behind it, so the foot of the back
    // wall, some 20 feet away, is in sight.
    const eng::Scene scene = seenFrom({1, 4, -4});
    EXPECT_NEAR(drawnAlong(scene, {10, -half, 10}, {20, -half, 10}), 10, 0.1) << isSplit;
    // Beside the balcony the floor ends inside the wall, so the front must show no line at its
    // height, even where two walls meet there.
    EXPECT_NEAR(drawnAlong(scene, {1, -half, 10}, {9, -half, 10}), 0, 0.1) << isSplit;
    EXPECT_NEAR(drawnAlong(scene, {6, 20 - half, 10}, {24, 20 - half, 10}), 18, 0.1) << isSplit << ", inside";
  }
}
