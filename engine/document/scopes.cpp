// Scopes begin, give their changes to the scope around them, or take them back.
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/Announcement.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/HoldsLast.h"
#include "engine/document/IApplication.h"
#include "engine/document/RenewedInTrial.h"
#include "engine/document/Reshaped.h"
#include "engine/document/UndoScope.h"

namespace Vantrel::Engine {

static bool isLevel(const ARuntimeClass& c) {
  return std::ranges::any_of(c.places, [](const Field& f) { return f.traits.placed == Placed::Elevation; });
}
// What stands on a level remembers how high that was when it last followed it, and nobody takes that back.
static bool isLevelAhead(Renewal& renewal, Renewal::Heard& heard) {
  // Asked first, so that single elements are gone through only when a class of levels is among the
  // changed ones.
  if (std::ranges::none_of(renewal.classes(), [](const ClassChange& c) { return isLevel(*c.elementClass); }))
    return false;
  bool isOne = false;
  renewal.eachPutDown(heard, [&](const Element& e) { isOne |= isLevel(e.getRuntimeClass()); });
  return isOne;
}

// Opens a scope on top of the stack. Groups may stand in groups and hold transactions, a
// sub-transaction needs a transaction or another sub-transaction right around it, and a
// transaction holds neither a group nor a second transaction. The refusals come before anything is
// changed.
void ADocument::begin(UndoScope& scope) {
  const Kind kind = scope.kind_;
  const bool inTransaction = hasOpenScope() && scopes_.back().kind != Kind::Group;
  if (isLimited(Changing)) throw InvalidOperationException("The document cannot be changed now.");
  if (kind == Kind::SubTransaction && !inTransaction)
    throw InvalidOperationException("A sub-transaction needs an open transaction.");
  if (kind != Kind::SubTransaction && inTransaction) throw InvalidOperationException("A transaction is already open.");
  auto& inTrial = overview<RenewedInTrial>();
  if (kind == Kind::Transaction) {
    Reshaped::begin(*this);
    renewal_.forgetKinds();
    inTrial.beginTransaction();
  }
  // Done before the scope is pushed, so this work lies before its mark and stays when the trial is
  // rolled back.
  if (scope.isTrial_) regenerate();
  const bool isStep = kind == Kind::SubTransaction && !inTrial.isRenewing;
  const bool isAmidWork = isStep && !transaction().ending && !renewal_.isCurrent();
  if (renewal_.isAmidChanges() || isAmidWork) renewal_.note();  // while their places in the log are those of this scope
  if (isAmidWork && isLevelAhead(renewal_, inTrial.heard)) regenerate();
  scope.beganAtRest_ = isStep && renewal_.isCurrent();  // also an add-in's, unless something could not be renewed
  if (isAmidWork && !renewal_.isCurrent()) inTrial.beginTrial();
  if (scopes_.empty()) failures_->forgetSteps();
  // For a group the mark is a place in history_, for the others one in log_. With 40 entries in
  // the log now, a rollback reverts those from index 40 on.
  scopes_.push_back({&scope, kind, kind == Kind::Group ? history_.size() : log_.size(), stamp_ += 2});
  scopes_.back().failures = failures_->mark();
  scope.status_ = TransactionStatus::Started;
}

ADocument::Scope& ADocument::innermost(const UndoScope& scope) {
  if (scopes_.back().object != &scope)
    throw InvalidOperationException("A scope that was started inside this one is still open.");
  if (scopes_.back().ending) throw InvalidOperationException("The transaction is ending already.");
  return scopes_.back();
}

// One must be open, as the end is not looked for. There is at most one, since begin() refuses a
// second inside it.
ADocument::Scope& ADocument::transaction() {
  return *std::find_if(scopes_.begin(), scopes_.end(), [](const Scope& s) { return s.kind == Kind::Transaction; });
}

std::string& ADocument::nameOf(Scope& scope) { return scope.object ? scope.object->name_ : scope.name; }

// The changes of a finished sub-transaction go over to the scope around it, which needs only the first state of each
// element. So a thousand setters on one element keep one state, not a thousand.
void ADocument::handOverToOuter(std::size_t from) {
  std::size_t kept = from;
  for (std::size_t i = from; i < log_.size(); ++i) {
    Change& c = log_[i];
    Element* e = table_.find(c.id);
    // The outer scope has an earlier state of this element already, so this later one is dropped
    // and just its noted fields are added there.
    if (e && c.hasOther() && c.stamp >= scopes_.back().stamp) {
      e->change_ = c.change;
      log_[e->change_].noted |= c.noted;
      continue;
    }
    // change_ is an index into the log and has to follow the entry. With from at 10 and entry 11
    // dropped, entry 12 moves to 11 and the log is cut at 12.
    if (e) e->change_ = std::uint32_t(kept);
    if (kept != i) log_[kept] = std::move(c);
    ++kept;
  }
  cutLog(kept);
}

void ADocument::commitGroup(bool assimilate) {
  Scope group = std::move(scopes_.back());
  scopes_.pop_back();
  // What the group set aside for redo passes to the group around it, whose rollback can still give
  // it back to history_.
  if (!group.redo.empty() && hasOpenScope()) scopes_.back().redo = std::move(group.redo);
  if (assimilate) history_.join(group.mark, group.object->name_);
  trimUndo();
}

void ADocument::rollBack(UndoScope& scope, const FailureHandlingOptions& options) {
  std::size_t depth = scopes_.size();
  do {
    if (scopes_[--depth].ending && !pending_) throw InvalidOperationException("The transaction is ending already.");
  } while (scopes_[depth].object != &scope);
  if (scopes_[depth].kind == Kind::Transaction && !failures_->posted().empty() && !options.clearAfterRollback) {
    // While the failures are processed, innermost() refuses to end this transaction a second time.
    scopes_[depth].ending = true;
    try {
      FailuresAccessor(*this, options, false).process();
    } catch (...) {
      application_.reportFailure("An exception was thrown while failures were processed. " + describeException());
    }
  }
  rollBackTo(depth, &options);
}

void ADocument::abandon(UndoScope& scope) {
  const auto own = std::find_if(scopes_.begin(), scopes_.end(), [&](const Scope& s) { return s.object == &scope; });
  const bool ending = std::any_of(own, scopes_.end(), [](const Scope& s) { return s.ending; });
  // Rolled back at once when nothing from here inwards is ending. An entry that has to outlive its
  // object takes over the name and loses the pointer, and endOrphans() rolls it back when it is on
  // top.
  if (!ending || (pending_ && !own->ending)) return rollBackTo(own - scopes_.begin());
  own->name = std::move(scope.name_);
  own->object = nullptr;
}

// Rolls back all scopes behind that depth. The options are those of the outermost, for this once.
void ADocument::rollBackTo(std::size_t depth, const FailureHandlingOptions* options) {
  Ended ended{TransactionStatus::RolledBack, {}, {}};
  const Owner<FailuresAccessor> dismissed = std::exchange(pending_, nullptr);
  Announcement transaction = announcement(UndoOperation::TransactionRolledBack);
  Announcement group = announcement(UndoOperation::TransactionGroupRolledBack);
  const std::uint64_t outermost = scopes_[depth].stamp;
  const bool beganAtRest = scopes_[depth].object && scopes_[depth].object->beganAtRest_;
  for (; scopes_.size() > depth; scopes_.pop_back()) {
    Scope& s = scopes_.back();
    if (s.kind == Kind::Group) {
      for (std::size_t i = s.mark; i < history_.size(); ++i) group.take(history_[i].log, history_[i].name);
      group.compareBackwards();
      // Latest first, as each log leads back to the state just before it. With a mark of 3 and 5
      // entries, index 4 and then 3 are reverted.
      for (; history_.size() > s.mark; history_.drop()) revert(history_.latest()->log, 0);
      if (!s.redo.empty()) history_.giveUndone(std::move(s.redo));
    } else {
      if (s.kind == Kind::Transaction) {
        // Taken before the log is cut. Sub-transactions inside have been reverted and cut off by
        // now, so they are not announced.
        transaction.take(log_, s.object ? s.object->name_ : "");
        transaction.compareBackwards();
      }
      revert(log_, s.mark);
      cutLog(s.mark);
    }
    if (s.kind == Kind::Transaction) {
      // Options that were passed in count just for the scope at depth; otherwise those of the
      // pending accessor are used, then the transaction's own.
      if (options && scopes_.size() == depth + 1) ended.finalizer = options->transactionFinalizer;
      else if (dismissed) ended.finalizer = dismissed->getFailureHandlingOptions().transactionFinalizer;
      else if (s.object) ended.finalizer = s.object->options_.transactionFinalizer;
      ended.name = nameOf(s);
    }
    failures_->returnTo(s.failures);
    if (s.object) s.object->status_ = TransactionStatus::RolledBack;
  }
  overviews_.each([&](Overview& overview) {
    if (auto* last = dynamic_cast<HoldsLast*>(&overview)) last->takenBack(outermost);
  });
  if (hasOpenScope() && scopes_.back().kind != Kind::Group) {
    for (const ElementId id : overview<RenewedInTrial>().takeBack(outermost)) renewal_.take(id);
    // After a scope that began with nothing left to renew, the regeneration runs under the limit
    // that makes begin() refuse new scopes.
    const APILimitationSetter asAfterAnUndo(*this, beganAtRest ? unsigned(Changing) : 0);
    regenerate();
  } else FailuresAccessor::settle(*this);
  if (dismissed) FailuresAccessor::dismiss(*this);
  // Others are told only now, when the scopes are popped and the document is regenerated or
  // settled.
  tellFinalizer(ended);
  transaction.tell();
  group.tell();
}

// Scopes whose objects were destroyed while the transaction inside them was ending.
void ADocument::endOrphans() {
  while (!scopes_.empty() && !scopes_.back().object && !scopes_.back().ending) rollBackTo(scopes_.size() - 1);
}

}  // namespace Vantrel::Engine
