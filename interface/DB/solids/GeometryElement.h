#pragma once
#include "interface/DB/geometry/GeometryObject.h"

namespace Vantrel::Tarsil::DB {

class Element;
class GeometryObjectArray;
class Transform;

class GeometryElement : public GeometryObject {  // the whole shape of an element, or of a symbol
public:
  using GeometryObject::GeometryObject;
  Ref<GeometryObjectArray> get_Objects() const;
  Ref<Material> get_MaterialElement() const;  // of all that has none of its own; null: there is none
  Ref<GeometryElement> GetTransformed(const Ref<Transform>& transform) const;  // a copy, without references
};

class GeometryInstance : public GeometryObject {  // the shape of a symbol, placed
public:
  using GeometryObject::GeometryObject;
  Ref<DB::Transform> get_Transform() const;
  Ref<Element> get_Symbol() const;
  // In the symbol's own coordinates
  Ref<GeometryElement> get_SymbolGeometry() const { return GetSymbolGeometry(); }
  Ref<GeometryElement> GetSymbolGeometry() const;
  Ref<GeometryElement> GetSymbolGeometry(const Ref<DB::Transform>& transform) const;
  // Where the instance stands
  Ref<GeometryElement> GetInstanceGeometry() const;
  Ref<GeometryElement> GetInstanceGeometry(const Ref<DB::Transform>& transform) const;
};

}  // namespace Vantrel::Tarsil::DB
