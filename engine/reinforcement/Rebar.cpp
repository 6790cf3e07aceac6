/*
 * Tells what a set of equal bars consists of, how many there are and how long, changes its layout,
 * hooks and shape, and fits it to the other places of its group. The geometry comes from a BarSet
 * made anew from the stored fields. For groups, getFollowing names the fields that depend on the
 * concrete around this set; fittedLikeThis puts them into a copy of the group's state, and isLike
 * and becomeLike work with that copy. Layout changes are checked on a copy before they are stored,
 * and the layout parameters at the end go through the same setters.
 */
#include "engine/reinforcement/Rebar.h"
#include "engine/checks/Traces.h"
#include "engine/checks/warnings.h"
#include "engine/elements/Properties.h"
#include "engine/reinforcement/HeldBars.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

bool Rebar::hasOwnParameter(ElementId id) const {
  const RebarShape* shape = getShape();
  return shape && shape->definition->findParameter(id);
}
// What the shape works out by a formula cannot be set by hand. Whether anything else can be is
// left to the parent class.
bool Rebar::isParameterModifiable(ElementId id) const {
  const RebarShape* shape = getShape();
  const ShapeParameter* own = shape ? shape->definition->findParameter(id) : nullptr;
  return (!own || own->formula.empty()) && Parent::isParameterModifiable(id);
}

// --- in each place of a group

