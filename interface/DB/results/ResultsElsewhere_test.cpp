// Results look alike wherever a view shows them, and stay with what they lie on.
#include <filesystem>
#include <fstream>
#include <map>
#include "engine/views/Page.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/resultsModel.h"
#include "runtime/files/runProgram.h"

using namespace Vantrel::Tarsil;

namespace {

// Colours a wall face in colours that can be told from the rest of a drawing, then measures by
// counting dots how much of the paper they cover. A ratio near 1 to sizeOnPaper() means that the
// face is fully coloured; results that are lost, or shown twice, move it away from 1. SetUp()
// makes the "Heat" style that colorWall() depends on.
struct ResultsElsewhere : ResultsModel {
  // The process number keeps test runs that go on at the same time from using each other's files.
  // Tests add their own endings, or use it as a folder.
  const std::string path = testing::TempDir() + "results" + std::to_string(getpid());
  void SetUp() override {
    changed([&] {
      const auto colors = New<AnalysisDisplayColorSettings>();  // which nothing else on a drawing has
      colors->set_MinColor(New<Color>(100, 0, 50));
      colors->set_MaxColor(New<Color>(200, 0, 100));
      const auto legend = New<AnalysisDisplayLegendSettings>();
      // A legend would show the same colours and be counted as part of the wall.
      legend->set_ShowLegend(false);
      AnalysisDisplayStyle::CreateAnalysisDisplayStyle(document, "Heat", New<AnalysisDisplayColoredSurfaceSettings>(),
                                                       colors, legend);
    });
  }
  // Looked up by name, so the id doesn't have to be kept from SetUp().
  ElementId heat() { return AnalysisDisplayStyle::FindByName(document, "Heat"); }
  // Creates the view's manager as well, and has to run inside changed(), as its callers do.
  void colorWall(const Ref<View>& view) {  // from 0 at its left end to 20 at the right one
    view->set_AnalysisDisplayStyleId(heat());
    const Ref<PlanarFace> face = southFaceOf(wall);
    const auto manager = SpatialFieldManager::CreateSpatialFieldManager(view, 1);
    // The primitive is tied to the face by a reference, not to a place in space, so the results
    // can follow the wall when it moves.
    manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(face->get_Reference()), cornersOf(face),
                                         valuesOf({{0}, {20}, {20}, {0}}));
  }
  // How much of the paper has such colours, in square inches.
  double coloredIn(const Ref<View>& view) {
    constexpr double dots = 150;
    const eng::Page page = eng::takePage(document->native().at<eng::DBView>(view->get_Id()));
    // Painted at 150 dots to the inch, so a square inch is 150 * 150 = 22500 dots.
    const eng::geo::Image image = eng::paint(eng::draw(page, dots), dots);
    // Between the two ends of the range, red is twice blue and green is 0. A dot of (150, 0, 75)
    // passes, a grey one fails on its green. The margins of 2 and 3 allow for rounding of the
    // channels.
    const auto isColor = [](std::uint32_t pixel) {
      const int red = pixel & 255, green = pixel >> 8 & 255, blue = pixel >> 16 & 255;
      return red >= 98 && red <= 202 && green == 0 && std::abs(red - 2 * blue) <= 3;
    };
    return double(std::ranges::count_if(image.pixels, isColor)) / (dots * dots);
  }
  // 200 square feet of wall at 144 square inches each, reduced by the scale in both directions: at
  // 1:100 that is 28800 / 10000 = 2.88 square inches.
  double sizeOnPaper(const Ref<View>& view) { return 200 * 144 / std::pow(view->get_Scale(), 2); }
};

TEST_F(ResultsElsewhere, HaveTheSameColoursInSpaceAndOnSheets) {
  const Ref<View> section = newSection(-5, 20);
  // Looks along y, straight at the south face, so that the wall isn't foreshortened and its area
  // can be compared with sizeOnPaper().
  const Ref<View3D> space = changed([&] { return document->get_Create()->NewView3D({0, 1, 0}); });
  changed([&] {
    colorWall(section);
    colorWall(space);
  });
  const double whole = sizeOnPaper(section);
  EXPECT_NEAR(coloredIn(section) / whole, 1, 0.03);
  EXPECT_NEAR(coloredIn(space) / sizeOnPaper(space), 1, 0.03);
  const Ref<ViewSheet> sheet = changed([&] {
    const auto made = document->get_Create()->NewViewSheet(nullptr);
    made->AddView(section, {0.5, 0.5});
    return made;
  });
  // The sheet shows the section at the section's own scale, so the same area is expected.
  EXPECT_NEAR(coloredIn(sheet) / whole, 1, 0.03);
}

TEST_F(ResultsElsewhere, StayWithTheirElements) {
  const Ref<View3D> space = changed([&] { return document->get_Create()->NewView3D({0, 1, 0}); });
  changed([&] { colorWall(space); });
  // Measured against the size before the changes, which moving the wall must not alter.
  const double whole = sizeOnPaper(space);
  changed([&] {
    // The copy stands 20 higher, so that the original doesn't hide it in this view. If it carried
    // results too, the ratio would come out near 2.
    ElementTransformUtils::CopyElement(document, wall->get_Id(), {0, 30, 20});
    ElementTransformUtils::MoveElement(document, wall->get_Id(), {500, 300, 0});
    // Changes the wall through a parameter as well, not only by moving it.
    wall->get_Parameter(BuiltInParameter::WALL_BASE_OFFSET)->Set(20.0);
  });
  EXPECT_NEAR(coloredIn(space) / whole, 1, 0.03) << "the copy has none";
  // The id is taken now because it is what finds the view again in the reopened document; space
  // belongs to the one that is closed.
  const ElementId id = space->get_Id();
  document->SaveAs(path + ".tarsil");
  document->Close(false);
  document = application->OpenDocumentFile(path + ".tarsil");
  EXPECT_NEAR(coloredIn(as<View>(document->get_Element(id))) / whole, 1, 0.03);
  std::filesystem::remove(path + ".tarsil");
}

