/*
 * Shows the points, tangents and parameters of a spline held in the curve's engine shape, and
 * rebuilds the spline when its points change.
 */
#include "interface/DB/geometry/HermiteSpline.h"
#include "engine/geometry/curve.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

// The index 2 relies on the order of the kinds in the shape variant, which holds this one through
// a pointer.
static const geo::HermiteSpline& spline(const HermiteSpline* curve) { return *std::get<2>(engine(curve).shape()); }

bool HermiteSpline::get_IsPeriodic() const {
  return call([&] { return spline(this).periodic; });
}
std::vector<XYZ> HermiteSpline::get_ControlPoints() const {
  return call([&] { return pointsOf(spline(this).through); });
}
std::vector<XYZ> HermiteSpline::get_Tangents() const {
  return call([&] { return pointsOf(spline(this).tangents); });
}
Ref<DoubleArray> HermiteSpline::get_Parameters() const {
  return call([&] { return arrayOf<DoubleArray>(spline(this).breaks); });
}

void HermiteSpline::set_ControlPoints(const std::vector<XYZ>& ctrlPoints) {
  call(
      [&](const std::vector<XYZ>& points) {
        const auto made = [&] {
          try {
            return geo::Curve::hermite(pointsOf(points), spline(this).periodic);
          } catch (const geo::GeometryError&) {
            throw Exceptions::ApplicationException("Can't construct Hermite spline using given ctrlPoints.");
          }
        };
        // The new spline is built before replace runs, so points that do not fit leave the old one
        // in place. Periodicity is passed on; old tangents are not.
        replace(made(), "Unable to modify the curve.");
      },
      ARG(ctrlPoints));
}

}  // namespace Vantrel::Tarsil::DB
