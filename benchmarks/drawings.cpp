// What it costs to draw buildings of thousands of joined walls with layers and doors: plans, pictures in space, and
// their files. Usage: bench_drawings FOLDER [rooms along a side]
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/drawing/draw.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/paper/dxf.h"
#include "engine/paper/paint.h"
#include "engine/solids/make.h"
#include "engine/templates/project.h"
#include "engine/views/takeScene.h"
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
using geo::Vec;

namespace {

// Runs f once, prints the elapsed time in milliseconds and hands the result on, so that a step can
// be timed in the midst of an expression. f must return a value, since result cannot hold void.
template<class F> auto timed(const char* what, F f) {
  const auto start = std::chrono::steady_clock::now();
  auto result = f();
  std::printf("  %-44s %8.1f ms\n", what,
              std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  return result;
}

// Goes through all elements of kind E without stopping early, so the last one of that name is the
// one returned. One must exist, because the pointer is dereferenced at the end.
template<class E> const E& named(const ADocument& document, const char* name) {
  const E* found = nullptr;
  document.each<E>([&](const E& e) {
    if (e.getName() == name) found = &e;
  });
  return *found;
}

// Needs a started transaction and the content that addProjectContent brings, from which it takes
// the level and both types.
void buildRooms(ADocument& document, int rooms) {  // 12 by 12 feet; every third wall has a door
  const ElementId level = document.only<Level>()->id();
  const auto& type = named<WallType>(document, "Inner wall 5 in");
  const auto& door = named<FamilySymbol>(document, "30 x 84 in");
  for (int i = 0; i <= rooms; ++i)
    for (int j = 0; j < rooms; ++j)
      for (const bool across : {false, true}) {
        // Swaps x and y for the second direction, so that one pair of loops lays both. With i = 1
        // and j = 2 the walls run from (24, 12) to (36, 12), and from (12, 24) to (12, 36).
        const auto at = [&](double x, double y) { return across ? Vec{y, x, 0} : Vec{x, y, 0}; };
        const ElementId wall = VWall::create(
            document, {geo::Curve::line(at(j * 12.0, i * 12.0), at(j * 12.0 + 12, i * 12.0)), 10}, type, level, false,
            false);
        if ((i + j) % 3 == 0)
          FamilyInstance::create(document, geo::toXYZ(at(j * 12.0 + 6, i * 12.0)), door, document.find(wall), level,
                                 {});
      }
}

// Things that all go through one point: no line may be compared with all that lie near.
void drawStar(int count) {
  const std::array<Vec, 4> foot{Vec{-100, -0.2, -1}, Vec{100, -0.2, -1}, Vec{100, 0.2, -1}, Vec{-100, 0.2, -1}};
  const geo::SolidPtr wall = geo::extrude(std::array{geo::CurveLoop::polygon(foot)}, {0, 0, 1}, 10);
  Scene scene;
  scene.look = {.cuts = true, .depth = 10, .min = {-100, -100}, .max = {100, 100}, .scale = 100};
  scene.inks = {Ink()};
  for (int i = 0; i < count; ++i) {
    // The angles cover half a turn: four walls stand at 0, 45, 90 and 135 degrees. The foot is
    // symmetric about the origin, so a full turn would lay walls upon each other.
    scene.bodies.push_back({.solid = wall, .placed = geo::Trf::turn({}, {0, 0, 1}, M_PI * i / count), .ink = 0});
  }
  timed((std::to_string(count) + " walls through one point").c_str(), [&] { return draw(scene); });
}

}  // namespace

int main(int argc, char** argv) {
  const std::string folder = argc > 1 ? argv[1] : ".";
  const int rooms = argc > 2 ? std::atoi(argv[2]) : 70;
  const double size = rooms * 12.0;
  TarsilApplication application;
  ADocument& document = application.newDocument();
  Transaction t(document);
  t.start();
  addProjectContent(document);
  buildRooms(document, rooms);
  const auto& plan = *document.only<DBViewPlan>();
  const auto& space = *document.only<DBView3d>();
  // Must come before the commit, as it edits the view.
  document.edit(space)->scale.ratio = int(size);
  t.commit();
  std::printf("%d walls\n", 2 * rooms * (rooms + 1));
  // The plan comes twice, so its second times can be set against its first.
  for (const DBView* view :
       {static_cast<const DBView*>(&plan), static_cast<const DBView*>(&plan), static_cast<const DBView*>(&space)}) {
    std::puts(view->name.c_str());
    Scene scene = timed("take what the view shows", [&] { return takeScene(*view); });
    // Shading is switched off and remembered, so that the lines are timed without surfaces. A
    // shaded view is drawn again below, and its files then come from that second drawing.
    const bool shaded = std::exchange(scene.shading.on, false);
    Drawing drawing = timed("draw its lines", [&] { return draw(scene); });
    std::printf("  %zu points, %zu paths\n", drawing.points.size(), drawing.ends.size());
    // Spreads 2,000 pixels over the drawing: a width of 1 gives 2000 / 12 = 166.7.
    const double dots = 2000 / 12.0 / drawing.width;
    if (shaded) {
      scene.shading.on = true;
      drawing = timed("with surfaces and shadows, 2,000 pixels wide", [&] { return draw(scene, dots); });
    }
    // The ", 0" gives timed a value to return. Each view writes to the same three names, so the
    // files of the last one remain.
    timed("PNG, 2,000 pixels wide", [&] { return writePng(folder + "/rooms.png", drawing, dots), 0; });
    timed("PDF", [&] { return writePdf(folder + "/rooms.pdf", {&drawing, 1}), 0; });
    timed("DXF", [&] { return writeDxf(folder + "/rooms.dxf", drawing, {}), 0; });
  }
  // Four times the walls: comparing each with each would take sixteen times as long.
  for (const int walls : {1000, 4000}) drawStar(walls);
}
