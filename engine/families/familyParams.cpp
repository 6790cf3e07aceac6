// The parameters of a family, and what follows from its formulas.
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

// --- which there are

// What cuts a host has its measures, whatever else the family adds.
static constexpr BuiltInParameter measures[]{BuiltInParameter::FAMILY_WIDTH_PARAM,
                                             BuiltInParameter::FAMILY_HEIGHT_PARAM,
                                             BuiltInParameter::FAMILY_THICKNESS_PARAM};
static bool bringsMeasures(BuiltInCategory category) {
  return category == BuiltInCategory::OST_Doors || category == BuiltInCategory::OST_Windows;
}

std::vector<ElementId> Family::getParamIds() const {
  std::vector<ElementId> ids;
  for (const FamilyParam& p : params)  // users can delete a parameter as they delete anything: its row goes later
    if (p.id.get_IntegerValue() < -1 || document().find(p.id)) ids.push_back(p.id);
  if (bringsMeasures(category))
    for (const ElementId id : measures)
      if (!findParam(id)) ids.push_back(id);
  if (hasLength() && !findParam(kLengthParam)) ids.push_back(kLengthParam);
  return ids;
}
const FamilyParam* Family::findParam(ElementId id) const {
  const auto found = std::find_if(params.begin(), params.end(), [&](const FamilyParam& p) { return p.id == id; });
  return found == params.end() ? nullptr : &*found;
}
FamilyParam& Family::acquireParam(ElementId id) {
  if (!findParam(id)) params.appendOne({id});
  return const_cast<FamilyParam&>(*findParam(id));
}
bool Family::isInstanceParam(ElementId id) const {
  const FamilyParam* own = findParam(id);
  return own ? own->isInstance : id == kLengthParam;
}
bool Family::isDeterminedByFormula(ElementId id) const {
  const FamilyParam* own = findParam(id);
  return own && !own->formula.empty();
}

bool Family::areTypeParamsDrivenByInstance() const {
  const auto differs = [&](const FormulaStep& s) { return s.operation == 'p' && isInstanceParam(s.parameterId); };
  return std::any_of(params.begin(), params.end(), [&](const FamilyParam& p) {
    return !p.isInstance && std::any_of(p.formula.begin(), p.formula.end(), differs);
  });
}

// --- what follows from formulas

namespace {
struct Calculation {
  const Family& family;
  FunctionRef<ParameterValue(ElementId)> given;
  kvx::map<ElementId, ParameterValue> known{};  // empty while one is being worked out
  int depth = 0;                                // of formulas that wait for others

  ParameterValue valueOf(ElementId id) {
    const FamilyParam* p = family.findParam(id);
    if (!p || p->formula.empty()) {
      ParameterValue value = given(id);
      if (value.index() == 0) throw InvalidOperationException("A formula needs a parameter that has no value.");
      return value;
    }
    if (const auto before = known.find(id); before != known.end()) {
      if (before->second.index() == 0) throw InvalidOperationException("The formulas run in a circle.");
      return before->second;
    }
    if (++depth > 1000) throw InvalidOperationException("The formulas need each other without end.");
    known[id] = {};
    ParameterValue result = Engine::evaluate(p->formula, [&](ElementId needed) { return valueOf(needed); });
    if (const double* number = std::get_if<double>(&result); number && std::holds_alternative<int>(given(id)))
      result = int(std::clamp(*number, double(INT_MIN), double(INT_MAX)));
    --depth;
    return known[id] = result;
  }
};
}  // namespace

void Family::recalcFormulas(FunctionRef<ParameterValue(ElementId)> valueOf,
                            FunctionRef<void(ElementId, const ParameterValue&)> take) const {
  Calculation c{*this, valueOf};
  for (const FamilyParam& p : params)
    if (!p.formula.empty()) take(p.id, c.valueOf(p.id));
}

// --- reporting parameters, and locked ones

static void include(Arr<ElementId>& ids, ElementId id, bool is) {
  const int at = findInArr(ids, id);
  if (is && at < 0) ids.appendOne(id);
  if (!is && at >= 0) ids.removeIf([&](ElementId other) { return other == id; });
}
void Family::setReporting(ElementId id, bool is) { include(reportingParams, id, is); }

void Family::setLocked(ElementId id, bool is) {
  std::vector<ElementId> related{id};
  const auto take = [&](ElementId other) {
    if (std::find(related.begin(), related.end(), other) == related.end()) related.push_back(other);
  };
  for (std::size_t next = 0; next < related.size(); ++next)
    for (const FamilyParam& p : params) {
      const auto uses = [&](const FormulaStep& s) { return s.operation == 'p' && s.parameterId == related[next]; };
      if (std::any_of(p.formula.begin(), p.formula.end(), uses)) take(p.id);
      if (p.id == related[next])
        for (const FormulaStep& s : p.formula)
          if (s.operation == 'p') take(s.parameterId);
    }
  for (const ElementId each : related) include(lockedParams, each, is);
}

ParameterValue getCurrentValue(const ADocument& familyDocument, ElementId parameterId) {
  const FamilySymbol* type = getCurrentType(familyDocument);
  return type ? type->getValue(parameterId) : ParameterValue();
}

}  // namespace Vantrel::Engine
