/*
 * Keeps transitions where a run meets something of another shape or size. Behind a fitting,
 * startBehind adds, removes or places one and tells where the run begins. Between runs, or a run
 * and a neck, which is a connector of something that ends networks, leadOver inserts one and
 * removeIdle takes it out once both sides are alike. The other functions let a run reach the neck
 * itself, take such joints apart, and decide whether a transition goes along with or outlives its
 * neighbours. Most of them change the document, so pointers to a transition must not be used after
 * it was removed.
 */
#include "engine/networks/transitions.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilySymbol.h"
#include "engine/networks/insulation.h"
#include "engine/networks/refit.h"
#include "engine/parameters/parameters.h"
#include "engine/repeats/standing.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Trf, geo::Vec;

// --- behind a fitting

static FittingKind kindOfTransition(bool areOfOneShape) {
  return areOfOneShape ? FittingKind::Transition : FittingKind::MultiShapeTransition;
}
// The first run whose type names a fitting transition decides, so the order of the runs is one of
// preference. Null runs are skipped.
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
  // Sizes are set only where they differ.
  const auto take = [&](int number, const Profile& p) {
    if (!areAlike(ConnectorAt{&transition, number}.profile(), p)) setProfileOf(transition, number, p);
  };
  take(near, from), take(far, to);
  // New sizes can shift the connectors, so it is regenerated before their places are read.
  transition.regenerate(transition.document());
  const Frame own = transition.placeOf(*Connector::find(transition, near));
  // Turns the transition until its near connector looks against the fitting's and their y axes
  // agree.
  Trf turn = axesAlong(-at.z(), at.y) * *axesAlong(own.z(), own.y).inverse();
  // Chosen so that the near connector lands on the fitting's: if it lies at x = -0.5 once turned,
  // and the fitting's connector at 10, the origin becomes 10.5.
  turn.origin = at.origin - turn.vector(own.origin);
  putAt(transition, turn * transition.getTrf());
  const Frame end = transition.placeOf(*Connector::find(transition, far));
  // The run can only go on if the far connector looks the same way as the fitting's; otherwise
  // there is no place, though the transition has been moved by then.
  return dot(end.z(), at.z()) > 1 - 1e-6 ? std::optional(end) : std::nullopt;
}

// The transition there, from shape to shape.
static bool leadsOverTo(const FamilyInstance& fitting, const FittingWay& way) {
  // Compares shapes only, since sizes can be set on a transition that stands there already. The
  // way must have one.
  const auto& transition = fitting.document().at<FamilyInstance>(way.transitionId);
  const int near = joinedTo(fitting, way.number)->number;
  return std::all_of(transition.getConnectors().begin(), transition.getConnectors().end(), [&](const Connector& c) {
    return shapeOf({&transition, c.number}) ==
           shapeOf(c.number == near ? ConnectorAt{&fitting, way.number} : way.other);
  });
}
// Closes the gap in the network: the fitting is joined straight to what was behind the transition,
// and the way is brought up to date.
void removeTransition(const FamilyInstance& fitting, FittingWay& way) {
  ADocument& document = fitting.document();
  document.remove({way.transitionId});
  way.transitionId = {};
  join(fitting, way.number, *way.other.owner, way.other.number);
}
static bool addTransition(const FamilyInstance& fitting, FittingWay& way) {
  ADocument& document = fitting.document();
  const ConnectorProfileType near = shapeOf({&fitting, way.number}), far = shapeOf(way.other);
  // The run on this way comes first, so its type has the say before those of the fitting's other
  // runs.
  std::vector<const Run*> runs{way.run()};
  for (const FittingWay& w : waysOf(fitting)) runs.push_back(w.run());
  const auto* symbol = document.find<FamilySymbol>(findTransition(runs, near, far));
  // Nothing has been changed yet, so the caller can go on without a transition.
  if (!symbol) return false;
  const ElementId made = FamilyInstance::create(document, fitting.getLocation(), *symbol, nullptr, fitting.levelId,
                                                StructuralType::NonStructural);
  const auto& transition = document.at<FamilyInstance>(made);
  transition.regenerate(document);
  int first = transition.getConnectors()[0].number, second = transition.getConnectors()[1].number;
  // The family may list its connectors in either order; the one with the fitting's shape has to be
  // the near one.
  if (shapeOf({&transition, first}) != near) std::swap(first, second);
  // The old joint has to go before the transition takes its place between the two.
  separate(fitting, way.number, *way.other.owner, way.other.number);
  join(fitting, way.number, transition, first);
  join(transition, second, *way.other.owner, way.other.number);
  way.transitionId = made;
  return true;
}

