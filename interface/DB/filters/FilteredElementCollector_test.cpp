/*
 * Checks collectors, iterators and filters on small models built with the helpers of TestModel.
 * Filters opens one transaction in SetUp, so its tests can change the model directly; Collectors
 * opens none, and its tests use changed() or a transaction of their own. Expected results follow
 * from the model built, from a plain walk over the elements or from a second query. Several tests
 * delete, undo, dispose or keep things in the middle of a loop, because the element iterator reads
 * ahead and reuses its object.
 */
#include "interface/DB/filters/FilteredElementCollector.h"
#include <functional>
#include <random>
#include "engine/views/ViewKinds.h"
#include "engine/walls/VWall.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/filters/SpatialFilters.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/DB/views/View.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;

struct Filters : TestModel {
  Transaction transaction{document, "model"};
  std::vector<Ref<Wall>> walls;     // heights 1 to 10, marks "a" and "B" in turn
  std::vector<Ref<Element>> doors;  // in every second wall

  void SetUp() override {
    transaction.Start();
    // walls[n] has height n + 1. Odd heights get the mark "a" and a door, even ones "B", which
    // makes five doors, in the walls of height 1, 3, 5, 7 and 9.
    for (int i = 1; i <= 10; ++i) {
      walls.push_back(newWall(XYZ(), XYZ(i, 0, 0)));
      walls.back()->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->Set(double(i));
      walls.back()->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set(i % 2 ? "a" : "B");
      if (i % 2) doors.push_back(newDoor(walls.back(), XYZ()));
    }
  }
  Ref<FilteredElementCollector> all() { return New<FilteredElementCollector>(document); }
};
static const ElementId height = BuiltInParameter::WALL_USER_HEIGHT_PARAM;

TEST_F(Filters, RulesInvertedAndCombined) {
  // Six walls are higher than 4: those of 5 to 10.
  const auto tall = ParameterFilterRuleFactory::CreateGreaterRule(height, 4, 1e-6);
  // The last argument turns off regard for case, so "b" matches the "B" of heights 2, 4, 6, 8 and
  // 10.
  const auto marked = ParameterFilterRuleFactory::CreateEqualsRule(ElementId(BuiltInParameter::ALL_MODEL_MARK), "b",
                                                                   false);
  const Ref<ElementFilter> both = New<ElementParameterFilter>(std::vector{tall, marked});
  EXPECT_EQ(all()->WherePasses(both)->ToElementIds().size(), 3u) << "6, 8 and 10";
  // Inversion applies to the joint answer, not to each rule: ten walls less the three that meet
  // both leaves 7. Inverting each rule by itself would leave just heights 1 and 3.
  EXPECT_EQ(all()
                ->OfClass<Wall>()
                ->WherePasses(New<ElementParameterFilter>(std::vector{tall, marked}, true))
                ->ToElementIds()
                .size(),
            7u);
  // Here the single rule is inverted, which leaves heights 1 to 4.
  EXPECT_EQ(all()
                ->OfClass<Wall>()
                ->WherePasses(New<ElementParameterFilter>(New<FilterInverseRule>(tall)))
                ->ToElementIds()
                .size(),
            4u);
  const auto either = New<LogicalOrFilter>(New<ElementCategoryFilter>(BuiltInCategory::OST_Doors), both);
  // Five doors, their two types and the three walls from above make 10.
  EXPECT_EQ(all()->WherePasses(either)->ToElementIds().size(), 10u) << "with two types of doors";
  // OfClass drops the walls and the door types, and Excluding the first door. Results ascend by
  // id, so the second door made comes first.
  EXPECT_EQ(
      all()->WherePasses(either)->OfClass<FamilyInstance>()->Excluding({doors[0]->get_Id()})->FirstElement()->get_Id(),
      doors[1]->get_Id());
  const auto rule = as<FilterDoubleRule>(as<ElementParameterFilter>(both)->GetRules()[0]);
  // If the filter shared this rule, a limit of 0 would let in all five walls marked "B" instead of
  // 3.
  rule->set_RuleValue(0);
  EXPECT_EQ(all()->WherePasses(both)->ToElementIds().size(), 3u) << "what was read is a copy";
  // The exception has to name the parameter and the function of the public call, not something
  // inside the engine.
  const auto x = thrownBy<ArgumentNullException>([&] { New<LogicalAndFilter>(nullptr, both); });
  EXPECT_EQ(x.get_ParamName(), "filter1");
  EXPECT_EQ(x.get_FunctionId().get_Function(), "LogicalAndFilter_constructor");
}

