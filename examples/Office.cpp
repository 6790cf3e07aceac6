// A floor of sixty rooms is rebuilt: as an office hands it over, with what was there before, an enlarged part, a
// section and an elevation. It is built in every new project; when that is saved, its sheets lie beside it as PDF, PNG
// and DXF.
#include <tarsil/Creation.h>
#include <tarsil/DB.h>
#include <tarsil/DB/Architecture.h>
#include <tarsil/DB/Events.h>
#include <cmath>
#include <string>
#include "models.h"

using namespace Vantrel::Tarsil;
using namespace models;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Events;

// Builds a block of three storeys in one transaction, divides its top storey into offices along
// two corridors, and draws the result on two sheets. Two phases keep the times apart: the shell
// and the old halls are created in the first, the halls are demolished in the second, and the
// offices belong to the second. The steps pass their results on through members: levels and plans
// come first, then the lists of doors, rooms and grids, which the annotations read at the end.
// Positions are given in the building's own axes and turned into the model's on the way. Once the
// project is saved under a name, its sheets are printed and exported beside it.
struct Office {
  // Where its corner stands, and how it is turned. On its sheets nothing depends on that but how the plans lie.
  static constexpr double kEast = 0, kNorth = 0, kTurn = 0;
  static constexpr int kBays = 15;
  static constexpr double kBay = 10, kStorey = 12, kLong = kBays * kBay, kDeep = 76;
  // Row i lies between kRows[i] and kRows[i + 1]: rows 0, 2, 3 and 5 hold offices, while 1 (16 to
  // 22) and 4 (54 to 60) are the corridors. Rows 2 and 3 stand back to back at 38.
  static constexpr double kRows[] = {0, 16, 22, 38, 54, 60, kDeep};  // rooms, a corridor, rooms on both sides, ...

  // Has to stay the first member: members are initialised in the order of their declaration, and
  // those below read it.
  const Ref<Document> document;
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> ground = named<Level>(document, "Level 1"), second = named<Level>(document, "Level 2");
  const Ref<Phase> before = document->get_Phases()->get_Item(0), now = document->get_Phases()->get_Item(1);
  // Null until addLevels has run.
  Ref<Level> floor{}, roof{};
  Ref<ViewPlan> plan{}, part{}, earlier{};

  struct Door {
    Ref<FamilyInstance> door;
    XYZ tag;
  };
  std::vector<Door> doors{};
  // The room stays null until name() makes it. The point serves twice, to place the room and to
  // place its tag.
  struct Place {
    Ref<Architecture::Room> room;
    XYZ middle;
  };
  std::vector<Place> rooms{};

  // Turns a point of the building by kTurn about its corner, then moves it to kEast, kNorth. With
  // a quarter turn (10, 0) would become (0, 10). A position that bypasses this would stay behind
  // if the building were moved.
  static XYZ at(double x, double y, double z = 0) {
    return {kEast + x * std::cos(kTurn) - y * std::sin(kTurn), kNorth + x * std::sin(kTurn) + y * std::cos(kTurn), z};
  }
  static UV on(const XYZ& p) { return {p.get_X(), p.get_Y()}; }
  Ref<FamilySymbol> type(const char* family, const char* name) const { return typeNamed(document, family, name); }

  // --- the building

