/*
 * Runs a document through transactions, regeneration, copying, removal and undo, and checks what
 * each leaves in the elements. The tests on the fixture Model share its document, level and wall
 * type, and a class declared here has to go through addClass or addClasses before a test makes an
 * element of it. These small classes each carry one kind of Link, so that its effect on renewal,
 * copies and removal can be seen alone. Counters in them, and overviews and holders that the
 * document calls back, record which elements were renewed and in what order. The last test needs
 * no document, but checks the complaints about wrong class declarations.
 */
#include <functional>
#include "engine/document/Holder.h"
#include "engine/elements/addClasses.h"
#include "engine/parameters/parameters.h"
#include "engine/testing/testModel.h"

using namespace Vantrel;
using namespace Vantrel::Engine;

TEST_F(Model, ChangesNeedATransactionAndAnElementKeepsItsAddress) {
  const Level* ground = document.find<Level>(level);
  // An Edit may be taken while no transaction is open, because the check comes with each write
  // through it. That is why this line passes and the next one throws.
  auto write = document.edit(*ground);
  EXPECT_THROW(write->elevation = 1, ModificationOutsideTransactionException);
  EXPECT_THROW(document.add<Level>(), ModificationOutsideTransactionException);
  Transaction t(document);
  t.start();
  write->elevation = 1;
  {
    // Nothing commits this scope, so its destructor rolls it back. Both the 2 and the removal are
    // undone, while the 1 written before it began stays.
    SubTransaction s(document);
    s.start();
    write->elevation = 2;  // the same Edit, and yet the inner scope keeps the 1
    document.remove({level});
    EXPECT_THROW(write->elevation = 3, InvalidObjectException);
  }
  // The removal and its undoing bring back the very same object, so a pointer taken before them
  // still serves.
  EXPECT_EQ(document.find(level), ground);
  EXPECT_EQ(ground->elevation, 1);
  t.commit();
  EXPECT_THROW(write->elevation = 4, ModificationOutsideTransactionException);
  EXPECT_TRUE(document.undo());
  EXPECT_EQ(ground->elevation, 0);
  EXPECT_TRUE(document.redo());
  EXPECT_EQ(ground->elevation, 1);
}

TEST_F(Model, DependentsFollowAndAnEmptyRegenerationTouchesNothing) {
  Transaction t(document);
  t.start();
  const ElementId w = wall(10), d = door(w, 4);
  ASSERT_EQ(document.regenerate(), Err::None);
  EXPECT_EQ(at<VWall>(w).getWidth(), 0.75);
  EXPECT_EQ(at<FamilyInstance>(d).getLocation().get_X(), 4);
  // Only the wall is edited. Its axis now begins at y = 3 and runs along y, so the door that
  // stands 4 along it must come out at 3 + 4 = 7.
  document.edit(at<VWall>(w))->axis = line(XYZ(0, 3, 0), XYZ(0, 13, 0));
  document.regenerate();
  EXPECT_EQ(at<FamilyInstance>(d).getLocation().get_Y(), 7);
  const ElementId second = door(w, 5);
  // The second door is listed before any regeneration has seen it. The users come as the base
  // class Insert, to which hostId belongs, and here in the order in which they were made.
  EXPECT_EQ(document.users<&Insert::hostId>(w), (std::vector<const Insert*>{&at<Insert>(d), &at<Insert>(second)}));
  t.rollBack();
  EXPECT_EQ(document.find(w), nullptr);
}

struct Late : ElementClass<Late, Element> {  // its first attempt fails, but leads to what it needs
  FIELD(int, missing, 1);
  // Being const, the method writes to its own element through an Edit. The write has to come
  // before the throw and outlast it: the next round then finds missing at 0 and returns early.
  void regenerate(ADocument& d) const override {
    if (!missing) return;
    d.edit(*this)->missing = 0;
    throw std::runtime_error("not yet");
  }
};

TEST_F(Model, OnlyTheLastRoundOfARegenerationCounts) {
  addClass<Late>();
  Transaction t(document);
  t.start();
  make<Late>([](Late&) {});
  // The first round throws and the second succeeds. The error of the first must not show in the
  // result.
  EXPECT_EQ(document.regenerate(), Err::None);
}

struct Witness : ElementClass<Witness, Element> {
  FIELD(ElementId, seen, {}, Link::Uses);
  // A plain mutable member and not a FIELD: regenerate is const, and counting through an Edit
  // would itself be a change to the element.
  mutable int renewals = 0;
  void regenerate(ADocument&) const override { ++renewals; }
};

