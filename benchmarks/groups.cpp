// Large groups and arrays: a change costs what it changes, however many members there are.
#include "benchmarks/ratios.h"
#include "benchmarks/WallSite.h"
#include "engine/arrays/BaseArray.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/groups/ElementGroup.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/Call.h"
#include "interface/core/exports.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/transactions/Transaction.h"

using namespace Vantrel::Engine;
using Vantrel::Tarsil::wrap;
using Vantrel::Tarsil::DB::BuiltInParameter;
namespace DB = Vantrel::Tarsil::DB;

namespace {

// Adds groups, arrays and a facade to a site of walls. The methods group and array make a
// transaction of their own through change; drop, addFacade, copy and set do not, so callers wrap
// them in change. None of these changes is undone, so what a run does is still there for the next.
struct Site : WallSite {
  // Raised before each round of settings, so that every call of set brings a height that differs
  // from the last one.
  double height = 10;

  Site(TarsilApplication& application, int count) : WallSite(application, count) { DB::Document::of(document); }
  // The first group is made of the walls themselves, so the loop starts at 1: three times means
  // two more, at x = 5,000 and 10,000.
  void group(int times) {
    change([&] {
      const ElementId first = ElementGroup::create(document, walls);
      const auto& type = document.at<ElementGroupType>(document.find(first)->typeId);
      for (int i = 1; i < times; ++i) type.placeGroupAtLocation({i * 5000.0, 0, 0});
    });
  }
  void array(int times) {
    change([&] { Pattern::create(document, walls, times, {5000, 0, 0}, ArrayAnchorMember::Second); });
  }
  void drop(int count) {  // one after the other, as add-ins do
    for (; count > 0; --count) {
      // Each deletion has its own step and regenerates within it, so its effects are worked out
      // before the next wall goes.
      SubTransaction step(document);
      step.start();
      // The id leaves the list only after the removal has used it; later calls then find walls
      // that still exist. The list must hold at least count walls.
      document.remove({walls.back()});
      walls.pop_back();
      document.regenerate();
      step.commit();
    }
  }
  ElementId addFacade(int columns, int rows) {
    const CurtainWallType& type = *document.only<CurtainWallType>();
    // The rules belong to the type and not to one wall, so they are set before the wall is made. A
    // number of n lines divides into n + 1 fields: 100 columns need 99.
    CurtainRules& rules = document.edit(type)->rules;
    rules.u = {SpacingRuleLayout::FixedNumber, 1, rows - 1};
    rules.v = {SpacingRuleLayout::FixedNumber, 1, columns - 1};
    const VWall::Plan plan{geo::Curve::line({0, -500, 0}, {columns * 4.0, -500, 0}), rows * 4.0};
    return VWall::create(document, plan, type, document.only<Level>()->id(), false, false);
  }
  void copy(ElementId id) { ElementTransformUtils::copyElements(document, std::vector{id}, XYZ(0, -500, 0)); }
  // The range from first to first + count must lie within walls. All walls of one call get the
  // same height.
  void set(int first, int count) {
    ++height;
    for (int i = first; i < first + count; ++i)
      wrap<DB::Element>(document.find(walls[i]))->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(height);
  }
};

}  // namespace

int main() {
  TarsilApplication application;
  apiInitialise();
  Site grouped(application, 5000), arrayed(application, 5000), small(application, 50), row(application, 50),
      other(application, 300);
  grouped.group(3);
  arrayed.array(3);
  small.group(3);
  other.group(3);
  row.array(3);
  // Ten rounds over the first 50 walls make 500 settings in one transaction. For a site of 50 that
  // is each wall ten times.
  const auto set = [](Site& s) {
    s.change([&] {
      for (int i = 0; i < 10; ++i) s.set(0, 50);
    });
  };
  compare(
      "500 settings in three groups of 5,000 walls, and of 50", 4, 11, [&] { set(grouped); }, [&] { set(small); });
  compare(
      "500 settings in an array of 3 x 5,000 walls, and of 3 x 50", 10, 11, [&] { set(arrayed); }, [&] { set(row); });
  // Each run takes another 20 walls for good, so the smaller site starts with more than the 200
  // named here: eleven runs would use up 220 of its 300.
  compare(
      "20 members deleted from three groups of 5,000 walls, and of 200", 20, 11,
      [&] { grouped.change([&] { grouped.drop(20); }); }, [&] { other.change([&] { other.drop(20); }); });
  ElementId facade, group;
  // Both sites get the same facade of 100 by 100 panels, here standing alone and in the next line
  // as the one member of a group.
  other.change([&] { facade = other.addFacade(100, 100); });
  small.change([&] { group = ElementGroup::create(small.document, std::vector{small.addFacade(100, 100)}); });
  compare(
      "a facade of 10,000 panels copied with its group, and without one", 2.5, 7,
      [&] { small.change([&] { small.copy(group); }); }, [&] { other.change([&] { other.copy(facade); }); });
  return beyond;
}
