// What every change costs in a small model and in a large one: all that the tests list, from setters to what makes
// elements. Each is a transaction of its own and undone again. The program fails when one grows with the model.
//   bench_changes            among ten walls, and among a million
//   bench_changes kinds      in one building, and among three hundred of them: so many more views, levels, types,
//   groups …
// A part of a name may follow: then only such changes are measured.
#include <cstring>
#include "benchmarks/ratios.h"
#include "engine/document/names.h"
#include "engine/document/numbers.h"
#include "engine/placement/Companions.h"
#include "engine/walls/VWall.h"
#include "interface/core/Call.h"
#include "interface/FailingSetters_test.cpp"

struct Changes : FailingSetters {
  void TestBody() override {}

  // On a storey of their own, of a type of their own, each with room around it: no change concerns them.
  void addWalls(int count) {
    constexpr double kStorey = 500;
    eng::ADocument& model = document->native();
    eng::Transaction t(model);
    t.start();
    const auto type = model.add<eng::WallType>();
    type->layers = {{0.5, {}}};
    const auto storey = model.add<eng::Level>();
    storey->elevation = kStorey;
    for (int i = 0; i < count; ++i) {
      const eng::geo::Vec from{10'000 + i % 1000 * 12.0, i / 1000 * 12.0, kStorey};
      const auto w = model.add<eng::VWall>();
      w->axis = eng::geo::Curve::line(from, from + eng::geo::Vec{8, 0, 0});
      w->typeId = type->id();
      w->levelId = storey->id();
    }
    t.commit();
  }

  // All that is there once more, beside the others: with its own levels, types and views.
  void addBuildings(int count) {
    constexpr double kPitch = 2000;
    eng::ADocument& model = document->native();
    std::vector<ElementId> whole;
    model.elements().each([&](const eng::Element& e) {
      if (!e.getRuntimeClass().internal && e.getNeeded() != eng::Needed::Always) whole.push_back(e.id());
    });
    whole = eng::withCompanions(model, eng::ChosenIds(whole));
    const auto standsInAnother = [](const eng::Element& e) {
      return eng::isTakenAlong(e, [](ElementId) { return true; });
    };
    eng::Transaction t(model);
    t.start();
    for (int i = 1; i < count; ++i)
      for (const ElementId id : model.copy(whole)) {
        const eng::Element& e = *model.find(id);
        eng::makeNameUnique(e);
        eng::makeNumberUnique(e);
        if (e.canBeMoved() && !standsInAnother(e))
          model.edit(e)->transform(eng::geo::Trf::move({i % 100 * kPitch, i / 100 * kPitch, 0}));
      }
    t.commit();
  }
};

int main(int argc, char** argv) {
  const bool kinds = argc > 1 && std::strcmp(argv[1], "kinds") == 0;
  const char* const part = argc > 1 + kinds ? argv[1 + kinds] : "";
  const std::vector<int> sizes = kinds ? std::vector{1, 30, 300} : std::vector{10, 1000, 100'000, 1'000'000};
  constexpr int kRounds = 15;
  constexpr double kLimit = 3, kNoise = 2;  // us: what is that fast need not be compared
  std::vector<std::string> names;
  std::vector<std::vector<double>> best;  // by size, then by change
  for (const int size : sizes) {
    Changes all;
    all.document->native().setUndoLimit(3);
    kinds ? all.addBuildings(size) : all.addWalls(size);
    names.clear();
    best.emplace_back();
    for (const auto* table : {&all.others, &all.setters})
      for (const auto& [name, make] : *table) {
        if (!std::strstr(name, part)) continue;
        double least = 1e9;
        for (int round = 0; round < kRounds; ++round) {
          Transaction t(all.document, name);
          const double took = once([&] {
            t.Start();
            try {
              make();
            } catch (const std::exception& e) {
              if (round == 0) std::printf("%s is NOT DONE: %s\n", name, e.what()), ++beyond;
            }
            t.Commit();
          });
          least = std::min(least, took);
          all.document->native().undo();
        }
        names.push_back(name);
        best.back().push_back(least * 1000);
      }
  }
  std::printf("%-60s", kinds ? "among so many buildings" : "among so many walls");
  for (const int size : sizes) std::printf(" %10d", size);
  std::printf("   (us, the best of %d)\n", kRounds);
  for (std::size_t i = 0; i < names.size(); ++i) {
    std::printf("%-60s", names[i].c_str());
    for (const auto& times : best) std::printf(" %10.1f", times[i]);
    const double growth = (best.back()[i] + kNoise) / (best.front()[i] + kNoise);
    std::printf("   ratio %5.2f%s\n", growth, growth > kLimit ? "   BEYOND" : "");
    beyond += growth > kLimit;
  }
  return beyond > 0;
}