// Whatever index answers it, a collector finds what a walk over all elements finds.
TEST_F(Filters, CollectorsAreSets) {
  // A fixed seed draws the same filters in each run, so a failure can be repeated.
  std::mt19937 random(1);
  const auto draw = [&]() -> Ref<ElementFilter> {
    const bool inverted = random() % 3 == 0;
    switch (random() % 5) {
      case 0:
        return New<ElementClassFilter>(random() % 2 ? typeOf<Wall>() : typeOf<Element>(), inverted);
      case 1:
        return New<ElementCategoryFilter>(random() % 2 ? BuiltInCategory::OST_Doors : BuiltInCategory::OST_Walls,
                                          inverted);
      case 2:
        return New<ElementMulticategoryFilter>(
            std::vector<ElementId>{BuiltInCategory::OST_Doors, BuiltInCategory::OST_Levels}, inverted);
      case 3:
        // This kind takes no inversion; the value drawn for it goes unused. The list may name a
        // wall and a door, so both kinds of element are left out at times.
        return New<ExclusionFilter>(std::vector{walls[random() % 10]->get_Id(), doors[0]->get_Id()});
      default:
        return New<ElementParameterFilter>(
            ParameterFilterRuleFactory::CreateGreaterRule(height, double(random() % 10), 0), inverted);
    }
  };
  // The yardstick: asks PassesFilter about one element after another, for all ids below nextId(),
  // without a collector. Ids that have no element are skipped, and so are internal classes, which
  // collectors are not expected to give. Walking upwards yields the ascending order that
  // ToElementIds() has, so the lists can be compared as they are.
  const auto plain = [&](auto passes) {
    std::vector<ElementId> ids;
    for (int i = 0; i < document->native().elements().nextId(); ++i)
      if (const auto* e = document->native().find(ElementId(i)); e && !e->getRuntimeClass().internal)
        if (const Ref<Element> shown = document->get_Element(e->id()); passes(shown)) ids.push_back(e->id());
    return ids;
  };
  for (int i = 0; i < 200; ++i) {
    const Ref<ElementFilter> a = draw(), b = draw(), c = draw();
    // The chain is read from left to right, hence (a or b) and c in the yardstick.
    const auto joined = all()->WherePasses(a)->UnionWith(all()->WherePasses(b))->IntersectWith(all()->WherePasses(c));
    EXPECT_EQ(joined->ToElementIds(),
              plain([&](auto& e) { return (a->PassesFilter(e) || b->PassesFilter(e)) && c->PassesFilter(e); }));
    // The same three filters are nested the other way, as (a and b) or c, this time within one
    // filter instead of across collectors.
    const auto either = New<LogicalOrFilter>(New<LogicalAndFilter>(a, b), c);
    EXPECT_EQ(all()->WherePasses(either)->ToElementIds(), plain([&](auto& e) { return either->PassesFilter(e); }));
  }
}