TEST_F(Model, WhatConcernsNobodyRenewsNoUser) {
  addClass<Witness>();
  Transaction t(document);
  t.start();
  const ElementId w = wall(10);
  const Witness& witness = at<Witness>(make<Witness>([&](Witness& e) { e.seen = w; }));
  // Gives two numbers: how often the witness was renewed by the change to its wall, and how often
  // by rolling that change back.
  const auto renewals = [&](auto change) {
    // Settles what is still pending, so that the difference taken below counts nothing but the
    // change.
    document.regenerate();
    SubTransaction s(document);
    s.start();
    const int before = witness.renewals;
    change(*document.edit(at<VWall>(w)));
    document.regenerate();
    const int after = witness.renewals;
    s.rollBack();
    return std::pair(after - before, witness.renewals - after);
  };
  // Mark and pinned concern no user of the wall, so neither the change nor its undoing reaches the
  // witness.
  EXPECT_EQ(renewals([](VWall& e) { e.mark = "A", e.pinned = true; }), std::pair(0, 0));
  // One edit that touches both an indifferent field and the height counts as one renewal, and its
  // rollback as another.
  EXPECT_EQ(renewals([](VWall& e) { e.mark = "A", e.height = 3; }), std::pair(1, 1));
  EXPECT_EQ(renewals([](VWall& e) { e.height = 3; }), std::pair(1, 1));
}

// With Link::Measures the gauge is renewed when its wall changes, yet it neither brings the wall
// along into another document nor goes when the wall is removed.
struct Gauge : ElementClass<Gauge, Element> {
  FIELD(ElementId, at, {}, Link::Measures);
  mutable int renewals = 0;
  void regenerate(ADocument&) const override { ++renewals; }
};

TEST_F(Model, WhatMeasuresAnotherFollowsItButNeverDrawsItAlong) {
  addClass<Gauge>();
  Transaction t(document);
  t.start();
  const ElementId w = wall(10), id = make<Gauge>([&](Gauge&g) { g.at = w; });
  const Gauge& gauge = at<Gauge>(id);
  document.regenerate();
  const int before = gauge.renewals;
  document.edit(at<VWall>(w))->height = 3;
  document.regenerate();
  EXPECT_EQ(gauge.renewals, before + 1);

  EXPECT_EQ(at<Gauge>(document.copy({id})[0]).at, w) << "a copy alone measures the same";
  // The copies come in the order of the ids asked for: both[0] is the gauge and both[1] the wall.
  // When the two are copied together, the link turns to the new wall.
  const auto both = document.copy({id, w});
  EXPECT_EQ(at<Gauge>(both[0]).at, both[1]);

  ADocument& other = application.newDocument();
  Transaction there(other);
  there.start();
  // Filled by copyFrom: it leads from an id in the source to the id of its copy. The wall is not
  // brought, and since its id means nothing in the other document, the copied gauge measures
  // nothing.
  IdMap here;
  other.copyFrom(document, {id}, here);
  EXPECT_EQ(other.only<VWall>(), nullptr);
  EXPECT_EQ(other.find<Gauge>(here[id])->at, ElementId());

  document.remove({w});
  ASSERT_EQ(document.find(id), &gauge) << "it does not die with what it measured";
  EXPECT_EQ(gauge.at, ElementId());
}

// The sum of the sizes is worked out from the holes that name this plate. It is no FIELD, so after
// an undo it is right only if the plate is renewed again.
struct Plate : ElementClass<Plate, Element> {
  mutable double holes = 0;
  void regenerate(ADocument&) const override;
};
struct Hole : ElementClass<Hole, Element> {
  FIELD(ElementId, plateId, {}, Link::Shapes);
  FIELD(double, size);
};
// Defined after Hole because it names Hole::plateId. The sum starts from 0 each time, or a second
// renewal would add the same holes again.
void Plate::regenerate(ADocument& d) const {
  holes = 0;
  for (const Hole* h : d.users<&Hole::plateId>(id())) holes += h->size;
}

