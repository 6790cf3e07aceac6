#include "interface/DB/Point.h"
#include "engine/geometry/graphics.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

XYZ Point::get_Coord() const {
  return call([&] { return geo::toXYZ(engine(this).as<geo::Vec>()); });
}

}  // namespace Vantrel::Tarsil::DB
