/*
 * Adds up electrical loads from things to circuits, from circuits to panels, and on through panels
 * that are fed by other panels. The public questions of and ofPanel both go through find, which
 * returns a known sum or works it out, calling the other one for what lies below. While adding,
 * note records in each part into which sums it went. When an element changes, forget follows these
 * notes upwards and reopens those sums, to be worked out again at the next question. The ids of
 * sums so lost gather in forgotten_ until eachReshaped hands them out.
 */
#include "engine/circuits/ElectricalLoads.h"
#include <cmath>
#include "engine/circuits/atConnector.h"
#include "engine/circuits/Panel.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

using enum BuiltInParameter;

// --- what a thing needs

std::array<Load, 3> loadsAt(const Element& owner, const Connector& connector, int lines) {
  // Kept from 0 to 1, so that the root below has a value.
  const double factor = std::clamp(valueAt<double>(owner, connector, QYN_ELEC_POWER_FACTOR), 0.0, 1.0);
  const bool isLate = PowerFactorStateType(valueAt<int>(owner, connector, QYN_ELEC_POWER_FACTOR_STATE)) ==
                      PowerFactorStateType::Lagging;
  // With a factor of 0.8 the reactive share is 0.6: 1000 apparent gives 800 real and 600 reactive
  // if the current lags, else -600.
  const double reactive = std::sqrt(1 - factor * factor) * (isLate ? 1 : -1);
  const bool differ = ElectricalSystemType(valueAt<int>(owner, connector, QYN_ELEC_CIRCUIT_TYPE)) ==
                      ElectricalSystemType::PowerUnBalanced;
  static constexpr BuiltInParameter phases[]{QYN_ELEC_APPARENT_LOAD_PHASE1, QYN_ELEC_APPARENT_LOAD_PHASE2,
                                             QYN_ELEC_APPARENT_LOAD_PHASE3};
  // Unbalanced things name a load for each phase; for others the whole is shared out evenly, so
  // 900 on 3 lines gives 300 each. Lines beyond the given number stay 0.
  const double whole = differ ? 0 : valueAt<double>(owner, connector, QYN_ELEC_APPARENT_LOAD);
  std::array<Load, 3> loads;
  for (std::size_t i = 0; i < std::size_t(std::clamp(lines, 1, 3)); ++i) {
    const double apparent = differ ? valueAt<double>(owner, connector, phases[i]) : whole / lines;
    loads[i] = {apparent, apparent * factor, apparent * reactive};
  }
  return loads;
}

// --- sums

Load& Load::operator+=(const Load& other) {
  apparent += other.apparent;
  real += other.real;
  reactive += other.reactive;
  return *this;
}
Load Loads::getTotal() const {
  Load total;
  for (const Load& line : lines) total += line;
  return total;
}
void LoadSum::add(const LoadOfClass& more) {
  const auto before = [](const LoadOfClass& a, ElementId id) {
    return a.classId.get_IntegerValue() < id.get_IntegerValue();
  };
  // Keeps classes ascending with one entry for each id, on which this search itself relies.
  const auto at = std::lower_bound(classes.begin(), classes.end(), more.classId, before);
  if (at == classes.end() || !(at->classId == more.classId)) {
    classes.insert(at, more);
    return;
  }
  at->load += more.load;
  at->mechanical += more.mechanical;
  at->count += more.count;
}
void LoadSum::add(const LoadSum& more) {
  // Lines are added place by place, so both sums must count them alike. Where poles have to be
  // brought onto phases, or phases onto poles, callers add lines and classes separately.
  for (std::size_t i = 0; i < 3; ++i) lines[i] += more.lines[i];
  for (const LoadOfClass& kind : more.classes) add(kind);
}
// Sorted out when somebody asks: sums last when a classification goes or gets another name.
std::vector<LoadOfClass> Loads::getKinds(const ADocument& document) const {
  LoadSum kinds;
  for (LoadOfClass c : classes) {
    if (const auto* kind = ElectricalLoadClassification::findFor(document, c.classId)) c.classId = kind->id();
    // Several ids may have been replaced by the same one; adding them anew merges their entries.
    kinds.add(c);
  }
  // A member of a local variable would be copied without the move.
  return std::move(kinds.classes);
}
double Loads::getDemand(const ADocument& document) const {
  double needed = 0;
  for (const LoadOfClass& c : getKinds(document)) needed += c.getDemand(document);
  return needed;
}
double LoadOfClass::getDemand(const ADocument& document) const {
  const auto* kind = document.find<ElectricalLoadClassification>(classId);
  // Where no classification is found, the full apparent load counts as demand.
  return kind ? kind->getDemand(load.apparent, count) : load.apparent;
}

