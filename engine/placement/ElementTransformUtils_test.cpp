/*
 * Tests that moving and copying keep a model consistent, partly on hand-made cases and partly in
 * random trials with fixed seeds, which make a failure repeatable. The random history compares
 * pictures of the whole document through undo, redo and a saved file; the random grid derives from
 * the joints where ends must come to lie, and compares after the move. Two small element classes
 * try placed fields and joints without the rules of walls. Expected positions are taken before a
 * move, because elements are read live from the document.
 */
#include "engine/placement/ElementTransformUtils.h"
#include <unistd.h>
#include <filesystem>
#include <random>
#include <set>
#include "engine/arrays/BaseArray.h"
#include "engine/elements/addClasses.h"
#include "engine/elements/Joint.h"
#include "engine/groups/ElementGroup.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

using Moving = Model;

// Whatever is moved, copied, grouped and arrayed, undo and redo lead through exactly the same states.
TEST_F(Moving, UndoRetracesARandomHistory) {
  std::mt19937 random(11);
  const auto pick = [&](int n) { return int(random() % unsigned(n)); };
  // The index may still list ids whose elements are gone, so these are dropped before one is
  // picked.
  const auto all = [&](const ARuntimeClass& c) {
    std::vector<ElementId> ids = document.elements().idsOf(c);
    std::erase_if(ids, [&](ElementId id) { return !document.find(id); });
    return ids;
  };
  // The list must not be empty, as pick would divide by zero. Hence the checks for groups and
  // arrays below, and the minimum of four walls.
  const auto one = [&](const std::vector<ElementId>& ids) { return ids[std::size_t(pick(int(ids.size())))]; };
  const auto by = [&] { return XYZ(pick(9) - 4, pick(9) - 4, 0); };
  const geo::Curve axis = geo::Curve::unboundLine({3, 3, 0}, {0, 0, 1});
  int done = 0;
  const auto change = [&] {
    using Utils = ElementTransformUtils;
    const std::vector<ElementId> walls = all(classOf<VWall>()), groups = all(classOf<ElementGroup>()),
                                 arrays = all(classOf<BaseArray>());
    // Too few walls: a wall with a door is built instead, so that the history cannot run dry after
    // removals.
    if (walls.size() < 4) return void(door(wall(1 + pick(20)), 1));
    // Both picks may hit the same wall, which also tries lists that name an element twice.
    const Utils::Ids some = std::vector{one(walls), one(walls)};
    // Above 60 walls the step is always a removal, of up to three walls; this keeps copies and
    // arrays from growing without bound.
    switch (walls.size() > 60 ? 9 : pick(10)) {
      case 0:
        return Utils::moveElements(document, some, by());
      case 1:
        return Utils::rotateElements(document, some, axis, pick(7));
      case 2:
        // The normal runs from (0, 1, 0) to (4, 1, 0) and so is never zero.
        return Utils::mirrorElements(document, some, geo::Frame::onNormal({1, 2, 0}, {double(pick(5)), 1, 0}));
      case 3:
        return void(Utils::copyElements(document, some, by()));
      case 4:
        return void(ElementGroup::create(document, some));
      case 5:
        if (!groups.empty()) document.at<ElementGroup>(one(groups)).ungroup();
        return;
      case 6:
        if (!groups.empty()) Utils::moveElements(document, std::vector{one(groups)}, by());
        return;
      case 7:
        return void(Pattern::create(document, some, 2 + pick(3), XYZ(2, 1, 0), ArrayAnchorMember(pick(2))));
      case 8:
        if (!arrays.empty()) document.at<BaseArray>(one(arrays)).changeNumMembers(document, 2 + pick(4));
        return;
      case 9:
        document.remove({one(walls), one(walls), one(walls)});
    }
  };
  std::vector<std::string> states{picture(document)};
  for (int step = 0; step < 150; ++step) {
    Transaction t(document);
    t.start();
    // One to four steps for each transaction, as pick(4) gives 0 to 3 and zero still counts. Each
    // has its own subtransaction, so a refused step takes nothing of the earlier ones with it.
    for (int i = pick(4); i >= 0; --i) {
      SubTransaction s(document);
      s.start();
      try {
        change();
        ASSERT_EQ(document.regenerate(), Err::None);
        s.commit();
        ++done;
      } catch (const InvalidOperationException&) {}  // refused, and rolled back
    }
    ASSERT_EQ(t.commit(), Tarsil::DB::TransactionStatus::Committed);
    // A state is added only when the undo list is longer than the list of states. A round that
    // leaves no undo entry must leave no state, or the indices would no longer match the undo
    // steps below.
    if (document.undoNames().size() > states.size()) states.push_back(picture(document));
  }
  // Between 150 and 600 steps are tried. Were nearly all refused, the comparisons would pass
  // without having shown anything.
  EXPECT_GT(done, 200);
  // The process id keeps test runs that go on at the same time from writing to the same file.
  const std::string path = testing::TempDir() + "moving-" + std::to_string(getpid()) + ".tarsil";
  ASSERT_EQ(application.saveDocument(document, path), Err::None);
  EXPECT_EQ(picture(application.openDocument(path)), states.back());
  std::filesystem::remove(path);
  const std::size_t last = states.size() - 1;
  // Undoing step i must lead to state i - 1, down to the picture taken before the first
  // transaction; redo then climbs the same list.
  for (std::size_t i = last; i > 0; --i) {
    ASSERT_TRUE(document.undo());
    ASSERT_EQ(picture(document), states[i - 1]) << i;
  }
  for (std::size_t i = 1; i <= last; ++i) {
    ASSERT_TRUE(document.redo());
    ASSERT_EQ(picture(document), states[i]) << i;
  }
}

