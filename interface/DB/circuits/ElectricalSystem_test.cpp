// Circuits, and the panels that feed them.
#include "interface/DB/circuits/ElectricalSystem.h"
#include <limits>
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/circuits/QynWireCurve.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/Equipment.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/DB/connectors/MEPModel.h"
#include "interface/DB/events/EventArgs.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/groups/Group.h"
#include "interface/DB/placement/ElementTransformUtils.h"
#include "interface/DB/placement/Location.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using namespace Vantrel::Tarsil::Exceptions;
using enum BuiltInParameter;

// Each test starts with these four families in its document. The numbers are poles and volts; the
// lamp takes the defaults, which the tests below show to be one pole at 120 volts.
struct Circuits : ElectricModel {
  Ref<FamilySymbol> lamp = loadElectricFamily(host, document, {});
  Ref<FamilySymbol> motor = loadElectricFamily(host, document,
                                               {"Motor", BuiltInCategory::OST_MechanicalEquipment, 3, 208});
  Ref<FamilySymbol> heater = loadElectricFamily(host, document,
                                                {"Heater", BuiltInCategory::OST_ElectricalFixtures, 2, 208});
  Ref<FamilySymbol> board = loadElectricFamily(host, document,
                                               {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});

  // Runs something that must throw X and hands back its message. The picture of the whole document
  // is compared before and after, so a refusal that leaves half an edit behind fails the test even
  // if its message is right.
  template<class X = InvalidOperationException> String refusal(const std::function<void()>& f) {
    const std::string before = pictureOf(document->native());
    const String said = thrownBy<X>(f).get_Message();
    EXPECT_TRUE(pictureOf(document->native()) == before) << said;
    return said;
  }
  // Edits the model, so it has to be called inside changed, like feed below. Twelve slots are
  // enough for most tests; those about room set the number again.
  Instance newPanel(const char* name, int slots = 12, const XYZ& at = {}) {
    const Instance panel = place(board, at);
    panel->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String(name));
    panel->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(slots);
    return panel;
  }
  // The circuit takes its slots when the panel is selected, so the order of these calls decides
  // who lies where.
  Circuit feed(const Instance& panel, const std::vector<Instance>& things) {
    const Circuit circuit = circuitOf(things);
    circuit->SelectPanel(panel);
    return circuit;
  }
  // The first slot as a number, where the circuit number lists all of them: 3 for "3,5,7".
  static int startOf(const Circuit& circuit) {
    return circuit->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->AsInteger();
  }
};

// Who has listed the loads of panels renews those that he is told of.
TEST_F(Circuits, AndTheirPanelsAreToldWhenTheyCarryMore) {
  const Instance panel = changed([&] { return newPanel("Main"); });
  const auto lamps = changed([&] { return std::vector{place(lamp, {0, 0, 0}, 600), place(lamp, {5, 0, 0}, 900)}; });
  const Circuit circuit = changed([&] { return feed(panel, {lamps[0]}); });
  const auto loadOf = [](const Instance& p) {
    return p->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble() / VA;
  };
  EXPECT_NEAR(loadOf(panel), 600, 1e-6);
  std::set<ElementId> told;
  // Registered after the setting up, so that the ids gathered can come only from the change that
  // follows.
  application->add_DocumentChanged([&](auto&, const Ref<Events::DocumentChangedEventArgs>& args) {
    for (const ElementId id : args->GetModifiedElementIds()) told.insert(id);
  });
  changed([&] { circuit->AddToCircuit(setOf({lamps[1]})); });
  EXPECT_NEAR(loadOf(panel), 1500, 1e-6);
  // The call names the circuit and a lamp, not the panel. The panel must be reported all the same,
  // as its total has gone from 600 to 1500.
  EXPECT_TRUE(told.contains(panel->get_Id()) && told.contains(circuit->get_Id()));
}

