/*
 * Tries what an add-in sees of a model that two users share. The fixture puts a wall into the
 * document, shares it as a central file under the name anna and opens that file again as ben, so
 * both documents know the wall by the same id. The tests edit through anna's document and read
 * back through hers or ben's. Who is asking is decided by a user name in the host's options, so it
 * has to be switched before a call whose answer depends on it. Edits run inside changed(), which
 * also hands back what its lambda returns.
 */
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/worksharing/LocalCopy.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/worksharing/Workset.h"
#include "interface/DB/worksharing/WorksharingUtils.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct SharedModel : TestModel {
  // The process id keeps test processes that run side by side out of each other's folder; tests
  // within one process use the same path, which is why TearDown removes it.
  const std::filesystem::path folder = testing::TempDir() + "shared-model-" + std::to_string(getpid());
  // Made while the fixture is constructed, thus before SetUp shares the document: the wall goes
  // into the central file and ben's copy has it too.
  const Ref<Wall> wall = changed([&] { return newWall(); });
  Ref<Document> colleague;

  void SetUp() override {
    std::filesystem::create_directories(folder);
    as("anna");
    // A failure here ends SetUp, and the test body is then not run, so no test works with an empty
    // colleague.
    ASSERT_EQ(eng::share(document->native(), folder / "central.tarsil"), eng::Err::None);
    as("ben");
    colleague = application->OpenDocumentFile(String(folder / "central.tarsil"));
    as("anna");
  }
  void TearDown() override { std::filesystem::remove_all(folder); }
  // One name serves the whole host, not one document: it stays in force for both documents until
  // the next call.
  void as(const char* user) { host.service<eng::ApplicationOptions>().userName = user; }
};

TEST_F(SharedModel, ItsWorksetsAreFoundByKind) {
  EXPECT_TRUE(document->get_IsWorkshared());
  EXPECT_EQ(document->get_WorksharingCentralFilename(), String(folder / "central.tarsil"));
  EXPECT_EQ(colleague->get_PathName(), String("")) << "a copy without a file of its own";
  const Ref<WorksetTable> table = document->GetWorksetTable();
  const auto collector = New<FilteredWorksetCollector>(document);
  EXPECT_EQ(collector->ToWorksetIds().size(), 5u);
  // OfKind returns the collector itself, narrowed for good, so FirstWorkset below looks among user
  // worksets while the count of five was taken before.
  EXPECT_EQ(collector->OfKind(WorksetKind::UserWorkset), collector);
  const Ref<Workset> own = collector->FirstWorkset();
  ASSERT_TRUE(own);
  EXPECT_EQ(own->get_Id(), table->GetActiveWorksetId());
  EXPECT_EQ(own->get_Id(), wall->get_WorksetId());
  EXPECT_EQ(own->get_Id(), document->GetWorksetId(wall->get_Id()));
  EXPECT_EQ(own->get_Name(), String("Workset1"));
  EXPECT_TRUE(own->get_IsDefaultWorkset() && own->get_IsOpen() && own->get_IsVisibleByDefault());
  EXPECT_EQ(table->GetWorkset(own->get_UniqueId())->get_Id(), own->get_Id());
  // An id that names no workset gives an empty reference, not an exception, even if its number
  // belongs to an element, as the wall's does.
  EXPECT_FALSE(table->GetWorkset(WorksetId()));
  EXPECT_FALSE(table->GetWorkset(WorksetId(wall->get_Id().get_IntegerValue())));

  const auto others = New<FilteredWorksetCollector>(document);
  const auto filter = New<WorksetKindFilter>(WorksetKind::UserWorkset, true);
  EXPECT_TRUE(filter->get_Inverted());
  filter->set_IncludeStandaloneWorksetsOnly(true);
  others->WherePasses(filter);
  // The filter is disposed before the collector is first read, so the collector must not need it
  // any more.
  filter->Dispose();
  std::string names;
  for (const Ref<Workset>& w : others) names += std::string(w->get_Name()) + ".";
  EXPECT_EQ(names, "Others.Project Standards.");
  const auto ids = others->GetWorksetIdIterator();
  EXPECT_EQ(ids->get_Current(), WorksetId());
  // Before the first MoveNext the iterator stands on the invalid id. Two worksets passed, so two
  // steps succeed, the third fails, and only then is it done.
  EXPECT_TRUE(ids->MoveNext() && ids->MoveNext() && !ids->MoveNext() && ids->IsDone());
  others->Dispose();
  EXPECT_THROW(others->FirstWorkset(), InvalidObjectException);
}

