// The parameters of a family, and what follows from its formulas.
#include "engine/document/findNamed.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/parameters/ParamDef.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

// --- which there are

// What cuts a host or fills a cell has its measures, whatever else the family adds.
static constexpr BuiltInParameter measures[]{BuiltInParameter::FAMILY_WIDTH_PARAM,
                                             BuiltInParameter::FAMILY_HEIGHT_PARAM,
                                             BuiltInParameter::FAMILY_THICKNESS_PARAM};
// These categories have width, height and thickness even if their family adds no parameter.
static bool bringsMeasures(BuiltInCategory category) {
  return category == BuiltInCategory::OST_Doors || category == BuiltInCategory::OST_Windows ||
         category == BuiltInCategory::OST_CurtainWallPanels;
}
bool Family::hasMeasures() const {
  // Drawn means that the family has a definition, or that this document is the one in which it is
  // edited.
  const bool isDrawn = definition || getOwnerFamily(document()) == this;  // else it is a panel of these measures
  return !isDrawn || bringsMeasures(category);
}

static bool isBuiltIn(ElementId id) { return id.get_IntegerValue() < 0; }
std::vector<ElementId> Family::getBuiltInParamIds() const {
  std::vector<ElementId> ids;
  if (bringsMeasures(category)) ids.assign(std::begin(measures), std::end(measures));
  if (hasLength()) ids.push_back(kLengthParam);
  return ids;
}
std::vector<ElementId> Family::getParamIds() const {
  std::vector<ElementId> ids;
  for (const auto& [id, isInstance] : params) ids.push_back(id);
  const std::vector<ElementId> builtIn = getBuiltInParamIds();
  ids.insert(ids.end(), builtIn.begin(), builtIn.end());
  return ids;
}
bool Family::hasParam(ElementId id) const {
  // A family's own parameters are looked up in its map. Built-in ones are not stored there, but
  // follow from its category and from whether it has a length.
  if (!isBuiltIn(id)) return params.find(id) != params.end();
  const std::vector<ElementId> ids = getBuiltInParamIds();
  return std::find(ids.begin(), ids.end(), id) != ids.end();
}
ElementId Family::findParam(const std::string& name) const {
  const auto isOwn = [&](const Element& e) { return hasParam(e.id()); };
  // A parameter of its own comes before a built-in one with the same caption. If neither matches,
  // the id returned is empty.
  if (const Element* own = findNamed(document(), classOf<ParamElem>(), name, isOwn)) return own->id();
  for (const ElementId id : getBuiltInParamIds())
    if (getParamDef(document(), id)->caption == name) return id;
  return {};
}
bool Family::isInstanceParam(ElementId id) const {
  const auto own = params.find(id);
  // Whatever is not in the map belongs to the type, except the length, which each instance has for
  // itself.
  return own == params.end() ? id == kLengthParam : own->second;
}

static bool names(const Formula& formula, FunctionRef<bool(ElementId)> is) {
  return std::any_of(formula.begin(), formula.end(),
                     [&](const FormulaStep& s) { return s.operation == 'p' && is(s.parameterId); });
}
// True if, say, a width of the type is calculated from a length of the instance. Only direct
// references count; a chain is still noticed, because somewhere along it a type parameter must
// name one of the instance.
bool Family::areTypeParamsDrivenByInstance() const {
  return std::any_of(formulas.begin(), formulas.end(), [&](const auto& entry) {
    const auto& [id, formula] = entry;
    return !isInstanceParam(id) && names(formula, [&](ElementId needed) { return isInstanceParam(needed); });
  });
}

// --- what follows from formulas

namespace {
// Works out formulas on demand: each asks for what it needs, which may be another formula. Results
// are kept in known, so a value that several formulas share is calculated once.
struct Calculation {
  const Family& family;
  FunctionRef<ParameterValue(ElementId)> given;
  kvx::map<ElementId, ParameterValue> known{};  // empty while one is being worked out
  int depth = 0;                                // of formulas that wait for others

  ParameterValue valueOf(ElementId id) {
    const auto formula = family.formulas.find(id);
    if (formula == family.formulas.end()) {
      // Parameters without a formula come from the caller, and an empty value ends the
      // calculation.
      ParameterValue value = given(id);
      if (value.index() == 0) throw InvalidOperationException("A formula needs a parameter that has no value.");
      return value;
    }
    if (const auto before = known.find(id); before != known.end()) {
      // If a needs b and b needs a, the entry of a is still empty when b asks for it.
      if (before->second.index() == 0) throw InvalidOperationException("The formulas run in a circle.");
      return before->second;
    }
    // The recursion is bounded: the 1001st formula waiting inside others is refused.
    if (++depth > 1000) throw InvalidOperationException("The formulas need each other without end.");
    // The empty entry must be there before the evaluation starts, as it is what reveals a circle.
    known[id] = {};
    ParameterValue result = Engine::evaluate(formula->second, [&](ElementId needed) { return valueOf(needed); });
    // A parameter whose given value is a whole number stays one. The clamp comes before the
    // conversion, so a result of 3e10 becomes INT_MAX and does not overflow.
    if (const double* number = std::get_if<double>(&result); number && std::holds_alternative<int>(given(id)))
      result = int(std::clamp(withoutNoise(*number), double(INT_MIN), double(INT_MAX)));
    --depth;
    return known[id] = result;
  }
};
}  // namespace

void Family::recalcFormulas(FunctionRef<ParameterValue(ElementId)> valueOf,
                            FunctionRef<void(ElementId, const ParameterValue&)> take) const {
  Calculation c{*this, valueOf};
  // One calculation serves all formulas. Results are handed on one at a time, so if a later
  // formula throws, the caller has already taken the earlier ones.
  for (const auto& [id, formula] : formulas) take(id, c.valueOf(id));
}

// --- reporting parameters, and locked ones

static void include(Arr<ElementId>& ids, ElementId id, bool is) {
  // The position is negative if the id is absent. Adding twice or removing what is not there
  // changes nothing.
  const int at = findInArr(ids, id);
  if (is && at < 0) ids.appendOne(id);
  if (!is && at >= 0) ids.removeIf([&](ElementId other) { return other == id; });
}
void Family::setReporting(ElementId id, bool is) { include(reportingParams, id, is); }

// Locks or unlocks everything that formulas tie to this parameter, directly or through others. If
// an area is width times height, locking the width locks the area and, through it, the height.
void Family::setLocked(ElementId id, bool is) {
  std::vector<ElementId> related{id};
  const auto take = [&](ElementId other) {
    if (std::find(related.begin(), related.end(), other) == related.end()) related.push_back(other);
  };
  // The list grows while it is walked, hence an index and not an iterator. As take refuses
  // repeats, this ends even if formulas refer to each other.
  for (std::size_t next = 0; next < related.size(); ++next)
    for (const auto& [id, formula] : formulas) {
      // Links are followed both ways: to results that use this parameter, and below to what its
      // own formula uses.
      if (names(formula, [&](ElementId needed) { return needed == related[next]; })) take(id);
      if (id == related[next])
        for (const FormulaStep& s : formula)
          if (s.operation == 'p') take(s.parameterId);
    }
  for (const ElementId each : related) include(lockedParams, each, is);
}

ParameterValue getCurrentValue(const ADocument& familyDocument, ElementId parameterId) {
  const FamilySymbol* type = getCurrentType(familyDocument);
  // Without a current type the value is empty.
  return type ? type->getValue(parameterId) : ParameterValue();
}

}  // namespace Vantrel::Engine
