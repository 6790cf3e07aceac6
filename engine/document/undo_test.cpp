/*
 * Tests undo and redo against random changes to walls, doors, links and parameters. History draws
 * the changes from a seeded generator; the tests put them into transactions, subtransactions and
 * groups, keep a picture of the document after each step and expect undo and redo to lead to the
 * same pictures. Helpers check along the way that the index of users and categories is complete
 * and that the reported earlier states are true. Two further tests limit the history in bytes and
 * write a value that changes nothing.
 */
#include <functional>
#include <random>
#include "engine/elements/addClasses.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

// Its category may follow from another element.
struct Follower : ElementClass<Follower, Element> {
  FIELD(ElementId, leader, {}, Link::Uses);
  FIELD(BuiltInCategory, own, BuiltInCategory::OST_Walls);
  // Only a leader with a smaller id is asked, so the chain must end even when links form a ring.
  // If 12 and 40 lead each other, 40 takes the category of 12, and 12 answers with its own.
  ElementId getCategoryId() const override {
    const auto* other = document().find<Follower>(leader);
    return other && leader < id() ? other->getCategoryId() : own;
  }
};

// The index must name every element that refers to another, and every element of a category.
static void expectIndexComplete(const ADocument& document) {
  document.elements().each([&](const Element& user) {
    if (const ElementId category = user.getCategoryId(); !(category == ElementId())) {
      const auto listed = ElementTable::merge(document.elements().listsOf(category));
      EXPECT_TRUE(std::binary_search(listed.begin(), listed.end(), user.id()));
    }
    for (const Field& f : user.getRuntimeClass().links)
      f.eachId(user, [&](ElementId target) {
        bool known = false;
        document.elements().eachUser(target, [&](const Element& e, const Field&) { known |= &e == &user; });
        EXPECT_TRUE(known && document.find(target)) << user.getRuntimeClass().name << "::" << f.name;
      });
  });
}

struct History : Model {  // of random changes
  // The fixed seed gives the same numbers in each run, so a failure can be repeated.
  std::mt19937 random{7};
  int pick(int n) { return int(random() % n); }
  History() { addClass<Follower>(); }
  void change() {
    std::vector<ElementId> ids = document.elements().idsOf(classOf<VWall>());
    std::erase_if(ids, [&](ElementId id) { return !document.find(id); });
    // Below five walls one is added, which keeps pick(5) further down within the list.
    if (ids.size() < 5) {
      wall(1 + pick(20));
      return;
    }
    const ElementId id = ids[pick(5)];  // few, so that scopes meet on the same elements
    switch (pick(12)) {
      case 0:
        wall(1 + pick(20));
        break;
      case 1:
        door(id, pick(5));
        break;
      case 2:
        document.edit(at<VWall>(id))->axis = line(XYZ(), XYZ(pick(30), 1, 0));
        break;
      case 3:
        document.remove({id});
        break;
      case 4:
        document.copy({id});
        break;
      case 5:
        document.regenerate();
        break;
      case 6:
        document.edit(at<VWall>(id))->groupId = ids[pick(int(ids.size()))];
        break;
      case 7:
        document.edit(at<VWall>(id))->boundParameters.change([&](auto& values) {
          values[ids[pick(3)]] = ids[pick(int(ids.size()))];
        });
        break;
      case 8:
        // Any number below the next id may be drawn, whatever the class; those without an element
        // are passed over.
        if (const ElementId leader(pick(document.elements().nextId())); document.find(leader))
          document.add<Follower>()->leader = leader;
        break;
      case 9:
        if (const auto all = document.elements().idsOf(classOf<Follower>()); !all.empty())
          if (const auto* f = document.find<Follower>(all[pick(int(all.size()))]))
            document.edit(*f)->own = pick(2) ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Walls;
        break;
      case 10:
        document.open(at<VWall>(id), &VWall::height) = 1 + pick(3);
        break;
      case 11:
        document.open(at<VWall>(id), &VWall::flipped) = pick(2) == 0;
        break;
    }
  }
};

// What the open transaction says of the states before must be how these elements were when it began.
static void expectStatesBefore(ADocument& document) {
  // Copied first, because interrupted swaps the states in the log that c.before points to. An
  // empty owner stands for an element that was not there yet.
  std::map<ElementId, Owner<Element>> before;
  for (const Changed& c : document.changedSince(0))
    before[c.id] = c.before ? ARuntimeClass::copyOf(*c.before) : Owner<Element>();
  document.interrupted([&] {
    for (const auto& [id, state] : before) {
      const Element* then = document.find(id);
      ASSERT_EQ(then != nullptr, bool(state));
      if (then) { EXPECT_EQ(then->getRuntimeClass().differences(*then, *state), 0) << then->getRuntimeClass().name; }
    }
  });
}

