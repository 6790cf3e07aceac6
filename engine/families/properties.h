// What instances tell beside their places.
#pragma once
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

class FamilyInstance;

void addEndProperties(Properties<FamilyInstance>& p);      // beams, braces and columns: where they end
void addNetworkProperties(Properties<FamilyInstance>& p);  // equipment, terminals and fittings: see engine/networks

}  // namespace Vantrel::Engine
