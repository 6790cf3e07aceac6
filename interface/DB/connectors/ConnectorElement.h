// The connectors that are drawn in a family: each in the middle of a face, with which it goes.
#pragma once
#include "interface/DB/connectors/Connector.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Engine {
class ConnectorElem;
}
namespace Vantrel::Tarsil::DB {

class ConnectorElement : public Element {
public:
  using Engine = Vantrel::Engine::ConnectorElem;
  using Element::Element;
};

// What those of ducts, pipes and wires have in common.
class DrawnConnector : public ConnectorElement, public IConnector {
public:
  using ConnectorElement::ConnectorElement;
  Ref<Transform> get_CoordinateSystem() const override;
  XYZ get_Origin() const override;
  bool get_IsPrimary() const;  // the one of its family that counts for the system
  void AssignAsPrimary();
};

}  // namespace Vantrel::Tarsil::DB
