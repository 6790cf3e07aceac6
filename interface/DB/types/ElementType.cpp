/*
 * Lets add-ins rename, duplicate and preview element types, and ask for or change the type of
 * elements, one by one or as a list. Which types fit is decided by the engine's getValidTypes and
 * isValidType; assigning a type runs inside change, and duplicating inside attempt, whose outcome
 * is turned into exceptions. The forms for one element work on the object itself, those for lists
 * take a document and ids. Results come back as wrappers, ids or null where there is nothing to
 * give.
 */
#include "interface/DB/types/ElementType.h"
#include "engine/document/names.h"
#include "engine/drawing/preview.h"
#include "engine/types/ElementType.h"
#include "engine/types/Instance.h"
#include "interface/core/Call.h"
#include "interface/core/elements.h"
#include "interface/core/Geometry.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/geometry/Transform.h"
#include "interface/DB/styles/Color.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

Ref<DB::Color> Bitmap::GetPixel(int x, int y) const {
  return call([&] {
    if (x < 0 || x >= size_.Width) throw Exceptions::ArgumentOutOfRangeException("x", "The picture ends before it.");
    if (y < 0 || y >= size_.Height) throw Exceptions::ArgumentOutOfRangeException("y", "The picture ends before it.");
    // The checks above rule out negative values before the conversion. Widening each factor first
    // keeps the product from overflowing int in a large picture.
    return New<DB::Color>(pixels_[std::size_t(y) * std::size_t(size_.Width) + std::size_t(x)]);
  });
}

// --- ElementType

void ElementType::set_Name(const String& name) {
  // The name does not pass through ARG here, so null is caught by hand before the text is
  // examined. What gets stored is the trimmed name.
  call([&] {
    if (name.IsNull() || eng::hasProhibitedChars(name)) throw ArgumentException("", "");
    engine(this).reName(eng::trimmed(name));
  });
}

Ref<ElementType> ElementType::Duplicate(const String& name) const {
  return call(
      [&](const std::string& given) {
        const eng::ElementType& type = engine(this);
        eng::ADocument& document = type.document();
        const std::string trimmed = eng::trimmed(given);
        // The checks run on the trimmed name, the same one the copy is created with, so added
        // blanks do not get a taken name through. The type's own name is refused explicitly.
        if (eng::hasProhibitedChars(trimmed) || trimmed == type.getName() || !eng::isNameFree(type, trimmed))
          throw ArgumentException("", "");
        // Filled inside the attempt and used only once both failed outcomes have thrown. The new
        // type is then looked up by this id, not kept as a pointer from within the attempt.
        ElementId made;
        const Outcome outcome = attempt(document, [&] { made = type.createIdenticalAndAddNamed(document, trimmed); });
        if (outcome == Outcome::Refused) throw ApplicationException("");
        if (outcome == Outcome::NotRenewed) throw ArgumentException("", "");
        return wrap<ElementType>(document.find(made));
      },
      ARG(name));
}

Ref<Bitmap> ElementType::GetPreviewImage(DB::Size size) const {
  return call([&]() -> Ref<Bitmap> {
    if (size.Width <= 0 || size.Height <= 0)
      throw ArgumentException("The width and height of the size must be greater than zero.", "size");
    const eng::geo::RepPtr sample = engine(this).getSample();
    // Null has two causes: the type has no sample, or nothing could be drawn from it. The pixels
    // are moved into the bitmap, which spares a copy.
    auto picture = sample ? eng::drawPreview(*sample, size.Width, size.Height) : std::nullopt;
    return picture ? New<Bitmap>(size, std::move(picture->pixels)) : nullptr;
  });
}

bool ElementType::IsSimilarType(ElementId typeId) const {
  return call([&](ElementId id) { return engine(this).isSimilarType(id); }, ARG(typeId));
}
std::vector<ElementId> ElementType::GetSimilarTypes() const { return get<&eng::ElementType::getSimilarTypes>(this); }

// --- the type of an element

