#pragma once
#include "runtime/Failures.h"
#include "runtime/Object.h"

namespace Vantrel::Tarsil::DB {

class FailuresAccessor;

// Implemented by add-ins that deal with the failures of their own transactions: see FailureHandlingOptions.
class IFailuresPreprocessor : public virtual Object {
public:
  virtual FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failuresAccessor) = 0;
};

}  // namespace Vantrel::Tarsil::DB
