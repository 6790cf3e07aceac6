// The curve that an element follows, such as the line of a wall.
#pragma once
#include "engine/core/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

bool hasCurveDriver(const Element& e);
const geo::Curve& getDrivingCurve(const Element& e);
bool allowsDrivingCurve(const Element& e, const geo::Curve& curve);
void setDrivingCurve(const Element& e, const geo::Curve& curve);  // what stands in the element stays where it is
void moveEnd(const Element& e, int end, geo::Vec to);             // the other end stays; null length: nothing happens

}  // namespace Vantrel::Engine
