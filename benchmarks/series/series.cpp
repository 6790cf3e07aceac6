// What users do thousands of times in one transaction: make things of one kind, and change each of them. Among ten
// thousand of its own kind, a change costs what it costs among a hundred; the program fails where it does not.
//   bench_series             all kinds; a part of a name may follow: then only such kinds
//   bench_series -million    what the same costs in a model of a million walls, against one of ten
#include <cstring>
#include <ctime>
#include "benchmarks/series/Site.h"
#include "foundation/FunctionRef.h"
#include "interface/DB/placement/ElementTransformUtils.h"

struct Deed {
  const char* name;
  void (*to)(Site&, const Ref<Element>&, int);
};
static const Deed deeds[] = {
    {"name", [](Site&, const Ref<Element>& e, int i) { e->set_Name(Site::named("New ", i)); }},
    {"mark", [](Site&, const Ref<Element>& e, int i) { e->get_Parameter(ALL_MODEL_MARK)->Set(Site::named("M", i)); }},
    {"move",
     [](Site&, const Ref<Element>& e, int) {
       ElementTransformUtils::MoveElement(e->get_Document(), e->get_Id(), {0.5, 0, 0});
     }},
    {"copy",
     [](Site&, const Ref<Element>& e, int) {
       ElementTransformUtils::CopyElement(e->get_Document(), e->get_Id(), {0, 5000, 0});
     }},
    {"type", [](Site&, const Ref<Element>& e, int i) { e->get_ObjectType()->Duplicate(Site::named("Another ", i)); }},
    {"delete", [](Site&, const Ref<Element>& e, int) { e->get_Document()->Delete(e->get_Id()); }},
};

constexpr int kFew = 100, kMany = 10'000;
constexpr double kPatience = 4000;  // ms

struct Series {
  int done = 0;
  double each = 0;  // us
  std::string refused = {};
};

// The time of the processor: others may be at work on this machine.
static double milliseconds() { return double(std::clock()) * 1000 / CLOCKS_PER_SEC; }

static int transactions = 0;
static std::string nameOfLatest() { return Site::named("Series ", transactions); }

// Does it so many times in one transaction, or until patience is at its end.
static Series inOneGo(const Ref<Document>& document, int count, Vantrel::FunctionRef<void(int)> f) {
  Series s;
  const double start = milliseconds();
  ++transactions;
  Transaction t(document, nameOfLatest());
  t.Start();
  try {
    for (; s.done < count && (s.done % 16 || milliseconds() - start < kPatience); ++s.done) f(s.done);
  } catch (const std::exception& e) { s.refused = e.what(); }
  t.Commit();
  s.each = (milliseconds() - start) * 1000 / std::max(1, s.done);
  return s;
}

// Where all was as before in the end, there is no step.
static void takeBack(const Ref<Document>& document) {
  const std::vector<std::string> steps = document->native().undoNames();
  if (!steps.empty() && steps.back() == nameOfLatest()) document->native().undo();
}

constexpr double kLimit = 3, kNoise = 5;  // us: what memory that nobody has touched yet may cost

static bool isBeyond(double few, double many) { return many + kNoise > kLimit * (few + kNoise); }

