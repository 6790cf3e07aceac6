// On which views wires can be drawn. Not for add-ins.
#pragma once
#include "engine/views/DBView.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil::DB::Electrical {

inline void requirePlan(const Vantrel::Engine::DBView& view) {
  if (view.getViewType() != ViewType::FloorPlan && view.getViewType() != ViewType::CeilingPlan)
    throw Exceptions::ArgumentException("", "", Exceptions::FunctionId::ofMember());
}

}  // namespace Vantrel::Tarsil::DB::Electrical
