/*
 * Keeps the grid of one curtain host in step with its face and its type, and answers where its
 * cells, edges and panels lie. A commit runs through regenerate: the face is found and kept in
 * face_, stray lines are taken in or dropped, the layout lays u and then v lines, and last the
 * cells and edges are furnished. The queries read face_ and the ascending order of line ids, so
 * they hold what the last regeneration left. Wherever a line id is expected, the grid's own id
 * stands for the border of the face. Changes by hand go into order and gaps, and the next layout
 * works around them.
 */
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/curtains/frontPieces.h"
#include "engine/curtains/gridFaces.h"
#include "engine/curtains/GridSurroundings.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/repeated.h"
#include "engine/document/ADocument.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/occupy.h"
#include "engine/families/FamilySymbol.h"
#include "engine/repeats/Repeating.h"

namespace Vantrel::Engine {

using geo::Vec2;

// The host holds no list of its grids: they are found as its users through hostId. A plain host
// gives an empty vector, and the index in get counts in the order of these users.
std::vector<const CGDriver*> CGDriver::gridsOf(const Element& host) {
  return host.document().users<&CGDriver::hostId>(host.id());
}

// Asks of each grid of the same host whether the element that its face belongs to goes. One grid
// without a reference is enough to answer no, for then the face is the host's own.
bool CGDriver::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  return std::ranges::all_of(gridsOf(document().at<Element>(hostId)), [&](const CGDriver* grid) {
    return !grid->reference.path.empty() && goes(grid->reference.path[0]);
  });
}

// A host without grids is refused first, whatever the index. With two grids, 0 and 1 are accepted,
// and -1 and 2 throw.
const CGDriver& CGDriver::get(const Element& host, int index) {
  const std::vector<const CGDriver*> grids = gridsOf(host);
  if (grids.empty()) throw InvalidOperationException("The host object might be a non-curtain host.");
  if (index < 0 || index >= int(grids.size())) throw InvalidOperationException("Can not get CurtainGridDriver!");
  return *grids[std::size_t(index)];
}

// Null when the host is gone or its type has no curtain rules. That is how regenerate tells a host
// that has become plain from one whose face alone is lost.
const CurtainRules* CGDriver::getRules() const {
  const Element* host = document().find(hostId);
  return host ? CurtainRules::of(document().find(host->typeId)) : nullptr;
}

static void warn(ADocument& document, const FailureDefinitionId& what, ElementId about) {
  FailureMessage message(what);
  document.postFailure(message.setFailingElement(about));
}

// Outside of a transaction all is as the last one has left it: nothing is to be changed then.
void CGDriver::regenerate(ADocument& document) const {
  const CurtainRules* rules = getRules();
  // Without rules no face is looked for, so a plain host ends in the removal below even if its
  // face is still there.
  const std::optional<GridFace> face = rules ? gridFaceOf(*this) : std::nullopt;
  // Done before the test for a transaction, as face_ is mutable and no field: getSpan, areaOf and
  // the other queries need it in a document that is merely open, too.
  if (face) face_ = *face, numberSides(face_, sides);
  document.overview<GridSurroundings>();  // from now on it hears of them
  if (!document.isModifiable()) return;
  // The rules are there and the face may still turn up, so the grid is left untouched. Removing it
  // now would lose its lines and panels.
  if (!face && rules && document.overview<GridSurroundings>().mayFindItsFace(*this)) return;
  if (!face) {  // its host is a plain one now, or the face is gone
    if (rules && cast<CurtaSystem>(document.find(hostId)))
      warn(document, BuiltInFailures::CurtainGridFamilyFailures::CurtainSystemCouldnotReacquireFaces, hostId);
    // Says so just when something is lost that the rules could not make again; a grid as the
    // layout made it goes silently.
    if (!rules && hasHandiwork()) warn(document, BuiltInFailures::LooseDimensionFailures::LooseCurtainWallData, hostId);
    // The grid removes itself here, so nothing that edits it may come after this.
    document.remove({id()});
    return;
  }
  // The angles must be settled before lines are laid, since they decide the direction in which
  // positions and spans are measured.
  settleOnFace(document);
  // Comes before the layout because layLines starts from order: a line that is missing there would
  // be neither kept nor removed by it.
  takeInLines(document);
  layLines(document, true, rules->u);
  layLines(document, false, rules->v);
  // Symbols that the document no longer has are taken out of the furniture first, so no place is
  // filled with one of them.
  furnish(document, rules->furniture.without([&](ElementId id) { return !document.find<FamilySymbol>(id); }));
}

