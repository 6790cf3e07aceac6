// How the end of a transaction is told.
#pragma once
#include <algorithm>
#include <ranges>
#include <span>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"
#include "engine/document/Reshaped.h"

namespace Vantrel::Engine {

// What an operation did to the elements, for those who listen to DocumentChanged. Nobody does: it costs a test. It is
// put together while the states before are still there, and told when the operation is over.
struct ADocument::Announcement {
  ADocument& document;
  bool wanted;
  DocumentChange told;
  std::vector<const Change*> changes = {};
  std::vector<ElementId> shaped = {};   // of which others may follow
  std::vector<ElementId> holders = {};  // of inner records: what these say of an element is its own

  void take(const Log& log, const std::string& name) {
    if (!wanted) return;
    for (const Change& c : log) changes.push_back(&c);
    told.transactionNames.push_back(name);
  }
  void compare() {  // with what is there now
    std::stable_sort(changes.begin(), changes.end(), [](auto a, auto b) { return a->id < b->id; });
    for (auto first = changes.begin(); first != changes.end();) {
      const ElementId id = (*first)->id;
      const auto end = std::find_if(first, changes.end(), [&](const Change* c) { return !(c->id == id); });
      const auto whole = std::find_if(first, end, [](const Change* c) { return c->isWhole(); });
      const Element *now = document.find(id), *later = whole == end ? now : (*whole)->other.ptr();
      const bool wasThere = (*first)->hasOther();
      if (const Element* e = now ? now : later) {
        const bool stays = now && wasThere, comesOrGoes = !now != !wasThere;
        if (comesOrGoes) noteShaped(*e, id);
        if (comesOrGoes || (stays && differs(*now, later->clone(), {first, whole}))) {
          if (e->getRuntimeClass().internal) noteHolders(*e);
          else (stays ? told.modified : now ? told.added : told.deleted).push_back(id);
        }
      }
      first = end;
    }
    changes.clear();
  }
  // Whether it was another one before these numbers were written, which led to that later state.
  bool differs(const Element& now, Owner<Element> state, std::span<const Change* const> numbers) {
    for (const Change* c : numbers | std::views::reverse) {
      Word number = c->number;
      now.getRuntimeClass().swapWord(*state, c->word, number);
    }
    const FieldSet fields = now.getRuntimeClass().differences(now, *state);
    if (fields && differsInShape(*state, now)) noteShaped(*state, now.id());
    return fields != 0;
  }
  void noteShaped(const Element& state, ElementId id) {
    shaped.push_back(id);
    for (const Field& f : state.getRuntimeClass().shapes) f.eachId(state, [&](ElementId of) { shaped.push_back(of); });
  }
  void noteHolders(const Element& record) {
    for (const Field& f : record.getRuntimeClass().uses)
      if (f.traits.link == Link::PartOf || f.traits.link == Link::LiesIn)
        f.eachId(record, [&](ElementId id) { holders.push_back(id); });
  }
  void compareBackwards() {  // before all that is undone
    compare();
    std::swap(told.added, told.deleted);
  }
  // What follows from the changed elements may look different, too, and what stands beside them. Asked when all is
  // renewed.
  void addReshaped() {
    if (const kvx::set<ElementId>* beside = Reshaped::sinceBegin(document))
      shaped.insert(shaped.end(), beside->begin(), beside->end());
    const auto isIn = [](const std::vector<ElementId>& ids, ElementId id) {
      return std::binary_search(ids.begin(), ids.end(), id);
    };
    std::vector<ElementId> others;
    const auto add = [&](const Element& e) {
      if (!e.getRuntimeClass().internal && !isIn(told.added, e.id()) && !isIn(told.modified, e.id()))
        others.push_back(e.id());
    };
    for (const Element* e : document.withFollowers(shaped)) add(*e);
    for (const ElementId id : holders)
      if (const Element* e = document.find(id)) add(*e);
    told.modified.insert(told.modified.end(), others.begin(), others.end());
    std::sort(told.modified.begin(), told.modified.end());
    told.modified.erase(std::unique(told.modified.begin(), told.modified.end()), told.modified.end());
  }
  bool isSilent() const { return told.added.empty() && told.deleted.empty() && told.modified.empty(); }
  void tell() {
    if (!wanted || (isSilent() && shaped.empty() && holders.empty())) return;
    addReshaped();  // also where only inner records have changed, as one that says what cuts a wall
    if (isSilent()) return;
    document.application_.tellOfChange(document, std::move(told));
  }
};

inline ADocument::Announcement ADocument::announcement(UndoOperation operation) {
  const bool isOpen = number_ != 0;  // nobody knows of one that is only being filled
  return {*this, isOpen && application_.hears(ModelEvent::DocumentChanged, this), {operation, {}, {}, {}, {}}};
}

// How a transaction ended, for those who want to hear of it. Calling them may destroy its object.
struct ADocument::Ended {
  TransactionStatus status;
  std::string name;
  RefPtr<ITransactionFinalizer> finalizer;
};

}  // namespace Vantrel::Engine
