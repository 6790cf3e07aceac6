/*
 * Binds built-in parameters to the functions that read and set them, for circuits, for things on
 * circuits and for panels. Circuits list theirs in System::properties, while instances of families
 * get theirs from addCircuitParameters, which extends the list of their class. One list serves
 * unlike instances, so the wrappers ofPower, ofCircuits and ofPanels decide at each reading
 * whether the owner has the parameter, and the functions inside them return plain values. Readers
 * take loads, wires and slots from the circuit, the panel data or the overview of loads. Setters
 * write to the circuit or the panel data, and some throw where a value is refused.
 */
#include "engine/circuits/parameters.h"
#include "engine/circuits/DistributionSys.h"
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/circuits/QynWireType.h"
#include "engine/demand/ElectricalLoadClassification.h"
#include "engine/document/names.h"
#include "engine/elements/Properties.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

// Empty means that the owner does not have the parameter, which differs from a zero or an empty
// text.
template<class T> using Maybe = std::optional<T>;
using System = QynElectricalSystem;

// Whoever sets a slot hears why it cannot be: a mere "no" would be taken for a slip.
static void requireTaken(Err err, const char* why) {
  if (err != Err::None) throw InvalidOperationException(why);
}

// --- of a circuit. Those that data goes through lack loads, voltages and wires.

template<auto get> static auto ofPower(const System& c) {
  using T = std::remove_cvref_t<std::invoke_result_t<decltype(get), const System&>>;
  // std::invoke takes fields, methods and free functions alike, so rating, getVoltage and
  // getWireSize all pass through here. A field read from a const circuit comes as a reference,
  // which an optional cannot hold, hence T without it.
  return c.carriesPower() ? Maybe<T>(std::invoke(get, c)) : Maybe<T>();
}
// The pointer to a member picks apparent or real load, so one body serves both columns of
// parameters.
template<double Load::*kind> static double getTotal(const System& c) { return c.getLoads().getTotal().*kind; }
template<double Load::*kind, int phase> static double getOnPhase(const System& c) {
  const int line = c.getLineOf(phase);
  return line < 0 ? 0 : c.getLoads().lines[std::size_t(line)].*kind;
}
template<double Load::*kind> static double getTotalCurrent(const System& c) { return c.getCurrent(getTotal<kind>(c)); }
// A phase holds the load of one line, so it needs getLineCurrent. getCurrent, used for totals,
// takes the load of the whole circuit.
template<double Load::*kind, int phase> static double getPhaseCurrent(const System& c) {
  return c.getLineCurrent(getOnPhase<kind, phase>(c));
}
template<int WireChoice::*count> static int countWires(const System& c) {
  // With no wires chosen, the counts and the size are those of a default WireChoice. Whether the
  // parameter is there at all is left to ofPower.
  return c.getWires().value_or(WireChoice()).*count;
}
static std::string getWireSize(const System& c) { return c.getWires().value_or(WireChoice()).getText(); }
static ElementId getWireTypeId(const System& c) {
  // The id is that of the type which getWireType finds, not the stored wireTypeId that the setter
  // writes. With no type found it is an invalid id.
  const QynWireType* type = c.getWireType();
  return type ? type->id() : ElementId();
}
static void setWireTypeId(System& c, ElementId id) { c.wireTypeId = id; }
static void setRating(System& c, double rating) {
  // Written as a negated comparison so that NaN is refused too: rating < 0 would let it through.
  // Zero is allowed.
  if (!(rating >= 0)) throw ArgumentException("This property can't be negative!", "value");
  c.rating = rating;
}
// Without a panel there are no slots to stand in, so 0 is told whatever startSlot still holds.
static int getStartSlot(const System& c) { return c.getBaseEquipment() ? c.startSlot : 0; }
static void setStartSlot(System& c, int slot) {
  // moveToSlot decides and reports an Err, and requireTaken turns a refusal into an exception with
  // the reason.
  requireTaken(c.moveToSlot(slot), "The circuit cannot stand there: see its panel, and who stands there now.");
}
static int countThings(const System& c) { return int(c.getMemberOwners().size()); }
static int getKind(const System& c) { return int(c.systemType); }

