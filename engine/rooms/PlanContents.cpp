/*
 * Keeps track of the heights at which things that matter to rooms stand, so that at can list those
 * at one height and note can tell which heights a change concerns. standing_ finds them by height
 * and walls_ finds walls by plan and height, while stands_ remembers what was entered for each.
 * note must see each change of an element; heights that depend on solids are put off until at
 * calls measure.
 */
#include "engine/rooms/PlanContents.h"
#include "engine/curtains/CGDriver.h"
#include "engine/families/FamilyInstance.h"
#include "engine/links/TxlLink.h"
#include "engine/rooms/RoomBounds.h"
#include "engine/rooms/RoomElem.h"
#include "engine/sketches/CurveElem.h"
#include "engine/walls/FaceWall.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallPlan.h"

namespace Vantrel::Engine {

static geo::Box2 reachOf(const VWall& wall) {  // in which it joins others
  const double left = wall.getLeft();
  // Grows by the farther of the two faces: with 0.3 to the left and a width of 0.4, the other side
  // has 0.1, so the line grows by 0.3 and the tolerance.
  return wall.getLine().box().grown(std::max(left, wall.getWidth() - left) + kMiss);
}

PlanContents::PlanContents(ADocument& document) : document_(document) {
  const ElementTable& all = document.elements();
  const auto take = [&](const Element& e) { note(e, true); };
  all.each(classOf<VWall>(), take);
  for (const BuiltInCategory columns : {BuiltInCategory::OST_Columns, BuiltInCategory::OST_StructuralColumns})
    for (const ElementId id : ElementTable::merge(all.listsOf(columns)))
      if (const Element* e = document.find(id)) take(*e);
  all.each(classOf<FaceWall>(), take);
  all.each(classOf<CGDriver>(), take);
  all.each(classOf<TxlLinkInstance>(), take);
  all.each(classOf<CurveElem>(), take);
  all.each(classOf<RoomElem>(), take);
}

// Takes out the old entry first, so an id never stands twice in an index.
void PlanContents::put(int id, const Stand& stand) {
  remove(id);
  standing_.insert(id, stand.heights);
  if (stand.reach) walls_.insert(id, over(*stand.reach, stand.heights));
  stands_.emplace(id, stand);
}
// The indexes need the same heights and reach that went in, so these come from stands_, which is
// cleared last. An unknown id does nothing.
void PlanContents::remove(int id) {
  const auto known = stands_.find(id);
  if (known == stands_.end()) return;
  standing_.erase(id, known->second.heights);
  if (known->second.reach) walls_.erase(id, over(*known->second.reach, known->second.heights));
  stands_.erase(known);
}

std::optional<PlanContents::Stand> PlanContents::standOf(const Element& e) {
  if (const auto* wall = cast<VWall>(&e)) {
    // A wall without an axis has no place, and note then removes it.
    if (!wall->axis) return {};
    const int level = wall->levelId.get_IntegerValue();
    const Heights heights{wall->getFoot(), wall->getFoot() + wall->height};
    // The level's heights only grow here: they keep what a wall covered before it was lowered or
    // removed.
    levels_[level].add(heights);
    return Stand{heights, reachOf(*wall), level};
  }
  if (cast<CurveElem>(&e) || cast<RoomElem>(&e)) {
    const double height = RoomBounds::heightOf(document_, e.levelId);
    return Stand{{height, height}};
  }
  // Until it is measured, such a thing stands at all heights. A link is not measured and stays
  // that way.
  if (!cast<TxlLinkInstance>(&e)) unmeasured_.insert(e.id().get_IntegerValue());
  return Stand{Heights::all()};
}

Heights PlanContents::concernedBy(const Stand& stand) const {
  if (!stand.reach) return stand.heights;
  // A wall concerns all heights of its level and those of walls it touches in plan, even from
  // other levels, since they join. The level is there because standOf entered it.
  Heights all = levels_.at(stand.level);
  walls_.eachNear(over(*stand.reach, stand.heights), [&](int id) {
    const Stand& other = stands_.at(id);
    if (other.reach->touches(*stand.reach)) all.add(other.heights);
  });
  return all;
}

std::optional<PlanChange> PlanContents::note(const Element& e, bool isThere) {
  const int id = e.id().get_IntegerValue();
  // A grid that goes with its system does not know any more whether it was one of glass.
  if (!cast<RoomElem>(&e) && !RoomBounds::canBound(e) && !stands_.contains(id)) return {};
  PlanChange change{e.id(), {}, {}};
  // The old stand is asked before anything is replaced, while the indexes still hold it. The new
  // one is asked after put, and the change covers both, so a wall that moves concerns its old
  // neighbours and its new ones.
  if (const auto known = stands_.find(id); known != stands_.end()) {
    change.before = known->second.reach;
    change.heights.add(concernedBy(known->second));
  }
  if (const std::optional<Stand> now = isThere ? standOf(e) : std::nullopt) {
    put(id, *now);
    change.heights.add(concernedBy(*now));
  } else remove(id);
  return change;
}

// Their solids tell it: whoever looks at them while all is being renewed sees some that are not as they will be.
void PlanContents::measure() {
  // Emptied before the loop. Ids of elements that have gone since then are passed over.
  for (const int id : std::exchange(unmeasured_, {}))
    if (const Element* e = document_.find(ElementId(id))) put(id, {RoomBounds::heightsOf(*e)});
}

std::vector<ElementId> PlanContents::at(double height) {
  // Comes first, or things not yet measured would turn up at every height.
  measure();
  std::vector<ElementId> all;
  standing_.eachNear({height, height}, [&](int id) { all.push_back(ElementId(id)); });
  // Sorted by id, so the result does not depend on the order in which the index finds them.
  std::sort(all.begin(), all.end());
  return all;
}

}  // namespace Vantrel::Engine
