#include "engine/core/addClasses.h"
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"

namespace Vantrel::Engine {
void addDatumClasses() {
  addClass<Grid>();
  addClass<Level>();
}
}
