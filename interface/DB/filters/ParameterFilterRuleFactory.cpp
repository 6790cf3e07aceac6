/*
 * Makes filter rules from a parameter, a comparison and a value. Nearly all makers are written by
 * two macros from the table at the end and meet in the template rule(), which hands the engine's
 * description to publicRule. "Not" makers have no comparison of their own: they use the plain one
 * and count one inversion. A new line in the table also needs its declarations in the header.
 */
#include "interface/DB/filters/ParameterFilterRuleFactory.h"
#include "engine/filters/FilterRule.h"
#include "interface/core/Call.h"

namespace Vantrel::Tarsil::DB {

using eng::Comparison;

// Has a name in place of an id and compares no value, so it does not go through rule().
Ref<FilterRule> ParameterFilterRuleFactory::CreateSharedParameterApplicableRule(const String& parameterName) {
  return call([&](auto&) { return New<SharedParameterApplicableRule>(parameterName); }, ARG(parameterName));
}

// The defaults serve the kinds of value that have no such setting: ids and integers leave both,
// doubles give epsilon, and texts give 0 for it and their own caseSensitive.
template<class V> static Ref<FilterRule> rule(Comparison comparison, int inversions, const Arg<ElementId>& parameter,
                                              const Arg<V>& value, double epsilon = 0, bool caseSensitive = false) {
  return call(
      [&](ElementId id, const auto& v) {
        // The braces fill the fields by position, so their order here must match that of the
        // engine's type.
        return publicRule({id, comparison, v, epsilon, caseSensitive, inversions});
      },
      parameter, value);
}

// OF_TEXT(NotContains, Contains, 1) defines CreateNotContainsRule, which compares with Contains
// and turns the result round once.
#define OF_TEXT(name, comparison, inversions)                                                              \
  Ref<FilterRule> ParameterFilterRuleFactory::Create##name##Rule(ElementId parameter, const String& value, \
                                                                 bool caseSensitive) {                     \
    return rule(Comparison::comparison, inversions, ARG(parameter), ARG(value), 0, caseSensitive);         \
  }
// Writes four overloads, for ids, integers, doubles and, through OF_TEXT on its last line, texts.
// A comparison that makes sense for texts alone uses OF_TEXT directly.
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
