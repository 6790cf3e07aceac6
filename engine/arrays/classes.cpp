#include "engine/arrays/BaseArray.h"
#include "engine/core/addClasses.h"

namespace Vantrel::Engine {
void addArrayClasses() {
  addClass<BaseArray>();
  addClass<Pattern>();
  addClass<RadialArray>();
}
}
