/*
 * Tests how a wall is divided into parts and how these follow its changes. The fixture builds a
 * wall of three layers with a part for each, and its helpers run changes in transactions and add
 * up volumes. The tests keep ids and references across changes, to show that a part stays the same
 * one while its shape differs. The last test needs no document and cuts bare solids.
 */
#include "engine/parts/DPart.h"
#include <random>
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/parts/PartMaker.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/cut.h"
#include "engine/solids/make.h"
#include "engine/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

struct Parts : Model {
  ElementId host;
  void SetUp() override {
    Model::SetUp();
    change([&] {
      document.edit(at<WallType>(type))->layers = {{0.1, {}}, {0.3, {}}, {0.1, {}}};
      host = wall(20);
      document.edit(at<VWall>(host))->height = 10;
      PartUtils::createParts(document, std::vector{host});
    });
  }
  template<class F> void change(F f) {
    Transaction t(document, "change");
    t.start();
    f();
    // A failed commit ends only this function, not the test that called it, because ASSERT_EQ
    // returns from where it stands.
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  // Gives the pieces at the end of the division and not those divided further: 12 after the first
  // test has divided its layers, not 15.
  std::vector<ElementId> partsOf(ElementId id) { return PartUtils::getAssociatedParts(document, id, false, true); }
  double volumeOf(const std::vector<ElementId>& parts) {
    double sum = 0;
    for (ElementId id : parts) sum += at<DPart>(id).getVolume();
    return sum;
  }
  ElementId divide(const std::vector<ElementId>& parts, const std::vector<ElementId>& references,
                   const std::vector<geo::Curve>& curves = {}, ElementId plane = {}) {
    return PartUtils::divideParts(document, parts, references, curves, plane);
  }
};

// A wall of three layers with a door and a neighbour, cut by a level and a grid line: no volume gets lost, and a part
// stays the one it is while what divides it moves.
TEST_F(Parts, AddUpToTheirWall) {
  ElementId storey, axis, maker;
  const std::vector<ElementId> layers = partsOf(host);
  ASSERT_EQ(layers.size(), 3u);
  // The wall is 20 long and 10 high, so 0.3 of thickness makes 60 and 0.1 makes 20.
  for (const int i : {0, 1, 2}) EXPECT_NEAR(at<DPart>(layers[std::size_t(i)]).getVolume(), i == 1 ? 60 : 20, 1e-9);

  change([&] {
    storey = make<Level>([](Level& l) { l.name = "First", l.elevation = 4; });
    axis = Grid::create(document, geo::Curve::line({5, -5, 0}, {5, 5, 0}));
    maker = divide(layers, {storey, axis});
  });
  const std::vector<ElementId> before = partsOf(host);
  // The level and the grid line cut each of the three layers into four.
  EXPECT_EQ(before.size(), 12u);
  EXPECT_NEAR(volumeOf(before), 100, 1e-9);
  // All in one change: an opening, a neighbour at the end of the wall, and both dividers moved.
  change([&] {
    door(host, 12);
    make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(20, 0, 0), XYZ(20, 8, 0));
      w.typeId = type, w.levelId = level, w.height = 10;
    });
    document.edit(at<Level>(storey))->elevation = 3;
    document.edit(at<PartMaker>(maker))->setOffset(axis, 1.5);
  });
  EXPECT_EQ(partsOf(host), before);
  // Compared with the wall and no longer with 100, since the door and the neighbour have changed
  // its volume. The divided layers must still add up as well, though they have pieces of their
  // own.
  EXPECT_NEAR(volumeOf(before), at<VWall>(host).getVolume(), 1e-9);
  EXPECT_NEAR(volumeOf(layers), at<VWall>(host).getVolume(), 1e-9);

  change([&] { document.remove({storey}); });
  // The grid line alone is left and halves each of the three layers.
  EXPECT_EQ(partsOf(host).size(), 6u);
  EXPECT_NEAR(volumeOf(partsOf(host)), at<VWall>(host).getVolume(), 1e-9);
  change([&] { document.remove({axis}); });
  EXPECT_FALSE(document.find(maker)) << "nothing divides the layers any more";
  EXPECT_EQ(partsOf(host), layers);
  // One step for each removal: first the grid line comes back, then the level, and with them the
  // same twelve ids.
  document.undo();
  document.undo();
  EXPECT_EQ(partsOf(host), before);
  EXPECT_NEAR(volumeOf(before), at<VWall>(host).getVolume(), 1e-9);

  std::vector<ElementId> gone;
  change([&] { gone = document.remove({host}); });
  // The wall, three layers, twelve pieces and two makers, one for the layers and one for their
  // division. Others, such as the door, may go too, hence no exact number.
  EXPECT_GE(gone.size(), 1u + 3 + 12 + 2);
  EXPECT_FALSE(document.find(layers[0]) || document.find(before[0]) || document.find(maker));
}

