// What the analysis of a frame costs with a thousand beams and with ten thousand: to build it, to ask where all lines
// meet, and to move one beam and ask again. The program fails when one grows faster than the frame.
#include "benchmarks/ratios.h"
#include "engine/analytical/Framework.h"
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/templates/project.h"

using namespace Vantrel::Engine;
using geo::Vec;

namespace {
struct Frame {  // rows of girders on columns, with joists between them
  ADocument& document;
  std::vector<ElementId> beams{};
  int turn = 0;

  ElementId add(StructuralType type, Vec from, Vec to) {
    const auto made = document.add<FamilyInstance>();
    made->driver = geo::Curve::line(from, to);
    made->structuralType = type;
    return made->id();
  }
  Frame(TarsilApplication& application, int count) : document(application.newDocument()) {
    Transaction t(document, "Project");
    t.start();
    addProjectContent(document);
    t.commit();
    build(count);
  }
  void build(int count) {
    Transaction t(document, "Frame");
    t.start();
    for (int bay = 0; int(beams.size()) < count; ++bay) {
      const double x = bay % 20 * 24, y = bay / 20 * 24;
      add(StructuralType::Column, {x, y, 0}, {x, y, 12});
      beams.push_back(add(StructuralType::Beam, {x + 0.5, y, 12}, {x + 23.5, y, 12}));
      for (const double aside : {6, 12, 18})
        beams.push_back(add(StructuralType::Beam, {x + aside, y + 0.3, 12}, {x + aside, y + 23.7, 12}));
    }
    t.commit();
  }
  void undo() {
    beams.clear();
    document.undo();
  }
  void askAll() {
    Framework framework(document);  // which knows nothing yet
    for (const ElementId id : beams) keep(framework.find(id));
  }
  void moveOne() {
    const auto& beam = document.at<FamilyInstance>(beams[std::size_t(++turn * 7) % beams.size()]);
    Transaction t(document, "Move");
    t.start();
    document.edit(beam)->driver = beam.driver->transformed(geo::Trf::move({0, turn % 2 ? 0.1 : -0.1, 0}));
    t.commit();
    keep(document.overview<Framework>().find(beam.id()));
  }
};
}

int main() {
  TarsilApplication application;
  Frame few(application, 1000), many(application, 10'000);
  const auto both = [&](const char* what, double limit, auto f) {
    compare(
        what, limit, 9, [&] { f(many); }, [&] { f(few); });
  };
  both("where the lines of 10,000 beams meet, against 1,000", 12, [](Frame& f) { f.askAll(); });
  both("one of 10,000 moved 100 times, and asked for, against 1,000", 2, [](Frame& f) {
    for (int i = 0; i < 100; ++i) f.moveOne();
  });
  compareTimes(
      "10,000 beams with their models, against 1,000", 12, 5,
      [&] {
        many.undo();
        return once([&] { many.build(10'000); });
      },
      [&] {
        few.undo();
        return once([&] { few.build(1000); });
      });
  return beyond;
}
