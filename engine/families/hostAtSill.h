#pragma once
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

// The host of an instance at the height of its sill: a wall may be a brick base with thinner studs above.
struct HostAtSill {
  double width = 0;
  double left = 0;  // its middle, to the left of that of the whole host
};
HostAtSill hostAtSillOf(const FamilyInstance& e);

}  // namespace Vantrel::Engine
