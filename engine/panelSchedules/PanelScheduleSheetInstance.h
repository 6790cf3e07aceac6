// A panel's schedule where it stands on a sheet. One schedule may stand on several, also in segments beside each other.
#pragma once
#include "engine/elements/Element.h"
#include "engine/placement/OnPaper.h"

namespace Vantrel::Engine {

class DBView;
class PanelScheduleView;
struct TablePieces;

class PanelScheduleSheetInstance : public ElementClass<PanelScheduleSheetInstance, Element>, public OnPaper {
public:
  FIELD(ElementId, scheduleId, {}, Link::DiesWith);
  FIELD(XYZ, origin, {}, Placed::Point);  // its upper left corner: it grows downwards
  FIELD(Arr<int>, firstRows);             // of all segments but the first, ascending

  static ElementId create(const PanelScheduleView& schedule, const DBView& sheet);
  const PanelScheduleView* getSchedule() const;
  void setScheduleId(ElementId id);  // refuses what is no schedule of a panel
  // Sets the second half of its rows beside it. False: it has fewer than two, or there is no such segment.
  bool splitSegment(int segment);

  ElementId getCategoryId() const override { return BuiltInCategory::OST_PanelScheduleGraphics; }
  geo::Extent getExtent() const override;
  void annotate(Notes& notes) const override;
  bool canBeMoved() const override { return true; }
  const char* whyNotCopied() const override { return "Place the schedule once more instead of copying it."; }
  const char* whyNotTurned() const override { return "A schedule stands upright on its sheet: it can only be moved."; }
private:
  TablePieces getPieces() const;
};

}  // namespace Vantrel::Engine
