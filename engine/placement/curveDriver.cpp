#include "engine/placement/curveDriver.h"
#include "engine/core/ADocument.h"
#include "engine/hosts/VWall.h"

namespace Vantrel::Engine {

static const Field* driverOf(const Element& e) {
  for (const Field& f : e.getRuntimeClass().places)
    if (f.type->isCurve) return &f;
  return nullptr;
}
static const CurvePtr& curveOf(const Element& e) {
  const Field* driver = driverOf(e);
  if (!driver) throw InvalidOperationException("The element follows no curve.");
  return *static_cast<const CurvePtr*>(driver->of(e));
}

bool hasCurveDriver(const Element& e) { return driverOf(e) && curveOf(e); }
const geo::Curve& getDrivingCurve(const Element& e) { return *curveOf(e); }

// Walls follow level lines and arcs, all others what has two ends.
bool allowsDrivingCurve(const Element& e, const geo::Curve& curve) {
  if (!driverOf(e) || !curve.isBound() || curve.length() < geo::kShortCurve) return false;
  if (!cast<VWall>(&e)) return true;
  const bool known = curve.kind() == geo::Curve::Kind::line || curve.kind() == geo::Curve::Kind::arc;
  const double middle = (curve.start() + curve.end()) / 2, z = curve.from().z;
  return known && std::abs(curve.to().z - z) < geo::kNear && std::abs(curve.at(middle).point.z - z) < geo::kNear;
}

void setDrivingCurve(const Element& e, const geo::Curve& curve) {
  const Field* driver = driverOf(e);
  *static_cast<CurvePtr*>(driver->of(*e.document().edit(e))) = curve;
}

}  // namespace Vantrel::Engine
