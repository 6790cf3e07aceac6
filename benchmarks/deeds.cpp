// What each deed costs in a small model and in a large one. It is done in a transaction of its own to the same
// elements, and undone again. The program fails when one grows with the model.
//   bench_deeds             among ten and a thousand of what its subject makes
//   bench_deeds -million    among ten walls and a million, which have nothing to do with it
// A part of a subject's or a deed's name may follow: then only such deeds are measured.
#include "interface/deeds.h"
#include <cstring>
#include "benchmarks/ratios.h"
#include "engine/walls/VWall.h"

using namespace Vantrel::Tarsil;

// On a storey of their own, of a type of their own, each with room around it.
static void addWalls(eng::ADocument& model, int count) {
  constexpr double kStorey = 500;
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

// Milliseconds with the commit; nothing: it refuses, or changes nothing.
static std::optional<double> measure(Doer& d, const Deed& deed) {
  eng::ADocument& model = d.document->native();
  const std::size_t steps = model.undoNames().size();
  bool isDone = true;
  const double took = once([&] {
    DB::Transaction t(d.document, deed.name);
    t.Start();
    try {
      deed.run(d);
    } catch (const Exceptions::ApplicationException&) { isDone = false; }
    isDone ? t.Commit() : t.RollBack();
  });
  if (model.undoNames().size() == steps) return std::nullopt;
  model.undo();
  return took;
}

int main(int argc, char** argv) {
  const bool areWalls = argc > 1 && std::strcmp(argv[1], "-million") == 0;
  const char* const part = argc > 1 + areWalls ? argv[1 + areWalls] : "";
  constexpr int kRounds = 9;
  constexpr unsigned kTries = 100;
  constexpr double kLimit = 3, kNoise = 0.005;  // ms: what is that fast need not be compared
  const int sizes[] = {10, areWalls ? 1'000'000 : 1000};
  std::printf("%-60s %10d %10d   (us, the best of %d)\n",
              areWalls ? "among so many walls" : "among so many of its kind", sizes[0], sizes[1], kRounds);
  for (const Subject* subject : Subject::all()) {
    std::vector<const Deed*> deeds;
    for (const Deed& deed : subject->deeds)
      if (std::strstr(subject->name, part) || std::strstr(deed.name, part)) deeds.push_back(&deed);
    if (deeds.empty()) continue;
    Doer doers[2]{Doer("Default"), Doer("Default")};  // with all the fittings that some deeds need
    for (int i = 0; i < 2; ++i) {
      Doer& d = doers[i];
      if (areWalls) addWalls(d.document->native(), sizes[i]);
      d.changed([&] {
        for (int n = 0; n < (areWalls ? 10 : sizes[i]); ++n) {
          d.begin(unsigned(n));
          subject->add(d);
        }
      });
    }
    for (const Deed* deed : deeds) {
      std::optional<double> best[2];
      for (unsigned seed = 0; seed < kTries && !best[0]; ++seed) {
        doers[0].begin(seed);
        best[0] = measure(doers[0], *deed);
        if (!best[0]) continue;
        const std::vector<DB::ElementId> chosen = doers[0].chosen();
        for (int i = 0; i < 2; ++i)
          for (int round = 0; round < kRounds; ++round) {
            doers[i].repeat(seed, chosen);
            if (const auto took = measure(doers[i], *deed)) best[i] = std::min(*took, best[i].value_or(*took));
          }
      }
      std::printf("%-60s", deed->name);
      if (!best[0] || !best[1]) {
        std::printf(" NOT DONE\n"), ++beyond;
        continue;
      }
      const double growth = (*best[1] + kNoise) / (*best[0] + kNoise);
      std::printf(" %10.1f %10.1f   ratio %5.2f%s\n", *best[0] * 1000, *best[1] * 1000, growth,
                  growth > kLimit ? "   BEYOND" : "");
      std::fflush(stdout);
      beyond += growth > kLimit;
    }
  }
  return beyond > 0;
}
