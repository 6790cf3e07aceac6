// What kind of value a parameter holds, in the numbers of files: a kind, for measured values also what they measure.
#pragma once
#include "runtime/Units.h"
#include "runtime/Values.h"

namespace Vantrel::Tarsil::DB {

struct ParamTypeSpec {
  int kind = 0;  // 0: invalid
  UnitType unit = UT_Undefined;
  ElementId category;  // of family types
  explicit ParamTypeSpec(int kind = 0, UnitType unit = UT_Undefined) : kind(kind), unit(unit) {}
  explicit ParamTypeSpec(ParameterType type);  // invalid for what is no member
  // Measured values always have one, if need be a number without a name.
  ParameterType parameterType() const;
  friend bool operator==(const ParamTypeSpec&, const ParamTypeSpec&) = default;
};

}  // namespace Vantrel::Tarsil::DB
