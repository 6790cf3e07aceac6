// A search by a box finds what a look at every element finds, whatever has happened to the model.
#include <gtest/gtest.h>
#include <random>
#include "engine/application/TarsilApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/filters/FilteredElementCollector.h"
#include "engine/filters/shapeFilters.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

using namespace Vantrel::Engine;

// Over 120 rounds of random changes, the collector has to give the same ids in the same order as
// filter.passes on each element in turn.
TEST(BoxSearch, FindsWhatALookAtAllFinds) {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  // A fixed seed, and a remainder in place of a library distribution, give the same sequence
  // everywhere. upTo must not be asked with 0.
  std::mt19937 random(7);
  const auto upTo = [&](int n) { return int(random() % unsigned(n)); };
  const auto point = [&] { return geo::Vec{upTo(30) * 4.0, upTo(30) * 4.0, 0}; };  // many meet, also in sharp corners
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    t.commit();
  };
  const auto make = [&](ElementId type) {
    const geo::Vec from = point(), to = point();
    // Points lie on a grid of 4, so this skips just the pairs that coincide; make may then add
    // nothing.
    if (geo::distance(from, to) < 1) return;
    const auto wall = document.add<VWall>();
    wall->axis = geo::Curve::line(from, to);
    wall->typeId = type;
  };
  ElementId thick, curtain;
  change([&] {
    const auto type = document.add<WallType>();
    type->layers = {{0.8, {}}};
    thick = type->id();
    curtain = document.add<WallType>()->id();  // no layers: as thin as its line
    for (int i = 0; i < 150; ++i) make(i % 10 ? thick : curtain);
  });
  std::size_t found = 0;
  for (int round = 0; round < 120; ++round) {
    std::vector<ElementId> walls = document.elements().idsOf(classOf<VWall>());
    // Ids that find nothing are dropped, so that the wall picked next exists.
    std::erase_if(walls, [&](ElementId id) { return !document.find(id); });
    const ElementId one = walls[std::size_t(upTo(int(walls.size())))];
    switch (upTo(5)) {
      case 0:
        change([&] { make(upTo(2) ? thick : curtain); });
        break;
      case 1:
        change([&] { ElementTransformUtils::moveElements(document, {one}, {double(upTo(9)), 3, 0}); });
        break;
      case 2:
        change([&] { document.edit(document.at<VWall>(one))->typeId = upTo(2) ? thick : curtain; });
        break;
      case 3:
        change([&] { document.remove({one}); });
        break;
      default:
        document.undo();
    }
    // Walls begin and end at whole numbers, also after a move. The 0.3 and 0.7 keep the faces of
    // the box off those points, where rounding could decide.
    const geo::Vec corner = point() + geo::Vec{0.3, 0.7, 0};
    const BoundingBoxIntersectsFilter filter({corner, corner + geo::Vec{double(upTo(9)), double(upTo(9)), 5}});
    std::vector<ElementId> expected, near;
    document.elements().each([&](const Element& e) {
      // Elements of internal classes must not come out of the collector.
      if (!e.getRuntimeClass().internal && filter.passes(e)) expected.push_back(e.id());
    });
    for (auto i = FilteredElementCollector(document).wherePasses(filter).iterate(); i.moveNext();)
      near.push_back(i.getCurrentId());
    EXPECT_EQ(near, expected) << "round " << round;
    found += near.size();
  }
  // Two empty lists agree as well, so the rounds together must have found something.
  EXPECT_GT(found, 100u);
}

// The lines part at about 11 degrees. A full mitre of walls 1 thick would reach 0.5 / sin(5.65°),
// about 5, beyond their common end, where half the thickness is only 0.5.
TEST(BoxSearch, WallsInASharpCornerStickOut) {
  TarsilApplication application;
  ADocument& document = application.newDocument();
  Transaction t(document);
  t.start();
  const auto type = document.add<WallType>();
  type->layers = {{1, {}}};
  for (const double y : {0.0, 8.0}) {
    const auto wall = document.add<VWall>();
    wall->axis = geo::Curve::line({0, 0, 0}, {40, y, 0});
    wall->typeId = type->id();
  }
  t.commit();
  geo::Outline all;
  document.each<VWall>([&](const VWall& e) { all.add(e.getExtent().min); });
  ASSERT_LT(all.min.x, -2);  // far beyond the ends of their lines
  // A sliver 0.01 wide, just inside the leftmost point: a search that went by the lines and their
  // thickness alone would miss the walls here.
  const geo::Vec tip = all.min + geo::Vec{0.01, 0, 1};
  const BoundingBoxIntersectsFilter filter({tip + geo::Vec{0, -1, 0}, tip + geo::Vec{0.01, 9, 1}});
  EXPECT_TRUE(FilteredElementCollector(document).wherePasses(filter).iterate().moveNext());
}