// Fields say where an element stands, at any depth; what lies within it goes along unchanged.
struct Marker : ElementClass<Marker, Element> {
  // The corners, normal and angle are placed in the model and must change. The outline is given
  // within the element, and size has no placement at all, so both must stay as they are.
  FIELD(Arr<XYZ>, corners, {}, Placed::Point);
  FIELD(XYZ, normal, XYZ(1, 0, 0), Placed::Direction);
  FIELD(double, angle, {}, Placed::Angle);
  FIELD(CurvePtr, outline, {}, Placed::Within);
  FIELD(XYZ, size, XYZ(1, 2, 3));
};

TEST_F(Moving, FieldsGoWhereTheirElementGoes) {
  addClass<Marker>();
  Transaction t(document);
  t.start();
  const Marker& marker = at<Marker>(make<Marker>([](Marker& m) {
    m.corners = {XYZ(1, 0, 0), XYZ(2, 0, 5)};
    m.angle = 0.5;
    m.outline = geo::Curve::line({0, 0, 0}, {1, 0, 0});
  }));
  const ElementTransformUtils::Ids ids = std::vector{marker.id()};
  ElementTransformUtils::rotateElements(document, ids, geo::Curve::unboundLine({1, 0, 0}, {0, 0, 1}), geo::kPi / 2);
  // The corner (2, 0, 5) lies 1 east of the axis at x = 1. A quarter turn takes it 1 north of that
  // axis, to (1, 1, 5), at the same height.
  EXPECT_TRUE(marker.corners[1].IsAlmostEqualTo(XYZ(1, 1, 5)));
  EXPECT_TRUE(marker.normal.IsAlmostEqualTo(XYZ(0, 1, 0)));
  EXPECT_NEAR(marker.angle, 0.5 + geo::kPi / 2, 1e-12);
  ElementTransformUtils::mirrorElements(document, ids, geo::Frame::onNormal({0, 0, 0}, {0, 1, 0}));
  // The mirror is the plane y = 0: y changes its sign, and so does the angle, as the sense of
  // turning is reversed.
  EXPECT_TRUE(marker.corners[1].IsAlmostEqualTo(XYZ(1, -1, 5)));
  EXPECT_NEAR(marker.angle, -0.5 - geo::kPi / 2, 1e-12);
  EXPECT_EQ(marker.outline->to(), (geo::Vec{1, 0, 0}));
  EXPECT_TRUE(marker.size.IsAlmostEqualTo(XYZ(1, 2, 3)));
  // This axis lies level, so the turn would tip the marker out of its plane, and is refused.
  EXPECT_THROW(ElementTransformUtils::rotateElements(document, ids, geo::Curve::unboundLine({}, {1, 0, 0}), 1),
               InvalidOperationException);
}

