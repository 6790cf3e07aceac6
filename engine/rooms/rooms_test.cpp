#include <random>
#include "engine/datums/Level.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/testing/testModel.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallPlan.h"
#include "runtime/rounds.h"

using namespace Vantrel::Engine;
using namespace Vantrel::Engine::geo;

namespace {

// Walls on a grid: they meet in corners, end in the middle of others, cross, stop short in a room, stand alone, bend,
// and miss each other by a millimetre.
struct RandomPlan {
  // Only raw values of the generator are used, since the standard fixes those for a seed but
  // leaves its distributions to each library.
  std::mt19937 random;
  // Number of grid lines each way, 10 apart: 8 gives 0 to 70. line() needs at least one, as
  // upTo(0) would divide by zero.
  int size;
  int upTo(int n) { return int(random() % unsigned(n)); }
  WallLine line() {
    const auto coarse = [&] { return upTo(size) * 10 + (upTo(4) ? 0 : 0.0033); };
    WallLine l{{coarse(), coarse()}, {}};
    // From 10 to 40 long; one in five is 4 shorter, so 6, 16, 26 or 36, and ends short of the next
    // grid line.
    const double length = (1 + upTo(4)) * 10 - (upTo(5) ? 0 : 4.0);
    l.to = l.from + (upTo(2) ? Vec2{length, 0} : Vec2{0, length});
    if (upTo(12) == 0) {  // half a circle
      l.bend = {(l.from + l.to) * 0.5, (upTo(2) ? 1 : -1) * length / 2};
    }
    return l;
  }
};

// What is neither wall nor outside belongs to a circuit, and nothing belongs to two.
TEST(Circuits, FillAllThatWallsLeave) {
  for (int round = 0; round < 12; ++round) {
    RandomPlan random{std::mt19937(unsigned(round)), round < 10 ? 8 : 40};
    WallPlan plan;
    const int count = round < 10 ? 30 : 1000;
    for (int i = 1; i <= count; ++i) {
      WallPlace place{ElementId(i)};
      place.line = random.line();
      place.left = 0.25, place.width = 0.5, place.top = 10;
      plan.put(place);
    }
    std::vector<RoomBound> bounds;
    Arrangement covered(kShortCurve);
    for (int i = 1; i <= count; ++i) {
      RoomBound b{.element = ElementId(i), .key = i, .line = plan.find(ElementId(i))->line};
      b.left = {0.25, 0, 0.25, 0}, b.right = {-0.25, 0, -0.25, 0};
      b.ring = plan.coveredAt(ElementId(i), 2, kShortCurve / 5);
      covered.add(b.ring, Arrangement::first);
      bounds.push_back(b);
    }
    // Pointers are taken only now: while bounds still grew, push_back could move its elements.
    std::vector<const RoomBound*> all;
    for (const RoomBound& b : bounds) all.push_back(&b);
    // Walls begin near 390 at most and are up to 40 long, so they lie well inside the frame, and
    // its area is known: 700 times 700, or 490000.
    const Box2 frame{{-100, -100}, {600, 600}};
    double sum = 0, walls = 0, gaps = 0;
    for (const Circuit& c : findCircuits(all, &frame)) {
      if (c.isGap()) continue;
      sum += area(c.region);
      // The region is made of chords, while the boundary keeps its arcs, so the two areas may
      // differ: by 0.3 for a region of 10000.
      const double exact = areaOf(c.getBoundary(BoundaryLocationType::WallFinish, 0)), ofChords = area(c.region);
      EXPECT_NEAR(exact, ofChords, 0.2 + 1e-5 * ofChords);
    }
    for (const Region& r : covered.regions([](int n, int) { return n > 0; })) walls += area(r);
    for (const Region& r : covered.regions([](int n, int) { return n == 0; }))
      if (const double a = area(r); a < 0.5) gaps += a;  // between walls that nearly touch
    // Too little means a place in no circuit, too much one that counts twice.
    EXPECT_NEAR(sum + walls + gaps, 700.0 * 700, 0.5) << round;
  }
}

struct Rooms : Model {
  // A failed ASSERT_EQ leaves only this function, not the test that called it.
  template<class F> void change(F f) {
    Transaction t(document);
    t.start();
    f();
    ASSERT_EQ(t.commit(), TransactionStatus::Committed);
  }
  PlanKey keyOf(ElementId storey) {
    return {RoomKind::Room, storey, AllProjectPhases::getLastPhaseId(document), {}, {}};
  }
  PlanKey key() { return keyOf(level); }
  PlanTopology& plan() { return document.overview<PlanTopologies>().of(key()); }
  ElementId wallAlong(const WallLine& l) {
    const Vec from{l.from.u, l.from.v, 0}, to{l.to.u, l.to.v, 0};
    return make<VWall>([&](VWall& w) {
      w.axis = l.bend.radius ? Curve::arc(from, to, {l.plan(l.length() / 2, 0).u, l.plan(l.length() / 2, 0).v, 0})
                             : Curve::line(from, to);
      w.typeId = type;
      w.levelId = level;
      w.height = 10;
    });
  }
};

// Where walls nearly touch, the order in which they are looked at decides on a millimetre.
void expectSame(const PlanTopology& a, const PlanTopology& b) {
  // Ids may differ between the two, so circuits are matched by the lower corner of their box and
  // by area. The tolerance of 0.02 leaves room for the slip of 0.0033 in RandomPlan; areas may
  // differ by about 0.05 for the smallest and by 0.15 for an area of 100.
  const std::map<int, const Circuit*> all = a.circuits(), others = b.circuits();
  EXPECT_EQ(all.size(), others.size());
  for (const auto& [id, c] : all) {
    const auto isSame = [&c = c](const auto& other) {
      const Vec2 apart = other.second->box.min - c->box.min;
      return std::abs(apart.u) + std::abs(apart.v) < 0.02 &&
             std::abs(area(c->region) - area(other.second->region)) < 0.001 * (50 + area(c->region));
    };
    EXPECT_TRUE(std::any_of(others.begin(), others.end(), isSame))
        << "of " << area(c->region) << " at " << c->box.min.u << ", " << c->box.min.v;
  }
}

// The middle of the box around a triangle lies on its side.
TEST(Circuits, HaveAPlaceThatTouchesNoWall) {
  for (const double high : {10.0, 3.0, 0.3}) {
    Circuit circuit;
    circuit.region.outer = {{{0, 0}}, {{10, 0}}, {{0, high}}};
    circuit.box = {{0, 0}, {10, high}};
    const auto at = findPointIn(circuit);
    ASSERT_TRUE(at);
    // Distance from the long side, on which u / 10 + v / high is 1: for a height of 10, the point
    // (2, 2) gives 0.6 / 0.1414, or 4.24.
    const double fromSide = (1 - at->u / 10 - at->v / high) / std::hypot(1 / 10.0, 1 / high);
    EXPECT_GT(std::min({at->u, at->v, fromSide}), high > 1 ? 1 / 12.0 : 0.05) << high;
  }
}

TEST(Circuits, HaveAPlaceBesideWhatTheyLieAround) {
  Circuit circuit;
  // The outer ring runs counterclockwise and the hole clockwise. The middle of the box, (15, 12),
  // lies in the hole.
  circuit.region = {{{{0, 0}}, {{30, 0}}, {{30, 24}}, {{0, 24}}}, {{{{4, 4}}, {{4, 20}}, {{26, 20}}, {{26, 4}}}}};
  circuit.box = {{0, 0}, {30, 24}};
  const auto at = findPointIn(circuit);
  ASSERT_TRUE(at);
  // Holds only in the strips below and above the hole, for v between 1 and 3 or between 21 and 23.
  // Those run the full 30 across; a point in the strip beside it, such as (2, 12), gives -8 and
  // fails.
  EXPECT_GT(std::min({std::max(4 - at->v, at->v - 20), at->v, 24 - at->v, at->u, 30 - at->u}), 1);
}

// A wall or a line runs right through the place of a room: that stays on one side of it, wherever the building goes.
TEST_F(Rooms, KeepTheirSideOfWhatDividesThem) {
  for (const bool isWall : {true, false}) {
    std::vector<ElementId> all;
    ElementId room;
    change([&] {
      for (const WallLine& l : {WallLine{{0, 0}, {20, 0}}, {{20, 0}, {20, 20}}, {{20, 20}, {0, 20}}, {{0, 20}, {0, 0}}})
        all.push_back(wallAlong(l));
      room = RoomElem::create(document, {.phaseId = AllProjectPhases::getLastPhaseId(document)});
      document.edit(document.at<RoomElem>(room))->placeAt(level, {10, 10});
    });
    change([&] {
      all.push_back(isWall ? wallAlong({{10, 0}, {10, 20}}) : make<CurveElem>([&](CurveElem& line) {
        line.kind = CurveElementType::RoomSeparation;
        line.levelId = level;
        line.curve = Curve::line({10, 0, 0}, {10, 20, 0});
      }));
    });
    all.push_back(room);
    const auto middle = [&] {
      const Circuit* circuit = document.at<RoomElem>(room).getCircuit();
      const Vec2 at = circuit ? (circuit->box.min + circuit->box.max) * 0.5 : Vec2{};
      return Vec{at.u, at.v, 0};
    };
    // Each half has its middle 5 from a dividing wall, or about 4.8 from a line, which has no
    // thickness; undivided, it would be 0.
    EXPECT_GT(std::abs(middle().x - 10), 4);
    for (const Trf& way :
         {Trf::turn({}, {0, 0, 1}, kPi / 2), Trf::turn({}, {0, 0, 1}, kPi), Trf::mirror({{}, {0, 1, 0}, {0, 0, 1}})}) {
      const Vec before = middle();
      change([&] { ElementTransformUtils::transformElements(document, all, way); });
      EXPECT_LT(distance(middle(), way.point(before)), 1e-6);
    }
    change([&] { document.remove(all); });
  }
}

// The end of a wall runs through the place of a room, and rounding says whether it lies in the wall or before it.
TEST_F(Rooms, StayWhereAWallEndsAtTheirPlace) {
  std::vector<ElementId> all;
  std::vector<ElementId> rooms;
  change([&] {
    for (int i = 0; i < 8; ++i) {
      const double x = 50 * i, angle = 0.3 + i;
      // A third of 35 has no exact binary value, so the end of the slanted wall and the place of
      // the room can round differently once they are moved.
      const Vec2 corners[]{{x, 0}, {x + 40, 0}, {x + 40, 30}, {x, 30}}, place{x + 15, 35.0 / 3};
      for (int k = 0; k < 4; ++k) all.push_back(wallAlong({corners[k], corners[(k + 1) % 4]}));
      all.push_back(wallAlong({place + Vec2{std::cos(angle), std::sin(angle)} * 6, place}));
      rooms.push_back(RoomElem::create(document, {.phaseId = AllProjectPhases::getLastPhaseId(document)}));
      document.edit(document.at<RoomElem>(rooms.back()))->placeAt(level, {place.u, place.v});
    }
  });
  all.insert(all.end(), rooms.begin(), rooms.end());
  for (const Trf& way : {Trf::move({5000, 30, 0}), Trf::turn({1000, 0, 0}, {0, 0, 1}, kPi / 2),
                         Trf::move({0.1, 0.7, 0}), Trf::mirror({{2000, 0, 0}, {0, 1, 0}, {0, 0, 1}})}) {
    change([&] { ElementTransformUtils::transformElements(document, all, way); });
    // A house of 40 by 30 measures 39.25 by 29.25 inside, less the 4.5 that the wall standing free
    // in it covers.
    for (const ElementId room : rooms)
      EXPECT_NEAR(document.at<RoomElem>(room).getArea(), 39.25 * 29.25 - 6 * 0.75, 1e-6);
  }
}

// A wall leaves the end of another one, which then meets a third that runs on in it: so a fourth ends elsewhere, which
// neither of them touches, and parts two rooms.
TEST_F(Rooms, HearOfJointsThatMoveAlong) {
  constexpr double kSlip = 0.0033;
  ElementId leaving;
  change([&] {
    const Vec2 corners[]{{50, 120}, {110, 120}, {110, 180}, {50, 180}};
    for (const auto& [from, to] : sidesOf(corners)) wallAlong({from, to});
    wallAlong({{70 + kSlip, 140 + kSlip}, {100 + kSlip, 140 + kSlip}, {{85 + kSlip, 140 + kSlip}, -15}});
    wallAlong({{50, 140}, {76, 140}});
    document.edit(document.at<VWall>(wallAlong({{70, 120}, {70, 150}})))->boundsRooms = false;
    leaving = wallAlong({{70, 150}, {90, 150}});
    wallAlong({{70, 140 + kSlip}, {90, 140 + kSlip}});
    wallAlong({{70 + kSlip, 140}, {70 + kSlip, 180}});
  });
  // Asked before the wall moves: otherwise the plan would be worked out for the first time after
  // the change, and nothing in it could be out of date.
  plan().circuits();
  change([&] { document.edit(document.at<VWall>(leaving))->transform(Trf::move({-10, 0, 0})); });
  PlanTopologies anew(document);
  expectSame(plan(), anew.of(key()));
}

// Whatever is built, moved, deleted or undone: what was worked out around the change is what all of it gives anew.
struct ChangedRooms : Rooms, testing::WithParamInterface<std::array<int, 3>> {};
TEST_P(ChangedRooms, AreRenewedAroundAChange) {
  const auto [size, count, seed] = GetParam();
  RandomPlan random{std::mt19937(unsigned(seed)), size};
  std::vector<ElementId> walls;
  change([&] {
    for (int i = 0; i < count; ++i) walls.push_back(wallAlong(random.line()));
  });
  for (int step = 0; step < Vantrel::rounds(100); ++step) {
    const int what = random.upTo(10);
    if (what == 0) document.undo();
    else if (what == 1) document.redo();
    else
      change([&] {
        const std::size_t at = std::size_t(random.upTo(int(walls.size())));
        const auto* wall = document.find<VWall>(walls[at]);
        // A wall that was removed or undone has its slot in the list filled by a new one. When a
        // wall that still stands is replaced in the list, it stays in the document.
        if (what < 4 || !wall) walls[at] = wallAlong(random.line());
        else if (what < 6) document.remove({walls[at]});
        else if (what == 6) document.edit(*wall)->boundsRooms = !wall->boundsRooms;
        else document.edit(*wall)->transform(Trf::move({10.0 * (random.upTo(3) - 1), 10.0 * (random.upTo(3) - 1), 0}));
      });
    PlanTopologies anew(document);
    expectSame(plan(), anew.of(key()));
    ASSERT_FALSE(HasFailure()) << step;
  }
}

// One building; many that come together and part again; corners that all but touch.
static std::vector<std::array<int, 3>> plansToChange() {
  std::vector<std::array<int, 3>> all{{7, 60, 4}, {16, 170, 1}, {13, 229, 143}, {12, 90, 1122}};
  for (unsigned seed = 1; int(seed) < Vantrel::rounds(1); ++seed) {
    // Size 0 would fail in line(), but only upTo is called on it here.
    RandomPlan random{std::mt19937(seed), 0};
    const int size = 5 + random.upTo(14);
    // The number of walls grows with the area: size 7 and a draw of 4 give 49 * 7 / 14 + 8, or 32.
    // Over all draws there are 13 to 378.
    all.push_back({size, size * size * (3 + random.upTo(14)) / 14 + 8, int(seed)});
  }
  return all;
}
INSTANTIATE_TEST_SUITE_P(, ChangedRooms, testing::ValuesIn(plansToChange()));

// Storeys lie above each other, and each is looked at for the first time when much has happened to it already.
TEST_F(Rooms, OfEachStoreyAreTheirOwn) {
  for (unsigned seed = 0; int(seed) < 3 + Vantrel::rounds(1); ++seed) {
    RandomPlan random{std::mt19937(seed), 6};
    std::vector<ElementId> storeys{level}, elements;
    const auto storey = [&] { return storeys[std::size_t(random.upTo(int(storeys.size())))]; };
    const auto add = [&] {
      const int what = random.upTo(8);
      // Half a unit from the nearest grid line, and so just outside a wall on it, which reaches
      // 0.375 to each side.
      const Vec2 at{random.upTo(60) + 0.5, random.upTo(60) + 0.5};
      if (what == 0) {
        elements.push_back(RoomElem::create(document, {RoomKind::Room, key().phaseId, {}}));
        document.edit(this->at<RoomElem>(elements.back()))->placeAt(storey(), at);
      } else if (what == 1) {
        elements.push_back(make<CurveElem>([&](CurveElem& line) {
          line.kind = CurveElementType::RoomSeparation;
          line.levelId = storey();
          line.curve = Curve::line({at.u, -10, 0}, {at.u, 70, 0});
        }));
      } else {
        WallLine line = random.line();
        line.bend = {};
        elements.push_back(wallAlong(line));
        const Edit<VWall> wall = document.edit(this->at<VWall>(elements.back()));
        wall->levelId = storey();
        // Storeys start 10 apart, so a wall of 25 also stands in the next two above its own.
        if (what == 2) wall->height = 25;
      }
    };
    change([&] {
      for (const double height : {10.0, 20.0, 30.0}) storeys.push_back(Level::create(document, height));
      for (int i = 0; i < 120; ++i) add();
    });
    for (std::size_t step = 0; step < 60; ++step) {
      const int what = random.upTo(8);
      if (what == 0) {
        document.undo();
        // Undo may take back the first change, and the storeys with it; redo brings them back, as
        // the steps that follow need their ids.
        if (!document.find(storeys.back())) document.redo();  // that was all
      } else if (what == 1) document.redo();
      else
        change([&] {
          // May be gone through a removal or an undo; then something new is added instead, unless
          // the draw was to move a level.
          const ElementId id = elements[std::size_t(random.upTo(int(elements.size())))];
          const auto* room = document.find<RoomElem>(id);
          if (what == 2) document.edit(at<Level>(storey()))->elevation += random.upTo(2) ? 3 : -3;
          else if (!document.find(id) || what == 3) add();
          else if (what == 4) document.remove({id});
          else if (room && what == 5) document.edit(*room)->upperOffset = 5 + 10 * random.upTo(3);
          else if (room) document.edit(*room)->placeAt(storey(), {random.upTo(60) + 0.5, 5});
          else document.edit(*document.find(id))->levelId = storey();
        });
      if (const Element* e = document.find(elements[step]); e && step % 10 == 5)  // as after a long day
        for (int i = 0; i < 70'000; ++i) document.overview<PlanTopologies>().changed(*e);
      PlanTopologies anew(document);
      // Steps 0 to 9 compare one storey, 10 to 19 two, and from step 30 on all four: the last one
      // is first compared after thirty steps of change.
      for (std::size_t i = 0; i < std::min(storeys.size(), 1 + step / 10); ++i) {
        const PlanKey k = keyOf(storeys[i]);
        const PlanTopology &own = document.overview<PlanTopologies>().of(k), &other = anew.of(k);
        expectSame(own, other);
        EXPECT_EQ(own.rooms(), other.rooms());
      }
      for (int i = 0; i < 40 && step > 30; ++i) {  // rooms reach through several storeys
        const Vec point{random.upTo(60) + 0.5, random.upTo(60) + 0.5, random.upTo(45) + 0.5};
        // Asks every room in turn, as the plain measure for findRoomAt: of those that hold the
        // point, the one with the highest foot wins.
        const RoomElem* highest = nullptr;
        document.each<RoomElem>([&](const RoomElem& room) {
          if (room.holds(point) && (!highest || room.getFoot() > highest->getFoot())) highest = &room;
        });
        EXPECT_EQ(findRoomAt(document, point, RoomKind::Room, key().phaseId), highest);
      }
      ASSERT_FALSE(HasFailure()) << "seed " << seed << ", step " << step;
    }
    change([&] { document.remove(elements); });
  }
}

// Between two walls that nearly touch is no room. But when the wall at one end goes, the wall at the other end counts,
// however far that is.
TEST_F(Rooms, StayClosedBehindAGap) {
  ElementId between;
  change([&] {
    // Walls are 0.75 thick, so the rows at 0 and 0.8 leave a gap of 0.05 between them, which
    // begins at 5.
    for (const double y : {0.0, 0.8, 20.0})  // in pieces, so that few of them concern the one that goes
      for (double x = y == 0.8 ? 5 : 0; x < 300; x += 60) wallAlong({{x, y}, {std::min(x + 60, 300.0), y}});
    for (const double x : {0.0, 100.0, 300.0}) wallAlong({{x, x == 100 ? 0.8 : 0}, {x, 20}});
    between = wallAlong({{10, 0}, {10, 20}});
    for (int i = 0; i < 40; ++i) wallAlong({{i * 10.0, 50}, {i * 10.0 + 5, 50}});  // so that it is a small change
  });
  // They run from 0 to 10, 10 to 100 and 100 to 300; without the wall at 10 the first two become
  // one.
  EXPECT_EQ(plan().circuits().size(), 3u);
  change([&] { document.remove({between}); });
  EXPECT_EQ(plan().circuits().size(), 2u);
  EXPECT_TRUE(plan().at({5, 10}) && plan().at({5, 10}) == plan().at({15, 10}));
}

// Their points lie in the middle, where people like to build.
TEST_F(Rooms, StayWhereSomebodyBuildsInTheirMiddle) {
  ElementId room;
  change([&] {
    const Vec2 corners[]{{0, 0}, {20, 0}, {20, 10}, {0, 10}};
    for (int i = 0; i < 4; ++i) wallAlong({corners[i], corners[(i + 1) % 4]});
    room = RoomElem::create(document, {RoomKind::Room, key().phaseId, {}});
    document.edit(at<RoomElem>(room))->placeAt(level, {10, 5});
  });
  const double whole = at<RoomElem>(room).getArea();
  ElementId wall;
  change([&] { wall = wallAlong({{10, 2}, {10, 8}}); });  // it stands free
  EXPECT_NEAR(at<RoomElem>(room).getArea(), whole - 6 * 0.75, 1e-6);
  change([&] { document.edit(at<VWall>(wall))->setCurve(Curve::line({10, 0, 0}, {10, 10, 0})); });
  // The whole is 19.25 * 9.25, or 178.0625; less 6.9375 for the wall, each half has 85.5625.
  const double half = (whole - 9.25 * 0.75) / 2;
  EXPECT_NEAR(at<RoomElem>(room).getArea(), half, 1e-6);
  // The point at which the room was placed is inside the wall now, so no circuit is found there.
  EXPECT_FALSE(plan().at({10, 5}));
  change([&] { document.remove({wall}); });
  EXPECT_NEAR(at<RoomElem>(room).getArea(), whole, 1e-6);
}

// An office floor of 3,000 rooms: what one loses, the next one gains. bench_rooms tells what that costs.
TEST_F(Rooms, OfALargeFloorFollowTheirWalls) {
  constexpr int kAcross = 60, kDeep = 50;
  std::vector<ElementId> walls, rooms;
  change([&] {
    for (int x = 0; x <= kAcross; ++x)
      for (int y = 0; y < kDeep; ++y) walls.push_back(wallAlong({{x * 10.0, y * 12.0}, {x * 10.0, y * 12.0 + 12}}));
    for (int y = 0; y <= kDeep; ++y)
      for (int x = 0; x < kAcross; ++x) walls.push_back(wallAlong({{x * 10.0, y * 12.0}, {x * 10.0 + 10, y * 12.0}}));
    for (int x = 0; x < kAcross; ++x)
      for (int y = 0; y < kDeep; ++y) {
        rooms.push_back(RoomElem::create(document, {RoomKind::Room, key().phaseId, {}}));
        document.edit(at<RoomElem>(rooms.back()))->placeAt(level, {x * 10.0 + 5, y * 12.0 + 6});
      }
  });
  const auto sum = [&] {
    double all = 0;
    for (const ElementId r : rooms) all += at<RoomElem>(r).getArea();
    return all;
  };
  EXPECT_EQ(plan().circuits().size(), rooms.size());
  EXPECT_NEAR(sum(), 3000 * 9.25 * 11.25, 1e-4);
  // 1500 / 50 is 30, the wall at x = 300 in the lowest row. Moved by 1, it gives 11.25 to the room
  // on its left and takes as much from the other, so the sum stays.
  for (const int wall : {1500, 1600, 1700}) {
    change([&] { document.edit(at<VWall>(walls[std::size_t(wall)]))->transform(Trf::move({1, 0, 0})); });
    EXPECT_NEAR(sum(), 3000 * 9.25 * 11.25, 1e-4);
  }
}

// Houses in one long street, until a fence makes a garden of what was outside.
TEST_F(Rooms, OfManyHousesAreFound) {
  constexpr int kHouses = 2000;
  std::vector<ElementId> walls;
  const auto build = [&](Vec2 at, Vec2 size) {
    const Vec2 corners[]{at, at + Vec2{size.u, 0}, at + size, at + Vec2{0, size.v}};
    for (int i = 0; i < 4; ++i) walls.push_back(wallAlong({corners[i], corners[(i + 1) % 4]}));
  };
  change([&] {
    for (int i = 0; i < kHouses; ++i) build({i * 40.0, 0}, {20, 20});
  });
  EXPECT_EQ(plan().circuits().size(), std::size_t(kHouses));
  // The first wall of each four is the lower one. Moved down by 1, more than the thickness of
  // 0.75, it lets go of the side walls.
  for (const int house : {500, 1000, 1500})
    change([&] { document.edit(at<VWall>(walls[std::size_t(house) * 4]))->transform(Trf::move({0, -1, 0})); });
  EXPECT_EQ(plan().circuits().size(), std::size_t(kHouses) - 3) << "three of them stand open since their wall moved";

  const auto garden = [&] { return plan().at({2010, -50}); };
  EXPECT_FALSE(garden());
  change([&] { build({1990, -100}, {200, 200}); });
  ASSERT_TRUE(garden());
  // The fence spans 1990 to 2190, around the houses that begin at 2000, 2040, 2080, 2120 and 2160.
  EXPECT_EQ(garden()->region.holes.size(), 5u);
  EXPECT_NEAR(area(garden()->region), 199.25 * 199.25 - 5 * 20.75 * 20.75, 1e-6);
  change([&] { build({2025, -30}, {10, 90}); });  // a shed between two houses, and then a wall from it to the fence
  EXPECT_EQ(garden()->region.holes.size(), 6u);
  // Joined to the fence, the shed belongs to the outer border and is no hole any more.
  change([&] { wallAlong({{2025, 60}, {1990, 60}}); });
  EXPECT_EQ(garden()->region.holes.size(), 5u);
  // The last four in the list are the shed, as the wall that joins it was not put there; the four
  // before are the fence, so this opens the garden at its lower side.
  change([&] { document.remove({walls[walls.size() - 8]}); });
  EXPECT_FALSE(garden());
  // 2000 houses less the three open ones, plus the shed.
  EXPECT_EQ(plan().circuits().size(), std::size_t(kHouses) - 2);
}

}  // namespace
