// What pipe fittings lose where nobody gives a coefficient: as much as so many diameters of straight pipe, by a table.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

// Of the pressure of what leaves there, having come in at the other one; null: nobody knows where.
double tabledCoefficient(const Element& fitting, const Connector& exit, const Connector* entrance);

}  // namespace Vantrel::Engine
