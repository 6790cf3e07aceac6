// Plots of houses, moved, copied, mirrored and turned as a whole, each as a transaction of its own: what it costs for
// an element of each kind, in small and in large projects. The program fails when that grows with their number.
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/files/library.h"
#include "engine/views/ViewKinds.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/Creation/Document.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/dimensions/Dimension.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/floors/Floor.h"
#include "interface/DB/geometry/CurveKinds.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/DB/views/ViewKinds.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Structure::StructuralType;
using Utils = ElementTransformUtils;

struct Project {
  eng::ADocument& model;
  const Ref<Document> document = Document::of(model);
  const Ref<Creation::Document> create = document->get_Create();
  const Ref<Level> level = wrap<Level>(model.only<eng::Level>());
  const Ref<ViewPlan> plan = wrap<ViewPlan>(model.only<eng::DBViewPlan>());
  Ref<FamilySymbol> door, chair;
  std::vector<ElementId> chosen{};  // what is moved

  double change(FunctionRef<void()> f) const {  // in milliseconds, with its commit
    return once([&] {
      Transaction t(document, "Change");
      t.Start();
      f();
      if (t.Commit() != TransactionStatus::Committed) std::printf("NOT DONE\n"), ++beyond;
    });
  }
  explicit Project(eng::TarsilApplication& application)
      : model(application.newDocument(DocumentType::Project, eng::findFile("Default", eng::kProjectTemplates))) {
    change([&] {
      document->LoadFamilySymbol("Chair", "18 x 20 in", chair);
      document->LoadFamilySymbol("Single door", "30 x 84 in", door);
    });
  }

  template<class P> Ref<P> add(Ref<P> made) {
    chosen.push_back(made->get_Id());
    return made;
  }
  Ref<Wall> wall(XYZ from, XYZ to) { return add(create->NewWall(Line::get_Bound(from, to), level, false)); }
  Ref<FamilyInstance> doorIn(const Ref<Wall>& wall, XYZ at) {
    return add(create->NewFamilyInstance(at, door, wall, StructuralType::NonStructural));
  }
  Ref<FamilyInstance> chairAt(XYZ at) {
    return add(create->NewFamilyInstance(at, chair, level, StructuralType::NonStructural));
  }
};

struct Content {
  const char* name;
  void (*make)(Project&, XYZ corner);  // on a plot of 20 by 12 feet
};
static std::vector<Ref<Wall>> room(Project& p, XYZ at) {
  const XYZ corners[]{at, at + XYZ(10, 0, 0), at + XYZ(10, 10, 0), at + XYZ(0, 10, 0), at};
  std::vector<Ref<Wall>> walls;
  for (int i = 0; i < 4; ++i) walls.push_back(p.wall(corners[i], corners[i + 1]));
  return walls;
}
static void floorAt(Project& p, XYZ at) {
  const XYZ corners[]{at, at + XYZ(10, 0, 0), at + XYZ(10, 10, 0), at + XYZ(0, 10, 0), at};
  const auto outline = New<CurveArray>();
  for (int i = 0; i < 4; ++i) outline->Append(Line::get_Bound(corners[i], corners[i + 1]));
  p.add(p.create->NewFloor(outline, nullptr, p.level, false));
}
static void measure(Project& p, XYZ at, const Ref<Wall>& a, const Ref<Wall>& b) {
  const auto references = New<ReferenceArray>();
  for (const Ref<Wall>& wall : {a, b}) references->Append(New<Reference>(wall));
  p.add(p.create->NewDimension(p.plan, Line::get_Bound(at, at + XYZ(1, 0, 0)), references));
}
static void group(Project& p, const std::vector<Ref<Element>>& elements) {
  const auto members = New<ElementSet>();
  for (const Ref<Element>& e : elements) {
    members->Insert(e);
    std::erase(p.chosen, e->get_Id());
  }
  p.add(p.create->NewGroup(members));
}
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

int main() {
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
  moveDoors(application);
  std::printf("us for each element, of 1,000 and of 20,000\n%-22s", "");
  for (const Way& way : ways) std::printf(" %26s", way.name);
  std::printf("\n");
  for (const Content& content : contents) {
    const auto small = fill(content, 1000), large = fill(content, 20'000);
    std::printf("%-22s", content.name);
    for (const Way& way : ways) {
      double few = kNone, many = kNone;  // the best of each: others may be busy on this machine
      for (int i = 0; i < 5; ++i) {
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
