// The curve that an element follows, such as the line of a wall.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"
#include "runtime/Elements.h"

namespace Vantrel::Engine {

bool hasCurveDriver(const Element& e);
const geo::Curve& getDrivingCurve(const Element& e);
bool allowsDrivingCurve(const Element& e, const geo::Curve& curve);
void setDrivingCurve(const Element& e, const geo::Curve& curve);  // what stands in the element stays where it is
// How a wall joins others at its end 0 or 1. Two that meet in a corner are mitred, or one goes through (squared off)
// and the other abuts. None: what is no wall.
std::optional<Tarsil::DB::JoinType> getJoinType(const Element& e, int end);
bool trySetControlJoinType(const Element& e, int end, Tarsil::DB::JoinType type);  // false: the joint allows no choice
// Who goes through comes first. None: it meets nobody.
std::vector<ElementId> getElementsAtJoin(const Element& e, int end);
bool setJoinOrder(const Element& e, int end, const std::vector<ElementId>& order);
void moveEnd(const Element& e, int end, geo::Vec to);  // the other end stays; null length: nothing happens

}  // namespace Vantrel::Engine
