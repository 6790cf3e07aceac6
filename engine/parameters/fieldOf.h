// Parameters that are fields of their elements: whoever reads many of them looks there himself.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

inline bool isPhase(ElementId id) {
  return id == BuiltInParameter::PHASE_CREATED || id == BuiltInParameter::PHASE_DEMOLISHED;
}

// Every element has the fields of a type and of phases, but a level is of no phase, and a type of no type.
inline bool isMeant(const Element& e, ElementId id) {
  if (id == BuiltInParameter::ELEM_TYPE_PARAM) return !(e.typeId == ElementId());
  return !isPhase(id) || !(e.phaseCreated == ElementId());
}

// Null: it is kept or worked out elsewhere, or the element has none.
inline const Field* getFieldOf(const Element& e, ElementId id) {
  const int number = id.get_IntegerValue();
  const Field* f = number < 0 ? e.getRuntimeClass().field(BuiltInParameter(number)) : nullptr;
  return f && isMeant(e, id) ? f : nullptr;
}

}  // namespace Vantrel::Engine
