// Scopes, and the way back and forth through what was done in them.
#include "engine/core/TarsilApplication.h"
#include "engine/core/UndoScope.h"

namespace Vantrel::Engine {

// --- scopes

void ADocument::begin(UndoScope& scope) {
  const Kind kind = scope.kind_;
  const bool inTransaction = hasOpenScope() && scopes_.back().kind != Kind::Group;
  if (isLimited(Changing)) throw InvalidOperationException("The document cannot be changed now.");
  if (kind == Kind::SubTransaction && !inTransaction)
    throw InvalidOperationException("A sub-transaction needs an open transaction.");
  if (kind != Kind::SubTransaction && inTransaction) throw InvalidOperationException("A transaction is already open.");
  if (kind == Kind::Transaction) {
    changedKinds_.clear();
    changedQuietly_ = changedLoudly_ = false;
  }
  scopes_.push_back({&scope, kind, kind == Kind::Group ? undo_.size() : log_.size(), ++stamp_});
  scope.status_ = TransactionStatus::Started;
}

ADocument::Scope& ADocument::innermost(const UndoScope& scope) {
  if (scopes_.back().object != &scope)
    throw InvalidOperationException("A scope that was started inside this one is still open.");
  return scopes_.back();
}

TransactionStatus ADocument::commit(UndoScope& scope, const FailureHandlingOptions& options, bool assimilate) {
  const Scope& s = innermost(scope);
  if (s.kind == Kind::Transaction) return commitTransaction(options);
  if (s.kind == Kind::Group) commitGroup(assimilate);
  else {
    settle();
    const std::size_t mark = s.mark;
    scopes_.pop_back();
    handOver(mark);
  }
  return scope.status_ = TransactionStatus::Committed;
}

// How a transaction ended, for those who want to hear of it. Calling them may destroy its object.
struct ADocument::Ended {
  TransactionStatus status;
  std::string name;
  RefPtr<ITransactionFinalizer> finalizer;
};

TransactionStatus ADocument::commitTransaction(const FailureHandlingOptions& options) {
  const std::size_t depth = scopes_.size() - 1;
  Ended ended{TransactionStatus::Committed, {}, options.transactionFinalizer};
  const FailureHandlingOptions own = options;  // which may be the transaction's, and go with it
  scopes_[depth].ending = true;
  try {
    if (finish() != Err::None) {
      unwind(depth, &own);
      return TransactionStatus::RolledBack;
    }
  } catch (...) {
    unwind(depth, &own);
    throw;
  }
  settle();
  if (UndoScope* object = scopes_[depth].object) {
    object->status_ = ended.status;
    ended.name = object->name_;
  }
  scopes_.pop_back();
  if (!log_.empty()) {
    keepRedo();
    undo_.push_back({ended.name, std::exchange(log_, {}), ++latestState_});
    trimUndo();
  }
  tell(ended);
  return ended.status;
}

// What a transaction goes through before it is committed, one step after the other. The first that fails ends it rolled
// back, and so does an exception.
Err ADocument::finish() {
  if (const Err err = regenerate(); err != Err::None) return err;
  if (DynamicUpdate* updating = application_.dynamicUpdate; updating && suspension.holders == 0) {
    const struct Updating {
      bool& flag;
      ~Updating() { flag = false; }
    } now{inDynamicUpdate_ = true};
    if (const Err err = updating->run(*this); err != Err::None) return err;
  }
  return Err::None;
}

// The changes of a finished sub-transaction go over to the scope around it, which needs only the first state of each
// element. So a thousand setters on one element keep one state, not a thousand.
void ADocument::handOver(std::size_t from) {
  std::size_t kept = from;
  for (std::size_t i = from; i < log_.size(); ++i) {
    Change& c = log_[i];
    if (c.other && c.other->stamp_ >= scopes_.back().stamp && table_.find(c.id)) continue;
    if (kept != i) log_[kept] = std::move(c);
    ++kept;
  }
  log_.resize(kept);
}

void ADocument::commitGroup(bool assimilate) {
  Scope group = std::move(scopes_.back());
  scopes_.pop_back();
  if (!group.redo.empty() && hasOpenScope()) scopes_.back().redo = std::move(group.redo);
  if (assimilate && undo_.size() > group.mark) {  // one step for all transactions of the group
    Record all{group.object->name_, {}, committedState()};
    for (std::size_t i = group.mark; i < undo_.size(); ++i)
      std::move(undo_[i].log.begin(), undo_[i].log.end(), std::back_inserter(all.log));
    undo_.resize(group.mark);
    undo_.push_back(std::move(all));
  }
  trimUndo();
}

void ADocument::rollBack(UndoScope& scope, const FailureHandlingOptions& options) {
  std::size_t depth = scopes_.size();
  do {
    if (scopes_[--depth].ending) throw InvalidOperationException("The transaction is ending already.");
  } while (scopes_[depth].object != &scope);
  unwind(depth, &options);
}

void ADocument::abandon(UndoScope& scope) {
  const auto own = std::find_if(scopes_.begin(), scopes_.end(), [&](const Scope& s) { return s.object == &scope; });
  if (std::any_of(own, scopes_.end(), [](const Scope& s) { return s.ending; })) own->object = nullptr;
  else unwind(own - scopes_.begin());
}

// Rolls back all scopes behind that depth. The options are those of the outermost, for this once.
void ADocument::unwind(std::size_t depth, const FailureHandlingOptions* options) {
  Ended ended{TransactionStatus::RolledBack, {}, {}};
  for (; scopes_.size() > depth; scopes_.pop_back()) {
    Scope& s = scopes_.back();
    if (s.kind == Kind::Group) {
      for (; undo_.size() > s.mark; undo_.pop_back()) revert(undo_.back().log, 0);
      if (!s.redo.empty()) redo_ = std::move(s.redo);
    } else {
      revert(log_, s.mark);
      log_.resize(s.mark);
    }
    if (s.kind == Kind::Transaction) {
      if (options && scopes_.size() == depth + 1) ended.finalizer = options->transactionFinalizer;
      else if (s.object) ended.finalizer = s.object->options_.transactionFinalizer;
      if (s.object) ended.name = s.object->name_;
    }
    if (s.object) s.object->status_ = TransactionStatus::RolledBack;
  }
  regenerate();
  tell(ended);
}

void ADocument::tell(const Ended& transaction) {
  if (!transaction.finalizer) return;
  const APILimitationSetter still(*this, Closing | Saving | Changing);
  const auto hear = transaction.status == TransactionStatus::Committed ? &ITransactionFinalizer::onCommitted
                                                                       : &ITransactionFinalizer::onRolledBack;
  std::string why;
  try {
    return (*transaction.finalizer.*hear)(*this, transaction.name);
  } catch (const std::exception& x) { why = x.what(); } catch (...) {
  }
  application_.journal.push_back("An exception was thrown from a transaction finalizer. " +
                                 why);  // it ended all the same
}

// --- undo and redo

// What could be done again is lost with the first change, unless the group around it is rolled back.
void ADocument::keepRedo() {
  if (hasOpenScope() && !redo_.empty()) scopes_.back().redo = std::move(redo_);
  redo_.clear();
}

void ADocument::trimUndo() {
  if (hasOpenScope()) return;
  for (; undo_.size() > undoLimit_; undo_.pop_front()) oldestState_ = undo_.front().state;
}

void ADocument::setUndoLimit(std::size_t steps) {
  undoLimit_ = steps;
  trimUndo();
}

// Fields change places, elements do not: an element keeps its address for life. Derived members are renewed afterwards.
void ADocument::exchange(Change& c) {
  Owner<Element>& place = table_.place(c.id);
  if (place && c.other) {
    for (const Field& f : place->getRuntimeClass().fields) f.type->swap(f.of(*place), f.of(*c.other));
    std::swap(place->stamp_, c.other->stamp_);
  } else place.swap(c.other);
  if (!place) {
    leave(*c.other);
    for (auto& [kind, overview] : overviews_) overview->gone(*c.other);
    return;
  }
  place->mark_ = 0;
  table_.link(*place, c.other.ptr());
  soil(*place, c.other.ptr());
}

void ADocument::revert(Log& log, std::size_t downTo) {
  settle();
  for (std::size_t i = log.size(); i > downTo; --i) exchange(log[i - 1]);
}

void ADocument::replay(Log& log) {
  settle();
  for (Change& c : log) exchange(c);
}

bool ADocument::undo() {
  if (hasOpenScope() || isLimited(Changing) || undo_.empty()) return false;
  revert(undo_.back().log, 0);
  redo_.push_back(std::move(undo_.back()));
  undo_.pop_back();
  return regenerate() == Err::None;
}

bool ADocument::redo() {
  if (hasOpenScope() || isLimited(Changing) || redo_.empty()) return false;
  replay(redo_.back().log);
  undo_.push_back(std::move(redo_.back()));
  redo_.pop_back();
  return regenerate() == Err::None;
}

std::vector<std::string> ADocument::undoNames() const {
  std::vector<std::string> names;
  for (const Record& r : undo_) names.push_back(r.name);
  return names;
}

void ADocument::interrupted(FunctionRef<void()> f) {
  struct Back {
    ADocument& d;
    ~Back() {
      d.replay(d.log_);
      d.regenerate();
    }
  };
  revert(log_, 0);
  const Back back{*this};
  f();
}

}  // namespace Vantrel::Engine
