// Implemented by what follows something beside it that it is not joined to, as a side of a floor follows its wall.
// Copied or repeated without that, it looks for what stands there now. Not asked while levels rise: then heights are
// wrong for a moment.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class BesideOthers {
public:
  static bool is(const Element& e) { return dynamic_cast<const BesideOthers*>(&e); }
  // IsHere: what has been copied or repeated together with it.
  static void findNeighbours(Element& e, FunctionRef<bool(ElementId)> isHere) {
    dynamic_cast<BesideOthers&>(e).findNeighbours(isHere);
  }
protected:
  ~BesideOthers() = default;
  virtual void findNeighbours(FunctionRef<bool(ElementId)> isHere) = 0;
};

}  // namespace Vantrel::Engine
