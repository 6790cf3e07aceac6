#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class Arc : public Curve {  // a circle when unbound; it runs counterclockwise about its normal
public:
  using Curve::Curve;
  XYZ get_Center() const;
  XYZ get_Normal() const;
  double get_Radius() const;
};

}  // namespace Vantrel::Tarsil::DB
