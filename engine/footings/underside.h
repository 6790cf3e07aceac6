// What a wall's strip footing must lie under.
#pragma once
#include <vector>
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class VWall;

// The outline of a strip that follows the wall's underside, where that begins in steps or aslant; seen from the wall's
// right, along (x) and up (y) from the foot of the strip. Empty: the wall stands level. Doorways in it leave no gap.
std::vector<geo::Curve> outlineUnder(const VWall& wall, double thickness);

}  // namespace Vantrel::Engine
