// What storeys cost that lie above each other: one change to a hospital, in the middle of few storeys and of many, and
// what is said of all of it. The program fails when a change is dearer in the higher house, or when the whole grows
// faster than its storeys. With 200 storeys it also holds them to what a person waits for, on a quiet machine with
// eight cores. Usage: bench_hospital [storeys] [folder, for the files that it writes]
// [part of a title or a name: only operations that are called so]
#include "benchmarks/Hospital.h"
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include "engine/document/places.h"
#include "engine/drawing/draw.h"
#include "engine/exchange/exportGbxml.h"
#include "engine/exchange/exportViews.h"
#include "engine/ifcimport/importIFC.h"
#include "engine/paper/paint.h"
#include "engine/printing/printViews.h"
#include "engine/views/Page.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/filters/FilteredElementCollector.h"

// Both are set in main before anything is measured; an empty wanted is found in every name, and so
// all operations run.
static std::string folder, wanted;
// The part is sought in title and name together, so "all of it" picks a whole table and "all of
// it: save" two rows of it.
static bool isWanted(const std::string& title, const std::string& name) {
  return (title + ": " + name).find(wanted) != std::string::npos;
}
constexpr char kChanges[] = "one change in the middle", kWholes[] = "all of it";

static eng::Drawing drawingOf(const eng::DBView& view) { return eng::draw(eng::takePage(view)); }
static std::uint64_t drawn = 0;  // a number that tells drawings apart: a faster way has to draw the same

// The old number is multiplied before the new hash is added, so the same parts in another order
// give, as a rule, another number.
static void note(const void* bytes, std::size_t size) {
  drawn = drawn * 31 + std::hash<std::string_view>()({static_cast<const char*>(bytes), size});
}
static void draw(const Hospital& h, ElementId view) {
  const eng::Drawing d = drawingOf(h.model.at<eng::DBView>(view));
  note(d.points.data(), d.points.size() * sizeof d.points[0]);
  note(d.ends.data(), d.ends.size() * sizeof d.ends[0]);
  for (const eng::Drawing::Item& item : d.items) note(&item.look, sizeof item.look);
  for (const eng::Picture& p : d.pictures)
    note(p.image.pixels.data(), p.image.pixels.size() * sizeof p.image.pixels[0]);
}

// --- one change

