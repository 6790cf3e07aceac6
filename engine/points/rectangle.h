// Four curves through points that stand on one face or plane.
#pragma once
#include "engine/points/CurveByPoints.h"

namespace Vantrel::Engine {

struct PointRectangle {
  std::vector<ElementId> curves, corners;  // corners: the two that were not there yet
};
struct RectangleSides {
  CurveProjectionType projection = {};
  bool areReferenceLines = false, followSurface = false;
};
// The given points stand in opposite corners. Refuses those that have a side in common, or no plane or face.
Err createRectangle(const ReferencePoint& start, const ReferencePoint& end, const RectangleSides& sides,
                    PointRectangle& made);

}  // namespace Vantrel::Engine
