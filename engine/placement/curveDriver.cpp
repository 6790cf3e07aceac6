#include "engine/placement/curveDriver.h"
#include "engine/core/ADocument.h"
#include "engine/hosts/Insert.h"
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
  const CurvePtr before = curveOf(e);
  *static_cast<CurvePtr*>(driverOf(e)->of(*e.document().edit(e))) = curve;
  for (const Insert* insert : e.document().users<&Insert::hostId>(e.id())) {
    const geo::Vec at = before->at(before->parameterAt(insert->along)).point;
    const double along = curve.length(curve.start(), curve.closest(at).parameter);
    if (std::abs(along - insert->along) > geo::kNear) e.document().edit(*insert)->along = along;
  }
}

// The curve turns about its other end and grows or shrinks, so that an arc remains one.
void moveEnd(const Element& e, int end, geo::Vec to) {
  const geo::Curve& curve = getDrivingCurve(e);
  const geo::Vec fixed = end ? curve.from() : curve.to(), from = (end ? curve.to() : curve.from()) - fixed;
  to = geo::Vec{to.x, to.y, fixed.z} - fixed;
  const double length = geo::length(from);
  if (length < geo::kShortCurve || geo::length(to) < geo::kShortCurve) return;
  const double turn = std::atan2(to.y, to.x) - std::atan2(from.y, from.x), scale = geo::length(to) / length;
  geo::Trf t = geo::Trf::turn({}, {0, 0, 1}, turn);
  t.x = t.x * scale, t.y = t.y * scale, t.z = t.z * scale;
  t.origin = fixed - t.vector(fixed);
  setDrivingCurve(e, curve.transformed(t));
}

}  // namespace Vantrel::Engine
