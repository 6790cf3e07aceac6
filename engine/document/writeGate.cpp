// The write gate, and what is noted of each change that passes it.
#include <algorithm>
#include <ranges>
#include "engine/document/ADocument.h"
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/walk.h"
#include "runtime/MemoryReserve.h"

namespace Vantrel::Engine {

void ADocument::requireTransaction() const {
  if (!isModifiable())
    throw ModificationOutsideTransactionException("The document can only be changed inside a transaction.");
}

// What has begun can end, even where memory is short; nothing is added then.
void ADocument::requireRoom() const {
  requireTransaction();
  if (MemoryReserve::isTouched()) throw InvalidOperationException("There is not enough memory for further changes.");
}

void ADocument::throwMissing(const ARuntimeClass& c) {
  throw InvalidObjectException("An element refers to a " + c.name + " that is not there.");
}

Owner<Element> ADocument::sample(const ARuntimeClass& c) {
  Owner<Element> e = c.create();
  e->document_ = this;
  return e;
}

Element& ADocument::insert(Owner<Element> e) {
  requireRoom();
  e->document_ = this;
  application_.welcome(*this, *e);
  const int range = table_.ids().end;
  const ElementId id = table_.newId();
  if (!std::exchange(inNewEpisode_, true) || range != table_.ids().end) beginEpisode(id.get_IntegerValue());
  return insert(std::move(e), id);
}

// Other people's ids may lie before a new range, and behind it.
void ADocument::beginEpisode(int firstId) {
  const auto later = std::upper_bound(episodes_.begin(), episodes_.end(), firstId,
                                      [](int id, const Episode& e) { return id < e.firstId; });
  episodes_.insert(later, {Tarsil::Guid::NewGuid(), firstId});
}

Element& ADocument::insert(Owner<Element> e, ElementId id) {
  requireRoom();
  e->document_ = this;
  e->id_ = id;
  e->listedIn_ = {};  // a copy comes with that of its original
  e->stamp_ = stamp_;
  e->mark_ = 0;  // a copy may come from another document, where marks count differently
  log(*e, nullptr);
  changeOf(e->getRuntimeClass()).added = true;
  Owner<Element>& place = table_.place(e->id_);
  place = std::move(e);
  table_.enlist(*place);
  return *place;
}

// A state that was forgotten leaves its place in memory to the next one.
void ADocument::giveBackOne() {
  constexpr std::size_t kAhead = 8;
  if (forgotten_.empty()) return;
  if (forgotten_.size() > kAhead) fetch(forgotten_[forgotten_.size() - kAhead].other.ptr());
  forgotten_.pop_back();
}

void ADocument::requireChangeable(const Element& e) {
  requireRoom();
  if (table_.find(e.id_) != &e) throw InvalidObjectException("The element is not in the document any more.");
  if (!othersConcerned_) othersConcerned_ = table_.isUsed(e.id_) || !e.getRuntimeClass().shapes.empty();
}

void ADocument::log(Element& e, Owner<Element> before, std::uint32_t word) {
  const std::uint32_t bytes = before ? e.getRuntimeClass().bytes : 0;
  log_.push_back({e.id_, bytes, std::move(before), e.stamp_, e.change_, word, word ? wordOf(e, word) : 0});
  e.change_ = std::uint32_t(log_.size() - 1);
}

void ADocument::keepStateBefore(Element& e) {
  requireChangeable(e);
  makeWhole(e);
  if (e.stamp_ < scopes_.back().stamp) {  // the first change in this scope
    giveBackOne();
    log(e, e.clone());
  } else if (e.change_ < noted_) again_.push_back(e.id_);
  e.stamp_ = stamp_;
}

void* ADocument::open(const Element& e, const Field& f) {
  Element& writable = const_cast<Element&>(e);
  void* const place = f.of(writable);
  const bool isNumber = f.storage == StorageType::Double || f.storage == StorageType::Integer;
  isNumber ? passGate(writable, place) : passGate(writable);
  return place;
}

// As long as no other word of the element changes in this scope, the old one tells what it was.
void ADocument::keepWordBefore(Element& e, std::uint32_t word) {
  requireChangeable(e);
  if (e.stamp_ < scopes_.back().stamp) {
    makeWhole(e);
    giveBackOne();
    log(e, nullptr, word);
  } else if (const Change* latest = latestOf(e); !latest || latest->word != word) return keepStateBefore(e);
  else if (e.stamp_ < stamp_ && e.change_ < noted_) again_.push_back(e.id_);
  e.stamp_ = stamp_ + 1;  // an Edit still has to pass the gate
}

// Only the latest change of an element can be one of a number: the state after it is at hand.
void ADocument::makeWhole(const Element& e) {
  if (Change* latest = latestOf(e)) latest->makeWhole(e);
}

void ADocument::load(Owner<Element> e, ElementId id) {
  e->document_ = this;
  e->id_ = id;
  Owner<Element>& place = table_.place(id);
  if (place) throw InvalidDataStreamException("The file is damaged: two elements have one id.");
  place = std::move(e);
  table_.enlist(*place);
  again_.push_back(id);
}

// Notes what is new, and puts it down for regeneration. What nobody waits for can be renewed at once, while it is at
// hand: renewAlone tells whether it was.
void ADocument::noteChanges(Renew renewAlone) {
  std::vector<ElementId> asked = std::exchange(asked_, {});
  std::sort(asked.begin(), asked.end());
  asked.erase(std::unique(asked.begin(), asked.end()), asked.end());
  for (const ElementId id : asked)
    if (const Element* e = table_.find(id)) noteLate(*e);
  noteNews(renewAlone);
}
void ADocument::noteNews(Renew renewAlone) {
  if (!hasNews()) return;
  othersConcerned_ = false;
  stamp_ += 2;  // who changes them once more passes the gate again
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
void ADocument::noteSoFar() {
  asked_.insert(asked_.end(), again_.begin(), again_.end());
  for (std::size_t i = noted_; i < log_.size(); ++i) asked_.push_back(log_[i].id);
  noteNews();
}
void ADocument::noteLate(const Element& e) {
  Change* const latest = latestOf(e);
  if (!latest || !latest->hasOther()) return noteAgain(e);
  const FieldSet changed = latest->noted |= latest->differences(e);  // a field may have changed once more
  if (changed) noteChange(e, latest->other.ptr(), e.getRuntimeClass(), changed);
}

void ADocument::noteNew(const Element& e) {
  table_.link(e, nullptr);
  if (e.getRuntimeClass().findImpossible(e)) impossible_.insert(e.id());
  dirty_.push_back(e.id());
}

// It has changed since it was noted. Where it does not differ from its first state any more, it has differed before.
void ADocument::noteAgain(const Element& e) {
  FieldSet changed = kAllFields;
  if (Change* const latest = latestOf(e); latest && latest->hasOther())
    changed = latest->noted |= latest->differences(e);
  noteChange(e, nullptr, e.getRuntimeClass(), changed);
}

void ADocument::noteChange(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  noteFields(e, earlier, c, changed);
  putDown(e, earlier, c, changed);
}

// Records the links of a changed element, so that users can be asked for, and what has happened to its class.
void ADocument::noteFields(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  if (changed & c.linking) table_.link(e, earlier, changed);
  changeOf(c).fields |= changed;
  if (changed & c.doubtful && c.findImpossible(e, changed)) impossible_.insert(e.id());
}

void ADocument::putDown(const Element& e, const Element* earlier, const ARuntimeClass& c, FieldSet changed) {
  if (changed && !(changed & c.loud)) {
    dirtyAlone_.push_back(e.id());
    return;
  }
  dirty_.push_back(e.id());
  if (earlier && !c.shapes.empty()) renewWhatItShaped(*earlier);
}

// What this earlier state shaped must be renewed: it may not be shaped by it any more.
void ADocument::renewWhatItShaped(const Element& state) {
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

ClassChange& ADocument::changeOf(const ARuntimeClass& c) {
  const auto is = [&](const ClassChange& known) { return known.elementClass == &c; };
  if (changedClasses_.empty() || !is(changedClasses_.back())) bringToEnd(changedClasses_, {&c}, is);
  return changedClasses_.back();
}

void ADocument::noteKind(const ElementKind& kind) {
  if (!changedKinds_.empty() && changedKinds_.back() == kind) return;
  bringToEnd(changedKinds_, kind, [&](const ElementKind& known) { return known == kind; });
}

}  // namespace Vantrel::Engine
