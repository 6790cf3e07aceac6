/*
 * Gives access to the curtain grids of walls and roofs: their layout, lines, panels, mullions and
 * cells. A CurtainGrid finds the engine's driver through its host and an index; a CurtainCell in
 * turn holds its grid and the ids of two lines, and looks its outline up when asked. Setters of
 * the layout check their value first and then write inside change(), while adding a line, a
 * mullion or a single segment runs through attempt() and requireDone(). Grid 1 is the u direction
 * and grid 2 the v direction throughout.
 */
#include "interface/DB/curtains/CurtainGrid.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallPanel.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/roofs/Roof.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "foundation/digits.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/curveArrays.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/walls/Wall.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;
using eng::CGDriver;

const CGDriver& CurtainGrid::native() const {
  const eng::Element* host = nullptr;
  // The exception for a deleted object is turned into InvalidOperationException, since the caller
  // holds a grid and not the host; gridOf catches that same kind.
  try {
    host = &engine(host_);
  } catch (const InvalidObjectException&) {  // it was deleted
    throw InvalidOperationException("The host object is invalid.", FunctionId::ofMember());
  }
  return CGDriver::get(*host, index_);
}

// Null, not an empty set, stands for a host without grids. The position in gridsOf becomes the
// index of each grid, so three grids get 0, 1 and 2.
Ref<CurtainGridSet> CurtainGrid::of(const Ref<const HostObject>& host) {
  const int count = int(CGDriver::gridsOf(engine(host)).size());
  if (count == 0) return nullptr;
  const auto grids = New<CurtainGridSet>();
  for (int i = 0; i < count; ++i) grids->Insert(New<CurtainGrid>(host, i));
  grids->set_IsReadOnlyInternal(true);
  return grids;
}

Ref<CurtainGrid> Wall::get_CurtainGrid() const {
  return call([&]() -> Ref<CurtainGrid> {
    // Only a wall whose type is found and is of the curtain kind gives a grid; others give null. A
    // wall has a single grid here, hence index 0.
    const auto* type = documentOf(this).find<eng::WallType>(engine(this).typeId);
    return type && type->getKind() == WallKind::Curtain ? New<CurtainGrid>(Ref<const HostObject>(this), 0) : nullptr;
  });
}

Ref<CurtainGridSet> FootPrintRoof::get_CurtainGrids() const {
  return call([&] { return CurtainGrid::of(Ref<const HostObject>(this)); });
}
Ref<CurtainGridSet> ExtrusionRoof::get_CurtainGrids() const {
  return call([&] { return CurtainGrid::of(Ref<const HostObject>(this)); });
}

// --- the layout

static std::string between(double low, double high) {
  return "between " + toDigits(low, 15) + " and " + toDigits(high, 15);
}

static void verifyAngle(double angle) {
  const FunctionId here("verifyAngle");
  // Tested first because NaN compares false with both bounds and would pass the range check.
  if (!std::isfinite(angle)) throw ArgumentException("The angle should be a finite double value.", "angle", here);
  // The limit is 90 degrees less 1, plus 0.1 of slack: 89.1 degrees, or about 1.555 radians,
  // either way. An angle of 1.55 passes and 1.56 is refused.
  constexpr double kTooClose = geo::kPi / 180, kSlack = geo::kPi / 1800;  // to the lines that run the other way
  const double high = geo::kPi / 2 - kTooClose + kSlack;
  if (angle < -high || angle > high)
    throw ArgumentOutOfRangeException("", "The angle value should be " + between(-high, high), here);
}
static void verifyOffset(double offset) {
  const FunctionId here("verifyOffset");
  if (!std::isfinite(offset)) throw ArgumentException("The offset should be a finite double value.", "offset", here);
  const double high = geo::kLongest + geo::kEqual;
  if (offset < -high || offset > high)
    throw ArgumentOutOfRangeException("", "The value should be " + between(-high, high), here);
}

double CurtainGrid::get_Grid1Angle() const { return get<&CGDriver::uAngle>(this); }
double CurtainGrid::get_Grid2Angle() const { return get<&CGDriver::vAngle>(this); }
void CurtainGrid::set_Grid1Angle(double angle) {
  // The comma makes the check run to its end before change() begins, so a refused angle leaves the
  // grid untouched. The other setters of angle and offset rely on the same order.
  call([&] { verifyAngle(angle), change(this, [&] { edit(this)->uAngle = angle; }); });
}
void CurtainGrid::set_Grid2Angle(double angle) {
  call([&] { verifyAngle(angle), change(this, [&] { edit(this)->vAngle = angle; }); });
}

