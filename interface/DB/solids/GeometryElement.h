// The shape of an element or a symbol as a whole, and how an add-in wants to see it.
#pragma once
#include "interface/core/Held.h"
#include "interface/DB/geometry/GeometryObject.h"
#include "runtime/enumerations/Shapes.h"

namespace Vantrel::Engine::geo {
struct Wanted;
}
namespace Vantrel::Tarsil::DB {

class Element;
class GeometryObjectArray;
class Transform;
class View;

// What an add-in wants to see when it takes an element's shape.
class Options : public Owning<Vantrel::Engine::geo::Wanted, APIObject> {
  Ref<DB::View> view_;
  bool levelIsSet_ = false;
public:
  Options();
  explicit Options(const Ref<Options>& pOptions);  // a copy
  DetailLevels get_DetailLevel() const;            // at first Medium; with a view, that of the view
  void set_DetailLevel(DetailLevels detailLevel);
  Ref<DB::View> get_View() const { return view_; }
  void set_View(const Ref<DB::View>& view);  // shows elements as this view does; excludes a detail level
  bool get_ComputeReferences() const;
  void set_ComputeReferences(bool computeReferences);  // needed to name its faces and edges later
  bool get_IncludeNonVisibleObjects() const;
  void set_IncludeNonVisibleObjects(bool includeNonVisibleObjects);
};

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
