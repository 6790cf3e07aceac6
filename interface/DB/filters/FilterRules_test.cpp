/*
 * Checks the rules, evaluators, value providers and rule factory against a small model of three
 * walls. Most checks run a rule through a collector and compare the ids found with those expected;
 * others call evaluators, providers or ElementPasses directly. Rules are also changed, disposed
 * and read back, to show which objects hold copies of their own.
 */
#include "interface/DB/filters/FilterRules.h"
#include <cmath>
#include "engine/parameters/ParamElem.h"
#include "interface/DB/filters/ElementFilters.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/parameters/Parameter.h"
#include "interface/testing/testModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Make = ParameterFilterRuleFactory;

// One parameter for each kind of value: a double, a text and an element id.
static const ElementId length = BuiltInParameter::CURVE_ELEM_LENGTH, mark = BuiltInParameter::ALL_MODEL_MARK,
                       typeId = BuiltInParameter::ELEM_TYPE_PARAM;

// The lengths are chosen for the tolerances in the tests. 9.9995 lies 0.0005 below 10, so it
// equals 10 within 0.001 but not within 1e-6, and 10.5 lies outside both.
struct FilterRules : TestModel {
  Ref<Wall> almost, ten, longer;
  void SetUp() override {
    changed([&] {
      almost = newWall(9.9995), ten = newWall(10), longer = newWall(10.5);
      // Only this wall gets a mark. Those of the other two stay unset and behave as empty text in
      // the tests below.
      ten->get_Parameter(BuiltInParameter::ALL_MODEL_MARK)->Set("North 7");
    });
  }
  // The results are compared as vectors, so order counts. Expected ids are listed in the order the
  // walls were made: almost, ten, longer.
  std::vector<ElementId> walls(const Ref<FilterRule>& rule) {
    return New<FilteredElementCollector>(document)
        ->OfClass<Wall>()
        ->WherePasses(New<ElementParameterFilter>(rule))
        ->ToElementIds();
  }
  template<class... E> std::vector<ElementId> ids(const E&... elements) { return {elements->get_Id()...}; }
};

TEST_F(FilterRules, CompareWithinATolerance) {
  const auto rule = New<FilterDoubleRule>(New<ParameterValueProvider>(length), New<FilterNumericEquals>(), 10, 0.001);
  // Filter and inverse are both made while the rule value is still 10, which the checks at the end
  // depend on.
  const Ref<ElementFilter> kept = New<ElementParameterFilter>(rule);
  const auto inverse = New<FilterInverseRule>(rule);
  EXPECT_EQ(walls(rule), ids(almost, ten));
  EXPECT_EQ(walls(inverse), ids(longer));
  // The tolerance also narrows the strict comparison: a wall must be longer than 10 by more than
  // 0.001 to count as greater.
  EXPECT_EQ(walls(Make::CreateGreaterRule(length, 10, 0.001)), ids(longer));
  rule->set_RuleValue(10.5);
  EXPECT_EQ(walls(rule), ids(longer));
  rule->Dispose();
  EXPECT_EQ(walls(inverse), ids(longer)) << "it has its own copy";
  // The rule asked for 10.5 before it was disposed, and that would not pass this wall. The filter
  // still compares with 10.
  EXPECT_TRUE(kept->PassesFilter(ten));
}

