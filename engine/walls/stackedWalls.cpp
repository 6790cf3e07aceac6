/*
 * Splits a stacked wall's height into stretches, one for each tier that finds room, and keeps a
 * member wall in step with each. The type works out where tiers lie across and up the wall;
 * furnish then provides the members and lets them follow their stretches. What a member takes from
 * its stack is listed once, in eachGiven, and that list serves to compare, to copy and to lock
 * parameters. The stack has to be renewed before its members, because a member that still differs
 * when it is regenerated counts as changed by hand and fails.
 */
#include <set>
#include "engine/document/FailureMessage.h"
#include "engine/document/occupy.h"
#include "engine/document/wholes.h"
#include "engine/solids/graphics.h"
#include "engine/walls/StackedWallMember.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

// --- the type: which walls stand where

const WallType* StackedWallType::typeOf(const WallTier& tier) const {
  // A type without layers counts as missing. Tiers with no usable type add neither width nor
  // height and get no stretch.
  const auto* type = document().find<WallType>(tier.typeId);
  return type && type->hasLayers() ? type : nullptr;
}

StackedWallType::Sides StackedWallType::sidesOf(const WallTier& tier) const {
  const WallType* type = typeOf(tier);
  const double half = type ? type->getWidth() / 2 : 0, middle = tier.offset - (type ? type->offsetOf(alignment) : 0);
  return {middle - half, middle + half};
}

StackedWallType::Sides StackedWallType::getSides() const {
  Sides all{1e300, -1e300};
  for (const WallTier& tier : tiers)
    if (typeOf(tier)) {
      const Sides own = sidesOf(tier);
      all = {std::min(all.inner, own.inner), std::max(all.outer, own.outer)};
    }
  // The bounds are still crossed if no tier has a usable type; the width is 0 then.
  return all.inner <= all.outer ? all : Sides{0, 0};
}

double StackedWallType::measureWidth() const { return getSides().outer - getSides().inner; }

// Of what all its walls share: there doors and windows stand in each of them.
double StackedWallType::getMiddle() const {
  // Tiers from -0.5 to 0.5 and from 0 to 0.5 share 0 to 0.5, so the middle is 0.25. Where they
  // share nothing, the middle of the whole width is taken.
  const Sides whole = getSides();
  Sides shared = whole;
  for (const WallTier& tier : tiers)
    if (typeOf(tier)) {
      const Sides own = sidesOf(tier);
      shared = {std::max(shared.inner, own.inner), std::min(shared.outer, own.outer)};
    }
  const Sides& between = shared.inner < shared.outer ? shared : whole;
  return (between.inner + between.outer) / 2;
}

// Its walls need not have their cores in one plane: there is nothing but its two faces.
double StackedWallType::offsetOf(WallLocationLine line) const {
  switch (line) {
    case WallLocationLine::FinishFaceExterior:
    case WallLocationLine::CoreExterior:
      return getSides().outer - getMiddle();
    case WallLocationLine::FinishFaceInterior:
    case WallLocationLine::CoreInterior:
      return getSides().inner - getMiddle();
    default:
      return 0;
  }
}

// The growing tier is left out, as it can shrink to nothing.
double StackedWallType::getLeastHeight() const {
  double sum = 0;
  for (int i = 0; i < tiers.size(); ++i) sum += i == growing || !typeOf(tiers[i]) ? 0 : tiers[i].height;
  return sum;
}

// Stacks the tiers from the foot up. With heights of 3, growing and 2, a wall of 10 gets 0 to 3, 3
// to 8 and 8 to 10. A wall of 4 has no rest to share out: the growing tier is skipped and the last
// one is cut to 3 to 4.
std::vector<StackedWallType::Stretch> StackedWallType::getStretches(double height) const {
  const double middle = getMiddle(), rest = std::max(height - getLeastHeight(), 0.0);
  std::vector<Stretch> all;
  for (int i = 0; i < tiers.size(); ++i) {
    // Counted from the last stretch that was kept, so a skipped tier leaves no gap.
    const double foot = all.empty() ? 0 : all.back().to;
    const double own = std::min(i == growing ? rest : tiers[i].height, height - foot);
    if (own < geo::kShortCurve || !typeOf(tiers[i])) continue;
    const Sides sides = sidesOf(tiers[i]);
    all.push_back({i, foot, foot + own, (sides.inner + sides.outer) / 2 - middle});
  }
  // The last stretch takes up what is left, for instance when the growing tier has no usable type.
  if (!all.empty()) all.back().to = height;
  return all;
}

void StackedWallType::furnish(ADocument& document, const VWall& wall) const {
  if (!document.isModifiable() || !wall.axis) return;
  const std::vector<Stretch> stretches = getStretches(wall.height);
  std::vector<int> wanted;
  for (const Stretch& s : stretches) wanted.push_back(s.tier);
  occupy(document, document.users<&StackedWallMember::stackId>(wall.id()), &StackedWallMember::tier, std::move(wanted),
         [&](int tier) {
           const auto made = document.add<StackedWallMember>();
           made->stackId = wall.id();
           made->tier = tier;
           followWhole(*made, wall);
         });
  // The members are asked for again so that those just made get their values too; until now they
  // know only their stack and tier.
  for (const StackedWallMember* member : document.users<&StackedWallMember::stackId>(wall.id()))
    for (const Stretch& s : stretches)
      if (s.tier == member->tier) member->follow(*this, s);
}

