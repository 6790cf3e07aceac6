#pragma once
#include "runtime/Failures.h"
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class Document;
class FailuresAccessor;

// Implemented by whoever stands in for the user: it deals with all failures that nobody else has settled.
class IFailuresProcessor : public virtual Object {
public:
  virtual FailureProcessingResult ProcessFailures(const Ref<FailuresAccessor>& data) = 0;
  virtual void Dismiss(const Ref<Document>& document) = 0;  // what it waits for has ended without it
};

}  // namespace Vantrel::Tarsil::DB
