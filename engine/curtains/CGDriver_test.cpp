/*
 * Drives the grid of a curtain wall through whole transactions and checks what stands in it after
 * each commit. A fixture builds one wall, 20 long and 10 high, with a type whose rules the tests
 * change; lines, panels and mullions then follow from the regeneration. Counts, areas, lengths and
 * volumes are held against numbers worked out by hand, and undo, copy and file against a picture
 * of the whole document. The last test makes random changes, on one wall alone or on one repeated
 * in two groups, and checks the same rules after each.
 */
#include "engine/curtains/CGDriver.h"
#include <random>
#include "engine/arrays/BaseArray.h"
#include "engine/curtains/CurtainGridLine.h"
#include "engine/curtains/CurtainPanel.h"
#include "engine/curtains/CurtainWallType.h"
#include "engine/curtains/Mullion.h"
#include "engine/curtains/systemFamilies.h"
#include "engine/curtains/WallPanel.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/families/Family.h"
#include "engine/groups/ElementGroup.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/make.h"
#include "engine/testing/testModel.h"
#include "runtime/rounds.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

namespace {

// Notes what a commit reports and lets it go on, so a test can look at the warnings afterwards
// without changing the outcome.
struct Listening : IFailuresPreprocessor {
  std::vector<FailureDefinitionId> heard;
  FailureProcessingResult preprocessFailures(FailuresAccessor& failures) override {
    for (const auto& f : failures.getFailureMessages()) heard.push_back(f->getFailureDefinitionId());
    return FailureProcessingResult::Continue;
  }
};

// The common ground of these tests. Elements are edited inside a transaction, and what follows
// from them is there once it has been committed, so checks come after change has returned.
struct Curtains : Model {
  ElementId glass, door, bar, curtainType, host;

