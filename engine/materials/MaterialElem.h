#pragma once
#include "engine/core/Element.h"

namespace Vantrel::Engine {

class MaterialElem : public ElementClass<MaterialElem, Element> {  // what things are made of
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(std::uint32_t, color, 0x808080);  // red in the lowest byte, then green and blue
  ElementId getCategoryId() const override { return BuiltInCategory::OST_Materials; }
  std::string getName() const override { return name; }
};

}  // namespace Vantrel::Engine
