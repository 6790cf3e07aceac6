// What the open transaction has done so far, for checks and updaters.
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

// Gives one entry for each element, by rising id, with its state at from. What it is now comes
// from the table, even if to lies before the end of the log.
std::vector<Changed> ADocument::changedBetween(std::size_t from, std::size_t to) {
  std::vector<Changed> all;
  all.reserve(to - from);
  for (std::size_t i = from; i < to; ++i) {
    Change& c = log_[i];
    if (!c.isWhole()) c.makeWhole(*table_.find(c.id));
    all.push_back({c.id, c.other.ptr(), nullptr});
  }
  const auto inOrder = [](const Changed& a, const Changed& b) { return a.id < b.id; };
  // Stable, so entries of one element stay in log order and unique keeps the earliest: the 3 if
  // its height went from 3 to 4 to 5.
  if (!std::is_sorted(all.begin(), all.end(), inOrder)) std::stable_sort(all.begin(), all.end(), inOrder);
  const auto same = [](const Changed& a, const Changed& b) { return a.id == b.id; };
  all.erase(std::unique(all.begin(), all.end(), same), all.end());  // keeps the first state
  for (Changed& c : all) c.now = table_.find(c.id);
  std::erase_if(all, [](const Changed& c) { return !c.before && !c.now; });  // came and went
  return all;
}

// Puts deleted elements back into the table while f runs; the destructor of Back takes them out
// again, even if f throws. It holds pointers into the log, so f must leave the entries where they
// are.
void ADocument::withDeleted(std::size_t position, FunctionRef<void()> f) {
  renewal_.note();  // else they would be taken for new ones
  struct Back {
    ElementTable& table;
    std::vector<Change*> deletions;
    ~Back() {
      for (Change* c : deletions) table.place(c->id).swap(c->other);
    }
  } back{table_, {}};
  // Backwards, so that the last entry of an element is used; earlier ones then find it in the
  // table and are passed over.
  for (std::size_t i = log_.size(); i > position; --i)  // the last state of what is gone is the element itself
    if (Change& c = log_[i - 1]; c.other && !table_.find(c.id)) {
      table_.place(c.id).swap(c.other);
      back.deletions.push_back(&c);
    }
  f();
}

// Deleted elements are passed over, and f runs once for each fitting log entry, so it may meet an
// element more than once.
void ADocument::eachChanged(FunctionRef<FieldSet(const ARuntimeClass&)> fields,
                            FunctionRef<void(const Element& e, bool isNew)> f) const {
  struct Sought {
    const ARuntimeClass* elementClass;
    FieldSet fields;
  };
  std::vector<Sought> sought;
  for (const ClassChange& c : changedClasses())
    if (const FieldSet asked = fields(*c.elementClass); asked && (c.added || c.fields & asked))
      sought.push_back({c.elementClass, asked});
  if (sought.empty()) return;
  const auto prepare = [&](const Change& change) {
    fetch(table_.find(change.id));
    fetch(change.other.ptr());
  };
  walk(log_, prepare, [&](const Change& change) {
    const Element* e = table_.find(change.id);
    if (!e) return;
    const auto of = [&](const Sought& s) { return s.elementClass == &e->getRuntimeClass(); };
    const auto s = std::find_if(sought.begin(), sought.end(), of);
    if (s == sought.end()) return;
    if (!change.hasOther()) f(*e, true);
    else if (change.noted & s->fields && change.differences(*e, s->fields)) f(*e, false);
  });
}

}  // namespace Vantrel::Engine
