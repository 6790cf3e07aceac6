// The solid that a room fills.
#pragma once
#include "engine/rooms/roomSlabs.h"

namespace Vantrel::Engine {

// Drawn up from its boundary to its limit; cut: only as far as nothing hangs above it, as a roof does, and less what
// lies on its foot. Its faces come from the elements that bound it. Null: there is none.
geo::SolidPtr roomSolid(const RoomElem& room, const std::vector<geo::CurveLoop>& boundary, bool cut,
                        RoomReach reach = RoomReach::ThroughHoles);
// Whether a point over its plan lies in that solid: nothing hangs between the point and the foot of the room.
bool isInSolid(const RoomElem& room, const geo::Vec& point);

}  // namespace Vantrel::Engine
