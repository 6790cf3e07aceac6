// The instances of a file.
#pragma once
#include "ifc/store/store.h"

// Every program begins here: for (IfcInstance* i = file.GetFirstInstance(); i; i = i->GetNext()) …
// The walk goes over all of them in the order of their making, also over deleted ones and over those that were only
// made for an answer: IsDeletedOrMarked tells them.
class IfcInstanceList : public ifc::Store {
public:
  using Store::Store;
  std::uint32_t GetCount() const { return order().size(); }
  ifc::Instance* GetFirstInstance() const { return order().empty() ? nullptr : order().front(); }
  ifc::Instance* GetLastInstance() const { return order().empty() ? nullptr : order().back(); }
  ifc::Instance* GetCurrentInstance() const { return current; }  // the one that was created last
  void SetCurrentInstance(ifc::Instance* instance) { current = instance; }

  ifc::Instance* FindInstanceByNumber(std::uint32_t number) { return find(number); }  // null when there is none
  std::uint32_t GetFreeNumber() { return freeNumber(); }
  void Renumber() { renumber(); }
};