void CGDriver::settleOnFace(ADocument& document) const {
  if (face_.bend && (uAngle != 0 || vAngle != 0)) {  // its lines would leave the face
    warn(document, BuiltInFailures::CurtainWallFailures::CurtainGridFaceCannotBeReparamForGridRotation, hostId);
    // Both angles go back to zero, even if just one of them was turned.
    const Edit<CGDriver> self = document.edit(*this);
    self->uAngle = self->vAngle = 0;
  }
  // Written only when the set differs, so a regeneration that finds the same openings makes no
  // edit.
  if (const kvx::set<ElementId> now = document.overview<GridSurroundings>().around(*this); !(now == besideIds))
    document.edit(*this)->besideIds = now;
}

// What the type of another host would not make again.
bool CGDriver::hasHandiwork() const {
  // The rules pin what they make, so an unpinned line, panel or mullion is a sign of hands.
  // Removed segments and walls in cells count as well, whatever their pins say.
  const auto isFree = [](const auto* e) { return !e->pinned; };
  for (const bool isU : {true, false}) {
    const std::vector<const CurtainGridLine*> all = getLines(isU);
    if (!lines(isU).gaps.empty() || std::any_of(all.begin(), all.end(), isFree)) return true;
  }
  const std::vector<const GridInstance*> all = document().users<&GridInstance::gridId>(id());
  return std::any_of(all.begin(), all.end(), isFree) || !getWalls().empty();
}

// --- lines

GridLines& CGDriver::write(bool isU) const {
  // Asking for the lines here already opens the grid for an edit. That is why layLines compares
  // order and laid first and calls this only for a difference.
  CGDriver& self = *document().edit(*this);
  return isU ? self.u : self.v;
}

// Gives them in ascending position, as order keeps them. lineBefore, addLine and takeInLines rely
// on that when they look for a neighbour.
std::vector<const CurtainGridLine*> CGDriver::getLines(bool isU) const {
  std::vector<const CurtainGridLine*> all;
  for (ElementId id : lines(isU).order) all.push_back(&document().at<CurtainGridLine>(id));
  return all;
}

// The last line that lies strictly before the place, or the grid's own id if there is none. With
// lines at 5, 10 and 15, a place at 12 gives the line at 10, and a place at 3 gives the border.
ElementId CGDriver::lineBefore(bool isU, Vec2 place) const {
  const double at = getDirection(isU).positionOf(place);
  ElementId before = id();
  for (const CurtainGridLine* line : getLines(isU))
    if (line->position < at) before = line->id();
  return before;
}

static bool liesOn(const CurtainGridLine& line, double at) { return std::abs(line.position - at) < geo::kShortCurve; }

// When two people have drawn lines at the same time, the order is that of one of them. The other's lines take their
// place in it, unless there is a line already.
void CGDriver::takeInLines(ADocument& document) const {
  const std::vector<const CurtainGridLine*> all = document.users<&CurtainGridLine::gridId>(id());
  // A quick way out for the usual case: as many lines name this grid as both orders hold. With
  // five lines and orders of two and two, one is a stray.
  if (int(all.size()) == u.order.size() + v.order.size()) return;
  std::vector<ElementId> left;
  for (const CurtainGridLine* line : all) {
    if (findInArr(lines(line->isU).order, line->id()) >= 0) continue;
    // Read anew for each stray, as the one before may have been inserted and now counts as a
    // neighbour.
    const std::vector<const CurtainGridLine*> known = getLines(line->isU);
    const auto isThere = [&](const CurtainGridLine* other) { return liesOn(*other, line->position); };
    // A stray stays only if hands have drawn or moved it, there is room for one more, and no line
    // is there yet. One of the layout is dropped, as layLines makes its own.
    if (!line->byHand || int(known.size()) >= LineLayout::kMostLines ||
        std::any_of(known.begin(), known.end(), isThere)) {
      left.push_back(line->id());
      continue;
    }
    // It goes in front of the first line that lies further on. With 5, 10 and 15, a stray at 12
    // gets index 2, and without a line behind it the index is the size, which appends it.
    const auto behind = std::find_if(known.begin(), known.end(),
                                     [&](auto* other) { return other->position > line->position; });
    write(line->isU).order.insertOne(line->id(), int(behind - known.begin()));
    const auto taken = document.edit(*line);
    // It counts as freely drawn from now on. If it kept a number, layLines could take it for the
    // moved line of a mark in this grid's own layout.
    taken->number = CurtainGridLine::kNone;
    taken->furnished = false;
  }
  // Removed together after the loop, since the loop still walks over pointers to these lines.
  if (!left.empty()) removeHere(document, left);
}

