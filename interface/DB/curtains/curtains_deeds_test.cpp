// What can be done to curtain walls: their grids, panels and mullions.
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// The predicate keeps walls whose grid reference is not null, so callers can use the grid without
// testing it.
static Ref<Wall> curtainWall(Doer& d) {
  return d.one<Wall>([](const Ref<Wall>& w) { return bool(w->get_CurtainGrid()); });
}
static Ref<CurtainGrid> someGrid(Doer& d) { return curtainWall(d)->get_CurtainGrid(); }
// Draws one of the line's segments by index; each call draws anew, so two calls may give different
// segments.
static Ref<Curve> segmentOf(Doer& d, const Ref<CurtainGridLine>& line) {
  const auto all = line->get_AllSegmentCurves();
  return all->get_Item(d.pick(all->get_Size()));
}

// The system is built on a single face taken from the given wall.
static void newSystem(Doer& d, const Ref<Wall>& wall) {
  const auto faces = New<FaceArray>();
  faces->Append(d.faceOf(wall));
  d.create()->NewCurtainSystem(faces, d.one<CurtainSystemType>());
}

static void addCurtains(Doer& d) {  // the first type is empty, the last one has lines and mullions
  // All three walls start from this point and run 20 along x, at y offsets 0, 5 and 15, so they
  // stand parallel and apart.
  const XYZ at = d.plot();
  std::vector<Ref<WallType>> types;
  // At least one curtain type must exist, since front and back are taken below; with just one,
  // both fronts share it.
  for (const Ref<WallType>& type : d.document->get_WallTypes())
    if (type->get_Kind() == WallKind::Curtain) types.push_back(type);
  const auto newFront = [&](const Ref<WallType>& type, double y) {
    const auto line = Line::get_Bound(at + XYZ(0, y, 0), at + XYZ(20, y, 0));
    const auto made = d.create()->NewWall(line, type, d.one<Level>(), 12, 0, false, false);
    // The new wall is regenerated before the next line asks for its grid.
    d.document->Regenerate();
    // The point lies 7 along the 20 long wall and 5 up its height of 12, so it falls inside the
    // wall.
    made->get_CurtainGrid()->AddGridLine(false, at + XYZ(7, y, 5), false);
  };
  const auto wall = d.create()->NewWall(Line::get_Bound(at, at + XYZ(20, 0, 0)), d.one<Level>(), false);
  d.document->Regenerate();
  newSystem(d, wall);
  newFront(types.front(), 5);
  newFront(types.back(), 15);
  // The Mullion.MullionType deed picks only unlocked mullions, so one is unlocked here.
  d.one<Mullion>()->set_Lock(false);
  // Duplicating a panel type, and below a mullion type, gives the type-changing deeds more than
  // one to draw from.
  d.one<PanelType>()->Duplicate(d.newName());
  d.one<MullionType>()->Duplicate(d.newName());
}

// Builds one table entry: Grid1Angle yields the name "CurtainGrid.Grid1Angle" and a call to
// set_Grid1Angle. The value expression sits inside the lambda, so it is drawn each time the deed
// runs.
#define SETS_OF_GRID(Property, ...)                                                     \
  {                                                                                     \
    "CurtainGrid." #Property, [](Doer& d) { someGrid(d)->set_##Property(__VA_ARGS__); } \
  }
static const Deed toCurtains[] = {
    {"NewCurtainSystem",
     [](Doer& d) { newSystem(d, d.one<Wall>([](const Ref<Wall>& w) { return !w->get_CurtainGrid(); })); }},
    SETS_OF_GRID(Grid1Angle, d.number(0, 0.3)),
    SETS_OF_GRID(Grid2Angle, d.number(0, 0.3)),
    SETS_OF_GRID(Grid1Offset, d.number(0, 2)),
    SETS_OF_GRID(Grid2Offset, d.number(0, 2)),
    SETS_OF_GRID(Grid1Justification, CurtainGridAlignType(1 + d.pick(3))),
    SETS_OF_GRID(Grid2Justification, CurtainGridAlignType(1 + d.pick(3))),
    {"CurtainGrid.AddGridLine",
     [](Doer& d) {
       const auto wall = d.one<Wall>([](const Ref<Wall>& w) {  // one in a cell has no line of its own
         return w->get_CurtainGrid() && as<LocationCurve>(w->get_Location());
       });
       const auto curve = as<LocationCurve>(wall->get_Location())->get_Curve();
       // The parameter is normalised to the curve's length: 0.35 on a 20 long wall is 7 from its
       // start. The height added stays within the 12 of the fronts made in addCurtains.
       const XYZ at = curve->Evaluate(d.number(0, 1), true) + XYZ(0, 0, d.number(0, 9));
       const bool isU = d.perhaps();
       wall->get_CurtainGrid()->AddGridLine(isU, at, d.perhaps());
     }},
    {"CurtainGrid.ChangePanelType",
     [](Doer& d) {
       const auto grid = someGrid(d);
       // Counts down to the drawn panel: starting at 2, the loop passes two panels and changes the
       // third. It returns at once, so the set is not walked further after the change.
       int before = d.pick(grid->get_NumPanels());
       const Ref<ElementType> type = d.perhaps() ? Ref<ElementType>(d.one<WallType>())
                                                 : d.oneOf(BuiltInCategory::OST_Doors);
       for (const Ref<Element>& panel : grid->get_Panels())
         if (before-- == 0) return (void)grid->ChangePanelType(panel, type);
     }},
    SETS(CurtainGridLine, Lock, d.perhaps()),
    {"CurtainGridLine.Move",
     [](Doer& d) {
       const auto line = d.one<CurtainGridLine>([](const Ref<CurtainGridLine>& l) { return !l->get_Lock(); });
       // The same distance goes to x and z, so the move has a part across the line whether it
       // stands upright or lies level in a wall along x.
       const double by = d.number(-1, 1);
       line->Move(XYZ(by, 0, by));
     }},
    {"CurtainGridLine.AddSegment",
     [](Doer& d) {
       const auto line = d.one<CurtainGridLine>();
       // Removing first leaves a gap on the line; the segment added next is a separate draw and
       // need not be the one removed.
       line->RemoveSegment(segmentOf(d, line));
       line->AddSegment(segmentOf(d, line));
     }},
    {"CurtainGridLine.RemoveSegment",
     [](Doer& d) {
       const auto line = d.one<CurtainGridLine>();
       line->RemoveSegment(segmentOf(d, line));
     }},
    {"CurtainGridLine.AddMullions",
     [](Doer& d) {
       const auto line = d.one<CurtainGridLine>();
       // Segment and type are drawn into locals because C++ does not fix the order in which call
       // arguments are evaluated.
       const auto segment = segmentOf(d, line);
       const auto type = d.one<MullionType>();
       line->AddMullions(segment, type, d.perhaps());
     }},
    SETS(Mullion, Lock, d.perhaps()),
    {"Mullion.MullionType",
     [](Doer& d) {
       // set_MullionType throws for a locked mullion, so locked ones are filtered out.
       const auto bar = d.one<Mullion>([](const Ref<Mullion>& m) { return !m->get_Lock(); });
       bar->set_MullionType(d.one<MullionType>());
     }},
    {"Mullion.JoinMullion", [](Doer& d) { d.one<Mullion>()->JoinMullion(); }},
    {"Mullion.BreakMullion", [](Doer& d) { d.one<Mullion>()->BreakMullion(); }},
    SETS(Panel, PanelType, d.one<PanelType>()),
};
// Ties the setup in addCurtains to the deeds that rely on what it builds.
static const Subject curtains("Curtains", addCurtains, toCurtains);
