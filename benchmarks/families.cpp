// What families cost where there are many of them: through the public interface, each as its own transaction. The
// program fails when a promise is broken.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/families/FamilyInstance.h"
#include "engine/files/library.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralType;

// Holds one document twice, as the engine's model and as the public interface's wrappers around
// it. The members are initialised in the order they are declared, and that order matters: document
// is made from model, and create from document. Changes go through the interface, while undo goes
// straight to the model.
struct Project {
  eng::ADocument& model;
  const Ref<Document> document = Document::of(model);
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> level = wrap<Level>(model.only<eng::Level>());

  double change(FunctionRef<void()> f) const {  // in milliseconds, with its commit
    return once([&] {
      Transaction t(document, "Change");
      t.Start();
      f();
      t.Commit();
    });
  }
  // Measures a change and then takes it back, so that the next run meets the same model. The time
  // is taken before the undo, which therefore does not count.
  double tried(FunctionRef<void()> f) const {
    const double time = change(f);
    model.undo();
    return time;
  }
  // The symbol comes back through the last argument, from within a transaction of its own.
  Ref<FamilySymbol> load(const char* family, const char* type) const {
    Ref<FamilySymbol> symbol;
    change([&] { document->LoadFamilySymbol(family, type, symbol); });
    return symbol;
  }
};

static void placeMany(const Project& p) {
  constexpr int kCount = 80'000;
  const Ref<FamilySymbol> chair = p.load("Chair", "18 x 20 in");
  using Records = std::vector<Ref<Creation::FamilyInstanceCreationData>>;
  // Lays a grid of 400 by 200 places, 3 apart. The division comes first and drops the remainder: i
  // = 401 gives (3, 3).
  const auto at = [&](double height) {  // two in one place would be warned of
    Records records;
    for (int i = 0; i < kCount; ++i)
      records.push_back(New<Creation::FamilyInstanceCreationData>(XYZ(i % 400 * 3, i / 400 * 3, height), chair, p.level,
                                                                  StructuralType::NonStructural));
    return records;
  };
  // These first chairs stay in the model: their ids are what is copied below, and their shapes are
  // compared at the end.
  std::vector<ElementId> chairs;
  p.change([&] {
    for (const Ref<Element>& made : p.create->NewFamilyInstances(at(0))) chairs.push_back(made->get_Id());
  });
  // Made ahead of the timing, so that only the placing is measured. Height 1 is also where the
  // copies go, so both ways fill the same places, clear of the chairs at height 0.
  const Records above = at(1);
  compareTimes(
      "place 80,000 instances and commit, against copying them", 1, 9,
      [&] { return p.tried([&] { p.create->NewFamilyInstances(above); }); },
      [&] { return p.tried([&] { ElementTransformUtils::CopyElements(p.document, chairs, XYZ(0, 0, 1)); }); });

  // Holds the shape of each chair against that of the first. However many differ, beyond grows by
  // one.
  const auto shapeOf = [&](ElementId id) { return p.model.at<eng::FamilyInstance>(id).getRep(); };
  const auto others = std::count_if(chairs.begin(), chairs.end(),
                                    [&](ElementId id) { return shapeOf(id) != shapeOf(chairs[0]); });
  std::printf("instances that have a shape of their own: %d%s\n", int(others), others ? "   BEYOND 0" : "");
  beyond += others > 0;
}

// A type that all windows have: its change is felt by every wall, as when all walls are moved.
static void changeWindows(const Project& p) {
  const Ref<FamilySymbol> window = p.load("Fixed window", "36 x 48 in");
  std::vector<Ref<Wall>> walls;
  std::vector<ElementId> ids;
  p.change([&] {
    // Twenty walls of 60 feet, 5 apart, with ten windows each at 3, 9 and so on up to 57. They lie
    // at y = -20 and below, away from the chairs, whose y starts at 0.
    for (int i = 0; i < 20; ++i) {
      const XYZ from(0, -20 - 5 * i, 0);
      walls.push_back(p.create->NewWall(Line::get_Bound(from, from + XYZ(60, 0, 0)), p.level, false));
      ids.push_back(walls.back()->get_Id());
      for (int k = 0; k < 10; ++k)
        p.create->NewFamilyInstance(from + XYZ(6 * k + 3, 0, 3), window, walls.back(), StructuralType::NonStructural);
    }
  });
  // Asks each wall for its volume, so that the cost of bringing that value up to date is part of
  // the measurement.
  const auto look = [&] {
    for (const Ref<Wall>& wall : walls) keep(wall->get_Parameter(BuiltInParameter::HOST_VOLUME_COMPUTED)->AsDouble());
  };
  // The volumes are asked for once before any timing, so the first run starts as the later ones
  // do.
  look();
  // Undoing and looking again stay outside the time, and put the walls back to where the next run
  // can start.
  const auto timed = [&](FunctionRef<void()> f) {
    const double time = p.change(f) + once(look);
    p.model.undo();
    look();
    return time;
  };
  // The windows are 36 inches, or 3 feet, wide; at 4 feet they still fit, as their middles are 6
  // apart.
  compareTimes(
      "widen the type of 200 windows, against moving their 20 walls", 2, 41,
      [&] { return timed([&] { window->get_Parameter(BuiltInParameter::FAMILY_WIDTH_PARAM)->Set(4.0); }); },
      [&] { return timed([&] { ElementTransformUtils::MoveElements(p.document, ids, XYZ(0, 1, 0)); }); });
}

int main() {
  eng::TarsilApplication application;
  apiInitialise();
  const Project project{
      application.newDocument(DocumentType::Project, eng::findFile("Default", eng::kProjectTemplates))};
  // Comes first, so that the windows are measured in a model without the 80,000 chairs.
  changeWindows(project);
  placeMany(project);
  return beyond > 0;
}
