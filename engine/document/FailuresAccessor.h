// The failures of one transaction while it ends, for those who deal with them: first the preprocessor of its options,
// then the handlers of the event, then the processor of the application. Each may settle them, end the transaction one
// way or the other, or leave it to the next. If errors remain, the transaction is rolled back; warnings let it pass.
#pragma once
#include "engine/document/FailureHandlingOptions.h"
#include "engine/document/FailureMessage.h"
#include "engine/document/Service.h"

namespace Vantrel::Engine {

using Tarsil::DB::FailureProcessingResult;

class FailuresAccessor : public ReferenceableClass {
public:
  using Failure = RefPtr<FailureMessageAccessor>;
  using Ids = std::vector<ElementId>;
  FailuresAccessor(ADocument& document, const FailureHandlingOptions& options, bool isBeingCommitted)
      : document_(document),
        options_(options),
        committing_(isBeingCommitted) {}

  bool isActive() const { return asking_ || isPending(); }
  ADocument& getDocument() const { return document_; }
  bool isTransactionBeingCommitted() const { return committing_; }
  std::string getTransactionName() const;
  void setTransactionName(std::string name);
  const FailureHandlingOptions& getFailureHandlingOptions() const { return options_; }
  void setFailureHandlingOptions(const FailureHandlingOptions& options) { options_ = options; }

  FailureSeverity getSeverity() const;  // the highest
  std::vector<Failure> getFailureMessages() const;
  std::vector<Failure> getFailureMessages(FailureSeverity severity) const;
  void postFailure(const FailureMessage& failure);
  void replaceFailures(const FailureMessage& failure);  // all of them by this one
  void deleteWarning(const Failure& failure);
  void deleteAllWarnings();
  void journalFailures(const std::vector<Failure>& failures) const;

  bool isFailureResolutionPermitted() const { return committing_ && isActive(); }
  bool isFailureResolutionPermitted(const Failure& failure) const;
  bool isFailureResolutionPermitted(const Failure& failure, FailureResolutionType type) const;
  void resolveFailure(const Failure& failure);
  void resolveFailures(const std::vector<Failure>& failures);  // all or none; warnings without a resolution stay
  bool isElementsDeletionPermitted() const { return isFailureResolutionPermitted(); }
  bool isElementsDeletionPermitted(const Ids& ids, std::string& reason) const;
  void deleteElements(const Ids& ids);

  // A transaction is pending while somebody who deals with its failures waits for a user. Nobody else can change the
  // document until then.
  bool isPending() const;
  bool canCommitPendingTransaction() const;
  bool canRollBackPendingTransaction() const { return isPending(); }
  TransactionStatus commitPendingTransaction();  // both end this object
  TransactionStatus rollBackPendingTransaction();

private:
  friend class ADocument;
  bool owns(const Failure& failure) const;
  void require(const Failure& failure, const char* argument) const;
  void requireResolving() const;
  void mend(FunctionRef<void()> operation);
  FailureProcessingResult process();
  bool delay();
  static void forgetUnfinished(ADocument& document);
  static void postUnfinished(ADocument& document, Err err);
  TransactionStatus endPending(TransactionStatus how);
  static void dismiss(ADocument& document);

  ADocument& document_;
  FailureHandlingOptions options_;
  const bool committing_;
  bool asking_ = false;
  bool remedied_ = false;  // something was done to settle a failure since the model was last brought up to date
  Err state_ = Err::None;  // of the model, after the latest change
  TransactionStatus decision_ = TransactionStatus::Uninitialized;  // of a pending transaction
};

struct ADocument::Failures {  // in the order of their keys
  std::vector<FailuresAccessor::Failure> posted;
  std::vector<FailuresAccessor::Failure> delayed;  // warnings of earlier transactions that are still to be told
};

// Stands in for the user: it deals with what nobody else has settled.
class IFailuresProcessor : public ThreadSafeReferenceCount {
public:
  virtual ~IFailuresProcessor() = default;
  virtual FailureProcessingResult processFailures(FailuresAccessor& failures) = 0;
  virtual void dismiss(ADocument& document) = 0;  // what it waits for has ended otherwise
};
struct FailuresProcessing : Service {
  RefPtr<IFailuresProcessor> processor;  // the latest that was registered
  const AddIn* addIn = nullptr;          // and whose it is
  void dismiss(const AddIn& ended) override {
    if (addIn == &ended) processor = nullptr;
  }
};

}  // namespace Vantrel::Engine
