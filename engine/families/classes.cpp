/*
 * Registers the classes for families, their types and their instances with the element system.
 */
#include "engine/elements/addClasses.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {
void addFamilyClasses() {
  addClass<Family>();
  addClass<FamilySymbol>();
  addClass<FamilyInstance>();
}
}
