/*
 * Tests updaters from registration to what they are told, what they may change and what happens
 * when they fail. The usual path is that the fixture registers a TestUpdater with its triggers,
 * changed makes a change to the document, and the registry calls the updater when that transaction
 * ends. The TestUpdater first notes the ids that it is told and then runs the test's own lambda,
 * which may change the model and so trigger others. The test finally compares calls, ids and marks
 * with what the change should have caused.
 */
#include "interface/DB/updaters/UpdaterRegistry.h"
#include <random>
#include "engine/application/AddInId.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"
#include "interface/Creation/Application.h"
#include "interface/DB/application/AddInId.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/failures/FailuresAccessor.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/transactions/Transaction.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

using Ids = std::vector<ElementId>;

// Notes what it is told, and does what a test wants.
struct TestUpdater : IUpdater {
  const Ref<UpdaterId> id;
  const String name;
  // Being the same for all unless a test sets it, the priority leaves the order of registration to
  // decide.
  ChangePriority priority = ChangePriority::InteriorWalls;
  std::function<void(const Ref<UpdaterData>&)> then;
  int calls = 0;
  Ids added, deleted, modified;

  // A new GUID for each object lets many updaters of one add-in be registered side by side, even
  // under the same name.
  TestUpdater(const Ref<AddInId>& addIn, const char* n) : id(New<UpdaterId>(addIn, Guid::NewGuid())), name(n) {}
  void Execute(const Ref<UpdaterData>& data) override {
    ++calls;
    // The lists are replaced at each call, not added to. After two calls only the ids of the
    // second are left, and an updater that is not called keeps its old ones.
    added = data->GetAddedElementIds();
    deleted = data->GetDeletedElementIds();
    modified = data->GetModifiedElementIds();
    // Runs last, so that the lambda finds calls and the id lists already up to date and can read
    // them from its own updater.
    if (then) then(data);
  }
  Ref<UpdaterId> GetUpdaterId() override { return id; }
  ChangePriority GetChangePriority() override { return priority; }
  String GetUpdaterName() override { return name; }
  String GetAdditionalInformation() override { return "for tests"; }
};

struct Updaters : TestModel {
  const Ref<AddInId> addIn = New<AddInId>(Guid::NewGuid());
  const Ref<ElementFilter> walls = New<ElementClassFilter>(typeOf<Wall>());
  const Ref<ElementFilter> doors = New<ElementCategoryFilter>(BuiltInCategory::OST_Doors);
  const Ref<ChangeType> addition = Element::GetChangeTypeElementAddition(),
                        deletion = Element::GetChangeTypeElementDeletion(), any = Element::GetChangeTypeAny(),
                        geometry = Element::GetChangeTypeGeometry(),
                        mark = Element::GetChangeTypeParameter(BuiltInParameter::ALL_MODEL_MARK);

  Ref<TestUpdater> updater(const char* name = "Test") { return New<TestUpdater>(addIn, name); }
  template<class... Change> Ref<TestUpdater> watching(const Ref<ElementFilter>& filter, const Change&... changes) {
    const auto made = updater();
    // Has to come before the triggers, since AddTrigger refuses an unknown id. Each change given
    // becomes a trigger of its own, all with the same filter.
    UpdaterRegistry::RegisterUpdater(made);
    (UpdaterRegistry::AddTrigger(made->id, filter, changes), ...);
    return made;
  }
  // Opens no transaction, so it is for use inside changed, inside a started transaction or in an
  // updater.
  static void setMark(const Ref<Element>& e, const char* text) {
    e->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(String(text));
  }
  String markOf(ElementId id) {
    return document->get_Element(id)->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->AsString();
  }
  std::vector<std::string> names(const std::vector<Ref<UpdaterInfo>>& infos) {
    std::vector<std::string> all;
    for (const auto& i : infos) all.push_back(i->get_UpdaterName());
    return all;
  }
};

TEST_F(Updaters, AnUpdaterRunsOnceAtCommitInTheSameUndoStep) {
  const auto marker = watching(walls, addition);
  marker->then = [](const Ref<UpdaterData>& data) {
    for (ElementId id : data->GetAddedElementIds()) setMark(data->GetDocument()->get_Element(id), "new");
  };
  // Taken before the change, so that steps + 1 below shows the updater's marks to be part of the
  // user's step and not a step of their own.
  const auto steps = document->native().undoNames().size();
  const Ids made = changed([&] {
    Ids ids;
    for (int i = 0; i < 3; ++i) ids.push_back(newWall(i + 1)->get_Id());
    // The second wall is made and deleted within one transaction. It is told neither as added nor
    // as deleted, which leaves the first and the third.
    document->Delete(ids[1]);
    return Ids{ids[0], ids[2]};
  });
  EXPECT_EQ(marker->calls, 1);
  EXPECT_EQ(marker->added, made);
  // A wall that is new in the transaction counts as added only, although it may be edited before
  // the commit.
  EXPECT_EQ(marker->modified, Ids());
  EXPECT_EQ(marker->deleted, Ids());
  EXPECT_EQ(markOf(made[1]), String("new"));
  EXPECT_EQ(document->native().undoNames().size(), steps + 1);
  // One undo removes walls and marks together. It does not call the updater, so the count stays at
  // 1.
  document->native().undo();
  EXPECT_FALSE(document->get_Element(made[0]));
  EXPECT_EQ(marker->calls, 1);
}

