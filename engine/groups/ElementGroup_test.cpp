/*
 * Tests that what stands in several places of one definition, the groups of a type or the
 * positions of a row, stays alike while the model changes. Two tests follow a fixed course with
 * counts worked out beforehand; the third makes a random history of up to 300 transactions, some
 * of them undone and redone. After each committed step it compares the groups of each type with
 * the first of them, and the positions of each row with position 0. Both comparisons go through
 * expectAlike, which carries points from one frame to the other and so does not depend on where a
 * group or position stands.
 */
#include "engine/groups/ElementGroup.h"
#include <random>
#include <set>
#include "engine/arrays/BaseArray.h"
#include "engine/elements/Joint.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

struct Repeats : Model {
  // One generator feeds every choice, so a history that failed can be run again by setting SEED to
  // the same number; without it the seed is 5.
  std::mt19937 random{std::getenv("SEED") ? unsigned(std::atoi(std::getenv("SEED"))) : 5};
  // From 0 to n - 1. As n is a divisor here, it must not be 0, which is why any() looks for an
  // empty list first.
  int pick(int n) { return int(random() % unsigned(n)); }
  template<class E> std::vector<const E*> all() {
    std::vector<const E*> found;
    document.each<E>([&](const E& e) { found.push_back(&e); });
    return found;
  }
  // Null when the document holds none of the class. Nothing is drawn from the generator then, so
  // what exists also decides how the later numbers fall.
  template<class E> const E* any() {
    const auto found = all<E>();
    return found.empty() ? nullptr : found[std::size_t(pick(int(found.size())))];
  }
  ElementId newWall() {
    const XYZ from(pick(400), pick(400), 0);
    const ElementId id = wall(1);
    // At least 2 long, as x grows by 2 to 10 and y by 0 to 8, so the axis has a direction for
    // placeOf to use.
    document.edit(at<VWall>(id))->axis = line(from, from + XYZ(2 + pick(9), pick(9), 0));
    return id;
  }

  static bool meetsNobody(const VWall& wall, int end) {
    const Joint joint = wall.getJoint(end);
    return joint.ends.empty() && joint.passing.empty();
  }
  // Holds for straight walls only: it goes from the start of the axis in a straight line, as far
  // as the door's distance along it.
  geo::Vec placeOf(const Insert& door) {
    const geo::Curve& line = *at<VWall>(door.hostId).axis;
    return line.from() + unit(line.to() - line.from()) * door.along;
  }
  // Whatever stands in two places of one definition is alike, seen from each of them.
  void expectAlike(const Slots& a, const geo::Trf& aFrame, const Slots& b, const geo::Trf& bFrame, const char* what) {
    // Out of the frame of a, then into that of b. With frames that only move, by 10 and by 50, a
    // point at 12 goes to 2 and then to 52.
    const geo::Trf way = bFrame * *aFrame.inverse();
    EXPECT_EQ(a.size(), b.size()) << what;
    // Lists of unlike length have failed just above; the loop ends with the shorter one, so that
    // it reads no slot that is not there.
    for (int i = 0; i < a.size() && i < b.size(); ++i) {
      const auto *door = document.find<Insert>(a[i].id), *other = document.find<Insert>(b[i].id);
      if (door && other) { EXPECT_TRUE(geo::near(way.point(placeOf(*door)), placeOf(*other), 1e-4)) << what << i; }
      const auto *row = document.find<Pattern>(a[i].id), *same = document.find<Pattern>(b[i].id);
      if (row && same) {
        EXPECT_EQ(row->getNumMembers(), same->getNumMembers()) << what;
        EXPECT_EQ(row->getMemberIds().size(), same->getMemberIds().size()) << what;
      }
      const auto *first = document.find<VWall>(a[i].id), *second = document.find<VWall>(b[i].id);
      if (!first || !second) continue;
      EXPECT_EQ(first->height, second->height) << what;
      for (const int end : {0, 1}) {  // where one of them meets a neighbour, it may be longer or shorter
        const geo::Vec at = way.point(end ? first->axis->to() : first->axis->from());
        // Measured to the endless line, so a wall that was trimmed or extended at a corner still
        // passes while it keeps its direction and place.
        EXPECT_LT(second->axis->unbound().closest(at).distance, 1e-4) << what << i;
        // Only where both ends are free must the end points agree as well.
        if (meetsNobody(*first, end) && meetsNobody(*second, end)) {
          EXPECT_TRUE(geo::near(at, end ? second->axis->to() : second->axis->from(), 1e-4)) << what << i;
        }
      }
    }
  }
};

