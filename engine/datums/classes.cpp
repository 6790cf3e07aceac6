/*
 * Makes the classes of datums and their types known, each base before what derives from it.
 */
#include "engine/datums/Grid.h"
#include "engine/datums/Level.h"
#include "engine/datums/LineAndTextAttrSymbol.h"
#include "engine/datums/RefPlane.h"
#include "engine/elements/addClasses.h"

namespace Vantrel::Engine {
void addDatumClasses() {
  addClasses<LineAndTextAttrSymbol, LevelAttributes, GridAttributes>();
  addClasses<Grid, Level, RefPlane>();
}
}
