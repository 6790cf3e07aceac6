/*
 * Answers what all shapes have in common from the engine extract they hold: visibility, style,
 * origin and reference. Visibility and style come from the node the extract points to, which may
 * be null.
 */
#include "interface/DB/geometry/GeometryObject.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Reference.h"

namespace Vantrel::Tarsil::DB {

DB::Visibility GeometryObject::get_Visibility() const {
  return call([&] {
    // A shape without a node counts as visible.
    const geo::Node* node = engine(this).node;
    return !node || node->visible ? DB::Visibility::Visible : DB::Visibility::Invisible;
  });
}
ElementId GeometryObject::get_GraphicsStyleId() const {
  return call([&] { return engine(this).node ? engine(this).node->style : ElementId(); });
}
bool GeometryObject::get_IsElementGeometry() const {
  return call([&] { return !engine(this).owned; });
}

Ref<Reference> GeometryObject::reference() const {
  return call([&]() -> Ref<Reference> {
    const geo::Extract& own = engine(this);
    const auto found = referenceTo(own);
    eng::ADocument* const document = own.document.ptr();
    if (found && document && !own.lasting && !own.owned) {  // a view shows it so: perhaps the element has no such face
      // A found reference that has a name is given out only if its lasting form still leads to a
      // shape; otherwise the caller gets null.
      const Ref<Reference> lasting = Reference::of(*found, *document);
      return !found->name || lasting->native().shape ? lasting : nullptr;
    }
    return found ? New<Reference>(Owner(new geo::Pick{*found, own.document, own, geo::Trf{}})) : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