  template<class F> void change(F f) {
    // A failed commit stops this helper and shows the last journal entry; the test that called it
    // goes on with its next line.
    Transaction t(document);
    t.start();
    f();
    ASSERT_EQ(t.commit(), TransactionStatus::Committed) << application.journal.back();
  }
  // Commits like change, but with a listener, and returns the ids of the failures in the order in
  // which they came.
  std::vector<FailureDefinitionId> warningsOf(auto f) {
    FailureHandlingOptions options;
    const RefPtr listening(new Listening);
    options.failuresPreprocessor = listening;
    Transaction t(document);
    t.start();
    f();
    EXPECT_EQ(t.commit(options), TransactionStatus::Committed);
    return listening->heard;
  }
  void expectWarning(const FailureDefinitionId& what, auto f) {
    const std::vector<FailureDefinitionId> heard = warningsOf(f);
    // Exactly one: a second warning that nobody expected fails the test as well. The size must
    // hold before the first is read.
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_TRUE(heard[0] == what);
  }
  // A symbol needs a family that gives it its category, so each call makes both and returns the
  // symbol.
  template<class Symbol> ElementId family(BuiltInCategory category) {
    const ElementId id = make<Family>([&](Family& f) { f.category = category; });
    return make<Symbol>([&](Symbol& s) { s.familyId = id; });
  }
  void SetUp() override {  // 20 long, 10 high, without lines
    Model::SetUp();
    change([&] {
      glass = family<SysPanelFamSym>(BuiltInCategory::OST_CurtainWallPanels);
      bar = family<SysMullionFamSym>(BuiltInCategory::OST_CurtainWallMullions);
      door = family<FamilySymbol>(BuiltInCategory::OST_Doors);
      // Just the panel is set. Without spacing and mullions the wall starts as one cell filled
      // with glass.
      curtainType = make<CurtainWallType>([&](CurtainWallType& t) { t.rules.furniture.panel = glass; });
      host = wall(20);
      document.edit(at<VWall>(host))->height = 10;
      document.edit(at<VWall>(host))->typeId = curtainType;
    });
  }
  // Opens the type for an edit, so even reading through it needs a transaction.
  CurtainRules& rules() { return document.edit(at<CurtainWallType>(curtainType))->rules; }
  // The distance along the wall belongs to the upright v lines, the one going up to the level u
  // lines.
  void spread(double along, double up) {
    rules().v = {SpacingRuleLayout::FixedDistance, along, 0};
    rules().u = {SpacingRuleLayout::FixedDistance, up, 0};
  }
  // Sets the same bar for the three places of each direction. An invalid id clears them, and the
  // mullions of the rules go.
  void setBars(ElementId id) { rules().furniture.u = rules().furniture.v = {id, id, id}; }
  void setLength(double length) { document.edit(at<VWall>(host))->axis = line(XYZ(), XYZ(length, 0, 0)); }
  const CGDriver& gridOf(ElementId wall) { return CGDriver::get(at<VWall>(wall), 0); }
  double areaOf(const CGDriver& grid) {
    double area = 0;
    for (const CurtainPanel* p : grid.getPanels()) area += p->getArea();
    return area;
  }
  // Positions of the upright lines from left to right, which is the order that the grid keeps.
  std::vector<double> positions(const CGDriver& grid) {
    std::vector<double> all;
    for (ElementId id : grid.v.order) all.push_back(at<CurtainGridLine>(id).position);
    return all;
  }
};

TEST_F(Curtains, LinesDivideItIntoPanelsThatShareTheirShape) {
  const CGDriver& grid = gridOf(host);
  EXPECT_EQ(grid.getCells().size(), 1u);
  change([&] {
    // Rows of 4, 4 and 2.
    for (const double up : {4.0, 8.0}) grid.addLine(true, {0, 0, up}, false);
    // Drawn out of order on purpose: the grid has to sort them into columns of 5. Three rows by
    // four columns make the 12 cells.
    for (const double along : {15.0, 5.0, 10.0}) grid.addLine(false, {along, 0, 0}, false);
  });
  EXPECT_EQ(grid.getCells().size(), 12u);
  EXPECT_EQ(grid.getPanels().size(), 12u);
  EXPECT_DOUBLE_EQ(areaOf(grid), 200);
  // Panels of equal size are to share one shape, so the set holds one pointer for each size.
  std::set<geo::RepPtr> shapes;
  for (const CurtainPanel* p : grid.getPanels())
    shapes.insert(std::get<geo::Instance>(p->getGeometry()->nodes[0].shape).rep);
  EXPECT_EQ(shapes.size(), 2u);  // 4 and 2 high
  // The panel above the first level line, at the left border: 5 wide, 4 high and a sixth thick.
  EXPECT_NEAR(grid.getPanel(grid.u.order[0], grid.id())->getVolume(), 5 * 4 / 6.0, 1e-9);
  // The transaction is left without a commit when the exception flies, so the refused line leaves
  // no trace.
  EXPECT_THROW(
      {
        Transaction t(document);
        t.start();
        grid.addLine(true, {0, 0, 8}, false);
      },
      ArgumentException);  // there is one
}

TEST_F(Curtains, AnImpossibleLayoutLeavesTheWallAsItWas) {
  change([&] { spread(5, 5); });
  const std::string before = picture(document);
  // Zero, negative, tiny and undefined distances; 0.01 would ask for about 2000 lines on a length
  // of 20. Each commit must fail and leave the picture as it was.
  for (const double distance : {0.0, -1.0, 1e-9, 0.01, std::nan("")}) {
    Transaction t(document);
    t.start();
    spread(distance, 5);
    EXPECT_NE(t.commit(), TransactionStatus::Committed) << distance;
    EXPECT_TRUE(picture(document) == before) << distance;
  }
  // A huge distance is no mistake: the first mark simply lies outside, and no line is laid.
  change([&] { spread(1e200, 5); });  // there is room for none
  EXPECT_EQ(gridOf(host).v.order.size(), 0);
}

// What hands have made of a façade outlives the growth of its wall, an undo, a copy and a file.
TEST_F(Curtains, WhatHandsHaveChangedStays) {
  // Three upright lines and a level one: four columns, two rows, eight panels.
  change([&] { spread(5, 5); });
  const CGDriver& grid = gridOf(host);
  const auto upright = [&](int i) -> const CurtainGridLine& { return at<CurtainGridLine>(grid.v.order[i]); };
  // Names a cell by row and column. The first of each begins at the border, for which the grid's
  // own id stands.
  const auto panel = [&](const CGDriver& g, int row, int column) {
    return g.getPanel(row ? g.u.order[row - 1] : g.id(), column ? g.v.order[column - 1] : g.id());
  };
  const ElementId entrance = panel(grid, 0, 1)->id(), empty = panel(grid, 1, 0)->id(), wide = panel(grid, 1, 1)->id();
  change([&] {
    document.edit(at<CurtainPanel>(entrance))->typeId = door;
    // The line moves from 10 to 11 first, since changeSegment refuses a point that is not on it.
    document.edit(upright(1))->moveTo(11);
    document.remove({empty});
    // Height 8 lies above the level line at 5, so the upper panels on both sides of the line
    // become one.
    grid.changeSegment(upright(1), {11, 0, 8}, true);
  });
  const auto expectHandiwork = [&](const CGDriver& g, int columns) {
    EXPECT_EQ(g.v.order.size(), columns - 1);
    // Two rows make twice as many cells as columns; one was emptied by hand, and one is part of
    // the wide panel.
    EXPECT_EQ(int(g.getPanels().size()), 2 * columns - 2);
    ASSERT_TRUE(panel(g, 0, 1) && panel(g, 1, 1));
    EXPECT_EQ(panel(g, 0, 1)->typeId, door);
    // From 5 to the line that was moved to 11.
    EXPECT_DOUBLE_EQ(panel(g, 0, 1)->getWidth(), 6);
    // From 5 to 15, as the segment at 11 is gone.
    EXPECT_DOUBLE_EQ(panel(g, 1, 1)->getWidth(), 10);  // over two cells
    EXPECT_EQ(panel(g, 1, 0), nullptr);
    EXPECT_EQ(panel(g, 1, 2), nullptr);
  };
  expectHandiwork(grid, 4);
  const std::string before = picture(document);

  // On a length of 31 the lines stand at 5, 11, 15, 20, 25 and 30, which makes seven columns. The
  // moved line and the emptied cell must not be filled up again.
  change([&] { setLength(31); });
  expectHandiwork(grid, 7);
  // Growing must not replace what was there: the ids stay.
  EXPECT_EQ(panel(grid, 0, 1)->id(), entrance);
  EXPECT_EQ(panel(grid, 1, 1)->id(), wide);
  const std::string grown = picture(document);
  document.undo();
  EXPECT_TRUE(picture(document) == before);
  document.redo();
  EXPECT_TRUE(picture(document) == grown);

  ElementId copy;
  // The copy has lines and panels with ids of its own, yet the same handiwork must show in it.
  change([&] { copy = ElementTransformUtils::copyElements(document, std::vector{host}, XYZ(0, 50, 0))[0]; });
  expectHandiwork(gridOf(copy), 7);
  EXPECT_DOUBLE_EQ(gridOf(copy).getPanels()[0]->getLocation().get_Y(), 50);

  ADocument opened(application);
  DocumentFile::openImage(opened, DocumentFile::image(document));
  EXPECT_TRUE(picture(opened) == picture(document));

  // The grid removes itself with what stands in it, and the undo has to bring back lines, gaps and
  // empty places alike.
  change([&] { document.edit(at<VWall>(host))->typeId = type; });  // a plain wall has no grid
  EXPECT_EQ(document.find(entrance), nullptr);
  document.undo();
  expectHandiwork(grid, 7);
}

TEST_F(Curtains, AMovedLineThatFellOutsideIsLaidOutAgain) {
  change([&] { spread(5, 5); });
  const CGDriver& grid = gridOf(host);
  // From 15 to 18. The line keeps the number of its mark.
  change([&] { document.edit(at<CurtainGridLine>(grid.v.order[2]))->moveTo(18); });
  change([&] { setLength(25); });
  // The mark at 15 stays empty because its line stands at 18, while 20 is a new number and gets a
  // line.
  EXPECT_EQ(positions(grid), (std::vector<double>{5, 10, 18, 20}));
  change([&] { setLength(17); });
  // Now 18 lies outside, the number goes back to the layout, and the line is laid at 15 again.
  EXPECT_EQ(positions(grid), (std::vector<double>{5, 10, 15}));
}

TEST_F(Curtains, SaysWhatBecomesOfLines) {
  change([&] { spread(5, 5); });
  const CGDriver& grid = gridOf(host);
  using Lines = BuiltInFailures::CurtainWallFailures;
  change([&] { document.edit(at<CurtainGridLine>(grid.v.order[2]))->moveTo(18); });
  // The line at 18 came from the layout, so it is promised to come back; it stands at 15 from here
  // on.
  expectWarning(Lines::GridlinesOutsideWillBeRedependent, [&] { setLength(17); });
  change([&] { grid.addLine(false, {16, 0, 0}, false); });
  // The line at 16 was drawn and has no number, so it is lost for good. The one at 15 still fits
  // into 15.5.
  expectWarning(Lines::GridOutsideWall, [&] { setLength(15.5); });
  const auto& line = at<CurtainGridLine>(grid.v.order[0]);
  // The level line at 5 cuts this one into two segments. Removing the lower one is no news; the
  // upper one is the last, and then the warning comes.
  change([&] { grid.changeSegment(line, {5, 0, 1}, true); });
  expectWarning(Lines::AllGridSegmentsRemoved, [&] { grid.changeSegment(line, {5, 0, 6}, true); });
  change([&] { grid.addLine(false, {6, 0, 0}, false); });
  // The marks go to 7 and 14. The line that stood at 5 thus jumps over the drawn one at 6, which
  // changes their order.
  expectWarning(Lines::GridOutOfOrder, [&] { rules().v.distance = 7; });
  // The mark now falls on the drawn line at 6, and the line of the layout gives way to it.
  expectWarning(Lines::GridlinesOverlap, [&] { rules().v.distance = 6; });
  // Just the lines at 6 and 12 are left, so this is the one at 12. The mullion is set by hand, not
  // by the rules.
  change([&] { grid.addMullions(at<CurtainGridLine>(grid.v.order[1]), {12, 0, 1}, bar, true); });
  // No mark fits any more, so the line at 12 goes and takes the mullion with it.
  expectWarning(Lines::MullionsWillBeDeleted, [&] { rules().v.distance = 100; });

  using Fillings = BuiltInFailures::CurtainGridFamilyFailures;
  change([&] { setBars(bar); });
  // The lines at 6 and 6.1 leave a tenth between them, less than the width of a bar, so there is
  // no room for the level pieces.
  expectWarning(Fillings::SomeMullionsAreTooShort, [&] { grid.addLine(false, {6.1, 0, 0}, false); });
  // The arc gives the face a bend, and on such a face the lines cannot be turned.
  change([&] { document.edit(at<VWall>(host))->axis = geo::Curve::arc({}, 10, 0, geo::kPi); });
  expectWarning(Lines::CurtainGridFaceCannotBeReparamForGridRotation, [&] { document.edit(grid)->uAngle = 0.3; });
  // The commit goes through, but the angle is set back.
  EXPECT_EQ(grid.uAngle, 0);
  // The drawn lines at 6 and 6.1 cannot be made again by a type, so their loss is announced.
  expectWarning(BuiltInFailures::LooseDimensionFailures::LooseCurtainWallData,
                [&] { document.edit(at<VWall>(host))->typeId = type; });
}

TEST_F(Curtains, WhoLocksALineGivesItBackToTheLayout) {
  change([&] { spread(5, 5); });
  const CGDriver& grid = gridOf(host);
  const CurtainGridLine& middle = at<CurtainGridLine>(grid.v.order[1]);
  // Taking the pin out hands the line over to the user: it stays at 10 whatever the rule says.
  change([&] { document.edit(middle)->pinned = false; });
  change([&] { rules().v.distance = 4; });
  // The marks are 4, 8, 12 and 16. The second belongs to the free line, so 8 stays empty.
  EXPECT_EQ(positions(grid), (std::vector<double>{4, 10, 12, 16}));
  change([&] { document.edit(middle)->pinned = true; });
  // Pinned again, the line obeys the layout and moves from 10 to its mark at 8.
  EXPECT_EQ(positions(grid), (std::vector<double>{4, 8, 12, 16}));
}

// Panels stand on chords, so equal cells of a curved wall have equal panels.
TEST_F(Curtains, CurvedWallsTakeThemToo) {
  change([&] {
    // A sixteenth of the half circle of radius 10, so there are 16 columns; with two rows that
    // makes 32 panels.
    spread(geo::kPi * 10 / 16, 5);
    document.edit(at<VWall>(host))->axis = geo::Curve::arc({}, 10, 0, geo::kPi);
  });
  const CGDriver& grid = gridOf(host);
  EXPECT_EQ(grid.getPanels().size(), 32u);
  // Sixteen chords of 2 * 10 * sin(pi / 32), each 10 high. The area along the arc itself would be
  // larger.
  EXPECT_NEAR(areaOf(grid), 16 * 10 * 2 * 10 * std::sin(geo::kPi / 32), 1e-9);
  const geo::Curve level = *at<CurtainGridLine>(grid.u.order[0]).getFullCurve();
  // Unlike the panels, the level line follows the bend and has the full length of the arc.
  EXPECT_NEAR(level.length(), geo::kPi * 10, 1e-9);
  EXPECT_NEAR(level.from().z, 5, 1e-12);
}

TEST_F(Curtains, AMovedLineConcernsTheCellsBesideItAlone) {
  change([&] {
    spread(0.5, 0.5);
    setBars(bar);
  });
  const CGDriver& grid = gridOf(host);
  // A length of 20 in steps of 0.5 gives 40 columns, and a height of 10 gives 20 rows.
  EXPECT_EQ(grid.getPanels().size(), 40u * 20);
  const std::size_t renewed = document.withFollowers({grid.v.order[20]}).size();  // with the mullions that meet there
  // The line itself, 20 panels on each side, its own 20 mullions and two that end at it on each of
  // 21 levels, with a little to spare: fewer than 109 elements, where there are 800 panels.
  EXPECT_LT(renewed, 1u + 2 * 20 + 3 * 21 + 5);
}

// A gable, and an outline with a notch; lines at any angle. Cells are what the lines leave of the face.
TEST_F(Curtains, SlantedLinesAndBordersLoseNoArea) {
  // A fixed seed, so that a failure can be repeated.
  std::mt19937 random(5);
  const auto any = [&](double from, double to) { return std::uniform_real_distribution<double>(from, to)(random); };
  const std::vector<std::vector<geo::Vec>> outlines{
      {{0, 0, 0}, {20, 0, 0}, {20, 6, 0}, {10, 10, 0}, {0, 6, 0}},
      {{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {14, 10, 0}, {14, 4, 0}, {6, 4, 0}, {6, 10, 0}, {0, 10, 0}}};
  for (const auto& corners : outlines) {
    change([&] {
      // The profile is emptied first and then closed by leading the last corner back to the first.
      const auto edited = document.edit(at<VWall>(host));
      edited->profile = {};
      for (std::size_t i = 0; i < corners.size(); ++i)
        edited->profile.appendOne(geo::Curve::line(corners[i], corners[(i + 1) % corners.size()]));
      spread(3, 3);
      setBars(bar);
    });
    const CGDriver& grid = gridOf(host);
    // The gable has 20 * 6 and a triangle of 20 * 4 / 2, which is 160; the notch takes 8 * 6 out
    // of 200, which leaves 152.
    const double whole = corners.size() == 5 ? 160 : 152;
    EXPECT_NEAR(areaOf(grid), whole, 1e-6);
    for (int round = 0; round < 20; ++round) {
      change([&] {
        document.edit(grid)->uAngle = any(-0.7, 0.7);
        document.edit(grid)->vAngle = any(-0.7, 0.7);
      });
      // The remainder becomes a bool: 0 picks the upright lines, 1 and 2 the level ones.
      const Arr<ElementId>& order = grid.lines(round % 3).order;
      ASSERT_FALSE(order.empty()) << round;
      const auto& some = at<CurtainGridLine>(order[int(random() % unsigned(order.size()))]);
      Transaction t(document);
      t.start();
      try {
        document.edit(some)->moveTo(some.position + any(-1, 1));
        // A line may not pass its neighbour. Such a move is refused and rolled back, and the area
        // below must hold all the same.
        ASSERT_EQ(t.commit(), TransactionStatus::Committed);
      } catch (const InvalidOperationException&) { t.rollBack(); }  // there is a neighbour
      ASSERT_NEAR(areaOf(grid), whole, 1e-3) << round;
      // Nothing is compared here: building the solids of bars cut at odd angles must just not
      // throw.
      for (const Mullion* m : grid.getMullions()) m->getGeometry();
      // The panels are a sixth thick, so the volume also shows whether the solid covers the same
      // region as the area.
      for (const CurtainPanel* p : grid.getPanels()) ASSERT_NEAR(p->getVolume(), p->getArea() / 6, 1e-3) << round;
    }
  }
}

TEST_F(Curtains, PanelsFillTheirCellWhenTheyAreTurned) {
  change([&] {
    const auto edited = document.edit(at<VWall>(host));
    // A triangle, because a rectangle looks the same when it is flipped and would prove nothing.
    const geo::Vec corners[]{{0, 0, 0}, {20, 0, 0}, {0, 10, 0}};
    for (const geo::Curve& c : geo::CurveLoop::polygon(corners).curves) edited->profile.appendOne(c);
  });
  const CurtainPanel& panel = *gridOf(host).getPanels().at(0);
  const auto middle = [&] {
    const geo::RepPtr shape = panel.getGeometry();
    const auto& placed = std::get<geo::Instance>(shape->nodes.at(0).shape);
    // The solid lies in the shared shape in its own coordinates, so its centroid has to be brought
    // into place first.
    return placed.trf.point(std::get<geo::SolidPtr>(placed.rep->nodes.at(0).shape)->mass().centroid);
  };
  const geo::Vec before = middle();
  change([&] { document.edit(panel)->flippedX = true; });
  // If the flip turned the solid without fitting it to the cell again, its centroid would move.
  EXPECT_TRUE(geo::near(middle(), before));
}

TEST_F(Curtains, MullionsFillTheirLinesWithoutOverlap) {
  change([&] {
    setBars(bar);
    spread(5, 5);
  });
  const CGDriver& grid = gridOf(host);
  // Five upright lines in two pieces of 5, which reach over the border; three level ones in four pieces between them.
  const auto lengthOf = [&] {
    double sum = 0;
    for (const Mullion* m : grid.getMullions()) sum += m->getLength();
    return sum;
  };
  // The width of a bar. Upright ones reach half of it over each end of the wall, level ones lose
  // half of it at each end.
  const double wide = 2.0 / 12;
  // Five upright lines of two pieces and three level ones of four: 10 and 12.
  EXPECT_EQ(grid.getMullions().size(), 22u);
  EXPECT_NEAR(lengthOf(), 5 * (10 + wide) + 3 * 4 * (5 - wide), 1e-9);
  change([&] { rules().joint = MullionJoint::LevelThrough; });
  // The roles are exchanged: now three level lines run through, and the ten upright pieces fit in
  // between.
  EXPECT_NEAR(lengthOf(), 3 * (20 + wide) + 5 * 2 * (5 - wide), 1e-9);
  change([&] { rules().joint = MullionJoint::UprightThrough; });

  const auto find = [&](ElementId line, ElementId from) -> const Mullion& {
    for (const Mullion* m : grid.getMullions())
      if (m->edge.line == line && m->edge.from == from) return *m;
    // Thrown since a reference has to be returned; it also ends the test at once.
    throw std::runtime_error("no such mullion");
  };
  const Mullion& level = find(grid.u.order[0], grid.v.order[0]);
  change([&] { document.edit(level)->join(true); });
  // It runs from line to line now and no longer stops at the faces of the upright bars.
  EXPECT_NEAR(level.getLength(), 5, 1e-9);  // its neighbours go on from there
  change([&] { document.edit(level)->join(false); });
  EXPECT_NEAR(level.getLength(), 5 - wide, 1e-9);

  // The upper piece of the line at 10, taken away by hand, which leaves 21.
  change([&] { document.remove({find(grid.v.order[1], grid.u.order[0]).id()}); });
  change([&] { setLength(25); });
  // The line at 20 brings two upright pieces, and the new column one piece on each of three
  // levels.
  EXPECT_EQ(grid.getMullions().size(), 21u + 2 + 3);  // the gap stays
  change([&] { setBars({}); });
  EXPECT_TRUE(grid.getMullions().empty());
}

// Whatever becomes of the outline and of the lines: only hands leave a place empty.
TEST_F(Curtains, BarsStandOnAllOfTheBorder) {
  change([&] {
    setBars(bar);
    spread(5, 5);
  });
  const CGDriver& grid = gridOf(host);
  const auto draw = [&](const std::vector<geo::Vec>& corners) {
    const auto edited = document.edit(at<VWall>(host));
    edited->profile = {};
    for (std::size_t i = 0; i < corners.size(); ++i)
      edited->profile.appendOne(geo::Curve::line(corners[i], corners[(i + 1) % corners.size()]));
  };
  const auto missing = [&] { return int(grid.getEdges().size()) - int(grid.getMullions().size()); };
  ElementId sill;
  // The piece of the lower border that begins at the border itself. Its id is kept to see whether
  // it outlives the changes.
  for (const Mullion* m : grid.getMullions())
    if (m->edge.border == Edge::First && m->edge.isU && m->edge.from == grid.id()) sill = m->id();
  const std::function<void()> changes[]{
      [&] {
        draw({{0, 0, 0}, {20, 0, 0}, {20, 6, 0}, {10, 10, 0}, {0, 6, 0}});
      },
      [&] {
        draw({{20, 0, 0}, {20, 6, 0}, {14, 10, 0}, {0, 6, 0}, {0, 0, 0}});
      },  // drawn from another corner on
      [&] { document.edit(grid)->vAngle = 0.3; },
      [&] { spread(100, 100); },
      [&] { spread(3, 3); },
      [&] {
        draw({{0, 0, 0}, {20, 0, 0}, {20, 10, 0}, {14, 10, 0}, {14, 4, 0}, {6, 4, 0}, {6, 10, 0}, {0, 10, 0}});
      },
      [&] { draw({}); },
  };
  for (const auto& c : changes) {
    change(c);
    // Every commit builds on the one before, so the index in the message tells how far the
    // sequence got.
    EXPECT_EQ(missing(), 0) << &c - changes;
  }
  // The sill was not replaced on the way, although the outline had been drawn from another corner
  // in between.
  EXPECT_TRUE(document.find(sill));
  const auto& upright = at<CurtainGridLine>(grid.v.order[2]);
  // Taken from the segment itself, as the line may lie anywhere after these changes.
  const geo::Vec there = upright.getSegments(false, true)[1].at(0.5).point;
  // The bar goes with its segment and must come back with it. Such a gap is not to be mistaken for
  // one that hands have made in the bars.
  change([&] { grid.changeSegment(upright, there, true); });
  change([&] { grid.changeSegment(upright, there, false); });
  EXPECT_EQ(missing(), 0);
  // This time a bar is deleted by hand. Its place has to stay empty through a longer wall and
  // another outline, so one is missing at the end.
  change([&] { document.remove({sill}); });
  change([&] { setLength(30); });
  change(changes[0]);
  EXPECT_EQ(missing(), 1);
}

// Bars that meet at an angle are cut along each other: nothing is there twice, and no gap is left.
TEST_F(Curtains, BarsTileTheirFrame) {
  // The thickness is read from the symbol, and with the width it turns a volume back into a length
  // of bar.
  const double wide = 2.0 / 12, deep = at<SysMullionFamSym>(bar).thickness;
  const geo::Vec left{0, 6, 0}, right{20, 6, 0}, top{10, 10, 0};
  const auto draw = [&](std::initializer_list<geo::Curve> roof) {
    change([&] {
      setBars(bar);
      const auto edited = document.edit(at<VWall>(host));
      edited->profile = {};
      // Left side, floor and right side are straight and 6 + 20 + 6 = 32 long; the roof closes the
      // outline.
      for (const geo::Curve& c :
           {geo::Curve::line(left, {}), geo::Curve::line({}, {20, 0, 0}), geo::Curve::line({20, 0, 0}, right)})
        edited->profile.appendOne(c);
      for (const geo::Curve& c : roof) edited->profile.appendOne(c);
    });
  };
  const CGDriver& grid = gridOf(host);
  // The volume of all bars as if they were one straight bar. If corners are cut without overlap or
  // gap, this equals the length of the middle lines.
  const auto seen = [&] {
    double sum = 0;
    for (const Mullion* m : grid.getMullions()) sum += m->getVolume() / deep / wide;
    return sum;
  };
  const geo::Curve arch = geo::Curve::arc(right, left, top);
  draw({arch});
  // The tolerance is wide, since straight pieces are a little shorter than the arc.
  EXPECT_NEAR(seen(), 32 + arch.length(), 0.02);  // it consists of straight pieces

  // Each half of the roof rises 4 over 10, about 10.77 long.
  const double slope = std::hypot(10, 4), around = 32 + 2 * slope;
  draw({geo::Curve::line(right, top), geo::Curve::line(top, left)});
  EXPECT_NEAR(seen(), around, 1e-3);
  change([&] {
    // Leans the one upright line, so that it meets the floor and the roof at angles other than
    // square.
    document.edit(grid)->vAngle = 0.3;
    grid.addLine(false, {10, 0, 2}, false);
  });
  const geo::Curve line = *at<CurtainGridLine>(grid.v.order[0]).getFullCurve();
  const geo::Vec way = unit(line.to() - line.from());
  // The leaning bar may not fill what the border already does. At each end that is half a width
  // divided by the sine of the angle between them: way.z at the floor, and the cross product of
  // both directions over the roof's length at the slope.
  const double shared = wide / 2 * (1 / way.z + slope / std::abs(way.z * 10 - way.x * 4));
  EXPECT_NEAR(seen(), around + line.length() - shared, 1e-3);
}

// Where two façades meet, the mullions of both share the corner: no volume is there twice.
TEST_F(Curtains, MullionsShareTheirCorner) {
  constexpr double kHeight = 10, kHalf = 1.0 / 12, kDeep = 1.0 / 6;  // of the bar: half its width, its thickness
  ElementId other;
  // The second wall starts where the first ends and turns off at a right angle.
  change([&] {
    setBars(bar);
    other = make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(20, 0, 0), XYZ(20, 15, 0));
      w.typeId = curtainType, w.levelId = level, w.height = kHeight;
    });
  });
  const auto corner = [&](ElementId wall) -> const Mullion& {
    // The upright bar whose foot lies at the point (20, 0), in whichever wall is asked.
    for (const Mullion* m : gridOf(wall).getMullions())
      if (!m->edge.isU && std::abs(m->getLocation().get_X() - 20) < 1e-6 && std::abs(m->getLocation().get_Y()) < 1e-6)
        return *m;
    throw std::runtime_error("no mullion stands there");
  };
  const auto lengthOf = [](const Mullion& m) { return m.getLength(); };
  // Of a square corner: the triangle on its line, and the strip up to the far side.
  for (const ElementId wall : {host, other})
    EXPECT_NEAR(corner(wall).getVolume(), kHalf * kDeep * lengthOf(corner(wall)), 1e-5);
  // Brings the solid from its shared shape into its place, so that bars of two walls can be
  // compared.
  const auto solidOf = [](const Mullion& m) {
    const geo::RepPtr shape = m.getGeometry();
    const auto& in = std::get<geo::Instance>(shape->nodes[0].shape);
    return std::get<geo::SolidPtr>(in.rep->nodes[0].shape)->transformed(in.trf);
  };
  // The part that both bars fill. It must be empty, and then it may have no faces whose mass could
  // be asked for.
  const geo::SolidPtr shared = combine(*solidOf(corner(host)), std::array{solidOf(corner(other))},
                                       geo::Combine::intersect);
  EXPECT_NEAR(shared->faces() ? shared->mass().volume : 0, 0, 1e-9);
  // The second wall now goes on in line with the first, and one whole bar stands where they meet.
  change([&] { document.edit(at<VWall>(other))->axis = line(XYZ(20, 0, 0), XYZ(40, 0, 0)); });  // one front
  EXPECT_NEAR(corner(host).getVolume(), 2 * kHalf * kDeep * lengthOf(corner(host)), 1e-5);
  // That bar belongs to the first wall, so the second has none there and the search throws.
  EXPECT_THROW(corner(other), std::runtime_error);
  // Alone, the wall keeps its whole bar at the end.
  change([&] { document.remove({other}); });
  EXPECT_NEAR(corner(host).getVolume(), 2 * kHalf * kDeep * lengthOf(corner(host)), 1e-5);
}

