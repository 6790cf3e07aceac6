// An add-in's day: it builds a small house in every new project, and tells what happens to the model from then on.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Electrical.h>
#include <tarsil/DB/Events.h>
#include <algorithm>
#include <cstdio>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;

// Fills each new project with a furnished house, then with its electricity, and reports on the
// console what happens to documents afterwards. The handlers registered at startup drive
// everything: creation runs build, bringPower and describe in that order, opening runs describe
// alone, and saving under a new name draws the sheets. bringPower relies on the rooms that build
// lays out, since its lamps, sockets and panel stand at fixed points within them. Both place
// things through Furnisher. Angles are in radians, as this constant shows.
static constexpr double kHalfTurn = 3.14159265358979;

// What the library brings: doors and windows in walls, and furniture on the floor.
struct Furnisher {
  const Ref<Document> document;
  const Ref<Level> ground;

  // The wall is passed as the host of the door or window, so the point is chosen on the line of
  // that wall: (15, 0, 0) lies on the southern one.
  Ref<FamilyInstance> in(const Ref<Wall>& wall, const char* family, const char* size, const XYZ& where) const {
    return document->get_Create()->NewFamilyInstance(where, typeNamed(document, family, size), wall,
                                                     Structure::StructuralType::NonStructural);
  }
  Ref<FamilyInstance> put(const char* family, const char* size, const XYZ& where, double turn = 0) const {
    const Ref<FamilyInstance> made = document->get_Create()->NewFamilyInstance(
        where, typeNamed(document, family, size), ground, Structure::StructuralType::NonStructural);
    // The axis is a vertical line through the point of insertion, so the thing turns on the spot.
    if (turn != 0) document->Rotate(made, Line::get_Unbound(where, {0, 0, 1}), turn);
    return made;
  }
};

// Outer walls 30 by 20 feet, a wall between two rooms, and what people need in them.
static void build(const Ref<Document>& document) {
  Transaction transaction(document, "Build the house");
  transaction.Start();
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1");

  const XYZ corners[] = {{0, 0, 0}, {0, 20, 0}, {30, 20, 0}, {30, 0, 0}};  // the outer side lies on the left
  // All walls start at the ground level and are 10 feet high.
  const auto wall = [&](const char* type, const XYZ& from, const XYZ& to) {
    return create->NewWall(Line::get_Bound(from, to), named<WallType>(document, type), ground, 10, 0, false, false);
  };
  std::vector<Ref<Wall>> outer;
  // The order fixes the indices used below: 0 is the western wall, 1 the northern, 2 the eastern,
  // 3 the southern. The modulo leads the last wall back to the first corner.
  for (int i = 0; i < 4; ++i) outer.push_back(wall("Outer wall 14 in", corners[i], corners[(i + 1) % 4]));
  // Divides the 30 feet into rooms of 12 and 18.
  const Ref<Wall> inner = wall("Inner wall 5 in", {12, 0, 0}, {12, 20, 0});

  const Furnisher add{document, ground};
  add.in(outer[3], "Single door", "36 x 84 in", {15, 0, 0});
  add.in(inner, "Single door", "32 x 84 in", {12, 5, 0})->flipFacing();  // it opens into the smaller room
  add.in(outer[1], "Casement window", "60 x 48 in", {6, 20, 3});         // 3 feet above the floor
  add.in(outer[1], "Casement window", "72 x 60 in", {21, 20, 2});
  add.in(outer[2], "Fixed window", "60 x 48 in", {30, 10, 3});
  add.in(outer[3], "Fixed window", "36 x 48 in", {24, 0, 3});
  add.put("Desk", "60 x 30 in", {6, 17.5, 0});
  add.put("Chair", "18 x 20 in", {6, 15.5, 0}, kHalfTurn);
  add.put("Table", "72 x 36 in", {21, 11, 0});
  // Chairs south of their table are turned by half and those north of it are not, so that all face
  // it. The chair at the desk, also on the south side, follows the same rule.
  for (const double x : {19.5, 22.5}) {
    add.put("Chair", "18 x 20 in", {x, 13, 0});
    add.put("Chair", "18 x 20 in", {x, 9, 0}, kHalfTurn);
  }

  // Axes with their distances, and a sheet that shows the house from three sides
  const Ref<ViewPlan> plan = named<ViewPlan>(document, "Level 1");
  const auto axes = New<ReferenceArray>();
  // The axes lie on the lines of the western, inner and eastern walls, so the dimension across
  // them reads 12 and 18 feet. They end at y -5, and the dimension line runs a foot beyond that.
  for (const double x : {0, 12, 30})
    axes->Append(New<Reference>(create->NewGrid(Line::get_Bound({x, -5, 0}, {x, 25, 0}))));
  create->NewDimension(plan, Line::get_Bound({0, -6, 0}, {30, -6, 0}), axes);
  const auto across = New<BoundingBoxXYZ>();  // looks north, from the middle of the house
  const auto upright = New<Transform>();
  // Stands the box upright: its y is height and its z points south, towards the viewer.
  upright->set_BasisY({0, 0, 1});
  upright->set_BasisZ({0, -1, 0});
  upright->set_Origin({0, 10, 0});
  across->set_Transform(upright);
  // Local z from -12 to 0 is y from 22 down to 10 in the model, which takes in the northern half
  // with its wall at y 20. Sideways the box leaves 3 feet on either side of the house.
  across->set_Min({-3, -2, -12});
  across->set_Max({33, 13, 0});
  const Ref<ViewSheet> sheet = create->NewViewSheet(typeNamed(document, "Title block", "A3"));
  sheet->set_Name("Plan, section and view");
  document->get_ProjectInformation()->set_Name("A small house");
  sheet->AddView(plan, {0.45, 0.6});
  sheet->AddView(create->NewViewSection(across), {1.05, 0.72});
  sheet->AddView(named<View3D>(document, "{3D}"), {1.05, 0.38});
  transaction.Commit();
}

