/*
 * Creates bounded and unbound lines from points and reads their origin and direction back from the
 * engine shape.
 */
#include "interface/DB/geometry/Line.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

Ref<Line> Line::get_Bound(const XYZ& startPoint, const XYZ& endPoint) {
  return call(
      [](const XYZ& start, const XYZ& end) {
        // If the engine cannot build the line, for instance because the points are too close, the
        // error names endPoint.
        return as<Line>(of(shapeOf([&] { return geo::Curve::line(geo::toVec(start), geo::toVec(end)); }, "endPoint")));
      },
      ARG(startPoint), ARG(endPoint));
}
Ref<Line> Line::get_Unbound(const XYZ& origin, const XYZ& vector) {
  return call(
      [](const XYZ& start, const XYZ& direction) {
        // A zero vector has no direction, so it is refused before the engine sees it.
        require(!direction.IsZeroLength());
        return as<Line>(of(geo::Curve::unboundLine(geo::toVec(start), geo::toVec(direction))));
      },
      ARG(origin), ARG(vector));
}

static const geo::Line& line(const Line* curve) { return std::get<geo::Line>(engine(curve).shape()); }
XYZ Line::get_Origin() const {
  return call([&] { return geo::toXYZ(line(this).origin); });
}
XYZ Line::get_Direction() const {
  return call([&] { return geo::toXYZ(line(this).direction); });
}

}  // namespace Vantrel::Tarsil::DB
