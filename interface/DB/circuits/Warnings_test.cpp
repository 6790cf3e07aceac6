// What is warned of when circuits change.
#include "interface/testing/warnings.h"
#include "engine/circuits/QynElectricalSystem.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/circuits/Equipment.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using Failures = BuiltInFailures::ElectricalFailures;

// The warnings are gathered by after, which runs one change on the document, and compared with
// what expected builds from the id of circuit. A test has to set circuit before it calls expected.
struct CircuitWarnings : ElectricModel {
  Ref<FamilySymbol> lamp = loadElectricFamily(host, document, {});
  Ref<FamilySymbol> tallLamp = loadElectricFamily(host, document,
                                                  {"Lamp of 277 V", BuiltInCategory::OST_LightingFixtures, 1, 277});
  Ref<FamilySymbol> board = loadElectricFamily(host, document,
                                               {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  Instance panel = changed([&] { return place(board, {}); });
  Circuit circuit;

  Warnings after(FunctionRef<void()> change) { return warningsAfter(document, change); }
  Warnings expected(const FailureDefinitionId& id) { return {{id, {circuit->get_Id()}}}; }
};

TEST_F(CircuitWarnings, TellWhatIsWrong) {
  const Instance thing = changed([&] { return place(lamp, {}, 1200); });
  // Kept in a variable because expected needs the id of the circuit that this change makes. Within
  // one EXPECT_EQ either argument may be evaluated first.
  const Warnings first = after([&] { circuit = circuitOf({thing}); });
  EXPECT_EQ(first, expected(Failures::UnsignedCircuit));
  EXPECT_EQ(after([&] { circuit->SelectPanel(panel); }), Warnings());
  const Ref<Parameter> load = thing->get_Parameter(String("Load"));
  EXPECT_EQ(after([&] { load->Set(2400 * VA); }), Warnings()) << "as much as the breaker bears";
  // The load passes the limit by 10 VA: 2400 was still borne, 2410 is not. The next line leaves
  // the load alone and raises the rating to 30, which ends the warning.
  EXPECT_EQ(after([&] { load->Set(2410 * VA); }), expected(Failures::CircuitOverload));
  EXPECT_EQ(after([&] { circuit->set_Rating(30); }), Warnings());
  EXPECT_EQ(after([&] { circuit->set_Rating(1e200); }), expected(Failures::MissingOrInvalidWireSizeTable));
}

TEST_F(CircuitWarnings, TellOfOtherVoltages) {
  EXPECT_EQ(after([&] {
              circuit = circuitOf({place(tallLamp, {}, 100)});
              circuit->SelectPanel(panel);
            }),
            Warnings());
  Ref<DistributionSysType> fitting;
  for (const Ref<DistributionSysType>& type :
       document->get_Settings()->get_ElectricalSetting()->get_DistributionSysTypes())
    if (type->get_Name() == String("120/208 Wye")) fitting = type;
  ASSERT_TRUE(fitting);
  // The lamp of 277 V joined the panel without a warning while this test had set no distribution
  // system. 277 is neither 120 nor 208, so the same circuit is warned of once the system is set.
  EXPECT_EQ(after([&] { as<ElectricalEquipment>(panel->get_MEPModel())->set_DistributionSystem(fitting); }),
            expected(Failures::VoltageIsOutOfRange));
}

TEST_F(CircuitWarnings, TellOfThingsThatDoNotFit) {
  const auto heavy = loadElectricFamily(host, document,
                                        {"Lamp of two poles", BuiltInCategory::OST_LightingFixtures, 2, 208});
  // Two lamps, so that the circuit still has one when the other drops out below.
  const auto [one, other] = changed([&] { return std::pair(place(lamp, {}, 100), place(lamp, {}, 100)); });
  changed([&] { (circuit = circuitOf({one, other}))->SelectPanel(panel); });
  EXPECT_EQ(after([&] { one->set_Symbol(tallLamp); }), expected(Failures::MismatchVoltageToCircuit));
  // A second pole goes further than another voltage: the lamp leaves the circuit, and the warning
  // names the lamp instead of the circuit.
  EXPECT_EQ(after([&] { one->set_Symbol(heavy); }),
            Warnings({{BuiltInFailures::ElectricityFailures::FamilyMismatchCircuitDisconnected, {one->get_Id()}}}));
  EXPECT_EQ(circuit->get_Elements()->get_Size(), 1);
  EXPECT_TRUE(one->get_MEPModel()->get_ElectricalSystems()->get_IsEmpty());
}

TEST_F(CircuitWarnings, TellOfFullPanels) {
  changed([&] {
    // With room for one pole, the first circuit fills the panel and the second, kept in circuit,
    // finds no slot.
    panel->get_Parameter(BuiltInParameter::QYN_ELEC_MAX_POLE_BREAKERS)->Set(1);
    circuitOf({place(lamp, {}, 100)})->SelectPanel(panel);
    circuit = circuitOf({place(lamp, {}, 100)});
  });
  EXPECT_EQ(after([&] {
              // EXPECT_THROW catches the refusal inside the change, so the change runs on to its
              // end and its warnings can be read.
              EXPECT_THROW(circuit->SelectPanel(panel), Exceptions::InvalidOperationException);
              circuit->set_LoadName("Hall");
            }),
            Warnings({{Failures::AllSlotsOnPanelOccupied, {panel->get_Id()}}}));
}

// Two who work on copies of their own have taken the same place.
TEST_F(CircuitWarnings, TellOfTwoInOneSlot) {
  Circuit other;
  changed([&] {
    for (Circuit* made : {&circuit, &other}) (*made = circuitOf({place(lamp, {}, 100)}))->SelectPanel(panel);
  });
  const FailureDefinitionId twice = BuiltInFailures::ScheduleViewFailures::PanelScheduleSlotInconsistency;
  const auto& native = static_cast<const eng::QynElectricalSystem&>(other->native());
  // The slot is written straight into the engine element, which puts other where circuit already
  // sits.
  EXPECT_EQ(after([&] { document->native().edit(native)->startSlot = 1; }),
            Warnings({{twice, {circuit->get_Id(), other->get_Id()}}}));
}