// Whatever says whom it meets stays joined, and goes as far as it may: a rod climbs, where a wall stays on its level.
struct Rod : ElementClass<Rod, Element> {
  FIELD(CurvePtr, line);
  FIELD(ElementId, nextId, {}, Link::Joins);  // starts where this one ends
  // Both sides must tell of the same joint: end 1 names the start of the next rod, and end 0 finds
  // through the link each rod that names this one. The last rod has no next one, hence the check
  // with find.
  Joint getJoint(int end) const override {
    Joint joint;
    if (end && document().find(nextId)) joint.ends.push_back({nextId, 0});
    if (!end)
      for (const Rod* before : document().users<&Rod::nextId>(id())) joint.ends.push_back({before->id(), 1});
    return joint;
  }
};

TEST_F(Moving, WhatIsJoinedStaysJoined) {
  // The class may be registered already when the tests run again in the same process.
  if (!descriptorOf<Rod>) addClass<Rod>();
  Transaction t(document);
  t.start();
  std::vector<const Rod*> rods;  // in a row, ten feet each
  // Built from the far end backwards, because each rod has to name the next one, which must exist
  // by then. Inserting at the front leaves rods[0] at x = 0 and rods[3] at x = 30.
  for (double x = 30; x >= 0; x -= 10)
    rods.insert(rods.begin(), &at<Rod>(make<Rod>([&](Rod& r) {
                  r.line = line(XYZ(x, 0, 0), XYZ(x + 10, 0, 0));
                  if (!rods.empty()) r.nextId = rods[0]->id();
                })));
  document.edit(*rods[0])->pinned = true;
  ElementTransformUtils::moveElements(document, std::vector{rods[1]->id()}, XYZ(0, 2, 3));
  // The second rod goes by (0, 2, 3) as a whole. The first is pinned and keeps its end at (10, 0,
  // 0), though the joint opens. The third lets its start follow to (20, 2, 3) and keeps its far
  // end, so the fourth is not touched.
  const geo::Vec expected[][2] = {
      {{0, 0, 0}, {10, 0, 0}}, {{10, 2, 3}, {20, 2, 3}}, {{20, 2, 3}, {30, 0, 0}}, {{30, 0, 0}, {40, 0, 0}}};
  for (std::size_t i = 0; i < rods.size(); ++i) {
    EXPECT_TRUE(geo::near(rods[i]->line->from(), expected[i][0])) << i;
    EXPECT_TRUE(geo::near(rods[i]->line->to(), expected[i][1])) << i;
  }
}

// Both flats have a partition in one line at the party wall. One of them moves, and takes nothing of the neighbour's.
TEST_F(Moving, APartitionLeavesTheNeighboursWhereItIs) {
  const auto wallOf = [&](const XYZ& from, const XYZ& to) {
    return make<VWall>([&](VWall& w) {
      w.axis = line(from, to);
      w.typeId = type;
      w.levelId = level;
    });
  };
  for (const bool inTwoPieces : {false, true}) {
    Transaction t(document);
    t.start();
    // The party wall runs along x = 0, either in one piece that passes the partitions, or in two
    // that both end at the origin, where the partitions begin.
    const std::vector<ElementId> party = inTwoPieces
                                             ? std::vector{wallOf({0, -20, 0}, {0, 0, 0}), wallOf({0, 20, 0}, {})}
                                             : std::vector{wallOf({0, -20, 0}, {0, 20, 0})};
    const ElementId moved = wallOf({0, 0, 0}, {15, 0, 0}), neighbours = wallOf({-15, 0, 0}, {0, 0, 0});
    std::vector<std::pair<ElementId, CurvePtr>> before;
    for (const ElementId id : party) before.push_back({id, at<VWall>(id).axis});
    before.push_back({neighbours, at<VWall>(neighbours).axis});
    ElementTransformUtils::moveElements(document, std::vector{moved}, {0, 3, 0});
    // The new start at y = 3 still lies on the party wall, in two pieces on the northern one, so
    // nobody has to grow or shrink to meet it.
    EXPECT_TRUE(geo::near(at<VWall>(moved).axis->from(), {0, 3, 0}));
    for (const auto& [id, axis] : before) {
      EXPECT_TRUE(geo::near(at<VWall>(id).axis->from(), axis->from())) << inTwoPieces;
      EXPECT_TRUE(geo::near(at<VWall>(id).axis->to(), axis->to())) << inTwoPieces;
    }
    t.rollBack();
  }
}

