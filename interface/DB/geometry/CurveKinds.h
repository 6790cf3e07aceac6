// The kinds of curves.
#pragma once
#include "interface/DB/geometry/Curve.h"

namespace Vantrel::Tarsil::DB {

class DoubleArray;

class Line : public Curve {
public:
  using Curve::Curve;
  static Ref<Line> get_Bound(const XYZ& startPoint, const XYZ& endPoint);
  static Ref<Line> get_Unbound(const XYZ& origin, const XYZ& vector);
  XYZ get_Origin() const;
  XYZ get_Direction() const;  // of unit length
};

class Arc : public Curve {  // a circle when unbound; it runs counterclockwise about its normal
public:
  using Curve::Curve;
  XYZ get_Center() const;
  XYZ get_Normal() const;
  double get_Radius() const;
};

class Ellipse : public Curve {  // it runs counterclockwise about its normal
public:
  using Curve::Curve;
  XYZ get_Center() const;
  XYZ get_Normal() const;
  double get_RadiusX() const;
  double get_RadiusY() const;
};

class HermiteSpline : public Curve {  // through given points
public:
  using Curve::Curve;
  bool get_IsPeriodic() const;
  std::vector<XYZ> get_ControlPoints() const;
  void set_ControlPoints(const std::vector<XYZ>& ctrlPoints);
  std::vector<XYZ> get_Tangents() const;
  Ref<DoubleArray> get_Parameters() const;  // one for each point
};

class NurbSpline : public Curve {  // pulled by control points with weights
public:
  using Curve::Curve;
  bool get_isClosed() const;
  void set_isClosed(bool isClosed);
  bool get_isRational() const;
  int get_Degree() const;
  std::vector<XYZ> get_CtrlPoints() const;
  Ref<DoubleArray> get_Weights() const;
  void SetControlPointsAndWeights(const std::vector<XYZ>& ctrlPoints, const Ref<DoubleArray>& weights);
  Ref<DoubleArray> get_Knots() const;
  void set_Knots(const Ref<DoubleArray>& knots);
};

}  // namespace Vantrel::Tarsil::DB