void System::properties(Properties<System>& p) {
  using enum BuiltInParameter;
  // Entries without ofPower are asked of data circuits as well. A second function in the brackets
  // is the setter.
  p.add<&getKind>(QYN_ELEC_CIRCUIT_TYPE);
  p.add<&System::getPanelName>(QYN_ELEC_CIRCUIT_PANEL_PARAM);
  p.add<&System::getNumber>(QYN_ELEC_CIRCUIT_NUMBER);
  p.add<&getStartSlot, &setStartSlot>(QYN_ELEC_CIRCUIT_START_SLOT);
  p.add<&countThings>(QYN_ELEC_CIRCUIT_NUMBER_OF_ELEMENTS_PARAM);
  p.add<&System::getLength>(QYN_ELEC_CIRCUIT_LENGTH_PARAM);
  p.add<&System::getLoadClassifications>(CIRCUIT_LOAD_CLASSIFICATION_PARAM);
  p.add<&getWireTypeId, &setWireTypeId>(QYN_ELEC_CIRCUIT_WIRE_TYPE_PARAM);
  p.add<&ofPower<&System::poles>>(QYN_ELEC_NUMBER_OF_POLES);
  p.add<&ofPower<&System::rating>, &setRating>(QYN_ELEC_CIRCUIT_RATING_PARAM);
  p.add<&ofPower<&System::getVoltage>>(QYN_ELEC_VOLTAGE);
  p.add<&System::getVoltageDrop>(QYN_ELEC_VOLTAGE_DROP_PARAM);
  p.add<&ofPower<&System::isBalanced>>(QYN_ELEC_BALANCED_LOAD);
  p.add<&ofPower<&System::getPowerFactor>>(QYN_ELEC_POWER_FACTOR);
  p.add<&ofPower<&System::getPowerFactorState>>(QYN_ELEC_POWER_FACTOR_STATE);
  p.add<&ofPower<&getWireSize>>(QYN_ELEC_CIRCUIT_WIRE_SIZE_PARAM);
  p.add<&ofPower<&countWires<&WireChoice::runs>>>(QYN_ELEC_CIRCUIT_WIRE_NUM_RUNS_PARAM);
  p.add<&ofPower<&countWires<&WireChoice::hots>>>(QYN_ELEC_CIRCUIT_WIRE_NUM_HOTS_PARAM);
  p.add<&ofPower<&countWires<&WireChoice::neutrals>>>(QYN_ELEC_CIRCUIT_WIRE_NUM_NEUTRALS_PARAM);
  p.add<&ofPower<&countWires<&WireChoice::grounds>>>(QYN_ELEC_CIRCUIT_WIRE_NUM_GROUNDS_PARAM);
  // These must be constexpr, since they serve as template arguments below.
  constexpr auto apparent = &Load::apparent, real = &Load::real;
  p.add<&ofPower<&getTotal<apparent>>>(QYN_ELEC_APPARENT_LOAD);
  p.add<&ofPower<&getOnPhase<apparent, 0>>>(QYN_ELEC_APPARENT_LOAD_PHASEA);
  p.add<&ofPower<&getOnPhase<apparent, 1>>>(QYN_ELEC_APPARENT_LOAD_PHASEB);
  p.add<&ofPower<&getOnPhase<apparent, 2>>>(QYN_ELEC_APPARENT_LOAD_PHASEC);
  p.add<&ofPower<&getTotal<real>>>(QYN_ELEC_TRUE_LOAD);
  p.add<&ofPower<&getOnPhase<real, 0>>>(QYN_ELEC_TRUE_LOAD_PHASEA);
  p.add<&ofPower<&getOnPhase<real, 1>>>(QYN_ELEC_TRUE_LOAD_PHASEB);
  p.add<&ofPower<&getOnPhase<real, 2>>>(QYN_ELEC_TRUE_LOAD_PHASEC);
  p.add<&ofPower<&getTotalCurrent<apparent>>>(QYN_ELEC_APPARENT_CURRENT_PARAM);
  p.add<&ofPower<&getPhaseCurrent<apparent, 0>>>(QYN_ELEC_APPARENT_CURRENT_PHASEA_PARAM);
  p.add<&ofPower<&getPhaseCurrent<apparent, 1>>>(QYN_ELEC_APPARENT_CURRENT_PHASEB_PARAM);
  p.add<&ofPower<&getPhaseCurrent<apparent, 2>>>(QYN_ELEC_APPARENT_CURRENT_PHASEC_PARAM);
  p.add<&ofPower<&getTotalCurrent<real>>>(QYN_ELEC_TRUE_CURRENT_PARAM);
  p.add<&ofPower<&getPhaseCurrent<real, 0>>>(QYN_ELEC_TRUE_CURRENT_PHASEA_PARAM);
  p.add<&ofPower<&getPhaseCurrent<real, 1>>>(QYN_ELEC_TRUE_CURRENT_PHASEB_PARAM);
  p.add<&ofPower<&getPhaseCurrent<real, 2>>>(QYN_ELEC_TRUE_CURRENT_PHASEC_PARAM);
}