struct Step {
  const char* name;
  // Runs inside Hospital::change and is undone after each round, so it may use the same names and
  // places again.
  void (*change)(Hospital&);
  void (*ask)(Hospital&);
};
static void moveCorridor(Hospital& h) { Utils::MoveElement(h.document, h.middle().corridor->get_Id(), {0, 0.5, 0}); }
// Height is taken from the level as it stands now, not from the room's own point.
static XYZ roomAt(const Hospital& h, std::size_t room) {  // its point, in the middle storey
  const XYZ at = h.model.at<eng::RoomElem>(h.middle().rooms[room]).point;
  return {at.get_X(), at.get_Y(), h.middle().level->get_Elevation()};
}
static const auto nothing = [](Hospital&) {};
static const auto areas = [](Hospital& h) { keep(h.areas()); };
static const Step steps[] = {
    {"move a corridor wall with 30 doors", moveCorridor, [](Hospital&) {}},
    {"and ask for the areas beside it", moveCorridor, [](Hospital& h) { keep(h.areas()); }},
    {"give a storey's walls another type, and ask for areas",
     [](Hospital& h) {
       const auto type = as<WallType>(h.inner->Duplicate("Another"));
       for (const Ref<Wall>& w : h.middle().walls) w->set_WallType(type);
     },
     [](Hospital& h) { keep(h.areas()); }},
    {"build another storey", [](Hospital& h) { h.build(h.count); }, [](Hospital&) {}},
    {"lift a level, and ask for areas",
     [](Hospital& h) { h.middle().level->set_Elevation(h.middle().level->get_Elevation() + 0.5); }, areas},
    {"take away a wall between rooms, and ask for areas",
     [](Hospital& h) { h.document->Delete(std::vector{h.middle().walls[40]->get_Id()}); }, areas},
    {"part a room by a line, and ask for areas",
     [](Hospital& h) {
       const XYZ at = roomAt(h, 70);
       const auto lines = New<CurveArray>();
       lines->Append(Line::get_Bound(at - XYZ(6, 0, 0), at + XYZ(6, 0, 0)));
       // Level plane through the room's point, whose height roomAt takes from the level, so that
       // the line of 12 lies in it.
       const auto plane = h.create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), at));
       h.create->NewRoomBoundaryLines(plane, lines, h.middle().plan);
     },
     areas},
    {"put a door into a corridor wall",
     [](Hospital& h) {
       h.create->NewFamilyInstance(XYZ(8, 56, h.middle().level->get_Elevation()), h.door, h.middle().corridor,
                                   h.middle().level, StructuralType::NonStructural);
     },
     nothing},
    {"draw a floor over a room",
     [](Hospital& h) { h.create->NewFloor(rectangle(roomAt(h, 70), 5, 5), nullptr, h.middle().level, false); },
     nothing},
    {"cut a shaft through a storey",
     [](Hospital& h) {
       const auto above = h.storeys[std::size_t(h.count / 2) + 1].level;
       h.create->NewOpening(h.middle().level, above, rectangle(roomAt(h, 70), 2, 2));
     },
     [](Hospital& h) { draw(h, h.middle().plan->get_Id()); }},
    {"copy a storey's walls beside it",
     [](Hospital& h) {
       std::vector<ElementId> ids;
       for (const Ref<Wall>& w : h.middle().walls) ids.push_back(w->get_Id());
       Utils::CopyElements(h.document, ids, {0, 200, 0});
     },
     nothing},
    {"give a room another number",
     [](Hospital& h) { as<Architecture::Room>(h.document->get_Element(h.middle().rooms[70]))->set_Number("A"); },
     nothing},
    {"add a plan", [](Hospital& h) { h.create->NewViewPlan("Another", h.middle().level, ViewPlanType::FloorPlan); },
     nothing},
    {"ask in which room a point lies", moveCorridor,
     [](Hospital& h) { keep(h.document->GetRoomAtPoint(roomAt(h, 70) + XYZ(0, 0, 1))); }},
    {"draw a plan again", moveCorridor, [](Hospital& h) { draw(h, h.middle().plan->get_Id()); }},
    {"collect what a plan shows", moveCorridor,
     [](Hospital& h) {
       keep(New<FilteredElementCollector>(h.document, h.middle().plan->get_Id())->ToElementIds().size());
     }},
    {"ask for what lies in a room", moveCorridor,
     [](Hospital& h) {
       const eng::geo::Vec at = eng::geo::toVec(h.model.at<eng::RoomElem>(h.middle().rooms[70]).point);
       keep(h.model.overview<eng::Places>().findNear({at, at + eng::geo::Vec{5, 5, 5}}).size());
     }},
};

// Each wanted step is tried in both houses by turns, so that a slow spell of the machine strikes
// both. The least time of nine rounds in houses[1], the higher one, is divided by that in
// houses[0]: 2.0 ms below and 3.2 ms above give 1.6, which is beyond 1.5 and makes the program
// fail through beyond.
static void measureChanges(std::vector<Hospital>& houses) {
  constexpr int kRounds = 9;
  constexpr double kLimit = 1.5;
  std::printf("\n%-56s %9d %9d   storeys (ms, the least)\n", kChanges, houses[0].count, houses[1].count);
  for (const Step& step : steps) {
    if (!isWanted(kChanges, step.name)) continue;
    std::vector<double> times[2];
    for (int round = -1; round < kRounds; ++round)  // the first one makes what is kept from then on
      for (std::size_t i = 0; i < 2; ++i) {
        Hospital& h = houses[i];
        // Change first, then question, as the question is about the changed model; the undo below
        // is outside of the time.
        const double time = h.change([&] { step.change(h); }) + once([&] { step.ask(h); });
        // Brings the house back to what it was, without which walls would wander and storeys pile
        // up from round to round.
        h.model.undo();
        if (round >= 0) times[i].push_back(time);
      }
    const double a = std::ranges::min(times[0]), b = std::ranges::min(times[1]);  // when nobody else was at work
    std::printf("%-56s %9.2f %9.2f   ratio %5.2f %s %.2f\n", step.name, a, b, b / a, b / a > kLimit ? "BEYOND" : "of",
                kLimit);
    std::fflush(stdout);
    beyond += b / a > kLimit;
  }
}

// --- all of it

