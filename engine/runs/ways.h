// Where joints lead: through runs and fittings, up to what a network serves or is fed by.
#pragma once
#include "engine/connectors/Connector.h"

namespace Vantrel::Engine {

// Equipment, fixtures, terminals, sprinklers: what flows in at one of their connectors does not come out at the next.
bool endsNetworks(const Element& e);
void eachEndOfNetworks(const ADocument& document, FunctionRef<void(const Element&)> f);

inline constexpr int kAllConnectors = -1;
// The connectors of such elements to which joints lead from a connector, or from all of a run or fitting.
void eachEndFrom(const Element& from, int connector, FunctionRef<void(const Element& owner, int number)> f);
bool leadsTo(const ADocument& document, const ConnectorId& from, const Element& to);

}  // namespace Vantrel::Engine
