// Collectors in a document of 1,000,000 walls and 100,000 doors, against loops over a vector of plain structures that
// find the same. The program fails when a promised ratio is not kept.
#include <strings.h>
#include "benchmarks/ratios.h"
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"
#include "interface/core/exports.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/walls/Wall.h"

using namespace Vantrel::Engine;
namespace DB = Vantrel::Tarsil::DB;
using Vantrel::Tarsil::as, Vantrel::Tarsil::New, Vantrel::Tarsil::Ref;
using Make = DB::ParameterFilterRuleFactory;

struct Plain {  // what a program without a model would keep of an element
  ElementId id;
  bool isWall, flipped;
  ElementId category, level;
  // Elements other than walls keep empty points, a height of 0 and no mark here, so the loops ask
  // isWall before they look at these.
  geo::Vec from, to;
  double height;
  std::string mark;
};

// A collector keeps the filters that are put on it, so each measured run starts from a new one
// over the whole document.
static Ref<DB::FilteredElementCollector> collectorIn(ADocument& document) {
  return New<DB::FilteredElementCollector>(DB::Document::of(document));
}
// Compares counts, not the ids themselves. Zero fails as well, because a test that finds nothing
// on either side would measure nothing; beyond then makes main return 1.
static void expect(std::size_t found, std::size_t wanted) {
  if (found == 0 || found != wanted) std::printf("   FOUND %zu OF %zu\n", found, wanted), ++beyond;
}

// A million walls on two levels, each with room around it, and a door in every tenth.
class City {
  // Ten walls to a door: the last door, 99,999, hangs on wall 999,990, so no door points past the
  // last wall.
  static constexpr int kWalls = 1'000'000, kDoors = 100'000;
public:
  ADocument& document;
  ElementId levels[2];
  std::vector<Plain> plain;

  explicit City(ADocument& in) : document(in) {
    Transaction t(document);
    t.start();
    auto type = document.add<WallType>();
    type->layers = {{0.5, {}}};
    for (ElementId& level : levels) level = document.add<Level>()->id();
    ElementId first;
    for (int i = 0; i < kWalls; ++i) {
      auto w = document.add<VWall>();
      // % and / work on whole numbers before 12.0 comes in: wall 2,345 starts at x = 345 * 12 =
      // 4140 and y = 2 * 12 = 24.
      const geo::Vec from{i % 1000 * 12.0, i / 1000 * 12.0, 0};
      w->axis = geo::Curve::line(from, from + geo::Vec{double(1 + i % 10), 0, 0});
      w->typeId = type->id();
      // The comparison serves as an index: walls 0, 3, 6 and so on go to levels[1], 333,334 in
      // all, the others to levels[0].
      w->levelId = levels[i % 3 == 0];
      w->mark = i % 2 ? "North" : "South";
      if (i == 0) first = w->id();
    }
    // Host ids are counted on from the first wall's, which holds only while walls added one after
    // another get ids without gaps.
    for (int i = 0; i < kDoors; ++i)
      document.add<FamilyInstance>()->hostId = ElementId(first.get_IntegerValue() + i * 10);
    t.commit();
    // Read after the commit, so the copies hold what the collectors will see. The levels and the
    // wall type come along too, as entries that are not walls.
    document.elements().each([&](const Element& e) {
      if (const VWall* w = cast<VWall>(&e))
        plain.push_back({e.id(), true, w->flipped, e.getCategoryId(), w->levelId, w->axis->from(), w->axis->to(),
                         w->height, w->mark});
      else plain.push_back({e.id(), false, false, e.getCategoryId(), e.levelId, {}, {}, 0, ""});
    });
  }

  // The ids of what a collector finds, against those that a loop finds.
  void compareIds(const char* what, double limit, FunctionRef<void(DB::FilteredElementCollector&)> narrow,
                  auto test) const {
    std::size_t found = 0, wanted = 0;
    compare(
        what, limit, 9,
        [&] {
          const auto c = collectorIn(document);
          narrow(*c);
          found = c->ToElementIds().size();
        },
        [&] {
          std::vector<ElementId> list;
          for (const Plain& p : plain)
            if (test(p)) list.push_back(p.id);
          wanted = list.size();
        });
    expect(found, wanted);
  }
};

static void narrow(const City& city) {
  city.compareIds(
      "walls by class and category", 5,
      [](auto& c) { c.template OfClass<DB::Wall>()->OfCategory(BuiltInCategory::OST_Walls); },
      [](auto& p) { return p.isWall && p.category == BuiltInCategory::OST_Walls; });
  city.compareIds(
      "doors by class and category", 1,
      [](auto& c) { c.template OfClass<DB::FamilyInstance>()->OfCategory(BuiltInCategory::OST_Doors); },
      [](auto& p) { return !p.isWall && p.category == BuiltInCategory::OST_Doors; });
  city.compareIds(
      "doors by category alone", 1, [](auto& c) { c.OfCategory(BuiltInCategory::OST_Doors); },
      [](auto& p) { return p.category == BuiltInCategory::OST_Doors; });
  city.compareIds(
      "walls by their level", 5,
      [&](auto& c) { c.template OfClass<DB::Wall>()->WherePasses(New<DB::ElementLevelFilter>(city.levels[1])); },
      [&](auto& p) { return p.isWall && p.level == city.levels[1]; });
  const auto passing = [](const Ref<DB::FilterRule>& rule) {
    // The rule is captured by value, since the lambda outlives passing's parameter; the filter is
    // made anew in each run.
    return [=](DB::FilteredElementCollector& c) { c.WherePasses(New<DB::ElementParameterFilter>(rule)); };
  };
  // No height is set above, so all walls have the one that a new VWall starts with. It must exceed
  // 10, or expect sees zero found and fails.
  city.compareIds("walls by a rule on their height", 5,
                  passing(Make::CreateGreaterRule(BuiltInParameter::WALL_USER_HEIGHT_PARAM, 10, 1e-9)),
                  [](auto& p) { return p.isWall && p.height > 10; });
  city.compareIds("walls by a rule on their mark", 5,
                  passing(Make::CreateEqualsRule(BuiltInParameter::ALL_MODEL_MARK, "North", true)),
                  [](auto& p) { return p.isWall && p.mark == "North"; });
  // Only the odd walls match, 500,000 of them; strcasecmp ignores case as the rule does with its
  // last argument false.
  city.compareIds("the same in any case", 8,
                  passing(Make::CreateEqualsRule(BuiltInParameter::ALL_MODEL_MARK, "NORTH", false)),
                  [](auto& p) { return p.isWall && strcasecmp(p.mark.c_str(), "NORTH") == 0; });
}