TEST_F(ResultsElsewhere, TakeTheStyleOfATemplate) {
  // The lender has a style but no results; the other view has results but will start with the
  // wrong style.
  const Ref<View> lender = newSection(-5, 20), view = newSection(-6, 20);
  changed([&] {
    colorWall(view);
    view->set_AnalysisDisplayStyleId(AnalysisDisplayStyle::FindByName(document, "Marks"));
    lender->set_AnalysisDisplayStyleId(heat());
  });
  // Marks cover only a small part of the face, which shows that "Heat" isn't in use yet.
  EXPECT_LT(coloredIn(view), 0.1 * sizeOnPaper(view));
  changed([&] {
    const auto id = document->native().at<eng::DBView>(lender->get_Id()).createTemplate("Lender");
    view->ApplyTemplate(as<View>(document->get_Element(id)));
  });
  // The template brings the style only. The values are the view's own, and now fill the face
  // again.
  EXPECT_EQ(view->get_AnalysisDisplayStyleId(), heat());
  EXPECT_NEAR(coloredIn(view) / sizeOnPaper(view), 1, 0.03);
}

TEST_F(ResultsElsewhere, GoIntoFilesThatPeopleLookAt) {
  const Ref<View> view = newSection(-5, 20);
  changed([&] { colorWall(view); });
  const eng::Drawing drawing = eng::draw(sceneOf(view), 150);
  ASSERT_EQ(drawing.pictures.size(), 1u);
  // A document of one page, written under the bare path without an ending.
  eng::writePdf(path, std::span(&drawing, 1));
  Vantrel::runProgram({"pdfimages", "-png", path, path});  // the picture, and which of its dots are clear
  std::ifstream file(path + "-000.png", std::ios::binary);
  const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
  const std::optional<eng::geo::Image> written = eng::readPng(bytes);
  ASSERT_TRUE(written);
  // Counts how often a colour occurs, without regard to its place or its transparency. Black and
  // white are left out; neither can come from the "Heat" range, where red lies between 100 and
  // 200.
  const auto colors = [](const eng::geo::Image& image) {
    std::map<std::uint32_t, int> counts;
    for (const std::uint32_t pixel : image.pixels)
      if (const std::uint32_t color = pixel & 0xFFFFFF; color != 0 && color != 0xFFFFFF) ++counts[color];
    return counts;
  };
  // Equal counts mean that the picture went into the file dot for dot, neither resampled nor
  // changed by lossy compression.
  EXPECT_EQ(colors(*written), colors(drawing.pictures[0].image));
  for (const char* end : {"", "-000.png", "-001.png"}) std::filesystem::remove(path + end);
}

// Drawings for other programs have no pictures, but all that is drawn with lines, areas and letters.
TEST_F(ResultsElsewhere, GoToDrawingsAsMarksArrowsAndLegends) {
  // Here the path is a folder, with one file in it for each style.
  std::filesystem::create_directories(path);
  const Ref<View> view = newSection(-5, 20);
  const auto manager = changed([&] { return SpatialFieldManager::CreateSpatialFieldManager(view, 1); });
  // Exports the view in the given style and returns how many entities lie on the layer of the
  // analysis results, and whether the legend's "Wind" is in the file.
  const auto linesWith = [&](const char* style) {
    changed([&] { view->set_AnalysisDisplayStyleId(AnalysisDisplayStyle::FindByName(document, style)); });
    document->Export(path, style, {view->get_Id()}, Ref<DXFExportOptions>());
    std::ifstream file(path + "/" + style + ".dxf");
    const std::string dxf{std::istreambuf_iterator<char>(file), {}};
    int count = 0;
    // In DXF, group code 8 on a line of its own announces the layer name on the next. Going on by
    // one character also finds a match that begins with the newline ending the last one.
    for (std::size_t at = 0; (at = dxf.find("\n8\nAnalysis results\n", at)) != dxf.npos; ++at) ++count;
    return std::pair(count, dxf.find("Wind") != dxf.npos);
  };
  // Without values nothing lies on that layer, so what is counted later comes from the results.
  EXPECT_EQ(linesWith("Marks").first, 0);
  changed([&] {
    manager->RegisterResult(New<AnalysisResultSchema>("Wind", ""));
    const std::vector places{XYZ(2, 0, 5), XYZ(10, 0, 5), XYZ(18, 0, 5)};
    // One vector for each place, with lengths 1, about 1.41 and 2, the last one horizontal.
    const std::vector values{New<VectorAtPoint>(std::vector{XYZ(0, 0, 1)}),
                             New<VectorAtPoint>(std::vector{XYZ(1, 0, 1)}),
                             New<VectorAtPoint>(std::vector{XYZ(2, 0, 0)})};
    manager->UpdateSpatialFieldPrimitive(manager->AddSpatialFieldPrimitive(), New<FieldDomainPointsByXYZ>(places),
                                         New<FieldValues>(values));
  });
  for (const char* style : {"Marks", "Fences", "Arrows"}) {
    const auto [count, hasLegend] = linesWith(style);
    // Three points must leave at least three entities, whatever the style makes of them.
    EXPECT_GE(count, 3) << style;
    EXPECT_TRUE(hasLegend) << style;
  }
  std::filesystem::remove_all(path);
}

}  // namespace
