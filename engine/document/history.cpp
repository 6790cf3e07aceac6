// The way back and forth through finished transactions.
#include <algorithm>
#include <ranges>
#include <span>
#include "engine/document/ADocument.h"
#include "engine/document/Announcement.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/Reshaped.h"
#include "engine/document/UndoScope.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

// False means that there was nothing to undo or it was not allowed, or that the model did not
// regenerate afterwards. In the last case the step is undone all the same.
bool ADocument::undo() {
  if (hasOpenScope() || isLimited(Changing) || undo_.empty()) return false;
  failures_->clear(Failures::Delayed);  // they may be about what is undone
  Reshaped::begin(*this);
  Announcement changed = announcement(UndoOperation::TransactionUndone);
  // Taken while the log still holds the earlier states, before revert exchanges them for the
  // undone ones. In redo the log holds them only after replay, so there the order is reversed.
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
  Reshaped::begin(*this);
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

// Goes from the latest change back to downTo: with five entries and downTo 3, entry 4 is taken
// back, then 3. An element that occurs more than once must pass through its states in this order.
void ADocument::revert(Log& log, std::size_t downTo) {
  noteChanges();
  swapStates(std::span(log).subspan(downTo) | std::views::reverse);
}

void ADocument::replay(Log& log) {
  noteChanges();
  swapStates(std::span(log));
}

template<class Changes> void ADocument::swapStates(const Changes& changes) {
  const auto prepare = [&](const Change& c) {
    fetch(table_.find(c.id));
    fetch(c.other.ptr());
  };
  walk(changes, prepare, [&](Change& c) { swapState(c); });
  table_.forgetTheDead();
}

// Fields change places, elements do not: an element keeps its address for life. Derived members are renewed afterwards.
void ADocument::swapState(Change& c) {
  Owner<Element>& place = table_.place(c.id);
  const ARuntimeClass& elementClass = (place ? place : c.other)->getRuntimeClass();
  FieldSet changed = kAllFields;
  if (place && c.hasOther()) {
    changed = c.swapFields(*place);
    std::swap(place->stamp_, c.stamp);
    std::swap(place->change_, c.change);
  } else place.swap(c.other);
  // The element has just moved into c.other: an addition was undone or a deletion repeated.
  if (!place) {
    table_.strikeOff();
    renewWhatItShaped(*c.other);
    tellOfEnd(*c.other);
    return;
  }
  if (!c.hasOther()) table_.enlist(*place);
  place->mark_ = 0;
  noteChange(*place, c.other.ptr(), elementClass, changed);
}

// Listed elements get back the state from before the first change in the log. Those deleted since
// stay deleted. Those added since are removed last, when the restored links no longer name them.
void ADocument::takeBack(const std::vector<ElementId>& ids) {
  std::vector<ElementId> added;
  for (const auto& [id, before, now] : changedSince(0)) {
    if (!now || std::find(ids.begin(), ids.end(), id) == ids.end()) continue;
    if (!before) {
      added.push_back(id);
      continue;
    }
    const Owner<Element> earlier = before->clone();
    // Negative ids are kept without a lookup, others only if their element still exists.
    const auto still = [&](ElementId id) { return id.get_IntegerValue() < 0 || find(id) ? id : ElementId(); };
    for (const Field& f : now->getRuntimeClass().links) f.type->mapIds(f.of(*earlier), still);
    Element& writable = *edit(*now);
    now->getRuntimeClass().swapFields(writable, *earlier);
  }
  remove(added);
}

void ADocument::interrupted(FunctionRef<void()> f) {
  struct Back {
    ADocument& d;
    ~Back() {
      d.replay(d.log_);
      d.regenerate();
    }
  };
  // Back is made only after the log is reverted, and its destructor replays the log even if f
  // throws.
  revert(log_, 0);
  const Back back{*this};
  f();
}

std::vector<std::string> ADocument::undoNames() const {
  std::vector<std::string> names;
  for (const Record& r : undo_) names.push_back(r.name);
  return names;
}

// What could be done again is lost with the first change, unless the group around it is rolled back.
void ADocument::keepRedo() {
  // A second transaction in the same group finds redo_ empty and so leaves alone what the first
  // one put here.
  if (hasOpenScope() && !redo_.empty()) scopes_.back().redo = std::move(redo_);
  redo_.clear();
}

void ADocument::trimUndo() {
  if (hasOpenScope()) return;
  const auto tooMany = [&] {
    // The bytes are a running total: 700 at the back less 300 forgotten means that the kept steps
    // take 400. This limit never drops the last step, but a limit of 0 steps does.
    return undo_.size() > undoSteps_ || (undo_.size() > 1 && undo_.back().bytes - forgottenBytes_ > undoBytes_);
  };
  for (; tooMany(); undo_.pop_front()) {
    oldestState_ = undo_.front().state;
    forgottenBytes_ = undo_.front().bytes;
    forgotten_ = std::move(undo_.front().log);
  }
}

void ADocument::setUndoLimit(std::size_t steps, std::size_t bytes) {
  undoSteps_ = steps;
  undoBytes_ = bytes;
  trimUndo();
  forgotten_ = Log();
}

void ADocument::tellOfOpening() {
  if (failures_->posted().empty()) return;
  Transaction opening(*this, "Open");
  opening.start();
  FailureHandlingOptions options;
  options.tellsUser = true;
  opening.commit(options);
}

void ADocument::enter(int number) {
  number_ = number;
  forgetUndo();
  savedState_ = committedState();
}

// A limit of 0 drops the steps, then the former limits return. As trimUndo does nothing while a
// scope is open, this has to be called outside of one.
void ADocument::forgetUndo() {
  const std::size_t steps = undoSteps_, bytes = undoBytes_;
  setUndoLimit(0);
  setUndoLimit(steps, bytes);
  redo_.clear();
}

}  // namespace Vantrel::Engine
