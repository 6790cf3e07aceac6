// Who goes with whom: what is moved, copied, grouped, repeated or built as one brings what belongs to it. The links say
// so (see LinkRole::carried), and Element::comesAlong where no link does.
#pragma once
#include "engine/document/ADocument.h"
#include "engine/document/ChosenIds.h"

namespace Vantrel::Engine {

// Whether it goes along with these: all go that it names in carrying links. A gutter stays at the roof that stays.
bool isCarried(const Element& e, FunctionRef<bool(ElementId)> goes);
// The same of one whose place follows from theirs: nobody needs to move it.
bool isTakenAlong(const Element& e, FunctionRef<bool(ElementId)> goes);
// Those that may go along with it: of those that matter, whoever names it in a carrying link, and what it names itself.
void eachCandidate(const Element& e, FunctionRef<bool(ElementId)> matters, FunctionRef<void(const Element&)> f);

// With the members of groups, of arrays and of curves through points, also of those in each other.
ChosenIds withMembers(const ADocument& document, ChosenIds ids);
// With what belongs to them, as doors, gutters, footings, cuts and glass do to walls and roofs.
ChosenIds withCompanions(const ADocument& document, ChosenIds ids);
// With all that has to be repeated together with them: also the points of curves. Groups and arrays have members of
// their own wherever they stand.
ChosenIds withParts(const ADocument& document, ChosenIds ids);
// With the groups and arrays all of whose members are here: they go as a whole, and not each member out of its place.
ChosenIds withWholes(const ADocument& document, ChosenIds ids);

// All have risen. Those of their levels that are among them take them along once more: so their heights above these are
// what they were.
void keepHeights(ADocument& document, const ChosenIds& risen, double rise);

}  // namespace Vantrel::Engine
