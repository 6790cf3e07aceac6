/*
 * Registers the element class that holds the graphics styles of categories.
 */
#include "engine/elements/addClasses.h"
#include "engine/styles/GStyleElem.h"

namespace Vantrel::Engine {
void addStyleClasses() { addClass<GStyleElem>(); }
}
