/*
 * Declares a spline whose shape can be edited by way of its control points, weights, knots and
 * closed flag.
 */
#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class DoubleArray;

class NurbSpline : public Curve {  // pulled by control points with weights
public:
  using Curve::Curve;
  bool get_isClosed() const;
  void set_isClosed(bool isClosed);
  bool get_isRational() const;
  int get_Degree() const;
  std::vector<XYZ> get_CtrlPoints() const;
  Ref<DoubleArray> get_Weights() const;
  // Points and weights are set together because their numbers must match.
  void SetControlPointsAndWeights(const std::vector<XYZ>& ctrlPoints, const Ref<DoubleArray>& weights);
  Ref<DoubleArray> get_Knots() const;
  void set_Knots(const Ref<DoubleArray>& knots);
};

}  // namespace Vantrel::Tarsil::DB