// A new line divides the segments of those that it crosses: where one is removed, both halves are.
static void stayOpen(Crossings& gaps, ElementId before, ElementId made, FunctionRef<bool(ElementId line)> does) {
  // A gap is named by the crossing line at which the segment begins. If the segment from a to b is
  // removed and m comes between them, the set {a} must become {a, m}, or the half from m on would
  // reappear.
  for (auto& [line, crossings] : gaps)
    if (crossings.find(before) != crossings.end() && does(line)) crossings.insert(made);
}

// A line of the layout keeps its id as long as the layout asks for its number. One that hands have moved stays where it
// is; when it comes to lie outside, the layout has its number again.
void CGDriver::layLines(ADocument& document, bool isU, const LineLayout& rule) const {
  // Refers to the field itself, not to a copy: it holds the last layout until order and laid are
  // written at the very end, and the steps between compare with it.
  const GridLines& now = lines(isU);
  const auto [low, high] = getSpan(isU);
  std::vector<const CurtainGridLine*> kept, all = getLines(isU);
  std::map<int, const CurtainGridLine*> ruled;
  kvx::set<int> laid, outside;
  // Lines of the rule are sorted by their number, to be found again by their mark. Lines of hands
  // are kept if they lie inside by more than a short curve; the others get into no list but
  // outside, and so end up among the gone.
  for (const CurtainGridLine* line : all)
    if (!line->byHand) ruled[line->number] = line;
    else if (line->position > low + geo::kShortCurve && line->position < high - geo::kShortCurve) kept.push_back(line);
    else {
      using Lines = BuiltInFailures::CurtainWallFailures;
      // A drawn line without a number is lost for good. One that came from the layout gives its
      // number back, and the layout puts it in its old place again if that still lies within the
      // span.
      warn(document,
           line->number == CurtainGridLine::kNone ? Lines::GridOutsideWall : Lines::GridlinesOutsideWillBeRedependent,
           hostId);
      outside.insert(line->number);
    }
  // A copy, because kept grows in the loop below and a mark is to be compared with the lines of
  // hands alone.
  const std::vector<const CurtainGridLine*> byHand = kept;
  bool isCovered = false;
  for (const Spacing::Line& mark : rule.lay(low, high, now.justification, now.offset)) {
    // Noted even if the mark is skipped below. If the number of a line that hands have removed
    // were missing from laid, the next regeneration would take it for new and lay it again.
    laid.insert(mark.number);
    const auto known = ruled.find(mark.number);
    const CurtainGridLine* line = known == ruled.end() ? nullptr : known->second;
    // The line of hands wins the place. A line of the layout that had this number is then not
    // kept, which is what the overlap warning tells of.
    if (std::any_of(byHand.begin(), byHand.end(), [&](auto* other) { return liesOn(*other, mark.at); })) {
      isCovered |= line != nullptr;  // it gives way
      continue;
    }
    if (!line) {
      // With 5, 10 and 15 laid and the line at 10 deleted, its number is in laid but not in ruled,
      // so it stays away. If the wall grows past 20, the number of that mark is not in laid, and a
      // line is made.
      const bool wasLaid = now.laid.find(mark.number) != now.laid.end();
      if (wasLaid && outside.find(mark.number) == outside.end()) continue;  // hands have moved it or taken it away
      const auto made = document.add<CurtainGridLine>();
      made->gridId = id();
      made->isU = isU;
      made->number = mark.number;
      made->pinned = true;  // as all that the type's rules have made
      line = &*made;
    }
    // Lines that stay where they are get no edit, so the panels beside them need no renewal.
    if (line->position != mark.at) document.edit(*line)->position = mark.at;
    kept.push_back(line);
  }
  // Lines of hands were put in first and the marks after them, so they have to be merged by
  // position before order is taken from them.
  std::sort(kept.begin(), kept.end(), [](auto* a, auto* b) { return a->position < b->position; });
  Arr<ElementId> order;
  for (const CurtainGridLine* line : kept) order.appendOne(line->id());
  std::vector<ElementId> gone;
  // Lines that were made just now are not in all, so they cannot be counted among the gone.
  for (const CurtainGridLine* line : all)
    if (std::find(kept.begin(), kept.end(), line) == kept.end()) gone.push_back(line->id());
  if (isCovered) warn(document, BuiltInFailures::CurtainWallFailures::GridlinesOverlap, hostId);
  // Has to run before the removal and before order is written: it looks at the mullions on the
  // lines that go, and compares with the old order.
  tellOfLines(document, isU, kept, gone);
  if (!gone.empty()) removeHere(document, gone);
  // Where a wall has grown, the layout's lines cross it; what hands have drawn in some panes stays in these.
  const auto isDrawn = [&](ElementId id) {
    const auto* line = document.find<CurtainGridLine>(id);
    return line && line->number == CurtainGridLine::kNone;
  };
  // Goes through the lines in ascending order, so that a gap passes over several new ones: the
  // first takes it from the line before it, the second from the first. New is what the old order
  // does not hold, hence order is written after this.
  if (!lines(!isU).gaps.empty())
    for (int i = 0; i < order.size(); ++i)
      if (findInArr(now.order, order[i]) < 0)
        stayOpen(write(!isU).gaps, i > 0 ? order[i - 1] : id(), order[i], isDrawn);
  if (!(now.order == order)) write(isU).order = order;
  if (!(now.laid == laid)) write(isU).laid = laid;
}

