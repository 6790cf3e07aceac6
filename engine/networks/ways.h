// Where joints lead: through runs and fittings, up to what a network serves or is fed by.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

// Equipment, fixtures, terminals, sprinklers: what flows in at one of their connectors does not come out at the next.
bool endsNetworks(const Element& e);
void eachEndOfNetworks(const ADocument& document, FunctionRef<void(const Element&)> f);

bool leadsTo(const ADocument& document, const ConnectorId& from, const Element& to);

}  // namespace Vantrel::Engine
