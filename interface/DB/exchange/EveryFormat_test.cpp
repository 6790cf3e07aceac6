// What holds for all files that the system writes: a full disk is told, and leaves the file that was there; and they
// say the same in a program whose language writes 2,5.
#include <sys/resource.h>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <locale>
#include <regex>
#include "engine/documentFile/DocumentFile.h"
#include "engine/imports/dxf.h"
#include "engine/paper/images.h"
#include "engine/paper/paint.h"
#include "engine/site/PropertyLine.h"
#include "engine/views/Page.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/Creation/Application.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/ImportOptions.h"
#include "interface/DB/materials/Materials.h"
#include "interface/DB/materials/PropertySetLibrary.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/rooms/Area.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Of the leak sanitizer, where a program is built with it.
extern "C" [[gnu::weak]] void __lsan_disable();
// Both are weak, so the program links without the sanitizer too. Their addresses are then null,
// which is why WithComma tests each one before it calls it.
extern "C" [[gnu::weak]] void __lsan_enable();

// Sets the program's language as an add-in may. Where the machine has none with a comma, one is made.
class WithComma {
  const std::string folder_ = testing::TempDir() + "languages" + std::to_string(getpid());
  const std::locale before_;
public:
  bool isSet = false;
  // Builds the language in a folder of its own and sets LOCPATH before asking for it by name,
  // since the C library looks there. A failed localedef is passed over: whether the locale can be
  // had is decided below, and isSet tells the result.
  WithComma() {
    std::filesystem::create_directories(folder_);
    const std::string made = "localedef -i de_DE -f UTF-8 " + folder_ + "/de_DE.UTF-8 2>/dev/null";
    (void)!std::system(made.c_str());
    ::setenv("LOCPATH", folder_.c_str(), 1);
    if (__lsan_disable) __lsan_disable();  // the system's library loses the path to its languages
    try {
      // A named locale made global also sets that of the C library, so printf and strtod change
      // along with the streams.
      std::locale::global(std::locale("de_DE.UTF-8"));
      isSet = true;
    } catch (const std::runtime_error&) {}  // this machine has no languages at all
    if (__lsan_enable) __lsan_enable();
  }
  // Runs at the end of the scope, also after a skip or a failed ASSERT, so that later tests in
  // this process do not go on with commas.
  ~WithComma() {
    std::locale::global(before_);
    std::setlocale(LC_ALL, "C");
    ::unsetenv("LOCPATH");
    std::filesystem::remove_all(folder_);
  }
};

// Builds one small house and a list of ways to write it. Both tests walk the list from front to
// back, and some entries read a file that an earlier one wrote, so the order of the entries
// counts.
struct EveryFormat : FamilyModel {
  struct Format {
    std::string file;
    std::function<bool()> write;
    bool isText = true;
    std::function<std::string()> readAgain{};  // what was found in it; none: nobody here reads such files
  };
  std::vector<Format> all;