// What may surprise somebody who has changed the wall or its type, not the lines themselves.
void CGDriver::tellOfLines(ADocument& document, bool isU, const std::vector<const CurtainGridLine*>& kept,
                           const std::vector<ElementId>& gone) const {
  using Lines = BuiltInFailures::CurtainWallFailures;
  // Still the order from before this layout, as layLines writes the new one later.
  const Arr<ElementId>& order = lines(isU).order;
  int last = -1;
  bool isInOrder = true;
  // Walks the new sequence and looks up each old index; new lines have none and are passed over.
  // If old a, b, c now come as b, a, c, the indices are 1, 0, 2, and the step from 1 to 0 gives
  // the warning.
  for (const CurtainGridLine* line : kept)
    if (const int before = findInArr(order, line->id()); before >= 0)
      isInOrder = isInOrder && before > last, last = before;
  if (!isInOrder) warn(document, Lines::GridOutOfOrder, hostId);
  bool carriesOwn = false;
  for (ElementId id : gone)
    document.elements().eachUser(id, [&](const Element& user, const Field&) {
      // The users of a line include mullions that merely end at it. Those that stand on it and are
      // not pinned are the ones meant.
      const auto* mullion = cast<Mullion>(&user);
      carriesOwn |= mullion && mullion->edge.line == id && !mullion->pinned;
    });
  if (carriesOwn) warn(document, Lines::MullionsWillBeDeleted, hostId);
}

// Compares gaps, justification, offset and both angles, but not order or laid. The state must be
// of this class, as the cast does not check it.
bool CGDriver::isLike(const Element& state) const {
  const auto& other = static_cast<const CGDriver&>(state);
  const auto isNear = [](double a, double b) { return std::abs(a - b) <= geo::kEqual; };
  return u.isFitLike(other.u) && v.isFitLike(other.v) && isNear(uAngle, other.uAngle) && isNear(vAngle, other.vAngle);
}
// Copies just what isLike compares, so that both agree afterwards. If one of them gets another
// field, the other needs it too.
void CGDriver::becomeLike(const Element& state) const {
  for (const bool isU : {true, false}) {
    const GridLines& wanted = static_cast<const CGDriver&>(state).lines(isU);
    GridLines& mine = write(isU);
    mine.gaps = wanted.gaps;
    mine.justification = wanted.justification;
    mine.offset = wanted.offset;
  }
  const auto& other = static_cast<const CGDriver&>(state);
  const Edit<CGDriver> self = document().edit(*this);
  self->uAngle = other.uAngle, self->vAngle = other.vAngle;
}

// Opens each repeating element that uses the host for an edit without changing a value, which
// marks it as touched. They are collected first, so that no edit happens during the walk over the
// users.
void tellOfNewPart(const CGDriver& grid) {
  std::vector<const Element*> all;
  grid.document().elements().eachUser(grid.hostId, [&](const Element& user, const Field&) {
    if (cast<Repeating>(&user)) all.push_back(&user);
  });
  for (const Element* e : all) *grid.document().edit(*e);
}

