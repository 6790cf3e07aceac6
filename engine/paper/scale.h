// How large views show the model.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// So many times larger than on its paper the model is. What has its size on paper grows by this in the model.
double scaleOfView(const ADocument& document, ElementId viewId);

}  // namespace Vantrel::Engine
