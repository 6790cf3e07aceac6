// The texts under which users know the members of the fixed vocabularies.
#pragma once
#include "runtime/Energy.h"
#include "runtime/Object.h"
#include "runtime/String.h"
#include "runtime/Units.h"

namespace Vantrel::Tarsil::DB {

class Document;

class LabelUtils {
public:
  static String GetLabelFor(BuiltInParameter builtInParam);
  static String GetLabelFor(BuiltInParameterGroup builtInParamGroup);
  static String GetLabelFor(ParameterType paramType);
  static String GetLabelFor(DisplayUnitType displayUnitType);
  static String GetLabelFor(UnitType unitType);
  static String GetLabelFor(Analysis::gbXMLBuildingType gbXMLBuildingType, const Ref<Document>& doc);
};

}  // namespace Vantrel::Tarsil::DB
