// Scopes, and the way back and forth through what was done in them.
#include <ranges>
#include <span>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/UndoScope.h"
#include "engine/document/walk.h"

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
    changedClasses_.clear();
  }
  scopes_.push_back({&scope, kind, kind == Kind::Group ? undo_.size() : log_.size(), ++stamp_});
  scopes_.back().failures = failures_;
  scope.status_ = TransactionStatus::Started;
}

ADocument::Scope& ADocument::innermost(const UndoScope& scope) {
  if (scopes_.back().object != &scope)
    throw InvalidOperationException("A scope that was started inside this one is still open.");
  if (scopes_.back().ending) throw InvalidOperationException("The transaction is ending already.");
  return scopes_.back();
}

ADocument::Scope& ADocument::transaction() {
  return *std::find_if(scopes_.begin(), scopes_.end(), [](const Scope& s) { return s.kind == Kind::Transaction; });
}

std::string& ADocument::nameOf(Scope& scope) { return scope.object ? scope.object->name_ : scope.name; }

TransactionStatus ADocument::commit(UndoScope& scope, const FailureHandlingOptions& options, bool assimilate) {
  Scope& s = innermost(scope);
  if (s.kind == Kind::Transaction) {
    s.ending = true;
    return complete(Owner(new FailuresAccessor(*this, options, true)));
  }
  if (s.kind == Kind::Group) commitGroup(assimilate);
  else {
    settle();
    const std::size_t mark = s.mark;
    scopes_.pop_back();
    handOver(mark);
  }
  return scope.status_ = TransactionStatus::Committed;
}

// What an operation did to the elements, for those who listen to DocumentChanged. Nobody does: it costs a test. It is
// put together while the states before are still there, and told when the operation is over.
struct ADocument::Announcement {
  ADocument& document;
  bool wanted;
  DocumentChange told;
  std::vector<const Change*> first = {};  // the earliest state of each element

  void take(const Log& log, const std::string& name) {
    if (!wanted) return;
    for (const Change& c : log) first.push_back(&c);
    told.transactionNames.push_back(name);
  }
  void compare() {  // with what is there now
    std::stable_sort(first.begin(), first.end(), [](auto a, auto b) { return a->id < b->id; });
    first.erase(std::unique(first.begin(), first.end(), [](auto a, auto b) { return a->id == b->id; }), first.end());
    for (const Change* c : std::exchange(first, {})) {
      const Element *now = document.find(c->id), *before = c->other.ptr();
      if (const Element* e = now ? now : before; !e || e->getRuntimeClass().internal) continue;
      const auto differs = [&](const Field& f) { return !f.equal(*now, *before); };
      if (now && !before) told.added.push_back(c->id);
      if (!now && before) told.deleted.push_back(c->id);
      if (now && before)
        if (const auto& fields = now->getRuntimeClass().fields; std::any_of(fields.begin(), fields.end(), differs))
          told.modified.push_back(c->id);
    }
  }
  void compareBackwards() {  // before all that is undone
    compare();
    std::swap(told.added, told.deleted);
  }
  void tell() {
    if (!wanted || (told.added.empty() && told.deleted.empty() && told.modified.empty())) return;
    document.application_.tellOfChange(document, std::move(told));
  }
};
ADocument::Announcement ADocument::announcement(UndoOperation operation) {
  const bool isOpen = number_ != 0;  // nobody knows of one that is only being filled
  return {*this, isOpen && application_.hears(ModelEvent::DocumentChanged, this), {operation, {}, {}, {}, {}}};
}

// How a transaction ended, for those who want to hear of it. Calling them may destroy its object.
struct ADocument::Ended {
  TransactionStatus status;
  std::string name;
  RefPtr<ITransactionFinalizer> finalizer;
};

