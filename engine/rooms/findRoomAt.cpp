#include "engine/datums/Level.h"
#include "engine/options/DesignOption.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/roomSlabs.h"

namespace Vantrel::Engine {

namespace {
// Between which levels rooms stand, and how far they have ever reached beyond these: so a point asks the plans of one
// or two storeys, and not those of a whole tower.
class RoomReaches final : public Overview {
public:
  explicit RoomReaches(ADocument& document) : Overview(classOf<RoomElem>()), document_(document) {
    document.each<RoomElem>([&](const RoomElem& e) { changed(e); });
  }
  void changed(const Element& e) override {
    const auto& room = static_cast<const RoomElem&>(e);
    if (room.isPlaced) beyond_[{room.levelId, room.upperLevelId}].add({room.baseOffset, room.upperOffset});
  }
  void gone(const Element&) override {}

  std::set<ElementId> levelsAt(double height) const {
    std::set<ElementId> levels;
    for (const auto& [between, beyond] : beyond_) {
      const auto *lower = document_.find<Level>(between.first), *upper = document_.find<Level>(between.second);
      if (!lower) continue;
      const Heights heights{lower->elevation + beyond.low - 2 * geo::kNear,
                            (upper ? upper : lower)->elevation + beyond.high + 2 * geo::kNear};
      if (heights.reach(height)) levels.insert(between.first);
    }
    return levels;
  }

private:
  const ADocument& document_;
  std::map<std::pair<ElementId, ElementId>, Heights> beyond_;  // below the lower one, above the upper one
};
}  // namespace

// Calls f(room) for all whose circuits lie at a point, and whose storeys reach to its height.
static void eachRoomAt(ADocument& document, const geo::Vec& point, RoomKind kind, ElementId phaseId,
                       FunctionRef<void(const RoomElem&)> f) {
  PlanTopologies& plans = document.overview<PlanTopologies>();
  const ElementId options[]{DesignOption::getActiveDesignOptionId(document), {}};
  for (const ElementId level : document.overview<RoomReaches>().levelsAt(point.z))
    for (const ElementId in : std::span(options).subspan(options[0] == options[1])) {
      const PlanTopology& plan = plans.of({kind, level, phaseId, in, {}});
      if (const Circuit* circuit = plan.at({point.x, point.y}))
        for (const ElementId id : plan.roomsIn(circuit->id)) f(document.at<RoomElem>(id));
    }
}

const RoomElem* findRoomAt(ADocument& document, const geo::Vec& point, RoomKind kind, ElementId phaseId) {
  const RoomElem* found = nullptr;  // with the highest foot: rooms reach up into the storey above where that is low
  eachRoomAt(document, point, kind, phaseId, [&](const RoomElem& room) {
    if (room.holds(point) && (!found || room.getFoot() > found->getFoot() + geo::kNear)) found = &room;
  });
  return found;
}

bool isInRoom(const RoomElem& room, const geo::Vec& point) {
  if (!room.holds(point)) return false;
  const RoomElem* there = findRoomAt(room.document(), point, room.kind, room.phaseId);
  return !there || there->getFoot() <= room.getFoot() + geo::kNear;
}

const RoomElem* findFootAt(const RoomElem& room, Vec2 at, const Heights& between) {
  const RoomElem* found = nullptr;
  eachRoomAt(room.document(), {at.u, at.v, between.high}, room.kind, room.phaseId, [&](const RoomElem& other) {
    if (&other != &room && between.reach(other.getFoot())) found = &other;
  });
  return found;
}

}  // namespace Vantrel::Engine