// Gives the point where the run behind this way has to start: the fitting's connector, or the far
// end of a transition. With the connector at x = 10 and a transition 0.5 long, that is 10.5. Empty
// means that the way cannot be served.
std::optional<Vec> startBehind(const FamilyInstance& fitting, FittingWay& way) {
  Frame at = fitting.placeOf(*Connector::find(fitting, way.number));
  if (way.isSide()) return at.origin;
  const Profile own = ConnectorAt{&fitting, way.number}.profile();
  if (own.isRound()) {  // it has no sides: what comes behind it lies as the run does
    const Trf axes = axesAlong(at.z(), way.other.place().y);
    at = {at.origin, -axes.y, axes.x};
  }
  const Profile wanted = seenBy(at, way.other);
  // No second transition is put behind a transition: its size may still differ, but not its shape.
  if (isTransition(fitting)) return own.shape == wanted.shape ? std::optional(at.origin) : std::nullopt;
  const bool fits = areAlike(own, wanted);
  const auto isBetween = [&] { return !(way.transitionId == ElementId()); };
  // One that is no longer needed goes, and so does one of wrong shapes, which the next line then
  // replaces.
  if (isBetween() && (fits || !leadsOverTo(fitting, way))) removeTransition(fitting, way);
  // Without a suitable family the run starts right at the fitting, although the two do not match.
  if (!fits && !isBetween() && !addTransition(fitting, way)) return at.origin;
  if (way.transitionId == ElementId()) return at.origin;
  const auto& transition = fitting.document().at<FamilyInstance>(way.transitionId);
  const int near = joinedTo(fitting, way.number)->number;
  for (const Connector& far : transition.getConnectors())
    if (far.number != near)
      if (const auto end = placeTransition(transition, near, far.number, at, own, wanted)) return end->origin;
  return {};
}

// --- between two runs, or a run and a neck

static bool isStiff(const Run& run) { return !run.isPlaceholder && !cast<QynFlexCurve>(&run); }

// To what the run leads without a fitting. None: it leads to nothing else, or a transition could not stand there.
static std::optional<ConnectorAt> directlyAt(const Run& run, int end) {
  // A placeholder or a flexible run never gets a transition this way.
  const std::optional<ConnectorAt> other = isStiff(run) ? joinedTo(run, end) : std::nullopt;
  if (!other) return {};
  // Numbers 0 and 1 are the ends of a run; on its side, no transition between runs can stand.
  const Run* next = other->number < 2 ? cast<Run>(other->owner) : nullptr;
  return (next ? isStiff(*next) : endsNetworks(*other->owner)) ? other : std::nullopt;
}
// Between two runs only the shape counts, so a change of size alone is not reported; at a neck the
// whole profile is compared.
bool isUnlike(const Run& run, int end) {
  const ConnectorAt own{&run, end};
  const std::optional<ConnectorAt> other = directlyAt(run, end);
  if (!other) return false;
  return cast<Run>(other->owner) ? shapeOf(*other) != shapeOf(own)
                                 : !areAlike(own.profile(), seenBy(own.place(), *other));
}

void leadOver(const Run& run, int end) {
  const ConnectorAt own{&run, end};
  const std::optional<ConnectorAt> other = directlyAt(run, end);
  if (!other) return;
  const Frame here = own.place(), there = other->place();
  // Both ends must lie at one point and look against each other: a cosine close to -1. At an angle
  // a transition cannot stand.
  const bool leadsOn = near(here.origin, there.origin, geo::kShortCurve) && dot(here.z(), there.z()) < 1e-6 - 1;
  if (!leadsOn || areAlike(own.profile(), seenBy(here, *other))) return;
  const FittingKind kind = kindOfTransition(shapeOf(own) == shapeOf(*other));
  // An invalid id makes the step return false, which tells asOne that it did not come about.
  asOne(run.document(), [&] { return !(insertFitting(run.document(), kind, {own, *other}) == ElementId()); });
}

