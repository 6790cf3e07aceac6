// Openings that a new wall closes: it stands in the older one, where that has nothing but a hole.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

// What a wall leaves to others, it gets back where these have openings.
void closeOpenings(const ADocument& document, const WallPlan& plan, WallShape& shape);
bool closesOpening(const ADocument& document, const WallPlace& wall, const WallPlace& host);  // it fills no more of it
// Those that closed an opening which the open transaction has changed or deleted: the older wall may fill their place.
std::vector<ElementId> findWallsInFormerOpenings(ADocument& document);

}  // namespace Vantrel::Engine
