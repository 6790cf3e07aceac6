/*
 * Ties the interface's view element to the engine's DBView, adding no behaviour.
 */
#pragma once
#include "interface/DB/Element.h"

namespace Vantrel::Engine {
class DBView;
}
namespace Vantrel::Tarsil::DB {

class View : public Element {
public:
  using Engine = Vantrel::Engine::DBView;
  using Element::Element;
};

}  // namespace Vantrel::Tarsil::DB
