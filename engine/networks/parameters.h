// What equipment, terminals and fittings tell of the networks in which they are.
#pragma once

namespace Vantrel::Engine {

void addNetworkParameters();

}  // namespace Vantrel::Engine
