// Sketches, the planes under them, and whatever is made from them.
#include "engine/sketches/Sketch.h"
#include <unistd.h>
#include <filesystem>
#include <random>
#include "engine/datums/Grid.h"
#include "engine/datums/RefPlane.h"
#include "engine/document/FailureMessage.h"
#include "engine/elements/addClasses.h"
#include "engine/elements/Joint.h"
#include "engine/groups/ElementGroup.h"
#include "engine/hosts/HostObj.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/sketches/SketchPlane.h"
#include "engine/solids/make.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;
using geo::Curve, geo::Vec;
using Utils = ElementTransformUtils;

namespace {

// The least that is made from a sketch.
struct Plate : ElementClass<Plate, Element> {
  // regenerate() is const, so what it works out can only be kept in a mutable field. The value is
  // that of the last regeneration and is 0 until the first.
  mutable double area = 0;
  bool canBeMoved() const override { return true; }
  void regenerate(ADocument&) const override {
    area = 0;
    // Asks for the plan anew on each regeneration. An outline that encloses nothing usable makes
    // getPlan() throw, and area is then left at 0, not at its former value.
    for (const geo::Region& r : Sketch::of(*this).getPlan().regions) area += geo::area(r);
  }
};

// The last corner is joined to the first, so a corner must not be given twice.
std::vector<Curve> polygon(const std::vector<Vec>& corners) { return geo::CurveLoop::polygon(corners).curves; }
// Runs counterclockwise from the lower left corner: index 0 is the lower side, 1 the right, 2 the
// upper, 3 the left. The tests pick sides by these indices.
std::vector<Curve> square(double x, double y, double side) {
  return polygon({{x, y, 0}, {x + side, y, 0}, {x + side, y + side, 0}, {x, y + side, 0}});
}
// Without ends the arc closes on itself, so this one curve is a whole loop.
Curve circle(Vec at, double radius) { return Curve::arc({at}, radius).unbound(); }
std::vector<Curve> operator+(std::vector<Curve> a, const std::vector<Curve>& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}

struct Sketches : Model {
  void SetUp() override {
    Model::SetUp();
    // SetUp runs before each test, but the class stays registered for the whole process, so it is
    // added only the first time.
    if (!descriptorOf<Plate>) addClass<Plate>();
  }
  const SketchPlane& ground() { return at<SketchPlane>(SketchPlane::on(at<Level>(level))); }
  // The order matters: a sketch needs its plate, and curves need the sketch. Nothing is
  // regenerated here, so even an outline that does not close is accepted, and area is still 0 on
  // return.
  ElementId plate(const std::vector<Curve>& outline) {
    const ElementId made = make<Plate>([](Plate&) {});
    const auto& sketch = at<Sketch>(Sketch::create(at<Plate>(made), ground()));
    for (const Curve& c : outline) sketch.draw(c);
    return made;
  }
  // The ids come in the order in which the curves were drawn: for a square, sidesOf(...)[1] is its
  // right side.
  std::vector<ElementId> sidesOf(ElementId plate) {
    std::vector<ElementId> ids;
    for (const CurveElem* c : Sketch::of(at<Plate>(plate)).getCurves()) ids.push_back(c->id());
    return ids;
  }
  // Regenerates first, because area would otherwise be that of an earlier outline. The check is an
  // EXPECT since an ASSERT cannot return from a function that gives a value.
  double areaOf(ElementId plate) {
    EXPECT_EQ(document.regenerate(), Err::None);
    return at<Plate>(plate).area;
  }
};

TEST_F(Sketches, EncloseWhatTheirLoopsSay) {
  using Failures = BuiltInFailures::SketchFailures;
  const std::vector<Curve> outer = square(0, 0, 10);
  // From (0, 0) to (2, 0) by way of (1, -1): a half circle of radius 1 below the x axis. With the
  // line between its ends it encloses pi / 2.
  const Curve half = Curve::arc({0, 0, 0}, {2, 0, 0}, {1, -1, 0});
  const struct {
    const char* what;
    std::vector<Curve> drawn;
    // Null where the outline is good; else the one failure that getPlan() has to throw.
    const FailureDefinitionId* failure;
    // Listed from most to fewest. The house in the courtyard gives {2, 1, 1}: the outer square
    // with its hole, the house within the hole as a region of its own, and the square beside.
    std::vector<std::size_t> loops;  // of each region
    // With a height of 1 this equals the area. For the courtyard it is 100 - 9 = 91; for the one
    // with a house, 100 - 25 + 1 + 4 = 80.
    double volume;                   // when all of it is drawn out by 1
  } cases[]{
      {"a square", outer, nullptr, {1}, 100},
      {"a courtyard", outer + square(2, 2, 3), nullptr, {2}, 91},
      {"a house in the courtyard, and one beside",
       outer + square(2, 2, 5) + square(3, 3, 1) + square(20, 0, 2),
       nullptr,
       {2, 1, 1},
       80},
      {"a round hole", outer + std::vector{circle({5, 5, 0}, 2)}, nullptr, {2}, 100 - 4 * geo::kPi},
      {"half a disc", {half, Curve::line({0, 0, 0}, {2, 0, 0})}, nullptr, {1}, geo::kPi / 2},
      {"nothing", {}, &Failures::NoLoopsError, {}, 0},
      {"a side is missing", {outer[0], outer[1], outer[2]}, &Failures::OpenLoopError, {}, 0},
      {"a gap", {outer[0], outer[1], outer[2], Curve::line({0, 10, 0}, {0, 1e-3, 0})}, &Failures::OpenLoopError, {}, 0},
      {"a knot", polygon({{0, 0, 0}, {9, 9, 0}, {9, 0, 0}, {0, 8, 0}}), &Failures::LoopIntersectError, {}, 0},
      {"loops that cross", outer + square(8, 8, 10), &Failures::LoopIntersectError, {}, 0},
      {"loops of one height that cross", outer + square(8, 0, 10), &Failures::LoopIntersectError, {}, 0},
      {"loops with a common side", outer + square(10, 0, 10), &Failures::LoopIntersectError, {}, 0},
      {"loops that touch in a corner", outer + square(10, 10, 10), &Failures::LoopIntersectError, {}, 0},
      {"a corner that touches a side",
       outer + polygon({{0, 5, 0}, {3, 4, 0}, {3, 6, 0}}),
       &Failures::LoopIntersectError,
       {},
       0},
      {"a line drawn twice", {outer[0], outer[0]}, &Failures::LoopIntersectError, {}, 0},
      {"a corner above the plane",
       polygon({{0, 0, 0}, {9, 0, 0}, {9, 9, 1}, {0, 9, 0}}),
       &Failures::InvalidSketchError,
       {},
       0},
  };
  // A fixed seed, so that a failing order comes up again in the next run.
  std::mt19937 random(3);
  for (const auto& c : cases)
    for (int round = 0; round < 10; ++round) {  // whatever order and direction the curves were drawn in
      SCOPED_TRACE(c.what);
      Transaction t(document);
      t.start();
      // A copy, since the case is const and each of its ten rounds starts from the curves as
      // listed.
      std::vector<Curve> drawn = c.drawn;
      std::shuffle(drawn.begin(), drawn.end(), random);
      for (Curve& one : drawn)
        if (random() % 2) one = one.reversed();
      // Outside the try: drawing has to accept a bad outline, and only the plan may refuse it. An
      // ElementFailure from here would not count as the expected one.
      const ElementId made = plate(drawn);
      try {
        // Asked directly, not by way of regenerate(), so the failure arrives as an exception whose
        // id can be compared.
        const SketchPlan plan = Sketch::of(at<Plate>(made)).getPlan();
        ASSERT_FALSE(c.failure);
        std::vector<std::size_t> loops;
        double volume = 0;
        for (const auto& profile : plan.profiles) {
          loops.push_back(profile.size());
          volume += geo::extrude(profile, plan.plane.z(), 1)->mass().volume;
          // The first loop of a profile is its outer one and runs counterclockwise seen from
          // above; the holes after it run clockwise. This must hold although the curves were
          // reversed at random.
          for (std::size_t i = 0; i < profile.size(); ++i) EXPECT_EQ(areaVector(profile[i]).z > 0, i == 0);
        }
        // Sorting through reverse iterators puts the largest first. The order of the regions may
        // depend on the shuffle, so it is not compared.
        std::sort(loops.rbegin(), loops.rend());
        EXPECT_EQ(loops, c.loops);
        EXPECT_NEAR(volume, c.volume, 1e-9);
      } catch (const ElementFailure& x) { EXPECT_TRUE(c.failure && x.id == *c.failure) << x.what(); }
    }
}

// Enough of them that anything quadratic would be felt.
TEST_F(Sketches, MayHaveThousandsOfCurves) {
  // Must be even: the radii alternate, and the last corner has to differ in radius from the first,
  // which it meets.
  constexpr int count = 30'000;
  std::vector<Vec> star;
  for (int i = 0; i < count; ++i) {
    const double angle = 2 * geo::kPi * i / count, radius = i % 2 ? 10'000 : 9'000;
    star.push_back({radius * std::cos(angle), radius * std::sin(angle), 0});
  }
  std::vector<Curve> drawn = polygon(star);
  std::shuffle(drawn.begin(), drawn.end(), std::mt19937(7));
  Transaction t(document);
  t.start();
  const ElementId made = plate(drawn);
  // The star consists of count triangles with sides 9000 and 10000 around the centre. Together
  // they have count / 2 * 9e7 * sin(2 pi / count), which for so many is pi * 9e7 to within about
  // 1e-8 of it.
  EXPECT_NEAR(areaOf(made) / (geo::kPi * 9e7), 1, 1e-6);
  Utils::moveElements(document, std::vector{made}, XYZ(1, 0, 0));
  EXPECT_NEAR(areaOf(made) / (geo::kPi * 9e7), 1, 1e-6);
  // The curves, the sketch and the plate. The plane of the level is not among them.
  EXPECT_EQ(document.remove({made}).size(), std::size_t(count) + 2);
}

TEST_F(Sketches, LiveAsWhatIsMadeFromThem) {
  Transaction t(document);
  t.start();
  const ElementId made = plate(square(0, 0, 10));
  EXPECT_DOUBLE_EQ(areaOf(made), 100);

  // One side moves: those that meet it follow, so it stays closed.
  const std::vector<ElementId> sides = sidesOf(made);
  // The right side goes from x = 10 to x = 15 and the lower and upper sides are stretched to it:
  // 15 * 10 = 150.
  Utils::moveElements(document, std::vector{sides[1]}, XYZ(5, 0, 0));
  EXPECT_DOUBLE_EQ(areaOf(made), 150);
  EXPECT_FALSE(at<CurveElem>(sides[0]).allowsCurve(Curve::line({0, 0, 0}, {9, 0, 1}))) << "out of the plane";

  // A copy has a sketch of its own, whose curves keep their numbers.
  const std::vector<ElementId> copies = Utils::copyElements(document, std::vector{made}, XYZ(0, 0, 7));
  EXPECT_DOUBLE_EQ(areaOf(copies[0]), 150);
  const Sketch& copied = Sketch::of(at<Plate>(copies[0]));
  ASSERT_EQ(copied.getCurves().size(), 4u);
  // The copied curve has an id of its own; the tag is what both have in common.
  EXPECT_EQ(copied.getCurves()[1]->tag, at<CurveElem>(sides[1]).tag);
  EXPECT_NEAR(copied.getCurves()[1]->curve->from().z, 7, 1e-12);
  EXPECT_NEAR(copied.getSketchPlane()->getPlane()->origin.z, 7, 1e-12) << "a plane of its own";
  // Setting a curve through edit() does not take its neighbours along, as moveElements does. This
  // one now ends at y = 1, while the right side still starts at y = 0.
  document.edit(*copied.getCurves()[0])->curve = Curve::line({0, 0, 7}, {15, 1, 7});
  EXPECT_EQ(document.regenerate(), Err::Failed) << "a gap";
  // The broken copy has to go first, or the regeneration within areaOf() would fail for the whole
  // document.
  document.remove({copies[0]});
  EXPECT_DOUBLE_EQ(areaOf(made), 150);

  // The plate, its sketch and four curves.
  EXPECT_EQ(document.remove({made}).size(), 6u);
  EXPECT_FALSE(document.find(sides[0]));
}

// What is drawn on a plane goes where that goes, whatever carries it.
TEST_F(Sketches, FollowTheirPlanes) {
  Transaction t(document);
  t.start();
  const ElementId grid = Grid::create(document, *line(XYZ(0, 0, 0), XYZ(10, 0, 0)));
  // The plane x = 0, upright through the y axis.
  const ElementId plane = RefPlane::create(document, {0, 9, 0}, {0, 0, 0}, {0, 0, 1});
  const ElementId host = wall(10);
  // The faces of the wall are asked for next, and they come from its regenerated shape.
  ASSERT_EQ(document.regenerate(), Err::None);
  const geo::Reference outside = at<HostObj>(host).getFaces(HostObj::Side::Exterior).at(0);
  const auto draw = [&](ElementId on, const XYZ& from, const XYZ& to) -> const CurveElem& {
    return at<CurveElem>(CurveElem::create(at<SketchPlane>(on), *line(from, to), CurveElementType::ModelCurve));
  };
  const CurveElem& onLevel = draw(ground().id(), {1, 1, 0}, {2, 2, 0});
  const CurveElem& onGrid = draw(SketchPlane::on(at<Grid>(grid)), {1, 0, 1}, {2, 0, 3});
  const CurveElem& onPlane = draw(SketchPlane::on(at<RefPlane>(plane)), {0, 1, 1}, {0, 2, 5});
  // The exterior face lies at y = 0.375, so the line must be drawn exactly there.
  const CurveElem& onFace = draw(SketchPlane::on(document, outside), {1, 0.375, 1}, {2, 0.375, 1});
  EXPECT_EQ(SketchPlane::on(at<Level>(level)), ground().id());
  // The second end lies 1 above the level, and a curve has to lie in its plane with its whole
  // length.
  EXPECT_THROW(draw(ground().id(), {0, 0, 0}, {1, 0, 1}), ArgumentException);
  // Regenerates before it looks, since a plane follows its support, and the curve its plane, only
  // then.
  const auto expect = [&](const CurveElem& c, Vec from, Vec to) {
    EXPECT_EQ(document.regenerate(), Err::None);
    EXPECT_TRUE(near(c.curve->from(), from) && near(c.curve->to(), to))
        << c.curve->from().x << " " << c.curve->from().y << " " << c.curve->from().z;
  };
  document.edit(at<Level>(level))->elevation = 4;
  expect(onLevel, {1, 1, 4}, {2, 2, 4});
  Utils::moveElements(document, std::vector{grid}, XYZ(0, 3, 0));
  expect(onGrid, {1, 3, 1}, {2, 3, 3});
  // The plane turns from x = 0 to y = 0, and distances along it are kept: what was at y = 1 and y
  // = 2 is now at x = 1 and x = 2, at the same heights.
  document.edit(at<RefPlane>(plane))->setDirection({1, 0, 0});
  expect(onPlane, {1, 0, 1}, {2, 0, 5});
  Utils::moveElements(document, std::vector{host}, XYZ(0, 2, 0));
  expect(onFace, {1, 2.375, 1 + 0}, {2, 2.375, 1 + 0});

  // Both together: it goes once.
  Utils::moveElements(document, std::vector{grid, onGrid.id()}, XYZ(0, 1, 0));
  expect(onGrid, {1, 4, 1}, {2, 4, 3});
  EXPECT_EQ(onGrid.planeId, SketchPlane::on(at<Grid>(grid)));
  // Alone, it leaves the plane behind.
  Utils::moveElements(document, std::vector{onLevel.id()}, XYZ(0, 0, 1));
  expect(onLevel, {1, 1, 5}, {2, 2, 5});
  document.edit(at<Level>(level))->elevation = 0;
  expect(onLevel, {1, 1, 5}, {2, 2, 5});
  // The support goes, the drawing stays.
  document.remove({grid, host});
  expect(onGrid, {1, 4, 1}, {2, 4, 3});
}

// A storey goes where its level goes, and with it; nobody else is touched. However many stand there, each is renewed
// once.
TEST_F(Sketches, StandOnTheirLevels) {
  ElementId second;
  std::vector<ElementId> below, above;
  // Adds two elements for each count, a plate and a wall along its lower side. They stand 20 apart
  // and are 10 wide, so no two pairs touch.
  const auto furnish = [&](ElementId on, double height, int count, std::vector<ElementId>& all) {
    const auto& plane = at<SketchPlane>(SketchPlane::on(at<Level>(on)));
    for (int i = 0; i < count; ++i) {
      all.push_back(make<Plate>([&](Plate& p) { p.levelId = on; }));
      const auto& sketch = at<Sketch>(Sketch::create(at<Plate>(all.back()), plane));
      // The square is made at height 0 and has to be raised into the plane of its level before it
      // can be drawn.
      for (const Curve& c : square(20 * i, 0, 10)) sketch.draw(c.transformed(geo::Trf::move({0, 0, height})));
      all.push_back(make<VWall>([&](VWall& w) {
        w.axis = line(XYZ(20 * i, 0, height), XYZ(20 * i + 10, 0, height));
        w.typeId = type, w.levelId = on;
      }));
    }
  };
  {
    // Committed by itself, so that each undo below takes back one later change and leaves the
    // storeys standing.
    Transaction t(document, "two storeys");
    t.start();
    second = make<Level>([](Level& l) { l.name = "Upper", l.elevation = 10; });
    furnish(level, 0, 50, below);
    furnish(second, 10, 3000, above);
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  const std::string before = picture(document);
  const auto heightOf = [&](ElementId id) {
    return cast<VWall>(document.find(id)) ? at<VWall>(id).axis->from().z
                                          : Sketch::of(at<Plate>(id)).getCurves()[0]->curve->from().z;
  };
  {
    Transaction t(document, "higher");
    t.start();
    std::uint64_t latest = 0;
    // Read before the level is edited. Whatever the edit renews gets a later stamp, so an element
    // below with a stamp beyond this one was touched without need.
    for (const ElementId id : above) latest = std::max(latest, document.find(id)->changedAt());
    document.edit(at<Level>(second))->elevation = 12;
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
    for (const ElementId id : above) EXPECT_EQ(heightOf(id), 12);
    for (const ElementId id : below) EXPECT_TRUE(heightOf(id) == 0 && document.find(id)->changedAt() <= latest);
  }
  document.undo();
  // Compared within EXPECT_TRUE, so a difference does not print two pictures of thousands of
  // elements.
  EXPECT_TRUE(picture(document) == before);
  {
    Transaction t(document, "one storey less");
    t.start();
    document.remove({second});
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
    for (const ElementId id : above) EXPECT_FALSE(document.find(id));
    for (const ElementId id : below) EXPECT_TRUE(document.find(id));
  }
  document.undo();
  EXPECT_TRUE(picture(document) == before);
}

// Lines that are repeated at several heights have a plane at each, and stay alike.
TEST_F(Sketches, StandInGroups) {
  Transaction t(document);
  t.start();
  const auto draw = [&](const XYZ& to) {
    return CurveElem::create(ground(), *line(XYZ(), to), CurveElementType::ModelCurve);
  };
  const ElementId group = ElementGroup::create(document, std::vector{draw({4, 0, 0}), draw({0, 3, 0})});
  ASSERT_EQ(document.regenerate(), Err::None);
  const auto& type = at<ElementGroupType>(at<ElementGroup>(group).typeId);
  const ElementId above = type.placeGroupAtLocation({0, 0, 9}), beside = type.placeGroupAtLocation({20, 0, 0});
  ASSERT_EQ(document.regenerate(), Err::None);
  const auto member = [&](ElementId group, std::size_t i) -> const CurveElem& {
    return at<CurveElem>(at<ElementGroup>(group).getMemberIds().at(i));
  };
  // One lies at height 9 and the other at 0, so one plane cannot carry both.
  EXPECT_NE(member(above, 0).planeId, member(beside, 0).planeId);
  const auto ends = [&](const CurveElem& c) { return c.curve->to() - c.curve->from(); };
  // Only the member of the upper group is edited, from 4 long to 7. The commit has to carry that
  // to the other two groups.
  document.edit(member(above, 0))
      ->setCurve(geo::Curve::line(member(above, 0).curve->from(), member(above, 0).curve->from() + Vec{7, 0, 0}));
  ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  // The difference of the ends leaves out where each group stands, so all three can be compared
  // with the same vector.
  for (const ElementId g : {group, above, beside}) EXPECT_TRUE(near(ends(member(g, 0)), {7, 0, 0}));
}

TEST_F(Sketches, HavePathsInSpace) {
  Transaction t(document);
  t.start();
  const ElementId user = make<Plate>([](Plate&) {});
  const auto& path = at<Path3d>(Path3d::create(at<Plate>(user)));
  EXPECT_THROW(path.getRows(), ElementFailure) << "there is nothing yet";
  // Drawn neither in order nor in one direction. The three form one row (0, 0, 0), (0, 0, 5), (0,
  // 4, 5), (3, 4, 5), with a length of 5 + 4 + 3 = 12.
  path.draw(Curve::line({0, 0, 5}, {0, 4, 5}));
  path.draw(Curve::line({0, 0, 5}, {0, 0, 0}));
  path.draw(Curve::line({3, 4, 5}, {0, 4, 5}));
  ASSERT_EQ(path.getRows().size(), 1u);
  const geo::CurveLoop row = path.getRows()[0];
  EXPECT_EQ(row.length(), 12);
  for (std::size_t i = 0; i + 1 < row.curves.size(); ++i)
    EXPECT_TRUE(near(row.curves[i].to(), row.curves[i + 1].from()));
  // Leads from a curve of the row back to the one that was drawn. The lengths 5, 4 and 3 all
  // differ, so a wrong match would show.
  EXPECT_EQ(path.findCurve(row.origins[0].curve)->curve->length(), row.curves[0].length());
  // Two lines meet at (0, 4, 5) already. With a third there is no single way on.
  path.draw(Curve::line({0, 4, 5}, {0, 4, 9}));
  EXPECT_THROW(path.getRows(), ElementFailure) << "it forks";
}

// Whatever is drawn, moved, copied, grouped and deleted, undo and redo lead through exactly the same states.
TEST_F(Sketches, UndoRetracesARandomHistory) {
  std::mt19937 random(5);
  // From 0 to n - 1; n must not be 0.
  const auto pick = [&](int n) { return int(random() % unsigned(n)); };
  const auto all = [&](const ARuntimeClass& c) {
    std::vector<ElementId> ids = document.elements().idsOf(c);
    // The index may still list ids of elements that are gone.
    std::erase_if(ids, [&](ElementId id) { return !document.find(id); });
    return ids;
  };
  // The list must not be empty. Plates and lines are not, once there are three plates; groups are
  // checked before use.
  const auto one = [&](const std::vector<ElementId>& ids) { return ids[std::size_t(pick(int(ids.size())))]; };
  int done = 0;
  const auto change = [&] {
    const std::vector<ElementId> plates = all(classOf<Plate>()), groups = all(classOf<ElementGroup>()),
                                 lines = all(classOf<CurveElem>());
    std::vector<ElementId> drawn = lines;  // on their own
    std::erase_if(drawn, [&](ElementId id) { return at<CurveElem>(id).sketchId != ElementId(); });
    // The first square ends at x = 28 at most and the second starts at 90, so they never cross and
    // the plan is good.
    if (plates.size() < 3) return void(plate(square(pick(20), pick(20), 1 + pick(9)) + square(90, pick(5) * 9, 8)));
    if (plates.size() > 25) return void(document.remove({plates[0], plates[1], plates[2], plates[3]}));
    const XYZ by(pick(9) - 4, pick(9) - 4, pick(3) - 1);
    switch (pick(9)) {
      case 0:
        return Utils::moveElements(document, std::vector{one(plates), one(lines)}, by);
      case 1:
        return Utils::moveElements(document, std::vector{one(lines)}, by);
      case 2:
        return void(Utils::copyElements(document, std::vector{one(plates), one(lines)}, by));
      case 3:
        return void(document.edit(at<Level>(level))->elevation = pick(9));
      case 4:
        // A line that belongs to a sketch is not grouped without its plate. Where no other line
        // exists, a second pick of a plate takes its place, which may be the same plate.
        return void(ElementGroup::create(document, std::vector{one(plates), drawn.empty() ? one(plates) : one(drawn)}));
      case 5:
        if (!groups.empty()) Utils::moveElements(document, std::vector{one(groups)}, by);
        return;
      case 6:
        // The level may have been moved by an earlier step, so the line takes its height from the
        // plane as it is now. It cannot shrink to a point: x starts at 3 at most and ends at 5.
        return void(CurveElem::create(
            ground(),
            *line(XYZ(pick(4), pick(4), ground().origin.get_Z()), XYZ(5, 5 + pick(4), ground().origin.get_Z())),
            CurveElementType::ModelCurve));
      case 7:
        return Utils::mirrorElements(document, std::vector{one(plates)}, geo::Frame::onNormal({1, 2, 0}, {1, 0, 0}));
      case 8:
        // The axis is upright, or leans by 45 degrees so that the plate leaves its level.
        return Utils::rotateElements(document, std::vector{one(plates)},
                                     Curve::unboundLine({3, 3, 0}, {0, pick(2) * 1.0, 1}), pick(7));
    }
  };
  std::vector<std::string> states{picture(document)};
  for (int step = 0; step < 150; ++step) {
    Transaction t(document);
    t.start();
    for (int i = pick(4); i >= 0; --i) {
      // Each change has its own, so one that fails is dropped without those before it in the same
      // transaction.
      SubTransaction s(document);
      s.start();
      try {
        change();
        if (document.regenerate() != Err::None) continue;  // a line was torn away
        s.commit();
        ++done;
      } catch (const InvalidOperationException&) {}
    }
    ASSERT_EQ(t.commit(), Tarsil::DB::TransactionStatus::Committed);
    // A transaction in which nothing lasted adds no step to undo. Its picture is left out, or
    // states[i - 1] would no longer be what one undo leads to from states[i].
    if (document.undoNames().size() > states.size()) states.push_back(picture(document));
  }
  // Of about 375 tries, 150 steps with 2.5 on average. If most were refused, the history would
  // prove little.
  EXPECT_GT(done, 200);
  // The process id keeps test runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "sketches-" + std::to_string(getpid()) + ".tarsil";
  ASSERT_EQ(application.saveDocument(document, path), Err::None);
  // The saved document, opened again, has to match the last state too.
  EXPECT_EQ(picture(application.openDocument(path)), states.back());
  std::filesystem::remove(path);
  const std::size_t last = states.size() - 1;
  for (std::size_t i = last; i > 0; --i) {
    ASSERT_TRUE(document.undo());
    ASSERT_EQ(picture(document), states[i - 1]) << i;
  }
  for (std::size_t i = 1; i <= last; ++i) {
    ASSERT_TRUE(document.redo());
    ASSERT_EQ(picture(document), states[i]) << i;
  }
}

}  // namespace