  static void show(const Ref<ViewPlan>& view, const Ref<Phase>& at) {
    view->get_Parameter(BuiltInParameter::VIEW_PHASE)->Set(at->get_Id());
  }
  // The levels end up at 12, 24 and 36 above the ground. The plans are made here already because
  // addHalls switches the phase of one and tags rooms in another.
  void addLevels() {
    second->set_Elevation(kStorey);
    floor = create->NewLevel(2 * kStorey);
    floor->set_Name("Level 3");
    roof = create->NewLevel(3 * kStorey);
    roof->set_Name("Roof");
    using enum ViewPlanType;
    plan = create->NewViewPlan("Offices", floor, FloorPlan);
    part = create->NewViewPlan("Offices in the south west", floor, FloorPlan);
    earlier = create->NewViewPlan("Before the change", floor, FloorPlan);
    show(earlier, before);
  }
  Ref<Wall> wall(const char* type, const Ref<Level>& on, const XYZ& from, const XYZ& to) const {
    return create->NewWall(Line::get_Bound(from, to), named<WallType>(document, type), on, kStorey, 0, false, false);
  }
  // The order of the sides matters to addShell: 0 is west, 1 north, 2 east, 3 south. The remainder
  // closes the loop, leading the last side from corner 3 back to corner 0.
  static Ref<CurveArray> outline() {  // the outer side of its walls lies on the left
    const XYZ corners[] = {at(0, 0), at(0, kDeep), at(kLong, kDeep), at(kLong, 0)};
    const auto curves = New<CurveArray>();
    for (int i = 0; i < 4; ++i) curves->Append(Line::get_Bound(corners[i], corners[(i + 1) % 4]));
    return curves;
  }
  // What is built here gets the first phase explicitly, so it counts as there before the offices.
  void addShell() const {
    for (const Ref<Level>& level : {ground, second, floor}) {
      create->NewFloor(outline(), nullptr, level, false)
          ->get_Parameter(BuiltInParameter::PHASE_CREATED)
          ->Set(before->get_Id());
      std::vector<Ref<Wall>> walls;
      for (const Ref<Curve>& side : *outline()) {
        walls.push_back(wall("Outer wall 14 in", level, side->get_EndPoint(0), side->get_EndPoint(1)));
        walls.back()->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
      }
      // One window in the middle of each bay, from 5 to 145, on both long sides. Its host must be
      // the wall it stands in, hence index 1 for the north and 3 for the south.
      for (int i = 0; i < kBays; ++i)
        for (const bool isNorth : {false, true})
          create
              ->NewFamilyInstance(at((i + 0.5) * kBay, isNorth ? kDeep : 0, level->get_Elevation() + 3),
                                  type("Casement window", "60 x 48 in"), walls[isNorth ? 1 : 3],
                                  Structure::StructuralType::NonStructural)
              ->get_Parameter(BuiltInParameter::PHASE_CREATED)
              ->Set(before->get_Id());
    }
    create->NewFloor(outline(), nullptr, roof, false)
        ->get_Parameter(BuiltInParameter::PHASE_CREATED)
        ->Set(before->get_Id());
  }
  void addHalls() const {  // which are torn down
    // Two walls cut the length of 150 into three halls. Created in the first phase and demolished
    // in the second, they belong to the earlier plan and not to the new one.
    for (const double x : {50.0, 100.0}) {
      const Ref<Wall> old = wall("Inner wall 5 in", floor, at(x, 0), at(x, kDeep));
      old->get_Parameter(BuiltInParameter::PHASE_CREATED)->Set(before->get_Id());
      old->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(now->get_Id());
    }
    // The halls are bounded by walls made in this same transaction, so the model is brought up to
    // date before rooms are placed.
    document->Regenerate();
    show(plan, before);  // new rooms are of the time that the first plan of their level shows
    for (const int i : {0, 1, 2}) {
      // The middles are at 25, 75 and 125, the numbers 301 to 303. The halls are kept out of the
      // member rooms, or annotate would tag them in the new plans as well.
      Place hall{nullptr, at(50 * i + 25, 30)};
      name(hall, "Hall", 300 + i + 1);
      create->NewRoomTag(hall.room, on(hall.middle), earlier);
    }
    show(plan, now);
  }
  // In the two rows between the corridors, the middle bays are one room.
  static bool isJoined(int row, int bay) { return (row == 2 || row == 3) && bay == kBays / 2; }
  // Works in two passes: walls, doors and furniture first, then the rooms, which need their walls
  // complete. Both passes count from 301 in the same order, so door D1 leads to room 301.
  void addRooms() {
    std::vector<Ref<Wall>> corridors;
    for (int i = 1; i < 6; ++i)
      corridors.push_back(wall("Inner wall 5 in", floor, at(0, kRows[i]), at(kLong, kRows[i])));
    // Wall i of corridors stands at kRows[i + 1]. Row 0 is entered through wall 0 at 16 and lies
    // south of it (-1); row 2 through wall 1 at 22 and lies north (1). Wall 2, at 38, only parts
    // the two inner rows and gets no doors.
    const struct {
      int row, corridor;  // the number of its wall
      double into;        // where the room lies, seen from that
    } rows[] = {{0, 0, -1}, {2, 1, 1}, {3, 3, -1}, {5, 4, 1}};
    int number = 301;
    for (const auto& [row, corridor, into] : rows)
      for (int bay = 0; bay < kBays; ++bay) {
        const double left = bay * kBay, low = kRows[row], high = kRows[row + 1];
        // Bay 0 has the outer wall on its left. Bay 7 of the inner rows gets neither a wall
        // towards bay 6 nor a door, furniture or number: it is part of that room. This leaves 4 *
        // 15 - 2 = 58 offices.
        if (bay > 0 && !isJoined(row, bay)) wall("Inner wall 5 in", floor, at(left, low), at(left, high));
        if (isJoined(row, bay)) continue;
        const bool isWide = isJoined(row, bay + 1);
        const double y = kRows[corridor + 1], x = left + 3;
        const auto door = create->NewFamilyInstance(at(x, y, floor->get_Elevation()), type("Single door", "36 x 84 in"),
                                                    corridors[corridor], Structure::StructuralType::NonStructural);
        if (into < 0) door->flipFacing();  // it opens into the room
        door->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(String("D" + std::to_string(number - 300)));
        // The tag stands on the corridor's side of the door: for row 0 at 16 + 1.2 = 17.2.
        doors.push_back({door, at(x, y - 1.2 * into)});
        // The desk goes to the half away from the door. In row 0 the middle is 8, so it stands at
        // 4; in a joined room it is centred on the full width of 20.
        furnish(left + (isWide ? kBay : kBay / 2), (low + high) / 2 + into * 4, into);
        rooms.push_back({nullptr, at(left + (isWide ? 1.62 : 0.62) * kBay, (low + high) / 2 - into)});
        ++number;
      }
    document->Regenerate();
    number = 301;
    for (Place& place : rooms) name(place, "Office", number++);
    // The corridors come last, so they take 359 and 360 and leave the numbers of doors and offices
    // in step.
    for (const double y : {19.0, 57.0}) {
      rooms.push_back({nullptr, at(kLong / 2 + 11.9, y)});
      name(rooms.back(), "Corridor", number++);
    }
  }
  // Makes the room as well as naming it, and stores it in the place it is given. The point must
  // lie between the walls that are to bound the room.
  void name(Place& place, const char* name, int number) const {
    place.room = create->NewRoom(floor, on(place.middle));
    place.room->set_Name(name);
    place.room->set_Number(std::to_string(number));
  }
  void furnish(double x, double y, double into) const {
    const auto put = [&](const char* family, const char* size, double away, bool isTurned) {
      const XYZ where = at(x, y + away * into);
      const auto made = create->NewFamilyInstance(where, type(family, size), floor,
                                                  Structure::StructuralType::NonStructural);
      // Desk and chair always differ by half a turn, acos(-1), so they face each other on either
      // side of a corridor. Adding kTurn keeps them square to the walls.
      document->Rotate(made, Line::get_Unbound(where, {0, 0, 1}), kTurn + (isTurned == (into > 0) ? std::acos(-1) : 0));
    };
    put("Desk", "60 x 30 in", 0, false);
    put("Chair", "18 x 20 in", 2, true);
  }

