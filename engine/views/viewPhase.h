// When a view looks at the building.
#pragma once
#include "engine/elements/Element.h"
#include "engine/elements/Standpoint.h"

namespace Vantrel::Engine {

class DBView;
// At the end of which it shows what stands: the last one, until somebody sets another. Invalid: there are none.
ElementId getViewPhaseId(const DBView& view);
Standpoint standpointOf(const DBView& view);  // beside the alternative that somebody works on

}  // namespace Vantrel::Engine
