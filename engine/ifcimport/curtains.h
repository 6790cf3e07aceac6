// Curtain walls, and all that has such grids.
#pragma once
#include "engine/ifcimport/IFCImport.h"
#include "engine/ifcplans/CurtainPlan.h"

namespace Vantrel::Engine {

class CGDriver;

inline constexpr double kSlit = 0.01;  // narrower, there is nothing between two lines of a grid

void importCurtainWalls(IFCImport& in);
ElementId addCurtainWall(IFCImport& in, const IFCAnyHandle& product, const std::vector<CurtainPart>& parts);
bool isInGrid(const IFCSource& from, const IFCAnyHandle& part);  // curtainFaces.cpp: of a curtain wall or a glazed roof
bool isCurtainSystem(const IFCImport& in, const IFCAnyHandle& product);
void layGrids(const Element& host, const std::vector<CurtainPart>& parts);
// To which of the grids each part belongs.
std::vector<CurtainPlan::Parts> partsOn(const std::vector<const CGDriver*>& grids,
                                        const std::vector<CurtainPart>& parts);
// Which of its parts became what in its grids: fillings.cpp. All of them, or those that lie there.
void noteFillings(IFCImport& in, const IFCAnyHandle& product, const Element& host);
void noteFillings(IFCImport& in, const std::vector<CurtainPart>& parts, bool areAllKnown, const Element& host);

}  // namespace Vantrel::Engine
