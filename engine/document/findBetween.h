// Finds the element whose two fields name these two, as a cut names what cuts and what is cut:
//   findBetween(document, &SolidCut::cutterId, cutter, &SolidCut::cutId, cut)
// Thousands may be tied to one of them: so it looks at the one that has fewer users.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

inline bool hasFewerUsers(const ADocument& document, ElementId one, ElementId other) {
  return document.elements().countUsers(one) < document.elements().countUsers(other);
}

template<class E> const E* findBetween(const ADocument& document, ElementId E::*first, ElementId one,
                                       std::type_identity_t<ElementId E::*> second, ElementId other) {
  const E* found = nullptr;
  document.elements().eachUser(hasFewerUsers(document, one, other) ? one : other, classOf<E>(),
                               [&](const Element& user, const Field&) {
                                 const E& e = static_cast<const E&>(user);
                                 if (e.*first == one && e.*second == other) found = &e;
                               });
  return found;
}

}  // namespace Vantrel::Engine
