/*
 * Reads a node from its engine object: it has an origin as long as members are listed in it, and
 * each request for its connectors makes a new manager.
 */
#include "interface/DB/analytical/Hub.h"
#include "engine/analytical/Hub.h"
#include "interface/core/Call.h"
#include "interface/DB/connectors/Connector.h"

namespace Vantrel::Tarsil::DB::Structure {

bool Hub::HasOrigin() const {
  return call([&] { return !engine(this).memberIds.empty(); });
}
XYZ Hub::GetOrigin() const { return get<&eng::Hub::origin>(this); }
Ref<DB::ConnectorManager> Hub::GetHubConnectorManager() const {
  return call([&] { return New<DB::ConnectorManager>(wrap<Element>(&engine(this))); });
}

}  // namespace Vantrel::Tarsil::DB::Structure
