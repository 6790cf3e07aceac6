// Which categories can be filtered by parameters, and by which. All lists of ids are new and ascending, but for those
// that answer a list: these keep its order.
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;
class Element;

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
