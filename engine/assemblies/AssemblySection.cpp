/*
 * Lays a cut through the middle of an assembly and keeps it there as the assembly changes. The
 * cut's axes come from the longest member and its size from the members' points, both worked out
 * by boxAround. create opens the section on that box and records box and section in fit. follow
 * works the box out again, takes the step from the recorded one to the new one, and applies just
 * that step to the section, so what a user has shifted or cropped survives.
 */
#include "engine/assemblies/AssemblySection.h"
#include "engine/assemblies/AssemblyInstance.h"
#include "engine/assemblies/MemberShapes.h"
#include "engine/parts/DPart.h"
#include "engine/placement/ElementTransformUtils.h"
#include "engine/solids/extent.h"

namespace Vantrel::Engine {

using geo::Vec;

// Level, along the longest member; of parts, along what they are made of.
static Vec directionOf(const AssemblyInstance& assembly) {
  // With no level curve to go by, as for columns alone, the x axis stays the direction.
  Vec longest{1, 0, 0};
  double reached = geo::kNear;
  for (ElementId id : assembly.memberIds) {
    const Element* e = assembly.document().find(id);
    if (const auto* part = e ? cast<DPart>(e) : nullptr) e = assembly.document().find(part->getDividedParents().back());
    if (!e || !e->getCurve()) continue;
    const Vec reach = e->getCurve()->to() - e->getCurve()->from(), level{reach.x, reach.y, 0};
    // Slope does not count: a reach of (3, 4, 12) is 5 long and gives (0.6, 0.8, 0). A later
    // member has to be longer by more than kNear, so among equals the first one decides and
    // rounding does not swap the direction.
    if (length(level) > reached + geo::kNear) reached = length(level), longest = level / reached;
  }
  return longest;
}

// Half of the assembly, behind a cut through its middle, with some room around.
static geo::BoundedSpace boxAround(const AssemblyInstance& assembly, AssemblyDetailViewOrientation direction,
                                   bool isAgainst) {
  // across is along turned a quarter to the left: (1, 0, 0) gives (0, 1, 0). Against the member,
  // both are reversed.
  const Vec along = directionOf(assembly) * (isAgainst ? -1.0 : 1.0), across{-along.y, along.x, 0}, up{0, 0, 1};
  const Vec x = direction == AssemblyDetailViewOrientation::DetailSectionB ? across : along;
  const Vec y = direction == AssemblyDetailViewOrientation::HorizontalDetail ? across : up;
  geo::BoundedSpace box;
  box.trf = {x, y, cross(x, y), {}};
  geo::Outline reach;  // along these axes
  const auto add = [&](Vec p) { reach.add({dot(p, box.trf.x), dot(p, box.trf.y), dot(p, box.trf.z)}); };
  // Only unmarked points count. Those for outer sides, door swings and materials are there for
  // comparison, and some lie outside the bodies.
  for (const MemberShapes::Member& member : MemberShapes(assembly).members)
    for (const MemberShapes::Point& p : member.points)
      if (p.mark == 0) add(p.at);
  if (reach.isEmpty()) add(assembly.getExtent().min), add(assembly.getExtent().max);
  // One unit of room on either side: a reach from 0 to 10 gives a half of 6.
  const Vec half = (reach.max - reach.min) / 2 + Vec{1, 1, 1};
  // The middle is measured along the box's axes, so it is turned back into the document's.
  box.trf.origin = box.trf.vector((reach.min + reach.max) / 2);
  // The depth ends at 0, the plane of the cut; what lies before it is left out.
  box.min = -half, box.max = {half.x, half.y, 0};
  return box;
}

static AssemblySection::Fit fitOf(const geo::BoundedSpace& box, bool isAgainst, const DBViewSection& section) {
  return {geo::toXYZ(box.trf.origin),
          geo::toXYZ(box.trf.x),
          geo::toXYZ(box.trf.y),
          geo::toXYZ(box.min),
          geo::toXYZ(box.max),
          isAgainst,
          section.origin,
          section.right};
}

ElementId AssemblySection::create(const AssemblyInstance& assembly, AssemblyDetailViewOrientation direction) {
  const Vec along = directionOf(assembly);  // it is read from left to right, or towards the north
  // A member running to (-1, 0) or to (0, -1) is looked at in reverse. The margin around zero
  // keeps rounding in a north-south member from deciding.
  const bool isAgainst = along.x < -geo::kNear || (along.x < geo::kNear && along.y < 0);
  const geo::BoundedSpace box = boxAround(assembly, direction, isAgainst);
  const auto section = assembly.document().add<AssemblySection>();
  section->direction = direction;
  section->begin(box);
  // fitOf reads the section's origin and right, so it comes after begin.
  section->fit = fitOf(box, isAgainst, *section);
  return section->id();
}

// A side of the crop region that is where it was put by itself goes where it belongs now.
static XYZ cropped(const XYZ& own, const XYZ& before, const XYZ& now) {
  // With 6 before and 8 now, a side at 6 goes to 8, and one that was set to 4 stays at 4.
  const auto pick = [](double o, double b, double n) { return std::abs(o - b) < geo::kNear ? n : o; };
  return {pick(own.get_X(), before.get_X(), now.get_X()), pick(own.get_Y(), before.get_Y(), now.get_Y()),
          pick(own.get_Z(), before.get_Z(), now.get_Z())};
}

void AssemblySection::follow() const {
  const auto* assembly = document().find<AssemblyInstance>(assemblyInstanceId);
  if (!assembly) return;
  // The side chosen at creation is kept; choosing again would flip the view when the assembly is
  // turned round.
  const geo::BoundedSpace now = boxAround(*assembly, direction, fit.isAgainst);
  const Vec x = geo::toVec(fit.x), y = geo::toVec(fit.y);
  const geo::Trf before{x, y, cross(x, y), geo::toVec(fit.middle)};
  // Takes the old box's frame to the new one. Where only the section was moved by hand, this
  // changes nothing, and the section keeps its place below.
  const geo::Trf moved = now.trf * before.inverse().value_or(geo::Trf());
  // Who moves a whole house takes its views along.
  const bool isThere = near(moved.point(geo::toVec(fit.origin)), geo::toVec(origin)) &&
                       std::abs(dot(moved.vector(geo::toVec(fit.right)), geo::toVec(right))) > 1 - geo::kNear;
  const bool isAsLarge = near(geo::toVec(fit.min), now.min) && near(geo::toVec(fit.max), now.max);
  if (isThere && isAsLarge && now.trf.isNear(before, geo::kNear)) return;
  const auto own = document().edit(*this);
  if (!isThere) {
    own->origin = geo::toXYZ(moved.point(geo::toVec(origin)));
    own->right = geo::toXYZ(moved.vector(geo::toVec(right)));
    own->up = geo::toXYZ(moved.vector(geo::toVec(up)));
  }
  own->crop.min = cropped(crop.min, fit.min, geo::toXYZ(now.min));
  own->crop.max = cropped(crop.max, fit.max, geo::toXYZ(now.max));
  // Comes after the new origin and right are set, since they are recorded as the place to compare
  // with next time.
  own->fit = fitOf(now, fit.isAgainst, *own);
  // Where the assembly has only grown, its drawings stay over the members that they were drawn for.
  const bool hasGrown = !isAsLarge && moved.isNear(geo::Trf::move(moved.origin), geo::kNear);
  if (!isThere && !hasGrown) ElementTransformUtils::carryDrawings(*this, moved);
}

}  // namespace Vantrel::Engine
