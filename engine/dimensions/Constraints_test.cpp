/*
 * Checks that dimensions which hold are true again after a commit: one element is moved, and the
 * tests look at where the others went. The first use parallel grids; the later ones add wall
 * faces, a column on two grids, angles, arcs and solids made from sketches. The last runs a long
 * random history, compares the model with its recorded states and undoes it step by step.
 */
#include <random>
#include "engine/datums/Grid.h"
#include "engine/dimensions/kinds.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/elements/addClasses.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/sketches/Sketch.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/make.h"
#include "engine/testing/testModel.h"

using namespace Vantrel::Engine;

static constexpr geo::Line kAlongX{{}, {1, 0, 0}};

// Grids run along y, each at its own x, and are numbered in the order in which they were made, so
// that place() and move() can speak of grid 0 or 1. The dimensions measure along x.
struct Constrained : Model {
  std::vector<ElementId> grids;
  ElementId grid(double x) { return grids.emplace_back(Grid::create(document, *line({x, 0, 0}, {x, 9, 0}))); }
  // Returns the edit itself, so that the caller can lock segments or make them equal directly.
  Edit<LinearDimString> across(const std::vector<ElementId>& ids) {
    std::vector<geo::Reference> references;
    for (ElementId id : ids) references.push_back({{id}, {}});
    return document.edit(at<LinearDimString>(LinearDimString::create(document, kAlongX, references, {})));
  }
  double place(int number) { return at<Grid>(grids[std::size_t(number)]).line->from().x; }
  void move(int number, double by) {  // as a setter does, without a regeneration
    document.edit(at<Grid>(grids[std::size_t(number)]))->transform(geo::Trf::move({by, 0, 0}));
  }
};

// What was moved stays where it was put, also after something that was undone had moved the other.
TEST_F(Constrained, AnAttemptThatFailedIsForgotten) {
  Transaction t(document, "t");
  t.start();
  grid(0), grid(10);
  across(grids)->setSegLocked(0, true);
  t.commit();
  t.start();
  move(1, 1);
  {
    // Grid 0 follows from 0 to 1 in here. The block ends without a commit, which takes that step
    // back but leaves grid 1 at 11, where it was moved before.
    SubTransaction attempt(document);
    attempt.start();
    ASSERT_EQ(document.regenerate(), Err::None);
    EXPECT_EQ(place(0), 1);
  }
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  // Grid 0 has to follow a second time. If the first attempt were still remembered, the dimension
  // would count as tried and still loose, which is a conflict.
  EXPECT_EQ(std::pair(place(0), place(1)), std::pair(1.0, 11.0));
}

// The dimension holds a face, not the axis. With the axis at 5 and a thickness of 0.75 the face
// lies at 4.625. Layers of 0.5 and 0.75 make 1.25, half of which is 0.625, so the axis has to go
// to 5.25 for the face to stay.
TEST_F(Constrained, AFaceStaysWhenItsWallGrowsThicker) {
  Transaction t(document, "t");
  t.start();
  grid(0);
  const ElementId held = wall(9);
  document.edit(at<VWall>(held))->axis = line({5, 0, 0}, {5, 9, 0});
  const geo::Name left{{{}, 0, 0, geo::Role::front, -1}, {}, {}};
  const ElementId id = LinearDimString::create(document, kAlongX, {{{grids[0]}, {}}, {{held}, left}}, {});
  document.edit(at<LinearDimString>(id))->setSegLocked(0, true);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_EQ(at<LinearDimString>(id).getSegValue(0), 5 - 0.75 / 2);
  // The same change is made in a document read back from an image, so the held face has to be
  // known there as well.
  ADocument& again = application.newDocument();
  DocumentFile::openImage(again, DocumentFile::image(document));
  for (ADocument* d : {&document, &again}) {
    Transaction thicker(*d, "thicker");
    thicker.start();
    d->edit(d->at<WallType>(type))->layers = {{0.5, {}}, {0.75, {}}};
    ASSERT_EQ(thicker.commit(), TransactionStatus::Committed);
    EXPECT_EQ(d->at<VWall>(held).axis->from().x, 5.25);
  }
}

// A column stands where two grids cross at any angle, and slides along the one that stays.
TEST_F(Constrained, AColumnStaysOnBothItsGrids) {
  Transaction t(document, "t");
  t.start();
  grid(4);
  grids.push_back(Grid::create(document, *line({0, 0, 0}, {9, 9, 0})));
  const ElementId column = make<FamilyInstance>([](FamilyInstance& c) { c.position = {4, 4, 0}; });
  const double half = std::sqrt(0.5);
  // Each dimension measures square to its grid: along x for the one at x = 4, along (1, -1) at
  // unit length for the diagonal. The column stands on both, so the distance that is locked is 0.
  for (const auto& [grid, along] : {std::pair(0, XYZ(1, 0, 0)), {1, XYZ(half, -half, 0)}}) {
    const std::vector<geo::Reference> both{{{grids[std::size_t(grid)]}, {}}, {{column}, {}}};
    const ElementId id = LinearDimString::create(document, {{}, geo::toVec(along)}, both, {});
    document.edit(at<LinearDimString>(id))->setSegLocked(0, true);
  }
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  t.start();
  // The diagonal y = x becomes y = x - 3. The other grid still holds the column at x = 4, so it
  // slides to (4, 1).
  move(1, 3);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_LT(at<FamilyInstance>(column).position.DistanceTo({4, 1, 0}), 1e-9);
  t.start();
  // Now x = 6 is held, and on y = x - 3 that gives (6, 3).
  move(0, 2);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_LT(at<FamilyInstance>(column).position.DistanceTo({6, 3, 0}), 1e-9);
}

