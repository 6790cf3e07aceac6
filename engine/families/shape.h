// What the definition of a loaded family draws with the values of one of its types, and with those that an instance has
// for itself.
#pragma once
#include "engine/elements/FieldType.h"
#include "engine/solids/graphics.h"
#include "foundation/FunctionRef.h"

namespace Vantrel::Engine {

class ADocument;
class FamilySymbol;
// Its materials and styles are those of the type's document. Arrange may move what is in the definition before it is
// drawn: nothing of that stays.
geo::RepPtr shapeOf(
    const FamilySymbol& type, const ParameterValues& own,
    FunctionRef<void(ADocument& definition)> arrange = [](ADocument&) {});

}  // namespace Vantrel::Engine
