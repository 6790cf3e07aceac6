/*
 * Tells what a parameter is and how its value is stored. The document's own parameters are looked
 * up first, then the built-in ones, and storage follows from the type alone.
 */
#include "engine/parameters/ParamDef.h"
#include "runtime/terms/ParamTypeSpec.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

std::optional<ParamDef> getParamDef(const ADocument& document, ElementId paramId) {
  if (const ParamElem* own = document.find<ParamElem>(paramId))
    return ParamDef{paramId, own->name, own->type, own->group, own->visible};
  // An id without a parameter element is taken as the number of a built-in one. If the table does
  // not know it either, there is no definition.
  const auto id = BuiltInParameter(paramId.get_IntegerValue());
  const ParameterInfo* info = id == BuiltInParameter::INVALID ? nullptr : infoOf(id);
  if (!info) return {};
  return ParamDef{paramId, info->label, info->type, info->group, true};
}

std::optional<UnitType> unitTypeOf(ParameterType type) {
  const UnitType unit = ParamTypeSpec(type).unit;
  return unit == UT_Undefined ? std::nullopt : std::optional(unit);
}

StorageType storageOf(ParameterType type) {
  switch (type) {
    case ParameterType::Text:
    case ParameterType::URL:
      return StorageType::String;
    case ParameterType::Integer:
    case ParameterType::YesNo:
    case ParameterType::NumberOfPoles:
      return StorageType::Integer;
    case ParameterType::FixtureUnit:
      return StorageType::Double;
    case ParameterType::Material:
    case ParameterType::FamilyType:
    case ParameterType::LoadClassification:
      return StorageType::ElementId;
    default:
      // Types not listed above count as measured when they have a unit, and otherwise give None.
      return unitTypeOf(type) ? StorageType::Double : StorageType::None;
  }
}

}  // namespace Vantrel::Engine
