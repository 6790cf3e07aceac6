// Of what the notes of a view speak. A note shows while that does.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// Feet: so far outside of where the view looks, elements may still show something in it, as the way of a door.
inline constexpr double kBeside = 4;
// So much further than all else a floor plan sees such elements: eaves hang below the level of their roof. What carries
// a floor and ends with it stands in the storey below.
double deeperInPlans(ElementId category);

// It belongs into the view, whatever it speaks of and whatever is shown in its place.
bool belongsInto(const DBView& view, const Element& e, const DBView& settings);
// It shows there, and some of it lies where the view looks. What is gone does not hide its note, which then tells that.
bool showsNoted(const DBView& view, const DBView& settings, const geo::Reference& noted);
// One end of a dimension says nothing; of a longer chain, two are enough.
bool showsWhatIsNoted(const DBView& view, const DBView& settings, const Element& note);

}  // namespace Vantrel::Engine