TEST_F(Circuits, TellWhatTheirThingsNeed) {
  const auto things = changed([&] { return std::vector{place(lamp, {0, 0, 0}, 600), place(lamp, {5, 0, 0}, 900)}; });
  const auto third = changed([&] { return place(lamp, {9, 0, 0}, 100); });
  const Circuit circuit = changed([&] { return circuitOf(things); });
  // 600 and 900 volt-amperes make 1500, and times 10.7639 about 16145.87 in the units of the
  // model.
  EXPECT_NEAR(circuit->get_ApparentLoad(), 16145.8656, 1e-3);
  // 1500 volt-amperes at 120 volts are 12.5 amperes. Currents are not scaled, while the voltage on
  // the next line is: 120 times 10.7639.
  EXPECT_NEAR(circuit->get_ApparentCurrent(), 12.5, 1e-9);
  EXPECT_NEAR(circuit->get_Voltage(), 1291.66925, 1e-5);
  EXPECT_EQ(circuit->get_LoadName(), String("Lamp"));
  EXPECT_EQ(circuit->get_Rating(), 20);
  // Without a panel there are no slots, and the number is made of slots.
  EXPECT_EQ(circuit->get_CircuitNumber(), String(""));
  EXPECT_EQ(refusal([&] { circuit->get_Length(); }),
            "Unable to compute circuit length as it is not connected to a panel.");

  changed([&] {
    // The third lamp alone would fit and stands first in the list, so it would be on the circuit
    // now if things were added one by one as they are checked.
    EXPECT_FALSE(circuit->AddToCircuit(setOf({third, things[0]}))) << "one is on it already";
    EXPECT_EQ(circuit->get_Elements()->get_Size(), 2) << "so none was added";
    EXPECT_EQ(refusal<ArgumentNullException>([&] { circuit->AddToCircuit(setOf({})); }),
              "Value cannot be null.\nParameter name: components");
    EXPECT_TRUE(circuit->AddToCircuit(setOf({third})));
    EXPECT_NEAR(circuit->get_ApparentLoad(), 1600 * VA, 1e-6);
    circuit->RemoveFromCircuit(setOf({third}));
    // The third lamp has just left and is a stranger again. The first is a member, and the
    // unchanged picture shows that it was not taken off.
    EXPECT_EQ(refusal([&] { circuit->RemoveFromCircuit(setOf({things[0], third})); }), "");

    EXPECT_EQ(refusal<ArgumentException>([&] { circuit->set_Rating(-1); }), "This property can't be negative!");
    EXPECT_EQ(refusal<ArgumentException>([&] { circuit->set_Rating(std::nan("")); }), "this value can not be NaN!");
    EXPECT_EQ(refusal<ArgumentException>([&] { circuit->set_Rating(std::numeric_limits<double>::max()); }),
              "this value is too large!");
    // Zero is the lowest rating that is accepted, right beside the -1 refused above.
    circuit->set_Rating(0);
  });
  // 300 and 900 make 1200. The load is set in a change of its own, so that one undo brings back
  // just the 600 and with it the sum of 1500.
  changed([&] { things[0]->get_Parameter(String("Load"))->Set(300 * VA); });
  EXPECT_NEAR(circuit->get_ApparentLoad(), 1200 * VA, 1e-6) << "its sum is new";
  document->native().undo();
  EXPECT_NEAR(circuit->get_ApparentLoad(), 1500 * VA, 1e-6);
}

TEST_F(Circuits, OfDataHaveNoPower) {
  const auto outlet = loadElectricFamily(
      host, document, {"Outlet", BuiltInCategory::OST_DataDevices, 1, 0, ElectricalSystemType::Data});
  const Instance thing = changed([&] { return place(outlet, {}); });
  const auto create = document->get_Create();
  changed([&] {
    // The outlet has no power connector to join. The same thing goes onto a circuit below, once
    // data is asked for.
    EXPECT_EQ(refusal([&] { circuitOf({thing}); }), "");
    EXPECT_EQ(refusal<ArgumentOutOfRangeException>(
                  [&] { create->NewElectricalSystem(setOf({thing}), ElectricalSystemType(7)); }),
              "");
  });
  const Circuit circuit = changed(
      [&] { return create->NewElectricalSystem(setOf({thing}), ElectricalSystemType::Data); });
  EXPECT_EQ(circuit->get_SystemType(), ElectricalSystemType::Data);
  // This getter does not ask for a power circuit, so it answers with an empty text where the
  // rating throws.
  EXPECT_EQ(circuit->get_LoadClassifications(), String(""));
  EXPECT_EQ(refusal([&] { circuit->get_Rating(); }), "This property only available when System Type is Power!");
  changed([&] {
    // Wrong in two ways, for the number is negative too. The message shows that the kind of
    // circuit is checked first.
    EXPECT_EQ(refusal([&] { circuit->set_Rating(-1); }), "This property only available when System Type is Power!");
  });
}

