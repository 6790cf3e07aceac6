// What can be done to circuits, their panels and their wires.
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/circuits/Equipment.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/testing/electricDoer.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using Circuit = ElectricalSystem;
using CircuitRef = Ref<ElectricalSystem>;

// Picks among all instances of the category, whether or not they already belong to a circuit.
static Thing oneOfThings(Doer& d, BuiltInCategory category) {
  return d.one<FamilyInstance>([=](const Thing& e) { return e->native().getCategoryId() == category; });
}
// Only circuits with a panel qualify, for the deeds that disconnect it, draw wires or move the
// circuit to another slot.
static CircuitRef oneFed(Doer& d) {
  return d.one<Circuit>([](const CircuitRef& c) { return bool(c->get_BaseEquipment()); });
}

// Both conditions matter: a ceiling plan may share the level, and a floor plan of another level
// would not show the thing.
static Ref<ViewPlan> planOf(Doer& d, const Thing& thing) {  // where it shows
  return d.one<ViewPlan>([&](const Ref<ViewPlan>& plan) {
    return plan->get_ViewType() == ViewType::FloorPlan && plan->get_GenLevel() == thing->get_Level();
  });
}

// Leaves one board that feeds two circuits of two lamps each, the second of them with wires drawn,
// and a fifth lamp in no circuit. The deeds thus find circuits with and without wires, and a lamp
// that is still free.
static void addCircuits(Doer& d) {
  const XYZ at = d.plot();
  const Thing board = placeElectric(d, kBoards, at);
  for (const double y : {5, 10}) {
    const Thing lamp = placeElectric(d, kLamps, at + XYZ(0, y, 0));
    // The circuit is made from its first lamp; the second one, 10 feet along, can only join once
    // it exists.
    const CircuitRef circuit = circuitFor(d, lamp);
    circuit->AddToCircuit(inASet(placeElectric(d, kLamps, at + XYZ(10, y, 0))));
    circuit->SelectPanel(board);
    if (y == 10) circuit->NewWires(planOf(d, lamp), WiringType::Arc);
  }
  placeElectric(d, kLamps, at + XYZ(20, 5, 0));
}

// Each entry pairs a name with one thing to do. What it acts on is picked anew at each run and
// need not suit the call: a lamp to be removed, for example, may not be in the circuit picked.
static const Deed toCircuits[] = {
    {"NewElectricalSystem", [](Doer& d) { circuitFor(d, oneOfThings(d, kLamps)); }},
    {"NewWire",
     [](Doer& d) {
       // Picks get statements of their own because C++ leaves the order in which arguments are
       // evaluated open, and the picks would change places with it.
       const auto line = d.line();
       const auto plan = d.one<ViewPlan>();
       d.create()->NewWire(line, plan, nullptr, nullptr, d.one<WireType>(), WiringType::Chamfer);
     }},
    {"ElectricalSystem.AddToCircuit",
     [](Doer& d) {
       const auto circuit = d.one<Circuit>();
       circuit->AddToCircuit(inASet(oneOfThings(d, kLamps)));
     }},
    {"ElectricalSystem.RemoveFromCircuit",
     [](Doer& d) {
       const auto circuit = d.one<Circuit>();
       circuit->RemoveFromCircuit(inASet(oneOfThings(d, kLamps)));
     }},
    {"ElectricalSystem.SelectPanel",
     [](Doer& d) {
       const auto circuit = d.one<Circuit>();
       // This may well be the board that feeds the circuit already.
       circuit->SelectPanel(oneOfThings(d, kBoards));
     }},
    {"ElectricalSystem.DisconnectPanel", [](Doer& d) { oneFed(d)->DisconnectPanel(); }},
    {"ElectricalSystem.NewWires",
     [](Doer& d) {
       const auto circuit = oneFed(d);
       const auto plan = d.one<ViewPlan>();
       circuit->NewWires(plan, d.perhaps() ? WiringType::Arc : WiringType::Chamfer);
     }},
    SETS(ElectricalSystem, LoadName, d.name()),
    SETS(ElectricalSystem, Rating, d.oneOf({16.0, 20.0, 32.0})),
    SETS(ElectricalSystem, WireType, d.one<WireType>()),
    {"ElectricalEquipment.DistributionSystem",
     [](Doer& d) {
       const auto board = oneOfThings(d, kBoards);
       as<ElectricalEquipment>(board->get_MEPModel())->set_DistributionSystem(d.one<DistributionSysType>());
     }},
    {"ElectricalSystem.StartSlot",
     [](Doer& d) {
       const auto circuit = oneFed(d);
       // Slots count from 1, so a pick of 0 to 11 becomes 1 to 12. The number of slots of a board
       // is set over the same span below, so a circuit may ask for slot 9 of a board that has 4.
       circuit->get_Parameter(BuiltInParameter::QYN_ELEC_CIRCUIT_START_SLOT)->Set(1 + d.pick(12));
     }},
    {"ElectricalEquipment.PanelName",
     [](Doer& d) {
       const auto board = oneOfThings(d, kBoards);
       board->get_Parameter(BuiltInParameter::QYN_ELEC_PANEL_NAME)->Set(d.name());
     }},
    {"ElectricalEquipment.NumberOfSlots",
     [](Doer& d) {
       const auto board = oneOfThings(d, kBoards);
       board->get_Parameter(BuiltInParameter::QYN_ELEC_MAX_POLE_BREAKERS)->Set(1 + d.pick(12));
     }},
    {"ElectricalEquipment.PanelConfiguration",
     [](Doer& d) {
       const auto board = oneOfThings(d, kBoards);
       // Gives 0, 1 or 2, passed as a plain number since the parameter is reached by its id.
       board->get_Parameter(BuiltInParameter::QYN_ELEC_PANEL_CONFIGURATION_PARAM)->Set(d.pick(3));
     }},
    SETS(Wire, WiringType, d.perhaps() ? WiringType::Arc : WiringType::Chamfer),
    SETS(Wire, HotConductorNum, d.pick(3)),
    SETS(Wire, NeutralConductorNum, d.pick(3)),
    SETS(Wire, GroundConductorNum, d.pick(3)),
    SETS(VoltageType, Name, d.name()),
    {"VoltageType.SetVoltageValue", [](Doer& d) { d.one<VoltageType>()->SetVoltageValue(100, 90, 110); }},
    SETS(DistributionSysType, NumWires, 3 + d.pick(2)),
    SETS(WireType, NeutralMultiplier, d.number(1, 2)),
    SETS(WireType, NeutralRequired, d.perhaps()),
};
// Ties the model that addCircuits builds to the deeds that are done to it.
static const Subject circuits("Circuits", addCircuits, toCircuits);
