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
#include "engine/paper/paint.h"
#include "engine/views/Page.h"
#include "interface/ApplicationServices/Application.h"
#include "interface/Creation/Application.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/familyModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

namespace {

// Sets the program's language as an add-in may. Where the machine has none with a comma, one is made.
class WithComma {
  const std::string folder_ = testing::TempDir() + "languages" + std::to_string(getpid());
  const std::locale before_;
public:
  bool isSet = false;
  WithComma() {
    std::filesystem::create_directories(folder_);
    const std::string made = "localedef -i de_DE -f UTF-8 " + folder_ + "/de_DE.UTF-8 2>/dev/null";
    (void)!std::system(made.c_str());
    ::setenv("LOCPATH", folder_.c_str(), 1);
    try {
      std::locale::global(std::locale("de_DE.UTF-8"));
      isSet = true;
    } catch (const std::runtime_error&) {}  // this machine has no languages at all
  }
  ~WithComma() {
    std::locale::global(before_);
    std::setlocale(LC_ALL, "C");
    ::unsetenv("LOCPATH");
    std::filesystem::remove_all(folder_);
  }
};

struct EveryFormat : FamilyModel {
  struct Format {
    std::string file;
    std::function<bool()> write;
    bool isText = true;
  };
  std::vector<Format> all;

  std::string read(const std::string& name) const {
    std::ifstream file(folder + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  static std::string withoutTimes(const std::string& text) {
    static const std::regex time(R"(\d{4}-\d\d-\d\d([T ]\d\d:\d\d:\d\d)?|(Minute|Second|Hour): \d+|\b1[789]\d{8}\b)");
    return std::regex_replace(text, time, "then");
  }

  void SetUp() override {
    const XYZ corners[]{{0, 0, 0}, {20.5, 0, 0}, {20.5, 12.25, 0}, {0, 12.25, 0}};
    changed([&] {
      for (int i = 0; i < 4; ++i) newWall(corners[i], corners[(i + 1) % 4]);
      newDoor(newWall({7.75, 0, 0}, {7.75, 12.25, 0}), {7.75, 4.5, 0});
    });
    changed([&] {
      for (const double x : {3.5, 15.5}) document->get_Create()->NewSpace(level, UV(x, 6));
    });
    const auto inSpace = New<ViewSet>();
    inSpace->Insert(first<View3D>());
    const std::vector plans{first<ViewPlan>()->get_Id()};
    const auto draw = [this] {
      const eng::Page page = eng::takePage(static_cast<const eng::DBView&>(first<ViewPlan>()->native()));
      return eng::draw(page, 100);
    };
    const auto exports = [&](const char* ending, auto what, auto options) {
      all.push_back(
          {std::string("house.") + ending, [=, this] { return document->Export(folder, "house", what, options); }});
    };
    exports("dxf", plans, New<DXFExportOptions>());
    exports("fbx", inSpace, New<FBXExportOptions>());
    all.push_back({"house.xml", [this] { return document->Export(folder, "house", New<GBXMLExportOptions>()); }});
    all.push_back({"house.ifc", [this] {
                     return changed([&] { return document->Export(folder, "house", New<IFCExportOptions>()); });
                   }});
    all.push_back(
        {"house.pdf", [=, this] { return eng::writePdf(folder + "house.pdf", std::array{draw()}), true; }, false});
    all.push_back({"house.png", [=, this] { return eng::writePng(folder + "house.png", draw(), 100), true; }, false});
    all.push_back({"house.tarsil",
                   [this] { return eng::DocumentFile::save(document->native(), folder + "house.tarsil"); }, false});
  }
};
}  // namespace

TEST_F(EveryFormat, KeepsTheOldFileWhereTheDiskIsFull) {
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  ::getrlimit(RLIMIT_FSIZE, &usual);
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    const std::string before = read(f.file);
    ASSERT_GT(before.size(), 500u) << f.file;
    for (const std::size_t room : {std::size_t(0), std::size_t(100), before.size() / 2, before.size() - 1}) {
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
  std::map<std::string, std::string> before;
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    before[f.file] = withoutTimes(read(f.file));
  }
  const auto volumes = [&](const Ref<Document>& opened) {
    std::multiset<long> all;
    opened->native().elements().each([&](const eng::Element& e) {
      for (const eng::MaterialQuantity& q : e.getMaterialQuantities()) all.insert(std::lround(q.volume * 1e4));
    });
    return all;
  };
  const auto building = volumes(application->OpenIFCDocument(folder + "house.ifc"));
  ASSERT_GT(building.size(), 4u);
  const WithComma language;
  if (!language.isSet) GTEST_SKIP() << "There is no such language here.";
  for (const Format& f : all) {
    ASSERT_TRUE(f.write()) << f.file;
    if (!f.isText) continue;
    const std::string now = withoutTimes(read(f.file)), &then = before[f.file];
    const auto differ = std::mismatch(now.begin(), now.end(), then.begin(), then.end()).first - now.begin();
    EXPECT_TRUE(now == then) << f.file << ": " << now.substr(std::size_t(std::max(0L, differ - 60)), 120);
  }
  EXPECT_EQ(volumes(application->OpenIFCDocument(folder + "house.ifc")), building);
}