// The same board on each storey.
TEST_F(Circuits, PanelsOfAGroupHaveTheirOwnNames) {
  const Instance panel = changed([&] { return newPanel("P1"); });
  changed([&] {
    const auto members = New<ElementSet>();
    members->Insert(panel);
    const auto group = document->get_Create()->NewGroup(members);
    // With the one that was grouped this makes three boards, of which the two new ones must each
    // find a free name.
    for (const double x : {100, 200}) document->get_Create()->PlaceGroup(XYZ(x, 0, 0), group->get_GroupType());
  });
  const auto names = [&] {
    // A set drops repeated names, so two boards of the same name would leave fewer than three
    // entries and fail the comparison.
    std::set<std::string> all;
    for (const eng::Element* e : document->native().users<&eng::Element::typeId>(board->get_Id()))
      all.insert(std::string(document->get_Element(e->id())->get_Parameter(QYN_ELEC_PANEL_NAME)->AsString()));
    return all;
  };
  EXPECT_EQ(names(), (std::set<std::string>{"P1", "P2", "P3"}));
  // Members of a group otherwise follow one another. The name must not: the two other boards keep
  // theirs.
  changed([&] { panel->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String("Main")); });
  EXPECT_EQ(names(), (std::set<std::string>{"Main", "P2", "P3"}));
}

// A panel of 120/208 volts with two columns: slots 1 and 2 are on phase A, 3 and 4 on B, 5 and 6 on C, 7 on A.
TEST_F(Circuits, LieOnThePhasesOfTheirSlots) {
  const Instance panel = changed([&] { return newPanel("P1"); });
  struct Row {
    Ref<FamilySymbol> type;
    double load;
    int slot;
    double a, b, c;
  };
  // The lamp's one pole in slot 3 is on B. The heater's two poles from slot 5 take 5 and 7, so C
  // and A carry 1040 each. The motor takes 1, 3 and 5, a third of its load on each phase. Each
  // load is chosen for 10 amperes: 1200 / 120, 2080 / 208, and 3602.67 / (208 times the root of
  // 3).
  for (const Row& row : {Row{lamp, 1200, 3, 0, 1200, 0},
                         {heater, 2080, 5, 1040, 0, 1040},
                         {motor, 3602.67, 1, 1200.89, 1200.89, 1200.89}}) {
    const Circuit circuit = changed([&] { return feed(panel, {place(row.type, {}, row.load)}); });
    // The panel has put the circuit in a slot of its own choice; the row wants another.
    changed([&] { circuit->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(row.slot); });
    EXPECT_NEAR(circuit->get_ApparentLoadPhaseA() / VA, row.a, 1e-6) << row.slot;
    EXPECT_NEAR(circuit->get_ApparentLoadPhaseB() / VA, row.b, 1e-6) << row.slot;
    EXPECT_NEAR(circuit->get_ApparentLoadPhaseC() / VA, row.c, 1e-6) << row.slot;
    EXPECT_NEAR(circuit->get_ApparentCurrent(), 10, 1e-4) << row.slot;
    // Every row has a pole on B or C, but not always on the same one: the lamp is on B, the heater
    // on C. The larger of the two is therefore 10 in each.
    EXPECT_NEAR(std::max(circuit->get_ApparentCurrentPhaseB(), circuit->get_ApparentCurrentPhaseC()), 10, 1e-4);
    // Frees the slots, so that the next row finds the panel empty.
    changed([&] { document->Delete(circuit); });
  }
}

