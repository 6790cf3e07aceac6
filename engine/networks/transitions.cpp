#include "engine/networks/transitions.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/refit.h"
#include "engine/repeats/standing.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Trf, geo::Vec;

// --- behind a fitting

static FittingKind kindOfTransition(bool areOfOneShape) {
  return areOfOneShape ? FittingKind::Transition : FittingKind::MultiShapeTransition;
}
ElementId findTransition(const std::vector<const Run*>& runs, ConnectorProfileType one, ConnectorProfileType other) {
  for (const Run* run : runs)
    if (const AbsCurveType* type = run ? run->getType() : nullptr)
      if (const auto* symbol = run->document().find<FamilySymbol>(type->getFitting(kindOfTransition(one == other)));
          symbol && leadsBetween(*symbol, one, other))
        return symbol->id();
  return {};
}

// Its first connector lies at the fitting, the second one leads on. Gives the place of that.
static std::optional<Frame> placeTransition(const FamilyInstance& transition, int near, int far, const Frame& at,
                                            const Profile& from, const Profile& to) {
  const auto take = [&](int number, const Profile& p) {
    if (!areAlike(ConnectorAt{&transition, number}.profile(), p)) setProfileOf(transition, number, p);
  };
  take(near, from), take(far, to);
  transition.regenerate(transition.document());
  const Frame own = transition.placeOf(*Connector::find(transition, near));
  Trf turn = axesAlong(-at.z(), at.y) * *axesAlong(own.z(), own.y).inverse();
  turn.origin = at.origin - turn.vector(own.origin);
  putAt(transition, turn * transition.getTrf());
  const Frame end = transition.placeOf(*Connector::find(transition, far));
  return dot(end.z(), at.z()) > 1 - 1e-6 ? std::optional(end) : std::nullopt;
}

// The transition there, from shape to shape.
static bool leadsOverTo(const FamilyInstance& fitting, const FittingWay& way) {
  const auto& transition = fitting.document().at<FamilyInstance>(way.transitionId);
  const int near = joinedTo(fitting, way.number)->number;
  return std::all_of(transition.getConnectors().begin(), transition.getConnectors().end(), [&](const Connector& c) {
    return shapeOf({&transition, c.number}) ==
           shapeOf(c.number == near ? ConnectorAt{&fitting, way.number} : way.other);
  });
}
static void removeTransition(const FamilyInstance& fitting, FittingWay& way) {
  ADocument& document = fitting.document();
  document.remove({way.transitionId});
  way.transitionId = {};
  join(fitting, way.number, *way.other.owner, way.other.number);
}
static bool addTransition(const FamilyInstance& fitting, FittingWay& way) {
  ADocument& document = fitting.document();
  const ConnectorProfileType near = shapeOf({&fitting, way.number}), far = shapeOf(way.other);
  std::vector<const Run*> runs{way.run()};
  for (const FittingWay& w : waysOf(fitting)) runs.push_back(w.run());
  const auto* symbol = document.find<FamilySymbol>(findTransition(runs, near, far));
  if (!symbol) return false;
  const ElementId made = FamilyInstance::create(document, fitting.getLocation(), *symbol, nullptr, fitting.levelId,
                                                StructuralType::NonStructural);
  const auto& transition = document.at<FamilyInstance>(made);
  transition.regenerate(document);
  int first = transition.getConnectors()[0].number, second = transition.getConnectors()[1].number;
  if (shapeOf({&transition, first}) != near) std::swap(first, second);
  separate(fitting, way.number, *way.other.owner, way.other.number);
  join(fitting, way.number, transition, first);
  join(transition, second, *way.other.owner, way.other.number);
  way.transitionId = made;
  return true;
}

