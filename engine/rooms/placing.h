// Puts rooms, spaces and areas into circuits, and tags on them.
#pragma once
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

class DBViewPlan;

const DBViewPlan* findPlanOf(const ADocument& document, ElementId levelId);  // the eldest that shows its floor

ElementId addRoom(ADocument& document, const RoomElem::Plan& plan, ElementId levelId, geo::Vec2 at);
// View: invalid for the plan of the room's level. Invalid: there is none, and so no tag.
ElementId addTag(ADocument& document, const RoomElem& room, geo::Vec2 at, ElementId viewId = {});
// One in each circuit of a level that has none, with a tag.
std::vector<ElementId> fillCircuits(ADocument& document, const RoomElem::Plan& plan, ElementId levelId,
                                    ElementId viewId);

}  // namespace Vantrel::Engine