// In each other or side by side, as deep and as many as a loop of an add-in makes them.
TEST_F(Filters, MayBeManyAndDeep) {
  const Ref<ElementFilter> isWall = New<ElementClassFilter>(typeOf<Wall>());
  Ref<ElementFilter> deep = isWall, mixed = isWall;
  // Both filters become 100,000 levels deep, one nested in the second operand, the other in the
  // first. Code that took a stack frame per level would need as many frames, for asking and for
  // releasing alike.
  for (int i = 0; i < 100'000; ++i) {
    deep = New<LogicalAndFilter>(isWall, deep);
    // Even steps add an "or" with a level, odd steps an "and" with isWall. The last step, 99,999,
    // is odd, so whatever an "or" let in, just walls are left: 10.
    if (i % 2) mixed = New<LogicalAndFilter>(mixed, isWall);
    else mixed = New<LogicalOrFilter>(mixed, New<ElementLevelFilter>(ElementId(123456)));
  }
  EXPECT_EQ(all()->WherePasses(deep)->ToElementIds().size(), 10u);
  EXPECT_EQ(all()->WherePasses(mixed)->ToElementIds().size(), 10u);
  const auto united = New<FilteredElementCollector>(document, std::vector{walls[0]->get_Id()});
  // i % 4 names the first four walls again and again. A union is a set, so 64,000 of them still
  // give 4 ids.
  for (int i = 0; i < 64'000; ++i)
    united->UnionWith(New<FilteredElementCollector>(document, std::vector{walls[std::size_t(i % 4)]->get_Id()}));
  EXPECT_EQ(united->ToElementIds().size(), 4u);
  // Narrowing to walls keeps the four, and the union with all walls then brings back the other
  // six.
  EXPECT_EQ(united->WherePasses(isWall)->UnionWith(all()->OfClass(typeOf<Wall>()))->ToElementIds().size(), 10u);
}

TEST_F(Filters, AModelThatChangesUnderTheIterator) {
  int met = 0;
  for (const Ref<Element>& e : all()->OfClass<Wall>()) {
    // Ten walls were there at the start. Two go before their turn and the copies came too late, so
    // 8 are met.
    ++met;
    if (met == 1) document->Delete({walls[1]->get_Id(), walls[2]->get_Id()});
    document->native().copy({e->get_Id()});  // more walls, not met in this round
  }
  EXPECT_EQ(met, 8);
  // The walls of SetUp, the deletions and the copies become one step of undo here, which is why a
  // single undo() below takes them all.
  transaction.Commit();
  met = 0;
  for (const Ref<Element>& e : all()->OfClass<Wall>()->OfCategory(BuiltInCategory::OST_Walls)) {
    EXPECT_TRUE(e->get_Id() == walls[0]->get_Id());
    ++met;
    // The loop must end after this, without touching the elements it had read ahead.
    document->native().undo();  // all are gone
  }
  EXPECT_EQ(met, 1);
  document->native().redo();
  // Redo brings back 10 walls less 2 deleted plus 8 copies.
  EXPECT_EQ(all()->OfClass<Wall>()->OfCategory(BuiltInCategory::OST_Walls)->ToElementIds().size(), 16u);
  const auto iterator = all()->GetElementIterator();
  // Closing the document ends the walk quietly: MoveNext answers false and does not throw.
  document->Close(false);
  EXPECT_FALSE(iterator->MoveNext());
}

struct Collectors : TestModel {
  Ref<FilteredElementCollector> all() { return New<FilteredElementCollector>(document); }
};

TEST_F(Collectors, NarrowInPlaceByShortcuts) {
  std::vector<ElementId> walls;
  changed([&] {
    for (int i = 0; i < 3; ++i) walls.push_back(newWall()->get_Id());
    newDoor(wrap<Wall>(document->native().find(walls[0])), {});
  });
  const auto c = all();
  // A narrowing call returns the very collector it was called on, so c stays narrowed for the
  // lines that follow.
  EXPECT_TRUE(c->OfClass(typeOf<Wall>()) == c);
  EXPECT_EQ(c->ToElementIds(), walls);
  EXPECT_EQ(c->FirstElementId(), walls[0]);
  // The category holds wall types as well as walls, which is why the types have to be taken out
  // here and are counted by themselves in the next check.
  EXPECT_EQ(all()->OfCategoryId(BuiltInCategory::OST_Walls)->WhereElementIsNotElementType()->ToElementIds(), walls);
  EXPECT_EQ(all()->OfCategory(BuiltInCategory::OST_Walls)->WhereElementIsElementType()->ToElements().size(),
            std::size_t(document->get_WallTypes()->get_Size()));
  EXPECT_EQ(all()->WhereElementIsCurveDriven()->ToElementIds(), walls);
  // Nothing in this model belongs to a view, so this shortcut leaves everything and OwnedByView()
  // nothing.
  EXPECT_EQ(all()->WhereElementIsViewIndependent()->ToElementIds(), all()->ToElementIds());
  EXPECT_TRUE(all()->OwnedByView(first<View>()->get_Id())->ToElements().empty());
  // The invalid id as design option selects elements in none. Naming a wall twice in Excluding()
  // does no harm.
  EXPECT_EQ(
      all()->ContainedInDesignOption(ElementId())->OfClass<Wall>()->Excluding({walls[1], walls[1]})->ToElementIds(),
      (std::vector{walls[0], walls[2]}));

  // An empty list means no elements, not a collector without limits. It can still be widened by a
  // union.
  const auto nobody = New<FilteredElementCollector>(document, std::vector<ElementId>());
  EXPECT_EQ(nobody->FirstElementId(), ElementId());
  EXPECT_FALSE(nobody->FirstElement());
  EXPECT_EQ(nobody->UnionWith(c)->ToElementIds(), walls);

  const auto ids = c->GetElementIdIterator();
  EXPECT_EQ(ids->GetCurrent(), ElementId());
  // The iterator must not depend on the collector that made it.
  c->Dispose();
  std::vector<ElementId> met;
  while (ids->MoveNext()) met.push_back(ids->get_Current());
  EXPECT_EQ(met, walls);
  EXPECT_TRUE(ids->IsDone() && ids->GetCurrent() == ElementId());
  // Reset() also clears the state behind the last element, so the walk can start over.
  ids->Reset();
  EXPECT_TRUE(!ids->IsDone() && ids->MoveNext() && ids->GetCurrent() == walls[0]);
}

// A loop's object serves the next step, unless somebody keeps it.
TEST_F(Collectors, LoopsGiveWhatCanBeKept) {
  changed([&] {
    for (int i = 0; i < 9; ++i) {
      newDoor(newWall({0, i * 9.0, 0}, {9, i * 9.0, 0}), {4, i * 9.0, 0});
      document->get_Create()->NewGrid(Line::get_Bound({-9, i * 9.0, 0}, {-1, i * 9.0, 0}));
    }
  });
  std::vector<std::pair<ElementId, Ref<Element>>> kept;
  std::vector<ElementId> met;
  // Treats elements in threes: the first object is disposed, the second left alone, the third
  // kept. The iterator has to step on rightly after each, though a kept object may no longer be
  // led to another element.
  const auto meet = [&](const Ref<Element>& e) {
    met.push_back(e->get_Id());
    if (met.size() % 3 == 0) kept.emplace_back(e->get_Id(), e);
    if (met.size() % 3 == 1) e->Dispose();
  };
  const auto expectAll = [&] {
    EXPECT_EQ(met, all()->ToElementIds());
    met.clear();
  };
  for (const Ref<Element>& e : all()) meet(e);
  expectAll();
  // Here get_Current() hands over a temporary that is gone after the statement, so nothing but
  // kept holds the object when the next step asks.
  for (const auto i = all()->GetElementIterator(); i->MoveNext();) meet(i->get_Current());
  expectAll();
  const auto end = all()->end();
  // Postfix ++ holds the object while it steps on, so the iterator finds it shared and must make
  // another; *i++ still shows the earlier element.
  for (auto i = all()->begin(); !(i == end);) meet(*i++);
  expectAll();
  for (const auto& [id, e] : kept) {
    EXPECT_EQ(e->get_Id(), id);
    // A fresh object for the same id must have the same class as the kept one. typeid of a
    // reference gives the class of the object itself, not Element.
    const Ref<Element> again = document->get_Element(id);
    const Element &held = *e, &asked = *again;
    EXPECT_EQ(typeid(held), typeid(asked));
  }

  std::vector<Ref<Curve>> axes;  // which a grid's object keeps and renews
  // If one Grid object were led through all nine, the curves taken from it could change along with
  // it and all end up at the last grid, at Y = 72. Each has to stay at its own i * 9.
  for (const Ref<Element>& grid : all()->OfClass<Grid>()) axes.push_back(as<Grid>(grid)->get_Curve());
  ASSERT_EQ(axes.size(), 9u);
  for (int i = 0; i < 9; ++i) EXPECT_EQ(axes[std::size_t(i)]->get_EndPoint(0).get_Y(), i * 9);
}

// Elements come and go in the middle of a long loop, and what was taken from it still tells the truth.
TEST_F(Collectors, LoopsAreNotLedAstray) {
  std::vector<ElementId> walls, met, expected;
  changed([&] {
    for (int i = 0; i < 100; ++i) walls.push_back(newWall({0, i * 9.0, 0}, {9, i * 9.0, 0})->get_Id());
  });
  const auto height = [](const Ref<Element>& e) {
    return e->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM)->AsDouble();
  };
  Transaction t(document, "Thin out");
  t.Start();
  Ref<Element> kept;
  Ref<DB::Parameter> ofKept;
  // With a deletion at each seventh step and up to 16 turns read ahead, deletions fall where
  // unread turns still point at the wall that goes.
  const auto i = all()->OfClass<Wall>()->GetElementIterator();
  while (i->MoveNext()) {
    const Ref<Element> wall = i->get_Current();
    met.push_back(wall->get_Id());
    EXPECT_GT(height(wall), 0);
    // The twentieth wall met is walls[21], which no deletion in the loop touches. Holding it
    // forces the iterator to go on with a new object.
    if (met.size() == 20) kept = wall, ofKept = wall->get_Parameter(BuiltInParameter::WALL_USER_HEIGHT_PARAM);
    if (met.size() % 7 != 0) continue;
    const auto next = std::find(walls.begin(), walls.end(), met.back()) + 1;  // it and the next one go
    document->Delete({met.back(), *next});
    // The current element was just deleted, so it has to be looked up again and not found.
    EXPECT_FALSE(i->get_Current());
  }
  // Of each eight walls seven are met: walls[0] to walls[6], then walls[6] and walls[7] go, then
  // walls[8] to walls[14], and so on. The walls with n % 8 == 7 go before their turn.
  for (std::size_t n = 0; n < walls.size(); ++n)
    if (n % 8 != 7) expected.push_back(walls[n]);
  EXPECT_EQ(met, expected);
  // Objects of a deleted element refuse to answer but are not lost: after the rollback the same
  // two work again.
  document->Delete({kept->get_Id()});
  thrownBy<InvalidObjectException>([&] { kept->get_Id(); });
  thrownBy<InvalidObjectException>([&] { ofKept->AsDouble(); });
  t.RollBack();
  EXPECT_EQ(kept->get_Id(), met[19]);
  EXPECT_EQ(ofKept->AsDouble(), height(kept));
  EXPECT_EQ(all()->OfClass<Wall>()->ToElementIds(), walls);
}