// Of 10,000 walls and one parameter: exactly those that have another value afterwards.
TEST_F(Updaters, WatchOneParameterOfManyWalls) {
  eng::ADocument& d = document->native();
  std::vector<const eng::VWall*> all;
  changed([&] {
    for (int i = 0; i < 10'000; ++i) all.push_back(&*d.add<eng::VWall>());
  });
  // Registered only now, so that making the walls does not count among the calls.
  const auto watcher = watching(walls, mark);
  Ids ids;
  changed([&] {
    for (const auto* w : all) {
      d.edit(*w)->mark = "x";
      // Collected in the order of creation, which the comparison needs: the updater is told its
      // ids in ascending order.
      ids.push_back(w->id());
    }
  });
  EXPECT_EQ(watcher->calls, 1);
  EXPECT_EQ(watcher->modified, ids);
  changed([&] {
    // None of this may call the watcher. The height is another parameter, the wall for the door is
    // added and not modified, and the mark of wall 5 goes from x to y and back to x, which is no
    // change once the transaction ends.
    for (const auto* w : all) d.edit(*w)->height = 7;
    newDoor(newWall(), {3, 0, 0});
    d.edit(*all[5])->mark = "y";
    d.edit(*all[5])->mark = "x";
  });
  EXPECT_EQ(watcher->calls, 1) << "nothing that it watches has changed";
}

TEST_F(Updaters, EachChangeTypeMeansWhatItSays) {
  const auto [wall, door, other] = changed([&] {
    const Ref<Wall> w = newWall();
    return std::tuple(w, newDoor(w, {3, 0, 0}), newWall({0, 20, 0}, {10, 20, 0}));
  });
  const ElementId w = wall->get_Id(), d = door->get_Id(), o = other->get_Id();
  const auto move = [&](const Ref<Element>& e, double y) {
    ElementTransformUtils::MoveElement(document, e->get_Id(), {0, y, 0});
  };
  // The cases run in turn on the same model and build on each other. The first leaves the mark at
  // 1, so the later one that sets 2 and then 1 changes nothing, and no updater is told of it.
  const struct {
    const char* what;
    std::function<void()> change;
    // What each watcher should be told; doors is for the one that watches the geometry of doors.
    // In the second case the wall moves: any and geometry hold the wall, marks is empty, and doors
    // holds the door, which moves with its wall.
    Ids any, geometry, marks, doors;
  } cases[] = {
      {"a mark", [&] { setMark(wall, "1"); }, {w}, {}, {w}, {}},
      {"another place", [&] { move(wall, 1); }, {w}, {w}, {}, {d}},
      {"the type",
       [&] {
         // Both walls are of this type, so one edit reaches both, and the door in the first wall
         // as well. The type itself does not pass the filter for walls.
         document->native().edit(static_cast<const eng::WallType&>(wallType->native()))->layers = {{1, {}}};
       },
       {w, o},
       {w, o},
       {},
       {d}},
      {"a door more in the wall",
       [&] {
         // Only the wall that is cut is told. The new door is an addition and not a modification,
         // so the watcher of door geometry hears nothing.
         newDoor(other, {3, 20, 0});
       },
       {o},
       {o},
       {},
       {}},
      {"and back", [&] { setMark(wall, "2"), setMark(wall, "1"); }, {}, {}, {}, {}},
      {"a pin", [&] { other->set_Pinned(true); }, {o}, {}, {}, {}},
  };
  // Registered after the elements have been made and the table has been set up; the changes run
  // only in the loop below.
  const auto ofAny = watching(walls, any), ofGeometry = watching(walls, geometry), ofMark = watching(walls, mark),
             ofDoors = watching(doors, geometry),
             ofWidth = watching(walls, Element::GetChangeTypeParameter(BuiltInParameter::WALL_ATTR_WIDTH_PARAM)),
             ofLength = watching(walls, Element::GetChangeTypeParameter(BuiltInParameter::CURVE_ELEM_LENGTH));
  for (const auto& c : cases) {
    // Needed because a watcher that is not called keeps the ids of an earlier case. ofLength is
    // left out, as it is judged by its calls.
    for (const auto& u : {ofAny, ofGeometry, ofMark, ofDoors, ofWidth}) u->modified = {};
    changed(c.change);
    EXPECT_EQ(ofAny->modified, c.any) << c.what;
    EXPECT_EQ(ofGeometry->modified, c.geometry) << c.what;
    EXPECT_EQ(ofWidth->modified, c.geometry) << c.what << ": calculated values follow the shape";
    EXPECT_EQ(ofMark->modified, c.marks) << c.what;
    EXPECT_EQ(ofDoors->modified, c.doors) << c.what;
    EXPECT_EQ(ofLength->calls, 0) << c.what;
  }
  // Sets the ends 7 apart, the first change of length here. As ofLength has not been called
  // before, its list can only come from this.
  changed([&] { as<LocationCurve>(wall->get_Location())->set_Curve(Line::get_Bound({0, 1, 0}, {7, 1, 0})); });
  EXPECT_EQ(ofLength->modified, Ids{w});
}

TEST_F(Updaters, DeletedElementsAreJudgedAsTheyWere) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {3, 0, 0}); });
  const Ids gone{wall->get_Id(), door->get_Id()};
  // The last filter asks for a level that neither element is on. By the commit the elements are
  // gone, so class, category and level must be judged from their state before the deletion.
  const auto ofWalls = watching(walls, deletion), ofDoors = watching(doors, deletion),
             later = watching(New<ElementLevelFilter>(ElementId(123456)), deletion);
  changed([&] { document->Delete(wall); });
  EXPECT_EQ(ofWalls->deleted, Ids{gone[0]});
  EXPECT_EQ(ofDoors->deleted, Ids{gone[1]}) << "it went with its wall";
  EXPECT_EQ(later->calls, 0);
  EXPECT_FALSE(document->get_Element(gone[0]));
}

