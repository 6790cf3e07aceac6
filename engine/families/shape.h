// What the definition of a loaded family draws with the values of one of its types.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

class FamilySymbol;
geo::RepPtr shapeOf(const FamilySymbol& type);  // its materials and styles are those of the type's document

}  // namespace Vantrel::Engine
