/*
 * Gives callers of the interface the engine's circuits: what they carry, what is on them and which
 * panel feeds them. Plain properties are read and set straight through the engine's members, while
 * those of power circuits first pass requirePower and are then mostly read as parameters. Methods
 * that alter a circuit check their arguments before they open a change, so a refused call has not
 * begun to edit. Length and voltage drop share one more check, for a panel and a known value. At
 * the end, an element's model lists the circuits that it belongs to or feeds.
 */
#include "interface/DB/circuits/ElectricalSystem.h"
#include <cmath>
#include <limits>
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/circuits/QynWireCurve.h"
#include "engine/circuits/QynWireType.h"
#include "engine/document/FailureMessage.h"
#include "engine/families/FamilyInstance.h"
#include "engine/views/DBView.h"
#include "interface/core/elements.h"
#include "interface/DB/circuits/plans.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/families/Family.h"
#include "interface/DB/views/View.h"

namespace Vantrel::Tarsil::DB::Electrical {

using namespace Exceptions;
using enum BuiltInParameter;

String ElectricalSystem::get_Name() const { return get<&Engine::getName>(this); }
String ElectricalSystem::get_CircuitNumber() const { return get<&Engine::getNumber>(this); }
Electrical::CircuitType ElectricalSystem::get_CircuitType() const { return get<&Engine::getCircuitType>(this); }
String ElectricalSystem::get_LoadName() const { return get<&Engine::loadName>(this); }
void ElectricalSystem::set_LoadName(const String& loadName) { set<&Engine::loadName>(this, ARG(loadName)); }
String ElectricalSystem::get_PanelName() const { return get<&Engine::getPanelName>(this); }
ElectricalSystemType ElectricalSystem::get_SystemType() const { return get<&Engine::systemType>(this); }
String ElectricalSystem::get_LoadClassifications() const { return get<&Engine::getLoadClassifications>(this); }

Ref<Electrical::WireType> ElectricalSystem::get_WireType() const {
  return call([&] { return wrap<Electrical::WireType>(engine(this).getWireType()); });
}
void ElectricalSystem::set_WireType(const Ref<Electrical::WireType>& wireType) {
  change<&Engine::wireTypeId>(this, ARG(wireType));
}

// --- what power circuits alone have

static const eng::QynElectricalSystem& requirePower(const ElectricalSystem* circuit) {
  // Asked on each call and before any value is read, so that a data circuit throws instead of
  // answering with a zero that looks like a load.
  if (!engine(circuit).carriesPower())
    throw InvalidOperationException("This property only available when System Type is Power!", FunctionId::ofMember());
  return engine(circuit);
}
// The value comes from the element's parameter with this id, so property and parameter cannot
// disagree. T has to suit what the parameter stores, as int does for a number of poles.
template<class T> static T ofPower(const ElectricalSystem* circuit, BuiltInParameter id) {
  return eng::fromParameter<T>(eng::getParameterValue(requirePower(circuit), id));
}
// Each line below defines one getter that the header declares. The lookup runs inside the lambda
// given to call, so the exception of requirePower is raised there too.
#define OF_POWER(T, Name, id)                          \
  T ElectricalSystem::get_##Name() const {             \
    return call([&] { return ofPower<T>(this, id); }); \
  }