bool Rebar::reachesBothCovers(int axis) const {
  // Sides are numbered in pairs: 0 and 1 along x, 2 and 3 along y, 4 and 5 along the normal. When
  // both of a pair are held, the concrete settles the size along that axis.
  const auto isHeld = [&](int side) { return std::ranges::find(held, side, &HeldSide::side) != held.end(); };
  return isHeld(2 * axis) && isHeld(2 * axis + 1);
}
// These fields may differ from the group's without an edit: the layout of a set held at both ends
// along the normal, the origin of a row held at one end, and the shape's values of a set held on
// both sides along x or y. The predicate is not asked, so it does not matter what isLike and
// becomeLike pass.
FieldSet Rebar::getFollowing(FunctionRef<bool(ElementId)>) const {
  const ARuntimeClass& c = getRuntimeClass();
  return (reachesBothCovers(2) ? c.bitOf(&Rebar::layout) : 0) | (findEndOfRow() ? c.bitOf(&Rebar::origin) : 0) |
         (reachesBothCovers(0) || reachesBothCovers(1) ? c.bitOf(&Rebar::boundParameters) : 0);
}
// Out of the second one of both its sides: see HeldSide.
static Vec directionOf(const Rebar& set, int axis) {
  // The row runs from its origin along the normal or against it, so side 5 is where it ends,
  // whichever way that is.
  if (axis == 2) return set.getNormal() * (set.layout.onNormalSide ? 1 : -1);
  return axis == 0 ? geo::toVec(set.xVec) : geo::toVec(set.yVec) * (set.isTurnedOver ? -1 : 1);
}
// Somebody has mirrored or turned it: then it begins at the other cover.
static bool runsBack(const Rebar& a, const Rebar& b, int axis) {
  // For unit vectors, -0.5 means more than 120 degrees apart, so a small turn does not count as a
  // reversal.
  return dot(directionOf(a, axis), directionOf(b, axis)) < -0.5;
}
// Moves the origin of the given state to where this set lies, but just along those directions in
// which the host has decided the place. A difference that remains is a real one.
void Rebar::lieLikeThis(Element& state) const {
  Rebar& its = static_cast<Rebar&>(state);
  const Vec here = geo::toVec(origin);
  for (const HeldSide& h : held) {  // a cover has pushed it off its own place, which is no edit
    if (h.pushed == 0 || reachesBothCovers(h.side / 2)) continue;
    const Vec out = directionOf(*this, h.side / 2) * (h.side % 2 ? 1 : -1), there = geo::toVec(its.origin);
    // A shift is taken over just where the push explains it. With pushed at 0.1, this origin must
    // lie 0.1 further in than that of the state: the product is -0.1, the sum 0, and the state
    // moves in by 0.1. At any other distance the state stays.
    if (std::abs(dot(here - there, out) + h.pushed) < geo::kNear)
      its.origin = geo::toXYZ(there + out * dot(here - there, out));
  }
  for (int axis = 0; axis < 3; ++axis) {
    if (!reachesBothCovers(axis)) continue;
    const Vec along = directionOf(*this, axis);
    const BarSet set = runsBack(*this, its, axis) ? BarSet(*this) : BarSet();
    // A reversed state begins at the other cover, so the origin is mirrored through the middle of
    // the set: with the middle at 5 and the origin at 1, it belongs at 9.
    const Vec there = set.bar ? set.getMiddle() * 2 - here : here;
    its.origin = its.origin + geo::toXYZ(along * dot(there - geo::toVec(its.origin), along));
  }
}
// A row that begins at one end of its host stays there, however long that is; null: it has no such end.
const HeldSide* Rebar::findEndOfRow() const {
  // Sides 4 and 5 lie along the normal. A row held at both spans its host; then its length follows
  // the concrete, and no single end counts.
  const auto end = std::ranges::find_if(held, [](const HeldSide& h) { return h.side >= 4; });
  const bool isRow = layout.rule != RebarLayoutRule::Single;
  return isRow && end != held.end() && !reachesBothCovers(2) ? &*end : nullptr;
}
// Equal side numbers are not enough: in a reversed row, side 4 lies where the other row has side
// 5.
static bool holdSameEnd(const Rebar& a, const Rebar& b) {
  const HeldSide *own = a.findEndOfRow(), *its = b.findEndOfRow();
  return own && its && own->side == its->side && !runsBack(a, b, 2);
}
// The state, as long as this one, and as far off the same end.
Owner<Rebar> Rebar::fittedLikeThis(const Element& state) const {
  Owner<Rebar> fitted(static_cast<Rebar*>(ARuntimeClass::copyOf(state).relinquish()));
  if (holdSameEnd(*this, *fitted)) {
    const HeldSide *own = findEndOfRow(), *its = fitted->findEndOfRow();
    const Vec out = directionOf(*this, 2) * (own->side == 5 ? 1 : -1);
    const Vec there = geo::toVec(fitted->origin), here = geo::toVec(origin);
    // Moves the copy along the row until it is as far off this host's cover as the state is off
    // its own. With the cover at 10, this origin at 9.8 and held 0.2 off, and the state held 0.5
    // off, the result is 9.8 + 0.2 - 0.5 = 9.5.
    const Vec at = there + out * (dot(here - there, out) + own->within - its->within);
    // Within the tolerance the origin is taken over exactly, so that the test for equality in
    // becomeLike finds nothing to move.
    fitted->origin = near(at, here) ? origin : geo::toXYZ(at);
  }
  // Between two covers, length and shape values are those of this concrete, not of the place that
  // the state comes from.
  if (reachesBothCovers(2)) fitted->layout.length = layout.length;
  if (reachesBothCovers(0) || reachesBothCovers(1))
    fitted->boundParameters.change([&](auto& values) {
      for (const auto& [id, value] : *boundParameters)
        if (hasOwnParameter(id)) values[id] = value;
    });
  return fitted;
}
bool Rebar::isLike(const Element& state) const {
  const FieldSet own = getFollowing([](ElementId) { return true; });
  const Owner<Rebar> fitted = fittedLikeThis(state);
  return std::ranges::all_of(getRuntimeClass().fields,
                             [&](const Field& f) { return !(f.bit & own) || f.equal(*this, *fitted); });
}
// All else it has by now, and the state no more.
void Rebar::becomeLike(const Element& state) const {
  const ARuntimeClass& c = getRuntimeClass();
  const FieldSet own = getFollowing([](ElementId) { return true; });
  const Owner<Rebar> fitted = fittedLikeThis(state);
  // Settled before anything is written, for the answer rests on layout and held, which change
  // below.
  const bool isSameEnd = holdSameEnd(*this, *fitted);
  const Edit<Rebar> writable = document().edit(*this);
  if (own & c.bitOf(&Rebar::layout)) writable->layout = fitted->layout;
  if (own & c.bitOf(&Rebar::boundParameters)) writable->boundParameters = fitted->boundParameters;
  // If the origin does not follow the host, or is right already, held and settledAs stay as they
  // are too.
  if (!(own & c.bitOf(&Rebar::origin)) || geo::toVec(origin) == geo::toVec(fitted->origin)) return;
  writable->origin = fitted->origin;
  const HeldSide* its = fitted->findEndOfRow();
  if (isSameEnd) {
    for (int i = 0; i < writable->held.size(); ++i)
      if (writable->held[i].side >= 4) writable->held[i].within = its->within;
  } else {
    // The row does not begin at the same end as in the state, so its own hold along the normal is
    // dropped, and that of the state takes its place if there is one.
    writable->held.removeIf([](const HeldSide& h) { return h.side >= 4; });
    if (its) writable->held.appendOne(*its);
  }
  writable->transform({});  // it has been put there
}

