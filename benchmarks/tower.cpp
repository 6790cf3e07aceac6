// What the equipment of an office tower costs: on each storey offices with ducts, pipes, lamps and trusses. Each figure
// is a ratio within one run: the storeys of a high tower against those of a low one, or our way against the plainest
// one. The program fails when one is beyond its limit. Usage: bench_tower [storeys] [folder, for the files that it
// writes]
#include <cstdlib>
#include <filesystem>
#include "benchmarks/Project.h"
#include "engine/drawing/draw.h"
#include "engine/exchange/exportViews.h"
#include "engine/ifcexchange/shapes.h"
#include "engine/printing/printViews.h"
#include "engine/solids/make.h"
#include "engine/views/takeScene.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/framing/Truss.h"
#include "interface/DB/networks/Duct.h"
#include "interface/DB/networks/Pipe.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/views/ViewSheet.h"

// Builds a high tower and a low one in the same application and measures what can be done with
// them. The constructor of Tower places everything storey by storey and gathers the plans and the
// ids of the sheets, which the measurements then draw and export. Work on whole storeys is divided
// by the ratio of heights, while the other figures compare two ways or two amounts. main sets
// folder before anything is written, and fileOf puts the number of storeys into each name, so that
// towers of different height do not overwrite each other's files.
static std::string folder;

struct Tower : Project {
  static constexpr int kOffices = 20;  // on a storey, ten at each side of a corridor
  // kLong is 20 / 2 * 12 = 120. Across, two rows of 16 with a corridor of 8 between them make 40.
  static constexpr double kHigh = 12, kWide = 12, kDeep = 16, kLong = kOffices / 2 * kWide;
  const int count;
  // Searched for while the members are initialised. That works because the base Project is
  // complete by then.
  const Ref<Mechanical::DuctType> roundDuct = find<eng::AbsDuctType, Mechanical::DuctType>("Round duct");
  Ref<FamilySymbol> lamp, board, post;
  // One for each storey from the bottom up, like sheets: build appends to both.
  std::vector<Ref<ViewPlan>> plans{};
  std::vector<ElementId> sheets{};

  // Takes the first element of the class in any case and replaces it by one of that name. An
  // unknown name therefore still gives some type, and among several of the same name the last one
  // wins.
  template<class E, class P> Ref<P> find(const char* name) const {
    Ref<P> found;
    model.elements().each(eng::classOf<E>(), [&](const eng::Element& e) {
      if (!found || e.getName() == name) found = as<P>(wrap<Element>(&e));
    });
    return found;
  }
  Tower(eng::TarsilApplication& application, int high) : Project(application), count(high) {
    // Loaded and committed before the first storey, because build places instances of all three.
    change([&] {
      document->LoadFamilySymbol("Ceiling lamp", "Of 60 VA", lamp);
      document->LoadFamilySymbol("Panel board", "Three phases, 120/208 V", board);
      document->LoadFamilySymbol("Round concrete column", "24 in", post);
    });
    // Each storey is a transaction of its own. Three of them begin at heights 0, 12 and 24.
    for (int i = 0; i < count; ++i) change([&] { build(i * kHigh); });
  }

private:
  Ref<FamilyInstance> place(const Ref<FamilySymbol>& type, const XYZ& at, const Ref<Level>& storey,
                            StructuralType use = StructuralType::NonStructural) const {
    return create->NewFamilyInstance(at, type, storey, use);
  }
  // The level comes first, since all else is placed on it. The lamps are gathered over all
  // offices, because the circuit is made once with the whole set and joined to the panel
  // afterwards.
  void build(double height) {
    const Ref<Level> storey = create->NewLevel(height);
    create->NewFloor(rectangle({0, 0, height}, kLong, 2 * kDeep + 8), nullptr, storey, false);
    // The long walls stand at y = 0, 16, 24 and 40, and the corridor lies between the middle two.
    for (const double y : {0.0, kDeep, kDeep + 8, 2 * kDeep + 8}) wallOn(storey, {0, y, height}, {kLong, y, height});
    const auto lamps = New<ElementSet>();
    for (int i = 0; i < kOffices; ++i) {
      const bool isBehind = i % 2;
      // Even offices lie in the front row and odd ones behind the corridor. Office 5 begins at x =
      // 5 / 2 * 12 = 24, as the division drops the half, and at y = 24.
      const XYZ corner{i / 2 * kWide, isBehind ? kDeep + 8 : 0.0, height};
      // An office gets only the wall at its lower x, and the next one closes it at the other side.
      // The end at x = 120 has no such wall.
      wallOn(storey, corner, corner + XYZ(0, kDeep, 0));
      addOffice(storey, corner, isBehind ? -1 : 1);
      lamps->Insert(place(lamp, corner + XYZ(kWide / 2, kDeep / 2, 9), storey));
    }
    const auto panel = place(board, {kLong - 1, kDeep + 4, height}, storey);
    create->NewElectricalSystem(lamps, Electrical::ElectricalSystemType::PowerCircuit)->SelectPanel(panel);
    plans.push_back(create->NewViewPlan("", storey, ViewPlanType::FloorPlan));
    const auto sheet = create->NewViewSheet(nullptr);
    sheet->AddView(plans.back(), UV(1.4, 1));
    sheets.push_back(sheet->get_Id());
  }
  void wallOn(const Ref<Level>& storey, const XYZ& from, const XYZ& to) const {
    create->NewWall(Line::get_Bound(from, to), find<eng::WallType, WallType>("Inner wall 5 in"), storey, kHigh, 0,
                    false, false);
  }
  // Air comes out of the corridor and turns along the front; water goes down beside the column.
  void addOffice(const Ref<Level>& storey, const XYZ& corner, int way) const {
    place(post, corner + XYZ(1.5, 1.5, 0), storey, StructuralType::Column);
    create->NewRoom(storey, UV(corner.get_X() + kWide / 2, corner.get_Y() + kDeep / 2));
    // way is the direction along y from the office to the corridor. In front the duct begins at y
    // = 18 and turns at 18 - 12 = 6; behind, where the corner is at 24, it begins at 22 and turns
    // at 34. Both go through the wall of the corridor and end within the office.
    const XYZ from = corner + XYZ(3, way > 0 ? kDeep + 2 : -2, 10), turn = from + XYZ(0, -way * 12.0, 0);
    bend([&](const XYZ& a, const XYZ& b) { return create->NewDuct(a, b, roundDuct); },
         {from, turn, turn + XYZ(7, 0, 0)});
    // Three runs with two elbows: 6 along x, 4 along y, then 5 down, from 8.5 to 3.5 above the
    // floor.
    const XYZ water = corner + XYZ(4, kDeep / 2, 8.5);
    bend([&](const XYZ& a, const XYZ& b) { return create->NewPipe(a, b, Ref<Plumbing::PipeType>()); },
         {water, water + XYZ(6, 0, 0), water + XYZ(6, 4, 0), water + XYZ(6, 4, -5)});
  }
  // Makes a run between each two neighbouring points and an elbow where two runs meet: four points
  // give three runs and two elbows. It counts on connector 1 being at the end of a run and
  // connector 0 at its start. Fewer than two points make nothing.
  template<class F> void bend(F run, const std::vector<XYZ>& points) const {
    Ref<Element> last;
    for (std::size_t i = 1; i < points.size(); ++i) {
      const Ref<Element> next = run(points[i - 1], points[i]);
      if (last) create->NewElbowFitting(New<Connector>(last, 1), New<Connector>(next, 0));
      last = next;
    }
  }
};

