#pragma once
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class CurveArray;
class Transform;

class Profile : public GeometryObject {  // curves, and perhaps the area that they enclose
public:
  using GeometryObject::GeometryObject;
  bool get_Filled() const;
  void set_Filled(bool filled);
  Ref<CurveArray> get_Curves() const;
  Ref<Profile> get_Transformed(const Ref<DB::Transform>& transform) const;
  Ref<Profile> Clone() const;
};

}  // namespace Vantrel::Tarsil::DB
