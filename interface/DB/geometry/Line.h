/*
 * Declares a straight curve, made either between two points or without ends through an origin.
 */
#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class Line : public Curve {
public:
  using Curve::Curve;
  static Ref<Line> get_Bound(const XYZ& startPoint, const XYZ& endPoint);
  static Ref<Line> get_Unbound(const XYZ& origin, const XYZ& vector);
  XYZ get_Origin() const;
  XYZ get_Direction() const;  // of unit length
};

}  // namespace Vantrel::Tarsil::DB
