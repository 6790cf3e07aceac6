// What an updater looks after. Updaters run in this order, since each may rely on those before it.
#pragma once
#include "runtime/Enum.h"

namespace Vantrel::Tarsil::DB {

ENUM(ChangePriority, GridsLevelsReferencePlanes, Masses, FloorsRoofsStructuralWalls, Structure, InteriorWalls,
     DoorsOpeningsWindows, MEPFixtures, RoomsSpacesZones, MEPCalculations, FreeStandingComponents, Connections, Rebar,
     MEPAccessoriesFittingsSegmentsWires, MEPSystems, Views, DetailComponents, Annotations)

}  // namespace Vantrel::Tarsil::DB
