/*
 * Passes what is asked of a FailuresAccessor on to the engine's accessor, which does the work and
 * keeps the state. The only field here is a weak pointer, so the object is of use no longer than
 * the engine's accessor lives. Failures cross in two directions: shown wraps the engine's messages
 * for the caller, and shared turns the caller's wrappers back into what the engine takes.
 * References and lists go through ARG and call into a lambda, which reaches the engine by
 * engine(this).
 */
#include "interface/DB/failures/FailuresAccessor.h"
#include "engine/document/FailuresAccessor.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/failures/FailureMessage.h"

namespace Vantrel::Tarsil::DB {

using Failure = eng::FailuresAccessor::Failure;
static Failure shared(eng::FailureMessageAccessor& failure) { return Failure(&failure); }
// Order and repeats are kept, and an empty list stays empty.
static std::vector<Failure> shared(const FailuresAccessor::Messages& failures) {
  std::vector<Failure> all;
  for (const Ref<FailureMessageAccessor>& f : failures) all.push_back(shared(engine(f)));
  return all;
}
// Makes new wrappers at every call, so two lists of the same failures hold different objects.
// Compare what they say, not the references.
static FailuresAccessor::Messages shown(const std::vector<Failure>& failures) {
  FailuresAccessor::Messages all;
  for (const Failure& f : failures) all.push_back(New<FailureMessageAccessor>(f));
  return all;
}

// Does not own the accessor. Whoever keeps this object beyond the end of the transaction gets
// InvalidObjectException from its methods, as the tests check with IsActive.
FailuresAccessor::FailuresAccessor(Engine& accessor) : m_wpRefObject(&accessor) {}
bool FailuresAccessor::IsActive() const { return get<&Engine::isActive>(this); }
Ref<Document> FailuresAccessor::GetDocument() const {
  return call([&] { return Document::of(engine(this).getDocument()); });
}
FailureSeverity FailuresAccessor::GetSeverity() const { return get<&Engine::getSeverity>(this); }
String FailuresAccessor::GetTransactionName() const { return get<&Engine::getTransactionName>(this); }
void FailuresAccessor::SetTransactionName(const String& transactionName) {
  set<&eng::FailuresAccessor::setTransactionName>(this, ARG(transactionName));
}
FailuresAccessor::Messages FailuresAccessor::GetFailureMessages() const {
  return call([&] { return shown(engine(this).getFailureMessages()); });
}
FailuresAccessor::Messages FailuresAccessor::GetFailureMessages(FailureSeverity severity) const {
  return call([&] { return shown(engine(this).getFailureMessages(severity)); });
}
bool FailuresAccessor::IsTransactionBeingCommitted() const { return get<&Engine::isTransactionBeingCommitted>(this); }

// A lambda instead of get, because the engine's function is also called with one and with two
// arguments, and a bare member pointer would not tell which is meant.
bool FailuresAccessor::IsFailureResolutionPermitted() const {
  return call([&] { return engine(this).isFailureResolutionPermitted(); });
}
bool FailuresAccessor::IsFailureResolutionPermitted(const Ref<FailureMessageAccessor>& failure) const {
  return call([&](auto& f) { return engine(this).isFailureResolutionPermitted(shared(f)); }, ARG(failure));
}
bool FailuresAccessor::IsFailureResolutionPermitted(const Ref<FailureMessageAccessor>& failure,
                                                    FailureResolutionType resolutionType) const {
  return call([&](auto& f) { return engine(this).isFailureResolutionPermitted(shared(f), resolutionType); },
              ARG(failure));
}
bool FailuresAccessor::IsElementsDeletionPermitted() const {
  return call([&] { return engine(this).isElementsDeletionPermitted(); });
}
bool FailuresAccessor::IsElementsDeletionPermitted(const Ids& idsToDelete) const {
  return call(
      [&](const Ids& ids) {
        // The engine insists on a place for its reason; this overload drops it.
        std::string reason;
        return engine(this).isElementsDeletionPermitted(ids, reason);
      },
      ARG(idsToDelete));
}
bool FailuresAccessor::IsElementsDeletionPermitted(const Ids& idsToDelete, String& reason) const {
  return call(
      [&](const Ids& ids) {
        // The engine writes a std::string, so the caller's String is set only after it has
        // answered. It is overwritten on success too: a text left from an earlier question becomes
        // empty when the deletion is permitted.
        std::string why;
        const bool permitted = engine(this).isElementsDeletionPermitted(ids, why);
        reason = String(why);
        return permitted;
      },
      ARG(idsToDelete));
}

// The message is a new one and not one of those listed, so it goes over as it is, without shared.
void FailuresAccessor::ReplaceFailures(const Ref<FailureMessage>& failure) {
  call([&](const auto& f) { engine(this).replaceFailures(f); }, ARG(failure));
}
void FailuresAccessor::PostFailure(const Ref<FailureMessage>& failure) {
  call([&](const auto& f) { engine(this).postFailure(f); }, ARG(failure));
}
void FailuresAccessor::DeleteWarning(const Ref<FailureMessageAccessor>& failure) {
  call([&](auto& f) { engine(this).deleteWarning(shared(f)); }, ARG(failure));
}
void FailuresAccessor::DeleteAllWarnings() {
  call([&] { engine(this).deleteAllWarnings(); });
}
void FailuresAccessor::ResolveFailure(const Ref<FailureMessageAccessor>& failure) {
  call([&](auto& f) { engine(this).resolveFailure(shared(f)); }, ARG(failure));
}
// The whole list is converted before the engine's function begins, so an entry that cannot be
// converted stops the call while nothing is settled yet.
void FailuresAccessor::ResolveFailures(const Messages& failures) {
  call([&](const Messages& all) { engine(this).resolveFailures(shared(all)); }, ARG(failures));
}
void FailuresAccessor::DeleteElements(const Ids& idsToDelete) {
  call([&](const Ids& ids) { engine(this).deleteElements(ids); }, ARG(idsToDelete));
}
// The message itself knows what was tried on it, and it can outlive this accessor.
std::vector<FailureResolutionType> FailuresAccessor::GetAttemptedResolutionTypes(
    const Ref<FailureMessageAccessor>& failure) const {
  return call(
      [&](auto& f) {
        engine(this);  // which must still be there
        return f.getAttemptedResolutionTypes();
      },
      ARG(failure));
}

bool FailuresAccessor::CanCommitPendingTransaction() const { return get<&Engine::canCommitPendingTransaction>(this); }
bool FailuresAccessor::CanRollBackPendingTransaction() const {
  return get<&Engine::canRollBackPendingTransaction>(this);
}
bool FailuresAccessor::IsPending() const { return get<&Engine::isPending>(this); }
// Throws InvalidOperationException as long as CanCommitPendingTransaction says no, for instance
// while an error is unsettled. Read what is still needed from this object before the call.
TransactionStatus FailuresAccessor::CommitPendingTransaction() {
  return call([&] { return engine(this).commitPendingTransaction(); });
}
TransactionStatus FailuresAccessor::RollBackPendingTransaction() {
  return call([&] { return engine(this).rollBackPendingTransaction(); });
}
void FailuresAccessor::JournalFailures(const Messages& failures) {
  call([&](const Messages& all) { engine(this).journalFailures(shared(all)); }, ARG(failures));
}

}  // namespace Vantrel::Tarsil::DB
