// Curtain walls, in a wall and as a bay, curtain systems, and glass roofs.
#include "interface/DB/curtains/CurtainGrid.h"
#include "interface/DB/curtains/CurtainSystem.h"
#include "interface/DB/curtains/Panel.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Draws glass into a told house and changes it later: a strip in the back wall, a bay before the
// right facade, a skin over the left one and a glass roof. A word's draw builds from the numbers
// in h.says; its change gets the difference as by, and runs while h.says still holds the old
// numbers. Nothing here keeps hold of an element, so a change first finds its wall, panel or line
// again by where the old numbers put it.
static const char* const glassTypes[]{"Shop front", "Curtain wall"};

// --- glass in the back wall

// Whose line has its middle there. Its panels alone have shapes, and some may be walls.
static Ref<DB::Wall> glassAt(const DrawnHouse& h, int s, double x, double y) {
  // Plain walls are passed over, as they have no grid. The middle must agree within 0.01 in height
  // too, since h.at adds the level's elevation to z 0, so the same glass in another storey does
  // not match.
  for (const Ref<DB::Element>& e : New<DB::FilteredElementCollector>(h.document)->OfClass<DB::Wall>()) {
    const auto wall = as<DB::Wall>(e);
    if (!wall->get_CurtainGrid()) continue;
    const auto line = as<DB::LocationCurve>(wall->get_Location())->get_Curve();
    if (line->Evaluate(0.5, true).DistanceTo(h.at({x, y, 0}, s)) < 0.01) return wall;
  }
  throw std::runtime_error("There is no glass in storey " + std::to_string(s));
}
static Ref<DB::Wall> glassOf(const DrawnHouse& h, int s) {
  // The strip is 12 ft long, so its middle is 6 from its start: drawn at 24, it is looked for at
  // 30.
  return glassAt(h, s, h.says("glass at", s) + 6, DrawnHouse::depth);
}
static void addGlassLine(DrawnHouse& h, int s, double along) {
  // The first false asks for an upright line, which the grid lists among its V lines. The last one
  // lets it run through the whole height instead of one segment.
  glassOf(h, s)->get_CurtainGrid()->AddGridLine(false, h.at({h.says("glass at", s) + along, DrawnHouse::depth, 3}, s),
                                                false);
}

// --- a bay of glass before the right facade

static const double bayFrom = 4, bayTo = 11;
static Ref<DB::Wall> bayFront(const DrawnHouse& h, int s) {
  // The front runs from y 4 to 11, so its middle lies at 7.5.
  return glassAt(h, s, DrawnHouse::width + h.says("bay depth", s), (bayFrom + bayTo) / 2);
}
// Something else in the place of what fills the cell around that point.
static void fill(DrawnHouse& h, int s, const Ref<DB::Wall>& wall, const DB::XYZ& point,
                 const Ref<DB::ElementType>& with) {
  const DB::XYZ there = h.at(point, s);
  const auto grid = wall->get_CurtainGrid();
  // Measured to the middle of the box, because a panel, a door and a wall may all fill a cell, and
  // a box is what they have in common.
  const auto distance = [&](const Ref<DB::Element>& e) {
    const auto box = e->get_BoundingBox(nullptr);
    return ((box->get_Min() + box->get_Max()) * 0.5).DistanceTo(there);
  };
  // At equal distances the earlier one stays, so callers should choose a point that is clearly
  // nearest to one cell.
  Ref<DB::Element> nearest;
  for (const Ref<DB::Element>& e : grid->get_Panels())
    if (!nearest || distance(e) < distance(nearest)) nearest = e;
  grid->ChangePanelType(nearest, with);
}
static void fillBay(DrawnHouse& h, int s, bool hasDoor) {
  // This gives y 9.25. The same point serves to put the door in and to find it again when the
  // glass comes back.
  const DB::XYZ at(DrawnHouse::width + h.says("bay depth", s), bayTo - 1.75, 4);
  fill(h, s, bayFront(h, s), at,
       hasDoor ? Ref<DB::ElementType>(h.typeCalled<DB::FamilySymbol>("Single door")) : h.typeCalled<DB::PanelType>());
}
static Ref<DB::Wall> baySide(const DrawnHouse& h, int s, double y) {
  // The middle shifts with the depth: 2.5 from the facade in a bay 5 deep, 3.5 in one 7 deep.
  return glassAt(h, s, DrawnHouse::width + h.says("bay depth", s) / 2, y);
}
static void fillSide(DrawnHouse& h, int s, bool hasWall) {
  const DB::XYZ at(DrawnHouse::width + 1, bayTo, 4);  // in the middle of a deep bay, two are equally near
  fill(h, s, baySide(h, s, bayTo), at,
       hasWall ? Ref<DB::ElementType>(h.typeCalled<DB::WallType>("Plain wall 8 in")) : h.typeCalled<DB::PanelType>());
}
static void openSide(DrawnHouse& h, int s, bool isOpen) {  // without the piece of a line 8 ft up
  const double x = DrawnHouse::width;
  for (const Ref<DB::Element>& e : baySide(h, s, bayFrom)->get_CurtainGrid()->get_UGridLines()) {
    const auto line = as<DB::CurtainGridLine>(e);
    const auto piece = h.line(s, {x, bayFrom, 8}, {x + h.says("bay depth", s), bayFrom, 8});
    // The full curve still reaches over a segment that was removed, so the line is found again
    // when the segment is to be put back.
    if (line->get_FullCurve()->Distance(piece->get_EndPoint(0)) > 0.01) continue;
    if (isOpen) line->RemoveSegment(piece);
    else line->AddSegment(piece);
  }
}

