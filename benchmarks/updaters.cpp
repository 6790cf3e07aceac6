// What updaters cost those whom they do not concern: the same commits in one document while a hundred updaters watch
// for something else, and while there are none.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include "engine/document/UndoScope.h"
#include "engine/filters/filters.h"
#include "engine/updaters/UpdaterRegistry.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

// Times the commits of changes to walls, with and without a hundred registered updaters. Watcher
// adds up how many modified elements it is told of. In each of its runs compare first measures
// without updaters, then registers a hundred with a trigger each, measures again and unregisters
// them, and in the end it sets the shortest times against each other. The watched things are
// chosen so that the changed heights do not concern them; a figure therefore counts as beyond when
// the ratio is too high and also when a watcher was told of anything.
struct Watcher : IUpdater {
  UpdaterId id{AddInId(Tarsil::Guid::NewGuid()), Tarsil::Guid::NewGuid()};
  std::size_t told = 0;
  void execute(UpdaterData& data) override { told += data.getModifiedElementIds().size(); }
  std::optional<UpdaterId> getUpdaterId() override { return id; }
  ChangePriority getChangePriority() override { return ChangePriority::Annotations; }
  std::string getUpdaterName() override { return "Watcher"; }
  std::string getAdditionalInformation() override { return {}; }
};

int main() {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  std::vector<const VWall*> walls;
  {
    Transaction t(document);
    t.start();
    const auto type = document.add<WallType>();
    type->layers = {{0.5, {}}};
    for (int i = 0; i < 100'000; ++i) {
      const auto w = document.add<VWall>();
      // Rows of 300, with 12 from start to start. No wall is longer than 10, so at least 2 stay
      // free before the next. Wall 605 starts at x = 60, y = 24 and is 6 long.
      const geo::Vec from{12.0 * (i % 300), 12.0 * (i / 300), 0};  // with room around it
      w->axis = geo::Curve::line(from, from + geo::Vec{double(1 + i % 10), 0, 0});
      w->typeId = type->id();
      walls.push_back(&*w);
    }
    t.commit();
  }
  // The measurements make transactions by the ten thousand, and a long history of them would weigh
  // on the later ones.
  document.setUndoLimit(3);

  // Milliseconds for so many transactions, each of which changes so many walls: only their commits count.
  const auto commits = [&](int transactions, int changes) {
    double sum = 0;
    for (int i = 0; i < transactions; ++i) {
      Transaction t(document);
      t.start();
      // Takes the first walls of the list, so changes may be no more than there are walls. Adding
      // to the height makes each commit a real change, however often it is repeated.
      for (int k = 0; k < changes; ++k) document.edit(*walls[k])->height += 1;
      const auto begin = std::chrono::steady_clock::now();
      t.commit();
      sum += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
    }
    return sum;
  };
  UpdaterRegistry& registry = UpdaterRegistry::get();
  const ElementClassFilter isWall(classOf<VWall>());
  const ElementCategoryFilter isDoor(BuiltInCategory::OST_Doors);
  int beyond = 0;
  const auto compare = [&](const char* what, const ElementFilter& filter, const ChangeType& change, int transactions,
                           int changes, double limit) {
    std::vector<double> with, without;
    std::size_t told = 0;
    // Both ways take turns within each run, so that a slow spell of the machine does not fall on
    // one of them alone.
    for (int run = 0; run < 15; ++run) {
      without.push_back(commits(transactions, changes));
      std::vector<RefPtr<Watcher>> all;
      for (int i = 0; i < 100; ++i) {
        all.push_back(RefPtr(new Watcher));
        registry.registerUpdater(all.back(), nullptr, true);
        registry.addTrigger(all.back()->id, nullptr, filter, change);
      }
      // Not timed: what the first commit after registering may cost extra stays out of the figure.
      // What the watchers are told during it still counts.
      commits(1, 1);
      with.push_back(commits(transactions, changes));
      for (const auto& w : all) {
        told += w->told;
        // Without this the next run would measure its plain commits with updaters as well.
        registry.unregisterUpdater(w->id);
      }
    }
    const double a = *std::min_element(with.begin(), with.end());  // others at work only make it longer
    const double b = *std::min_element(without.begin(), without.end());
    std::printf("%-48s %8.2f ms %8.2f ms   ratio %5.2f%s\n", what, a, b, a / b, a / b > limit ? "   BEYOND" : "");
    beyond += a / b > limit || told > 0;
  };
  const auto of = [](BuiltInParameter id) { return ChangeType(ElementId(id)); };
  // The last wall, number 99,999 counted from zero. The largest change takes 99,999 walls, which
  // are 0 to 99,998, and so never edits it.
  const ElementSetFilter isAnother({walls.back()->id()});
  const struct {
    const char* watched;
    // Only a reference, so the filters above have to outlive the cases.
    const ElementFilter& filter;
    ChangeType change;
    double most = 1.1;  // when nearly all walls change. Who watches shapes must hear of the walls beside them, too
  } cases[] = {
      {"all of doors", isDoor, ChangeType(ChangeType::Any)},
      {"marks of walls", isWall, of(BuiltInParameter::ALL_MODEL_MARK)},
      {"types of walls", isWall, of(BuiltInParameter::ELEM_TYPE_PARAM)},
      {"new walls", isWall, ChangeType(ChangeType::Addition)},
      {"lengths of walls", isWall, of(BuiltInParameter::CURVE_ELEM_LENGTH), 10},
      {"another wall", isAnother, ChangeType(ChangeType::Any), 6},
  };
  // most applies only to the one large commit; the small transactions are held to 1.1 in every
  // case.
  for (const auto& [watched, filter, change, most] : cases) {
    std::printf("100 updaters watch %s\n", watched);
    compare("  heights of 100,000 walls change", filter, change, 1, 99'999, most);
    compare("  the same in 10,000 transactions of one wall", filter, change, 10'000, 1, 1.1);
  }
  return beyond;
}
