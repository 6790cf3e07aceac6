#pragma once
#include "interface/core/Held.h"

namespace Vantrel::Engine {
struct FailureHandlingOptions;
}
namespace Vantrel::Tarsil::DB {

class IFailuresPreprocessor;
class ITransactionFinalizer;

// How the end of a transaction deals with failures, and who hears of it. A copy of the transaction's own: what is set
// here counts once it is given back. The setters give the object itself, so that they can be chained.
class FailureHandlingOptions : public Owning<Vantrel::Engine::FailureHandlingOptions> {
public:
  using Owning::Owning;
  Ref<FailureHandlingOptions> SetForcedModalHandling(bool bFlag);
  Ref<FailureHandlingOptions> SetClearAfterRollback(bool bFlag);
  Ref<FailureHandlingOptions> SetDelayedMiniWarnings(bool bFlag);
  Ref<FailureHandlingOptions> SetTransactionFinalizer(const Ref<ITransactionFinalizer>& finalizer);
  Ref<FailureHandlingOptions> SetFailuresPreprocessor(const Ref<IFailuresPreprocessor>& preprocessor);
  bool GetForcedModalHandling() const;
  bool GetClearAfterRollback() const;
  bool GetDelayedMiniWarnings() const;
  Ref<ITransactionFinalizer> GetTransactionFinalizer() const;  // null when there is none
  Ref<IFailuresPreprocessor> GetFailuresPreprocessor() const;  // nor here
};

}  // namespace Vantrel::Tarsil::DB
