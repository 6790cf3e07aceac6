#include "engine/networks/refit.h"
#include <map>
#include <set>
#include "engine/connectors/fittingCategories.h"
#include "engine/connectors/joints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/planes.h"
#include "engine/networks/fittingWays.h"
#include "engine/networks/transitions.h"
#include "engine/runs/pipeSettings.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Trf, geo::Vec;
using enum BuiltInParameter;

bool isFitting(const Element& e) { return cast<FamilyInstance>(&e) && isFittingCategory(e.getCategoryId()); }
std::optional<FittingKind> findFittingKind(const Element& e) {
  const FamilySymbol* type = isFitting(e) ? static_cast<const FamilyInstance&>(e).getMasterFamilySymbol() : nullptr;
  return type ? kindOf(*type) : std::nullopt;
}
bool isTransition(const Element& e) { return findFittingKind(e) == FittingKind::Transition; }

static constexpr double kInLine = 1e-6;  // differences of directions

// --- axes

// The point that is nearest to all lines; where they are parallel, as far along them as the middle of their points, or
// as another one.
static Vec meetingOf(const std::vector<std::pair<Vec, Vec>>& lines, const std::optional<Vec>& beside = {}) {
  Trf sum{{}, {}, {}, {}};
  Vec at, middle;
  const auto add = [&](Vec d, Vec point, double across, double along) {
    const auto part = [&](Vec v) { return v * across + d * (dot(d, v) * (along - across)); };
    sum.x += part({1, 0, 0}), sum.y += part({0, 1, 0}), sum.z += part({0, 0, 1});
    at += part(point);
  };
  for (const auto& [point, d] : lines) add(d, point, 1, 0), middle += point / double(lines.size());
  const bool areParallel = std::all_of(lines.begin(), lines.end(),
                                       [&](const auto& l) { return length(cross(l.second, lines[0].second)) < 1e-4; });
  if (areParallel) add(lines[0].second, beside.value_or(middle), 0, 1);
  const auto back = sum.inverse();
  return back ? back->vector(at) : middle;
}

Vec cornerOf(const FamilyInstance& fitting) {
  std::vector<std::pair<Vec, Vec>> axes;
  for (const Connector& c : fitting.getConnectors()) {
    const Frame at = fitting.placeOf(c);
    axes.emplace_back(at.origin, at.z());
  }
  return axes.empty() ? geo::toVec(fitting.getLocation()) : meetingOf(axes);
}

// --- bent

static double angleBetween(Vec a, Vec b) { return std::atan2(length(cross(a, b)), dot(a, b)); }

// The angle by which what comes in at the fitting's first connector leaves by another one. None: nothing tells.
static std::optional<double> angleTo(const FamilyInstance& fitting, const std::vector<FittingWay>& ways,
                                     const FittingWay& exit) {
  const std::span<const Connector> connectors = fitting.getConnectors();
  for (const FittingWay& w : ways)
    if (w.number == connectors[0].number && &w != &exit) return angleBetween(-w.out, exit.out);
  for (const FittingWay& w : ways)  // where that is free, the one that leads on from it tells as well
    if (connectors.size() > 2 && w.number == connectors[1].number && &w != &exit) return angleBetween(w.out, exit.out);
  return {};
}
static bool bend(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  const bool isElbow = fitting.getConnectors().size() == 2;
  const QynPipeSettingsElem& settings = getPipeSettings(fitting.document());
  for (const FittingWay& w : ways) {
    const Connector& c = *Connector::find(fitting, w.number);
    const auto given = fitting.give(c, CONNECTOR_ANGLE);
    if (!given || given->driverId == ElementId() || !fitting.canDrive(given->driverId)) continue;
    const std::optional<double> wanted = angleTo(fitting, ways, w);
    if (!wanted) continue;
    constexpr double square = geo::kPi / 2;
    const double angle = std::abs(*wanted - square) < 1e-9 ? square
                                                           : std::round(*wanted * 1e9) / 1e9;  // shapes are shared
    if (const double increment = isElbow ? settings.elbowAngleIncrement : 0; increment > geo::kEqual) {
      const double nearest = std::round(angle / increment) * increment;
      if (std::abs(nearest - angle) > settings.connectorTolerance) return false;
    }
    // A branch that leans more than this would run along its main.
    const double least = isElbow ? 0.01 : geo::kPi / 12, most = geo::kPi - (isElbow ? 0.05 : least);
    if (angle < least || angle > most) return false;
    if (setValue(fitting, c, CONNECTOR_ANGLE, angle) != Err::None) return false;
    fitting.regenerate(fitting.document());
    return true;
  }
  return true;
}