// Lamps, sockets, and the panel that feeds them, with a sheet of their own.
static void bringPower(const Ref<Document>& document) {
  using namespace Electrical;
  // A transaction apart from that of the house, so light and power are a change of their own.
  Transaction transaction(document, "Bring light and power");
  transaction.Start();
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1");
  const Furnisher add{document, ground};
  // The inner wall is 5 inches thick, so its face is about 0.21 feet from its line at x 12: the
  // panel stands against it, on the side of the larger room, and is turned by a quarter.
  const Ref<FamilyInstance> panel = add.put("Panel board", "Single phase, 120/240 V", {12.2, 10, 0}, kHalfTurn / 2);
  panel->get_Parameter(BuiltInParameter::QYN_ELEC_PANEL_NAME)->Set(String("P1"));
  panel->get_Parameter(BuiltInParameter::QYN_ELEC_MAX_POLE_BREAKERS)->Set(12);
  // The panel gets its distribution system before feed connects the first circuit to it.
  as<ElectricalEquipment>(panel->get_MEPModel())
      ->set_DistributionSystem(named<DistributionSysType>(document, "120/240 Single"));

  // Makes one circuit of the things given. The wires come last, when the circuit knows both its
  // members and its panel, and are drawn in the given plan only.
  const auto feed = [&](const char* name, const Ref<ViewPlan>& plan, const std::vector<Ref<FamilyInstance>>& things) {
    // Within this lambda the name hides the function template all, which other functions here
    // call.
    const auto all = New<ElementSet>();
    for (const Ref<FamilyInstance>& thing : things) all->Insert(thing);
    const Ref<ElectricalSystem> circuit = create->NewElectricalSystem(all, ElectricalSystemType::PowerCircuit);
    circuit->set_LoadName(name);
    circuit->SelectPanel(panel);
    circuit->NewWires(plan, WiringType::Arc);
  };
  // Hangs at 9 feet, a foot below the top of the walls.
  const auto lamp = [&](double x, double y) { return add.put("Ceiling lamp", "Of 100 VA", {x, y, 9}); };
  const auto socket = [&](double x, bool isNorth) {
    // Half of a 14 inch wall is 0.58 feet, so 0.6 and 19.4 are just at the inner faces of the
    // southern and northern walls. The southern sockets are turned by half to face the room.
    return add.put("Socket", "Of 180 VA", {x, isNorth ? 19.4 : 0.6, 1.5}, isNorth ? 0 : kHalfTurn);
  };
  // Two plans of one level keep the wires of the lamps apart from those of the sockets.
  const Ref<ViewPlan> lights = create->NewViewPlan("Lights", ground, ViewPlanType::CeilingPlan),
                      sockets = create->NewViewPlan("Sockets", ground, ViewPlanType::FloorPlan);
  // Six lamps of 100 VA make a circuit of 600 VA, and three sockets one of 540. The sockets are
  // split by room: x below 12 is the study, above it the living room.
  feed("Lights", lights, {lamp(6, 6), lamp(6, 14), lamp(18, 5), lamp(18, 15), lamp(24, 5), lamp(24, 15)});
  feed("Sockets of the study", sockets, {socket(5.5, true), socket(1.5, true), socket(2, false)});
  feed("Sockets of the living room", sockets, {socket(18, false), socket(20, true), socket(27, true)});

  const Ref<ViewSheet> sheet = create->NewViewSheet(typeNamed(document, "Title block", "A3"));
  sheet->set_Name("Light and power");
  sheet->AddView(lights, {0.5, 0.3});
  sheet->AddView(sockets, {1.11, 0.62});
  // The schedule is made for the panel by its id, after all three circuits have been connected.
  const auto schedule = PanelScheduleView::CreateInstanceView(document, panel->get_Id());
  PanelScheduleSheetInstance::Create(document, schedule->get_Id(), sheet)->set_Origin({0.12, 0.9, 0});
  transaction.Commit();
}

