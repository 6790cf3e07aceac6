/*
 * Makes the group type and the group known as classes.
 */
#include "engine/elements/addClasses.h"
#include "engine/groups/ElementGroup.h"

namespace Vantrel::Engine {
void addGroupClasses() {
  addClass<ElementGroupType>();
  addClass<ElementGroup>();
}
}
