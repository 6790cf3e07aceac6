// A solid, cut along a plane.
#pragma once
#include "engine/solids/solid.h"

namespace Vantrel::Engine::geo {

// What lies below the plane, with a new face there: the very same solid where nothing lies above, null where all does.
SolidPtr cut(const SolidPtr& solid, const Frame& plane, const Origin& cap);
// Both parts of it: of a round solid, for the price of one.
struct Halves {
  SolidPtr below, above;
};
Halves halve(const SolidPtr& solid, const Frame& plane, const Origin& capBelow, const Origin& capAbove);

// The solid with one plane face moved outwards, or inwards below 0. The faces around it grow or shrink, and all keep
// their names. Null: there is no room for that, or what borders on the face is round.
SolidPtr withFaceMoved(const Solid& solid, int face, double by);

}  // namespace Vantrel::Engine::geo
