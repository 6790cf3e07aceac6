/*
 * Makes wall types and walls known as element classes.
 */
#include "engine/elements/addClasses.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {
void addWallClasses() {
  addClass<WallType>();
  addClass<VWall>();
}
}