TEST_F(Updaters, TellWhichChangeItWas) {
  const Ref<Wall> a = changed([&] { return newWall(); }), b = changed([&] { return newWall({0, 5, 0}, {9, 5, 0}); });
  // Uses the overload that takes a parameter object. Only the parameter's id is kept, so a change
  // type made from wall a serves for wall b as well.
  const auto height = Element::GetChangeTypeParameter(a->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM));
  const auto both = ChangeType::ConcatenateChangeTypes(mark, height);
  EXPECT_TRUE(both->Contains(mark));
  EXPECT_FALSE(mark->Contains(both));
  EXPECT_TRUE(any->Contains(both));
  // Any covers modifications alone. An updater that must also hear of new elements needs a further
  // trigger for additions.
  EXPECT_FALSE(any->Contains(addition));
  // Joining works like a union: neither the order nor the second mention of height makes a
  // difference.
  EXPECT_TRUE(both->IsIdentical(ChangeType::ConcatenateChangeTypes(height, both)));
  EXPECT_FALSE(both->IsIdentical(height));

  const auto exact = watching(walls, both), broad = watching(walls, any);
  // Counts the runs of the shared lambda. The checks inside it would go unnoticed if it were not
  // called, so the test ends by asking for 2, one run for each updater.
  int asked = 0;
  exact->then = broad->then = [&](const Ref<UpdaterData>& data) {
    ++asked;
    EXPECT_EQ(data->GetModifiedElementIds(), (Ids{a->get_Id(), b->get_Id()}));
    EXPECT_TRUE(data->IsChangeTriggered(a->get_Id(), mark));
    EXPECT_FALSE(data->IsChangeTriggered(a->get_Id(), height));
    EXPECT_TRUE(data->IsChangeTriggered(b->get_Id(), height));
    EXPECT_FALSE(data->IsChangeTriggered(b->get_Id(), mark));
    // One part of a joined type is enough: b has changed in height and not in mark, and yet the
    // answer is true.
    EXPECT_TRUE(data->IsChangeTriggered(b->get_Id(), both));
    EXPECT_FALSE(data->IsChangeTriggered(b->get_Id(), deletion));
    // The level is not among the modified elements, so even the widest type gives false.
    EXPECT_FALSE(data->IsChangeTriggered(level->get_Id(), any));
    EXPECT_THROW(data->IsChangeTriggered(b->get_Id(), nullptr), ArgumentNullException);
  };
  changed([&] {
    setMark(a, "x");
    b->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(7.0);
  });
  EXPECT_EQ(asked, 2);
}

TEST_F(Updaters, RunByPriorityAndInTheirExplicitOrder) {
  std::string order;
  Ref<TestUpdater> all[4];
  const ChangePriority priorities[] = {ChangePriority::Annotations, ChangePriority::Masses, ChangePriority::Masses,
                                       ChangePriority::GridsLevelsReferencePlanes};
  for (int i = 0; i < 4; ++i) {
    all[i] = updater(std::string(1, char('a' + i)).c_str());
    all[i]->priority = priorities[i];
    // Takes i by value, since the lambda runs long after the loop has moved on, and order by
    // reference, to write into the one string.
    all[i]->then = [&order, i](auto&) { order += char('a' + i); };
    UpdaterRegistry::RegisterUpdater(all[i]);
    UpdaterRegistry::AddTrigger(all[i]->id, walls, addition);
  }
  const auto run = [&] {
    order.clear();
    changed([&] { newWall(); });
    return order;
  };
  // Grids come before masses and masses before annotations, so d is first and a is last. Between b
  // and c, which have the same priority, the order of registration decides.
  EXPECT_EQ(run(), "dbca");
  // Now b has to wait for a, although its priority is the earlier one: d and c keep their places,
  // then come a and b.
  UpdaterRegistry::SetExecutionOrder(all[0]->id, all[1]->id);
  EXPECT_EQ(run(), "dcab");
  // Adds b before d to a before b, which makes the chain a, b, d. Only c is free of it and moves
  // to the front.
  UpdaterRegistry::SetExecutionOrder(all[1]->id, all[3]->id);
  EXPECT_EQ(run(), "cabd");
  EXPECT_EQ(names(UpdaterRegistry::GetRegisteredUpdaterInfos()), (std::vector<std::string>{"c", "a", "b", "d"}));
  // Would close a circle, since a comes before d by way of b.
  EXPECT_THROW(UpdaterRegistry::SetExecutionOrder(all[3]->id, all[0]->id), ArgumentException);
  EXPECT_THROW(UpdaterRegistry::SetExecutionOrder(all[3]->id, all[3]->id), ArgumentException);
  // Both links went through b. With it gone, a and d are no longer tied, and priorities give d, c,
  // a.
  UpdaterRegistry::UnregisterUpdater(all[1]->id);
  EXPECT_EQ(run(), "dca") << "without the one between them, nothing holds the last";
}

