/*
 * Wraps one engine rule struct, which holds a parameter, a comparison, a value, a tolerance, a
 * case flag and a count of inversions, in a family of public classes. Constructors take providers
 * and evaluators apart and keep just the parameter id and the comparison, so those objects can
 * change or go later without touching the rule. On the way back, getters make new evaluators from
 * the comparison, and publicRule picks the class from the contents of the struct. The comparing
 * factory methods fill the struct directly and leave that choice to publicRule.
 */
#include "interface/DB/filters/FilterRules.h"
#include "engine/filters/FilterRule.h"
#include "interface/core/Call.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

using eng::Comparison;

// --- value providers

template<class T> static bool supports(ElementId parameter, const Arg<Ref<Element>>& element) {
  // A variant holds one alternative at a time, so at most one of the four checks is true for an
  // element and a parameter. Nothing is converted: a length held as a double is not supported as
  // an integer.
  return callChecked(
      [&](const eng::Element& e) { return std::holds_alternative<T>(eng::getFilterableValue(e, parameter)); }, element);
}
bool FilterableValueProvider::IsStringValueSupported(const Ref<Element>& element) const {
  return call([&] { return supports<std::string>(engine(this), ARG(element)); });
}
bool FilterableValueProvider::IsDoubleValueSupported(const Ref<Element>& element) const {
  return call([&] { return supports<double>(engine(this), ARG(element)); });
}
bool FilterableValueProvider::IsIntegerValueSupported(const Ref<Element>& element) const {
  return call([&] { return supports<int>(engine(this), ARG(element)); });
}
bool FilterableValueProvider::IsElementIdValueSupported(const Ref<Element>& element) const {
  return call([&] { return supports<ElementId>(engine(this), ARG(element)); });
}

// Throws unless the element holds the value as exactly T. Callers who are not sure of the kind ask
// the matching check above first.
template<class T> static T valueOf(ElementId parameter, const Arg<Ref<Element>>& element) {
  return callChecked(
      [&](const eng::Element& e) {
        // Kept in a local because get_if points into it. The result is copied out before the local
        // goes.
        const eng::ParameterValue value = eng::getFilterableValue(e, parameter);
        if (const T* own = std::get_if<T>(&value)) return *own;
        // The name comes from the ARG made in the public method, so the exception names the
        // argument its caller knows.
        throw Exceptions::ArgumentException("The element has no such value of this kind.", element.info.argName);
      },
      element);
}
String FilterableValueProvider::GetStringValue(const Ref<Element>& element) const {
  return call([&] { return String(valueOf<std::string>(engine(this), ARG(element))); });
}
double FilterableValueProvider::GetDoubleValue(const Ref<Element>& element) const {
  return call([&] { return valueOf<double>(engine(this), ARG(element)); });
}
int FilterableValueProvider::GetIntegerValue(const Ref<Element>& element) const {
  return call([&] { return valueOf<int>(engine(this), ARG(element)); });
}
ElementId FilterableValueProvider::GetElementIdValue(const Ref<Element>& element) const {
  return call([&] { return valueOf<ElementId>(engine(this), ARG(element)); });
}

ParameterValueProvider::ParameterValueProvider(ElementId parameter)
    : FilterableValueProvider(make<ElementId>(ARG(parameter))) {}
ElementId ParameterValueProvider::get_Parameter() const {
  return call([&] { return engine(this); });
}
void ParameterValueProvider::set_Parameter(ElementId parameter) {
  // Rules made from this provider earlier keep their old parameter, because ruleOf copied the id.
  call([&](ElementId id) { engine(this) = id; }, ARG(parameter));
}

// --- evaluators

// Every class of them is one comparison. So each needs a constructor, and a row in the way back.
#define OF_ALL(DO, kind) \
  DO(kind, Equals) DO(kind, Greater) DO(kind, GreaterOrEqual) DO(kind, Less) DO(kind, LessOrEqual)
#define OF_TEXTS(DO, kind) DO(kind, BeginsWith) DO(kind, Contains) DO(kind, EndsWith)

// CONSTRUCTOR(Numeric, Less) defines the constructor of FilterNumericLess, which stores
// Comparison::Less. The two functions below rebuild an evaluator from that value alone.
#define CONSTRUCTOR(kind, name) \
  Filter##kind##name::Filter##kind##name() : Filter##kind##RuleEvaluator(Owner(new Comparison(Comparison::name))) {}
OF_ALL(CONSTRUCTOR, Numeric)
OF_ALL(CONSTRUCTOR, String)
OF_TEXTS(CONSTRUCTOR, String)