// Pictures of all that stands on the sheets, and of the sheets themselves.
static void draw(const Ref<Document>& document) {
  // Each sheet is followed by the views on it, so a sheet with three views adds four ids.
  std::vector<ElementId> views;
  for (const Ref<ViewSheet>& sheet : all<ViewSheet>(document)) {
    views.push_back(sheet->get_Id());
    for (const Ref<View>& view : sheet->get_Views()) views.push_back(view->get_Id());
  }
  // Without sheets there is nothing to draw, and no count is printed.
  if (views.empty()) return;
  drawPictures(document, views, 1600);
  std::printf("Drew %zu pictures\n", views.size());
}

// Prints the totals and then a line for each wall. The doors are gathered once beforehand, and
// each wall then looks for those that it hosts.
static void describe(const Ref<Document>& document) {
  std::vector<Ref<FamilyInstance>> doors;
  for (const Ref<FamilyInstance>& placed : all<FamilyInstance>(document))
    if (placed->get_Category()->get_Name() == String("Doors")) doors.push_back(placed);
  std::printf("  %zu levels, %zu walls, %zu doors\n", all<Level>(document).size(), all<Wall>(document).size(),
              doors.size());
  for (const Ref<Wall>& wall : all<Wall>(document)) {
    // Host and wall are matched by id. The count serves only as yes or no: in a new house the
    // southern and the inner wall are marked.
    const auto here = std::count_if(doors.begin(), doors.end(),
                                    [&](auto& d) { return d->get_Host()->get_Id() == wall->get_Id(); });
    std::printf("    %-16s %5.1f ft long%s\n", wall->get_WallType()->get_Name().c_str(),
                wall->get_Parameter(BuiltInParameter::CURVE_ELEM_LENGTH)->AsDouble(), here ? ", with a door" : "");
  }
}

class House : public IExternalDBApplication {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentCreated([](auto&, const Ref<DocumentCreatedEventArgs>& args) {
      // A family document is no project and gets no house.
      if (args->get_Document()->get_IsFamilyDocument()) return;
      std::puts("A new project");
      build(args->get_Document());
      bringPower(args->get_Document());
      describe(args->get_Document());
    });
    application->add_DocumentChanged([](auto&, const Ref<DocumentChangedEventArgs>& args) {
      // Indexed by the numeric value of the operation, so the texts must keep the order of that
      // enumeration. Two of its values share one text.
      static constexpr const char* what[] = {"Done", "Given up", "Given up", "Undone", "Done again"};
      // Only the first transaction name is shown, though the event may carry several; front()
      // needs at least one.
      std::printf("%s: %s (%zu new, %zu changed, %zu deleted)\n", what[int(args->get_Operation())],
                  args->GetTransactionNames().front().c_str(), args->GetAddedElementIds().size(),
                  args->GetModifiedElementIds().size(), args->GetDeletedElementIds().size());
    });
    application->add_DocumentSavedAs([](auto&, const Ref<DocumentSavedAsEventArgs>& args) {
      std::printf("Saved as %s\n", args->get_Document()->get_Title().c_str());
      draw(args->get_Document());
    });
    application->add_DocumentClosed([](auto&, auto&) { std::puts("Closed"); });
    application->add_DocumentOpened([](auto&, const Ref<DocumentOpenedEventArgs>& args) {
      const Ref<Document> document = args->get_Document();
      if (!document) return;  // it could not be opened
      std::printf("Opened %s\n", document->get_Title().c_str());
      describe(document);
    });
    return ExternalDBApplicationResult::Succeeded;
  }
  ExternalDBApplicationResult OnShutdown(const Ref<ApplicationServices::ControlledApplication>&) override {
    return ExternalDBApplicationResult::Succeeded;
  }
};
TARSIL_ADD_IN(House, "House", "0d6f5be3-94a7-4e0c-8c35-6f3a2f5d1c02", "Tarsil examples")
