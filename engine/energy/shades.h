// What gives shade to a building and encloses none of it: eaves, balconies, walls in the garden.
#pragma once
#include <set>
#include "engine/energy/EnergyModel.h"
#include "engine/geometry/box.h"
#include "engine/rooms/ModelPlace.h"
#include "engine/solids/solid.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

struct SlabShade {
  ElementId id, linkedId;  // see EnergySurface
  geo::SolidPtr solid;
};
struct SpaceFoot {  // what a space has of the plan, at its foot or its head
  geo::Outline box;
  std::vector<geo::Vec2> outline;
};
// What floors and roofs have beyond the spaces above and below them, unless it is narrower than a foot: the outer half
// of a wall is no eaves.
void addSlabShades(std::vector<EnergySurface>& shades, const std::vector<SlabShade>& slabs,
                   const std::vector<SpaceFoot>& feet);
// Walls that bound no space and stand in none, at the end of that phase.
void addWallShades(std::vector<EnergySurface>& shades, const ModelPlace& place, ElementId phaseId,
                   const std::set<const Element*>& bounding,
                   FunctionRef<bool(geo::Vec2 at, double low, double high)> isInSpace);

}  // namespace Vantrel::Engine