// Its plane stays right-handed: where it is mirrored, its normal turns round, and the shape is seen from behind.
void Rebar::transform(const geo::Trf& by) {
  Parent::transform(by);
  // The normal is the cross product of both axes, so it does not mirror as they do: mirrored in x,
  // (1,0,0) and (0,1,0) give (0,0,-1) instead of (0,0,1). The flag changes so that the row stays
  // on its side.
  if (by.mirrors()) layout.onNormalSide = !layout.onNormalSide;
  // A transform that moves nothing, with no tolerance, is the signal, and becomeLike sends it. A
  // set that has not taken hold yet keeps its 0.
  if (settledAs != 0 && by.isNear({}, 0))  // so a group tells what it has put in its place
    settledAs = kPutThere;
}

void Rebar::regenerate(ADocument& document) const { document.overview<HeldBars>(); }  // which hears of it

// --- what it consists of

Rebar::Hooks Rebar::getHooks() const {
  const auto hook = [&](ElementId id) { return document().find<RebarHookType>(id); };
  return {{hook(startHookId), hook(endHookId)}, {startSide, endSide}};
}
RebarBendData Rebar::getBendData() const {
  const RebarBarType* type = getBarType();
  const RebarShape* shape = getShape();
  const Hooks hooks = getHooks();
  if (!type) return {};
  return {*type, hooks.types[0], hooks.types[1], shape ? shape->style : RebarStyle::Standard};
}
bool Rebar::hasHooksOfShape() const {
  const RebarShape* shape = getShape();
  const Hooks hooks = getHooks();
  for (std::size_t end = 0; shape && end < 2; ++end) {
    const HookOfShape& wanted = shape->getHook(int(end));
    // An end without a hook counts as 0 degrees, which is also what a shape says that wants none
    // there.
    if (wanted.degrees != (hooks.types[end] ? hooks.types[end]->getDegrees() : 0)) return false;
    // The side matters just where a hook is wanted. Seen from behind, left and right change
    // places, so the stored side is turned before it is compared.
    if (wanted.degrees > 0 && wanted.side != (isTurnedOver ? opposite(hooks.sides[end]) : hooks.sides[end]))
      return false;
  }
  return true;
}

// For each end the first type of hooks that turns as the shape says, and that such bars may have. None: there is none.
void Rebar::takeHooksOf(const RebarShape& shape, const RebarBarType& type) {
  // Where the shape wants no hook the id stays invalid, so a hook that was there before is taken
  // away.
  std::array<ElementId, 2> ids;
  for (std::size_t end = 0; end < 2; ++end)
    if (const int degrees = shape.getHook(int(end)).degrees; degrees > 0)
      document().each<RebarHookType>([&](const RebarHookType& hook) {
        const bool fits = hook.getDegrees() == degrees && hook.style == shape.style &&
                          type.getHook(hook.id()).isAllowed;
        if (fits && ids[end] == ElementId()) ids[end] = hook.id();
      });
  startHookId = ids[0], endHookId = ids[1];
  // The same turn as in hasHooksOfShape, which must find these sides equal afterwards.
  const auto sideOf = [&](const HookOfShape& hook) { return isTurnedOver ? opposite(hook.side) : hook.side; };
  startSide = sideOf(shape.startHook), endSide = sideOf(shape.endHook);
}