// As if it had been drawn in one piece, as long as both are alike and stand in line.
TEST_F(Curtains, AFrontOfTwoWallsHasTheBarsOfOne) {
  // A wall that runs from right to left is flipped, so its outside faces the same way as that of
  // the others.
  const auto front = [&](double from, double to, double y) {
    return make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(from, y, 0), XYZ(to, y, 0));
      w.typeId = curtainType, w.levelId = level, w.height = 10, w.flipped = from > to;
    });
  };
  struct Bars {
    int count = 0;
    double length = 0, volume = 0, glass = 0, door = 0;
  };
  // Sums up over several walls, so that a front of two can be held against a single one.
  const auto barsOf = [&](const std::vector<ElementId>& walls) {
    Bars all;
    for (const ElementId wall : walls) {
      for (const Mullion* m : gridOf(wall).getMullions())
        ++all.count, all.length += m->getLength(), all.volume += m->getVolume();
      for (const CurtainPanel* p : gridOf(wall).getPanels()) (p->typeId == door ? all.door : all.glass) += p->getArea();
    }
    return all;
  };
  const auto expectSame = [&](const std::vector<ElementId>& walls, const std::vector<ElementId>& others,
                              const char* why) {
    const Bars one = barsOf(walls), two = barsOf(others);
    EXPECT_EQ(one.count, two.count) << why;
    EXPECT_NEAR(one.length, two.length, 1e-6) << why;
    EXPECT_NEAR(one.volume, two.volume, 1e-6) << why;
    EXPECT_NEAR(one.glass, two.glass, 1e-6) << why;
    EXPECT_NEAR(one.door, two.door, 1e-6) << why;
  };
  ElementId next, whole, back, first, second;
  change([&] {
    spread(5, 4);
    setBars(bar);
    // next continues the host at y 0, and whole is the same front in one piece. back has the place
    // of next in another row and is drawn the other way.
    next = front(20, 35, 0), whole = front(0, 35, 50), back = front(35, 20, 100);
    // The two halves again, but in separate rows, so that neither has a neighbour.
    first = front(0, 20, 150), second = front(20, 35, 200);  // each for itself
  });
  // A column below zero means the cell at the left border, otherwise the one that begins at that
  // line. It is always in the lowest row.
  const auto putDoor = [&](ElementId wall, int column) {
    const CGDriver& grid = gridOf(wall);
    grid.exchange(*grid.getPanel(grid.id(), column < 0 ? grid.id() : grid.v.order[column]), at<FamilySymbol>(door));
  };
  expectSame({host, next}, {whole}, "drawn");
  // The same place twice: the line with index 3 in the whole front stands at 20, where next
  // begins.
  change([&] { putDoor(next, -1), putDoor(whole, 3); });
  // Ends with the joint that the tests began with, so what follows does not depend on this loop.
  for (const MullionJoint joint : {MullionJoint::LevelThrough, MullionJoint::BorderAndUprightThrough,
                                   MullionJoint::BorderAndLevelThrough, MullionJoint::UprightThrough}) {
    change([&] { rules().joint = joint; });
    expectSame({host, next}, {whole}, "joined otherwise");
  }
  // next carries a door by now, so its counterpart needs one too before they can be compared.
  change([&] { putDoor(second, -1); });
  // Out of line, each wall has to bear the bars at its end itself.
  change([&] { document.edit(at<VWall>(next))->axis = line(XYZ(20, 20, 0), XYZ(35, 20, 0)); });
  expectSame({host, next}, {first, second}, "moved away");
  ASSERT_TRUE(document.undo());
  expectSame({host, next}, {whole}, "undone");
  ADocument opened(application);
  DocumentFile::openImage(opened, DocumentFile::image(document));
  EXPECT_TRUE(picture(opened) == picture(document));
  // One foot lower, the two are no longer one front, and next has as many bars as a wall that
  // stands alone.
  change([&] { document.edit(at<VWall>(next))->height = 9; });
  EXPECT_EQ(gridOf(next).getMullions().size(), gridOf(second).getMullions().size()) << "no longer alike";
  change([&] { document.remove({next}); });
  expectSame({host}, {first}, "alone");
  // Lands where next stood. This wall never got a door, and just the number and the length of the
  // bars are compared.
  change([&] { ElementTransformUtils::moveElements(document, std::vector{back}, XYZ(0, -100, 0)); });
  EXPECT_EQ(barsOf({host, back}).count, barsOf({whole}).count) << "drawn the other way";
  EXPECT_NEAR(barsOf({host, back}).length, barsOf({whole}).length, 1e-6);
}

