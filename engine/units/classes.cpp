/*
 * Registers the element that holds a document's units.
 */
#include "engine/elements/addClasses.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {
void addUnitClasses() { addClasses<UnitsElem>(); }
}
