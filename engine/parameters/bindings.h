// Which categories carry a shared parameter.
#pragma once
#include "engine/parameters/ParamDef.h"

namespace Vantrel::Engine {

struct ExternalParam;

// The parameter's element, added to the document when it is not there yet.
const ParamElemExternal& acquireParameter(ADocument& document, const ExternalParam& param);

using CategoryIds = kvx::set<ElementId>;
// A group of INVALID leaves the parameter's own.
void bindParameter(ADocument& document, const ParamElemExternal& parameter, const CategoryIds& categoryIds,
                   ElemOrSymbol kind, BuiltInParameterGroup group);
void removeBindings(ADocument& document, const ParamElemExternal& parameter);  // what elements hold of it stays

}  // namespace Vantrel::Engine
