// Properties of materials in one aspect, which several materials may take from here. They are parameters:
//   set->get_Parameter(BuiltInParameter::PHY_MATERIAL_PARAM_YOUNG_MOD1)->Set(4e9);
#pragma once
#include "interface/DB/elements/Element.h"
#include "runtime/Materials.h"

namespace Vantrel::Engine {
class PropertySetElement;
}
namespace Vantrel::Tarsil::DB {

class PropertySetElement : public Element {
public:
  using Engine = Vantrel::Engine::PropertySetElement;
  using Element::Element;
  static Ref<PropertySetElement> Create(const Ref<DB::Document>& document, MaterialAspect materialAspect);
  Ref<PropertySetElement> Duplicate(const Ref<DB::Document>& document, const String& name) const;
};

}  // namespace Vantrel::Tarsil::DB