// Else each place of what is repeated would have other bars.
TEST_F(Curtains, AFrontEndsWhereItsGroupDoes) {
  const auto countBars = [&] {
    int count = 0;
    document.each<Mullion>([&](const Mullion&) { ++count; });
    return count;
  };
  ElementId next, group;
  change([&] {
    setBars(bar);
    spread(5, 5);
  });
  const int alone = countBars();
  // Three walls that touch end to end. As places of one pattern they must not share bars, so each
  // has its full number.
  change([&] { Pattern::create(document, std::vector{host}, 3, XYZ(20, 0, 0), ArrayAnchorMember::Second); });
  EXPECT_EQ(countBars(), 3 * alone);
  ASSERT_TRUE(document.undo());
  change([&] {
    // The same neighbour, but drawn as a wall of its own.
    next = make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(20, 0, 0), XYZ(40, 0, 0));
      w.typeId = curtainType, w.levelId = level, w.height = 10;
    });
  });
  const int front = countBars();
  // Where the walls meet, one upright line of two pieces stands instead of two: 22 and 22 less 2.
  EXPECT_EQ(front, 2 * alone - 2);
  change([&] { group = ElementGroup::create(document, std::vector{host, next}); });
  // The copy begins at 40, just where the group ends, yet no bars are shared across the border of
  // a group.
  change([&] { ElementTransformUtils::copyElements(document, std::vector{group}, XYZ(40, 0, 0)); });
  EXPECT_EQ(countBars(), 2 * front);
  change([&] { ElementTransformUtils::copyElements(document, std::vector{group}, XYZ(0, 50, 0)); });
  EXPECT_EQ(countBars(), 3 * front);
  // The two walls stay one front when their group is gone, and the copy next to them is still in
  // its own, so the count does not change.
  change([&] { at<ElementGroup>(group).ungroup(); });
  EXPECT_EQ(countBars(), 3 * front);
}

