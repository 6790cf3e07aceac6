/*
 * Reads the centre, normal and radii from the ellipse that the curve's engine shape holds, turning
 * engine vectors into XYZ. The shape is a variant, and std::get throws if it holds another kind of
 * curve.
 */
#include "interface/DB/geometry/Ellipse.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

static const geo::Ellipse& ellipse(const Ellipse* curve) { return std::get<geo::Ellipse>(engine(curve).shape()); }
XYZ Ellipse::get_Center() const {
  return call([&] { return geo::toXYZ(ellipse(this).frame.origin); });
}
XYZ Ellipse::get_Normal() const {
  return call([&] { return geo::toXYZ(ellipse(this).frame.z()); });
}
double Ellipse::get_RadiusX() const {
  return call([&] { return ellipse(this).rx; });
}
double Ellipse::get_RadiusY() const {
  return call([&] { return ellipse(this).ry; });
}

}  // namespace Vantrel::Tarsil::DB