double CurtainGrid::get_Grid1Offset() const {
  return call([&] { return engine(this).u.offset; });
}
double CurtainGrid::get_Grid2Offset() const {
  return call([&] { return engine(this).v.offset; });
}
void CurtainGrid::set_Grid1Offset(double offset) {
  call([&] { verifyOffset(offset), change(this, [&] { edit(this)->u.offset = offset; }); });
}
void CurtainGrid::set_Grid2Offset(double offset) {
  call([&] { verifyOffset(offset), change(this, [&] { edit(this)->v.offset = offset; }); });
}

static void justify(const CurtainGrid* grid, bool isU, CurtainGridAlignType value) {
  // The driver is fetched before the value is checked, so a grid whose host is gone is reported
  // ahead of a bad value.
  const CGDriver& driver = engine(grid);
  // NoJustify is an enumerator but cannot be set, so it is named beside isMember, which turns away
  // numbers outside the enum.
  if (value == CurtainGridAlignType::NoJustify || !isMember(value)) throw ArgumentOutOfRangeException("", "");
  change(grid, [&] { driver.write(isU).justification = value; });
}
CurtainGridAlignType CurtainGrid::get_Grid1Justification() const {
  return call([&] { return engine(this).u.justification; });
}
CurtainGridAlignType CurtainGrid::get_Grid2Justification() const {
  return call([&] { return engine(this).v.justification; });
}
void CurtainGrid::set_Grid1Justification(CurtainGridAlignType value) {
  call([&] { justify(this, true, value); });
}
void CurtainGrid::set_Grid2Justification(CurtainGridAlignType value) {
  call([&] { justify(this, false, value); });
}

// --- what is in it

int CurtainGrid::get_NumULines() const {
  return call([&] { return engine(this).u.order.size(); });
}
int CurtainGrid::get_NumVLines() const {
  return call([&] { return engine(this).v.order.size(); });
}
int CurtainGrid::get_NumPanels() const {
  // Walls that fill cells count as well, as they do in panelsOf: 5 panels and 2 walls give 7.
  return call([&] { return int(engine(this).getPanels().size() + engine(this).getWalls().size()); });
}

static Ref<ElementSet> linesOf(const CurtainGrid* grid, bool isU) {
  return list<ElementSet, Element>(documentOf(grid), published(engine(grid).lines(isU).order));
}
Ref<ElementSet> CurtainGrid::get_UGridLines() const {
  return call([&] { return linesOf(this, true); });
}
Ref<ElementSet> CurtainGrid::get_VGridLines() const {
  return call([&] { return linesOf(this, false); });
}

// The read-only mark comes after the inserts; a caller that has more to add passes readOnly as
// false, as panelsOf does.
static Ref<ElementSet> setOf(const auto& instances, bool withLocked, bool readOnly) {
  const auto set = New<ElementSet>();
  for (const auto* i : instances)
    if (withLocked || !i->isLocked()) set->Insert(wrap<Element>(i));
  set->set_IsReadOnlyInternal(readOnly);
  return set;
}
static Ref<ElementSet> panelsOf(const CurtainGrid* grid, bool withLocked) {
  const auto set = setOf(engine(grid).getPanels(), withLocked, false);
  for (const eng::WallPanel* wall : engine(grid).getWalls()) set->Insert(wrap<Element>(wall));  // nobody locks these
  set->set_IsReadOnlyInternal(true);
  return set;
}
Ref<ElementSet> CurtainGrid::get_Panels() const {
  return call([&] { return panelsOf(this, true); });
}
Ref<ElementSet> CurtainGrid::get_UnlockedPanels() const {
  return call([&] { return panelsOf(this, false); });
}
Ref<ElementSet> CurtainGrid::get_Mullions() const {
  return call([&] {
    const auto all = engine(this).getMullions();
    // An empty set is left writable; only one with mullions in it is marked read-only.
    return setOf(all, true, !all.empty());
  });
}
Ref<ElementSet> CurtainGrid::get_UnlockedMullions() const {
  return call([&] { return setOf(engine(this).getMullions(), false, false); });
}

// Between the names of lines here and in the engine, where the grid itself stands for its border.
static ElementId lineNamed(const CGDriver& grid, ElementId id) { return id == ElementId() ? grid.id() : id; }
static ElementId nameOfLine(const CGDriver& grid, ElementId line) { return line == grid.id() ? ElementId() : line; }

