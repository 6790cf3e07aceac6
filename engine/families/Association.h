// A parameter of an element follows one of the family: the end of an extrusion, a material, whether something is seen.
#pragma once
#include "engine/elements/Element.h"

namespace Vantrel::Engine {

class Association : public ElementClass<Association, InternalElement> {
public:
  FIELD(ElementId, elementId, {}, Link::DiesWith);
  FIELD(ElementId, propertyId, {}, Link::Needs);      // of the element
  FIELD(ElementId, parameterId, {}, Link::DiesWith);  // of the family
  FIELD(ElementId, settingsId, {}, Link::DiesWith);   // of the document, which tell the current type

  static const Association* find(const Element& e, ElementId propertyId);  // null: it has a value of its own
  static void create(const Element& e, ElementId propertyId, ElementId parameterId);
  void regenerate(ADocument& document) const override;
};

}  // namespace Vantrel::Engine
