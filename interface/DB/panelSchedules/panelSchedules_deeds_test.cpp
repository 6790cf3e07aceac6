// What can be done to the schedules of panels.
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/electricDoer.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using Schedule = Ref<PanelScheduleView>;

static Schedule oneSchedule(Doer& d) {
  return d.one<PanelScheduleView>([](const Schedule& e) { return !e->IsPanelScheduleTemplate(); });
}
static Ref<PanelScheduleData> itsData(Doer& d) { return oneSchedule(d)->GetTableData(); }

static void addPanelSchedules(Doer& d) {
  const XYZ at = d.plot();
  const Thing board = placeElectric(d, kBoards, at);
  circuitFor(d, placeElectric(d, kLamps, at + XYZ(5, 0, 0)))->SelectPanel(board);
  PanelScheduleView::CreateInstanceView(d.document, board->get_Id());
  d.create()->NewViewSheet(nullptr);
}

static const Deed toPanelSchedules[] = {
    {"PanelScheduleView.SetParamValue",
     [](Doer& d) { oneSchedule(d)->SetParamValue(SectionType::Body, 1, 1, d.name()); }},
    {"PanelScheduleView.GenerateInstanceFromTemplate",
     [](Doer& d) {
       const auto schedule = oneSchedule(d);
       const auto other = d.one<PanelScheduleTemplate>();
       schedule->GenerateInstanceFromTemplate(other->get_Id());
     }},
    {"PanelScheduleData.IsSectionHidden",
     [](Doer& d) { itsData(d)->UpdateIsSectionHidden(SectionType::Summary, d.perhaps()); }},
    {"PanelScheduleData.SummaryShowsGroups", [](Doer& d) { itsData(d)->set_SummaryShowsGroups(d.perhaps()); }},
    {"PanelScheduleSheetInstance.Create",
     [](Doer& d) {
       const auto schedule = oneSchedule(d);
       PanelScheduleSheetInstance::Create(d.document, schedule->get_Id(), d.one<ViewSheet>());
     }},
};
static const Subject panelSchedules("PanelSchedules", addPanelSchedules, toPanelSchedules);
