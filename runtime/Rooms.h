// The vocabularies of rooms, spaces, areas and zones.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

// At the faces of walls, or in their middle.
ENUM(SpatialElementBoundaryLocation, Finish, Center)
ENUM(SubfaceType, Bottom, Top, Side)
ENUM(AreaElemType, GrossArea, BOMAArea)
ENUM(ConstructionType, ExteriorWalls, InteriorWalls, Slabs, Roofs, Floors, Doors, ExteriorWindows, InteriorWindows,
     Skylights)
// kUseDefaultLoad: the usual one for each person or area. kUseEnteredLoad: what somebody has entered.
ENUM(BaseLoadOn, kUseDefaultLoad = -1, kUseEnteredLoad, kUseCalculatedLoad, kUseActualLoad, kNoOfBaseLoadOnMethods)
ENUM(ServiceType, kNoServiceType = -1, kCentralHeatingRadiators, kCentralHeatingConvectors, kCentralHeatingRadiantFloor,
     kCentralHeatingHotAir, kOtherRoomHeater, kRadiantHeaterFlue, kRadiantHeaterNoFlue, kRadiantHeaterMultiburner,
     kForcedConvectionHeaterFlue, kForcedConvectionHeaterNoFlue, kVAVSingleDuct, kVAVDualDuct,
     kVAVIndoorPackagedCabinet, kVAVTerminalReheat, kFanCoilSystem, kInductionSystem, kConstantVolumeFixedOA,
     kConstantVolumeVariableOA, kConstantVolumeTerminalReheat, kMultizoneHotDeckColdDeck, kConstantVolumeDualDuct,
     kRadiantCooledCeilings, kActiveChilledBeams, kWaterLoopHeatPump, kVariableRefrigerantFlow,
     kSplitSystemsWithNaturalVentilation, kSplitSystemsWithMechanicalVentilation,
     kSplitSystemsWithMechanicalVentilationWithCooling)

namespace Analysis {
ENUM(ConstructionType, ExteriorWall, InteriorWall, Slab, Roof, Ceiling, Floor, Door, ExteriorWindow, InteriorWindow,
     Skylight, NoOfConstructionTypes)
}

namespace Architecture {
// At which line of its walls a room ends. WallCoreLayer: at the near face of the core.
ENUM(BoundaryLocationType, WallFinish, WallCenter, WallCoreLayer, WallCoreCenter)
}

namespace Mechanical {
ENUM(ConditionType, Heated, Cooled, HeatedAndCooled, Unconditioned, Vented, NaturallyVentedOnly, NoOfConditionTypes)
// Which of both is given; the other follows. UseDefaultValues: the usual area for each person.
ENUM(OccupancyUnit, UseDefaultValues = -1, NumberOfPeople, AreaPerPerson)
ENUM(ReturnAirflowType, Specified, SpecifiedSupplyAirflow, CalculatedSupplyAirflow, ActualSupplyAirflow)

enum class SpaceType : int {
  NoSpaceType = -1,
#define ROW(name, value) k##name = value,
#include "runtime/vocabulary/spaceTypes.inc"
#undef ROW
};
const EnumInfo& enumInfo(SpaceType);
}  // namespace Mechanical

}  // namespace Vantrel::Tarsil::DB
