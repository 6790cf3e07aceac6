/*
 * Moves and mirrors a section and a view in space, and compares the boxes they show, in the
 * model's axes, with numbers worked out by hand.
 */
#include "engine/views/ViewKinds.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;
using geo::Vec, geo::Trf, geo::near;

// What a view looks at goes along when a whole house does.
struct ViewsThatGoAlong : Model {
  const Trf mirror = Trf::mirror({{}, {0, 1, 0}, {0, 0, 1}});  // x turns round
  static void expectBox(const geo::Outline& box, Vec min, Vec max) {
    EXPECT_TRUE(near(box.min, min) && near(box.max, max)) << box.min.x << ' ' << box.min.y << ' ' << box.min.z << ", "
                                                          << box.max.x << ' ' << box.max.y << ' ' << box.max.z;
  }
};

TEST_F(ViewsThatGoAlong, SectionsLookAtTheSameWallInAMirror) {
  Transaction t(document);
  t.start();
  // Its z points to -y, so z from -20 to 0 at y = 10 spans y from 10 to 30.
  const geo::BoundedSpace box{{{1, 0, 0}, {0, 0, 1}, {0, -1, 0}, {10, 10, 5}}, {-10, -5, -20}, {4, 5, 0}};
  const ElementId id = DBViewSection::create(document, box);
  // Finds the view anew at each call, so it also sees what the edit changed.
  const auto seen = [&] {
    const auto& view = at<DBViewSection>(id);
    const geo::Frame f = view.getFrame();
    return geo::BoundedSpace{{f.x, f.y, f.z(), f.origin}, geo::toVec(view.crop.min), geo::toVec(view.crop.max)}
        .outline();
  };
  expectBox(seen(), {0, 10, 0}, {14, 30, 10});
  document.edit(at<DBViewSection>(id))->transform(mirror);
  // Had the section turned round, y would run from -10 to 10.
  expectBox(seen(), {-14, 10, 0}, {0, 30, 10});
}

TEST_F(ViewsThatGoAlong, ViewsInSpaceTakeTheirSectionBoxes) {
  Transaction t(document);
  t.start();
  const ElementId id = DBView3d::create(document, {1, 1, -1});
  const auto view = document.edit(at<DBView3d>(id));
  view->setSectionBox({{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {10, 0, 0}}, {0, 0, 0}, {1, 2, 3}});
  view->transform(Trf::move({5, 5, 5}));
  expectBox(at<DBView3d>(id).getSectionBox().outline(), {15, 5, 5}, {16, 7, 8});
  view->transform(mirror);
  // The move came first: x from 15 to 16 turns into -16 to -15, while y and z stay.
  expectBox(at<DBView3d>(id).getSectionBox().outline(), {-16, 5, 5}, {-15, 7, 8});
}
