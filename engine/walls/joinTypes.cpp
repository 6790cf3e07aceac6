// How walls end where they meet. Two that meet in a corner are mitred, or one goes through (squared off) and the other
// abuts.
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

static const VWall& otherIn(const VWall& wall, const Joint& corner) {
  return wall.document().at<VWall>(corner.ends[0].elementId);
}

static JoinType typeOf(const VWall& wall, int end, const Joint& joint) {
  if (!wall.joinsAt(end)) return JoinType::None;
  if (joint.ends.empty() || !joint.passing.empty()) return JoinType::Abut;
  if (!joint.isCorner() || wall.leadsAt(end) == otherIn(wall, joint).leadsAt(joint.ends[0].number))
    return JoinType::Miter;
  return wall.leadsAt(end) ? JoinType::SquareOff : JoinType::Abut;
}

Joint VWall::getJoint(int end) const {
  Joint joint = document().overview<WallJoints>().meetingAt(*this, end);
  joint.type = typeOf(*this, end, joint);
  return joint;
}

static void markEnd(const VWall& wall, int end, int VWall::*ends, bool set) {
  const int bit = 1 << end, now = set ? wall.*ends | bit : wall.*ends & ~bit;
  if (now != wall.*ends) (*wall.document().edit(wall)).*ends = now;
}

bool VWall::setJoinType(int end, JoinType type) const {
  if (!isMember(type)) return false;
  markEnd(*this, end, &VWall::unjoined, type == JoinType::None);
  if (type == JoinType::None) return true;
  if (document().regenerate() != Err::None) return false;  // it may have come back to its joint
  const Joint joint = getJoint(end);
  if (!joint.isCorner() || type == JoinType::Extension) return false;
  markEnd(*this, end, &VWall::leading, type == JoinType::SquareOff);
  markEnd(otherIn(*this, joint), joint.ends[0].number, &VWall::leading, type == JoinType::Abut);
  return true;
}

}  // namespace Vantrel::Engine