  // --- its drawings

  std::vector<Ref<Grid>> grids{};
  void addGrids() {
    constexpr double kBeyond = 14;
    for (int i = 0; i <= kBays; ++i) {
      grids.push_back(create->NewGrid(Line::get_Bound(at(i * kBay, -kBeyond), at(i * kBay, kDeep + kBeyond))));
      grids.back()->set_Name(std::to_string(i + 1));
    }
    for (int i = 0; i < 7; ++i) {
      grids.push_back(create->NewGrid(Line::get_Bound(at(-kBeyond, kRows[i]), at(kLong + kBeyond, kRows[i]))));
      grids.back()->set_Name(std::string(1, char('A' + i)));
    }
  }
  // Both ends of the range count: 0 to kBays gives 16 lines, and so 15 distances in one chain.
  void measure(const Ref<View>& view, const XYZ& from, const XYZ& to, std::size_t first, std::size_t last) const {
    const auto all = New<ReferenceArray>();
    for (std::size_t i = first; i <= last; ++i) all->Append(New<Reference>(grids[i]));
    create->NewDimension(view, Line::get_Bound(from, to), all);
  }
  // Needs the rooms made and the grids drawn. The dimensions run 6 outside the walls, within the
  // 14 by which the grids reach beyond them.
  void annotate(const Ref<ViewPlan>& view) const {
    for (const Place& place : rooms) create->NewRoomTag(place.room, on(place.middle), view);
    for (const Door& d : doors)
      create->NewTag(view, d.door, false, TagMode::TM_ADDBY_CATEGORY, TagOrientation::Horizontal, d.tag);
    measure(view, at(0, -6), at(kLong, -6), 0, kBays);
    measure(view, at(-6, 0), at(-6, kDeep), kBays + 1, kBays + 7);
  }
  void drawPlans() {
    for (const Ref<ViewPlan>& view : {plan, part}) annotate(view);
    const auto region = New<BoundingBoxXYZ>();
    // Three bays, the southern row and its corridor, with enough margin to keep the dimensions at
    // -6 inside.
    region->set_Min(at(-9, -9));
    region->set_Max(at(32, 24));
    part->set_CropBox(region);
    part->set_CropBoxActive(true);
  }
  // Looks north from there.
  Ref<ViewSection> look(const char* name, double from, double depth, double beside) const {
    const auto box = New<BoundingBoxXYZ>();
    const auto upright = New<Transform>();
    // Differences of two points leave only the direction, without kEast and kNorth. The third axis
    // points south, towards the viewer, which makes the three right-handed.
    upright->set_BasisX(at(1, 0) - at(0, 0));
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ(at(0, -1) - at(0, 0));
    upright->set_Origin(at(0, from));
    box->set_Transform(upright);
    // Depth counts away from the viewer, hence the minus. From 30 with a depth of 40 the section
    // covers 30 to 70; from -10 with 12 the elevation ends at 2, just behind the south front.
    box->set_Min({-beside, -4, -depth});
    box->set_Max({kLong + beside, 3 * kStorey + 6, 0});
    const auto made = create->NewViewSection(box);
    made->set_ViewName(name);
    return made;
  }
  void addSheets() {
    const auto section = look("Section", 30, 40, 11), side = look("South elevation", -10, 12, 5);
    const auto newSheet = [&](const char* name, const char* size) {
      const Ref<ViewSheet> sheet = create->NewViewSheet(type("Title block", size));
      sheet->set_Name(name);
      return sheet;
    };
    document->get_ProjectInformation()->set_Name("Harbour Street 14 to 18, conversion of the third floor into offices");
    document->get_ProjectInformation()->set_ClientName("Harbour Street Estates and Sons");
    // The list's type is spelt out because a plan and a section are different types, from which
    // none could be deduced. At 1:100 the length of 150 takes 1.5 on paper, at 1:250 only 0.6.
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{plan, section}) view->set_Scale(100);
    for (const Ref<View>& view : std::initializer_list<Ref<View>>{earlier, side}) view->set_Scale(250);
    part->set_Scale(25);
    const auto whole = newSheet("Third floor, before and after", "A1"),
               detail = newSheet("Offices in the south west", "A1");
    whole->AddView(plan, {0.97, 1.36});
    whole->AddView(section, {1.06, 0.43});
    whole->AddView(earlier, {2.3, 1.45});
    whole->AddView(side, {2.27, 0.85});
    detail->AddView(part, {1.0, 1.0});
  }

  void build() {
    Transaction transaction(document, "Build the office");
    transaction.Start();
    addLevels();
    addShell();
    addHalls();
    addRooms();
    addGrids();
    drawPlans();
    addSheets();
    transaction.Commit();
  }
};

