// Filters that have a name and stand in the document.
#pragma once
#include <vector>
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class FilterElement;
class ParameterFilterElement;
}
namespace Vantrel::Tarsil::DB {

class FilterRule;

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

}  // namespace Vantrel::Tarsil::DB
