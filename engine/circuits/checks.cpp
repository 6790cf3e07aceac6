#include "engine/circuits/checks.h"
#include "engine/checks/warnings.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/circuits/QynWireType.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using Circuit = QynElectricalSystem;

static FieldSet ofCircuit(const ARuntimeClass& c) {
  return fieldsIn<Circuit, &Circuit::base, &Circuit::startSlot, &Circuit::rating, &Circuit::poles,
                  &Circuit::wireTypeId>(c);
}
static FieldSet ofThing(const ARuntimeClass& c) {  // that say what it needs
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
    std::vector<const Circuit*> all = circuitsOf(thing);
    while (!all.empty()) {
      const Circuit& circuit = *all.back();
      all.pop_back();
      if (!touched.insert(circuit.id()).second) continue;
      if (const Element* panel = circuit.getBaseEquipment())
        for (const Circuit* above : circuitsOf(*panel)) all.push_back(above);
    }
  };
  const auto each = [&](FieldsOf fields, auto f) { document.eachChanged(fields, f); };
  each(ofCircuit, [&](const Element& e, bool) { touched.insert(e.id()); });
  each(ofThing, [&](const Element& e, bool) { addThing(e); });
  each(ofTypeOfThings, [&](const Element& e, bool) {
    for (const Element* thing : document.users<&Element::typeId>(e.id())) addThing(*thing);
  });
  each(fieldsIn<PanelData, &PanelData::distributionSysId>, [&](const Element& e, bool) {
    if (const Element* panel = document.find(static_cast<const PanelData&>(e).panelId))
      for (const Circuit* circuit : Panel(*panel).circuits) touched.insert(circuit->id());
  });
  return touched;
}

static bool hasVoltageOfPanel(const Circuit& circuit) {
  const Element* panel = circuit.getBaseEquipment();
  const QynDistributionSysType* distribution = panel ? Panel(*panel).getDistribution() : nullptr;
  const double voltage = circuit.getVoltage();
  return !distribution || voltage == 0 || distribution->fits(circuit.poles, voltage);
}

// Two people who work on copies of their own can take the same place.
static void checkSlots(ADocument& document, const Element& panel) {
  std::map<int, ElementId> taken;
  for (const Circuit* circuit : Panel(panel).circuits)
    for (const int slot : circuit->getSlots()) {
      const ElementId holder = taken.emplace(slot, circuit->id()).first->second;
      if (holder == circuit->id()) continue;
      const FailureDefinitionId id = BuiltInFailures::ScheduleViewFailures::PanelScheduleSlotInconsistency;
      document.postFailure(FailureMessage(id).setFailingElements({holder, circuit->id()}));
      break;
    }
}

void checkCircuits(ADocument& document) {
  using Failures = BuiltInFailures::ElectricalFailures;
  if (!document.only<Circuit>()) return;
  const Ids own = idsOfChanged(document, ofCircuit);
  const auto warn = [&](const FailureDefinitionId& id, const Circuit& circuit) {
    document.postFailure(FailureMessage(id).setFailingElement(circuit.id()));
  };
  kvx::set<ElementId> panels;
  for (const ElementId id : findTouched(document)) {
    const auto* circuit = document.find<Circuit>(id);
    if (!circuit || circuit->isEmpty()) continue;
    const bool isOwn = std::binary_search(own.begin(), own.end(), id);
    const Element* panel = circuit->getBaseEquipment();
    if (panel && isOwn && panels.insert(panel->id()).second) checkSlots(document, *panel);
    if (!panel && isOwn) warn(Failures::UnsignedCircuit, *circuit);
    if (!circuit->carriesPower()) continue;
    const double current = circuit->getCurrent(circuit->getLoads().getTotal().apparent);
    if (current > circuit->rating * (1 + geo::kEqual)) warn(Failures::CircuitOverload, *circuit);
    if (!hasVoltageOfPanel(*circuit)) warn(Failures::VoltageIsOutOfRange, *circuit);
    if (isOwn && !circuit->getWires()) warn(Failures::MissingOrInvalidWireSizeTable, *circuit);
  }
}

}  // namespace Vantrel::Engine
