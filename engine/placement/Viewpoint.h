// Implemented by views that stand somewhere in the model, as sections do. What is drawn in them lies over what
// they show.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Viewpoint {
public:
  static const Viewpoint* find(const Element& e) { return dynamic_cast<const Viewpoint*>(&e); }
  // Most of what it shows goes, too: so what is drawn over that goes along.
  virtual bool isAccompanied(FunctionRef<bool(ElementId)> goes) const = 0;
protected:
  ~Viewpoint() = default;
};

}  // namespace Vantrel::Engine