// A group may hold several walls of a row: a door that moves from one to the other leaves the first, and all others get
// it where it stands now.
TEST_F(Repeats, ADoorThatMovesAlongARowIsThereOnce) {
  // ASSERT_EQ leaves this lambda alone, not the test: after a failed commit the lines that follow
  // still run.
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    ASSERT_EQ(t.commit(), Tarsil::DB::TransactionStatus::Committed);
  };
  ElementId row, moved;
  // Three walls at y = 0, 40 and 80. The first two are grouped below, so one group holds two
  // positions of the same row.
  change([&] { row = Pattern::create(document, std::vector{wall(10)}, 3, XYZ(0, 40, 0), ArrayAnchorMember::Second); });
  const auto walls = at<Pattern>(row).getMemberIds();
  change([&] { ElementGroup::create(document, std::vector{walls[0], walls[1]}); });
  change([&] { moved = door(walls[0], 2); });
  // From wall 0 at 2 to wall 1 at 7: 40 across to the next wall, 5 along it.
  change([&] { ElementTransformUtils::moveElements(document, std::vector{moved}, XYZ(5, 40, 0)); });
  EXPECT_EQ(at<Insert>(moved).hostId, walls[1]);
  for (int i = 0; i < 3; ++i) {
    std::vector<double> places;
    for (const Insert* e : document.users<&Insert::hostId>(walls[std::size_t(i)])) places.push_back(e->along);
    std::sort(places.begin(), places.end());
    // The first door at 2 had been repeated in all three walls. The one in wall 0 has left, while
    // walls 1 and 2 keep theirs; the new place at 7 is then repeated in each wall. So wall 0 has 7
    // alone, the others 2 and 7.
    EXPECT_EQ(places, i == 0 ? std::vector{7.0} : (std::vector{2.0, 7.0})) << "wall " << i;
    for (const Slot& s : at<Pattern>(row).positions[i].slots)
      if (const auto* e = document.find<Insert>(s.id)) { EXPECT_EQ(e->hostId, walls[std::size_t(i)]); }
  }
}

TEST_F(Repeats, AGroupInARowTakesAnotherTypeInAllPositions) {
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    ASSERT_EQ(t.commit(), Tarsil::DB::TransactionStatus::Committed);
  };
  ElementId pair, row, single;
  change([&] {
    pair = ElementGroup::create(document, std::vector{newWall(), newWall()});
    row = Pattern::create(document, std::vector{pair}, 3, XYZ(0, 400, 0), ArrayAnchorMember::Second);
    single = ElementGroup::create(document, std::vector{newWall()});
  });
  const auto& type = at<ElementGroupType>(at<ElementGroup>(single).typeId);
  change([&] { type.applyTo(at<ElementGroup>(pair)); });
  // Before, there were 3 times 2 walls in the row and 1 in the single group. With the type of one
  // wall in all three positions, 3 + 1 are left.
  EXPECT_EQ(all<VWall>().size(), 4u);
  for (const ElementId id : at<Pattern>(row).getMemberIds()) {
    EXPECT_EQ(at<ElementGroup>(id).typeId, type.id());
    EXPECT_EQ(at<ElementGroup>(id).getMemberIds().size(), 1u);
  }
  ElementId outer;
  change([&] { outer = ElementGroup::create(document, std::vector{row, newWall()}); });
  change([&] {
    // The outer group holds the row and the row holds the pair, so the outer type would come to
    // stand inside itself. The refusal is caught here, and the transaction around it must still
    // commit.
    EXPECT_THROW(at<ElementGroupType>(at<ElementGroup>(outer).typeId).applyTo(at<ElementGroup>(pair)),
                 InvalidOperationException);
  });
}