// --- turned

// A transition is as wide and high as its runs: it may stand on its head, but only a round one on its side.
static bool mayLieAcross(const FamilyInstance& fitting) {
  const auto isRound = [&](const Connector& c) { return ConnectorAt{&fitting, c.number}.profile().isRound(); };
  return !isTransition(fitting) || std::ranges::all_of(fitting.getConnectors(), isRound);
}
// How all connectors come to lead where their ways do. None: they cannot.
static std::optional<Trf> turnOf(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  std::vector<Frame> own;
  for (const FittingWay& w : ways) own.push_back(fitting.placeOf(*Connector::find(fitting, w.number)));
  Trf turn;
  std::size_t bent = 1;
  const auto isStraight = [](Vec a, Vec b) { return length(cross(a, b)) < 1e-4; };
  while (bent < ways.size() && (isStraight(ways[0].out, ways[bent].out) || isStraight(own[0].z(), own[bent].z())))
    ++bent;
  if (bent < ways.size())
    turn = axesAlong(ways[0].out, ways[bent].out) * *axesAlong(own[0].z(), own[bent].z()).inverse();
  else {  // straight on: its height leads where that of the run does
    const auto hasSides = [](const FittingWay& w) { return !w.other.profile().isRound(); };
    const auto angular = std::ranges::find_if(ways, hasSides);
    const Frame there = (angular == ways.end() ? ways[0] : *angular).other.place();
    const Vec now = geo::shortestTurn(own[0].z(), ways[0].out).vector(own[0].y);
    std::vector<Vec> sides{-there.y};  // or the other way, or across it, as a valve that was turned so
    if (mayLieAcross(fitting)) sides.insert(sides.end(), {there.x, -there.x});
    Vec up = there.y;
    for (const Vec side : sides)
      if (dot(side, now) > dot(up, now) + 0.01) up = side;
    turn = axesAlong(ways[0].out, up) * *axesAlong(own[0].z(), own[0].y).inverse();
  }
  const double tolerance = std::max(kInLine, getPipeSettings(fitting.document()).connectorTolerance);
  for (std::size_t i = 0; i < ways.size(); ++i)
    if (angleBetween(turn.vector(own[i].z()), ways[i].out) > tolerance) return {};
  return turn;
}

