/*
 * Defines the parameters that elements have in common, such as category, type, family, workset and
 * design option. Small functions work out each value from the element, and addCommonProperties()
 * ties them to their built-in ids in the descriptor of Element. An empty result means that the
 * element has no such value.
 */
#include "engine/elements/Properties.h"
#include "engine/parameters/parameters.h"
#include "engine/types/ElementType.h"
#include "engine/worksets/worksets.h"

namespace Vantrel::Engine {

static const ElementType* typeOf(const Element& e) {
  // Null for a type itself, which keeps type and family ids off types, and null when the id leads
  // to no type.
  return cast<ElementType>(&e) ? nullptr : e.document().find<ElementType>(e.typeId);
}
template<class T> using Maybe = std::optional<T>;

static Maybe<ElementId> categoryOf(const Element& e) {
  const ElementId id = e.getCategoryId();
  return id == ElementId() ? Maybe<ElementId>() : id;
}
static int worksetOf(const Element& e) { return getWorksetId(e).get_IntegerValue(); }
static void setWorkset(Element& e, int id) { setWorksetId(e, WorksetId(id)); }

// Types belong to all options.
static Maybe<ElementId> designOptionOf(const Element& e) {
  // Elements without a category get none either.
  return categoryOf(e) && !cast<ElementType>(&e) ? Maybe<ElementId>(e.designOptionId) : Maybe<ElementId>();
}

static Maybe<ElementId> typeIdOf(const Element& e) {
  // Asks for the type and not just for its id, so an id that finds no type gives no value.
  return typeOf(e) ? Maybe<ElementId>(e.typeId) : Maybe<ElementId>();
}
// Goes through changeTypeId() instead of writing the field directly.
static void setTypeId(Element& e, ElementId typeId) { changeTypeId(e, typeId); }

static Maybe<ElementId> familyOf(const Element& e) {
  const ElementType* type = typeOf(e);
  return type ? Maybe<ElementId>(type->getFamilyId()) : Maybe<ElementId>();
}

// --- names, also of the type itself

template<class F> static Maybe<std::string> nameBy(const Element& e, F name) {
  // Unlike typeOf(), this lets a type answer for itself, so the names exist on types as well as on
  // their elements.
  const ElementType* type = cast<ElementType>(&e) ? cast<ElementType>(&e) : typeOf(e);
  return type ? Maybe<std::string>(name(*type)) : Maybe<std::string>();
}
static Maybe<std::string> familyNameOf(const Element& e) {
  return nameBy(e, [](const ElementType& t) { return t.getFamilyName(); });
}
static Maybe<std::string> typeNameOf(const Element& e) {
  return nameBy(e, [](const ElementType& t) { return t.name; });
}
static Maybe<std::string> bothNamesOf(const Element& e) {
  // Family "Door" and type "Wide" give "Door: Wide".
  return nameBy(e, [](const ElementType& t) { return t.getFamilyName() + ": " + t.name; });
}

void addCommonProperties() {
  using enum BuiltInParameter;
  std::vector<Property>& all = descriptorOf<Element>->properties;
  // The list belongs to the class, not to a document: a second call must not add everything twice.
  if (!all.empty()) return;
  Properties<Element> p(all);
  p.add<categoryOf>(ELEM_CATEGORY_PARAM);
  p.add<familyOf>(ELEM_FAMILY_PARAM, &Element::typeId);
  // The pairs with a second function can be set, here and for the workset. The others are given
  // only a way to read them.
  p.add<typeIdOf, setTypeId>(ELEM_FAMILY_AND_TYPE_PARAM, &Element::typeId);
  p.add<typeIdOf>(SYMBOL_ID_PARAM, &Element::typeId);
  p.add<familyNameOf>(ALL_MODEL_FAMILY_NAME);
  p.add<typeNameOf>(ALL_MODEL_TYPE_NAME);
  p.add<bothNamesOf>(SYMBOL_FAMILY_AND_TYPE_NAMES_PARAM);
  p.add<worksetOf, setWorkset>(ELEM_PARTITION_PARAM);
  p.add<designOptionOf>(DESIGN_OPTION_ID, &Element::designOptionId);
}

}  // namespace Vantrel::Engine