// Rows of curves, open and closed, and a curved grid: each divides, and nothing gets lost.
TEST_F(Parts, CurvesDivide) {
  const std::vector<ElementId> layers = partsOf(host);
  ElementId plane, arc;
  change([&] {
    plane = SketchPlane::create(document, geo::Frame{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}});  // along the wall, upright
    // The two lines form one open row. It starts at x = 2 and ends at a height of 6, both inside
    // the wall, and divides only because its ends are carried on to the edges.
    const std::vector<geo::Curve> curves{
        geo::Curve::arc({{15, 0, 5}, {1, 0, 0}, {0, 0, 1}}, 2),  // a whole circle
        geo::Curve::line({2, 0, 4}, {5, 0, 4}),
        geo::Curve::line({5, 0, 4}, {6, 0, 6}),
    };
    divide({layers[1]}, {}, curves, plane);
    // The arc runs through x = 12 where it crosses the wall, and so leaves about 8 of the length
    // of 20 beyond it.
    arc = Grid::create(document, geo::Curve::arc({10, -5, 0}, {10, 5, 0}, {12, 0, 0}));
    divide({layers[0]}, {arc});
  });
  const auto volumes = [&](ElementId part) {
    std::vector<double> all;
    for (ElementId id : partsOf(part)) all.push_back(at<DPart>(id).getVolume());
    std::sort(all.begin(), all.end());
    return all;
  };
  const std::vector<double> middle = volumes(layers[1]), outer = volumes(layers[0]);
  // In rising order: the disc with about 3.77, the piece above the row with 11.7, and the rest
  // with about 44.53.
  ASSERT_EQ(middle.size(), 3u);
  EXPECT_NEAR(middle[0], 0.3 * 4 * geo::kPi, 1e-6);
  EXPECT_NEAR(middle[0] + middle[1] + middle[2], 60, 1e-6);
  // Left of the row: above 4 up to 5, then behind the slope that goes on to the top, at 8.
  EXPECT_NEAR(middle[1], 0.3 * (5 * 6 + 0.5 * 6 * 3), 1e-6);
  ASSERT_EQ(outer.size(), 2u);
  EXPECT_NEAR(outer[0] + outer[1], 20, 1e-6);
  // The smaller piece is about 8 long, 10 high and 0.1 thick, so about 8.
  EXPECT_GT(outer[0], 7);

  // Stays open and is never committed, as each call in it has to throw.
  Transaction t(document, "not in the plane");
  t.start();
  // The line starts at y = 1, while the plane stands at y = 0.
  EXPECT_THROW(divide({layers[2]}, {}, {geo::Curve::line({1, 1, 1}, {2, 2, 2})}, plane), ArgumentException);
  EXPECT_THROW(divide({layers[1]}, {arc}), ArgumentException) << "it is divided already";
  // Neither references nor curves: there is nothing to divide by.
  EXPECT_THROW(divide({layers[2]}, {}), ArgumentException);
}

// One line drawn twice, once from its other end, and a piece of it.
TEST_F(Parts, LinesOnOneAnotherDivideOnce) {
  const std::vector<ElementId> layers = partsOf(host);
  change([&] {
    const ElementId plane = SketchPlane::create(document, geo::Frame{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}});
    divide({layers[1]}, {},
           {geo::Curve::line({5, 0, 0}, {5, 0, 10}), geo::Curve::line({5, 0, 10}, {5, 0, 0}),
            geo::Curve::line({5, 0, 4}, {5, 0, 6})},
           plane);
  });
  const std::vector<ElementId> pieces = partsOf(layers[1]);
  // The cut at x = 5 makes pieces of 15 and 45. The line drawn backwards and the short one from 4
  // to 6 must add no further piece.
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_NEAR(volumeOf(pieces), 60, 1e-9);
}

