/*
 * Finds shared parameters by GUID, the bindings that use them, and the parameters that an element
 * carries through its category. The last comes from two maps that are rebuilt on demand.
 */
#include "engine/parameters/ParamElem.h"
#include "engine/types/ElementType.h"

namespace Vantrel::Engine {

const ParamElemExternal* ParamElemExternal::find(const ADocument& document, const Guid& guid) {
  const ParamElemExternal* found = nullptr;
  document.each<ParamElemExternal>([&](const ParamElemExternal& e) {
    // The walk does not stop at a hit, so the last one visited would win.
    if (e.guid == guid) found = &e;
  });
  return found;
}

std::vector<ElementId> ParamElemExternal::getBindingIds() const {
  std::vector<ElementId> ids;
  for (const ParamBinding* b : document().users<&ParamBinding::parameterId>(id())) ids.push_back(b->id());
  return ids;
}

const Arr<ElementId>& ParamBindingTracking::getParameters(const Element& carrier) {
  // A changed or removed binding only clears the flag, so many changes cost one rebuild at the
  // next question.
  if (!current_) {
    ofElements_.clear();
    ofTypes_.clear();
    document_.each<ParamBinding>([&](const ParamBinding& b) {
      (b.kind == ElemOrSymbol::Element ? ofElements_ : ofTypes_)[b.boundCategoryId].appendOne(b.parameterId);
    });
    current_ = true;
  }
  // Gives carriers without parameters something lasting to refer to.
  static const Arr<ElementId> none;
  const auto& all = cast<ElementType>(&carrier) ? ofTypes_ : ofElements_;
  if (all.empty()) return none;
  const auto found = all.find(carrier.getCategoryId());
  return found == all.end() ? none : found->second;
}

}  // namespace Vantrel::Engine
