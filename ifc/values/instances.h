// The instances of a file.
#pragma once
#include "ifc/store/store.h"

namespace ifc {
Store& storeOf(IfcInstanceList&);
}

// Every program begins here: for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) …
// The walk goes over all of them in the order of their making, also over deleted ones and over those that were only
// made for an answer: IsDeletedOrMarked tells them.
class IfcInstanceList : protected ifc::Store {
  friend ifc::Store& ifc::storeOf(IfcInstanceList&);
public:
  explicit IfcInstanceList(const char* scratch = nullptr, std::uint64_t lowerLimit = 0, std::uint64_t upperLimit = 0)
      : Store(scratch, lowerLimit, upperLimit) {
    owner_ = this;
  }

  // All that the walk goes over, deleted ones too.
  std::uint32_t GetCount() const { return order().size(); }
  IfcInstance* GetFirstInstance() const { return order().empty() ? nullptr : order().front(); }
  IfcInstance* GetLastInstance() const { return order().empty() ? nullptr : order().back(); }
  IfcInstance* GetCurrentInstance() const { return current; }  // the one that was created last
  void SetCurrentInstance(IfcInstance* instance) { current = static_cast<ifc::Instance*>(instance); }

  IfcInstance* FindInstanceByNumber(std::uint32_t number) { return find(number); }  // null when there is none
  // The one that the next new instance gets.
  std::uint32_t GetFreeNumber() { return freeNumber(); }
  // From 1 on without gaps: numbers that a program has kept may be those of others then.
  void Renumber() { renumber(); }

  // Handles to them must not be used afterwards. The scratch file of a model with limits is empty then, too.
  void DeleteAllInstances() { clear(); }
  void Reset() { clear(); }

  // A file that was built is written in the order in which its instances were used last. Between these two, using them
  // does not move them; pairs may stand within each other. A file that is read keeps its own order from then on.
  void SuspendLruOrder() { suspendOrdering(); }
  void RestoreLruOrder() { restoreOrdering(); }
};

namespace ifc {

// For the toolkit itself, its tests and its benchmarks.
inline Store& storeOf(IfcInstanceList& file) { return file; }

}  // namespace ifc
