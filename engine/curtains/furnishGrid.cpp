// Panels and mullions come with their lines, or when the host's type asks for them the first time. Later an empty place
// stays empty, and what hands have given another type keeps it.
#include <climits>
#include <numeric>
#include "engine/curtains/BarPlaces.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/frontPieces.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/repeated.h"
#include "engine/curtains/WallPanel.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/occupy.h"
#include "engine/document/wholes.h"

namespace Vantrel::Engine {

// Cells grow together where a segment between them is removed, as soon as they fill a rectangle.
std::vector<Cell> CGDriver::getMergedCells() const {
  std::vector<Cell> cells = getCells();
  if (u.gaps.empty() && v.gaps.empty()) return cells;
  // Cells are counted row by row: with two v lines there are three columns, and cell 4 lies in row
  // 1, column 1. The index arithmetic below depends on that order.
  const int columns = v.order.size() + 1, count = int(cells.size());
  std::vector<int> first(cells.size());
  std::iota(first.begin(), first.end(), 0);
  const auto root = [&](int cell) {
    // Each step also hangs the cell on its grandparent, which shortens the path for later calls
    // without changing the root.
    while (first[std::size_t(cell)] != cell)
      cell = first[std::size_t(cell)] = first[std::size_t(first[std::size_t(cell)])];
    return cell;
  };
  // The smaller root wins, so a group's root is its first cell in row order. For a rectangle that
  // is the corner where the merged cell starts.
  const auto join = [&](int a, int b) { first[std::size_t(std::max(root(a), root(b)))] = std::min(root(a), root(b)); };
  for (int i = 0; i < count; ++i) {
    const Cell& cell = cells[std::size_t(i)];
    // A gap in the line at which a cell begins joins it to the cell before that line; cells in the
    // first row or column begin at the border and have none.
    if (i >= columns && has(u.gaps, cell.u, cell.v)) join(i, i - columns);
    if (i % columns > 0 && has(v.gaps, cell.v, cell.u)) join(i, i - 1);
  }
  struct Extent {
    int cells = 0, row = 0, left = INT_MAX, right = 0;
  };
  std::vector<Extent> extents(cells.size());
  for (int cell = 0; cell < count; ++cell) {
    Extent& e = extents[std::size_t(root(cell))];
    ++e.cells;
    // Cells come in rising order, so the last one written leaves the group's last row here.
    e.row = cell / columns;
    e.left = std::min(e.left, cell % columns);
    e.right = std::max(e.right, cell % columns);
  }
  std::vector<Cell> merged;
  for (int cell = 0; cell < count; ++cell) {
    const int start = root(cell);
    const Extent& e = extents[std::size_t(start)];
    // A group is a rectangle when it fills its own bounds. With three columns, cells 0, 1, 3 and 4
    // give 4 == 2 * 2 and merge; 0, 1 and 3 give 3 against 4, and each stays a cell of its own.
    const bool isRectangle = e.cells == (e.row - start / columns + 1) * (e.right - e.left + 1);
    const Cell& own = cells[std::size_t(cell)];
    if (!isRectangle) merged.push_back(own);
    else if (start == cell) {
      const Cell& last = cells[std::size_t(e.row * columns + e.right)];
      merged.push_back({own.u, own.v, last.uEnd, last.vEnd});
    }
  }
  return merged;
}

// The grid's own id stands for its border, which counts as new until sides have been recorded.
bool CGDriver::isNew(ElementId line) const {
  return line == id() ? sides.empty() : !document().at<CurtainGridLine>(line).furnished;
}

// An inner segment is also new if it was bare the last time, so one that is put back gets its bar
// again. On the border, the first piece starts from the grid's id, which is not kept among the
// crossings; its side alone answers for it.
bool CGDriver::isNew(const Edge& edge) const {
  if (edge.border == Edge::Inner) return isNew(edge.line) || isNew(edge.from) || has(bare, edge.line, edge.from);
  const auto side = std::find_if(sides.begin(), sides.end(), [&](const KnownSide& s) { return s.number == edge.side; });
  return side == sides.end() || (!(edge.from == id()) && side->crossings.find(edge.from) == side->crossings.end());
}

template<class E> std::vector<const E*> CGDriver::standing() const {
  std::vector<const E*> all;
  for (const GridInstance* i : document().users<&GridInstance::gridId>(id()))
    if (const E* e = cast<E>(i)) all.push_back(e);
  return all;
}
std::vector<const CurtainPanel*> CGDriver::getPanels() const { return standing<CurtainPanel>(); }
std::vector<const Mullion*> CGDriver::getMullions() const { return standing<Mullion>(); }
std::vector<const WallPanel*> CGDriver::getWalls() const { return document().users<&WallPanel::gridId>(id()); }

// Needs no body: it is named only within decltype, to get the class from a pointer to its member.
template<class E, class Place> E ownerOf(Place E::*);

// Brings the elements of one class into line with the wanted places, then with a change of types.
// furnish replaces the served furniture only after the cells and the edges have both been filled,
// so both compare with the last state.
template<auto place, class Places>
void CGDriver::fill(ADocument& document, Places wanted, const Furniture& furniture) const {
  using E = decltype(ownerOf(place));
  const Furniture before = served;
  const std::vector<const E*> there = standing<E>();
  occupy(document, there, place, std::move(wanted), [&](const auto& where) {
    const ElementId typeId = furniture.typeFor(where);
    // A place gets something only if it has a type now and either had none before or is new. A bar
    // deleted by hand from an old line meets neither condition, so it does not come back.
    if (typeId == ElementId() || !(before.typeFor(where) == ElementId() || isNew(where))) return;
    const auto made = document.add<E>();
    made->gridId = id();
    (*made).*place = where;
    made->typeId = typeId;
    // Marks what came by rule; hasOwnBars takes an unpinned border bar for one chosen by hand.
    made->pinned = true;
    followWhole(*made, getWhole());
  });
  if (before == furniture) return;
  std::vector<ElementId> left;
  for (const E* e : there) {
    const ElementId was = before.typeFor(e->*place), now = furniture.typeFor(e->*place);
    // If the type goes from A to B, an element of type A becomes B and one that was given C stays
    // C. If it goes from A to none, only those of type A are removed.
    if (document.find(e->id()) != e || was == now || !(e->typeId == was)) continue;
    if (now == ElementId()) left.push_back(e->id());
    else document.edit(*e)->typeId = now;
  }
  if (!left.empty()) removeHere(document, left);
}

// Takes their cells out of those that are there for panels.
void CGDriver::leaveWalls(ADocument& document, std::vector<Cell>& cells) const {
  if (getWalls().empty()) return;
  // The empty callback means that a free cell gets no wall here. The walls are asked for again
  // below, so the cells taken out are those they have after this step.
  occupy(document, getWalls(), &WallPanel::cell, cells, [](const Cell&) {});
  std::vector<Cell> taken;
  for (const WallPanel* wall : getWalls()) taken.push_back(wall->cell);
  std::sort(taken.begin(), taken.end());
  std::erase_if(cells, [&](const Cell& c) { return std::binary_search(taken.begin(), taken.end(), c); });
}

// Looks for panels that still stand in cells about to be dropped, so it has to run before fill
// gets the reduced list. One warning for the host is enough, hence the return at the first hit.
void CGDriver::tellOfOpenings(ADocument& document, const Crossings& none) const {
  for (const CurtainPanel* p : getPanels())
    if (has(none, p->cell.u, p->cell.v) && areaOf(p->cell).empty()) {
      using Panels = BuiltInFailures::CurtainGridFamilyFailures;
      document.postFailure(FailureMessage(Panels::CannotCreateCurtainPanelInOpeningWarning).setFailingElement(hostId));
      return;
    }
}

void CGDriver::fillCells(ADocument& document, const Furniture& furniture) const {
  std::vector<Cell> cells = getMergedCells();
  if (!isUpright()) std::erase_if(cells, [&](const Cell& c) { return areaOf(c).empty(); });
  Crossings none;
  // A shorter list than the full grid means that cells were merged or dropped. What is left of the
  // full set is then recorded: if two cells merge, the second is noted and the first, where the
  // merged one starts, is not.
  if (cells.size() < std::size_t(u.order.size() + 1) * std::size_t(v.order.size() + 1)) {
    for (const Cell& c : getCells()) none[c.u].insert(c.v);
    for (const Cell& c : cells) none[c.u].erase(c.v);
  }
  if (!face_.openings.empty()) tellOfOpenings(document, none);
  // Comes after the vacant cells are worked out, so a cell filled by a wall does not count as
  // vacant.
  leaveWalls(document, cells);
  fill<&CurtainPanel::cell>(document, std::move(cells), furniture);
  if (!(vacant == none)) document.edit(*this)->vacant = none;
}

// Collects the mullions whose two ends lie within the bounds of the cell, including those of the
// next wall where this grid has left its border bars to it.
Arr<ElementId> CGDriver::barsAround(const Cell& cell) const {
  const auto [low, high] = cornersAround(areaOf(cell));
  const auto isHere = [low, high](geo::Vec2 p) {
    return std::min({p.u - low.u, high.u - p.u, p.v - low.v, high.v - p.v}) > -geo::kShortCurve;
  };
  std::vector<ElementId> all{id()}, found;  // lines between the cell's, too, where others have grown together with it
  for (const bool isU : {true, false}) {
    const Arr<ElementId>& order = lines(isU).order;
    // The border is not in the order, so it is found as -1: the range then begins at 0 or runs to
    // the last line. Otherwise the cell's closing line is included.
    const int first = findInArr(order, isU ? cell.u : cell.v), last = findInArr(order, isU ? cell.uEnd : cell.vEnd);
    for (int i = std::max(0, first); i < (last < 0 ? order.size() : last + 1); ++i) all.push_back(order[i]);
  }
  const BarPlaces& places = document().overview<BarPlaces>();
  for (ElementId line : all)
    for (ElementId crossing : all)
      places.eachAt(line, crossing, [&](ElementId id) {
        const auto* bar = document().find<Mullion>(id);
        const std::optional<Ends> ends = bar ? endsOf(bar->edge) : std::nullopt;
        // A bar found by its lines may still belong to a piece beyond the cell, so both of its
        // ends are tested.
        if (ends && isHere((*ends)[0]) && isHere((*ends)[1])) found.push_back(id);
      });
  for (const int end : {0, 1}) {
    // Only a cell that touches this end of the wall can be framed by the neighbour's bar.
    if (!((end ? cell.vEnd : cell.v) == id()) || !hasLeftBars(*this, end)) continue;
    const std::optional<FrontPiece> next = nextPiece(*this, end);
    if (!next) continue;
    const CGDriver& grid = *next->grid;
    const auto add = [&](ElementId bar) {
      const auto* m = document().find<Mullion>(bar);
      const std::optional<Ends> ends = m ? grid.endsOf(m->edge) : std::nullopt;
      // The neighbour has its own face coordinates, so its points go through space into those of
      // this face before they are compared.
      const auto isIt = [&](geo::Vec2 p) { return isHere(face_.placeOf(grid.face_.at(p))); };
      if (ends && std::ranges::all_of(*ends, isIt)) found.push_back(bar);
    };
    places.eachAt(grid.id(), grid.id(), add);
    for (const ElementId row : grid.u.order) places.eachAt(grid.id(), row, add);
  }
  // Lines are tried in both orders and the neighbour's are added, so a bar may turn up twice.
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
  Arr<ElementId> bars;
  for (ElementId bar : found) bars.appendOne(bar);
  return bars;
}

std::vector<const Element*> CGDriver::getFramed() const {
  std::vector<const Element*> framed;
  for (const CurtainPanel* p : getPanels())
    if (p->standsBetweenBars()) framed.push_back(p);
  for (const WallPanel* wall : getWalls()) framed.push_back(wall);
  return framed;
}

// They are renewed after the grid, and perhaps earlier than its new mullions, for which they ask.
void CGDriver::noteBars(const std::vector<const Element*>& framed) const {
  if (framed.empty()) return;
  BarPlaces& places = document().overview<BarPlaces>();
  for (const Mullion* m : getMullions()) places.changed(*m);
}

// Fills the edges first and records sides and bare pieces afterwards, because isNew reads the old
// records while fill runs.
void CGDriver::placeBars(ADocument& document, const Furniture& furniture) const {
  const bool hasBars = furniture.hasMullions() || !getMullions().empty();
  const std::vector<Edge> edges = hasBars ? getEdges() : std::vector<Edge>();
  fill<&Mullion::edge>(document, edges, furniture);
  noteBars(getFramed());

  Arr<KnownSide> border = sidesOf(face_);
  // Sides left to the next piece are not recorded; hasLeftBars reads their absence.
  border.removeIf([&](const KnownSide& s) { return !s.isU && leavesBars(*this, s.border == Edge::Last); });
  std::size_t inner = 0;
  for (const Edge& e : edges)
    if (e.border == Edge::Inner) ++inner;
    else if (!(e.from == id()))
      std::find_if(border.begin(), border.end(), [&](const KnownSide& s) {
        return s.number == e.side;
      })->crossings.insert(e.from);
  if (!same(border, sides)) document.edit(*this)->sides = border;

  Crossings none;
  // The full number of inner pieces: two u lines and one v line give 2 * 2 + 1 * 3 = 7. Only if
  // fewer exist is it worked out which are missing, each named by its line and the crossing it
  // starts from.
  if (const std::size_t rows = std::size_t(u.order.size()), columns = std::size_t(v.order.size());
      hasBars && inner < rows * (columns + 1) + columns * (rows + 1)) {
    for (const bool isU : {true, false})
      for (ElementId line : lines(isU).order) {
        kvx::set<ElementId>& pieces = none[line];
        pieces.insert(id());
        for (ElementId crossing : lines(!isU).order) pieces.insert(crossing);
      }
    for (const Edge& e : edges)
      if (e.border == Edge::Inner) none[e.line].erase(e.from);
    // Lines with all their pieces are dropped, so that a complete grid compares equal to an empty
    // record.
    for (auto line = none.begin(); line != none.end();)
      line = line->second.empty() ? none.erase(line) : std::next(line);
  }
  if (!(bare == none)) document.edit(*this)->bare = none;
}

// The order matters: fill compares with the served furniture and isNew asks whether lines are
// furnished, so both are updated only when cells and bars are done. Set earlier, new lines would
// stay empty.
void CGDriver::furnish(ADocument& document, const Furniture& furniture) const {
  fillCells(document, furniture);
  placeBars(document, furniture);
  if (!(served == furniture)) document.edit(*this)->served = furniture;
  for (const bool isU : {true, false})
    for (const CurtainGridLine* line : getLines(isU))
      if (!line->furnished) document.edit(*line)->furnished = true;
}

// Gives the id of what fills the cell afterwards: the same one if only the type changes, another
// if a panel becomes a wall or the reverse, and an invalid one if the filling is not of this grid
// or the type does not fit.
ElementId CGDriver::exchange(const Element& filling, const ElementType& type) const {
  const auto* panel = cast<CurtainPanel>(&filling);
  const auto* wall = cast<WallPanel>(&filling);
  if (!(panel && panel->gridId == id()) && !(wall && wall->gridId == id())) return {};
  const bool toWall = WallPanel::canBe(type) && WallPanel::canFill(*this, panel ? panel->cell : wall->cell);
  if (!toWall && !CurtainPanel::canBe(type)) return {};
  // It already is of the class that the type needs.
  if (toWall == bool(wall)) {
    document().edit(filling)->typeId = type.id();
    return filling.id();
  }
  const auto replace = [&](const auto& made, const Cell& cell) {
    made->gridId = id();
    made->cell = cell;
    made->typeId = type.id();
    document().remove({filling.id()});
    tellOfNewPart(*this);
    return made->id();
  };
  if (!toWall) return replace(document().add<CurtainPanel>(), Cell(wall->cell));
  const auto made = document().add<WallPanel>();
  made->unjoined = 3;  // it ends where its cell does
  return replace(made, Cell(panel->cell));
}

// By hand: where there is none yet.
std::vector<ElementId> CGDriver::addMullions(const CurtainGridLine& line, geo::Vec point, ElementId typeId,
                                             bool oneSegmentOnly) const {
  // A segment is known by the crossing line it starts from, so the one before the point picks the
  // segment meant by oneSegmentOnly.
  const ElementId before = lineBefore(!line.isU, face_.placeOf(point));
  std::vector<ElementId> made;
  std::vector<Edge> taken;
  for (const Mullion* m : getMullions())
    if (m->edge.line == line.id()) taken.push_back(m->edge);
  for (const Edge& e : getEdgesOf(line)) {
    if (has(lines(line.isU).gaps, line.id(), e.from) || (oneSegmentOnly && !(e.from == before))) continue;
    if (std::find(taken.begin(), taken.end(), e) != taken.end()) continue;
    // Unlike in fill, pinned is not set here, which is how hasOwnBars tells bars placed by hand.
    const auto mullion = document().add<Mullion>();
    mullion->gridId = id();
    mullion->edge = e;
    mullion->typeId = typeId;
    made.push_back(mullion->id());
    document().overview<BarPlaces>().changed(*mullion);  // others may be told at once whom they meet
  }
  // Opened for editing with nothing changed, so that panels and walls framed by bars are renewed
  // around the new ones.
  for (const Element* e : getFramed()) *document().edit(*e);
  tellOfNewPart(*this);
  return made;
}

}  // namespace Vantrel::Engine