static void drawBay(DrawnHouse& h, int s) {
  const double x = DrawnHouse::width, out = x + h.says("bay depth", s);
  // Out from the facade, along and back again: the side at 11, the front, the side at 4. The
  // facade itself closes the fourth side, so four corners make three walls.
  const DB::XYZ corners[]{{x, bayTo, 0}, {out, bayTo, 0}, {out, bayFrom, 0}, {x, bayFrom, 0}};
  for (int i = 0; i < 3; ++i) h.wall(s, s + 1, corners[i], corners[i + 1], glassTypes[0]);
  // The walls get their grids and panels here; the steps below look for them.
  h.document->Regenerate();
  // These three words have no draw of their own, so a bay that is drawn with them already set must
  // follow them here.
  if (h.says("bay door", s)) fillBay(h, s, true);
  if (h.says("bay wall", s)) fillSide(h, s, true);
  if (h.says("open bay", s)) openSide(h, s, true);
}

// Over its long sides. A mirrored outline may begin elsewhere.
static void setSlopes(const Ref<DB::FootPrintRoof>& roof, bool isSloped) {
  // The outline is 12 by 20 ft, so a length of 15 tells the long sides from the short ones,
  // whatever the order of the curves.
  for (const Ref<DB::ModelCurve>& side : *roof->GetProfiles()->get_Item(0))
    if (side->get_GeometryCurve()->get_Length() > 15) roof->set_DefinesSlope(side, isSloped);
}

