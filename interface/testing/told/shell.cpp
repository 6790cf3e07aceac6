// The house itself, with all that an architect draws first: its storeys, walls, floors and rooms.
#include "engine/slabs/Floor.h"
#include "interface/DB/hosts/HostObject.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Solid.h"
#include "interface/testing/toldHouse.h"

namespace Vantrel::Tarsil {

// Tells the test how to draw and how to alter the shell of a house: facades, partitions, floors,
// openings, rooms and roof. An entry of the word list may hold a draw step, a change step or both,
// and the static functions do the longer ones. No drawn element is remembered here: a change finds
// its element again by probing the place that h.says gives, so those numbers must still be the old
// ones while it runs. Places are told in the house's own axes, and h.at carries them into the
// model.
static const char* facadeType(bool isThin) { return isThin ? "Plain wall 8 in" : "Outer wall 14 in"; }
static void drawFacades(DrawnHouse& h, int s) {
  const double y = h.says("front", s);
  const bool isHigh = h.says("high facades");
  // High facades are drawn once, with the lowest storey, so the others have nothing left to draw.
  // With 3 storeys they run from level 1 to level 4, where ordinary ones run from s to s + 1.
  if (isHigh && s > 1) return;
  const DB::XYZ corners[]{
      {0, y, 0}, {0, DrawnHouse::depth, 0}, {DrawnHouse::width, DrawnHouse::depth, 0}, {DrawnHouse::width, y, 0}};
  for (int i = 0; i < 4; ++i) {
    // The modulo closes the ring: the walls come in the order left, back, right, front, and the
    // last one ends at the corner where the first began.
    const auto made = h.wall(s, isHigh ? h.says.storeys() + 1 : s + 1, corners[i], corners[(i + 1) % 4],
                             facadeType(h.says("thin facades", s)));
    // The offset counts upwards, so a foot of 3 is stored as -3. Walls of higher storeys keep
    // theirs.
    if (s == 1) made->get_Parameter(DB::BuiltInParameter::WALL_BASE_OFFSET)->Set(-h.says("foot"));
  }
}
// Probes the middle of the front line. The number has to match where the wall stands now, so a
// step that moves the wall must look it up first.
static Ref<DB::Wall> frontOf(const DrawnHouse& h, int s) { return h.wallAt(20, h.says("front", s), s); }
static Ref<DB::Wall> partitionOf(const DrawnHouse& h, int s) { return h.wallAt(h.says("partition", s), 15, s); }
static const char* partitionType(bool isThick) { return isThick ? "Plain wall 8 in" : "Inner wall 5 in"; }

// Goes through every slab and keeps the last one whose height is within 0.01 of the storey's level
// plus its floor height. It throws when none fits, which HouseStory::wrong reports as refused, so
// a number that no longer fits the model does not pass unseen.
static Ref<DB::Floor> floorOf(const DrawnHouse& h, int s) {
  Ref<DB::Floor> found;
  const double height = h.levelOf(s)->get_Elevation() + h.says("floor height", s);
  h.document->native().each<eng::Slab>([&](const eng::Slab& slab) {
    if (std::abs(slab.getHeight() - height) < 0.01) found = wrap<DB::Floor>(&slab);
  });
  if (!found) throw std::runtime_error("There is no floor in storey " + std::to_string(s));
  return found;
}
// Over the left room, up to its walls.
static void drawCeiling(DrawnHouse& h, int s) {
  // The ceiling is made on the native model and not by h.make, so its type, level, height and
  // outline are all set by hand.
  eng::ADocument& model = h.document->native();
  const double x = h.says("partition", s), y = h.says("front", s), z = h.says("ceiling at", s);
  std::vector<geo::Vec> corners;
  for (const DB::XYZ& corner : {DB::XYZ(0, y, z), {x, y, z}, {x, DrawnHouse::depth, z}, {0, DrawnHouse::depth, z}})
    corners.push_back(geo::toVec(h.at(corner, s)));
  const auto made = model.add<eng::Ceiling>();
  made->typeId = model.only<eng::CeilingAttributes>()->id();
  made->levelId = h.levelOf(s)->get_Id();
  // The height is told twice, here and in the z of the corners, and both must come from the same
  // number.
  made->heightAboveLevel = z;
  made->drawOutline(geo::CurveLoop::polygon(corners).curves);
  h.add(wrap<DB::CeilingAndFloor>(&*made));
}

static double halfOf(const Ref<DB::Wall>& wall) { return wall->get_Width() / 2; }
// In the right room, up to the faces of its walls; on a platform, so that nobody takes it for the floor.
static void drawCarpet(DrawnHouse& h, int s) {
  // The right facade's half width serves for front and back too, as drawFacades gives all walls of
  // a storey one type. For a wall of 14 in it is 7/12, so the carpet ends about 0.58 inside the
  // facade lines. The partition has its own half.
  const double outer = halfOf(h.wallAt(DrawnHouse::width, 15, s)),
               left = h.says("partition", s) + halfOf(partitionOf(h, s)), right = DrawnHouse::width - outer,
               front = h.says("front", s) + outer, back = DrawnHouse::depth - outer;
  const auto carpet = h.add(
      h.make->NewFloor(h.outline(s, {{left, front, 0}, {right, front, 0}, {right, back, 0}, {left, back, 0}}), nullptr,
                       h.levelOf(s), false));
  // Floor heights in the list are 0, 0.5 and -0.25, so floorOf, which allows 0.01, does not take a
  // slab at 2.5 for the floor.
  carpet->get_Parameter(DB::BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(2.5);
}
// From the partition to the right facade, between their faces.
static void drawRoomLine(DrawnHouse& h, int s) {
  // The walls are placed by their middle lines, so half a width is added on the left and taken off
  // on the right. A partition at 18 that is 5 in thick lets the line begin at about 18.21.
  const double from = h.says("partition", s) + halfOf(partitionOf(h, s)),
               to = DrawnHouse::width - halfOf(h.wallAt(DrawnHouse::width, 15, s));
  const auto line = New<DB::CurveArray>();
  line->Append(h.line(s, {from, 20, 0}, {to, 20, 0}));
  const auto ground = h.make->NewSketchPlane(New<DB::Plane>(DB::XYZ(0, 0, 1), h.at({}, s)));
  const auto plan = h.make->NewViewPlan("Lines", h.levelOf(s), DB::ViewPlanType::FloorPlan);  // says the level
  // One curve went in, so the first item is the whole result.
  h.add(h.make->NewRoomBoundaryLines(ground, line, plan)->get_Item(0));
  // The plan has served once the line is made. Left here, it would stay in the model as a view
  // that no word tells of.
  h.document->Delete(plan->get_Id());
}

// Indexed by the number of "window". 0 means that there is none, so the first place is empty and
// keeps 1 and 2 in step with their types.
static const char* const windowTypes[]{"", "Fixed window: 60 x 48 in", "Casement window: 48 x 48 in"};
// Looks 2 above the sill, which is half of 48 in, so the probe falls at mid-height of either type.
static Ref<DB::FamilyInstance> windowOf(const DrawnHouse& h, int s) {
  return h.find<DB::FamilyInstance>({h.says("window at", s), h.says("front", s), h.says("sill", s) + 2}, s);
}

static void drawFloor(DrawnHouse& h, int s) {
  const double y = h.says("front", s);
  const auto floor = h.add(h.make->NewFloor(
      h.outline(
          s,
          {{0, y, 0}, {DrawnHouse::width, y, 0}, {DrawnHouse::width, DrawnHouse::depth, 0}, {0, DrawnHouse::depth, 0}}),
      nullptr, h.levelOf(s), true));
  // floorOf looks for this very sum of level and offset, so both have to use the same number.
  floor->get_Parameter(DB::BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM)->Set(h.says("floor height", s));
}

static void slope(const DrawnHouse& h, const Ref<DB::FootPrintRoof>& roof, bool is) {  // from the front and the back
  // The difference of two placed points drops where the house stands and leaves the direction of
  // its width, also on a turned site.
  const geo::Vec along = geo::toVec(h.at({1, 0, 0}, 1) - h.at({}, 1));
  for (const Ref<DB::ModelCurve>& side : *roof->GetProfiles()->get_Item(0)) {
    const auto line = side->get_GeometryCurve();
    const geo::Vec way = unit(geo::toVec(line->get_EndPoint(1) - line->get_EndPoint(0)));
    // Sides along the width give about 1 or -1, the others about 0. The sign says only which way a
    // side runs round the outline, so it is dropped. Left and right sides keep what they had.
    if (std::abs(dot(way, along)) > 0.5) roof->set_DefinesSlope(side, is);
  }
}
static void drawRoof(DrawnHouse& h, int) {
  const int top = h.says.storeys() + 1;
  const auto type = h.typeCalled<DB::RoofType>();
  const auto roof = h.add(h.make->NewFootPrintRoof(h.outline(top, {{-2, -4, 0}, {42, -4, 0}, {42, 32, 0}, {-2, 32, 0}}),
                                                   h.levelOf(top), type, New<DB::ModelCurveArray>()));
  if (h.says("roof") == 2) slope(h, roof, true);
}
static void drawCowl(DrawnHouse& h, int) {  // on the front half of the roof
  const int top = h.says.storeys() + 1;
  // The roof's faces are read below, so the model has to be brought up to date first.
  h.document->Regenerate();
  // Probes 0.1 above the top level, told from the storey below it: with a last height of 10 that
  // is 10.1 in storey top - 1.
  const auto roof = h.find<DB::FootPrintRoof>({20, 15, h.says("height", top - 1) + 0.1}, top - 1);
  const geo::Vec at = geo::toVec(h.at({20, 6, 0}, top)), front = at - geo::toVec(h.at({20, 7, 0}, top));
  const auto options = New<DB::Options>();
  // The cowl is hosted by a face, and faces have a reference for that only if the options ask for
  // it.
  options->set_ComputeReferences(true);
  for (const Ref<DB::GeometryObject>& o : roof->get_Geometry(options)->get_Objects())
    for (const Ref<DB::Face>& f : as<DB::Solid>(o)->get_Faces()) {
      const auto face = as<DB::PlanarFace>(f);
      const geo::Vec out = face ? geo::toVec(face->get_Normal()) : geo::Vec();
      // Leaves out faces that are not planar, as out is zero then, those that are upright or look
      // down, and the slope towards the back. A flat roof gives a product of 0 and passes, with
      // -0.01 as room for rounding.
      if (out.z < 0.1 || dot(out, front) < -0.01) continue;
      // Solves the plane of the face for the height over the point, so that the cowl sits on the
      // slope. For a flat face 1 above the level, out is (0, 0, 1) and rise is 1.
      const double rise = dot(geo::toVec(face->get_Origin()) - at, out) / out.z;
      h.add(h.make->NewFamilyInstance(f, geo::toXYZ(at + geo::Vec{0, 0, rise}), h.at({1, 0, 0}, top) - h.at({}, top),
                                      h.typeCalled<DB::FamilySymbol>("Kitchen unit")));
      // Without leaving here, each further face that fits would get a cowl too.
      return;
    }
}

// For a word with a draw step, 0 means that the thing is not there, and stories use its change
// step just between two other numbers. In a change, by is the new number less the old one, and
// h.says still gives the old, so their sum is the new. A word with needs may look for what that
// other word drew.
static std::vector<HouseWord> shellWords() {
  using enum HouseWord::Of;
  return {
      {"storeys", {3, 2, 4}, Whole},
      {"drawn as", {0}, Whole},         // see DrawnAs
      {"high facades", {0, 1}, Whole},  // through all storeys
      {"site", {0, 1}, Whole},          // 1: 500 ft from the origin, 412 ft up, and turned
      {"copied", {0, 1}, Whole},        // from a house that stands beside it
      {"mirrored", {0, 1}, Whole},      // once it is drawn
      {"undone", {0, 1}, Whole},
      {"opened", {0, 1, 3, 5}, Whole},
      {"shared", {0, 1, 2}, Whole},  // two people change it: 1: in turn; 2: at once, where they work on other storeys
      {.name = "height",             // glass has a line more in the highest storeys
       .values = {10, 11.5, 13, 17},
       .of = Level,
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Level s itself stays, and all above it go along, so the other storeys keep their
             // heights. With 3 storeys and s = 2, levels 4 and 3 move. Going from the top down, a
             // growing storey moves each level into room already made.
             for (int above = h.says.storeys() + 1; above > s; --above)
               h.levelOf(above)->set_Elevation(h.levelOf(above)->get_Elevation() + by);
           }},
      {.name = "facades", .values = {1}, .of = Facade, .draw = drawFacades},
      {.name = "front",
       .values = {0, -2, 1.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Moves the front wall alone. Side walls, partition and floor are drawn up to this
             // line, so the comparison with a newly drawn house holds only if the model brings
             // them along.
             h.move(frontOf(h, s), {0, by, 0});
           }},
      {.name = "foot",  // by so much the facades begin lower than the ground floor
       .values = {0, 1, 3},
       .of = Whole,
       .change =
           [](DrawnHouse& h, int, double by) {
             for (const auto& wall : {frontOf(h, 1), h.wallAt(20, 30, 1), h.wallAt(0, 15, 1), h.wallAt(40, 15, 1)}) {
               const auto foot = wall->get_Parameter(DB::BuiltInParameter::WALL_BASE_OFFSET);
               // Foot and offset have opposite signs: from 1 to 3, by is 2 and the offset goes
               // from -1 to -3.
               foot->Set(foot->AsDouble() - by);
             }
           }},
      {.name = "window",
       .values = {0, 1, 2},
       .of = Facade,
       .draw =
           [](DrawnHouse& h, int s) {
             const DB::XYZ at(h.says("window at", s), h.says("front", s), h.says("sill", s));
             h.put(windowTypes[int(h.says("window", s))], at, s, frontOf(h, s));
           },
       .change = [](DrawnHouse& h, int s,
                    double by) { h.retype(windowOf(h, s), windowTypes[int(h.says("window", s) + by)]); }},
      {.name = "window at",
       .values = {9, 5, 12},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             // The window is found at its old place before it moves, and by goes along the width,
             // so it stays in its wall.
             h.move(windowOf(h, s), {by, 0, 0});
           },
       .needs = "window"},
      {.name = "sill",
       .values = {3, 2.5},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             const auto sill = windowOf(h, s)->get_Parameter(DB::BuiltInParameter::INSTANCE_SILL_HEIGHT_PARAM);
             sill->Set(sill->AsDouble() + by);
           },
       .needs = "window"},
      {.name = "walls within",
       .values = {1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("partition", s);
             h.wall(s, s + 1, {x, h.says("front", s), 0}, {x, DrawnHouse::depth, 0},
                    partitionType(h.says("thick partition", s)));
           }},
      {.name = "partition",
       .values = {18, 15, 19.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             h.move(partitionOf(h, s), {by, 0, 0});
           }},
      {.name = "thick partition",
       .values = {0, 1},
       .change = [](DrawnHouse& h, int s, double by) { h.retype(partitionOf(h, s), partitionType(by > 0)); }},
      {.name = "door",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             h.put("Single door", {h.says("partition", s), 10, 0}, s, partitionOf(h, s));
           }},
      {.name = "socket",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto wall = partitionOf(h, s);
             // The point lies on the partition's right face, half a width from its middle line, so
             // a thick partition puts it further out.
             h.put("Socket", {h.says("partition", s) + wall->get_Width() / 2, 20, 1}, s, wall);
           }},
      {.name = "socket on a face",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const auto face = DB::HostObjectUtils::GetSideFaces(partitionOf(h, s), DB::ShellLayerType::Interior)[0];
             // Here the face is the host, and the point is told on the partition's middle line.
             // The third argument is a direction along the wall, so it is a difference of two
             // placed points and not a place.
             h.add(h.make->NewFamilyInstance(face, h.at({h.says("partition", s), 24, 1}, s),
                                             h.at({0, 1, 0}, s) - h.at({}, s),
                                             h.typeCalled<DB::FamilySymbol>("Socket")));
           }},
      {.name = "cross wall",  // from there to the right facade
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double y = h.says("cross wall at", s);
             h.wall(s, s + 1, {h.says("partition", s), y, 0}, {DrawnHouse::width, y, 0}, partitionType(false));
           }},
      {.name = "cross wall at",
       .values = {13, 16.5},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // 30 lies between the partition, at 19.5 at most, and the right facade, so the probe
             // meets the cross wall wherever the partition stands.
             h.move(h.wallAt(30, h.says("cross wall at", s), s), {0, by, 0});
           },
       .needs = "cross wall"},
      {.name = "cross door",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double y = h.says("cross wall at", s);
             // The door stands at 26 and its host is probed at 30, both on the same cross wall.
             h.put("Single door: 36 x 84 in", {26, y, 0}, s, h.wallAt(30, y, s));
           },
       .needs = "cross wall"},
      {.name = "hatch",  // through the partition
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             const double x = h.says("partition", s);
             // Two opposite corners tell the rectangle: 3 wide along the wall and 2 high, from 3
             // to 5 above the level.
             h.add(h.make->NewOpening(partitionOf(h, s), h.at({x, 23, 3}, s), h.at({x, 26, 5}, s)));
           }},
      {.name = "floor", .values = {1}, .draw = drawFloor},
      {.name = "closet",  // round, in a corner
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // The third point that the arc needs, halfway round a circle of radius 4 about the
             // corner (40, 30). 4 * sqrt(0.5) is about 2.83, so it lies at about (37.17, 27.17).
             const double middle = 4 * std::sqrt(0.5);
             h.wall(s, s + 1, {36, 30, 0}, {40, 26, 0}, "Inner wall 5 in", DB::XYZ(40 - middle, 30 - middle, 0));
           }},
      {.name = "floor height",  // above its level
       .values = {0, 0.5, -0.25},
       .change =
           [](DrawnHouse& h, int s, double by) {
             const auto height = floorOf(h, s)->get_Parameter(DB::BuiltInParameter::FLOOR_HEIGHTABOVELEVEL_PARAM);
             height->Set(height->AsDouble() + by);
           }},
      {.name = "ceiling", .values = {0, 1}, .draw = drawCeiling},
      {.name = "ceiling at",
       .values = {8.5, 9},
       .change =
           [](DrawnHouse& h, int s, double by) {
             // Probes just below the ceiling's height, at a place in the left room, with the old
             // height.
             const auto ceiling = h.find<DB::CeilingAndFloor>({5, 15, h.says("ceiling at", s) - 0.01}, s);
             const auto height = ceiling->get_Parameter(DB::BuiltInParameter::CEILING_HEIGHTABOVELEVEL_PARAM);
             height->Set(height->AsDouble() + by);
           },
       .needs = "ceiling"},
      {.name = "stairwell",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             h.add(h.make->NewOpening(floorOf(h, s), h.outline(s, {{2, 4, 0}, {5, 4, 0}, {5, 12, 0}, {2, 12, 0}}),
                                      false));
           }},
      {.name = "shaft",
       .values = {0, 1},
       .of = Whole,
       .draw =
           [](DrawnHouse& h, int) {
             // Runs from the lowest level to the one above the highest storey, so one opening
             // serves the whole house.
             h.add(h.make->NewOpening(h.levelOf(1), h.levelOf(h.says.storeys() + 1),
                                      h.outline(1, {{8, 24, 0}, {10, 24, 0}, {10, 27, 0}, {8, 27, 0}})));
           }},
      {.name = "table",
       .values = {0, 1},
       .draw =
           [](DrawnHouse& h, int s) {
             // Placed at the floor's height and not at the level's, with that floor as host.
             h.put("Table", {6, 20, h.says("floor height", s)}, s, floorOf(h, s));
           }},
      {.name = "rooms",
       .values = {0, 1},
       .of = Level,
       .draw =
           [](DrawnHouse& h, int s) {
             // One point on either side of the partition. At 26 they lie behind a cross wall or a
             // room line, and (36, 26) is about 5.7 from the closet's corner, so outside its
             // radius of 4.
             for (const double x : {4.0, 36.0}) {
               // NewRoom takes a bare pair of model coordinates, so the point is placed before x
               // and y are read from it.
               const DB::XYZ at = h.at({x, 26, 0}, s);
               h.add(h.make->NewRoom(h.levelOf(s), DB::UV(at.get_X(), at.get_Y())));
             }
           }},
      {.name = "roof",  // 2: it falls to the front and to the back
       .values = {0, 1, 2},
       .of = Whole,
       .draw = drawRoof,
       .change =
           [](DrawnHouse& h, int, double by) {
             const auto roof = h.find<DB::FootPrintRoof>({20, 15, h.says("height", h.says.storeys()) + 0.1},
                                                         h.says.storeys());
             // Between 1 and 2 just the slopes differ, so the roof stays and is not drawn anew: by
             // is 1 towards the sloped roof and -1 back to the flat one.
             slope(h, roof, by > 0);
           }},
      {.name = "cowl", .values = {0, 1}, .of = Whole, .draw = drawCowl, .needs = "roof"},
      {"exchanged", {0, 1}, Whole},  // groups: the upper storeys are of another type, and then get theirs
      {.name = "thin facades",
       .values = {0, 1},
       .of = Facade,
       .change =
           [](DrawnHouse& h, int s, double by) {
             // All four walls change together, as drawFacades gives them one type and drawCarpet
             // counts on that.
             for (const auto& wall : {frontOf(h, s), h.wallAt(20, 30, s), h.wallAt(0, 15, s), h.wallAt(40, 15, s)})
               h.retype(wall, facadeType(by > 0));
           }},
      {.name = "carpet", .values = {0, 1}, .draw = drawCarpet},
      {.name = "room line", .values = {0, 1}, .of = Level, .draw = drawRoomLine, .needs = "rooms"},
      {"tried", {0, 1, 2}, Whole},  // each change first, and taken back; 2: as a transaction of a group
  };
}
// Stories keep pointers to words and tell them apart by address, so the list has to stay in place
// once it is built.
const HouseTrade toldShell{shellWords()};

}  // namespace Vantrel::Tarsil
