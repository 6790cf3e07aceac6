#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class Ellipse : public Curve {  // it runs counterclockwise about its normal
public:
  using Curve::Curve;
  XYZ get_Center() const;
  XYZ get_Normal() const;
  double get_RadiusX() const;
  double get_RadiusY() const;
};

}  // namespace Vantrel::Tarsil::DB
