// Implemented by what lies on a level at no height of its own, as a room does: it goes up to another level, or stays.
// When its level goes, it goes with that.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class OnStorey {
public:
  static bool is(const Element& e) { return dynamic_cast<const OnStorey*>(&e); }
  static void rise(Element& e, double by) { dynamic_cast<OnStorey&>(e).riseToLevel(by); }
  // How high it reaches above another level; of what says so.
  static void eachTop(Element& e, FunctionRef<void(ElementId, double&)> f) {
    if (auto* own = dynamic_cast<OnStorey*>(&e)) own->eachTop(f);
  }
protected:
  ~OnStorey() = default;
  virtual void eachTop(FunctionRef<void(ElementId /*level*/, double& /*above*/)>) {}
  virtual void riseToLevel(double by) = 0;  // to the one that lies there; else it stays
};

}  // namespace Vantrel::Engine
