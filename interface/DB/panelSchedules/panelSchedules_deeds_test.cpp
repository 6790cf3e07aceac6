// What can be done to the schedules of panels.
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/demand/ElectricalDemand.h"
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include "interface/DB/styles/Color.h"
#include "interface/DB/tables/TableCells.h"
#include "interface/DB/views/ViewSheet.h"
#include "interface/testing/electricDoer.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using Schedule = Ref<PanelScheduleView>;

// The tables of templates are views of this type, too. They have no panel, so they are passed over
// here.
static Schedule oneSchedule(Doer& d) {
  return d.one<PanelScheduleView>([](const Schedule& e) { return !e->IsPanelScheduleTemplate(); });
}
static Ref<PanelScheduleData> itsData(Doer& d) { return oneSchedule(d)->GetTableData(); }

// Makes what the deeds look for: a board with a lamp on a circuit, the schedule of that board, and
// a sheet for placedOnSheet. The circuit gives the first slots something to show and to write to.
static void addPanelSchedules(Doer& d) {
  const XYZ at = d.plot();
  const Thing board = placeElectric(d, kBoards, at);
  circuitFor(d, placeElectric(d, kLamps, at + XYZ(5, 0, 0)))->SelectPanel(board);
  PanelScheduleView::CreateInstanceView(d.document, board->get_Id());
  d.create()->NewViewSheet(nullptr);
}
// Places the schedule anew at each call. The deeds that move, exchange or split a placed schedule
// thus work on a fresh one, whatever was done before.
static Ref<PanelScheduleSheetInstance> placedOnSheet(Doer& d) {
  const auto schedule = oneSchedule(d);
  return PanelScheduleSheetInstance::Create(d.document, schedule->get_Id(), d.one<ViewSheet>());
}

// Pairs of a name and what is to be done. They keep no objects between them: each looks up or
// makes what it needs when it runs, as another may have deleted or changed it.
static const Deed toPanelSchedules[] = {
    {"PanelScheduleView.SetParamValue",
     [](Doer& d) { oneSchedule(d)->SetParamValue(SectionType::Body, 1, 1, d.name()); }},
    {"PanelScheduleView.GenerateInstanceFromTemplate",
     [](Doer& d) {
       const auto schedule = oneSchedule(d);
       const auto other = d.one<PanelScheduleTemplate>();
       schedule->GenerateInstanceFromTemplate(other->get_Id());
     }},
    {"PanelScheduleView.CreateInstanceView",
     [](Doer& d) {
       // This panel has a schedule already, so it gets a further one.
       const auto schedule = oneSchedule(d);
       PanelScheduleView::CreateInstanceView(d.document, schedule->GetPanel());
     }},
    {"PanelScheduleView.AddFontId",
     [](Doer& d) {
       const auto schedule = oneSchedule(d);
       schedule->AddFontId(d.name(), 0.01, New<Color>(0, 0, 0));
     }},
    {"PanelScheduleView.RefreshAllFontIds", [](Doer& d) { oneSchedule(d)->RefreshAllFontIds(); }},
    {"PanelScheduleData.IsSectionHidden",
     [](Doer& d) {
       const auto data = itsData(d);
       const auto section = SectionType(d.pick(4));
       data->UpdateIsSectionHidden(section, d.perhaps());
     }},
    {"PanelScheduleData.UpdateVerticalHeadersInSection",
     [](Doer& d) {
       const auto data = itsData(d);
       const auto section = d.perhaps() ? SectionType::Body : SectionType::Summary;
       data->UpdateVerticalHeadersInSection(section, d.perhaps());
     }},
    {"PanelScheduleData.UpdateCircuitTableForTemplate",
     [](Doer& d) {
       const auto data = itsData(d);
       // The choices are drawn in statements of their own. As arguments of a single call, their
       // order would be left to the compiler, and the same draws could give other values.
       const auto loads = PanelSchedulePhaseLoadType(d.pick(7));
       // Adding 1 keeps the table from being asked for no slots at all.
       const int slots = 1 + d.pick(12);
       data->UpdateCircuitTableForTemplate(loads, slots, d.perhaps());
     }},
    {"PanelScheduleData.UpdateCircuitTableForInstance",
     [](Doer& d) {
       const auto schedule = oneSchedule(d);
       const auto panel = d.document->get_Element(oneSchedule(d)->GetPanel());
       schedule->GetTableData()->UpdateCircuitTableForInstance(as<FamilyInstance>(panel));
     }},
    {"PanelScheduleData.UpdateLoadSummary",
     [](Doer& d) {
       const auto data = itsData(d);
       // Emptied first, so that the update has kinds to bring back. With a full list there might
       // be nothing for it to do.
       data->SetLoadClassifications({});
       data->UpdateLoadSummary();
     }},
    {"PanelScheduleData.AddLoadClassification",
     [](Doer& d) {
       const auto data = itsData(d);
       // The kind is made just before, under a new name, so it cannot be in the summary yet and is
       // not turned down as a duplicate.
       data->AddLoadClassification(ElectricalLoadClassification::Create(d.document, d.newName())->get_Id());
     }},
    {"PanelScheduleData.RemoveLoadClassification",
     [](Doer& d) {
       const auto data = itsData(d);
       // The index may lie beyond the last kind. RemoveLoadClassification then throws
       // ArgumentOutOfRangeException, as it does for index 6 when there are six kinds.
       data->RemoveLoadClassification(d.pick(8));
     }},
    {"PanelScheduleData.SummaryShowsGroups", [](Doer& d) { itsData(d)->set_SummaryShowsGroups(d.perhaps()); }},
    {"PanelScheduleData.ShowMultipleRowsForMultiphaseCircuits",
     [](Doer& d) { itsData(d)->set_ShowMultipleRowsForMultiphaseCircuits(d.perhaps()); }},
    {"PanelScheduleData.ShowSlotFromDeviceInsteadOfTemplate",
     [](Doer& d) { itsData(d)->set_ShowSlotFromDeviceInsteadOfTemplate(d.perhaps()); }},
    {"PanelScheduleTemplate.Create",
     [](Doer& d) {
       const auto configuration = PanelConfiguration(d.pick(3));
       PanelScheduleTemplate::Create(d.document, PanelScheduleType::Branch, configuration, d.name());
     }},
    {"PanelScheduleTemplate.SetTableData",
     [](Doer& d) {
       const auto own = d.one<PanelScheduleTemplate>();
       // The template takes a copy, so later changes to the schedule's data do not reach it.
       own->SetTableData(itsData(d));
     }},
    {"PanelScheduleSheetInstance.Create", [](Doer& d) { placedOnSheet(d); }},
    {"PanelScheduleSheetInstance.Origin",
     [](Doer& d) {
       const auto placed = placedOnSheet(d);
       placed->set_Origin(d.point());
     }},
    {"PanelScheduleSheetInstance.ScheduleId",
     [](Doer& d) {
       const auto placed = placedOnSheet(d);
       placed->set_ScheduleId(oneSchedule(d)->get_Id());
     }},
    {"PanelScheduleSheetInstance.SplitSegment",
     [](Doer& d) {
       const auto placed = placedOnSheet(d);
       // Goes down to 0, the one segment that a newly placed schedule has. Starting from 2, the
       // calls for 2 and 1 find no segment and return false, and the last one splits.
       for (int i = d.pick(3); i >= 0; --i) placed->SplitSegment(i);
     }},
};
// Ties the name, the setup and the deeds together. Nothing else here refers to it: making this
// object is all that is needed.
static const Subject panelSchedules("PanelSchedules", addPanelSchedules, toPanelSchedules);
