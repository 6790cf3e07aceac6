// What an element tells of its category and its parameters.
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"
#include "interface/core/Call.h"
#include "interface/DB/categories/Category.h"
#include "interface/DB/elements/Element.h"
#include "interface/DB/parameters/Definition.h"
#include "interface/DB/parameters/Parameter.h"

namespace Vantrel::Tarsil::DB {

Ref<DB::Category> Element::get_Category() const {
  return call([&] { return DB::Category::of(documentOf(this), engine(this).getCategoryId()); });
}

Ref<DB::Parameter> Element::get_Parameter(BuiltInParameter parameterId) const {
  return call([&] { return DB::Parameter::of(engine(this), parameterId); });
}
// Takes the first listed parameter whose caption equals the name exactly. If two share a caption,
// the later one cannot be reached this way. A null name and an unknown one both give null.
Ref<DB::Parameter> Element::get_Parameter(const String& paramName) const {
  return call([&]() -> Ref<DB::Parameter> {
    const std::string& name = paramName;
    if (paramName.IsNull()) return nullptr;
    for (ElementId id : publicListParams(engine(this)))
      if (getParamDef(documentOf(this), id)->caption == name) return DB::Parameter::of(engine(this), id);
    return nullptr;
  });
}
// An internal definition leads straight to its parameter id. An external one goes through the
// overload for GUIDs, and any other kind gives null.
Ref<DB::Parameter> Element::get_Parameter(const Ref<Definition>& definition) const {
  return call([&]() -> Ref<DB::Parameter> {
    if (const auto internal = as<InternalDefinition>(definition))
      return DB::Parameter::of(engine(this), internal->paramId());
    const auto external = as<ExternalDefinition>(definition);
    return external ? get_Parameter(external->get_GUID()) : nullptr;
  });
}
Ref<DB::Parameter> Element::get_Parameter(const Guid& guid) const {
  return call([&]() -> Ref<DB::Parameter> {
    // The GUID is looked up in the element's own document. If that holds no such shared parameter,
    // the result is null and the element is not asked.
    const auto* shared = eng::ParamElemExternal::find(documentOf(this), guid);
    return shared ? DB::Parameter::of(engine(this), shared->id()) : nullptr;
  });
}

// Builds a new set on each call and marks it read-only only once it is full, so the caller gets a
// finished list that is not meant for changes.
Ref<ParameterSet> Element::get_Parameters() const {
  return call([&] {
    const auto set = New<ParameterSet>();
    for (ElementId id : publicListParams(engine(this))) set->Insert(DB::Parameter::of(engine(this), id));
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}
// Keyed by caption, over the same parameters as get_Parameters. Nothing here makes sure that
// captions differ, so do not count on one entry for each parameter.
Ref<ParameterMap> Element::get_ParametersMap() const {
  return call([&] {
    const auto map = New<ParameterMap>();
    for (ElementId id : publicListParams(engine(this)))
      map->Insert(getParamDef(documentOf(this), id)->caption, DB::Parameter::of(engine(this), id));
    map->set_IsReadOnlyInternal(true);
    return map;
  });
}

}  // namespace Vantrel::Tarsil::DB
