/*
 * Makes an id from the text of an add-in and finds the add-in's name by comparing ids over those
 * of the application.
 */
#include "engine/application/AddInId.h"
#include "engine/application/TarsilApplication.h"

namespace Vantrel::Engine {

static Tarsil::Guid guidOf(const std::string& text) {
  try {
    // Text that is no GUID throws and becomes the default id.
    return Tarsil::Guid(text);
  } catch (const ArgumentException&) { return {}; }
}

AddInId::AddInId(const AddIn* addIn) : guid_(addIn ? guidOf(addIn->id) : Tarsil::Guid()) {}

std::string AddInId::getAddInName() const {
  // Add-ins with unreadable text share the default id, so an invalid one is not looked up.
  if (isValid())
    for (const AddIn* addIn : TarsilApplication::getApplication_()->addIns())
      if (AddInId(addIn) == *this) return addIn->name;
  return {};
}

}  // namespace Vantrel::Engine
