// The rooms in which things stand, or between which they lead.
#pragma once
#include "engine/rooms/RoomElem.h"

namespace Vantrel::Engine {

class FamilyInstance;
enum class Beside { Around, From, To };  // To: on the side to which it faces

const RoomElem* findRoomBeside(const FamilyInstance& instance, RoomKind kind, ElementId phaseId, Beside beside);

}  // namespace Vantrel::Engine
