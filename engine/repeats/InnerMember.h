// Stands in a definition for a member of a group or an array that is repeated there, so that others can name it: a
// floor the walls in a group beside it. Such a member belongs to its own group in each place: there, this one has no
// slot, and whoever is meant is looked up.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Of a group or an array.
struct Seat {
  int position = 0, slot = -1;
};

class InnerMember : public ElementClass<InnerMember, InternalElement> {
public:
  FIELD(ElementId, wholeId, {}, Link::Needs);  // that has it, by its number in the definition
  FIELD(int, position);
  FIELD(int, slot);
};

// The same for a level. Each place has its own, so that a typical storey is drawn once and belongs to that on which it
// was placed.
class InnerLevel : public ElementClass<InnerLevel, InternalElement> {
public:
  FIELD(double, height);  // above the lowest one of the place in which it was named first
};

}  // namespace Vantrel::Engine