// Walls that have nothing to do with what is made.
static void surround(Site& site, int walls) {
  eng::ADocument& document = site.document->native();
  eng::Transaction t(document);
  t.start();
  for (int i = 0; i < walls; ++i) {
    const auto w = document.add<eng::VWall>();
    const eng::geo::Vec from{i % 1000 * 12.0, 300'000 + i / 1000 * 12.0, 0};
    w->axis = eng::geo::Curve::line(from, from + eng::geo::Vec{9, 0, 0});
    w->typeId = site.wallType->get_Id();
    w->levelId = site.level->get_Id();
  }
  t.commit();
}

static int amongAMillion(const std::vector<Kind>& kinds) {
  constexpr int kTimes = 30, kOthers[] = {10, 1'000'000};
  int beyond = 0;
  Site sites[2];
  for (int s = 0; s < 2; ++s) surround(sites[s], kOthers[s]);
  std::printf("%-26s %10s %10s   us each, with the commit, among so many walls\n", "", "10", "1,000,000");
  for (const Kind& kind : kinds) {
    if (kind.where != Where::Project) continue;
    double each[2];
    for (int s = 0; s < 2; ++s) {
      Site& site = sites[s];
      site.count = kTimes;
      std::vector<double> times;
      for (int round = 0; round < 4; ++round) {  // the first one makes what is kept from then on
        const Series done = inOneGo(site.document, kTimes, [&](int i) { kind.make(site, i); });
        if (done.done) takeBack(site.document);
        if (round > 0) times.push_back(done.each);
      }
      each[s] = *std::min_element(times.begin(), times.end());
    }
    const bool grows = isBeyond(each[0], each[1]);
    std::printf("%-26s %10.1f %10.1f%s\n", kind.name, each[0], each[1], grows ? "   BEYOND" : "");
    std::fflush(stdout);
    beyond += grows;
  }
  return beyond;
}

int main(int argc, char** argv) {
  const bool isInAMillion = argc > 1 && std::strcmp(argv[1], "-million") == 0;
  const char* const part = argc > 1 + isInAMillion ? argv[1 + isInAMillion] : "";
  int beyond = 0;
  std::vector<Kind> kinds;
  for (const auto* table :
       {&Kinds::building, &Kinds::rooms, &Kinds::drawings, &Kinds::groups, &Kinds::contents, &Kinds::families})
    for (const Kind& kind : *table)
      if (std::strstr(kind.name, part)) kinds.push_back(kind);
  if (isInAMillion) return amongAMillion(kinds) > 0;
  std::printf("%-26s %-8s %10s %10s   us each, with the commit, in one transaction\n", "", "", "among 100", "10,000");
  for (const Kind& kind : kinds) {
    std::vector<Series> few, many;
    std::vector<const char*> names;
    for (const int count : {kFew, kMany}) {
      Site site;
      site.count = count;
      const Ref<Document> document = kind.where == Where::Family    ? site.family
                                     : kind.where == Where::Concept ? site.conceptual
                                                                    : site.document;
      if (kind.where == Where::AmongWalls) site.addWalls(count);
      auto& results = count == kFew ? few : many;
      names.assign(1, "make");
      std::vector<Ref<Element>> made(count);
      // The first time makes what is kept from then on: among a few that is most of it.
      const auto measure = [&](int number, Vantrel::FunctionRef<void(int)> f) {
        Series s = inOneGo(document, number, f);
        if (count == kFew && s.done) {
          takeBack(document);
          s = inOneGo(document, number, f);
        }
        results.push_back(s);
        return s.done;
      };
      const int done = measure(count, [&](int i) { made[i] = kind.make(site, i); });
      if (!made[0]) continue;
      for (const Deed& deed : deeds) {
        names.push_back(deed.name);
        if (measure(done, [&](int i) { deed.to(site, made[i], i); })) takeBack(document);
      }
    }
    if (few[0].done == 0) std::printf("%-26s NOT DONE: %s\n", kind.name, few[0].refused.c_str()), ++beyond;
    for (std::size_t i = 0; i < names.size(); ++i) {
      if (few[i].done == 0) continue;
      const double growth = (many[i].each + kNoise) / (few[i].each + kNoise);
      std::printf("%-26s %-8s %10.1f %10.1f   ratio %6.2f%s", kind.name, names[i], few[i].each, many[i].each, growth,
                  isBeyond(few[i].each, many[i].each) ? "   BEYOND" : "");
      if (many[i].done < kMany && many[i].refused.empty()) std::printf("   stopped after %d", many[i].done);
      if (!many[i].refused.empty()) std::printf("   refused after %d: %.60s", many[i].done, many[i].refused.c_str());
      std::printf("\n");
      beyond += isBeyond(few[i].each, many[i].each);
    }
    std::fflush(stdout);
  }
  return beyond > 0;
}
