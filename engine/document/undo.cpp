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

// False means that nothing was done, or that the step was undone but the document did not settle
// afterwards.
bool ADocument::undo() {
  UndoHistory::Step* const step = history_.latest();
  if (hasOpenScope() || isLimited(Changing) || !step) return false;
  failures_->clear(Failures::Delayed);  // they may be about what is undone
  Reshaped::begin(*this);
  Announcement changed = announcement(UndoOperation::TransactionUndone);
  // Taken before the log is swapped, while it still holds the earlier states and the table the
  // later ones. In redo this arrangement comes about by replaying first, so the order differs
  // there.
  changed.take(step->log, step->name);
  changed.compareBackwards();
  revert(step->log, 0);
  history_.stepBack();
  const bool good = FailuresAccessor::settle(*this) == Err::None;
  changed.tell();
  return good;
}

bool ADocument::redo() {
  UndoHistory::Step* const step = history_.next();
  if (hasOpenScope() || isLimited(Changing) || !step) return false;
  Reshaped::begin(*this);
  Announcement changed = announcement(UndoOperation::TransactionRedone);
  replay(step->log);
  changed.take(step->log, step->name);
  changed.compare();
  history_.stepForward();
  const bool good = FailuresAccessor::settle(*this) == Err::None;
  changed.tell();
  return good;
}

// Swaps the entries from downTo on, the latest first, as an element may have several. With entries
// holding the heights 3 and 4 and the element at 5, it goes to 4, then 3, and the entries now hold
// 4 and 5; replay leads forward through these to 5 again.
void ADocument::revert(Log& log, std::size_t downTo) {
  renewal_.note();
  swapStates(std::span(log).subspan(downTo) | std::views::reverse);
}

void ADocument::replay(Log& log) {
  renewal_.note();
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
  // The element has left the table, by an undone creation or a redone deletion, and now belongs to
  // the log entry.
  if (!place) {
    table_.strikeOff();
    renewal_.renewWhatItShaped(*c.other);
    overviews_.tellOfEnd(*c.other);
    return;
  }
  if (!c.hasOther()) table_.enlist(*place);
  place->mark_ = 0;
  renewal_.noteChange(*place, c.other.ptr(), elementClass, changed);
}

// Returns the given elements to their state before the open transaction by a further change, not
// through the log. New ones are removed, and deleted ones stay deleted.
void ADocument::takeBack(const std::vector<ElementId>& ids) {
  std::vector<ElementId> added;
  for (const auto& [id, before, now] : changedSince(0)) {
    if (!now || std::find(ids.begin(), ids.end(), id) == ids.end()) continue;
    if (!before) {
      added.push_back(id);
      continue;
    }
    // A copy, since the swap below would otherwise put the present fields into the state that the
    // log keeps.
    const Owner<Element> earlier = before->clone();
    // Links to elements that are gone by now are emptied; negative ids are kept without a look
    // into the table.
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
      FailuresAccessor::settle(d);
    }
  };
  // Goes back before Back exists, so its destructor replays exactly what was reverted, even if f
  // throws.
  revert(log_, 0);
  const Back back{*this};
  f();
}

std::vector<std::string> ADocument::undoNames() const {
  std::vector<std::string> names;
  for (const UndoHistory::Step& r : history_.done()) names.push_back(r.name);
  return names;
}

// What could be done again is lost with the first change, unless the group around it is rolled back.
void ADocument::keepRedo() {
  // Taken from the history in any case; without an open scope the steps end with this function.
  UndoHistory::Steps undone = history_.takeUndone();
  if (hasOpenScope() && !undone.empty()) scopes_.back().redo = std::move(undone);
}

void ADocument::requireNoScope() const {
  if (hasOpenScope()) throw InvalidOperationException("Steps of an open transaction cannot be forgotten.");
}
void ADocument::setUndoLimit(std::size_t steps, std::size_t bytes) {
  requireNoScope();
  history_.setLimit(steps, bytes);
}
void ADocument::forgetUndo() {
  requireNoScope();
  history_.forget();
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
  history_.save();
}

}  // namespace Vantrel::Engine
