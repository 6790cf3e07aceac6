// Implemented by elements that two people can put in one place, each in his copy of a model, as circuits in the slots
// of a panel. When the copies come together, what the others have there stays, and one's own goes elsewhere.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class MakesRoom {
public:
  virtual bool makeRoom(FunctionRef<bool(ElementId)> isOwn) const = 0;  // false: it was not in the way
  static const MakesRoom* find(const Element& e) { return dynamic_cast<const MakesRoom*>(&e); }  // or null
protected:
  ~MakesRoom() = default;
};

}  // namespace Vantrel::Engine
