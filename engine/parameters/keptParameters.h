// Which built-in parameters the elements and types of a category only keep, as kept.inc lists them.
#pragma once
#include "engine/parameters/ParamElem.h"

namespace Vantrel::Engine {

const std::vector<ElementId>& getKeptParameters(ElemOrSymbol kind, ElementId categoryId);
const std::vector<ElementId>& getKeptParameters(const Element& e);
bool keepsParameter(const Element& e, ElementId id);

}  // namespace Vantrel::Engine
