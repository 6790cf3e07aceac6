// A house as it is handed over: rooms with their names, doors and windows with their marks, what is measured, and a
// sheet with its plan, a section and a view. It is built in every new project and drawn when that is saved.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Events.h>
#include <cmath>
#include <cstdio>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;

static constexpr double kHalfTurn = 3.14159265358979;

// The steps share the walls: addWalls fills them, and openings and dimensions read them later. The
// model is drawn in feet, with y pointing north, and the levels and types are looked up by name,
// so the project must already contain them.
struct Bungalow {
  const Ref<Document> document;
  // Members are initialised in the order they are declared, so document has to stay first: create,
  // the levels and the plan are all fetched from it.
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), eaves = named<Level>(document, "Level 2");
  const Ref<ViewPlan> plan = named<ViewPlan>(document, "Level 1");
  // Going round clockwise, seen from above, keeps the outside on the left. Reversing the order
  // would turn the brick side of the outer walls inwards.
  const XYZ corners[4] = {{0, 0, 0}, {0, 26, 0}, {40, 26, 0}, {40, 0, 0}};  // the outer side lies on the left
  Ref<Wall> west{}, north{}, east{}, south{}, middle{}, across{}, bath{};

  Ref<FamilySymbol> type(const char* family, const char* name) const { return typeNamed(document, family, name); }
  Ref<Wall> wall(const char* type, const XYZ& from, const XYZ& to) const {
    return create->NewWall(Line::get_Bound(from, to), named<WallType>(document, type), ground, 10, 0, false, false);
  }
  Ref<CurveArray> outline() const {
    const auto curves = New<CurveArray>();
    // The remainder closes the loop: for i = 3 the line runs from corners[3] back to corners[0].
    for (int i = 0; i < 4; ++i) curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
    return curves;
  }

  // The inner walls split the house at x = 22. East of that, across at y = 14 parts the bedroom
  // from the south side, and bath at x = 31 halves that side into two rooms 9 wide.
  void addWalls() {
    const char *outer = "Brick base, studs above", *inner = "Inner wall 5 in";
    west = wall(outer, corners[0], corners[1]), north = wall(outer, corners[1], corners[2]);
    east = wall(outer, corners[2], corners[3]), south = wall(outer, corners[3], corners[0]);
    middle = wall(inner, {22, 0, 0}, {22, 26, 0});
    across = wall(inner, {22, 14, 0}, {40, 14, 0});
    bath = wall(inner, {31, 0, 0}, {31, 14, 0});
  }
  void addSlabs() const {
    create->NewFloor(outline(), nullptr, ground, false);
    const auto lines = New<ModelCurveArray>();
    // The call fills lines with the edges of the roof, so the loop has to come after it. A slope
    // on all four edges gives a hipped roof, and atan(0.5), about 26.6 degrees, rises 1 for 2
    // across.
    const auto roof = create->NewFootPrintRoof(outline(), eaves, all<RoofType>(document).front(), lines);
    for (const Ref<ModelCurve>& line : *lines) {
      roof->set_DefinesSlope(line, true);
      roof->set_SlopeAngle(line, std::atan(0.5));
      roof->set_Overhang(line, 2);
    }
  }

  // With its mark, a little beside it.
  Ref<FamilyInstance> insert(const Ref<Wall>& wall, const char* family, const char* size, const XYZ& where,
                             const char* mark, const XYZ& aside) const {
    const Ref<FamilyInstance> made = create->NewFamilyInstance(where, type(family, size), wall,
                                                               Structure::StructuralType::NonStructural);
    made->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(mark);
    // The tag stands in the plan at where + aside: D1 at {11, 0, 0} with {0, -2, 0} gets its tag
    // at {11, -2, 0}, outside the south wall.
    create->NewTag(plan, made, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, where + aside);
    return made;
  }
  void addDoorsAndWindows() const {
    insert(south, "Single door", "36 x 84 in", {11, 0, 0}, "D1", {0, -2, 0});
    // D2 at y = 11 leads to the kitchen, D3 at y = 17 to the bedroom, as the wall between them
    // meets middle at y = 14.
    insert(middle, "Single door", "32 x 84 in", {22, 11, 0}, "D2", {-1.5, 0, 0})->flipFacing();
    insert(middle, "Single door", "32 x 84 in", {22, 17, 0}, "D3", {-1.5, 0, 0})->flipFacing();
    insert(bath, "Single door", "32 x 84 in", {31, 11, 0}, "D4", {-1.5, 0, 0})->flipFacing();
    const struct {
      // A reference to the member, so the table must be built after addWalls has filled the walls.
      // The third coordinate in where is the height of the sill.
      const Ref<Wall>& wall;
      const char *family, *size;
      XYZ where;
      const char* mark;
      XYZ aside;
    } windows[] = {{south, "Casement window", "48 x 48 in", {4, 0, 3}, "W1", {0, -2, 0}},
                   {south, "Casement window", "60 x 48 in", {26, 0, 3}, "W2", {0, -2, 0}},
                   {south, "Fixed window", "24 x 48 in", {36, 0, 3}, "W3", {0, -2, 0}},
                   {east, "Casement window", "60 x 48 in", {40, 20, 3}, "W4", {2, 0, 0}},
                   {north, "Casement window", "72 x 60 in", {31, 26, 2}, "W5", {0, 2, 0}},
                   {north, "Casement window", "72 x 60 in", {11, 26, 2}, "W6", {0, 2, 0}},
                   {west, "Casement window", "60 x 48 in", {0, 13, 3}, "W7", {-2, 0, 0}}};
    for (const auto& w : windows) insert(w.wall, w.family, w.size, w.where, w.mark, w.aside);
  }

  void put(const char* family, const char* size, const XYZ& where, double turn = 0) const {
    const Ref<FamilyInstance> made = create->NewFamilyInstance(where, type(family, size), ground,
                                                               Structure::StructuralType::NonStructural);
    // The turn is in radians about an upright axis through where, so the piece stays in its place.
    if (turn != 0) document->Rotate(made, Line::get_Unbound(where, {0, 0, 1}), turn);
  }
  void addFurniture() const {
    put("Table", "72 x 36 in", {8, 18, 0});
    for (const double x : {6.5, 9.5}) {
      put("Chair", "18 x 20 in", {x, 20, 0});
      put("Chair", "18 x 20 in", {x, 16, 0}, kHalfTurn);
    }
    put("Desk", "60 x 30 in", {4, 1.9, 0}, kHalfTurn);
    put("Chair", "18 x 20 in", {4, 3.9, 0});
    put("Bed", "60 x 80 in", {35, 22, 0});
    // The units are 2 feet wide and leave a gap from 24.25 to 26.25, which the sink at 25.25
    // fills.
    for (const double x : {23.25, 27.25, 29.25}) put("Kitchen unit", "24 x 24 in", {x, 1.6, 0}, kHalfTurn);
    put("Sink unit", "24 x 24 in", {25.25, 1.6, 0}, kHalfTurn);
    put("Bath", "60 x 30 in", {36.9, 12.5, 0});
    put("Toilet", "15 x 26 in", {38.3, 8, 0}, -kHalfTurn / 2);
    put("Wash basin", "20 x 18 in", {38.65, 4.5, 0}, -kHalfTurn / 2);
  }
  void addRooms() const {
    const struct {
      // Each point has to lie inside the walls that bound its room, so moving a wall may mean
      // moving the point. The kitchen at {26.5, 6} lies between x = 22 and 31, south of y = 14.
      const char* name;
      UV where;
    } rooms[] = {{"Living room", {12, 9}}, {"Kitchen", {26.5, 6}}, {"Bathroom", {34.5, 6}}, {"Bedroom", {27, 20}}};
    for (const auto& r : rooms) {
      const auto room = create->NewRoom(ground, r.where);
      room->set_Name(r.name);
      create->NewRoomTag(room, r.where, nullptr);
    }
  }

  // Along the line from face to face, or between grids.
  void measure(const XYZ& from, const XYZ& to, const std::vector<Ref<Wall>>& walls) const {
    const auto faces = New<ReferenceArray>();
    // Measuring goes to the outer face of each wall, so the walls handed in should be parallel and
    // the line should cross them.
    for (const Ref<Wall>& wall : walls)
      faces->Append(HostObjectUtils::GetSideFaces(wall, ShellLayerType::Exterior).at(0));
    create->NewDimension(plan, Line::get_Bound(from, to), faces);
  }
  void addDimensions() const {
    // The chain with the inner walls lies 7 from the house and the total length 10, so they do not
    // run into each other.
    measure({0, -7, 0}, {40, -7, 0}, {west, middle, bath, east});
    measure({0, -10, 0}, {40, -10, 0}, {west, east});
    measure({-7, 0, 0}, {-7, 26, 0}, {south, north});
    measure({47, 0, 0}, {47, 26, 0}, {south, across, north});
  }

  Ref<ViewSection> cut() const {  // looks north, from the middle of the house
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // X keeps its direction along the house, Y becomes up and Z points south, towards the viewer.
    // In depth, Min z = -16 reaches y = 12 + 16 = 28, just past the north wall at 26; in width, -5
    // to 45 leaves 5 on either side.
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin({0, 12, 0});
    box->set_Transform(upright);
    box->set_Min({-5, -3, -16});
    box->set_Max({45, 19, 0});
    return create->NewViewSection(box);
  }
  void addSheet() const {
    create->NewAnnotationSymbol({52, 30, 0}, as<AnnotationSymbolType>(type("North arrow", "North arrow")), plan);
    const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", "A1"));
    sheet->set_Name("Plan, section and view");
    document->get_ProjectInformation()->set_Name("Bungalow");
    const auto section = cut();
    const auto space = named<View3D>(document, "{3D}");
    // At 1:50 the 40 feet of the house take 0.8 feet on the sheet, which the positions below allow
    // for.
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{plan, section, space}) view->set_Scale(50);
    sheet->AddView(plan, {0.85, 1.35});
    sheet->AddView(section, {0.85, 0.45});
    sheet->AddView(space, {2, 1.2});
  }

  // Walls come first, since doors, windows, rooms and dimensions need them, and the sheet comes
  // last, when there is something to show. One transaction holds it all, so the house is committed
  // as a whole.
  void build() {
    Transaction transaction(document, "Build the bungalow");
    transaction.Start();
    addWalls();
    addSlabs();
    addDoorsAndWindows();
    addFurniture();
    addRooms();
    addDimensions();
    addSheet();
    transaction.Commit();
  }
};

class BungalowAddIn : public BuildsInNewProjects<Bungalow> {};
TARSIL_ADD_IN(BungalowAddIn, "Bungalow", "3e7c9d10-52ab-4f6e-8d27-a1b6c0f4e985", "Tarsil examples")
