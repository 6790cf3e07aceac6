// What is there when nobody asks for alternatives: at the end of a phase, of each design option the main one.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

bool isBuilt(const Element& e, ElementId phaseId);  // invalid: whenever

}  // namespace Vantrel::Engine
