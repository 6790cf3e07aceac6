// Outlines that walls have in place of the upright rectangle: seen from the right, along (x) and up (y).
#pragma once
#include "engine/geometry/curve.h"
#include "foundation/Arr.h"

namespace Vantrel::Engine {

// From the wall's start to its end. The outline runs counterclockwise, so the underside comes after the left side.
std::vector<geo::Vec2> undersideOf(const Arr<CurvePtr>& outline);
double topOf(const Arr<CurvePtr>& outline);
// Its underside stays, and all above goes up.
Arr<CurvePtr> raised(const Arr<CurvePtr>& outline, double rise);

}  // namespace Vantrel::Engine
