/*
 * Follows joints from connector to connector, and tells at which elements a network ends. The
 * search in leadsTo enters an element at one connector and goes on from its others, until it meets
 * the one sought or has nowhere left to go.
 */
#include "engine/networks/ways.h"
#include "engine/connectors/joints.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

static constexpr BuiltInCategory kEnds[]{BuiltInCategory::OST_MechanicalEquipment,
                                         BuiltInCategory::OST_PlumbingFixtures, BuiltInCategory::OST_DuctTerminal,
                                         BuiltInCategory::OST_Sprinklers};

bool endsNetworks(const Element& e) {
  const ElementId category = cast<FamilyInstance>(&e) ? e.getCategoryId() : ElementId();
  return std::any_of(std::begin(kEnds), std::end(kEnds), [&](ElementId end) { return end == category; });
}
void eachEndOfNetworks(const ADocument& document, FunctionRef<void(const Element&)> f) {
  for (const ElementId category : kEnds)
    for (const ElementId id : ElementTable::merge(document.elements().listsOf(category)))
      if (const Element* e = document.find(id); e && endsNetworks(*e) && e->getCategoryId() == category) f(*e);
}

bool leadsTo(const ADocument& document, const ConnectorId& from, const Element& to) {
  kvx::set<ElementId> met;
  std::vector<ConnectorId> ahead{from};
  while (!ahead.empty()) {
    const ConnectorId here = ahead.back();
    ahead.pop_back();
    const Element* e = document.find(here.ownerId);
    if (!e || !Connector::find(*e, here.number)) continue;
    for (const ConnectorId& next : getJoined(*e, here.number)) {
      // Asked before endsNetworks, because the element sought may itself be an end: a pipe leads
      // to a pump, but not through it to what lies behind.
      if (next.ownerId == to.id()) return true;
      const Element& other = *document.find(next.ownerId);
      // As each element is entered only once, a ring of pipes does not keep the search going for
      // ever.
      if (endsNetworks(other) || !met.insert(next.ownerId).second) continue;
      for (const Connector& c : ConnectorOwner::find(other)->getConnectors())
        if (c.number != next.number) ahead.push_back({next.ownerId, c.number});
    }
  }
  return false;
}

}  // namespace Vantrel::Engine
