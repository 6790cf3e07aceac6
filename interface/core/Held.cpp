/*
 * Refuses dead references with an InvalidObjectException, leaves owned objects to the engine for
 * deletion, and finds an element again by document and id.
 */
#include "interface/core/Held.h"
#include "engine/application/TarsilApplication.h"
#include "engine/document/ADocument.h"
#include "runtime/Exceptions.h"

namespace Vantrel::Tarsil {

using namespace Exceptions;

void validateManagedInstance(const void* reference) {
  if (!reference)
    throw InvalidObjectException("Object is not valid anymore (or yet).", FunctionId("validateManagedInstance"));
}
void validateNativeInstance(const void* object) {
  if (!object)
    throw InvalidObjectException("Object has not been initialized yet.", FunctionId("validateNativeInstance"));
}

void releaseOwned(void* object, void (*destroy)(void*)) {
  eng::TarsilApplication::getDiscardedObjectsHospice().addOne(object, destroy);
}

using ElementPointer = TarsilAPIManagedWeakPointer<const eng::Element>;
ElementPointer::TarsilAPIManagedWeakPointer(const eng::Element* e) : document_(&e->document()), id_(e->id()) {}
const eng::Element& ElementPointer::find() const {
  validateManagedInstance(disposed_ ? nullptr : this);
  // The lookup goes by id, so an element that undo removed and redo brought back is found again; a
  // document that is gone gives null like a missing element.
  const eng::Element* element = document_ ? document_.ptr()->find(id_) : nullptr;
  validateNativeInstance(element);
  foundAt_ = eng::departures;
  return *(found_ = element);
}

}  // namespace Vantrel::Tarsil
