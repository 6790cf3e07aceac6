// Implemented by overviews that make alike what stands in several places. They hold when all others have, and when
// somebody wants all to be settled, as at the end of a transaction: see FailuresAccessor::settle. Not after each call:
// who does something to one place after the other would do it to all of them each time.
#pragma once
#include "engine/document/Overviews.h"

namespace Vantrel::Engine {

class HoldsLast {
public:
  virtual std::vector<ElementId> findWaiting() = 0;  // what it is to make alike; none: nothing
  virtual std::vector<ElementId> holdLast() = 0;     // gives those that could not be made alike: they are asked why
protected:
  ~HoldsLast() = default;
};

}  // namespace Vantrel::Engine
