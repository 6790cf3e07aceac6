// What a new project holds for its circuits: voltages, the systems that bring them, wires, kinds of loads.
#pragma once
#include "runtime/Units.h"

namespace Vantrel::Engine {

class ADocument;
void addCircuitContent(ADocument& document, Tarsil::DB::DisplayUnit system);  // inside a transaction

}  // namespace Vantrel::Engine
