/*
 * Registers the element classes for parameters and their bindings.
 */
#include "engine/elements/addClasses.h"
#include "engine/parameters/ParamElem.h"

namespace Vantrel::Engine {
void addParameterClasses() { addClasses<ParamElem, ParamElemExternal, ParamBinding>(); }
}