// As they are handed over: all sheets in one PDF, and a drawing of each for those who go on with it.
static void handOver(const Ref<Document>& document) {
  // For /work/office.tarsil the name is /work/office, and the PDF becomes /work/office.pdf.
  // Without a dot, rfind gives npos and the whole path is kept.
  const std::string path = document->get_PathName(), name = path.substr(0, path.rfind('.'));
  const auto sheets = New<ViewSet>();
  std::vector<ElementId> ids;
  // The same sheets are collected twice, since printing takes a set of views and exporting takes
  // their ids.
  for (const Ref<ViewSheet>& sheet : all<ViewSheet>(document)) sheets->Insert(sheet), ids.push_back(sheet->get_Id());
  const Ref<PrintManager> printer = document->get_PrintManager();
  printer->set_PrintRange(PrintRange::Select);
  printer->get_ViewSheetSetting()->get_CurrentViewSheetSet()->set_Views(sheets);
  printer->set_CombinedFile(true);
  printer->set_PrintToFileName(name + ".pdf");
  printer->SubmitPrint();
  const std::size_t folder = name.rfind('/');
  // Without a slash, folder is npos: the current folder is used, and folder + 1 wraps round to 0,
  // which keeps the whole name.
  document->Export(folder == name.npos ? "." : name.substr(0, folder), name.substr(folder + 1), ids, nullptr);
}

class OfficeAddIn : public BuildsInNewProjects<Office> {
  ExternalDBApplicationResult OnStartup(const Ref<ApplicationServices::ControlledApplication>& application) override {
    application->add_DocumentSavedAs(
        [](auto&, const Ref<DocumentSavedAsEventArgs>& args) { handOver(args->get_Document()); });
    // This override hides the base's own startup, so it has to be called from here.
    return BuildsInNewProjects<Office>::OnStartup(application);
  }
};
TARSIL_ADD_IN(OfficeAddIn, "Office", "f4a81d6c-2b3e-49a7-9c05-6e7d18f2b390", "Tarsil examples")
