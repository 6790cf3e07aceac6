// What IFC files cost with thousands of one kind on one storey: written, and read. Four times as many may cost four
// times as much; the program fails when one kind grows faster. Usage: bench_ifc_files [part of a name]
#include <cstdlib>
#include <filesystem>
#include "benchmarks/Project.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/ifcimport/importIFC.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/openings/Opening.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/rooms/Room.h"

// Fills a project with one kind of element, exports it and imports the file again, first with a
// quarter of the kind's number and then with all of it. The table names a function for each kind;
// measure() calls it in a fresh project and hands back the best times, and main() turns two such
// results into the growth of the cost for one element. Failed exports, failed imports and
// excessive growth all raise the same counter, which decides the exit code.
constexpr auto plain = StructuralType::NonStructural;
constexpr double kAside = 12;  // feet

// Rows of a hundred: i = 250 is column 50 of row 2, at (600, 24). The division must stay one of
// integers, or the rows would slant.
static XYZ placeOf(int i) { return {i % 100 * kAside, i / 100 * kAside, 0}; }

static void addChairs(Project& p, int count) {
  for (int i = 0; i < count; ++i) p.create->NewFamilyInstance(placeOf(i), p.chair, p.level, plain);
}
static void addMarkedChairs(Project& p, int count) {
  for (int i = 0; i < count; ++i) {
    const auto chair = p.create->NewFamilyInstance(placeOf(i), p.chair, p.level, plain);
    chair->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(("A " + std::to_string(i)).c_str());
    chair->get_Parameter(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS)->Set(("At desk " + std::to_string(i)).c_str());
  }
}
static void addTypes(Project& p, int count) {
  for (int i = 0; i < count; ++i) {
    const auto type = as<FamilySymbol>(p.chair->Duplicate(("Chair " + std::to_string(i)).c_str()));
    p.create->NewFamilyInstance(placeOf(i), type, p.level, plain);
  }
}
static void addWalls(Project& p, int count) {  // that meet in corners
  // Both walls start at one corner and are as long as the grid is wide, so they end where their
  // neighbours start. An odd count gives one wall more.
  for (int i = 0; i < count; i += 2) {
    const XYZ at = placeOf(i / 2);
    p.create->NewWall(Line::get_Bound(at, at + XYZ(kAside, 0, 0)), p.level, false);
    p.create->NewWall(Line::get_Bound(at, at + XYZ(0, kAside, 0)), p.level, false);
  }
}
static void addDoors(Project& p, int count) {  // all in one wall
  // 1000 doors need 5005 feet: they stand at 5 to 5000, which leaves 5 feet of wall at either end.
  const auto wall = p.create->NewWall(Line::get_Bound({0, 0, 0}, {count * 5.0 + 5, 0, 0}), p.level, false);
  for (int i = 0; i < count; ++i) p.create->NewFamilyInstance({5.0 * i + 5, 0, 0}, p.door, wall, p.level, plain);
}
static void addRooms(Project& p, int count) {
  // Two walls for each room and 300 to spare: 2000 rooms get 4300 walls from 2150 corners, so the
  // twentieth row of rooms also has walls along its far side.
  addWalls(p, 2 * count + 300);
  for (int i = 0; i < count; ++i) p.create->NewRoom(p.level, UV(placeOf(i).get_X() + 5, placeOf(i).get_Y() + 5));
}
static void addFloors(Project& p, int count) {
  for (int i = 0; i < count; ++i) p.create->NewFloor(rectangle(placeOf(i), 8, 8), nullptr, p.level, false);
}
static void addHoles(Project& p, int count) {  // all in one floor
  const auto floor = p.create->NewFloor(rectangle({-5, -5, 0}, 100 * kAside, (count / 100 + 1) * kAside), nullptr,
                                        p.level, false);
  for (int i = 0; i < count; ++i) p.create->NewOpening(floor, rectangle(placeOf(i), 3, 3), false);
}

