#include "interface/DB/placement/Location.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Line.h"
#include "interface/DB/placement/LocationCurve.h"

namespace Vantrel::Tarsil::DB {

bool Location::Move(const XYZ& translation) {
  return call([&] {
    requireGiven(translation);
    const eng::Element& e = engine(m_pElement);
    return moved(e.document(),
                 [&] { eng::ElementTransformUtils::moveElements(e.document(), std::vector{e.id()}, translation); });
  });
}

bool Location::Rotate(const Ref<Line>& axis, double angle) {
  return call([&] {
    requireGiven(axis);
    const eng::Element& e = engine(m_pElement);
    return moved(e.document(), [&] {
      eng::ElementTransformUtils::rotateElements(e.document(), std::vector{e.id()}, engine(axis), angle);
    });
  });
}

Ref<DB::Location> Element::get_Location() const {
  return call([&]() -> Ref<DB::Location> {
    if (!engine(this).canBeMoved()) return nullptr;
    if (engine(this).getCurve()) return New<LocationCurve>(Ref(this));
    return New<DB::Location>(Ref(this));
  });
}

}  // namespace Vantrel::Tarsil::DB
