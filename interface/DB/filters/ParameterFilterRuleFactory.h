// Makes the usual rules in one step. Each call gives a new rule; "not" rules are the inverse of the others.
//   const auto wide = ParameterFilterRuleFactory::CreateGreaterRule(BuiltInParameter::FAMILY_WIDTH_PARAM, 3.0, 1e-6);
//   const auto doors = New<FilteredElementCollector>(document)->OfCategory(BuiltInCategory::OST_Doors);
//   doors->WherePasses(New<ElementParameterFilter>(wide));
#pragma once
#include "interface/DB/filters/FilterRules.h"

namespace Vantrel::Tarsil::DB {

// The type of the value picks the overload, and the third argument helps: (id, 4) is an integer
// rule, while (id, 4, 1e-6) makes 4 a double with a tolerance. There is no state, so calls do not
// affect each other.
class ParameterFilterRuleFactory {
public:
  // The only maker that takes the name of a parameter and not its id.
  static Ref<FilterRule> CreateSharedParameterApplicableRule(const String& parameterName);

  static Ref<FilterRule> CreateEqualsRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateEqualsRule(ElementId parameter, int value);
  // The epsilon travels with the rule as its tolerance. The overloads for ids, integers and texts
  // set it to 0.
  static Ref<FilterRule> CreateEqualsRule(ElementId parameter, double value, double epsilon);
  // The case setting belongs to texts; the other overloads store false.
  static Ref<FilterRule> CreateEqualsRule(ElementId parameter, const String& value, bool caseSensitive);

  // Built as Equals with one inversion, so the result is an inverse rule. Code that looks for the
  // value must look at the rule inside it.
  static Ref<FilterRule> CreateNotEqualsRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateNotEqualsRule(ElementId parameter, int value);
  static Ref<FilterRule> CreateNotEqualsRule(ElementId parameter, double value, double epsilon);
  static Ref<FilterRule> CreateNotEqualsRule(ElementId parameter, const String& value, bool caseSensitive);

  static Ref<FilterRule> CreateGreaterRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateGreaterRule(ElementId parameter, int value);
  // With the value 4 and epsilon 1e-6, a length of 5 passes and one of 3 does not.
  static Ref<FilterRule> CreateGreaterRule(ElementId parameter, double value, double epsilon);
  static Ref<FilterRule> CreateGreaterRule(ElementId parameter, const String& value, bool caseSensitive);

  // A comparison of its own, not Less turned round, so the rule carries no inversion.
  static Ref<FilterRule> CreateGreaterOrEqualRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateGreaterOrEqualRule(ElementId parameter, int value);
  static Ref<FilterRule> CreateGreaterOrEqualRule(ElementId parameter, double value, double epsilon);
  static Ref<FilterRule> CreateGreaterOrEqualRule(ElementId parameter, const String& value, bool caseSensitive);

  static Ref<FilterRule> CreateLessRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateLessRule(ElementId parameter, int value);
  static Ref<FilterRule> CreateLessRule(ElementId parameter, double value, double epsilon);
  // Texts can be put in order too, so the four order comparisons have a text overload like the
  // equalities.
  static Ref<FilterRule> CreateLessRule(ElementId parameter, const String& value, bool caseSensitive);

  // Like GreaterOrEqual, this is compared directly and is not the inverse of Greater.
  static Ref<FilterRule> CreateLessOrEqualRule(ElementId parameter, ElementId value);
  static Ref<FilterRule> CreateLessOrEqualRule(ElementId parameter, int value);
  static Ref<FilterRule> CreateLessOrEqualRule(ElementId parameter, double value, double epsilon);
  static Ref<FilterRule> CreateLessOrEqualRule(ElementId parameter, const String& value, bool caseSensitive);

  // From here on there are only texts: parts of a value are not compared for numbers or ids.
  static Ref<FilterRule> CreateContainsRule(ElementId parameter, const String& value, bool caseSensitive);
  // Contains with one inversion: what that rule accepts is refused here, and the other way round.
  static Ref<FilterRule> CreateNotContainsRule(ElementId parameter, const String& value, bool caseSensitive);
  static Ref<FilterRule> CreateBeginsWithRule(ElementId parameter, const String& value, bool caseSensitive);
  // Uses the comparison of BeginsWith, so a change to that one changes this one too.
  static Ref<FilterRule> CreateNotBeginsWithRule(ElementId parameter, const String& value, bool caseSensitive);
  static Ref<FilterRule> CreateEndsWithRule(ElementId parameter, const String& value, bool caseSensitive);
  // Stands to EndsWith as the other "not" rules stand to theirs.
  static Ref<FilterRule> CreateNotEndsWithRule(ElementId parameter, const String& value, bool caseSensitive);
};

}  // namespace Vantrel::Tarsil::DB
