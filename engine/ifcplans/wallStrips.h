// The straight pieces, or the arcs, of which the plan of a wall consists. Some files show one that runs around corners
// as one body, and say nothing of its axis.
#pragma once
#include "engine/geometry/curve.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

struct WallStrip {
  geo::Curve line;  // in its middle, at height 0
  double width;
};
std::vector<WallStrip> stripsOf(const geo::Region& plan);  // the longest first; none: it is of another shape

}  // namespace Vantrel::Engine
