// Every setting of a display style shows on the drawing; legends stand beside it until somebody moves them.
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/testing/resultsModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::Exceptions;
using eng::kMillimetre, eng::geo::Vec2;

namespace {

// Lines and text colours are compared as packed numbers. Red sits in the lowest byte, so 200 of
// green is 200 << 8, and the top byte stays 0 for an opaque colour.
const Ref<Color> green = New<Color>(std::uint8_t(0), std::uint8_t(200), std::uint8_t(0));
constexpr std::uint32_t kGreen = 200 << 8;

// A section view with a manager for one measurement per point, and a record of what was last drawn
// in it. A test puts values in, calls draw() or drawLegend() to give the view a new style, then
// reads texts, lines, areas and letters. These hold the state of the last look(), so a change made
// directly to the manager or the legend shows in them only after another look(). The manager is
// created from the view and must stay declared after it.
struct ResultDrawings : ResultsModel {
  Ref<View> view = newSection(-5, 20);
  Ref<SpatialFieldManager> manager = changed([&] { return SpatialFieldManager::CreateSpatialFieldManager(view, 1); });
  // Null until use() runs for the first time, which is why use() tests it before deleting.
  Ref<AnalysisDisplayStyle> style{};
  std::vector<std::string> texts{};
  std::vector<std::pair<eng::Pen, std::vector<Vec2>>> lines{};
  std::vector<std::pair<std::uint32_t, std::vector<Vec2>>> areas{};
  std::vector<eng::Text> letters{};
  eng::Drawing drawing{};

