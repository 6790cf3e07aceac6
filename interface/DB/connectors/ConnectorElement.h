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

}  // namespace Vantrel::Tarsil::DB
