// Links and worksharing, as times and memory. Run it alone; read the times as proportions.
#include <malloc.h>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include "engine/application/ApplicationOptions.h"
#include "engine/document/UndoScope.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/files/TransmissionData.h"
#include "engine/links/LinkedModel.h"
#include "engine/links/TxlLink.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "engine/worksharing/LocalCopy.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
namespace fs = std::filesystem;

static double ms(auto f) {
  // steady_clock does not jump when the system's time is set.
  const auto start = std::chrono::steady_clock::now();
  f();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}
static double median(int n, auto f) {
  std::vector<double> all;
  // f gets the number of its run, so that a caller can take another element each time.
  for (int i = 0; i < n; ++i) all.push_back(ms([&] { f(i); }));
  std::sort(all.begin(), all.end());
  // With an odd n this is the middle one: index 49 of 99.
  return all[n / 2];
}
static double megabytes() {
  const auto m = mallinfo2();
  // uordblks counts what is in use in the heap, hblkhd the large blocks that malloc maps apart;
  // without it big arrays would be missed.
  return double(m.uordblks + m.hblkhd) / 1e6;
}
static void change(ADocument& d, auto f) {
  Transaction t(d, "change");
  t.start();
  f();
  // A failed commit is only reported, so the times after it have to be read with that in mind.
  if (t.commit() != TransactionStatus::Committed) std::puts("a transaction failed");
}

