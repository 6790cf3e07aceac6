/*
 * Places rooms and their tags on a level, one at a time or one for each free circuit.
 * fillCircuits() reads the plan topology first, then calls addRoom() and addTag() for each point
 * it found. The tag comes second because it takes the room itself, and its level when no view is
 * given.
 */
#include "engine/rooms/placing.h"
#include "engine/options/DesignOption.h"
#include "engine/rooms/RoomTag.h"
#include "engine/views/ViewKinds.h"

namespace Vantrel::Engine {

const DBViewPlan* findPlanOf(const ADocument& document, ElementId levelId) {
  const DBViewPlan* eldest = nullptr;  // there are few views, while all that stands on a level uses it
  document.each<DBViewPlan>([&](const DBViewPlan& view) {
    const bool shows = view.genLevelId == levelId && !view.isTemplate && view.getViewType() == ViewType::FloorPlan;
    // The first match stays, and null comes back when the level has no floor plan.
    if (shows && !eldest) eldest = &view;
  });
  return eldest;
}

ElementId addRoom(ADocument& document, const RoomElem::Plan& plan, ElementId levelId, geo::Vec2 at) {
  const ElementId made = RoomElem::create(document, plan);
  document.edit(document.at<RoomElem>(made))->placeAt(levelId, at);
  return made;
}

ElementId addTag(ADocument& document, const RoomElem& room, geo::Vec2 at, ElementId viewId) {
  if (viewId == ElementId())
    if (const DBViewPlan* plan = findPlanOf(document, room.levelId)) viewId = plan->id();
  // Without a view and without a floor plan no tag is made, and the empty id says so. The room
  // stays.
  return viewId == ElementId() ? ElementId() : RoomTag::create(document, viewId, room, at);
}

std::vector<ElementId> fillCircuits(ADocument& document, const RoomElem::Plan& plan, ElementId levelId,
                                    ElementId viewId) {
  const ElementId option = DesignOption::getActiveDesignOptionId(document);
  const PlanTopology& topology = document.overview<PlanTopologies>().of(
      {plan.kind, levelId, plan.phaseId, option, plan.areaSchemeId});
  std::vector<const Circuit*> free;
  for (const auto& [id, circuit] : topology.circuits())
    if (topology.roomsIn(id).empty()) free.push_back(circuit);
  // Rooms are created in this order, so it has to be settled before the first one.
  std::sort(free.begin(), free.end(), [](const Circuit* a, const Circuit* b) { return isReadBefore(*a, *b); });
  // All points are copied out before the document is edited, so no pointer into the topology is
  // used afterwards. A circuit in which no point is found gets no room.
  std::vector<geo::Vec2> places;
  for (const Circuit* circuit : free)
    if (const auto at = findPointIn(*circuit)) places.push_back(*at);
  std::vector<ElementId> made;
  for (const geo::Vec2 at : places) {
    made.push_back(addRoom(document, plan, levelId, at));
    addTag(document, document.at<RoomElem>(made.back()), at, viewId);
  }
  return made;
}

}  // namespace Vantrel::Engine
