#include "engine/parameters/ParamDef.h"

namespace Vantrel::Engine {

using namespace Tarsil::DB;

std::optional<ParamDef> getParamDef(const ADocument& document, ElementId paramId) {
  if (const ParamElem* own = document.find<ParamElem>(paramId))
    return ParamDef{paramId, own->name, own->type, own->group, own->visible};
  const auto id = BuiltInParameter(paramId.get_IntegerValue());
  const ParameterInfo* info = id == BuiltInParameter::INVALID ? nullptr : infoOf(id);
  if (!info) return {};
  return ParamDef{paramId, info->label, info->type, info->group, true};
}

// The measured kinds that have a name of their own; all others are 100 + the unit type.
static constexpr struct {
  ParameterType type;
  UnitType unit;
} named[] = {
    {ParameterType::Number, UT_Number},
    {ParameterType::Length, UT_Length},
    {ParameterType::Area, UT_Area},
    {ParameterType::Volume, UT_Volume},
    {ParameterType::Angle, UT_Angle},
    {ParameterType::Force, UT_Force},
    {ParameterType::LinearForce, UT_LinearForce},
    {ParameterType::AreaForce, UT_AreaForce},
    {ParameterType::Moment, UT_Moment},
};

std::optional<UnitType> unitTypeOf(ParameterType type) {
  for (const auto& row : named)
    if (row.type == type) return row.unit;
  if (int(type) >= 100 && isMember(type)) return UnitType(int(type) - 100);
  return {};
}
ParameterType parameterTypeOf(UnitType type) {
  for (const auto& row : named)
    if (row.unit == type) return row.type;
  return ParameterType(int(type) + 100);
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
      return unitTypeOf(type) ? StorageType::Double : StorageType::None;
  }
}

}  // namespace Vantrel::Engine