  std::string read(const std::string& name) const {
    std::ifstream file(folder + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // Takes out what differs between two runs of the same export: dates with or without a time,
  // fields such as "Minute: 7", and ten-digit numbers that begin with 17, 18 or 19. Both sides get
  // the same word instead, so only other differences count.
  static std::string withoutTimes(const std::string& text) {
    static const std::regex time(R"(\d{4}-\d\d-\d\d([T ]\d\d:\d\d:\d\d)?|(Minute|Second|Hour): \d+|\b1[789]\d{8}\b)");
    return std::regex_replace(text, time, "then");
  }

  // How much of each material the building has.
  static std::string volumesIn(const Ref<Document>& opened) {
    // A multiset sorts the volumes and keeps equal ones, so the text does not depend on the order
    // in which the elements come back. A volume of 2.50004 counts as 25000, which hides small
    // rounding in a file.
    std::multiset<long> all;
    opened->native().elements().each([&](const eng::Element& e) {
      for (const eng::MaterialQuantity& q : e.getMaterialQuantities()) all.insert(std::lround(q.volume * 1e4));
    });
    std::string text;
    for (const long volume : all) text += std::to_string(volume) + " ";
    opened->Close(false);
    return text;
  }
  std::string linesIn(const std::string& drawing) const {
    std::string text;
    for (const eng::DxfDrawing::Line& line : eng::readDxf(folder + drawing).lines)
      text += std::to_string(std::lround(line.curve.length() * 1e4)) + " ";
    return text;
  }

  // Somebody has taken the light out of a space, and the file knows how much there was.
  std::string lightComesBack(const std::string& energy) {
    // The load is set to 0 first, so a value above 0 afterwards must have come with the import.
    // The space keeps that value, and any later export is made from it.
    const auto space = first<Mechanical::Space>();
    changed([&] {
      space->set_LightingLoadUnit(BaseLoadOn::kUseEnteredLoad);
      space->set_DesignLightingLoad(0);
    });
    EXPECT_TRUE(changed([&] { return document->Import(folder + energy, New<GBXMLImportOptions>()); }));
    EXPECT_GT(space->get_DesignLightingLoad(), 0);
    return "load: " + std::to_string(std::lround(space->get_DesignLightingLoad()));
  }

  void addSite() {
    const auto create = document->get_Create();
    const auto gross = changed([&] { return create->NewAreaViewPlan(nullptr, level, AreaElemType::GrossArea); });
    const auto options = New<BuildingSiteExportOptions>();
    changed([&] {
      create->NewTopographySurface({{-50.5, -50, 0}, {50, -50, 1.5}, {50, 50, 2}, {-50, 50, 1}});
      const auto floor = create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
      const XYZ corners[]{{0, 0, 0}, {20.5, 0, 0}, {20.5, 12.25, 0}, {0, 12.25, 0}};
      for (int i = 0; i < 4; ++i)
        create->NewAreaBoundaryLine(floor, Line::get_Bound(corners[i], corners[(i + 1) % 4]), gross);
      create->NewArea(gross, UV(5, 5));
      const std::vector<eng::geo::Vec> land{{-40.5, -40, 0}, {40, -40, 0}, {40, 40, 0}};
      const auto line = eng::PropertyLine::create(document->native(), eng::geo::CurveLoop::polygon(land));
      options->set_PropertyLine(as<PropertyLine>(document->get_Element(line)));
    });
    options->set_AreaPerPerson(112.5);
    options->set_TotalOccupancy(1200);
    all.push_back({"site.xml", [=, this, view = first<View3D>()] {
                     return document->Export(folder, "site", view, gross, options);
                   }});
  }
  void addPropertySets() {
    const auto steels = changed([&] {
      const auto steel = PropertySetElement::Create(document, MaterialAspect::Structural);
      steel->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(1234567.5);
      const auto library = PropertySetLibrary::Create(document);
      library->SetName("Steels");
      for (const char* name : {"S235", "S355"}) library->AddPropertySetWithName(steel->get_Id(), name);
      return library;
    });
    all.push_back({"steels.xml", [=, this] { return steels->ExportXml(folder + "steels.xml"); }, true,
                   [=, this] {
                     changed([&] { PropertySetLibrary::ImportXml(document, folder + "steels.xml", true); });
                     return changed([&] { return steels->AddToDocument("S235", document, true); })
                         ->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)
                         ->AsValueString();
                   }});
  }
  void addSharedParameters() {
    const std::string path = folder + "shared.txt";
    std::ofstream(path) << "";
    application->set_SharedParametersFilename(path);
    const auto groups = application->OpenSharedParameterFile()->get_Groups();
    const Ref<DefinitionGroup> fire = groups->Create("Fire");
    Ref<Definition> rating;
    for (int i = 0; i < 8; ++i)
      rating = fire->get_Definitions()->Create("Rating " + std::to_string(i), ParameterType::Length);
    const auto move = [=] { return as<ExternalDefinition>(rating)->set_OwnerGroup(fire), true; };
    all.push_back({"shared.txt", move, true, [this] {
                     std::string names;
                     const auto again = application->OpenSharedParameterFile()->get_Groups()->get_Item("Fire");
                     for (const Ref<Definition>& d : again->get_Definitions()) names += d->get_Name();
                     return names;
                   }});
  }

  void SetUp() override {
    const XYZ corners[]{{0, 0, 0}, {20.5, 0, 0}, {20.5, 12.25, 0}, {0, 12.25, 0}};
    changed([&] {
      for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
      // The wall at x = 7.75 divides the house, and the door stands in it. The spaces come in a
      // later change, at x = 3.5 and 15.5, one on each side of this wall.
      newDoor(newWall({7.75, 0, 0}, {7.75, 12.25, 0}), {7.75, 4.5, 0});
    });
    changed([&] {
      for (const double x : {3.5, 15.5}) document->get_Create()->NewSpace(level, UV(x, 6));
    });
    const auto inSpace = New<ViewSet>();
    inSpace->Insert(first<View3D>());
    const std::vector plans{first<ViewPlan>()->get_Id()};
    // Draws the plan anew at each call, so the drawing itself is also made under the language
    // being tested.
    const auto draw = [this] {
      const eng::Page page = eng::takePage(static_cast<const eng::DBView&>(first<ViewPlan>()->native()));
      return eng::draw(page, 100);
    };
    // What is stored copies the views and the options, since it runs after this lambda and SetUp
    // have ended.
    const auto exports = [&](const char* ending, auto what, auto options) {
      all.push_back(
          {std::string("house.") + ending, [=, this] { return document->Export(folder, "house", what, options); }});
    };
    exports("dxf", plans, New<DXFExportOptions>());
    // Belongs to the dxf entry just added; an entry put in between would get this reader instead.
    all.back().readAgain = [this] { return linesIn("house.dxf"); };
    exports("fbx", inSpace, New<FBXExportOptions>());
    all.push_back({"house.xml", [this] { return document->Export(folder, "house", New<GBXMLExportOptions>()); }, true,
                   [this] { return lightComesBack("house.xml"); }});
    all.push_back(
        {"house.ifc",
         [this] { return changed([&] { return document->Export(folder, "house", New<IFCExportOptions>()); }); }, true,
         [this] { return volumesIn(application->OpenIFCDocument(folder + "house.ifc")); }});
    all.push_back(
        {"house.pdf", [=, this] { return eng::writePdf(folder + "house.pdf", std::array{draw()}), true; }, false});
    all.push_back({"house.png", [=, this] { return eng::writePng(folder + "house.png", draw(), 100), true; }, false});
    using enum eng::ImageFormat;
    for (const auto& [name, format] : {std::pair("house.jpg", Jpeg), {"house.bmp", Bmp}, {"house.tif", Tiff}})
      all.push_back({name, [=, this] { return eng::writeImage(folder + name, draw(), 20, format, 90), true; }, false});
    all.push_back({"house.tarsil",
                   [this] { return eng::DocumentFile::save(document->native(), folder + "house.tarsil"); }, false,
                   [this] { return volumesIn(application->OpenDocumentFile(folder + "house.tarsil")); }});
    // Needs house.tarsil, which the entry before it writes. In the test of the full disk that file
    // is still whole by then, since a refused write must leave it.
    const auto copy = [this] {
      application->CopyModel(New<FilePath>(folder + "house.tarsil"), folder + "copy.tarsil", true);
      return true;
    };
    all.push_back({"copy.tarsil", copy, false});
    const auto relink = [this] {
      const std::string path = folder + "copy.tarsil";
      return eng::DocumentFile::setOutsideFiles(path, eng::DocumentFile::outsideFiles(path)), true;
    };
    all.push_back({"copy.tarsil", relink, false});
    all.push_back({"door.xml", [this] { return doorType->get_Family()->ExtractPartAtom(folder + "door.xml"), true; }});
    addSite();
    addPropertySets();
    addSharedParameters();
  }
};

// Writes each file once with room enough, then again under four limits that are all too small.
// Each time the write must fail, and the first file must still be there byte for byte.
TEST_F(EveryFormat, KeepsTheOldFileWhereTheDiskIsFull) {
  // Going over RLIMIT_FSIZE sends this signal, which by default ends the process. When it is
  // ignored, the write fails with an error that the code can report.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  ::getrlimit(RLIMIT_FSIZE, &usual);
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    const std::string before = read(f.file);
    ASSERT_GT(before.size(), 500u) << f.file;
    // For a file of 1000 bytes the rooms are 0, 100, 500 and 999, so the last one runs out at the
    // very end. A size above 500, as asked for before the loop, keeps them in rising order and
    // below the size of the file.
    for (const std::size_t room : {std::size_t(0), std::size_t(100), before.size() / 2, before.size() - 1}) {
      // Only the soft limit drops. The hard one stays, so the process can raise the soft one again
      // without special rights.
      const rlimit full{room, usual.rlim_max};
      ::setrlimit(RLIMIT_FSIZE, &full);
      bool isWritten = false;
      try {
        isWritten = f.write();
      } catch (const Exceptions::ApplicationException&) {}
      ::setrlimit(RLIMIT_FSIZE, &usual);
      EXPECT_FALSE(isWritten) << f.file << " with room for " << room;
      EXPECT_TRUE(read(f.file) == before) << f.file << " with room for " << room;
    }
  }
}

TEST_F(EveryFormat, SaysTheSameInALanguageWithCommas) {
  std::map<std::string, std::string> before, found;
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    before[f.file] = withoutTimes(read(f.file));
  }
  // This is a loop of its own because reading house.xml back changes a space in the document: all
  // files have to be written before that.
  for (const Format& f : all) {
    if (!f.readAgain) continue;
    found[f.file] = f.readAgain();
    ASSERT_GT(found[f.file].size(), 5u) << f.file;
  }
  // Stays in force to the end of the test, so the last loop also reads with commas.
  const WithComma language;
  if (!language.isSet) GTEST_SKIP() << "There is no such language here.";
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    if (!f.isText) continue;
    const std::string now = withoutTimes(read(f.file)), &then = before[f.file];
    const auto differ = std::mismatch(now.begin(), now.end(), then.begin(), then.end()).first - now.begin();
    // Shows the text around the first difference: for one at 200, the characters 140 to 259. Near
    // the start, max keeps the position from going below 0.
    EXPECT_TRUE(now == then) << f.file << ": " << now.substr(std::size_t(std::max(0L, differ - 60)), 120);
  }
  for (const Format& f : all) EXPECT_EQ(f.readAgain ? f.readAgain() : "", found[f.file]) << f.file;
}
