// Implemented by elements that have chosen more than single fields can tell, as a curtain grid which of its segments
// are gone. In places that are alike, these are, too: a state is such an element as it would stand there.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Alike {
public:
  // Fields that follow from what it stands on, in each place anew. isHere: is repeated together with it.
  virtual FieldSet getFollowing(FunctionRef<bool(ElementId)> /*isHere*/) const { return 0; }
  virtual void lieLikeThis(Element& /*state*/) const {}  // as far as that follows, too
  virtual bool isLike(const Element& /*state*/) const { return true; }
  virtual void becomeLike(const Element& /*state*/) const {}

  static const Alike* find(const Element& e) { return dynamic_cast<const Alike*>(&e); }  // or null
protected:
  ~Alike() = default;
};

}  // namespace Vantrel::Engine
