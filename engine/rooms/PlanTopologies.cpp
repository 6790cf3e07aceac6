#include "engine/curtains/CGDriver.h"
#include "engine/curtains/CurtaSystem.h"
#include "engine/datums/Level.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/PlanTopology.h"
#include "engine/rooms/RoomElem.h"
#include "engine/walls/FaceWall.h"
#include "engine/walls/WallJoints.h"

namespace Vantrel::Engine {

// The others stay as they are: else each new storey would name the rooms of all.
void PlanTopologies::drop(const Level& level, bool isThere) {
  std::erase_if(plans_, [&](const auto& plan) {
    const bool isOld = plan.first.levelId == level.id() && !(isThere && plan.second.elevation == level.elevation);
    if (isOld) dropped_.insert(plan.first);
    return isOld;
  });
}

// Changes are only noted until somebody asks.
void PlanTopologies::note(const Element& e, bool isThere) {
  isQuiet_ = false;
  if (const auto* room = cast<RoomElem>(&e)) {
    rooms_.insert(e.id());
    if (keys_ && isThere && room->isPlaced) keys_->insert(room->getPlanKey());
  }
  if (!contents_) return;
  if (const auto* level = cast<Level>(&e)) return drop(*level, isThere);
  if (cast<AllProjectPhases>(&e) || cast<DesignOptionSet>(&e)) {
    plans_.clear(), changes_.clear(), told_ = 0, knowsReshaped_ = false;
    return;
  }
  if (cast<CurtaSystem>(&e) && isThere)  // it says whether its grids bound rooms
    for (const CGDriver* grid : CGDriver::gridsOf(e)) note(*grid, true);
  const std::optional<PlanChange> change = contents_->note(e, isThere);
  if (change && !plans_.empty()) changes_.push_back(*change);
}

// A wall that gets or loses a neighbour ends elsewhere, though nobody has changed it: so does what lies on its faces.
void PlanTopologies::reshaped(ElementId id) {
  if (!contents_) return;
  for (const FaceWall* wall : document_.users<&FaceWall::face>(id)) note(*wall, true), reshaped(wall->id());
}

constexpr std::size_t kMany = 1 << 16;  // changes; then it is as good to begin anew

PlanTopology& PlanTopologies::of(const PlanKey& key) {
  if (!contents_) contents_.emplace(document_);
  if (plans_.empty()) changes_.clear(), told_ = 0;
  Plan& plan = plans_[key];
  if (!plan.topology || plan.seen < changes_.size()) isQuiet_ = false;
  if (!plan.topology || changes_.size() - plan.seen > kMany) {
    const auto* level = document_.find<Level>(key.levelId);
    plan.elevation = elevationOf(level);
    plan.topology = Owner<PlanTopology>(new PlanTopology(document_, key, ids_, *contents_));
  } else if (plan.seen < changes_.size()) plan.topology->renew(std::span(changes_).subspan(plan.seen));
  plan.seen = changes_.size();
  if (changes_.size() > kMany) {  // whoever has not seen all that concerns him begins anew
    const auto isBehind = [&](const auto& other) {
      const auto& [topology, seen, elevation] = other.second;
      const auto concerns = [&](const PlanChange& c) { return c.heights.reach(topology->getHeight()); };
      return !topology || std::ranges::any_of(std::span(changes_).subspan(seen), concerns);
    };
    if (std::erase_if(plans_, isBehind)) knowsReshaped_ = false;
    for (auto& [k, other] : plans_) other.seen = 0;
    asksAll_ |= told_ < changes_.size();
    changes_.clear(), told_ = 0;
  }
  return *plan.topology;
}

// Also those of storeys that nobody has measured yet.
void PlanTopologies::eachReshaped(FunctionRef<void(ElementId)> f) {
  if (isQuiet_) return;
  const bool isFirst = !std::exchange(knowsReshaped_, true);
  std::set<PlanKey> keys;
  for (const PlanKey& key : std::exchange(dropped_, {}))
    if (document_.find(key.levelId)) keys.insert(key);
  const auto add = [&](const Element& e) {
    if (const auto& room = static_cast<const RoomElem&>(e); room.isPlaced) keys.insert(room.getPlanKey());
  };
  const kvx::set<ElementId> changed = std::exchange(rooms_, {});
  if (isFirst) document_.elements().each(classOf<RoomElem>(), add);
  else
    for (const ElementId id : changed)
      if (const auto* room = document_.find<RoomElem>(id)) add(*room);
  Heights heights;  // a change on one of 200 storeys concerns few of them
  for (std::size_t i = told_; i < changes_.size(); ++i) heights.add(changes_[i].heights);
  if (isFirst || std::exchange(asksAll_, false)) heights = Heights::all();
  for (const auto& [key, plan] : plans_)
    if (!plan.topology || heights.reach(plan.topology->getHeight())) keys.insert(key);
  told_ = changes_.size();
  std::set<ElementId> rooms;
  for (const PlanKey& key : keys) {
    try {
      rooms.merge(of(key).takeReshaped(PlanTopology::Asking::ForShapes));
    } catch (const std::exception&) {}  // a plan that cannot be drawn: its rooms say so themselves
  }
  isQuiet_ = knowsReshaped_;
  if (isFirst) document_.each<RoomElem>([&](const RoomElem& e) { f(e.id()); });
  else
    for (const ElementId id : rooms) f(id);
}

void PlanTopologies::eachResettled(FunctionRef<bool(const PlanKey&)> concerns,
                                   FunctionRef<void(PlanTopology&, bool isNew)> f) {
  if (!keys_) {
    keys_.emplace();
    document_.each<RoomElem>([&](const RoomElem& room) {
      if (room.isPlaced) keys_->insert(room.getPlanKey());
    });
  }
  for (const PlanKey& key : std::set<PlanKey>(*keys_)) {
    const auto known = plans_.find(key);
    constexpr auto kWho = PlanTopology::Asking::ForWarnings;
    const bool isNew = known == plans_.end() || !known->second.topology || known->second.topology->isNewTo(kWho);
    const auto isNews = [&](const Plan& plan) {
      return plan.seen < changes_.size() || plan.topology->hasReshaped(kWho);
    };
    if (isNew ? concerns(key) : isNews(known->second)) try {
        f(of(key), isNew);
      } catch (const std::exception&) {}  // a plan that cannot be drawn: its rooms say so themselves
  }
}

std::vector<ElementId> PlanTopologies::hold(bool /*again*/) {
  if (contents_ && document_.elements().first(classOf<FaceWall>())) document_.tellReshaped();
  if (document_.isModifiable()) return {};
  constexpr auto kWho = PlanTopology::Asking::ForWarnings;
  std::vector<PlanKey> warned;
  for (const auto& [key, plan] : plans_)
    if (plan.topology && !plan.topology->isNewTo(kWho)) warned.push_back(key);
  for (const PlanKey& key : warned) try {
      of(key).takeReshaped(kWho);
    } catch (const std::exception&) {}  // a plan that cannot be drawn: its rooms say so themselves
  return {};
}

OverviewOf RoomElem::getOverview() const {
  return [](ADocument& d) -> const Overview& { return d.overview<PlanTopologies>(); };
}

}  // namespace Vantrel::Engine