TEST_F(Circuits, ExchangeTheirSlots) {
  const Instance panel = changed([&] { return newPanel("P1"); });
  const auto circuits = changed([&] {
    // A braced list is evaluated from left to right, so the lamps take slots 1 and 2 before the
    // motor looks for three in one column and gets 3, 5 and 7.
    return std::vector{feed(panel, {place(lamp, {}, 100)}), feed(panel, {place(lamp, {}, 100)}),
                       feed(panel, {place(motor, {}, 3000)})};
  });
  EXPECT_EQ(circuits[2]->get_CircuitNumber(), String("3,5,7"));
  EXPECT_EQ(circuits[2]->get_Name(), String("3,5,7")) << "until somebody gives it a name";
  EXPECT_EQ(circuits[2]->get_PanelName(), String("P1"));
  const auto move = [&](const Circuit& circuit, int slot) {
    return circuit->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(slot);
  };
  // The motor moves up to 1, 3 and 5. That pushes the first lamp out of slot 1 and into 7, which
  // the motor has left; the second lamp in slot 2 is not in the way.
  changed([&] { move(circuits[2], 1); });
  EXPECT_EQ(circuits[2]->get_CircuitNumber(), String("1,3,5"));
  EXPECT_EQ(startOf(circuits[0]), 7);
  EXPECT_EQ(startOf(circuits[1]), 2);
  changed([&] {
    EXPECT_THROW(move(circuits[0], 3), InvalidOperationException) << "it would split the motor";
    // Three poles from slot 10 would need 10, 12 and 14, and the panel ends at 12.
    EXPECT_THROW(move(circuits[2], 10), InvalidOperationException) << "it has no room there";
    EXPECT_THROW(move(circuits[0], 0), InvalidOperationException);
    // The first lamp now lies in slot 7, which a panel of six would not have.
    EXPECT_THROW(panel->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(6), InvalidOperationException);
    EXPECT_THROW(panel->get_Parameter(QYN_ELEC_PANEL_CONFIGURATION_PARAM)->Set(9), InvalidOperationException);
  });
  EXPECT_EQ(startOf(circuits[0]), 7);
  changed([&] {
    // The lock is set on the engine's own circuit. It holds the first lamp in slot 7, which the
    // motor would need if it started at 3.
    document->native().edit(static_cast<const eng::QynElectricalSystem&>(circuits[0]->native()))->isLocked = true;
  });
  changed([&] { EXPECT_THROW(move(circuits[2], 3), InvalidOperationException) << "the first lamp keeps its place"; });
  // Seven slots just hold what is there: 1, 3 and 5 for the motor, 2 and 7 for the lamps. Slots 4
  // and 6 are left, one too few for another motor.
  changed([&] { panel->get_Parameter(QYN_ELEC_MAX_POLE_BREAKERS)->Set(7); });
  changed([&] {
    const Circuit another = circuitOf({place(motor, {}, 100)});
    EXPECT_EQ(refusal([&] { another->SelectPanel(panel); }), "") << "there is no room for it";
  });
}

TEST_F(Circuits, NeverFeedThemselves) {
  const auto [a, b] = changed([&] { return std::pair(newPanel("A"), newPanel("B")); });
  const Instance thing = changed([&] { return place(lamp, {}, 500); });
  const Circuit toB = changed([&] { return feed(a, {b}); });
  const Circuit ofB = changed([&] { return feed(b, {thing}); });
  changed([&] {
    // A feeds B already, so a supply for A that comes from B would close a ring in which loads add
    // up without end.
    const Circuit toA = circuitOf({a});
    EXPECT_EQ(refusal([&] { toA->SelectPanel(b); }), "") << "A feeds B";
    // Made only for the refusal. If it stayed, A would be on a second circuit and the count of its
    // circuits below would be 2.
    document->Delete(toA);
    // The same ring from the other side: A would become a load of the circuit that B feeds. Adding
    // answers false where selecting a panel throws.
    EXPECT_FALSE(ofB->AddToCircuit(setOf({a})));
    EXPECT_EQ(refusal([&] { ofB->SelectPanel(thing); }), "") << "a lamp is no panel";
  });
  // The lamp's 500 pass from its circuit to B, from B to the circuit that feeds it, and so on to
  // A.
  EXPECT_NEAR(toB->get_ApparentLoad(), 500 * VA, 1e-6);
  EXPECT_NEAR(a->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 500 * VA, 1e-6);
  EXPECT_EQ(b->get_Parameter(QYN_ELEC_PANEL_SUPPLY_FROM_PARAM)->AsString(), String("A"));
  EXPECT_EQ(thing->get_Parameter(QYN_ELEC_CIRCUIT_NUMBER)->AsString(), String("1"));
  EXPECT_EQ(thing->get_Parameter(QYN_ELEC_CIRCUIT_PANEL_PARAM)->AsString(), String("B"));
  EXPECT_EQ(a->get_MEPModel()->get_ElectricalSystems()->get_Size(), 1);

  changed([&] { b->get_Parameter(QYN_ELEC_CIRCUIT_PREFIX)->Set(String("L")); });
  EXPECT_EQ(ofB->get_CircuitNumber(), String("L-1"));
  EXPECT_EQ(ofB->get_CircuitType(), CircuitType::Circuit);
  // The circuit keeps its panel and its rating when its last thing leaves, and that makes it a
  // spare. With a rating of 0 it becomes a space.
  changed([&] { ofB->RemoveFromCircuit(setOf({thing})); });
  EXPECT_EQ(ofB->get_CircuitType(), CircuitType::Spare) << "its breaker serves nobody";
  changed([&] { ofB->set_Rating(0); });
  EXPECT_EQ(ofB->get_CircuitType(), CircuitType::Space);
  // Takes back the rating and then the removal, one change each, so that the lamp is on the
  // circuit again for what follows.
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(document->native().undo());

  // B stays on the circuit from A but has nothing left to pass on, so the load of A falls to zero.
  changed([&] { ofB->DisconnectPanel(); });
  EXPECT_NEAR(a->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 0, 1e-9);
  changed([&] { EXPECT_EQ(refusal([&] { ofB->DisconnectPanel(); }), ""); });
}

