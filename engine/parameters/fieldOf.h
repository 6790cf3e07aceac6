// Parameters that are fields of their elements: whoever reads many of them looks there himself.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Null: it is kept or worked out elsewhere, or the element has none.
const Field* getFieldOf(const Element& e, ElementId parameter);

}  // namespace Vantrel::Engine
