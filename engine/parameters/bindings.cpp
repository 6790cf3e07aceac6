/*
 * Brings shared parameters into a document and ties them to categories, with one binding element
 * for each category.
 */
#include "engine/parameters/bindings.h"
#include "engine/parameters/ExternalParamDatabase.h"

namespace Vantrel::Engine {

const ParamElemExternal& acquireParameter(ADocument& document, const ExternalParam& param) {
  // One that is already there is returned as it stands: its name and visibility are not taken from
  // the file again.
  if (const auto* there = ParamElemExternal::find(document, param.guid)) return *there;
  const auto made = document.add<ParamElemExternal>();
  made->guid = param.guid;
  made->name = param.name;
  made->type = param.type;
  made->visible = param.userVisible;
  return *made;
}

void bindParameter(ADocument& document, const ParamElemExternal& parameter, const CategoryIds& categoryIds,
                   ElemOrSymbol kind, BuiltInParameterGroup group) {
  // The group is a field of the parameter, so it changes for categories bound earlier, too.
  if (group != BuiltInParameterGroup::INVALID) document.edit(parameter)->group = group;
  for (ElementId category : categoryIds) {
    const auto binding = document.add<ParamBinding>();
    binding->parameterId = parameter.id();
    binding->boundCategoryId = category;
    binding->kind = kind;
  }
}

void removeBindings(ADocument& document, const ParamElemExternal& parameter) {
  // The ids are collected before anything is removed.
  document.remove(parameter.getBindingIds());
}

}  // namespace Vantrel::Engine