TEST_F(Curtains, SaysWhatBecomesOfCorners) {
  ElementId other;
  // Moves the second wall, which alone decides whether the corner holds.
  const auto lead = [&](const XYZ& from, const XYZ& to) { document.edit(at<VWall>(other))->axis = line(from, to); };
  change([&] {
    setBars(bar);
    other = make<VWall>([&](VWall& w) {
      w.axis = line(XYZ(20, 0, 0), XYZ(20, 15, 0));
      w.typeId = curtainType, w.levelId = level, w.height = 10;
    });
  });
  const FailureDefinitionId& lost = BuiltInFailures::CurtainWallFailures::DanglingCurtainWallCorner;
  // Its wall was joined to the other at the corner, which loses its partner.
  expectWarning(lost, [&] { document.remove({other}); });
  document.undo();
  // Two feet further on, the ends no longer touch.
  expectWarning(lost, [&] { lead({22, 0, 0}, {22, 15, 0}); });
  const auto expectNone = [&](auto f) { EXPECT_TRUE(warningsOf(f).empty()); };
  // Coming back to the corner, or changing the length of a wall that stays there, is no loss.
  expectNone([&] { lead({20, 0, 0}, {20, 12, 0}); });
  // Both ends move in one transaction. What counts is where they stand at its end, not between the
  // two edits.
  expectNone([&] {
    lead({25, 0, 0}, {25, 12, 0});
    setLength(25);
  });
  // The walls close to about 18 degrees, too sharp for a corner bar.
  expectWarning(BuiltInFailures::CurtainGridFamilyFailures::CannotCreateCornerMullionDueAngle, [&] {
    lead({25, 0, 0}, {10, 5, 0});
  });
  change([&] { setBars({}); });
  // An even sharper angle, but without bars there is nothing that could fail.
  expectNone([&] { lead({25, 0, 0}, {10, 4, 0}); });  // no bar stands there
  expectNone([&] { document.remove({other}); });
}