double Rebar::getDiameter() const {
  const RebarBarType* type = getBarType();
  return type ? type->barDiameter : 0;
}
BarPieces Rebar::getPieces() const { return BarSet(*this).getPieces(); }

// The ends of a stirrup lie beside each other where they lap: one of them gives way by a diameter.
static void liftEnd(BarPieces& pieces, const Vec& by, bool atStart) {
  if (pieces.size() < 3) return;
  const std::size_t n = pieces.size();
  // All behind the last long side; that side itself slopes.
  std::size_t side = atStart ? 0 : n - 1;
  const auto next = [&](std::size_t i) { return atStart ? i + 1 : i - 1; };
  // Walks inwards to the first straight piece that is not the end piece itself. With a hook's
  // tail, its bend and a long side as pieces 0, 1 and 2 of five, it stops at 2. It never goes on
  // to the piece at the far end.
  while (next(side) != (atStart ? n - 1 : 0) && !(pieces[side].isStraight() && side != (atStart ? 0 : n - 1)))
    side = next(side);
  for (std::size_t i = atStart ? 0 : n - 1; i != side; i = next(i)) pieces[i].at += by;
  BarPiece& slope = pieces[side];
  if (!slope.isStraight()) return;
  // The end next to the hook is lifted and the other one stays, so start, length and direction are
  // worked out anew: a side 12 long, lifted squarely by 5, becomes 13 long.
  const Vec from = slope.at + (atStart ? by : Vec()), to = slope.pointAt(1) + (atStart ? Vec() : by);
  slope.at = from;
  slope.size = distance(from, to);
  slope.x = unit(to - from);
}

std::vector<geo::Curve> Rebar::getCenterlineCurves(bool adjustForSelfIntersection) const {
  const BarSet set(*this);
  BarPieces pieces = set.getPieces();
  const bool isStirrup = set.bar && set.bar->line && set.shape->style == RebarStyle::StirrupTie;
  if (adjustForSelfIntersection && isStirrup) {
    const BarLine flat = set.bar->line->withoutHooks();
    // Hooks are left off, since what counts is how close the ends of the sides lie. With a
    // diameter of 0.04, ends less than 0.12 apart count as lapping, and one of them is moved by
    // 0.04 along the axis.
    if (length(flat.corners.front().at - flat.corners.back().at) < 3 * set.size.diameter)
      liftEnd(pieces, set.getAxis() * set.size.diameter, set.shape->higherEnd == 0);
  }
  return curvesOf(pieces);
}

std::optional<geo::Curve> Rebar::getDistributionPath() const {
  const double length = layout.getLength();
  if (length < geo::kShortCurve) return {};
  const Vec from = geo::toVec(origin);
  return geo::Curve::line(from, from + getNormal() * (layout.onNormalSide ? length : -length));
}

// --- how many there are, and how long

int Rebar::getQuantity() const { return layout.getQuantity(getDiameter()); }
int Rebar::getPositions() const { return layout.getPositions(getDiameter()); }
double Rebar::getBarLength() const { return lengthOf(getPieces()); }
double Rebar::getVolume() const { return getTotalLength() * geo::kPi * getDiameter() * getDiameter() / 4; }
std::optional<double> Rebar::getSpacing() const {
  if (layout.rule == RebarLayoutRule::Single) return {};
  // The step that the layout works out for this diameter, which need not be the spacing that is
  // stored.
  return layout.lay(getDiameter()).step;
}

// --- layout

