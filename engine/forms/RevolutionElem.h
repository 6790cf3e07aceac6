// A form that is turned about a line in the plane of its sketch.
#pragma once
#include "engine/forms/GenSweep.h"

namespace Vantrel::Engine {

namespace geo {
struct CurveLoop;
}
class CurveElem;

class RevolutionElem : public ElementClass<RevolutionElem, GenSweep> {
public:
  enum Drawn { Profile, Axis };  // the numbers of its sketches
  FIELD(double, startAngle, 0, BuiltInParameter::REVOLUTION_START_ANGLE);
  FIELD(double, endAngle, 2 * geo::kPi, BuiltInParameter::REVOLUTION_END_ANGLE);
  const CurveElem* findAxis() const;
  void transform(const geo::Trf& by) override;
protected:
  Solids makeSolids() const override;
};

// Angles count from where the profile lies, to the side to which it is turned about a line from its start to its end.
std::shared_ptr<const geo::Solid> turnedAbout(const geo::Curve& axis, const std::vector<geo::CurveLoop>& profile,
                                              double startAngle, double endAngle);

}  // namespace Vantrel::Engine
