// What floors, ceilings and roofs leave of a room.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/rooms/ModelPlace.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class RoomElem;

// One that bounds rooms, in the document or in a linked model.
struct RoomSlab {
  const Slab* slab;
  ModelPlace place;
  Standpoint when{};                             // the room looks at it
  geo::Outline getBox() const;                   // in the document, as the next
  std::vector<geo::SolidPtr> getSolids() const;  // of a roof of glass, its planes as a thin solid
  geo::Origin sideAt(int number) const;          // names what it leaves of a room, as Bounding knows it
};
// As far as they reach into a box.
std::vector<RoomSlab> slabsAround(const RoomElem& room, const geo::Outline& box);

// What they take of a room that was drawn up from its foot to its limit. Rooms reach through holes: through all of
// them, or only through those in a roof over which another one stands, as that of a dormer does. The last is the same,
// but for what lies on the foot, which takes nothing.
enum class RoomReach : std::uint8_t { ThroughHoles, IntoDormers, ToSlabs };
std::vector<geo::SolidPtr> takenBySlabs(const RoomElem& room, std::span<const geo::CurveLoop> foot,
                                        const geo::Outline& box, RoomReach reach);

}  // namespace Vantrel::Engine
