// The failures of one transaction while it ends, for those who deal with them: first the preprocessor of its options,
// then the handlers of the event, then the processor of the application. Each may settle them, end the transaction one
// way or the other, or leave it to the next. If errors remain, the transaction is rolled back; warnings let it pass.
#pragma once
#include <map>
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

  static std::string describe(const ADocument& document, const FailureMessage& failure);  // with its elements
  // Brings all up to date as the end of a transaction does: with what stands in several places, which is made alike.
  static Err settle(ADocument& document);
  // What a commit would say of the first that could not be renewed, with its elements.
  static std::string describeUnfinished(ADocument& document, Err err);
  // Whether all that follows from the document's changes is renewed.
  static bool isUpToDate(const ADocument& document) { return document.renewal_.isCurrent(); }

private:
  friend class ADocument;
  using Failures = ADocument::Failures;
  bool owns(const Failure& failure) const;
  bool isGone(const Failure& failure) const;
  void forgetGone() const;
  void takeDefaults();
  void require(const Failure& failure, const char* argument) const;
  void requireResolving() const;
  void mend(FunctionRef<void()> operation);
  FailureProcessingResult process();
  bool delay();
  static void forgetUnfinished(ADocument& document);
  static void postUnfinished(ADocument& document, Err err);
  static void explainUnfinished(ADocument& document, Err err, FunctionRef<void(const FailureMessage&)> f);
  TransactionStatus endPending(TransactionStatus how);
  static void dismiss(ADocument& document);

  ADocument& document_;
  FailureHandlingOptions options_;
  const bool committing_;
  bool asking_ = false;
  kvx::set<ElementId> deleted_;  // while failures were settled: those that are about nothing else go, too
  bool remedied_ = false;        // something was done to settle a failure since the model was last brought up to date
  Err state_ = Err::None;        // of the model, after the latest change
  TransactionStatus decision_ = TransactionStatus::Uninitialized;  // of a pending transaction
};

// The failures of a document. A scope remembers how far their log was when it began; its roll-back returns to there.
struct ADocument::Failures {
  using Failure = FailuresAccessor::Failure;
  using List = std::map<int, Failure>;  // by their keys: in the order in which they were posted
  enum Place { Gone, Posted, Delayed };
  const List& posted() const { return lists_[Posted]; }
  const List& delayed() const { return lists_[Delayed]; }  // warnings of earlier transactions, still to be told
  std::vector<Failure> all(Place place) const;
  void put(const Failure& failure, Place to);
  void clear(Place place);
  std::size_t mark() const { return steps_.size(); }
  void returnTo(std::size_t mark);
  void forgetSteps() { steps_.clear(); }
private:
  struct Step {
    Failure failure;
    Place from;
  };
  Place move(const Failure& failure, Place to);  // gives where it was
  List lists_[3];                                // nothing stands in the first
  std::vector<Step> steps_;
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
