// What is built against a house, or through a roof, has its outline there too.
#include "engine/drawing/draw.h"
#include "engine/geometry/planes.h"
#include "engine/roofs/Roof.h"
#include "engine/views/takeScene.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct RoofOutlines : TestModel {};

// From the front: the roof of a garage that goes up to the middle of a wall, with a chimney in it.
TEST_F(RoofOutlines, AreClosedAtWallsAndChimneys) {
  eng::ADocument& model = document->native();
  const auto [roof, section] = changed([&] {
    newWall({0, 0, 0}, {30, 0, 0});
    newWall({8, -6, 0}, {11, -6, 0});
    const auto eaves = New<ModelCurveArray>();
    const auto made = document->get_Create()->NewFootPrintRoof(
        loopOf({{5, -12, 0}, {25, -12, 0}, {25, 0, 0}, {5, 0, 0}}), level, first<RoofType>(), eaves);
    made->set_DefinesSlope(*eaves->begin(), true);
    made->get_Parameter(BuiltInParameter::ROOF_LEVEL_OFFSET_PARAM)->Set(8.0);
    const eng::geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, -20, 0}}, {-5, -5, -40}, {35, 45, 0}};
    return std::pair(made, eng::DBViewSection::create(model, box));
  });
  const auto heightAt = [&](double y) {
    const XYZ at(15, y, 0);
    return plumbOnto(*static_cast<const eng::Slab&>(roof->native()).getSideAt(at, true), eng::geo::toVec(at)).z;
  };
  const auto& view = model.at<eng::DBView>(section);
  const eng::Scene scene = eng::takeScene(view);
  const eng::Drawing picture = eng::draw(scene);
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
  const double half = 7.0 / 12;
  EXPECT_NEAR(levelLinesAt(heightAt(-half)), 20 - 3, 0.01) << "the chimney hides a part of it";
  EXPECT_NEAR(levelLinesAt(heightAt(-6 - half)), 3, 0.01);
  double upright = 0;  // seen from the side
  for (const eng::Scene::Wire& w : scene.wires)
    if (std::abs(w.curve.from().y + half) + std::abs(w.curve.to().y + half) < 1e-6)
      upright += std::abs(w.curve.to().z - w.curve.from().z);
  EXPECT_GT(upright, 1) << "its sides end at the wall, too";
}
