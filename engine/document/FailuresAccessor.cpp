/*
 * Carries failures from posting to settlement at the end of a transaction. Posted and delayed
 * failures lie in lists of the document, and their moves are logged as steps so that they can be
 * taken back. process asks the preprocessor, the application's listeners and the processor in
 * turn, and when committing falls back on defaults. Whatever they do to the model passes through
 * mend, which runs it in a subtransaction and notes the elements that vanished, so that failures
 * about them can be forgotten. A transaction that waits for the user is held by the document as
 * pending until it is committed or rolled back here.
 */
#include "engine/document/FailuresAccessor.h"
#include <algorithm>
#include "engine/document/IApplication.h"
#include "engine/document/names.h"
#include "engine/document/UndoScope.h"
#include "runtime/inSentences.h"

namespace Vantrel::Engine {

using enum FailureProcessingResult;

// --- posting

ADocument::Failures::Place ADocument::Failures::move(const Failure& failure, Place to) {
  // Gone stands for being in neither list, so a failure that is posted for the first time comes
  // from Gone, and taking that step back removes it.
  Place from = Gone;
  for (const Place p : {Posted, Delayed})
    if (lists_[p].erase(failure->key())) from = p;
  if (to != Gone) lists_[to].emplace(failure->key(), failure);
  return from;
}
void ADocument::Failures::put(const Failure& failure, Place to) {
  const Failure own = failure;  // it may be named from within the list that it leaves
  // The place it left is kept with it; returnTo needs no more than that to reverse the move.
  steps_.push_back({own, move(own, to)});
}
void ADocument::Failures::returnTo(std::size_t mark) {
  // Goes backwards from the newest step and calls move, not put, which would log new steps. A
  // failure that was posted and then delayed returns to Posted first, then to Gone.
  for (; steps_.size() > mark; steps_.pop_back()) move(steps_.back().failure, steps_.back().from);
}
std::vector<FailuresAccessor::Failure> ADocument::Failures::all(Place place) const {
  std::vector<Failure> all;
  for (const auto& [key, failure] : lists_[place]) all.push_back(failure);
  return all;
}
void ADocument::Failures::clear(Place place) {
  // Walks the copy that all() makes, because put erases from the list itself.
  for (const Failure& f : all(place)) put(f, Gone);
}

FailureMessageKey ADocument::postFailure(const FailureMessage& failure) {
  requireTransaction();
  // Checked before the counter rises, so a refused message uses up no key.
  if (!failure.isOf(*this)) throw ArgumentException("A resolution belongs to another document.", "failure");
  failures_->put(RefPtr(new FailureMessageAccessor(++lastFailure_, failure)), Failures::Posted);
  return FailureMessageKey(lastFailure_);
}

void ADocument::unpostFailure(const FailureMessageKey& key) {
  if (!key.IsValid()) throw ArgumentException("No failure was posted with this key.", "messageKey");
  // A key whose failure is settled or delayed is passed over in silence; only an invalid key
  // throws.
  if (const auto f = failures_->posted().find(key.GetHashCode()); f != failures_->posted().end())
    failures_->put(f->second, Failures::Gone);
}

// --- what there is

std::string FailuresAccessor::getTransactionName() const { return document_.nameOf(document_.transaction()); }

void FailuresAccessor::setTransactionName(std::string name) {
  document_.nameOf(document_.transaction()) = std::move(name);
}

// Gives None when nothing is posted. std::max relies on the severities being declared in rising
// order.
FailureSeverity FailuresAccessor::getSeverity() const {
  forgetGone();
  FailureSeverity highest = FailureSeverity::None;
  for (const auto& [key, f] : document_.failures_->posted()) highest = std::max(highest, f->getSeverity());
  return highest;
}

std::vector<FailuresAccessor::Failure> FailuresAccessor::getFailureMessages() const {
  forgetGone();
  return document_.failures_->all(Failures::Posted);
}

std::vector<FailuresAccessor::Failure> FailuresAccessor::getFailureMessages(FailureSeverity severity) const {
  std::vector<Failure> all = getFailureMessages();
  std::erase_if(all, [&](const Failure& f) { return f->getSeverity() != severity; });
  return all;
}

bool FailuresAccessor::owns(const Failure& failure) const {
  const auto& posted = document_.failures_->posted();
  const auto found = posted.find(failure->key());
  // The same object is required, not just the same key. Delayed failures do not count as owned.
  return found != posted.end() && found->second == failure && !isGone(failure);
}

// Whether it was about elements that have all gone while failures were settled.
bool FailuresAccessor::isGone(const Failure& failure) const {
  const Ids& ids = failure->getFailingElements();
  // Both conditions are needed. A failure that names no elements passes the first but not the
  // second, and so stays; so does one whose elements were missing before anything was settled.
  return std::none_of(ids.begin(), ids.end(), [&](ElementId id) { return document_.find(id); }) &&
         std::any_of(ids.begin(), ids.end(), [&](ElementId id) { return deleted_.find(id) != deleted_.end(); });
}
void FailuresAccessor::forgetGone() const {
  // Without deletions by mend no failure can be gone, which spares the walk over the posted ones.
  if (deleted_.empty()) return;
  for (const Failure& f : document_.failures_->all(Failures::Posted))
    if (isGone(f)) document_.failures_->put(f, Failures::Gone);
}

void FailuresAccessor::require(const Failure& failure, const char* argument) const {
  if (!owns(failure)) throw ArgumentException("The failure is settled already, or of another transaction.", argument);
}

void FailuresAccessor::postFailure(const FailureMessage& failure) {
  requireResolving();
  mend([&] { document_.postFailure(failure); });
}

void FailuresAccessor::replaceFailures(const FailureMessage& failure) {
  requireResolving();
  mend([&] {
    // Clearing comes first, else the new failure would go with the old ones. In one mend, the old
    // ones are not lost if the new one is refused.
    document_.failures_->clear(Failures::Posted);
    document_.postFailure(failure);
  });
}

void FailuresAccessor::deleteWarning(const Failure& failure) {
  require(failure, "failure");
  if (failure->getSeverity() != FailureSeverity::Warning)
    throw ArgumentException("Only warnings can be deleted.", "failure");
  document_.failures_->put(failure, Failures::Gone);
}

void FailuresAccessor::deleteAllWarnings() {
  for (const Failure& f : getFailureMessages(FailureSeverity::Warning)) document_.failures_->put(f, Failures::Gone);
}

// With 23 elements, 20 are named and "and 3 more" follows. Without any, the second sentence is
// empty.
std::string FailuresAccessor::describe(const ADocument& document, const FailureMessage& failure) {
  constexpr std::size_t most = 20;
  const Ids& ids = failure.getFailingElements();
  std::string named;
  for (std::size_t i = 0; i < ids.size() && i < most; ++i)
    named += (i ? ", " : "Elements ") + describeElement(document, ids[i]);
  if (ids.size() > most) named += " and " + std::to_string(ids.size() - most) + " more";
  return inSentences(failure.getDescriptionText(), named);
}

void FailuresAccessor::journalFailures(const std::vector<Failure>& failures) const {
  for (const Failure& f : failures) {
    const std::string line = nameOf(f->getSeverity()) + ": " + describe(document_, *f);
    if (options_.tellsUser) document_.application().tellUser(line);
    else document_.application().writeJournal(line);
  }
}

// --- settling it

bool FailuresAccessor::isFailureResolutionPermitted(const Failure& failure) const {
  return isFailureResolutionPermitted() && owns(failure) && failure->hasResolutions();
}

bool FailuresAccessor::isFailureResolutionPermitted(const Failure& failure, FailureResolutionType type) const {
  return isFailureResolutionPermitted() && owns(failure) && failure->hasResolutionOfType(type);
}

void FailuresAccessor::requireResolving() const {
  if (!isFailureResolutionPermitted())
    throw InvalidOperationException("Failures cannot be settled when the transaction is being rolled back.");
}

// A change that settles failures happens as a whole or not at all. With the last of its failing elements a failure
// goes, too. While the transaction is pending, the model is brought up to date at once; else that happens when all are
// done.
void FailuresAccessor::mend(FunctionRef<void()> operation) {
  const auto run = [&] {
    SubTransaction whole(document_);
    whole.start();
    // The log entries from here on are those of the operation. Whichever of their elements can no
    // longer be found was deleted by it, directly or along with others.
    const std::size_t before = document_.position();
    operation();
    for (std::size_t i = before; i < document_.position(); ++i)
      if (const ElementId id = document_.log_[i].id; !document_.find(id)) deleted_.insert(id);
    whole.commit();
  };
  if (!isPending()) return run();
  // While this lives, the document has no pending transaction, so a nested mend takes the short
  // way above. The destructor puts the accessor back even when the operation throws; until then
  // own keeps this very object alive.
  struct Awake {  // the document can be changed meanwhile
    Owner<FailuresAccessor>& pending;
    Owner<FailuresAccessor> own = std::move(pending);
    ~Awake() { pending = std::move(own); }
  } awake{document_.pending_};
  document_.runAsStep(*this, [&] {
    run();
    return true;
  });
}

// What one resolution does may settle other failures, too: whoever resolves them one by one need not look.
static bool isSettled(const ADocument& document, const FailureMessageAccessor& f) {
  const std::vector<ElementId>& ids = f.getFailingElements();
  // An attempt counts as settled here because resolveFailures asks this only about failures that
  // are no longer owned. One without elements can be settled by an attempt alone.
  return !f.getAttemptedResolutionTypes().empty() ||
         (!ids.empty() && std::none_of(ids.begin(), ids.end(), [&](ElementId id) { return document.find(id); }));
}

static void requireResolution(const FailureMessageAccessor& f, const char* argument) {
  if (!f.hasResolutions()) throw ArgumentException("The failure has no resolution.", argument);
}

void FailuresAccessor::resolveFailure(const Failure& failure) {
  requireResolving();
  // Stricter than resolveFailures, which passes over a warning that has no resolution.
  requireResolution(*failure, "failure");
  resolveFailures({failure});
}

void FailuresAccessor::resolveFailures(const std::vector<Failure>& failures) {
  requireResolving();
  std::vector<Failure> open;
  // The whole list is looked through before the model is touched, so a bad entry throws with
  // nothing done. Settled ones are skipped, errors without a resolution are refused, and warnings
  // without one are left posted.
  for (const Failure& f : failures) {
    if (!owns(f) && isSettled(document_, *f)) continue;
    require(f, "failures");
    if (f->getSeverity() != FailureSeverity::Warning) requireResolution(*f, "failures");
    if (f->hasResolutions()) open.push_back(f);
  }
  mend([&] {
    for (const Failure& f : open) {
      // Noted before the resolution runs, so that an attempt that throws is on record, too. The
      // real type is kept, not Default.
      f->attempted_.push_back(f->getCurrentResolutionType());
      // find cannot give null here: open holds only failures with offers, and current_ is either
      // Default or a type that was checked when it was set.
      f->find(f->current_)->resolution->execute(document_);
      remedied_ = true;
      document_.failures_->put(f, Failures::Gone);
    }
  });
}

// The first objection found becomes the reason, and later checks run only while there is none. So
// canDelete is asked only about ids that exist.
bool FailuresAccessor::isElementsDeletionPermitted(const Ids& ids, std::string& reason) const {
  reason.clear();
  if (!isElementsDeletionPermitted()) reason = "The transaction is being rolled back.";
  for (ElementId id : ids)
    if (reason.empty() && !document_.find(id))
      reason = "The document has no element " + std::to_string(id.get_IntegerValue()) + ".";
  if (reason.empty() && !document_.canDelete(ids)) reason = "The element is in use and cannot be deleted.";
  return reason.empty();
}

void FailuresAccessor::deleteElements(const Ids& ids) {
  std::string reason;
  if (!isElementsDeletionPermitted(ids, reason)) throw InvalidOperationException(reason);
  mend([&] { document_.remove(ids); });
}

// --- those who deal with it

// Asks one after the other, until one decides or nothing is left.
FailureProcessingResult FailuresAccessor::process() {
  const ADocument::APILimitationSetter meanwhile(document_, ADocument::Closing | ADocument::Saving);
  // asking_ is set in the initializer and reset by the destructor, hence also when one of those
  // asked throws.
  const struct Asking {
    bool& now;
    ~Asking() { now = false; }
  } asking{asking_ = true};
  const auto decided = [&](FailureProcessingResult answer) {
    if (!isMember(answer)) throw ArgumentException("This is no result of processing failures.", "ret");
    // WaitForUserInput ends the asking only in a commit without forced modal handling. Otherwise
    // it counts as Continue, and the next one is asked.
    const bool canWait = committing_ && !options_.forcedModalHandling;
    return answer != Continue && (answer != WaitForUserInput || canWait);
  };
  const auto isAnyLeft = [&] {
    forgetGone();
    return !document_.failures_->posted().empty();
  };
  // The copy of the pointer holds the preprocessor while it runs, even if the options are changed
  // meanwhile.
  if (const auto preprocessor = options_.failuresPreprocessor; preprocessor && isAnyLeft())
    if (const auto answer = preprocessor->preprocessFailures(*this); decided(answer)) return answer;
  if (isAnyLeft()) {
    FailureProcessingResult answer = Continue;
    // The answer comes back through the reference; it stays Continue if no listener sets it.
    document_.application().tellOfFailures(*this, answer);
    if (decided(answer)) return answer;
  }
  // Stands between the listeners and the processor: warnings put off here never reach the
  // processor this time, while those brought back from earlier transactions do, though the
  // preprocessor has not seen them.
  if (committing_ && delay()) return Continue;
  const auto processor = document_.application().service<FailuresProcessing>().processor;
  if (processor && isAnyLeft())
    if (const auto answer = processor->processFailures(*this); decided(answer)) return answer;
  // Comes last, so that everybody else has had the chance to settle these failures in another way.
  if (committing_) takeDefaults();
  forgetGone();
  return Continue;
}

// What stands in the way of everybody's work, and can go without taking any of it along, goes; and the user hears why.
void FailuresAccessor::takeDefaults() {
  std::vector<Failure> own = getFailureMessages();
  // Both are needed: the definition must allow it, and this message must have an offer to carry
  // out.
  std::erase_if(own, [](const Failure& f) { return !f->hasResolutions() || !f->isSettledByDefault(); });
  if (own.empty()) return;
  for (const Failure& f : own)
    document_.application().tellUser(nameOf(f->getSeverity()) + ": " + f->getDescriptionText() +
                                     " Settled by default: " + f->getDefaultResolutionCaption() + ".");
  resolveFailures(own);
}

// Puts warnings off for a later transaction where the options say so; else those of earlier ones have their turn.
bool FailuresAccessor::delay() {
  // With two warnings and the option set, both move to Delayed and the result is true. With an
  // error among them nothing is put off; instead the delayed ones join the posted.
  const bool later = options_.delayedMiniWarnings && getSeverity() <= FailureSeverity::Warning;
  const auto from = later ? Failures::Posted : Failures::Delayed, to = later ? Failures::Delayed : Failures::Posted;
  for (const Failure& f : document_.failures_->all(from)) document_.failures_->put(f, to);
  return later;
}

// --- pending transactions

bool FailuresAccessor::isPending() const { return document_.pending_.ptr() == this; }

bool FailuresAccessor::canCommitPendingTransaction() const {
  // Warnings do not hold up the commit; an error does until it is settled, as does a state_ other
  // than None.
  return isPending() && getSeverity() <= FailureSeverity::Warning && state_ == Err::None;
}

TransactionStatus FailuresAccessor::endPending(TransactionStatus how) {
  decision_ = how;
  // The exchange empties pending_ before the transaction ends and hands this accessor over. The
  // object may be gone when the call returns, so decision_ is set before it and no member is used
  // after.
  return document_.endTransaction(std::exchange(document_.pending_, nullptr));
}

TransactionStatus FailuresAccessor::commitPendingTransaction() {
  if (!canCommitPendingTransaction())
    throw InvalidOperationException("There is no pending transaction, or it has errors that are not settled.");
  return endPending(TransactionStatus::Committed);
}

TransactionStatus FailuresAccessor::rollBackPendingTransaction() {
  // Unlike a commit, this is open whatever failures remain.
  if (!isPending()) throw InvalidOperationException("There is no pending transaction.");
  return endPending(TransactionStatus::RolledBack);
}

// Also where a scope is destroyed: nothing may pass through there.
void FailuresAccessor::dismiss(ADocument& document) {
  if (const auto processor = document.application().service<FailuresProcessing>().processor) try {
      // What the processor throws is caught and reported to the application, so the caller can go
      // on ending its scope.
      processor->dismiss(document);
    } catch (...) {
      document.application().reportFailure("An exception was thrown while failures were dismissed. " +
                                           describeException());
    }
}

}  // namespace Vantrel::Engine
