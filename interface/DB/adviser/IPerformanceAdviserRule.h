#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {

class Document;
class Element;
class ElementFilter;

// Implemented by add-ins that look for what makes a document slow. What a rule finds it gives to
// PerformanceAdviser::PostWarning.
class IPerformanceAdviserRule : public virtual Object {
public:
  virtual void InitCheck(const Ref<Document>& document) = 0;
  virtual void FinalizeCheck(const Ref<Document>& document) = 0;
  virtual void ExecuteElementCheck(const Ref<Document>& document, const Ref<Element>& element) = 0;
  virtual bool WillCheckElements() = 0;  // false: only the first two are called
  virtual Ref<ElementFilter> GetElementFilter(const Ref<Document>& document) = 0;  // null: all elements
  virtual String GetName() = 0;
  virtual String GetDescription() = 0;
};

}  // namespace Vantrel::Tarsil::DB