TEST_F(Model, WhatShapesAnotherRenewsIt) {
  addClasses<Plate, Hole>();
  ElementId first, second, hole;
  // Each call is a transaction of its own, and so one step for undo. The walk back at the end of
  // the test relies on this.
  const auto change = [&](auto f) {
    Transaction t(document);
    t.start();
    f();
    t.commit();
  };
  using Holes = std::pair<double, double>;
  std::vector<Holes> states;
  const auto holes = [&] { return Holes(at<Plate>(first).holes, at<Plate>(second).holes); };
  change([&] {
    first = make<Plate>([](Plate&) {});
    second = make<Plate>([](Plate&) {});
  });
  // The order matters: the first step sets the id that the others use. The third moves the hole to
  // the other plate, and both must be renewed, the one it leaves as well as the one it reaches.
  const std::function<void()> steps[] = {
      [&] { hole = make<Hole>([&](Hole& h) { h.plateId = first, h.size = 1; }); },
      [&] { document.edit(at<Hole>(hole))->size = 3; },
      [&] { document.edit(at<Hole>(hole))->plateId = second; },
      [&] { document.remove({hole}); },
  };
  for (const auto& step : steps) {
    // Noted before the step, so that states[i] is what undoing step i must bring back. The state
    // after the last step is checked apart.
    states.push_back(holes());
    change(step);
  }
  EXPECT_EQ(states, (std::vector<Holes>{{0, 0}, {1, 0}, {3, 0}, {0, 3}}));
  EXPECT_EQ(holes(), Holes(0, 0));
  // Undoing the removal gives (0, 3), then come (3, 0), (1, 0) and (0, 0), with no regeneration
  // called here in between.
  for (auto state = states.rbegin(); state != states.rend(); ++state) {
    document.undo();
    EXPECT_EQ(holes(), *state);
  }
  change([&] { make<Hole>([&](Hole& h) { h.plateId = first; }); });
  // A hole cannot stay without its plate: the two ids removed are the plate and the one hole just
  // made on it.
  change([&] { EXPECT_EQ(document.remove({first}).size(), 2u); });
}

TEST_F(Model, DeletionTakesDependentsClearsMentionsAndRefusesWhatIsHeld) {
  Transaction t(document);
  t.start();
  // Plain levels play the phase and the group here, since those links accept any element.
  const ElementId w = wall(10), d = door(w, 4), phase = make<Level>([](Level&) {}), group = make<Level>([](Level&) {});
  const ElementId member = make<Level>([&](Level& l) { l.groupId = group; });
  document.edit(at<VWall>(w))->phaseCreated = phase;
  const ElementId mention = BuiltInParameter::ALL_MODEL_MARK;
  document.edit(at<Level>(level))->keptParameters.change([&](auto& values) { values[mention] = group; });
  // The wall names this phase, and such a link holds its target: the removal is refused as long as
  // the wall is there. It succeeds below, once the wall has gone.
  EXPECT_THROW(document.remove({phase}), InvalidOperationException);
  const ElementId copy = document.copy({member})[0];
  EXPECT_EQ(at<Level>(copy).groupId, ElementId()) << "a copy belongs to no group";
  document.remove({copy});
  // The result names the element asked for first and then what went with it. The level that only
  // mentions the group in a parameter value stays, with that value cleared.
  EXPECT_EQ(document.remove({group}), (std::vector{group, member}));
  EXPECT_EQ(at<Level>(level).keptParameters->find(mention)->second, ParameterValue(ElementId()));
  EXPECT_EQ(document.remove({w}), (std::vector{w, d}));
  EXPECT_EQ(document.remove({phase}), std::vector{phase});
  const ElementId next = wall(1);
  EXPECT_LT(group, next) << "ids are never used again";
  EXPECT_EQ(document.only<Level>(), &at<Level>(level));
  document.remove({level});
  EXPECT_EQ(document.only<Level>(), nullptr);
  // For an id whose element has gone, at throws, where find gives null.
  EXPECT_THROW(document.at<Level>(level), InvalidObjectException);
}

// The tuple from members() is what leads the search for ids into a plain structure. An id here is
// either a key of the map or lies in a layer of its list.
struct Drawer {
  kvx::map<ElementId, Arr<Layer>> byOwner;
  static constexpr auto members() { return std::tuple(&Drawer::byOwner); }
};
struct Branch {  // holds its own kind, ids and points at any depth
  Arr<Branch> branches;
  std::variant<ElementId, XYZ> tip;
  static constexpr auto members() { return std::tuple(&Branch::branches, &Branch::tip); }
};
// Holds ids in each shape a field may have: single, in a list, a set, as key or value of a map,
// and nested in structures.
struct Bag : ElementClass<Bag, Element> {
  using ByNumber = kvx::map<int, ElementId>;
  using IdSet = kvx::set<ElementId>;
  using Drawers = kvx::map<ElementId, Drawer>;
  FIELD(Shared<Branch>, tree, {}, Link::Needs);
  FIELD(IdSet, set, {}, Link::Needs);
  FIELD(ElementId, partner, {}, Link::Joins);
  FIELD(Arr<ElementId>, list, {}, Link::Needs);
  FIELD(ByNumber, byNumber, {}, Link::Needs);
  FIELD(Drawers, drawers, {}, Link::Needs);
};

