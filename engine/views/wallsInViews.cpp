// How walls stood when a view looks at them.
#include "engine/views/viewPhase.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

geo::RepPtr VWall::getShapeIn(const DBView& view) const { return getShapeAt(standpointOf(view)); }

}  // namespace Vantrel::Engine
