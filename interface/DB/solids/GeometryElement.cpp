/*
 * Hands the engine's shapes to add-ins as public objects. Element::get_Geometry builds an Extract
 * from the element's shape, the options, the reference path and a weak pointer to the document,
 * and every part read later is narrowed from such an Extract. GeometryObject::of then picks the
 * public class from the node, face or edge that the Extract points at. Shapes that are moved on
 * request pass through copied, which cuts the reference path. In Options, a view and a detail
 * level of its own shut each other out, so whichever is set first decides.
 */
#include "interface/DB/solids/GeometryElement.h"
#include "engine/solids/extent.h"
#include "engine/solids/graphics.h"
#include "engine/views/DBView.h"
#include "engine/views/shapeFor.h"
#include "interface/core/Call.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Boxes.h"
#include "interface/DB/geometry/Curve.h"
#include "interface/DB/geometry/CurveLoop.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/materials/Material.h"
#include "interface/DB/solids/Face.h"
#include "interface/DB/solids/Solid.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB {

using Wanted = eng::geo::Wanted;

Options::Options() : Owning(Owner(new Wanted)) {}
// The view and the mark of a set level come along with the engine's settings, so a copy refuses
// the same later calls as its source.
Options::Options(const Ref<Options>& pOptions) : Owning(make<Wanted>(ARG(pOptions))) {
  view_ = pOptions->view_;
  levelIsSet_ = pOptions->levelIsSet_;
}

// With a view, the level is read from it at each call, so a later change to the view shows here at
// once. The stored level counts only without a view.
DetailLevels Options::get_DetailLevel() const {
  return view_ ? get<&eng::DBView::detailLevel>(view_.ptr()) : get<&Wanted::level>(this);
}
void Options::set_DetailLevel(DetailLevels detailLevel) {
  call([&] {
    if (!isMember(detailLevel)) throw Exceptions::ArgumentOutOfRangeException("detailLevel", "");
    if (view_)
      throw Exceptions::InvalidOperationException(
          "View is already set. When View is set the detail level of the view is used.");
    engine(this).level = detailLevel;
    // Set even if the level equals the one already held; from then on set_View refuses.
    levelIsSet_ = true;
  });
}
void Options::set_View(const Ref<DB::View>& view) {
  call([&] {
    // The mark is tested, not the view, so even a null view is refused once a level is set.
    // Without a level, null takes the view away again.
    if (levelIsSet_)
      throw Exceptions::InvalidOperationException(
          "DetailLevel is already set. When DetailLevel is set view-specific geometry can't be extracted.");
    view_ = view;
  });
}
bool Options::get_ComputeReferences() const { return get<&Wanted::references>(this); }
void Options::set_ComputeReferences(bool computeReferences) {
  set<&eng::geo::Wanted::references>(this, ARG(computeReferences));
}
bool Options::get_IncludeNonVisibleObjects() const { return get<&Wanted::invisible>(this); }
void Options::set_IncludeNonVisibleObjects(bool includeNonVisibleObjects) {
  set<&eng::geo::Wanted::invisible>(this, ARG(includeNonVisibleObjects));
}

// --- GeometryElement

static void requireConformal(const geo::Trf& transform) {
  // A transform that stretches one axis only, such as BasisX (2, 0, 0) beside two unit axes, is
  // refused.
  if (!transform.isConformal()) throw Exceptions::ArgumentException("Transform is not conformal.", "transform");
}

// A shape made for the add-in: no reference leads to it.
static Ref<GeometryElement> copied(geo::Extract from, const geo::Rep& rep, const geo::Trf& trf) {
  // The Extract came by value, so the caller's own stays as it was. Without a node it stands for a
  // whole shape, which GeometryObject::of would turn into a GeometryElement.
  from.rep = transformed(rep, trf);
  from.node = nullptr;
  from.path.clear();
  from.owned = true, from.lasting = false;
  return copyOut<GeometryElement>(from);
}

