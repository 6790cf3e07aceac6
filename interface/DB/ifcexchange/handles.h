// How handles reach add-ins. Not for add-ins.
#pragma once
#include "engine/ifcexchange/records.h"
#include "interface/core/Call.h"
#include "interface/DB/ifcexchange/IFCValues.h"

namespace Vantrel::Tarsil::DB::IFC {

// Carries handles between the engine and add-ins: each engine handle goes out as a reference made
// by copyOut, each reference comes in through engine(), and lists keep their order, their repeats
// and their length, so an empty one stays empty.
inline Ref<IFCAnyHandle> handleOf(const eng::IFCAnyHandle& handle) { return copyOut<IFCAnyHandle>(handle); }
template<class List> std::vector<Ref<IFCAnyHandle>> handlesOf(const List& all) {
  std::vector<Ref<IFCAnyHandle>> handles;
  for (const eng::IFCAnyHandle& h : all) handles.push_back(handleOf(h));
  return handles;
}
inline eng::IFCHandles handlesIn(const std::vector<Ref<IFCAnyHandle>>& handles) {
  eng::IFCHandles all;
  for (const Ref<IFCAnyHandle>& h : handles) all.appendOne(engine(h));
  return all;
}

}  // namespace Vantrel::Tarsil::DB::IFC
