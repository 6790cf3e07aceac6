// Filters that are stored in the model: categories and rules that their elements meet.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class FilterElement;
class ParameterFilterElement;
}
namespace Vantrel::Tarsil::DB {

class Document;
class Element;
class FilterRule;

// Filters that have a name and stand in the document.
class FilterElement : public Element {
public:
  using Engine = Vantrel::Engine::FilterElement;
  using Element::Element;
  bool IsNameUnique(const String& name) const;  // no other filter of the document has it
};

// Elements of some categories that pass all its rules. Rules are copied in and out. Refused are categories that cannot
// be filtered, and rules on a parameter that one of the categories lacks.
class ParameterFilterElement : public FilterElement {
public:
  using Engine = Vantrel::Engine::ParameterFilterElement;
  using FilterElement::FilterElement;
  static Ref<ParameterFilterElement> Create(const Ref<Document>& aDocument, const String& name,
                                            const std::vector<ElementId>& categories);
  static Ref<ParameterFilterElement> Create(const Ref<Document>& aDocument, const String& name,
                                            const std::vector<ElementId>& categories,
                                            const std::vector<Ref<FilterRule>>& rules);

  std::vector<ElementId> GetCategories() const;
  void SetCategories(const std::vector<ElementId>& categories);
  static bool AllCategoriesFilterable(const std::vector<ElementId>& categories);

  std::vector<Ref<FilterRule>> GetRules() const;
  void SetRules(const std::vector<Ref<FilterRule>>& rules);
  void ClearRules();
  bool AllRuleParametersApplicable(const std::vector<Ref<FilterRule>>& rules) const;
  static bool AllRuleParametersApplicable(const Ref<Document>& aDocument, const std::vector<ElementId>& categories,
                                          const std::vector<Ref<FilterRule>>& rules);
  static ElementId GetRuleParameter(const Ref<FilterRule>& rule);  // invalid: it names a shared parameter
  std::vector<ElementId> GetRuleParameters() const;                // each once, in the order of the rules
};

// Which categories can be filtered by parameters, and by which. All lists of ids are new and ascending, but for those
// that answer a list: these keep its order.
class ParameterFilterUtilities {
public:
  static std::vector<ElementId> GetAllFilterableCategories();
  static std::vector<ElementId> RemoveUnfilterableCategories(const std::vector<ElementId>& categories);
  static std::vector<ElementId> GetFilterableParametersInCommon(const Ref<Document>& aDoc,
                                                                const std::vector<ElementId>& categories);
  static std::vector<ElementId> GetInapplicableParameters(const Ref<Document>& aDoc,
                                                          const std::vector<ElementId>& categories,
                                                          const std::vector<ElementId>& parameters);
  static bool IsParameterApplicable(const Ref<Element>& element, ElementId parameter);
};

}  // namespace Vantrel::Tarsil::DB
