/*
 * Lets an add-in build and alter the definition of a bar's shape step by step, and refuses a step
 * that would break it. Edits that could spoil the shape run through change or setFormula, which
 * work on a copy and store it only once it has passed; replace edits in place and puts the old
 * constraints back on failure. Parameters come first: a constraint, listening dimension or formula
 * can only name what addParameter has put into the list, and removeParameter refuses while
 * something still names it. The document is held weakly and asked only for names, types and units,
 * so a draft can outlive it, with less that can be done.
 */
#include "engine/reinforcement/ShapeDraft.h"
#include "engine/families/formulaText.h"
#include "engine/reinforcement/ShapeParameters.h"
#include "engine/units/UnitsElem.h"

namespace Vantrel::Engine {

ShapeDraft::ShapeDraft(ADocument& whose, RebarShapeDefinitionByArcType type)
    : ShapeDraft(whose, ShapeDefinition(type)) {
  // The definition has been built from the type by now; a throw here still means that the caller
  // gets no draft.
  if (!isMember(type)) throw ArgumentOutOfRangeException("type", "There is no such choice.");
}
ShapeDraft::ShapeDraft(ADocument& whose, double height, double pitch, int baseTurns, int topTurns)
    : ShapeDraft(whose, RebarShapeDefinitionByArcType::Spiral) {
  // Throws for an impossible spiral, so no draft comes into being with one.
  setSpiral(height, pitch, baseTurns, topTurns);
}

// A trial bend with the first values; nothing is stored. The conditions are written so that a NaN
// fails them as well.
bool ShapeDraft::checkValues(double bendRadius, double barDiameter) const {
  if (!(barDiameter > 0 && bendRadius >= 0 && bendRadius <= geo::kLongest)) return false;
  // Half a bar is added to the bend radius: 20 with a bar of 10 gives 25.
  const BarSize size{barDiameter, bendRadius + barDiameter / 2};
  try {
    return definition.bend(definition.getFirstValues(), size, definition.byArc.spiral).has_value();
  } catch (const InvalidOperationException&) { return false; }  // a formula gives no number
}

// Has to run before the changed copy is stored; its throw is what keeps the old definition in
// place.
void ShapeDraft::requirePossible(const ShapeDefinition& changed) const {
  if (!changed.isPossible()) throw ArgumentException("There is no such shape.", "");
}

// --- parameters

std::vector<ElementId> ShapeDraft::getParameters() const {
  std::vector<ElementId> ids;
  for (const ShapeParameter& p : definition.parameters) ids.push_back(p.id);
  return ids;
}

void ShapeDraft::requireParameter(ElementId id) const {
  if (!hasParameter(id)) throw ArgumentException("The shape has no such parameter.", "paramId");
}

// The id must be in the list, or this dereferences the end. Callers check with requireParameter
// first.
static ShapeParameter& at(ShapeDefinition& definition, ElementId id) {
  return *std::find_if(definition.parameters.begin(), definition.parameters.end(),
                       [&](const ShapeParameter& p) { return p.id == id; });
}

// Only the shape's own parameters can be named in the text, and those whose element the document
// no longer has are left out. The result has to be of the type of the parameter it is for. With
// the document gone, no names are known, a length is wanted and default units apply.
Formula ShapeDraft::parse(ElementId id, const std::string& text) const {
  const ADocument* in = document.ptr();
  std::vector<KnownParameter> known;
  ParameterType wanted = ParameterType::Length;
  for (const ShapeParameter& p : definition.parameters)
    if (const auto* shared = in ? in->find<ParamElemExternal>(p.id) : nullptr)
      known.push_back({p.id, shared->name, shared->type});
  if (const auto* shared = in ? in->find<ParamElemExternal>(id) : nullptr) wanted = shared->type;
  return parseFormula(text, wanted, known, in ? getAUnits(*in) : AUnits());
}

void ShapeDraft::addParameter(ElementId id, double value) {
  const ADocument* in = document.ptr();
  const auto* shared = in ? in->find<ParamElemExternal>(id) : nullptr;
  if (!shared || !ShapeParameters::isSuitable(shared->type))
    throw ArgumentException("Shapes are measured by shared parameters that are lengths or angles.", "paramId");
  if (hasParameter(id)) throw ArgumentException("The shape has that parameter already.", "paramId");
  // Turned round so that NaN is refused too, which a plain greater-than would let through.
  if (!(std::abs(value) <= geo::kLongest)) throw ArgumentException("There is no such value.", "defaultValue");
  definition.parameters.appendOne({id, value, {}});
}
void ShapeDraft::addFormulaParameter(ElementId id, const std::string& formula) {
  // Must precede the formula, since setFormula wants the parameter to exist. It stands outside the
  // try: when it refuses, nothing was appended and nothing may be taken away.
  addParameter(id, 0);
  try {
    setFormula(id, formula);
  } catch (...) {
    definition.parameters.shrink(1);
    throw;
  }
}

// Looks through formulas, segments, vertices, listening dimensions and arc constraints alike,
// whether or not the shape is an arc. A new place that can name a parameter has to be added here,
// or removeParameter would leave it with a dangling id.
static bool holds(const ShapeDefinition& shape, ElementId id) {
  const auto named = [&](const auto& list) {
    return std::any_of(list.begin(), list.end(), [&](const auto& c) { return c.parameter == id; });
  };
  const auto inAny = [&](const auto& parts) {
    return std::any_of(parts.begin(), parts.end(), [&](const auto& part) { return named(part.constraints); });
  };
  const bool inFormula = std::any_of(shape.parameters.begin(), shape.parameters.end(), [&](const ShapeParameter& p) {
    return std::any_of(p.formula.begin(), p.formula.end(), [&](const FormulaStep& s) { return s.parameterId == id; });
  });
  return inFormula || inAny(shape.bySegments.segments) || inAny(shape.bySegments.vertices) ||
         named(shape.bySegments.listening) || named(shape.byArc.constraints);
}
void ShapeDraft::removeParameter(ElementId id) {
  requireParameter(id);
  if (holds(definition, id)) throw InvalidOperationException("The parameter holds a part of the shape.");
  definition.parameters.removeIf([&](const ShapeParameter& p) { return p.id == id; });
}

// The stored number does not count where there is a formula: addFormulaParameter leaves 0 there.
// So the definition is asked for its values.
double ShapeDraft::getValue(ElementId id) const {
  requireParameter(id);
  ShapeValues values = definition.getFirstValues();
  return *find(values, id);
}
void ShapeDraft::setValue(ElementId id, double value) {
  requireParameter(id);
  if (!(std::abs(value) <= geo::kLongest)) throw ArgumentException("There is no such value.", "value");
  ShapeParameter& p = at(definition, id);
  p.value = value;
  // A formula would override the value just set, so choosing a value ends it.
  p.formula.clear();
}
std::string ShapeDraft::getFormula(ElementId id) const {
  requireParameter(id);
  const ADocument* in = document.ptr();
  const Formula& formula = definition.findParameter(id)->formula;
  if (formula.empty()) return {};
  return toText(formula, [&](ElementId named) {
    const auto* shared = in ? in->find<ParamElemExternal>(named) : nullptr;
    // A name that can't be looked up, as when the document is gone, becomes an empty
    // KnownParameter instead of an error.
    return shared ? KnownParameter{named, shared->name, shared->type} : KnownParameter();
  });
}
void ShapeDraft::setFormula(ElementId id, const std::string& formula) {
  requireParameter(id);
  // Circles show only with the new formula in its place among the others, so it is tried in a
  // copy. If parsing or the check throws, the old formula stays.
  ShapeDefinition changed = definition;
  at(changed, id).formula = parse(id, formula);
  if (changed.hasCircles()) throw ArgumentException("The formula needs its own result.", "formula");
  definition = std::move(changed);
}

// --- segments and bends

ShapeSegment& ShapeDraft::segment(int index) {
  // The reference leads into the present definition. Don't keep it across a call that goes through
  // change, which replaces the definition as a whole.
  if (index < 0 || index >= definition.bySegments.segments.size())
    throw ArgumentOutOfRangeException("segmentIndex", "There is no such segment.");
  return definition.bySegments.segments[index];
}
ShapeVertex& ShapeDraft::vertex(int index) {
  if (index < 0 || index >= definition.bySegments.vertices.size())
    throw ArgumentOutOfRangeException("vertexIndex", "There is no such vertex.");
  return definition.bySegments.vertices[index];
}
void ShapeDraft::setMajor(int index) {
  // Called for its range check alone, as in the methods below.
  segment(index);
  definition.bySegments.major = index;
}

void ShapeDraft::setFixedDirection(int index, double x, double y) {
  segment(index);
  change([&](ShapeDefinition& d) {
    ShapeConstraints& all = d.bySegments.segments[index].constraints;
    // Takes out the former direction first, so that setting one twice leaves a single one.
    all.removeIf([](const ShapeConstraint& c) { return c.kind == ShapeConstraint::FixedDirection; });
    // Its kind is not set here, so this relies on FixedDirection being the default.
    ShapeConstraint fixed;
    fixed.direction = {x, y};
    all.appendOne(fixed);
  });
}
// Works in place, without the check for a possible shape. A segment that has no fixed direction
// stays as it is.
void ShapeDraft::setVariableDirection(int index) {
  segment(index).constraints.removeIf(
      [](const ShapeConstraint& c) { return c.kind == ShapeConstraint::FixedDirection; });
}
void ShapeDraft::addToSegment(int index, const ShapeConstraint& constraint) {
  segment(index);
  requireParameter(constraint.parameter);
  change([&](ShapeDefinition& d) { d.bySegments.segments[index].constraints.appendOne(constraint); });
}
void ShapeDraft::setHalfTurn(int index, const ShapeConstraint& constraint) {
  segment(index);
  // A constraint of the kind HalfTurn is let through without a parameter; other kinds must name
  // one that the shape has.
  if (constraint.kind != ShapeConstraint::HalfTurn) requireParameter(constraint.parameter);
  // Replaces whatever held the segment before, unlike addToSegment, which appends.
  change([&](ShapeDefinition& d) { d.bySegments.segments[index].constraints = {constraint}; });
}
void ShapeDraft::removeFromSegment(int index, ElementId parameter) {
  ShapeConstraints& all = segment(index).constraints;
  // Removing tells nothing about success, so the sizes are compared. One parameter may hold the
  // segment by several constraints, and they all go.
  const int before = all.size();
  all.removeIf([&](const ShapeConstraint& c) { return c.parameter == parameter; });
  if (all.size() == before) throw ArgumentException("The parameter does not hold that segment.", "paramId");
}

void ShapeDraft::bend(int index, int turn, RebarShapeBendAngle angle, const ShapeConstraint* radius) {
  vertex(index);
  if (!isMember(RebarShapeVertexTurn(turn))) throw ArgumentOutOfRangeException("turn", "There is no such choice.");
  if (!isMember(angle)) throw ArgumentOutOfRangeException("angle", "There is no such choice.");
  if (radius) requireParameter(radius->parameter);
  change([&](ShapeDefinition& d) {
    // The vertex is written anew, so a radius from an earlier call is dropped, also when none is
    // given now.
    d.bySegments.vertices[index] = {RebarShapeVertexTurn(turn), angle, {}};
    if (radius) d.bySegments.vertices[index].constraints.appendOne(*radius);
  });
}
void ShapeDraft::listen(const ListeningDimension& dimension) {
  requireParameter(dimension.parameter);
  change([&](ShapeDefinition& d) { d.bySegments.listening.appendOne(dimension); });
}

// The constraints must be a part of this draft's own definition: the check below judges the
// definition as a whole, and would tell nothing about a list from elsewhere.
void ShapeDraft::replace(ShapeConstraints& constraints, const ShapeConstraints& with) {
  for (const ShapeConstraint& c : with)
    if (c.needsParameter()) requireParameter(c.parameter);
  // Kept so that a refusal can put them back.
  ShapeConstraints before = std::exchange(constraints, with);
  if (definition.isPossible()) return;
  constraints = std::move(before);
  throw ArgumentException("The constraints do not suit what they shall hold.", "constraints");
}

// --- arcs

void ShapeDraft::setType(RebarShapeDefinitionByArcType type) {
  if (!isMember(type)) throw ArgumentOutOfRangeException("value", "There is no such choice.");
  definition.byArc.type = type;
}
// Also turns the arc into a spiral, whatever type it had. Both are assigned only after the check,
// so a refused spiral changes nothing.
void ShapeDraft::setSpiral(double height, double pitch, int baseTurns, int topTurns) {
  const Spiral spiral{height, pitch, baseTurns, topTurns};
  if (!spiral.isPossible()) throw ArgumentException("There is no such spiral.", "");
  definition.byArc.spiral = spiral;
  definition.byArc.type = RebarShapeDefinitionByArcType::Spiral;
}
void ShapeDraft::addToArc(const ShapeConstraint& constraint) {
  requireParameter(constraint.parameter);
  change([&](ShapeDefinition& d) { d.byArc.constraints.appendOne(constraint); });
}

}  // namespace Vantrel::Engine
