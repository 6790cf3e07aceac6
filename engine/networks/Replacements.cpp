#include "engine/networks/Replacements.h"
#include "engine/connectors/joints.h"
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/QynSystem.h"
#include "engine/runs/ways.h"

namespace Vantrel::Engine {

Replacements::Replacements(ADocument& document) : Overview(classOf<FamilyInstance>()), document_(document) {}

static bool canFeed(const Element& e) {
  return endsNetworks(e) || e.getCategoryId() == BuiltInCategory::OST_ElectricalEquipment;
}
void Replacements::changed(const Element& e) {
  if (!static_cast<const FamilyInstance&>(e).ownConnectors.empty() || canFeed(e)) changed_.insert(e.id());
}

std::vector<ElementId> Replacements::hold(bool) {
  const kvx::set<ElementId> changed = std::exchange(changed_, {});
  if (!document_.isModifiable()) return {};  // after an undo all fits as it did before
  for (const ElementId id : changed)
    if (const auto* thing = document_.find<FamilyInstance>(id)) {
      takeOver(*thing);
      if (canFeed(*thing)) feedOn(*thing);
    }
  return {};
}

// The free one that is nearest to what was joined to the old one. Wires end where there is any.
static const Connector* findNearest(const FamilyInstance& thing, const Element& other, const Connector& end) {
  const Connector* nearest = nullptr;
  double least = 0;
  const geo::Vec there = ConnectorOwner::find(other)->placeOf(end).origin;
  for (const Connector& c : thing.getConnectors()) {
    if (c.domain != end.domain || (c.domain != Domain::DomainElectrical && isJoined(thing, c.number))) continue;
    const double away = c.domain == Domain::DomainElectrical ? 0 : distance(thing.placeOf(c).origin, there);
    if (!nearest || away < least - geo::kNear) nearest = &c, least = away;
  }
  return nearest;
}

void Replacements::takeOver(const FamilyInstance& thing) const {
  const Arr<OwnConnector> all = thing.ownConnectors;
  for (const OwnConnector& own : all) {
    const Connector* const old = Connector::find(thing, own.number);
    const auto* system = document_.find<QynSystem>(own.systemId);
    const Connector* const heir = system ? system->findHeir(thing, own.number) : old;
    if (system && heir != old) {
      setSystemId(thing, own.number, {});
      if (heir) setSystemId(thing, heir->number, system->id());
    }
    if (system && !heir && system->getDomain() == Domain::DomainElectrical)
      document_.postFailure(FailureMessage(BuiltInFailures::ElectricityFailures::FamilyMismatchCircuitDisconnected)
                                .setFailingElement(thing.id()));
    for (const ConnectorId& to : own.joined) {
      const Element* other = document_.find(to.ownerId);
      const Connector* end = other ? Connector::find(*other, to.number) : nullptr;
      if (!end || (old && heir == old && old->domain == end->domain)) continue;
      const bool isItsOwn = heir && heir->domain == end->domain &&
                            (end->domain == Domain::DomainElectrical || !isJoined(thing, heir->number));
      const Connector* next = isItsOwn || (system && !heir) ? heir : findNearest(thing, *other, *end);
      if (!next) continue;
      const int number = next->number;
      separate(thing, own.number, *other, to.number);
      join(thing, number, *other, to.number);
    }
  }
}

void Replacements::feedOn(const FamilyInstance& thing) const {
  for (const QynSystem* system : document_.users<&QynSystem::base>(thing.id()))
    if (const Connector* heir = system->findNewBase(thing); heir && heir->number != system->base.number)
      document_.edit(*system)->base.number = heir->number;
}

}  // namespace Vantrel::Engine
