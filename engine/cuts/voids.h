// What is cut out of an element by the voids of what stands in it, or was made to cut it: as a hatch does in a slab.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

std::vector<geo::SolidPtr> voidsIn(const Element& cut);  // in the model

}  // namespace Vantrel::Engine
