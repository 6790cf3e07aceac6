// The outline of a view is the one around all that it shows, though most of that is never measured.
#include <random>
#include "engine/categories/Category.h"
#include "engine/datums/Grid.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/site/BasePoint.h"
#include "engine/solids/extent.h"
#include "engine/testing/testModel.h"
#include "engine/views/ShownShapes.h"
#include "engine/views/ViewKinds.h"
#include "runtime/rounds.h"

namespace Vantrel::Engine {
namespace {

using geo::Outline;
using geo::Vec;

// What the view sees of each shape, one after the other.
Outline measureAll(const DBView& view) {
  const Look look = view.getLook();
  const ShownShapes shapes(view, view, look);
  Outline all;
  view.document().elements().each([&](const Element& e) {
    if (&e == &view || !ShownShapes::mayShow(e) || !view.shows(e)) return;
    const Outline box = e.getExtent();
    // For views with an eye, the bits of i pick the corners of the box: 5 gives max x, min y, max
    // z. One corner that comes within kShortCurve of the height of the eye, or passes it, leaves
    // the whole element out.
    for (int i = 0; i < 8 && look.eye; ++i) {
      const Vec p{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z};
      if (look.plane.height(p) > *look.eye - geo::kShortCurve) return;
    }
    shapes.measure(e, all);
  });
  return all;
}

// Builds on the model of the fixture. The fixed seed gives the same series of numbers on each run,
// so a round that fails can be repeated; an added or dropped call of upTo shifts all that follow.
// upTo(n) gives 0 to n - 1 and needs n above 0.
struct Outlines : Model {
  std::mt19937 random{11};
  int upTo(int n) { return int(random() % unsigned(n)); }
  void change(FunctionRef<void()> f) {
    Transaction t(document);
    t.start();
    f();
    t.commit();
  }
};

// Makes one random change per round, then compares the draft outline of every view with one
// measured shape by shape. An outline that was kept too long after a change shows up here as a
// difference.
TEST_F(Outlines, AreTheSameAsAroundAll) {
  std::vector<ElementId> views, levels{level}, types{type};
  const auto makeWall = [&] {
    const ElementId storey = levels[std::size_t(upTo(int(levels.size())))];
    const double z = at<Level>(storey).elevation;
    // Both parts of way are whole numbers from -4 to 4, so only 0, 0 is shorter than 1. No wall is
    // made then.
    const Vec from{upTo(40) * 4.0, upTo(40) * 4.0, z}, way{upTo(9) - 4.0, upTo(9) - 4.0, 0};
    if (geo::length(way) < 1) return;
    const auto wall = document.add<VWall>();
    // About one wall in twelve is an arc. Its third point lies beside the middle, as far off as
    // way is long: for way 2, 0 the ends are 6 apart and the point is at 3, -2 from the start.
    wall->axis = upTo(12) ? geo::Curve::line(from, from + way * 3)
                          : geo::Curve::arc(from, from + way * 3, from + way * 1.5 + Vec{way.y, -way.x, 0});
    wall->typeId = types[std::size_t(upTo(int(types.size())))];
    wall->levelId = storey;
    wall->height = 4 + upTo(8);
  };
  change([&] {
    addCategoryStyles(document);
    for (int i = 1; i < 4; ++i) levels.push_back(make<Level>([&](Level& l) { l.elevation = i * 10; }));
    types.push_back(make<WallType>([](WallType&) {}));  // no layers: as thin as its line
    for (const ElementId l : levels)
      views.push_back(DBViewPlan::create(document, "Plan " + std::to_string(l.get_IntegerValue()), l, l == level));
    for (int i = 0; i < 3; ++i) {
      const auto view = document.edit(at<DBView3d>(DBView3d::create(document, {1, i - 1.0, -0.5})));
      view->perspective = i != 1;
      view->eyeDistance = 60;
      view->target = XYZ(80, 80, 0);
      views.push_back(view->id());
    }
    geo::BoundedSpace box;
    // The section stands askew to the axes of the project, in the middle of the field of walls, so
    // boxes along those axes are larger than what it sees.
    box.trf = geo::Trf{{0.6, 0.8, 0}, {0, 0, 1}, {0.8, -0.6, 0}, {80, 80, 0}};
    box.min = {-30, 0, -25}, box.max = {30, 30, 0};
    views.push_back(DBViewSection::create(document, box));
    for (int i = 0; i < 600; ++i) makeWall();
  });
  int seen = 0;
  for (int round = 0; round < Vantrel::rounds(50); ++round) {
    const std::vector<ElementId> walls = document.elements().idsOf(classOf<VWall>());
    const VWall* one = document.find<VWall>(walls[std::size_t(upTo(int(walls.size())))]);
    const DBView& view = at<DBView>(views[std::size_t(upTo(int(views.size())))]);
    if (one) switch (upTo(7)) {
        case 0:
          change([&] { makeWall(); });
          break;
        case 1:
          change([&] {
            ElementTransformUtils::moveElements(document, {one->id()}, {upTo(99) - 50.0, upTo(99) - 50.0, 0});
          });
          break;
        case 2:
          change([&] { document.edit(*one)->typeId = types[std::size_t(upTo(2))]; });
          break;
        case 3:
          change([&] { document.remove({one->id()}); });
          break;
        case 4:
          // Changes the view alone; no wall is touched.
          change([&] { document.edit(view)->hiddenIds.insert(one->id()); });
          break;
        case 5:
          // Alters the thickness of all walls of this type at once, to 0.5, 1.5 or 2.5, without an
          // edit to the walls themselves.
          change([&] { document.edit(at<WallType>(type))->layers = {{0.5 + upTo(3), {}}}; });
          break;
        default:
          document.undo();
      }
    for (const ElementId id : views) {
      const DBView& v = at<DBView>(id);
      // Outlines are compared without an active crop. This is asked in each round, as an undo can
      // bring the crop back.
      if (v.crop.isSet) change([&] { document.edit(v)->crop.active = false; });
      const Outline expected = measureAll(v);
      const std::optional<Outline> found = v.getDraftOutline();
      // A view that shows nothing must give no outline, rather than an empty one.
      ASSERT_EQ(bool(found), !expected.isEmpty());
      if (!found) continue;
      ++seen;
      // Shapes are measured in the size of the model and the draft outline in that of the paper,
      // hence the division.
      EXPECT_LT(geo::distance(found->min, expected.min / v.scale.ratio), 1e-6) << "round " << round << ", " << v.name;
      EXPECT_LT(geo::distance(found->max, expected.max / v.scale.ratio), 1e-6) << "round " << round << ", " << v.name;
    }
  }
  // Keeps the test from passing on empty views: 50 rounds with 8 views allow 400 comparisons at
  // most, of which more than 150 must have had something to measure.
  EXPECT_GT(seen, Vantrel::rounds(150));
}

// Whoever begins a building with its grids sees all of them.
TEST_F(Outlines, HoldGridsWhereNothingIsBuilt) {
  ElementId plan;
  change([&] {
    addCategoryStyles(document);
    for (const double x : {100.0, 340.0}) Grid::create(document, geo::Curve::line({x, 20, 0}, {x, 150, 0}));
    plan = DBViewPlan::create(document, "Plan", level, false);
  });
  const Look look = at<DBView>(plan).getLook();
  // There are no walls here, so the grids alone must widen the look, and on all four sides beyond
  // their ends.
  EXPECT_TRUE(look.min.u < 100 && look.min.v < 20 && look.max.u > 340 && look.max.v > 150);
}

// Wherever a building stands and however it is turned, its views are as large as what is drawn. The point from which
// the project is measured is never drawn.
TEST_F(Outlines, DoNotDependOnThePlaceOfABuilding) {
  std::vector<Vec> sizes;
  change([&] {
    addCategoryStyles(document);
    make<BasePoint>([](BasePoint&) {});
  });
  // As it stands, moved, and turned by 17 degrees and then moved: the factor on the right acts
  // first.
  for (const geo::Trf& placed : {geo::Trf(), geo::Trf::move({700, -300, 0}),
                                 geo::Trf::move({700, -300, 0}) * geo::Trf::turn({}, {0, 0, 1}, 17 * geo::kPi / 180)}) {
    std::vector<ElementId> views;
    change([&] {
      // Only the walls of the place before go; its views stay, so the new plan needs another name.
      // The count of sizes gives 0, 3 and 6.
      document.remove(document.elements().idsOf(classOf<VWall>()));
      const Vec corners[]{{0, 0, 0}, {60, 0, 0}, {60, 30, 0}, {0, 30, 0}};
      for (std::size_t i = 0; i < 4; ++i)
        make<VWall>([&](VWall& w) {
          w.axis = geo::Curve::line(placed.point(corners[i]), placed.point(corners[(i + 1) % 4]));
          w.typeId = type;
          w.levelId = level;
        });
      geo::BoundedSpace box;
      // The section is carried along with the building and cuts it at 10 of its depth of 30. It is
      // far wider than the house, so its sides cut nothing off.
      box.trf = placed * geo::Trf{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {0, 10, 0}};
      box.min = {-200, -50, -100}, box.max = {200, 50, 0};
      views = {DBViewSection::create(document, box), DBView3d::create(document, placed.vector({1, 1, -1})),
               DBViewPlan::create(document, "Plan " + std::to_string(sizes.size()), level, false)};
      document.edit(at<DBView>(views[0]))->crop.active = false;
    });
    for (const ElementId id : views) {
      const std::optional<Outline> found = at<DBView>(id).getDraftOutline();
      ASSERT_TRUE(found);
      sizes.push_back((found->max - found->min) * at<DBView>(id).scale.ratio);
    }
  }
  // Three sizes are kept per place, in the order section, 3D, plan, so i % 3 finds the same kind
  // of view at the first place: 7 is compared with 1.
  for (std::size_t i = 3; i < 8; ++i)  // the last one, the turned plan, looks along the axes of the project
    EXPECT_LT(geo::distance(sizes[i], sizes[i % 3]), 1e-6) << i;
  // 60 lie between the axes of the end walls; the 0.75 is what the walls reach beyond them.
  EXPECT_NEAR(sizes[0].x, 60.75, 1e-6);
}

}  // namespace
}  // namespace Vantrel::Engine
