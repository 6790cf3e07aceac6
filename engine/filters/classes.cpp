/*
 * Hands both classes of filter elements to addClasses in one call.
 */
#include "engine/elements/addClasses.h"
#include "engine/filters/ParameterFilterElement.h"

namespace Vantrel::Engine {
void addFilterClasses() { addClasses<FilterElement, ParameterFilterElement>(); }
}