TEST_F(Updaters, SeeWhatOthersHaveChangedButNotTheirOwnChanges) {
  const auto first = watching(walls, any), second = watching(walls, addition);
  first->then = [&](auto&) {
    // Makes a wall on the first call only. A wall at each call would be marked by the second,
    // which would call this one again without end.
    if (first->calls == 1) newWall({0, 50, 0}, {5, 50, 0});
    else setMark(document->get_Element(first->modified[0]), "mine");
  };
  second->then = [](const Ref<UpdaterData>& data) {
    for (ElementId id : data->GetAddedElementIds()) setMark(data->GetDocument()->get_Element(id), "seen");
  };
  // The new wall is an addition, which any does not cover, so the second updater runs first and
  // marks it. That modification calls the first, which makes another wall; the second marks this
  // one too, and the first, called again, overwrites that mark with its own. Both end at two
  // calls, with "seen" on the first wall and "mine" on the other.
  const Ref<Wall> wall = changed([&] { return newWall(); });
  EXPECT_EQ(first->calls, 2) << "each time the second has marked a wall, and not for its own mark";
  EXPECT_EQ(second->calls, 2) << "the first has made another wall";
  EXPECT_EQ(markOf(wall->get_Id()), String("seen"));
  EXPECT_EQ(markOf(second->added.at(0)), String("mine"));
}

TEST_F(Updaters, ThatKeepTriggeringEachOtherAreEnded) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  const auto counts = [&](const char* name) {
    const auto u = updater(name);
    UpdaterRegistry::RegisterUpdater(u);
    UpdaterRegistry::AddTrigger(u->id, walls, mark);
    // Name and count make a new value each time, as Ping1 and then Pong1, so the mark does not
    // settle and each call triggers the other updater. The lambda is stored in the updater that it
    // refers to, so it captures a plain pointer: a Ref would make the updater keep itself alive.
    u->then = [&, u = u.ptr()](auto&) { setMark(wall, (std::string(u->name) + std::to_string(u->calls)).c_str()); };
    return u;
  };
  // The third only watches the same mark. It must neither be named in the message nor be disabled
  // with the other two.
  const auto ping = counts("Ping"), pong = counts("Pong"), calm = watching(walls, mark);
  // Uses a transaction of its own because the status that Commit returns is part of the test.
  Transaction t(document, "never ends");
  t.Start();
  setMark(wall, "go");
  EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
  EXPECT_EQ(markOf(wall->get_Id()), String("go")) << "the user's work stands, and nothing of theirs";
  EXPECT_EQ(host.journal.back(),
            "Error: Updaters keep triggering each other. \"Ping\", \"Pong\" Settled by default: Disable the Updaters.");
  // A loose upper limit: it shows that the loop is cut off, not after how many rounds.
  EXPECT_LT(ping->calls, 100);
  // Read again here, since calm may have been called while the other two were at work. They are
  // disabled by now, so the next mark stays as the user sets it, and calm hears of it once.
  const int before = calm->calls;
  changed([&] { setMark(wall, "again"); });
  EXPECT_EQ(markOf(wall->get_Id()), String("again"));
  EXPECT_EQ(calm->calls, before + 1);
}

// However many write, each once: the one that only watches is called again for all of them together.
TEST_F(Updaters, ThatComeToRestAreNoLoop) {
  const auto watcher = watching(walls, any);
  std::vector<Ref<TestUpdater>> writers;
  for (int i = 0; i < 40; ++i) {
    writers.push_back(watching(walls, addition));
    writers[i]->then = [&](const Ref<UpdaterData>& data) {
      const ElementId id = data->GetAddedElementIds()[0];
      // Adds to the mark instead of setting it, so the length tells how often the writers ran: 40
      // writers with one call each give 40 letters.
      setMark(document->get_Element(id), (std::string(markOf(id)) + "x").c_str());
    };
  }
  const ElementId made = changed([&] { return newWall()->get_Id(); });
  EXPECT_EQ(markOf(made), String(std::string(40, 'x')));
  // Though registered first, the watcher is not called for the new wall itself, because any leaves
  // out additions. Its one call is for the marks.
  EXPECT_EQ(watcher->calls, 1);

  // A change that two hand on along a row, one wall each time
  std::vector<Ref<Wall>> row;
  changed([&] {
    for (int i = 0; i < 60; ++i) row.push_back(newWall({0, 50.0 + 9 * i, 0}, {9, 50.0 + 9 * i, 0}));
  });
  // The two share the row: turn 0 looks at walls 0, 2, 4 and so on, turn 1 at walls 1, 3, 5.
  for (const int turn : {0, 1})
    watching(walls, mark)->then = [&, turn](const Ref<UpdaterData>& data) {
      const Ids ids = data->GetModifiedElementIds();
      // A mark on wall 0 makes the first updater mark wall 1, which makes the second mark wall 2,
      // and so on. With 60 walls that is 59 steps back and forth, yet it ends, because the bound
      // stops at the last wall. It must not be taken for a loop.
      for (std::size_t i = std::size_t(turn); i + 1 < row.size(); i += 2)
        if (std::find(ids.begin(), ids.end(), row[i]->get_Id()) != ids.end()) setMark(row[i + 1], "on");
    };
  changed([&] { setMark(row[0], "on"); });
  EXPECT_EQ(markOf(row.back()->get_Id()), String("on"));
}

