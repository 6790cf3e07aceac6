// What floors, ceilings and roofs leave of a room.
#pragma once
#include "engine/geometry/loop.h"
#include "engine/rooms/ModelPlace.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class RoomElem;

// What lies no higher above the foot of a room is no ceiling: people stand on it, and nobody is below.
inline constexpr double kStage = 5;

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

// Another room of the same kind and phase that begins at a point, between two heights; null: none does. Only plans are
// asked: solids would ask each other.
const RoomElem* findFootAt(const RoomElem& room, geo::Vec2 at, const geo::Heights& between);

// From where to where a slab lies at a point, which may be the corner of a hole; and how its underside slopes.
geo::Heights heightsIn(const geo::Solid& slab, geo::Vec2 at, geo::Vec* normal = nullptr);

// What they take of a room that was drawn up from its foot to its limit. Rooms reach through holes: through all of
// them, or only where the room goes on there, as in a stairwell or a dormer. The last is the same, but for what lies on
// the foot, which takes nothing.
enum class RoomReach : std::uint8_t { ThroughHoles, WhereItGoesOn, ToSlabs };
std::vector<geo::SolidPtr> takenBySlabs(const RoomElem& room, std::span<const geo::CurveLoop> foot,
                                        const geo::Outline& box, RoomReach reach);

}  // namespace Vantrel::Engine