TEST_F(Model, IdsAreFoundWhereverTheyStand) {
  addClass<Bag>();
  Transaction t(document);
  t.start();
  const ElementId a = wall(1), b = wall(2), none, parameter(BuiltInParameter::ALL_MODEL_MARK);
  const Bag& bag = at<Bag>(make<Bag>([&](Bag& bag) {
    // The empty id in the middle is deliberate: it must survive copying and the removal of its
    // neighbour.
    bag.list = {a, none, b};
    bag.byNumber[0] = a;
    bag.set.insert(a);
    bag.drawers[b].byOwner[b].appendOne({2, a});
    bag.boundParameters.change([&](auto& values) {
      values[b] = 1.5;
      values[parameter] = a;
    });
    // The root has two branches. The first has the tip a, the second has a point as its tip and
    // one branch below it with the tip b.
    bag.tree = Branch{{{{}, a}, {{{{}, b}}, XYZ(1, 2, 3)}}, {}};
  }));
  // Takes the last field of the class, which is drawers as long as no FIELD is declared after it
  // in Bag.
  const Field& drawers = bag.getRuntimeClass().fields.back();
  const auto copies = document.copy({bag.id(), a});
  // Copied together with a, the layer's material turns to the copy of a, so the fields differ.
  // Copied alone, the bag keeps a, and they are equal.
  EXPECT_FALSE(drawers.equal(bag, at<Bag>(copies[0])));
  EXPECT_TRUE(drawers.equal(bag, at<Bag>(document.copy({bag.id()})[0])));
  EXPECT_EQ(at<Bag>(copies[0]).list, (Arr<ElementId>{copies[1], none, b}));
  EXPECT_EQ(at<Bag>(copies[0]).boundParameters->find(parameter)->second, ParameterValue(copies[1]));
  EXPECT_EQ(at<Bag>(copies[0]).drawers.find(b)->second.byOwner.find(b)->second[0].materialId, copies[1]);
  EXPECT_EQ(std::get<ElementId>(at<Bag>(copies[0]).tree->branches[0].tip), copies[1]);
  document.remove({a});
  // Each container gives up the removed id in its own way: a structure or a map value is left with
  // an empty id, while a list or a set loses the entry.
  EXPECT_EQ(bag.drawers.find(b)->second.byOwner.find(b)->second[0].materialId, none);
  EXPECT_EQ(bag.list, (Arr<ElementId>{none, b})) << "a deleted element leaves lists";
  EXPECT_EQ(bag.byNumber.find(0)->second, none);
  EXPECT_TRUE(bag.set.empty());
  const Shared<Branch> before = bag.tree;
  document.edit(bag)->pinned = true;
  EXPECT_TRUE(bag.tree.isSameAs(before)) << "an element's earlier state shares it";
  document.remove({b});
  EXPECT_EQ(bag.boundParameters->size(), 1u) << "and takes the entries of which it was the key";
  EXPECT_EQ(std::get<ElementId>(bag.tree->branches[1].branches[0].tip), none);
  // The tree is shared, so clearing b must write a new one for the bag. Whoever holds the former
  // tree still reads b in it.
  EXPECT_EQ(std::get<ElementId>(before->branches[1].branches[0].tip), b);
}

TEST(Reader, ANestingWithoutEndIsRefused) {
  Writer w;
  for (int i = 0; i < 1'000'000; ++i) w.put(1);  // each branch has one branch
  Reader r(w.bytes());
  Branch branch;
  // The refusal must come at some bounded depth: following a million levels by recursion would
  // exhaust the stack, and no test can catch that as an exception.
  EXPECT_THROW(read(r, branch), InvalidDataStreamException);
}

TEST_F(Model, AWalkThatCopiesWhatItMeetsEnds) {
  Transaction t(document);
  t.start();
  wall(1);
  wall(2);
  int met = 0;
  document.elements().each([&](const Element& e) { met += int(document.copy({e.id()}).size()); });
  document.each<VWall>([&](const VWall& e) { met += int(document.copy({e.id()}).size()); });
  // The first walk meets the level, the wall type and two walls, and makes 4 copies without
  // meeting them. By then there are 4 walls, and the second walk again copies just these.
  EXPECT_EQ(met, 4 + 4);
}