  // Three values in a row; the second is flagged.
  void measure(const Ref<FieldDomainPoints>& places, const Ref<SpatialFieldManager>& in, int primitive) {
    // 2.26 is chosen so that rounding shows: in steps of 0.5 it becomes 2.5, while 1 and 4 stay as
    // they are.
    const std::vector values{New<ValueAtPoint>(std::vector{1.0}), New<ValueAtPoint>(std::vector{2.26}),
                             New<ValueAtPoint>(std::vector{4.0})};
    // The flag has to be set before the FieldValues are made, because those keep copies.
    // ShowPredefined later picks this point alone.
    values[1]->SetFlags(1);
    // The direction is straight up, so in the section an arrow's length is its height on paper.
    in->UpdateSpatialFieldPrimitive(primitive, places, New<FieldValues>(values, XYZ(0, 0, 1)));
  }
  // Adds a new primitive on each call, with 1 at x = 2, 2.26 at x = 10 and 4 at x = 18.
  void measurePoints() {
    changed([&] {
      measure(New<FieldDomainPointsByXYZ>(std::vector<XYZ>{{2, 0, 5}, {10, 0, 5}, {18, 0, 5}}), manager,
              manager->AddSpatialFieldPrimitive());
    });
  }
  // Gives the view a fresh style made of these settings and takes a new snapshot. The colour
  // settings are left null.
  template<class Settings> void use(const Ref<Settings>& settings, const Ref<AnalysisDisplayLegendSettings>& legend) {
    changed([&] {
      // The earlier style goes first, so that there is one called "Own" at a time. The view is
      // given the new id within the same change.
      if (style) document->Delete(style);
      style = AnalysisDisplayStyle::CreateAnalysisDisplayStyle(document, "Own", settings, nullptr, legend);
      view->set_AnalysisDisplayStyleId(style->get_Id());
    });
    // Drawn after changed() has returned, so that the snapshot shows the finished change.
    look();
  }
  // Settings can't be deduced and is named by the caller. The settings start from their defaults
  // on each call, so nothing set for one drawing carries over to the next.
  template<class Settings, class F> void draw(F set) {  // without a legend
    const auto settings = New<Settings>();
    const auto legend = New<AnalysisDisplayLegendSettings>();
    // Otherwise the legend's words would be mixed into texts, which should hold only the labels at
    // the points.
    legend->set_ShowLegend(false);
    set(settings);
    use(settings, legend);
  }
  // Arrows have no labels by default, so whatever is in texts afterwards comes from the legend.
  template<class F> void drawLegend(F set) {  // beside arrows
    const auto legend = New<AnalysisDisplayLegendSettings>();
    set(legend);
    use(New<AnalysisDisplayVectorSettings>(), legend);
  }
  // Draws the view again and sorts the result: text notes by their category, lines and areas only
  // if their pen or fill belongs to the analysis results. This keeps the wall and the rest of the
  // model out of the counts. The order of drawing is kept, and the tests rely on it when they
  // compare texts.
  void look() {
    texts.clear(), lines.clear(), areas.clear(), letters.clear();
    drawing = eng::draw(sceneOf(view));
    const ElementId own = BuiltInCategory::OST_AnalysisResults;
    for (const eng::Drawing::Item& item : drawing.items)
      if (item.kind == eng::Drawing::Kind::Text) {
        // What look counts depends on the kind of item: here it is a place in texts, below one in
        // pens or fills.
        const eng::Text& text = drawing.texts[std::size_t(item.look)];
        // Both lists grow together, so letters[i] is the full record of texts[i].
        if (text.category == BuiltInCategory::OST_TextNotes) texts.push_back(text.text), letters.push_back(text);
      } else
        for (int i = item.first; i < item.last; ++i) {
          const std::vector<Vec2> path(drawing.path(i).begin(), drawing.path(i).end());
          const auto number = std::size_t(item.look);
          // The kind must be tested before the pen is looked up, since for an area the same number
          // belongs to fills.
          if (item.kind == eng::Drawing::Kind::Lines && drawing.pens[number].category == own)
            lines.push_back({drawing.pens[number], path});
          if (item.kind == eng::Drawing::Kind::Area && drawing.fills[number].category == own)
            areas.push_back({drawing.fills[number].color, path});
        }
  }
  // The extent along u, whatever the order of the points. The path must have at least one point,
  // as minmax needs one.
  static double widthOf(const std::vector<Vec2>& path) {  // in millimetres
    const auto [low, high] = std::ranges::minmax(path, {}, &Vec2::u);
    return (high.u - low.u) / kMillimetre;
  }
  // The same along v, which is upwards in a section.
  static double heightOf(const std::vector<Vec2>& path) {
    const auto [low, high] = std::ranges::minmax(path, {}, &Vec2::v);
    return (high.v - low.v) / kMillimetre;
  }
};
using Texts = std::vector<std::string>;

TEST_F(ResultDrawings, MarksAndTheirTexts) {
  using Settings = AnalysisDisplayMarkersAndTextSettings;
  using enum AnalysisDisplayStyleMarkerTextLabelType;
  measurePoints();
  draw<Settings>([](auto&) {});
  ASSERT_EQ(areas.size(), 3u);
  // The default mark is 2.5 mm wide. The tolerance is wider than for the square below, which must
  // be exact.
  EXPECT_NEAR(widthOf(areas[0].second), 2.5, 0.05);
  EXPECT_EQ(texts, (Texts{"1", "2.26", "4"}));
  draw<Settings>([](auto& s) { s->set_MarkerType(AnalysisDisplayStyleMarkerType::Square), s->set_MarkerSize(6); });
  EXPECT_NEAR(widthOf(areas[0].second), 6, 1e-6);
  EXPECT_NEAR(heightOf(areas[0].second), 6, 1e-6);
  draw<Settings>([](auto& s) { s->set_MarkerType(AnalysisDisplayStyleMarkerType::Triangle), s->set_Rounding(0.5); });
  // A triangle has three corners, or four points if the first is repeated to close it.
  EXPECT_LT(areas[0].second.size(), 5u);
  // 2.26 / 0.5 is 4.52, which rounds to 5 steps, hence 2.5.
  EXPECT_EQ(texts, (Texts{"1", "2.5", "4"}));
  draw<Settings>([](auto& s) { s->set_TextLabelType(ShowPredefined); });
  EXPECT_EQ(texts, Texts{"2.26"});
  draw<Settings>([](auto& s) { s->set_TextLabelType(ShowNone); });
  EXPECT_EQ(texts, Texts());
  // The label type is back at its default here, which shows the three texts, so it is ShowText
  // alone that hides them.
  draw<Settings>([](auto& s) { s->set_ShowText(false); });
  EXPECT_EQ(texts, Texts());
}

TEST_F(ResultDrawings, FencesOnACurve) {
  using Settings = AnalysisDisplayDiagramSettings;
  using Posts = AnalysisDisplayStyleDiagramFenceType;
  changed([&] {
    // The parameters run against the curve: 4 is measured at 2, and 1 at 18. The drawing has to
    // sort them, so the texts below come as 4, 2.26, 1.
    measure(New<FieldDomainPointsByParameter>(std::vector{18.0, 10.0, 2.0}), manager,  // in any order
            manager->AddSpatialFieldPrimitive(Line::get_Bound({0, 0, 5}, {20, 0, 5}), nullptr));
  });
  // A post is upright and has no width, which tells it from the outline along the top. It reads
  // lines by reference and so counts in the latest snapshot.
  const auto posts = [&] { return std::ranges::count_if(lines, [](auto& l) { return widthOf(l.second) < 1e-6; }); };
  draw<Settings>([](auto& s) { s->set_Transparency(20); });
  // Three points leave two panels between them.
  ASSERT_EQ(areas.size(), 2u);
  // The top byte holds the transparency: 20 percent of 255 is 51.
  EXPECT_EQ(areas[0].first >> 24, 51u);
  // The first panel starts at the value 4, the largest, which is drawn 15 mm high.
  EXPECT_NEAR(heightOf(areas[0].second), 15, 1e-6) << "the highest";
  EXPECT_EQ(posts(), 3);
  EXPECT_EQ(texts, (Texts{"4", "2.26", "1"}));
  draw<Settings>([](auto& s) {
    s->set_FenceType(Posts::ShowPredefined), s->set_OutlineColor(green), s->set_OutlineLineWeight(6);
    s->set_TextLabelType(AnalysisDisplayStyleDiagramTextLabelType::ShowNone);
  });
  // Only the flagged point keeps its post.
  EXPECT_EQ(posts(), 1);
  EXPECT_EQ(lines[0].first.color, kGreen);
  EXPECT_EQ(lines[0].first.width, eng::widthOfPen(6));
  EXPECT_EQ(texts, Texts());
  changed([&] {
    // GetResultSchema hands out a copy, so the new scale counts only once SetResultSchema has put
    // it back.
    const auto schema = manager->GetResultSchema(0);
    schema->set_Scale(2);
    manager->SetResultSchema(0, schema);
  });
  // The style is unchanged and use() doesn't run, so the snapshot must be renewed by hand.
  look();
  // The scale multiplies the drawn height: 2 * 15 mm.
  EXPECT_NEAR(heightOf(areas[0].second), 30, 1e-6);
}

TEST_F(ResultDrawings, Arrows) {
  using Settings = AnalysisDisplayVectorSettings;
  using enum AnalysisDisplayStyleVectorArrowheadScale;
  measurePoints();
  draw<Settings>([](auto&) {});
  ASSERT_EQ(lines.size(), 3u);
  // The arrows point up, so the lowest point of a line is its foot. The lambda looks into the
  // current lines, so the first foot is kept in a number before the next draw() replaces them.
  const auto footOf = [&](std::size_t i) { return std::ranges::min(lines[i].second, {}, &Vec2::v).v; };
  const double foot = footOf(2);
  EXPECT_NEAR(heightOf(lines[2].second), 15, 1e-6) << "the longest";
  // By default the head takes a fifth of the arrow, 3 of 15 mm. With Length5Percent below it is
  // 0.05 * 15 = 0.75 mm.
  EXPECT_NEAR(heightOf(areas[2].second), 3, 1e-6);
  EXPECT_EQ(texts, Texts());
  draw<Settings>([](auto& s) {
    s->set_VectorPosition(AnalysisDisplayStyleVectorPosition::ToDataPoint), s->set_ArrowLineWeight(5);
    s->set_ArrowheadScale(Length5Percent), s->set_VectorTextType(AnalysisDisplayStyleVectorTextType::ShowAll);
  });
  // An arrow that ends at its point instead of starting there lies lower by its whole length.
  EXPECT_NEAR((foot - footOf(2)) / kMillimetre, 15, 1e-6);
  EXPECT_NEAR(heightOf(areas[2].second), 0.75, 1e-6);
  EXPECT_EQ(lines[0].first.width, eng::widthOfPen(5));
  EXPECT_EQ(texts, (Texts{"1", "2.26", "4"}));
  draw<Settings>([](auto& s) { s->set_VectorOrientation(AnalysisDisplayStyleVectorOrientation::ArcAroundVectorAxis); });
  // An arc is drawn as a path of many short pieces, so the number of points tells it from a
  // straight shaft.
  EXPECT_GT(lines[2].second.size(), 30u);
}

TEST_F(ResultDrawings, GridLines) {
  changed([&] {
    const auto face = southFaceOf(wall);
    const auto places = cornersOf(face);
    manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(face->get_Reference()), places,
                                         valuesOf({{0}, {20}, {20}, {0}}));
  });
  using Settings = AnalysisDisplayColoredSurfaceSettings;
  draw<Settings>([](auto&) {});
  // The coloured surface itself adds no lines, so those found after the next draw() are the grid.
  EXPECT_TRUE(lines.empty());
  draw<Settings>([](auto& s) { s->set_ShowGridLines(true), s->set_GridColor(green), s->set_GridLineWeight(4); });
  ASSERT_FALSE(lines.empty());
  EXPECT_EQ(lines[0].first.color, kGreen);
  EXPECT_EQ(lines[0].first.width, eng::widthOfPen(4));
}

