/*
 * Forms circuits from free connectors of family instances, gives them a place on a panel, and
 * works out voltage, currents, number, wires and voltage drop whenever somebody asks. Who belongs
 * to a circuit is kept at the connectors, as the id of their system; the circuit itself keeps its
 * panel and its first slot. Checks and changes come in pairs: canCreate before create, findJoining
 * before add, canBeFedBy before selectPanel. The changes dereference what the checks look for, so
 * they must not be called without them.
 */
#include "engine/circuits/QynElectricalSystem.h"
#include <cmath>
#include <unordered_set>
#include "engine/circuits/atConnector.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/circuits/QynWireCurve.h"
#include "engine/circuits/QynWireType.h"
#include "engine/circuits/way.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/units/volt.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

std::vector<const QynElectricalSystem*> circuitsOf(const Element& e) {
  std::vector<const QynElectricalSystem*> circuits;
  const ConnectorOwner* owner = ConnectorOwner::find(e);
  if (!owner) return circuits;
  // Connectors on no circuit give null and are passed over. A thing with two connectors on one
  // circuit meets it twice, so the list is searched before it grows.
  for (const OwnConnector& own : owner->ownConnectors)
    if (const auto* circuit = e.document().find<QynElectricalSystem>(own.systemId);
        circuit && std::find(circuits.begin(), circuits.end(), circuit) == circuits.end())
      circuits.push_back(circuit);
  return circuits;
}

// --- who belongs to it

struct Joining {  // what all connectors of a circuit have in common
  ElectricalSystemType type;
  int poles = 0;  // 0: as many as the first one
  // The first connector that is allowed wins, in the order of the owner. Only family instances can
  // be members; wires have electrical connectors too, but are turned away here.
  const Connector* find(const Element& thing) const {
    const ConnectorOwner* owner = ConnectorOwner::find(thing);
    if (!owner || !cast<FamilyInstance>(&thing)) return nullptr;
    for (const Connector& c : owner->getConnectors())
      if (allows(thing, c)) return &c;
    return nullptr;
  }
  // Poles have to agree only where power is carried, and 0 accepts any number. A connector counts
  // as free when no system is found under its id. givesPower comes last, as it needs the domain
  // and the type to be checked already.
  bool allows(const Element& owner, const Connector& c) const {
    return c.domain == Domain::DomainElectrical && carriedAt(owner, c) == type &&
           (poles == 0 || polesAt(owner, c) == poles || type != ElectricalSystemType::PowerCircuit) &&
           !owner.document().find<QynSystem>(getSystemId(owner, c.number)) && !givesPower(owner, c);
  }
  // Both results are dereferenced without a check: the caller has made sure that c is electrical
  // and of this type, so its owner has at least one such connector. On a board base and inlet are
  // the same one, so this is false there.
  bool givesPower(const Element& owner, const Connector& c) const {  // as a transformer does on one side
    return Panel::is(owner) && Panel::findBase(owner, type)->number == c.number &&
           Panel::findInlet(owner, type)->number != c.number;
  }
};
bool QynElectricalSystem::canCreate(const std::vector<const Element*>& things, ElectricalSystemType type) {
  Joining joining{kindOfCircuit(type)};
  if (joining.type == ElectricalSystemType::UndefinedSystemType) return false;
  for (const Element* thing : things) {
    const Connector* c = joining.find(*thing);
    if (!c) return false;
    // The first thing sets the poles for the rest: after one with 2 poles, a power connector with
    // 1 is refused.
    if (joining.poles == 0) joining.poles = polesAt(*thing, *c);
  }
  // An empty list passes the loop untouched, and is refused here.
  return !things.empty();
}

// Needs a list that canCreate has accepted. The first thing makes the circuit and gives it its
// poles, then the others are added one by one, each looking for its connector anew.
ElementId QynElectricalSystem::create(ADocument& document, const std::vector<const Element*>& things,
                                      ElectricalSystemType type) {
  const ElementId made = create(*things[0], *Joining{kindOfCircuit(type)}.find(*things[0]), type);
  const auto& circuit = document.at<QynElectricalSystem>(made);
  for (std::size_t i = 1; i < things.size(); ++i) circuit.add(*things[i]);
  return made;
}
bool QynElectricalSystem::canJoin(const Element& owner, const Connector& connector, ElectricalSystemType type) {
  return cast<FamilyInstance>(&owner) && Joining{kindOfCircuit(type)}.allows(owner, connector);
}
ElementId QynElectricalSystem::create(const Element& owner, const Connector& connector, ElectricalSystemType type) {
  const Edit<QynElectricalSystem> made = owner.document().add<QynElectricalSystem>();
  made->systemType = kindOfCircuit(type);
  // What carries no power has one pole, and so asks for a single slot on its panel.
  made->poles = made->carriesPower() ? polesAt(owner, connector) : 1;
  const auto* symbol = owner.document().find<FamilySymbol>(owner.typeId);
  made->loadName = symbol ? symbol->getFamilyName() : "";
  // This is what makes the connector a member; the circuit keeps no list to update.
  setSystemId(owner, connector.number, made->id());
  return made->id();
}