OF_POWER(int, PolesNumber, QYN_ELEC_NUMBER_OF_POLES)
OF_POWER(double, Rating, QYN_ELEC_CIRCUIT_RATING_PARAM)
OF_POWER(double, Voltage, QYN_ELEC_VOLTAGE)
OF_POWER(double, ApparentLoad, QYN_ELEC_APPARENT_LOAD)
OF_POWER(double, ApparentLoadPhaseA, QYN_ELEC_APPARENT_LOAD_PHASEA)
OF_POWER(double, ApparentLoadPhaseB, QYN_ELEC_APPARENT_LOAD_PHASEB)
OF_POWER(double, ApparentLoadPhaseC, QYN_ELEC_APPARENT_LOAD_PHASEC)
OF_POWER(double, ApparentCurrent, QYN_ELEC_APPARENT_CURRENT_PARAM)
OF_POWER(double, ApparentCurrentPhaseA, QYN_ELEC_APPARENT_CURRENT_PHASEA_PARAM)
OF_POWER(double, ApparentCurrentPhaseB, QYN_ELEC_APPARENT_CURRENT_PHASEB_PARAM)
OF_POWER(double, ApparentCurrentPhaseC, QYN_ELEC_APPARENT_CURRENT_PHASEC_PARAM)
OF_POWER(double, TrueLoad, QYN_ELEC_TRUE_LOAD)
OF_POWER(double, TrueLoadPhaseA, QYN_ELEC_TRUE_LOAD_PHASEA)
OF_POWER(double, TrueLoadPhaseB, QYN_ELEC_TRUE_LOAD_PHASEB)
OF_POWER(double, TrueLoadPhaseC, QYN_ELEC_TRUE_LOAD_PHASEC)
OF_POWER(double, TrueCurrent, QYN_ELEC_TRUE_CURRENT_PARAM)
OF_POWER(double, TrueCurrentPhaseA, QYN_ELEC_TRUE_CURRENT_PHASEA_PARAM)
OF_POWER(double, TrueCurrentPhaseB, QYN_ELEC_TRUE_CURRENT_PHASEB_PARAM)
OF_POWER(double, TrueCurrentPhaseC, QYN_ELEC_TRUE_CURRENT_PHASEC_PARAM)
OF_POWER(double, PowerFactor, QYN_ELEC_POWER_FACTOR)
OF_POWER(PowerFactorStateType, PowerFactorState, QYN_ELEC_POWER_FACTOR_STATE)
OF_POWER(bool, BalancedLoad, QYN_ELEC_BALANCED_LOAD)
OF_POWER(int, RunsNumber, QYN_ELEC_CIRCUIT_WIRE_NUM_RUNS_PARAM)
OF_POWER(int, HotConductorsNumber, QYN_ELEC_CIRCUIT_WIRE_NUM_HOTS_PARAM)
OF_POWER(int, NeutralConductorsNumber, QYN_ELEC_CIRCUIT_WIRE_NUM_NEUTRALS_PARAM)
OF_POWER(int, GroundConductorsNumber, QYN_ELEC_CIRCUIT_WIRE_NUM_GROUNDS_PARAM)
#undef OF_POWER
String ElectricalSystem::get_WireSizeString() const {
  // Where no wire could be chosen, an empty choice stands in for it and the text is that of the
  // empty choice, so this getter does not throw for want of a wire.
  return call([&] { return String(requirePower(this).getWires().value_or(eng::WireChoice()).getText()); });
}

void ElectricalSystem::set_Rating(double rating) {
  call([&] {
    // The kind of circuit comes before the number: a data circuit given -1 is told that it has no
    // power, not that -1 is negative.
    requirePower(this);
    // Zero passes. On a circuit without members it makes the difference between a spare and a
    // space.
    if (rating < 0) throw ArgumentException("This property can't be negative!", "");
    // The limit lies a little below the largest double, so that one and infinity are both refused
    // here.
    if (rating >= std::numeric_limits<double>::max() * (1 - eng::geo::kEqual))
      throw ArgumentException("this value is too large!", "");
    // NaN makes both comparisons above false and would reach the engine without a test of its own.
    if (std::isnan(rating)) throw ArgumentException("this value can not be NaN!", "");
    set<&Engine::rating>(this, ARG(rating));
  });
}

// The caller has worked out the value before this runs, so the engine's getters must cope with a
// circuit that has no panel. The missing panel is reported first, as the more telling reason; an
// unknown value or an empty circuit gets the short message. With "circuit length" the text begins
// "Unable to compute circuit length".
static double requireKnown(const eng::QynElectricalSystem& circuit, std::optional<double> value, const char* what) {
  const std::string unable = std::string("Unable to compute ") + what;
  if (!circuit.getBaseEquipment())
    throw InvalidOperationException(unable + " as it is not connected to a panel.", FunctionId::ofMember());
  if (!value || circuit.isEmpty()) throw InvalidOperationException(unable + ".", FunctionId::ofMember());
  return *value;
}
double ElectricalSystem::get_Length() const {
  return call([&] { return requireKnown(engine(this), engine(this).getLength(), "circuit length"); });
}
double ElectricalSystem::get_VoltageDrop() const {
  return call([&] { return requireKnown(requirePower(this), engine(this).getVoltageDrop(), "voltage drop"); });
}

// --- its things

static void requireSome(const Ref<ElementSet>& components, const char* argName) {
  // No set and an empty set are refused alike, so the callers below can loop over at least one
  // entry.
  if (!components || components->get_IsEmpty())
    throw ArgumentNullException(argName, "Value cannot be null.", FunctionId::ofMember());
}

