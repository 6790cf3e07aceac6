// What is there at the end of a phase. Of each set of alternatives one is: that which somebody works on, else the
// primary one. The one place that says so, for lists, loads, rooms, energy and IFC; views also show what goes in their
// phase.
#pragma once
#include "engine/elements/Element.h"
#include "engine/elements/Standpoint.h"

namespace Vantrel::Engine {

// Phase invalid: whenever. Option invalid: in the main model.
bool isBuilt(const Element& e, ElementId phaseId, ElementId optionId = {});
bool isChosen(const Element& e, ElementId optionId = {});  // whenever
// Whether something that makes a hole in another element, or holds it, is there while somebody looks at that one then.
bool cutsThen(const Element& cutter, const Element& cut, const Standpoint& when);

}  // namespace Vantrel::Engine