// Whatever is done, undo and redo lead through exactly the same states, and the links stay known.
TEST_F(History, UndoRetracesEveryStep) {
  std::vector<std::string> states{picture(document)};
  for (int step = 0; step < 300; ++step) {
    Transaction t(document);
    t.start();
    // One to six rounds, each a change of its own and then a subtransaction with none to three
    // more.
    for (int i = pick(6); i >= 0; --i) {
      change();
      SubTransaction s(document);
      s.start();
      for (int k = pick(4); k > 0; --k) change();
      if (pick(2)) s.commit();  // else it rolls back
    }
    if (pick(3) == 0) expectStatesBefore(document);
    if (pick(5) == 0) {
      t.rollBack();
      EXPECT_EQ(picture(document), states.back());
      continue;
    }
    t.commit();
    expectIndexComplete(document);
    // A commit that changed nothing adds no step, and then no picture either: each picture must
    // answer to one undo.
    if (document.undoNames().size() > states.size()) states.push_back(picture(document));
  }
  const std::size_t last = states.size() - 1;
  for (std::size_t i = last; i > 0; --i) {
    ASSERT_TRUE(document.undo());
    ASSERT_EQ(picture(document), states[i - 1]) << i;
    expectIndexComplete(document);
  }
  for (std::size_t i = 1; i <= last; ++i) {
    ASSERT_TRUE(document.redo());
    ASSERT_EQ(picture(document), states[i]) << i;
  }
}

// The states that undo and redo should lead through, and where in them the document stands.
struct Timeline {
  std::vector<std::string> states;
  std::size_t now = 0;
  void go(std::string state) {
    // Drops what could be redone, then adds the new state. With four states and now at 1, now
    // becomes 2, two states are kept and the new one is the third, at index 2.
    states.resize(++now);
    states.push_back(std::move(state));
  }
};

TEST_F(History, GroupsUndoAndRedoAgreeWithAPlainList) {
  Timeline time{{picture(document)}};
  document.setUndoLimit(0);  // the template is no step
  document.setUndoLimit(10'000);
  const auto transact = [&] {
    const std::size_t steps = document.undoNames().size();
    Transaction t(document);
    t.start();
    change();
    change();
    // One in four is left without a commit and must leave no step.
    if (pick(4)) t.commit();
    if (document.undoNames().size() > steps) time.go(picture(document));
  };
  const std::function<void(int)> group = [&](int depth) {
    const Timeline before = time;
    TransactionGroup g(document);
    g.start();
    // Groups nest at most three deep, as depth 2 only makes transactions.
    for (int i = pick(4); i > 0; --i) depth < 2 && pick(3) == 0 ? group(depth + 1) : transact();
    switch (pick(3)) {
      case 0:
        g.rollBack();
        // The old list comes back whole, with the states that could be redone before the group
        // began.
        time = before;
        break;
      case 1:
        g.commit();
        break;
      case 2:
        g.assimilate();
        // All steps of the group become one. If it began at 2 and stands at 5, now returns to 2
        // and go puts the final state at 3, with nothing after it.
        if (time.now > before.now) {
          time.now = before.now;
          time.go(picture(document));
        }
    }
  };
  int undone = 0, redone = 0;
  for (int step = 0; step < 600; ++step) {
    switch (pick(5)) {
      case 0:
        transact();
        break;
      case 1:
        group(0);
        break;
      case 2:
      case 3:
        ASSERT_EQ(document.undo(), time.now > 0) << step;
        if (time.now > 0) --time.now, ++undone;
        break;
      case 4:
        // With three states, redo must succeed at 1 and refuse at 2.
        ASSERT_EQ(document.redo(), time.now + 1 < time.states.size()) << step;
        if (time.now + 1 < time.states.size()) ++time.now, ++redone;
    }
    ASSERT_EQ(picture(document), time.states[time.now]) << step;
  }
  EXPECT_GT(std::min(undone, redone), 20);
  expectIndexComplete(document);
}

TEST_F(Model, UndoKeepsNoMoreThanItsLimitInBytes) {
  const auto transact = [&](auto change) {
    Transaction t(document, "change");
    t.start();
    change();
    t.commit();
  };
  std::vector<ElementId> walls;
  transact([&] {
    for (int i = 0; i < 100; ++i) walls.push_back(wall(1 + i));
  });
  const auto grow = [&] {
    transact([&] {
      for (const ElementId id : walls) document.edit(at<VWall>(id))->height += 1;
    });
  };
  const auto steps = [&] { return document.undoNames().size(); };
  // Each grow keeps the earlier state of 100 walls, so two steps fit into the room of 250 and a
  // third does not.
  document.setUndoLimit(1000, 250 * sizeof(VWall));
  for (int i = 0; i < 5; ++i) grow();
  EXPECT_EQ(steps(), 2);
  EXPECT_TRUE(document.undo());
  grow();
  EXPECT_EQ(steps(), 2) << "what was undone and is gone keeps nothing";
  document.setUndoLimit(1000, 1);
  EXPECT_EQ(steps(), 1) << "the latest can always be undone";
  EXPECT_TRUE(document.undo());
  // Five steps up, one back, one up and one back make four, from a height of 20.
  EXPECT_EQ(at<VWall>(walls[0]).height, 24);
}

// A value may be written where none stood, and say the same: then nothing has changed, not even in files.
TEST_F(Model, WhatSaysTheSameIsNoStep) {
  const std::string before = picture(document);
  const std::size_t steps = document.undoNames().size();
  Transaction t(document, "change");
  t.start();
  document.edit(at<Level>(level))->boundParameters = ParameterValues::Value();
  // The commit succeeds all the same; only the step is left out.
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  EXPECT_EQ(document.undoNames().size(), steps);
  EXPECT_EQ(picture(document), before);
}
