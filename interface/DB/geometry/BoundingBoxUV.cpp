/*
 * Keeps two corners in a face's or sheet's parameters; setters pass over null values, and
 * get_Bounds picks by index.
 */
#include "interface/DB/geometry/BoundingBoxUV.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

void BoundingBoxUV::set_Min(const UV& min) {
  if (!min.IsNull()) min_ = min;
}
void BoundingBoxUV::set_Max(const UV& max) {
  if (!max.IsNull()) max_ = max;
}
UV BoundingBoxUV::get_Bounds(int idx) const {
  requireEnd(idx, "idx");
  return idx == 0 ? min_ : max_;
}

}  // namespace Vantrel::Tarsil::DB