// The point is brought onto the face and measured across the lines. Then come the checks, before
// anything is written: a refused call leaves the grid as it was.
ElementId CGDriver::addLine(bool isU, geo::Vec point, bool oneSegmentOnly) const {
  const Vec2 place = face_.placeOf(point);
  const double at = getDirection(isU).positionOf(place);
  const std::vector<const CurtainGridLine*> all = getLines(isU);
  const auto [low, high] = getSpan(isU);
  // Put as a negated range, so that a position that is no number is refused too. On a span from 0
  // to 20, a line at 0 or 20 would leave a cell without width.
  if (!(at > low + geo::kShortCurve && at < high - geo::kShortCurve) ||
      std::any_of(all.begin(), all.end(), [&](auto* line) { return liesOn(*line, at); }))
    throw ArgumentException("", "");
  if (int(all.size()) >= LineLayout::kMostLines)
    throw InvalidOperationException("The grid has as many lines as it can have.");
  const auto line = document().add<CurtainGridLine>();
  line->gridId = id();
  line->isU = isU;
  line->byHand = true;
  line->position = at;
  const auto behind = std::find_if(all.begin(), all.end(), [&](auto* other) { return other->position > at; });
  GridLines& mine = write(isU);
  // Here each crossing line with a gap at this place keeps both halves open, also one of the
  // layout. layLines does so for drawn lines alone.
  if (!lines(!isU).gaps.empty())
    stayOpen(write(!isU).gaps, behind == all.begin() ? id() : (*std::prev(behind))->id(), line->id(),
             [](ElementId) { return true; });
  mine.order.insertOne(line->id(), int(behind - all.begin()));
  if (oneSegmentOnly) {
    // The line runs over the whole grid, and what is not wanted is removed. With crossing lines at
    // 4 and 8 and a point at 5, the starts are border, 4 and 8; the one at 4 is taken out, and
    // gaps at the border and at 8 remain.
    kvx::set<ElementId>& gaps = mine.gaps[line->id()];
    gaps.insert(id());
    for (ElementId crossing : lines(!isU).order) gaps.insert(crossing);
    gaps.erase(lineBefore(!isU, place));
    // Without crossing lines the one segment is the whole line. An empty set must not stay, as
    // hasHandiwork and isFitLike would take the entry for a removed segment.
    if (gaps.empty()) mine.gaps.erase(line->id());
  }
  tellOfNewPart(*this);
  return line->id();
}

// The segment is named by the crossing line before the point, or by the grid's id when it begins
// at the border. A point beside the line is refused before anything is written.
void CGDriver::changeSegment(const CurtainGridLine& line, geo::Vec point, bool remove) const {
  const Vec2 place = face_.placeOf(point);
  if (!liesOn(line, getDirection(line.isU).positionOf(place))) throw ArgumentException("", "");
  const ElementId crossing = lineBefore(!line.isU, place);
  GridLines& mine = write(line.isU);
  if (remove) {
    kvx::set<ElementId>& gaps = mine.gaps[line.id()];
    gaps.insert(crossing);
    // Counts the segments that lie on the face, so a line is reported as wholly removed even if
    // parts beside the face were never marked as gaps.
    const std::vector<Edge> edges = getEdgesOf(line);
    if (std::all_of(edges.begin(), edges.end(), [&](const Edge& e) { return gaps.find(e.from) != gaps.end(); }))
      warn(document(), BuiltInFailures::CurtainWallFailures::AllGridSegmentsRemoved, line.id());
  } else if (const auto gaps = mine.gaps.find(line.id()); gaps != mine.gaps.end()) {
    gaps->second.erase(crossing);
    // The last gap takes the entry with it: a line without gaps has none in the map.
    if (gaps->second.empty()) mine.gaps.erase(line.id());
  }
}

// --- cells

HalfPlane CGDriver::limitOf(ElementId line, bool isU, double side) const {
  // Turning the sign of both normal and position keeps the same boundary and chooses the other
  // side. For a line at 5, side 1 leaves what lies beyond 5, and side -1 what lies before it.
  return {getDirection(isU).normal * side, document().at<CurtainGridLine>(line).position * side};
}

