// The curve that an element follows, such as the line of a wall.
#pragma once
#include "engine/core/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

bool hasCurveDriver(const Element& e);
const geo::Curve& getDrivingCurve(const Element& e);
bool allowsDrivingCurve(const Element& e, const geo::Curve& curve);
void setDrivingCurve(const Element& e, const geo::Curve& curve);

}  // namespace Vantrel::Engine
