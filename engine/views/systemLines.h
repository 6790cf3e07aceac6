// How networks are drawn: in the lines of their systems, and from afar as lines alone.
#pragma once
#include "engine/networks/systems.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilyInstance;

// In coarse views a fitting is a line from each of its connectors to where these meet, with a stroke across each end.
// Scale: so many feet of the building are one on paper.
geo::RepPtr linesOf(const FamilyInstance& fitting, const geo::Vec& towardsViewer, double scale);

}  // namespace Vantrel::Engine
