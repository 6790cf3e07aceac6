/*
 * Finds what belongs to a place without having a slot there. standsAmong is the one test, and its
 * caller says who counts as being here: standsIn takes the slots alone, while standingIn repeats
 * the test in rounds against a set that grows.
 */
#include "engine/repeats/standing.h"
#include "engine/connectors/Connector.h"
#include "engine/connectors/fittingCategories.h"
#include "engine/placement/Companions.h"
#include "engine/repeats/Repeating.h"

namespace Vantrel::Engine {

// A plane to draw on, with a place of its own.
static bool isFreePlane(const Element& e) {
  const auto carries = [](const Field& link) { return link.role().carried; };
  return e.hasOwnPlace() && e.getPlane() && std::ranges::none_of(e.getRuntimeClass().links, carries);
}
bool liesBetween(const Element& e, FunctionRef<bool(ElementId)> isHere) {
  const ConnectorOwner* fitting = joinsRuns(e.getCategoryId()) ? ConnectorOwner::find(e) : nullptr;
  int joined = 0;
  if (fitting)
    for (const OwnConnector& own : fitting->ownConnectors)
      for (const ConnectorId& to : own.joined) {
        // One neighbour from elsewhere settles it, however many members are joined as well.
        if (!isHere(to.ownerId)) return false;
        ++joined;
      }
  // Connections are counted, not neighbours: a fitting at the end of a single run has 1 and does
  // not lie between.
  return joined > 1;
}
bool standsAmong(const Element& e, FunctionRef<bool(ElementId)> isHere) {
  if (liesBetween(e, isHere)) return true;
  if (!isCarried(e, isHere)) return false;
  bool isOthers = false;
  // Once an outsider that repeats the plane is found, no further user passes this filter.
  const auto matters = [&](const Element& user) { return !isOthers && onlyRemembers(user) && !isHere(user.id()); };
  if (isFreePlane(e))
    e.document().elements().eachUser(e.id(), nullptr, matters, [&](const Element&, const Field&) { isOthers = true; });
  return !isOthers;
}
bool standsIn(const Slots& slots, const Element& e) {
  return standsAmong(e, [&](ElementId id) { return slots.names(id); });
}

std::vector<ElementId> standingIn(const ADocument& document, const Slots& slots) {
  ChosenIds all;
  // It sees all as it grows, so what is found early in a round already counts for those tested
  // later in it.
  const auto isHere = [&](ElementId id) { return slots.names(id) || all.has(id); };
  std::vector<ElementId> latest;
  for (const Slot& s : slots) latest.push_back(s.id);
  while (!latest.empty()) {
    ChosenIds asked;
    for (const ElementId id : latest)
      if (const Element* e = document.find(id))
        eachCandidate(
            *e, [&](ElementId other) { return !all.has(other); },
            [&](const Element& other) { asked.insert(other.id()); });
    latest.clear();
    // One that fails may be asked again in a later round, when more stands here. One with a slot
    // can enter the result too, but is not followed again: the first round began with the slots.
    for (const ElementId id : asked)
      if (standsAmong(*document.find(id), isHere) && all.insert(id) && !slots.names(id)) latest.push_back(id);
  }
  all.sort();
  return {all.begin(), all.end()};
}

std::vector<ElementId> membersToCome(const ADocument& document, const Element* e, const Slots& slots) {
  const auto* whole = cast<Repeating>(e);
  std::vector<ElementId> ids = whole ? whole->getPlacedIds() : std::vector<ElementId>();
  const auto isHere = [&](ElementId id) { return slots.names(id); };
  // An array without a member here is not of this place. An empty list ends here as well.
  if (std::ranges::none_of(ids, isHere)) return {};
  // Of 5, 6, 7 and 8, where 5 and 6 have slots and 8 is in a group, only 7 remains.
  std::erase_if(ids, [&](ElementId id) {
    const Element* member = document.find(id);
    return isHere(id) || !member || member->groupId != ElementId();
  });
  return ids;
}

bool isPart(const Element& e) {
  bool is = false;
  eachWhole(e, [&](ElementId) { is = true; });
  return is;
}

}  // namespace Vantrel::Engine
