// Instances of families with voids, which take these out of other elements.
#pragma once
#include <vector>
#include "runtime/Object.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

class Document;
class Element;

class InstanceVoidCutUtils : public Object {
  InstanceVoidCutUtils() = delete;
public:
  static bool CanBeCutWithVoid(const Ref<Element>& element);
  static bool IsVoidInstanceCuttingElement(const Ref<Element>& element);  // its family has voids that cut
  static void AddInstanceVoidCut(const Ref<Document>& document, const Ref<Element>& element,
                                 const Ref<Element>& cuttingInstance);
  static void RemoveInstanceVoidCut(const Ref<Document>& document, const Ref<Element>& element,
                                    const Ref<Element>& cuttingInstance);
  static bool InstanceVoidCutExists(const Ref<Element>& element, const Ref<Element>& cuttingInstance);
  static std::vector<ElementId> GetElementsBeingCut(const Ref<Element>& cuttingInstance);
  static std::vector<ElementId> GetCuttingVoidInstances(const Ref<Element>& element);
};

}  // namespace Vantrel::Tarsil::DB
