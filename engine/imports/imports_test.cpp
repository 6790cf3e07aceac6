/*
 * Checks how DXF drawings are read and what a model then shows of them. Helpers put together small
 * DXF texts, and a fixture writes them to a file and reads it back. The tests look at the lines,
 * texts, areas and layers that readDxf gives, then at drawings imported or linked into a plan, as
 * takeScene and draw show them. The last test feeds broken and overgrown input, which must end in
 * a drawing or a known exception.
 */
#include <sys/stat.h>
#include <unistd.h>
#include <filesystem>
#include <fstream>
#include "engine/categories/Category.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/drawing/draw.h"
#include "engine/imports/dxf.h"
#include "engine/imports/ImportInstance.h"
#include "engine/paper/dxf.h"
#include "engine/site/GeoLocation.h"
#include "engine/solids/extent.h"
#include "engine/testing/testModel.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

// Values as a file has them, each after its number.
static std::string dxf(std::initializer_list<std::pair<int, const char*>> values) {
  // The numbers are set in by a blank and the lines end in CR LF, so the reader has to cope with
  // both.
  std::string text;
  for (const auto& [code, value] : values) text += " " + std::to_string(code) + "\r\n" + value + "\r\n";
  return text;
}
static std::string section(const char* name, const std::string& content) {
  return dxf({{0, "SECTION"}, {2, name}}) + content + dxf({{0, "ENDSEC"}});
}
static const std::string end = dxf({{0, "EOF"}});

// The folder carries the process number, so test programs running side by side do not write over
// each other. Within a test, read overwrites plan.dxf, and an import or link of that path sees
// what was written last.
struct DrawingFiles : Model {
  const fs::path folder = testing::TempDir() + "drawings-" + std::to_string(getpid());
  const std::string path = folder / "plan.dxf";
  void SetUp() override {
    Model::SetUp();
    fs::create_directory(folder);
  }
  void TearDown() override { fs::remove_all(folder); }
  DxfDrawing read(const std::string& text) {
    // The stream is a temporary: it is flushed and closed at the end of this statement, before
    // readDxf opens the file.
    std::ofstream(path, std::ios::binary) << text;
    return readDxf(path);
  }
};

