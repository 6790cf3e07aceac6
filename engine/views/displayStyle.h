// The style by which results of analyses look in a view.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class DBView;
// Refuses what is none, and views that do not show the model. Invalid: as usual.
void requireDisplayStyle(const DBView& view, ElementId styleId, const char* argName);

}  // namespace Vantrel::Engine
