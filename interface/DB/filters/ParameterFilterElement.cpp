/*
 * Carries calls on filter elements, and questions about categories and parameters, over to the
 * engine. Rules have a public and an engine form: engineRules() converts what comes in,
 * publicRules() what goes out. Readers go through engine(this), changes through edit(this) or
 * set(). The static questions need no filter element, so a caller can ask them before Create().
 */
#include "interface/DB/filters/ParameterFilterElement.h"
#include "engine/document/names.h"
#include "engine/filters/ParameterFilterElement.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/filters/FilterRules.h"

namespace Vantrel::Tarsil::DB {

namespace utilities = eng::ParameterFilterUtilities;

bool FilterElement::IsNameUnique(const String& name) const {
  return call([&](const std::string& text) { return eng::isNameFree(engine(this), text); }, ARG(name));
}

Ref<ParameterFilterElement> ParameterFilterElement::Create(const Ref<Document>& aDocument, const String& name,
                                                           const std::vector<ElementId>& categories) {
  // No rules is a valid choice; the longer overload does the work, so both take the same path.
  return Create(aDocument, name, categories, {});
}
Ref<ParameterFilterElement> ParameterFilterElement::Create(const Ref<Document>& aDocument, const String& name,
                                                           const std::vector<ElementId>& categories,
                                                           const std::vector<Ref<FilterRule>>& rules) {
  // The lambda's parameters hide the method's: inside, categories and rules are what ARG hands
  // over.
  return call(
      [](eng::ADocument& document, auto& name, auto& categories, auto& rules) {
        return create<ParameterFilterElement>(document, "Regeneration failed.", [&](eng::ADocument& d) {
          // Rules are converted inside the creating step, so whatever engineRules() throws comes
          // out of create().
          return Engine::create(d, name, categories, engineRules(rules));
        });
      },
      ARG(aDocument), ARG(name), ARG(categories), ARG(rules));
}

std::vector<ElementId> ParameterFilterElement::GetCategories() const { return get<&Engine::categories>(this); }
void ParameterFilterElement::SetCategories(const std::vector<ElementId>& categories) {
  set<&Engine::setCategories>(this, ARG(categories));
}
bool ParameterFilterElement::AllCategoriesFilterable(const std::vector<ElementId>& categories) {
  // For an empty list the answer is true, since there is no category that fails; a single
  // unfilterable one makes it false.
  return call([](auto& ids) { return std::all_of(ids.begin(), ids.end(), utilities::isFilterable); }, ARG(categories));
}

std::vector<Ref<FilterRule>> ParameterFilterElement::GetRules() const {
  return call([&] { return publicRules(published(engine(this).rules)); });
}
void ParameterFilterElement::SetRules(const std::vector<Ref<FilterRule>>& rules) {
  call([&](auto& r) { edit(this)->setRules(engineRules(r)); }, ARG(rules));
}
void ParameterFilterElement::ClearRules() {
  // Empties the engine's list directly instead of passing an empty one through setRules().
  call([&] { edit(this)->rules.clear(); });
}

bool ParameterFilterElement::AllRuleParametersApplicable(const std::vector<Ref<FilterRule>>& rules) const {
  // Judges the rules against the categories this element has now; the rules it holds play no part.
  return call(
      [&](auto& r) { return utilities::areApplicable(documentOf(this), engine(this).categories, engineRules(r)); },
      ARG(rules));
}
// The same question for categories given by the caller, which suits a filter that does not exist
// yet.
bool ParameterFilterElement::AllRuleParametersApplicable(const Ref<Document>& aDocument,
                                                         const std::vector<ElementId>& categories,
                                                         const std::vector<Ref<FilterRule>>& rules) {
  return call([](eng::ADocument& d, auto& ids, auto& r) { return utilities::areApplicable(d, ids, engineRules(r)); },
              ARG(aDocument), ARG(categories), ARG(rules));
}
// Reads the parameter from the rule alone, so neither a document nor a filter element is needed.
ElementId ParameterFilterElement::GetRuleParameter(const Ref<FilterRule>& rule) {
  return call([](const eng::FilterRule& r) { return r.parameter; }, ARG(rule));
}
std::vector<ElementId> ParameterFilterElement::GetRuleParameters() const {
  return get<&Engine::getRuleParameters>(this);
}

// --- ParameterFilterUtilities

namespace utilities = eng::ParameterFilterUtilities;

std::vector<ElementId> ParameterFilterUtilities::GetAllFilterableCategories() {
  return call([] { return published(utilities::getAllFilterableCategories()); });
}
std::vector<ElementId> ParameterFilterUtilities::RemoveUnfilterableCategories(
    const std::vector<ElementId>& categories) {
  // The lambda asks for the engine's Categories, so the result comes in the order in which that
  // container is walked. An empty input gives an empty result.
  return call(
      [](const utilities::Categories& all) {
        std::vector<ElementId> rest;
        for (const ElementId id : all)
          if (utilities::isFilterable(id)) rest.push_back(id);
        return rest;
      },
      ARG(categories));
}
std::vector<ElementId> ParameterFilterUtilities::GetFilterableParametersInCommon(
    const Ref<Document>& aDoc, const std::vector<ElementId>& categories) {
  return call(
      [](eng::ADocument& d, auto& ids) { return published(utilities::getFilterableParametersInCommon(d, ids)); },
      ARG(aDoc), ARG(categories));
}
std::vector<ElementId> ParameterFilterUtilities::GetInapplicableParameters(const Ref<Document>& aDoc,
                                                                           const std::vector<ElementId>& categories,
                                                                           const std::vector<ElementId>& parameters) {
  // rest is taken by value because it is both the working copy and the result; the caller's list
  // stays as it was.
  return call(
      [](eng::ADocument& d, auto& ids, std::vector<ElementId> rest) {
        // Worked out once for all parameters, before the loop over them.
        const auto common = utilities::getFilterableParametersInCommon(d, ids);
        // What the categories have in common is struck out, and the others keep their order and
        // repeats: from P, Q, P, R with just Q in common, P, P, R remain.
        std::erase_if(rest, [&](ElementId id) { return common.find(id) != common.end(); });
        return rest;
      },
      ARG(aDoc), ARG(categories), ARG(parameters));
}
bool ParameterFilterUtilities::IsParameterApplicable(const Ref<Element>& element, ElementId parameter) {
  // The value comes as one of several alternatives, of which the first, at index 0, counts as not
  // applicable. The question is put to this one element, not to its category.
  return callChecked([](const eng::Element& e, ElementId id) { return eng::getFilterableValue(e, id).index() != 0; },
                     ARG(element), ARG(parameter));
}

}  // namespace Vantrel::Tarsil::DB