TEST_F(FilterRules, EvaluatorsCompareAsTheirNamesSay) {
  const struct {
    Ref<FilterNumericRuleEvaluator> evaluator;
    bool less, near, equal, greater;  // of 1 and 2; 1.0 and 1.05 within 0.1; 2 and 2; 3 and 2
  } numeric[] = {
      {New<FilterNumericLess>(), true, false, false, false},
      {New<FilterNumericLessOrEqual>(), true, true, true, false},
      {New<FilterNumericEquals>(), false, true, true, false},
      {New<FilterNumericGreaterOrEqual>(), false, true, true, true},
      {New<FilterNumericGreater>(), false, false, false, true},
  };
  for (const auto& [e, less, near, equal, greater] : numeric) {
    EXPECT_EQ(e->Evaluate(1, 2), less);
    // 1.0 and 1.05 differ by less than 0.1 and count as equal, so Less fails here while
    // LessOrEqual and GreaterOrEqual both pass.
    EXPECT_EQ(e->Evaluate(1.0, 1.05, 0.1), near);
    EXPECT_EQ(e->Evaluate(2, 2), equal);
    EXPECT_EQ(e->Evaluate(3, 2), greater);
    // NAN passes no evaluator, not even the two that include equality.
    EXPECT_FALSE(e->Evaluate(NAN, 2, 0.1));
  }
  const struct {
    Ref<FilterStringRuleEvaluator> evaluator;
    // One digit for each text in that order, 1 for a pass. BeginsWith has 1001001 because "north"
    // begins with "N", "North" and "" when case does not count. When it does, only "" is left.
    const char* passes;  // of "north", against "N", "TH", "ort", "North", "a", "z", "": when case does not count
    const char* strictly;
  } texts[] = {
      {New<FilterStringBeginsWith>(), "1001001", "0000001"}, {New<FilterStringEndsWith>(), "0101001", "0000001"},
      {New<FilterStringContains>(), "1111001", "0010001"},   {New<FilterStringEquals>(), "0001000", "0000000"},
      {New<FilterStringGreater>(), "1000101", "1101101"},    {New<FilterStringGreaterOrEqual>(), "1001101", "1101101"},
      {New<FilterStringLess>(), "0110010", "0010010"},       {New<FilterStringLessOrEqual>(), "0111010", "0010010"},
  };
  // Collecting the digits first lets one failure show the whole row. Case changes the order too:
  // "north" is greater than "TH" only when case counts, since small letters then sort after
  // capitals.
  for (const auto& [e, passes, strictly] : texts) {
    std::string found, exactly;
    for (const char* rhs : {"N", "TH", "ort", "North", "a", "z", ""}) {
      found += e->Evaluate("north", rhs, false) ? '1' : '0';
      exactly += e->Evaluate("north", rhs, true) ? '1' : '0';
    }
    EXPECT_EQ(found, passes);
    EXPECT_EQ(exactly, strictly);
  }
  // Ignoring case must work beyond ASCII, for accented Latin, Greek and Cyrillic letters.
  for (const auto& [capital, small] : {std::pair{"ÄÖÜ ŠŽ Ÿ Ł", "äöü šž ÿ ł"}, {"ΆΉΎ ΑΩ", "άήύ αω"}, {"ЁЖЯ", "ёжя"}}) {
    EXPECT_TRUE(New<FilterStringEquals>()->Evaluate(capital, small, false)) << capital;
    EXPECT_FALSE(New<FilterStringEquals>()->Evaluate(capital, small, true)) << capital;
    EXPECT_TRUE(New<FilterStringContains>()->Evaluate(std::string("№ ") + small + " ×", capital, false)) << capital;
  }
  // The code points of these signs are 32 apart, just like those of the capital and small letters
  // around them. Folding the whole range by adding 32 would make them equal.
  EXPECT_FALSE(New<FilterStringEquals>()->Evaluate("×", "÷", false)) << "signs, between the letters";
  // Empty text is a valid argument, but null is refused under the name of the parameter.
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { texts[0].evaluator->Evaluate("", nullptr, true); }).get_ParamName(),
            "rhs");
}

