/*
 * Adds the class of phases and that of their list.
 */
#include "engine/elements/addClasses.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {
void addPhaseClasses() {
  addClass<ProjectPhase>();
  addClass<AllProjectPhases>();
}
}
