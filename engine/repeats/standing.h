// What stands among the members of a place, and so comes to all others with them.
#pragma once
#include "engine/repeats/placing.h"

namespace Vantrel::Engine {

// A fitting that joins nobody but these, as a transition that came when one of them was made wider: without it, the
// others would gape.
bool liesBetween(const Element& e, FunctionRef<bool(ElementId)> isHere);
// One that others repeat, too, stays outside: each place gets its own when something is drawn there.
bool standsAmong(const Element& e, FunctionRef<bool(ElementId)> isHere);
bool standsIn(const Slots& slots, const Element& e);
// What goes along with these, as doors do with walls, and their parts; and what goes along with that, as a curtain
// system with its grid. All of it comes at once: else the others would get the grid alone. Ascending, as lines come
// before the panels between them.
std::vector<ElementId> standingIn(const ADocument& document, const Slots& slots);
// Of an array in a place, some of whose members have slots there: those that have none yet, as it has grown.
std::vector<ElementId> membersToCome(const ADocument& document, const Element* e, const Slots& slots);
bool isPart(const Element& e);

}  // namespace Vantrel::Engine
