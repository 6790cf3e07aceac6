// Two people have put something in one place, each in his copy: a circuit in a slot, a branch on a main. What the
// others have given stays there, and one's own moves aside.
#include "engine/connectors/joints.h"
#include "engine/document/MakesRoom.h"
#include "engine/networks/refit.h"
#include "engine/networks/Run.h"
#include "engine/worksharing/Exchange.h"

namespace Vantrel::Engine {

void CentralFile::Exchange::moveAside() {
  const auto isOwn = [&](ElementId id) { return own_.contains(id); };
  for (const ElementId id : own_) {
    const Element* e = document_.find(id);
    const MakesRoom* own = e ? MakesRoom::find(*e) : nullptr;
    if (own && own->makeRoom(isOwn)) moved_.insert(id);
  }
}

static bool isJoinedTo(const Element& e, int number, const ConnectorId& other) {
  const ConnectorOwner* owner = ConnectorOwner::find(e);
  return owner && std::ranges::any_of(owner->ownConnectors, [&](const OwnConnector& c) {
           return c.number == number && std::ranges::find(c.joined, other) != c.joined.end();
         });
}

static void forgetJoint(const Element& e, int number, const ConnectorId& other) {
  for (OwnConnector& own : dynamic_cast<ConnectorOwner&>(*e.document().edit(e)).ownConnectors)
    if (own.number == number) own.joined.removeIf([&](const ConnectorId& known) { return known == other; });
}

// What has come between a run and its neighbour here, as a transition, needs room: the run gives it by its length. Else
// all that is joined here would go aside.
static void makeRoomFor(const Element& e, int number, const Run& run, int end) {
  const geo::Vec to = ConnectorOwner::find(e)->placeOf(*Connector::find(e, number)).origin;
  const geo::Vec along = geo::unit(run.getEnd(1) - run.getEnd(0)), by = to - run.getEnd(end);
  if (geo::length(by - along * dot(by, along)) < geo::kNear && run.canReach(end, to))
    run.document().edit(run)->setEnd(end, to);
}

// Both sides know their joints. Where one of them has come from the others, it may not know what was joined to it here,
// or still know what was taken off.
void CentralFile::Exchange::joinAgain(const std::vector<ElementId>& taken) {
  const auto eachOpen = [&](ElementId id, auto f) {
    const Element* e = document_.find(id);
    const ConnectorOwner* owner = e ? ConnectorOwner::find(*e) : nullptr;
    if (!owner) return;
    std::vector<std::pair<int, ConnectorId>> open;
    for (const OwnConnector& own : owner->ownConnectors)
      for (const ConnectorId& to : own.joined)
        if (const Element* other = document_.find(to.ownerId);
            other && !isJoinedTo(*other, to.number, {id, own.number}))
          open.emplace_back(own.number, to);
    for (const auto& [number, to] : open) f(*e, number, *document_.find(to.ownerId), to.number);
  };
  std::set<std::pair<ElementId, int>> freed;  // of these ends something here has taken the neighbour's place
  for (const ElementId id : taken)            // first: else what is joined here finds their ends taken
    eachOpen(id, [&](const Element& e, int number, const Element& other, int there) {
      if (!own_.contains(other.id())) return;
      forgetJoint(e, number, {other.id(), there});
      freed.emplace(e.id(), number);
    });
  const std::set<ElementId> theirs(taken.begin(), taken.end());
  std::set<ElementId> idle;  // transitions, where one of theirs has come as well
  for (const ElementId id : own_)
    eachOpen(id, [&](const Element& e, int number, const Element& other, int there) {
      if (!theirs.contains(other.id())) return;
      forgetJoint(e, number, {other.id(), there});
      const auto* run = cast<Run>(&other);
      if (run && there > 1) there = document_.edit(*run)->addTap();
      const bool isThere = Connector::find(e, number) && Connector::find(other, there);
      const bool isJoined = isThere && join(e, number, other, there) == Err::None;
      if (!isJoined && isTransition(e)) idle.insert(id);
      if (isJoined && run && freed.contains({run->id(), there})) makeRoomFor(e, number, *run, there);
    });
  const auto isLoose = [](const OwnConnector& own) { return own.joined.empty(); };
  for (const ElementId id : idle)
    if (std::ranges::all_of(document_.at<FamilyInstance>(id).ownConnectors, isLoose)) document_.remove({id});
}

}  // namespace Vantrel::Engine
