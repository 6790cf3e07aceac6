/*
 * Turns the one number that a grid line stores, its position, into curves on the face, and moves
 * it between its neighbours. Direction, face and order of the lines all come from the grid, so
 * moves are checked against the grid's own list. Moving by hand and unlocking leave the same
 * state, byHand without pinned, which regenerate keeps in step.
 */
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/repeated.h"
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

const CGDriver& CurtainGridLine::getGrid() const { return document().at<CGDriver>(gridId); }

ElementId CurtainGridLine::getCategoryId() const { return BuiltInCategory::OST_CurtainGridsWall; }

std::optional<geo::Curve> CurtainGridLine::getFullCurve() const {
  const CGDriver& grid = getGrid();
  const GridDirection way = grid.getDirection(isU);
  // Gaps between stretches are bridged: with stretches from 0 to 4 and from 6 to 10, the curve
  // runs from 0 to 10.
  const std::vector<geo::Interval> stretches = grid.getFace().stretches(way, position);
  if (stretches.empty()) return {};
  return grid.curveBetween(way.at(position, stretches.front().from), way.at(position, stretches.back().to));
}

std::vector<geo::Curve> CurtainGridLine::getSegments(bool removed, bool there) const {
  const CGDriver& grid = getGrid();
  std::vector<geo::Curve> segments;
  for (const Edge& e : grid.getEdgesOf(*this)) {
    const auto ends = grid.endsOf(e);
    // A gap is known by its line and the start of its edge. Asking for (true, false) gives just
    // the gaps, (false, true) just what stands; edges without ends give nothing.
    if (ends && (has(grid.lines(isU).gaps, id(), e.from) ? removed : there))
      segments.push_back(grid.curveBetween((*ends)[0], (*ends)[1]));
  }
  return segments;
}

void CurtainGridLine::moveTo(double to) {
  const CGDriver& grid = getGrid();
  const Arr<ElementId>& order = grid.lines(isU).order;
  const auto at = [&](int i) { return document().at<CurtainGridLine>(order[i]).position; };
  const auto [low, high] = grid.getSpan(isU);
  const int known = findInArr(order, id());
  // With lines at 3, 6 and 9, a copy sent to 7 stops at i = 1: its neighbours are 6 and 9, and it
  // goes in at index 2. The line already at index 1 has 3 and 9 as neighbours.
  int i = known;
  if (known < 0)  // a copy: it can go wherever there is room
    while (i + 1 < order.size() && at(i + 1) < to) ++i;
  const double before = known < 0 ? (i < 0 ? low : at(i)) : i > 0 ? at(i - 1) : low;
  const double behind = i + 1 < order.size() ? at(i + 1) : high;
  if (!(to > before + geo::kShortCurve && to < behind - geo::kShortCurve))
    throw InvalidOperationException("A grid line can only move between its neighbours.");
  position = to;
  byHand = true;
  pinned = false;
  // Only the object that the document itself holds enters the order. With kNone it belongs to no
  // place of the layout, and regenerate passes it by.
  if (known < 0 && document().find(id()) == this) {
    number = kNone;
    grid.write(isU).order.insertOne(id(), i + 1);
    tellOfNewPart(grid);
  }
  if (!grid.isUpright()) *document().edit(grid);  // cells at a slanted border may come or go
}

void CurtainGridLine::transform(const geo::Trf& by) {
  const CGDriver& grid = getGrid();
  const std::optional<geo::Curve> curve = getFullCurve();
  if (!curve) return;
  // Only the middle of the curve is carried along and read back as a position, so the line keeps
  // its direction whatever the transformation.
  const geo::Vec middle = curve->at((curve->start() + curve->end()) / 2).point;
  moveTo(grid.getDirection(isU).positionOf(grid.getFace().placeOf(by.point(middle))));
}

// Who locks a line of the layout gives it back to that; who frees it has it in his hands.
void CurtainGridLine::regenerate(ADocument& document) const {
  // The two flags should be opposites, and work is due only when they are equal. Locked and by
  // hand becomes laid out; after that the test stops further edits.
  if (number == kNone || byHand != pinned || !document.isModifiable()) return;
  document.edit(*this)->byHand = !pinned;
  *document.edit(getGrid());
  const Element* group = document.find(groupId);
  if (!group) return;
  for (ElementId id : group->getTwins(this->id()))  // now: the layout may have no place for this one
    if (const auto* twin = document.find<CurtainGridLine>(id); twin && twin->pinned != pinned)
      document.edit(*twin)->pinned = pinned;
}

}  // namespace Vantrel::Engine
