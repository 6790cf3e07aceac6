/*
 * Lets a property of an element follow a parameter of the family by means of a link that is an
 * element itself. The link keeps ids alone, and regenerate looks up the current type through the
 * settings each time, so links stay as they are when another type becomes current.
 */
#include "engine/families/Association.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

const Association* Association::find(const Element& e, ElementId propertyId) {
  for (const Association* a : e.document().users<&Association::elementId>(e.id()))
    if (a->propertyId == propertyId) return a;
  return nullptr;
}

// Needs a document that has FamilyDocumentSettings. An earlier link of the same property is not
// looked for, and find returns the first it meets.
void Association::create(const Element& e, ElementId propertyId, ElementId parameterId) {
  const auto made = e.document().add<Association>();
  made->elementId = e.id();
  made->propertyId = propertyId;
  made->parameterId = parameterId;
  made->settingsId = e.document().only<FamilyDocumentSettings>()->id();
}

void Association::regenerate(ADocument& document) const {
  const auto* settings = document.find<FamilyDocumentSettings>(settingsId);
  const auto* type = settings ? document.find<FamilySymbol>(settings->currentTypeId) : nullptr;
  const ParameterValue value = type ? type->getValue(parameterId) : ParameterValue();
  if (value.index() == 0) return;  // there is no type yet
  if (setParameterValue(document.at<Element>(elementId), propertyId, value) != Err::None)
    throw InvalidOperationException("A parameter of the family has a value that an element cannot have.");
}

}  // namespace Vantrel::Engine