TEST_F(DrawingFiles, EveryKindOfLineIsWhereItWasDrawn) {
  // A negative colour number means a hidden layer. \xFC alone is not valid UTF-8, and toUtf8 turns
  // such a byte from Latin-1 into two: 0xC3 0xBC.
  const std::string layers = section("TABLES", dxf({{0, "TABLE"},
                                                    {2, "LAYER"},
                                                    {0, "LAYER"},
                                                    {2, "Walls"},
                                                    {70, "0"},
                                                    {62, "1"},
                                                    {0, "LAYER"},
                                                    {2, "Gr\xFCn"},
                                                    {70, "0"},
                                                    {62, "-3"},
                                                    {0, "ENDTAB"}}));
  // The base point (1, 0) is also where the line begins, so an INSERT puts that end exactly at its
  // own place. In the mirrored case the other end, 1 further on, goes to (-3, 0), turned by 90° to
  // (0, -3), and from (10, 10) to (10, 7).
  const std::string blocks = section("BLOCKS", dxf({{0, "BLOCK"},
                                                    {2, "Door"},
                                                    {10, "1"},
                                                    {20, "0"},
                                                    {0, "LINE"},
                                                    {8, "0"},
                                                    {10, "1"},
                                                    {20, "0"},
                                                    {11, "2"},
                                                    {21, "0"},
                                                    {0, "ENDBLK"}}));
  struct Case {
    const char* what;
    std::string thing;
    geo::Vec from, to;
    double length;
    // How many lines must come out; the first alone is compared in place and length.
    int count = 1;
  };
  // In radians, so 2 * quarter is the length of a quarter circle of radius 2 and of a half circle
  // of radius 1.
  const double quarter = geo::kPi / 2;
  // Some expected places, worked out. Seen from below, planeOf turns x round and keeps y, so the
  // centre (5, 0) goes to (-5, 0) and the start (7, 0) to (-7, 0). A bulge of 1 is the tangent of
  // 45°, a quarter of 180°: a half circle over the chord of 2. The 9 of the closed polyline is 1
  // for closed and 8 for a 3D one, so three corners make three sides.
  const Case cases[] = {
      {"line",
       dxf({{0, "LINE"}, {8, "Walls"}, {10, "1"}, {20, "2"}, {30, "3"}, {11, "4"}, {21, "2"}, {31, "3"}}),
       {1, 2, 3},
       {4, 2, 3},
       3},
      {"short line in a drawing in miles, and an arc of no size",
       dxf({{0, "LINE"},
            {10, "1"},
            {20, "0"},
            {11, "1.001"},
            {21, "0"},
            {0, "LWPOLYLINE"},
            {90, "2"},
            {70, "0"},
            {10, "0"},
            {20, "0"},
            {42, "1"},
            {10, "0.0000001"},
            {20, "0"}}),
       {1, 0, 0},
       {1.001, 0, 0},
       0.001},
      {"arc",
       dxf({{0, "ARC"}, {8, "0"}, {10, "5"}, {20, "0"}, {40, "2"}, {50, "270"}, {51, "0"}}),
       {5, -2, 0},
       {7, 0, 0},
       2 * quarter},
      {"arc seen from below",
       dxf({{0, "ARC"}, {10, "5"}, {20, "0"}, {40, "2"}, {50, "0"}, {51, "90"}, {230, "-1"}}),
       {-7, 0, 0},
       {-5, 2, 0},
       2 * quarter},
      {"ellipse",
       dxf({{0, "ELLIPSE"}, {10, "1"}, {20, "1"}, {11, "0"}, {21, "2"}, {40, "1"}, {41, "0"}, {42, "1.5707963267949"}}),
       {1, 3, 0},
       {-1, 1, 0},
       2 * quarter},
      {"flat polyline with a bulge",
       dxf({{0, "LWPOLYLINE"}, {90, "2"}, {70, "0"}, {38, "7"}, {10, "0"}, {20, "0"}, {42, "1"}, {10, "2"}, {20, "0"}}),
       {0, 0, 7},
       {2, 0, 7},
       2 * quarter},
      {"closed polyline",
       dxf({{0, "POLYLINE"},
            {70, "9"},
            {0, "VERTEX"},
            {10, "0"},
            {20, "0"},
            {0, "VERTEX"},
            {10, "3"},
            {20, "0"},
            {0, "VERTEX"},
            {10, "3"},
            {20, "4"},
            {0, "SEQEND"}}),
       {0, 0, 0},
       {3, 0, 0},
       3,
       3},
      {"spline",
       dxf({{0, "SPLINE"},
            {71, "1"},
            {40, "0"},
            {40, "0"},
            {40, "1"},
            {40, "1"},
            {10, "0"},
            {20, "0"},
            {10, "3"},
            {20, "4"}}),
       {0, 0, 0},
       {3, 4, 0},
       5},
      {"block, turned and mirrored",
       dxf({{0, "INSERT"},
            {8, "Walls"},
            {2, "Door"},
            {10, "10"},
            {20, "10"},
            {41, "-3"},
            {42, "3"},
            {43, "3"},
            {50, "90"}}),
       {10, 10, 0},
       {10, 7, 0},
       3},
      {"block, stretched",
       dxf({{0, "INSERT"}, {2, "Door"}, {10, "0"}, {20, "0"}, {41, "5"}, {42, "1"}, {70, "2"}, {44, "10"}}),
       {0, 0, 0},
       {5, 0, 0},
       5,
       2},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    const DxfDrawing drawing = read(layers + blocks + section("ENTITIES", c.thing) + end);
    ASSERT_EQ(int(drawing.lines.size()), c.count);
    const geo::Curve& curve = drawing.lines[0].curve;
    EXPECT_LT(geo::distance(curve.from(), c.from), 1e-9);
    EXPECT_LT(geo::distance(curve.to(), c.to), 1e-9);
    EXPECT_NEAR(curve.length(), c.length, 1e-9);
  }
  // Case 8 is the mirrored block: its INSERT is on Walls, the line within on layer 0. A case put
  // in before it would shift the index.
  const DxfDrawing drawing = read(layers + blocks + section("ENTITIES", cases[8].thing) + end);
  EXPECT_EQ(drawing.layers[drawing.lines[0].layer].name, "Walls") << "layer 0 of a block is that of the block";
  // Walls comes first in the table and yet is number 1 here: another layer stands before it.
  EXPECT_EQ(drawing.layers[1].color, 0xFFu);
  EXPECT_EQ(drawing.layers[2].name, "Gr\u00FCn");
  EXPECT_FALSE(drawing.layers[2].isVisible);
}