TEST_F(Model, CopiesReferToEachOther) {
  Transaction t(document);
  t.start();
  const ElementId w = wall(10), d = door(w, 4);
  EXPECT_EQ(document.users<&Insert::hostId>(w), std::vector<const Insert*>{&at<Insert>(d)})
      << "known at once, without a regeneration";
  // The door is named before its host, so its link has to be turned to a copy that comes later in
  // the list.
  const auto copies = document.copy({d, w});
  EXPECT_EQ(at<FamilyInstance>(copies[0]).hostId, copies[1]);
  EXPECT_EQ(at<VWall>(copies[1]).typeId, type) << "a link that leaves the set stays";
}

TEST_F(Model, CopiesFromAnotherDocumentBringWhatTheyUse) {
  ADocument& other = application.newDocument();
  ElementId otherLevel;
  {
    Transaction t(other);
    t.start();
    for (int i = 0; i < 50; ++i) other.add<Level>();  // so that ids and marks differ
    otherLevel = other.add<Level>()->id();
    t.commit();
  }
  Transaction t(document);
  t.start();
  const ElementId group = make<Level>([](Level&) {}), w = wall(10), d = door(w, 4);
  document.edit(at<VWall>(w))->groupId = group;
  document.regenerate();
  Transaction into(other);
  into.start();
  IdMap here;
  // An entry given beforehand says that this level already has a counterpart. It is used as it
  // stands and not copied.
  here[level] = otherLevel;
  other.copyFrom(document, {d}, here);
  EXPECT_EQ(here.size(), 4u) << "the level that was there, and door, wall and wall type";
  const VWall& copy = *other.find<VWall>(here[w]);
  EXPECT_EQ(other.find<FamilyInstance>(here[d])->hostId, copy.id());
  EXPECT_EQ(copy.levelId, otherLevel);
  EXPECT_EQ(copy.groupId, ElementId()) << "a group is only named: it stays behind";
  // Shows that the copied door follows the copied wall: the commit regenerates, and as the new
  // axis has y = 5 all along, the door must be there too.
  other.edit(copy)->axis = line(XYZ(0, 5, 0), XYZ(9, 5, 0));
  EXPECT_EQ(into.commit(), TransactionStatus::Committed);
  EXPECT_EQ(other.find<FamilyInstance>(here[d])->getLocation().get_Y(), 5);
  EXPECT_EQ(copy.getWidth(), 0.75);
}

TEST_F(Model, OnlyCopiesMadeTogetherAreJoined) {
  addClass<Bag>();
  Transaction t(document);
  t.start();
  const ElementId a = make<Bag>([](Bag&) {}), b = make<Bag>([&](Bag&bag) { bag.partner = a; });
  // Set afterwards, because b had no id yet when a was made. Partners may thus name each other in
  // a circle.
  document.edit(at<Bag>(a))->partner = b;
  // A Joins link is cleared in a lone copy, since the original partner still belongs to the
  // original. Removing one partner likewise clears the link and leaves the other alive.
  EXPECT_EQ(at<Bag>(document.copy({a})[0]).partner, ElementId());
  const auto both = document.copy({a, b});
  EXPECT_EQ(at<Bag>(both[0]).partner, both[1]);
  EXPECT_EQ(at<Bag>(both[1]).partner, both[0]);
  document.remove({a});
  EXPECT_EQ(at<Bag>(b).partner, ElementId());
}

TEST_F(Model, ParametersReachFieldsAndComputedValues) {
  Transaction t(document);
  t.start();
  const VWall& w = at<VWall>(wall(10));
  document.regenerate();
  const auto position = document.position();
  setParameterValue(w, BuiltInParameter::WALL_USER_HEIGHT_PARAM, 20.0);
  EXPECT_EQ(document.position(), position) << "an equal value writes nothing";
  setParameterValue(w, BuiltInParameter::WALL_USER_HEIGHT_PARAM, 12.0);
  EXPECT_EQ(w.height, 12);
  EXPECT_EQ(getParameterValue(w, BuiltInParameter::CURVE_ELEM_LENGTH), ParameterValue(10.0));
  EXPECT_TRUE(getCarriedParam(w, BuiltInParameter::WALL_ATTR_WIDTH_PARAM).readOnly);
  // The length is computed from the axis and has no field to write to, so setting it is refused.
  EXPECT_THROW(setParameterValue(w, BuiltInParameter::CURVE_ELEM_LENGTH, 1.0), InvalidOperationException);
  EXPECT_THROW(setParameterValue(at<Level>(level), BuiltInParameter::ALL_MODEL_MARK, 1.0), InvalidOperationException);
  // Asking for a parameter the element does not carry is no error: the answer has the storage
  // None.
  EXPECT_EQ(getCarriedParam(w, BuiltInParameter::INVALID).storage, StorageType::None);
  document.edit(w)->boundParameters.change(
      [&](auto& values) { values[level] = 1.5; });  // any element may stand for a parameter
  setParameterValue(w, level, 2.5);
  EXPECT_EQ(getParameterValue(w, level), ParameterValue(2.5));
  EXPECT_EQ(getCarriedParam(w, level).storage, StorageType::Double);
  EXPECT_EQ(getCarriedParam(at<Level>(level), BuiltInParameter::WALL_USER_HEIGHT_PARAM).storage, StorageType::None);
}

