// The elements of a class that were renewed since they were last looked at. For what follows from others as well, and
// can only be judged when all of them are up to date: a check goes through these when the transaction ends.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

template<class E> class Renewed final : public Overview {
  kvx::set<ElementId> ids_;
public:
  explicit Renewed(const ADocument&) : Overview(classOf<E>()) {}
  void changed(const Element&) override {}
  void gone(const Element& e) override { ids_.erase(e.id()); }

  // Called by regenerate. Undo renews as well, and nobody needs to be told of what was.
  static void note(ADocument& document, const E& e) {
    if (document.isModifiable()) document.overview<Renewed>().ids_.insert(e.id());
  }
  template<class F> static void each(ADocument& document, F f) {
    for (const ElementId id : std::exchange(document.overview<Renewed>().ids_, {}))
      if (const E* e = document.find<E>(id)) f(*e);
  }
};

}  // namespace Vantrel::Engine
