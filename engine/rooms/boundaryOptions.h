/*
 * Carries the options for boundaries and reduces the location to two cases: Center gives
 * WallCenter, and whatever else is asked gives WallFinish.
 */
#pragma once
#include "runtime/Rooms.h"

namespace Vantrel::Engine {

struct SpatialElementBoundaryOptions {
  bool storeFreeBoundaryFaces = false;
  Tarsil::DB::SpatialElementBoundaryLocation location{};
  Tarsil::DB::Architecture::BoundaryLocationType getLocation() const {
    using enum Tarsil::DB::Architecture::BoundaryLocationType;
    return location == Tarsil::DB::SpatialElementBoundaryLocation::Center ? WallCenter : WallFinish;
  }
};

}  // namespace Vantrel::Engine
