// A point or direction in the plane of a face.
#pragma once
#include "runtime/Coordinates.h"

namespace Vantrel::Tarsil::DB {

class UV : public Coordinates<UV, 2> {  // a point or vector in the parameters of a surface, or on a sheet
public:
  static const CoordinateTexts texts;
  UV() = default;
  UV(Null auto) : Coordinates(nullptr) {}
  UV(double u, double v) : Coordinates(u, v) {}
  static UV get_Zero() { return {}; }
  static UV get_BasisU() { return {1, 0}; }
  static UV get_BasisV() { return {0, 1}; }
  double get_U() const { return at(0); }
  double get_V() const { return at(1); }

  double CrossProduct(const UV& source) const;
  double AngleTo(const UV& source) const;  // counterclockwise from this to source, 0 to 2 pi
};
extern template class Coordinates<UV, 2>;

}  // namespace Vantrel::Tarsil::DB