TEST_F(Parts, FacesMoveAndKeepTheirNames) {
  const DPart& part = at<DPart>(partsOf(host)[1]);
  geo::Extract top = geo::Extract::own({part.getSolid()});
  // The top is the face whose normal points up. Taking each surface as a plane throws for any
  // other kind, which a layer of a straight wall does not have.
  for (int face = 0; face < part.getSolid()->faces(); ++face)
    if (std::get<geo::Plane>(part.getSolid()->surface(face)).frame.z().z > 0.9) top = top.ofFace(face);
  ASSERT_TRUE(part.canOffsetFace(top));
  change([&] { document.edit(part)->setFaceOffset(top, 2); });
  // Each unit of height holds 20 * 0.3 = 6, so a height of 10 + 2 gives 72.
  EXPECT_NEAR(part.getVolume(), 72, 1e-9);
  change([&] { document.edit(part)->setFaceOffset(top, -1); });
  // 10 - 1 = 9 high; added to the former offset it would have been 11 high and 66.
  EXPECT_NEAR(part.getVolume(), 54, 1e-9) << "counted from where it was first";
  change([&] { document.edit(at<VWall>(host))->height = 5; });
  // The offset follows the lower top: 5 - 1 = 4 high.
  EXPECT_NEAR(part.getVolume(), 24, 1e-9);
  change([&] { document.edit(at<VWall>(host))->height = 0.5; });
  // An offset of -1 does not fit into a height of 0.5, so the top stays where it is: 0.5 * 6 = 3.
  EXPECT_NEAR(part.getVolume(), 3, 1e-9) << "no room for that";
  change([&] { document.edit(at<VWall>(host))->height = 10; });
  // The offset was only passed over and not lost, and it works again at the full height.
  EXPECT_NEAR(part.getVolume(), 54, 1e-9);

  Transaction t(document, "refused");
  t.start();
  // The first would leave nothing of a part that is 10 high; NaN is no offset at all.
  for (const double by : {-10.0, -1e200, double(NAN)})
    EXPECT_THROW(document.edit(part)->setFaceOffset(top, by), ApplicationException) << by;
  const DPart& other = at<DPart>(partsOf(host)[0]);
  // The neighbouring layer has a top at the same height, yet this face lies outside it.
  EXPECT_FALSE(other.canOffsetFace(top));
  document.edit(part)->resetPartShape();
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_NEAR(part.getVolume(), 60, 1e-9);
}

// With one part, the others go: the wall is whole again.
TEST_F(Parts, ADeletedPartEndsTheDivision) {
  const std::vector<ElementId> layers = partsOf(host);
  const ElementId maker = at<DPart>(layers[0]).makerId;
  std::vector<ElementId> gone;
  change([&] { gone = document.remove({layers[1]}); });
  // The three parts and their maker.
  EXPECT_EQ(gone.size(), 4u);
  EXPECT_FALSE(document.find(maker));
  EXPECT_TRUE(partsOf(host).empty());
  EXPECT_TRUE(document.find(host));
}

// Random prisms with a hole, cut again and again by random planes: the halves are closed and add up.
TEST(Cut, HalvesAddUp) {
  // The fixed seed repeats the same solids on each run, so the round in a failure message leads
  // back to its case.
  std::mt19937 random(3);
  std::uniform_real_distribution<double> any(-1, 1);
  for (int round = 0; round < 500; ++round) {
    std::vector<geo::Vec> outer, hole;
    for (int i = 0; i < 9; ++i) {
      // Every third corner is drawn in to between 1.25 and 1.75, the others lie between 2 and 4.
      // This makes outlines with inward corners, where a cut can fall into several areas.
      const double a = 2 * geo::kPi * i / 9, r = i % 3 ? 3 + any(random) : 1.5 + any(random) / 4;
      outer.push_back({r * std::cos(a), r * std::sin(a), 0});
      // The negative angle runs the hole the other way round than the outline.
      hole.push_back({0.5 * std::cos(-a), 0.5 * std::sin(-a), 0});
    }
    std::vector<geo::SolidPtr> pieces{
        geo::extrude(std::array{geo::CurveLoop::polygon(outer), geo::CurveLoop::polygon(hole)}, {0, 0, 1}, 2)};
    const double whole = pieces[0]->mass().volume;
    for (int planes = 0; planes < 3; ++planes) {
      // Some go through corners and along faces.
      const geo::Vec normal = planes ? geo::Vec{any(random), any(random), any(random)} : geo::Vec{1, 0, 0};
      // Every third round puts the plane right through a corner, one of those drawn in; the others
      // go halfway between a corner and the axis.
      const geo::Vec at = round % 3 ? outer[std::size_t(round) % 9] * 0.5 : outer[std::size_t(round) % 9];
      // The same plane turned over: with x kept and y negated the normal points the other way, so
      // the two cuts give both sides.
      const geo::Frame plane = geo::Frame::onNormal(at, normal), back{plane.origin, plane.x, -plane.y};
      std::vector<geo::SolidPtr> halves;
      for (const geo::SolidPtr& p : pieces)
        for (const geo::Frame& side : {plane, back})
          if (geo::SolidPtr half = geo::cut(p, side, {{}, planes, 0, geo::Role::end})) halves.push_back(half);
      pieces = std::move(halves);
      double sum = 0;
      for (const geo::SolidPtr& p : pieces) {
        sum += p->mass().volume;
        // A half edge without a face would mean a gap in the surface, which the volumes alone
        // might not show.
        for (const auto& half : p->halves) ASSERT_GE(half.face, 0) << round;
      }
      ASSERT_NEAR(sum, whole, 1e-6) << round << " " << planes;
    }
  }
}

}  // namespace
