// Implemented by what follows something beside it that it is not joined to, as a side of a floor follows its wall.
// Copied or repeated without that, it looks for what stands there now. Not asked while levels rise: then heights are
// wrong for a moment.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class BesideOthers {
public:
  static bool is(const Element& e) { return find(e); }
  static const BesideOthers* find(const Element& e) { return dynamic_cast<const BesideOthers*>(&e); }  // or null
  static BesideOthers& of(Element& e) { return dynamic_cast<BesideOthers&>(e); }

  virtual ElementId getNeighbour() const = 0;  // invalid: it follows nobody
  virtual FieldSet getFollowing() const = 0;   // what follows from that one
  virtual void leaveNeighbour() = 0;
  virtual void followNeighbours() const = 0;  // with all that it shapes, which has been drawn elsewhere
  // IsHere: what has been copied or repeated together with it.
  virtual void findNeighbours(FunctionRef<bool(ElementId)> isHere) = 0;
protected:
  ~BesideOthers() = default;
};

}  // namespace Vantrel::Engine
