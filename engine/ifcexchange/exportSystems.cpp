/*
 * Writes each system as a group of the products that hang on it, circuits as IfcElectricalCircuit
 * and the others as IfcSystem. A first pass over the elements collects, by system id, the products
 * whose connectors are in it; a second gives empty systems their base equipment; the last creates
 * the groups and their properties. Products are looked up by element id, so they must have been
 * exported before. Default systems never become groups.
 */
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/ifcexchange/exportElement.h"
#include "engine/ifcexchange/guid.h"
#include "engine/ifcexchange/ports.h"
#include "engine/ifcexchange/properties.h"
#include "engine/networks/QynSystem.h"
#include "engine/parameters/parameters.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// What circuits serve names its circuit; a panel says what it bears.
static const std::vector<ElementId> ofCircuits{QYN_ELEC_CIRCUIT_NUMBER,
                                               QYN_ELEC_CIRCUIT_PANEL_PARAM,
                                               QYN_ELEC_CIRCUIT_NAME,
                                               QYN_ELEC_CIRCUIT_RATING_PARAM,
                                               QYN_ELEC_VOLTAGE,
                                               QYN_ELEC_APPARENT_LOAD,
                                               QYN_ELEC_TRUE_LOAD,
                                               QYN_ELEC_CIRCUIT_WIRE_SIZE_PARAM,
                                               QYN_ELEC_PANEL_NAME,
                                               QYN_ELEC_PANEL_SUPPLY_FROM_PARAM,
                                               QYN_ELEC_PANEL_TOTALLOAD_PARAM,
                                               QYN_ELEC_PANEL_TOTALESTLOAD_PARAM,
                                               QYN_ELEC_CIRCUIT_START_SLOT,
                                               QYN_ELEC_NUMBER_OF_POLES,
                                               QYN_ELEC_CIRCUIT_WIRE_TYPE_PARAM,
                                               QYN_ELEC_CIRCUIT_PREFIX,
                                               QYN_ELEC_CIRCUIT_PREFIX_SEPARATOR,
                                               QYN_ELEC_MAX_POLE_BREAKERS,
                                               QYN_ELEC_PANEL_CONFIGURATION_PARAM,
                                               QYN_FAMILY_CONTENT_DISTRIBUTION_SYSTEM};

void exportSystems(ExporterIFC& exporter) {
  const ADocument& document = exporter.document();
  // A set, because an element may have several connectors in one system and is still a single
  // member of it.
  std::map<ElementId, std::set<IFCAnyHandle>> members;
  document.elements().each([&](const Element& e) {
    const ConnectorOwner* owner = ConnectorOwner::find(e);
    const IFCAnyHandle product = owner ? exporter.findSpaceBoundingElementHandle(e.id()) : IFCAnyHandle();
    if (!product.hasValue()) return;
    bool isElectrical = false;
    for (const Connector& c : owner->getConnectors()) {
      const QynSystem* system = findSystem(e, c.number);
      if (system && !system->isDefault) members[system->id()].insert(product);
      isElectrical |= c.domain == Domain::DomainElectrical;
    }
    // Asked once for each element, after all its connectors: one electrical connector is enough,
    // whether or not it is in a circuit.
    if (isElectrical) addParameters(exporter, e, product, kCircuitSet, ofCircuits);
  });
  // Nothing hangs on a spare breaker, but no group of a file is empty: its board stands for it.
  document.each<QynSystem>([&](const QynSystem& system) {
    // A system that has elements, none of which went out, is not empty in this sense and gets no
    // group; the board steps in only where nothing is connected.
    if (system.isDefault || members.contains(system.id()) || !system.isEmpty()) return;
    const Element* base = system.getBaseEquipment();
    const IFCAnyHandle product = base ? exporter.findSpaceBoundingElementHandle(base->id()) : IFCAnyHandle();
    if (product.hasValue()) members[system.id()].insert(product);
  });
  for (const auto& [id, products] : members) {
    const auto& system = document.at<QynSystem>(id);
    const auto* circuit = cast<QynElectricalSystem>(&system);
    const Element* type = document.find(system.typeId);
    // What goes into ObjectType: the kind of circuit, or else the name of the system's type, or
    // nothing if that type isn't found.
    const std::string carries = circuit ? nameOf(circuit->systemType) : type ? type->getName() : "";
    const IFCAnyHandle group = exporter.file().create(
        circuit ? "IfcElectricalCircuit" : "IfcSystem",
        {ifcGuidOf(document, id), exporter.getOwnerHistory(), system.getName(), carries},
        "GlobalId OwnerHistory Name ObjectType");
    exporter.relations.addToGroup(group, products);
    if (circuit) addParameters(exporter, system, group, kCircuitSet, ofCircuits);
    ValuesByIds told{{QYN_SYSTEM_CLASSIFICATION_PARAM, getParameterValue(system, QYN_SYSTEM_CLASSIFICATION_PARAM)}};
    if (system.getBaseEquipment())  // boards need no names
      told[QYN_SYSTEM_BASE_ELEMENT_PARAM] = ifcGuidOf(document, system.base.ownerId);
    addValues(exporter, {group}, kSystemSet, told);
  }
}

}  // namespace Vantrel::Engine
