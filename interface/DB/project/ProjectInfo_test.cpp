/*
 * Tests what a document says of itself as a whole: its texts, its preview and starting views, the
 * picture in its file, the temporary display of masses and the active view. The fixture supplies a
 * document, and edits that belong to it are wrapped in changed(). Results are mostly read through
 * the interface, but the picture is read from the saved file and the display of masses from the
 * engine's view.
 */
#include "interface/DB/project/ProjectInfo.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/views/activeView.h"
#include "engine/views/DBView.h"
#include "engine/views/ViewKinds.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/document/ModelPath.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct ProjectAsAWhole : TestModel {};

// Goes through the texts as a table of getter and setter pairs. The name is handled apart, because
// the element has a second name that must stay untouched.
TEST_F(ProjectAsAWhole, HasANameAndPeople) {
  const Ref<ProjectInfo> info = document->get_ProjectInformation();
  // A name that was never set equals a default String. The texts cleared with null further down
  // are compared as std::string with "" instead.
  EXPECT_EQ(info->get_Name(), String()) << "nobody has named it";
  EXPECT_ANY_THROW(info->set_Name("Tower")) << "outside a transaction";
  const struct {
    const char* name;
    String (ProjectInfo::*get)() const;
    void (ProjectInfo::*set)(const String&);
  } texts[] = {
      {"Number", &ProjectInfo::get_Number, &ProjectInfo::set_Number},
      {"Status", &ProjectInfo::get_Status, &ProjectInfo::set_Status},
      {"IssueDate", &ProjectInfo::get_IssueDate, &ProjectInfo::set_IssueDate},
      {"Author", &ProjectInfo::get_Author, &ProjectInfo::set_Author},
      {"ClientName", &ProjectInfo::get_ClientName, &ProjectInfo::set_ClientName},
      {"Address", &ProjectInfo::get_Address, &ProjectInfo::set_Address},
  };
  changed([&] {
    info->set_Name("Tower");
    // Each text is set to its own label, so that crossed wires show: a get_Author that read the
    // status would give "Status" where "Author" is expected.
    for (const auto& text : texts) (*info.*text.set)(text.name);
  });
  EXPECT_EQ(info->get_Name(), String("Tower"));
  // The same object seen as an Element must keep its own name after the project was called
  // "Tower".
  EXPECT_EQ(Ref<Element>(info)->get_Name(), String("Project information")) << "the element's own";
  EXPECT_EQ(info->get_Parameter(BuiltInParameter::PROJECT_NAME)->AsString(), String("Tower"));
  for (const auto& text : texts) EXPECT_EQ((*info.*text.get)(), String(text.name));
  changed([&] {
    // Null has to be accepted and to clear the text, not to throw.
    for (const auto& text : texts) (*info.*text.set)(nullptr);
  });
  for (const auto& text : texts) EXPECT_EQ(std::string((*info.*text.get)()), "") << text.name;
  // The element belongs to the document for good: deleting it must report failure even inside a
  // change.
  EXPECT_FALSE(changed([&] { return document->Delete(info); }));
}

TEST_F(ProjectAsAWhole, SaysWhichViewsStandForIt) {
  const Ref<View> view = first<View>();
  const auto preview = document->GetDocumentPreviewSettings();
  const auto start = StartingViewSettings::GetStartingViewSettings(document);
  EXPECT_EQ(preview->get_PreviewViewId(), ElementId());
  // Both start out invalid, so the ids found later can only come from the change below.
  EXPECT_EQ(start->get_ViewId(), ElementId());
  EXPECT_TRUE(preview->IsViewIdValidForPreview(view->get_Id()));
  EXPECT_FALSE(start->IsAcceptableStartingView(level->get_Id()));
  changed([&] {
    preview->set_PreviewViewId(view->get_Id());
    preview->ForceViewUpdate(true);
    start->set_ViewId(view->get_Id());
    // A refused id must not disturb the valid one set before it: the preview is read again after
    // this change and still has to name the view.
    EXPECT_THROW(preview->set_PreviewViewId(level->get_Id()), ArgumentException);
    EXPECT_THROW(start->set_ViewId(ElementId(99999)), ArgumentException);
  });
  EXPECT_EQ(document->GetDocumentPreviewSettings()->get_PreviewViewId(), view->get_Id());
  EXPECT_TRUE(preview->get_IsViewUpdateForced());
  changed([&] { document->Delete(view); });
  // Deleting the view resets the setting that pointed to it, so no id of a missing element is left
  // behind. The wrapper obtained earlier sees this because it reads the engine's value at each
  // call.
  EXPECT_EQ(start->get_ViewId(), ElementId());
}

