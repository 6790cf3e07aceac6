/*
 * Adds the classes of pattern elements and filled regions in one call.
 */
#include "engine/elements/addClasses.h"
#include "engine/patterns/PatternElements.h"

namespace Vantrel::Engine {
void addPatternClasses() { addClasses<FillPatternElement, LinePatternElement, FilledRegion>(); }
}