void Rebar::setLayout(const BarLayout& wanted) {
  if (!isMember(wanted.rule)) throw ArgumentException("There is no such rule.", "rule");
  if (!(wanted.number >= 1)) throw ArgumentException("There must be one bar at least.", "numberOfBarPositions");
  // The range is tested as a whole and then negated, so that a value that is not a number is
  // refused as well.
  if (!(wanted.spacing > 0 && wanted.spacing <= geo::kLongest))
    throw ArgumentException("There is no such spacing.", "spacing");
  if (!(wanted.length >= 0 && wanted.length <= geo::kLongest))
    throw ArgumentException("There is no such length.", "arrayLength");
  layout = wanted;
}

// Failed means that the present rule does not let this value be chosen; an impossible value makes
// setLayout throw instead. The change is made on a copy, so in both cases the set stays as it was.
static Err changeLayout(Rebar& set, std::initializer_list<RebarLayoutRule> rules, auto change) {
  if (std::find(rules.begin(), rules.end(), set.layout.rule) == rules.end()) return Err::Failed;
  BarLayout changed = set.layout;
  change(changed);
  set.setLayout(changed);
  return Err::None;
}
using enum RebarLayoutRule;
// FixedNumber is left out, for there the spacing follows from number and length.
Err Rebar::setMaxSpacing(double to) {
  return changeLayout(*this, {MaximumSpacing, NumberWithSpacing, MinimumClearSpacing},
                      [&](BarLayout& l) { l.spacing = to; });
}
Err Rebar::setPositions(int to) {
  return changeLayout(*this, {FixedNumber, NumberWithSpacing}, [&](BarLayout& l) { l.number = to; });
}
Err Rebar::setArrayLength(double to) {
  return changeLayout(*this, {FixedNumber, MaximumSpacing, MinimumClearSpacing}, [&](BarLayout& l) { l.length = to; });
}
Err Rebar::setIncludeFirstBar(bool to) {
  return changeLayout(*this, {FixedNumber, MaximumSpacing, NumberWithSpacing, MinimumClearSpacing},
                      [&](BarLayout& l) { l.hasFirst = to; });
}
Err Rebar::setIncludeLastBar(bool to) {
  return changeLayout(*this, {FixedNumber, MaximumSpacing, NumberWithSpacing, MinimumClearSpacing},
                      [&](BarLayout& l) { l.hasLast = to; });
}

// --- spirals, and shapes in several planes

bool Rebar::isSpiral() const {
  const RebarShape* shape = getShape();
  return shape && shape->definition->isArc && shape->definition->byArc.type == RebarShapeDefinitionByArcType::Spiral;
}
void Rebar::requireSpiral(const Spiral& changed) const {
  if (!isSpiral()) throw InvalidOperationException("The bar is no spiral.");
  if (!changed.isPossible()) throw ArgumentException("There is no such spiral.", "value");
}

double Rebar::getDepth() const {
  const RebarShape* shape = getShape();
  if (!shape || !shape->planes) return 0;
  const BarSet set(*this);
  const double* depth = Engine::find(set.values, shape->planes->depthParamId);
  return depth ? *depth : 0;
}
void Rebar::setDepth(double depth) {
  const RebarShape* shape = getShape();
  if (!shape || !shape->planes) throw InvalidOperationException("The shape lies in one plane.");
  if (!(depth >= 0 && depth <= geo::kLongest)) throw ArgumentException("There is no such depth.", "multiplanarDepth");
  boundParameters.change([&](auto& all) { all[shape->planes->depthParamId] = depth; });
}

// --- host and shape

void Rebar::setHost(const Element& host) {
  hostId = host.id();
  // The held sides name faces of the old host and mean nothing in the new one. With settledAs at 0
  // the set counts as one that has yet to take hold.
  held.clear();
  settledAs = 0;
}

