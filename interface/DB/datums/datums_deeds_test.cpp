// What can be done to levels, grids and reference planes.
#include "interface/testing/deeds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Builds one set of datums on a plot of its own: a grid, a storey and a reference plane. The
// duplicated grid and level types give the type-setting deeds below more than one type to choose
// from.
static void addDatums(Doer& d) {
  const XYZ at = d.plot();
  const auto grid = d.create()->NewGrid(Line::get_Bound(at, at + XYZ(9, 0, 0)));
  grid->get_GridType()->Duplicate(d.newName());
  // The height depends on the plot: one at x 20, y 30 gives 100 + 2 + 0.03 = 102.03.
  d.newStorey(100 + at.get_X() / 10 + at.get_Y() / 1000);  // above the grid
  d.one<LevelType>()->Duplicate(d.newName());
  d.create()->NewReferencePlane(at + XYZ(4, 0, 0), at, XYZ(0, 0, 1), nullptr);
}

// Each entry pairs a name with one action on the model; SETS entries name a class, a property and
// the value to give it.
static const Deed toDatums[] = {
    {"NewLevel", [](Doer& d) { d.create()->NewLevel(d.number(0, 90)); }},
    {"NewGrid", [](Doer& d) { d.create()->NewGrid(d.line()); }},
    {"NewGrids", [](Doer& d) { d.create()->NewGrids(d.rectangle()); }},
    {"NewReferencePlane",
     [](Doer& d) {
       const auto line = d.line();
       d.create()->NewReferencePlane(line->get_EndPoint(0), line->get_EndPoint(1), XYZ(0, 0, 1), nullptr);
     }},
    {"NewReferencePlane2",
     [](Doer& d) {
       const auto line = d.line();
       // One unit straight above the first end, so the three points span an upright plane.
       const XYZ third = line->get_EndPoint(0) + XYZ(0, 0, 1);
       d.create()->NewReferencePlane2(line->get_EndPoint(0), line->get_EndPoint(1), third, nullptr);
     }},
    SETS(Level, Elevation, d.number(0, 40)),
    SETS(Level, LevelType, d.one<LevelType>()),
    SETS(Grid, GridType, d.one<GridType>()),
    {"Grid.ExtendToAllLevels", [](Doer& d) { d.one<Grid>()->ExtendToAllLevels(); }},
    SETS(ReferencePlane, Name, d.name()),
    SETS(ReferencePlane, BubbleEnd, d.point()),
    SETS(ReferencePlane, FreeEnd, d.point()),
    SETS(ReferencePlane, Direction, d.oneOf({XYZ(1, 0, 0), XYZ(0, 1, 0)})),
    {"ReferencePlane.Flip", [](Doer& d) { d.one<ReferencePlane>()->Flip(); }},
};
static const Subject datums("Datums", addDatums, toDatums);