// Gives the whole path. Exports that want folder and name apart cut off folder.size() + 1
// characters, the one being for the slash.
static std::string fileOf(const Tower& tower, const char* ending) {
  return folder + "/" + std::to_string(tower.count) + ending;
}

// --- per storey, as much in a high tower as in a low one

struct Work {
  const char* name;
  void (*run)(Tower&);
};
// The lambdas capture nothing, as they have to become plain function pointers. What they need
// comes from the tower and from folder.
static const Work works[] = {
    {"the plans of all storeys",
     [](Tower& t) {
       for (const Ref<ViewPlan>& plan : t.plans)
         keep(eng::draw(eng::takeScene(t.model.at<eng::DBView>(plan->get_Id()))).points.size());
     }},
    {"all sheets as PDF",
     [](Tower& t) {
       eng::PrintJob job{t.sheets, {}, {}};
       job.choices.fileName = fileOf(t, ".pdf");
       // Views that failed raise beyond too, so that the program fails even when the time was
       // within the limit.
       if (!eng::printDocument(t.model, job).failed.empty()) std::printf("NOT DONE\n"), ++beyond;
     }},
    {"all sheets as DXF",
     [](Tower& t) { eng::exportDxf(t.model, folder, fileOf(t, "-").substr(folder.size() + 1), t.sheets, {}); }},
    {"write IFC",
     [](Tower& t) {
       t.change(
           [&] { t.document->Export(folder, fileOf(t, ".ifc").substr(folder.size() + 1), New<IFCExportOptions>()); });
     }},
};

static void measureStoreys(Tower& high, Tower& low) {
  // With 20 storeys against 5 the time of the high tower is divided by 4. Work that grows with the
  // storeys then has a ratio near 1, while work that grows with their square would come to 4.
  const double higher = double(high.count) / low.count;
  for (const Work& work : works)
    compareTimes(
        work.name, 1.5, 3, [&] { return once([&] { work.run(high); }) / higher; },
        [&] { return once([&] { work.run(low); }); });
}

// --- round bodies, whose faces the kernel is slow to describe

