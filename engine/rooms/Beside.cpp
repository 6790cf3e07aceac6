/*
 * Finds the room that something stands in or faces by asking for rooms at a few points, one after
 * another, and taking the first hit. For a side, findOnSide steps out of the host wall's face and
 * asks at mid-height before it asks near the foot. For the surroundings, findRoomBeside tries the
 * middle of the body and the points just above and below its location, and falls back on the two
 * sides when something in a wall finds none. Null means that no point hit a room.
 */
#include "engine/rooms/Beside.h"
#include "engine/families/FamilyInstance.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

constexpr double kStepBeside = 0.25;  // out of the wall, above the floor, or below the ceiling

// Stays empty when there is no body, which callers must check before they use its middle.
static geo::Extent boxOfBody(const FamilyInstance& instance) {
  geo::Extent box;
  if (const geo::RepPtr rep = instance.getRep())
    for (const geo::SolidPtr& solid : solidsOf(*rep)) box.add(*solid, instance.getTrf());
  return box;
}

// The order of the places is their rank: later ones count only where earlier ones find nothing.
static const RoomElem* findFirst(ADocument& document, std::initializer_list<geo::Vec> places, RoomKind kind,
                                 ElementId phaseId) {
  for (const geo::Vec at : places)
    if (const RoomElem* room = findRoomAt(document, at, kind, phaseId)) return room;
  return nullptr;
}

// On one side of what stands in a wall: at half its height, as what lies on the floor may reach up to its foot.
static const RoomElem* findOnSide(const FamilyInstance& instance, RoomKind kind, ElementId phaseId, bool isTo) {
  geo::Vec at = geo::toVec(instance.getLocation()) + geo::Vec{0, 0, kStepBeside};
  // Mirroring turns the axis around, and so does asking for the other side; both together cancel
  // out.
  const geo::Vec facing = instance.getTrf().y * ((instance.isMirrored() ? -1 : 1) * (isTo ? 1 : -1));
  double middle = at.z;
  const auto* wall = instance.document().find<VWall>(instance.hostId);
  if (wall && wall->axis) {
    const WallLine line = wall->getLine();
    // Only the position along the wall is kept, so it does not matter how deep in the wall the
    // thing sits.
    const double along = line.unrolled(flat(at)).v;
    const bool onLeft = dot(aside(line.way(along)), flat(facing)) > 0;
    // Offsets count from the wall's axis, positive to the left. With a left part of 0.2 and a
    // width of 0.4, the places are at 0.45 and -0.45.
    const auto beside = [&](const VWall* part) {
      return onLeft ? part->getLeft() + kStepBeside : part->getLeft() - part->getWidth() - kStepBeside;
    };
    double aside = beside(wall);  // of a stacked wall, out of the part that stands out farthest there
    for (const VWall* part : wall->getParts())
      aside = onLeft ? std::max(aside, beside(part)) : std::min(aside, beside(part));
    const Vec2 there = line.plan(along, aside);
    at = {there.u, there.v, at.z};
    if (const std::vector<HostOpening> holes = instance.getOpenings(); !holes.empty()) {
      // Heights of the opening count from the wall's foot: with the foot at 10 and the opening
      // from 3 to 5, the middle is at 14.
      const auto [low, high] = std::ranges::minmax(holes[0].boundary, {}, &Vec2::v);
      middle = wall->getFoot() + (low.v + high.v) / 2;
    }
  } else at += facing * kStepBeside;
  return findFirst(instance.document(), {{at.x, at.y, middle}, at}, kind, phaseId);
}

const RoomElem* findRoomBeside(const FamilyInstance& instance, RoomKind kind, ElementId phaseId, Beside beside) {
  // A swapped instance exchanges the two sides: To then asks on the side it faces away from.
  if (beside != Beside::Around)
    return findOnSide(instance, kind, phaseId, (beside == Beside::To) != instance.swapsRooms);
  ADocument& document = instance.document();
  const geo::Vec at = geo::toVec(instance.getLocation()), up{0, 0, kStepBeside};
  const bool isInWall = instance.getStand() == FamilyInstance::Stand::InWall;
  // What cuts an opening is looked for just above its location and nowhere else, so this may give
  // null without trying the sides.
  if (isInWall && !instance.getOpenings().empty()) return findRoomAt(document, at + up, kind, phaseId);
  const geo::Outline body = boxOfBody(instance);
  const geo::Vec middle = body.isEmpty() ? at + up : (body.min + body.max) / 2;
  // The last place, below the location, reaches what hangs from a ceiling.
  const RoomElem* room = findFirst(document, {middle, at + up, at - up}, kind, phaseId);
  if (room || !isInWall) return room;
  const RoomElem* before = findOnSide(instance, kind, phaseId, true);  // buried in the wall: it looks that way
  return before ? before : findOnSide(instance, kind, phaseId, false);
}

}  // namespace Vantrel::Engine