TEST_F(ResultDrawings, LegendsSayWhatTheyAreTold) {
  drawLegend([](auto&) {});
  EXPECT_EQ(texts, Texts()) << "there are no values";
  measurePoints();
  changed([&] {
    const auto schema = New<AnalysisResultSchema>("Wind", "in spring");
    // The multiplier applies to what is shown: the values 1 to 4 appear as 10 to 40.
    schema->SetUnits({"m/s"}, {10});
    manager->SetResultSchema(0, schema);
    manager->SetMeasurementNames({"noon"});
  });
  drawLegend([](auto& l) { l->set_NumberOfSteps(3), l->set_ColorRangeWidth(8), l->set_ColorRangeHeight(30); });
  // Three steps from 10 to 40 are 10 wide and give four numbers. The bar's 26.67 is two thirds of
  // 40, which at 15 mm for the longest arrow makes a bar of 10 mm.
  EXPECT_EQ(texts, (Texts{"Wind", "noon", "m/s", "10", "20", "30", "40", "26.67"})) << "the last beside the bar";
  ASSERT_EQ(drawing.pictures.size(), 1u);
  // Refers into drawing, so it must not be used after the next look(), which replaces the
  // pictures.
  const eng::Picture& colors = drawing.pictures[0];
  EXPECT_NEAR((colors.max.u - colors.min.u) / kMillimetre, 8, 1e-6);
  EXPECT_NEAR((colors.max.v - colors.min.v) / kMillimetre, 30, 1e-6);
  changed([&] {
    manager->SetDescription("All");
    manager->set_LegendShowDescription(true);
    manager->set_LegendShowConfigurationName(true);
  });
  drawLegend([](auto& l) {
    l->set_NumberOfSteps(1), l->set_ShowUnits(false), l->set_ShowDataName(false), l->set_ShowDataDescription(true);
    l->set_NumberForScale(20), l->set_Rounding(50);
  });
  // Rounded to 50, the ends 10 and 40 become 0 and 50, and the 20 beside the bar becomes 0. "Own"
  // is the name of the style.
  EXPECT_EQ(texts, (Texts{"All", "in spring", "Own", "0", "50", "0"}));
  // Rounding changes only the text: the bar still stands for 20 of 40, half of 15 mm.
  const auto isBar = [](const auto& line) { return std::abs(heightOf(line.second) - 7.5) < 1e-6; };
  EXPECT_EQ(std::ranges::count_if(lines, isBar), 1) << "half as long as the longest arrow";
}

