/*
 * Registers Instance with the element classes, by way of addClass.
 */
#include "engine/elements/addClasses.h"
#include "engine/types/Instance.h"

namespace Vantrel::Engine {
void addPlacementClasses() { addClass<Instance>(); }
}
