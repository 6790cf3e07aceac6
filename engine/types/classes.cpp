/*
 * Registers the two classes of ElementType.h, the base first.
 */
#include "engine/elements/addClasses.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {
void addTypeClasses() {
  addClass<ElementType>();
  addClass<InsertableObj>();
}
}
