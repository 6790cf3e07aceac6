// What is built into runs, and lies as these lie: elbows, valves, dampers.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Engine {

inline bool joinsRuns(Tarsil::DB::ElementId category) {  // and does nothing else, as an elbow
  using enum Tarsil::DB::BuiltInCategory;
  for (const Tarsil::DB::ElementId c : {OST_DuctFitting, OST_PipeFitting, OST_CableTrayFitting, OST_ConduitFitting})
    if (c == category) return true;
  return false;
}
inline bool isFittingCategory(Tarsil::DB::ElementId category) {
  using enum Tarsil::DB::BuiltInCategory;
  return joinsRuns(category) || category == OST_DuctAccessory || category == OST_PipeAccessory;
}

}  // namespace Vantrel::Engine