// A wall in place of a panel goes with its cell, and a panel can take its place again.
TEST_F(Curtains, WallsFillCellsToo) {
  change([&] { spread(5, 5); });
  const CGDriver& grid = gridOf(host);
  // The cell above the level line, from 5 to 10 along the wall and from 5 to 10 in height.
  const ElementId line = grid.v.order[0], pane = grid.getPanel(grid.u.order[0], line)->id();
  ElementId solid;
  change([&] { solid = grid.exchange(at<CurtainPanel>(pane), at<WallType>(type)); });
  const auto expectBox = [&](double x0, double x1, double z0, double z1) {
    const VWall& wall = at<VWall>(solid);
    // The lesser end is taken, since the wall in the cell may run either way.
    EXPECT_NEAR(std::min(wall.axis->from().x, wall.axis->to().x), x0, 1e-9);
    EXPECT_NEAR(wall.getLength(), x1 - x0, 1e-9);
    EXPECT_NEAR(wall.getFoot(), z0, 1e-9);
    EXPECT_NEAR(wall.getVolume(), (x1 - x0) * (z1 - z0) * wall.getWidth(), 1e-6);
  };
  EXPECT_EQ(document.find(pane), nullptr);
  // One of eight panels has given its cell to the wall.
  EXPECT_EQ(grid.getPanels().size(), 7u);
  expectBox(5, 10, 5, 10);
  // The line on its left and the top of the host both move, so the wall must grow on one side and
  // shrink on another.
  change([&] {
    document.edit(at<CurtainGridLine>(line))->moveTo(4);
    document.edit(at<VWall>(host))->height = 9;
  });
  expectBox(4, 10, 5, 9);
  // Taking the panel type away and giving it back fills seven cells anew, but not the one with the
  // wall.
  change([&] { rules().furniture.panel = {}; });
  change([&] { rules().furniture.panel = glass; });
  EXPECT_EQ(grid.getPanels().size(), 7u);  // its cell is taken
  const std::string before = picture(document);
  ADocument opened(application);
  DocumentFile::openImage(opened, DocumentFile::image(document));
  EXPECT_TRUE(picture(opened) == before);

  change([&] {  // a gable
    const std::vector<geo::Vec> corners{{0, 0, 0}, {20, 0, 0}, {20, 6, 0}, {10, 10, 0}, {0, 6, 0}};
    for (std::size_t i = 0; i < corners.size(); ++i)
      document.edit(at<VWall>(host))
          ->profile.appendOne(geo::Curve::line(corners[i], corners[(i + 1) % corners.size()]));
  });
  // The roof stands at 7.6 over x = 4 and at 10 over x = 10. Above the level line at 5 that leaves
  // 2.6 and 5, over a width of 6.
  EXPECT_NEAR(at<VWall>(solid).getVolume(), 6 * (2.6 + 5) / 2 * at<VWall>(solid).getWidth(), 1e-6);
  document.undo();
  EXPECT_TRUE(picture(document) == before);

  ElementId back;
  // The way back: a door panel takes the cell and the wall is gone.
  change([&] { back = grid.exchange(at<WallPanel>(solid), at<ElementType>(door)); });
  EXPECT_EQ(document.find(solid), nullptr);
  EXPECT_EQ(at<CurtainPanel>(back).typeId, door);
  document.undo();
  EXPECT_TRUE(picture(document) == before);
  // The wall is part of the host's grid and may not outlive it.
  change([&] { document.remove({host}); });
  EXPECT_EQ(document.find(solid), nullptr);
}

