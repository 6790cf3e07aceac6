// The values that instances have for themselves.
#include "engine/document/ADocument.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/properties.h"

namespace Vantrel::Engine {

// It has one for each such parameter of its family: a new one begins with those of its type, and when it gets another
// type, what that has not stays behind.
void FamilyInstance::renewValues() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  if (!type || (type->instanceValues->empty() && boundParameters->empty())) return;
  const Family& family = document().at<Family>(type->familyId);
  std::map<ElementId, double> given;
  eachGiven([&](ElementId id, double measure) { given[id] = measure; });
  if (given.empty() && family.reportingParams.empty() && boundParameters.isSameAs(type->instanceValues)) return;
  ParameterValues::Value values;
  for (const auto& [id, value] : *boundParameters)
    if (family.isInstanceParam(id) || !document().find<ParamElemFamily>(id)) values[id] = value;
  for (const auto& first : *type->instanceValues) values.insert(first);
  const auto recalcFormulas = [&] {
    family.recalcFormulas(
        [&](ElementId id) {
          if (const auto measure = given.find(id); measure != given.end()) return ParameterValue(measure->second);
          const auto own = values.find(id);
          return own == values.end() ? type->getValue(id) : own->second;
        },
        [&](ElementId id, const ParameterValue& value) {
          if (family.isInstanceParam(id)) values[id] = value;
        });
  };
  recalcFormulas();
  if (!family.reportingParams.empty()) {
    if (const SymbolShapePtr shape = getShapeWith(values))
      for (const auto& [id, value] : shape->reported) values[id] = value;
    recalcFormulas();
  }
  if (!(values == *boundParameters)) document().edit(*this)->boundParameters = values;
}

// Of a part, its whole says how it is: whatever else is written there is gone when that is renewed.
static bool isGiven(const SymbolShape& whole, int partNumber, ElementId id) {
  const auto part = std::ranges::find(whole.parts, partNumber, &SharedPart::number);
  return part != whole.parts.end() && part->own->find(id) != part->own->end();
}

bool FamilyInstance::isParameterModifiable(ElementId id) const {
  if (id == BuiltInParameter::FAMILY_LEVEL_PARAM && !(getStand() == Stand::OnLevel && getElevation()))
    return false;  // its host's
  if (id == BuiltInParameter::IS_VISIBLE_PARAM && !getOwnerFamily(document()))
    return false;  // families say so of parts
  const auto* whole = document().find<FamilyInstance>(superId);
  const bool isOwnValue = boundParameters->find(id) != boundParameters->end();
  if (const SymbolShapePtr shape = whole && isOwnValue ? whole->getShape() : nullptr;
      shape && isGiven(*shape, partNumber, id))
    return false;
  const FamilySymbol* type = getMasterFamilySymbol();
  const Family* family = type ? &document().at<Family>(type->familyId) : nullptr;
  return Parent::isParameterModifiable(id) &&
         !(family && (family->isDeterminedByFormula(id) || family->isReporting(id)));
}
bool FamilyInstance::hasOwnParameter(ElementId id) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const auto* family = type ? document().find<Family>(type->familyId) : nullptr;
  return family && family->isInstanceParam(id);
}

// Its length, if it reaches along a line or from level to level.
void FamilyInstance::eachGiven(FunctionRef<void(ElementId, double)> f) const {
  if (const std::optional<double> length = getLength()) f(kLengthParam, *length);
}

}  // namespace Vantrel::Engine
