// The texts under which users know the members of the fixed vocabularies.
#pragma once
#include "runtime/String.h"
#include "runtime/Units.h"

namespace Vantrel::Tarsil::DB {

class LabelUtils {
public:
  static String GetLabelFor(BuiltInParameter builtInParam);
  static String GetLabelFor(BuiltInParameterGroup builtInParamGroup);
  static String GetLabelFor(ParameterType paramType);
  static String GetLabelFor(DisplayUnitType displayUnitType);
  static String GetLabelFor(UnitType unitType);
};

}  // namespace Vantrel::Tarsil::DB
