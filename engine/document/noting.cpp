// What is noted of each change, before anything is renewed.
#include <algorithm>
#include <ranges>
#include "engine/document/ADocument.h"
#include "engine/document/walk.h"

namespace Vantrel::Engine {

void Renewal::willChange(const Element& e) {
  if (!othersConcerned_) othersConcerned_ = table_.isUsed(e.id_) || !e.getRuntimeClass().shapes.empty();
}

// Notes what is new, and puts it down for regeneration. What nobody waits for can be renewed at once, while it is at
// hand: renewAlone tells whether it was.
void Renewal::note(Renew renewAlone) {
  std::vector<ElementId> asked = std::exchange(asked_, {});
  std::sort(asked.begin(), asked.end());
  asked.erase(std::unique(asked.begin(), asked.end()), asked.end());
  for (const ElementId id : asked)
    if (const Element* e = table_.find(id)) noteLate(*e);
  noteNews(renewAlone);
}
void Renewal::noteNews(Renew renewAlone) {
  if (!hasNews()) return;
  othersConcerned_ = false;
  document_.stamp_ += 2;  // who changes them once more passes the gate again
  walk(
      again_, [&](ElementId id) { fetch(table_.find(id)); },
      [&](ElementId id) {
        if (const Element* e = table_.find(id)) noteAgain(*e);
      });
  clearKeepingRoom(again_);
  const auto prepare = [&](std::size_t i) {
    fetch(table_.find(log_[i].id));
    fetch(log_[i].other.ptr());
  };
  const auto fetchItsCurve = [&](std::size_t i) {
    if (const Element* e = log_[i].hasOther() ? table_.find(log_[i].id) : nullptr) fetchCurve(e);
  };
  const auto note = [&](std::size_t i) {
    if (i < noted_) return;  // renewing another one has asked for it
    const Element *e = table_.find(log_[i].id), *before = log_[i].other.ptr();
    if (e && log_[i].hasOther()) {
      const FieldSet changed = log_[i].differences(*e);
      const ARuntimeClass& c = e->getRuntimeClass();
      log_[i].noted |= changed;
      noteFields(*e, before, c, changed);
      if (!(changed & c.linking)) {
        noted_ = i + 1;
        if (renewAlone(*e)) return;
      }
      putDown(*e, before, c, changed);
    } else if (e) noteNew(*e);
    noted_ = i + 1;
  };
  walk(std::views::iota(noted_, log_.size()), prepare, note, fetchItsCurve);
}

// Amid changes. Who has passed the gate may ask before he writes, and between two fields: so what is noted now is
// compared once more when the next are noted for good.
void Renewal::noteSoFar() {
  asked_.insert(asked_.end(), again_.begin(), again_.end());
  for (std::size_t i = noted_; i < log_.size(); ++i) asked_.push_back(log_[i].id);
  noteNews();
}
void Renewal::noteLate(const Element& e) {
  Change* const latest = document_.latestOf(e);
  if (!latest || !latest->hasOther()) return noteAgain(e);
  const FieldSet changed = latest->noted |= latest->differences(e);  // a field may have changed once more
  if (changed) noteChange(e, latest->other.ptr(), e.getRuntimeClass(), changed);
}

void Renewal::noteNew(const Element& e) {
  table_.link(e, nullptr);
  if (e.getRuntimeClass().findImpossible(e)) impossible_.insert(e.id());
  dirty_.push_back(e.id());
}

// It has changed since it was noted. Where it does not differ from its first state any more, it has differed before.
void Renewal::noteAgain(const Element& e) {
  FieldSet changed = kAllFields;
  if (Change* const latest = document_.latestOf(e); latest && latest->hasOther())
    changed = latest->noted |= latest->differences(e);
  noteChange(e, nullptr, e.getRuntimeClass(), changed);
}

void Renewal::noteChange(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  noteFields(e, earlier, c, changed);
  putDown(e, earlier, c, changed);
}

// Records the links of a changed element, so that users can be asked for, and what has happened to its class.
void Renewal::noteFields(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  if (changed & c.linking) table_.link(e, earlier, changed);
  changeOf(c).fields |= changed;
  if (changed & c.doubtful && c.findImpossible(e, changed)) impossible_.insert(e.id());
}

void Renewal::putDown(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  if (changed && !(changed & c.loud)) {
    dirtyAlone_.push_back(e.id());
    return;
  }
  dirty_.push_back(e.id());
  if (earlier && !c.shapes.empty()) renewWhatItShaped(*earlier);
}

// What this earlier state shaped must be renewed: it may not be shaped by it any more.
void Renewal::renewWhatItShaped(const Element& state) {
  const auto note = [&](const Element& user, const Field& link) {  // its sketch has not changed, and does not change it
    (link.role().shapes ? dirtyAlone_ : dirty_).push_back(user.id());
  };
  for (const Field& f : state.getRuntimeClass().shapes)
    f.eachId(state, [&](ElementId id) {
      if (!f.role().apart) return dirty_.push_back(id);
      dirtyAlone_.push_back(id);  // and all that follows from it, but for what still stands in it
      const auto any = [](const Element&) { return true; };
      table_.eachUser(id, &LinkRole::renews, any, note, false);
      if (const Element* host = table_.find(id))
        for (const Field& own : host->getRuntimeClass().shapes)
          own.eachId(*host, [&](ElementId shaped) { dirty_.push_back(shaped); });
    });
}

// Finds an entry, or makes one. The next element is of the same kind, as a rule: so that is kept at the end.
template<class T, class Is> static void bringToEnd(std::vector<T>& all, const T& made, Is is) {
  const auto known = std::find_if(all.begin(), all.end(), is);
  if (known == all.end()) all.push_back(made);
  else std::swap(*known, all.back());
}

ClassChange& Renewal::changeOf(const ARuntimeClass& c) {
  const auto is = [&](const ClassChange& known) { return known.elementClass == &c; };
  if (classes_.empty() || !is(classes_.back())) bringToEnd(classes_, {&c}, is);
  return classes_.back();
}

void Renewal::noteKind(const Element& e) {
  const ElementKind kind = kindOf(e);
  if (!kinds_.empty() && kinds_.back() == kind) return;
  bringToEnd(kinds_, kind, [&](const ElementKind& known) { return known == kind; });
}

}  // namespace Vantrel::Engine