bool ElectricalSystem::AddToCircuit(const Ref<ElementSet>& components) {
  return call([&] {
    requireSome(components, "components");
    requireIn(documentOf(this), components, "components");
    const eng::QynElectricalSystem& circuit = engine(this);
    // The binary search needs these ids in ascending order, and so relies on getMemberOwners to
    // return them sorted.
    const std::vector<ElementId> members = circuit.getMemberOwners();
    // The whole set is looked through before the change begins. If the first thing would fit and
    // the second is a member already, the answer is false and the first stays off too.
    for (const Ref<Element>& e : components)
      if (!e || std::binary_search(members.begin(), members.end(), e->get_Id()) || !circuit.findJoining(engine(e)))
        return false;
    change(this,
           "Unable To add components. Possible causes are wrong component type, or circuit is a spare or space and "
           "cannot be added to.",
           [&] {
             for (const Ref<Element>& e : components) circuit.add(engine(e));
           });
    return true;
  });
}
void ElectricalSystem::RemoveFromCircuit(const Ref<ElementSet>& components) {
  call([&] {
    requireSome(components, "");
    requireIn(documentOf(this), components, "components");
    const std::vector<ElementId> members = engine(this).getMemberOwners();
    // Unlike adding, this throws for a null entry or a thing that is not on the circuit. It does
    // so before anything is removed, so a mixed set leaves its true members where they are.
    for (const Ref<Element>& e : components)
      if (!e || !std::binary_search(members.begin(), members.end(), e->get_Id())) throw InvalidOperationException("");
    change(this, [&] { return engine(this).removeMembers(idsOf(components)); });
  });
}

// --- its panel

void ElectricalSystem::SelectPanel(const Ref<FamilyInstance>& panel) {
  call([&] {
    requireGiven(panel);
    requireIn(documentOf(this), panel, "panel");
    const eng::QynElectricalSystem& circuit = engine(this);
    const eng::FamilyInstance& instance = engine(panel);
    // This has to come before a Panel is made of the instance below, since a lamp can be passed in
    // as well. It also turns away a panel of another voltage and one that the circuit's own things
    // feed.
    if (!circuit.canBeFedBy(instance)) throw InvalidOperationException("");
    // A circuit that is on this panel already needs no further slots, so a full panel may be
    // selected again. Slots count from 1, which leaves 0 to mean that no place was found for that
    // many poles.
    if (!(circuit.base.ownerId == instance.id()) && eng::Panel(instance).findFree(circuit.poles) == 0) {
      using Failures = eng::BuiltInFailures::ElectricalFailures;
      documentOf(this).requireTransaction();
      // One pole finds no place only when every slot is taken. With more poles, single slots may
      // still be free but not lie together, hence the other failure.
      documentOf(this).postFailure(eng::FailureMessage(circuit.poles == 1 ? Failures::AllSlotsOnPanelOccupied
                                                                          : Failures::NotEnoughAvailSlotsOnPanel)
                                       .setFailingElement(instance.id()));
      throw InvalidOperationException("");
    }
    change(this, [&] { return circuit.selectPanel(instance); });
  });
}
void ElectricalSystem::DisconnectPanel() {
  call([&] {
    // A second call in a row is refused, since the first has left no panel to part from.
    if (!engine(this).getBaseEquipment()) throw InvalidOperationException("");
    change(this, [&] { engine(this).disconnectPanel(); });
  });
}

Ref<WireSet> ElectricalSystem::NewWires(const Ref<View>& view, WiringType wiringType) {
  return call(
      this,
      [&](const eng::DBView& plan) {
        // Wiring type and view are both checked before the change opens, so a wrong one leaves no
        // wires behind.
        requireMember(wiringType);
        requirePlan(plan);
        return list<WireSet, Wire>(documentOf(this),
                                   change(this, [&] { return eng::drawWires(engine(this), plan, wiringType); }), false);
      },
      ARG(view));
}

}  // namespace Vantrel::Tarsil::DB::Electrical
namespace Vantrel::Tarsil::DB {

// On which it is; of a panel also those that it feeds.
Ref<Electrical::ElectricalSystemSet> MEPModel::get_ElectricalSystems() const {
  return call([&] {
    const eng::Element& own = engine(owner_);
    std::vector<const eng::QynElectricalSystem*> all = eng::circuitsOf(own);
    // The element is asked whether it is a panel before one is made of it. A board fed by one
    // circuit and feeding another thus lists two.
    if (eng::Panel::is(own))
      for (const eng::QynElectricalSystem* fed : eng::Panel(own).circuits) all.push_back(fed);
    const auto set = New<Electrical::ElectricalSystemSet>();
    for (const eng::QynElectricalSystem* circuit : all) set->Insert(wrap<Electrical::ElectricalSystem>(circuit));
    // Closed last, because the inserts above need it open. The set shows the circuits of this
    // moment and does not follow later changes.
    set->set_IsReadOnlyInternal(true);
    return set;
  });
}

}  // namespace Vantrel::Tarsil::DB
