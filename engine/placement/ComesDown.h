// Implemented by groups. What has none below itself has footings: so a copy that has come down may need some.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class ComesDown {
public:
  static const ComesDown* find(const Element& e) { return dynamic_cast<const ComesDown*>(&e); }
  virtual void comeDown(FunctionRef<bool(ElementId)> isNew) const = 0;  // which others have come with it
protected:
  ~ComesDown() = default;
};

}  // namespace Vantrel::Engine
