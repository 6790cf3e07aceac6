#pragma once
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class EdgeArray;
class FaceArray;

class Solid : public GeometryObject {
public:
  using GeometryObject::GeometryObject;
  Ref<FaceArray> get_Faces() const;
  Ref<EdgeArray> get_Edges() const;  // each once
  double get_SurfaceArea() const;
  double get_Volume() const;
  XYZ ComputeCentroid() const;
};

}  // namespace Vantrel::Tarsil::DB