// What a drawing of ours shows comes back: a text at its place, a hatch as the lines that it stands for, a filled area.
TEST_F(DrawingFiles, TextsAndHatchesComeBack) {
  Drawing drawing;
  drawing.width = drawing.height = 10;
  FillPattern pattern("Lines", FillPatternTarget::Drafting, FillPatternHostOrientation::ToView);
  Arr<FillGrid> grids;
  grids.appendOne(FillGrid(0, 0.5));
  pattern.setFillGrids(grids);
  const auto square = [](double at, double size) {
    return geo::Ring{{{at, at}}, {{at + size, at}}, {{at + size, at + size}}, {{at, at + size}}};
  };
  geo::Ring hole = square(2.25, 1);
  std::reverse(hole.begin(), hole.end());
  const geo::Region frame{square(1.25, 3), {hole}}, plain{square(6, 2), {}};
  drawing.area({0, pattern}, {&frame, 1});
  drawing.area({0x0000FF}, {&plain, 1});
  drawing.write({{5, 5}, "\u00D8 12", 0.5, geo::kPi / 2, 0.5});
  drawing.line({widthOfPen(6), 0, {0.2, 0.1}}, {{1, 0.5}, {8, 0.5}});
  DxfOptions file;
  file.layerOf = [](auto) { return "Drawn"; };
  writeDxf(path, drawing, file);
  const DxfDrawing back = readDxf(path);
  double length = 0;
  for (const DxfDrawing::Line& l : back.lines) length += l.curve.length();
  // The pattern lines are half a unit apart. Six of them, from 1.5 to 4, cross the frame between
  // 1.25 and 4.25, each 3 long; two, at 2.5 and 3, lose 1 in the hole between 2.25 and 3.25. With
  // the single line of 7 that makes 18 - 2 + 7 = 23.
  EXPECT_NEAR(length, 6 * 3 - 2 * 1 + 7, 1e-9);
  ASSERT_EQ(back.areas.size(), 1U);
  EXPECT_EQ(back.areas[0].border.size(), 4U);
  ASSERT_EQ(back.texts.size(), 1U);
  EXPECT_EQ(back.texts[0].text, "\u00D8 12");
  // right runs along the text and is as long as the text is high: a quarter turn at a height of
  // 0.5 gives (0, 0.5, 0).
  EXPECT_LT(geo::distance(back.texts[0].at, {5, 5, 0}) + geo::distance(back.texts[0].right, {0, 0.5, 0}), 1e-9);
  EXPECT_EQ(back.texts[0].align, 0.5);

  // In a plan they are where they were drawn, at its scale.
  Transaction t(document, "Import");
  t.start();
  const auto& plan = at<DBViewPlan>(DBViewPlan::create(document, "Plan", level, false));
  DWGImportOptions options;
  options.placement = ImportPlacement::Origin;
  importDrawing(document, path, options, plan, false);
  t.commit();
  const Drawing shown = draw(takeScene(plan));
  ASSERT_EQ(shown.texts.size(), 1U);
  EXPECT_EQ(shown.texts[0].text, "\u00D8 12");
  EXPECT_NEAR(shown.texts[0].height, 0.5 / plan.scale.ratio, 1e-9);
  ASSERT_EQ(shown.items[0].kind, Drawing::Kind::Area);
  const auto corners = shown.path(shown.items[0].first);
  EXPECT_NEAR(geo::length(corners[1] - corners[0]), 2.0 / plan.scale.ratio, 1e-9);
  // The lengths of the dashes change with the scale, but their ratio stays 0.2 / 0.1 = 2; the 1.9
  // leaves room for rounding.
  EXPECT_TRUE(std::any_of(shown.pens.begin(), shown.pens.end(), [](const Pen& pen) {
    return pen.width == widthOfPen(6) && pen.dashes.size() == 2 && pen.dashes[0] > 1.9 * pen.dashes[1];
  })) << "lines are as wide, and broken alike";
}

