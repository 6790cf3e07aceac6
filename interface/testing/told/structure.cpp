// Columns, beams and braces, what bears them, the bars in them and the loads on them.
#include "interface/DB/analytical/AnalyticalModel.h"
#include "interface/DB/footings/ContFooting.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/loads/Load.h"
#include "interface/DB/reinforcement/Rebar.h"
#include "interface/DB/reinforcement/RebarTypes.h"
#include "interface/DB/reinforcement/Regions.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

using namespace DB::Structure;
using enum StructuralType;

// Tells the test how to draw and alter the bearing parts of a house, as words for draw and change
// steps like those of the shell. Most of them hang on the frame: two columns on these axes with a
// beam over them, drawn by drawRow. Later steps find those again with columnAt and beamOf, by the
// numbers in h.says, to host bars, holes, loads and footings. So the frame has to stand before
// they run, and a change must look up its element before the numbers move on. Directions are
// differences of two placed points, which keeps them right on a turned site.
static const double axes[]{8, 22}, otherRow = 24, bracedBay = 36;  // from the front; from the left
// Indexed by the number of "column". The first is 12 in wide and the other two 18 in, so steps
// that need the column's side take 0.5 for 0 and 0.75 otherwise. A new type has to fit that rule.
static const char* const columnTypes[]{"Rectangular concrete column: 12 x 12 in",
                                       "Rectangular concrete column: 18 x 18 in", "Round concrete column: 18 in"};
static const char* const beamTypes[]{"Concrete beam: 12 x 24 in", "Concrete beam: 16 x 32 in"};

// Probes 4 above the level, which is inside the column whatever its foot or the storey's height,
// and below the hole that "column hole" cuts at 5.
static Ref<DB::FamilyInstance> columnAt(const DrawnHouse& h, int s, double y) {
  return h.find<DB::FamilyInstance>({h.says("row", s), y, 4}, s);
}
// The beam hangs below the next level, so the probe is 0.5 under it. At 12 it lies between the
// columns at 8 and 22, and clear of the joist at 15 and the hole from 17 to 18.
static Ref<DB::FamilyInstance> beamOf(const DrawnHouse& h, int s) {
  return h.find<DB::FamilyInstance>({h.says("row", s), 12, h.says("height", s) - 0.5}, s);
}
static void drawRow(DrawnHouse& h, int s, double x, const char* column, const char* beam, double foot = 0) {
  for (const double y : axes) {
    const auto made = h.put(column, {x, y, 0}, s, nullptr, Column);
    // The foot is told downwards and the offset upwards, hence the sign. A row drawn without a
    // foot, such as the other row, starts at its level.
    if (foot) made->get_Parameter(DB::BuiltInParameter::FAMILY_BASE_LEVEL_OFFSET_PARAM)->Set(-foot);
  }
  // Told from the level above, so the beam lies at the head of this storey's columns, from axis to
  // axis.
  h.span(beam, {x, axes[0], 0}, {x, axes[1], 0}, s + 1, Beam);
}
// Across a column or a beam in three rows, dense at both of its ends.
static void drawRows(DrawnHouse& h, int s, const Ref<DB::FamilyInstance>& host, const DB::XYZ& along, double from,
                     double middle, double to, const std::function<DB::XYZ(double along, double aside)>& at) {
  // Makes one short bar across the host, 0.6 long, and repeats it along the host over the given
  // length. The caller's function turns a place along and a place aside into a point, so the same
  // code serves upright columns and lying beams.
  const auto draw = [&](double first, double length, double spacing) {
    const auto made = h.add(
        Rebar::CreateFromCurves(h.document, RebarStyle::Standard, h.typeCalled<RebarBarType>(), nullptr, nullptr, host,
                                along, {h.line(s, at(first, -0.3), at(first, 0.3))}, RebarHookOrientation::Left,
                                RebarHookOrientation::Left, true, true));
    made->SetLayoutAsMaximumSpacing(spacing, length, true, true, true);
  };
  const double gap = 0.25;
  // The end rows keep 0.25 from the host's ends and are 1 long with bars 0.25 apart; the middle
  // one is 2 long with bars 1 apart. For a column from 0 to 10 with its middle at 4 they cover
  // 0.25 to 1.25, 4 to 6 and 8.75 to 9.75.
  draw(from + gap, 1, 0.25), draw(middle, 2, 1), draw(to - gap - 1, 1, 0.25);
}

