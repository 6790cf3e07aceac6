// Implemented by what lies on a level at no height of its own, as a room does: it goes up to another level, or stays.
// When its level goes, it goes with that.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class OnStorey {
public:
  static bool is(const Element& e) { return dynamic_cast<const OnStorey*>(&e); }
  static void rise(Element& e, double by) { dynamic_cast<OnStorey&>(e).riseToLevel(by); }
protected:
  ~OnStorey() = default;
  virtual void riseToLevel(double by) = 0;  // to the one that lies there; else it stays
};

}  // namespace Vantrel::Engine
