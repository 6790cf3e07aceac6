/*
 * Hands a strip's type to callers and back to the engine's element by its type id, and gathers the
 * strip types of a document into a set.
 */
#include "interface/DB/footings/ContFooting.h"
#include "engine/footings/ContFooting.h"
#include "interface/core/elements.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"

namespace Vantrel::Tarsil::DB {

Ref<ContFootingType> ContFooting::get_FootingType() const {
  return ref<ContFootingType, &eng::ContFooting::typeId>(this);
}
void ContFooting::set_FootingType(const Ref<ContFootingType>& footingType) {
  setType(this, ARG(footingType), "Footing type is not valid for this footing.");
}

// Belongs to Document but stands here, beside the type it collects.
Ref<DB::ContFootingTypeSet> Document::get_ContFootingTypes() const {
  return call([&] { return collect<DB::ContFootingTypeSet, ContFootingType>(engine(this)); });
}

}  // namespace Vantrel::Tarsil::DB
