/*
 * Makes and compares bar shapes, bends a trial bar from each shape's first values, and warns of
 * shapes that cannot make bars. create() turns down impossible input but lets an incomplete
 * definition through; the check at the end finds such shapes after a change and posts warnings
 * instead of throwing. That check, like the preview, rests on getFirstBar(), whose empty result
 * means that the first values give no bar. Hooks, style and several planes are stored beside the
 * definition, so one definition can be compared without its hooks.
 */
#include "engine/reinforcement/RebarShape.h"
#include "engine/checks/warnings.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"

namespace Vantrel::Engine {

ElementId RebarShape::create(ADocument& document, const ShapeDefinition& definition, const SeveralPlanes* planes,
                             RebarStyle style, StirrupTieAttachmentType attachment, std::array<HookOfShape, 2> hooks,
                             int higherEnd) {
  // Everything is tested before the element is added, so a refusal leaves no half-made shape in
  // the document. Completeness is not asked here: warnOfShapes() reports it later.
  if (!definition.isPossible() || definition.hasCircles())
    throw ArgumentException("There is no such shape.", "definition");
  if (planes && !planes->isPossible())
    throw ArgumentException("What lies in several planes is one bar only when they are connected.",
                            "multiplanarDefinition");
  if (planes && definition.isArc)
    throw ArgumentException("A round shape cannot lie in several planes.", "multiplanarDefinition");
  const auto require = [](bool is, const char* name) {
    if (!is) throw ArgumentOutOfRangeException(name, "There is no such choice.");
  };
  // A number cast to one of these enumerations may name no member, so membership is tested and not
  // taken for granted.
  require(isMember(style), "style");
  require(isMember(attachment), "attachmentType");
  static constexpr const char* names[][2]{{"startHookAngle", "startHookOrientation"},
                                          {"endHookAngle", "endHookOrientation"}};
  // The ends are tested one by one so that the exception names the argument at fault: 200 degrees
  // at end 1 is reported as endHookAngle. 0 passes, as it stands for no hook.
  for (std::size_t end = 0; end < 2; ++end) {
    require(hooks[end].degrees >= 0 && hooks[end].degrees <= 180, names[end][0]);
    require(isMember(hooks[end].side), names[end][1]);
  }
  require(higherEnd == 0 || higherEnd == 1, "higherEnd");
  const Edit<RebarShape> made = document.add<RebarShape>();
  made->definition = definition;
  if (planes) made->planes = *planes;
  made->style = style;
  made->attachment = attachment;
  made->startHook = hooks[0];
  made->endHook = hooks[1];
  made->higherEnd = higherEnd;
  made->name = "Rebar shape 1";
  // The name set above is only a start; this settles it against names already taken, so it must
  // come after the assignment.
  makeNameUnique(*made);
  return made->id();
}

const HookOfShape& RebarShape::getHook(int index) const {
  if (index != 0 && index != 1) throw ArgumentOutOfRangeException("index", "A bar has the ends 0 and 1.");
  return index ? endHook : startHook;
}

void RebarShape::setAllowed(ElementId barTypeId, bool allowed) {
  // Removing first keeps a type in the list once at most, so forbidding it twice is the same as
  // forbidding it once, and allowing one that is not listed changes nothing.
  forbidden.removeIf([&](ElementId id) { return id == barTypeId; });
  if (!allowed) forbidden.appendOne(barTypeId);
}

bool RebarShape::isSameShapeIgnoringHooks(const RebarShape& other) const {
  const ARuntimeClass& c = classOf<RebarShape>();
  // Compares the definition, the planes and the style, and nothing else: shapes that differ in
  // attachment, higher end or forbidden types also count as the same.
  return c.differences(*this, other,
                       c.bitOf(&RebarShape::definition) | c.bitOf(&RebarShape::planes) | c.bitOf(&RebarShape::style)) ==
         0;
}

std::optional<BentBar> RebarShape::getFirstBar() const {
  // A bar of 0.5 inch, with the bend radius taken at its middle line: a pin of 3 inches gives 1.5
  // + 0.25 = 1.75 inches. These are the measures that a new RebarBarType starts with.
  constexpr BarSize size{0.5 / 12, 1.75 / 12};
  try {
    return definition->bend(definition->getFirstValues(), size, definition->byArc.spiral, planes ? &*planes : nullptr);
  } catch (const InvalidOperationException&) { return {}; }  // a formula gives no number
}

geo::RepPtr RebarShape::getSample() const {
  const std::optional<BentBar> bar = getFirstBar();
  // No bar means no picture, so callers must be ready for null.
  if (!bar) return nullptr;
  geo::Rep rep;
  for (geo::Curve& c : curvesOf(bar->pieces)) rep.nodes.push_back({std::move(c)});
  return std::make_shared<const geo::Rep>(std::move(rep));
}

// Gives no value, rather than false, for a shape that lies in one plane.
// REBAR_INTERNAL_MULTIPLANAR below does answer false there.
template<auto part> static std::optional<bool> hasPart(const RebarShape& shape) {
  return shape.planes ? std::optional((*shape.planes).*part) : std::nullopt;
}
void RebarShape::properties(Properties<RebarShape>& p) {
  p.add<[](const RebarShape& s) { return s.startHook.degrees; }>(BuiltInParameter::REBAR_SHAPE_HOOK_START_TYPE);
  p.add<[](const RebarShape& s) { return s.endHook.degrees; }>(BuiltInParameter::REBAR_SHAPE_HOOK_END_TYPE);
  p.add<[](const RebarShape& s) { return s.planes ? std::optional(s.planes->bendDiameter) : std::nullopt; }>(
      BuiltInParameter::REBAR_SHAPE_OUT_OF_PLANE_BEND_DIAMETER);
  p.add<[](const RebarShape& s) { return bool(s.planes); }>(BuiltInParameter::REBAR_INTERNAL_MULTIPLANAR);
  p.add<hasPart<&SeveralPlanes::hasDuplicate>>(BuiltInParameter::REBAR_INTERNAL_MULTIPLANAR_DUPLICATE);
  p.add<hasPart<&SeveralPlanes::hasStart>>(BuiltInParameter::REBAR_INTERNAL_MULTIPLANAR_START_CONNECTOR);
  p.add<hasPart<&SeveralPlanes::hasEnd>>(BuiltInParameter::REBAR_INTERNAL_MULTIPLANAR_END_CONNECTOR);
}

// A shape that lacks something makes no bars; nor does one whose measures contradict each other.
static void warnOfShapes(ADocument& document) {
  using Failures = BuiltInFailures::RebarShapeFailures;
  const FieldsOf fields = fieldsIn<RebarShape, &RebarShape::definition, &RebarShape::planes>;
  if (!mayHaveChanged(document, fields)) return;
  for (const ElementId id : idsOfChanged(document, fields)) {
    const auto* shape = document.find<RebarShape>(id);
    // The id of a changed shape may no longer lead to one, so it is looked up again.
    if (!shape) continue;
    const auto warn = [&](const FailureDefinitionId& what) {
      document.postFailure(FailureMessage(what).setFailingElement(id));
    };
    // The trial bar is bent only once the definition is complete; otherwise a shape that merely
    // lacks something would be called contradictory too. The depth is tested apart from this, so
    // one shape can get two warnings.
    if (!shape->definition->isComplete()) warn(Failures::CurveUnderconstrained);
    else if (!shape->getFirstBar()) warn(Failures::CurveOverconstrained);
    if (shape->planes && !shape->definition->findParameter(shape->planes->depthParamId))
      warn(Failures::DepthDimensionNotExisted);
  }
}
std::span<const Check> RebarShape::getChecks() const {
  static constexpr Check all[]{warnOfShapes};
  return all;
}

}  // namespace Vantrel::Engine
