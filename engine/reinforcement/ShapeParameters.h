// The shared parameters that measure the shapes of bars.
#pragma once
#include "engine/parameters/ParamElem.h"

namespace Vantrel::Engine {

struct ExternalParam;

namespace ShapeParameters {
bool isSuitable(ParameterType type);                                     // a length or an angle
ElementId find(const ADocument& document, const ExternalParam& shared);  // invalid: the document does not have it
ElementId getOrCreate(ADocument& document, const ExternalParam& shared);
std::vector<ElementId> getAll(const ADocument& document);           // ascending
ElementId getLength(ADocument& document, const std::string& name);  // which is made when there is none
}  // namespace ShapeParameters

}  // namespace Vantrel::Engine
