// What an insert cuts out of its host, such as the hole of a door.
#pragma once
#include <vector>
#include "engine/geometry/vec.h"
#include "runtime/Values.h"

namespace Vantrel::Engine {

struct HostOpening {
  Tarsil::DB::ElementId id;
  // Along the host's curve and up, counterclockwise. Through a round host it goes straight, across its middle.
  std::vector<geo::Vec2> boundary;
  int form = -1;  // the family's void, where a family instance cuts
};

}  // namespace Vantrel::Engine
