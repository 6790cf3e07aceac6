/*
 * Holds a place on a curve as a kind of measure, a number and the end it counts from. What comes
 * in is checked before it is stored, in the constructor as in the setters, so a refused value
 * leaves the old one standing. Whether the number suits a curve is not asked, for no curve is
 * known here.
 */
#include "interface/DB/points/PointLocationOnCurve.h"
#include "engine/points/PointLocationOnCurve.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

using Place = eng::PointLocationOnCurve;

// Finite is the one demand: -0.1 passes, though a curve may refuse it later.
static void requireValue(double value) { requireFinite(value, "The value must be a finite number.", "measValue"); }

PointLocationOnCurve::PointLocationOnCurve(PointOnCurveMeasurementType measType, double measValue,
                                           PointOnCurveMeasureFrom measFrom)
    : Owning(call([&] {
        // Checked in the order of the arguments, so of several bad ones the first is reported.
        requireMember(measType, "measType");
        requireValue(measValue);
        requireMember(measFrom, "measFrom");
        return Owner(new Place{measType, measValue, measFrom});
      })) {}

PointOnCurveMeasurementType PointLocationOnCurve::get_MeasurementType() const { return get<&Place::type>(this); }
void PointLocationOnCurve::set_MeasurementType(PointOnCurveMeasurementType measType) {
  call([&] {
    requireMember(measType, "measType");
    engine(this).type = measType;
  });
}
double PointLocationOnCurve::get_MeasurementValue() const { return get<&Place::value>(this); }
void PointLocationOnCurve::set_MeasurementValue(double measValue) {
  call([&] {
    requireValue(measValue);
    engine(this).value = measValue;
  });
}
PointOnCurveMeasureFrom PointLocationOnCurve::get_MeasureFrom() const { return get<&Place::from>(this); }
void PointLocationOnCurve::set_MeasureFrom(PointOnCurveMeasureFrom measFrom) {
  call([&] {
    requireMember(measFrom, "measFrom");
    engine(this).from = measFrom;
  });
}

}  // namespace Vantrel::Tarsil::DB
