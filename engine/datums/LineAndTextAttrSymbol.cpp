/*
 * Gives heads of levels and grids their default type, leaving it to firstOrNew whether one has to
 * be added.
 */
#include "engine/datums/LineAndTextAttrSymbol.h"

namespace Vantrel::Engine {

ElementId LevelAttributes::getOrCreateDefault(ADocument& document) {
  return firstOrNew<LevelAttributes>(document, "Level head");
}
ElementId GridAttributes::getOrCreateDefault(ADocument& document) {
  return firstOrNew<GridAttributes>(document, "Grid bubble");
}

}  // namespace Vantrel::Engine
