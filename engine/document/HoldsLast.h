// Implemented by overviews that make alike what stands in several places. They hold when all others have, and when
// somebody wants all to be settled, as at the end of a transaction: see FailuresAccessor::settle. Not after each call:
// who does something to one place after the other would do it to all of them each time.
#pragma once
#include <span>
#include "engine/document/Overviews.h"

namespace Vantrel::Engine {

class HoldsLast {
public:
  // A scope by when it began: who began later has a greater one.
  using Scopes = std::span<const std::uint64_t>;
  virtual std::vector<ElementId> findWaiting() = 0;  // what it is to make alike; none: nothing
  // Gives those that could not be made alike: they are asked why. Open: the scopes around, the innermost last.
  virtual std::vector<ElementId> holdLast(Scopes open) = 0;
  // All is as it was when that scope began. What it remembers beside the elements has to be so, too.
  virtual void takenBack(std::uint64_t scope) = 0;
protected:
  ~HoldsLast() = default;
};

}  // namespace Vantrel::Engine
