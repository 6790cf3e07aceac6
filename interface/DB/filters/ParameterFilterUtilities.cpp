/*
 * Answers which categories and parameters can be used in filters by asking the engine and turning
 * its sets into lists. Nothing is kept between calls. Two methods do some work of their own: one
 * thins out the categories given, the other the parameters. Only the latter keeps the caller's
 * order and repetitions.
 */
#include "interface/DB/filters/ParameterFilterUtilities.h"
#include "engine/filters/ParameterFilterElement.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

namespace utilities = eng::ParameterFilterUtilities;

std::vector<ElementId> ParameterFilterUtilities::GetAllFilterableCategories() {
  return call([] { return published(utilities::getAllFilterableCategories()); });
}
std::vector<ElementId> ParameterFilterUtilities::RemoveUnfilterableCategories(
    const std::vector<ElementId>& categories) {
  return call(
      [](const utilities::Categories& all) {
        std::vector<ElementId> rest;
        // Walks the converted categories and not the caller's list, which is why the answer is
        // ascending and has each id once.
        for (const ElementId id : all)
          if (utilities::isFilterable(id)) rest.push_back(id);
        return rest;
      },
      ARG(categories));
}
std::vector<ElementId> ParameterFilterUtilities::GetFilterableParametersInCommon(
    const Ref<Document>& aDoc, const std::vector<ElementId>& categories) {
  // A parameter must belong to all the categories: for walls and doors the length drops out and
  // the phase remains.
  return call(
      [](eng::ADocument& d, auto& ids) { return published(utilities::getFilterableParametersInCommon(d, ids)); },
      ARG(aDoc), ARG(categories));
}
std::vector<ElementId> ParameterFilterUtilities::GetInapplicableParameters(const Ref<Document>& aDoc,
                                                                           const std::vector<ElementId>& categories,
                                                                           const std::vector<ElementId>& parameters) {
  return call(
      [](eng::ADocument& d, auto& ids, std::vector<ElementId> rest) {
        const auto common = utilities::getFilterableParametersInCommon(d, ids);
        // Erasing what is common leaves the rest in place: phase, length, phase, length gives
        // length, length for walls and doors.
        std::erase_if(rest, [&](ElementId id) { return common.find(id) != common.end(); });
        return rest;
      },
      ARG(aDoc), ARG(categories), ARG(parameters));
}
bool ParameterFilterUtilities::IsParameterApplicable(const Ref<Element>& element, ElementId parameter) {
  // Asks this very element for a value and not its category. Index 0 is the answer without a
  // value, so that alternative must stay first.
  return callChecked([](const eng::Element& e, ElementId id) { return eng::getFilterableValue(e, id).index() != 0; },
                     ARG(element), ARG(parameter));
}

}  // namespace Vantrel::Tarsil::DB