// Of walls on a grid, whose ends miss each other by a little, any are moved: the ends of others that met them in a
// corner are there again.
TEST_F(Moving, WhoStaysFollowsItsCorners) {
  std::mt19937 random(5);
  const auto pick = [&](int n) { return int(random() % unsigned(n)); };
  const auto endOf = [&](const CurveEnd& e) {
    const geo::Curve& axis = *at<VWall>(e.elementId).axis;
    return e.number ? axis.to() : axis.from();
  };
  int followed = 0;
  for (int round = 0; round < 200; ++round) {
    Transaction t(document);
    t.start();
    std::vector<ElementId> walls, moved;
    for (int i = 2 + pick(12); i > 0; --i) {
      // Starts lie on a grid of 10 with offsets of 0, 0.1 or 0.2 each way. So walls meet in
      // corners, pass each other, or lie on top of one another, and their ends seldom agree
      // exactly.
      const XYZ from(pick(4) * 10 + pick(3) * 0.1, pick(4) * 10 + pick(3) * 0.1, 0);
      const XYZ way = pick(2) ? XYZ(10, 0, 0) : XYZ(0, 10, 0);
      walls.push_back(make<VWall>([&](VWall& w) {
        w.axis = line(from, from + way);
        w.typeId = type;
        w.levelId = level;
      }));
    }
    for (const ElementId id : walls)
      if (pick(3)) moved.push_back(id);
    // The joints read below have to be current, as the expectations rest on them.
    ASSERT_EQ(document.regenerate(), Err::None);
    const geo::Vec by{2, 1, 0};
    std::vector<std::pair<CurveEnd, geo::Vec>> corners;
    const auto stays = [&](ElementId id) { return std::find(moved.begin(), moved.end(), id) == moved.end(); };
    const auto leavesTwin = [&](ElementId id) {  // that lies where it does: all others stay with that
      return std::ranges::any_of(walls, [&](ElementId other) {
        const geo::Curve &a = *at<VWall>(id).axis, &b = *at<VWall>(other).axis;
        return stays(other) && geo::near(a.from(), b.from()) && geo::near(a.to(), b.to());
      });
    };
    for (const ElementId id : moved)
      for (const int end : {0, 1}) {
        // Holds for the whole wall, so neither of its ends is looked at.
        if (leavesTwin(id)) break;
        const Joint joint = at<VWall>(id).getJoint(end);
        std::set<std::pair<int, bool>> ways;  // north and south, east and west: who goes on in another one holds it
        // Walls run only to the east or to the north, so the number of the end and the direction
        // tell which way one leads from the corner. A wall that arrives from the west is {1,
        // true}, and one that goes on to the east is {0, true}.
        for (const CurveEnd& other : joint.ends)
          if (const geo::Curve& axis = *at<VWall>(other.elementId).axis; stays(other.elementId))
            ways.insert({other.number, axis.to().x - axis.from().x > 1});
        const bool isHeld = std::ranges::any_of(joint.passing, stays) ||
                            std::ranges::any_of(ways, [&](const auto& way) {
                              // The same direction with the opposite end means that two staying
                              // walls lead on into each other. They hold the corner as a passing
                              // wall would.
                              return ways.contains({!way.first, way.second});
                            });
        // Two who stay make a corner of their own: one that leads nowhere leaves it, and a house that was copied.
        const Joint behind = at<VWall>(id).getJoint(1 - end);
        const bool isLoose = behind.ends.empty() && behind.passing.empty() && at<VWall>(id).getEndsBetween().empty();
        const auto leaves = [&](const CurveEnd& other) {
          return !stays(other.elementId) && leavesTwin(other.elementId);
        };
        if (std::ranges::count_if(joint.ends, stays, &CurveEnd::elementId) > 1 &&
            (isLoose || std::ranges::any_of(joint.ends, leaves)))
          continue;
        // The end is read before the move, and its target is stored as a point. Only walls that
        // stay and whose corner is not held are expected to follow.
        for (const CurveEnd& other : joint.ends)
          if (stays(other.elementId) && !isHeld) corners.push_back({other, endOf(other) + by});
      }
    ElementTransformUtils::moveElements(document, moved, {2, 1, 0});
    for (const auto& [end, there] : corners)
      EXPECT_LT(distance(endOf(end), there), 0.5) << "round " << round << ", wall " << end.elementId.get_IntegerValue();
    followed += int(corners.size());
    t.rollBack();
  }
  // Makes sure that the conditions above have not skipped nearly every corner.
  EXPECT_GT(followed, 250);
}
