// A hospital of equal storeys: five rows of thirty rooms along two corridors. What is said of one storey costs the same
// in a house of any height.
#pragma once
#include "benchmarks/Project.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/rooms/RoomElem.h"
#include "engine/tables/TableView.h"
#include "engine/walls/VWall.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/rooms/Room.h"
#include "interface/DB/views/ViewSheet.h"

// Builds the whole house in its constructor and then holds handles to it: the walls, rooms,
// furniture, views, sheet and table of a storey come in one transaction, and a section through the
// house follows in the last. A storey needs the one below it already in storeys, for the openings
// between them. The first grouped room makes the group type that the others share, on later
// storeys too. middle() and areas() look at a single storey, whose size does not depend on how
// many there are.
struct Hospital : Project {
  static constexpr int kAcross = 30;
  static constexpr double kHigh = 12, kWide = 12, kDeep = 16, kLong = kAcross * kWide;
  struct Storey {
    Ref<Level> level;
    Ref<ViewPlan> plan{};    // with the tags and dimensions; there are two others
    Ref<ViewSheet> sheet{};  // that shows it
    ElementId tableId{};
    std::vector<Ref<Wall>> walls{};
    Ref<Wall> corridor{};  // with thirty doors
    std::vector<ElementId> rooms{};
  };
  const int count;
  std::vector<Storey> storeys{};
  // These initialisers already change the model, each load in a transaction of its own. That works
  // because Project, the base, is complete before them.
  const Ref<FamilySymbol> bed = load("Bed", "60 x 80 in"), desk = load("Desk", "60 x 30 in"),
                          window = load("Fixed window", "24 x 48 in");
  const Ref<WallType> inner = wallTypeNamed("Inner wall 5 in"), front = wallTypeNamed("Shop front");
  const Ref<View3D> space = wrap<View3D>(model.only<eng::DBView3d>());
  Ref<ViewSection> section{};
  Ref<GroupType> furniture{};  // of 25 rooms on each storey

  // The size of storeys is also the number of the next one: build(3) runs while 0 to 2 are stored,
  // and its result is appended afterwards. high must be at least 1, or middle() has nothing to
  // return.
  Hospital(eng::TarsilApplication& application, int high) : Project(application), count(high) {
    while (int(storeys.size()) < count) change([&] { storeys.push_back(build(int(storeys.size()))); });
    change([&] { section = cutAcross(); });
  }
  // Rounds down: index 2 of five storeys, 3 of six, 0 of one.
  const Storey& middle() const { return storeys[std::size_t(count / 2)]; }
  double areas() const {
    double sum = 0;
    for (const ElementId id : middle().rooms) sum += model.at<eng::RoomElem>(id).getArea();
    return sum;
  }

  // Must run inside change(). The order matters: doors and windows look for their walls in
  // s.walls, and addViews reads both the walls and the rooms.
  Storey build(int number) {
    Storey s{create->NewLevel(number * kHigh)};
    addWalls(s);
    for (int row = 0; row < 5; ++row)
      for (int i = 0; i < kAcross; ++i) addRoom(s, row, i);
    // One slab under the five rows and both corridors, 360 by 96; the last row starts at 80 and is
    // 16 deep.
    create->NewFloor(rectangle({0, 0, heightOf(s)}, kLong, kRows[4].from + kDeep), nullptr, s.level, false);
    // The openings lie in the first corridor, between y = 16 and 24: they take 18 to 22 across it,
    // and 60 to 66 or 300 to 306 along it.
    if (number > 0)
      for (const double x : {60.0, 300.0})
        create->NewOpening(storeys[std::size_t(number) - 1].level, s.level, rectangle({x, 18, 0}, 6, 4));
    addViews(s, number);
    return s;
  }

private:
  // A row starts at from and is 16 deep, which leaves 16 to 24 and 56 to 64 as corridors. door and
  // window are the y of long walls, so they must agree with the list in addWalls.
  static constexpr struct Row {
    double from, door, window;  // the walls in which these are; none: the room lies inside
  } kRows[]{{0, 16, 0}, {24, 24, -1}, {40, 56, -1}, {64, 64, -1}, {80, 80, 96}};
  static double heightOf(const Storey& s) { return s.level->get_Elevation(); }

  Ref<FamilySymbol> load(const char* family, const char* type) const {
    Ref<FamilySymbol> loaded;
    change([&] { document->LoadFamilySymbol(family, type, loaded); });
    return loaded;
  }
  Ref<WallType> wallTypeNamed(const char* name) const {
    // Each match replaces the one before, so the last type of that name counts.
    ElementId found;
    model.elements().each([&](const eng::Element& e) {
      if (eng::cast<eng::WallType>(&e) && e.getName() == name) found = e.id();
    });
    return wrap<WallType>(model.find(found));
  }