TEST_F(SharedModel, AnElementIsSortedByItsParameter) {
  eng::workIn(document->native(), "Facade");
  const Ref<Workset> facade = document->GetWorksetTable()->GetWorkset(
      document->GetWorksetTable()->GetActiveWorksetId());
  // The wall was made before Facade became the active workset, so it has to be moved there by its
  // parameter. On a level type the same parameter exists but is read-only.
  const Ref<Parameter> parameter = wall->get_Parameter(BuiltInParameter::ELEM_PARTITION_PARAM);
  EXPECT_FALSE(parameter->get_IsReadOnly());
  EXPECT_TRUE(level->get_LevelType()->get_Parameter(BuiltInParameter::ELEM_PARTITION_PARAM)->get_IsReadOnly());
  changed([&] {
    EXPECT_TRUE(parameter->Set(facade->get_Id().get_IntegerValue()));
    // A number that is no workset is refused by the return value, and the wall stays in the
    // workset set just before.
    EXPECT_FALSE(parameter->Set(wall->get_Id().get_IntegerValue())) << "no workset";
  });
  EXPECT_EQ(wall->get_WorksetId(), facade->get_Id());
  // Makes another workset the active one, so that Facade is not being worked in when it is closed.
  eng::workIn(document->native(), "Garden");
  eng::openWorkset(document->native(), "Facade", false);
  EXPECT_FALSE(facade->get_IsOpen());
  const auto settings = WorksetDefaultVisibilitySettings::GetWorksetDefaultVisibilitySettings(document);
  EXPECT_THROW(settings->SetWorksetVisibility(facade->get_Id(), false), ApplicationException) << "in no transaction";
  changed([&] { settings->SetWorksetVisibility(facade->get_Id(), false); });
  EXPECT_FALSE(settings->IsWorksetVisible(facade->get_Id()) || facade->get_IsVisibleByDefault());
  EXPECT_FALSE(WorksetDefaultVisibilitySettings::GetWorksetDefaultVisibilitySettings(newProject()));
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { settings->IsWorksetVisible(nullptr); }).get_ParamName(), "worksetId");
  // References taken earlier outlive the document, but using them afterwards throws.
  document->Close(false);
  EXPECT_THROW(facade->get_Name(), InvalidObjectException);
}

TEST_F(SharedModel, AddInsSeeWhoHasAnElement) {
  // Pinning the wall is what makes anna its owner; nobody asks for it explicitly.
  changed([&] { wall->set_Pinned(true); });
  String owner;
  EXPECT_EQ(WorksharingUtils::GetCheckoutStatus(document, wall->get_Id(), owner), CheckoutStatus::OwnedByCurrentUser);
  EXPECT_EQ(owner, String("anna"));
  const auto info = WorksharingUtils::GetWorksharingTooltipInfo(document, wall->get_Id());
  EXPECT_EQ(info->get_Creator(), String("anna"));
  EXPECT_TRUE(info->GetRequesters().empty());
  as("ben");
  EXPECT_EQ(WorksharingUtils::GetCheckoutStatus(colleague, wall->get_Id()), CheckoutStatus::OwnedByOtherUser);
  // Ben sees at once that the wall is taken, yet his copy counts as current, since anna has not
  // synchronised her change.
  EXPECT_EQ(WorksharingUtils::GetModelUpdatesStatus(colleague, wall->get_Id()), ModelUpdatesStatus::CurrentWithCentral);

  // In a project that is not shared the same questions get neutral answers, not exceptions.
  const Ref<Document> alone = newProject();
  const ElementId any = wrap<Element>(alone->native().only<eng::Level>())->get_Id();
  EXPECT_FALSE(alone->get_IsWorkshared());
  EXPECT_EQ(alone->get_WorksharingCentralFilename(), String(""));
  EXPECT_EQ(WorksharingUtils::GetCheckoutStatus(alone, any), CheckoutStatus::NotOwned);
  EXPECT_EQ(WorksharingUtils::GetModelUpdatesStatus(alone, any), ModelUpdatesStatus::CurrentWithCentral);
  EXPECT_EQ(WorksharingUtils::GetWorksharingTooltipInfo(alone, any)->get_Owner(), String(""));
}

