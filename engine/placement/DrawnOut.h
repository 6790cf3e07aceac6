// Implemented by what is drawn out from a plane, as an extrusion: each of its ends can go by itself, nearer or farther.
#pragma once
#include "engine/elements/Element.h"
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

class DrawnOut {
public:
  static const DrawnOut* find(const Element& e) { return dynamic_cast<const DrawnOut*>(&e); }  // or null
  virtual geo::Line getWay() const = 0;                                                        // out of the plane
  geo::Vec getEnd(int end) const {                                                             // 0: where it starts
    const geo::Line way = getWay();
    return way.origin + way.direction * const_cast<DrawnOut*>(this)->offsetOf(end);  // who only looks changes nothing
  }
  static void moveEnd(Element& e, int end, double farther) { dynamic_cast<DrawnOut&>(e).offsetOf(end) += farther; }
protected:
  ~DrawnOut() = default;
  virtual double& offsetOf(int end) = 0;
};

}  // namespace Vantrel::Engine