// A thing that feeds this circuit, directly or from further up, can't also hang on it. If panel A
// feeds panel B and B feeds this circuit, neither of them can join.
const Connector* QynElectricalSystem::findJoining(const Element& thing) const {
  const bool isPanel = getBaseEquipment() == &thing;
  return isPanel || isRingWith(thing) ? nullptr : Joining{systemType, poles}.find(thing);
}
void QynElectricalSystem::add(const Element& thing) const { setSystemId(thing, findJoining(thing)->number, id()); }

Err QynElectricalSystem::removeMembers(const std::vector<ElementId>& owners) const {
  const Err err = Parent::removeMembers(owners);
  // Only after the removal has succeeded. The wires are found by the ids that they keep of the
  // things at their ends, so it doesn't matter that these are no longer members.
  if (err == Err::None) leadWiresPast(*this, owners);
  return err;
}

bool QynElectricalSystem::suits(const Element& owner, const Connector& connector, bool asBase) const {
  // canBeFedBy has to come first: it makes sure that there is a base connector to compare with.
  if (asBase) return canBeFedBy(owner) && Panel::findBase(owner, systemType)->number == connector.number;
  return !isRingWith(owner) && Joining{systemType, poles}.allows(owner, connector);
}

// --- who feeds whom

// Whether the one is among all that feed the other: its panel, the circuit on which that is, and so on.
static bool feeds(const Element& upper, const Element& lower) {
  std::vector<const Element*> all{&lower};
  std::unordered_set<const Element*> known;
  while (!all.empty()) {
    const Element* e = all.back();
    all.pop_back();
    if (e == &upper) return true;
    // Ends the walk even if the data already holds a loop, and saves going up twice where two ways
    // lead to the same panel.
    if (!known.insert(e).second) continue;
    if (const auto* circuit = cast<QynElectricalSystem>(e)) {
      if (const Element* panel = circuit->getBaseEquipment()) all.push_back(panel);
    } else
      for (const QynElectricalSystem* circuit : circuitsOf(*e)) all.push_back(circuit);
  }
  return false;
}
bool QynElectricalSystem::isRingWith(const Element& thing) const { return feeds(thing, *this); }

bool QynElectricalSystem::canBeFedBy(const Element& panel) const {
  if (!Panel::is(panel) || !Panel::findBase(panel, systemType) || feeds(*this, panel)) return false;
  // Circuits for data need no more than a matching connector and no ring; voltage and lines don't
  // matter to them.
  if (!carriesPower()) return true;
  const QynDistributionSysType* distribution = Panel(panel).getDistribution();
  const double voltage = getVoltage();
  // A panel without a distribution system takes any circuit. While the voltage is unknown, only
  // the lines count: 3 poles don't fit on 2 lines, but 2 poles fit on 3.
  return !distribution || (voltage == 0 ? poles <= distribution->getLines() : distribution->fits(poles, voltage));
}

// --- its panel

Err QynElectricalSystem::selectPanel(const Element& panel) const {
  // Choosing the same panel again must not send the circuit to another slot.
  if (base.ownerId == panel.id()) return Err::None;
  // Looked for before anything is edited, so a full panel leaves the circuit where it was.
  const int slot = Panel(panel).findFree(poles);
  if (slot == 0) return Err::Unfit;
  const Edit<QynElectricalSystem> own = document().edit(*this);
  own->base = {panel.id(), Panel::findBase(panel, systemType)->number};
  own->startSlot = slot;
  return Err::None;
}
void QynElectricalSystem::disconnectPanel() const {
  // Panel and slot go together: a start slot means nothing without the panel on which it counts.
  const Edit<QynElectricalSystem> own = document().edit(*this);
  own->base = {};
  own->startSlot = 0;
}
Err QynElectricalSystem::moveToSlot(int slot) const {
  const Element* panel = getBaseEquipment();
  return panel ? Panel(*panel).move(*this, slot) : Err::Unfit;
}