#define ROW(kind, name)  \
  case Comparison::name: \
    return New<Filter##kind##name>();
static Ref<FilterNumericRuleEvaluator> numericEvaluator(Comparison comparison) {
  // Each row makes a new object, so two calls do not return the same evaluator.
  switch (comparison) {
    OF_ALL(ROW, Numeric)
    default:
      // Comparisons without a numeric class, such as Contains or Carries, end here as null.
      return nullptr;
  }
}
static Ref<FilterStringRuleEvaluator> stringEvaluator(Comparison comparison) {
  switch (comparison) {
    OF_ALL(ROW, String)
    OF_TEXTS(ROW, String)
    default:
      return nullptr;
  }
}

#undef ROW

bool FilterNumericRuleEvaluator::Evaluate(int lhs, int rhs) const {
  // Whole numbers are compared with a tolerance of 0.
  return call([&] { return eng::compare(engine(this), lhs, rhs, 0); });
}
bool FilterNumericRuleEvaluator::Evaluate(double lhs, double rhs, double epsilon) const {
  return call([&] { return eng::compare(engine(this), lhs, rhs, epsilon); });
}
bool FilterStringRuleEvaluator::Evaluate(const String& lhs, const String& rhs, bool caseSensitive) const {
  return call([&](auto& a, auto& b) { return eng::compare(engine(this), a, b, caseSensitive); }, ARG(lhs), ARG(rhs));
}

// --- rules

bool FilterRule::ElementPasses(const Ref<Element>& element) const {
  return call(
      this, [&](const eng::Element& e) { return engine(this).elementPasses(e); }, ARG(element));
}

// Takes the rule by value, so the count goes up in a copy and the caller's rule stays as it was.
// Counting keeps an inverse of an inverse in one flat struct: a plain rule has 0, its inverse 1,
// and the inverse of that 2.
static eng::FilterRule inverse(eng::FilterRule rule) {
  ++rule.inversions;
  return rule;
}
FilterInverseRule::FilterInverseRule(const Ref<FilterRule>& innerRule)
    : FilterRule(call([](auto& inner) { return Owner(new eng::FilterRule(inverse(inner))); }, ARG(innerRule))) {}
// Takes one inversion off a copy: a count of 2 gives another FilterInverseRule with 1, and that
// one gives the plain rule with 0. The count must be at least 1 here, which the constructor,
// SetInnerRule and publicRule see to. Changes to the result do not reach this rule until it is
// passed to SetInnerRule.
Ref<FilterRule> FilterInverseRule::GetInnerRule() const {
  return call([&] {
    eng::FilterRule inner = engine(this);
    --inner.inversions;
    return publicRule(inner);
  });
}
void FilterInverseRule::SetInnerRule(const Ref<FilterRule>& innerRule) {
  // Replaces the whole struct, the old count included. The new count is that of the inner rule
  // plus 1, however deep the old nesting was.
  call([&](auto& inner) { engine(this) = inverse(inner); }, ARG(innerRule));
}

SharedParameterApplicableRule::SharedParameterApplicableRule(const String& parameterName)
    : FilterRule(call(
          [](const std::string& name) {
            // The parameter stays at its default, and the name goes into the value as text. Only
            // the comparison tells this struct from that of a FilterStringRule.
            return Owner(new eng::FilterRule{{}, Comparison::Carries, name});
          },
          ARG(parameterName))) {}
String SharedParameterApplicableRule::get_ParameterName() const {
  return call([&] { return String(std::get<std::string>(engine(this).value)); });
}
void SharedParameterApplicableRule::set_ParameterName(const String& parameterName) {
  set<&eng::FilterRule::value>(this, ARG(parameterName));
}

// A rule that compares with a value, from the arguments of its constructor.
template<class Evaluator, class V>
static Owner<eng::FilterRule> ruleOf(const Arg<Ref<FilterableValueProvider>>& provider,
                                     const Arg<Ref<Evaluator>>& evaluator, const Arg<V>& value, double epsilon = 0,
                                     bool caseSensitive = false) {
  return call(
      [&](ElementId parameter, Comparison comparison, const auto& v) {
        // The braces fill the fields in the order of their declaration, so a new field in the
        // middle of the struct would shift the values here and in the factory's helper. Inversions
        // are left out and take their default.
        return Owner(new eng::FilterRule{parameter, comparison, v, epsilon, caseSensitive});
      },
      provider, evaluator, value);
}

