/*
 * Tests filters that are stored in a document, from making and changing them to asking which
 * parameters suit which categories. The tests start from the fixture's filter on walls, which has
 * two rules. Changes to the model run inside changed(), and one edit outside it is expected to
 * throw. Refusals are told apart by the name of the argument that the exception carries. The last
 * tests leave single filters aside for the questions of the utilities, then take a parameter away
 * from a filter that uses it.
 */
#include "interface/DB/filters/ParameterFilterElement.h"
#include <unistd.h>
#include "interface/DB/categories/Category.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/filters/FilterRules.h"
#include "interface/DB/parameters/Binding.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Make = ParameterFilterRuleFactory;
using Utilities = ParameterFilterUtilities;

// Walls have a length and doors have none. Most refusals below rest on this pair.
static const ElementId lengthId = BuiltInParameter::CURVE_ELEM_LENGTH, markId = BuiltInParameter::ALL_MODEL_MARK,
                       walls = BuiltInCategory::OST_Walls, doors = BuiltInCategory::OST_Doors;

// Members are built in the order of their declaration, after the base. The rules must therefore
// stand before the filter, whose initializer reads them.
struct ParameterFilters : TestModel {
  // One plain rule and one "not" rule, so that both shapes pass through storing, copying and
  // reading.
  const std::vector<Ref<FilterRule>> rules{Make::CreateGreaterRule(lengthId, 4, 1e-6),
                                           Make::CreateNotEqualsRule(markId, "a", true)};
  // Walls are given twice on purpose: the first test expects to read them back once.
  Ref<ParameterFilterElement> filter = changed([&] {
    return ParameterFilterElement::Create(document, "long", {walls, walls}, rules);
  });
};

TEST_F(ParameterFilters, GiveAndTakeCopiesOfTheirRules) {
  EXPECT_EQ(filter->GetCategories(), std::vector{walls});
  EXPECT_EQ(filter->GetRuleParameters(), (std::vector{lengthId, markId}));
  // Two ways to reach the stored rule by mistake are tried: the copy that was read is set to 7,
  // the rule that was passed to Create to 8. The filter must still say 4.
  const auto read = filter->GetRules();
  as<FilterDoubleRule>(read[0])->set_RuleValue(7);
  as<FilterDoubleRule>(rules[0])->set_RuleValue(8);
  // Reads the rules anew at each call, so it shows what is stored and not what an earlier copy
  // holds.
  const auto value = [&] { return as<FilterDoubleRule>(filter->GetRules()[0])->get_RuleValue(); };
  EXPECT_EQ(value(), 4);
  thrownBy<ModificationOutsideTransactionException>([&] { filter->SetRules(read); });
  // The same list that was refused outside a transaction is taken inside one, and its 7 becomes
  // the stored value.
  changed([&] { filter->SetRules(read); });
  EXPECT_EQ(value(), 7);
  changed([&] { filter->ClearRules(); });
  EXPECT_TRUE(filter->GetRules().empty());
  // Takes back the last change only, which is ClearRules. The rules with the 7 return, not those
  // with the 4.
  document->native().undo();
  EXPECT_EQ(value(), 7);
  // The variable still holds its object after the deletion, but the element behind it is gone, so
  // reading must throw.
  changed([&] { document->Delete({filter->get_Id()}); });
  thrownBy<InvalidObjectException>([&] { filter->GetRules(); });
}

TEST_F(ParameterFilters, SurviveFiles) {
  // One wall on either side of the limit of 4: the length 3 fails and 5 passes, which makes the
  // single hit expected below.
  changed([&] { newWall(3), newWall(5); });
  // The process id keeps test runs at the same time from writing to one file.
  const std::string path = testing::TempDir() + "filters-test" + std::to_string(getpid());
  document->SaveAs(path);
  const auto again = application->OpenDocumentFile(path);
  // Removed as soon as it has been opened, so that nothing further down can leave it behind.
  std::remove(path.c_str());
  // The filter is found by its old id, so ids must outlive saving and opening.
  const auto read = as<ParameterFilterElement>(again->get_Element(filter->get_Id()));
  const auto found = New<FilteredElementCollector>(again)->OfClass<Wall>()->WherePasses(
      New<ElementParameterFilter>(read->GetRules()));
  EXPECT_EQ(found->ToElementIds().size(), 1u);
  // The "not equals" rule must come back as an inverse rule around another, not as a plain
  // comparison.
  EXPECT_TRUE(as<FilterInverseRule>(read->GetRules()[1]));
}

TEST_F(ParameterFilters, HaveNamesOfTheirOwn) {
  EXPECT_TRUE(filter->IsNameUnique("long")) << "its own";
  EXPECT_TRUE(filter->IsNameUnique("short"));
  const auto create = [&](const char* name, std::vector<ElementId> categories, std::vector<Ref<FilterRule>> rules) {
    return changed([&] { return ParameterFilterElement::Create(document, name, categories, rules); });
  };
  // Without rules there is no parameter to check, so walls and doors may stand together here.
  const auto other = create("short", {walls, doors}, {});
  EXPECT_FALSE(filter->IsNameUnique("short"));
  // Each case breaks one condition: a name that is taken, a blank name, a category that cannot be
  // filtered, and a length rule on doors. The last field is the argument that must be blamed.
  const struct {
    const char* name;
    std::vector<ElementId> categories;
    std::vector<Ref<FilterRule>> rules;
    const char* refused;
  } cases[] = {
      {"long", {walls}, {}, "name"},
      {" ", {walls}, {}, "name"},
      {"x", {walls, BuiltInCategory::OST_FloorsCut}, {}, "categories"},
      {"x", {walls, doors}, rules, "rules"},
  };
  // The names bound here hide the fixture's rules, so each case passes its own.
  for (const auto& [name, categories, rules, refused] : cases)
    EXPECT_EQ(thrownBy<ArgumentException>([&] { create(name, categories, rules); }).get_ParamName(), refused);
  // Collecting by the base class finds the filters "long" and "short". A third would mean that a
  // refused call had left something in the model.
  EXPECT_EQ(New<FilteredElementCollector>(document)->OfClass<FilterElement>()->ToElementIds().size(), 2u);
  // Categories and rules are checked against each other from both sides. The second filter has to
  // give up doors before it can take the length rule; the first cannot move to doors while it
  // holds that rule.
  changed([&] {
    EXPECT_EQ(thrownBy<ArgumentException>([&] { other->SetRules(rules); }).get_ParamName(), "rules");
    EXPECT_EQ(thrownBy<ArgumentException>([&] { filter->SetCategories({doors}); }).get_ParamName(), "categories");
    other->SetCategories({walls});
    other->SetRules(rules);
  });
  EXPECT_EQ(other->GetRules().size(), 2u);
}