// An upright run has no side of its own: it turns about its line to fit, unless it fits what its other end is joined
// to. A transition to a round neck turns with it.
static bool canTurn(const FittingWay& w) {
  const Run* run = w.run();
  if (!run || w.isSide() || !run->isUpright()) return false;
  const ConnectorAt far{run, 1 - w.other.number};
  const auto there = joinedTo(*run, far.number);
  if (!there || !fitEachOther(*there, far)) return true;
  const Element& beside = *there->owner;
  return isTransition(beside) && std::ranges::any_of(ConnectorOwner::find(beside)->getConnectors(), [&](auto& c) {
           return shapeOf({&beside, c.number}) == ConnectorProfileType::RoundProfile;
         });
}
static void turnRisers(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  for (const FittingWay& w : ways) {
    const ConnectorAt own{&fitting, w.number};
    if (canTurn(w) && areAskew(own, w.other)) fitting.document().edit(*w.run())->up = geo::toXYZ(own.place().y);
  }
}
// Its wide side goes on that of the run from which it comes.
static void layRisers(const std::vector<FittingWay>& ways) {
  for (const FittingWay& w : ways) {
    if (!canTurn(w) || w.run()->getConnectors().size() > 2 || w.other.profile().isRound()) continue;
    for (const FittingWay& from : ways) {
      const Profile before = from.other.profile(), own = w.other.profile();
      if (&from == &w || !from.run() || from.isSide() || before.isRound()) continue;
      const bool isWideAlike = (before.width < before.height) == (own.width < own.height);
      const Frame there = from.other.place();
      const Vec up = geo::shortestTurn(-from.out, w.out).vector(isWideAlike ? there.y : there.x);
      if (std::abs(dot(up, w.other.place().y)) < 0.9999) w.run()->document().edit(*w.run())->up = geo::toXYZ(up);
      break;
    }
  }
}

// --- sized

static bool isSmaller(const Profile& a, const Profile& b) {
  const double areas[]{a.width * a.height, b.width * b.height};
  return std::abs(areas[0] - areas[1]) > geo::kEqual ? areas[0] < areas[1] : a.width < b.width - geo::kEqual;
}

// Connectors of one parameter have one size. Past a branch, that is the size of the largest run there, whatever has
// changed. Elsewhere it is that of the run whose size differs from what it is joined to, for it has just changed, and
// the wider one often has no room; if none does, all run on as they are, unless those of the fitting's own shape agree
// on another one. Runs of that shape say it, if there are any.
static void takeSizes(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  struct Wish {
    int number;
    Profile size;
    bool isOfItsShape, isNew;
  };
  std::map<ElementId, std::vector<Wish>> wishes;  // by what drives their connectors
  for (const FittingWay& w : ways) {
    if (w.isSide()) continue;
    const Connector& c = *Connector::find(fitting, w.number);
    const Profile seen = seenBy(fitting.placeOf(c), w.other), now = ConnectorAt{&fitting, w.number}.profile();
    const auto given = fitting.give(c, now.isRound() ? CONNECTOR_RADIUS : CONNECTOR_WIDTH);
    if (!given || given->driverId == ElementId()) continue;
    const auto joined = joinedTo(*w.other.owner, w.other.number);
    const bool isNew = joined && !areAlike(seenBy(w.other.place(), *joined), w.other.profile());
    std::vector<Wish>& all = wishes[given->driverId];
    const bool isOfItsShape = seen.shape == now.shape;
    if (!all.empty() && all[0].isOfItsShape && !isOfItsShape) continue;
    if (!all.empty() && !all[0].isOfItsShape && isOfItsShape) all.clear();
    all.push_back({w.number, inShape(now.shape, seen), isOfItsShape, isNew});
  }
  const bool branches = fitting.getConnectors().size() > 2;
  for (const auto& [driverId, all] : wishes) {
    const auto largest = std::ranges::max_element(all, isSmaller, &Wish::size);
    const auto latest = std::ranges::find(all, true, &Wish::isNew);
    const bool agree = std::ranges::all_of(
        all, [&](const Wish& w) { return w.isOfItsShape && areAlike(w.size, all[0].size); });
    const auto chosen = branches ? largest : latest == all.end() && agree ? all.begin() : latest;
    if (chosen != all.end() && !areAlike(chosen->size, ConnectorAt{&fitting, chosen->number}.profile()))
      setProfileOf(fitting, chosen->number, chosen->size);
  }
  fitting.regenerate(fitting.document());
}

// --- placed

