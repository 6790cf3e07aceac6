// What dimensions write on a drawing.
#include "engine/categories/Category.h"
#include "engine/datums/Grid.h"
#include "engine/dimensions/DimensionStyle.h"
#include "engine/dimensions/kinds.h"
#include "engine/dimensions/SpotElevation.h"
#include "engine/drawing/draw.h"
#include "engine/fonts/Font.h"
#include "engine/parameters/parameters.h"
#include "engine/testing/testModel.h"
#include "engine/units/UnitsElem.h"
#include "engine/views/NoteWriter.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel::Engine;

using DrawnDimensions = Model;

// Four kinds of dimension go into one plan, and a second plan of the same level has to stay
// without their texts, so a dimension that ignores its own view would fail here.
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
                                    // The radius of 8 is what the text R 8' 0" comes from.
                                    w.axis = geo::Curve::arc({{30, 0, 0}}, 8, 0, 2);
                                    w.typeId = type;
                                    w.levelId = level;
                                  });
  // This grid runs at y 12 and the chain measures along y from the first wall, hence 12' 0". The
  // next grid climbs 15 over 15 along x, hence 45.00°.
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
  // Draws the view afresh on every call, so it can be asked before and after the type is changed.
  // The dimension's number is taken to be the first text, and at throws if there is none.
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
  // The two refusals differ: a pen of 17 throws, a width scale of 0 comes back as an error. Both
  // follow the good values, so the checks of 0.8 and pen 5 below also show that a refused value
  // leaves the old one in place.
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

struct Chains : Model {
  ElementId view, chain;
  std::vector<ElementId> grids;
  void change(FunctionRef<void()> f) {
    Transaction t(document);
    t.start();
    f();
    t.commit();
  }
  // Upright grids with a chain of dimensions across them, on the third storey.
  void make(std::initializer_list<double> places) {
    change([&] {
      addCategoryStyles(document);
      setAUnits(document, {});
      // Qualified, because the make of this struct hides the one of Model.
      const ElementId storey = Model::make<Level>([](Level& l) { l.elevation = 24; });
      view = DBViewPlan::create(document, "Plan", storey, false);
      document.edit(at<DBView>(view))->scale.ratio = 96;
      std::vector<geo::Reference> references;
      for (const double x : places) {
        grids.push_back(Grid::create(document, geo::Curve::line({x, -5, 0}, {x, 20, 0})));
        references.push_back({{grids.back()}, {}});
      }
      // The line lies at z 24, the height of the storey, and crosses the grids at y 5, within
      // their run from -5 to 20.
      chain = LinearDimString::create(document, {{0, 5, 24}, {1, 0, 0}}, references, view);
    });
  }
  std::vector<Text> numbers() {
    std::vector<Text> all = draw(takeScene(at<DBView>(view))).texts;
    // Keeps only texts with a foot mark, which the lengths carry, so that other texts of the view
    // do not count.
    std::erase_if(all, [](const Text& t) { return t.text.find('\'') == std::string::npos; });
    return all;
  }
};

// One hidden grid takes two numbers away, and a crop region those for which there is no paper.
TEST_F(Chains, LoseLinksOfWhatIsNotShown) {
  make({0, 10, 20, 30, 40, 50});
  EXPECT_EQ(numbers().size(), 5U);
  // The grid at 20 ends one number and begins the next, so both go: 0 to 10, 30 to 40 and 40 to 50
  // remain, and no number bridges 10 to 30.
  change([&] { document.edit(at<DBView>(view))->hide(grids[2], true); });
  EXPECT_EQ(numbers().size(), 3U);
  change([&] { document.edit(at<DBView>(view))->hide(grids[2], false); });
  const auto crop = [&](double from, double to) {
    change([&] { document.edit(at<DBView>(view))->crop = {true, true, true, XYZ(from, -5, -9), XYZ(to, 15, 9)}; });
  };
  // Paper then reaches from about -14.4 to 24.4, which holds the grids at 0, 10 and 20 and thus
  // two numbers.
  crop(-5, 15);  // and 30 mm of paper around it, which are 9.4 feet
  EXPECT_EQ(numbers().size(), 2U);
  // Part of the chain is enough for it to count as written. With the crop at 100 to 120 below, no
  // grid is left on paper and it no longer does.
  EXPECT_TRUE(isWrittenIn(at<DBView>(view), at<Dimension>(chain)));
  crop(100, 120);
  EXPECT_TRUE(numbers().empty());
  EXPECT_FALSE(isWrittenIn(at<DBView>(view), at<Dimension>(chain)));
}

// Walls of 7 and 13 inches, one after the other: the numbers are wider than these.
TEST_F(Chains, WriteNoNumberOnAnother) {
  // A gap of 0.6 feet is about 1.9 mm on paper at 1 to 96, so numbers side by side in one row
  // would overlap.
  make({0, 0.6, 1.7, 2.3, 3.4, 4, 5.1, 5.7});
  const std::vector<Text> all = numbers();
  ASSERT_EQ(all.size(), 7U);
  for (const Text& a : all)
    for (const Text& b : all) {
      const auto half = [](const Text& t) { return Font::find(t.font).widthOf(t.text) * t.height / 2; };
      // Two texts meet only if they are too close both across and up, so a number moved to another
      // row passes.
      const bool meet = std::abs(a.at.u - b.at.u) < half(a) + half(b) && std::abs(a.at.v - b.at.v) < a.height;
      // Compared by address, not by text, since equal gaps write equal numbers.
      EXPECT_TRUE(&a == &b || !meet) << a.text << " and " << b.text;
    }
}