Ref<CurtainCellSet> CurtainGrid::get_Cells() const {
  return call([&] {
    const CGDriver& grid = engine(this);
    const auto cells = New<CurtainCellSet>();
    // A cell at the border gets the default ElementId in place of a line, the same name that
    // GetPanel and GetCell accept for it.
    for (const eng::Cell& c : grid.getCells())
      cells->Insert(New<CurtainCell>(Ref(this), nameOfLine(grid, c.u), nameOfLine(grid, c.v)));
    cells->set_IsReadOnlyInternal(true);
    return cells;
  });
}

Ref<CurtainGridLine> CurtainGrid::AddGridLine(bool isUGridLine, const XYZ& position, bool oneSegmentOnly) const {
  return call(
      this,
      [&](const XYZ& at) {
        const CGDriver& grid = engine(this);
        // Filled inside the attempt and read only after requireDone has accepted the outcome.
        ElementId made;
        requireDone(
            attempt(
                grid.document(), [&] { made = grid.addLine(isUGridLine, geo::toVec(at), oneSegmentOnly); }, false),
            "");
        return wrap<CurtainGridLine>(documentOf(this).find(made));
      },
      ARG(position));
}

Ref<Panel> CurtainGrid::GetPanel(const ElementId& uGridLineId, const ElementId& vGridLineId) const {
  return call([&] {
    const CGDriver& grid = engine(this);
    const auto* found = grid.getPanel(lineNamed(grid, uGridLineId), lineNamed(grid, vGridLineId));
    return wrap<Panel>(found);
  });
}
Ref<CurtainCell> CurtainGrid::GetCell(const ElementId& uGridLineId, const ElementId& vGridLineId) const {
  return call([&] {
    const CGDriver& grid = engine(this);
    // Unlike GetPanel, this insists that the cell exists. The ids are stored as given, because
    // loops() does the translation for the engine itself.
    require(bool(grid.findCell(lineNamed(grid, uGridLineId), lineNamed(grid, vGridLineId))));
    return New<CurtainCell>(Ref(this), uGridLineId, vGridLineId);
  });
}

Ref<Element> CurtainGrid::ChangePanelType(const Ref<Element>& panel, const Ref<ElementType>& newSymbol) const {
  return call([&] {
    requireGiven(panel, newSymbol);
    eng::ADocument& document = documentOf(this);
    requireIn(document, panel, "panel");
    requireIn(document, newSymbol, "newSymbol");
    ElementId filling;
    change(document, [&] {
      filling = engine(this).exchange(engine(panel), engine(newSymbol));
      // The default id means that nothing was exchanged; the check sits inside change() so that it
      // throws while the change is still under way.
      require(!(filling == ElementId()));
    });
    return wrap<Element>(document.find(filling));
  });
}

// --- CurtainCell

static const CGDriver& gridOf(const Ref<const CurtainGrid>& grid) {
  // Throws the same kind of exception as native() does for a deleted host, but with a message of
  // its own for cells.
  try {
    return engine(grid);
  } catch (const InvalidOperationException&) {
    throw InvalidOperationException("Can not get CurtainGridDriver!", FunctionId::ofMember());
  }
}

Ref<CurveArrArray> CurtainCell::loops(bool planar) const {
  const CGDriver& grid = gridOf(grid_);
  // The cell keeps just the ids of its lines, so it is sought anew each time; if the layout no
  // longer has it, this throws.
  const auto cell = grid.findCell(lineNamed(grid, uLine_), lineNamed(grid, vLine_));
  if (!cell) throw InvalidOperationException("", FunctionId::ofMember());
  std::vector<geo::CurveLoop> loops;
  const auto add = [&](const geo::Ring& ring) {
    geo::CurveLoop loop;
    for (std::size_t i = 0; i < ring.size(); ++i) {
      // The modulo closes the ring: with 4 corners the edge from index 3 leads back to 0.
      const geo::Vec2 from = ring[i].at, to = ring[(i + 1) % ring.size()].at;
      const geo::Vec ends[]{grid.getFace().at(from), grid.getFace().at(to)};
      // Length is measured in space, after the face has mapped the corners, so corners that nearly
      // coincide there leave no edge.
      if (distance(ends[0], ends[1]) < geo::kNear) continue;
      // A planar loop joins the mapped corners by straight lines; otherwise the grid makes the
      // curve from the flat coordinates.
      loop.curves.push_back(planar ? geo::Curve::line(ends[0], ends[1]) : grid.curveBetween(from, to));
    }
    loops.push_back(std::move(loop));
  };
  // A cell can consist of several regions. Each gives its outer ring and then its holes, all in
  // one flat list, so a region with 2 holes adds 3 loops.
  for (const geo::Region& r : grid.areaOf(*cell)) {
    add(r.outer);
    for (const geo::Ring& hole : r.holes) add(hole);
  }
  return getCurveArrArrayByCurveLoops(loops);
}
Ref<CurveArrArray> CurtainCell::get_CurveLoops() const {
  return call([&] { return loops(false); });
}
Ref<CurveArrArray> CurtainCell::get_PlanarizedCurveLoops() const {
  return call([&] { return loops(true); });
}

