// Points on plans, as rooms, areas and their tags are given. Not for add-ins.
#pragma once
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::Creation {

inline geo::Vec2 planPoint(const DB::UV& point, const char* argName = "") {
  if (!std::isfinite(point.get_U()) || !std::isfinite(point.get_V()))
    throw Exceptions::ArgumentException("The point must have coordinates.", argName,
                                        Exceptions::FunctionId::ofMember());
  return {point.get_U(), point.get_V()};
}

}  // namespace Vantrel::Tarsil::Creation
