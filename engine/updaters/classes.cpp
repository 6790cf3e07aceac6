/*
 * Adds the element class through which documents remember non-optional updaters that changed them.
 */
#include "engine/elements/addClasses.h"
#include "engine/updaters/DocumentUpdaters.h"

namespace Vantrel::Engine {
void addUpdaterClasses() { addClasses<DocumentUpdaters>(); }
}