static std::vector<HouseWord> structureWords() {
  return {
      {.name = "frame",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The types are picked by number here, so a frame drawn late already has the column,
             // beam and foot that the house tells of.
             drawRow(h, s, h.says("row", s), columnTypes[int(h.says("column", s))], beamTypes[int(h.says("beam", s))],
                     h.says("column foot", s));
           }},
      {.name = "row",
       .values = {32, 29},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Both columns are found by the old row, which h.says keeps until the step is done.
             // The beam is not moved here, yet a newly drawn frame has it on the new row, so the
             // model has to bring it along.
             for (const double y : axes) h.move(columnAt(h, s, y), {by, 0, 0});
           },
       .needs = "frame"},
      {.name = "column",
       .values = {0, 1, 2},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The old number plus by is the new index: from 2 to 1, by is -1 and the type becomes
             // that at place 1.
             for (const double y : axes) h.retype(columnAt(h, s, y), columnTypes[int(h.says("column", s) + by)]);
           },
       .needs = "frame"},
      {.name = "column foot",  // so far below the level
       .values = {0, 0.75},
       .change =
           [](DrawnHouse& h, int s, double by) {
             for (const double y : axes) {
               const auto foot = columnAt(h, s, y)->get_Parameter(DB::BuiltInParameter::FAMILY_BASE_LEVEL_OFFSET_PARAM);
               // Same sign as in drawRow: a foot that goes from 0 to 0.75 takes the offset from 0
               // to -0.75.
               foot->Set(foot->AsDouble() - by);
             }
           },
       .needs = "frame"},
      {.name = "beam",
       .values = {0, 1},
       .change = [](DrawnHouse& h, int s,
                    double by) { h.retype(beamOf(h, s), beamTypes[int(h.says("beam", s) + by)]); },
       .needs = "frame"},
      {.name = "beam hole",  // for a pipe
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The hole lies in the beam's middle plane, from 1 to 0.5 below the next level and 1
             // long, so it stays within the depth of the lower beam type, 24 in.
             const double x = h.says("row", s), z = h.says("height", s) - 1;
             const auto edges = h.outline(s, {{x, 17, z}, {x, 18, z}, {x, 18, z + 0.5}, {x, 17, z + 0.5}});
             h.add(h.make->NewOpening(beamOf(h, s), edges, Creation::eRefFace::CenterY));
           },
       .needs = "frame"},
      {.name = "brace",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s);
             // Rises from the foot of the front column to the head of the back one. Both ends are
             // told from this storey's level, unlike the beams, so the height is in the upper end.
             h.span("Steel tube: 4 in", {x, axes[0], 0}, {x, axes[1], h.says("height", s)}, s, Brace);
           },
       .needs = "frame"},
      {.name = "other row",
       .values = {0, 1},
       .draw = [](DrawnHouse& h, int s) { drawRow(h, s, otherRow, columnTypes[0], beamTypes[0]); },
       .needs = "frame"},
      {.name = "joist",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // Spans between the beams of the two rows. 15 lies between the axes, so its ends meet
             // beams and not columns.
             h.span("Steel beam: 6 x 12 in", {otherRow, 15, 0}, {h.says("row", s), 15, 0}, s + 1, Beam);
           },
       .needs = "other row"},
      {.name = "truss",  // from one row to the other
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double y = axes[1], z = h.says("height", s);
             const DB::XYZ from = h.at({otherRow, y, z}, s);
             // The sketch plane goes through the truss's own line, at the height of the next
             // level, as the line has to lie in it.
             const auto plane = h.make->NewSketchPlane(New<DB::Plane>(DB::XYZ(0, 0, 1), from));
             h.add(h.make->NewTruss(as<TrussType>(h.typeCalled<DB::FamilySymbol>("Flat truss")), plane,
                                    h.line(s, {otherRow, y, z}, {h.says("row", s), y, z})));
           },
       .needs = "other row"},
      {.name = "wall beam",  // from one facade to the other
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // 12 is left of the partition, which is at 15 or more, so the beam runs free from the
             // front to the back facade.
             const double x = 12;
             h.span("Steel beam: 6 x 12 in", {x, h.says("front", s), 0}, {x, DrawnHouse::depth, 0}, s + 1, Beam);
           }},
      {.name = "footings",
       .values = {0, 1},
       .of = HouseWord::Whole,
       .draw =
           [](DrawnHouse& h, int s) {
             for (const double y : axes)
               h.put("Isolated footing: 48 x 48 x 18 in", {h.says("row", s), y, -h.says("column foot", s)}, s,
                     columnAt(h, s, y));
           },
       .needs = "frame"},
      {.name = "strip",
       .values = {0, 1},
       .of = HouseWord::Whole,
       .draw =
           [](DrawnHouse& h, int s) {
             const auto type = h.typeCalled<DB::ContFootingType>();
             // Looks the partition up by its number and by 15 along it, as the shell's own
             // function for that is static to its file.
             h.add(h.make->NewFoundationWall(type, h.wallAt(h.says("partition", s), 15, s)));
           }},
      {.name = "mat",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // Probes 0.1 below the floor's top, so the point is within the slab. The carpet, 2.5
             // above the level, is not met there.
             const auto floor = h.find<DB::Floor>({20, 15, h.says("floor height", s) - 0.1}, s);
             const double y = h.says("front", s);  // up to the edge
             // The front edge follows the facade while the other three stand fixed, so the field
             // grows or shrinks with "front".
             const auto lines = h.outline(s, {{22, y, 0}, {38, y, 0}, {38, 26, 0}, {22, 26, 0}});
             h.add(h.make->NewAreaReinforcement(floor, lines, h.at({1, 0, 0}, s) - h.at({}, s)));
           }},
      {.name = "path bars",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto floor = h.find<DB::Floor>({20, 15, h.says("floor height", s) - 0.1}, s);
             const auto path = New<DB::CurveArray>();
             // One line from the front edge inwards is the whole path.
             path->Append(h.line(s, {30, h.says("front", s), 0}, {30, 26, 0}));
             h.add(h.make->NewPathReinforcement(floor, path, false));
           }},
      {.name = "bars",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto type = h.typeCalled<RebarBarType>();
             const double x = h.says("row", s), y = axes[0];
             const auto bars = h.add(Rebar::CreateFromCurves(
                 h.document, RebarStyle::Standard, type, nullptr, nullptr, columnAt(h, s, y),
                 h.at({1, 0, 0}, s) - h.at({}, s), {h.line(s, {x - 0.3, y - 0.3, 0.2}, {x - 0.3, y - 0.3, 7})},
                 RebarHookOrientation::Left, RebarHookOrientation::Left, true, true));
             // Three bars over 0.6 stand at -0.3, 0 and 0.3 from the middle, so they are even
             // about the column's axis.
             bars->SetLayoutAsFixedNumber(3, 0.6, true, true, true);
           },
       .needs = "frame"},
      {.name = "ties",  // from foot to head of a column
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The lowest tie is 0.25 above the column's real foot, which may lie below the level.
             const double x = h.says("row", s), y = axes[1], gap = 0.25, foot = gap - h.says("column foot", s);
             const auto bars = h.add(Rebar::CreateFromCurves(
                 h.document, RebarStyle::Standard, h.typeCalled<RebarBarType>(), nullptr, nullptr, columnAt(h, s, y),
                 {0, 0, 1}, {h.line(s, {x - 0.3, y - 0.3, foot}, {x + 0.3, y - 0.3, foot})}, RebarHookOrientation::Left,
                 RebarHookOrientation::Left, true, true));
             // The length runs up to 0.25 below the head. With a height of 10 and a column foot of
             // 0.75, foot is -0.5 and the length 10.25, which ends at 9.75.
             bars->SetLayoutAsMaximumSpacing(1, h.says("height", s) - gap - foot, true, true, true);
           },
       .needs = "frame"},
      {.name = "uprights",  // from cover to cover
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // x and y are the bar's own place, 0.2 off the axes, so the column is looked up with
             // the 0.2 added to y again. The cover is 1.5 in, told in feet: 0.125.
             const double x = h.says("row", s) - 0.2, y = axes[1] - 0.2, cover = 1.5 / 12;
             h.add(Rebar::CreateFromCurves(
                 h.document, RebarStyle::Standard, h.typeCalled<RebarBarType>(), nullptr, nullptr,
                 columnAt(h, s, y + 0.2), h.at({1, 0, 0}, s) - h.at({}, s),
                 {h.line(s, {x, y, cover - h.says("column foot", s)}, {x, y, h.says("height", s) - cover})},
                 RebarHookOrientation::Left, RebarHookOrientation::Left, true, true));
           },
       .needs = "frame"},
      {.name = "lapped bars",  // into the next storey
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s) - 0.2, y = axes[0], cover = 1.5 / 12;
             h.add(Rebar::CreateFromCurves(
                 h.document, RebarStyle::Standard, h.typeCalled<RebarBarType>(), nullptr, nullptr, columnAt(h, s, y),
                 h.at({1, 0, 0}, s) - h.at({}, s),
                 {h.line(s, {x, y, cover - h.says("column foot", s)}, {x, y, h.says("height", s) + 2})},
                 RebarHookOrientation::Left, RebarHookOrientation::Left, true, true));
           },
       .needs = "frame"},
      {.name = "bars over a support",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s), z = h.says("height", s) - 0.5;
             // The side of the back column that faces the beam: 22 less half a column, so 21.5 or
             // 21.25. The bar begins 4 before it and ends 5 behind it, at 17.5 and 26.5 for the
             // narrow column, and so passes over the support.
             const double end = axes[1] - (h.says("column", s) ? 0.75 : 0.5);  // at the column's side
             h.add(Rebar::CreateFromCurves(h.document, RebarStyle::Standard, h.typeCalled<RebarBarType>(), nullptr,
                                           nullptr, beamOf(h, s), h.at({1, 0, 0}, s) - h.at({}, s),
                                           {h.line(s, {x, end - 4, z}, {x, end + 5, z})}, RebarHookOrientation::Left,
                                           RebarHookOrientation::Left, true, true));
           },
       .needs = "frame"},
      {.name = "beam load",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The same force at both ends makes an even load over the beam; the two empty points
             // are the moments. It hangs on the beam's analytical model, not on the beam itself.
             const DB::XYZ down(0, 0, -900);
             h.add(h.make->NewLineLoad(beamOf(h, s)->GetAnalyticalModel(), {down, down}, {{}, {}}, true, false, false,
                                       nullptr, nullptr));
           },
       .needs = "frame"},
      {.name = "floor load",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto floor = h.find<DB::Floor>({20, 15, h.says("floor height", s) - 0.1}, s);
             h.add(h.make->NewAreaLoad(floor->GetAnalyticalModel(), {0, 0, -40}, false, nullptr));
           }},
      {.name = "concrete wall",  // from the left facade to the partition, with a mesh over all of it
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("partition", s), y = 28, z = h.says("height", s);
             const auto wall = h.wall(s, s + 1, {0, y, 0}, {x, y, 0}, "Plain wall 8 in");
             wall->set_StructuralUsage(StructuralWallUsage::Bearing);
             // The wall was made and given its use just now, so the model is brought up to date
             // before bars are laid in it.
             h.document->Regenerate();
             // An upright outline, with the corners' z from 0 to the storey's height, as the field
             // lies in the wall and not in a floor.
             h.add(h.make->NewAreaReinforcement(wall, h.outline(s, {{0, y, 0}, {x, y, 0}, {x, y, z}, {0, y, z}}),
                                                h.at({1, 0, 0}, s) - h.at({}, s)));
           }},
      {.name = "rows of ties",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s), y = axes[0];
             // Along is upwards here, and the place aside is across the house. The rows start at
             // the column's real foot, below the level if it has one.
             drawRows(h, s, columnAt(h, s, y), {0, 0, 1}, -h.says("column foot", s), 4, h.says("height", s),
                      [&](double z, double aside) { return DB::XYZ(x + aside, y + 0.3, z); });
           },
       .needs = "frame"},
      {.name = "rows of stirrups",  // from one column to the other
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The beam's free length is between the column sides, so half a column is taken off
             // at each axis: 8.5 to 21.5 for the narrow type, and 8.75 to 21.25 for the others.
             const double x = h.says("row", s), z = h.says("height", s) - 1, off = h.says("column", s) ? 0.75 : 0.5;
             drawRows(h, s, beamOf(h, s), h.at({0, 1, 0}, s) - h.at({}, s), axes[0] + off, 14, axes[1] - off,
                      [&](double y, double aside) { return DB::XYZ(x + aside, y, z); });
           },
       .needs = "frame"},
      {.name = "column hole",  // for a pipe
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s), y = axes[1];
             // 0.4 by 0.4 about the back column's axis, so it stays within the narrowest column,
             // and from 5 to 5.4 it lies above the point that columnAt probes.
             const auto edges = h.outline(s, {{x, y - 0.2, 5}, {x, y + 0.2, 5}, {x, y + 0.2, 5.4}, {x, y - 0.2, 5.4}});
             h.add(h.make->NewOpening(columnAt(h, s, y), edges, Creation::eRefFace::CenterX));
           },
       .needs = "frame"},
      {.name = "ground beams",
       .values = {0, 1},
       .of = HouseWord::Whole,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("row", s);
             // Told from this storey's own level and not from s + 1, so it lies at the feet of the
             // columns, where beamOf does not look.
             h.span(beamTypes[0], {x, axes[0], 0}, {x, axes[1], 0}, s, Beam);
           },
       .needs = "frame"},
      {.name = "braced bay",  // with a knee brace
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double aside = h.says("column aside", s), knee = axes[0] + 3.5;
             // The front column may stand aside while the back one keeps to the bay's line, so the
             // beam between them can run askew.
             const DB::XYZ head(bracedBay + aside, axes[0], 0), other(bracedBay, axes[1], 0);
             for (const DB::XYZ& at : {head, other}) h.put(columnTypes[0], at, s, nullptr, Column);
             h.span(beamTypes[0], head, other, s + 1, Beam);
             // A straight share between the two columns: with aside 1.25 the foot of the knee is
             // at 11.5, and x is 36 + 1.25 * 10.5 / 14, about 36.94. With aside 0 it is 36.
             const double x = bracedBay + aside * (axes[1] - knee) / (axes[1] - axes[0]);  // where the beam is there
             // Starts 4 below the head of the front column and rises to the beam 3.5 further back.
             // Both points are told from the level above, hence the -4 and the 0.
             h.span("Steel tube: 4 in", head - DB::XYZ(0, 0, 4), {x, knee, 0}, s + 1, Brace);
           }},
      {.name = "column aside",  // one of them leaves its frame
       .values = {0, 1.25},
       .change =
           [](DrawnHouse& h, int s, double by) {
             const double x = bracedBay + h.says("column aside", s);
             // Moves the front column alone, found at its old place. A newly drawn bay has beam
             // and brace end at the new one, so the model has to bring them along.
             h.move(h.find<DB::FamilyInstance>({x, axes[0], 4}, s), {by, 0, 0});
           },
       .needs = "braced bay"},
  };
}
const HouseTrade toldStructure{structureWords()};

}  // namespace Vantrel::Tarsil
