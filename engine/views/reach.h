// How far views see, and what plans show of the storeys above and below their own. Pictures, lists, notes and files ask
// here: DBView::reaches answers for all of them.
#pragma once
#include "engine/drawing/Look.h"
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Feet: so far outside of where the view looks, elements may still show something in it, as the way of a door.
inline constexpr double kBeside = 4;

// Its category; parts count as what they were made of.
ElementId builtAs(const Element& e);
// So much further than all else a plan sees what is built as this: eaves hang below the level of their roof.
// What carries a floor and ends with it stands in the storey below, and what stands on the next floor in that above.
double deeperInPlans(const Look& look, ElementId category);
// Plans of framing show the columns that end at the level, unless something covers them.
bool showsFraming(const Look& look, ElementId category);
bool mayBeWithin(const Look& look, const geo::Outline& box);  // its section box

}  // namespace Vantrel::Engine
