/*
 * Reads an arc's centre, normal and radius from the engine's ellipse; std::get throws if the curve
 * holds another shape.
 */
#include "interface/DB/geometry/Arc.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

static const geo::Ellipse& circle(const Arc* arc) { return std::get<geo::Ellipse>(engine(arc).shape()); }
XYZ Arc::get_Center() const {
  return call([&] { return geo::toXYZ(circle(this).frame.origin); });
}
XYZ Arc::get_Normal() const {
  return call([&] { return geo::toXYZ(circle(this).frame.z()); });
}
double Arc::get_Radius() const {
  // Both radii of a circle are equal, so one suffices.
  return call([&] { return circle(this).rx; });
}

}  // namespace Vantrel::Tarsil::DB
