// How the end of a transaction deals with failures, and who hears of it.
#pragma once
#include <string>
#include "foundation/Ownership.h"
#include "runtime/failures/Failures.h"

namespace Vantrel::Engine {

class ADocument;
class FailuresAccessor;

// Hears how a transaction ended. It may read the document; changes, saving and closing are refused meanwhile.
class ITransactionFinalizer : public ThreadSafeReferenceCount {
public:
  virtual ~ITransactionFinalizer() = default;
  virtual void onCommitted(ADocument& document, const std::string& transaction) = 0;
  virtual void onRolledBack(ADocument& document, const std::string& transaction) = 0;
};

// Is the first to see the failures of a transaction.
class IFailuresPreprocessor : public ThreadSafeReferenceCount {
public:
  virtual ~IFailuresPreprocessor() = default;
  virtual Tarsil::DB::FailureProcessingResult preprocessFailures(FailuresAccessor& failures) = 0;
};

struct FailureHandlingOptions {      // a copy shares the objects of add-ins
  bool forcedModalHandling = true;   // the commit returns when all failures are settled, never before
  bool clearAfterRollback = false;   // failures of a transaction that is rolled back are forgotten, not reported
  bool delayedMiniWarnings = false;  // where only warnings remain, they are reported with a later transaction
  bool tellsUser = false;            // what nobody settles is told to the user, not to the journal alone
  RefPtr<ITransactionFinalizer> transactionFinalizer;
  RefPtr<IFailuresPreprocessor> failuresPreprocessor;
};

}  // namespace Vantrel::Engine
