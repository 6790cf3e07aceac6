// What is there at the end of a phase. Of each set of alternatives one is: that which somebody works on, else the
// primary one. The one place that says so, for lists, loads, rooms, energy and IFC; views also show what goes in their
// phase.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Phase invalid: whenever. Option invalid: in the main model.
bool isBuilt(const Element& e, ElementId phaseId, ElementId optionId = {});
bool isChosen(const Element& e, ElementId optionId = {});  // whenever
// Whether something that makes a hole in another element does so at the end of a phase; invalid: of the last one. What
// has gone by then counts as it last stood, else it would lose the holes of the doors that went with it.
// Only views name a phase: they show the alternative that somebody works on.
bool cutsThen(const Element& cutter, const Element& cut, ElementId phaseId);

}  // namespace Vantrel::Engine
