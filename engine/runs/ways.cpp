/*
 * Follows joints from connector to connector through a network and reports the elements at which
 * it ends. walkFrom does the walking, depth first, with a stack of connectors still to be left
 * through; its callback decides at each element reached whether to go on. eachEndFrom and leadsTo
 * are two such callbacks, and both stop at what endsNetworks recognises.
 */
#include "engine/runs/ways.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

static constexpr BuiltInCategory kEnds[]{BuiltInCategory::OST_MechanicalEquipment,
                                         BuiltInCategory::OST_PlumbingFixtures, BuiltInCategory::OST_DuctTerminal,
                                         BuiltInCategory::OST_Sprinklers};

bool endsNetworks(const Element& e) {
  // Anything but a family instance gets an empty id here, which matches none of the categories
  // above.
  const ElementId category = cast<FamilyInstance>(&e) ? e.getCategoryId() : ElementId();
  return std::any_of(std::begin(kEnds), std::end(kEnds), [&](ElementId end) { return end == category; });
}
void eachEndOfNetworks(const ADocument& document, FunctionRef<void(const Element&)> f) {
  // The lists by category are just candidates: each id is looked up again and its category
  // compared once more before f gets the element.
  for (const ElementId category : kEnds)
    for (const ElementId id : ElementTable::merge(document.elements().listsOf(category)))
      if (const Element* e = document.find(id); e && endsNetworks(*e) && e->getCategoryId() == category) f(*e);
}

// Walks through runs and fittings, and stops at each connector that f refuses.
static void walkFrom(const ADocument& document, std::vector<ConnectorId> ahead,
                     FunctionRef<bool(const Element& owner, int number)> f) {
  // Elements already passed through, so that a loop of pipes does not keep the walk going forever.
  kvx::set<ElementId> met;
  while (!ahead.empty()) {
    const ConnectorId here = ahead.back();
    ahead.pop_back();
    const Element* e = document.find(here.ownerId);
    if (!e || !Connector::find(*e, here.number)) continue;
    for (const ConnectorId& next : getJoined(*e, here.number)) {
      const Element& other = *document.find(next.ownerId);
      // f is asked before the element is marked, so it can see the same element several times,
      // once for each connector reached. An element that f refuses is not marked at all.
      if (!f(other, next.number) || !met.insert(next.ownerId).second) continue;
      // The walk leaves by the other connectors; the one it came in by would lead straight back.
      for (const Connector& c : ConnectorOwner::find(other)->getConnectors())
        if (c.number != next.number) ahead.push_back({next.ownerId, c.number});
    }
  }
}

void eachEndFrom(const Element& from, int connector, FunctionRef<void(const Element&, int)> f) {
  std::vector<ConnectorId> all;
  if (const ConnectorOwner* own = ConnectorOwner::find(from))
    for (const Connector& c : own->getConnectors())
      if (connector == kAllConnectors || connector == c.number) all.push_back({from.id(), c.number});
  walkFrom(from.document(), std::move(all), [&](const Element& owner, int number) {
    const bool isEnd = endsNetworks(owner);
    if (isEnd) f(owner, number);
    return !isEnd;
  });
}

bool leadsTo(const ADocument& document, const ConnectorId& from, const Element& to) {
  bool isMet = false;
  walkFrom(document, {from}, [&](const Element& owner, int) {
    // The target is compared before the test for ends, so it may be an end itself.
    isMet = isMet || &owner == &to;
    // Once the target is met everything is refused, so nothing more is stacked and the walk runs
    // dry.
    return !isMet && !endsNetworks(owner);
  });
  return isMet;
}

}  // namespace Vantrel::Engine