TEST_F(FilterRules, ReadBackAsTheyWereMade) {
  const auto provider = New<ParameterValueProvider>(mark);
  const auto text = New<FilterStringRule>(provider, New<FilterStringBeginsWith>(), "North", true);
  // Neither the new parameter nor the disposal may reach the rule, which still reads the mark.
  provider->set_Parameter(length);
  provider->Dispose();
  EXPECT_EQ(walls(text), ids(ten));
  EXPECT_TRUE(as<FilterStringBeginsWith>(text->GetEvaluator()));
  // Each call makes a new evaluator, so the two are different objects.
  EXPECT_FALSE(text->GetEvaluator() == text->GetEvaluator());
  text->SetEvaluator(New<FilterStringEndsWith>());
  text->set_RuleString("TH 7");
  // "North 7" ends with "th 7", so "TH 7" matches only once case no longer counts.
  EXPECT_TRUE(walls(text).empty());
  text->set_CaseSensitive(false);
  EXPECT_EQ(walls(text), ids(ten));

  const auto number = New<FilterIntegerRule>(New<ParameterValueProvider>(mark), New<FilterNumericLess>(), 3);
  number->SetEvaluator(New<FilterNumericGreaterOrEqual>());
  EXPECT_TRUE(as<FilterNumericGreaterOrEqual>(number->GetEvaluator()));
  EXPECT_EQ(number->get_RuleValue(), 3);
  // The mark is text and is not converted, so even "North 7" gives the integer rule nothing to
  // compare.
  EXPECT_TRUE(walls(number).empty()) << "a mark is no number";

  // Two inversions cancel out, so this finds the same wall as the text rule itself.
  const auto inverse = New<FilterInverseRule>(New<FilterInverseRule>(text));
  EXPECT_TRUE(as<FilterStringRule>(as<FilterInverseRule>(inverse->GetInnerRule())->GetInnerRule()));
  EXPECT_EQ(walls(inverse), ids(ten));
  // Drops the double inversion and leaves a single one, so the result turns round.
  inverse->SetInnerRule(text);
  EXPECT_EQ(walls(inverse), ids(almost, longer));
}

TEST_F(FilterRules, ProvidersReadOneParameter) {
  const auto provider = New<ParameterValueProvider>(length);
  EXPECT_TRUE(provider->IsDoubleValueSupported(ten) && !provider->IsStringValueSupported(ten));
  // A level has no length at all, which gives false and not an exception.
  EXPECT_FALSE(provider->IsDoubleValueSupported(level));
  EXPECT_EQ(provider->GetDoubleValue(ten), 10);
  // The length is there, but as a double, so asking for an integer throws.
  EXPECT_EQ(thrownBy<ArgumentException>([&] { provider->GetIntegerValue(ten); }).get_ParamName(), "element");
  provider->set_Parameter(mark);
  EXPECT_EQ(provider->GetStringValue(ten), "North 7");
  provider->set_Parameter(typeId);
  EXPECT_EQ(provider->GetElementIdValue(ten), ten->GetTypeId());
  EXPECT_EQ(thrownBy<ArgumentNullException>([&] { provider->GetDoubleValue(nullptr); }).get_ParamName(), "element");
}

TEST_F(FilterRules, TheFactoryMakesEveryComparison) {
  const struct {
    const char* what;
    Ref<FilterRule> rule;
    // An empty list means that no wall may pass. A tolerance of -1 finds nothing, as even a
    // difference of 0 is larger, while "contains nothing" finds all three, since every text
    // contains the empty one, unset marks included.
    std::vector<ElementId> found;
  } cases[] = {
      {"=", Make::CreateEqualsRule(length, 10, 1e-6), ids(ten)},
      {"!=", Make::CreateNotEqualsRule(length, 10, 1e-6), ids(almost, longer)},
      {">=", Make::CreateGreaterOrEqualRule(length, 10, 1e-6), ids(ten, longer)},
      {"<", Make::CreateLessRule(length, 10, 1e-6), ids(almost)},
      {"<=", Make::CreateLessOrEqualRule(length, 10, 1e-6), ids(almost, ten)},
      {"a negative tolerance", Make::CreateEqualsRule(length, 10, -1), {}},
      {"a whole number", Make::CreateGreaterOrEqualRule(length, 10), ids(ten, longer)},
      {"id", Make::CreateEqualsRule(typeId, ten->GetTypeId()), ids(almost, ten, longer)},
      {"another id", Make::CreateNotEqualsRule(typeId, level->get_Id()), ids(almost, ten, longer)},
      {"integer", Make::CreateLessOrEqualRule(mark, 3), {}},
      {"text", Make::CreateGreaterRule(mark, "n", false), ids(ten)},
      {"contains", Make::CreateContainsRule(mark, "TH", false), ids(ten)},
      {"contains nothing", Make::CreateContainsRule(mark, "", true), ids(almost, ten, longer)},
      {"not contains", Make::CreateNotContainsRule(mark, "th", true), ids(almost, longer)},
      {"begins", Make::CreateBeginsWithRule(mark, "No", true), ids(ten)},
      {"not begins", Make::CreateNotBeginsWithRule(mark, "no", true), ids(almost, ten, longer)},
      {"ends", Make::CreateEndsWithRule(mark, "7", true), ids(ten)},
      {"not ends", Make::CreateNotEndsWithRule(mark, "7", true), ids(almost, longer)},
      {"shared", Make::CreateSharedParameterApplicableRule("Fire rating"), {}},
  };
  for (const auto& [what, rule, found] : cases) EXPECT_EQ(walls(rule), found) << what;
  // The class follows the type of the value and not that of the parameter: the mark is text in
  // both lines.
  EXPECT_TRUE(as<FilterIntegerRule>(Make::CreateEqualsRule(mark, 3)));
  EXPECT_TRUE(as<FilterElementIdRule>(Make::CreateEqualsRule(mark, typeId)));
  const auto x = thrownBy<ArgumentNullException>([] { Make::CreateNotEndsWithRule(mark, nullptr, true); });
  EXPECT_EQ(x.get_ParamName(), "value");
  // The exception must name the factory method that was called, not the helper that does the work.
  EXPECT_EQ(x.get_FunctionId().get_Function(),
            "Vantrel::Tarsil::DB::ParameterFilterRuleFactory::CreateNotEndsWithRule");
}