void Rebar::setShape(const RebarShape& shape) {
  const BarSet before(*this);
  const auto all = [&] { return std::tie(shapeId, startHookId, endHookId, startSide, endSide); };
  // The types are spelled out so that this holds values. With auto it would be a second tuple of
  // references, and putting it back would restore nothing.
  const std::tuple<ElementId, ElementId, ElementId, RebarHookOrientation, RebarHookOrientation> old = all();
  shapeId = shape.id();
  if (const RebarBarType* type = getBarType(); type && !hasHooksOfShape()) takeHooksOf(shape, *type);
  BarSet now(*this);
  if (!now.bar) {
    // Shape and hooks go back together, so a refused shape leaves the set as it was.
    all() = old;
    throw InvalidOperationException("The values of the shape make no bar.");
  }
  if (before.bar) {
    const geo::Vec2 size = sizeOf(*before.bar, before.size.diameter);
    const Vec x = before.getTrf().x, y = before.plane.y;
    // The corner lies where the old bars begin along x and y. getReach(-x) measures against x: for
    // bars from 2 to 7 it is -2, and the minus turns that into 2.
    now.fill(x * -before.getReach(-x) + y * -before.getReach(-y), size.u, size.v);
  }
  now.writeTo(*this);
}

// --- parameters and checks

namespace {
// Boils a set down to one number made of its type, shape, host, place and sizes, so that twins
// show by equal numbers. Elements that are no Rebar have none.
class SameBars final : public Traces {  // pasted twice, they count twice
public:
  using Traces::Traces;
  static FieldSet fieldsOf(const ARuntimeClass& c) {
    using R = Rebar;
    return fieldsIn<R, &R::typeId, &R::shapeId, &R::hostId, &R::origin, &R::xVec, &R::yVec, &R::isTurnedOver,
                    &R::layout>(c);
  }
protected:
  std::optional<Trace> traceOf(const Element& e) const override {
    const auto* set = cast<Rebar>(&e);
    if (!set) return {};
    const auto at = [](const XYZ& p) {
      return std::int64_t(placeOf({coarse(p.get_X()), coarse(p.get_Y()), coarse(p.get_Z())}));
    };
    return Trace{placeOf({numberOf(set->typeId), numberOf(set->shapeId), numberOf(set->hostId), at(set->origin),
                          at(set->xVec), at(set->yVec), set->isTurnedOver, set->getPositions(),
                          coarse(set->layout.getLength()), coarse(set->getBarLength())})};
  }
};
}  // namespace
static void checkSameBars(ADocument& document) {
  warnOfTwins<SameBars>(document, BuiltInFailures::OverlapFailures::DuplicateRebar);
}

std::span<const Check> Rebar::getChecks() const {
  // Static, because the caller gets a view of the array and not a copy.
  static constexpr Check all[]{HeldBars::check, checkSameBars};
  return all;
}

template<int end> static std::optional<double> getHookLength(const Rebar& set) {
  const Rebar::Hooks hooks = set.getHooks();
  const RebarBendData bends = set.getBendData();
  return hooks.types[end] ? std::optional(end ? bends.hookLength1 : bends.hookLength0) : std::nullopt;
}
template<int end> static std::optional<double> getHookOffset(const Rebar& set) {
  const RebarHookType* hook = set.getHooks().types[end];
  const RebarBarType* type = set.getBarType();
  return hook && type ? std::optional(type->getHookOffsetLength(*hook)) : std::nullopt;
}
template<auto member> static auto getOfSpiral(const Rebar& set) {
  return set.isSpiral() ? std::optional(set.spiral.*member) : std::nullopt;
}
static void setShapeId(Rebar& set, ElementId id) {  // what is no shape changes nothing, and is refused
  if (const auto* shape = set.document().find<RebarShape>(id)) set.setShape(*shape);
}
template<auto hookId> static void setHook(Rebar& set, ElementId id) {
  // A negative id stands for no hook and is taken as it is. Any other must belong to a hook type
  // in the document, or nothing changes.
  if (id.get_IntegerValue() < 0 || set.document().find<RebarHookType>(id)) set.*hookId = id;
}
static std::optional<StirrupTieAttachmentType> getAttachment(const Rebar& set) {
  const RebarShape* shape = set.getShape();
  return shape && shape->style == RebarStyle::StirrupTie ? std::optional(shape->attachment) : std::nullopt;
}
static void setRule(Rebar& set, RebarLayoutRule rule) {
  BarLayout changed = set.layout;
  changed.rule = rule;
  set.setLayout(changed);
}
static void setSpacing(Rebar& set, double spacing) {
  // The setter only returns an error code. Without the exception, whoever sets the parameter would
  // not learn that nothing has changed.
  if (set.setMaxSpacing(spacing) != Err::None)
    throw InvalidOperationException("The layout rule works out the spacing.");
}
template<auto set> static void include(Rebar& bars, bool is) {
  if ((bars.*set)(is) != Err::None) throw InvalidOperationException("There is one bar only.");
}

