// Values of parameters as people read them.
#pragma once
#include "engine/parameters/ParamDef.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

// The kind of measured value that a parameter holds; none for texts, choices and elements, and when there is none.
std::optional<UnitType> unitTypeOf(const ADocument& document, ElementId parameterId);

// With its unit, "3' 6\"", as the document shows such values; or as these options say. None: it is no measured value.
std::optional<std::string> getValueString(const Element& e, ElementId parameterId, const FormatOptions* how = nullptr);

// Of any parameter: texts as they are, elements by their names. Empty when it has no value.
std::string getValueText(const Element& e, ElementId parameterId, const FormatOptions* how = nullptr);

}  // namespace Vantrel::Engine
