// Plots of houses, moved, copied, mirrored and turned as a whole, each as a transaction of its own: what it costs for
// an element of each kind, in small and in large projects. The program fails when that grows with their number. An
// argument chooses rows of the table: bench_moves grids
#include <cstring>
#include "benchmarks/Project.h"

struct Content {
  const char* name;
  void (*make)(Project&, XYZ corner);  // on a plot of 20 by 12 feet
};
static const Content contents[]{
    {"walls, each alone", [](Project& p, XYZ at) { p.wall(at, at + XYZ(8, 0, 0)); }},
    {"walls in rooms", [](Project& p, XYZ at) { room(p, at); }},
    {"walls with doors",
     [](Project& p, XYZ at) {
       const auto walls = room(p, at);
       for (const int i : {0, 2}) p.doorIn(walls[i], at + XYZ(5, 5 * i, 0));
     }},
    {"floors", floorAt},
    {"chairs", [](Project& p, XYZ at) { p.chairAt(at); }},
    {"grids", [](Project& p, XYZ at) { p.add(p.create->NewGrid(Line::get_Bound(at, at + XYZ(0, 8, 0)))); }},
    {"measured walls",
     [](Project& p, XYZ at) {
       measure(p, at, p.wall(at, at + XYZ(0, 8, 0)), p.wall(at + XYZ(9, 0, 0), at + XYZ(9, 8, 0)));
     }},
    {"groups of two chairs",
     [](Project& p, XYZ at) {
       group(p, {p.chairAt(at), p.chairAt(at + XYZ(3, 0, 0))});
     }},
    {"houses",
     [](Project& p, XYZ at) {
       const auto walls = room(p, at);
       floorAt(p, at);
       p.doorIn(walls[0], at + XYZ(5, 0, 0));
       measure(p, at + XYZ(0, 5, 0), walls[1], walls[3]);
       p.chairAt(at + XYZ(2, 5, 0));
       group(p, {p.chairAt(at + XYZ(5, 5, 0)), p.chairAt(at + XYZ(5, 8, 0))});
     }},
};

struct Way {
  const char* name;
  void (*go)(const Project&);
};
static const Way ways[]{
    {"move",
     [](const Project& p) {
       Utils::MoveElements(p.document, p.chosen, {0, 0.5, 0});
     }},
    {"copy",
     [](const Project& p) {
       Utils::CopyElements(p.document, p.chosen, {0, 0, 30});
     }},
    {"mirror",
     [](const Project& p) { Utils::MirrorElements(p.document, p.chosen, New<Plane>(XYZ(1, 0, 0), XYZ(-50, 0, 0))); }},
    {"turn",
     [](const Project& p) {
       Utils::RotateElements(p.document, p.chosen, Line::get_Bound({}, {0, 0, 1}), 0.1);
     }},
};

// Ten doors in each wall, moved one after the other: in one transaction, and each in its own. In us for a door.
static void moveDoors(eng::TarsilApplication& application) {
  std::vector<double> together, alone;
  const int sizes[]{100, 1000, 10'000};
  for (const int doors : sizes) {
    Project p(application);
    std::vector<ElementId> all;
    p.change([&] {
      for (int i = 0; int(all.size()) < doors; ++i) {
        const XYZ at(i % 10 * 70, i / 10 * 12, 0);
        const Ref<Wall> wall = p.wall(at, at + XYZ(60, 0, 0));
        for (int k = 0; k < 10; ++k) all.push_back(p.doorIn(wall, at + XYZ(6 * k + 3, 0, 0))->get_Id());
      }
    });
    const auto move = [&](ElementId door) { Utils::MoveElement(p.document, door, {0.5, 0, 0}); };
    together.push_back(p.change([&] {
      for (const ElementId door : all) move(door);
    }) / doors * 1000);
    alone.push_back(once([&] {
                      for (const ElementId door : all) p.change([&] { move(door); });
                    }) /
                    doors * 1000);
    application.closeDocument(p.model);
  }
  for (const auto& [what, times] : {std::pair("in one transaction", &together), {"each in its own", &alone}}) {
    const double growth = times->back() / times->front();
    std::printf("%d, %d and %d doors moved one by one, %-20s %8.1f %8.1f %8.1f us  %5.2f %s\n", sizes[0], sizes[1],
                sizes[2], what, (*times)[0], (*times)[1], (*times)[2], growth, growth > 3 ? "BEYOND 3" : "of 3");
    beyond += growth > 3;
  }
}

int main(int argc, char** argv) {
  eng::TarsilApplication application;
  apiInitialise();
  const auto fill = [&](const Content& content, int elements) {
    auto project = std::make_unique<Project>(application);
    project->change([&] {
      for (int i = 0; int(project->chosen.size()) < elements; ++i)
        content.make(*project, XYZ(i % 100 * 20, i / 100 * 12, 0));
    });
    return project;
  };
  const auto time = [](const Project& p, const Way& way) {
    const double time = p.change([&] { way.go(p); });
    p.model.undo();
    return time / double(p.chosen.size()) * 1000;
  };
  const char* const wanted = argc > 1 ? argv[1] : nullptr;
  if (!wanted) moveDoors(application);
  std::printf("us for each element, of 1,000 and of 20,000\n%-22s", "");
  for (const Way& way : ways) std::printf(" %26s", way.name);
  std::printf("\n");
  for (const Content& content : contents) {
    if (wanted && !std::strstr(content.name, wanted)) continue;
    const auto small = fill(content, 1000), large = fill(content, 20'000);
    std::printf("%-22s", content.name);
    for (const Way& way : ways) {
      // The best of each: others may be busy on this machine. They disturb the long runs more than the short ones, so
      // only what still grows after many of them does grow.
      double few = kNone, many = kNone;
      for (int i = 0; i < 5 || (i < 50 && many > 3 * few); ++i) {
        for (int k = 0; k < 20; ++k) few = std::min(few, time(*small, way));
        many = std::min(many, time(*large, way));
      }
      const double growth = many / few;
      std::printf(" %8.2f %8.2f %5.2f %s", few, many, growth, growth > 3 ? "!!" : "  ");
      beyond += growth > 3;
    }
    std::printf("\n");
    std::fflush(stdout);
    application.closeDocument(small->model), application.closeDocument(large->model);
  }
  return beyond > 0;
}
