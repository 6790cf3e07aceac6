/*
 * Gives the text users see for a member of a fixed vocabulary. Each GetLabelFor overload goes
 * through labelOf, which throws when there is no text, except the one for parameter groups, which
 * answers with an empty string.
 */
#include "interface/DB/parameters/LabelUtils.h"
#include "interface/core/Call.h"
#include "interface/DB/document/Document.h"
#include "runtime/Vocabulary.h"

namespace Vantrel::Tarsil::DB {

// An entry whose label is empty text counts as no entry. The label pointer itself must not be
// null, as it is read here.
template<class E> static String labelOf(E value, const char* refusal) {
  const auto* info = infoOf(value);
  if (!info || !*info->label) throw Exceptions::InvalidOperationException(refusal + nameOf(value) + ".");
  return info->label;
}
String LabelUtils::GetLabelFor(BuiltInParameter builtInParam) {
  return call([&] { return labelOf(builtInParam, "Cannot find the BuiltInParameter "); });
}
String LabelUtils::GetLabelFor(BuiltInParameterGroup builtInParamGroup) {
  const ParameterGroupInfo* info = infoOf(builtInParamGroup);
  return info ? info->label : "";
}
String LabelUtils::GetLabelFor(ParameterType paramType) {
  return call([&] { return labelOf(paramType, "Failed to get user-visible name for the ParameterType "); });
}
String LabelUtils::GetLabelFor(DisplayUnitType displayUnitType) {
  return call([&] { return labelOf(displayUnitType, "Cannot find the information for the DisplayUnitType "); });
}
String LabelUtils::GetLabelFor(UnitType unitType) {
  return call([&] { return labelOf(unitType, "Cannot find the information for the UnitType "); });
}
// The label depends on the building type alone; doc only passes through call.
String LabelUtils::GetLabelFor(Analysis::gbXMLBuildingType gbXMLBuildingType, const Ref<Document>& doc) {
  return call([&](auto&) { return labelOf(gbXMLBuildingType, "Cannot find the gbXMLBuildingType "); }, ARG(doc));
}

}  // namespace Vantrel::Tarsil::DB
