// What dimensions write on a drawing.
#include "engine/datums/Grid.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/drawing/draw.h"
#include "engine/testModel.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel::Engine;

using DrawnDimensions = Model;

TEST_F(DrawnDimensions, ShowWhatTheyMeasureInTheirView) {
  Transaction t(document, "t");
  t.start();
  setAUnits(document, {});
  const auto plan = [&] {
    return make<DBViewPlan>([&](DBViewPlan& v) {
      v.genLevelId = level;
      v.scale.ratio = 96;
    });
  };
  const ElementId view = plan(), other = plan();
  const ElementId low = wall(20), round = make<VWall>([&](VWall&w) {
                                    w.axis = geo::Curve::arc({{30, 0, 0}}, 8, 0, 2);
                                    w.typeId = type;
                                    w.levelId = level;
                                  });
  const ElementId high = Grid::create(document, geo::Curve::line({-5, 12, 0}, {25, 12, 0}));
  const ElementId slanted = Grid::create(document, geo::Curve::line({0, 0, 0}, {15, 15, 0}));
  LinearDimString::create(document, {{4, 0, 0}, {0, 1, 0}}, {{{low}, {}}, {{high}, {}}}, view);
  AngularDim::create(document, geo::Curve::arc({}, 5, 0, 1), {{low}, {}}, {{slanted}, {}}, view);
  RadialDim::create(document, {{round}, {}}, {36, 6, 0}, view);
  SpotElevation::create(document, DimensionStyleType::SpotElevation, {{level}, {}}, {10, 4, 0},
                        {{11, 5, 0}, {13, 5, 0}, true}, view);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  const auto textsIn = [&](ElementId id) {
    std::set<std::string> texts;
    for (const Text& text : draw(takeScene(at<DBView>(id))).texts) texts.insert(text.text);
    return texts;
  };
  const std::set<std::string> shown = textsIn(view), elsewhere = textsIn(other);
  for (const char* text : {"12' 0\"", "45.00°", "R 8' 0\"", "0' 0\""}) {
    EXPECT_TRUE(shown.contains(text)) << text;
    EXPECT_FALSE(elsewhere.contains(text)) << text;
  }
}