TEST_F(Collectors, SeeWhatAViewShows) {
  const Ref<Wall> wall = changed([&] { return newWall(); }), hidden = changed([&] { return newWall(); });
  const Ref<View> view = first<View>();
  changed([&] {
    // The wall is hidden by an edit of the engine's view.
    document->native().edit(static_cast<const eng::DBView&>(view->native()))->hiddenIds.insert(hidden->get_Id());
  });
  EXPECT_EQ(
      New<FilteredElementCollector>(document, view->get_Id())->OfCategory(BuiltInCategory::OST_Walls)->ToElementIds(),
      std::vector{wall->get_Id()});
  EXPECT_TRUE(FilteredElementCollector::IsViewValidForElementIteration(document, view->get_Id()));
  // A wall's id is a valid id but not that of a view; the constructor refuses it too, naming its
  // parameter.
  EXPECT_FALSE(FilteredElementCollector::IsViewValidForElementIteration(document, wall->get_Id()));
  EXPECT_EQ(
      thrownBy<ArgumentException>([&] { New<FilteredElementCollector>(document, wall->get_Id()); }).get_ParamName(),
      "viewId");
}

TEST_F(Collectors, IterateOverARegeneratedModel) {
  const Ref<Wall> wall = changed([&] { return newWall(); });
  // The box begins at X = 90, far from where the wall stands at first.
  const auto there = all()->WherePasses(New<BoundingBoxIntersectsFilter>(New<Outline>(XYZ(90, -5, 0), XYZ(120, 5, 9))));
  const auto count = [&] { return std::distance(there->begin(), there->end()); };
  EXPECT_EQ(count(), 0);
  Transaction t(document, "Move");
  t.Start();
  auto& native = static_cast<const eng::VWall&>(wall->native());
  // Moves the axis in the engine without regenerating. The count of 1 that follows shows that
  // begin() brings the model up to date before the box filter looks.
  document->native().edit(native)->axis = native.axis->transformed(eng::geo::Trf::move({100, 0, 0}));
  EXPECT_EQ(count(), 1);
  // Another change, so that the model needs regeneration again and the failure set up next is met.
  document->native().edit(native)->height = 9;
  document->native().failNextRegeneration(eng::Err::Failed);
  thrownBy<RegenerationFailedException>(count);
  t.RollBack();
  EXPECT_EQ(count(), 0);
}

