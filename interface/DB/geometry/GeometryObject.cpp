#include "interface/DB/geometry/GeometryObject.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/Point.h"
#include "interface/DB/geometry/PolyLine.h"
#include "interface/DB/geometry/Profile.h"
#include "interface/DB/geometry/Reference.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/solids/Edge.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/GeometryElement.h"
#include "interface/DB/solids/Mesh.h"
#include "interface/DB/solids/Solid.h"

namespace Vantrel::Tarsil::DB {

template<class P> static Ref<GeometryObject> publicOf(const geo::Extract& shape) { return copyOut<P>(shape); }
using Maker = Ref<GeometryObject> (*)(const geo::Extract&);

// In the order of the surfaces in geo::Surface and of the shapes in geo::Node.
static constexpr Maker faces[]{publicOf<PlanarFace>,   publicOf<CylindricalFace>, publicOf<ConicalFace>,
                               publicOf<RevolvedFace>, publicOf<RuledFace>,       publicOf<HermiteFace>,
                               publicOf<Face>};
static constexpr Maker nodes[]{publicOf<Solid>,    Curve::of,       publicOf<Mesh>,
                               publicOf<PolyLine>, publicOf<Point>, publicOf<GeometryInstance>,
                               publicOf<Profile>};

Ref<GeometryObject> GeometryObject::of(const geo::Extract& shape) {
  const Maker make = !shape.node       ? publicOf<GeometryElement>
                     : shape.edge >= 0 ? publicOf<Edge>
                     : shape.face >= 0 ? faces[shape.solid().surface(shape.face).index()]
                                       : nodes[shape.node->shape.index()];
  const Ref<GeometryObject> made = make(shape);
  made->set_IsReadOnlyInternal(!shape.owned);
  return made;
}

DB::Visibility GeometryObject::get_Visibility() const {
  return call([&] {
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

Ref<Material> GeometryObject::materialElement(ElementId id) const {
  return call([&]() -> Ref<Material> {
    const eng::ADocument* document = engine(this).document.ptr();
    return document ? as<Material>(wrap<Element>(document->find(id))) : nullptr;
  });
}
Ref<Reference> GeometryObject::reference() const {
  return call([&]() -> Ref<Reference> {
    const geo::Extract& own = engine(this);
    const auto found = referenceTo(own);
    return found ? New<Reference>(Owner(new geo::Pick{*found, own.document, own, geo::Trf{}})) : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
