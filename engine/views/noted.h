// Of what the notes of a view speak. A note shows while that does.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

// It belongs into the view, whatever it speaks of and whatever is shown in its place.
bool belongsInto(const DBView& view, const Element& e, const DBView& settings);
// It shows there, and some of it lies where the view looks. What is gone does not hide its note, which then tells that.
bool showsNoted(const DBView& view, const DBView& settings, const geo::Reference& noted);
// One end of a dimension says nothing; of a longer chain, two are enough.
bool showsWhatIsNoted(const DBView& view, const DBView& settings, const Element& note);

}  // namespace Vantrel::Engine
