// Formats of other programs: the one that holds a model, and those that nobody can write here.
#include <filesystem>
#include <fstream>
#include "interface/DB/elements/Collections.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/exchange/OptionalFunctionalityUtils.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

// The two sets hold a 3D view and a plan, so a test can offer a format the kind it takes or the
// wrong one. The views can be looked up in the constructor because the base class has set up its
// model before that runs.
struct Formats : TestModel {
  const std::string folder = testing::TempDir() + "formats" + std::to_string(getpid());
  const Ref<ViewSet> inSpace = New<ViewSet>(), plans = New<ViewSet>();
  Formats() {
    std::filesystem::create_directories(folder);
    inSpace->Insert(first<View3D>());
    plans->Insert(first<ViewPlan>());
  }
  ~Formats() override { std::filesystem::remove_all(folder); }
};

TEST_F(Formats, ModelsGoToProgramsThatRender) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const auto door = changed([&] { return newDoor(wall, {4, 0, 0}); });
  EXPECT_TRUE(document->Export(folder, "house", inSpace, New<FBXExportOptions>()));
  std::ifstream in(folder + "/house.fbx");
  const std::string text((std::istreambuf_iterator<char>(in)), {});
  // The text form of FBX opens with a comment, which tells it from the binary form.
  EXPECT_EQ(text.find("; FBX"), 0u) << text.substr(0, 100);
  // Elements appear in the file as their name, a space and their id, which keeps those of the same
  // name apart.
  for (const Ref<Element>& e : {Ref<Element>(wall), Ref<Element>(door)})
    EXPECT_NE(text.find(e->get_Name() + " " + std::to_string(e->get_Id().get_IntegerValue())), std::string::npos);
  // 10 * 30.48 is 304.8, but the nearest float is about 304.79999, so only the first digits are
  // searched for.
  EXPECT_NE(text.find("304.79"), std::string::npos) << "ten feet in centimetres, as short numbers have it";

  // Returns the message because all three refusals have the same exception type, and only the text
  // tells which check failed.
  const auto refuses = [&](const Ref<ViewSet>& views, const char* name) {
    return thrownBy<ArgumentException>([&] { document->Export(folder, name, views, New<FBXExportOptions>()); })
        .get_Message();
  };
  EXPECT_EQ(refuses(plans, "house"), "Not View3D\nParameter name: views");
  EXPECT_EQ(refuses(inSpace, "../house"), "Contains invalid characters\nParameter name: name");
  EXPECT_EQ(refuses(New<ViewSet>(), "house"), "non empty list of views must be provided\nParameter name: views");
}

TEST_F(Formats, SayWhatCannotBeWritten) {
  EXPECT_TRUE(OptionalFunctionalityUtils::IsFBXExportAvailable());
  EXPECT_FALSE(OptionalFunctionalityUtils::IsDWFExportAvailable());
  EXPECT_EQ(thrownBy<OptionalFunctionalityNotAvailableException>([&] {
              document->Export(folder, "a", plans, New<DWFXExportOptions>());
            }).get_Message(),
            "The DWF/DWFx Export module is not available in the installed Tarsil.");
  EXPECT_EQ(thrownBy<ApplicationException>([&] {
              document->Export(folder, "a", plans, New<SATExportOptions>());
            }).get_Message(),
            "NotImplemented");
  // This format answers with false, where the others here throw.
  EXPECT_FALSE(document->Export(folder, "a", std::vector{first<ViewPlan>()->get_Id()}, New<DWGExportOptions>()));
  // SAT options gave NotImplemented just above, so the folder is checked before the format.
  EXPECT_EQ(thrownBy<DirectoryNotFoundException>([&] {
              document->Export("/no/such/folder", "a", plans, New<SATExportOptions>());
            }).get_Message(),
            "/no/such/folder");
  const auto options = New<DGNExportOptions>();
  // SEED.DGN gets past the check of the ending, capitals and all, and fails only because there is
  // no such file.
  const auto dgn = [&](const char* file) {
    options->set_TemplateFile(file);
    return thrownBy<ApplicationException>([&] { document->Export(folder, "a", plans, options); }).get_Message();
  };
  EXPECT_EQ(dgn("seed.txt"), "Not DGN template file.\nParameter name: options.TemplateFile");
  EXPECT_EQ(dgn("/no/SEED.DGN"), "Template file doesn't exist.\nParameter name: options.TemplateFile");
  EXPECT_EQ(dgn(""), "NotImplemented");
  // Whatever was refused above, by exception or by false, must not have left a file.
  EXPECT_TRUE(std::filesystem::is_empty(folder));
}