static const FamilyInstance* transitionAt(const Element& owner, int number) {
  const std::optional<ConnectorAt> other = joinedTo(owner, number);
  return other && isTransition(*other->owner) ? static_cast<const FamilyInstance*>(other->owner) : nullptr;
}
// True if at least one side ends a network, whatever the other side is.
static bool leadsToEnd(const FamilyInstance& transition) {
  return std::ranges::any_of(transition.getConnectors(), [&](const Connector& c) {
    const auto other = joinedTo(transition, c.number);
    return other && endsNetworks(*other->owner);
  });
}

// Both sides meet at that point.
static bool joinWithout(const FamilyInstance& transition, const std::vector<FittingWay>& ways, Vec at) {
  // Taken beforehand, as the transition is gone after the next line. The ways must also have been
  // collected before, since they tell what to join.
  ADocument& document = transition.document();
  document.remove({transition.id()});
  // Only runs are pulled to the point; a neck keeps its place, so the caller has to choose the
  // neck's own.
  for (const FittingWay& w : ways)
    if (w.run()) document.edit(*w.run())->setEnd(w.other.number, at);
  return join(*ways[0].other.owner, ways[0].other.number, *ways[1].other.owner, ways[1].other.number) == Err::None;
}
// The runs meet in its middle, where they did before it came. What ends a network stays where it is.
void removeIdle(const Run& run, int end) {
  const FamilyInstance* transition = isStiff(run) ? transitionAt(run, end) : nullptr;
  const std::vector<FittingWay> ways = transition ? waysOf(*transition) : std::vector<FittingWay>();
  const auto leadsOn = [](const FittingWay& w) { return w.run() ? !w.isSide() : endsNetworks(*w.other.owner); };
  // Both sides must be the end of a run or something that ends networks. A transition beside
  // another fitting, or one with a loose side, is left alone.
  if (ways.size() != 2 || !leadsOn(ways[0]) || !leadsOn(ways[1])) return;
  const ConnectorAt one = ways[0].other, other = ways[1].other;
  // As long as the profiles differ, the transition is needed.
  if (!areAlike(one.profile(), seenBy(one.place(), other))) return;
  const Vec here = one.place().origin, there = other.place().origin;
  // Runs that end at 10 and 10.5 meet at 10.25; with a neck at 10 the run is drawn out to 10.
  const Vec at = !ways[0].run() ? here : !ways[1].run() ? there : (here + there) * 0.5;
  asOne(run.document(), [&] { return joinWithout(*transition, ways, at); });
}
bool hasTransitionAtNeck(const Run& run, int end) {
  const FamilyInstance* transition = transitionAt(run, end);
  return transition && leadsToEnd(*transition);
}
void removeIdleAtNeck(const Run& run, int end) {
  if (hasTransitionAtNeck(run, end)) removeIdle(run, end);
}