bool QynElectricalSystem::makeRoom(FunctionRef<bool(ElementId)> isOwn) const {
  const Element* panel = getBaseEquipment();
  if (!panel) return false;
  const std::vector<int> slots = getSlots();
  // One shared slot is enough: a circuit on 1 and 3 is in the way of one on 3 and 5. Those that
  // isOwn names are no reason to move.
  const auto isInTheWay = [&](const QynElectricalSystem* other) {
    if (other == this || isOwn(other->id())) return false;
    const std::vector<int> taken = other->getSlots();
    return std::ranges::any_of(slots, [&](int slot) { return std::ranges::find(taken, slot) != taken.end(); });
  };
  if (std::ranges::none_of(Panel(*panel).circuits, isInTheWay)) return false;
  // Its start is cleared before the search, and the Panel is made anew, so that the circuit isn't
  // counted at its old place. When no place is free, it leaves the panel altogether.
  document().edit(*this)->startSlot = 0;
  if (const int free = Panel(*panel).findFree(poles)) document().edit(*this)->startSlot = free;
  else disconnectPanel();
  return true;
}

std::vector<int> QynElectricalSystem::getSlots() const {
  const Element* panel = getBaseEquipment();
  return panel ? PanelData::slotsOf(*panel).slotsFrom(startSlot, poles) : std::vector<int>();
}
std::string QynElectricalSystem::getPanelName() const {
  const Element* panel = getBaseEquipment();
  return panel ? PanelData::of(*panel).name : "";
}
std::string QynElectricalSystem::getNumber() const {
  std::string number;
  for (const int slot : getSlots()) number += (number.empty() ? "" : ",") + std::to_string(slot);
  const Element* panel = getBaseEquipment();
  return panel ? PanelData::of(*panel).numberOf(number) : number;
}
// Without a panel it is a plain circuit, even when nothing hangs on it.
CircuitType QynElectricalSystem::getCircuitType() const {
  return !getBaseEquipment() || !isEmpty() ? CircuitType::Circuit
         : rating > 0                      ? CircuitType::Spare
                                           : CircuitType::Space;
}
std::string QynElectricalSystem::getName() const { return name.empty() ? getNumber() : name; }

// Keeps the connector of the same number if it still fits, and otherwise looks for another. The
// conditions are spelled out because allows would refuse a connector that is already in a system,
// as this one may still be in this circuit.
const Connector* QynElectricalSystem::findHeir(const Element& member, int number) const {
  const Connector* old = Connector::find(member, number);
  const bool fits = old && old->domain == Domain::DomainElectrical && carriedAt(member, *old) == systemType &&
                    (!carriesPower() || polesAt(member, *old) == poles) &&
                    !Joining{systemType}.givesPower(member, *old);
  return fits ? old : findJoining(member);
}
const Connector* QynElectricalSystem::findNewBase(const Element& equipment) const {
  return Panel::findBase(equipment, systemType);
}

// --- what it carries

const Loads& QynElectricalSystem::getLoads() const { return document().overview<ElectricalLoads>().of(*this); }

// That of its first thing. A panel that says none has what feeds it.
double QynElectricalSystem::getVoltage() const {
  // Members that state no voltage are passed over, so the first that has one decides, not simply
  // the first.
  for (const ConnectorId& at : getMembers()) {
    const Element& thing = *document().find(at.ownerId);
    if (const double v = valueAt<double>(thing, *Connector::find(thing, at.number), QYN_ELEC_VOLTAGE); v > 0) return v;
  }
  const Element* panel = getBaseEquipment();
  const QynDistributionSysType* distribution = panel ? Panel(*panel).getDistribution() : nullptr;
  // Asked for the poles of the circuit, not for the lines of the panel, since a circuit with one
  // pole sees another voltage than one with three.
  const QynVoltageType* known = distribution ? distribution->getVoltage(poles) : nullptr;
  return known ? known->voltage.actual : 0;
}

static double currentOf(double load, double voltage) { return voltage > 0 ? load / voltage : 0; }
double QynElectricalSystem::getCurrent(double load) const {
  return currentOf(load, getVoltage() * (poles == 3 ? std::numbers::sqrt3 : 1));
}
double QynElectricalSystem::getLineCurrent(double load) const {
  return currentOf(load, getVoltage() / (poles == 3 ? std::numbers::sqrt3 : poles));
}

int QynElectricalSystem::getLineOf(int phase) const {
  const Element* instance = getBaseEquipment();
  if (!instance) return phase < poles ? phase : -1;
  const Panel panel(*instance);
  const std::vector<int> slots = panel.slots.slotsFrom(startSlot, poles);
  for (std::size_t i = 0; i < slots.size(); ++i)
    if (panel.phaseOf(slots[i]) == phase) return int(i);
  return -1;
}

