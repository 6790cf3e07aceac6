// The failures of a transaction that ends, as those see them who deal with them.
#pragma once
#include <vector>
#include "interface/core/Held.h"
#include "runtime/failures/Failures.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {
class FailuresAccessor;
}
namespace Vantrel::Tarsil::DB {

class Document;
class FailureHandlingOptions;
class FailureMessage;
class FailureMessageAccessor;

// The failures of a transaction that is ending. First the preprocessor of its options gets them, then the handlers of
// FailuresProcessing, then the processor of the application. Each may settle some, and answers
//   Continue              leaves the rest to the next
//   ProceedWithCommit     leaves nothing to others. Errors that are still there roll the transaction back
//   ProceedWithRollBack   takes back everything
//   WaitForUserInput      leaves the transaction pending, unless its options force modal handling
class FailuresAccessor : public Object {
  TarsilAPIManagedWeakPointer<Vantrel::Engine::FailuresAccessor> m_wpRefObject;
public:
  using Engine = Vantrel::Engine::FailuresAccessor;
  using Messages = std::vector<Ref<FailureMessageAccessor>>;
  using Ids = std::vector<ElementId>;
  explicit FailuresAccessor(Engine& accessor);
  Engine& native() const { return m_wpRefObject.getValidPtr(); }
  void Dispose() { m_wpRefObject.Dispose(); }

  bool IsActive() const;
  Ref<Document> GetDocument() const;
  FailureSeverity GetSeverity() const;  // the highest
  String GetTransactionName() const;
  void SetTransactionName(const String& transactionName);
  Messages GetFailureMessages() const;
  Messages GetFailureMessages(FailureSeverity severity) const;
  bool IsTransactionBeingCommitted() const;  // else it is being rolled back, and nothing can be settled

  bool IsFailureResolutionPermitted() const;
  bool IsFailureResolutionPermitted(const Ref<FailureMessageAccessor>& failure) const;
  bool IsFailureResolutionPermitted(const Ref<FailureMessageAccessor>& failure,
                                    FailureResolutionType resolutionType) const;
  bool IsElementsDeletionPermitted() const;
  bool IsElementsDeletionPermitted(const Ids& idsToDelete) const;
  bool IsElementsDeletionPermitted(const Ids& idsToDelete, String& reason) const;  // empty: it is permitted
  Ref<FailureHandlingOptions> GetFailureHandlingOptions() const;                   // a copy
  void SetFailureHandlingOptions(const Ref<FailureHandlingOptions>& options);

  void ReplaceFailures(const Ref<FailureMessage>& failure);  // all by this one
  void PostFailure(const Ref<FailureMessage>& failure);
  void DeleteWarning(const Ref<FailureMessageAccessor>& failure);
  void DeleteAllWarnings();
  void ResolveFailure(const Ref<FailureMessageAccessor>& failure);
  void ResolveFailures(const Messages& failures);  // all or none; warnings without a resolution stay
  void DeleteElements(const Ids& idsToDelete);     // and settles the failures that were about them alone
  std::vector<FailureResolutionType> GetAttemptedResolutionTypes(const Ref<FailureMessageAccessor>& failure) const;

  // While a transaction is pending, nobody else can change its document. Both operations end this object.
  bool CanCommitPendingTransaction() const;
  bool CanRollBackPendingTransaction() const;
  bool IsPending() const;
  TransactionStatus CommitPendingTransaction();
  TransactionStatus RollBackPendingTransaction();
  void JournalFailures(const Messages& failures);
};

// Implemented by add-ins that deal with the failures of their own transactions: see FailureHandlingOptions.
class IFailuresPreprocessor : public virtual Object {
public:
  virtual FailureProcessingResult PreprocessFailures(const Ref<FailuresAccessor>& failuresAccessor) = 0;
};

// Implemented by whoever stands in for the user: it deals with all failures that nobody else has settled.
class IFailuresProcessor : public virtual Object {
public:
  virtual FailureProcessingResult ProcessFailures(const Ref<FailuresAccessor>& data) = 0;
  virtual void Dismiss(const Ref<Document>& document) = 0;  // what it waits for has ended without it
};

}  // namespace Vantrel::Tarsil::DB
