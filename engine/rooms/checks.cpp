// What nobody can have meant of a room: that nothing encloses it, that it lies where another one does, or that it has
// no height.
#include "engine/checks/warnings.h"
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

static void checkPlaces(ADocument& document) {
  using RoomFailures = BuiltInFailures::RoomFailures;
  struct Warnings {
    const FailureDefinitionId &notEnclosed, &inSameRegion;
  };
  const Warnings warnings[]{{RoomFailures::RoomNotEnclosedRooms, RoomFailures::RoomsInSameRegionRooms},
                            {RoomFailures::RoomNotEnclosedSpaces, RoomFailures::RoomsInSameRegionSpaces},
                            {RoomFailures::RoomNotEnclosedAreas, RoomFailures::RoomsInSameRegionAreas}};
  PlanTopologies& plans = document.overview<PlanTopologies>();
  for (const ElementId id :
       idsOfChanged(document, fieldsIn<RoomElem, &RoomElem::isPlaced, &RoomElem::point, &RoomElem::levelId>)) {
    const RoomElem& room = document.at<RoomElem>(id);
    if (!room.isPlaced) continue;
    const PlanTopology& plan = plans.of(room.getPlanKey());
    const int circuit = plan.circuitOf(id);
    const std::vector<ElementId> all = circuit ? plan.roomsIn(circuit) : std::vector{id};
    if (circuit && all.size() == 1) continue;
    const Warnings& own = warnings[int(room.kind)];
    document.postFailure(FailureMessage(circuit ? own.inSameRegion : own.notEnclosed).setFailingElements(all));
  }
}

static void checkHeights(ADocument& document) {
  for (const ElementId id : idsOfChanged(document, fieldsIn<RoomElem, &RoomElem::isPlaced, &RoomElem::upperLevelId,
                                                            &RoomElem::upperOffset, &RoomElem::baseOffset>))
    if (const RoomElem& room = document.at<RoomElem>(id); room.isPlaced && !(room.getHeight() > 0))
      document.postFailure(FailureMessage(BuiltInFailures::RoomFailures::RoomHeightNegative).setFailingElement(id));
}

std::span<const Check> RoomElem::getChecks() const {
  static constexpr Check all[]{checkPlaces, checkHeights};
  return all;
}

}  // namespace Vantrel::Engine