// Its axes lie on those of the runs; where it is joined to what stands still, it stands there.
static std::optional<Vec> moveOf(const FamilyInstance& fitting, const std::vector<FittingWay>& ways, Stays stays) {
  std::vector<std::pair<Vec, Vec>> lines;
  std::optional<Vec> fixed;
  for (const FittingWay& w : ways) {
    const Vec own = fitting.placeOf(*Connector::find(fitting, w.number)).origin;
    const Vec by = w.through - own;
    if (!w.run() && w.transitionId == ElementId() && !fixed) fixed = by;
    lines.emplace_back(by, w.isSide() ? w.run()->at(w.run()->line->closest(w.through).parameter).z() : w.out);
  }
  const Vec by = fixed ? *fixed : meetingOf(lines, stays == Stays::No ? std::nullopt : std::optional(Vec()));
  for (const auto& [point, d] : lines)
    if (length(cross(by - point, d)) > geo::kShortCurve) return {};
  return by;
}

namespace {
struct Reach {
  const Run* run;
  int end;
  Vec to;
};
}  // namespace

static bool canAllReach(const std::vector<Reach>& ends) {
  return std::all_of(ends.begin(), ends.end(), [&](const Reach& r) {
    for (const Reach& other : ends)  // both ends of a run at one fitting
      if (other.run == r.run && other.end != r.end)
        return dot(r.to - other.to, r.run->getEnd(r.end) - r.run->getEnd(other.end)) > 0;
    return r.run->canReach(r.end, r.to);
  });
}

// Those that lie in one line come first, as in the families of tees and crosses.
static std::vector<std::size_t> inLineFirst(const std::vector<Vec>& ways) {
  std::vector<std::size_t> order(ways.size());
  for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
  if (ways.size() < 3) return order;
  std::pair<std::size_t, std::size_t> best{0, 1};
  for (std::size_t i = 0; i < ways.size(); ++i)
    for (std::size_t j = i + 1; j < ways.size(); ++j)
      if (dot(ways[i], ways[j]) < dot(ways[best.first], ways[best.second]) - kInLine) best = {i, j};
  std::swap(order[0], order[best.first]);
  std::swap(order[1], *std::find(order.begin(), order.end(), best.second));
  return order;
}
// Trays are open above, and so are their fittings: a bend to the other side has its ends the other way round.
static bool isOpenAbove(const Element& fitting) {
  return fitting.getCategoryId() == BuiltInCategory::OST_CableTrayFitting;
}
static double sideOf(const Frame& first, const Frame& last) { return dot(cross(first.z(), last.z()), first.y); }

static bool joinTo(const FamilyInstance& fitting, const std::vector<ConnectorAt>& ends) {
  const std::span<const Connector> connectors = fitting.getConnectors();
  if (connectors.size() < ends.size()) return false;
  std::vector<Vec> own, wanted;
  for (const Connector& c : connectors) own.push_back(fitting.placeOf(c).z());
  for (const ConnectorAt& c : ends) wanted.push_back(-c.place().z());
  std::vector<std::size_t> ownOrder = inLineFirst(own), order = inLineFirst(wanted);
  if (isTransition(fitting) && shapeOf({&fitting, connectors[0].number}) != shapeOf(ends[0]))
    std::swap(ownOrder[0], ownOrder[1]);
  if (isOpenAbove(fitting) && ends.size() > 1) {
    const Frame first = fitting.placeOf(connectors[ownOrder[0]]), last = fitting.placeOf(connectors[ownOrder.back()]);
    // Seen from within the fitting, its runs lead the other way, both of them.
    if (sideOf(first, last) * sideOf(ends[order[0]].place(), ends[order.back()].place()) < -0.01)
      std::swap(order[0], order[1]);
  }
  for (std::size_t i = 0; i < ends.size(); ++i) {
    const ConnectorAt& end = ends[order[i]];
    if (join(fitting, connectors[ownOrder[i]].number, *end.owner, end.number) != Err::None) return false;
  }
  return true;
}

