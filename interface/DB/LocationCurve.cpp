#include "interface/DB/LocationCurve.h"
#include "engine/placement/curveDriver.h"
#include "interface/core/placement.h"
#include "interface/DB/Curve.h"
#include "interface/DB/Element.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::Curve> LocationCurve::get_Curve() const {
  return call([&] {
    const Ref<DB::Curve> curve = DB::Curve::of(eng::getDrivingCurve(engine(getAPIElement())));
    curve->set_IsReadOnlyInternal(true);
    return curve;
  });
}

void LocationCurve::set_Curve(const Ref<DB::Curve>& curve) {
  call(
      [&](const eng::geo::Curve& driving) {
        const eng::Element& e = engine(getAPIElement());
        if (!eng::allowsDrivingCurve(e, driving)) throw Exceptions::ArgumentException("", "");
        change(e.document(), "", [&] { eng::setDrivingCurve(e, driving); });
      },
      ARG(curve));
}

}  // namespace Vantrel::Tarsil::DB