// A rack with two plugs, or a switch between two supplies.
TEST_F(Circuits, FeedEquipmentTwice) {
  const auto type = loadElectricFamily(
      host, document,
      {.family = "Rack", .category = BuiltInCategory::OST_ElectricalEquipment, .volts = 120, .gives = 120});
  const Instance rack = changed([&] {
    eng::ADocument& model = document->native();
    // The part type is changed in the family before an instance is placed. With Normal both
    // connectors take power, whereas the giving side of the transformer in the next test refuses a
    // circuit.
    model.edit(model.at<eng::Family>(type->get_Family()->get_Id()))->partType = eng::PartType::Normal;
    return place(type, {});
  });
  // One circuit for each connector, made from the connector itself, since naming the rack alone
  // would not say which of the two is meant.
  for (const Ref<Connector>& plug : rack->get_MEPModel()->get_ConnectorManager()->get_Connectors())
    changed([&] { document->get_Create()->NewElectricalSystem(plug, ElectricalSystemType::PowerCircuit); });
  EXPECT_EQ(rack->get_MEPModel()->get_ElectricalSystems()->get_Size(), 2);
}

// A main board of 277/480 volts, a transformer, and a board of 120/208: each is fed by the one before.
TEST_F(Circuits, PassThroughTransformers) {
  const auto heavy = loadElectricFamily(host, document, {"Main", BuiltInCategory::OST_ElectricalEquipment, 3, 480}),
             between = loadElectricFamily(host, document,
                                          {.family = "Transformer",
                                           .category = BuiltInCategory::OST_ElectricalEquipment,
                                           .poles = 3,
                                           .volts = 480,
                                           .gives = 208});
  const auto distribution = [&](const Instance& panel) { return as<ElectricalEquipment>(panel->get_MEPModel()); };
  // Gives an empty reference if no system has this name, so a misspelt name shows only where the
  // result is used.
  const auto named = [&](const char* name) {
    for (const auto& type : document->get_Settings()->get_ElectricalSetting()->get_DistributionSysTypes())
      if (type->get_Name() == String(name)) return type;
    return Ref<DistributionSysType>();
  };
  const auto [main, transformer,
              panel] = changed([&] { return std::tuple(place(heavy, {}), place(between, {}), place(board, {})); });
  changed([&] {
    distribution(main)->set_DistributionSystem(named("277/480 Wye"));
    // The system of a transformer is that of the side that gives, here 208 volts. The 480 volts it
    // takes do not count, so the system that suits the main board is invalid for it.
    EXPECT_EQ(
        refusal<ArgumentException>([&] { distribution(transformer)->set_DistributionSystem(named("277/480 Wye")); }),
        "Invalid DistributionSysType");
    distribution(transformer)->set_DistributionSystem(named("120/208 Wye"));
    const Circuit toPanel = circuitOf({panel});
    EXPECT_EQ(refusal([&] { toPanel->SelectPanel(main); }), "") << "it has another voltage";
    // The chain is built from the middle: the board gets its supply before the transformer has one
    // of its own. The total at the main board must not depend on that order.
    toPanel->SelectPanel(transformer);
    feed(main, {transformer});
    feed(panel, {place(lamp, {}, 500)});
    // Its 480 volt side has been on a circuit since the feed above, so only the giving side is
    // left.
    EXPECT_EQ(refusal([&] { circuitOf({transformer}); }), "") << "its other side gives power, and takes none";
  });
  EXPECT_NEAR(main->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 500 * VA, 1e-6);
  // The circuit that feeds it and the one that it feeds.
  EXPECT_EQ(panel->get_MEPModel()->get_ElectricalSystems()->get_Size(), 2);
}