// Whatever changes its shape is told of, also where only a neighbour was touched.
TEST_F(Updaters, HearOfWallsWhoseCornersChange) {
  std::vector<Ref<Wall>> all;
  changed([&] {
    // Each of the 16 grid points sends out one wall along x and one along y, 20 long. These 32
    // walls meet at shared corners, so a change to one can reach the shape of others.
    for (int x = 0; x < 4; ++x)
      for (int y = 0; y < 4; ++y) {
        const XYZ at(20 * x, 20 * y, 0);
        all.push_back(newWall(at, at + XYZ(20, 0, 0)));
        all.push_back(newWall(at, at + XYZ(0, 20, 0)));
      }
  });
  const auto thick = changed([&] { return as<WallType>(wallType->Duplicate("Thick")); });
  changed([&] {
    const auto& type = static_cast<const eng::WallType&>(thick->native());
    document->native().edit(type)->layers = {{3, {}}};
  });
  const auto watcher = watching(walls, geometry);
  // The volume serves as the measure of shape: it also changes when only a corner is cut
  // differently.
  const auto volumes = [&] {
    std::vector<double> v;
    for (const auto& w : all) v.push_back(static_cast<const eng::VWall&>(w->native()).getVolume());
    return v;
  };
  // The fixed seed gives the same 60 steps in each run, so the step and index printed on failure
  // can be found again.
  std::mt19937 random(7);
  int neighbours = 0;
  for (int step = 0; step < 60; ++step) {
    const std::vector<double> before = volumes();
    const Ref<Wall>& one = all[random() % all.size()];
    // Some steps may change no geometry, and then the watcher is not called and would still hold
    // the ids of the step before.
    watcher->modified = {};
    changed([&] {
      switch (random() % 4) {
        case 0:
          return one->set_WallType(one->get_WallType()->get_Id() == thick->get_Id() ? wallType : thick);
        case 1:
          // The distance may be 0, so a step can be without effect. The void() after the comma
          // gives these cases a return type that agrees with the others in the lambda.
          return one->get_Location()->Move({double(random() % 3), 0, 0}), void();
        case 2:
          // Flips the flag, so a wall that is drawn a second time is joined again.
          return document->native().edit(static_cast<const eng::VWall&>(one->native()))->unjoined ^= 1, void();
        case 3:
          return document->native().edit(static_cast<const eng::VWall&>(one->native()))->height = 10 + random() % 9,
                                                           void();
      }
    });
    const std::vector<double> now = volumes();
    for (std::size_t i = 0; i < all.size(); ++i) {
      // The check goes one way only. A wall may be told of without a new volume, as when it is
      // merely moved, but one with a new volume must be told of.
      if (std::abs(now[i] - before[i]) < 1e-6) continue;
      const Ids& told = watcher->modified;
      EXPECT_TRUE(std::find(told.begin(), told.end(), all[i]->get_Id()) != told.end()) << step << " " << i;
      // Counts changed walls other than the one that was edited.
      neighbours += all[i]->get_Id() != one->get_Id();
    }
  }
  // Guards the test itself: if the random steps hardly reached any neighbours, the checks above
  // would pass without showing what they are for.
  EXPECT_GT(neighbours, 30);
}

// Nobody loses work because of an updater, and everybody hears why it is gone.
TEST_F(Updaters, ThatFailAreDisabledWhenNobodyDecides) {
  std::vector<std::string> shown;
  host.showToUser = [&](const std::string& text) { shown.push_back(text); };
  // Registered before the failing ones and with the same priority, so its mark is already set when
  // they delete the wall.
  const auto good = watching(walls, addition);
  good->then = [&](const Ref<UpdaterData>& data) {
    setMark(document->get_Element(data->GetAddedElementIds()[0]), "1");
  };
  std::vector<Ref<TestUpdater>> bad;
  for (int i = 0; i < 20; ++i) {
    bad.push_back(watching(walls, addition));
    bad[i]->then = [&](const Ref<UpdaterData>& data) {
      // Deletes the wall before throwing, to show that what a failing updater has done is taken
      // back: the wall is still there afterwards, with its mark.
      document->Delete(data->GetAddedElementIds());
      throw std::runtime_error("no idea");
    };
  }
  // In the first transaction all 20 fail and are disabled; in the second only the good one is left
  // to run. That is why each bad one ends at one call and the good one at two.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(markOf(changed([&] { return newWall()->get_Id(); })), String("1"));
  for (const auto& b : bad) EXPECT_EQ(b->calls, 1);
  EXPECT_EQ(good->calls, 2);
  // One message for each updater that failed, and none from the second transaction.
  ASSERT_EQ(shown.size(), 20u);
  EXPECT_EQ(shown[0], "Error: An updater has failed. \"Test\": no idea Settled by default: Disable the Updater.");
}

