// Base of all shapes as add-ins see them. Each object keeps the shape that it came from, also when the element has a
// new one; what shall last longer is a Reference.
#pragma once
#include "interface/core/Held.h"
#include "runtime/enumerations/Shapes.h"

namespace Vantrel::Engine::geo {
struct Extract;
}
namespace Vantrel::Tarsil::DB {

class Material;
class Reference;

class GeometryObject : public Owning<Vantrel::Engine::geo::Extract, APIObject> {
public:
  using Owning::Owning;
  static Ref<GeometryObject> of(const Engine& shape);  // its class follows from the shape

  DB::Visibility get_Visibility() const;
  ElementId get_GraphicsStyleId() const;
  bool get_IsElementGeometry() const;  // false for what add-ins made
protected:
  Ref<Material> materialElement(ElementId id) const;  // of the document that it came from
  Ref<Reference> reference() const;                   // null when none was asked for, or a twin cannot be told from it
};

}  // namespace Vantrel::Tarsil::DB