// The same with triangles in place of round bodies.
static eng::Scene withoutRoundBodies(eng::Scene scene) {
  for (eng::Scene::Body& body : scene.bodies) {
    bool isRound = false;
    for (int face = 0; face < body.faces(); ++face) isRound |= body.isRound(face);
    if (!isRound) continue;
    eng::geo::Mesh all;
    for (int face = 0; face < body.faces(); ++face) {
      // Each face numbers its points from zero, so its triangles move up by the points already
      // gathered. After a face of 4 points, the triangle 0, 1, 2 of the next becomes 4, 5, 6.
      const int first = int(all.points.size());
      const eng::geo::Mesh mesh = body.mesh(face);
      for (const auto& p : mesh.points) all.points.push_back(body.placed.point(p));
      for (const auto& [a, b, c] : mesh.triangles) all.triangles.push_back({a + first, b + first, c + first});
    }
    // The points were placed as they were gathered, so the old placement must go, or it would
    // apply twice. This waits until the last face is read, as the meshes come from the body that
    // is changed here.
    body.solid = nullptr, body.placed = {}, body.finishes = {};
    body.triangles = std::make_shared<const eng::geo::Mesh>(std::move(all));
  }
  return scene;
}
// Needs a tower of at least two storeys, because it draws the plan of the second. The scenes are
// taken beforehand, so that only the drawing is measured.
static void measureRoundBodies(Tower& tower) {
  const eng::Scene scene = eng::takeScene(tower.model.at<eng::DBView>(tower.plans[1]->get_Id())),
                   plain = withoutRoundBodies(scene);
  compare(
      "draw ducts and pipes / draw plain triangles", 1.8, 5, [&] { keep(eng::draw(scene).points.size()); },
      [&] { keep(eng::draw(plain).points.size()); });
  const auto eachSolid = [&](auto f) {
    for (const eng::Scene::Body& body : scene.bodies)
      if (body.solid) f(*body.solid);
  };
  compare(
      "find out of what bodies were drawn / measure their faces", 0.2, 5,
      [&] { eachSolid([](const eng::geo::Solid& s) { keep(eng::findExtrusions(s).profiles.size()); }); },
      [&] {
        eachSolid([](const eng::geo::Solid& s) {
          for (int face = 0; face < s.faces(); ++face) keep(s.area(face));
        });
      });
}

// --- a view along many that lie behind each other

static void lookAlongBeams(int count) {
  const eng::geo::Vec corners[]{{0, 0, 0}, {0.5, 0, 0}, {0.5, 0, 1}, {0, 0, 1}};
  const auto outline = eng::geo::CurveLoop::polygon(corners);
  const eng::geo::SolidPtr beam = eng::geo::extrude({&outline, 1}, {0, 1, 0}, 1);
  eng::Scene scene;
  scene.inks.emplace_back();
  scene.look.plane = eng::geo::Frame::onNormal({}, {0, -1, 0});
  scene.look.min = {-9, -9}, scene.look.max = {9, 9};
  // All share one solid. They are 1 long and 3 apart along y, which is the direction of the view,
  // so that in the drawing each lies exactly over the others.
  for (int i = 0; i < count; ++i) scene.bodies.push_back({beam, eng::geo::Trf::move({0, i * 3.0, 0}), 0});
  keep(eng::draw(scene).points.size());
}

// --- add-ins load the type before each thing that they place

static void addTrusses(Tower& tower, int count) {
  tower.change([&] {
    const auto ground = tower.create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
    for (int i = 0; i < count; ++i) {
      Ref<FamilySymbol> type;
      tower.document->LoadFamilySymbol("Flat truss", "Flat truss", type);
      // They lie in front of the tower, which begins at y = 0, with 4 between them; the last of
      // 400 is at y = -1606.
      const XYZ from{0, -10.0 - i * 4, 0};
      tower.create->NewTruss(as<Structure::TrussType>(type), ground, Line::get_Bound(from, from + XYZ(24, 0, 0)));
    }
  });
  // Takes the trusses out again, so that they do not pile up from run to run.
  tower.model.undo();
}

int main(int argc, char** argv) {
  const int high = argc > 1 ? std::atoi(argv[1]) : 20;
  folder = argc > 2 ? argv[2] : std::filesystem::temp_directory_path() / "tower";
  std::filesystem::create_directories(folder);
  eng::TarsilApplication application;
  apiInitialise();
  // The low one has a quarter of the storeys but never fewer than two: 20 gives 5, and 6 gives 2.
  Tower tower(application, high), low(application, std::max(2, high / 4));
  int elements = 0;
  tower.model.elements().each([&](const eng::Element&) { ++elements; });
  std::printf("%d elements\n", elements);
  measureRoundBodies(tower);
  compare(
      "look along 4,000 beams / 1,000", 8, 5, [] { lookAlongBeams(4000); }, [] { lookAlongBeams(1000); });
  compare(
      "400 trusses, each with its type / 100", 6, 3, [&] { addTrusses(tower, 400); }, [&] { addTrusses(tower, 100); });
  measureStoreys(tower, low);
  // Yes or no instead of the number, since a system that keeps only the lowest byte of an exit
  // status would take 256 for success.
  return beyond > 0;
}