const FamilyInstance* transitionBetween(const ConnectorAt& one, const ConnectorAt& other) {
  // One connector compared with itself would find its own transition on both sides, so this is
  // ruled out first.
  if (one.owner == other.owner && one.number == other.number) return nullptr;
  const FamilyInstance* transition = transitionAt(*one.owner, one.number);
  return transition && transition == transitionAt(*other.owner, other.number) ? transition : nullptr;
}
// Takes the transition out even if the sizes differ, and draws the run out to the neck. False if
// there is none, or if the neck cannot be reached.
bool endAtNeck(const Run& run, int end) {
  if (!hasTransitionAtNeck(run, end)) return false;
  const FamilyInstance& transition = *transitionAt(run, end);
  const std::vector<FittingWay> ways = waysOf(transition);
  // A transition found here has the run on one side and what ends the network on the other, so the
  // way without a run is the neck.
  const Vec neck = (ways[0].run() ? ways[1] : ways[0]).other.place().origin, by = neck - run.getEnd(end);
  // The cross product with the unit direction is the neck's distance from the run's line.
  const bool isOnLine = length(cross(by, unit(run.getEnd(1) - run.getEnd(0)))) <= geo::kShortCurve;
  return isOnLine && run.canReach(end, neck) && joinWithout(transition, ways, neck);
}
// A transition may go only if nothing is lost with it: no insulation or lining around it, no
// comment and no mark.
bool mayGiveWay(const Run& run, int end) {
  if (!hasTransitionAtNeck(run, end)) return false;
  const FamilyInstance& transition = *transitionAt(run, end);
  const auto isEmpty = [&](BuiltInParameter text) {
    const ParameterValue said = getParameterValue(transition, text);
    const auto* own = std::get_if<std::string>(&said);
    // A value that is not text counts as empty.
    return !own || own->empty();
  };
  return findAround(transition, false).empty() && findAround(transition, true).empty() &&
         isEmpty(BuiltInParameter::ALL_MODEL_INSTANCE_COMMENTS) && isEmpty(BuiltInParameter::ALL_MODEL_MARK);
}
bool makeRoom(const std::vector<ConnectorAt>& near) {
  bool isMore = false;
  for (const ConnectorAt& c : near)
    if (const Run* run = c.number < 2 ? cast<Run>(c.owner) : nullptr) isMore |= endAtNeck(*run, 1 - c.number);
  return isMore;
}
bool isLedOver(const ConnectorAt& one, const ConnectorAt& other) {
  return transitionBetween(one, other) && (endsNetworks(*one.owner) || endsNetworks(*other.owner));
}
void takeApart(const ConnectorAt& one, const ConnectorAt& other) {
  // Runs first try to reach the neck, which takes out the transition and joins both directly.
  if (isLedOver(one, other))
    for (const ConnectorAt& c : {one, other})
      if (const Run* run = cast<Run>(c.owner)) endAtNeck(*run, c.number);
  // Asked again, since the answer may have changed: a transition that is still there is removed,
  // and with it the link; otherwise the direct joint is undone.
  if (isLedOver(one, other)) one.owner->document().remove({transitionBetween(one, other)->id()});
  else separate(*one.owner, one.number, *other.owner, other.number);
}
void removeLoose(const ConnectorAt& at) {
  // With fewer than two neighbours it leads from nothing to something, or the reverse, and is
  // removed.
  if (const FamilyInstance* transition = transitionAt(*at.owner, at.number);
      transition && waysOf(*transition).size() < 2)
    transition->document().remove({transition->id()});
}

void makeFree(const ConnectorAt& at) {
  // Loose transitions go first, so that one found below still has something on its other side.
  removeLoose(at);
  if (const FamilyInstance* transition = endsNetworks(*at.owner) ? transitionAt(*at.owner, at.number) : nullptr)
    for (const FittingWay& w : waysOf(*transition))
      if (w.run() && !w.isSide()) {
        // If the run reaches the neck, it is joined there directly and gets separated below. If
        // not, the transition stays with the run and is itself separated from the neck.
        endAtNeck(*w.run(), w.other.number);
        break;  // it may have gone
      }
  for (const ConnectorId& other : getJoined(*at.owner, at.number))
    separate(*at.owner, at.number, *at.owner->document().find(other.ownerId), other.number);
}

// --- with what they join

bool FamilyInstance::comesAlong(FunctionRef<bool(ElementId)> goes) const {
  // Families without connectors are sorted out before the costlier questions.
  return !ownConnectors.empty() && isTransition(*this) && liesBetween(*this, goes);
}
// One between a neck and a run serves only these: who deletes either, draws or places it anew. Beside another fitting
// none would come again.
bool FamilyInstance::outlives(FunctionRef<bool(ElementId)> goes) const {
  // What is no transition always outlives its neighbours here.
  if (ownConnectors.empty() || !isTransition(*this)) return true;
  bool isAtNeck = false, isAtFitting = false, losesOne = false;
  // Collects over all joints whether it touches a neck, touches a fitting, and loses a neighbour.
  for (const OwnConnector& own : ownConnectors)
    for (const ConnectorId& to : own.joined)
      if (const Element* e = document().find(to.ownerId))
        isAtNeck |= endsNetworks(*e), isAtFitting |= isFitting(*e), losesOne |= goes(to.ownerId);
  // Between a neck and a duct it goes when the duct goes. Between an elbow and a duct the first
  // part keeps it, and liesBetween alone decides.
  return !(isAtNeck && !isAtFitting && losesOne) && !liesBetween(*this, goes);
}

}  // namespace Vantrel::Engine
