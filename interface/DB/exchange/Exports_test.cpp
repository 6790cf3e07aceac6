/*
 * Exports a small model as pictures and DXF drawings into a scratch folder and reads the files
 * back as bytes or text. The shared fixture prepares a wall with a door, and a set of picture
 * options that the tests adjust. Tests of drawings export to plan.dxf again and again and measure
 * the polylines of a layer with onLayer, which reads the DXF text by its group codes. The order of
 * steps within a test matters, since the model, the options and the folder keep what earlier steps
 * left there.
 */
#include <cstring>
#include <filesystem>
#include <fstream>
#include <regex>
#include "engine/rooms/RoomElem.h"
#include "engine/views/activeView.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

namespace {

// The views are looked up while the fixture is being constructed, so the base class must have its
// model ready by then. The process number in the folder's name keeps apart test programs that run
// side by side.
struct ViewExports : TestModel {
  const std::string folder = testing::TempDir() + "exports" + std::to_string(getpid());
  const Ref<ViewPlan> plan = first<ViewPlan>();
  const Ref<View3D> space = first<View3D>();
  const Ref<ImageExportOptions> options = New<ImageExportOptions>();

  // Clears the folder first, because the tests of one process share its name, and a run that was
  // cut short may have left files that would spoil the counts of files().
  void SetUp() override {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    // The wall runs along x from 0 to 20 and has its door at x = 8. Later tests rely on these
    // numbers.
    changed([&] { newDoor(newWall(20), {8, 0, 0}); });
    // The path has no extension. The export adds the one that belongs to the picture type, so
    // house becomes house.bmp or house.png.
    options->set_FilePath(folder + "/house");
    options->set_PixelSize(300);
    options->set_ExportRange(ExportRange::SetOfViews);
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
  // Binary mode keeps the bytes as they were written. A file that is missing reads as an empty
  // string, so it shows up in the checks on the content.
  std::string read(const std::string& name) const {
    std::ifstream file(folder + "/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Sorted, since a directory is listed in no particular order and the tests compare whole lists.
  std::vector<std::string> files() const {
    std::vector<std::string> names;
    for (const auto& f : std::filesystem::directory_iterator(folder)) names.push_back(f.path().filename());
    std::sort(names.begin(), names.end());
    return names;
  }
};

// Each format begins as it must, and holds as many pixels as were asked for.
TEST_F(ViewExports, WritePicturesInEveryFormat) {
  const struct {
    ImageFileType type;
    const char *file, *begins;
  } cases[] = {
      {ImageFileType::BMP, "house.bmp", "BM"},         {ImageFileType::JPEGMedium, "house.jpg", "\xFF\xD8\xFF"},
      {ImageFileType::PNG, "house.png", "\x89PNG"},    {ImageFileType::TIFF, "house.tif", "II*"},
      {ImageFileType::TARGA, "house.tga", "\0\0\2\0"},
  };
  options->SetViewsAndSheets({plan->get_Id()});
  for (const auto& [type, file, begins] : cases) {
    options->set_HLRandWFViewsFileType(type);
    document->ExportImage(options);
    EXPECT_EQ(read(file).compare(0, std::strlen(begins), begins), 0) << file;
  }
  // A BMP file has 14 bytes of file header and then, here, 40 of picture header. The width lies 4
  // bytes into the second, at 14 + 4 = 18, and the pixels begin at 14 + 40 = 54.
  const std::string bmp = read("house.bmp");
  std::int32_t width = 0;
  // Copied rather than read through a cast pointer, as offset 18 need not be aligned for an
  // integer. The file has the lowest byte first, so this counts on a machine that does the same.
  std::memcpy(&width, bmp.data() + 18, 4);
  EXPECT_EQ(width, 300);
  // A byte below 100 means that something dark was drawn, so a picture left all white does not
  // pass.
  EXPECT_TRUE(std::any_of(bmp.begin() + 54, bmp.end(), [](char c) { return static_cast<unsigned char>(c) < 100; }));
}

TEST_F(ViewExports, NameEachViewOfASet) {
  changed([&] { plan->set_ViewName("../up & away"); });
  options->SetViewsAndSheets({plan->get_Id(), space->get_Id()});
  options->set_ShouldCreateWebSite(true);
  document->ExportImage(options);
  // Two pictures and the page that shows them.
  EXPECT_EQ(files().size(), 3u);
  for (const std::string& name : files()) EXPECT_EQ(name.find("house"), 0u) << name;
  const std::string page = read("house.html");
  // The view's name stands on the page as text, with its & escaped. The next check but one sees
  // that the addresses of the pictures do not take over its ../ as well.
  EXPECT_NE(page.find("../up &amp; away"), std::string::npos) << page;
  EXPECT_EQ(page.find("src=\"../"), std::string::npos);

  // Names that differ only in what no file may have in its name still give two files; a new project gives its title.
  const auto other = changed([&] {
    plan->set_ViewName("a/b");
    return document->get_Create()->NewViewPlan("a:b", level, ViewPlanType::FloorPlan);
  });
  ASSERT_TRUE(document->Export(folder, "", {plan->get_Id(), other->get_Id()}, nullptr));
  // The three files from before and a drawing for each of the two plans: 3 + 2 = 5.
  EXPECT_EQ(files().size(), 5u);
  ASSERT_TRUE(document->Export(folder, "", {plan->get_Id()}, nullptr));
  EXPECT_FALSE(read(std::string(document->get_Title()) + ".dxf").empty());
}

TEST_F(ViewExports, RefuseWhatCannotBeDrawn) {
  // Uses the options as they are at the moment of the call, so each use tests what the lines just
  // before it have set.
  const auto refuses = [&] { thrownBy<InvalidOperationException>([&] { document->ExportImage(options); }); };
  refuses();  // no views
  // A level is an element of the model but not a view, so its id is valid and still cannot be
  // drawn.
  options->SetViewsAndSheets({level->get_Id()});
  refuses();
  options->SetViewsAndSheets({plan->get_Id()});
  // The last size is positive and fits an int, yet it must be refused like the others.
  for (const int size : {0, -1, 2'000'000'000}) {
    options->set_PixelSize(size);
    refuses();
  }
  options->set_ZoomType(ZoomFitType::Zoom);
  // The cast puts in a bare number, which the setter takes and the export then has to refuse.
  options->set_ImageResolution(DB::ImageResolution(99));
  refuses();
  thrownBy<InvalidOperationException>([&] { document->SaveToProjectAsImage(options); });
  options->set_ZoomType(ZoomFitType::FitToPage);
  // The loop above left the size at 2,000,000,000, so one that can be drawn must be set before the
  // export further down can succeed.
  options->set_PixelSize(100);
  options->set_ExportRange(ExportRange::CurrentView);
  refuses();  // nobody looks at one
  call([&] { eng::setActiveView(engine(plan)); });
  document->ExportImage(options);
  // The export does not create a missing folder. It reports one with ApplicationException, where
  // unusable options give InvalidOperationException.
  options->set_FilePath(folder + "/none/house");
  EXPECT_THROW(document->ExportImage(options), ApplicationException);
  // One picture from the one export that went through. The refused ones must leave nothing behind.
  EXPECT_EQ(files(), std::vector<std::string>{"house.png"});
}

TEST_F(ViewExports, KeepAPictureInTheProject) {
  options->SetViewsAndSheets({space->get_Id()});
  options->set_ViewName("From above");
  // Runs inside changed() because the picture becomes a new element of the model.
  const ElementId made = changed([&] { return document->SaveToProjectAsImage(options); });
  const auto view = as<ViewDrafting>(document->get_Element(made));
  EXPECT_EQ(view->get_ViewName(), "From above");
  EXPECT_EQ(view->get_ViewType(), ViewType::Rendering);
  // 300 pixels at 150 to the inch make 2 inches, and 2 / 12 is about 0.1667 feet, the unit of the
  // outline.
  EXPECT_NEAR(view->get_Outline()->get_Max().get_U(), 300 / 150.0 / 12, 1e-9);
}

// The polylines of a drawing on one layer: how many there are, how many have a colour of their own, and the least and
// greatest of their first coordinates.
struct OnLayer {
  int lines = 0, colored = 0;
  // These start beyond the coordinates expected here, so the first corner replaces both. If the
  // layer has no lines, left stays greater than right.
  double left = 1e9, right = -1e9;
};
// Goes from one LWPOLYLINE to the next, cuts out its text and searches that for group codes, which
// stand on lines of their own with the value on the line below: 8 is the layer, 62 the colour, 10
// and 20 the coordinates of a corner.
static OnLayer onLayer(const std::string& dxf, const std::string& name) {
  OnLayer all;
  // Asking for the 20 that follows keeps a value that happens to be 10 from being taken for the
  // code.
  const std::regex corner("\n10\n([-0-9.e]+)\n20\n");
  for (std::size_t at = dxf.find("LWPOLYLINE"); at != std::string::npos; at = dxf.find("LWPOLYLINE", at + 1)) {
    // The next entity begins with code 0 and a word. A corner at y = 0 with another after it reads
    // 20, 0, 10: that 0 is followed by a digit, so the search goes on past it.
    std::size_t next = dxf.find("\n0\n", at);
    while (!std::isalpha(dxf[next + 3])) next = dxf.find("\n0\n", next + 1);  // it was a coordinate
    const std::string line = dxf.substr(at, next - at);
    // The line breaks on both sides make this the whole name, so Walls does not match Walls 2.
    if (line.find("\n8\n" + name + "\n") == std::string::npos) continue;
    ++all.lines;
    // Adds 1 if the line states a colour and 0 if it leaves that to its layer.
    all.colored += line.find("\n62\n") != std::string::npos;
    for (std::sregex_iterator i(line.begin(), line.end(), corner), end; i != end; ++i) {
      all.left = std::min(all.left, std::stod((*i)[1]));
      all.right = std::max(all.right, std::stod((*i)[1]));
    }
  }
  return all;
}

// Lines lie in the file as in the model, on the layers of their categories, and no name leads out of the folder.
TEST_F(ViewExports, WriteDrawingsWithLayers) {
  const Ref<DXFExportOptions> usual;
  std::string told;
  // Called after an export, so told holds the path of the latest file.
  application->add_FileExported([&](auto&, auto& args) { told = args->get_Path(); });
  ASSERT_TRUE(document->Export(folder, "plan", {plan->get_Id()}, nullptr));
  EXPECT_TRUE(std::filesystem::exists(told)) << told;
  document->Export(folder, "", {plan->get_Id()}, nullptr);
  EXPECT_EQ(std::filesystem::path(told).filename(), std::string(document->get_Title()) + ".dxf");
  // Removed so that the list at the end of the test can be plan.dxf alone.
  std::filesystem::remove(told);
  const std::string dxf = read("plan.dxf");
  EXPECT_NE(dxf.find("AC1015"), std::string::npos);
  EXPECT_NEAR(onLayer(dxf, "Walls").left, 0, 1e-6);
  EXPECT_NEAR(onLayer(dxf, "Walls").right, 20, 1e-6);

  // Such names are refused as they stand, whereas view names with the same characters are made fit
  // for a file.
  for (const char* name : {"../x", "a/b", "a\\b", "..", "a\nb"})
    EXPECT_EQ(
        thrownBy<ArgumentException>([&] { document->Export(folder, name, {plan->get_Id()}, usual); }).get_Message(),
        "Contains invalid characters\nParameter name: name");
  EXPECT_EQ(thrownBy<DirectoryNotFoundException>([&] {
              document->Export("/nowhere", "x", {plan->get_Id()}, usual);
            }).get_Message(),
            "/nowhere");
  thrownBy<ArgumentException>([&] { document->Export(folder, "x", {level->get_Id()}, usual); });
  thrownBy<ArgumentException>([&] { document->Export(folder, "x", {}, usual); });
  thrownBy<ArgumentNullException>([&] { document->Export(nullptr, "x", {plan->get_Id()}, usual); });
  EXPECT_EQ(files(), std::vector<std::string>{"plan.dxf"});
}

// The mark of a section that is on no sheet yet has nothing to say.
TEST_F(ViewExports, DrawingsHaveNoTextsWithoutLetters) {
  changed([&] {
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // Local x becomes the model's y, local y points up and local z follows the model's x. The axes
    // stay right-handed: (0, 1, 0) × (0, 0, 1) = (1, 0, 0).
    upright->set_BasisX({0, 1, 0});
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({1, 0, 0});
    upright->set_Origin({10, 0, 0});
    box->set_Transform(upright);
    // In the model the box spans x from 10 - 9 = 1 to 10, y from -9 to 9 and z from -5 to 15, so
    // the section cuts across the wall and its mark falls within the plan.
    box->set_Min({-9, -5, -9});
    box->set_Max({9, 15, 0});
    document->get_Create()->NewViewSection(box);
  });
  ASSERT_TRUE(document->Export(folder, "plan", {plan->get_Id()}, nullptr));
  const std::string dxf = read("plan.dxf");
  // Proves that the mark was drawn at all, without which the next check would say nothing.
  EXPECT_GT(onLayer(dxf, "View frames").lines, 0);
  // Code 1 carries the string of a text, so this looks for an empty one. It starts at ENTITIES to
  // pass over empty values in the header.
  EXPECT_EQ(dxf.find("\n1\n\n", dxf.find("ENTITIES")), std::string::npos);
}

// Doors and windows have subcategories of the same names. Who maps a category means all of it.
TEST_F(ViewExports, SubcategoriesHaveLayersOfTheirOwn) {
  changed([&] { newDoor(newWall({0, 30, 0}, {20, 30, 0}), {8, 30, 0}); });
  const auto how = New<DXFExportOptions>();
  // Exports afresh at each call, over the same file, and so sees the mapping as it is by then.
  const auto linesOn = [&](const char* layer) {
    document->Export(folder, "plan", {plan->get_Id()}, how);
    return onLayer(read("plan.dxf"), layer).lines;
  };
  const int way = linesOn("Doors - Opening projection"), rest = linesOn("Doors");
  EXPECT_GT(way, 0);
  // The unnamed stream is closed at the end of the statement, so the text is in the file before
  // the next export reads it. A tab parts category from layer.
  std::ofstream(folder + "/layers.txt") << "# ours\r\nDoors\tA-DOOR\r\n";
  how->set_LayerMapping(folder + "/layers.txt");
  EXPECT_GE(linesOn("A-DOOR"), way + rest);
  EXPECT_EQ(linesOn("Doors - Opening projection") + linesOn("Doors"), 0);
  // The path is not set again, so the export has to read the file anew each time. The
  // subcategory's own line must win over that of its category.
  std::ofstream(folder + "/layers.txt", std::ios::app) << "Doors - Opening projection\tA-DOOR-SWNG\r\n";
  EXPECT_EQ(linesOn("A-DOOR-SWNG"), way);
}

TEST_F(ViewExports, DrawingsSayWhereLinesDifferFromTheirLayer) {
  const Ref<Wall> other = changed([&] { return newWall({0, 20, 0}, {20, 20, 0}); });
  // Just one of the two walls turns red, so the layer holds lines that differ from it as well as
  // lines that do not.
  changed([&] { plan->set_CutColorOverrideByElement({other->get_Id()}, New<Color>(255, 0, 0)); });
  const auto how = New<DXFExportOptions>();
  const auto drawn = [&](PropOverrideMode mode) {
    how->set_PropOverrides(mode);
    document->Export(folder, "plan", {plan->get_Id()}, how);
    return read("plan.dxf");
  };
  const OnLayer byEntity = onLayer(drawn(PropOverrideMode::ByEntity), "Walls");
  EXPECT_GT(byEntity.colored, 0);
  EXPECT_LT(byEntity.colored, byEntity.lines);
  EXPECT_EQ(onLayer(drawn(PropOverrideMode::ByLayer), "Walls").lines, byEntity.lines);
  EXPECT_EQ(onLayer(drawn(PropOverrideMode::ByLayer), "Walls").colored, 0);
  int lines = 0;
  const std::string apart = drawn(PropOverrideMode::NewLayer);
  // The same lines are now spread over several layers, so their sum must match. A layer that does
  // not exist adds 0.
  for (const char* layer : {"Walls", "Walls 2", "Walls 3", "Walls 4"}) lines += onLayer(apart, layer).lines;
  EXPECT_EQ(lines, byEntity.lines);
  EXPECT_GT(onLayer(apart, "Walls 2").lines, 0);
}

TEST_F(ViewExports, DrawingsHaveTheColorsThatTheirVersionHas) {
  // The word is the version mark in the file. True colours raise the default from AC1015 to
  // AC1018, but a version asked for by name stays, and R2000 then goes without them.
  const struct {
    KDRWVersion version;
    ExportColorMode colors;
    const char* word;
    bool areTrue;
  } cases[] = {{KDRWVersion::Default, ExportColorMode::IndexColors, "AC1015", false},
               {KDRWVersion::Default, ExportColorMode::TrueColor, "AC1018", true},
               {KDRWVersion::R2000, ExportColorMode::TrueColor, "AC1015", false},
               {KDRWVersion::R2007, ExportColorMode::TrueColor, "AC1021", true},
               {KDRWVersion::R2007, ExportColorMode::IndexColors, "AC1021", false}};
  for (const auto& c : cases) {
    const auto how = New<DXFExportOptions>();
    how->set_FileVersion(c.version);
    how->set_Colors(c.colors);
    document->Export(folder, "plan", {plan->get_Id()}, how);
    const std::string dxf = read("plan.dxf");
    EXPECT_NE(dxf.find(c.word), std::string::npos) << c.word;
    // Code 420 holds a true colour, while 62 holds a number from the palette.
    EXPECT_EQ(dxf.find("\n420\n") != std::string::npos, c.areTrue) << c.word;
  }
}

// Closed lines that end where the plan does; other plans, and exports that nobody asked for rooms, have none.
TEST_F(ViewExports, DrawingsHaveTheOutlinesOfRooms) {
  const Ref<ViewSheet> sheet = changed([&] {
    // Together with the fixture's wall along y = 0 these three close a rectangle of 20 by 10 feet,
    // in which the point (5, 5) places the room.
    for (const auto& [from, to] : {std::pair(XYZ(0, 0, 0), XYZ(0, 10, 0)), std::pair(XYZ(0, 10, 0), XYZ(20, 10, 0)),
                                   std::pair(XYZ(20, 10, 0), XYZ(20, 0, 0))})
      newWall(from, to);
    document->get_Create()->NewRoom(level, UV(5, 5));
    return document->get_Create()->NewViewSheet(nullptr);
  });
  const auto how = New<DXFExportOptions>();
  const auto rooms = [&](const Ref<View>& view) {
    document->Export(folder, "plan", {view->get_Id()}, how);
    return onLayer(read("plan.dxf"), "Rooms");
  };
  EXPECT_EQ(rooms(plan).lines, 0);
  how->set_ExportingAreas(true);
  // The outline follows the inner faces, half a wall's width in from the lines on which the walls
  // were drawn.
  const double inside = wallType->get_Width() / 2;
  EXPECT_EQ(rooms(plan).lines, 1);
  EXPECT_NEAR(rooms(plan).left, inside, 1e-6);
  EXPECT_NEAR(rooms(plan).right, 20 - inside, 1e-6);
  EXPECT_EQ(rooms(space).lines, 0);
  changed([&] { sheet->AddView(plan, UV(0, 0)); });
  EXPECT_EQ(rooms(sheet).lines, 1);

  changed([&] {
    const auto half = New<BoundingBoxXYZ>();
    // Cuts the room at x = 10 and leaves its full depth. The outline must be closed along the cut,
    // so its right end moves from 20 - inside to 10.
    half->set_Min(XYZ(-5, -5, -10));
    half->set_Max(XYZ(10, 15, 10));
    plan->set_CropBox(half);
    plan->set_CropBoxActive(true);
  });
  EXPECT_EQ(rooms(plan).lines, 1);
  EXPECT_NEAR(rooms(plan).right, 10, 1e-6);
  changed([&] {
    const auto hidden = New<ElementSet>();
    hidden->Insert(first<Architecture::Room>());
    plan->Hide(hidden);
  });
  EXPECT_EQ(rooms(plan).lines, 0);
}

// As the survey has it: the model's origin lies 100 feet to the east, and its x leads north.
TEST_F(ViewExports, DrawingsLieOnTheirSite) {
  changed([&] {
    const auto location = document->get_ActiveProjectLocation();
    // The quarter turn makes the wall run north, so x in the file shows its thickness: the middle
    // lies at 100 * 12 = 1200 inches and the faces 7 inches to either side.
    location->set_ProjectPosition(XYZ(0, 0, 0), New<ProjectPosition>(100, 0, 0, eng::geo::kPi / 2));
  });
  const auto how = New<DXFExportOptions>();
  how->set_SharedCoords(true);
  how->set_TargetUnit(ExportUnit::Inch);
  document->Export(folder, "plan", {plan->get_Id()}, how);
  const OnLayer walls = onLayer(read("plan.dxf"), "Walls");
  EXPECT_NEAR((walls.left + walls.right) / 2, 100 * 12, 1e-3);
  EXPECT_NEAR(walls.right - walls.left, 14, 1e-3);  // as thick as it is
}

}  // namespace
