/*
 * Finds, makes and copies materials by name and guards changes to their values. The structural and
 * the thermal aspect can each be linked to a property set: setAspect stores only the link, and
 * regenerate copies the set's values into the material. While a linked set exists, its values
 * can't be changed here.
 */
#include "engine/materials/MaterialElem.h"
#include "engine/document/ADocument.h"
#include "engine/document/findNamed.h"
#include "engine/document/names.h"

namespace Vantrel::Engine {

const MaterialElem* MaterialElem::find(const ADocument& document, const std::string& name) {
  return static_cast<const MaterialElem*>(findNamed(document, classOf<MaterialElem>(), name));
}

void MaterialElem::requireNewName(const ADocument& document, const std::string& name) {
  // isNameFree asks an element, so a sample stands in for the material to come.
  const Owner<Element> made = const_cast<ADocument&>(document).sample(classOf<MaterialElem>());
  if (trimmed(name).empty() || hasProhibitedChars(name) || !isNameFree(*made, name)) throw ArgumentException("", "");
}

ElementId MaterialElem::create(ADocument& document, const std::string& name, MaterialType type) {
  // Checked before adding, so a bad name leaves no material behind.
  requireNewName(document, name);
  const Edit<MaterialElem> made = document.add<MaterialElem>();
  made->name = name;
  made->materialType = type;
  return made->id();
}

ElementId MaterialElem::duplicate(const MaterialElem& material, const std::string& name) {
  ADocument& document = material.document();
  requireNewName(document, name);
  const ElementId made = document.copy({material.id()})[0];
  document.edit(document.at<MaterialElem>(made))->name = name;
  return made;
}

void MaterialElem::setSmoothness(float val) {
  // Put as a negation so that NaN is refused as well.
  if (!(val >= 0 && val <= 1)) throw ArgumentException("The smoothness must lie between 0 and 1.", "val");
  smoothness = val;
}

void MaterialElem::setBehavior(MaterialBehaviourType value) {
  if (value != MaterialBehaviourType::Isotropic && value != MaterialBehaviourType::Orthotropic)
    throw ArgumentException("", "");
  // With a set there, regenerate would overwrite the value.
  if (document().find(structuralSetId))
    throw InvalidOperationException("A property set says how the material behaves.");
  behavior = value;
  spread();
}

// --- aspects

ElementId MaterialElem::getPropertySetId(MaterialAspect aspect) const {
  return aspect == MaterialAspect::Structural ? structuralSetId : thermalSetId;
}
void MaterialElem::setAspect(MaterialAspect aspect, ElementId propertySetId) {
  (aspect == MaterialAspect::Structural ? structuralSetId : thermalSetId) = propertySetId;
}
void MaterialElem::clearAspect(MaterialAspect aspect) {
  // The link goes first: were it kept, regenerate would bring the set's values back.
  setAspect(aspect, {});
  const Owner<Element> fresh = document().sample(classOf<MaterialElem>());
  take(aspect, static_cast<const MaterialElem&>(*fresh));
}

bool MaterialElem::isParameterModifiable(ElementId id) const {
  const std::optional<MaterialAspect> aspect = aspectOf(id);
  // A link whose set is no longer in the document doesn't lock the values.
  return !aspect || (!isAcross(id) && !document().find(getPropertySetId(*aspect)));
}

// Edits the material only where it differs from its set, so regenerating again changes nothing
// more.
void MaterialElem::regenerate(ADocument& document) const {
  for (const MaterialAspect aspect : {MaterialAspect::Structural, MaterialAspect::Thermal})
    if (const auto* set = document.find<PropertySetElement>(getPropertySetId(aspect)); set && !isLike(aspect, *set))
      document.edit(*this)->take(aspect, *set);
  // Runs last, so that it meets the values just taken.
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
