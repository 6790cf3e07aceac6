// Searches by a place among a million elements of ten classes and more, against looks at each of them. Both must find
// the same, whatever has happened to the model. The program fails when they do not, or when a search takes too long.
#include <filesystem>
#include <random>
#include "benchmarks/Project.h"
#include "engine/filters/FilteredElementCollector.h"
#include "engine/filters/shapeFilters.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/roofs/Roof.h"
#include "interface/DB/Architecture/Room.h"
#include "interface/DB/roofs/Roof.h"
#include "interface/DB/sketches/CurveElement.h"
#include "interface/DB/sketches/Sketch.h"
#include "interface/DB/terrain/TopographySurface.h"
#include "interface/DB/texts/TextElement.h"

// Builds one house, copies all that there is until the model has the wanted size, and then
// searches random boxes after each kind of change: moves, a deletion, undo, redo, saving and
// opening. After each of them check() runs the same box through the collector and through a plain
// pass over all elements, and compares both the results and the times. The steps in main() build
// on each other, as undo and redo rely on the two transactions just before them.
static constexpr int kWidth = 25, kDepth = 15;  // of a plot

static void houseAt(Project& p, XYZ at) {
  const auto walls = room(p, at);
  floorAt(p, at);
  p.doorIn(walls[0], at + XYZ(5, 0, 0));
  p.chosen.pop_back();  // it goes with its wall
  measure(p, at + XYZ(0, 5, 0), walls[1], walls[3]);
  group(p, {p.chairAt(at + XYZ(5, 5, 0)), p.chairAt(at + XYZ(5, 8, 0))});
  const auto eaves = New<CurveArray>();
  // The first corner comes again at the end, so that four lines close the loop.
  const XYZ corners[]{at, at + XYZ(11, 0, 0), at + XYZ(11, 11, 0), at + XYZ(0, 11, 0), at};
  for (int i = 0; i < 4; ++i) eaves->Append(Line::get_Bound(corners[i], corners[i + 1]));
  const auto lines = New<ModelCurveArray>();
  p.add(p.create->NewFootPrintRoof(eaves, p.level, wrap<RoofType>(p.model.only<eng::RoofAttributesBase>()), lines));
  p.add(p.create->NewRoom(p.level, UV(at.get_X() + 3, at.get_Y() + 3)));
  p.add(p.create->NewTextNote(p.plan, at + XYZ(12, 2, 0), {1, 0, 0}, {0, 1, 0}, 0.1, TextAlignFlags::TEF_ALIGN_LEFT,
                              "A house"));
  p.add(p.create->NewTopographySurface({at, at + XYZ(20, 0, 1), at + XYZ(20, 12, 2), at + XYZ(0, 12, 0)}));
  const auto ground = p.create->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
  p.add(p.create->NewModelCurve(Line::get_Bound(at + XYZ(12, 8, 0), at + XYZ(18, 10, 0)), ground));
}

using Ids = std::vector<ElementId>;
static Ids search(eng::ADocument& model, const eng::ElementFilter& filter) {
  Ids found;
  for (auto i = eng::FilteredElementCollector(model).wherePasses(filter).iterate(); i.moveNext();)
    found.push_back(i.getCurrentId());
  return found;
}
// The yardstick for search(). Elements of internal classes are left out here, as the two lists
// have to be equal.
static Ids lookAtEach(eng::ADocument& model, const eng::ElementFilter& filter) {
  Ids found;
  model.elements().each([&](const eng::Element& e) {
    if (!e.getRuntimeClass().internal && filter.passes(e)) found.push_back(e.id());
  });
  return found;
}

