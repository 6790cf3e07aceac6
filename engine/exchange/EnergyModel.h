// A building as programs that calculate its energy want it: closed spaces, and the surfaces between them.
#pragma once
#include "engine/geometry/vec.h"
#include "runtime/Enum.h"

namespace Vantrel::Engine {

class ADocument;
class Element;
class RoomElem;

using Outline3 = std::vector<geo::Vec>;  // of a flat polygon without holes, counterclockwise from where it looks to

struct EnergySpace {
  const RoomElem* room;
  double volume;
  std::vector<Outline3> shell;  // looks out of it; within walls, it runs in their middle
};

struct EnergyOpening {
  const Element* element;  // what stands in the wall, floor or roof, or one of glass itself
  Outline3 outline;
};

// Air: nothing is built there.
ENUM(EnergySurfaceType, InteriorWall, ExteriorWall, Roof, InteriorFloor, UndergroundWall, UndergroundSlab,
     UndergroundCeiling, RaisedFloor, SlabOnGrade, Air)

struct EnergySurface {
  EnergySurfaceType type;
  std::vector<const RoomElem*> spaces;  // one, or the two that it lies between. It looks out of the first
  Outline3 outline;
  std::vector<EnergyOpening> openings{};
};

// The building when it is finished, with the main one of each design option. Where it has no spaces of building
// services, rooms take their place. Nothing in it: no space is enclosed.
struct EnergyModel {
  std::vector<EnergySpace> spaces;
  std::vector<EnergySurface> surfaces;
  static EnergyModel of(const ADocument& document);
};

}  // namespace Vantrel::Engine