std::optional<Vec> startBehind(const FamilyInstance& fitting, FittingWay& way) {
  Frame at = fitting.placeOf(*Connector::find(fitting, way.number));
  if (way.isSide()) return at.origin;
  const Profile own = ConnectorAt{&fitting, way.number}.profile();
  if (own.isRound()) {  // it has no sides: what comes behind it lies as the run does
    const Trf axes = axesAlong(at.z(), way.other.place().y);
    at = {at.origin, -axes.y, axes.x};
  }
  const Profile wanted = seenBy(at, way.other);
  if (isTransition(fitting)) return own.shape == wanted.shape ? std::optional(at.origin) : std::nullopt;
  const bool fits = areAlike(own, wanted);
  const auto isBetween = [&] { return !(way.transitionId == ElementId()); };
  if (isBetween() && (fits || !leadsOverTo(fitting, way))) removeTransition(fitting, way);
  if (!fits && !isBetween() && !addTransition(fitting, way)) return at.origin;
  if (way.transitionId == ElementId()) return at.origin;
  const auto& transition = fitting.document().at<FamilyInstance>(way.transitionId);
  const int near = joinedTo(fitting, way.number)->number;
  for (const Connector& far : transition.getConnectors())
    if (far.number != near)
      if (const auto end = placeTransition(transition, near, far.number, at, own, wanted)) return end->origin;
  return {};
}

// --- between two runs

static bool isStiff(const Run& run) { return !run.isPlaceholder && !cast<QynFlexCurve>(&run); }

static void addBetween(const ConnectorAt& one, const ConnectorAt& other) {
  const Frame here = one.place(), there = other.place();
  const bool leadsOn = near(here.origin, there.origin, geo::kShortCurve) && dot(here.z(), there.z()) < 1e-6 - 1;
  if (!leadsOn || areAlike(one.profile(), seenBy(here, other))) return;
  const FittingKind kind = kindOfTransition(shapeOf(one) == shapeOf(other));
  ADocument& document = one.owner->document();
  asOne(document, [&] { return !(insertFitting(document, kind, {one, other}) == ElementId()); });
}
// The runs meet in its middle, where they did before it came. What ends a network stays where it is.
static void removeIdle(const FamilyInstance& transition) {
  const std::vector<FittingWay> ways = waysOf(transition);
  const auto leadsOn = [](const FittingWay& w) { return w.run() ? !w.isSide() : endsNetworks(*w.other.owner); };
  if (ways.size() != 2 || !leadsOn(ways[0]) || !leadsOn(ways[1])) return;
  const ConnectorAt one = ways[0].other, other = ways[1].other;
  if (!areAlike(one.profile(), seenBy(one.place(), other))) return;
  ADocument& document = transition.document();
  const Vec here = one.place().origin, there = other.place().origin;
  const Vec at = !ways[0].run() ? here : !ways[1].run() ? there : (here + there) * 0.5;
  asOne(document, [&] {
    document.remove({transition.id()});
    for (const ConnectorAt& c : {one, other})
      if (const Run* run = cast<Run>(c.owner)) document.edit(*run)->setEnd(c.number, at);
    return join(*one.owner, one.number, *other.owner, other.number) == Err::None;
  });
}

static bool leadsToEnd(const Element& transition) {
  return std::ranges::any_of(ConnectorOwner::find(transition)->getConnectors(), [&](const Connector& c) {
    const auto other = joinedTo(transition, c.number);
    return other && endsNetworks(*other->owner);
  });
}
void leadOver(const Run& run, bool isResized) {
  for (const int end : {0, 1}) {
    const std::optional<ConnectorAt> other = isStiff(run) ? joinedTo(run, end) : std::nullopt;
    if (!other) continue;
    const Run* next = other->number < 2 ? cast<Run>(other->owner) : nullptr;
    const bool isAsked = isResized || (next ? shapeOf(*other) != shapeOf({&run, end})
                                            : !isTransition(*other->owner) || leadsToEnd(*other->owner));
    if (!isAsked) continue;
    if (next ? isStiff(*next) : endsNetworks(*other->owner)) addBetween({&run, end}, *other);
    else if (isTransition(*other->owner)) removeIdle(static_cast<const FamilyInstance&>(*other->owner));
  }
}

// --- with what they join

bool FamilyInstance::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  return !ownConnectors.empty() && isTransition(*this) && liesBetween(*this, goes);
}
bool FamilyInstance::outlives(FunctionRef<bool(ElementId)> goes) const { return !comesAlong(goes); }

}  // namespace Vantrel::Engine
