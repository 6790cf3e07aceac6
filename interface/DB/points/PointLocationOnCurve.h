// A place on a curve, measured from one of its ends. A value.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Points.h"

namespace Vantrel::Engine {
struct PointLocationOnCurve;
}
namespace Vantrel::Tarsil::DB {

class PointLocationOnCurve : public Owning<Vantrel::Engine::PointLocationOnCurve> {
public:
  using Owning::Owning;
  PointLocationOnCurve(PointOnCurveMeasurementType measType, double measValue, PointOnCurveMeasureFrom measFrom);
  PointOnCurveMeasurementType get_MeasurementType() const;
  void set_MeasurementType(PointOnCurveMeasurementType measType);
  double get_MeasurementValue() const;
  void set_MeasurementValue(double measValue);
  PointOnCurveMeasureFrom get_MeasureFrom() const;
  void set_MeasureFrom(PointOnCurveMeasureFrom measFrom);
};

}  // namespace Vantrel::Tarsil::DB
