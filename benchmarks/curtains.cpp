// Façades of many cells: a line that moves concerns the cells beside it, however long the wall is, and far less than
// all of the wall does. Each bar asks those alone that it meets: 16 times as many take 16 times as long.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/templates/project.h"
#include "engine/walls/VWall.h"

using namespace Vantrel::Engine;

namespace {

struct Facade {
  ADocument& document;
  // Both are looked up once and read after many later commits, so an edit must leave them at the
  // same address.
  const VWall* wall = nullptr;
  const CGDriver* grid = nullptr;
  int moves = 0;

  // A change that is not committed would seem fast, so it ends the program instead of giving a
  // time.
  template<class F> void change(F f) {
    Transaction t(document);
    t.start();
    f();
    if (t.commit() != TransactionStatus::Committed) std::abort();
  }
  Facade(TarsilApplication& application, int columns, int rows, bool hasBars = false)
      : document(application.newDocument()) {
    change([&] { addProjectContent(document); });
    // A transaction of its own, after the content is committed: only() looks up the type, level
    // and bar that addProjectContent brought.
    change([&] {
      const CurtainWallType& type = *document.only<CurtainWallType>();
      CurtainRules& rules = document.edit(type)->rules;
      // Lines divide, so there is one fewer than cells: 40 rows need 39 lines.
      rules.u = {SpacingRuleLayout::FixedNumber, 1, rows - 1};
      rules.v = {SpacingRuleLayout::FixedNumber, 1, columns - 1};
      const ElementId bar = document.only<SysMullionFamSym>()->id();
      if (hasBars) rules.furniture.u = rules.furniture.v = {bar, bar, bar};
      const VWall::Plan plan{geo::Curve::line({}, {columns * 4.0, 0, 0}), rows * 4.0};
      wall = document.find<VWall>(VWall::create(document, plan, type, document.only<Level>()->id(), false, false));
    });
    grid = &CGDriver::get(*wall, 0);
    // Shapes are asked for here, so that the first measured move does not pay for all panels.
    readPanels();
  }
  void readPanels() {
    for (const CurtainPanel* p : grid->getPanels()) keep(p->getGeometry());
  }
  void readBars() {
    for (const Mullion* bar : grid->getMullions()) keep(bar->getGeometry());
  }
  void moveLine() {  // there and back, in turns; the panels beside it are seen again
    const auto& line = document.at<CurtainGridLine>(grid->v.order[grid->v.order.size() / 2]);
    // An odd move adds 1 and an even one takes it off again, so the line stays within 1 foot of
    // its place, between cells 4 wide.
    change([&] { document.edit(line)->moveTo(line.position + (++moves % 2 ? 1 : -1)); });
    document.elements().eachUser(line.id(), [](const Element& beside, const Field&) { keep(beside.getGeometry()); });
  }
  void lift() {
    change([&] { document.edit(*wall)->baseOffset = ++moves % 2 ? 1 : 0; });
    readPanels();
  }
};

}  // namespace

int main() {
  TarsilApplication application;
  Facade large(application, 400, 40), small(application, 100, 40);
  std::printf("%zu and %zu panels\n", large.grid->getPanels().size(), small.grid->getPanels().size());
  // A wall four times as long may take at most 1.5 times as long.
  compare(
      "a line moved in 400 x 40 cells, and in 100 x 40", 1.5, 41, [&] { large.moveLine(); }, [&] { small.moveLine(); });
  Facade other(application, 400, 40);
  // A line may cost a twentieth of lifting, which reads all 16,000 panels again.
  compare(
      "a line moved in 400 x 40 cells, and the wall lifted", 0.05, 9, [&] { large.moveLine(); }, [&] { other.lift(); });
  Facade wide(application, 120, 120, true), narrow(application, 30, 30, true);
  // 14,400 cells against 900 are 16 times as many; 24 leaves a margin of half as much again.
  compare(
      "bars seen in 120 x 120 cells, and in 30 x 30", 24, 5, [&] { wide.readBars(); }, [&] { narrow.readBars(); });
  return beyond;
}