static void walk(const City& city) {
  int flipped = 0;
  const auto plainly = [&] {
    for (const Plain& p : city.plain)
      if (p.isWall) flipped += p.flipped;
    keep(flipped);
  };
  compare(
      "for (wall : walls), asking each", 5, 5,
      [&] {
        for (const Ref<DB::Element>& e : collectorIn(city.document)->OfClass<DB::Wall>())
          flipped += as<DB::Wall>(e)->get_Flipped();
      },
      plainly);
  compare(
      "while (walls->MoveNext()), asking each", kNone, 5,
      [&] {
        const auto walls = collectorIn(city.document)->OfClass<DB::Wall>()->GetElementIterator();
        while (walls->MoveNext()) flipped += as<DB::Wall>(walls->get_Current())->get_Flipped();
      },
      plainly);
  // Milliseconds for a thousand calls are microseconds for one: 2.5 ms in all prints as 2.50 us.
  const double first = once([&] {
    for (int i = 0; i < 1000; ++i) keep(collectorIn(city.document)->FirstElement());
  });
  std::printf("%-64s %9.2f us\n", "the first of all elements", first);
}

static void searchBox(const City& city) {
  // Only wall 500,500 reaches this box: it starts at x = 500 * 12 = 6000, y = 6000 and is 1 foot
  // long. Its neighbour 500,499 starts at 5988, is 10 long and ends at 5998.
  const auto besideOne = New<DB::BoundingBoxIntersectsFilter>(
      New<DB::Outline>(DB::XYZ(6000, 5999, 1), DB::XYZ(6001, 6001, 9)));
  std::size_t found = 0, wanted = 0;
  const auto search = [&] { found = collectorIn(city.document)->WherePasses(besideOne)->ToElementIds().size(); };
  // Timed apart, so that what only a first search has to prepare stays out of the runs compared
  // below.
  std::printf("%-64s %9.2f ms\n", "the first search by a box", once(search));
  compare("walls by a box", 0.5, 9, search, [&] {
    // The count is summed within the run; without this, nine runs would add up to nine times as
    // many.
    wanted = 0;
    // 1.25 is half the box's depth, 1, and half the wall's thickness of 0.5.
    for (const Plain& p : city.plain)
      wanted += p.isWall && p.from.x <= 6001 && p.to.x >= 6000 && std::abs(p.from.y - 6000) <= 1.25;
    keep(wanted);
  });
  expect(found, wanted);
}

// By their shapes, in a building of 10,000 walls: a square grid of rooms, 12 by 12 feet. The loop only looks at all
// corners.
static void searchShapes(ADocument& building) {
  {
    Transaction t(building);
    t.start();
    auto type = building.add<WallType>();
    type->layers = {{0.5, {}}};
    const auto add = [&](geo::Vec from, geo::Vec to) {
      auto w = building.add<VWall>();
      w->axis = geo::Curve::line(from, to);
      w->typeId = type->id();
    };
    // 70 steps by 71 lines, in both directions, give 2 * 70 * 71 = 9,940 walls.
    for (double x = 0; x < 12 * 70; x += 12)
      for (double y = 0; y < 12 * 71; y += 12) add({x, y, 0}, {x + 12, y, 0}), add({y, x, 0}, {y, x + 12, 0});
    t.commit();
  }
  const auto corners = [&] {
    building.elements().each([&](const Element& e) {
      geo::Outline box;
      if (const VWall* w = cast<VWall>(&e))
        for (const geo::Vec p : w->getSolid()->corners) box.add(p);
      keep(box);
    });
  };
  corners();  // solids are made when first asked for
  const auto search = [&](const char* what, auto makeFilter) {
    std::size_t found = 0;
    compare(
        what, kNone, 9, [&] { found = collectorIn(building)->WherePasses(makeFilter())->ToElementIds().size(); },
        corners);
    std::printf("   %zu found\n", found);
  };
  // Lies inside the room from 120 to 132, whose wall faces stand at 120.25 and 131.75. The box
  // alone touches none; the tolerance of 1.0 widens it to 120 and 132 and so reaches the walls
  // around.
  const auto room = New<DB::Outline>(DB::XYZ(121, 121, 1), DB::XYZ(131, 131, 9));
  search("10,000 walls by a box", [&] { return New<DB::BoundingBoxIntersectsFilter>(room, 1.0); });
  const Ref<DB::Element> wall = collectorIn(building)->OfClass<DB::Wall>()->FirstElement();
  search("10,000 walls by an element that they meet", [&] { return New<DB::ElementIntersectsElementFilter>(wall); });
}

int main() {
  TarsilApplication application;
  apiInitialise();
  const City city(application.newDocument());
  narrow(city);
  walk(city);
  searchBox(city);
  searchShapes(application.newDocument());
  return beyond > 0;
}