template<class F> static std::vector<ElementId> ofEach(const Hospital& h, F f) {
  std::vector<ElementId> all;
  for (const Hospital::Storey& s : h.storeys) all.push_back(f(s));
  return all;
}
static std::vector<ElementId> sheets(const Hospital& h) {
  return ofEach(h, [](const Hospital::Storey& s) { return s.sheet->get_Id(); });
}
// The number of storeys starts the name, so the two houses do not overwrite each other's files: 50
// and "tables.pdf" give "50tables.pdf".
static std::string fileOf(const Hospital& h, const char* ending) {
  return folder + "/" + std::to_string(h.count) + ending;
}
static void save(Hospital& h) { eng::TarsilApplication::of(h.model).saveDocument(h.model, fileOf(h, ".tarsil")); }

struct Work {
  const char* name;
  // kNone stands for no limit; the others are held only when the higher house has 200 storeys.
  double seconds, gigabytes;  // at most, for the person who waits for it
  void (*run)(Hospital&);
};
// The order matters: "read it" needs the file of "write IFC", and "open it" that of "save".
// Whoever picks one of the later rows alone needs these files from a former run in the same
// folder. The first plan stands first, before anything else has been drawn.
static const Work works[] = {
    {"the first plan", 0.5, kNone, [](Hospital& h) { draw(h, h.middle().plan->get_Id()); }},
    {"a section", 5, 1.5, [](Hospital& h) { draw(h, h.section->get_Id()); }},
    {"all in space", 5, 1.5, [](Hospital& h) { draw(h, h.space->get_Id()); }},
    {"all tables as PDF", kNone, kNone,
     [](Hospital& h) {
       std::vector<eng::Drawing> pages;
       for (const Hospital::Storey& s : h.storeys) pages.push_back(drawingOf(h.model.at<eng::DBView>(s.tableId)));
       eng::writePdf(fileOf(h, "tables.pdf"), pages);
     }},
    {"all sheets as PDF", 30, kNone,
     [](Hospital& h) {
       eng::PrintJob job{sheets(h), {}, {}};
       job.choices.fileName = fileOf(h, ".pdf");
       // A sheet that fails counts like a broken limit, so the program ends with an error even if
       // it was fast.
       if (!eng::printDocument(h.model, job).failed.empty()) std::printf("NOT DONE\n"), ++beyond;
     }},
    {"all sheets as DXF", 30, kNone,
     [](Hospital& h) {
       const std::string into = fileOf(h, "dxf");
       std::filesystem::create_directories(into);
       eng::exportDxf(h.model, into, "sheet", sheets(h), {});
     }},
    {"gbXML", kNone, kNone, [](Hospital& h) { eng::exportGbxml(h.model, fileOf(h, ".xml")); }},
    {"write IFC", 10, kNone,
     [](Hospital& h) {
       // Export takes folder and name apart, so the folder and its slash are cut off again:
       // "/tmp/hospital/50.ifc" gives "50.ifc".
       h.change(
           [&] { h.document->Export(folder, fileOf(h, ".ifc").substr(folder.size() + 1), New<IFCExportOptions>()); });
     }},
    {"read it", 10, kNone,
     [](Hospital& h) {
       auto& application = eng::TarsilApplication::of(h.model);
       const std::string file = fileOf(h, ".ifc");
       eng::ADocument& read = application.openDocument(eng::DocumentType::IFC, file, [&](eng::ADocument& d) {
         if (eng::importIFC(d, file) != eng::Err::None) std::printf("NOT DONE\n"), ++beyond;
       });
       application.closeDocument(read);
     }},
    {"save", kNone, kNone, save},
    {"open it, and ask for the areas of all rooms", kNone, kNone,
     [](Hospital& h) {
       auto& application = eng::TarsilApplication::of(h.model);
       // The house saved to the first file is still open, so a copy with a name of its own is
       // opened beside it.
       const std::string copy = fileOf(h, "again.tarsil");
       std::filesystem::copy_file(fileOf(h, ".tarsil"), copy, std::filesystem::copy_options::overwrite_existing);
       eng::ADocument& again = application.openDocument(copy);
       double sum = 0;
       again.elements().each(eng::classOf<eng::RoomElem>(),
                             [&](const eng::Element& e) { sum += static_cast<const eng::RoomElem&>(e).getArea(); });
       // Written as a negation so that a sum which is no number fails too, not only 0.
       if (!(sum > 0)) std::printf("NOT DONE\n"), ++beyond;
       application.closeDocument(again);
     }},
    {"save after one change", kNone, kNone,  // copies the file, and so grows with it
     [](Hospital& h) {
       h.change([&] { moveCorridor(h); });
       save(h);
       h.model.undo();
     }},
};