// Compares each line with the first. The tolerance grows with the load, and the 1 in it keeps
// small rounding from counting where the first line carries nothing. A single line is always
// balanced.
bool QynElectricalSystem::isBalanced() const {
  const std::array<Load, 3>& lines = getLoads().lines;
  return std::all_of(lines.begin(), lines.begin() + std::clamp(poles, 1, 3), [&](const Load& line) {
    return std::abs(line.apparent - lines[0].apparent) <= 1e-6 * (1 + std::abs(lines[0].apparent));
  });
}
double QynElectricalSystem::getPowerFactor() const {
  const Load total = getLoads().getTotal();
  // Without a load there is nothing to divide by, and the factor is 1.
  return total.apparent > 0 ? total.real / total.apparent : 1;
}
PowerFactorStateType QynElectricalSystem::getPowerFactorState() const {
  // A reactive load of exactly 0 counts as lagging.
  return getLoads().getTotal().reactive < 0 ? PowerFactorStateType::Leading : PowerFactorStateType::Lagging;
}
std::string QynElectricalSystem::getLoadClassifications() const {
  std::string names;
  // A class that is no longer in the document is left out of the text, along with its separator.
  for (const LoadOfClass& c : getLoads().getKinds(document()))
    if (const auto* kind = document().find<ElectricalLoadClassification>(c.classId))
      names += (names.empty() ? "" : "; ") + kind->name;
  return names;
}

// --- its wires

const QynWireType* QynElectricalSystem::getWireType() const {
  const auto* own = document().find<QynWireType>(wireTypeId);
  return own ? own : document().only<QynWireType>();
}

std::optional<WireChoice> QynElectricalSystem::getWires() const {
  const QynWireType* type = carriesPower() ? getWireType() : nullptr;
  if (!type) return {};
  WireDemand demand{rating, poles, isBalanced()};
  // Never entered with a single line, as that equals itself, so there are at least two to compare.
  if (!demand.isBalanced) {
    const auto lines = std::span(getLoads().lines).first(std::size_t(std::clamp(poles, 1, 3)));
    const auto [least, most] = std::minmax_element(lines.begin(), lines.end(),
                                                   [](auto& a, auto& b) { return a.apparent < b.apparent; });
    // The current of the difference between the heaviest and the lightest line: with 1200, 800 and
    // 1000 at 120 to ground, 400 / 120 is about 3.3.
    demand.unbalanced = getLineCurrent(most->apparent - least->apparent);
  }
  return chooseWires(*type, demand);
}

std::optional<double> QynElectricalSystem::getLength() const {
  const auto* panel = cast<FamilyInstance>(getBaseEquipment());
  if (!panel) return {};
  std::vector<geo::Vec> places;
  for (const ConnectorId& at : getMembers()) {
    const Element& thing = *document().find(at.ownerId);
    // Things that aren't in use add nothing to the way. What counts is the place of the connector,
    // which may lie away from the origin of its thing.
    if (isInUse(thing))
      places.push_back(ConnectorOwner::find(thing)->placeOf(*Connector::find(thing, at.number)).origin);
  }
  return findWay(panel->getTrf(), places).length;
}

// There and back; the currents of three lines share the way back.
std::optional<double> QynElectricalSystem::getVoltageDrop() const {
  // How many feet a metre has: dividing a length by it gives metres, as the resistivity needs.
  constexpr double meter = 1 / kFoot;
  const std::optional<double> length = getLength();
  const std::optional<WireChoice> wires = length ? getWires() : std::nullopt;
  // Written as a negation so that a diameter that isn't a number is refused like one of 0; either
  // would spoil the division below.
  if (!wires || !(wires->diameter > 0)) return {};
  // Parallel runs add up their cross sections. With a resistivity of 1.7e-8, 30 metres and 3
  // square millimetres, the resistance is 0.17; 10 amperes on one pole then lose 2 * 10 * 0.17 =
  // 3.4 volts.
  const double across = geo::kPi / 4 * std::pow(wires->diameter / meter, 2) * wires->runs,
               resistance = document().at<QynWireMaterialType>(getWireType()->materialId).resistivity *
                            (*length / meter) / across;
  return (poles == 3 ? std::numbers::sqrt3 : 2) * getCurrent(getLoads().getTotal().apparent) * resistance * kVolt;
}

}  // namespace Vantrel::Engine
