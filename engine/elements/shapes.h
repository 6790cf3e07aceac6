// The shapes of elements, for those who look at many. One that cannot be drawn just now takes no other along: it has no
// shape, and the journal names it. Defined in engine/document, where that is at hand.
#pragma once
#include "engine/elements/Element.h"
#include "engine/solids/graphics.h"

namespace Vantrel::Engine {

bool tryToDraw(const Element& e, FunctionRef<void()> draw);                      // false: it has failed
geo::RepPtr shapeNow(const Element& e);                                          // null: it has none
std::vector<geo::SolidPtr> solidsOf(const Element& e);                           // all that are there, in their places
void addQuantities(std::vector<MaterialQuantity>& all, const geo::Node& piece);  // of its solid, with all its faces

}  // namespace Vantrel::Engine