Ref<GeometryObjectArray> GeometryElement::get_Objects() const {
  return call([&] {
    const auto all = New<GeometryObjectArray>();
    // Each entry is this Extract narrowed to one node, so document, path and wanted settings go
    // down with it. Nodes that the settings don't show are left out.
    for (const geo::Node& n : engine(this).rep->nodes)
      if (engine(this).wanted.shows(n)) all->Append(GeometryObject::of(engine(this).at(n)));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
Ref<Material> GeometryElement::get_MaterialElement() const {
  return call([&] {
    const auto& nodes = engine(this).rep->nodes;
    // The first node's material answers for the whole shape; a shape without nodes asks with a
    // default id.
    return materialElement(nodes.empty() ? ElementId() : nodes[0].material);
  });
}
Ref<GeometryElement> GeometryElement::GetTransformed(const Ref<Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) {
        requireConformal(trf);
        return copied(engine(this), *engine(this).rep, trf);
      },
      ARG(transform));
}

static const geo::Instance& instanceOf(const geo::Extract& shape) { return shape.as<geo::Instance>(); }

Ref<DB::Transform> GeometryInstance::get_Transform() const {
  return call([&] { return copyOut<DB::Transform>(instanceOf(engine(this)).trf); });
}
Ref<Element> GeometryInstance::get_Symbol() const {
  return call([&]() -> Ref<Element> {
    // The pointer is weak: once the document is gone the answer is null.
    const eng::ADocument* document = engine(this).document.ptr();
    return document ? wrap<Element>(document->find(instanceOf(engine(this)).symbol)) : nullptr;
  });
}

Ref<GeometryElement> GeometryInstance::GetSymbolGeometry() const {
  // The identity takes the branch below that keeps references.
  return GetSymbolGeometry(Transform::get_Identity());
}
Ref<GeometryElement> GeometryInstance::GetSymbolGeometry(const Ref<DB::Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) -> Ref<GeometryElement> {
        requireConformal(trf);
        const geo::Instance& instance = instanceOf(engine(this));
        if (!instance.rep) return nullptr;
        // Only a transform close to the identity keeps the path. Any other yields a moved copy,
        // whose faces no longer match the symbol's place, and so has no references.
        if (!trf.isNear({})) return copied(engine(this), *instance.rep, trf);
        return copyOut<GeometryElement>(engine(this).into(instance));  // references lead through this instance
      },
      ARG(transform));
}

Ref<GeometryElement> GeometryInstance::GetInstanceGeometry() const {
  return GetInstanceGeometry(Transform::get_Identity());
}
Ref<GeometryElement> GeometryInstance::GetInstanceGeometry(const Ref<DB::Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) -> Ref<GeometryElement> {
        requireConformal(trf);
        const geo::Instance& instance = instanceOf(engine(this));
        // Goes through copied even for the identity, so unlike GetSymbolGeometry() this gives no
        // references.
        return instance.rep ? copied(engine(this), *instance.rep, trf * instance.trf) : nullptr;
      },
      ARG(transform));
}

// --- the shape of an element

