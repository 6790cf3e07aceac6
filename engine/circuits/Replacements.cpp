/*
 * Gathers the ids of changed family instances and later mends their links to circuits and wires in
 * one go. changed only notes an id and gone strikes it out; hold then works through the set. For
 * each thing takeOver moves circuits and joints from connectors that no longer fit to one that
 * does, and for a panel feedOn renumbers the connector from which its circuits start.
 */
#include "engine/circuits/Replacements.h"
#include "engine/circuits/atConnector.h"
#include "engine/circuits/Panel.h"
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

Replacements::Replacements(ADocument& document) : Overview(classOf<FamilyInstance>()), document_(document) {}

// The cast relies on the constructor, which registers this overview for FamilyInstance.
void Replacements::changed(const Element& e) {
  if (!static_cast<const FamilyInstance&>(e).ownConnectors.empty() || Panel::is(e)) changed_.insert(e.id());
}

std::vector<ElementId> Replacements::hold(bool) {
  // Emptied before the loop, so whatever changed notes meanwhile lands in a fresh set and not in
  // the one being walked. It is emptied even when nothing may be modified.
  const kvx::set<ElementId> changed = std::exchange(changed_, {});
  if (!document_.isModifiable()) return {};  // after an undo all fits as it did before
  for (const ElementId id : changed)
    if (const auto* thing = document_.find<FamilyInstance>(id)) {
      takeOver(*thing);
      if (Panel::is(*thing)) feedOn(*thing);
    }
  return {};
}

// Without a circuit it is enough that the connector number still exists. With one, the kind of
// circuit must agree as well, and the poles too if it carries power.
static bool stillFits(const Element& thing, const OwnConnector& own, const QynElectricalSystem* circuit) {
  const Connector* c = Connector::find(thing, own.number);
  if (!c || !circuit) return c;
  if (Panel::is(thing) && Panel::findInlet(thing, circuit->systemType) != c) return false;  // a transformer gives there
  return carriedAt(thing, *c) == circuit->systemType &&
         (!circuit->carriesPower() || polesAt(thing, *c) == circuit->poles);
}
static const Connector* firstElectrical(const FamilyInstance& thing) {
  for (const Connector& c : thing.getConnectors())
    if (c.domain == Domain::DomainElectrical) return &c;
  return nullptr;
}

void Replacements::takeOver(const FamilyInstance& thing) const {
  // Taken by value, because the calls below change the circuits and joints of these same
  // connectors.
  const Arr<OwnConnector> all = thing.ownConnectors;
  for (const OwnConnector& own : all) {
    const auto* circuit = document_.find<QynElectricalSystem>(own.systemId);
    if (stillFits(thing, own, circuit)) continue;
    if (circuit) setSystemId(thing, own.number, {});
    // A connector without a circuit may still have wires; those go to the first electrical
    // connector.
    const Connector* heir = circuit ? circuit->findJoining(thing) : firstElectrical(thing);
    if (circuit && heir) setSystemId(thing, heir->number, circuit->id());
    else if (circuit)
      document_.postFailure(FailureMessage(BuiltInFailures::ElectricityFailures::FamilyMismatchCircuitDisconnected)
                                .setFailingElement(thing.id()));
    // Without an heir the joints stay as they are: wire and end are then null, so heir is not
    // touched below.
    for (const ConnectorId& to : own.joined) {
      const Element* wire = heir ? document_.find(to.ownerId) : nullptr;
      const Connector* end = wire ? Connector::find(*wire, to.number) : nullptr;
      if (!end || end->domain != Domain::DomainElectrical) continue;
      separate(thing, own.number, *wire, to.number);
      join(thing, heir->number, *wire, to.number);
    }
  }
}

// Edits a circuit only where the number differs, so circuits that already fit are not marked as
// changed.
void Replacements::feedOn(const FamilyInstance& panel) const {
  for (const QynElectricalSystem* circuit : Panel(panel).circuits)
    if (const Connector* heir = Panel::findBase(panel, circuit->systemType);
        heir && heir->number != circuit->base.number)
      document_.edit(*circuit)->base.number = heir->number;
}

}  // namespace Vantrel::Engine
