// Which plan of rooms: of what level, and at what time.
#pragma once
#include <array>
#include "engine/elements/Element.h"
#include "engine/elements/Standpoint.h"

namespace Vantrel::Engine {

ENUM(RoomKind, Room, Space, Area)

// Rooms are bounded by what stands then: in a phase, beside a design option, and for areas by the lines of a scheme.
struct PlanKey {
  RoomKind kind = RoomKind::Room;
  ElementId levelId{}, phaseId{}, optionId{}, schemeId{};
  Standpoint when() const { return {phaseId, optionId}; }
  auto parts() const {
    return std::array{int(kind), levelId.get_IntegerValue(), phaseId.get_IntegerValue(), optionId.get_IntegerValue(),
                      schemeId.get_IntegerValue()};
  }
  bool operator<(const PlanKey& o) const { return parts() < o.parts(); }
  bool operator==(const PlanKey& o) const { return parts() == o.parts(); }
};

}  // namespace Vantrel::Engine
