// How two outlines correspond whose corners lie in different places.
#pragma once
#include "engine/geometry/loop.h"

namespace Vantrel::Engine::geo {

Vec middleOf(const CurveLoop& loop);
// Cuts both where either has a corner, the other one where it comes closest to that: then curve meets curve. Both run
// counterclockwise about their normals. False: their corners are not in one order.
bool cutAlike(CurveLoop& a, CurveLoop& b);
// Corners are paired in their order. Where there are as many, the second loop begins at the one that makes the sides
// between both the least twisted.
void beginAlike(const CurveLoop& first, CurveLoop& second);

}  // namespace Vantrel::Engine::geo
