#pragma once
#include "runtime/Object.h"
#include "runtime/String.h"

namespace Vantrel::Tarsil::DB {

class Document;

// Implemented by add-ins that want to hear how a transaction ended. They may read the document then, not change it.
class ITransactionFinalizer : public virtual Object {
public:
  virtual void OnCommitted(const Ref<Document>& document, const String& strTransactionName) = 0;
  virtual void OnRolledBack(const Ref<Document>& document, const String& strTransactionName) = 0;
};

}  // namespace Vantrel::Tarsil::DB