TEST_F(DrawingFiles, HaveNamesOfTheirOwnWhenTheyComeTwice) {
  // Called to write plan.dxf; the drawing that it returns is not used.
  read(section("ENTITIES", dxf({{0, "LINE"}, {8, "0"}, {10, "0"}, {20, "0"}, {11, "9"}, {21, "0"}})) + end);
  Transaction t(document, "Import");
  t.start();
  const auto& plan = at<DBViewPlan>(DBViewPlan::create(document, "Plan", level, false));
  for (int i = 0; i < 2; ++i) importDrawing(document, path, {}, plan, false);
  t.commit();
  std::vector<std::string> names;  // under which people hide one of them
  for (const ElementId id : Category::find(document, BuiltInCategory::OST_ImportObjectStyles)->getSubcategories())
    names.push_back(Category::find(document, id)->getName());
  EXPECT_EQ(names, (std::vector<std::string>{"plan.dxf", "plan.dxf 2"}));
}

// What a survey is full of: points, and the filled arrow that shows where north is.
TEST_F(DrawingFiles, PointsAndFilledCornersAreShown) {
  const std::string point = dxf({{0, "POINT"}, {8, "0"}, {10, "3"}, {20, "4"}, {30, "2"}});
  const std::string arrow = dxf(
      {{0, "SOLID"}, {10, "0"}, {20, "0"}, {11, "2"}, {21, "0"}, {12, "0"}, {22, "5"}, {13, "2"}, {23, "5"}});
  const DxfDrawing drawing = read(section("HEADER", dxf({{9, "$PDSIZE"}, {40, "0.5"}})) +
                                  section("ENTITIES", point + arrow) + end);
  ASSERT_EQ(drawing.lines.size(), 2U);
  for (const DxfDrawing::Line& l : drawing.lines) {
    EXPECT_NEAR(l.curve.length(), 0.5, 1e-9);
    EXPECT_LT(geo::distance((l.curve.from() + l.curve.to()) / 2, {3, 4, 2}), 1e-9);
  }
  ASSERT_EQ(drawing.areas.size(), 1U);
  double around = 0;
  for (const geo::Curve& side : drawing.areas[0].border) around += side.length();
  // The corners come as (0, 0), (2, 0), (0, 5), (2, 5). With the last two exchanged the sides are
  // 2 + 5 + 2 + 5 = 14; in the order of the file two of them would be diagonals and the sum about
  // 14.8.
  EXPECT_NEAR(around, 14, 1e-9) << "its corners are told crosswise";
}

// Under the plan of a storey lies the surveyor's drawing, which has no heights.
TEST_F(DrawingFiles, GoWithTheLevelOnWhichTheyLieAndKeepTheirSize) {
  // Neither thing has a value 30 or 31, which would be heights. Another call overwrites the file
  // to which the link leads.
  const auto plan = [&](const char* unit, const char* length) {
    read(section("HEADER", dxf({{9, "$INSUNITS"}, {70, unit}})) +
         section("ENTITIES", dxf({{0, "LINE"}, {10, length}, {20, "0"}, {11, "0"}, {21, "0"}}) +
                                 dxf({{0, "TEXT"}, {1, "N"}, {10, "0"}, {20, "0"}, {40, "1"}})) +
         end);
  };
  plan("6", "40");  // metres
  Transaction t(document, "Link");
  t.start();
  document.edit(at<Level>(level))->elevation = 10;
  const auto& view = at<DBViewPlan>(DBViewPlan::create(document, "Plan", level, false));
  make<GeoLocation>([](GeoLocation& l) { l.origin = XYZ(1000, 2000, 412); });
  DWGImportOptions options;
  options.placement = ImportPlacement::Shared;
  options.unit = ImportUnit::Default;
  const auto& drawing = at<ImportInstance>(importDrawing(document, path, options, view, true));
  t.commit();
  const double metre = 1 / 0.3048;
  const auto box = [&] { return drawing.getExtent(); };
  EXPECT_NEAR(box().min.z, 10, 1e-9) << "it has no height of its own, so it lies in the plan";
  // The shared origin is taken off: 40 m are about 131.2 feet, so the end lies at 131.2 - 1000 =
  // -868.8. The origin's height of 412 has no such effect, as the check of z shows.
  EXPECT_NEAR(box().max.x, 40 * metre - 1000, 1e-6);
  EXPECT_EQ(draw(takeScene(view)).texts.size(), 1U);

  t.start();
  document.edit(at<Level>(level))->elevation = 422;
  t.commit();
  EXPECT_NEAR(box().max.z, 422, 1e-9);
  EXPECT_EQ(draw(takeScene(view)).texts.size(), 1U);

  plan("4", "40000");  // the same in millimetres
  t.start();
  reloadDrawings(document);
  t.commit();
  EXPECT_NEAR(box().max.x, 40 * metre - 1000, 1e-6);
  EXPECT_NEAR(box().max.x - box().min.x, 40 * metre, 1e-6);

  t.start();
  document.edit(drawing)->transform(geo::Trf{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}});
  t.commit();
  const Drawing shown = draw(takeScene(view));
  ASSERT_EQ(shown.texts.size(), 1U) << "a mirrored drawing keeps its texts";
  // The text is neither turned nor written backwards: it still runs to the right, but is held at
  // its other end.
  EXPECT_NEAR(shown.texts[0].angle, 0, 1e-9);
  EXPECT_EQ(shown.texts[0].align, 1);
}