TEST_F(Model, GroupsBecomeOneStepOrNone) {
  // Both rounds expect the same. The first joins its two transactions into one step named both,
  // and the second takes back two transactions already committed, which leaves the names and the
  // elevation 2 of the first.
  for (const bool assimilate : {true, false}) {
    TransactionGroup g(document, "both");
    g.start();
    for (double elevation : {1.0, 2.0}) {
      Transaction t(document, "one");
      t.start();
      document.edit(at<Level>(level))->elevation = elevation;
      t.commit();
    }
    if (assimilate) g.assimilate();
    else g.rollBack();
    EXPECT_EQ(document.undoNames(), (std::vector<std::string>{"template", "both"}));
    EXPECT_EQ(at<Level>(level).elevation, 2);
  }
  // One undo leads from 2 to 0 and not to 1, since the group counts as a single step.
  EXPECT_TRUE(document.undo());
  EXPECT_EQ(at<Level>(level).elevation, 0);
}

TEST_F(Model, ManySubTransactionsOnOneElementKeepOneState) {
  Transaction t(document);
  t.start();
  for (int i = 1; i <= 100; ++i) {
    SubTransaction s(document);
    s.start();
    document.edit(at<Level>(level))->elevation = i;
    document.regenerate();
    s.commit();
  }
  // A hundred committed inner scopes leave one entry for the level, which holds the state from
  // before the first. One undo therefore gives 0, not 99.
  EXPECT_EQ(document.position(), 1u);
  t.commit();
  document.undo();
  EXPECT_EQ(at<Level>(level).elevation, 0);
  document.redo();
  EXPECT_EQ(at<Level>(level).elevation, 100);
}

TEST_F(Model, AFailedRegenerationRollsTheTransactionBack) {
  Transaction t(document);
  t.start();
  const ElementId w = wall(10);
  // Prepares the failure that the commit meets in the regeneration it runs itself. The commit
  // reports this by its status and does not throw.
  document.failNextRegeneration(Err::Failed);
  EXPECT_EQ(t.commit(), TransactionStatus::RolledBack);
  EXPECT_EQ(document.find(w), nullptr);
}

TEST_F(Model, AMemoryExceptionLeavesALineInTheJournal) {
  // The limit itself is still allowed, and one more throws.
  EXPECT_NO_THROW(kvx::checkLimit(268'435'456));
  EXPECT_THROW(kvx::checkLimit(268'435'457), std::bad_alloc);
  EXPECT_EQ(application.journal.back(), "A MemoryException is raised on line 105 of KVXxtree");
  // This journal exceeds the limit as soon as it is called, so checkLimit is entered again out of
  // its own report. What comes out must still be bad_alloc, and not an endless nesting.
  const auto journal = std::exchange(kvx::memoryJournal, [](const char*) { kvx::checkLimit(268'435'457); });
  EXPECT_THROW(kvx::checkLimit(268'435'457), std::bad_alloc) << "also when the journal itself has no memory";
  // The journal is global, so later tests would go on with the failing one if it were not put
  // back.
  kvx::memoryJournal = journal;
}

struct LayerOfOld {
  double width = 0;
  static constexpr auto members() { return std::tuple(&LayerOfOld::width); }
};

TEST(Fields, StructuresMayGrow) {
  const Arr<LayerOfOld> old{{1}, {2}};
  Writer w;
  write(w, old);
  Reader r(w.bytes());
  Arr<Layer> read;
  // The local variable read hides the function of that name, hence the full qualification.
  Vantrel::Engine::read(r, read);
  EXPECT_TRUE(same(read, {{1, {}}, {2, {}}}));
  Writer newer;
  write(newer, read);
  Reader back(newer.bytes());
  Arr<LayerOfOld> none;
  // Growth works one way: members absent from older data get their defaults, but data with more
  // members than the structure knows is refused.
  EXPECT_THROW(Vantrel::Engine::read(back, none), InvalidDataStreamException);
}