// Where all that it joins has become of another shape, so does the fitting, as the types of its runs say. Invalid: it
// stays as it is.
static ElementId typeForShapes(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  std::set<ConnectorProfileType> shapes;
  bool fits = true;
  for (const FittingWay& w : ways) {
    if (w.isSide()) continue;
    shapes.insert(shapeOf(w.other));
    fits = fits && shapeOf(w.other) == shapeOf({&fitting, w.number});
  }
  const FamilySymbol* now = fits ? nullptr : fitting.getMasterFamilySymbol();
  std::optional<FittingKind> kind = now ? kindOf(*now) : std::nullopt;
  if (shapes.size() > 1 && kind != FittingKind::Transition) return {};
  if (shapes.size() > 1) {
    std::vector<const Run*> runs;
    for (const FittingWay& w : ways) runs.push_back(w.run());
    return findTransition(runs, *shapes.begin(), *shapes.rbegin());
  }
  for (const FittingWay& w : ways)
    if (const AbsCurveType* type = kind && w.run() ? w.run()->getType() : nullptr)
      if (const ElementId other = type->getFitting(*kind); fitting.document().find<FamilySymbol>(other))
        return other == fitting.typeId ? ElementId() : other;
  return {};
}
static bool changeType(const FamilyInstance& fitting, const std::vector<FittingWay>& ways, ElementId typeId) {
  ADocument& document = fitting.document();
  std::vector<ConnectorAt> ends;  // transitions stay if they can: people may have insulated them, or said more of them
  for (const FittingWay& w : ways) {
    ends.push_back(*joinedTo(fitting, w.number));
    separate(fitting, w.number, *ends.back().owner, ends.back().number);
  }
  document.edit(fitting)->typeId = typeId;
  fitting.regenerate(document);
  return joinTo(fitting, ends);
}

static bool standsOnItsHead(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  const auto isPlain = [](const FittingWay& w) { return w.transitionId == ElementId() && !w.isSide(); };
  if (!isOpenAbove(fitting) || ways.size() < 2 || !std::all_of(ways.begin(), ways.end(), isPlain)) return false;
  const auto own = [&](const FittingWay& w) { return fitting.placeOf(*Connector::find(fitting, w.number)); };
  return sideOf(own(ways[0]), own(ways.back())) * sideOf(ways[0].other.place(), ways.back().other.place()) < -0.01;
}
static bool turnRound(const FamilyInstance& fitting, const std::vector<FittingWay>& ways) {
  std::vector<ConnectorAt> ends;
  for (const FittingWay& w : ways) {
    ends.push_back(w.other);
    separate(fitting, w.number, *w.other.owner, w.other.number);
  }
  return joinTo(fitting, ends);
}

static bool tryRefit(const FamilyInstance& fitting, Stays stays) {
  ADocument& document = fitting.document();
  std::vector<FittingWay> ways = waysOf(fitting);
  if (ways.empty()) return true;
  layRisers(ways);
  if (standsOnItsHead(fitting, ways)) {
    if (!turnRound(fitting, ways)) return false;
    ways = waysOf(fitting);
  }
  if (!bend(fitting, ways)) return false;
  const std::optional<Trf> turn = turnOf(fitting, ways);
  if (!turn) return false;
  if (!turn->isNear({}, 1e-9)) {
    const Trf now = fitting.getTrf();
    Trf there = *turn * now;
    there.origin = now.origin;
    putAt(fitting, there);
  }
  turnRisers(fitting, ways);
  takeSizes(fitting, ways);
  const std::optional<Vec> by = moveOf(fitting, ways, stays);
  if (!by || (stays == Stays::There && length(*by) > geo::kShortCurve)) return false;
  if (length(*by) > geo::kEqual) putAt(fitting, Trf::move(*by) * fitting.getTrf());
  std::vector<Reach> ends;
  for (FittingWay& w : ways) {
    const std::optional<Vec> start = startBehind(fitting, w);
    if (!start) return false;
    if (w.run() && !w.isSide()) ends.push_back({w.run(), w.other.number, *start});
  }
  if (!canAllReach(ends)) return false;
  for (const Reach& r : ends)
    if (!near(r.run->getEnd(r.end), r.to, geo::kEqual)) document.edit(*r.run)->setEnd(r.end, r.to);
  return true;
}