// Two wings of a house keep their angle, and a wall at the end of one stays in its corner.
TEST_F(Constrained, AnglesHoldAsDistancesDo) {
  Transaction t(document, "t");
  t.start();
  const double half = std::sqrt(0.5);
  const auto along = [&](const XYZ& from, const XYZ& to) {
    const ElementId id = wall(9);
    document.edit(at<VWall>(id))->axis = line(from, to);
    return id;
  };
  const ElementId first = along({0, 0, 0}, {10, 0, 0}), second = along({0, 0, 0}, {10 * half, 10 * half, 0});
  const ElementId end = along({10 * half, 10 * half, 0}, {-5, 10 * half, 0});
  // Locks the angle between the two wings, which is 45 degrees as they are drawn.
  const ElementId angle = AngularDim::create(document, geo::Curve::arc({}, 3, 0, 1), {{first}, {}}, {{second}, {}}, {});
  document.edit(at<AngularDim>(angle))->setSegLocked(0, true);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_NEAR(*at<AngularDim>(angle).getSegValue(0), geo::kPi / 4, 1e-9);
  t.start();
  // The first wing turns by 15 degrees, so the second has to go from 45 to 60: pi / 12 + pi / 4 =
  // pi / 3.
  document.edit(at<VWall>(first))->transform(geo::Trf::turn({}, {0, 0, 1}, geo::kPi / 12));
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  const geo::Vec way = at<VWall>(second).axis->to();
  EXPECT_NEAR(std::atan2(way.y, way.x), geo::kPi / 3, 1e-9);
  // The second wing still starts where the first does, and its far end meets the third wall, whose
  // line stays at y = 10 * half.
  EXPECT_LT(length(at<VWall>(second).axis->from()), 1e-9);
  EXPECT_LT(distance(at<VWall>(second).axis->to(), at<VWall>(end).axis->from()), 1e-9);
  EXPECT_NEAR(at<VWall>(end).axis->from().y, 10 * half, 1e-9) << "it has only become longer";
}

// A stretch of a round wall between two others keeps its length.
TEST_F(Constrained, ArcsHoldBetweenWhatCrossesThem) {
  Transaction t(document, "t");
  t.start();
  const ElementId round = wall(9);
  document.edit(at<VWall>(round))->axis = geo::Curve::arc({}, 10, 0, 2);
  const auto spoke = [&](double turn) {
    return Grid::create(document, geo::Curve::line({}, {20 * std::cos(turn), 20 * std::sin(turn), 0}));
  };
  // The spokes are 1 radian apart, which on a radius of 10 is an arc of length 10.
  const ElementId first = spoke(0.25), second = spoke(1.25);
  const geo::Reference arc{{round}, {}};
  const ElementId id = ArcLengthDim::create(document, geo::Curve::arc({}, 11, 0, 1), arc, {{first}, {}}, {{second}, {}},
                                            {});
  const ElementId radius = RadialDim::create(document, arc, {5, 5, 0}, {});
  document.edit(at<ArcLengthDim>(id))->setSegLocked(0, true);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_NEAR(*at<ArcLengthDim>(id).getLength(), 10, 1e-9);
  EXPECT_EQ(at<RadialDim>(radius).getLength(), 10);
  t.start();
  // The first spoke goes from 0.25 to 0.75, so the second has to follow from 1.25 to 1.75 to keep
  // the length.
  document.edit(at<Grid>(first))->transform(geo::Trf::turn({}, {0, 0, 1}, 0.5));
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  const geo::Vec way = at<Grid>(second).line->to();
  EXPECT_NEAR(std::atan2(way.y, way.x), 1.75, 1e-9);
  t.start();
  // Both dimensions refer to the round wall and cannot do without it, so they have to go with it.
  document.remove({round});
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_FALSE(document.find(id));
  EXPECT_FALSE(document.find(radius));
}

namespace {
struct Block : ElementClass<Block, Element> {  // what stands on a sketch
  geo::RepPtr getGeometry() const override {
    // Worked out from the sketch at each call, so the solid has its new size as soon as a line has
    // moved.
    const SketchPlan plan = Sketch::of(*this).getPlan();
    return std::make_shared<const geo::Rep>(geo::Rep{{{geo::extrude(plan.profiles.at(0), {0, 0, 1}, 3)}}});
  }
  bool canBeMoved() const override { return true; }
};
}  // namespace

