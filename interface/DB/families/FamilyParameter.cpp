#include "interface/DB/families/FamilyParameter.h"
#include "interface/core/Call.h"
#include "interface/DB/parameters/Definition.h"

namespace Vantrel::Tarsil::DB {

FamilyParameter::FamilyParameter(eng::ADocument& document, ElementId id) : document_(&document), id_(id) {}
bool FamilyParameter::isOf(const eng::ADocument& document) const { return document_.ptr() == &document; }
Ref<DB::Definition> FamilyParameter::get_Definition() const {
  return call([&]() -> Ref<DB::Definition> { return New<InternalDefinition>(document_.getValidPtr(), id_); });
}

}  // namespace Vantrel::Tarsil::DB
