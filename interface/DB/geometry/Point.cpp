/*
 * Reads the position of a point out of the engine's shape as coordinates.
 */
#include "interface/DB/geometry/Point.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"

namespace Vantrel::Tarsil::DB {

XYZ Point::get_Coord() const {
  return call([&] { return geo::toXYZ(engine(this).as<geo::Vec>()); });
}

}  // namespace Vantrel::Tarsil::DB