// As air and water have them.
TEST_F(Circuits, AreSystems) {
  const auto [panel, one,
              other] = changed([&] { return std::tuple(newPanel("P1"), place(lamp, {}, 100), place(lamp, {}, 100)); });
  const Circuit circuit = changed([&] { return feed(panel, {one}); });
  const auto connectorOf = [](const Instance& thing) {
    return *thing->get_MEPModel()->get_ConnectorManager()->get_Connectors()->begin();
  };
  EXPECT_EQ(circuit->get_BaseEquipment(), panel);
  EXPECT_EQ(circuit->get_BaseEquipmentConnector()->get_Owner(), panel);
  EXPECT_TRUE(circuit->get_IsValid() && !circuit->get_IsEmpty() && !circuit->get_IsDefaultSystem());
  changed([&] {
    // Things can also be added by connector. The second attempt with the same set fails because
    // the first has put that connector to use.
    const auto connectors = New<ConnectorSet>();
    connectors->Insert(connectorOf(other));
    circuit->Add(connectors);
    EXPECT_EQ(refusal<ArgumentException>([&] { circuit->Add(connectors); }),
              "Some connectors to be added into the system have been used.\nParameter name: connectors");
  });
  EXPECT_EQ(circuit->get_Elements()->get_Size(), 2);
  EXPECT_EQ(connectorOf(other)->get_MEPSystem(), circuit);
  // Adding takes connectors here, but removing takes the things themselves. Of the two lamps at
  // 100 one is left, and the freed connector has no system any more.
  changed([&] { circuit->Remove(setOf({one})); });
  EXPECT_NEAR(circuit->get_ApparentLoad(), 100 * VA, 1e-9);
  EXPECT_FALSE(connectorOf(one)->get_MEPSystem());
}

// Nobody can pick a circuit: it comes along with its panel and a thing on it. A lamp alone is free.
TEST_F(Circuits, AreCopiedWithTheirPanel) {
  const Instance panel = changed([&] { return newPanel("P1"); });
  const Instance thing = changed([&] { return place(lamp, {4, 0, 0}, 500); });
  changed([&] { feed(panel, {thing}); });
  const auto copy = [&](const std::vector<Instance>& things) {
    std::vector<Instance> made;
    std::vector<ElementId> ids;
    for (const Instance& thing : things) ids.push_back(thing->get_Id());
    // The ids that come back need not all be instances, so anything else is passed over. The
    // checks below rely on the copies keeping the order in which the things were given.
    for (const ElementId id :
         changed([&] { return ElementTransformUtils::CopyElements(document, ids, XYZ(500, 0, 20)); }))
      if (const auto instance = as<FamilyInstance>(document->get_Element(id))) made.push_back(instance);
    return made;
  };
  const auto both = copy({panel, thing});
  ASSERT_EQ(both.size(), 2u);
  // P1 is taken, so the copied panel gets the next name, and the copied lamp reports that panel
  // and not the old one.
  EXPECT_EQ(both[0]->get_Parameter(QYN_ELEC_PANEL_NAME)->AsString(), String("P2"));
  EXPECT_EQ(both[1]->get_Parameter(QYN_ELEC_CIRCUIT_PANEL_PARAM)->AsString(), String("P2"));
  EXPECT_NEAR(both[0]->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 500 * VA, 1e-6);
  // The copied lamp must not count towards the old panel, which would then show 1000.
  EXPECT_NEAR(panel->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 500 * VA, 1e-6);
  const auto alone = copy({thing});
  ASSERT_EQ(alone.size(), 1u);
  EXPECT_TRUE(alone[0]->get_MEPModel()->get_ElectricalSystems()->get_IsEmpty());
}

// As those for data, which have no panel.
TEST_F(Circuits, AreCopiedWithAllTheirThings) {
  const Instance one = changed([&] { return place(lamp, {}, 100); }), other = changed([&] {
                                                                        return place(lamp, {4, 0, 0}, 100);
                                                                      });
  changed([&] { circuitOf({one, other}); });
  const auto copy = [&](const std::vector<ElementId>& ids) {
    const auto made = changed([&] { return ElementTransformUtils::CopyElements(document, ids, {0, 0, 10}); });
    return as<FamilyInstance>(document->get_Element(made[0]))->get_MEPModel()->get_ElectricalSystems();
  };
  const auto circuits = copy({one->get_Id(), other->get_Id()});
  ASSERT_EQ(circuits->get_Size(), 1);
  EXPECT_EQ((*circuits->begin())->get_Elements()->get_Size(), 2);
  // One of two lamps is not enough to bring the circuit along, so the copy is on none.
  EXPECT_TRUE(copy({one->get_Id()})->get_IsEmpty());
}