// Ends the transaction, or leaves it pending.
TransactionStatus ADocument::complete(Owner<FailuresAccessor> processing) {
  const std::size_t depth = scopes_.size() - 1;
  TransactionStatus outcome;
  FailureHandlingOptions options;  // which those who deal with the failures may change
  try {
    outcome = finish(*processing);
    options = processing->getFailureHandlingOptions();
  } catch (...) {
    options = processing->getFailureHandlingOptions();
    processing = nullptr;
    unwind(depth, &options);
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
    unwind(depth, &options);
    endOrphans();
    return outcome;
  }
  settle();
  Scope& scope = scopes_[depth];
  const Ended ended{outcome, nameOf(scope), options.transactionFinalizer};
  if (scope.object) scope.object->status_ = outcome;
  scopes_.pop_back();
  if (!failures_->posted.empty()) changeFailures().posted.clear();
  Announcement changed = announcement(UndoOperation::TransactionCommitted);
  if (!log_.empty()) {
    changed.take(log_, ended.name);
    changed.compare();
    keepRedo();
    undo_.push_back({ended.name, std::exchange(log_, {}), ++latestState_});
    trimUndo();
  }
  tell(ended);
  endOrphans();
  changed.tell();
  return outcome;
}

// Regenerates, and runs the updaters on what has changed since that position. What goes wrong is posted as a failure.
Err ADocument::bringUpToDate(std::size_t since) {
  FailuresAccessor::forgetUnfinished(*this);
  const int known = lastFailure_;
  Err err = regenerate();
  if (DynamicUpdate* updating = application_.dynamicUpdate; updating && err == Err::None && suspension.holders == 0) {
    const struct Updating {
      bool& flag;
      ~Updating() { flag = false; }
    } now{inDynamicUpdate_ = true};
    err = updating->run(*this, since);
  }
  if (err != Err::None && (lastFailure_ == known || !unfinished().empty()))
    FailuresAccessor::postUnfinished(*this, err);
  return err;
}

// What the last regeneration has left.
std::vector<ElementId> ADocument::unfinished() const {
  std::vector<ElementId> ids;
  for (const Touched& t : touched_) ids.push_back(t.id);
  for (const auto* list : {&dirty_, &dirtyAlone_}) ids.insert(ids.end(), list->begin(), list->end());
  std::erase_if(ids, [&](ElementId id) { return !table_.find(id); });
  return ids;
}

// Runs an operation as a step of its own, and brings up to date what follows from it unless it says that all is in
// vain. False: it has changed nothing.
bool ADocument::amend(FailuresAccessor& processing, FunctionRef<bool()> operation) {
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

// Scopes whose objects were destroyed while the transaction inside them was ending.
void ADocument::endOrphans() {
  while (!scopes_.empty() && !scopes_.back().object && !scopes_.back().ending) unwind(scopes_.size() - 1);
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
    if (scopes_[--depth].ending && !pending_) throw InvalidOperationException("The transaction is ending already.");
  } while (scopes_[depth].object != &scope);
  if (scopes_[depth].kind == Kind::Transaction && !failures_->posted.empty() && !options.clearAfterRollback) {
    scopes_[depth].ending = true;
    try {
      FailuresAccessor(*this, options, false).process();
    } catch (const std::exception& x) {
      application_.writeJournal(std::string("An exception was thrown while failures were processed. ") + x.what());
    } catch (...) {}
  }
  unwind(depth, &options);
}

void ADocument::abandon(UndoScope& scope) {
  const auto own = std::find_if(scopes_.begin(), scopes_.end(), [&](const Scope& s) { return s.object == &scope; });
  const bool ending = std::any_of(own, scopes_.end(), [](const Scope& s) { return s.ending; });
  if (!ending || (pending_ && !own->ending)) return unwind(own - scopes_.begin());
  own->name = std::move(scope.name_);
  own->object = nullptr;
}