TEST_F(ProjectAsAWhole, IsSeenInItsFile) {
  // The process id keeps test runs that share a temporary directory from writing to the same file.
  const std::string path = testing::TempDir() + "preview" + std::to_string(getpid()) + ".tarsil";
  const auto preview = [&] {
    // Opens the file in a fresh document each time, so the picture is what was stored and not what
    // the open document holds in memory.
    eng::ADocument stored(host);
    eng::DocumentFile::open(stored, path);
    return stored.file.preview;
  };
  changed([&] { newWall(); });
  const auto options = New<SaveAsOptions>();
  // The test saves to this path twice with SaveAs, and the second time the file is already there.
  options->set_OverwriteExistingFile(true);
  document->SaveAs(path, options);
  EXPECT_EQ(preview(), "") << "nobody has chosen a view";
  const Ref<View> view = first<View>();
  options->set_PreviewViewId(view->get_Id());
  document->SaveAs(path, options);
  const std::string once = preview();
  // The first four bytes of the PNG signature are enough to tell that a picture was stored.
  EXPECT_TRUE(once.starts_with("\x89PNG"));
  changed([&] { document->GetDocumentPreviewSettings()->set_PreviewViewId(view->get_Id()); });
  document->Save();
  // The view was first given by the save options and now by the document's settings. With the
  // model unchanged, both ways must give the same bytes.
  EXPECT_TRUE(preview() == once);
  // Another wall changes what the view shows, so a picture kept from the last save would be
  // noticed here.
  changed([&] { newWall({0, 5, 0}, {30, 9, 0}); });
  document->Save();
  EXPECT_TRUE(preview() != once && preview().starts_with("\x89PNG"));
  std::filesystem::remove(path);
}

TEST_F(ProjectAsAWhole, ShowsMassesForAWhile) {
  const auto family = document->native().only<eng::Family>();
  const Ref<View> view = first<View>();
  // With its family moved to the mass category, the door placed next counts as a mass, and no mass
  // family has to be built.
  changed([&] { document->native().edit(*family)->category = BuiltInCategory::OST_Mass; });
  const Ref<FamilyInstance> mass = changed([&] { return newDoor(newWall(), {4, 0, 0}); });
  const auto masses = document->get_Settings()->get_Categories()->get_Item(BuiltInCategory::OST_Mass);
  changed([&] { masses->set_Visible(view, false); });
  // Reaches into the engine directly and therefore brings its own call(), which the interface's
  // methods otherwise supply.
  const auto isShown = [&] { return call([&] { return engine(view).shows(mass->native()); }); };
  EXPECT_FALSE(isShown());
  using enum MassDisplayTemporaryOverrideType;
  // The category is hidden in the view, so only the override can make the mass visible. It is set
  // outside changed(), unlike the visibility above, and going back to the view's settings hides
  // the mass again.
  document->set_MassDisplayTemporaryOverride(ShowMassFormAndFloors);
  EXPECT_TRUE(isShown());
  EXPECT_EQ(document->get_MassDisplayTemporaryOverride(), ShowMassFormAndFloors);
  document->set_MassDisplayTemporaryOverride(ShowMassByViewSettings);
  EXPECT_FALSE(isShown());

  EXPECT_FALSE(document->get_ActiveView());
  call([&] { eng::setActiveView(engine(view)); });
  EXPECT_EQ(document->get_ActiveView()->get_Id(), view->get_Id());
  // The active view belongs to one document: another project has none, although a view is active
  // in the first.
  EXPECT_FALSE(newProject()->get_ActiveView());
}
