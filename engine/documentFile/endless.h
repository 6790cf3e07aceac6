// Elements that hang on themselves, or at the end of a row of thousands, as only a file from outside can say: whoever
// asks one of them for its shape, its group or its host would never hear the end.
#pragma once
#include "engine/document/ADocument.h"

namespace Vantrel::Engine {

// All of them. Without these, every way from an element to what bears it ends soon.
std::vector<ElementId> findEndless(const ADocument& document);

}  // namespace Vantrel::Engine