TEST_F(Circuits, LeadFromThingToThing) {
  const auto circuit = changed([&] {
    return feed(newPanel("P1"), {place(lamp, {30, 10, 8}, 100), place(lamp, {10, 10, 8}, 100),
                                 place(lamp, {20, 10, 8}, 100), place(lamp, {20, 20, 8}, 100)});
  });
  // Measured along the axes, the panel at the origin is 10 + 10 + 8 = 28 from the nearest lamp.
  // The chain goes on by 10 and 10, and its one slanting step counts as 10 + 10: 68 in all.
  EXPECT_NEAR(circuit->get_Length(), 68, 1e-9);
  EXPECT_GT(circuit->get_VoltageDrop(), 0);
  // Volts have the same factor as volt-amperes in this model, so this allows a drop of two volts.
  EXPECT_LT(circuit->get_VoltageDrop(), 2 * VA);
  EXPECT_EQ(circuit->get_WireSizeString(), String("1-#12, 1-#12, 1-#12"));
  const auto plan = first<ViewPlan>();
  const auto wires = changed([&] { return circuit->NewWires(plan, WiringType::Arc); });
  // Three wires join the four lamps, and the fourth leads from a lamp towards the panel.
  ASSERT_EQ(wires->get_Size(), 4);
  int homeRuns = 0;
  for (const Ref<Wire>& wire : wires) {
    // Wires between lamps have both ends connected and add nothing, so the sum counts the wire
    // with a loose end.
    homeRuns += wire->get_ConnectorManager()->get_UnusedConnectors()->get_Size();
    for (const Ref<Connector>& end : wire->get_ConnectorManager()->get_Connectors()) {
      EXPECT_EQ(end->get_MEPSystem(), circuit);
      EXPECT_EQ(end->get_ElectricalSystemType(), ElectricalSystemType::PowerCircuit);
    }
  }
  EXPECT_EQ(homeRuns, 1) << "one ends in the open";
  EXPECT_EQ(circuit->get_Elements()->get_Size(), 4) << "wires are no members";
  changed([&] {
    const Ref<Wire> wire = *wires->begin();
    EXPECT_EQ(refusal<ArgumentException>([&] { wire->set_HotConductorNum(-1); }),
              "Hot conductor number must be positive.");
    wire->set_HotConductorNum(0);
    EXPECT_EQ(refusal<ArgumentOutOfRangeException>([&] { wire->set_WiringType(WiringType(2)); }), "");
  });
  // A thing that leaves its circuit leaves no gap: the first one, then the one in the middle.
  const auto lengths = [&] {
    // Straight distances between the ends, in whole inches: 10 feet give 120, and the slanting
    // step of 14.14 feet gives 170. The home run is entered as 0, since its far end is at no
    // thing. Sorting makes the result independent of the order in which wires are found.
    std::vector<long> inches;
    for (const Ref<Element>& wire : New<FilteredElementCollector>(document)->OfClass<Wire>()->ToElements()) {
      const auto& own = static_cast<const eng::QynWireCurve&>(wire->native());
      inches.push_back(own.isHomeRun ? 0 : std::lround(12 * distance(own.getPoints().front(), own.getPoints().back())));
    }
    std::ranges::sort(inches);
    return inches;
  };
  const auto at = [&](const XYZ& point) {
    // Looks among the things on the circuit, so it stays empty for a point whose lamp has left
    // already.
    Instance found;
    for (const Ref<Element>& thing : circuit->get_Elements())
      if (as<LocationPoint>(thing->get_Location())->get_Point().IsAlmostEqualTo(point))
        found = as<FamilyInstance>(thing);
    return found;
  };
  const auto without = [&](const XYZ& point) { changed([&] { circuit->RemoveFromCircuit(setOf({at(point)})); }); };
  EXPECT_EQ(lengths(), (std::vector<long>{0, 120, 120, 170}));
  // The ids are taken first, as both lamps must go in one change. Wires that could bridge to a
  // neighbour find that neighbour gone too, and the chain has to close over both: the 170 between
  // the last two lamps remains.
  const std::vector<ElementId> two{at({10, 10, 8})->get_Id(), at({20, 10, 8})->get_Id()};
  changed([&] { document->Delete(two); });
  EXPECT_EQ(lengths(), (std::vector<long>{0, 170})) << "nor do two neighbours that are deleted";
  document->native().undo();
  EXPECT_EQ(lengths(), (std::vector<long>{0, 120, 120, 170}));
  // With the first lamp gone, the home run has to start from the next one. One wire of 120
  // disappears and no loose end is added.
  without({10, 10, 8});
  EXPECT_EQ(lengths(), (std::vector<long>{0, 120, 170}));
  // The lamp at the slanting step goes, and with it the 170. The two that are left lie 10 feet
  // apart.
  without({20, 20, 8});
  EXPECT_EQ(lengths(), (std::vector<long>{0, 120}));
  const ElementId one = New<FilteredElementCollector>(document)->OfClass<Wire>()->ToElementIds()[0];
  const auto copies = changed([&] { return ElementTransformUtils::CopyElement(document, one, {0, 5, 0}); });
  EXPECT_TRUE(document->get_Element(copies[0])) << "a copy of the wire alone ends in the open, and stays";
  // The copied wire goes as well, since no wire at all is found afterwards.
  changed([&] { document->Delete(circuit); });
  EXPECT_TRUE(New<FilteredElementCollector>(document)->OfClass<Wire>()->ToElementIds().empty()) << "they go with it";
}

