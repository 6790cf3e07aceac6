// Shapes that run along x, as beams and rails do, laid along a curve.
#pragma once
#include "engine/solids/graphics.h"

namespace Vantrel::Engine::geo {

// The curve begins at the origin, with the way of x; how far a shape reaches along x says how far it reaches there.
// Solids must keep their section all the way. Throws when one does not, or reaches beyond the curve.
RepPtr bent(const Rep& rep, const Curve& along);

}  // namespace Vantrel::Engine::geo