Ref<FilterNumericRuleEvaluator> FilterNumericValueRule::GetEvaluator() const {
  return call([&] { return numericEvaluator(engine(this).comparison); });
}
// Takes over only the comparison. The parameter, value and tolerance stay, and the evaluator
// object is not kept.
void FilterNumericValueRule::SetEvaluator(const Ref<FilterNumericRuleEvaluator>& evaluator) {
  set<&eng::FilterRule::comparison>(this, ARG(evaluator));
}

FilterDoubleRule::FilterDoubleRule(const Ref<FilterableValueProvider>& valueProvider,
                                   const Ref<FilterNumericRuleEvaluator>& evaluator, double ruleValue, double epsilon)
    : FilterNumericValueRule(ruleOf(ARG(valueProvider), ARG(evaluator), ARG(ruleValue), epsilon)) {}
// std::get throws when the value is of another kind. Constructor and setter store a double, and
// publicRule picks this class only for a double, so class and value stay in step. The integer, id
// and text rules rest on the same agreement.
double FilterDoubleRule::get_RuleValue() const {
  return call([&] { return std::get<double>(engine(this).value); });
}
void FilterDoubleRule::set_RuleValue(double ruleValue) { set<&eng::FilterRule::value>(this, ARG(ruleValue)); }
double FilterDoubleRule::get_Epsilon() const { return get<&Engine::epsilon>(this); }
void FilterDoubleRule::set_Epsilon(double epsilon) { set<&eng::FilterRule::epsilon>(this, ARG(epsilon)); }

FilterIntegerRule::FilterIntegerRule(const Ref<FilterableValueProvider>& valueProvider,
                                     const Ref<FilterNumericRuleEvaluator>& evaluator, int ruleValue)
    : FilterNumericValueRule(ruleOf(ARG(valueProvider), ARG(evaluator), ARG(ruleValue))) {}
int FilterIntegerRule::get_RuleValue() const {
  return call([&] { return std::get<int>(engine(this).value); });
}
void FilterIntegerRule::set_RuleValue(int ruleValue) { set<&eng::FilterRule::value>(this, ARG(ruleValue)); }

FilterElementIdRule::FilterElementIdRule(const Ref<FilterableValueProvider>& valueProvider,
                                         const Ref<FilterNumericRuleEvaluator>& evaluator, ElementId ruleValue)
    : FilterNumericValueRule(ruleOf(ARG(valueProvider), ARG(evaluator), ARG(ruleValue))) {}
ElementId FilterElementIdRule::get_RuleValue() const {
  return call([&] { return std::get<ElementId>(engine(this).value); });
}
void FilterElementIdRule::set_RuleValue(ElementId ruleValue) { set<&eng::FilterRule::value>(this, ARG(ruleValue)); }

// The 0 fills the place of the tolerance, which a text rule does not offer, so that caseSensitive
// lands in its own field.
FilterStringRule::FilterStringRule(const Ref<FilterableValueProvider>& valueProvider,
                                   const Ref<FilterStringRuleEvaluator>& evaluator, const String& ruleString,
                                   bool caseSensitive)
    : FilterValueRule(ruleOf(ARG(valueProvider), ARG(evaluator), ARG(ruleString), 0, caseSensitive)) {}
String FilterStringRule::get_RuleString() const {
  return call([&] { return String(std::get<std::string>(engine(this).value)); });
}
void FilterStringRule::set_RuleString(const String& ruleString) { set<&eng::FilterRule::value>(this, ARG(ruleString)); }
bool FilterStringRule::get_CaseSensitive() const { return get<&Engine::caseSensitive>(this); }
void FilterStringRule::set_CaseSensitive(bool caseSensitive) {
  set<&eng::FilterRule::caseSensitive>(this, ARG(caseSensitive));
}
Ref<FilterStringRuleEvaluator> FilterStringRule::GetEvaluator() const {
  // Needs the text table, since BeginsWith, Contains and EndsWith have no row in the numeric one.
  return call([&] { return stringEvaluator(engine(this).comparison); });
}
void FilterStringRule::SetEvaluator(const Ref<FilterStringRuleEvaluator>& evaluator) {
  set<&eng::FilterRule::comparison>(this, ARG(evaluator));
}

