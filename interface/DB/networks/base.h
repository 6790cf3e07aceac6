// What feeds a system. Not for add-ins.
#pragma once
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/networks/MEPSystem.h"

namespace Vantrel::Tarsil::DB {

void setBaseConnector(const MEPSystem* system, const Ref<Connector>& baseConnector);  // null: nothing feeds it any more

}  // namespace Vantrel::Tarsil::DB