TEST_F(DrawingFiles, SignsInTextsAreNoLetters) {
  const auto text = [&](const std::string& thing) {
    std::string all;
    for (const DxfDrawing::Text& t : read(section("ENTITIES", thing) + end).texts) all += t.text + "|";
    return all;
  };
  EXPECT_EQ(text(dxf({{0, "TEXT"}, {40, "1"}, {1, "%%u30%%d %%p1%%%"}})), "30\u00B0 \u00B11%|");
  // The piece after 3 comes before the one after 1. Codes for font, height and alignment vanish,
  // even \A1, which breaks off without its semicolon. \P begins another text, \S1^2; becomes 1/2,
  // and braces after a backslash stay.
  EXPECT_EQ(
      text(dxf({{0, "MTEXT"}, {40, "1"}, {3, "{\\fArial|b1;Wide} "}, {1, "\\H2x;hi\\~gh\\P\\S1^2; of \\{all\\}\\A1"}})),
      "Wide hi gh|1/2 of {all}|");
  EXPECT_EQ(text(dxf({{0, "TEXT"}, {40, "0"}, {1, "none"}})), "");
}

TEST_F(DrawingFiles, NoFileFromOutsideKeepsAModelBusy) {
  // toNumber makes 0 of both odd values: 1e999 is out of range and leaves the number as it was,
  // and nan is not finite.
  const std::string whole = section("HEADER", dxf({{9, "$INSUNITS"}, {70, "6"}})) +
                            section("ENTITIES", dxf({{0, "LINE"}, {10, "1"}, {20, "1e999"}, {11, "nan"}, {21, "2"}}));
  EXPECT_DOUBLE_EQ(read(whole + end).unit, 1 / 0.3048);
  // The file may break off at any byte. An IOException is a fair answer; anything else that is
  // thrown fails the test.
  for (std::size_t size = 0; size < whole.size(); ++size) try {
      read(whole.substr(0, size));
    } catch (const IOException&) {}
  std::string blocks;  // each shows the next one twice, and the last one itself
  // The places double from block to block: B0 stands once, B1 twice, B59 2^59 times, even before
  // it shows itself.
  for (int i = 0; i < 60; ++i) {
    const std::string name = "B" + std::to_string(i), next = "B" + std::to_string(std::min(i + 1, 59));
    const std::string insert = dxf({{0, "INSERT"}, {2, next.c_str()}});
    blocks += dxf({{0, "BLOCK"}, {2, name.c_str()}}) + insert + insert + dxf({{0, "ENDBLK"}});
  }
  EXPECT_THROW(read(section("BLOCKS", blocks) + section("ENTITIES", dxf({{0, "INSERT"}, {2, "B0"}})) + end),
               InvalidDataStreamException);
  std::string rows;  // 60 kB that show nothing a thousand million times
  for (int i = 0; i < 1'000; ++i) rows += dxf({{0, "INSERT"}, {2, "None"}, {70, "1000"}, {71, "1000"}});
  // There is no block None, so no line comes of this and a limit on lines alone would not stop it:
  // the 1000 * 1000 * 1000 places themselves have to count.
  EXPECT_THROW(read(section("ENTITIES", rows) + end), InvalidDataStreamException);
  // A DWG file begins with AC and four digits. It gets an answer of its own: not supported, rather
  // than broken.
  EXPECT_THROW(read("AC1015 and so on"), OptionalFunctionalityNotAvailableException);
  EXPECT_THROW(read("a letter"), InvalidDataStreamException);
  for (const char* bad : {"/dev/zero", "/", "/nowhere.dxf"}) EXPECT_THROW(readDxf(bad), InvalidDataStreamException);
}
