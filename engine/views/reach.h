// How far views see, and what plans show of the storeys above and below their own. Pictures, lists, notes and files ask
// here: DBView::reaches answers for all of them.
#pragma once
#include <algorithm>
#include "engine/drawing/Look.h"
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Feet: so far outside of where the view looks, elements may still show something in it, as the way of a door.
inline constexpr double kBeside = 4;

// What was divided, where it is a part of that; else itself.
const Element& originalOf(const Element& e);
ElementId builtAs(const Element& e);  // the category of that
inline bool isAnyOf(std::initializer_list<BuiltInCategory> all, ElementId category) {
  return std::ranges::any_of(all, [&](BuiltInCategory c) { return category == c; });
}

geo::Outline placeOf(const Element& e);  // its box, or where it lies without one. Empty: it may be anywhere
// Where it ends. The uppermost mullions reach half over the edge of their wall, and end with that.
double topOf(const Element& e, const geo::Outline& box);
bool looksDown(const Look& look);  // as plans do, but those of ceilings
// So much further than all else a plan sees what is built as this: eaves hang below the level of their roof.
// What carries a floor and ends with it stands in the storey below, and what stands on the next floor in that above.
double deeperInPlans(const Look& look, ElementId category);
// Plans of framing show the columns that end at the level, unless something covers them.
bool showsFraming(const Look& look, ElementId category);
bool mayBeWithin(const Look& look, const geo::Outline& box);  // its section box

}  // namespace Vantrel::Engine
