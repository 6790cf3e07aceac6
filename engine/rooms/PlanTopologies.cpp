#include "engine/datums/Level.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/PlanTopology.h"
#include "engine/rooms/RoomElem.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

static geo::Box2 reachOf(const VWall& wall) {  // in which it joins others
  const double left = wall.getLeft();
  return wall.getLine().box().grown(std::max(left, wall.getWidth() - left) + kMiss);
}

// Changes are only noted until somebody asks.
void PlanTopologies::note(const Element& e, bool isThere) {
  if (plans_.empty()) return;
  if (cast<Level>(&e) || cast<AllProjectPhases>(&e) || cast<DesignOptionSet>(&e)) {
    plans_.clear(), changes_.clear(), knowsReshaped_ = false;
    return;
  }
  const auto* wall = cast<VWall>(&e);
  if (!wall) {
    if (cast<RoomElem>(&e) || RoomBounds::canBound(e)) changes_.push_back({e.id(), {}});
    return;
  }
  const int id = e.id().get_IntegerValue();
  const auto known = reaches_.find(id);
  changes_.push_back({e.id(), known == reaches_.end() ? std::nullopt : std::optional(known->second)});
  if (isThere && wall->axis) reaches_[id] = reachOf(*wall);
  else reaches_.erase(id);
}

PlanTopology& PlanTopologies::of(const PlanKey& key) {
  constexpr std::size_t kMany = 1 << 16;
  if (plans_.empty()) {
    reaches_.clear();
    document_.elements().each(classOf<VWall>(), [&](const Element& e) {
      if (const auto& wall = static_cast<const VWall&>(e); wall.axis)
        reaches_[e.id().get_IntegerValue()] = reachOf(wall);
    });
  }
  Plan& plan = plans_[key];
  if (!plan.topology || changes_.size() - plan.seen > kMany)
    plan.topology = Owner<PlanTopology>(new PlanTopology(document_, key, ids_));
  else if (plan.seen < changes_.size()) plan.topology->renew(std::span(changes_).subspan(plan.seen));
  plan.seen = changes_.size();
  if (changes_.size() > kMany) {  // who has not seen all by now begins anew
    if (std::erase_if(plans_, [&](const auto& other) { return other.second.seen < changes_.size(); }))
      knowsReshaped_ = false;
    for (auto& [k, other] : plans_) other.seen = 0;
    changes_.clear();
  }
  return *plan.topology;
}

void PlanTopologies::eachReshaped(FunctionRef<void(ElementId)> f) {
  std::vector<PlanKey> keys;
  for (const auto& [key, plan] : plans_) keys.push_back(key);
  std::set<ElementId> rooms;
  for (const PlanKey& key : keys) rooms.merge(std::exchange(of(key).reshaped, {}));
  if (std::exchange(knowsReshaped_, true))
    for (const ElementId id : rooms) f(id);
  else document_.elements().each(classOf<RoomElem>(), [&](const Element& e) { f(e.id()); });
}

}  // namespace Vantrel::Engine
