// What is built into runs, and lies as these lie: elbows, valves, dampers.
#pragma once
#include "runtime/Values.h"

namespace Vantrel::Engine {

inline bool isFittingCategory(Tarsil::DB::ElementId category) {
  using enum Tarsil::DB::BuiltInCategory;
  for (const Tarsil::DB::ElementId c : {OST_DuctFitting, OST_DuctAccessory, OST_PipeFitting, OST_PipeAccessory,
                                        OST_CableTrayFitting, OST_ConduitFitting})
    if (c == category) return true;
  return false;
}

}  // namespace Vantrel::Engine