// Asking has a side effect: the peak starts anew from what is held now. So whoever measures calls
// it once before the work, to forget the past, and once after it.
static double mostMemory() {  // GB, since somebody last asked
  std::ifstream status("/proc/self/status");
  double most = 0;
  // VmHWM is given in kB, so 1500000 becomes 1.5 GB; without that line the answer is 0.
  for (std::string line; std::getline(status, line);)
    if (line.starts_with("VmHWM:")) most = std::atof(line.c_str() + 6) / 1e6;
  // Writing 5 here tells Linux to set the peak back to the present resident size.
  std::ofstream("/proc/self/clear_refs") << 5;
  return most;
}

static void hold(const char* unit, double value, double limit) {
  if (limit == kNone) return;
  std::printf(" %s %.1f%s", value > limit ? "BEYOND" : "of", limit, unit);
  beyond += value > limit;
}
static void measureWholes(std::vector<Hospital>& houses) {
  constexpr double kLimit = 1.5;
  constexpr int kTower = 200;  // storeys, for which the other limits are
  const double higher = double(houses[1].count) / houses[0].count;
  std::printf("\n%-32s %9d %9d   storeys (ms)\n", kWholes, houses[0].count, houses[1].count);
  for (const Work& work : works) {
    if (!isWanted(kWholes, work.name)) continue;
    double times[2];
    std::clock_t cores = 0;
    drawn = 0;
    // Memory and processor time are reset for each house, so after the loop they stand for the
    // higher one alone.
    for (std::size_t i = 0; i < 2; ++i) {
      mostMemory();
      cores = std::clock();
      times[i] = once([&] { work.run(houses[i]); });
    }
    // Growth is per storey: 100 ms in 5 storeys and 1200 ms in 50 give 12 / 10 = 1.2, within 1.5.
    const double growth = times[1] / times[0] / higher, gigabytes = mostMemory();
    std::printf("%-32s %9.0f %9.0f   ratio %5.2f", work.name, times[0], times[1], growth);
    hold("", growth, kLimit);
    std::printf("   %5.1f s", times[1] / 1000);
    hold(" s", times[1] / 1000, houses[1].count == kTower ? work.seconds : kNone);
    // std::clock adds up all threads: 4 s by the clock and 24 s of all cores mean six cores busy
    // on average.
    std::printf(", of all cores %5.1f s   %.1f GB", double(std::clock() - cores) / CLOCKS_PER_SEC, gigabytes);
    hold(" GB", gigabytes, houses[1].count == kTower ? work.gigabytes : kNone);
    // Stays 0 for works that do not go through draw(), such as those that write files.
    if (drawn) std::printf("   drawn: %016lx", drawn);
    std::puts("");
    std::fflush(stdout);
  }
}

int main(int argc, char** argv) {
  // The lower house has a tenth of the storeys, but at least 2: 50 gives 5, and 15 gives 2.
  const int high = argc > 1 ? std::atoi(argv[1]) : 50, low = std::max(2, high / 10);
  folder = argc > 2 ? argv[2] : std::filesystem::temp_directory_path() / "hospital";
  wanted = argc > 3 ? argv[3] : "";
  std::filesystem::create_directories(folder);
  // Made before the houses and so destroyed after them, as they are built on it.
  eng::TarsilApplication application;
  apiInitialise();
  std::vector<Hospital> houses;
  // Room for both from the start, so that adding the second house does not move the first.
  houses.reserve(2);
  for (const int count : {low, high})
    std::printf("%3d storeys built in %9.1f ms\n", count, once([&] { houses.emplace_back(application, count); }));
  int elements = 0;
  houses[1].model.elements().each([&](const eng::Element&) { ++elements; });
  std::printf("%d elements\n", elements);
  // Before the changes, so that the first plan is drawn in houses that no step has touched.
  measureWholes(houses);
  measureChanges(houses);
  // A count is no good exit status, as 256 would come out as 0; so it is 1 or 0.
  return beyond > 0;
}
