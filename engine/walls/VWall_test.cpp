/*
 * Checks walls through whole documents: corners, openings, references to faces, design options,
 * and the solids that are kept between questions. The fixture runs an edit as one committed
 * transaction, so that one undo takes back one such edit. Tests hold pointers or ids across edits
 * and compare volumes, extents or points on faces with numbers worked out by hand. The last test
 * has no such numbers: it makes random edits and compares what the walls give with what a newly
 * built WallJoints gives.
 */
#include "engine/walls/VWall.h"
#include <gtest/gtest.h>
#include <random>
#include "engine/application/TarsilApplication.h"
#include "engine/datums/Level.h"
#include "engine/document/UndoScope.h"
#include "engine/elements/addClasses.h"
#include "engine/hosts/Insert.h"
#include "engine/options/DesignOption.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallShape.h"
#include "engine/walls/WallType.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

struct Walls : testing::Test {
  TarsilApplication application;
  // Initialised from the application, so it has to stay declared after it.
  ADocument& document = application.newDocument();
  // A failed commit ends only this helper, as ASSERT_EQ returns from the function in which it
  // stands; the test itself goes on.
  template<class F> void change(F f) {
    Transaction t(document);
    t.start();
    f();
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
};

struct Gap : ElementClass<Gap, Insert> {  // 7 high, from the floor
  FIELD(double, width);
  // The outline runs counterclockwise, along the wall and up. In a wall 1 wide, a gap of width 3
  // takes away 3 * 7 * 1 = 21.
  std::vector<HostOpening> getOpenings() const override {
    return {{id(), {{along, 0}, {along + width, 0}, {along + width, 7}, {along, 7}}}};
  }
};

// A corner of two walls, 1 wide and 10 high. Whatever changes, the solid is that of the walls as they stand.
TEST_F(Walls, ItsSolidFollowsNeighboursAndInserts) {
  addClass<Gap>();
  const VWall *wall = nullptr, *neighbour = nullptr;
  ElementId type, hole;
  change([&] {
    const ElementId level = document.add<Level>()->id();
    const auto one = document.add<WallType>();
    // The layers make 1 together. Both walls share the type, so a later edit of it changes both
    // volumes.
    one->layers = {{0.25, {}}, {0.75, {}}};
    type = one->id();
    const auto make = [&](geo::Vec from, geo::Vec to) {
      const auto w = document.add<VWall>();
      w->axis = geo::Curve::line(from, to);
      w->height = 10;
      w->levelId = level;
      w->typeId = type;
      return &*w;
    };
    wall = make({0, 0, 0}, {20, 0, 0});
    neighbour = make({20, 0, 0}, {20, 10, 0});
  });
  // The steps build on one another, so their order matters. The wall has 20 * 1 * 10 = 200 and its
  // neighbour 10 * 1 * 10 = 100: the mitre runs from 19.5 on the inner side to 20.5 on the outer
  // one, which leaves the mean length at 20.
  const struct {
    const char* what;
    std::function<void()> change;
    double volume, ofNeighbour;
  } steps[]{
      {"mitred: each ends at the middle", [] {}, 200, 100},
      {"an opening",
       [&] {
         const auto h = document.add<Gap>();
         h->hostId = wall->id();
         h->along = 5;
         h->width = 3;
         hole = h->id();
       },
       200 - 21, 100},
      {"a wider one", [&] { document.edit(*document.find<Gap>(hole))->width = 4; }, 200 - 28, 100},
      {"a thinner neighbour's type",
       [&] {
         // Half the width halves all: 20 * 0.5 * 10 = 100 less 4 * 7 * 0.5 = 14 for the wall, and
         // 50 for the neighbour.
         document.edit(*document.find<WallType>(type))->layers = {{0.5, {}}};
       },
       100 - 14, 50},
      {"the neighbour leaves",
       [&] {
         // A square end at 20 holds as much as the mitre did, so the expected numbers stay the
         // same here.
         document.edit(*neighbour)->axis = geo::Curve::line({30, 0, 0}, {30, 10, 0});
       },
       100 - 14, 50},
      {"the insert goes", [&] { document.remove({hole}); }, 100, 50},
      {"without a type it has no body", [&] { document.edit(*wall)->typeId = {}; }, 0, 50},
  };
  for (const auto& s : steps) {
    change(s.change);
    EXPECT_NEAR(wall->getVolume(), s.volume, 1e-9) << s.what;
    EXPECT_NEAR(neighbour->getVolume(), s.ofNeighbour, 1e-9) << s.what;
  }
  // The first undo takes back the last step, so the comparison starts with the numbers of the one
  // before it. It ends with "an opening": the first step changed nothing and is left out.
  for (auto s = std::rbegin(steps) + 1; s != std::rend(steps) - 1; ++s) {
    document.undo();
    EXPECT_NEAR(wall->getVolume(), s->volume, 1e-9) << "undone up to: " << s->what;
  }
}

// A mark on a face, as a tag or a hosted point is: it moves with the face and outlives everything but the wall.
struct Mark : ElementClass<Mark, Element> {
  FIELD(geo::Reference, face, {}, Link::Uses);
  // Looks the face up anew in the wall's present geometry at each call. None comes back if the
  // path is empty, the wall is gone, or its geometry has no such face now.
  std::optional<geo::Vec> at() const {
    const VWall* wall = face.path.empty() ? nullptr : document().find<VWall>(face.path[0]);
    const auto found = wall ? geo::locate(wall->getGeometry(), face) : std::nullopt;
    return found ? std::optional(found->solid().at(found->face, {1, 1}).point) : std::nullopt;
  }
};

TEST_F(Walls, ElementsReferToItsFaces) {
  addClass<Gap>();
  addClass<Mark>();
  ElementId wall, hole, side, jamb;
  change([&] {
    const auto type = document.add<WallType>();
    type->layers = {{1, {}}};
    const auto w = document.add<VWall>();
    w->axis = geo::Curve::line({0, 0, 0}, {20, 0, 0});
    w->typeId = type->id();
    const auto h = document.add<Gap>();
    h->hostId = wall = w->id();
    h->along = 5, h->width = 3;
    hole = h->id();
    const auto mark = [&](geo::Origin face) {
      const auto m = document.add<Mark>();
      m->face = {{wall}, geo::Name{face, {}, {}}};
      return m->id();
    };
    side = mark(originOf(kFront));
    // The far jamb, at x = 5 + 3 = 8: the side of the opening between its second and third
    // corners. It is named after the hole, not the wall, so it goes when the hole goes.
    jamb = mark({hole, 1, 0, geo::Role::side});
  });
  const auto at = [&](ElementId mark) { return document.at<Mark>(mark).at(); };
  // The front lies half the width, 0.5, to the left of the axis.
  EXPECT_TRUE(geo::near(at(side).value(), {-1, 0.5, 1}));
  EXPECT_NEAR(at(jamb).value().x, 8, 1e-9);

  std::vector<ElementId> copies;  // of all together: a copied mark stays with the copied wall and its hole
  change([&] {
    // The copies come in the order of the ids passed: wall, hole, mark on the side, mark on the
    // jamb.
    copies = document.copy({wall, hole, side, jamb});
    document.edit(document.at<VWall>(copies[0]))->axis = geo::Curve::line({0, 9, 0}, {20, 9, 0});
  });
  // Both ids within the reference have to change to those of the copies: the wall in its path, and
  // the hole from which the face comes.
  EXPECT_EQ(document.at<Mark>(copies[3]).face.path[0], copies[0]);
  EXPECT_EQ(document.at<Mark>(copies[3]).face.name->face.source, copies[1]);
  // Only the copied hole becomes wider, so its jamb goes to 5 + 4 = 9 while that of the first one
  // stays at 8.
  change([&] { document.edit(document.at<Gap>(copies[1]))->width = 4; });
  EXPECT_NEAR(at(copies[3]).value().x, 9, 1e-9);
  EXPECT_NEAR(at(jamb).value().x, 8, 1e-9);

  change([&] { document.remove({hole}); });
  EXPECT_TRUE(document.find(jamb)) << "what marked the hole stays, and finds nothing";
  EXPECT_FALSE(at(jamb));
  EXPECT_TRUE(at(side));
  document.undo();
  EXPECT_NEAR(at(jamb).value().x, 8, 1e-9);
  const std::string path = testing::TempDir() + "marks.model";
  EXPECT_EQ(application.saveDocument(document, path), Err::None);
  ADocument& read = application.openDocument(path);
  // The reference has to come through the file unchanged, and still find its face in the geometry
  // built after reading.
  EXPECT_EQ(read.at<Mark>(jamb).face, document.at<Mark>(jamb).face);
  EXPECT_NEAR(read.at<Mark>(jamb).at().value().x, 8, 1e-9);
  std::remove(path.c_str());
  change([&] { document.remove({wall}); });
  EXPECT_FALSE(at(side));
}

// Others may ask for its shape before anybody has said that it cannot be so.
TEST_F(Walls, AnImpossibleOneWithoutLayersHasNoShape) {
  const VWall* wall = nullptr;
  std::vector<ElementId> without;
  change([&] {
    const auto type = document.add<WallType>();
    type->layers = {{1, {}}};
    const auto stacked = document.add<StackedWallType>();
    stacked->tiers = {{type->id(), 3}, {type->id()}};
    stacked->growing = 1;
    without = {document.add<WallType>()->id(), stacked->id()};
    const auto made = document.add<VWall>();
    made->axis = geo::Curve::line({}, {10, 0, 0});
    made->typeId = type->id();
    wall = &*made;
  });
  for (const ElementId type : without) {
    // This also has the valid shape worked out, so that a solid kept from before would show up
    // below if it were given out wrongly.
    ASSERT_TRUE(wall->getGeometry());
    Transaction t(document);
    t.start();
    document.edit(*wall)->typeId = type;
    document.edit(*wall)->height = -1;
    EXPECT_EQ(document.regenerate(), Err::Failed);
    EXPECT_FALSE(wall->getGeometry());
    // Brings the valid type and height back, on which the next round relies.
    t.rollBack();
  }
}

// Amid changes the neighbours of a wall stay as they are until that is renewed: searches know them as they were then.
TEST_F(Walls, LeaveANeighbourWhenTheyAreRenewedInAnotherOption) {
  ElementId options[2];
  const VWall* walls[2];
  change([&] {
    const ElementId set = document.add<DesignOptionSet>()->id();
    for (const int i : {0, 1}) options[i] = DesignOption::create(document, set, i ? "B" : "A");
    const auto type = document.add<WallType>();
    type->layers = {{1, {}}};
    for (const int i : {0, 1}) {
      const auto w = document.add<VWall>();
      // Both start at (20, 0). The first is in no option and so meets the second, which is in
      // option A; their mitre takes the second down to y = -0.5, half its width.
      w->axis = geo::Curve::line({20, 0, 0}, i ? geo::Vec{20, 10, 0} : geo::Vec{0, 0, 0});
      w->height = 10;
      w->typeId = type->id();
      if (i) w->designOptionId = options[0];
      walls[i] = &*w;
    }
  });
  const auto reach = [&] { return walls[1]->getExtent().min.y; };
  EXPECT_NEAR(reach(), -0.5, 1e-9);
  change([&] {
    // In option B the first no longer stands together with the second. That one keeps its reach
    // until the renewal, and then ends square at y = 0.
    document.edit(*walls[0])->designOptionId = options[1];
    EXPECT_NEAR(reach(), -0.5, 1e-9);
    document.regenerate();
    EXPECT_NEAR(reach(), 0, 1e-9);
  });
}

// A file that was brought in twice has many: whoever hears of changes hears of each wall once.
TEST_F(Walls, ThatLieOnOneAnotherAreNamedOnce) {
  constexpr int count = 60;
  WallJoints& joints = document.overview<WallJoints>();
  // The first question starts the collecting of changes. Without it the later one might just name
  // all walls and prove nothing.
  joints.eachReshaped([](ElementId) {});
  change([&] {
    const auto type = document.add<WallType>();
    type->layers = {{0.5, {}}};
    for (int i = 0; i < count; ++i) {
      const auto w = document.add<VWall>();
      w->axis = geo::Curve::line({0, 0, 0}, {10, 0, 0});
      w->typeId = type->id();
    }
  });
  int named = 0;
  joints.eachReshaped([&](ElementId) { ++named; });
  EXPECT_EQ(named, count);
}

// Walls come, go, move, change and are undone on a small grid, where they meet in every way. What was kept of their
// solids must equal what is worked out from nothing.
TEST_F(Walls, KeptSolidsAreThoseOfTheModelAsItIs) {
  // The fixed seed repeats the same sequence in each run, so a reported step can be found again.
  // The remainder is taken by hand because the standard distributions may differ between
  // libraries.
  std::mt19937 random(7);
  const auto pick = [&](int n) { return int(random() % unsigned(n)); };
  std::vector<ElementId> types;
  change([&] {
    for (const double width : {0.5, 1.0}) {
      const auto type = document.add<WallType>();
      type->layers = {{width, {}}};
      types.push_back(type->id());
    }
  });
  const auto walls = [&] {
    std::vector<const VWall*> all;
    document.elements().each(classOf<VWall>(), [&](const Element& e) { all.push_back(static_cast<const VWall*>(&e)); });
    return all;
  };
  bool withArcs = false;
  const auto line = [&] {
    // A grid of 4 by 4 points, 10 apart, makes shared ends, crossings and overlaps frequent.
    const auto point = [&] { return geo::Vec{pick(4) * 10.0, pick(4) * 10.0, 0}; };
    geo::Vec a = point(), b = point();
    while (geo::near(a, b)) b = point();
    if (pick(8) == 0) b.y = 20000;  // too long to be listed wherever it lies
    else if (withArcs && pick(3) == 0)
      return geo::Curve::arc(a, b, (a + b) / 2 + geo::Vec{a.y - b.y, b.x - a.x, 0} * 0.3);
    return geo::Curve::line(a, b);
  };
  const int all = Vantrel::rounds(300);
  for (int step = 0; step < all; ++step) {
    withArcs = step > all * 9 / 10;  // they take long
    const std::vector<const VWall*> now = walls();
    const VWall* some = now.empty() ? nullptr : now[std::size_t(pick(int(now.size())))];
    // With fewer than 4 walls one is added, so the other changes have one to work on. Removal is
    // number 6, which comes up only above 14 walls.
    const int what = now.size() < 4 ? 0 : pick(now.size() > 14 ? 7 : 6);
    if (what == 5) document.undo();
    else
      change([&] {
        if (what == 0) {
          const auto w = document.add<VWall>();
          w->axis = line();
          w->typeId = types[std::size_t(pick(2))];
        } else if (what == 1) document.edit(*some)->axis = line();
        else if (what == 2) document.edit(*some)->typeId = types[std::size_t(pick(2))];
        else if (what == 3) document.edit(*some)->unjoined = pick(4);
        else if (what == 4)  // some reach through several storeys
          document.edit(*some)->baseOffset = pick(3) * 15, document.edit(*some)->height = pick(3) ? 15 : 40;
        else document.remove({some->id()});
      });
    // Starts with nothing kept. Asking the model's own walls at each step also fills what they
    // keep, which the next change then has to drop correctly.
    WallJoints fresh(document);
    for (const VWall* w : walls()) {
      const geo::SolidPtr kept = w->getSolid(), made = fresh.getSolid(*w);
      ASSERT_EQ(kept->corners.size(), made->corners.size()) << "step " << step << ", change " << what;
      for (std::size_t k = 0; k < kept->corners.size(); ++k)
        ASSERT_TRUE(geo::near(kept->corners[k], made->corners[k])) << "step " << step << ", change " << what;
    }
  }
}

}  // namespace
