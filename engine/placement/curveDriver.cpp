#include "engine/placement/curveDriver.h"
#include "engine/document/ADocument.h"
#include "engine/hosts/Insert.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

static const Field* driverOf(const Element& e) {
  for (const Field& f : e.getRuntimeClass().places)
    if (f.type->isCurve) return &f;
  return nullptr;
}
static const CurvePtr& curveOf(const Element& e) {
  const Field* driver = driverOf(e);
  if (!driver) throw InvalidOperationException("The element follows no curve.");
  return *static_cast<const CurvePtr*>(driver->of(e));
}

bool hasCurveDriver(const Element& e) { return driverOf(e) && curveOf(e); }
const geo::Curve& getDrivingCurve(const Element& e) { return *curveOf(e); }

// Walls follow level lines and arcs, all others what has two ends.
bool allowsDrivingCurve(const Element& e, const geo::Curve& curve) {
  if (!driverOf(e) || !curve.isBound() || curve.length() < geo::kShortCurve) return false;
  if (!cast<VWall>(&e)) return true;
  const bool known = curve.kind() == geo::Curve::Kind::line || curve.kind() == geo::Curve::Kind::arc;
  const double middle = (curve.start() + curve.end()) / 2, z = curve.from().z;
  return known && std::abs(curve.to().z - z) < geo::kNear && std::abs(curve.at(middle).point.z - z) < geo::kNear;
}

void setDrivingCurve(const Element& e, const geo::Curve& curve) {
  const CurvePtr before = curveOf(e);
  *static_cast<CurvePtr*>(driverOf(e)->of(*e.document().edit(e))) = curve;
  for (const Insert* insert : e.document().users<&Insert::hostId>(e.id())) {
    const geo::Vec at = before->at(before->parameterAt(insert->along)).point;
    const double along = curve.length(curve.start(), curve.closest(at).parameter);
    if (std::abs(along - insert->along) > geo::kNear) e.document().edit(*insert)->along = along;
  }
}

// --- joints of walls

using Tarsil::DB::JoinType;

static void mark(const VWall& wall, int end, int VWall::*ends, bool set) {
  const int bit = 1 << end, now = set ? wall.*ends | bit : wall.*ends & ~bit;
  if (now != wall.*ends) (*wall.document().edit(wall)).*ends = now;
}

struct Corner {  // of two walls
  const VWall* other;
  int end;
};
static std::optional<Corner> cornerOf(const VWall& wall, int end) {
  const WallJoints::Meeting meeting = wall.document().overview<WallJoints>().meetingAt(wall, end);
  if (meeting.ends.size() != 1 || !meeting.passing.empty()) return {};
  return Corner{&wall.document().at<VWall>(meeting.ends[0].wallId), meeting.ends[0].number};
}

std::optional<JoinType> getJoinType(const Element& e, int end) {
  const VWall* wall = cast<VWall>(&e);
  if (!wall) return {};
  if (!wall->joinsAt(end)) return JoinType::None;
  const WallJoints::Meeting meeting = e.document().overview<WallJoints>().meetingAt(*wall, end);
  if (meeting.ends.empty() || !meeting.passing.empty()) return JoinType::Abut;
  const std::optional<Corner> corner = cornerOf(*wall, end);
  if (!corner || wall->leadsAt(end) == corner->other->leadsAt(corner->end)) return JoinType::Miter;
  return wall->leadsAt(end) ? JoinType::SquareOff : JoinType::Abut;
}

bool trySetControlJoinType(const Element& e, int end, JoinType type) {
  const VWall* wall = cast<VWall>(&e);
  if (!wall) return false;
  mark(*wall, end, &VWall::unjoined, type == JoinType::None);
  if (type == JoinType::None) return true;
  if (e.document().regenerate() != Err::None) return false;  // it may have come back to its joint
  const std::optional<Corner> corner = cornerOf(*wall, end);
  if (!corner || type == JoinType::Extension) return false;
  mark(*wall, end, &VWall::leading, type == JoinType::SquareOff);
  mark(*corner->other, corner->end, &VWall::leading, type == JoinType::Abut);
  return true;
}

std::vector<ElementId> getElementsAtJoin(const Element& e, int end) {
  const VWall* wall = cast<VWall>(&e);
  if (!wall) return {};
  const WallJoints::Meeting meeting = e.document().overview<WallJoints>().meetingAt(*wall, end);
  std::vector<ElementId> all = meeting.passing;
  all.push_back(e.id());
  for (const WallJoints::End& other : meeting.ends) all.push_back(other.wallId);
  if (all.size() == 1) return {};
  const std::optional<Corner> corner = cornerOf(*wall, end);
  if (corner && corner->other->leadsAt(corner->end) && !wall->leadsAt(end)) std::swap(all[0], all[1]);
  return all;
}

bool setJoinOrder(const Element& e, int end, const std::vector<ElementId>& order) {
  const VWall* wall = cast<VWall>(&e);
  if (!wall || !cornerOf(*wall, end)) return order == getElementsAtJoin(e, end);  // there is nothing to choose
  return trySetControlJoinType(e, end, order[0] == e.id() ? JoinType::SquareOff : JoinType::Abut);
}

// An arc turns about its other end and grows or shrinks, so that it remains one.
void moveEnd(const Element& e, int end, geo::Vec to) {
  const geo::Curve& curve = getDrivingCurve(e);
  const geo::Vec fixed = end ? curve.from() : curve.to(), from = (end ? curve.to() : curve.from()) - fixed;
  to = geo::Vec{to.x, to.y, fixed.z} - fixed;
  const double length = geo::length(from);
  if (length < geo::kShortCurve || geo::length(to) < geo::kShortCurve) return;
  if (curve.kind() == geo::Curve::Kind::line)
    return setDrivingCurve(e, end ? geo::Curve::line(fixed, fixed + to) : geo::Curve::line(fixed + to, fixed));
  const double turn = std::atan2(to.y, to.x) - std::atan2(from.y, from.x), scale = geo::length(to) / length;
  geo::Trf t = geo::Trf::turn({}, {0, 0, 1}, turn);
  t.x = t.x * scale, t.y = t.y * scale, t.z = t.z * scale;
  t.origin = fixed - t.vector(fixed);
  setDrivingCurve(e, curve.transformed(t));
}

}  // namespace Vantrel::Engine
