// A commit from the first check to the last event, in the order in which it runs.
#include <algorithm>
#include <ranges>
#include "engine/document/ADocument.h"
#include "engine/document/Announcement.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

TransactionStatus ADocument::commit(UndoScope& scope, const FailureHandlingOptions& options, bool assimilate) {
  Scope& s = innermost(scope);
  if (s.kind == Kind::Transaction) {
    s.ending = true;
    return endTransaction(Owner(new FailuresAccessor(*this, options, true)));
  }
  if (s.kind == Kind::Group) commitGroup(assimilate);
  else {
    renewal_.note();
    const std::size_t mark = s.mark;
    scopes_.pop_back();
    handOverToOuter(mark);
  }
  return scope.status_ = TransactionStatus::Committed;
}

// Ends the transaction, or leaves it pending.
TransactionStatus ADocument::endTransaction(Owner<FailuresAccessor> processing) {
  const std::size_t depth = scopes_.size() - 1;
  TransactionStatus outcome;
  FailureHandlingOptions options;  // which those who deal with the failures may change
  try {
    outcome = settleFailures(*processing);
    options = processing->getFailureHandlingOptions();
  } catch (...) {
    options = processing->getFailureHandlingOptions();
    processing = nullptr;
    rollBackTo(depth, &options);
    endOrphans();
    throw;
  }
  if (outcome == TransactionStatus::Pending) {
    if (UndoScope* object = scopes_[depth].object) object->status_ = outcome;
    pending_ = std::move(processing);
    return outcome;
  }
  processing = nullptr;
  if (outcome == TransactionStatus::RolledBack) {
    rollBackTo(depth, &options);
    endOrphans();
    return outcome;
  }
  record(scopes_[depth], options);
  return outcome;
}

constexpr int kMostIdleRounds = 16;  // one after the other that leave no fewer failures than there were before

// What a transaction goes through before it is recorded. Whoever settles a failure changes the model, which may bring
// up new ones: then all begins anew, as long as it gets somewhere.
TransactionStatus ADocument::settleFailures(FailuresAccessor& processing) {
  using enum TransactionStatus;
  if (processing.decision_ != Uninitialized) return processing.decision_;
  processing.state_ = bringUpToDate(0);
  bool checked = false;
  std::size_t fewest = SIZE_MAX;
  for (int idle = 0; idle < kMostIdleRounds; ++idle) {
    if (!checked && processing.state_ == Err::None) {
      application_.checkChanges(*this);
      checked = true;
    }
    const bool toldLater = failures_->delayed().empty() || processing.options_.delayedMiniWarnings;
    const std::size_t left = failures_->posted().size();
    if (left == 0 && toldLater) return processing.state_ == Err::None ? Committed : RolledBack;
    if (left < fewest) fewest = left, idle = 0;
    FailureProcessingResult answer;
    int known = 0;
    const bool changed = runAsStep(processing, [&] {
      answer = processing.process();
      known = lastFailure_;
      return answer != ProceedWithRollBack;
    });
    const bool wrong = processing.getSeverity() > FailureSeverity::Warning || processing.state_ != Err::None;
    if (answer == WaitForUserInput) return Pending;
    if (answer != ProceedWithRollBack && (wrong ? changed : lastFailure_ != known)) continue;
    if (wrong && answer != ProceedWithRollBack) {  // nobody has asked for that
      application_.tellUser("\"" + processing.getTransactionName() + "\" could not be committed.");
      processing.options_.tellsUser = true;
    }
    processing.journalFailures(failures_->all(Failures::Posted));
    return wrong || answer == ProceedWithRollBack ? RolledBack : Committed;
  }
  processing.journalFailures(failures_->all(Failures::Posted));  // each settlement has brought up others
  return RolledBack;
}

// Regenerates, and runs the updaters on what has changed since that position. What goes wrong is posted as a failure.
Err ADocument::bringUpToDate(std::size_t since) {
  FailuresAccessor::forgetUnfinished(*this);
  const int known = lastFailure_;
  Err err = FailuresAccessor::settle(*this);
  if (DynamicUpdate* updating = application_.dynamicUpdate; updating && err == Err::None) {
    {
      const struct Updating {
        bool& flag;
        ~Updating() { flag = false; }
      } now{inDynamicUpdate_ = true};
      err = updating->run(*this, since);
    }
    if (err == Err::None) err = FailuresAccessor::settle(*this);  // updaters leave something to the end, too
  }
  if (err != Err::None && (lastFailure_ == known || !unfinished().empty()))
    FailuresAccessor::postUnfinished(*this, err);
  return err;
}

// Runs an operation as a step of its own, and brings up to date what follows from it unless it says that all is in
// vain. False: it has changed nothing.
bool ADocument::runAsStep(FailuresAccessor& processing, FunctionRef<bool()> operation) {
  const std::size_t before = position();
  SubTransaction step(*this);
  step.start();
  const bool stands = operation();
  const bool changed = std::exchange(processing.remedied_, false) || position() != before;
  if (stands && changed)  // where it failed before, updaters have not seen all of the transaction
    processing.state_ = bringUpToDate(processing.state_ == Err::None ? before : 0);
  step.commit();
  return changed;
}

// The transaction stands: it becomes a step of undo, and those who listen hear of it. What was pinned and let go again
// is as it was, and nobody shall have to undo that. Where the usual was written into an empty field, it is emptied
// again: else files would tell of a change that nobody can undo.
void ADocument::record(Scope& scope, const FailureHandlingOptions& options) {
  renewal_.note();
  const bool isAsBefore = !log_.empty() && std::all_of(log_.begin(), log_.end(), [&](const Change& c) {
    const Element* e = table_.find(c.id);
    return e && c.hasOther() && !c.differences(*e);
  });
  if (isAsBefore) {
    for (Change& c : log_ | std::views::reverse) c.swapFields(*table_.place(c.id));
    takeLog();
  }
  const Ended ended{TransactionStatus::Committed, nameOf(scope), options.transactionFinalizer};
  if (scope.object) scope.object->status_ = ended.status;
  scopes_.pop_back();
  failures_->clear(Failures::Posted);
  Announcement changed = announcement(UndoOperation::TransactionCommitted);
  if (!log_.empty()) {
    changed.take(log_, ended.name);
    changed.compare();
    keepRedo();
    history_.add(ended.name, takeLog());
    trimUndo();
  }
  tellFinalizer(ended);
  endOrphans();
  changed.tell();
}

// A large one leaves with its room, and the next begins in that of one whose states are all gone. Small ones take only
// what they need.
ADocument::Log ADocument::takeLog() {
  renewal_.logEndsAt(0);
  if (log_.capacity() <= 2 * log_.size()) return std::exchange(log_, history_.takeRoom());
  Log taken(std::move_iterator(log_.begin()), std::move_iterator(log_.end()));
  clearKeepingRoom(log_);
  return taken;
}

void ADocument::tellFinalizer(const Ended& transaction) {
  if (!transaction.finalizer) return;
  const APILimitationSetter still(*this, Closing | Saving | Changing);
  const auto hear = transaction.status == TransactionStatus::Committed ? &ITransactionFinalizer::onCommitted
                                                                       : &ITransactionFinalizer::onRolledBack;
  try {
    (*transaction.finalizer.*hear)(*this, transaction.name);
  } catch (...) {  // it ended all the same
    application_.reportFailure("An exception was thrown from a transaction finalizer. " + describeException());
  }
}

}  // namespace Vantrel::Engine
