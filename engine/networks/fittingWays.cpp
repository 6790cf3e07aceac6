/*
 * Finds what a fitting is joined to, compares and writes connector sizes, and places the fitting.
 * waysOf gathers a direction and a point for each joined connector, looking through transitions to
 * what lies behind them. For a run that goes on past the fitting, it then works these out again
 * from the branch.
 */
#include "engine/networks/fittingWays.h"
#include "engine/connectors/joints.h"
#include "engine/networks/refit.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Trf, geo::Vec;
using enum BuiltInParameter;

std::optional<ConnectorAt> joinedTo(const Element& owner, int number) {
  const std::vector<ConnectorId> joined = getJoined(owner, number);
  if (joined.empty()) return {};
  return ConnectorAt{owner.document().find(joined[0].ownerId), joined[0].number};
}
// Takes the first connector that isn't the entrance and looks no further, even if nothing is
// joined there.
std::optional<ConnectorAt> beyond(const Element& fitting, int entrance) {
  for (const Connector& c : ConnectorOwner::find(fitting)->getConnectors())
    if (c.number != entrance) return joinedTo(fitting, c.number);
  return {};
}

std::vector<FittingWay> waysOf(const FamilyInstance& fitting) {
  std::vector<FittingWay> ways;
  for (const Connector& c : fitting.getConnectors()) {
    const auto other = joinedTo(fitting, c.number);
    if (!other) continue;
    FittingWay way{.number = c.number, .other = *other};
    if (!isTransition(fitting) && isTransition(*other->owner))
      if (const auto behind = beyond(*other->owner, other->number)) {
        way.transitionId = other->owner->id();
        way.other = *behind;
      }
    const Frame at = way.other.place();
    way.out = -at.z();
    way.through = at.origin;
    ways.push_back(way);
  }
  // At a run that goes on, the fitting stands where the branch comes out of it.
  for (FittingWay& side : ways) {
    if (!side.isSide() || ways.size() < 2) continue;
    const FittingWay& branch = &side == &ways[0] ? ways[1] : ways[0];
    const Run& run = *side.run();
    const Frame axis = run.at(run.line->closest(branch.through).parameter);
    const Vec across = branch.out - axis.z() * dot(branch.out, axis.z());
    if (length(across) < 1e-6) continue;
    // Goes back along the branch to where it is level with the run's axis, then out to the
    // surface. At 45 degrees across is 0.71 long, so a reach of 0.5 takes 0.71 along the branch.
    const Vec crossing = branch.through -
                         branch.out * (dot(branch.through - axis.origin, across) / dot(across, across));
    side.out = -branch.out;
    side.through = crossing + branch.out * (run.getReach(axis, unit(across)) / length(across));
  }
  return ways;
}

// --- how large

bool areAlike(const Profile& a, const Profile& b) {
  constexpr double kFits = 1e-6;
  return a.shape == b.shape && std::abs(a.width - b.width) <= kFits && std::abs(a.height - b.height) <= kFits;
}
Profile seenBy(const Frame& own, const ConnectorAt& other) {
  Profile p = other.profile();
  const Frame there = other.place();
  // Width and height change places when the other connector is turned by about a quarter: its 2 by
  // 1 is seen as 1 by 2.
  if (!p.isRound() && std::abs(dot(own.y, there.y)) < std::abs(dot(own.y, there.x))) std::swap(p.width, p.height);
  return p;
}
bool fitEachOther(const ConnectorAt& one, const ConnectorAt& other) {
  return areAlike(one.profile(), seenBy(one.place(), other)) && !areAskew(one, other);
}
bool setProfileOf(const FamilyInstance& fitting, int number, const Profile& p) {
  const Connector& c = *Connector::find(fitting, number);
  bool isDone = true;
  const auto write = [&](BuiltInParameter id, double value) {
    const auto given = fitting.give(c, id);
    const bool isFree = given && !(given->driverId == ElementId()) && fitting.canDrive(given->driverId);
    // After one failure nothing more is written, but a width that was already set stays when the
    // height fails.
    isDone = isDone && isFree && setValue(fitting, c, id, value) == Err::None;
  };
  if (p.isRound()) write(CONNECTOR_RADIUS, p.width / 2);
  else write(CONNECTOR_WIDTH, p.width), write(CONNECTOR_HEIGHT, p.height);
  return isDone;
}

// --- where

Trf axesAlong(Vec z, Vec near) {
  // z has to be a unit vector. If near runs along it, some other normal serves as x.
  const Vec across = near - z * dot(near, z), x = length(across) > 1e-9 ? unit(across) : Frame::onNormal({}, z).x;
  return {x, cross(z, x), z, {}};
}

void putAt(const FamilyInstance& fitting, const Trf& to) {  // a flip is part of what getTrf tells
  // Changing the sign of x and y together is a half turn about z, so the axes stay right-handed.
  const double turn = fitting.flippedX ? -1 : 1;
  const Edit<FamilyInstance> own = fitting.document().edit(fitting);
  own->placeAt({to.x * turn, to.y * turn, to.z, to.origin});
  fitting.regenerate(fitting.document());
}

}  // namespace Vantrel::Engine
