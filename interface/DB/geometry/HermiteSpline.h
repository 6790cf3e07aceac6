#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class DoubleArray;

class HermiteSpline : public Curve {  // through given points
public:
  using Curve::Curve;
  bool get_IsPeriodic() const;
  std::vector<XYZ> get_ControlPoints() const;
  void set_ControlPoints(const std::vector<XYZ>& ctrlPoints);
  std::vector<XYZ> get_Tangents() const;
  Ref<DoubleArray> get_Parameters() const;  // one for each point
};

}  // namespace Vantrel::Tarsil::DB