// Rolls back all scopes behind that depth. The options are those of the outermost, for this once.
void ADocument::unwind(std::size_t depth, const FailureHandlingOptions* options) {
  Ended ended{TransactionStatus::RolledBack, {}, {}};
  const Owner<FailuresAccessor> dismissed = std::exchange(pending_, nullptr);
  Announcement transaction = announcement(UndoOperation::TransactionRolledBack);
  Announcement group = announcement(UndoOperation::TransactionGroupRolledBack);
  for (; scopes_.size() > depth; scopes_.pop_back()) {
    Scope& s = scopes_.back();
    if (s.kind == Kind::Group) {
      for (std::size_t i = s.mark; i < undo_.size(); ++i) group.take(undo_[i].log, undo_[i].name);
      group.compareBackwards();
      for (; undo_.size() > s.mark; undo_.pop_back()) revert(undo_.back().log, 0);
      if (!s.redo.empty()) redo_ = std::move(s.redo);
    } else {
      if (s.kind == Kind::Transaction) {
        transaction.take(log_, s.object ? s.object->name_ : "");
        transaction.compareBackwards();
      }
      revert(log_, s.mark);
      log_.resize(s.mark);
    }
    if (s.kind == Kind::Transaction) {
      if (options && scopes_.size() == depth + 1) ended.finalizer = options->transactionFinalizer;
      else if (dismissed) ended.finalizer = dismissed->getFailureHandlingOptions().transactionFinalizer;
      else if (s.object) ended.finalizer = s.object->options_.transactionFinalizer;
      ended.name = nameOf(s);
    }
    failures_ = std::move(s.failures);
    if (s.object) s.object->status_ = TransactionStatus::RolledBack;
  }
  regenerate();
  if (dismissed) FailuresAccessor::dismiss(*this);
  tell(ended);
  transaction.tell();
  group.tell();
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
  application_.writeJournal("An exception was thrown from a transaction finalizer. " + why);  // it ended all the same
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

void ADocument::enter(int number) {
  number_ = number;
  const std::size_t steps = undoLimit_;
  setUndoLimit(0);
  setUndoLimit(steps);
  savedState_ = committedState();
}

void ADocument::setUndoLimit(std::size_t steps) {
  undoLimit_ = steps;
  trimUndo();
}

// Fields change places, elements do not: an element keeps its address for life. Derived members are renewed afterwards.
void ADocument::exchange(Change& c) {
  Owner<Element>& place = table_.place(c.id);
  FieldSet changed = kAllFields;
  if (place && c.other) {
    changed = place->getRuntimeClass().swapFields(*place, *c.other);
    std::swap(place->stamp_, c.other->stamp_);
  } else place.swap(c.other);
  if (!place) {
    leave(*c.other);
    for (auto& [kind, overview] : overviews_) overview->gone(*c.other);
    return;
  }
  place->mark_ = 0;
  soil(*place, c.other.ptr(), changed);
}

template<class Changes> void ADocument::exchangeAll(const Changes& changes) {
  const auto prepare = [&](const Change& c) {
    fetch(table_.find(c.id));
    fetch(c.other.ptr());
  };
  walk(changes, prepare, [&](Change& c) { exchange(c); });
}

void ADocument::revert(Log& log, std::size_t downTo) {
  settle();
  exchangeAll(std::span(log).subspan(downTo) | std::views::reverse);
}

void ADocument::takeBack(const std::vector<ElementId>& ids) {
  std::vector<ElementId> added;
  for (const auto& [id, before, now] : changedSince(0)) {
    if (!now || std::find(ids.begin(), ids.end(), id) == ids.end()) continue;
    if (!before) {
      added.push_back(id);
      continue;
    }
    const Owner<Element> earlier = before->clone();
    const auto still = [&](ElementId id) { return id.get_IntegerValue() < 0 || find(id) ? id : ElementId(); };
    for (const Field& f : now->getRuntimeClass().links) f.type->mapIds(f.of(*earlier), still);
    Element& writable = *edit(*now);
    now->getRuntimeClass().swapFields(writable, *earlier);
  }
  remove(added);
}

void ADocument::replay(Log& log) {
  settle();
  exchangeAll(std::span(log));
}

bool ADocument::undo() {
  if (hasOpenScope() || isLimited(Changing) || undo_.empty()) return false;
  if (!failures_->delayed.empty()) changeFailures().delayed.clear();  // they may be about what is undone
  Announcement changed = announcement(UndoOperation::TransactionUndone);
  changed.take(undo_.back().log, undo_.back().name);
  changed.compareBackwards();
  revert(undo_.back().log, 0);
  redo_.push_back(std::move(undo_.back()));
  undo_.pop_back();
  const bool good = regenerate() == Err::None;
  changed.tell();
  return good;
}

bool ADocument::redo() {
  if (hasOpenScope() || isLimited(Changing) || redo_.empty()) return false;
  Announcement changed = announcement(UndoOperation::TransactionRedone);
  replay(redo_.back().log);
  changed.take(redo_.back().log, redo_.back().name);
  changed.compare();
  undo_.push_back(std::move(redo_.back()));
  redo_.pop_back();
  const bool good = regenerate() == Err::None;
  changed.tell();
  return good;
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