// A façade in a group or a row: what rules make follows its wall in each place, and what hands change goes to all.
TEST_F(Curtains, StaysAlikeWhereItIsRepeated) {
  // Both rounds use the same document and type, and the walls of the first round remain.
  for (const bool isRow : {false, true}) {
    SCOPED_TRACE(isRow ? "row" : "group");
    change([&] {
      host = wall(20);
      document.edit(at<VWall>(host))->height = 10;
      document.edit(at<VWall>(host))->typeId = curtainType;
      setBars(bar);
      spread(5, 5);
    });
    ElementId whole;
    change([&] {
      whole = isRow ? Pattern::create(document, std::vector{host}, 2, XYZ(0, 50, 0), ArrayAnchorMember::Second)
                    : ElementGroup::create(document, std::vector{host});
    });
    // A row has made its second member already; a group has to be copied.
    if (!isRow) change([&] { ElementTransformUtils::copyElements(document, std::vector{whole}, XYZ(0, 50, 0)); });
    const CGDriver &grid = gridOf(host), *other = nullptr;
    document.each<CGDriver>([&](const CGDriver& g) {
      // In the second round walls of the first still stand at y 50, so the last grid found there
      // is taken instead of the first.
      if (at<VWall>(g.hostId).axis->from().y == 50 && (isRow || !other)) other = &g;
    });
    ASSERT_TRUE(other);
    // Checks both grids against the same numbers, whichever of them was changed.
    const auto expectAlike = [&](std::vector<double> lines, std::size_t panels, std::size_t mullions) {
      for (const CGDriver* g : {&grid, other}) {
        EXPECT_EQ(positions(*g), lines);
        EXPECT_EQ(g->getPanels().size(), panels);
        EXPECT_EQ(g->getMullions().size(), mullions);
      }
    };
    const auto beyond = [&](const CGDriver& g, int i) { return g.getPanel(g.id(), g.v.order[i]); };
    expectAlike({5, 10, 15}, 8, 22);
    change([&] { spread(4, 5); });
    // Five columns in two rows, and 6 * 2 upright and 3 * 5 level pieces.
    expectAlike({4, 8, 12, 16}, 10, 27);
    change([&] { document.edit(at<CurtainGridLine>(grid.v.order[3]))->moveTo(17); });  // which came later
    expectAlike({4, 8, 12, 17}, 10, 27);
    const std::string before = picture(document);
    // Changed in the copy this time, so the change has to travel back to the first.
    change([&] { document.edit(*beyond(*other, 3))->typeId = door; });
    EXPECT_EQ(beyond(grid, 3)->typeId, door);
    document.undo();
    EXPECT_TRUE(picture(document) == before);
    document.redo();
    // A wall takes the cell from 4 to 8, and a panel fewer is left in both.
    change([&] { grid.exchange(*beyond(grid, 0), at<WallType>(type)); });
    expectAlike({4, 8, 12, 17}, 9, 27);
    EXPECT_EQ(other->getWalls().size(), 1u);
    change([&] { grid.addLine(false, {2, 0, 0}, false); });
    // Six columns make 12 cells, one of them with the wall; 7 * 2 and 3 * 6 pieces make 32.
    expectAlike({2, 4, 8, 12, 17}, 11, 32);
    // The lower segment at 2 takes its bar along, and the two panels beside it become one.
    change([&] { grid.changeSegment(at<CurtainGridLine>(grid.v.order[0]), {2, 0, 1}, true); });
    expectAlike({2, 4, 8, 12, 17}, 10, 31);
    change([&] { document.edit(*other)->v.offset = 0.5; });
    // The marks shift by half, and one at 0.5 comes in. Those at 2 and 17 are held by hands and
    // stay. Of 14 cells one has the wall and one is merged; of 37 bars one is missing with its
    // segment.
    expectAlike({0.5, 2, 4.5, 8.5, 12.5, 17}, 12, 36);
    // Back to offset zero, so the first line stands at 2 again.
    document.undo();
    ADocument opened(application);
    DocumentFile::openImage(opened, DocumentFile::image(document));
    EXPECT_TRUE(picture(opened) == picture(document));
    // Once the row or the group is dissolved, a change must stay with the one wall.
    change([&] {
      if (isRow) document.remove({whole});
      else at<ElementGroup>(whole).ungroup();
    });
    change([&] { document.edit(at<CurtainGridLine>(grid.v.order[0]))->moveTo(3); });
    EXPECT_EQ(positions(grid)[0], 3);
    EXPECT_EQ(positions(*other)[0], 2);
  }
}

// A group that is placed later is like the others, also turned or mirrored.
TEST_F(Curtains, ComesAsItWasChangedWhenPlacedLater) {
  ElementId group;
  change([&] {
    setBars(bar);
    spread(5, 5);
    // The group is made before the changes, so its type has to pick them up for places to come.
    group = ElementGroup::create(document, std::vector{host});
  });
  const CGDriver& grid = gridOf(host);
  change([&] { spread(4, 5); });
  change([&] { document.edit(at<CurtainGridLine>(grid.v.order[3]))->moveTo(17); });
  change([&] { document.edit(*grid.getPanel(grid.id(), grid.v.order[3]))->typeId = door; });
  change([&] { document.remove({grid.getPanel(grid.id(), grid.v.order[1])->id()}); });
  // Compares each grid in the document with the first, and counts them, so that a place that
  // failed to appear is noticed.
  const auto expectAlike = [&](std::size_t count) {
    std::size_t found = 0;
    document.each<CGDriver>([&](const CGDriver& g) {
      ++found;
      EXPECT_EQ(positions(g), positions(grid));
      EXPECT_EQ(g.getPanels().size(), grid.getPanels().size());
      EXPECT_EQ(g.getMullions().size(), grid.getMullions().size());
      const CurtainPanel* last = g.getPanel(g.id(), g.v.order[3]);
      ASSERT_TRUE(last);
      EXPECT_EQ(last->typeId, door);
      EXPECT_FALSE(g.getPanel(g.id(), g.v.order[1]));
    });
    EXPECT_EQ(found, count);
  };
  const auto& type = at<ElementGroupType>(at<ElementGroup>(group).typeId);
  ElementId turned, mirrored;
  // Placed through the type, not copied from a changed wall: what hands did must come from what
  // the type knows.
  change([&] { turned = type.placeGroupAtLocation({0, 100, 0}); });
  expectAlike(2);
  change([&] { mirrored = type.placeGroupAtLocation({0, 200, 0}); });
  change([&] {
    // Turned by one radian and mirrored, while positions are measured along each wall and so must
    // not change.
    ElementTransformUtils::rotateElements(document, std::vector{turned}, geo::Curve::unboundLine({}, {0, 0, 1}), 1);
    ElementTransformUtils::mirrorElements(document, std::vector{mirrored}, geo::Frame::onNormal({}, {1, 0, 0}));
  });
  expectAlike(3);
  // Now a change after the placing has to reach the turned and the mirrored one as well.
  change([&] { document.edit(at<CurtainGridLine>(grid.v.order[0]))->moveTo(3); });
  expectAlike(3);
  // A longer wall also gets a line at 20, the same in each place.
  change([&] { setLength(22); });
  expectAlike(3);
}

