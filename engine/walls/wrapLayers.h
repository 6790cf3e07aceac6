// Outer and inner layers that turn around the free ends of a wall and into its openings, as its type has it. Only where
// a view cuts the wall: its volumes do not count them.
#pragma once
#include <vector>
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class VWall;

// In the order of the type's layers; null where one has no solid. Walls that are round, or change over
// their height, keep theirs as they are.
std::vector<geo::SolidPtr> wrapLayers(const VWall& wall, std::vector<geo::SolidPtr> layers);

}  // namespace Vantrel::Engine
