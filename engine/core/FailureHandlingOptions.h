// How the end of a transaction deals with failures, and who hears of it.
#pragma once
#include <string>
#include "foundation/Ownership.h"

namespace Vantrel::Engine {

class ADocument;

// Hears how a transaction ended. It may read the document; changes, saving and closing are refused meanwhile.
class ITransactionFinalizer : public ThreadSafeReferenceCount {
public:
  virtual ~ITransactionFinalizer() = default;
  virtual void onCommitted(ADocument& document, const std::string& transaction) = 0;
  virtual void onRolledBack(ADocument& document, const std::string& transaction) = 0;
};

struct FailureHandlingOptions {      // a copy shares the objects of add-ins
  bool forcedModalHandling = true;   // the commit returns when all failures are settled, never before
  bool clearAfterRollback = false;   // a transaction that was rolled back reports none
  bool delayedMiniWarnings = false;  // warnings wait for the end of the outermost scope
  RefPtr<ITransactionFinalizer> transactionFinalizer;
};

}  // namespace Vantrel::Engine