// --- of what is on circuits

// Such things have these parameters also before somebody connects them.
static bool isServed(const Element& e) {
  using enum BuiltInCategory;
  // The list matters only for things on no circuit: a lighting fixture not yet connected has an
  // empty circuit number, while a thing of a category not listed here has no such parameter. Once
  // connected, a thing of another category has it, too.
  static constexpr BuiltInCategory all[]{OST_LightingFixtures,    OST_LightingDevices,      OST_ElectricalFixtures,
                                         OST_ElectricalEquipment, OST_DataDevices,          OST_FireAlarmDevices,
                                         OST_SecurityDevices,     OST_CommunicationDevices, OST_NurseCallDevices,
                                         OST_TelephoneDevices};
  const ElementId category = e.getCategoryId();
  return std::any_of(std::begin(all), std::end(all), [&](BuiltInCategory c) { return category == c; });
}
// Joins the texts of the circuits in the order of circuitsOf. Numbers "1", "" and "3" give "1; 3",
// as empty texts are skipped and the separator comes only after something. Repeats stay: two
// circuits of panel "P" give "P; P".
template<std::string (*get)(const System&)> static Maybe<std::string> ofCircuits(const FamilyInstance& e) {
  const std::vector<const System*> circuits = circuitsOf(e);
  if (circuits.empty() && !isServed(e)) return {};
  std::string all;
  for (const System* c : circuits) {
    const std::string text = get(*c);
    if (!text.empty()) all += (all.empty() ? "" : "; ") + text;
  }
  return all;
}
// ofCircuits takes plain functions that return a string, so methods and fields of circuits need
// these small ones around them.
static std::string numberOf(const System& c) { return c.getNumber(); }
static std::string panelOf(const System& c) { return c.getPanelName(); }
static std::string loadNameOf(const System& c) { return c.loadName; }

// --- of panels

template<auto get> static auto ofPanels(const FamilyInstance& e) {
  using T = std::remove_cvref_t<std::invoke_result_t<decltype(get), const FamilyInstance&>>;
  // Works as ofPower does, but asks whether the instance is a panel. Other instances share the
  // property list and have none of these parameters.
  return Panel::is(e) ? Maybe<T>(std::invoke(get, e)) : Maybe<T>();
}

// Reading goes through PanelData::of. Only the setters call getOrAdd, so that reading a panel adds
// no data to it.
static std::string getPanelName(const FamilyInstance& e) { return PanelData::of(e).name; }
static void setPanelName(FamilyInstance& e, std::string name) {
  const Edit<PanelData> data = PanelData::getOrAdd(e);
  // An empty name skips the test, so several panels may be without one. Other names must be free.
  if (!name.empty() && !isNameFree(*data, name)) throw ArgumentException("Name must be unique.", "value");
  assignName(*data, name);
}
template<std::string PanelData::*text> static std::string getText(const FamilyInstance& e) {
  return PanelData::of(e).*text;
}
template<std::string PanelData::*text> static void setText(FamilyInstance& e, std::string value) {
  (*PanelData::getOrAdd(e)).*text = std::move(value);
}
static std::string getNaming(const FamilyInstance& e) { return PanelData::of(e).numberOf("1"); }  // as an example
constexpr const char* kNoRoom = "Its circuits have no room there.";
static int countSlots(const FamilyInstance& e) { return PanelData::slotsOf(e).count; }
static void setSlotCount(FamilyInstance& e, int count) {
  // Takes the whole plan, changes one part and hands all of it back, so the configuration stays as
  // it was. Panel::setSlots may refuse a plan in which the circuits find no room. setConfiguration
  // does the same with the other part.
  SlotPlan slots = PanelData::slotsOf(e);
  slots.count = count;
  requireTaken(Panel::setSlots(e, slots), kNoRoom);
}
static int getConfiguration(const FamilyInstance& e) { return int(PanelData::slotsOf(e).configuration); }
static void setConfiguration(FamilyInstance& e, int configuration) {
  SlotPlan slots = PanelData::slotsOf(e);
  slots.configuration = PanelConfiguration(configuration);
  requireTaken(Panel::setSlots(e, slots), kNoRoom);
}
static ElementId getDistributionId(const FamilyInstance& e) { return PanelData::of(e).distributionSysId; }
static void setDistributionId(FamilyInstance& e, ElementId id) {
  // The invalid id is accepted and takes the distribution system away. Any other must be among
  // those valid for this panel.
  const std::vector<ElementId> valid = getValidDistributionSysIds(e);
  if (!(id == ElementId()) && std::find(valid.begin(), valid.end(), id) == valid.end())
    throw ArgumentException("Invalid DistributionSysType", "value");
  PanelData::getOrAdd(e)->distributionSysId = id;
}
static int countWiresOfPanel(const FamilyInstance& e) {
  // Without a distribution system a panel tells 0 wires, yet countPhases tells 3 phases.
  const QynDistributionSysType* type = Panel(e).getDistribution();
  return type ? type->numWires : 0;
}
static int countPhases(const FamilyInstance& e) {
  const QynDistributionSysType* type = Panel(e).getDistribution();
  // Only a type known to be single phase gives 1. All else, a missing type included, gives 3.
  return type && type->phase == ElectricalPhase::SinglePhase ? 1 : 3;
}

