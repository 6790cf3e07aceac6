/*
 * Finds elements and geometry from stored references, and turns references into text and back. A
 * reference is held as a pick: what elements store, together with the document, the shape found
 * and a transform. The search itself is in present(), which pickOf() runs when it makes a pick and
 * get_GeometryObject runs again for shapes marked as lasting. The pick holds its document weakly,
 * so methods that read it from there first check that it still exists.
 */
#include "interface/DB/geometry/Reference.h"
#include "engine/links/LinkedModel.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/geometry/GeometryObject.h"
#include "interface/DB/geometry/Transform.h"

namespace Vantrel::Tarsil::DB {

using Exceptions::InapplicableDataException;

// The whole element, or what is found where the reference leads.
static std::optional<geo::Extract> present(const geo::Reference& r, eng::ADocument& document) {
  const eng::Target target = eng::follow(document, r);
  // Without a name in the reference, or without its element, no shape is found and the result is
  // empty.
  auto found = target.element && r.name ? geo::locate(target.element->getGeometry(), target.within) : std::nullopt;
  if (!found) return {};
  found->path = r.path;
  found->wanted.references = true;
  found->document = WeakPointer(&document);
  return *found;
}

static Owner<geo::Pick> pickOf(const geo::Reference& r, eng::ADocument& document) {
  // The transform starts as the identity rather than empty, so get_Transform has an answer for
  // picks made here.
  return Owner(new geo::Pick{r, WeakPointer(&document), present(r, document), geo::Trf{}});
}

Reference::Reference(const Ref<DB::Element>& element)
    : Owning(callChecked(
          [](const eng::Element& e) {
            return pickOf({{e.id()}, {}}, e.document());
          },
          ARG(element))) {}
Ref<DB::GeometryObject> Reference::presentIn(eng::ADocument& document) const {
  return call([&] {
    const auto found = present(native(), document);
    return found ? DB::GeometryObject::of(*found) : nullptr;
  });
}
const Reference::Engine& Reference::usedIn(const eng::ADocument& document, const char* argName) const {
  // Taken outside the lambda and handed to both the exception and call, so that both report the
  // same place.
  const SourceLocation member = FunctionId::ofMember();
  const auto read = [&]() -> const Engine& {
    const eng::ADocument* own = native().document.ptr();
    // Only a reference known to belong to another document is refused; one whose document is not
    // set or no longer exists passes.
    if (own && own != &document)
      throw Exceptions::ArgumentException("The reference belongs to another document.", argName, member);
    return native();
  };
  return call(read, member);
}
Ref<Reference> Reference::of(const Engine& reference, eng::ADocument& document) {
  return New<Reference>(pickOf(reference, document));
}

Ref<DB::Element> Reference::get_Element() const {
  return call([&] {
    const eng::ADocument* document = native().document.ptr();
    if (!document)
      throw InapplicableDataException(
          "Reference cannot grant access to Element.  Use Document.GetElement(Reference) instead.");
    return wrap<DB::Element>(document->find(get_ElementId()));
  });
}
DB::ElementId Reference::get_ElementId() const {
  // The path begins with the element itself; an empty path gives a default id.
  return call([&] { return native().path.empty() ? DB::ElementId() : native().path[0]; });
}

Ref<DB::GeometryObject> Reference::get_GeometryObject() const {
  return call([&]() -> Ref<DB::GeometryObject> {
    geo::Pick& pick = native();
    // A lasting shape is searched for anew on each call, so that it follows changes in the model,
    // and this const method writes the result back into the pick. A document that no longer exists
    // counts as finding nothing.
    if (pick.shape && pick.shape->lasting) {
      eng::ADocument* document = pick.document.ptr();
      pick.shape = document ? present(pick, *document) : std::nullopt;
      if (!pick.shape)
        throw Exceptions::InvalidOperationException(
            "Unable to refresh geometry object for this Reference.  This may be because the geometry object referred "
            "to no longer exists in the current Tarsil geometry.");
    }
    return pick.shape ? DB::GeometryObject::of(*pick.shape) : nullptr;
  });
}

Ref<DB::Transform> Reference::get_Transform() const {
  return call([&] {
    if (!native().trf) throw InapplicableDataException("Reference cannot grant access to Transform.  ");
    return copyOut<DB::Transform>(*native().trf);
  });
}

DB::ElementReferenceType Reference::get_ElementReferenceType() const {
  return call([&] {
    using enum DB::ElementReferenceType;
    const geo::Pick& pick = native();
    // Without a name there is no face or edge to judge by, so the path decides: more than one id
    // means an instance, a single id means none.
    if (!pick.name) return pick.path.size() > 1 ? REFERENCE_TYPE_INSTANCE : REFERENCE_TYPE_NONE;
    // A face whose role is that of a curve counts as a line, along with the edges; whatever else
    // has a name is a surface.
    const bool isLine = pick.name->isEdge() || pick.name->face.role == geo::Role::curve;
    return isLine ? REFERENCE_TYPE_LINEAR : REFERENCE_TYPE_SURFACE;
  });
}
XYZ Reference::get_GlobalPoint() const {
  return call([&] { return native().point ? geo::toXYZ(*native().point) : XYZ(nullptr); });
}
UV Reference::get_UVPoint() const {
  return call([&] {
    // For a line the result is null even if the pick carries a uv.
    const bool isFace = get_ElementReferenceType() == DB::ElementReferenceType::REFERENCE_TYPE_SURFACE;
    return isFace && native().uv ? UV(native().uv->u, native().uv->v) : UV(nullptr);
  });
}
double Reference::get_ProximityParameter() const {
  return call([&] { return native().proximity; });
}

String Reference::ConvertToStableRepresentation(const Ref<Document>& document) const {
  return call(
      [&](const eng::ADocument& d) {
        const geo::Pick& pick = native();
        if (const eng::ADocument* own = pick.document.ptr(); own && own != &d)
          throw Exceptions::ArgumentException("The element belongs to another document.", "document");
        // The text is written with the stable ids of the given document, and
        // ParseFromStableRepresentation reads it with those of the document it is given.
        return String(toText(pick, eng::stableIds(d)));
      },
      ARG(document));
}
Ref<Reference> Reference::ParseFromStableRepresentation(const Ref<Document>& document, const String& representation) {
  return call(
      [&](const eng::ADocument& d, const std::string& text) {
        const auto reference = geo::fromText(text, eng::stableIds(d));
        if (!reference)
          throw Exceptions::ArgumentException("The text names nothing in this document.", "representation");
        // Fills in the stored reference alone, without the document, shape and transform that
        // pickOf would add.
        return New<Reference>(Owner(new geo::Pick{*reference}));
      },
      ARG(document), ARG(representation));
}

double ReferenceWithContext::get_Proximity() const { return get<&geo::Pick::proximity>(this); }
Ref<Reference> ReferenceWithContext::GetReference() const {
  // Copies the whole pick, so the reference keeps the point, proximity and transform along with
  // the path.
  return call([&] { return New<Reference>(Owner(new geo::Pick(engine(this)))); });
}
Ref<Transform> ReferenceWithContext::GetInstanceTransform() const {
  // Without a transform this gives the identity, where Reference::get_Transform throws.
  return call([&] { return copyOut<Transform>(engine(this).trf.value_or(geo::Trf())); });
}

// --- where references are given

Ref<GeometryObject> Element::GetGeometryObjectFromReference(const Ref<Reference>& reference) const {
  return call(
      [&](auto&) {
        // The ids are compared first: a reference to another element gives null, and only a match
        // is searched for in this element's document.
        return reference->get_ElementId() == get_Id() ? reference->presentIn(engine(this).document()) : nullptr;
      },
      ARG(reference));
}
Ref<DB::Element> Document::GetElement(const Ref<DB::Reference>& reference) const {
  // Works from the id alone, so the reference needs no document of its own.
  return call([&](auto&) { return get_Element(reference->get_ElementId()); }, ARG(reference));
}

}  // namespace Vantrel::Tarsil::DB
