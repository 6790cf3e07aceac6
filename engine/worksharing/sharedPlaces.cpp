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
  for (const ElementId id : taken)  // first: else what is joined here finds their ends taken
    eachOpen(id, [&](const Element& e, int number, const Element& other, int there) {
      if (own_.contains(other.id())) forgetJoint(e, number, {other.id(), there});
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
      if (!(isThere && join(e, number, other, there) == Err::None) && isTransition(e)) idle.insert(id);
    });
  const auto isLoose = [](const OwnConnector& own) { return own.joined.empty(); };
  for (const ElementId id : idle)
    if (std::ranges::all_of(document_.at<FamilyInstance>(id).ownConnectors, isLoose)) document_.remove({id});
}

}  // namespace Vantrel::Engine
