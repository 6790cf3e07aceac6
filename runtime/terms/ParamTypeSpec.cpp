/*
 * Translates between parameter types and the kind and unit that files hold. Both directions search
 * one table first, or in the constructor's case apply it first, and use a fixed offset for
 * measured types that have no row.
 */
#include "runtime/terms/ParamTypeSpec.h"

namespace Vantrel::Tarsil::DB {

constexpr int kMeasured = 15, kFirstUnit = 100;  // the other measured types are numbered by their unit type

static const struct {
  ParameterType type;
  int kind;
  UnitType unit = UT_Undefined;
} kinds[] = {
    {ParameterType::Text, 1},
    {ParameterType::Integer, 11},
    {ParameterType::Number, kMeasured, UT_Number},
    {ParameterType::Length, kMeasured, UT_Length},
    {ParameterType::Area, kMeasured, UT_Area},
    {ParameterType::Volume, kMeasured, UT_Volume},
    {ParameterType::Angle, kMeasured, UT_Angle},
    {ParameterType::URL, 6},
    {ParameterType::Material, 13},
    {ParameterType::YesNo, 9},
    {ParameterType::Force, kMeasured, UT_Force},
    {ParameterType::LinearForce, kMeasured, UT_LinearForce},
    {ParameterType::AreaForce, kMeasured, UT_AreaForce},
    {ParameterType::Moment, kMeasured, UT_Moment},
    {ParameterType::NumberOfPoles, 16},
    {ParameterType::FixtureUnit, 24},
    {ParameterType::FamilyType, 14},
    {ParameterType::LoadClassification, 30},
};

ParamTypeSpec::ParamTypeSpec(ParameterType type) {
  for (const auto& k : kinds)
    if (k.type == type) kind = k.kind, unit = k.unit;
  // A member numbered 103 would get unit 3. Numbers without a member stay invalid here, although
  // parameterType() can return them for a unit without a name.
  if (int(type) >= kFirstUnit && isMember(type)) kind = kMeasured, unit = UnitType(int(type) - kFirstUnit);
}

ParameterType ParamTypeSpec::parameterType() const {
  // The table goes first, so a length yields Length and not 100 plus its unit. The unit matters
  // for measured kinds only; for others it is ignored.
  for (const auto& k : kinds)
    if (k.kind == kind && (kind != kMeasured || k.unit == unit)) return k.type;
  return kind == kMeasured ? ParameterType(kFirstUnit + int(unit)) : ParameterType::Invalid;
}

}  // namespace Vantrel::Tarsil::DB