// One that fails costs the user nothing but itself.
TEST_F(Updaters, CanBeDisabledWhenTheyFail) {
  struct Disable : IFailuresPreprocessor {
    FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failures) override {
      // Resolves the failures without asking anybody. For a failed updater this means that it is
      // disabled, after which the commit can go on.
      failures->ResolveFailures(failures->GetFailureMessages());
      return FailureProcessingResult::Continue;
    }
  };
  const auto numberOf = [](ElementId id) { return std::to_string(id.get_IntegerValue()); };
  const auto good = watching(walls, addition), bad = watching(walls, addition);
  good->then = [&](const Ref<UpdaterData>& data) {
    const ElementId id = data->GetAddedElementIds()[0];
    // Appends the wall's number instead of setting it. If the good updater ran again on top of its
    // own earlier work, a wall with the id 17 would end up with 1717.
    setMark(document->get_Element(id), (std::string(markOf(id)) + numberOf(id)).c_str());
  };
  bad->then = [](auto&) { throw std::runtime_error("no idea"); };
  Transaction t(document, "t");
  t.SetFailureHandlingOptions(t.GetFailureHandlingOptions()->SetFailuresPreprocessor(New<Disable>()));
  // The same transaction is started twice. The bad updater fails in the first round and is no
  // longer called in the second, so its count stays at 1.
  for (int i = 0; i < 2; ++i) {
    t.Start();
    const Ref<Wall> wall = newWall({0, 20.0 * i, 0}, {9, 20.0 * i, 0});
    EXPECT_EQ(t.Commit(), TransactionStatus::Committed);
    EXPECT_EQ(markOf(wall->get_Id()), String(numberOf(wall->get_Id())))
        << "what others had done before it failed is done anew, not twice";
  }
  EXPECT_EQ(bad->calls, 1);
  // Being disabled is not the same as being unregistered: the id is still known and can be removed
  // here.
  UpdaterRegistry::UnregisterUpdater(bad->id);
}

TEST_F(Updaters, MayUnregisterThemselvesAndOthersWhileTheyRun) {
  const auto a = watching(walls, addition), b = watching(walls, addition), c = watching(walls, addition),
             late = updater();
  // While it runs, a removes itself and b, which would be next, then adds a new updater and only
  // after that makes a second wall. So b is not called, c is told of both walls, and late is told
  // only of the wall made after its registration.
  a->then = [&](auto&) {
    UpdaterRegistry::UnregisterUpdater(a->id);
    UpdaterRegistry::UnregisterUpdater(b->id);
    UpdaterRegistry::RegisterUpdater(late);
    UpdaterRegistry::AddTrigger(late->id, walls, addition);
    newWall({0, 9, 0}, {9, 9, 0});
  };
  changed([&] { newWall(); });
  EXPECT_EQ(a->calls, 1);
  EXPECT_EQ(b->calls, 0);
  EXPECT_EQ(c->calls, 1) << "the next one still runs";
  EXPECT_EQ(c->added.size(), 2u);
  EXPECT_EQ(late->calls, 1) << "for what happened since it is there";
  EXPECT_EQ(late->added.size(), 1u);
}

