// A node of the analytical model in which several members meet.
#pragma once
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class Hub;
}
namespace Vantrel::Tarsil::DB {
class ConnectorManager;
}
namespace Vantrel::Tarsil::DB::Structure {

class Hub : public Element {
public:
  using Engine = Vantrel::Engine::Hub;
  using Element::Element;
  bool HasOrigin() const;
  XYZ GetOrigin() const;
  Ref<DB::ConnectorManager> GetHubConnectorManager() const;  // a connector for each member
};

}  // namespace Vantrel::Tarsil::DB::Structure
