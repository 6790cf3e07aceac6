#pragma once
#include <vector>
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Outline;
class Transform;

class PolyLine : public GeometryObject {  // straight from point to point
public:
  using GeometryObject::GeometryObject;
  static Ref<PolyLine> Create(const std::vector<XYZ>& coordinates);
  int get_NumberOfCoordinates() const;
  XYZ GetCoordinate(int index) const;
  std::vector<XYZ> GetCoordinates() const;
  XYZ Evaluate(double param) const;  // at a share, from 0 to 1, of its length
  Ref<Outline> GetOutline() const;
  Ref<PolyLine> GetTransformed(const Ref<Transform>& transform) const;
  Ref<PolyLine> Clone() const;
};

}  // namespace Vantrel::Tarsil::DB