// --- CurtainGridLine

bool CurtainGridLine::get_Lock() const { return get<&eng::CurtainGridLine::pinned>(this); }
void CurtainGridLine::set_Lock(bool lock) { set<&eng::CurtainGridLine::pinned>(this, ARG(lock)); }
bool CurtainGridLine::get_IsUGridLine() const { return get<&eng::CurtainGridLine::isU>(this); }
Ref<Curve> CurtainGridLine::get_FullCurve() const {
  return call([&] {
    const auto curve = engine(this).getFullCurve();
    return curve ? Curve::of(*curve) : nullptr;
  });
}

// The two flags choose which segments are wanted: removed ones, existing ones, or with both set
// all of them.
static Ref<CurveArray> segmentsOf(const CurtainGridLine* line, bool removed, bool there) {
  std::vector<Ref<Curve>> all;
  for (const geo::Curve& c : engine(line).getSegments(removed, there)) all.push_back(Curve::of(c));
  return arrayOf<CurveArray>(all);
}
Ref<CurveArray> CurtainGridLine::get_AllSegmentCurves() const {
  return call([&] { return segmentsOf(this, true, true); });
}
Ref<CurveArray> CurtainGridLine::get_SkippedSegmentCurves() const {
  return call([&] { return segmentsOf(this, true, false); });
}
Ref<CurveArray> CurtainGridLine::get_ExistingSegmentCurves() const {
  return call([&] { return segmentsOf(this, false, true); });
}

bool CurtainGridLine::Move(const XYZ& moveVec) const {
  return call([&] {
    requireGiven(moveVec);
    const eng::Element& line = engine(this);
    return moved(line.document(),
                 [&] { eng::ElementTransformUtils::moveElements(line.document(), std::vector{line.id()}, moveVec); });
  });
}

// Halfway in the curve's parameter, so a range of 2 to 6 is evaluated at 4. An end would not do,
// as neighbouring segments share it; an inner point tells which segment is meant.
static geo::Vec middleOf(const Ref<Curve>& segment) {
  const geo::Curve& c = engine(segment);
  return c.at((c.start() + c.end()) / 2).point;
}
// The curve serves only to point at a segment by its middle, so it need not be an object obtained
// from this line.
static void changeSegment(const CurtainGridLine* line, const Ref<Curve>& segment, bool remove) {
  requireGiven(segment);
  const geo::Vec middle = middleOf(segment);
  requireDone(attempt(
                  documentOf(line), [&] { engine(line).getGrid().changeSegment(engine(line), middle, remove); }, false),
              "");
}
void CurtainGridLine::AddSegment(const Ref<Curve>& curve) const {
  call([&] { changeSegment(this, curve, false); });
}
void CurtainGridLine::RemoveSegment(const Ref<Curve>& curve) const {
  call([&] { changeSegment(this, curve, true); });
}
void CurtainGridLine::AddAllSegments() const {
  call([&] {
    const eng::CurtainGridLine& line = engine(this);
    // gaps holds the missing segments under the id of the line; dropping that entry restores them
    // all in one change.
    change(this, [&] { line.getGrid().write(line.isU).gaps.erase(line.id()); });
  });
}

Ref<ElementSet> CurtainGridLine::AddMullions(const Ref<Curve>& segment, const Ref<DB::MullionType>& mullionType,
                                             bool oneSegmentOnly) const {
  return call([&] {
    requireGiven(segment, mullionType);
    eng::ADocument& document = documentOf(this);
    // Only the type is checked against the document; the segment is bare geometry and is used just
    // for its middle.
    requireIn(document, mullionType, "mullionType");
    std::vector<ElementId> made;
    const auto add = [&] {
      made = engine(this).getGrid().addMullions(engine(this), middleOf(segment), engine(mullionType).id(),
                                                oneSegmentOnly);
    };
    requireDone(attempt(document, add, false), "");
    return list<ElementSet, Mullion>(document, made);
  });
}

}  // namespace Vantrel::Tarsil::DB