TEST_F(Updaters, BelongToOneDocumentOrToAll) {
  const Ref<Document> other = newProject();
  const auto both = updater("both"), here = updater("here"), there = updater("there");
  UpdaterRegistry::RegisterUpdater(both, true);
  UpdaterRegistry::RegisterUpdater(here, document);
  UpdaterRegistry::RegisterUpdater(there, other, true);
  for (const auto& u : {both, here, there}) UpdaterRegistry::AddTrigger(u->id, walls, addition);
  changed([&] { newWall(); });
  // Packs three counts into one number, with both in the units, here in the tens and there in the
  // hundreds. 11 means one call each for the first two and none for the updater of the other
  // project.
  EXPECT_EQ(both->calls + 10 * here->calls + 100 * there->calls, 11);
  EXPECT_EQ(names(UpdaterRegistry::GetRegisteredUpdaterInfos(document)), (std::vector<std::string>{"both", "here"}));
  EXPECT_FALSE(UpdaterRegistry::GetIsUpdaterOptional(here->id));
  EXPECT_TRUE(UpdaterRegistry::GetIsUpdaterOptional(there->id));
  // An updater bound to one document cannot watch another; the exception blames the document and
  // not the id.
  EXPECT_EQ(
      thrownBy<ArgumentException>([&] { UpdaterRegistry::AddTrigger(here->id, other, walls, any); }).get_ParamName(),
      "doc");
  other->Close(false);
  EXPECT_FALSE(UpdaterRegistry::IsUpdaterRegistered(there->id)) << "it went with its document";

  // Triggers of documents
  const Ref<Wall> wall = changed([&] { return newWall(); }), next = changed([&] { return newWall(); });
  // Drops the trigger for additions, so that the list of elements below is the only thing that can
  // call this updater.
  UpdaterRegistry::RemoveAllTriggers(both->id);
  UpdaterRegistry::AddTrigger(both->id, document, Ids{wall->get_Id()}, mark);
  both->calls = 0;
  // Both walls get a mark, but only the first was named in the trigger, so its id alone is told.
  changed([&] { setMark(wall, "x"), setMark(next, "x"); });
  EXPECT_EQ(both->calls, 1);
  EXPECT_EQ(both->modified, Ids{wall->get_Id()});
  // Takes away the last trigger. The updater stays registered, but the next mark no longer calls
  // it.
  UpdaterRegistry::RemoveDocumentTriggers(both->id, document);
  changed([&] { setMark(wall, "y"); });
  EXPECT_EQ(both->calls, 1);
  EXPECT_EQ(thrownBy<ArgumentException>([&] {
              UpdaterRegistry::AddTrigger(both->id, document, Ids{ElementId(999999)}, any);
            }).get_ParamName(),
            "elements");
}

TEST_F(Updaters, AreRefusedWhenTheyCannotBeToldApart) {
  const auto known = watching(walls, addition), unknown = updater();
  struct Nameless : TestUpdater {
    using TestUpdater::TestUpdater;
    // Leads to the empty optional in the bridge, which the registry has to refuse.
    Ref<UpdaterId> GetUpdaterId() override { return nullptr; }
  };
  const auto refusal = [](auto f) { return thrownBy<ArgumentException>(f).get_Message(); };
  // Compares only the beginning, as more text follows in the message.
  EXPECT_EQ(refusal([&] { UpdaterRegistry::RegisterUpdater(known); }).substr(0, 45),
            "An updater is registered with this id already");
  // Binding it to a document does not make it another updater: an id can be registered once, for
  // one document or for all.
  EXPECT_EQ(refusal([&] { UpdaterRegistry::RegisterUpdater(known, document); }).substr(0, 45),
            "An updater is registered with this id already");
  EXPECT_EQ(refusal([&] { UpdaterRegistry::RegisterUpdater(New<Nameless>(addIn, "")); }).substr(0, 22),
            "The updater has no id.");
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { UpdaterRegistry::RegisterUpdater(nullptr); }).get_ParamName(),
            "updater");
  // Each of these gets an id that nobody has registered; in the last one only the second argument
  // is unknown. The sentence has 38 characters, so 41 take in the line break and the start of the
  // next line, which shows that the message ends there.
  for (const auto& f : std::initializer_list<std::function<void()>>{
           [&] { UpdaterRegistry::UnregisterUpdater(unknown->id); },
           [&] { UpdaterRegistry::GetIsUpdaterOptional(unknown->id); },
           [&] { UpdaterRegistry::SetIsUpdaterOptional(unknown->id, true); },
           [&] { UpdaterRegistry::AddTrigger(unknown->id, walls, any); },
           [&] { UpdaterRegistry::RemoveAllTriggers(unknown->id); },
           [&] { UpdaterRegistry::SetExecutionOrder(known->id, unknown->id); }})
    EXPECT_EQ(refusal(f).substr(0, 41), "No updater is registered with this id.\nPa");
  // The one question that may be asked about an unknown id: it answers false and does not throw.
  EXPECT_FALSE(UpdaterRegistry::IsUpdaterRegistered(unknown->id));

  const eng::AddIn acme{"Acme", "5a7fc8a1-0d3c-4a3b-9f0e-5b6f1c8d2e90", "ACME"};
  // While the scope lives this add-in is the active one, and it can register only updaters whose
  // id names it.
  const eng::AddInScope scope(host, &acme);
  EXPECT_THROW(UpdaterRegistry::RegisterUpdater(unknown), ArgumentException) << "it is another add-in's";
  const auto own = New<TestUpdater>(application->get_ActiveAddInId(), "own");
  UpdaterRegistry::RegisterUpdater(own);
  EXPECT_EQ(UpdaterRegistry::GetRegisteredUpdaterInfos().back()->get_ApplicationName(), String("Acme"));
  EXPECT_EQ(UpdaterRegistry::GetRegisteredUpdaterInfos().back()->get_AdditionalInformation(), String("for tests"));
}