Ref<ElementType> Element::get_ObjectType() const { return ref<ElementType, &eng::Element::typeId>(this); }
// An element that is no type itself is looked up through its typeId; callers must expect null when
// that finds nothing.
static const eng::ElementType* kindOf(const eng::Element& e) {  // a type is of its own kind
  const auto* type = eng::cast<eng::ElementType>(&e);
  return type ? type : e.document().find<eng::ElementType>(e.typeId);
}
Ref<ElementSet> Element::get_SimilarObjectTypes() const {
  return call([&]() -> Ref<ElementSet> {
    const eng::ElementType* kind = kindOf(engine(this));
    // Without a kind the answer is null, not an empty set.
    return kind ? list<ElementSet, Element>(kind->document(), kind->getSimilarTypes(), false) : nullptr;
  });
}
void Element::set_ObjectType(const Ref<ElementType>& newSymbol) {
  call(
      this,
      [&](const eng::ElementType& type) {
        // Asked before change begins, so an unsuitable type is refused with the model untouched.
        if (!eng::isValidType(engine(this), type.id())) throw ArgumentException("", "");
        change(this, [&] { eng::changeTypeId(engine(this), type.id()); });
      },
      ARG(newSymbol));
}

bool Element::CanHaveTypeAssigned() const {
  return call([&] { return !eng::getValidTypes(engine(this)).empty(); });
}
bool Element::CanHaveTypeAssigned(const Ref<DB::Document>& document, const std::vector<ElementId>& elementIds) {
  return call([](eng::ADocument& d, auto& ids) { return !eng::getValidTypes(d, ids).empty(); }, ARG(document),
              ARG(elementIds));
}
bool Element::IsValidType(ElementId typeId) const {
  return call([&](ElementId id) { return eng::isValidType(engine(this), id); }, ARG(typeId));
}
bool Element::IsValidType(const Ref<DB::Document>& document, const std::vector<ElementId>& elementIds,
                          ElementId typeId) {
  return call(
      [](eng::ADocument& d, auto& ids, ElementId id) {
        // The ids are judged together: the type has to be among those the engine gives for the
        // whole list.
        const auto valid = eng::getValidTypes(d, ids);
        return std::find(valid.begin(), valid.end(), id) != valid.end();
      },
      ARG(document), ARG(elementIds), ARG(typeId));
}
std::vector<ElementId> Element::GetValidTypes() const {
  return call([&] { return eng::getValidTypes(engine(this)); });
}
std::vector<ElementId> Element::GetValidTypes(const Ref<DB::Document>& document,
                                              const std::vector<ElementId>& elementIds) {
  return call([](eng::ADocument& d, auto& ids) { return eng::getValidTypes(d, ids); }, ARG(document), ARG(elementIds));
}
ElementId Element::ChangeTypeId(ElementId typeId) {
  return call(
      [&](ElementId id) {
        change(this, [&] { eng::changeTypeId(engine(this), id); });
        // A default id is returned after every successful change, so it tells the caller nothing
        // about the element.
        return ElementId();
      },
      ARG(typeId));
}
std::map<ElementId, ElementId> Element::ChangeTypeId(const Ref<DB::Document>& document,
                                                     const std::vector<ElementId>& elementIds, ElementId typeId) {
  return call(
      [](eng::ADocument& d, auto& ids, ElementId id) {
        // All ids are checked before the first element changes. The loop below dereferences what
        // find gives without asking, so it relies on this.
        requireFound(d, {ids.begin(), ids.end()}, "elementIds");
        // One change spans the whole loop, not one for each element.
        change(d, [&] {
          for (ElementId e : ids) eng::changeTypeId(*d.find(e), id);
        });
        // Empty however many elements were changed.
        return std::map<ElementId, ElementId>();
      },
      ARG(document), ARG(elementIds), ARG(typeId));
}

// --- Instance

Ref<Transform> Instance::GetTransform() const { return ref<Transform, &eng::Instance::getTrf>(this); }
Ref<Transform> Instance::GetTotalTransform() const { return ref<Transform, &eng::Instance::getTotalTrf>(this); }

}  // namespace Vantrel::Tarsil::DB
