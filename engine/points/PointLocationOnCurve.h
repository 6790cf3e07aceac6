// A place on a curve, measured from one of its ends: a plain value, which means the same while the curve changes.
#pragma once
#include <tuple>
#include "engine/geometry/curve.h"
#include "runtime/enumerations/Points.h"

namespace Vantrel::Engine {

using Tarsil::DB::PointOnCurveMeasureFrom, Tarsil::DB::PointOnCurveMeasurementType;

struct PointLocationOnCurve {
  PointOnCurveMeasurementType type = PointOnCurveMeasurementType::NormalizedCurveParameter;
  double value = 0;
  PointOnCurveMeasureFrom from = PointOnCurveMeasureFrom::Beginning;
  static constexpr auto members() {
    using L = PointLocationOnCurve;
    return std::tuple(&L::type, &L::value, &L::from);
  }

  bool isValidOn(const geo::Curve& curve) const;
  double parameterOn(const geo::Curve& curve) const;  // of what lies beyond the curve: its end
  // Measured as this one is.
  PointLocationOnCurve at(const geo::Curve& curve, double parameter) const;
};

}  // namespace Vantrel::Engine
