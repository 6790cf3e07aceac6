/*
 * Registers the classes of the design options with the engine's elements.
 */
#include "engine/elements/addClasses.h"
#include "engine/options/DesignOption.h"

namespace Vantrel::Engine {
void addOptionClasses() {
  addClass<DesignOptionSet>();
  addClass<DesignOption>();
  addClass<DesignOptionManager>();
}
}