geo::RepPtr StackedWallType::getSample() const {
  constexpr double kHeight = 6;
  geo::Rep rep;
  for (const Stretch& s : getStretches(kHeight)) {
    // getStretches passes over tiers without a usable type, so this pointer is not null.
    const WallType& type = *typeOf(tiers[s.tier]);
    WallShape piece{id(), {0, 0, s.from}, {3, 0, s.from}, s.to - s.from, s.outwards + type.getWidth() / 2, {}, {}, {}};
    piece.layers = wallLayersOf(type.getCompoundStructure());
    join({&piece, 1});
    rep.nodes.push_back(geo::Node{wallSolid(piece)});
  }
  return rep.nodes.empty() ? nullptr : std::make_shared<const geo::Rep>(std::move(rep));
}

// --- its walls

template<class F>
void StackedWallMember::eachGiven(const StackedWallType& type, const StackedWallType::Stretch& stretch, F f) const {
  // Each value must have exactly the type of its field, or isSame finds no match: 0.0 and not 0
  // for a double. A field added here is at once compared, copied and locked against changes by
  // hand.
  const VWall& stack = getStack();
  f(&StackedWallMember::typeId, type.tiers[stretch.tier].typeId);
  f(&StackedWallMember::axis, stack.axis);
  f(&StackedWallMember::levelId, stack.levelId);
  f(&StackedWallMember::topLevelId, ElementId());
  f(&StackedWallMember::topOffset, 0.0);
  f(&StackedWallMember::baseOffset, stack.baseOffset + stretch.from);
  f(&StackedWallMember::height, stretch.to - stretch.from);
  f(&StackedWallMember::locationLine, WallLocationLine::WallCenterline);  // the stack's own counts, in the next line
  // Flipping the stack mirrors the tier's shift: 0.1 outwards becomes -0.1.
  f(&StackedWallMember::aside, stack.getMiddle() + (stack.flipped ? -stretch.outwards : stretch.outwards));
  f(&StackedWallMember::flipped, stack.flipped);
  f(&StackedWallMember::mirrored, stack.mirrored);
  f(&StackedWallMember::unjoined, stack.unjoined);
  f(&StackedWallMember::leading, stack.leading);
  f(&StackedWallMember::usage, stack.usage);
  f(&StackedWallMember::boundsRooms, stack.boundsRooms);
  Arr<CurvePtr> outline;  // of the whole wall, seen from this one's foot
  // With a foot at 3, a profile point at height 5 comes to lie at 2.
  const geo::Trf down = geo::Trf::move({0, -stretch.from, 0});
  for (const CurvePtr& c : stack.profile) outline.appendOne(c->transformed(down));
  f(&StackedWallMember::profile, outline);
}

template<class T> static bool isSame(const T& a, const T& b) { return a == b; }
static bool isSame(const CurvePtr& a, const CurvePtr& b) {  // but for what moving and turning them leaves behind
  if (!a || !b) return !a == !b;
  // Start, middle and end are enough to tell lines and arcs apart. The same curve drawn backwards
  // counts as different.
  const auto meet = [&](double part) {
    return near(a->at(std::lerp(a->start(), a->end(), part)).point, b->at(std::lerp(b->start(), b->end(), part)).point);
  };
  return meet(0) && meet(0.5) && meet(1);
}
// eachGiven transforms the profile anew on each call, so comparing pointers would find a
// difference every time.
static bool isSame(const Arr<CurvePtr>& a, const Arr<CurvePtr>& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const auto& x, const auto& y) { return isSame(x, y); });
}

bool StackedWallMember::follows(const StackedWallType& type, const StackedWallType::Stretch& stretch) const {
  bool all = true;
  eachGiven(type, stretch, [&](auto field, const auto& value) { all = all && isSame(this->*field, value); });
  return all;
}

void StackedWallMember::follow(const StackedWallType& type, const StackedWallType::Stretch& stretch) const {
  // A member that already agrees is not opened for editing.
  if (follows(type, stretch)) return;
  StackedWallMember& self = *document().edit(*this);
  eachGiven(type, stretch, [&](auto field, const auto& value) { self.*field = value; });
}

bool StackedWallMember::isParameterModifiable(ElementId id) const {
  const Field* field = getRuntimeClass().field(BuiltInParameter(id.get_IntegerValue()));
  bool given = false;
  if (const auto* type = field ? document().find<StackedWallType>(getStack().typeId) : nullptr)
    eachGiven(*type, {tier, 0, height, 0}, [&](auto member, const auto&) {
      given |= field->of(*this) == static_cast<const void*>(&(this->*member));
    });
  return !given && Parent::isParameterModifiable(id);
}

// What was measured at one of its sides, or hangs there, has the same side of the plain wall from now on.
void StackedWallMember::leaveToStack() const {
  // Collected first and changed afterwards, so that no link changes while the users are being
  // walked. The set holds a link once even if it names this wall several times.
  std::set<std::pair<ElementId, const Field*>> users;
  document().elements().eachUser(id(), &LinkRole::renews, [&](const Element& user, const Field& link) {
    if (!link.role().dies) users.emplace(user.id(), &link);
  });
  for (const auto& [user, link] : users)
    link->type->mapIds(link->of(*document().edit(*document().find(user))),
                       [&](ElementId named) { return named == id() ? stackId : named; });
}

// The stack was renewed before: what still differs was changed by hand.
void StackedWallMember::regenerate(ADocument& document) const {
  if (document.isModifiable()) {
    const auto* type = document.find<StackedWallType>(getStack().typeId);
    if (!type) {  // it is a plain wall now
      // Has to come before the removal, while the links still name this wall.
      leaveToStack();
      document.remove({id()});
      return;
    }
    // A tier that has no stretch at this height is not checked.
    for (const StackedWallType::Stretch& s : type->getStretches(getStack().height))
      if (s.tier == tier && !follows(*type, s))
        throw ElementFailure(BuiltInFailures::WallFailures::CannotChangeSubwall);
  }
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
