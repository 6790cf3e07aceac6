// The solid that a room fills.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class RoomElem;
class Slab;

// Floors, ceilings and roofs that bound a room, as far as they reach into a box.
std::vector<const Slab*> slabsAround(const RoomElem& room, const geo::Outline& box);

// Drawn up from its boundary to its limit; cut: only as far as nothing hangs above it, as a roof does. Its faces come
// from the elements that bound it. Null: there is none.
geo::SolidPtr roomSolid(const RoomElem& room, const std::vector<geo::CurveLoop>& boundary, bool cut,
                        bool reachesThroughHoles = true);  // in what hangs above it
// Whether a point over its plan lies in that solid: nothing hangs between the point and the foot of the room.
bool isInSolid(const RoomElem& room, const geo::Vec& point);

}  // namespace Vantrel::Engine