// --- which of them are known

constexpr int kDeepest = 300;  // panels below each other. Only a damaged file has more: these count nothing

// What feeds itself, as it may after the changes of two people, counts nothing there.
template<class F> const Loads& ElectricalLoads::find(ElementId id, F add) {
  static const Loads none;
  // This reference stays good while add enters further elements, since an unordered_map does not
  // move its entries. It ends when forget erases the entry, and so do the sums handed out.
  Known& known = known_[id.get_IntegerValue()];
  if (known.isSummed) return known.sum;
  if (known.isOpen || depth_ > kDeepest) return none;
  // Closes the entry again even if add throws; it then stays unsummed and is worked out at the
  // next question.
  struct Opened {
    bool& isOpen;
    int& depth;
    Opened(bool& o, int& d) : isOpen(o), depth(d) { isOpen = true, ++depth; }
    ~Opened() { isOpen = false, --depth; }
  } const opened(known.isOpen, depth_);
  // A reopened entry still has its old numbers. Slots, phases and taken are left alone, because
  // ofPanel reads them anew only when the handfuls are gone.
  known.sum.lines = {};
  known.sum.classes.clear();
  add(known);
  known.isSummed = true;
  return known.sum;
}
void ElectricalLoads::note(ElementId part, ElementId whole) {
  std::vector<ElementId>& into = known_[part.get_IntegerValue()].into;
  if (std::find(into.begin(), into.end(), whole) == into.end()) into.push_back(whole);
}

const Loads& ElectricalLoads::of(const QynElectricalSystem& circuit) {
  return find(circuit.id(), [&](Known& known) {
    for (const ConnectorId& at : circuit.getMembers()) addThing(known.sum, circuit, at);
  });
}
void ElectricalLoads::addThing(Loads& sum, const QynElectricalSystem& circuit, const ConnectorId& at) {
  const Element& thing = document_.at<Element>(at.ownerId);
  const Connector& connector = *Connector::find(thing, at.number);
  // Noted before the question whether it is in use: a thing that counts nothing now must still
  // reopen this circuit when that changes.
  note(thing.id(), circuit.id());
  if (!isInUse(thing)) return;
  const std::array<Load, 3> own = loadsAt(thing, connector, circuit.poles);
  Load whole;
  for (std::size_t i = 0; i < 3; ++i) {
    sum.lines[i] += own[i];
    whole += own[i];
  }
  const Connector* inlet = Panel::is(thing) ? Panel::findInlet(thing, circuit.systemType) : nullptr;
  // Only the connector through which a panel is fed brings in what the panel feeds; at its other
  // connectors it counts like any other thing.
  const bool isFeeding = inlet && inlet->number == at.number;
  const auto kind = valueAt<ElementId>(thing, connector, QYN_ELEC_LOAD_CLASSIFICATION);
  const bool needsPower = circuit.carriesPower() || !(kind == ElementId());  // else it exchanges data
  // A thing on a power circuit counts even with no load, so that the number of things is right. A
  // feeding inlet counts only if it has a load of its own, as the things behind it are added
  // below.
  if ((needsPower && !isFeeding) || whole.apparent != 0) {
    const bool isMechanical = thing.getCategoryId() == BuiltInCategory::OST_MechanicalEquipment;
    sum.add({kind, whole, isMechanical ? whole.apparent : 0, 1});
  }
  if (!isFeeding) return;
  const Loads& fed = ofPanel(thing);
  // The phases of the panel are folded onto the poles of the circuit: on 2 poles, phases with 100,
  // 200 and 300 become 400 and 200.
  for (std::size_t i = 0; i < 3; ++i) sum.lines[i % std::size_t(std::clamp(circuit.poles, 1, 3))] += fed.lines[i];
  for (const LoadOfClass& kind : fed.classes) sum.add(kind);
}

