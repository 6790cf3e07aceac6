/*
 * A geometry object with a single coordinate, whose reference comes from the base class.
 */
#pragma once
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Point : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  XYZ get_Coord() const;
  Ref<DB::Reference> get_Reference() const { return reference(); }
};

}  // namespace Vantrel::Tarsil::DB
