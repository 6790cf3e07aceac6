#include "interface/DB/placement/Location.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Line.h"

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

}  // namespace Vantrel::Tarsil::DB