bool refit(const FamilyInstance& fitting, Stays stays) {
  ADocument& document = fitting.document();
  const std::vector<FittingWay> ways = waysOf(fitting);
  const ElementId other = typeForShapes(fitting, ways);
  const bool isDone = !(other == ElementId()) &&
                      asOne(document, [&] { return changeType(fitting, ways, other) && tryRefit(fitting, stays); });
  return isDone || asOne(document, [&] { return tryRefit(fitting, stays); });
}

// --- of another make

static std::optional<FittingKind> asWhatNamed(const AbsCurveType& type, ElementId symbolId) {
  for (int kind = 0; kind <= int(FittingKind::MultiShapeTransition); ++kind)
    if (type.getFitting(FittingKind(kind)) == symbolId) return FittingKind(kind);
  return {};
}
// Whether it leads aside out of a tee or a cross, whose type follows from the runs that go straight on.
static bool isBranch(const FamilyInstance& fitting, int number) {
  const std::span<const Connector> connectors = fitting.getConnectors();
  std::vector<Vec> ways;
  for (const Connector& c : connectors) ways.push_back(c.place.z());
  const std::vector<std::size_t> order = inLineFirst(ways);
  return order.size() > 2 && connectors[order[0]].number != number && connectors[order[1]].number != number;
}
// The type that a fitting at this run gets now that the run has another one. Invalid: it keeps its own.
static ElementId typeFrom(const Run& run, const AbsCurveType& before, const FamilyInstance& fitting) {
  const std::optional<FittingKind> kind = asWhatNamed(before, fitting.typeId);
  const AbsCurveType* now = kind ? run.getType() : nullptr;
  if (!now) return {};
  for (const FittingWay& w : waysOf(fitting)) {
    const AbsCurveType* other = w.run() && w.run() != &run && !w.isSide() ? w.run()->getType() : nullptr;
    if (isBranch(fitting, w.number) ? w.run() == &run : other && other->getFitting(*kind) == fitting.typeId) return {};
  }
  const ElementId wanted = now->getFitting(*kind);
  return run.document().find<FamilySymbol>(wanted) && !(wanted == fitting.typeId) ? wanted : ElementId();
}
void renewFittings(const Run& run, const AbsCurveType& before) {
  ADocument& document = run.document();
  for (const int end : {0, 1}) {
    const auto joined = joinedTo(run, end);
    if (!joined || !isFitting(*joined->owner)) continue;
    const auto* fitting = static_cast<const FamilyInstance*>(joined->owner);
    ElementId oldId;  // of the transition between, if another one is to come
    if (isTransition(*fitting))
      for (const FittingWay& w : waysOf(*fitting))
        if (w.other.owner != &run && isFitting(*w.other.owner)) {
          if (!(typeFrom(run, before, *fitting) == ElementId())) oldId = fitting->id();
          fitting = static_cast<const FamilyInstance*>(w.other.owner);
          break;
        }
    const ElementId other = typeFrom(run, before, *fitting);
    if (oldId == ElementId() && other == ElementId()) continue;
    asOne(document, [&] {
      for (FittingWay& w : waysOf(*fitting))
        if (!(oldId == ElementId()) && w.transitionId == oldId) removeTransition(*fitting, w);
      return (other == ElementId() || changeType(*fitting, waysOf(*fitting), other)) &&
             tryRefit(*fitting, Stays::Along);
    });
  }
}

// --- new ones

