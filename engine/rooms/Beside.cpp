#include "engine/rooms/Beside.h"
#include "engine/families/FamilyInstance.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

const RoomElem* findRoomBeside(const FamilyInstance& instance, RoomKind kind, ElementId phaseId, Beside beside) {
  constexpr double kStep = 0.25;  // out of the wall, and above the floor
  ADocument& document = instance.document();
  geo::Vec at = geo::toVec(instance.getLocation()) + geo::Vec{0, 0, kStep};
  if (beside != Beside::Around) {
    const bool isTo = (beside == Beside::To) != instance.swapsRooms;
    const geo::Vec facing = instance.getTrf().y * ((instance.isMirrored() ? -1 : 1) * (isTo ? 1 : -1));
    const auto* wall = document.find<VWall>(instance.hostId);
    if (wall && wall->axis) {
      const WallLine line = wall->getLine();
      const double along = line.unrolled(flat(at)).v;
      const bool onLeft = dot(aside(line.way(along)), flat(facing)) > 0;
      const double left = wall->getLeft();
      const Vec2 there = line.plan(along, onLeft ? left + kStep : left - wall->getWidth() - kStep);
      at = {there.u, there.v, at.z};
    } else at += facing * kStep;
  }
  return findRoomAt(document, at, kind, phaseId);
}

}  // namespace Vantrel::Engine
