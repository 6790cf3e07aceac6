/*
 * Registers the base array class and its two concrete kinds.
 */
#include "engine/arrays/BaseArray.h"
#include "engine/elements/addClasses.h"

namespace Vantrel::Engine {
void addArrayClasses() {
  addClass<BaseArray>();
  addClass<Pattern>();
  addClass<RadialArray>();
}
}
