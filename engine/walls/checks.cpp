#include "engine/walls/checks.h"
#include "engine/checks/warnings.h"
#include "engine/walls/StackedWallType.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

FieldSet OverlappingWalls::fieldsOf(const ARuntimeClass& c) {
  return fieldsIn<VWall, &VWall::axis, &VWall::levelId, &VWall::baseOffset>(c);
}
Traces::Groups OverlappingWalls::meeting(const Ids& ids) const {
  const WallPlan& plan = document_.overview<WallJoints>().plan();
  Traces::Groups groups;
  kvx::set<ElementId> told;  // they lie on one that was asked already, and meet the same
  for (const ElementId id : ids) {
    const WallPlace* own = plan.find(id);
    if (!own || told.find(id) != told.end()) continue;
    Ids group = plan.overlapping(*own);
    if (group.empty()) continue;
    for (const ElementId other : group)
      if (const WallPlace& p = *plan.find(other); p.line == own->line && p.base == own->base && p.top == own->top)
        told.insert(other);
    group.push_back(id);
    for (ElementId& one : group) one = plan.find(one)->whole;
    std::sort(group.begin(), group.end());
    group.erase(std::unique(group.begin(), group.end()), group.end());
    groups.push_back(std::move(group));
  }
  std::sort(groups.begin(), groups.end());
  groups.erase(std::unique(groups.begin(), groups.end()), groups.end());
  return groups;
}
Traces::Groups OverlappingWalls::meeting() const {
  Ids all;
  document_.elements().each(classOf<VWall>(), [&](const Element& e) { all.push_back(e.id()); });
  return meeting(all);
}

static void checkOverlaps(ADocument& document) {
  warnOfMeetings<OverlappingWalls>(document, BuiltInFailures::OverlapFailures::WallsOverlap);
}
static void checkAxes(ADocument& document) {
  warnOfInaccurate(document, BuiltInFailures::InaccurateFailures::InaccurateWall, fieldsIn<VWall, &VWall::axis>);
}
// An outline may be such that nothing solid can be made of it. Then it stays what it was.
static void checkOutlines(ADocument& document) {
  for (const ElementId id : idsOfChanged(document, fieldsIn<VWall, &VWall::profile, &VWall::axis>))
    if (const VWall& wall = document.at<VWall>(id);
        !wall.profile.empty() && wall.getWidth() > 0 && !wall.isStacked() && !wall.getSolid())
      document.postFailure(FailureMessage(BuiltInFailures::CreationFailures::CannotMakeWall).setFailingElement(id));
}
static void checkStacks(ADocument& document) {
  constexpr FieldsOf sought = fieldsIn<VWall, &VWall::height, &VWall::typeId>;
  if (!mayHaveChanged(document, sought)) return;
  bool areThereAny = false;  // as a rule not: so nobody needs to go through all other walls
  document.elements().each(classOf<StackedWallType>(),
                           [&](const Element& type) { areThereAny |= document.elements().isUsed(type.id()); });
  if (!areThereAny) return;
  document.eachChanged(sought, [&](const Element& e, bool) {
    const auto* type = document.find<StackedWallType>(e.typeId);
    if (type && type->getLeastHeight() > static_cast<const VWall&>(e).height + geo::kShortCurve)
      document.postFailure(
          FailureMessage(BuiltInFailures::WallFailures::TooShortStackedWall).setFailingElement(e.id()));
  });
}
std::span<const Check> VWall::getChecks() const {
  static constexpr Check all[]{checkOverlaps, checkAxes, checkOutlines, checkStacks};
  return all;
}

}  // namespace Vantrel::Engine
