// What the definition of a loaded family draws with the values of one of its types, and with those that an instance has
// for itself.
#pragma once
#include "engine/elements/FieldType.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilySymbol;
geo::RepPtr shapeOf(const FamilySymbol& type,
                    const ParameterValues& own);  // its materials and styles are those of the type's document

}  // namespace Vantrel::Engine
