/*
 * Compiles the common field types once, and settles how points and numbers are moved and how far
 * out a point may lie.
 */
#include "engine/elements/fieldTypes.h"
#include "engine/geometry/vec.h"
#include "runtime/storage/Records.h"

namespace Vantrel::Engine {

// A null point passes; of others the coordinate farthest from 0 decides.
bool isWithinReach(const XYZ& v) {
  return v.IsNull() || std::max({std::abs(v.get_X()), std::abs(v.get_Y()), std::abs(v.get_Z())}) <= geo::kFarthest;
}

void carryPoint(XYZ& v, const geo::Trf& by, Placed as) {
  if (v.IsNull()) return;
  if (as == Placed::Point) v = geo::toXYZ(by.point(geo::toVec(v)));
  if (as == Placed::Direction) v = geo::toXYZ(by.vector(geo::toVec(v)));
}
void carryNumber(double& v, const geo::Trf& by, Placed as) {
  if (as == Placed::None) return;
  // Asked for each trait but None, before the number changes: a tilted element would have no angle
  // about the vertical.
  if (!geo::near(by.z, {0, 0, 1})) throw InvalidOperationException("The element can only stand upright.");
  if (as == Placed::Elevation) v = by.point({0, 0, v}).z;
  if (as != Placed::Angle) return;
  const double turn = std::atan2(by.x.y, by.x.x);  // where x goes; y may come to lie on its other side
  // Turned by 90 degrees, 30 becomes 120. Mirrored so that x points to 180 and y stays, it becomes
  // 180 - 30 = 150.
  v = geo::cross(by.x, by.y).z < 0 ? turn - v : turn + v;
}

template const FieldType& fieldType<bool>();
template const FieldType& fieldType<int>();
template const FieldType& fieldType<double>();
template const FieldType& fieldType<std::string>();
template const FieldType& fieldType<ElementId>();
template const FieldType& fieldType<XYZ>();
template const FieldType& fieldType<Arr<ElementId>>();
template const FieldType& fieldType<kvx::set<ElementId>>();
template const FieldType& fieldType<Arr<double>>();
template const FieldType& fieldType<Arr<XYZ>>();
template const FieldType& fieldType<ParameterValues>();
template const FieldType& fieldType<Entities>();
}