TEST_F(Updaters, AreCalledAlsoWhenRegenerationIsSuspended) {
  const auto u = watching(walls, addition);
  const auto wallMade = [&] { changed([&] { newWall(); }); };
  // Two suspensions of one document at once, so each of them sees the other as nested.
  auto outer = New<SuspendUpdating>(document), inner = New<SuspendUpdating>(document, false);
  EXPECT_TRUE(outer->get_Nested() && inner->get_Nested());
  outer->Dispose();
  EXPECT_FALSE(inner->get_Nested());
  wallMade();
  EXPECT_EQ(u->calls, 1);
  // Letting go of the last reference ends the suspension just as Dispose does. The updater is
  // called in either state.
  inner = nullptr;
  wallMade();
  EXPECT_EQ(u->calls, 2);

  const Ref<Wall> wall = changed([&] { return newWall(10); });
  const Ref<FamilyInstance> door = changed([&] { return newDoor(wall, {3, 0, 0}); });
  changed([&] {
    const auto suspended = application->get_Create()->NewSuspendUpdating(document);
    // Reads the door's place from the engine at each use, so the same lambda gives the value
    // before and after.
    const auto at = [&] { return static_cast<const eng::FamilyInstance&>(door->native()).getLocation().get_Y(); };
    const double before = at();
    wall->get_Location()->Move({0, 5, 0});
    EXPECT_EQ(at(), before) << "it follows later";
    // Brings the document up to date at once, still inside the transaction: the wall has moved by
    // 5, and only now does the door follow by the same 5.
    suspended->Dispose();
    EXPECT_EQ(at(), before + 5);
  });

  EXPECT_EQ(thrownBy<ArgumentNullException>([] { New<SuspendUpdating>(nullptr); }).get_ParamName(), "document");
  {  // a new document never begins suspended, wherever it lies in memory
    const Ref<Document> short_lived = newProject();
    // Held beyond the closing of its document. If suspensions were found by a document's address
    // alone, a new document in the same place would inherit this one.
    const auto left = New<SuspendUpdating>(short_lived);
    short_lived->Close(false);
    EXPECT_FALSE(newProject()->native().suspension.holders);
  }
  const eng::AddIn manual{"Manual", "", "", true};
  const eng::AddInScope scope(host, &manual);
  EXPECT_EQ(thrownBy<InvalidOperationException>([&] { New<SuspendUpdating>(document); }).get_Message(),
            "SuspendUpdating is not permitted in manual regeneration mode.");
  // The refused attempt must leave nothing behind, or the document would stay suspended with
  // nobody to end it.
  EXPECT_FALSE(document->native().suspension.holders);
  // Internal use is let through in spite of the manual mode. As no other suspension is alive, it
  // is not nested.
  EXPECT_FALSE(New<SuspendUpdating>(true, document, true)->get_Nested());
}

TEST_F(Updaters, ThatMatterAreNamedByTheDocument) {
  const eng::AddIn acme{"Acme", "5a7fc8a1-0d3c-4a3b-9f0e-5b6f1c8d2e90", "ACME"};
  {
    const eng::AddInScope scope(host, &acme);
    // The updater's id is built from the active add-in's own id, as registering it would otherwise
    // be refused.
    const auto u = New<TestUpdater>(New<AddInId>(Guid(acme.id)), "Acme's marks");
    u->then = [&](const Ref<UpdaterData>& data) {
      setMark(data->GetDocument()->get_Element(data->GetAddedElementIds()[0]), "1");
    };
    // Registered as not optional, which is what makes the document miss it when it is opened.
    UpdaterRegistry::RegisterUpdater(u);
    UpdaterRegistry::AddTrigger(u->id, walls, addition);
    changed([&] { newWall(); });
    // Gone before the document is saved and opened, so the message must come from what the
    // document itself has noted of the updater that changed it.
    UpdaterRegistry::UnregisterUpdater(u->id);
  }
  const std::string path = testing::TempDir() + "updaters_that_matter.tarsil";
  ASSERT_EQ(host.saveDocument(document->native(), path), eng::Err::None);
  host.closeDocument(document->native());
  const auto& opened = host.openDocument(path);
  EXPECT_NE(std::find(host.journal.begin(), host.journal.end(),
                      "The document was changed by the updater \"Acme's marks\" of \"Acme\", which is not registered."),
            host.journal.end());
  // The name is read from the opened document, by the id alone.
  EXPECT_EQ(eng::AddInId(&acme).getAddInNameFromDocument(opened), "Acme");
  std::remove(path.c_str());
}

// An import draws its families in secret: an updater is told of the project alone.
TEST_F(Updaters, HearOfADoorFromAFileOnce) {
  // The process id in the name keeps test runs at the same time from sharing a folder.
  const std::string folder = testing::TempDir() + "updaters" + std::to_string(getpid());
  std::filesystem::create_directories(folder);
  changed([&] { newDoor(newWall(), {5, 0, 0}); });
  EXPECT_TRUE(document->Export(folder, "house", Ref<IFCExportOptions>()));
  // Registered after the door has been made and exported, so only the import can call it.
  const auto marker = watching(doors, addition);
  marker->then = [](const Ref<UpdaterData>& data) { EXPECT_FALSE(data->GetDocument()->get_IsFamilyDocument()); };
  application->OpenIFCDocument(folder + "/house.ifc");
  EXPECT_EQ(marker->calls, 1);
  // The filter asks for a category, which the door's type has as well, so one door gives two ids.
  EXPECT_EQ(marker->added.size(), 2u) << "the door and its type";
  std::filesystem::remove_all(folder);
}
