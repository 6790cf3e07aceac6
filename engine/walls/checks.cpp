/*
 * Warns of walls that overlap, have inaccurate axes, yield no solid from their outline, are too
 * low for their stacked type, or end where another wall has an opening. VWall::getChecks hands out
 * the five checks, each of which works on the open document and posts its own failures. Overlaps
 * and joints are read from the plan that WallJoints keeps. OverlappingWalls stores nothing but the
 * document, so its groups are worked out anew at each call.
 */
#include "engine/walls/checks.h"
#include "engine/checks/warnings.h"
#include "engine/geometry/Interval.h"
#include "engine/hosts/Insert.h"
#include "engine/walls/closedOpenings.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

FieldSet OverlappingWalls::fieldsOf(const ARuntimeClass& c) {
  return fieldsIn<VWall, &VWall::axis, &VWall::levelId, &VWall::baseOffset, &VWall::height>(c);
}
// Makes one group for each asked wall that overlaps others, and adds that wall itself. An id that
// the plan doesn't hold is skipped, so deleted walls may be asked for.
Traces::Groups OverlappingWalls::meeting(const Ids& ids) const {
  const WallPlan& plan = document_.overview<WallJoints>().plan();
  Traces::Groups groups;
  kvx::set<ElementId> told;  // they lie on one that was asked already, and meet the same
  for (const ElementId id : ids) {
    const WallPlace* own = plan.find(id);
    if (!own || told.find(id) != told.end()) continue;
    Ids group = plan.overlapping(*own);
    // Asked in both directions, as either of the two may be the one that stands in the other's
    // opening.
    std::erase_if(group, [&](ElementId other) {
      const WallPlace& place = *plan.find(other);
      return closesOpening(document_, *own, place) || closesOpening(document_, place, *own);
    });
    if (group.empty()) continue;
    // Of two walls with the same line, base and top, only the first asked is worked out, as the
    // second would give the same group.
    for (const ElementId other : group)
      if (const WallPlace& p = *plan.find(other); p.line == own->line && p.base == own->base && p.top == own->top)
        told.insert(other);
    group.push_back(id);
    // The plan holds the parts of stacked walls, while warnings name whole walls. Two parts of one
    // wall become the same id here, hence the sorting and removal of doubles below.
    for (ElementId& one : group) one = plan.find(one)->whole;
    std::sort(group.begin(), group.end());
    group.erase(std::unique(group.begin(), group.end()), group.end());
    groups.push_back(std::move(group));
  }
  // Two asked walls that overlap only each other give the same group twice. As the ids within are
  // sorted, such groups are equal and fall together.
  std::sort(groups.begin(), groups.end());
  groups.erase(std::unique(groups.begin(), groups.end()), groups.end());
  return groups;
}
Traces::Groups OverlappingWalls::meeting() const {
  Ids all;
  document_.each<VWall>([&](const VWall& e) { all.push_back(e.id()); });
  return meeting(all);
}

static void checkOverlaps(ADocument& document) {
  Ids asked = idsOfChanged(document, OverlappingWalls::fieldsOf);
  // These walls may not have changed themselves, but lost the opening that excused their overlap.
  // One may be in both lists: meeting() then gives equal groups, which it merges.
  const Ids left = findWallsInFormerOpenings(document);
  asked.insert(asked.end(), left.begin(), left.end());
  if (asked.empty()) return;
  std::ranges::sort(asked);
  warnOfGroups(document, document.overview<OverlappingWalls>().meeting(asked), asked,
               BuiltInFailures::OverlapFailures::WallsOverlap, [](FailureMessage&, const Ids&, const Ids&) {});
}
static void checkAxes(ADocument& document) {
  warnOfInaccurate(document, BuiltInFailures::InaccurateFailures::InaccurateWall, fieldsIn<VWall, &VWall::axis>);
}
// An outline may be such that nothing solid can be made of it. Then it stays what it was.
static void checkOutlines(ADocument& document) {
  // The solid is asked for last, and only for walls that have an outline and a width and are not
  // stacked.
  for (const ElementId id : idsOfChanged(document, fieldsIn<VWall, &VWall::profile, &VWall::axis>))
    if (const VWall& wall = document.at<VWall>(id);
        !wall.profile.empty() && wall.getWidth() > 0 && !wall.isStacked() && !wall.getSolid())
      document.postFailure(FailureMessage(BuiltInFailures::CreationFailures::CannotMakeWall).setFailingElement(id));
}
static void checkStacks(ADocument& document) {
  constexpr FieldsOf sought = fieldsIn<VWall, &VWall::height, &VWall::typeId>;
  if (!mayHaveChanged(document, sought)) return;
  bool areThereAny = false;  // as a rule not: so nobody needs to go through all other walls
  document.each<StackedWallType>(
      [&](const StackedWallType& type) { areThereAny |= document.elements().isUsed(type.id()); });
  if (!areThereAny) return;
  // The cast below relies on the fields sought, which are those of VWall only. Walls of other
  // types find no stacked type here and pass.
  document.eachChanged(sought, [&](const Element& e, bool) {
    const auto* type = document.find<StackedWallType>(e.typeId);
    if (type && type->getLeastHeight() > static_cast<const VWall&>(e).height + geo::kShortCurve)
      document.postFailure(
          FailureMessage(BuiltInFailures::WallFailures::TooShortStackedWall).setFailingElement(e.id()));
  });
}

