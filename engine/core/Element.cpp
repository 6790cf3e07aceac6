/*
 * Compares elements by runtime class and category, and moves one by carrying each field that its
 * class lists among its places.
 */
#include "engine/core/Element.h"

namespace Vantrel::Engine {

bool Element::isNamedAmong(const Element& other) const {
  return &getRuntimeClass() == &other.getRuntimeClass() && getCategoryId() == other.getCategoryId();
}

bool Element::canBeMoved() const { return !getRuntimeClass().places.empty(); }

void Element::transform(const geo::Trf& by) {
  for (const Field& f : getRuntimeClass().places) f.type->carry(f.of(*this), by, f.traits.placed);
}

}  // namespace Vantrel::Engine
