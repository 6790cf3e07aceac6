// Zones of masses as programs that calculate their energy want them, with the glass that nobody has drawn.
#pragma once
#include "engine/energy/EnergyModel.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// Masses named beside them give shade. Empty: a zone is none, or has no shape.
EnergyModel massEnergyModel(const ADocument& document, const std::vector<ElementId>& zoneIds,
                            const std::vector<ElementId>& massIds);

// An exact share of a facade, in its frame, where y leads up. It begins at the sill; where there is too little facade
// above that, the sill comes down.
std::vector<geo::Region> glaze(const geo::Region& facade, double share, double sill);
// That share of a roof, as squares that are about so wide.
std::vector<geo::Region> glazeRoof(const geo::Region& roof, double share, double width);

}  // namespace Vantrel::Engine
