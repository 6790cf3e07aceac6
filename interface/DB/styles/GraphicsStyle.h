// How lines are drawn.
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/enumerations/Elements.h"

namespace Vantrel::Engine {
class GStyleElem;
}
namespace Vantrel::Tarsil::DB {

class GraphicsStyle : public Element {  // how a category is drawn, seen from outside or cut
public:
  using Engine = Vantrel::Engine::GStyleElem;
  using Element::Element;
  DB::GraphicsStyleType get_GraphicsStyleType() const;
  Ref<Category> get_GraphicsStyleCategory() const;
};

}  // namespace Vantrel::Tarsil::DB