  Ref<Wall> addWall(Storey& s, double x, double y, double x2, double y2, const Ref<WallType>& type) const {
    const double z = heightOf(s);
    s.walls.push_back(create->NewWall(Line::get_Bound({x, y, z}, {x2, y2, z}), type, s.level, kHigh, 0, false, false));
    return s.walls.back();
  }
  // The eight long walls must come first and in this order, since corridor is taken by its index
  // and addViews dimensions the first eight.
  void addWalls(Storey& s) const {
    for (const double y : {0, 16, 24, 40, 56, 64, 80, 96}) addWall(s, 0, y, kLong, y, inner);
    // Index 5 is the wall at y = 64, in which the row that starts there has its doors.
    s.corridor = s.walls[5];
    for (const Row& row : kRows)
      for (int i = 0; i <= kAcross; ++i) addWall(s, i * kWide, row.from, i * kWide, row.from + kDeep, inner);
    for (const double x : {0.0, kLong})
      for (const double y : {16, 56}) addWall(s, x, y, x, y + 8, x == 0 && y == 16 ? front : inner);
  }
  // Compares exactly, so y must be one of the numbers from which addWalls made a long wall; there
  // is no answer for another. Both ends have to match, which passes over the cross walls.
  Ref<Wall> wallAt(const Storey& s, double y) const {
    return *std::find_if(s.walls.begin(), s.walls.end(), [&](const Ref<Wall>& w) {
      const auto& axis = model.at<eng::VWall>(w->get_Id()).axis;
      return axis->from().y == y && axis->to().y == y;
    });
  }

  // Room 3 of row 1 has its centre at x = 42, y = 32, and its door at x = 42 in the wall at y =
  // 24.
  void addRoom(Storey& s, int number, int i) {
    const Row& row = kRows[number];
    const double x = i * kWide + kWide / 2, y = row.from + kDeep / 2, z = heightOf(s);
    constexpr auto plain = StructuralType::NonStructural;
    create->NewFamilyInstance({x, row.door, z}, door, wallAt(s, row.door), s.level, plain);
    // Zero is a real place, the outer wall of the first row; only a negative number means no
    // window.
    if (row.window >= 0)
      create->NewFamilyInstance({x, row.window, z + 3}, window, wallAt(s, row.window), s.level, plain);
    furnish(s, {x, y, z}, number == 2 && i < 25);
    const Ref<Architecture::Room> room = create->NewRoom(s.level, UV(x, y));
    s.rooms.push_back(room->get_Id());
  }
  void furnish(const Storey& s, const XYZ& at, bool asGroup) {
    if (asGroup && furniture) {
      create->PlaceGroup(at, furniture);
      return;
    }
    const auto members = New<ElementSet>();
    // aside is the shift in x, except that a number above 3 stands for a fixed place: the chair's
    // 5.0 becomes 2.5 in x and 2.5 in y, so it does not fall on the desk.
    for (const auto& [type, aside] : {std::pair(bed, -2.0), {desk, 2.5}, {chair, 5.0}})
      members->Insert(create->NewFamilyInstance(at + XYZ(aside > 3 ? 2.5 : aside, aside > 3 ? 2.5 : 0, 0), type,
                                                s.level, StructuralType::NonStructural));
    // Only the first grouped room comes here with asGroup set; from then on furniture exists and
    // the branch above places it again.
    if (asGroup) furniture = create->NewGroup(members)->get_GroupType();
  }

  void addViews(Storey& s, int number) const {
    const std::string name = "Storey " + std::to_string(number);
    s.plan = create->NewViewPlan(name, s.level, ViewPlanType::FloorPlan);
    create->NewViewPlan(name + ", furniture", s.level, ViewPlanType::FloorPlan);
    create->NewViewPlan(name, s.level, ViewPlanType::CeilingPlan);
    for (const ElementId id : s.rooms) {
      const auto& at = model.at<eng::RoomElem>(id).point;
      create->NewRoomTag(as<Architecture::Room>(document->get_Element(id)), UV(at.get_X(), at.get_Y()), s.plan);
    }
    for (const double x : {3.0, 357.0}) {  // the depths of all rooms and corridors
      const auto across = New<ReferenceArray>();
      // Walls 0 to 7 are the long ones, so the dimension shows 16, 8, 16, 16, 8, 16 and 16.
      for (std::size_t i = 0; i < 8; ++i) across->Append(New<Reference>(s.walls[i]));
      create->NewDimension(s.plan, Line::get_Bound(XYZ(x, 0, heightOf(s)), XYZ(x, 1, heightOf(s))), across);
    }
    s.plan->set_Scale(200);
    s.sheet = create->NewViewSheet(nullptr);
    s.sheet->AddView(s.plan, UV(1.4, 1));
    const auto table = model.add<eng::TableView>();
    table->name = name + ", rooms";
    table->table.body.setNumberOfColumns(2);
    table->table.body.setNumberOfRows(int(s.rooms.size()));
    for (int i = 0; i < int(s.rooms.size()); ++i) {
      // Room 12 of storey 3 gets 3012; with 150 rooms on a storey no two numbers meet.
      table->table.body.setCellText(i, 0, std::to_string(number * 1000 + i));
      table->table.body.setCellText(i, 1, "Room");
    }
    s.tableId = table->id();
  }
  Ref<ViewSection> cutAcross() const {  // through all storeys, along a row of rooms
    const auto box = New<BoundingBoxXYZ>();
    // Local Y points up and local Z towards negative y. The origin at y = 8 puts the cut in the
    // middle of the first row, and the depth of -100 reaches y = 108, behind the last wall at 96.
    const auto upright = New<Transform>();
    upright->set_BasisY({0, 0, 1});
    upright->set_BasisZ({0, -1, 0});
    upright->set_Origin({0, 8, 0});
    box->set_Transform(upright);
    box->set_Min({-8, -6, -100});
    box->set_Max({kLong + 8, count * kHigh + 10, 0});
    return create->NewViewSection(box);
  }
};
