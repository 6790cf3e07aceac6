#include "engine/document/UndoScope.h"
#include <exception>
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

// Who forgets to commit sees nothing of what he has changed: the journal tells him.
UndoScope::~UndoScope() {
  if (!isOpen() || !document_) return;
  ADocument& document = *document_.ptr();
  const bool isForgotten = kind_ == ADocument::Kind::Transaction && std::uncaught_exceptions() == 0;
  document.abandon(*this);
  if (isForgotten && status_ == TransactionStatus::RolledBack) try {
      document.application().writeJournal("The transaction \"" + name_ +
                                          "\" was neither committed nor rolled back. Its changes are undone.");
    } catch (const std::exception&) {}  // the journal is full, say
}

TransactionStatus UndoScope::getStatus() const {  // closing the document ended its scopes
  return isOpen() && !document_ ? TransactionStatus::RolledBack : status_;
}

ADocument& UndoScope::open() const {
  if (getStatus() != TransactionStatus::Started)
    throw InvalidOperationException("The transaction has not been started or has already ended.");
  return *document_.ptr();
}

TransactionStatus UndoScope::start() {
  ADocument* d = document_.ptr();
  if (!d) throw InvalidObjectException("The document has been closed.");
  if (isOpen()) throw InvalidOperationException("The transaction has already been started.");
  d->begin(*this);
  return status_;
}

TransactionStatus UndoScope::start(std::string name) {
  std::string before = std::exchange(name_, std::move(name));
  try {
    return start();
  } catch (...) {
    name_ = std::move(before);
    throw;
  }
}

// Add-ins are called on the way: this object may be gone when the document is done.
TransactionStatus UndoScope::end(const FailureHandlingOptions& options, bool assimilate) {
  return open().commit(*this, options, assimilate);
}
TransactionStatus UndoScope::undo(const FailureHandlingOptions& options) {
  open().rollBack(*this, options);
  return TransactionStatus::RolledBack;
}

}  // namespace Vantrel::Engine
