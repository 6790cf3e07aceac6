#include "interface/DB/solids/GeometryElement.h"
#include "engine/solids/graphics.h"
#include "interface/core/Geometry.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/materials/Material.h"

namespace Vantrel::Tarsil::DB {

static void requireConformal(const geo::Trf& transform) {
  if (!transform.isConformal()) throw Exceptions::ArgumentException("Transform is not conformal.", "transform");
}

// A shape made for the add-in: no reference leads to it.
static Ref<GeometryElement> copied(geo::Extract from, const geo::Rep& rep, const geo::Trf& trf) {
  from.rep = transformed(rep, trf);
  from.node = nullptr;
  from.path.clear();
  from.owned = true, from.lasting = false;
  return copyOut<GeometryElement>(from);
}

Ref<GeometryObjectArray> GeometryElement::get_Objects() const {
  return call([&] {
    const auto all = New<GeometryObjectArray>();
    for (const geo::Node& n : engine(this).rep->nodes)
      if (engine(this).wanted.shows(n)) all->Append(GeometryObject::of(engine(this).at(n)));
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}
Ref<Material> GeometryElement::get_MaterialElement() const {
  return call([&] {
    const auto& nodes = engine(this).rep->nodes;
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
    const eng::ADocument* document = engine(this).document.ptr();
    return document ? wrap<Element>(document->find(instanceOf(engine(this)).symbol)) : nullptr;
  });
}

Ref<GeometryElement> GeometryInstance::GetSymbolGeometry() const {
  return GetSymbolGeometry(Transform::get_Identity());
}
Ref<GeometryElement> GeometryInstance::GetSymbolGeometry(const Ref<DB::Transform>& transform) const {
  return call(
      [&](const geo::Trf& trf) -> Ref<GeometryElement> {
        requireConformal(trf);
        const geo::Instance& instance = instanceOf(engine(this));
        if (!instance.rep) return nullptr;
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
        return instance.rep ? copied(engine(this), *instance.rep, trf * instance.trf) : nullptr;
      },
      ARG(transform));
}

}  // namespace Vantrel::Tarsil::DB