TEST_F(ParameterFilters, KnowWhichCategoriesShareWhichParameters) {
  const auto has = [](const std::vector<ElementId>& ids, ElementId id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
  };
  const auto all = Utilities::GetAllFilterableCategories();
  EXPECT_TRUE(has(all, walls) && has(all, doors) && !has(all, BuiltInCategory::OST_FloorsCut));
  EXPECT_TRUE(ParameterFilterElement::AllCategoriesFilterable(all));
  // Doors come twice and go out once, the two other ids are dropped, and the rest is ascending.
  // The expected list is built by comparison, so it does not depend on which id is smaller.
  EXPECT_EQ(
      Utilities::RemoveUnfilterableCategories({doors, BuiltInCategory::OST_FloorsCut, ElementId(3), walls, doors}),
      (std::vector{doors < walls ? doors : walls, doors < walls ? walls : doors}));
  EXPECT_TRUE(Utilities::RemoveUnfilterableCategories({}).empty());

  const ElementId phase = BuiltInParameter::PHASE_CREATED;
  EXPECT_TRUE(has(Utilities::GetFilterableParametersInCommon(document, {walls}), lengthId));
  // Adding doors to walls can only shorten the list: the phase stays, the length goes.
  const auto common = Utilities::GetFilterableParametersInCommon(document, {walls, doors});
  EXPECT_TRUE(has(common, phase) && !has(common, lengthId));
  // Here order and repetition are kept, unlike above: both lengths are answered, as they were both
  // asked.
  EXPECT_EQ(Utilities::GetInapplicableParameters(document, {walls, doors}, {phase, lengthId, phase, lengthId}),
            (std::vector{lengthId, lengthId}));
  EXPECT_TRUE(Utilities::IsParameterApplicable(changed([&] { return newWall(); }), lengthId));
  EXPECT_FALSE(Utilities::IsParameterApplicable(level, lengthId));
  EXPECT_FALSE(Utilities::IsParameterApplicable(level, phase)) << "levels are of no phase";

  // Some are poured along walls, others are families.
  const ElementId footings = BuiltInCategory::OST_StructuralFoundation, onLevel = BuiltInParameter::FAMILY_LEVEL_PARAM;
  changed([&] { newFamilyOf(BuiltInCategory::OST_StructuralFoundation)->LoadFamily(document); });
  EXPECT_TRUE(has(Utilities::GetFilterableParametersInCommon(document, {footings}), onLevel));

  // The member asks for the filter's own categories, here walls. The static form takes the
  // categories from the caller, and doors fail on the length.
  EXPECT_TRUE(filter->AllRuleParametersApplicable(rules));
  EXPECT_FALSE(ParameterFilterElement::AllRuleParametersApplicable(document, {doors}, rules));
  EXPECT_EQ(ParameterFilterElement::GetRuleParameter(rules[0]), lengthId);
}

TEST_F(ParameterFilters, CanStillBeChangedWhenTheyHaveLostAParameter) {
  const Ref<Definition> maker = newSharedParameter("Maker");
  const auto onWalls = New<CategorySet>();
  onWalls->Insert(document->get_Settings()->get_Categories()->get_Item("Walls"));
  const Ref<BindingMap> bindings = document->get_ParameterBindings();
  const Ref<Wall> wall = changed([&] { return newWall(); });
  changed([&] { bindings->Insert(maker, New<InstanceBinding>(onWalls)); });
  // The id is read after the binding, since the wall gets the parameter through it.
  const ElementId id = wall->get_Parameter(maker)->get_Id();
  changed([&] { filter->SetRules({rules[0], Make::CreateEqualsRule(id, "A", true)}); });
  // The losses run in turn on one model: first the parameter is unbound from walls, then it is
  // deleted altogether. The second starts from what the first has left.
  const std::function<void()> losses[] = {[&] { bindings->Remove(maker); }, [&] { document->Delete(id); }};
  for (const auto& lose : losses) {
    changed(lose);
    changed([&] {
      // Writing back what the filter already holds must work, though one rule names a parameter
      // that walls no longer have. A strict check of all rules would make such a filter impossible
      // to edit.
      filter->SetRules(filter->GetRules());
      filter->SetCategories({walls});
      EXPECT_THROW(filter->SetCategories({doors}), ArgumentException) << "they have no length";
    });
    // The rule whose parameter is lost stays in the list. Dropping it would leave only the length
    // rule and widen what passes.
    EXPECT_EQ(filter->GetRules().size(), 2u);
    EXPECT_FALSE(New<ElementParameterFilter>(filter->GetRules())->PassesFilter(wall)) << "nor does it let more through";
  }
}
