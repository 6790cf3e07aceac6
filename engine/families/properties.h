// What instances tell beside their places.
#pragma once
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

class FamilyInstance;

double hostWidthOf(const FamilyInstance& e);  // how thick the wall, floor or roof is in which it stands; 0: in none

void addEndProperties(Properties<FamilyInstance>& p);      // beams, braces and columns: where they end
void addNetworkProperties(Properties<FamilyInstance>& p);  // equipment, terminals and fittings: see engine/networks

}  // namespace Vantrel::Engine
