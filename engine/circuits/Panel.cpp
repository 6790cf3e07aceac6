/*
 * Treats a family instance as the source of circuits: where it takes and gives power, what current
 * a load means at its voltage, and which slots its circuits take. The constructor reads the slot
 * plan and the list of circuits once, so a Panel made before a circuit joins or leaves doesn't
 * notice. Moves are worked out on a list of taken ranges, and circuits are edited only once the
 * whole move has succeeded.
 */
#include "engine/circuits/Panel.h"
#include "engine/circuits/atConnector.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// Goes by the base of each system, so this finds what the instance feeds, not the circuits that it
// is on itself.
static std::vector<const QynElectricalSystem*> findFed(const Element& instance) {
  std::vector<const QynElectricalSystem*> fed;
  for (const QynSystem* system : instance.document().users<&QynSystem::base>(instance.id()))
    if (const auto* circuit = cast<QynElectricalSystem>(system)) fed.push_back(circuit);
  return fed;
}

Panel::Panel(const Element& e) : instance(e), slots(PanelData::slotsOf(e)), circuits(findFed(e)) {}

bool Panel::is(const Element& e) {
  return cast<FamilyInstance>(&e) && e.getCategoryId() == BuiltInCategory::OST_ElectricalEquipment;
}

// --- how it is fed

struct Passage {
  const Connector *in = nullptr, *out = nullptr;
};
// Takes the first two connectors of this type. With one, or on anything but a transformer, the
// first serves as both in and out. On a transformer the primary flag of the second decides: if it
// is set, the second is in and the first is out, otherwise the other way round.
static Passage findPassage(const Element& e, ElectricalSystemType type) {
  Passage found;
  const Connector* other = nullptr;
  const auto* owner = ConnectorOwner::find(e);
  if (!owner) return found;
  for (const Connector& c : owner->getConnectors()) {
    if (c.domain != Domain::DomainElectrical || carriedAt(e, c) != type) continue;
    if (!found.in) found.in = &c;
    else if (!other) other = &c;
  }
  found.out = found.in;
  if (!other || partOf(e) != PartType::Transformer) return found;
  return valueAt<int>(e, *other, QYN_CONNECTOR_ISPRIMARY) ? Passage{other, found.in} : Passage{found.in, other};
}
const Connector* Panel::findBase(const Element& e, ElectricalSystemType type) { return findPassage(e, type).out; }
const Connector* Panel::findInlet(const Element& e, ElectricalSystemType type) { return findPassage(e, type).in; }

const QynDistributionSysType* Panel::getDistribution() const {
  return instance.document().find<QynDistributionSysType>(PanelData::of(instance).distributionSysId);
}
// The chosen distribution system decides; without one, the poles of its connector do, held between
// 1 and 3. With neither, it counts as three lines.
int Panel::getLines() const {
  if (const QynDistributionSysType* distribution = getDistribution()) return distribution->getLines();
  const Connector* base = findBase(instance, ElectricalSystemType::PowerCircuit);
  return base ? std::clamp(polesAt(instance, *base), 1, 3) : 3;
}

static double currentOf(double load, const QynVoltageType* type, double factor) {
  const double voltage = type ? type->voltage.actual * factor : 0;
  return voltage > 0 ? load / voltage : 0;
}
// Three lines share a load over the voltage between them times the root of 3: 36000 at 208 gives
// 36000 / 360.3, about 100. With fewer lines the voltage is taken as it is.
double Panel::getCurrent(double load) const {
  const QynDistributionSysType* type = getDistribution();
  const int lines = getLines();
  return currentOf(load, type ? type->getVoltage(lines) : nullptr, lines == 3 ? std::numbers::sqrt3 : 1);
}
// One line works against ground. Where the type has no such voltage, it follows from the one
// between lines: 208 / 1.732 is about 120, so a load of 1200 gives about 10.
double Panel::getLineCurrent(double load) const {
  const QynDistributionSysType* type = getDistribution();
  if (!type) return 0;
  if (const QynVoltageType* toGround = type->getVoltage(1)) return currentOf(load, toGround, 1);
  return currentOf(load, type->getVoltage(3), 1 / std::numbers::sqrt3);
}

std::vector<ElementId> getValidDistributionSysIds(const Element& equipment) {
  std::vector<ElementId> valid;
  const Connector* base = Panel::is(equipment) ? Panel::findBase(equipment, ElectricalSystemType::PowerCircuit)
                                               : nullptr;
  if (!base) return valid;
  const int poles = polesAt(equipment, *base);
  const double voltage = valueAt<double>(equipment, *base, QYN_ELEC_VOLTAGE);
  equipment.document().each<QynDistributionSysType>([&](const QynDistributionSysType& type) {
    const QynVoltageType* own = type.getVoltage(poles);
    // A connector that states no voltage, or a type that has none for these poles, passes on the
    // number of lines alone.
    if (type.getLines() == poles && (voltage == 0 || !own || own->voltage.holds(voltage))) valid.push_back(type.id());
  });
  return valid;
}

// --- its slots

std::vector<InSlots> Panel::getTaken() const {
  // Entry i belongs to circuits[i]; move relies on that when it writes the result back. Circuits
  // that are locked or in a group are marked as ones that have to stay.
  std::vector<InSlots> taken;
  for (const QynElectricalSystem* c : circuits)
    taken.push_back({int(taken.size()), c->startSlot, c->poles, c->isLocked || c->group != 0});
  return taken;
}
int Panel::findFree(int poles) const { return Engine::findFree(slots, getTaken(), poles); }

Err Panel::move(const QynElectricalSystem& circuit, int slot) const {
  std::vector<InSlots> all = getTaken();
  // Compares addresses, so the circuit has to be the very object that the document holds. One that
  // isn't on this panel is refused as Unfit.
  const auto moved = std::find(circuits.begin(), circuits.end(), &circuit);
  if (moved == circuits.end() || !moveTo(slots, all, int(moved - circuits.begin()), slot)) return Err::Unfit;
  // Others may have changed places with the moved one, so all are compared, and those that stayed
  // where they were aren't edited.
  for (std::size_t i = 0; i < all.size(); ++i)
    if (circuits[i]->startSlot != all[i].first) instance.document().edit(*circuits[i])->startSlot = all[i].first;
  return Err::None;
}

Err Panel::setSlots(const Element& instance, const SlotPlan& slots) {
  if (!slots.isPossible()) return Err::Unfit;
  // Slots count from 1, hence one entry more; entry 0 stays unused.
  std::vector<bool> isTaken(std::size_t(slots.count) + 1);
  for (const InSlots& c : Panel(instance).getTaken()) {
    const std::vector<int> its = slots.slotsFrom(c.first, c.poles);
    if (its.empty()) return Err::Unfit;
    for (const int slot : its) {
      if (isTaken[std::size_t(slot)]) return Err::Unfit;
      isTaken[std::size_t(slot)] = true;
    }
  }
  // Comes after all checks, so a refused plan neither changes the panel nor adds data to it.
  PanelData::getOrAdd(instance)->slots = slots;
  return Err::None;
}

}  // namespace Vantrel::Engine
