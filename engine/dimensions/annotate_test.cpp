// What dimensions write on a drawing.
#include "engine/datums/Grid.h"
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/drawing/draw.h"
#include "engine/parameters/parameters.h"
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

// An office writes them as it likes; what its types leave open is as the category has it.
TEST_F(DrawnDimensions, LookAsTheirTypeSays) {
  Transaction t(document, "t");
  t.start();
  setAUnits(document, {});
  const ElementId view = make<DBViewPlan>([&](DBViewPlan& v) { v.genLevelId = level; });
  const ElementId low = wall(20), high = wall(20, 12);
  const ElementId made = LinearDimString::create(document, {{4, 0, 0}, {0, 1, 0}}, {{{low}, {}}, {{high}, {}}}, view);
  const auto& type = at<DimensionStyle>(at<Dimension>(made).typeId);
  const auto written = [&] { return draw(takeScene(at<DBView>(view))).texts.at(0); };
  EXPECT_EQ(written().color, 0u);
  const std::pair<BuiltInParameter, ParameterValue> values[]{{BuiltInParameter::TEXT_SIZE, 0.02},
                                                             {BuiltInParameter::TEXT_FONT, std::string("DejaVu Serif")},
                                                             {BuiltInParameter::TEXT_STYLE_ITALIC, 1},
                                                             {BuiltInParameter::TEXT_STYLE_UNDERLINE, 1},
                                                             {BuiltInParameter::TEXT_WIDTH_SCALE, 0.8},
                                                             {BuiltInParameter::LINE_COLOR, 0x0000FF},
                                                             {BuiltInParameter::LINE_PEN, 5}};
  for (const auto& [parameter, value] : values)
    EXPECT_EQ(setParameterValue(type, parameter, value), Err::None) << int(parameter);
  EXPECT_THROW(setParameterValue(type, BuiltInParameter::LINE_PEN, 17), ArgumentException);
  EXPECT_NE(setParameterValue(type, BuiltInParameter::TEXT_WIDTH_SCALE, 0.0), Err::None);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  const Text text = written();
  EXPECT_EQ(text.text, "12' 0\"");
  EXPECT_EQ(std::tuple(text.height, text.font, text.color, text.stretch, text.isBold, text.isItalic, text.isUnderlined),
            std::tuple(0.02, "DejaVu Serif", 0x0000FFu, 0.8, false, true, true));
  const Drawing drawing = draw(takeScene(at<DBView>(view)));
  EXPECT_TRUE(std::any_of(drawing.pens.begin(), drawing.pens.end(),
                          [](const Pen& pen) { return pen.color == 0x0000FF && pen.width == widthOfPen(5); }));
}
