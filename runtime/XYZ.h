// A point or direction in space.
#pragma once
#include "runtime/Coordinates.h"

namespace Vantrel::Tarsil::DB {

// Points of a model are in feet from its origin.
class XYZ : public Coordinates<XYZ, 3> {  // a point or vector in space
public:
  static const CoordinateTexts texts;
  XYZ() = default;
  XYZ(Null auto) : Coordinates(nullptr) {}
  XYZ(double x, double y, double z) : Coordinates(x, y, z) {}
  static XYZ get_Zero() { return {}; }
  static XYZ get_BasisX() { return {1, 0, 0}; }
  static XYZ get_BasisY() { return {0, 1, 0}; }
  static XYZ get_BasisZ() { return {0, 0, 1}; }
  double get_X() const { return at(0); }
  double get_Y() const { return at(1); }
  double get_Z() const { return at(2); }

  XYZ CrossProduct(const XYZ& source) const;
  double TripleProduct(const XYZ& middle, const XYZ& right) const;  // (this x middle) . right
  double AngleTo(const XYZ& source) const;                          // 0 to pi, either way round
  // From this to right, counterclockwise about the normal, 0 to 2 pi; both as they fall on the plane.
  double AngleOnPlaneTo(const XYZ& right, const XYZ& normal) const;
};
extern template class Coordinates<XYZ, 3>;

}  // namespace Vantrel::Tarsil::DB
