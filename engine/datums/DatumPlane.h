// Levels, grids and reference planes: what a model is measured from, and drawn on.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class DatumPlane : public ElementClass<DatumPlane, Element> {
public:
  FIELD(std::string, name, {}, {BuiltInParameter::DATUM_TEXT, Concerns::Nobody});
  std::string getName() const override { return name; }
};

}  // namespace Vantrel::Engine