int main(int count, char** arguments) {
  const int wanted = count > 1 ? std::atoi(arguments[1]) : 1'000'000;
  eng::TarsilApplication application;
  apiInitialise();
  Project p(application);
  // A fixed seed: every run draws the same numbers.
  std::mt19937 random(1);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  const auto size = [&] {
    int all = 0;
    p.model.elements().each([&](const eng::Element&) { ++all; });
    return all;
  };
  p.change([&] { houseAt(p, {}); });
  int columns = 1, rows = 1;  // of plots; each copy doubles them
  while (size() < wanted) {
    p.change([&] {
      // Doubles the shorter side, to keep the site roughly square. One plot is 25 by 15 feet, so a
      // second row comes first (25 by 30), then a second column (50 by 30).
      const bool across = columns * kWidth <= rows * kDepth;
      const XYZ by = across ? XYZ(columns * kWidth, 0, 0) : XYZ(0, rows * kDepth, 0);
      Ids copies = eng::ElementTransformUtils::copyElements(p.model, p.chosen, by);
      // The first copies belong to the chosen elements, one for one; what follows them must not
      // become chosen, or it would be copied twice in the next round.
      copies.resize(p.chosen.size());  // without what came along
      p.chosen.insert(p.chosen.end(), copies.begin(), copies.end());
      (across ? columns : rows) *= 2;
    });
    std::printf("%d elements\n", size());
    std::fflush(stdout);
  }
  const auto filter = [&] {
    // A box that starts on a whole foot within the site, 0 to 29 feet wide and deep and 3 high,
    // with its foot at -1, 0 or 1.
    const eng::geo::Vec corner{double(upTo(columns * kWidth)), double(upTo(rows * kDepth)), upTo(3) - 1.0};
    return eng::BoundingBoxIntersectsFilter({corner, corner + eng::geo::Vec{upTo(30) * 1.0, upTo(30) * 1.0, 3}});
  };
  std::printf("%-64s %9.2f ms\n", "the first search", once([&] { search(p.model, filter()); }));
  std::size_t found = 0;
  const auto check = [&](eng::ADocument& model, const char* after) {
    // Drawn once, since each call of filter() gives another box and both ways must search the same
    // one.
    const auto near = filter();
    Ids ours, plain;
    // The first search after a change is timed by itself, as compare() below runs when that one is
    // already done.
    const double time = once([&] { ours = search(model, near); });
    compare(
        after, 0.001, 1, [&] { ours = search(model, near); }, [&] { plain = lookAtEach(model, near); });
    std::printf("   %zu found; the first time it took %.2f ms\n", ours.size(), time);
    // Compares the order of the ids too, not just which ones there are.
    if (ours != plain) std::printf("   BUT THERE ARE %zu\n", plain.size()), ++beyond;
    found += ours.size();
  };
  const auto some = [&](int n) {
    Ids ids;
    for (int i = 0; i < n; ++i) ids.push_back(p.chosen[std::size_t(upTo(int(p.chosen.size())))]);
    // Picks can repeat, and chosen still names elements that were deleted. Without both, fewer
    // than n may be left.
    std::erase_if(ids, [&](ElementId id) { return !p.model.find(id); });
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
  };
  const auto move = [&](int n) {
    p.change([&] { eng::ElementTransformUtils::moveElements(p.model, some(n), {double(upTo(20)), 5, 0}); });
  };
  check(p.model, "nothing");
  move(1);
  check(p.model, "one has moved");
  move(3000);
  check(p.model, "3,000 have moved");
  p.change([&] { p.model.remove(some(3000)); });
  check(p.model, "3,000 are gone");
  // Takes back the deletion and then the move of 3,000; the move of the single element stays.
  p.model.undo(), p.model.undo();
  check(p.model, "undone");
  p.model.redo(), p.model.redo();
  check(p.model, "done again");
  const std::string file = std::filesystem::temp_directory_path() / "places.tarsil";
  application.saveDocument(p.model, file, Vantrel::Existing::Replaced);
  application.closeDocument(p.model);
  check(application.openDocument(file), "opened");
  std::filesystem::remove(file);
  // Empty lists would agree as well, so at least one search has to find something for the checks
  // to mean anything.
  if (!found) std::printf("   NOTHING WAS FOUND\n"), ++beyond;
  return beyond > 0;
}
