// What equipment, terminals and fittings tell of the networks in which they are.
#pragma once
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

class FamilyInstance;
void addNetworkProperties(Properties<FamilyInstance>& p);

}  // namespace Vantrel::Engine