// Each number makes a type of its own, and so an overview that the document has not yet made.
template<int> struct Asked final : Overview {
  explicit Asked(ADocument&) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
};
// Each callback asks for eight overviews with numbers no other callback uses. New ones thus come
// into being while the document is busy calling those it has.
struct Asking final : Holder {
  ADocument& document;
  explicit Asking(ADocument& d) : Holder(Turn::Supports), document(d) {}
  void changed(const Element&) override { ask<1, 2, 3, 4, 5, 6, 7, 8>(); }
  void gone(const Element&) override { ask<11, 12, 13, 14, 15, 16, 17, 18>(); }
  std::vector<ElementId> hold(bool) override { return ask<21, 22, 23, 24, 25, 26, 27, 28>(), std::vector<ElementId>(); }
  template<int... i> void ask() { (document.overview<Asked<i>>(), ...); }
};
TEST_F(Model, OverviewsMayBeTheFirstToAskOthersAtAnyMoment) {
  Transaction t(document);
  t.start();
  const ElementId old = wall(1);
  document.regenerate();
  document.overview<Asking>();
  wall(2);
  // Removing the old wall leads to gone, as the new wall leads to changed, so that the different
  // callbacks have occasion to run before the transaction ends.
  document.remove({old});
  EXPECT_EQ(t.commit(), TransactionStatus::Committed);
}

using Turn = Holder::Turn;
static std::vector<Turn> turns;
template<Turn own> struct Taking final : Holder {
  explicit Taking(ADocument&) : Holder(own) {}
  void changed(const Element&) override {}
  void gone(const Element&) override {}
  std::vector<ElementId> hold(bool) override { return turns.push_back(own), std::vector<ElementId>(); }
};
TEST_F(Model, WhoHoldsElementsTakesHisTurnWhoeverWasUsedFirst) {
  Transaction t(document);
  t.start();
  // Asked for in an order other than that of their turns, so that the expected result cannot come
  // from the order of creation.
  document.overview<Taking<Turn::Repeated>>();
  document.overview<Taking<Turn::Supports>>();
  document.overview<Taking<Turn::Followers>>();
  wall(1);
  // Drops whatever was noted while the holders and the wall were made. Exactly one round is to be
  // compared.
  turns.clear();
  document.regenerate();
  EXPECT_EQ(turns, (std::vector{Turn::Supports, Turn::Followers, Turn::Repeated}));
}

struct Renewed final : Overview {  // how often
  std::map<ElementId, int> times;
  explicit Renewed(ADocument&) {}
  void changed(const Element& e) override { ++times[e.id()]; }
  void gone(const Element&) override {}
};
TEST_F(Model, WhatStandsInAWallDoesNotHearOfWhatElseStandsThere) {
  Transaction t(document);
  t.start();
  const ElementId host = wall(100), first = door(host, 5);
  document.regenerate();
  std::map<ElementId, int>& times = document.overview<Renewed>().times;
  // Gives how often the first door and the wall were told as changed. An element that was not told
  // of has no entry, and the index then yields 0.
  const auto renewedBy = [&](FunctionRef<void()> change) {
    times.clear();
    change();
    document.regenerate();
    return std::pair(times[first], times[host]);
  };
  const std::pair onlyTheWall(0, 1), both(1, 1);
  ElementId second;
  EXPECT_EQ(renewedBy([&] { second = door(host, 15); }), onlyTheWall);
  EXPECT_EQ(renewedBy([&] { document.edit(at<FamilyInstance>(second))->along = 20; }), onlyTheWall);
  // The second door moves and the wall does too, in one regeneration. The first door must not be
  // skipped here, for the wall's axis takes it to y = 3.
  EXPECT_EQ(renewedBy([&] {
              document.edit(at<FamilyInstance>(second))->along = 25;
              document.edit(at<VWall>(host))->axis = line({0, 3, 0}, {100, 3, 0});
            }),
            both);
  EXPECT_EQ(renewedBy([&] { document.remove({second}); }), onlyTheWall);
  EXPECT_EQ(at<FamilyInstance>(first).getLocation().get_Y(), 3);
  t.rollBack();
}