// Any changes, each followed by an undo and a redo. Whatever they were: panels never overlap, lines are in order, and
// the file holds the same.
struct CurtainHistories : Curtains, testing::WithParamInterface<bool> {};  // whether its wall is in two groups
// Draws one random change after another and tests the grid after each that went through. With the
// parameter set, a second group must follow the first all the time.
TEST_P(CurtainHistories, KeepTheGridWhole) {
  // The seed can be set from outside to look at other sequences; otherwise it is the same in each
  // run.
  std::mt19937 random(std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 7);
  const auto any = [&](int n) { return int(random() % unsigned(n)); };
  const CGDriver *grid = &gridOf(host), *twin = nullptr;
  if (GetParam()) {
    ElementId group, copy;
    change([&] { group = ElementGroup::create(document, std::vector{host}); });
    change([&] { copy = ElementTransformUtils::copyElements(document, std::vector{group}, XYZ(0, 50, 0))[0]; });
    // There are two grids now, and the one that is not the host's is the twin.
    document.each<CGDriver>([&](const CGDriver& e) {
      if (&e != grid) twin = &e;
    });
  }
  // Null when there is no line in that direction; a change that needs one then does nothing.
  const auto someLine = [&]() -> const CurtainGridLine* {
    const Arr<ElementId>& order = grid->lines(any(2)).order;
    return order.empty() ? nullptr : &at<CurtainGridLine>(order[any(order.size())]);
  };
  const auto somePanel = [&]() -> const CurtainPanel* {
    const auto all = grid->getPanels();
    return all.empty() ? nullptr : all[std::size_t(any(int(all.size())))];
  };
  // The index in this list is printed with each failure, so the kind of change can be told from
  // it.
  const std::function<void()> changes[]{
      [&] { setLength(10 + any(30)); },
      [&] { document.edit(at<VWall>(host))->height = 5 + any(20); },
      [&] { spread(2 + any(6), 2 + any(6)); },
      [&] {
        rules().v = {SpacingRuleLayout::MaximumSpacing, 3.0 + any(4), 0};
      },
      [&] { rules().furniture.panel = any(2) ? glass : door; },
      [&] { setBars(any(2) ? bar : ElementId()); },
      [&] {
        // Often lies on a line or a border, and is then refused with an exception, which the loop
        // below counts.
        grid->addLine(any(2), {any(100) / 10.0, 0, any(100) / 10.0}, any(2));
      },
      [&] {
        // Moves by -1 to 0.9. A neighbour in the way leads to a refusal.
        if (const auto* line = someLine()) document.edit(*line)->moveTo(line->position + any(20) / 10.0 - 1);
      },
      [&] {
        if (const auto* line = someLine()) document.edit(*line)->pinned = any(2);
      },
      [&] {
        if (const auto* line = someLine())
          grid->addMullions(*line, line->getFullCurve()->at(line->getFullCurve()->start()).point, bar, false);
      },
      [&] {
        if (const auto* line = someLine()) document.remove({line->id()});
      },
      [&] {
        if (const auto* line = someLine()) {
          // Removed segments are among them, as otherwise none could be put back.
          const std::vector<geo::Curve> segments = line->getSegments(true, true);
          const geo::Curve& one = segments[std::size_t(any(int(segments.size())))];
          // Two of three times the segment is removed, else restored.
          grid->changeSegment(*line, one.at((one.start() + one.end()) / 2).point, any(3) > 0);
        }
      },
      [&] {
        GridLines& lines = grid->write(any(2));
        lines.justification = CurtainGridAlignType(1 + any(3));
        // From -1 to 1 in steps of a half, so marks also fall before the border.
        lines.offset = any(5) / 2.0 - 1;
      },
      [&] {
        if (const auto* panel = somePanel()) document.edit(*panel)->typeId = door;
      },
      [&] {
        const auto* panel = somePanel();
        const std::vector<const WallPanel*> walls = grid->getWalls();
        // Walls turn into glass or a new wall, so cells change hands in both directions.
        if (any(2) && !walls.empty()) grid->exchange(*walls[0], at<ElementType>(any(2) ? glass : type));
        else if (panel) grid->exchange(*panel, at<ElementType>(type));
      },
      [&] {
        if (const auto* panel = somePanel()) document.remove({panel->id()});
      },
      [&] {
        const auto all = grid->getMullions();
        if (!all.empty()) document.edit(*all[std::size_t(any(int(all.size())))])->join(any(2));
      },
  };
  int refused = 0;
  const int all = rounds(200);
  for (int step = 0; step < all; ++step) {
    const std::string before = picture(document);
    // The length of the undo list tells afterwards whether the commit has recorded a step.
    const std::size_t steps = document.undoNames().size();
    const int kind = any(int(std::size(changes)));
    try {
      Transaction t(document);
      t.start();
      changes[kind]();
      ASSERT_EQ(t.commit(), TransactionStatus::Committed) << step << " " << kind << application.journal.back();
    } catch (const ApplicationException&) {
      // The transaction has ended with its scope, so the next step starts from the state before.
      ++refused;
      continue;
    }
    // An undo here would take back an earlier step, and the comparison with before would be wrong.
    if (document.undoNames().size() == steps) continue;  // it changed nothing
    const std::string after = picture(document);
    // Undo and redo both have to give the exact picture, including ids that the regeneration made.
    ASSERT_TRUE(document.undo());
    ASSERT_TRUE(picture(document) == before) << step << " " << kind;
    ASSERT_TRUE(document.redo());
    ASSERT_TRUE(picture(document) == after) << step << " " << kind;
    // The second group is never changed directly, so whatever is equal here has come through the
    // group.
    if (twin) {
      ASSERT_EQ(positions(*twin), positions(*grid)) << step << " " << kind;
      ASSERT_EQ(twin->u.order.size(), grid->u.order.size()) << step << " " << kind;
      ASSERT_EQ(twin->getPanels().size(), grid->getPanels().size()) << step << " " << kind;
      ASSERT_EQ(twin->getWalls().size(), grid->getWalls().size()) << step << " " << kind;
      ASSERT_EQ(twin->getMullions().size(), grid->getMullions().size()) << step << " " << kind;
      ASSERT_NEAR(areaOf(*twin), areaOf(*grid), 1e-9) << step << " " << kind;
    }
    for (const bool isU : {true, false}) {
      // Starts at 0, so the first line must lie inside the border, and each later one strictly
      // behind the one before.
      double last = 0;
      for (ElementId id : grid->lines(isU).order) {
        ASSERT_GT(at<CurtainGridLine>(id).position, last) << step << " " << kind;
        last = at<CurtainGridLine>(id).position;
      }
      ASSERT_LT(last, grid->getSpan(isU).to);
    }
    for (const CurtainPanel* a : grid->getPanels()) {
      ASSERT_GT(a->getArea(), 0);
      // If two panels claimed one cell, the lookup could give just one of them, and the other
      // would fail here.
      ASSERT_EQ(grid->getPanel(a->cell.u, a->cell.v), a) << step << " " << kind;
    }
    // Overlapping panels would add up to more than the face. Less is fine, since cells may be
    // empty or hold walls.
    ASSERT_LE(areaOf(*grid), grid->getSpan(true).to * grid->getSpan(false).to + 1e-6) << step << " " << kind;
    // Writing and reading a document takes longest, so it is done at every fiftieth step.
    if (step % 50 != 49) continue;
    ADocument opened(application);
    DocumentFile::openImage(opened, DocumentFile::image(document));
    ASSERT_TRUE(picture(opened) == after) << step;
  }
  // If more were refused, the test would pass without having tried much.
  EXPECT_LT(refused, all / 2);
}
// Runs the whole sequence twice, with the wall alone and with it in two groups.
INSTANTIATE_TEST_SUITE_P(AloneAndRepeated, CurtainHistories, testing::Bool());

}  // namespace