void Rebar::properties(Properties<Rebar>& p) {
  using enum BuiltInParameter;
  // An entry with a second function can be written, and one with a getter alone is there to be
  // read. Getters that return an empty optional, as those for spirals do on other bars, say that
  // the set has no such value.
  p.add<&Rebar::shapeId, setShapeId>(REBAR_SHAPE);
  p.add<&Rebar::startHookId, setHook<&Rebar::startHookId>>(REBAR_ELEM_HOOK_START_TYPE);
  p.add<&Rebar::endHookId, setHook<&Rebar::endHookId>>(REBAR_ELEM_HOOK_END_TYPE);
  p.add<getAttachment>(REBAR_INSTANCE_STIRRUP_TIE_ATTACHMENT);
  p.add<&Rebar::getQuantity>(REBAR_ELEM_QUANTITY_OF_BARS);
  p.add<&Rebar::getBarLength>(REBAR_ELEM_LENGTH);
  p.add<&Rebar::getTotalLength>(REBAR_ELEM_TOTAL_LENGTH);
  p.add<&Rebar::getVolume>(HOST_VOLUME_COMPUTED);
  p.add<&Rebar::getSpacing, setSpacing>(REBAR_ELEM_BAR_SPACING);
  p.add<[](const Rebar& s) { return s.layout.rule; }, setRule>(REBAR_ELEM_LAYOUT_RULE, &Rebar::layout);
  p.add<[](const Rebar& s) { return s.layout.hasFirst; }, include<&Rebar::setIncludeFirstBar>>(REBAR_INCLUDE_FIRST_BAR,
                                                                                               &Rebar::layout);
  p.add<[](const Rebar& s) { return s.layout.hasLast; }, include<&Rebar::setIncludeLastBar>>(REBAR_INCLUDE_LAST_BAR,
                                                                                             &Rebar::layout);
  p.add<&Rebar::getDiameter>(REBAR_INSTANCE_BAR_DIAMETER);
  p.add<[](const Rebar& s) { return 2 * s.getBendData().bendRadius; }>(REBAR_INSTANCE_BEND_DIAMETER);
  p.add<[](const Rebar& s) { return s.getShape() ? s.getShape()->style : RebarStyle(); }>(REBAR_ELEM_HOOK_STYLE);
  p.add<getHookLength<0>>(REBAR_SHAPE_START_HOOK_LENGTH);
  p.add<getHookLength<1>>(REBAR_SHAPE_END_HOOK_LENGTH);
  p.add<getHookOffset<0>>(REBAR_SHAPE_START_HOOK_OFFSET);
  p.add<getHookOffset<1>>(REBAR_SHAPE_END_HOOK_OFFSET);
  p.add<getOfSpiral<&Spiral::height>>(REBAR_SHAPE_SPIRAL_HEIGHT);
  p.add<getOfSpiral<&Spiral::pitch>>(REBAR_SHAPE_SPIRAL_PITCH);
  p.add<getOfSpiral<&Spiral::baseTurns>>(REBAR_SHAPE_SPIRAL_BASE_FINISHING_TURNS);
  p.add<getOfSpiral<&Spiral::topTurns>>(REBAR_SHAPE_SPIRAL_TOP_FINISHING_TURNS);
}

}  // namespace Vantrel::Engine
