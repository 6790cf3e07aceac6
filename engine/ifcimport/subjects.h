// What is made of an IFC file, subject by subject: importIFC.cpp has the order.
#pragma once
#include "engine/ifcimport/IFCImport.h"

namespace Vantrel::Engine {

void importProject(IFCImport& in, const std::string& path);  // project.cpp
void importStoreys(IFCImport& in);  // the levels of the template become those, with their plans
// For rooms that stand above others of their storey. If there is a level at that height, it is that one.
const Level& addLevelWithin(IFCImport& in, const Level& storey, double height);
void importGrids(IFCImport& in);
void importWalls(IFCImport& in);      // with all that stands in them, and glazed ones
void importWallsLeft(IFCImport& in);  // of those in curtain walls: they have found no cell there
void importSlabs(IFCImport& in);      // floors, ceilings and roofs
void cutWallsByRoofs(IFCImport& in);  // underRoofs.cpp
void importColumns(IFCImport& in);
void importGround(IFCImport& in);
void importCurtainSystems(IFCImport& in);  // curtainFaces.cpp: and roofs of glass
void importMembers(IFCImport& in);
void endUnderFloors(IFCImport& in);  // underFloors.cpp
void importRooms(IFCImport& in);
void importColors(IFCImport& in);  // marks.cpp
void importMarks(IFCImport& in);

}  // namespace Vantrel::Engine
