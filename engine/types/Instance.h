// What stands in the model by a placement of its own: the shape of a family, a linked model.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

class Instance : public ElementClass<Instance, Element> {
public:
  virtual geo::Trf getTrf() const { return {}; }
  virtual geo::Trf getTotalTrf() const { return getTrf(); }  // of what lies within, from its own place to the model's
};

}  // namespace Vantrel::Engine