static const FamilyInstance* createFitting(ADocument& document, ElementId symbolId, const ConnectorAt& at) {
  const auto* symbol = document.find<FamilySymbol>(symbolId);
  if (!symbol) return nullptr;
  const ElementId made = FamilyInstance::create(document, geo::toXYZ(at.place().origin), *symbol, nullptr,
                                                at.owner->levelId, StructuralType::NonStructural);
  const auto& fitting = document.at<FamilyInstance>(made);
  fitting.regenerate(document);
  return &fitting;
}

// Transitions at necks come by themselves, and give way where there is no room for both.
static ElementId insertWithRoom(ADocument& document, const std::vector<ConnectorAt>& ends,
                                FunctionRef<ElementId()> insert) {
  const auto isBehindNeck = [](const ConnectorAt& end) {
    const Run* run = end.number < 2 ? cast<Run>(end.owner) : nullptr;
    return run && hasTransitionAtNeck(*run, 1 - end.number);
  };
  if (std::ranges::none_of(ends, isBehindNeck)) return insert();
  ElementId made;
  if (!asOne(document, [&] { return !((made = insert()) == ElementId()); })) {
    makeRoom(ends);
    made = insert();
  }
  return made;
}
static ElementId placeBetween(ADocument& document, FittingKind kind, const std::vector<ConnectorAt>& ends) {
  std::vector<const Run*> runs;
  for (const ConnectorAt& end : ends)
    if (const Run* run = cast<Run>(end.owner)) runs.push_back(run);
  const bool leadsOver = kind == FittingKind::Transition || kind == FittingKind::MultiShapeTransition;
  const AbsCurveType* type = runs.empty() ? nullptr : runs[0]->getType();
  const ElementId symbolId = leadsOver ? findTransition(runs, shapeOf(ends[0]), shapeOf(ends[1]))
                             : type    ? type->getFitting(kind)
                                       : ElementId();
  const FamilyInstance* fitting = createFitting(document, symbolId, ends[0]);
  if (!fitting) return {};
  for (const ConnectorAt& end : ends)  // which were joined without a fitting
    for (const ConnectorAt& other : ends)
      for (const ConnectorId& joined : getJoined(*end.owner, end.number))
        if (joined == ConnectorId{other.owner->id(), other.number})
          separate(*end.owner, end.number, *other.owner, other.number);
  if (!joinTo(*fitting, ends)) return {};
  return refit(*fitting, Stays::No) ? fitting->id() : ElementId();
}
ElementId insertFitting(ADocument& document, FittingKind kind, const std::vector<ConnectorAt>& ends) {
  const bool leadsOver = kind == FittingKind::Transition || kind == FittingKind::MultiShapeTransition;
  if (leadsOver)
    if (const FamilyInstance* there = transitionBetween(ends[0], ends[1])) return there->id();  // it came by itself
  const auto place = [&] { return placeBetween(document, kind, ends); };
  return leadsOver ? place() : insertWithRoom(document, ends, place);
}

// Its first connector lies on the run that goes on.
static ElementId placeTap(ADocument& document, const ConnectorAt& branch, const Run& main) {
  const Run* run = cast<Run>(branch.owner);
  const AbsCurveType* types[]{run ? run->getType() : nullptr, main.getType()};
  const FamilyInstance* tap = nullptr;
  for (const AbsCurveType* type : types)
    if (!tap && type) tap = createFitting(document, type->getFitting(FittingKind::Tap), branch);
  if (!tap || tap->getConnectors().size() != 2) return {};
  const int foot = tap->getConnectors()[0].number, head = tap->getConnectors()[1].number;
  const int side = document.edit(main)->addTap();
  if (join(*tap, foot, main, side) != Err::None || join(*tap, head, *branch.owner, branch.number) != Err::None)
    return {};
  return refit(*tap, Stays::No) ? tap->id() : ElementId();
}
ElementId insertTap(ADocument& document, const ConnectorAt& branch, const Run& main) {
  return insertWithRoom(document, {branch}, [&] { return placeTap(document, branch, main); });
}

}  // namespace Vantrel::Engine
