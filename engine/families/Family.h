// A family: what its types have in common.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Family : public ElementClass<Family, Element> {
public:
  FIELD(std::string, name, {}, Concerns::Nobody);
  FIELD(BuiltInCategory, category, BuiltInCategory::INVALID);
  std::string getName() const override { return name; }
};

}  // namespace Vantrel::Engine
