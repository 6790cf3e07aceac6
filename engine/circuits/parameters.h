// What instances of families tell of their circuits, and panels of their slots and loads.
#pragma once

namespace Vantrel::Engine {

void addCircuitParameters();

}  // namespace Vantrel::Engine