TEST_F(SharedModel, AddInsHearOfSynchronisationsAndCanStopThem) {
  std::string heard;
  bool refuse = true;
  // Both handlers hold the locals by reference, so the test can change refuse between two
  // synchronisations.
  application->add_DocumentSynchronizingWithCentral([&](auto&, const auto& args) {
    heard += std::string(args->get_Location()) + "|" + std::string(args->get_Comments()) + "|";
    if (refuse) args->Cancel();
  });
  application->add_DocumentSynchronizedWithCentral(
      [&](auto&, const auto& args) { heard += Vantrel::nameOf(args->get_Status()) + "|"; });
  changed([&] { wall->set_Pinned(true); });
  const ElementId id = wall->get_Id();
  // A cancelled synchronisation leaves the central file without the change, so ben's copy is still
  // current. It is outdated only after the second one, as it is not reloaded here.
  EXPECT_EQ(eng::synchronize(document->native(), {}, "pinned").err, eng::Err::Cancelled);
  EXPECT_EQ(WorksharingUtils::GetModelUpdatesStatus(colleague, id), ModelUpdatesStatus::CurrentWithCentral);
  refuse = false;
  EXPECT_EQ(eng::synchronize(document->native(), {}, "pinned").err, eng::Err::None);
  EXPECT_EQ(WorksharingUtils::GetModelUpdatesStatus(colleague, id), ModelUpdatesStatus::UpdatedInCentral);
  // The closing event comes after a refusal too, so heard holds location, comment and status
  // twice, first with Cancelled, then with Succeeded.
  const std::string before = std::string(folder / "central.tarsil") + "|pinned|";
  EXPECT_EQ(heard, before + "Cancelled|" + before + "Succeeded|");
}

TEST_F(SharedModel, UsersAndStatusesHaveColours) {
  // The first call may have to create the settings and runs in a transaction; the second finds the
  // same element without one.
  const auto settings = changed(
      [&] { return WorksharingDisplaySettings::GetOrCreateWorksharingDisplaySettings(document); });
  EXPECT_EQ(WorksharingDisplaySettings::GetOrCreateWorksharingDisplaySettings(document)->get_Id(), settings->get_Id());
  const auto red = New<WorksharingDisplayGraphicSettings>(false, New<Color>(200, 0, 0));
  const WorksetId workset = wall->get_WorksetId();
  WorksharingDisplaySettings::Users removed;
  changed([&] {
    settings->SetGraphicOverrides(CheckoutStatus::NotOwned, red);
    settings->SetGraphicOverrides(ModelUpdatesStatus::UpdatedInCentral, red);
    settings->SetGraphicOverrides(workset, red);
    settings->SetGraphicOverrides("Anna", red);
    settings->SetGraphicOverrides("Ben", red);
    EXPECT_THROW(settings->SetGraphicOverrides(CheckoutStatus(3), red), ArgumentException);
    EXPECT_THROW(settings->SetGraphicOverrides(WorksetId(99999), red), ArgumentException);
    // User names are compared regardless of case: ANNA and anna both mean Anna, who is reported
    // once and as she was first written. Carla has no overrides and is not reported. A removed
    // user can get none until she is restored.
    settings->RemoveUsers(document, {"ANNA", "anna", "carla"}, removed);
    EXPECT_THROW(settings->SetGraphicOverrides("anna", red), ArgumentException);
  });
  EXPECT_EQ(removed, std::vector<String>{"Anna"});
  EXPECT_EQ(settings->GetAllUsersWithGraphicOverrides(), std::vector<String>{"Ben"});
  EXPECT_TRUE(settings->UserHasGraphicOverrides("BEN"));
  EXPECT_FALSE(settings->CanUserHaveOverrides("anna") || settings->CanUserHaveOverrides(""));
  for (const auto& given : {settings->GetGraphicOverrides(CheckoutStatus::NotOwned),
                            settings->GetGraphicOverrides(ModelUpdatesStatus::UpdatedInCentral),
                            settings->GetGraphicOverrides(workset), settings->GetGraphicOverrides("ben")}) {
    EXPECT_FALSE(given->get_IsApplied());
    EXPECT_EQ(given->get_LineColor()->get_Red(), 200);
    // Only one colour was given, and it is the line's. The fill is a lighter one: green goes from
    // 0 to 127, as (0 + 255) / 2 gives in whole numbers.
    EXPECT_EQ(given->get_FillColor()->get_Green(), 127);
  }
  EXPECT_TRUE(settings->GetGraphicOverrides(CheckoutStatus::OwnedByOtherUser)->get_IsApplied());
  // Counts users, not names: anna and Anna are one, and carla was never removed.
  EXPECT_EQ(changed([&] { return settings->RestoreUsers({"anna", "Anna", "carla"}); }), 1);
  EXPECT_TRUE(settings->GetRemovedUsers().empty());
}