TEST_F(Model, AnotherChangeInOneTransactionRenewsNoMoreThanTheFirst) {
  ElementId one, upper;
  {
    // Committed first, so that the wall and both levels already have a state from before the
    // transaction in which the changes are repeated.
    Transaction t(document);
    t.start();
    one = wall(1);
    upper = make<Level>([](Level&) {});
    t.commit();
  }
  Transaction t(document);
  t.start();
  std::map<ElementId, int>& times = document.overview<Renewed>().times;
  for (const char* name : {"Brick", "Stone", "Wood"}) {
    document.edit(at<WallType>(at<VWall>(one).typeId))->name = name;
    document.regenerate();
  }
  EXPECT_EQ(times[at<VWall>(one).typeId], 3);
  // Three new names for the wall type are told three times of the type, but a name does not
  // concern the walls that use it.
  EXPECT_EQ(times[one], 0);
  for (const ElementId now : {upper, level, upper, level}) {  // also back to where it was
    document.edit(at<VWall>(one))->levelId = now;
    document.regenerate();
    // Forgets the renewal due to the move itself. What is counted next can come only from the
    // level on which the wall now stands.
    times.clear();
    document.edit(at<Level>(now))->elevation += 1;
    document.regenerate();
    EXPECT_GT(times[one], 0);
  }
  t.rollBack();
}

struct WallsOfLevels final : Overview {  // the plainest overview: where each wall stands
  // The address serves as key because an element keeps it for as long as it is there, also through
  // edits.
  std::map<const Element*, ElementId> levels;
  // An overview may be asked for when walls already exist, so it reads those itself. Later ones
  // reach it through changed and gone.
  explicit WallsOfLevels(ADocument& d) {
    d.elements().each(classOf<VWall>(), [&](auto& e) { changed(e); });
  }
  void changed(const Element& e) override {
    if (cast<VWall>(&e)) levels[&e] = e.levelId;
  }
  void gone(const Element& e) override { levels.erase(&e); }
  std::size_t on(ElementId level) const {
    return std::count_if(levels.begin(), levels.end(), [&](auto& l) { return l.second == level; });
  }
};

TEST_F(Model, AnOverviewIsToldOfEveryWayToChange) {
  Transaction t(document);
  t.start();
  const ElementId first = wall(1), upper = make<Level>([](Level&) {});
  document.regenerate();
  const WallsOfLevels& walls = document.overview<WallsOfLevels>();
  EXPECT_EQ(walls.on(level), 1u);
  const ElementId second = wall(2);
  document.edit(at<VWall>(first))->levelId = upper;
  t.commit();
  // One number checks both levels: one wall on the first and one on the upper give 1 + 10 = 11.
  EXPECT_EQ(walls.on(level) + 10 * walls.on(upper), 11u);
  document.undo();
  EXPECT_EQ(walls.levels.size(), 0u);
  document.redo();
  EXPECT_EQ(walls.on(level) + 10 * walls.on(upper), 11u);
  Transaction deletion(document);
  deletion.start();
  document.remove({second});
  EXPECT_EQ(walls.on(level), 0u);
  wall(3);
  document.regenerate();
  document.interrupted([] {});
  EXPECT_EQ(walls.on(level), 1u) << "a file is written of the committed state, but the open one goes on";
  deletion.rollBack();
  // The count is 1 as before, but of another wall: the third has gone with the rollback and the
  // second is back.
  EXPECT_EQ(walls.on(level), 1u);
}

// What a class may do wrong is said when it is listed, or when it is first used without being listed.
class Unlisted : public ElementClass<Unlisted, Element> {};
class Unlinked : public ElementClass<Unlinked, Element> {
public:
  FIELD(ElementId, host);
};
class Linked : public ElementClass<Linked, Element> {
public:
  FIELD(double, height, 1, Link::Uses);
};
// VWall already has a height, which makes this one a second declaration of the same name.
class Doubled : public ElementClass<Doubled, VWall> {
public:
  FIELD(double, height);
};
class Taken : public ElementClass<Taken, VWall> {
public:
  FIELD(double, depth, 1, BuiltInParameter::WALL_USER_HEIGHT_PARAM);
};

TEST(Classes, AWrongDeclarationIsRefusedAtTheStart) {
  TarsilApplication application;
  // A plain function pointer suffices, as a lambda without captures and an instance of addClass
  // both convert to it.
  const struct {
    void (*list)();
    const char* complaint;
  } cases[] = {
      {[] { classOf<Unlisted>(); }, "the class Unlisted is not known: no header declares it as an ElementClass"},
      {addClass<Unlinked>, "Unlinked::host holds ids: say with a Link what they mean"},
      {addClass<Linked>, "Linked::height holds no ids, but has a Link"},
      {addClass<Doubled>, "Doubled::height is declared twice, perhaps in a base class"},
      {addClass<Taken>, "Taken::depth is bound to a parameter that is taken"},
  };
  for (const auto& c : cases) {
    try {
      c.list();
      // Reached if the declaration was accepted. The failure does not end the test, so the
      // remaining cases still run.
      ADD_FAILURE() << c.complaint;
    } catch (const EngineFault& e) { EXPECT_STREQ(e.what(), c.complaint); }
  }
}
