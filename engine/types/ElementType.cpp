/*
 * Decides which types an element may have and changes it from one to another. The rule is
 * isSimilarTo, which a class of types may override; the lists, the checks and changeTypeId are
 * built on it. Elements that are given their type are the exception: they accept only the one they
 * have.
 */
#include "engine/types/ElementType.h"
#include "engine/document/names.h"
#include "runtime/terms/Vocabulary.h"

namespace Vantrel::Engine {

std::string ElementType::getFamilyName() const {
  const auto* category = infoOf(BuiltInCategory(getCategoryId().get_IntegerValue()));
  return category ? category->label : "";
}

bool ElementType::isSimilarTo(const ElementType& other) const {
  // Compares addresses, so both have to name the very same runtime class.
  return &getKindred() == &other.getKindred() && getCategoryId() == other.getCategoryId();
}

void ElementType::applyTo(const Element& e) const { e.document().edit(e)->typeId = id(); }

bool ElementType::isSimilarType(ElementId typeId) const {
  const auto* other = document().find<ElementType>(typeId);
  return other && isSimilarTo(*other);
}

std::vector<ElementId> ElementType::getSimilarTypes() const {
  std::vector<ElementId> similar;
  document().elements().each(getKindred(), [&](const Element& e) {
    // The cast holds only while getKindred names ElementType or a class below it.
    if (isSimilarTo(static_cast<const ElementType&>(e))) similar.push_back(e.id());
  });
  return similar;
}

ElementId ElementType::createIdenticalAndAddNamed(ADocument& document, const std::string& newName) const {
  // One id goes in, so the copy is the first of the result. Only the copy is renamed.
  const ElementId made = document.copy({id()})[0];
  document.edit(document.at<ElementType>(made))->name = newName;
  return made;
}

void ElementType::reName(const std::string& newName) const {
  if (!isNameFree(*this, newName)) throw ArgumentException("Name must be unique.", "name");
  assignName(*this, newName);
}

// A part has the type that its whole gives it.
static bool isGivenItsType(const Element& e) {  // nobody chooses it
  return e.getNeeded() == Needed::ByItsWhole || !e.isParameterModifiable(BuiltInParameter::ELEM_TYPE_PARAM);
}

std::vector<ElementId> getValidTypes(const Element& e) {
  const auto* type = e.document().find<ElementType>(e.typeId);
  // Without a type the list is empty; with a given type it holds that one alone.
  if (type && isGivenItsType(e)) return {type->id()};
  return type ? type->getSimilarTypes() : std::vector<ElementId>();
}

std::vector<ElementId> getValidTypes(const ADocument& document, const kvx::set<ElementId>& elementIds) {
  std::vector<ElementId> shared;
  bool first = true;
  for (ElementId id : elementIds) {
    const Element* e = document.find(id);
    if (!e)
      throw ArgumentException("The document has no element " + std::to_string(id.get_IntegerValue()) + ".",
                              "elementIds");
    // The first element supplies the list and each further one strikes out what it cannot have: A,
    // B, C and then an element that accepts B and C leave B, C. No elements give an empty list.
    if (std::exchange(first, false)) shared = getValidTypes(*e);
    else std::erase_if(shared, [&](ElementId type) { return !isValidType(*e, type); });
  }
  return shared;
}

bool isValidType(const Element& e, ElementId typeId) {
  const auto* type = e.document().find<ElementType>(e.typeId);
  const auto* other = e.document().find<ElementType>(typeId);
  // An id that names no type gives null here and so never equals the type.
  if (type && isGivenItsType(e)) return type == other;
  // One direction is enough, so this may accept a type that getSimilarTypes does not list.
  return type && other && (type->isSimilarTo(*other) || other->isSimilarTo(*type));  // there is a way back
}

void changeTypeId(const Element& e, ElementId typeId) {
  if (!isValidType(e, typeId)) throw ArgumentException("The type is not valid for this element.", "typeId");
  // Nothing is edited when the type stays the same. A valid id was found as a type just before, so
  // at finds it too.
  if (!(e.typeId == typeId)) e.document().at<ElementType>(typeId).applyTo(e);
}

}  // namespace Vantrel::Engine
