/*
 * Hands the element classes of materials to addClasses in one call.
 */
#include "engine/elements/addClasses.h"
#include "engine/materials/MaterialElem.h"

namespace Vantrel::Engine {
void addMaterialClasses() { addClasses<MaterialProperties, MaterialElem, PropertySetElement>(); }
}
