// Flat pieces of surfaces, as energy models have them: each with one outline.
#pragma once
#include "engine/energy/EnergyModel.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// What inaccurate corners leave between two surfaces is none, nor anything else that is so narrow.
bool isSurface(const geo::Region& region, double narrow = 2 * geo::kSag);
std::vector<geo::Vec2> pointsIn(const geo::Region& region);              // some; the first one lies far from its border
std::vector<geo::Region> withoutHoles(const geo::Region& region);        // cut through the middle of each hole
Outline3 outlineOf(const geo::Region& region, const geo::Frame& frame);  // without corners at which it goes straight on

}  // namespace Vantrel::Engine
