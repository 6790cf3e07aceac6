// What can be done to a project as a whole: what is said of it, where it lies, and how it begins.
#include "engine/site/PropertyLine.h"
#include "interface/DB/printing/PrintManager.h"
#include "interface/DB/printing/PrintSetup.h"
#include "interface/DB/printing/ViewSheetSetting.h"
#include "interface/DB/project/ProjectInfo.h"
#include "interface/DB/site/SiteLocation.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Three points that never lie on one line, as two are offset along different axes. From (10, 20,
// 0) with a = 1 and b = 3 they are (10, 20, 0), (40, 20, 1) and (10, 50, 3).
static std::vector<XYZ> hillAt(Doer& d, const XYZ& at) {
  const double a = d.number(0, 4), b = d.number(0, 4);
  return {at, at + XYZ(30, 0, a), at + XYZ(0, 30, b)};
}

// Prepares what the deeds below pick from: a further project location, a surface and a property
// line, the last two starting at the same point of one plot.
static void addProject(Doer& d) {
  const XYZ at = d.plot();
  d.document->get_ActiveProjectLocation()->Duplicate(d.newName());
  d.create()->NewTopographySurface(hillAt(d, at));
  const eng::geo::Vec corner = eng::geo::toVec(at);
  // A triangle with a base of 40 and a height of 30, so its area is 600. These are engine vectors
  // because the property line is created through the engine and not through the interface.
  const eng::geo::Vec land[]{corner, corner + eng::geo::Vec{40, 0, 0}, corner + eng::geo::Vec{30, 30, 0}};
  eng::PropertyLine::create(d.document->native(), eng::geo::CurveLoop::polygon(land));
}

// Each entry pairs a label with one action on the document. SETS covers plain setters on an
// element that can be picked by its type; the others are written out, since they go through the
// document, take several values or call something other than a setter.
static const Deed toProject[] = {
    {"ProjectInfo.Name", [](Doer& d) { d.one<ProjectInfo>()->set_Name(d.name()); }},
    SETS(ProjectInfo, Number, d.name()),
    SETS(ProjectInfo, Status, d.name()),
    SETS(ProjectInfo, IssueDate, d.name()),
    SETS(ProjectInfo, Author, d.name()),
    SETS(ProjectInfo, ClientName, d.name()),
    SETS(ProjectInfo, Address, d.name()),
    {"Document.ActiveProjectLocation",
     [](Doer& d) { d.document->set_ActiveProjectLocation(d.one<ProjectLocation>()); }},
    {"ProjectLocation.ProjectPosition",
     [](Doer& d) {
       const auto location = d.one<ProjectLocation>();
       // The numbers are drawn in a declaration, which is evaluated from left to right. As
       // arguments of one call they could be drawn in any order, and the same run of draws might
       // then put them in different places.
       const double east = d.number(0, 900), north = d.number(0, 900), up = d.number(0, 9), turn = d.number(0, 6);
       location->set_ProjectPosition(d.point(), New<ProjectPosition>(east, north, up, turn));
     }},
    SETS(ProjectLocation, Name, d.name()),
    {"ProjectLocation.Duplicate", [](Doer& d) { d.one<ProjectLocation>()->Duplicate(d.name()); }},
    {"SiteLocation.Latitude", [](Doer& d) { d.document->get_SiteLocation()->set_Latitude(d.number(-1, 1)); }},
    {"SiteLocation.Longitude", [](Doer& d) { d.document->get_SiteLocation()->set_Longitude(d.number(-3, 3)); }},
    {"SiteLocation.TimeZone", [](Doer& d) { d.document->get_SiteLocation()->set_TimeZone(d.pick(24)); }},
    {"DocumentPreviewSettings.PreviewViewId",
     [](Doer& d) { d.document->GetDocumentPreviewSettings()->set_PreviewViewId(d.one<ViewPlan>()->get_Id()); }},
    {"DocumentPreviewSettings.ForceViewUpdate",
     [](Doer& d) { d.document->GetDocumentPreviewSettings()->ForceViewUpdate(d.perhaps()); }},
    {"StartingViewSettings.ViewId",
     [](Doer& d) {
       // A plan is picked because the id must be that of a view: a level, for instance, is no
       // acceptable starting view.
       StartingViewSettings::GetStartingViewSettings(d.document)->set_ViewId(d.one<ViewPlan>()->get_Id());
     }},
    {"PrintSetup.SaveAs", [](Doer& d) { d.document->get_PrintManager()->get_PrintSetup()->SaveAs(d.name()); }},
    {"ViewSheetSetting.SaveAs",
     [](Doer& d) { d.document->get_PrintManager()->get_ViewSheetSetting()->SaveAs(d.name()); }},
    {"NewTopographySurface", [](Doer& d) { d.create()->NewTopographySurface(hillAt(d, d.point())); }},
    {"TopographySurface.AddPoints", [](Doer& d) { d.one<TopographySurface>()->AddPoints({d.point() + XYZ(1, 2, 3)}); }},
};
// Joins the label, the preparation and the table. It has to stand below toProject: objects like
// these are initialised in the order of their definition, so the table is complete when it is
// handed over.
static const Subject project("Project", addProject, toProject);
