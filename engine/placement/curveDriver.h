// What is done with elements that follow a curve, such as walls: see Element::getCurve.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

// Those that meet at the end 0 or 1 of its curve, itself among them: first who passes, then who goes through the
// corner. None: it meets nobody.
std::vector<ElementId> getElementsAtJoin(const Element& e, int end);
bool setJoinOrder(const Element& e, int end, const std::vector<ElementId>& order);
// Draws its curve anew. What it met at its ends meets it there again. False: it does not allow such a curve.
bool trySetCurveAndHandleJoins(const Element& e, const geo::Curve& curve);
// The other end stays. It goes as far as the element allows, so a wall stays on its level. False: it cannot be.
bool moveEnd(const Element& e, int end, geo::Vec to);
bool slideEnd(const Element& e, int end, geo::Vec to);  // to a point of its own line or circle, which it keeps

}  // namespace Vantrel::Engine