std::vector<geo::Region> CGDriver::areaOf(const Cell& cell) const {
  if (!cell.isComplete()) return {};
  std::vector<HalfPlane> limits;
  const auto limit = [&](ElementId line, bool isU, double side) {
    // The border sets no limit of its own: the outline of the face cuts there, whatever its shape.
    if (!(line == id())) limits.push_back(limitOf(line, isU, side));
  };
  limit(cell.u, true, 1), limit(cell.uEnd, true, -1), limit(cell.v, false, 1), limit(cell.vEnd, false, -1);
  // A notch can split a cell into several regions, and a cell beside the face has none.
  return face_.within(limits);
}

std::vector<Cell> CGDriver::getCells() const {
  std::vector<Cell> cells;
  // There is one more row than u lines and one more column than v lines: 2 and 3 lines give 3
  // times 4, that is 12 cells.
  cells.reserve(std::size_t(u.order.size() + 1) * std::size_t(v.order.size() + 1));
  const auto border = [&](const GridLines& lines, int i) {
    // Both index -1 and the index past the last line mean the border. Without lines the one cell
    // has the grid's id on its four sides.
    return i < 0 || i >= lines.order.size() ? id() : lines.order[i];
  };
  for (int row = 0; row <= u.order.size(); ++row)
    for (int column = 0; column <= v.order.size(); ++column)
      cells.push_back({border(u, row - 1), border(v, column - 1), border(u, row), border(v, column)});
  return cells;
}

std::optional<Cell> CGDriver::findCell(ElementId uLine, ElementId vLine) const {
  const auto next = [&](const GridLines& lines, ElementId line) -> std::optional<ElementId> {
    // The border counts as index -1, so the line after it is the first one, or the border again in
    // a grid without lines. An id that is in neither place gives no cell.
    const int i = line == id() ? -1 : findInArr(lines.order, line);
    if (i < 0 && !(line == id())) return {};
    return i + 1 < lines.order.size() ? lines.order[i + 1] : id();
  };
  const auto above = next(u, uLine), behind = next(v, vLine);
  return above && behind ? std::optional(Cell{uLine, vLine, *above, *behind}) : std::nullopt;
}

// --- edges

std::vector<Edge> CGDriver::getEdgesOf(const CurtainGridLine& line) const {
  std::vector<Edge> edges;
  ElementId from = id();
  const auto add = [&](ElementId to) {
    // Each segment starts where the one before ended. The start moves on even if a segment is left
    // out, so the names of the later ones do not depend on the face.
    const Edge e{line.isU, Edge::Inner, 0, line.id(), std::exchange(from, to), to};
    // On a whole face the costly look at the pieces is spared; elsewhere a segment that misses the
    // face is dropped.
    if (face_.isWhole() || endsOf(e)) edges.push_back(e);
  };
  for (ElementId crossing : lines(!line.isU).order) add(crossing);
  add(id());
  return edges;
}

// Where a way from a point crosses a line, so far along it.
static double crossingAt(Vec2 from, Vec2 along, const HalfPlane& line) {
  // The depth shrinks evenly along the way, so the crossing is where it reaches zero. From 2
  // towards a line at 5, the depth is -3 and the slope 1, which gives 3.
  return -line.depthOf(from) / dot(along, line.normal);
}

// Walks the outer outline side by side and cuts each at the lines that cross it. Sides too short
// for a bar are passed over, and so are upright ones that leavesBars names.
std::vector<Edge> CGDriver::getBorder() const {
  std::vector<Edge> edges;
  for (std::size_t i = 0; i < face_.area.outer.size(); ++i) {
    const FaceSide side = FaceSide::of(face_, i);
    const double length = side.getLength();
    if (length < geo::kShortCurve || (!side.isU && leavesBars(*this, side.border == Edge::Last))) continue;
    const Vec2 along = (side.to - side.from) * (1 / length);
    std::vector<std::pair<double, ElementId>> crossings;
    for (const bool ofU : {true, false})
      for (ElementId line : lines(ofU).order) {
        const double t = crossingAt(side.from, along, limitOf(line, ofU, 1));
        // Crossings at the very ends would make edges without length. The test also drops the
        // infinite value of a line parallel to the side.
        if (t > geo::kNear && t < length - geo::kNear) crossings.push_back({t, line});
      }
    // Two lines may cross a side at the same point; the ids then decide, so that the same grid
    // gives the same edges each time.
    std::sort(crossings.begin(), crossings.end(), [](const auto& x, const auto& y) {
      return x.first < y.first || (x.first == y.first && x.second < y.second);
    });
    // Starts and ends at the border. With crossings at a and b, three edges come of it: border to
    // a, a to b and b to border.
    Edge edge{side.isU, side.border, side.number, id(), id(), id()};
    for (const auto& [t, line] : crossings) {
      edge.to = line;
      edges.push_back(edge);
      edge.from = line;
    }
    edge.to = id();
    edges.push_back(edge);
  }
  return edges;
}

