/*
 * Moves the element by the difference between the wanted and the present point, so placing it is a
 * Move like others and a refused one throws.
 */
#include "interface/DB/placement/LocationPoint.h"
#include "interface/core/elements.h"
#include "interface/DB/elements/Element.h"

namespace Vantrel::Tarsil::DB {

void LocationPoint::set_Point(const XYZ& point) {
  call([&] {
    requireGiven(point);
    if (!Move(point - get_Point())) throw Exceptions::InvalidOperationException("");
  });
}
double LocationPoint::get_Rotation() const { throw Exceptions::InvalidOperationException(""); }

}  // namespace Vantrel::Tarsil::DB
