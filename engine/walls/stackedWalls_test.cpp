/*
 * Builds stacked walls in a document and checks the walls they consist of by volume, by the place
 * of their sides and by what the document allows to be done with them. Each test changes the model
 * through change(), which commits one transaction, and then reads what the commit has made of the
 * parts. The expected numbers follow from the two tiers set up in Stacks, so another thickness or
 * height there changes nearly every test. The last test makes random changes and compares the
 * model with walls joined anew, then walks back through undo.
 */
#include <random>
#include "engine/dimensions/kinds.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/openings/openings.h"
#include "engine/solids/extent.h"
#include "engine/testing/testModel.h"
#include "engine/walls/StackedWallMember.h"
#include "engine/walls/WallJoints.h"

using namespace Vantrel::Engine;

namespace {

// A brick base, 1 thick and 3 high, and studs on it, 0.5 thick: flush on the inner side.
struct Stacks : Model {
  ElementId brick, studs, stacked;
  void SetUp() override {
    Model::SetUp();
    change([&] {
      const auto basic = [&](double width) { return make<WallType>([&](WallType& t) { t.layers = {{width, {}}}; }); };
      brick = basic(1), studs = basic(0.5);
      stacked = make<StackedWallType>([&](StackedWallType& t) {
        // The bricks keep their height of 3, and the tier at index 1, the studs, takes what is
        // left: 7 of a wall 10 high.
        t.tiers = {{brick, 3}, {studs}};
        t.growing = 1;
        t.alignment = WallLocationLine::FinishFaceInterior;
      });
    });
  }
  // Hands back what the commit says, so that a test can also expect a change to be rolled back.
  TransactionStatus attempt(auto f) {
    Transaction t(document, "change");
    t.start();
    f();
    return t.commit();
  }
  // A failed ASSERT leaves only the function it stands in, so after a refused commit the test
  // itself goes on.
  void change(auto f) { ASSERT_EQ(attempt(f), TransactionStatus::Committed); }
  ElementId stack(geo::Vec from, geo::Vec to, double height = 10) {
    return make<VWall>([&](VWall& w) {
      w.axis = geo::Curve::line(from, to);
      w.height = height, w.levelId = level, w.typeId = stacked;
    });
  }
  // Counts the walls inside stacks as well as the stacks, so 0 also proves that no part has
  // outlived its whole.
  int countWalls() {
    int count = 0;
    document.each<VWall>([&](const VWall&) { ++count; });
    return count;
  }
  // From the lowest part up. A plain wall gives one volume, as it has itself as its one part.
  std::vector<double> volumes(ElementId wall) {
    std::vector<double> all;
    for (const VWall* part : at<VWall>(wall).getParts()) all.push_back(part->getVolume());
    return all;
  }
  void expectVolumes(ElementId wall, const std::vector<double>& expected, const char* when = "") {
    // The sizes are compared first, since the loop indexes both lists by the length of one.
    const std::vector<double> all = volumes(wall);
    ASSERT_EQ(all.size(), expected.size()) << when;
    for (std::size_t i = 0; i < all.size(); ++i) EXPECT_NEAR(all[i], expected[i], 1e-9) << when << " " << i;
  }
};

TEST_F(Stacks, ConsistOfWallsThatFollowThem) {
  ElementId wall;
  change([&] { wall = stack({0, 0, 0}, {20, 0, 0}); });
  // Bricks: 20 long, 3 high, 1 thick. Studs: 20 long, 7 high, 0.5 thick.
  expectVolumes(wall, {60, 70});
  EXPECT_NEAR(at<VWall>(wall).getVolume(), 130, 1e-9);
  EXPECT_NEAR(at<VWall>(wall).getArea(), 200, 1e-9);
  EXPECT_EQ(at<VWall>(wall).getWidth(), 1);
  const auto sides = [&] {  // of each wall: where its right side is, and its left one
    std::vector<double> all;
    for (const VWall* part : at<VWall>(wall).getParts())
      for (const double y : {part->getExtent().min.y, part->getExtent().max.y}) all.push_back(y);
    return all;
  };
  // The line runs through the middle of the studs, 0.25 from either side. The bricks share the
  // right side at -0.25 and stand out to the left, up to 0.75.
  EXPECT_EQ(sides(), (std::vector{-0.25, 0.75, -0.25, 0.25}));
  const auto edit = [&](auto f) { change([&] { f(*document.edit(at<VWall>(wall))); }); };
  edit([](VWall& w) { w.flipped = true; });
  // Flipped about the line, the two are flush on the left, at 0.25.
  EXPECT_EQ(sides(), (std::vector{-0.75, 0.25, -0.25, 0.25}));
  edit([](VWall& w) { w.locationLine = WallLocationLine::FinishFaceExterior; });
  // Now the line lies in the outer face of the bricks, which the flip has put on the right: they
  // go from 0 to 1, and the studs are flush with them at 1.
  EXPECT_EQ(sides(), (std::vector{0.0, 1.0, 0.5, 1.0}));
  edit([](VWall& w) { w.height = 13; });
  // The 3 that are added all go to the studs: 10 high, 20 long, 0.5 thick.
  expectVolumes(wall, {60, 100});
  // The lower wall has to stay the same element through changes of height, or whatever refers to
  // it would lose it.
  const ElementId base = at<VWall>(wall).getParts()[0]->id();
  edit([](VWall& w) { w.height = 2; });
  expectVolumes(wall, {40}, "too low for the studs");
  edit([](VWall& w) { w.height = 10; });
  EXPECT_EQ(at<VWall>(wall).getParts()[0]->id(), base);
  change([&] { document.edit(at<WallType>(brick))->layers = {{2, {}}}; });
  expectVolumes(wall, {120, 70});
  change([&] { document.edit(at<VWall>(wall))->typeId = type; });
  expectVolumes(wall, {150}, "a plain wall");
  // With a plain type the stack has no parts of its own any more, and the former lower wall is
  // gone from the document.
  EXPECT_FALSE(document.find(base));
  const std::string image = DocumentFile::image(document);
  ADocument& again = application.newDocument();
  DocumentFile::openImage(again, image);
  EXPECT_EQ(picture(again), picture(document));
  while (document.undo()) {}
  EXPECT_EQ(countWalls(), 0);
  // The id taken at the start is good again after everything was undone and redone.
  while (document.redo()) {}
  expectVolumes(wall, {150});
}

// One that ends at another, one at its side, and one that goes through: nothing is left open and nothing filled twice.
TEST_F(Stacks, JoinEachOtherAndPlainWalls) {
  ElementId a, b, plain, ending;
  change([&] {
    a = stack({0, 0, 0}, {20, 0, 0}), b = stack({20, 0, 0}, {20, 15, 0});
    const auto simple = [&](geo::Vec from, geo::Vec to, double height) {
      return make<VWall>([&](VWall& w) {
        w.axis = geo::Curve::line(from, to);
        w.height = height, w.levelId = level, w.typeId = brick;
      });
    };
    plain = simple({0, 0, 0}, {0, 15, 0}, 10);
    ending = simple({10, 0, 0}, {10, 8, 0}, 12);
  });
  // At the far corner the bricks are mitred from 20.25 on the outside to 19.25 on the inside,
  // 19.75 on average; the studs from 20.25 to 19.75. At the plain wall the mitre goes from -0.5 to
  // 0.5, which evens out.
  expectVolumes(a, {3 * 19.75, 3.5 * 20});
  // The bricks reach 0.75 to this side and the studs 0.25, so of a length of 8 there remain 7.25
  // for the lowest 3 and 7.75 for the 9 above, the 2 that rise over the stack included.
  EXPECT_NEAR(at<VWall>(ending).getVolume(), 3 * 7.25 + 9 * 7.75, 1e-9)
      << "it ends at the bricks, and above at the studs";
  const Joint corner = at<VWall>(plain).getJoint(0);
  ASSERT_TRUE(corner.isCorner());
  // Joints name the stack as a whole and not the wall in it that is touched.
  EXPECT_EQ(corner.ends[0].elementId, a);
  EXPECT_EQ(at<VWall>(a).getJoint(1).ends, (std::vector{CurveEnd{b, 0}}));
  EXPECT_EQ(at<VWall>(a).getEndsBetween(), (std::vector{CurveEnd{ending, 0}}));
  EXPECT_EQ(at<VWall>(ending).getJoint(0).passing, std::vector{a});
  change([&] { EXPECT_TRUE(at<VWall>(a).setJoinType(0, JoinType::SquareOff)); });
  // Squared off, the wall begins at the far side of the plain one, at -0.5, so both tiers gain 0.5
  // on average.
  expectVolumes(a, {3 * 20.25, 3.5 * 20.5}, "it goes through");
}

// A hole from 2 to 5 lies in both walls. A gable rises over the upper one alone, and the outline of both is that of the
// whole.
TEST_F(Stacks, ShareHolesAndOutlines) {
  ElementId wall, hole;
  change([&] {
    wall = stack({0, 0, 0}, {20, 0, 0});
    hole = make<WallRectOpening>([&](WallRectOpening& o) {
      o.hostId = wall, o.along = 7;
      o.sill = 2, o.width = 4, o.height = 3;
    });
  });
  // The hole is 4 wide. It takes 1 of height from the bricks, 1 thick, and 2 from the studs, 0.5
  // thick: 4 from each.
  expectVolumes(wall, {60 - 4, 70 - 4});
  change([&] { document.edit(at<VWall>(wall))->baseOffset = 1; });
  expectVolumes(wall, {60 - 4, 70 - 4}, "the hole goes where the wall goes");
  change([&] { document.remove({hole}); });
  expectVolumes(wall, {60, 70});
  change([&] {
    const auto w = document.edit(at<VWall>(wall));
    for (const auto& [a, b] : {std::pair(XYZ(0, 0, 0), XYZ(20, 0, 0)),
                               {{20, 0, 0}, {20, 1, 0}},
                               {{20, 1, 0}, {10, 11, 0}},
                               {{10, 11, 0}, {0, 1, 0}},
                               {{0, 1, 0}, {0, 0, 0}}})
      w->profile.appendOne(line(a, b));
    w->height = 11;
  });
  // The bricks are 20 wide up to 1, then narrow to 16 at 3, 18 on average over 2. The studs fill
  // the triangle above, 16 wide and 8 high, 0.5 thick.
  expectVolumes(wall, {20 + 2 * 18, 8 * 8 * 0.5});
}

TEST_F(Stacks, AloneSayWhatTheirWallsAre) {
  ElementId wall;
  change([&] { wall = stack({0, 0, 0}, {20, 0, 0}); });
  const std::string before = picture(document);
  const VWall& base = *at<VWall>(wall).getParts()[0];
  EXPECT_FALSE(document.canDelete({base.id()}));
  EXPECT_TRUE(document.canDelete({wall}));
  EXPECT_FALSE(document.canDelete({brick})) << "a stack needs it";
  EXPECT_FALSE(base.isParameterModifiable(BuiltInParameter::WALL_USER_HEIGHT_PARAM));
  EXPECT_FALSE(base.isParameterModifiable(BuiltInParameter::WALL_KEY_REF_PARAM)) << "it would leave the stack";
  EXPECT_TRUE(base.isParameterModifiable(BuiltInParameter::ALL_MODEL_MARK));
  // Each of these sets something that the stack decides for its walls, so the commit has to refuse
  // it and leave the model as it was.
  for (const auto& byHand : std::initializer_list<std::function<void(VWall&)>>{
           [&](VWall& w) { w.typeId = type; }, [](VWall& w) { w.flipped = true; }, [](VWall& w) { w.height = 4; },
           [](VWall& w) { w.locationLine = WallLocationLine::FinishFaceExterior; },
           [](VWall& w) {
             w.axis = line({0, 0, 0}, {9, 0, 0});
           }}) {
    EXPECT_EQ(attempt([&] { byHand(*document.edit(base)); }), TransactionStatus::RolledBack);
    EXPECT_EQ(picture(document), before);
  }
  // The mark is the part's own, so this edit is committed.
  change([&] { document.edit(base)->mark = "A"; });
  change([&] { document.remove({wall}); });
  EXPECT_EQ(countWalls(), 0);
}

// A wall gets another type: what is measured to its side is measured there still, whichever wall has that now.
TEST_F(Stacks, KeepWhatIsMeasuredToTheirSides) {
  for (const bool beginsStacked : {false, true}) {
    ElementId wall, other, size;
    change([&] {
      wall = stack({0, 0, 0}, {20, 0, 0}), other = stack({0, 10, 0}, {20, 10, 0});
      if (!beginsStacked) document.edit(at<VWall>(wall))->typeId = brick;
    });
    const geo::Reference side{{at<VWall>(wall).getParts()[0]->id()},
                              geo::Name{{.source = {}, .role = geo::Role::front}, {}, {}}};
    change([&] { size = LinearDimString::create(document, {{5, 0, 0}, {0, 1, 0}}, {side, {{other}, {}}}, {}); });
    for (const bool isStacked : {true, false, true}) {
      change([&] { document.edit(at<VWall>(wall))->typeId = isStacked ? stacked : brick; });
      ASSERT_TRUE(document.find(size));
      // The other line is at y = 10. The front of the stack's bricks is at 0.75, which leaves
      // 9.25; a plain brick wall is centred, with its front at 0.5, which leaves 9.5.
      EXPECT_NEAR(at<Dimension>(size).getLength().value_or(0), isStacked ? 9.25 : 9.5, 1e-9) << beginsStacked;
    }
  }
}

// Whatever happens to stacked walls, they are what they would be if they were drawn anew; and undo leads back.
TEST_F(Stacks, StayWhatTheyAreAmidManyChanges) {
  // With a fixed seed, a step that fails comes up again on the next run.
  std::mt19937 random(3);
  const auto upTo = [&](int end) { return int(random() % unsigned(end)); };
  std::vector<std::string> states;
  // Wholes only: walls inside a stack have another whole than themselves and may not be edited by
  // hand.
  const auto walls = [&] {
    std::vector<const VWall*> all;
    document.each<VWall>([&](const VWall& w) {
      if (w.getWholeId() == w.id()) all.push_back(&w);
    });
    return all;
  };
  for (int step = 0; step < 60; ++step) {
    // Taken before the change, as it is what undoing that change has to lead back to.
    states.push_back(picture(document));
    const std::size_t known = document.undoNames().size();
    change([&] {
      const auto all = walls();
      const int what = all.empty() ? 0 : upTo(6);
      if (what < 2) {
        // Starts lie on a grid of 10 and each wall is 10 long, so walls meet at their ends or lie
        // on one another. Heights go from 1 to 12, so some stacks are too low for studs.
        const double x = 10 * upTo(4), y = 10 * upTo(4);
        stack({x, y, 0}, upTo(2) ? geo::Vec{x + 10, y, 0} : geo::Vec{x, y + 10, 0}, 1 + upTo(12));
        return;
      }
      const VWall& one = *all[std::size_t(upTo(int(all.size())))];
      if (what == 2) document.remove({one.id()});
      else if (what == 3) document.edit(one)->typeId = upTo(2) ? type : stacked;
      else if (what == 4) document.edit(one)->height = 1 + upTo(12);
      else document.edit(one)->transform(geo::Trf::mirror({{5, 5, 0}, {0, 1, 0}, {0, 0, 1}}));
    });
    if (document.undoNames().size() == known) states.pop_back();  // all is as it was
    double filled = 0, drawn = 0;
    for (const VWall* w : walls()) filled += w->getVolume();
    std::vector<WallShape> shapes;
    for (const VWall* w : walls())
      for (const VWall* part : w->getParts()) shapes.push_back(part->getShape());
    // All parts are joined at once from their bare shapes, without the document, and have to fill
    // as much as the walls in it.
    join(shapes);
    for (const WallShape& s : shapes) drawn += wallSolid(s)->mass().volume;
    ASSERT_NEAR(filled, drawn, 1e-6) << step;
    if (picture(document) == states.back()) states.pop_back();  // there is nothing to undo
  }
  for (; !states.empty(); states.pop_back()) {
    ASSERT_TRUE(document.undo());
    ASSERT_EQ(picture(document), states.back()) << states.size();
  }
}

}  // namespace
