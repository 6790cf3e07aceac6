/*
 * Places a panel's schedule on a sheet, cuts it into segments and draws it there. The placement
 * keeps only the schedule's id, its upper left corner and the rows where further segments begin;
 * the table itself is read from the schedule whenever size or drawing is asked. Extent and drawing
 * use the same pieces, so they agree.
 */
#include "engine/panelSchedules/PanelScheduleSheetInstance.h"
#include "engine/drawing/Notes.h"
#include "engine/geometry/box.h"
#include "engine/panelSchedules/PanelScheduleView.h"
#include "engine/solids/extent.h"
#include "engine/tables/drawTable.h"

namespace Vantrel::Engine {

ElementId PanelScheduleSheetInstance::create(const PanelScheduleView& schedule, const DBView& sheet) {
  if (sheet.getViewType() != ViewType::DrawingSheet)
    throw ArgumentException("Schedules can only be placed on sheets.", "DBView");
  const Edit<PanelScheduleSheetInstance> made = sheet.document().add<PanelScheduleSheetInstance>();
  // Through the setter, so that the schedule of a template is refused here too.
  made->setScheduleId(schedule.id());
  made->ownerViewId = sheet.id();
  // The origin is the upper left corner, so raising it by the table's height puts the lower left
  // corner at the sheet's zero point.
  made->origin = XYZ(0, sizeOfTable(schedule).v, 0);
  return made->id();
}

const PanelScheduleView* PanelScheduleSheetInstance::getSchedule() const {
  return document().find<PanelScheduleView>(scheduleId);
}
void PanelScheduleSheetInstance::setScheduleId(ElementId id) {
  const auto* schedule = document().find<PanelScheduleView>(id);
  if (!schedule || schedule->isPanelScheduleTemplate())
    throw ArgumentException("The element is no schedule of a panel.", "scheduleId");
  scheduleId = id;
}

TablePieces PanelScheduleSheetInstance::getPieces() const { return {1, firstRows}; }

bool PanelScheduleSheetInstance::splitSegment(int segment) {
  const PanelScheduleView* schedule = getSchedule();
  if (!schedule || segment < 0 || segment > firstRows.size()) return false;
  // The segment holds the rows from "from" up to, but without, "to". Row 0 has the titles, so
  // circuits begin at row 1.
  const int from = segment == 0 ? 1 : firstRows[segment - 1],
            to = segment == firstRows.size() ? 1 + schedule->getNumberOfCircuitRows() : firstRows[segment];
  if (to - from < 2) return false;
  Arr<int> rows;
  for (int i = 0; i <= firstRows.size(); ++i) {
    // The first half gets the odd row: rows 1 to 21 are cut at 1 + 22 / 2 = 12, which leaves 11
    // and 10. Putting the new start in at the segment's own index keeps the list ascending.
    if (i == segment) rows.appendOne(from + (to - from + 1) / 2);
    if (i < firstRows.size()) rows.appendOne(firstRows[i]);
  }
  firstRows = std::move(rows);
  return true;
}

geo::Extent PanelScheduleSheetInstance::getExtent() const {
  const PanelScheduleView* schedule = getSchedule();
  geo::Extent extent;
  // Without its schedule it has no size, and the extent stays empty.
  if (!schedule) return extent;
  const geo::Vec2 size = sizeOfTable(*schedule, getPieces());
  const geo::Vec upperLeft = geo::toVec(origin);
  extent.add(upperLeft);
  extent.add(upperLeft + geo::Vec{size.u, -size.v, 0});
  return extent;
}

void PanelScheduleSheetInstance::annotate(Notes& notes) const {
  const PanelScheduleView* schedule = getSchedule();
  if (!schedule || notes.isHidden(getCategoryId())) return;
  const geo::Vec2 size = sizeOfTable(*schedule, getPieces());
  // drawTable is given the lower left corner, hence the height taken off the origin.
  drawTable(*schedule, notes.paper, notes.at(geo::toVec(origin)) - geo::Vec2{0, size.v}, getPieces());
}

}  // namespace Vantrel::Engine