const Loads& ElectricalLoads::ofPanel(const Element& instance) {
  return find(instance.id(), [&](Known& known) {
    // No handfuls means a new panel, or one whose circuits must be read again. Otherwise only the
    // handfuls without a sum are added up anew. lookAt has to come first, since addCircuits needs
    // the slots and phases it fills in.
    if (known.handfuls.empty()) lookAt(known, Panel(instance));
    for (Handful& some : known.handfuls) {
      if (!some.sum) some.sum = addCircuits(known.sum, instance.id(), some);
      known.sum.add(*some.sum);
    }
  });
}
void ElectricalLoads::lookAt(Known& known, const Panel& panel) const {
  constexpr std::size_t kHandful = 5;
  Loads& sum = known.sum;
  sum.slots = panel.slots;
  sum.phases = panel.getLines();
  // One entry more than there are slots, as they count from 1.
  sum.taken.assign(std::size_t(panel.slots.count) + 1, {});
  for (const QynElectricalSystem* circuit : panel.circuits) {
    // Twelve circuits make handfuls of 5, 5 and 2. A handful is begun only when there is a circuit
    // to put in, so none is empty, and findHandful relies on the circuits coming in ascending
    // order of their ids.
    if (known.handfuls.empty() || known.handfuls.back().circuits.size() == kHandful) known.handfuls.emplace_back();
    known.handfuls.back().circuits.push_back(circuit->id());
    for (const int slot : panel.slots.slotsFrom(circuit->startSlot, circuit->poles))
      sum.taken[std::size_t(slot)] = circuit->id();
  }
}
LoadSum ElectricalLoads::addCircuits(const Loads& panel, ElementId panelId, const Handful& some) {
  LoadSum sum;
  for (const ElementId id : some.circuits) {
    const auto& circuit = document_.at<QynElectricalSystem>(id);
    note(id, panelId);
    const Loads& its = of(circuit);
    const std::vector<int> slots = panel.slots.slotsFrom(circuit.startSlot, circuit.poles);
    // Each pole goes to the phase of the slot it stands in. A pole without a slot goes by its own
    // number instead: with 2 phases, the third falls on the first.
    for (std::size_t i = 0; i < 3; ++i)
      sum.lines[std::size_t(i < slots.size() ? panel.phaseOf(slots[i]) : int(i) % panel.phases)] += its.lines[i];
    for (const LoadOfClass& kind : its.classes) sum.add(kind);
  }
  return sum;
}

// --- what changes

// Who had it, and whom it names now.
void ElectricalLoads::changed(const Element& e) {
  if (known_.empty()) return;
  // The notes lead from the element to the sums it was in. The ids it holds now lead to those it
  // has just joined, where no note tells of it yet.
  forget(e.id());
  if (const auto* thing = cast<FamilyInstance>(&e))
    for (const OwnConnector& own : thing->ownConnectors) forget(own.systemId);
  else if (const auto* circuit = cast<QynElectricalSystem>(&e)) forget(circuit->base.ownerId);
  else if (const auto* data = cast<PanelData>(&e)) forget(data->panelId);
}
auto ElectricalLoads::Known::findHandful(ElementId circuitId) -> Handful* {
  // With handfuls that begin at 3, 20 and 41, the id 25 leads to the second. This tells only where
  // a circuit would stand, not that it is there.
  const auto behind = std::upper_bound(handfuls.begin(), handfuls.end(), circuitId,
                                       [](ElementId id, const Handful& h) { return id < h.circuits[0]; });
  return behind == handfuls.begin() ? nullptr : &behind[-1];
}

// Where it went itself, all begins anew: it may be gone from there, or stand in another slot. Further up, panels have
// the same circuits as before, and one handful of them has another sum. All of these keep the note into whose sums they
// went: before anybody asks again, they may change or go themselves.
void ElectricalLoads::forget(ElementId id) {
  const auto own = known_.find(id.get_IntegerValue());
  if (own == known_.end()) return;
  // Taken out first, because erasing the entry destroys the list.
  const std::vector<ElementId> wholes = std::move(own->second.into);
  if (own->second.isSummed) forgotten_.insert(id);
  known_.erase(own);
  std::vector<std::pair<ElementId, ElementId>> all;  // who has changed, and into which sum it went
  const auto open = [&](ElementId whole, Known& known) {
    // Stopping at a sum that is already open also ends the walk where panels feed each other in a
    // ring.
    if (!std::exchange(known.isSummed, false)) return;  // those above know already
    forgotten_.insert(whole);
    for (const ElementId above : known.into) all.push_back({whole, above});
  };
  for (const ElementId whole : wholes)
    if (const auto known = known_.find(whole.get_IntegerValue()); known != known_.end()) {
      known->second.handfuls.clear();
      open(whole, known->second);
    }
  while (!all.empty()) {
    const auto [part, whole] = all.back();
    all.pop_back();
    const auto known = known_.find(whole.get_IntegerValue());
    if (known == known_.end()) continue;
    // Done before open, and also when the sum is open already: a second changed circuit may stand
    // in another handful, which must lose its sum too.
    if (Handful* some = known->second.findHandful(part)) some->sum.reset();
    open(whole, known->second);
  }
}

void ElectricalLoads::eachReshaped(FunctionRef<void(ElementId)> f) {
  // The set is emptied before f is called, so what is forgotten meanwhile is kept for the next
  // time.
  for (const ElementId id : std::exchange(forgotten_, {})) f(id);
}

}  // namespace Vantrel::Engine
