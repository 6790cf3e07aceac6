// What is chosen for an element, and so for those like it in all places of a group or an array; and what each place has
// for itself. A class says of some fields that they are the latter, where it declares them: see Own.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Whether somebody chooses it, though nothing follows from it: a finish, a load. Not what tells an element from others.
bool isChosen(const Field& f, const Element& e);
FieldSet chosenFields(const Element& e);  // all of these, and what it has for its parameters
// Whether it holds both: what is chosen, and what joins the element to others.
bool isMixed(const Field& f, const Element& e);
// Of such fields, and of the values that an element has for its parameters, the wanted one keeps what is its place's
// own: marks, comments, what follows where it stands, joints that lead out.
void keepOwnValues(Element& wanted, const Element& e, FunctionRef<bool(ElementId)> isHere);

// Whether some group or array repeats both.
bool areRepeatedTogether(const Element& e, ElementId other);

}  // namespace Vantrel::Engine
