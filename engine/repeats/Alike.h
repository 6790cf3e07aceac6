// Implemented by elements that have chosen more than single fields can tell, as a curtain grid which of its segments
// are gone. In places that are alike, these are, too: a state is such an element as it would stand there.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Alike {
public:
  virtual bool isLike(const Element& /*state*/) const { return true; }
  virtual void becomeLike(const Element& /*state*/) const {}

  static const Alike* find(const Element& e) { return dynamic_cast<const Alike*>(&e); }  // or null
protected:
  ~Alike() = default;
};

}  // namespace Vantrel::Engine
