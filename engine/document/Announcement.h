// How the end of a transaction is told.
#pragma once
#include <algorithm>
#include "engine/document/FailuresAccessor.h"
#include "engine/document/IApplication.h"

namespace Vantrel::Engine {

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