// The first test that fits decides, so their order matters. Inversions come first, or an inverted
// double rule would come out as a FilterDoubleRule and hide that it is inverted. Carries comes
// before the fallback at the end, or its name, being text, would make it a FilterStringRule.
Ref<FilterRule> publicRule(const eng::FilterRule& rule) {
  // The public object owns this copy, so its setters leave the given rule alone.
  Owner<eng::FilterRule> copy(new eng::FilterRule(rule));
  if (rule.inversions > 0) return New<FilterInverseRule>(std::move(copy));
  if (rule.comparison == Comparison::Carries) return New<SharedParameterApplicableRule>(std::move(copy));
  if (std::holds_alternative<double>(rule.value)) return New<FilterDoubleRule>(std::move(copy));
  if (std::holds_alternative<int>(rule.value)) return New<FilterIntegerRule>(std::move(copy));
  if (std::holds_alternative<ElementId>(rule.value)) return New<FilterElementIdRule>(std::move(copy));
  return New<FilterStringRule>(std::move(copy));
}
// Keeps order and duplicates. An empty list gives an empty list.
std::vector<Ref<FilterRule>> publicRules(const std::vector<eng::FilterRule>& rules) {
  std::vector<Ref<FilterRule>> all;
  for (const eng::FilterRule& r : rules) all.push_back(publicRule(r));
  return all;
}
// Copies the structs out, so later changes to the public rules do not reach the list.
std::vector<eng::FilterRule> engineRules(const std::vector<Ref<FilterRule>>& rules) {
  std::vector<eng::FilterRule> all;
  for (const Ref<FilterRule>& r : rules) all.push_back(engine(r));
  return all;
}

// --- ParameterFilterRuleFactory

Ref<FilterRule> ParameterFilterRuleFactory::CreateSharedParameterApplicableRule(const String& parameterName) {
  // The lambda ignores the unwrapped name and gives the public string to the constructor, which
  // unwraps it again. Naming the argument here puts it through this method's own call first.
  return call([&](auto&) { return New<SharedParameterApplicableRule>(parameterName); }, ARG(parameterName));
}

// Fills the struct without a provider or an evaluator. CreateNotEqualsRule(length, 10, 1e-6) gives
// Equals, 10.0, 1e-6 and 1 inversion, which publicRule turns into a FilterInverseRule. Its inner
// rule is a FilterDoubleRule.
template<class V> static Ref<FilterRule> rule(Comparison comparison, int inversions, const Arg<ElementId>& parameter,
                                              const Arg<V>& value, double epsilon = 0, bool caseSensitive = false) {
  return call(
      [&](ElementId id, const auto& v) {
        return publicRule({id, comparison, v, epsilon, caseSensitive, inversions});
      },
      parameter, value);
}

#define OF_TEXT(name, comparison, inversions)                                                              \
  Ref<FilterRule> ParameterFilterRuleFactory::Create##name##Rule(ElementId parameter, const String& value, \
                                                                 bool caseSensitive) {                     \
    return rule(Comparison::comparison, inversions, ARG(parameter), ARG(value), 0, caseSensitive);         \
  }
// The type of the value argument selects the overload and so the class of the rule: an int of 3
// leads to a FilterIntegerRule, while 3.0 with an epsilon leads to a FilterDoubleRule. Text comes
// last, through OF_TEXT, which also stands alone for the comparisons that only make sense for
// text.
#define OF_ANY(name, comparison, inversions)                                                                          \
  Ref<FilterRule> ParameterFilterRuleFactory::Create##name##Rule(ElementId parameter, ElementId value) {              \
    return rule(Comparison::comparison, inversions, ARG(parameter), ARG(value));                                      \
  }                                                                                                                   \
  Ref<FilterRule> ParameterFilterRuleFactory::Create##name##Rule(ElementId parameter, int value) {                    \
    return rule(Comparison::comparison, inversions, ARG(parameter), ARG(value));                                      \
  }                                                                                                                   \
  Ref<FilterRule> ParameterFilterRuleFactory::Create##name##Rule(ElementId parameter, double value, double epsilon) { \
    return rule(Comparison::comparison, inversions, ARG(parameter), ARG(value), epsilon);                             \
  }                                                                                                                   \
  OF_TEXT(name, comparison, inversions)

// Name, comparison, and 1 when its result is turned round.
OF_ANY(Equals, Equals, 0)
OF_ANY(NotEquals, Equals, 1)
OF_ANY(Greater, Greater, 0)
OF_ANY(GreaterOrEqual, GreaterOrEqual, 0)
OF_ANY(Less, Less, 0)
OF_ANY(LessOrEqual, LessOrEqual, 0)
OF_TEXT(Contains, Contains, 0)
OF_TEXT(NotContains, Contains, 1)
OF_TEXT(BeginsWith, BeginsWith, 0)
OF_TEXT(NotBeginsWith, BeginsWith, 1)
OF_TEXT(EndsWith, EndsWith, 0)
OF_TEXT(NotEndsWith, EndsWith, 1)

}  // namespace Vantrel::Tarsil::DB