TEST_F(Circuits, AreAsLongInATurnedBuilding) {
  std::vector<ElementId> all;
  const auto circuit = changed([&] {
    const Instance panel = newPanel("P1");
    std::vector<Instance> lamps;
    // Six lamps in a grid of three by two, placed out of order, so that the chain has several
    // neighbours at equal distance to choose from. Rounding after a turn must not make it choose
    // otherwise.
    for (const double x : {30, 10, 20})
      for (const double y : {10, 20}) lamps.push_back(place(lamp, {x, y, 8}, 100));
    for (const Instance& e : lamps) all.push_back(e->get_Id());
    // The panel turns with the lamps. Left behind, it would change the length by its new distance
    // alone.
    all.push_back(panel->get_Id());
    return feed(panel, lamps);
  });
  const double length = circuit->get_Length(), drop = circuit->get_VoltageDrop();
  // Five turns of 0.3 make 1.5 radians, with the building askew to the axes of the model after
  // each. All are compared with the values from before the first turn, so small errors cannot add
  // up unnoticed.
  for (int i = 0; i < 5; ++i) {
    changed([&] {
      ElementTransformUtils::RotateElements(document, all, Line::get_Unbound({3, 4, 0}, {0, 0, 1}), 0.3);
    });
    EXPECT_NEAR(circuit->get_Length(), length, 1e-9);
    EXPECT_NEAR(circuit->get_VoltageDrop(), drop, 1e-9);
  }
}

TEST_F(Circuits, KeepTheirWiresAtTheirThings) {
  const Instance a = changed([&] {
    return place(lamp, {0, 0, 8}, 100);
  }),
                 b = changed([&] {
                   return place(lamp, {10, 0, 8}, 100);
                 });
  const auto connector = [](const Instance& thing) {
    return *thing->get_MEPModel()->get_ConnectorManager()->get_Connectors()->begin();
  };
  const auto create = document->get_Create();
  const auto type = *document->get_Settings()->get_ElectricalSetting()->get_WireTypes()->begin();
  const auto plan = first<ViewPlan>();
  // The line lies at height 0, the lamps at 8. The wire is tied to their connectors all the same.
  const auto line = Line::get_Bound({0, 0, 0}, {10, 0, 0});
  const Ref<Wire> wire = changed(
      [&] { return create->NewWire(line, plan, connector(a), connector(b), type, WiringType::Chamfer); });
  // Moves the second lamp from (10, 0, 8) to (15, 7, 8). The wire's end must follow in x and y but
  // stay at height 0.
  changed([&] { document->Move(b, {5, 7, 0}); });
  const auto ends = wire->get_ConnectorManager()->get_Connectors();
  EXPECT_FALSE((*ends->begin())->get_MEPSystem()) << "nobody has put its lamps on a circuit";
  std::vector<XYZ> at;
  for (const Ref<Connector>& end : ends) at.push_back(end->get_Origin());
  EXPECT_TRUE(at[0].IsAlmostEqualTo({0, 0, 0}) && at[1].IsAlmostEqualTo({15, 7, 0})) << "on the level of the plan";
  // The wire outlives its lamp. Its end is merely unused from then on, while the other is still at
  // the first lamp.
  changed([&] { document->Delete(b); });
  EXPECT_EQ(wire->get_ConnectorManager()->get_UnusedConnectors()->get_Size(), 1) << "it ends where that was";
}
