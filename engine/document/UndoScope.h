// The three scopes as objects. One that is still open when it is destroyed rolls back. It may be started again once it
// has ended.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/FailureHandlingOptions.h"

namespace Vantrel::Engine {

class UndoScope {
  friend class ADocument;  // which ends it when an outer scope ends
  WeakPointer<ADocument> document_;
  const ADocument::Kind kind_;
  const bool isTrial_;        // of an add-in: all is brought up to date before it begins
  bool beganAtRest_ = false;  // all was up to date then. So who takes it back has nobody follow what was in between
  std::string name_;
  TransactionStatus status_ = TransactionStatus::Uninitialized;
  bool isOpen() const { return status_ == TransactionStatus::Started || status_ == TransactionStatus::Pending; }
  ADocument& open() const;
protected:
  FailureHandlingOptions options_;
  TransactionStatus end(const FailureHandlingOptions& options, bool assimilate = false);
  TransactionStatus undo(const FailureHandlingOptions& options);
public:
  UndoScope(ADocument& document, ADocument::Kind kind, std::string name = {}, bool isTrial = false)
      : document_(&document),
        kind_(kind),
        isTrial_(isTrial),
        name_(std::move(name)) {}
  UndoScope(const UndoScope&) = delete;
  ~UndoScope();
  TransactionStatus start();
  TransactionStatus start(std::string name);
  // RolledBack when the changes cannot stand; Pending when somebody waits for a user to deal with failures.
  TransactionStatus commit() { return end(options_); }
  TransactionStatus rollBack() { return undo(options_); }
  TransactionStatus getStatus() const;
  bool hasStarted() const { return getStatus() != TransactionStatus::Uninitialized; }
  bool hasEnded() const {
    const TransactionStatus status = getStatus();
    return status == TransactionStatus::Committed || status == TransactionStatus::RolledBack;
  }
  const std::string& getName() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }  // counts until the scope ends
};

struct Transaction : UndoScope {
  explicit Transaction(ADocument& d, std::string name = {})
      : UndoScope(d, ADocument::Kind::Transaction, std::move(name)) {}
  using UndoScope::commit, UndoScope::rollBack;
  TransactionStatus commit(const FailureHandlingOptions& options) { return end(options); }  // which count this once
  TransactionStatus rollBack(const FailureHandlingOptions& options) { return undo(options); }
  const FailureHandlingOptions& getFailureHandlingOptions() const { return options_; }
  void setFailureHandlingOptions(const FailureHandlingOptions& options) { options_ = options; }
};
struct SubTransaction : UndoScope {
  explicit SubTransaction(ADocument& d) : UndoScope(d, ADocument::Kind::SubTransaction) {}
};
// In which an add-in tries something, perhaps a thousand times.
struct Trial : UndoScope {
  explicit Trial(ADocument& d) : UndoScope(d, ADocument::Kind::SubTransaction, {}, true) {}
};
struct TransactionGroup : UndoScope {
  explicit TransactionGroup(ADocument& d, std::string name = {})
      : UndoScope(d, ADocument::Kind::Group, std::move(name)) {}
  TransactionStatus assimilate() { return end(options_, true); }  // its transactions become one step of undo
};

}  // namespace Vantrel::Engine