TEST_F(Collectors, RefuseByName) {
  const auto c = all(), gone = all();
  const Ref<DB::Document> other = newProject();
  gone->Dispose();
  // ElementId(nullptr) stands for a missing argument and is refused, unlike the invalid
  // ElementId(), which other tests pass as a value. A null inside a list is reported under the
  // name of the list.
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] { New<FilteredElementCollector>(nullptr); }, "document"},
      {[&] { New<FilteredElementCollector>(document, ElementId(nullptr)); }, "viewId"},
      {[&] { New<FilteredElementCollector>(document, std::vector<ElementId>{nullptr}); }, "elementIds"},
      {[&] { c->WherePasses(nullptr); }, "filter"},
      {[&] { c->OfClass(nullptr); }, "type"},
      {[&] { c->OfCategoryId(nullptr); }, "categoryId"},
      {[&] { c->OwnedByView(nullptr); }, "viewId"},
      {[&] { c->ContainedInDesignOption(nullptr); }, "designOptionId"},
      {[&] { c->Excluding({ElementId(nullptr)}); }, "idsToExclude"},
      {[&] { c->UnionWith(nullptr); }, "other"},
  };
  for (const auto& [f, argument] : cases) EXPECT_EQ(thrownBy<ArgumentNullException>(f).get_ParamName(), argument);
  // A disposed collector is refused both as argument and as the object called.
  thrownBy<InvalidObjectException>([&] { c->IntersectWith(gone); });
  thrownBy<InvalidObjectException>([&] { gone->ToElements(); });
  EXPECT_EQ(thrownBy<ArgumentException>([&] { c->UnionWith(New<FilteredElementCollector>(other)); }).get_ParamName(),
            "other");
  // The refused calls must leave c as it was, still finding what a new collector finds.
  EXPECT_EQ(c->ToElementIds(), all()->ToElementIds()) << "nothing of it changed the collector";
}
