/*
 * Posts warnings for circuits that the latest changes concern. findTouched gathers their ids from
 * changed circuits, things, types of things and panel data. checkCircuits then tells circuits
 * whose own fields changed from those that are only affected by something else: slots, a missing
 * panel and missing wires are looked at just for the former, while load and voltage are looked at
 * for both. The tests read the document and alter nothing in it but its failures.
 */
#include "engine/circuits/checks.h"
#include "engine/checks/warnings.h"
#include "engine/circuits/atConnector.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/circuits/QynWireType.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using System = QynElectricalSystem;

// Used twice: to find touched circuits, and in checkCircuits to tell which of them changed
// themselves. A field added here widens both.
static FieldSet ofCircuit(const ARuntimeClass& c) {
  return fieldsIn<System, &System::base, &System::startSlot, &System::rating, &System::poles, &System::wireTypeId>(c);
}
static FieldSet ofThing(const ARuntimeClass& c) {  // that say what it needs
  // For a class without these fields the set is 0, and then bitOf must not be asked. The cast is
  // needed because ownConnectors is declared in the base ConnectorOwner.
  const FieldSet own = fieldsIn<FamilyInstance, &Element::typeId, &Element::boundParameters>(c);
  return own ? own | c.bitOf(static_cast<Arr<OwnConnector> FamilyInstance::*>(&ConnectorOwner::ownConnectors)) : 0;
}
static FieldSet ofTypeOfThings(const ARuntimeClass& c) {
  return fieldsIn<FamilySymbol, &Element::boundParameters, &FamilySymbol::instanceValues>(c);
}

// What has changed, and the circuits above it up to the first panel.
static kvx::set<ElementId> findTouched(const ADocument& document) {
  kvx::set<ElementId> touched;
  const auto addThing = [&](const Element& thing) {
    // A work list instead of recursion. The insert ends the climb at a circuit that is already
    // noted, so panels that feed each other in a ring cannot keep it going.
    std::vector<const System*> all = circuitsOf(thing);
    while (!all.empty()) {
      const System& circuit = *all.back();
      all.pop_back();
      if (!touched.insert(circuit.id()).second) continue;
      if (const Element* panel = circuit.getBaseEquipment())
        for (const System* above : circuitsOf(*panel)) all.push_back(above);
    }
  };
  const auto each = [&](FieldsOf fields, auto f) { document.eachChanged(fields, f); };
  each(ofCircuit, [&](const Element& e, bool) { touched.insert(e.id()); });
  each(ofThing, [&](const Element& e, bool) { addThing(e); });
  // The values of a type count for all its instances, so each thing that uses it is treated as
  // changed.
  each(ofTypeOfThings, [&](const Element& e, bool) {
    for (const Element* thing : document.users<&Element::typeId>(e.id())) addThing(*thing);
  });
  // Here the way leads down: another distribution system alters what hasVoltageOfPanel says of the
  // circuits that the panel feeds.
  each(fieldsIn<PanelData, &PanelData::distributionSysId>, [&](const Element& e, bool) {
    if (const Element* panel = document.find(static_cast<const PanelData&>(e).panelId))
      for (const System* circuit : Panel(*panel).circuits) touched.insert(circuit->id());
  });
  return touched;
}

static bool hasVoltageOfPanel(const System& circuit) {
  const Element* panel = circuit.getBaseEquipment();
  const QynDistributionSysType* distribution = panel ? Panel(*panel).getDistribution() : nullptr;
  const double voltage = circuit.getVoltage();
  // What is not known passes: no panel, no distribution system or a voltage of zero gives no
  // warning here.
  return !distribution || voltage == 0 || distribution->fits(circuit.poles, voltage);
}

// Lamps of 110 and 120 volts burn side by side; one of 277 does not.
static bool sharesVoltage(const System& circuit) {
  constexpr double tolerance = 0.1;
  double shared = 0;
  for (const ConnectorId& at : circuit.getMembers()) {
    const Element& thing = *circuit.document().find(at.ownerId);
    const double own = valueAt<double>(thing, *Connector::find(thing, at.number), BuiltInParameter::QYN_ELEC_VOLTAGE);
    // The first voltage above zero becomes the measure; members that state none are passed over.
    // Against 110 a lamp of 120 is off by 10, within the 11 allowed; against 120 one of 277 is off
    // by 157, beyond the 12 allowed.
    if (shared == 0) shared = own;
    if (own > 0 && std::abs(own - shared) > tolerance * shared) return false;
  }
  return true;
}

// Two people who work on copies of their own can take the same place.
static void checkSlots(ADocument& document, const Element& panel) {
  std::map<int, ElementId> taken;
  for (const System* circuit : Panel(panel).circuits)
    for (const int slot : circuit->getSlots()) {
      // emplace keeps an earlier entry, so holder is whoever came first in that slot, or this
      // circuit itself if the slot was free.
      const ElementId holder = taken.emplace(slot, circuit->id()).first->second;
      if (holder == circuit->id()) continue;
      const FailureDefinitionId id = BuiltInFailures::ScheduleViewFailures::PanelScheduleSlotInconsistency;
      document.postFailure(FailureMessage(id).setFailingElements({holder, circuit->id()}));
      // Leaves only the loop over slots: a circuit that clashes in three slots is reported once,
      // and the next circuit still gets its turn.
      break;
    }
}

void checkCircuits(ADocument& document) {
  using Failures = BuiltInFailures::ElectricalFailures;
  if (!document.only<System>()) return;
  // Must be in ascending order for the binary_search below.
  const Ids own = idsOfChanged(document, ofCircuit);
  const auto warn = [&](const FailureDefinitionId& id, const System& circuit) {
    document.postFailure(FailureMessage(id).setFailingElement(circuit.id()));
  };
  kvx::set<ElementId> panels;
  for (const ElementId id : findTouched(document)) {
    const auto* circuit = document.find<System>(id);
    if (!circuit || circuit->isEmpty()) continue;
    const bool isOwn = std::binary_search(own.begin(), own.end(), id);
    const Element* panel = circuit->getBaseEquipment();
    // Several changed circuits can share a panel; the set lets its slots be checked once.
    if (panel && isOwn && panels.insert(panel->id()).second) checkSlots(document, *panel);
    // Tied to a change of the circuit itself, so that editing a lamp does not bring this warning
    // up again.
    if (!panel && isOwn) warn(Failures::UnsignedCircuit, *circuit);
    // What follows is about current, voltage and wires, which concern only circuits that carry
    // power.
    if (!circuit->carriesPower()) continue;
    const double current = circuit->getCurrent(circuit->getLoads().getTotal().apparent);
    // The small margin keeps a circuit loaded exactly to its rating from being reported because of
    // rounding.
    if (current > circuit->rating * (1 + geo::kEqual)) warn(Failures::CircuitOverload, *circuit);
    if (!hasVoltageOfPanel(*circuit)) warn(Failures::VoltageIsOutOfRange, *circuit);
    if (!sharesVoltage(*circuit)) warn(Failures::MismatchVoltageToCircuit, *circuit);
    if (isOwn && !circuit->getWires()) warn(Failures::MissingOrInvalidWireSizeTable, *circuit);
  }
}

}  // namespace Vantrel::Engine
