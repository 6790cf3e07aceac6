// The outline of a view is the one around all that it shows, though most of that is never measured.
#include <random>
#include "engine/categories/Category.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"
#include "engine/testModel.h"
#include "engine/views/ViewKinds.h"
#include "runtime/rounds.h"

namespace Vantrel::Engine {
namespace {

using geo::Outline;
using geo::Vec;

// What the view sees of each box, one after the other.
Outline measureAll(const DBView& view) {
  Look look = view.getLook();
  Outline all;
  view.document().elements().each([&](const Element& e) {
    const auto category = Category::find(view.document(), e.getCategoryId());
    const Outline box = e.getExtent();
    if (&e == &view || box.isEmpty() || !view.shows(e)) return;
    if (!category || category->getCategoryType() != Tarsil::DB::CategoryKind::Model) return;
    Outline seen;
    for (int i = 0; i < 8; ++i) {
      const Vec p{i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z};
      if (look.eye && look.plane.height(p) > *look.eye - geo::kShortCurve) return;
      seen.add(look.see(p));
    }
    if (look.cuts && (seen.min.z >= 0 || seen.max.z <= -look.depth)) return;
    all.add(seen.min), all.add(seen.max);
  });
  return all;
}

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

TEST_F(Outlines, AreTheSameAsAroundAll) {
  std::vector<ElementId> views, levels{level}, types{type};
  const auto makeWall = [&] {
    const ElementId storey = levels[std::size_t(upTo(int(levels.size())))];
    const double z = at<Level>(storey).elevation;
    const Vec from{upTo(40) * 4.0, upTo(40) * 4.0, z}, way{upTo(9) - 4.0, upTo(9) - 4.0, 0};
    if (geo::length(way) < 1) return;
    const auto wall = document.add<VWall>();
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
          change([&] { document.edit(view)->hiddenIds.insert(one->id()); });
          break;
        case 5:
          change([&] { document.edit(at<WallType>(type))->layers = {{0.5 + upTo(3), {}}}; });
          break;
        default:
          document.undo();
      }
    for (const ElementId id : views) {
      const DBView& v = at<DBView>(id);
      if (v.crop.isSet) change([&] { document.edit(v)->crop.active = false; });
      const Outline expected = measureAll(v);
      const std::optional<Outline> found = v.getDraftOutline();
      ASSERT_EQ(bool(found), !expected.isEmpty());
      if (!found) continue;
      ++seen;
      EXPECT_EQ(found->min, expected.min / v.scale.ratio) << "round " << round << ", view " << v.name;
      EXPECT_EQ(found->max, expected.max / v.scale.ratio) << "round " << round << ", view " << v.name;
    }
  }
  EXPECT_GT(seen, Vantrel::rounds(150));
}

}  // namespace
}  // namespace Vantrel::Engine
