#include "interface/DB/project/ProjectInfo.h"
#include "engine/views/DBView.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/View.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct ProjectAsAWhole : TestModel {};

TEST_F(ProjectAsAWhole, HasANameAndPeople) {
  const Ref<ProjectInfo> info = document->get_ProjectInformation();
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
    for (const auto& text : texts) (*info.*text.set)(text.name);
  });
  EXPECT_EQ(info->get_Name(), String("Tower"));
  EXPECT_EQ(Ref<Element>(info)->get_Name(), String("Project information")) << "the element's own";
  EXPECT_EQ(info->get_Parameter(BuiltInParameter::PROJECT_NAME)->AsString(), String("Tower"));
  for (const auto& text : texts) EXPECT_EQ((*info.*text.get)(), String(text.name));
  EXPECT_FALSE(changed([&] { return document->Delete(info); }));
}

TEST_F(ProjectAsAWhole, SaysWhichViewsStandForIt) {
  const Ref<View> view = first<View>();
  const auto preview = document->GetDocumentPreviewSettings();
  const auto start = StartingViewSettings::GetStartingViewSettings(document);
  EXPECT_EQ(preview->get_PreviewViewId(), ElementId());
  EXPECT_EQ(start->get_ViewId(), ElementId());
  EXPECT_TRUE(preview->IsViewIdValidForPreview(view->get_Id()));
  EXPECT_FALSE(start->IsAcceptableStartingView(level->get_Id()));
  changed([&] {
    preview->set_PreviewViewId(view->get_Id());
    preview->ForceViewUpdate(true);
    start->set_ViewId(view->get_Id());
    EXPECT_THROW(preview->set_PreviewViewId(level->get_Id()), ArgumentException);
    EXPECT_THROW(start->set_ViewId(ElementId(99999)), ArgumentException);
  });
  EXPECT_EQ(document->GetDocumentPreviewSettings()->get_PreviewViewId(), view->get_Id());
  EXPECT_TRUE(preview->get_IsViewUpdateForced());
  changed([&] { document->Delete(view); });
  EXPECT_EQ(start->get_ViewId(), ElementId());
}
