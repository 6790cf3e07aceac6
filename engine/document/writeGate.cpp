// The write gate: what passes it is kept for undo.
#include <algorithm>
#include "engine/document/ADocument.h"
#include "engine/document/IApplication.h"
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
  if (range != table_.ids().end) names_.endEpisode();
  names_.made(id);
  return insert(std::move(e), id);
}

Element& ADocument::insert(Owner<Element> e, ElementId id) {
  requireRoom();
  e->document_ = this;
  e->id_ = id;
  e->listedIn_ = {};  // a copy comes with that of its original
  e->stamp_ = stamp_;
  e->mark_ = 0;  // a copy may come from another document, where marks count differently
  log(*e, nullptr);
  renewal_.changeOf(e->getRuntimeClass()).added = true;
  Owner<Element>& place = table_.place(e->id_);
  place = std::move(e);
  table_.enlist(*place);
  return *place;
}

void ADocument::requireChangeable(const Element& e) {
  requireRoom();
  if (table_.find(e.id_) != &e) throw InvalidObjectException("The element is not in the document any more.");
  renewal_.willChange(e);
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
    history_.giveBackOne();
    log(e, e.clone());
  } else renewal_.changesAgain(e);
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
    history_.giveBackOne();
    log(e, nullptr, word);
  } else if (const Change* latest = latestOf(e); !latest || latest->word != word) return keepStateBefore(e);
  else if (e.stamp_ < stamp_) renewal_.changesAgain(e);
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
  renewal_.take(id);
}

}  // namespace Vantrel::Engine