static std::vector<HouseWord> facadeWords() {
  using enum HouseWord::Of;
  return {
      {.name = "glass",
       .values = {0, 1},
       .of = Facade,
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("glass at", s), y = DrawnHouse::depth;
             // Unlike the bay, which h.wall ties to the next level, this wall has a height of its
             // own, so that "glass height" can change it.
             h.add(h.make->NewWall(h.line(s, {x, y, 0}, {x + 12, y, 0}),
                                   h.typeCalled<DB::WallType>(glassTypes[int(h.says("glass type", s))]), h.levelOf(s),
                                   h.says("glass height", s), 0, false, false));
             h.document->Regenerate();
             // 0 means that no line was added.
             if (const double along = h.says("glass line", s)) addGlassLine(h, s, along);
           }},
      {.name = "glass at",
       .values = {24, 26, 22.5},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             h.move(glassOf(h, s), {by, 0, 0});
           },
       .needs = "glass"},
      {.name = "glass height",
       .values = {8, 7, 9},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             const auto height = glassOf(h, s)->get_Parameter(DB::BuiltInParameter::WALL_USER_HEIGHT_PARAM);
             height->Set(height->AsDouble() + by);
           },
       .needs = "glass"},
      {.name = "glass type",
       .values = {0, 1},
       .of = Facade,
       .change = [](DrawnHouse& h, int s,
                    double by) { h.retype(glassOf(h, s), glassTypes[int(h.says("glass type", s) + by)]); },
       .needs = "glass"},
      {.name = "glass line",  // that somebody has added, so far along
       .values = {0, 2, 3},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             // From 0 to 2, by is the whole distance and a line is added; from 2 to 3 the line is
             // moved by 1; from 3 to 0, by is -3 and it is deleted.
             const double old = h.says("glass line", s);
             if (!old) return addGlassLine(h, s, by);
             const DB::XYZ at = h.at({h.says("glass at", s) + old, DrawnHouse::depth, 3}, s);
             for (const Ref<DB::Element>& e : glassOf(h, s)->get_CurtainGrid()->get_VGridLines()) {
               const auto line = as<DB::CurtainGridLine>(e);
               if (line->get_FullCurve()->Distance(at) > 0.01) continue;
               if (old + by == 0) h.document->Delete(line->get_Id());
               else h.move(line, {by, 0, 0});
               // Leaves the loop at once, so the list is not gone through any further after a line
               // in it was deleted.
               return;
             }
             throw std::runtime_error("There is no line");
           },
       .needs = "glass"},
      {.name = "bay", .values = {0, 1}, .draw = drawBay},
      {.name = "bay depth",
       .values = {5, 7, 3.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Only the front is moved. The sides have to stretch with it, because baySide then
             // looks for their middles at half the new depth.
             h.move(bayFront(h, s), {by, 0, 0});
           },
       .needs = "bay"},
      {.name = "bay door",
       .values = {0, 1},
       .change = [](DrawnHouse& h, int s, double by) { fillBay(h, s, by > 0); },
       .needs = "bay"},
      {.name = "bay wall",
       .values = {0, 1},
       .change = [](DrawnHouse& h, int s, double by) { fillSide(h, s, by > 0); },
       .needs = "bay"},
      {.name = "open bay",
       .values = {0, 1},
       .change = [](DrawnHouse& h, int s, double by) { openSide(h, s, by > 0); },
       .needs = "bay"},
      {.name = "bay rooms",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // 2 ft out is inside the bay even at its least depth of 3.5, and y 7 lies between its
             // sides at 4 and 11.
             const DB::XYZ at = h.at({DrawnHouse::width + 2, 7, 0}, s);
             h.add(h.make->NewRoom(h.levelOf(s), DB::UV(at.get_X(), at.get_Y())));
           },
       .needs = "bay"},
      {.name = "skin",  // over the left facade
       .values = {0, 1},
       .of = Facade,
       .draw =
           [](DrawnHouse& h, int s) {
             const auto wall = h.wallAt(0, 15, s);
             // The system is laid on faces, while GetSideFaces gives references, so each one is
             // looked up in the shape of the wall.
             const auto faces = New<DB::FaceArray>();
             for (const auto& side : DB::HostObjectUtils::GetSideFaces(wall, DB::ShellLayerType::Exterior))
               faces->Append(as<DB::Face>(wall->GetGeometryObjectFromReference(side)));
             h.add(h.make->NewCurtainSystem(faces, h.typeCalled<DB::CurtainSystemType>("Curtain system 60 x 96 in")));
           }},
      {.name = "glass roof",  // 2: it falls to two sides
       .values = {0, 1, 2},
       .of = Whole,
       .draw =
           [](DrawnHouse& h, int) {
             // The level above the last storey: DrawnHouse::draw makes one level more than there
             // are storeys.
             const int top = h.says.storeys() + 1;
             const auto roof = h.add(h.make->NewFootPrintRoof(
                 h.outline(top, {{50, 0, 0}, {62, 0, 0}, {62, 20, 0}, {50, 20, 0}}), h.levelOf(top),
                 h.typeCalled<DB::RoofType>("Sloped glazing"), New<DB::ModelCurveArray>()));
             // The slopes are set once the roof exists, because setSlopes goes through the roof's
             // own profile curves.
             if (h.says("glass roof") == 2) setSlopes(roof, true);
           },
       .change =
           [](DrawnHouse& h, int, double by) {
             // Comes into play between 1 and 2, since from or to 0 the roof is drawn or deleted
             // instead: by is 1 to slope the long sides and -1 to lay them flat.
             for (const Ref<DB::Element>& e :
                  New<DB::FilteredElementCollector>(h.document)->OfClass<DB::FootPrintRoof>()) {
               const auto roof = as<DB::FootPrintRoof>(e);
               // Roofs without curtain grids are left as they are.
               if (roof->get_CurtainGrids()) setSlopes(roof, by > 0);
             }
           }},
  };
}
const HouseTrade toldFacades{facadeWords()};

}  // namespace Vantrel::Tarsil