TEST_F(Repeats, StayAlikeInARandomHistory) {
  const auto by = [&] { return XYZ(pick(9) - 4, pick(9) - 4, 0); };
  // One random change. It looks up its elements anew at each call, as those of an earlier call may
  // have been removed or rolled back since.
  const auto change = [&] {
    using Utils = ElementTransformUtils;
    const auto* group = any<ElementGroup>();
    const auto* array = any<Pattern>();
    const auto* wall = any<VWall>();
    const std::size_t walls = all<VWall>().size();
    // Until there are 12 walls, a step only adds one. That also makes sure that the wall drawn
    // above is not null in the cases below, which use it unasked.
    if (walls < 12) {
      const ElementId made = newWall();
      if (pick(2)) door(made, 1);
      return;
    }
    // Beyond 150 walls only cases 0 to 8 are drawn. None of them makes a wall, so the model stops
    // growing.
    switch (pick(walls > 150 ? 9 : 18)) {
      case 0:
      case 1:
        return Utils::moveElements(document, std::vector{wall->id()}, by());
      case 2:
        // One time in three a door is added. Of the other times, a third moves an instance to this
        // wall, if there is one, and the rest sets a height from 5 to 13.
        if (pick(3) == 0) return void(door(wall->id(), 1));
        if (const auto* moved = any<FamilyInstance>(); moved && pick(3) == 0)
          return void(document.edit(*moved)->hostId = wall->id());
        return void(document.edit(*wall)->height = 5 + pick(9));
      case 3:
        if (group) Utils::moveElements(document, std::vector{group->id()}, by());
        return;
      case 4:
        if (group)
          Utils::rotateElements(document, std::vector{group->id()}, geo::Curve::unboundLine({9, 9, 0}, {0, 0, 1}), 1);
        return;
      case 5:
        if (group)
          Utils::mirrorElements(document, std::vector{group->id()}, geo::Frame::onNormal({1, 2, 0}, {2, 1, 0}));
        return;
      case 6:
        if (array) Utils::moveElements(document, std::vector{array->id()}, by());
        return;
      case 7:
        return void(document.remove({wall->id()}));
      case 8:
        if (group && pick(2)) group->ungroup();
        return;
      case 9:
        // Only a wall that is in no group yet is put into a new one; cases 13 and 14 ask the same
        // of groups and arrays.
        if (wall->groupId == ElementId()) ElementGroup::create(document, std::vector{wall->id(), newWall()});
        return;
      case 10:
        if (const auto* type = any<ElementGroupType>()) type->placeGroupAtLocation(XYZ(pick(400), pick(400), 0));
        return;
      case 11:
        if (group && pick(2))
          return void(Pattern::create(document, std::vector{group->id()}, 3, XYZ(40, 0, 0), ArrayAnchorMember::Second));
        return void(Pattern::create(document, std::vector{newWall()}, 3, XYZ(0, 40, 0), ArrayAnchorMember::Second));
      case 12:
        if (array) array->changeNumMembers(document, 2 + pick(3));
        return;
      case 13:  // a group in a group
        if (group && group->groupId == ElementId()) ElementGroup::create(document, std::vector{group->id(), newWall()});
        return;
      case 14:  // an array in a group
        if (array && array->groupId == ElementId()) ElementGroup::create(document, std::vector{array->id(), newWall()});
        return;
      case 15:
        if (group) Utils::copyElements(document, std::vector{pick(2) || !array ? group->id() : array->id()}, by());
        return;
      case 16:
        if (group && pick(2)) document.remove({pick(2) || !array ? group->id() : array->id()});
        return;
      case 17:
        // Where there is a group there is its type, too, so any() finds one. It may be a type that
        // holds this very group.
        if (group) any<ElementGroupType>()->applyTo(*group);
        // Such a nesting shows when the model is regenerated. The throw takes the step to the
        // catch in the loop, which gives it up as a whole.
        if (document.regenerate() != Err::None) throw InvalidOperationException("It would stand in itself.");
    }
  };
  int done = 0;
  // Ends at the first failure, since later steps would only repeat it in a model that is already
  // wrong.
  for (int step = 0; step < 300 && !HasFailure(); ++step) {
    SCOPED_TRACE(step);
    // Declared outside of the try, so that continue leaves its scope while it is still
    // uncommitted.
    Transaction t(document);
    t.start();
    try {
      if (pick(6) == 0) {  // what is tried and taken back leaves nothing behind
        SubTransaction trial(document);
        trial.start();
        change();
        // Regenerated before it is taken back, so that the repeats have followed the change and
        // must be undone with it.
        document.regenerate();
        trial.rollBack();
      }
      change();
    } catch (const InvalidOperationException&) { continue; }  // refused, and rolled back
    ASSERT_EQ(t.commit(), Tarsil::DB::TransactionStatus::Committed) << application.journal.back();
    ++done;
    if (pick(6) == 0) {  // there and back, or on from there
      // One to three steps back, then none to all of them forward. When fewer are redone, the next
      // transaction starts from an older state.
      const int steps = 1 + pick(3);
      for (int i = 0; i < steps; ++i) document.undo();
      for (int i = pick(steps + 1); i > 0; --i) document.redo();
    }
    for (const ElementGroupType* type : all<ElementGroupType>()) {
      const auto groups = document.users<&Element::typeId>(type->id());
      // Comparing each with the first is enough for all to be alike. A type with one group or none
      // has nothing to compare.
      for (std::size_t i = 1; i < groups.size(); ++i) {
        const auto &a = at<ElementGroup>(groups[0]->id()), &b = at<ElementGroup>(groups[i]->id());
        expectAlike(a.slots, a.getTrf(), b.slots, b.getTrf(), "group ");
        for (int slot = 0; slot < std::min(a.slots.size(), b.slots.size()); ++slot)
          EXPECT_EQ(a.slots[slot].id == ElementId(), b.slots[slot].id == ElementId()) << "what goes, goes from all";
      }
    }
    for (const ElementGroup* group : all<ElementGroup>()) {
      // The slots keep the order of the definition, the member list that of the ids, hence the
      // sorting.
      std::vector<ElementId> members = group->slots.ids();
      std::sort(members.begin(), members.end());
      EXPECT_EQ(members, group->getMemberIds()) << "group " << group->id().get_IntegerValue();
    }
    for (const Pattern* row : all<Pattern>()) {
      std::set<ElementId> members;
      for (const ElementId id : row->getMemberIds())
        EXPECT_TRUE(members.insert(id).second) << id.get_IntegerValue() << " has two places in a row";
      // Position 0 is its own frame; the others are moved by the translation times their reach. A
      // translation of 40 and a reach of 2 give 80.
      for (int i = 1; i < row->positions.size(); ++i)
        expectAlike(row->positions[0].slots, {}, row->positions[i].slots,
                    geo::Trf::move(geo::toVec(row->translation) * row->positions[i].reach), "array ");
    }
  }
  // At least 251 of the 300 steps must have been committed, or the test could pass by having
  // nearly everything refused.
  EXPECT_GT(done, 250);
}