static void addCells(Project& p, int count) {  // of one curtain wall, each between bars
  // The cells form a square: 3600 give a side of 60, thus 59 lines between them each way and a
  // wall of 240 by 240 feet. Other counts are rounded, 1000 to 32 by 32.
  const int side = int(std::lround(std::sqrt(count)));
  const eng::CurtainWallType* type = nullptr;
  p.model.elements().each(eng::classOf<eng::CurtainWallType>(), [&](const eng::Element& e) {
    const auto& own = static_cast<const eng::CurtainWallType&>(e);
    if (own.rules.furniture.hasMullions()) type = &own;
  });
  const auto rules = p.model.edit(*type);
  rules->rules.u = rules->rules.v = {SpacingRuleLayout::FixedNumber, 1, side - 1};
  const auto line = Line::get_Bound({0, 0, 0}, {side * 4.0, 0, 0});
  p.create->NewWall(line, wrap<WallType>(type), p.level, side * 4.0, 0, false, false);
}

struct Kind {
  const char* name;
  int count;
  void (*add)(Project& p, int count);
};
// Each count divides by four, as main() expects of its quarter. For the cells both numbers are
// squares, 3600 and 900, so that addCells() makes exactly as many.
static const Kind kinds[] = {
    {"chairs", 10'000, addChairs},
    {"chairs with marks and comments", 10'000, addMarkedChairs},
    {"chairs, each of its own type", 2000, addTypes},
    {"walls that meet", 5000, addWalls},
    {"doors in one wall", 1000, addDoors},
    {"rooms", 2000, addRooms},
    {"floors", 2000, addFloors},
    {"holes in one floor", 400, addHoles},
    {"cells of one curtain wall", 3600, addCells},
};

struct Times {
  double writing, reading;
};
static Times measure(eng::TarsilApplication& application, const Kind& kind, int count, const std::string& folder) {
  Project p(application);
  p.change([&] { kind.add(p, count); });
  const std::string file = folder + "/many.ifc";
  Times least{kNone, kNone};
  for (int round = 0; round < 2; ++round) {
    least.writing = std::min(least.writing, p.change([&] {
      // A failure still leaves a time in the table, but it makes the program fail at the end.
      if (!p.document->Export(folder, "many.ifc", New<IFCExportOptions>())) std::printf("NOT DONE\n"), ++beyond;
    }));
    // Kept outside the timed part, so that closing the document doesn't count as reading.
    eng::ADocument* read = nullptr;
    least.reading = std::min(least.reading, once([&] {
                               read = &application.openDocument(eng::DocumentType::IFC, file, [&](eng::ADocument& d) {
                                 if (eng::importIFC(d, file) != eng::Err::None) std::printf("NOT DONE\n"), ++beyond;
                               });
                             }));
    application.closeDocument(*read);
  }
  application.closeDocument(p.model);
  return least;
}

int main(int argc, char** argv) {
  constexpr double kLimit = 1.5;
  // Without an argument this is empty, and an empty text is found in every name.
  const std::string wanted = argc > 1 ? argv[1] : "", folder = std::filesystem::temp_directory_path() / "manyInFiles";
  std::filesystem::create_directories(folder);
  eng::TarsilApplication application;
  apiInitialise();
  std::printf("%-40s %28s   %28s\n", "", "write a quarter, all (ms)", "read");
  for (const Kind& kind : kinds) {
    if (std::string(kind.name).find(wanted) == std::string::npos) continue;
    const Times few = measure(application, kind, kind.count / 4, folder),
                many = measure(application, kind, kind.count, folder);
    std::printf("%6d %-33s", kind.count, kind.name);
    for (const auto& [a, b] : {std::pair(few.writing, many.writing), {few.reading, many.reading}}) {
      // 1 means that four times as many cost four times as much. From 100 to 480 ms is 1.2 and
      // passes, from 100 to 640 ms is 1.6 and doesn't.
      const double growth = b / a / 4;
      std::printf(" %8.0f %8.0f  ratio %5.2f%s", a, b, growth, growth > kLimit ? " BEYOND" : "");
      beyond += growth > kLimit;
    }
    std::puts("");
    std::fflush(stdout);
  }
  return beyond > 0;
}
