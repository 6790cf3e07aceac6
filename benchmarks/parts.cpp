// Very many parts of one division: to ask about each of them, and to delete them all, costs no more for each than among
// a few.
#include "benchmarks/ratios.h"
#include "benchmarks/WallSite.h"
#include "engine/parts/PartMaker.h"

using namespace Vantrel::Engine;

namespace {

struct Division : WallSite {
  std::vector<ElementId> parts;

  Division(TarsilApplication& application, int count) : WallSite(application, count) {
    ElementId middle;
    change([&] {
      const auto level = document.add<Level>();
      level->name = "Middle";
      level->elevation = 5;
      middle = level->id();
    });
    change([&] { PartUtils::divideParts(document, walls, std::vector{middle}, {}, {}); });
    document.each<DPart>([&](const DPart& e) { parts.push_back(e.id()); });
  }
  void ask() {
    for (ElementId id : walls) keep(PartUtils::getAssociatedParts(document, id, false, true).size());
    for (ElementId id : parts) keep(PartUtils::getAssociatedPartMaker(document, id));
  }
  void remove() {  // the division ends, and the walls are whole again
    change([&] { document.remove(parts); });
  }
};

}  // namespace

int main() {
  TarsilApplication application;
  Division large(application, 5000), small(application, 500);
  std::printf("%zu and %zu parts of one division\n", large.parts.size(), small.parts.size());
  compare(
      "who divides each of them, and into what", 20, 5, [&] { large.ask(); }, [&] { small.ask(); });
  const auto removed = [](Division& d) {
    const double time = once([&] { d.remove(); });
    d.document.undo();
    return time;
  };
  compareTimes(
      "all of them deleted", 20, 5, [&] { return removed(large); }, [&] { return removed(small); });
  return beyond;
}