// Here the panel is itself a thing on circuits, and what feeds it is named by the panels of these.
// ofPanels wants a plain text, so a missing value becomes an empty one.
static std::string getSupply(const FamilyInstance& e) { return ofCircuits<&panelOf>(e).value_or(""); }

// The reference leads into the overview of the document. Callers here read it at once and do not
// keep it.
static const Loads& loadsOf(const FamilyInstance& e) { return e.document().overview<ElectricalLoads>().ofPanel(e); }
static double getConnected(const FamilyInstance& e) { return loadsOf(e).getTotal().apparent; }
static double getNeeded(const FamilyInstance& e) { return loadsOf(e).getDemand(e.document()); }
static double getShare(const FamilyInstance& e) {
  const double connected = getConnected(e);
  // The demand as a share of what is connected: 8000 needed of 10000 gives 0.8. A panel without
  // load gives 1, which also avoids a division by zero.
  return connected > 0 ? getNeeded(e) / connected : 1;
}
static double getConnectedCurrent(const FamilyInstance& e) { return Panel(e).getCurrent(getConnected(e)); }
static double getNeededCurrent(const FamilyInstance& e) { return Panel(e).getCurrent(getNeeded(e)); }
template<int phase> static double getPhaseCurrentOf(const FamilyInstance& e) {
  // The phase is the index of the line here, without the detour over getLineOf that circuits need.
  return Panel(e).getLineCurrent(loadsOf(e).lines[phase].apparent);
}

enum class Share { Hvac, Lighting, Power, Other };  // as spaces sort what stands in them
// Splits the panel's load by kind, either as connected or as needed. Take a class with an apparent
// load of 1000, of it 400 mechanical, sorted as Power, with a demand of 800. Connected, Hvac gets
// 400 and Power 600. Needed, both shrink by 800 / 1000, to 320 and 480.
template<Share share, bool isNeeded> static double getShareOf(const FamilyInstance& e) {
  double sum = 0;
  for (const LoadOfClass& c : loadsOf(e).getKinds(e.document())) {
    // The demand is divided by this load below, so classes without any must be passed over.
    if (c.load.apparent <= 0) continue;
    const auto* kind = e.document().find<ElectricalLoadClassification>(c.classId);
    // A classification that is not found counts as 0, and so goes to Other.
    const int space = kind ? int(kind->spaceLoadClass) : 0;
    const Share own = space == 0 ? Share::Other : space == 1 ? Share::Lighting : Share::Power;
    // The mechanical part goes to Hvac whatever its class, and is taken off the class's own share.
    // So nothing counts twice, and the four shares add up to the whole.
    const double its = share == Share::Hvac ? c.mechanical : share == own ? c.load.apparent - c.mechanical : 0;
    sum += isNeeded ? its * c.getDemand(e.document()) / c.load.apparent : its;
  }
  return sum;
}

