// Finds an element by its name without looking at all others.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// The first of exactly this class that has the name; null: there is none.
const Element* findNamed(const ADocument& document, const ARuntimeClass& c, const std::string& name,
                         bool inAnyCase = false);
// The first that passes a test, among the class and those whose names come from the same one.
const Element* findNamed(const ADocument& document, const ARuntimeClass& c, const std::string& name,
                         FunctionRef<bool(const Element&)> test);

}  // namespace Vantrel::Engine