// Who holds a side of something holds the line that made it: the rest stays, and grows.
TEST_F(Constrained, SidesGoWithTheLinesThatMadeThem) {
  // Registers the class only if it has no descriptor yet, so that the test can run more than once
  // in one process.
  if (!descriptorOf<Block>) addClass<Block>();
  Transaction t(document, "t");
  t.start();
  const ElementId id = make<Block>([](Block&) {});
  const auto& ground = at<SketchPlane>(SketchPlane::on(at<Level>(level)));
  const auto& sketch = at<Sketch>(Sketch::create(at<Block>(id), ground));
  const std::vector<geo::Vec> corners{{0, 0, 0}, {9, 0, 0}, {9, 5, 0}, {0, 5, 0}};
  for (const geo::Curve& c : geo::CurveLoop::polygon(corners).curves) sketch.draw(c);
  grid(12);
  // The second curve leads from (9, 0) to (9, 5). Its tag is what names the side that it makes.
  const geo::Name right{{{}, sketch.getCurves()[1]->tag, 0, geo::Role::side}, {}, {}};
  const ElementId held = LinearDimString::create(document, kAlongX, {{{id}, right}, {{grids[0]}, {}}}, {});
  ASSERT_FALSE(held == ElementId());
  document.edit(at<LinearDimString>(held))->setSegLocked(0, true);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  const auto volume = [&] { return geo::volumeOf(*at<Block>(id).getGeometry()); };
  EXPECT_NEAR(volume(), 9 * 5 * 3, 1e-9);
  t.start();
  // The grid goes from 12 to 16 and the locked distance is 3, so the side moves from 9 to 13. The
  // left side stays at 0, hence 13 * 5 * 3.
  move(0, 4);
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_NEAR(volume(), 13 * 5 * 3, 1e-9);
  t.start();
  // Moved as a whole, the block keeps its volume. Its right side goes from 13 to 14, and the grid
  // has to follow from 16 to 17.
  ElementTransformUtils::moveElements(document, std::vector{id}, XYZ(1, 0, 0));
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_NEAR(volume(), 13 * 5 * 3, 1e-9);
  EXPECT_NEAR(place(0), 17, 1e-9) << "the grid follows the whole";
}

// Each step locks two grids, measures three, removes a dimension or moves grids, chosen at random
// but from a fixed seed, so that a failure can be repeated.
TEST_F(Constrained, AnyHistoryHoldsAndCanBeUndone) {
  std::mt19937 random(5);
  const auto any = [&](int count) { return int(random() % unsigned(count)); };
  Transaction t(document, "t");
  t.start();
  for (int i = 0; i < 12; ++i) grid(any(100) + i * 0.25);
  t.commit();
  std::vector<std::string> states{picture(document)};
  int refused = 0;
  for (int step = 0; step < 400; ++step) {
    t.start();
    const int a = any(12), b = any(12);
    if (any(3) == 0 && a != b) {
      const ElementId id = LinearDimString::create(document, kAlongX, {{{grids[a]}, {}}, {{grids[b]}, {}}}, {});
      document.edit(at<LinearDimString>(id))->setSegLocked(0, true);
    } else if (any(5) == 0 && a != b) {
      const auto d = across({grids[a], grids[b], grids[(a + b) % 12]});
      // From a sum of 12 on, the remainder is a third grid: 7 and 8 give 3. With 0 and 5 it would
      // be 5 again, and such a dimension is not made equal.
      if (a + b > 11 && (a + b) % 12 != a && (a + b) % 12 != b) d->toggleSegmentsEqual();
    } else if (any(2) == 0) {
      std::vector<ElementId> all;
      document.each<LinearDimString>([&](const LinearDimString& e) { all.push_back(e.id()); });
      if (!all.empty()) document.remove({all[std::size_t(any(int(all.size())))]});
    } else {
      move(a, any(20) - 10);
      if (any(4) == 0) move(b, any(20) - 10);
    }
    const std::size_t known = document.undoNames().size();
    refused += t.commit() == TransactionStatus::RolledBack;
    // A step that was refused or changed nothing adds no name to undo, so no state either. That
    // keeps states in line with what can be undone, and the model has to look like the last of
    // them.
    if (document.undoNames().size() > known) states.push_back(picture(document));
    ASSERT_TRUE(picture(document) == states.back()) << step;
    document.each<LinearDimString>([&](const LinearDimString& d) {
      for (int i = 0; i < d.getNumSegs(); ++i) {
        const double now = *d.getPosition(i + 1) - *d.getPosition(i);
        // A segment without a held distance is compared with itself and passes.
        EXPECT_NEAR(now, d.getHeldApart(i).value_or(now), 1e-6);
        EXPECT_NEAR(*d.getSegValue(i), *d.getSegValue(d.equal ? 0 : i), 1e-6);
      }
    });
  }
  // Makes sure that the run was worth something: some steps have to be refused and many have to
  // change the model.
  EXPECT_GT(refused, 5);
  EXPECT_GT(states.size(), 200u);
  // Each undo has to give back the state before it, down to the first, in which there are just the
  // twelve grids without dimensions.
  while (states.size() > 1) {
    states.pop_back();
    ASSERT_TRUE(document.undo());
    ASSERT_TRUE(picture(document) == states.back()) << states.size();
  }
}