int main(int, char** arguments) {
  // Without an argument arguments[1] is the null that ends argv, and the temporary folder is
  // taken.
  const fs::path folder = (arguments[1] ? arguments[1] : fs::temp_directory_path()) / "documents-bench";
  // Clears what an earlier run left, so that the first save below really writes a new file.
  // Anything in documents-bench is lost.
  fs::remove_all(folder);
  fs::create_directories(folder);
  TarsilApplication application;
  application.service<ApplicationOptions>().userName = "anna";
  constexpr int count = 100'000;
  // These ids are used later on the documents opened from the file and through the links, so they
  // must outlast saving and opening.
  std::vector<ElementId> walls;
  ADocument& core = application.newDocument();
  change(core, [&] {
    const auto type = core.add<WallType>();
    type->layers = {{1, {}}};
    for (int i = 0; i < count; ++i) {
      const auto wall = core.add<VWall>();
      wall->typeId = type->id();
      wall->axis = geo::Curve::line({20.0 * (i % 300), 20.0 * (i / 300), 0},
                                    {20.0 * (i % 300) + 10, 20.0 * (i / 300), 0});
      walls.push_back(wall->id());
    }
  });
  const std::string corePath = folder / "core.tarsil";
  std::printf("save a new file, 100,000 walls      %8.1f ms\n", ms([&] { application.saveDocument(core, corePath); }));
  const double checked = median(7, [&](int) { application.saveDocument(core, corePath); });
  const double unchecked = median(7, [&](int) { application.saveDocument(core, corePath, Existing::Replaced); });
  std::printf("save again, looking who else has    %8.1f ms, without looking %.1f ms\n", checked, unchecked);
  std::printf("  what the file says                %8.3f ms\n",
              median(99, [&](int) { DocumentFile::stateOf(corePath); }));
  application.closeDocument(core);

  double before = megabytes();
  // Timed before the printf, since the arguments of one call are evaluated in no fixed order and
  // the memory has to be read after the opening.
  double opened = ms([&] { application.openDocument(corePath); });
  std::printf("open it                             %8.1f ms, %.0f MB\n", opened, megabytes() - before);
  application.closeDocument(*application.documents().back());
  ADocument& tower = application.newDocument();
  const std::string towerPath = folder / "tower.tarsil";
  application.saveDocument(tower, towerPath);
  before = megabytes();
  ElementId link, places[12];
  const double linked = ms([&] {
    change(tower, [&] {
      link = TxlLinkSymbol::create(tower, corePath);
      for (ElementId& place : places) place = TxlLinkInstance::create(tower, link);
    });
  });
  std::printf("link it 12 times                    %8.1f ms, %.0f MB\n", linked, megabytes() - before);
  application.saveDocument(tower, towerPath);
  // A thousand references per run, so milliseconds read as microseconds for one. The runs take the
  // twelve instances in turn.
  double through = median(99, [&](int i) {
    for (int k = 0; k < 1000; ++k) follow(tower, {{places[i % 12], walls[k]}, {}});
  });
  std::printf("follow a reference through it       %8.3f us\n", through);
  const double text = median(9, [&](int) {
    for (int k = 0; k < 1000; ++k)
      geo::fromText(toText({{places[0], walls[k]}, {}}, stableIds(tower)), stableIds(tower));
  });
  std::printf("  as a text and back                %8.3f us\n", text);
  before = megabytes();
  std::printf("its shape, for all 12               %8.1f ms", ms([&] {
                for (const ElementId p : places) tower.find(p)->getGeometry();
              }));
  // A printf of its own, so that the shapes exist before the memory is read again.
  std::printf(", %.0f MB\n", megabytes() - before);
  std::printf("reload, nothing has changed         %8.3f ms\n",
              median(9, [&](int) { change(tower, [&] { reloadLinks(tower); }); }));
  // Each run makes the data one x longer, so the file differs from what tower has loaded.
  const double redirect = median(5, [&](int) {
    auto data = TransmissionData::read(corePath);
    data.userData += "x";
    data.write(corePath);
  });
  std::printf("read and change its references      %8.1f ms\n", redirect);
  // Measured once: a second reload would find nothing changed.
  std::printf("reload, it has changed              %8.1f ms\n",
              ms([&] { change(tower, [&] { reloadLinks(tower); }); }));
  application.saveDocument(tower, towerPath);
  application.closeDocument(tower);
  std::printf("open the tower without a look       %8.1f ms\n", ms([&] { application.openDocument(towerPath); }));

  ADocument& anna = application.openDocument(corePath);
  const std::string central = folder / "central.tarsil";
  std::printf("make a central model                %8.1f ms\n", ms([&] { share(anna, central); }));
  ADocument* ben = nullptr;
  std::printf("make a local copy                   %8.1f ms\n", ms([&] { ben = &application.openDocument(central); }));
  const auto edit = [&](ADocument& d, int i) { change(d, [&] { d.edit(d.at<VWall>(walls[i]))->height += 1; }); };
  // Every run takes another wall, 0 to 48, so none of them is borrowed yet.
  std::printf("change a wall that is not borrowed  %8.3f ms\n", median(49, [&](int i) { edit(anna, i); }));
  // The same 49 walls again, which the runs before have borrowed.
  std::printf("  that is                           %8.3f ms\n", median(49, [&](int i) { edit(anna, i); }));
  change(anna, [&] {
    for (int i = 0; i < 10'000; ++i) anna.edit(anna.at<VWall>(walls[i]))->height += 1;
  });
  // anna goes first, so that ben finds her 10,000 changes when he synchronises.
  std::printf("synchronise 10,000 changes          %8.1f ms\n", ms([&] { synchronize(anna, {}); }));
  std::printf("  taken over                        %8.1f ms\n", ms([&] { synchronize(*ben, {}); }));
  edit(anna, 0);
  std::printf("synchronise one change              %8.1f ms\n", ms([&] { synchronize(anna, {}); }));
  // Milliseconds times 1000: microseconds for one query.
  const auto query = [&] { return 1000 * median(49, [&](int) { ben->elements().idsOf(classOf<VWall>()); }); };
  const double ordered = query();
  // Walls of both are mixed in here: ben adds one, takes over anna's behind it, then adds another
  // of his own. The second query runs on that mixture.
  change(*ben, [&] { ben->add<VWall>()->typeId = ben->only<WallType>()->id(); });
  change(anna, [&] { anna.add<VWall>()->typeId = anna.only<WallType>()->id(); });
  synchronize(anna, {});
  synchronize(*ben, {});
  change(*ben, [&] { ben->add<VWall>()->typeId = ben->only<WallType>()->id(); });
  std::printf("ids of 100,000 walls                %8.1f us, among those of others %.1f us\n", ordered, query());
  int owned = 0;
  // Asked alone first, so that what only the first status costs does not hide in the loop.
  const double first = ms([&] { getCheckoutStatus(*ben, walls[0]); });
  const double statuses = ms([&] {
    for (const ElementId wall : walls) owned += getCheckoutStatus(*ben, wall) != CheckoutStatus::NotOwned;
  });
  std::printf("100,000 statuses                    %8.1f ms, the first %.1f ms (%d owned)\n", statuses, first, owned);
  fs::remove_all(folder);
}
