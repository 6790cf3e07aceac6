// The first element of its class that passes a test. No list is made, and what comes after it is not looked at: what is
// used where nobody chooses is among the eldest.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

template<class E, class F> const E* findFirst(const ADocument& document, F test) {
  const E* first = nullptr;
  for (const Arr<ElementId>* ids : document.elements().listsOf(classOf<E>()))
    for (const ElementId id : *ids) {
      if (first && first->id() < id) break;
      if (const auto* e = static_cast<const E*>(document.find(id)); e && test(*e)) first = e;
    }
  return first;
}

}  // namespace Vantrel::Engine