// Until this has run, instances of families lack the parameters below.
void addCircuitParameters() {
  using enum BuiltInParameter;
  std::vector<Property>& all = classOf<FamilyInstance>().properties;
  // The circuit number stands for the whole set: if it is in the list, an earlier call has added
  // all of them, and a second one would double them. So it must stay among those added here.
  if (std::any_of(all.begin(), all.end(), [](const Property& p) { return p.id == QYN_ELEC_CIRCUIT_NUMBER; })) return;
  Properties<FamilyInstance> p(all);
  // The same ids serve for circuits in System::properties. There they tell of the circuit itself,
  // here of the circuits that a thing is on.
  p.add<&ofCircuits<&numberOf>>(QYN_ELEC_CIRCUIT_NUMBER);
  p.add<&ofCircuits<&panelOf>>(QYN_ELEC_CIRCUIT_PANEL_PARAM);
  p.add<&ofCircuits<&loadNameOf>>(QYN_ELEC_CIRCUIT_NAME);

  p.add<&ofPanels<&getPanelName>, &setPanelName>(QYN_ELEC_PANEL_NAME);
  p.add<&ofPanels<&getText<&PanelData::circuitPrefix>>, &setText<&PanelData::circuitPrefix>>(QYN_ELEC_CIRCUIT_PREFIX);
  p.add<&ofPanels<&getText<&PanelData::prefixSeparator>>, &setText<&PanelData::prefixSeparator>>(
      QYN_ELEC_CIRCUIT_PREFIX_SEPARATOR);
  p.add<&ofPanels<&getNaming>>(QYN_ELEC_CIRCUIT_NAMING);
  p.add<&ofPanels<&countSlots>, &setSlotCount>(QYN_ELEC_MAX_POLE_BREAKERS);
  p.add<&ofPanels<&getConfiguration>, &setConfiguration>(QYN_ELEC_PANEL_CONFIGURATION_PARAM);
  p.add<&ofPanels<&getDistributionId>, &setDistributionId>(QYN_FAMILY_CONTENT_DISTRIBUTION_SYSTEM);
  p.add<&ofPanels<&countWiresOfPanel>>(QYN_ELEC_PANEL_NUMWIRES_PARAM);
  p.add<&ofPanels<&countPhases>>(QYN_ELEC_PANEL_NUMPHASES_PARAM);
  p.add<&ofPanels<&getSupply>>(QYN_ELEC_PANEL_SUPPLY_FROM_PARAM);

  p.add<&ofPanels<&getConnected>>(QYN_ELEC_PANEL_TOTALLOAD_PARAM);
  p.add<&ofPanels<&getNeeded>>(QYN_ELEC_PANEL_TOTALESTLOAD_PARAM);
  p.add<&ofPanels<&getShare>>(QYN_ELEC_PANEL_TOTAL_DEMAND_FACTOR_PARAM);
  p.add<&ofPanels<&getConnectedCurrent>>(QYN_ELEC_PANEL_TOTAL_CONNECTED_CURRENT_PARAM);
  p.add<&ofPanels<&getNeededCurrent>>(QYN_ELEC_PANEL_TOTAL_DEMAND_CURRENT_PARAM);
  p.add<&ofPanels<&getPhaseCurrentOf<0>>>(QYN_ELEC_PANEL_CURRENT_PHASEA_PARAM);
  p.add<&ofPanels<&getPhaseCurrentOf<1>>>(QYN_ELEC_PANEL_CURRENT_PHASEB_PARAM);
  p.add<&ofPanels<&getPhaseCurrentOf<2>>>(QYN_ELEC_PANEL_CURRENT_PHASEC_PARAM);
  // The second argument chooses: false gives the connected load, true the needed one.
  p.add<&ofPanels<&getShareOf<Share::Hvac, false>>>(QYN_ELEC_PANEL_TOTALLOAD_HVAC_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Lighting, false>>>(QYN_ELEC_PANEL_TOTALLOAD_LIGHT_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Power, false>>>(QYN_ELEC_PANEL_TOTALLOAD_POWER_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Other, false>>>(QYN_ELEC_PANEL_TOTALLOAD_OTHER_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Hvac, true>>>(QYN_ELEC_PANEL_TOTALESTLOAD_HVAC_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Lighting, true>>>(QYN_ELEC_PANEL_TOTALESTLOAD_LIGHT_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Power, true>>>(QYN_ELEC_PANEL_TOTALESTLOAD_POWER_PARAM);
  p.add<&ofPanels<&getShareOf<Share::Other, true>>>(QYN_ELEC_PANEL_TOTALESTLOAD_OTHER_PARAM);
}

}  // namespace Vantrel::Engine