// Gaps exist for inner lines alone, so the border comes in whole and the segments of lines are
// filtered by their start.
std::vector<Edge> CGDriver::getEdges() const {
  std::vector<Edge> edges = getBorder();
  for (const bool isU : {true, false})
    for (const CurtainGridLine* line : getLines(isU))
      for (const Edge& e : getEdgesOf(*line))
        if (!has(lines(isU).gaps, e.line, e.from)) edges.push_back(e);
  return edges;
}

std::vector<CGDriver::Ends> CGDriver::piecesOf(const Edge& edge) const {
  if (!edge.isComplete()) return {};
  Vec2 start, along;
  std::vector<geo::Interval> room;
  if (edge.border == Edge::Inner) {
    const GridDirection way = getDirection(edge.isU);
    const double position = document().at<CurtainGridLine>(edge.line).position;
    start = way.at(position, 0), along = way.along;
    // A line may leave the face and enter it again, so there can be several stretches, while a
    // border side is one.
    room = face_.stretches(way, position);
  } else {
    const FaceSide side = FaceSide::numbered(face_, edge.side);
    const double length = side.getLength();
    if (length < geo::kShortCurve) return {};
    start = side.from, along = (side.to - side.from) * (1 / length);
    room = {{0, length}};
  }
  const auto at = [&](ElementId line, double border) {
    if (line == id()) return border;
    return crossingAt(start, along, limitOf(line, document().at<CurtainGridLine>(line).isU, 1));
  };
  // The border lies beyond any stretch, so the intersection below ends at the face itself.
  double from = at(edge.from, -1e300), to = at(edge.to, 1e300);
  if (from > to) std::swap(from, to);  // the other lines are turned that far
  std::vector<Ends> pieces;
  for (const geo::Interval& s : room) {
    // On stretches from 0 to 6 and from 14 to 20, an edge from 5 to 15 gives the pieces 5 to 6 and
    // 14 to 15. What is shorter than a short curve is no piece.
    const geo::Interval shared = s.common({from, to});
    if (shared.size() >= geo::kShortCurve) pieces.push_back({start + along * shared.from, start + along * shared.to});
  }
  return pieces;
}

// Spans from the start of the first piece to the end of the last, across openings between them. It
// relies on piecesOf giving them in order.
std::optional<CGDriver::Ends> CGDriver::endsOf(const Edge& edge) const {
  const std::vector<Ends> pieces = piecesOf(edge);
  return pieces.empty() ? std::nullopt : std::optional(Ends{pieces.front()[0], pieces.back()[1]});
}

// What runs along a curved face is a piece of its line.
geo::Curve CGDriver::curveBetween(Vec2 from, Vec2 to) const {
  // Upright and slanted ways are straight even on a curved face; just a level one follows the
  // bend. That is cut between the two parameters and lifted to its height.
  if (!face_.bend || std::abs(from.u - to.u) < geo::kNear || std::abs(from.v - to.v) > geo::kNear)
    return geo::Curve::line(face_.at(from), face_.at(to));
  return face_.bend->bound(face_.bend->parameterAt(from.u), face_.bend->parameterAt(to.u))
      .transformed(geo::Trf::move(face_.plane.y * from.v));
}

// --- what stands in it

const CurtainPanel* CGDriver::getPanel(ElementId uLine, ElementId vLine) const {
  // Looks through the users of one line instead of those of the whole grid. A panel over several
  // cells is found by its first cell alone, so for the others this stays null.
  const CurtainPanel* found = nullptr;  // upright lines have fewer panels
  const auto isIt = [&](const Element& user) {
    const auto* panel = cast<CurtainPanel>(&user);
    return panel && panel->cell.u == uLine && panel->cell.v == vLine;
  };
  document().elements().eachUser(vLine == id() ? uLine : vLine, nullptr, isIt, [&](const Element& user, const Field&) {
    found = static_cast<const CurtainPanel*>(&user);
  });
  return found;
}

}  // namespace Vantrel::Engine
