// What an element in a place of a group or an array shares with the definition, and whether both are alike in it.
#pragma once
#include "engine/repeats/placing.h"

namespace Vantrel::Engine {

// Whom it can be compared with, and in what. What it has to do with something outside is its own affair: a bar lies in
// the concrete that is there.
struct LikenessInPlace {
  Stands how;
  FieldSet shared;
  LikenessInPlace(const Element& e, const Element& state, const Slots& slots, const Spot& at);
};

// Closer than anybody could see: two definitions may hold an element, and what one leaves off the other would correct.
bool isNear(const Field& f, const Element& a, const Element& b);
// Whether it holds places among other things, as the leaders of a note do: nobody can tell whether these are near.
bool holdsPlaces(const Field& f);
// Heights above levels are worked out in each place: what differs by less than anybody could see is the same.
void keepHeightsNear(Element& e, const Element& like);

}  // namespace Vantrel::Engine
