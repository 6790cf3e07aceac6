// What exporters of add-ins ask about walls. A range reaches from the first height to the second, in coordinates of the
// model; one that does not rise stands for the whole wall.
#pragma once
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/extrusionData.h"
#include "engine/ifcexchange/loopServices.h"

namespace Vantrel::Engine {

inline IFCSpan spanOf(geo::Vec2 range) { return range.v > range.u ? IFCSpan{{}, range.u, range.v} : IFCSpan(); }

geo::Curve trimmedCurveOf(const VWall& wall);                       // its line, from joint to joint
std::vector<geo::CurveLoop> elevationProfileOf(const VWall& wall);  // none: it is an upright rectangle
std::vector<geo::CurveLoop> footOf(const VWall& wall);              // the outlines on which it stands
bool isFootRectangular(const VWall& wall);
std::vector<IFCConnectedWallData> connectedWallsOf(const VWall& wall, IFCConnectedWallDataLocation at);
std::vector<const FamilyInstance*> columnsIn(const VWall& wall);
// Of an outline in the plane of the wall. Convex: with its openings within the range filled.
LoopForm formIn(const VWall& wall, const geo::CurveLoop& outline, geo::Vec2 range);
bool isExtrusion(const Element& e, geo::Vec2 range);
bool isCompletelyClipped(const VWall& wall, geo::Vec2 range);  // nothing of it is there
// Cuts a body that is as high as the wall, where roofs or an outline make it lower. Without a value: the wall is no
// such body less some planes.
IFCAnyHandle addClippings(ExporterIFC& exporter, const VWall& wall, geo::Vec offset, geo::Vec2 range,
                          const IFCAnyHandle& body);

}  // namespace Vantrel::Engine
