/*
 * Opens every document kept in the folder of releases and checks that its level, wall and door
 * come in with the values they were made with. The second test makes such a document in one
 * transaction and saves it to that folder; it runs only on request. Names and numbers in the two
 * belong together: what one writes the other expects, so a change in either needs the same in the
 * other, while documents already kept still hold the old values.
 */
#include <filesystem>
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/testModel.h"
#include "sources.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

struct Releases : TestModel {};

// interface/releases/ keeps a small document of each release, saved by it: one level, and a wall of 30 feet with a
// door. All later versions open them. Until 0.1 is out, its document may be written anew:
//   build/interface_tests --gtest_also_run_disabled_tests --gtest_filter=Releases.DISABLED_KeepADocument
TEST_F(Releases, AreReadByThisVersion) {
  int files = 0;
  for (const auto& file : std::filesystem::directory_iterator(SOURCES "/interface/releases")) {
    SCOPED_TRACE(file.path());
    ++files;
    host.journal.push_back("opening");
    const Ref<Document> old = application->OpenDocumentFile(file.path().string());
    // The opening itself adds one entry to the journal, so the marker must be the last but one. A
    // warning told there would push it further back.
    EXPECT_EQ(host.journal[host.journal.size() - 2], "opening") << "without a warning";
    const eng::ADocument& model = old->native();
    const Ref<Wall> wall = wrap<Wall>(model.only<eng::VWall>());
    const Ref<FamilyInstance> door = wrap<FamilyInstance>(model.only<eng::FamilyInstance>());
    const Ref<Level> ground = wrap<Level>(model.only<eng::Level>());
    ASSERT_TRUE(wall && door && ground);
    EXPECT_EQ(ground->get_Name(), String("Ground"));
    EXPECT_EQ(ground->get_Elevation(), 2);
    EXPECT_DOUBLE_EQ(wall->native().getCurve()->length(), 30);
    // The sum of the two layers, 0.5 and 0.25.
    EXPECT_DOUBLE_EQ(wall->get_Width(), 0.75);
    EXPECT_EQ(wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->AsDouble(), 9);
    EXPECT_EQ(wall->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->AsString(), String("W 1, Stra\xc3\x9f"
                                                                                        "e"));
    EXPECT_EQ(door->get_Host()->get_Id(), wall->get_Id());
    EXPECT_EQ(door->get_Symbol()->get_Name(), String("36 x 84 in"));
    EXPECT_TRUE(old->Close(false));
  }
  // Without this an empty folder would pass, as the loop would check nothing.
  EXPECT_GT(files, 0);
}

TEST_F(Releases, DISABLED_KeepADocument) {
  eng::ADocument& small = host.newDocument();
  eng::Transaction t(small, "A wall with a door");
  t.start();
  const auto ground = small.add<eng::Level>();
  ground->name = "Ground";
  ground->elevation = 2;
  const auto type = small.add<eng::WallType>();
  type->name = "Two layers";
  type->layers = {{0.5, {}}, {0.25, {}}};
  const auto family = small.add<eng::Family>();
  family->name = "Door";
  family->category = BuiltInCategory::OST_Doors;
  const auto symbol = small.add<eng::FamilySymbol>();
  symbol->name = "36 x 84 in";
  symbol->familyId = family->id();
  const auto wall = small.add<eng::VWall>();
  // Drawn at the elevation of the level, 2, and 30 long, which the other test measures.
  wall->axis = eng::geo::Curve::line({0, 0, 2}, {30, 0, 2});
  wall->typeId = type->id();
  wall->levelId = ground->id();
  wall->height = 9;
  wall->mark =
      "W 1, Stra\xc3\x9f"
      "e";
  const auto door = small.add<eng::FamilyInstance>();
  door->typeId = symbol->id();
  door->hostId = wall->id();
  door->along = 12;
  // ASSERT leaves the test here, so a model whose commit fails is not written over the document
  // that is kept.
  ASSERT_EQ(t.commit(), eng::TransactionStatus::Committed);
  host.saveDocument(small, SOURCES "/interface/releases/0.1.tarsil");
}