TEST_F(ResultDrawings, LegendsCanBeMovedAndSized) {
  measurePoints();
  drawLegend([](auto&) {});
  // The strip kept for the legend is part of the drawing's width; without it, the rest is the
  // model's share.
  const double wide = drawing.width, model = wide - sceneOf(view).look.beside;
  EXPECT_GT(letters[0].at.u, model) << "beside all that the view shows";
  const Ref<AnalysisDisplayLegend> legend = manager->GetLegend();
  const double width = legend->get_Width(), size = letters[0].height;
  // Taken before the move, since the position is read from the legend as it is at the time.
  const XYZ before = manager->get_LegendPosition();
  changed([&] { ElementTransformUtils::MoveElement(document, legend->get_Id(), XYZ(-20, 0, -2)); });
  EXPECT_LT(manager->get_LegendPosition().DistanceTo(before + XYZ(-20, 0, -2)), 1e-9);
  look();
  EXPECT_LT(letters[0].at.u, model);
  EXPECT_LT(drawing.width, wide) << "it needs no room beside the view any more";
  changed([&] {
    legend->set_Width(2 * width);
    legend->set_Height(2 * legend->get_Height());
    // A refused size must leave the legend as it was, which the width and letter height checked
    // below confirm.
    thrownBy<ArgumentOutOfRangeException>([&] { legend->set_Width(-1); });
    thrownBy<ArgumentOutOfRangeException>([&] { legend->set_Height(1e200); });
  });
  look();
  EXPECT_NEAR(legend->get_Width(), 2 * width, 1e-9);
  // The letters grow with the legend: twice the size, twice the height.
  EXPECT_NEAR(letters[0].height, 2 * size, 1e-9);
  changed([&] { document->Delete(legend); });
  look();
  // After the deletion the manager has no legend, but the values and their arrows remain.
  EXPECT_EQ(manager->GetLegend(), nullptr);
  EXPECT_TRUE(letters.empty());
  EXPECT_EQ(lines.size(), 3u) << "the arrows are still there";
}

}  // namespace