Ref<GeometryElement> Element::get_Geometry(const Ref<Options>& options) const {
  return call(
      [&](const eng::geo::Wanted& wanted) {
        options->set_IsReadOnlyInternal(true);
        const Ref<View> view = options->get_View();
        const auto shown = [&](const eng::DBView& v) { return v.shows(engine(this)); };
        // A hidden element gives null, unless invisible objects are wanted too. Without a view
        // nothing counts as hidden here.
        if (view && !wanted.invisible && !call(this, shown, ARG(view))) return Ref<GeometryElement>();
        const eng::ShapeFor seen = eng::shapeFor(engine(this), view ? &engine(view) : nullptr);
        eng::geo::Extract shape{seen.rep, {}};
        shape.lasting = seen.isOwn;
        // The path starts at this element. Left empty, the faces and edges of the shape give null
        // as their reference.
        if (wanted.references) shape.path = {get_Id()};
        shape.wanted = wanted;
        // Must follow the line above: the copied settings hold the stored level, while the options
        // answer with the view's level if there is one.
        shape.wanted.level = options->get_DetailLevel();
        shape.document = WeakPointer(&engine(this).document());
        return shape.rep ? New<GeometryElement>(Owner(new eng::geo::Extract(shape))) : nullptr;
      },
      ARG(options));
}
Ref<BoundingBoxXYZ> Element::get_BoundingBox(const Ref<View>& view) const {
  return call([&]() -> Ref<BoundingBoxXYZ> {
    const eng::ShapeFor seen = view ? eng::shapeFor(engine(this), &engine(view)) : eng::ShapeFor();
    eng::geo::Extent around;
    // The element's own extent serves only while its own shape is shown; otherwise the box is
    // gathered from the shape made for the view. An empty box becomes null.
    if (seen.isOwn) around = engine(this).getExtent();
    else around.add(*seen.rep);
    return around.isEmpty() ? nullptr : BoundingBoxXYZ::of({{}, around.min, around.max});
  });
}
std::vector<ElementId> Element::GetGeneratingElementIds(const Ref<GeometryObject>& geometryObject) const {
  return call(
      [&](const eng::geo::Extract& shape) {
        const ElementId own = engine(this).id();
        // Neither a face nor an edge: the whole shape comes from this element.
        if (shape.face < 0 && shape.edge < 0) return std::vector{own};
        const eng::geo::Solid& solid = shape.solid();
        kvx::set<ElementId> sources;
        const auto add = [&](int face) {
          const ElementId source = solid.origin(face).source;
          // A face that names no source was made by the element itself.
          sources.insert(source == ElementId() ? own : source);
        };
        if (shape.face >= 0) add(shape.face);
        else
          for (const int half : {0, 1}) add(solid.halves[std::size_t(2 * shape.edge + half)].face);
        return published(sources);
      },
      ARG(geometryObject));
}

// --- the public object of each kind of shape

template<class P> static Ref<GeometryObject> publicOf(const geo::Extract& shape) { return copyOut<P>(shape); }
using Maker = Ref<GeometryObject> (*)(const geo::Extract&);

// In the order of the surfaces in geo::Surface and of the shapes in geo::Node.
static constexpr Maker faces[]{publicOf<PlanarFace>,   publicOf<CylindricalFace>, publicOf<ConicalFace>,
                               publicOf<RevolvedFace>, publicOf<RuledFace>,       publicOf<HermiteFace>,
                               publicOf<Face>};
// Looked up by the index of the node's shape, so index 5 makes a GeometryInstance. A new kind of
// shape needs its entry here at the same position.
static constexpr Maker nodes[]{publicOf<Solid>,    Curve::of,       publicOf<Mesh>,
                               publicOf<PolyLine>, publicOf<Point>, publicOf<GeometryInstance>,
                               publicOf<Profile>};

Ref<GeometryObject> GeometryObject::of(const geo::Extract& shape) {
  // The order counts: without a node there is nothing to index, and an Extract with an edge is an
  // Edge even if it also names a face. The tables are reached last.
  const Maker make = !shape.node       ? publicOf<GeometryElement>
                     : shape.edge >= 0 ? publicOf<Edge>
                     : shape.face >= 0 ? faces[shape.solid().surface(shape.face).index()]
                                       : nodes[shape.node->shape.index()];
  const Ref<GeometryObject> made = make(shape);
  // Only shapes made for the add-in may be changed; those that belong to an element are read-only.
  made->set_IsReadOnlyInternal(!shape.owned);
  return made;
}

Ref<Material> GeometryObject::materialElement(ElementId id) const {
  return call([&]() -> Ref<Material> {
    const eng::ADocument* document = engine(this).document.ptr();
    // An id that leads to some other kind of element gives null as well.
    return document ? as<Material>(wrap<Element>(document->find(id))) : nullptr;
  });
}

}  // namespace Vantrel::Tarsil::DB