// --- walls that end at a door

// What a wall that ends at another one covers of that one's side, along it.
static std::optional<geo::Interval> coveredBy(const WallPlace& ending, int end, const WallPlace& host) {
  // Crosses both sides of the ending wall with the side of the host that it comes from. A wall
  // with sides at 0.5 and -0.5 that meets a straight host squarely at 10 covers 9.5 to 10.5.
  const Vec2 at = ending.line.end(end);
  // The far end of the ending wall tells from which side it comes, as the near end may lie within
  // the host.
  const bool isOnLeft = host.line.unrolled(ending.line.end(1 - end)).u > 0;
  const Track side = host.line.beside(isOnLeft ? host.left : host.right());
  geo::Interval all;
  for (const double offset : {ending.left, ending.right()}) {
    // A side that never crosses the host's side leaves no interval, and then no warning follows.
    const auto corner = crossing(side, ending.line.beside(offset), at);
    if (!corner) return {};
    all.add(host.line.unrolled(*corner).v);
  }
  return all;
}

// Compares part with part, since only some members of a stacked wall may stand at the height of
// the opening. Pairs that don't stand together, or whose insert and wall don't coexist, are passed
// over.
static bool isInOpening(const Insert& insert, const VWall& host, const VWall& ending, int end) {
  const WallPlan& plan = host.document().overview<WallJoints>().plan();
  for (const VWall* hostPart : host.getParts())
    for (const VWall* part : ending.getParts()) {
      const WallPlace *in = plan.find(hostPart->id()), *place = plan.find(part->id());
      if (!in || !place || !plan.standTogether(*in, *place) || !coexist(host.document(), Stay::of(insert), place->stay))
        continue;
      const std::optional<geo::Interval> covered = coveredBy(*place, end, *in);
      // One box round the boundaries of all openings of the insert: x runs along the host, y is
      // the height, raised by the host's foot to compare with that of the ending wall.
      geo::Outline hole;
      for (const HostOpening& opening : insert.getOpenings())
        for (const Vec2 p : opening.boundary) hole.add({p.u, p.v + host.getFoot(), 0});
      // A wall that only touches the edge is let pass. With an opening from 4 to 7, one that
      // covers 6.5 to 7.5 is in it, but one from 7 to 8 is not.
      const geo::Heights heights = place->heights();
      if (covered && !hole.isEmpty() && covered->from < hole.max.x - geo::kShortCurve &&
          covered->to > hole.min.x + geo::kShortCurve && heights.low < hole.max.y && heights.high > hole.min.y)
        return true;
    }
  return false;
}

// A partition was moved to a door, or a door to a partition.
static void checkDoorsAtJoints(ADocument& document) {
  if (!document.elements().first(classOf<Insert>())) return;
  const auto& joints = document.overview<WallJoints>();
  // The same pair can be reached from the insert, from its host and from the ending wall, when
  // several of them changed at once. It is told once.
  kvx::set<std::pair<ElementId, ElementId>> told;
  const auto check = [&](const Insert& insert, const VWall& host, const CurveEnd& end) {
    const VWall* ending = document.find<VWall>(end.elementId);
    if (!ending || !isInOpening(insert, host, *ending, end.number)) return;
    if (!told.insert({insert.id(), ending->id()}).second) return;
    document.postFailure(FailureMessage(BuiltInFailures::InfillFailures::InsertJoinedWall)
                             .setFailingElement(insert.id())
                             .setAdditionalElement(ending->id()));
  };
  const auto checkAll = [&](const VWall& host, const std::vector<const Insert*>& inserts) {
    if (inserts.empty()) return;
    for (const CurveEnd& end : joints.endingIn(host))
      for (const Insert* insert : inserts) check(*insert, host, end);
  };
  // Only the shaping fields of walls and inserts count; other classes give 0.
  const auto isSought = [](const ARuntimeClass& c) {
    return c.isKindOf(classOf<VWall>()) || c.isKindOf(classOf<Insert>()) ? c.shaping : 0;
  };
  // A changed insert is checked against the walls that end at its host. A changed wall is checked
  // twice: as a host with its own inserts, and as one that ends at others.
  document.eachChanged(isSought, [&](const Element& e, bool) {
    if (const auto* insert = cast<Insert>(&e)) {
      if (const VWall* host = document.find<VWall>(insert->hostId)) checkAll(*host, {insert});
      return;
    }
    const VWall& wall = static_cast<const VWall&>(e);
    if (!wall.axis) return;
    checkAll(wall, document.users<&Insert::hostId>(wall.id()));
    // Here the wall is the one that ends: the inserts of each wall passing its joint are checked,
    // though neither they nor their host need have changed.
    for (const int end : {0, 1})
      for (const ElementId id : wall.getJoint(end).passing)
        if (const VWall* host = document.find<VWall>(id))
          for (const Insert* insert : document.users<&Insert::hostId>(id)) check(*insert, *host, {wall.id(), end});
  });
}

// The array is static, so the span stays valid after the return.
std::span<const Check> VWall::getChecks() const {
  static constexpr Check all[]{checkOverlaps, checkAxes, checkOutlines, checkStacks, checkDoorsAtJoints};
  return all;
}

}  // namespace Vantrel::Engine
