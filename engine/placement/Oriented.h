// Implemented by what goes where its whole goes, but holds directions of its own, as an analytical model the way in
// which it lies beside its beam. They turn with the whole.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Oriented {
public:
  static bool is(const Element& e) { return dynamic_cast<const Oriented*>(&e); }
  static void turn(Element& e, const geo::Trf& by) { dynamic_cast<Oriented&>(e).turn(by); }
protected:
  ~Oriented() = default;
  virtual void turn(const geo::Trf& by) = 0;
};

}  // namespace Vantrel::Engine