TEST_F(FilterRules, ReadWhatAnElementHasFromItsType) {
  const Ref<FamilyInstance> door = changed([&] { return newDoor(ten, {5, 0, 0}); });
  const ElementId width = BuiltInParameter::FAMILY_WIDTH_PARAM;
  const auto provider = New<ParameterValueProvider>(width);
  const double wide = provider->GetDoubleValue(doorType);
  // The door gives the same width as its type, while a wall has none.
  EXPECT_TRUE(wide > 0 && provider->GetDoubleValue(door) == wide && !provider->IsDoubleValueSupported(ten));
  EXPECT_TRUE(Make::CreateEqualsRule(width, wide, 1e-9)->ElementPasses(door));
  EXPECT_TRUE(Make::CreateEqualsRule(BuiltInParameter::FAMILY_LEVEL_PARAM, level->get_Id())->ElementPasses(door));
  EXPECT_EQ(walls(Make::CreateEqualsRule(BuiltInParameter::WALL_BASE_CONSTRAINT, level->get_Id())),
            ids(almost, ten, longer));
}

TEST_F(FilterRules, SeeWhoCarriesASharedParameter) {
  // Made before the parameter exists, and with only the first part of its name. It must find
  // nothing until the full name is set.
  const auto rule = New<SharedParameterApplicableRule>("Fire");
  ElementId fire;
  changed([&] {
    auto& d = document->native();
    const auto shared = d.add<eng::ParamElemExternal>();
    shared->name = "Fire rating";
    shared->type = ParameterType::Text;
    fire = shared->id();
    const auto binding = d.add<eng::ParamBinding>();
    binding->parameterId = fire;
    // The binding puts the parameter on walls only, so the level serves as the element without it.
    binding->boundCategoryId = BuiltInCategory::OST_Walls;
  });
  // An unset parameter reads as empty text where it is bound. On the level it has no value, so
  // even a comparison with empty text fails there.
  EXPECT_EQ(New<ParameterValueProvider>(fire)->GetStringValue(ten), "") << "never set";
  EXPECT_EQ(walls(Make::CreateEqualsRule(fire, "", true)), ids(almost, ten, longer));
  EXPECT_FALSE(Make::CreateEqualsRule(fire, "", true)->ElementPasses(level));
  EXPECT_TRUE(walls(rule).empty());
  rule->set_ParameterName("Fire rating");
  EXPECT_EQ(rule->get_ParameterName(), "Fire rating");
  EXPECT_EQ(walls(rule), ids(almost, ten, longer));
  EXPECT_FALSE(rule->ElementPasses(level));
  // Carrying a name as its value, the rule must still come back as this class and not as a
  // FilterStringRule.
  EXPECT_TRUE(as<SharedParameterApplicableRule>(New<FilterInverseRule>(rule)->GetInnerRule()));
}
