// What an insert cuts out of its host, such as the hole of a door.
#pragma once
#include <vector>
#include "engine/geometry/vec.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

struct HostOpening {
  Tarsil::DB::ElementId id;
  std::vector<geo::Vec2> boundary;  // along the host's curve and up, counterclockwise
  int form = -1;                    // the family's void, where a family instance cuts
};

}  // namespace Vantrel::Engine
