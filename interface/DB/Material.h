#pragma once
#include "interface/DB/Element.h"

namespace Vantrel::Engine {
class MaterialElem;
}
namespace Vantrel::Tarsil::DB {

class Color;

class Material : public Element {
public:
  using Engine = Vantrel::Engine::MaterialElem;
  using Element::Element;
  Ref<DB::Color> get_Color() const;  // read-only
  void set_Color(const Ref<DB::Color>& color);
};

}  // namespace Vantrel::Tarsil::DB
