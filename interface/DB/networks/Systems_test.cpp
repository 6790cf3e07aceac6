// Systems: what they serve, what feeds them, and what flows.
#include "engine/networks/Flows.h"
#include "engine/networks/runs.h"
#include "interface/DB/phases/Phase.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/networkModel.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Mechanical::DuctSystemType;

// A fan at the origin that blows to the east, and outlets whose necks look west.
struct Systems : NetworkModel {
  // Both families start out as the same fan. The constructor turns the second into an outlet and
  // loads both, so each test begins with one placed fan and no ducts.
  FanFamily fan{host, BuiltInCategory::OST_MechanicalEquipment}, outlet{host, BuiltInCategory::OST_DuctTerminal};
  Ref<FamilySymbol> fans, outlets;
  Ref<FamilyInstance> unit;
  Systems() {
    Transaction t(outlet.document, "As an outlet");
    t.Start();
    outlet.in->set_SystemType(DuctSystemType::SupplyAir);
    // Without the second connector, the neck is the one way for air to pass through the outlet.
    outlet.document->Delete(outlet.out);
    // The name must differ before loading, as both families are made from the same template.
    outlet.document->get_OwnerFamily()->set_Name("Outlet");
    t.Commit();
    changed([&] {
      fans = as<FamilySymbol>(*fan.document->LoadFamily(document)->get_Symbols()->begin());
      outlets = as<FamilySymbol>(*outlet.document->LoadFamily(document)->get_Symbols()->begin());
      unit = place(fans, {});
    });
  }
  // Regenerates before returning, so that callers can ask for connectors at once, as newOutlet()
  // does.
  Ref<FamilyInstance> place(const Ref<FamilySymbol>& type, const XYZ& at) const {
    const auto made = create->NewFamilyInstance(at, type, level, Structure::StructuralType::NonStructural);
    document->Regenerate();
    return made;
  }
  // Looks the connector up by its id in the family of the fan. It therefore fits the unit only
  // while that has its first symbol; once the symbol is exchanged, go through the system or the
  // duct instead.
  Ref<Connector> blows() const { return end(unit, fan.out->get_Id().get_IntegerValue()); }
  // This also works for an outlet loaded from a later state of the same family document, because
  // its neck keeps its id there.
  Ref<Connector> neck(const Ref<FamilyInstance>& e) const { return end(e, outlet.in->get_Id().get_IntegerValue()); }
  Ref<FamilyInstance> newOutlet(const XYZ& at, double flow) const {
    const auto made = place(outlets, at);
    neck(made)->set_AssignedFlow(flow);
    return made;
  }
  // Returns the first piping connector of the given kind, or null if there is none. The domain is
  // asked first, so that the kind of pipe system is not asked of air connectors. Callers use the
  // result unchecked, so the family they put must have such a connector.
  static Ref<Connector> carrying(const Ref<FamilyInstance>& e, Plumbing::PipeSystemType type) {
    for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == Domain::DomainPiping && c->get_PipeSystemType() == type) return c;
    return nullptr;
  }
  static Ref<ConnectorSet> setOf(const std::vector<Ref<Connector>>& connectors) {
    const auto all = New<ConnectorSet>();
    for (const auto& c : connectors) all->Insert(c);
    return all;
  }
};

TEST_F(Systems, ServeTheirMembers) {
  const auto [a, b] = changed([&] { return std::pair(newOutlet({20, 0, 0}, 3), newOutlet({30, 0, 0}, 5)); });
  // Before anyone makes a system, an outlet already belongs to a default one, so its system is not
  // null.
  EXPECT_TRUE(neck(a)->get_MEPSystem()->get_IsDefaultSystem());
  const auto system = changed([&, a = a, b = b] {
    // The kind itself is refused here, although the connectors would do. A system of this kind can
    // be made through its type, as CanBeOfAnyType does.
    EXPECT_EQ(thrownBy<ArgumentOutOfRangeException>([&] {
                create->NewMechanicalSystem(blows(), setOf({neck(a)}), DuctSystemType::OtherAir);
              }).get_ParamName(),
              "ductSysType");
    return create->NewMechanicalSystem(blows(), setOf({neck(a), neck(b)}), DuctSystemType::SupplyAir);
  });
  // The fan feeds the system but is not one of its elements: these are the two outlets, and their
  // flows add up to 3 + 5 = 8.
  EXPECT_EQ(system->get_Elements()->get_Size(), 2);
  EXPECT_EQ(system->get_Flow(), 8);
  EXPECT_EQ(blows()->get_Flow(), 8) << "what they need, not what the fan can give";
  EXPECT_EQ(neck(b)->get_Flow(), 5);
  // Membership needs no ducts. Flow is known from the members alone, while being well connected
  // depends on what is drawn.
  EXPECT_FALSE(system->get_IsWellConnected());
  EXPECT_EQ(system->get_ConnectorManager()->get_Connectors()->get_Size(), 2);
  EXPECT_TRUE(system->get_BaseEquipment() == unit);
  changed([&, a = a, b = b] {
    const auto gone = New<ElementSet>();
    gone->Insert(a);
    gone->Insert(b);
    // A system may not lose its last members this way. With both outlets in the set the call is
    // refused, and with one fewer it goes through.
    EXPECT_EQ(thrownBy<ArgumentException>([&] { system->Remove(gone); }).get_Message(),
              "The amount of elements to be removed should be less than elements contained in system.\nParameter name: "
              "elements");
    gone->Erase(b);
    system->Remove(gone);
    EXPECT_EQ(system->get_Flow(), 5);
    // What is removed falls back to a default system and can then be added again, whereas a neck
    // that is still a member is refused.
    EXPECT_TRUE(neck(a)->get_MEPSystem()->get_IsDefaultSystem());
    system->Add(setOf({neck(a)}));
    EXPECT_EQ(thrownBy<ArgumentException>([&] { system->Add(setOf({neck(b)})); }).get_Message(),
              "Some connectors to be added into the system have been used.\nParameter name: connectors");
  });
  // Deleting the system leaves its outlets in place, and they too fall back to a default one.
  changed([&] { document->Delete(system); });
  EXPECT_TRUE(neck(b)->get_MEPSystem()->get_IsDefaultSystem());
}

// An outlet may say no flow, but its share of what all others need.
TEST_F(Systems, AreSharedAlsoBeforeAnythingIsDrawn) {
  constexpr int kOfSystem = 2;
  Transaction t(outlet.document, "Shares");
  t.Start();
  // Renamed so that it loads as a second family beside the plain outlet, which is still needed
  // below for the one with a flow of its own.
  outlet.document->get_OwnerFamily()->set_Name("Sharing outlet");
  outlet.in->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_CONFIGURATION_PARAM)->Set(kOfSystem);
  outlet.in->get_Parameter(BuiltInParameter::QYN_FLOW_FACTOR_PARAM)->Set(0.5);
  t.Commit();
  Ref<FamilyInstance> sharing;
  const auto system = changed([&] {
    const auto own = newOutlet({20, 0, 0}, 8);
    sharing = place(as<FamilySymbol>(*outlet.document->LoadFamily(document)->get_Symbols()->begin()), {30, 0, 0});
    return create->NewMechanicalSystem(blows(), setOf({neck(own), neck(sharing)}), DuctSystemType::SupplyAir);
  });
  // The factor applies to what the others need, not to the total: 0.5 * 8 = 4, and 8 + 4 = 12 for
  // the fan. Half of the total would have given 8 here.
  EXPECT_EQ(neck(sharing)->get_Flow(), 4);
  EXPECT_EQ(blows()->get_Flow(), 12);
  EXPECT_EQ(system->get_Flow(), 12);
}

// The makers refuse kinds that have no name of their own; the types of such systems do not.
TEST_F(Systems, CanBeOfAnyType) {
  changed([&] {
    // The classification sits in the type, and the system takes it from there, so no argument of
    // the limited enumeration is needed.
    const auto other = Mechanical::MechanicalSystemType::Create(document, MEPSystemClassification::OtherAir,
                                                                "Other air");
    const auto system = Mechanical::MechanicalSystem::Create(document, other->get_Id(), "Odour");
    EXPECT_EQ(system->get_Name(), String("Odour"));
    for (const ElementId id : system->GetValidTypes())
      EXPECT_EQ(as<MEPSystemType>(document->get_Element(id))->get_SystemClassification(),
                MEPSystemClassification::OtherAir);
    // A system can change its type only within its classification, so an existing type for supply
    // air is refused here.
    EXPECT_THROW(system->ChangeTypeId(eng::findSystemType(document->native(), MEPSystemClassification::SupplyAir)),
                 ArgumentException);
    // Classifications for water are refused for duct systems, although the enumeration holds both.
    EXPECT_THROW(
        Mechanical::MechanicalSystemType::Create(document, MEPSystemClassification::SupplyHydronic, "Water in ducts"),
        ArgumentException);
  });
}

TEST_F(Systems, AreFedByEquipmentAlone) {
  const auto a = changed([&] { return newOutlet({20, 0, 0}, 3); });
  const auto system = changed(
      [&] { return create->NewMechanicalSystem(blows(), setOf({neck(a)}), DuctSystemType::SupplyAir); });
  changed([&] {
    const auto basin = put("Wash basin", {0, 40, 0});
    // The basin is refused for what it is: the message speaks of the owner, not of the connector.
    // The check after the transaction makes sure that the refused call has left the fan in place.
    const auto refused = thrownBy<ArgumentException>(
        [&] { system->set_BaseEquipmentConnector(of(basin, Domain::DomainPiping)); });
    EXPECT_EQ(refused.get_Message(),
              "The owner of baseConnector must be of type 'mechanical equipment'.\nParameter name: baseConnector");
  });
  EXPECT_EQ(system->get_BaseEquipment(), unit);
}

// Each family numbers its connectors in its own way, and has them elsewhere.
TEST_F(Systems, GoOnWithWhatReplacesTheirEquipment) {
  FanFamily taller(host, BuiltInCategory::OST_MechanicalEquipment);
  {
    Transaction t(taller.document, "Taller");
    t.Start();
    taller.document->get_OwnerFamily()->set_Name("Taller fan");
    // The box is now 2 high, so a connector in the middle of its east face sits at 1 instead of
    // 0.5.
    taller.box->set_EndOffset(2);
    // Deleting the outlet and making a new one gives it another id, so the system and the duct
    // cannot find their way back to the fan by number.
    taller.document->Delete(taller.out);
    const auto out = taller.document->get_FamilyCreate()->NewDuctConnector(FanFamily::faceOf(taller.box, {1, 0, 0}),
                                                                           DuctSystemType::SupplyAir);
    // The direction is set by hand, so that the new connector is again one that blows out.
    out->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_DIRECTION_PARAM)->Set(int(FlowDirectionType::Out));
    t.Commit();
  }
  const auto a = changed([&] { return newOutlet({20, 0, 0}, 3); });
  Ref<Mechanical::Duct> main;
  const auto system = changed([&] {
    main = create->NewDuct({10, 0, 0.5}, blows(), nullptr);
    return create->NewMechanicalSystem(blows(), setOf({neck(a)}), DuctSystemType::SupplyAir);
  });
  // The instance stays the same and only its symbol changes, so the system can keep its base
  // equipment while it has to find another connector on it.
  changed([&] { unit->set_Symbol(as<FamilySymbol>(*taller.document->LoadFamily(document)->get_Symbols()->begin())); });
  EXPECT_EQ(system->get_BaseEquipment(), unit);
  // One free connector is the far end of the main. Two would mean that the duct had lost the fan.
  EXPECT_EQ(main->get_ConnectorManager()->get_UnusedConnectors()->get_Size(), 1);
  EXPECT_EQ(openJoints(), 0);
  EXPECT_NEAR(at(main, 0).get_Z(), 1, 1e-9) << "the duct has gone up with its connector";
}

// A main with three outlets at its side: what flows in it follows from what branches off beyond.
TEST_F(Systems, KnowWhatFlows) {
  std::vector<Ref<FamilyInstance>> all;
  Ref<Mechanical::Duct> main;
  const auto system = changed([&] {
    // Drawn from the fan, so end 1 is at the fan and end 0 at x = 60. The checks below rely on
    // this order.
    main = create->NewDuct({60, 0, 0.5}, blows(), nullptr);
    std::vector<Ref<Connector>> necks;
    for (const int i : {1, 2, 3}) {
      const XYZ at(15.0 * i, 20, 0);
      // The number is both place and flow: outlets at x = 15, 30 and 45 need 1, 2 and 3.
      all.push_back(newOutlet(at, i));
      // A quarter turn about the vertical through the outlet takes a neck that looks west, (-1,
      // 0), to one that looks south, (0, -1), where the main runs along y = 0.
      ElementTransformUtils::RotateElement(document, all.back()->get_Id(), Line::get_Unbound(at, {0, 0, 1}),
                                           std::acos(0.0));  // its neck looks at the main
      necks.push_back(neck(all.back()));
    }
    const auto made = create->NewMechanicalSystem(blows(), setOf(necks), DuctSystemType::SupplyAir);
    for (const auto& n : necks) {
      // Each branch starts at its neck, which makes that its end 1. End 0 lies 10 further south
      // and is the one the takeoff ties to the main.
      const auto branch = create->NewDuct(n->get_Origin() + XYZ(0, -10, 0), n, nullptr);
      create->NewTakeoffFitting(end(branch, 0), main);
    }
    return made;
  });
  EXPECT_TRUE(system->get_IsWellConnected());
  EXPECT_NEAR(end(main, 1)->get_Flow(), 6, 1e-9);
  EXPECT_EQ(end(main, 1)->get_Direction(), FlowDirectionType::In) << "it comes from the fan there";
  EXPECT_EQ(end(main, 0)->get_Direction(), FlowDirectionType::Out);
  EXPECT_TRUE(main->get_MEPSystem() == system);
  EXPECT_EQ(end(main, 0)->get_DuctSystemType(), DuctSystemType::SupplyAir);
  // One main, three branches and three takeoffs make seven. The fan and the outlets are not
  // counted as part of the network.
  EXPECT_EQ(system->get_DuctNetwork()->get_Size(), 7);
  auto& flows = document->native().overview<eng::Flows>();
  // Three takeoffs cut the main into four stretches, listed from end 0, so the one at the fan
  // comes last.
  const auto stretches = flows.getStretches(static_cast<const eng::Run&>(main->native()));
  ASSERT_EQ(stretches.size(), 4u);
  // The stretch at the fan carries 1 + 2 + 3. Past the first outlet 2 + 3 = 5 remain, and past the
  // second the 3 of the last one.
  EXPECT_NEAR(stretches[3].flow, 6, 1e-9);
  EXPECT_NEAR(stretches[2].flow, 5, 1e-9);
  EXPECT_NEAR(stretches[1].flow, 3, 1e-9);
  EXPECT_GT(system->get_StaticPressure(), 0);
  // Without the outlet that needs 2, the main has to carry 6 - 2 = 4, although the branch and
  // takeoff were not deleted by this call.
  changed([&] { document->Delete(all[1]); });
  EXPECT_NEAR(end(main, 1)->get_Flow(), 4, 1e-9);
}

// Fixtures are not all used at once: the more there are, the less each of them counts.
TEST_F(Systems, LetMainsCarryWhatAllFixturesNeedTogether) {
  Ref<Plumbing::Pipe> main;
  std::vector<Ref<FamilyInstance>> basins;
  const auto heater = changed([&] { return put("Water heater", {-10, 0, 0}); });
  const auto system = changed([&] {
    main = pipe({0, 0, 9}, {100, 0, 9});
    std::vector<Ref<Connector>> all;
    for (int i = 0; i < 20; ++i) {
      basins.push_back(put("Wash basin", {4.5 * (i + 1), 3, 0}));
      all.push_back(carrying(basins.back(), Plumbing::PipeSystemType::DomesticHotWater));
      auto& run = static_cast<const eng::Run&>(main->native());
      // Ties the basin straight to a new tap on the main, without a branch or a fitting, as only
      // the flow matters here.
      eng::join(run, run.document().edit(run)->addTap(), basins.back()->native(), all.back()->key());
    }
    const auto out = carrying(heater, Plumbing::PipeSystemType::DomesticHotWater);
    // This time the main is fed at its end 0, so its stretches begin with the fullest one.
    eng::join(heater->native(), out->key(), main->native(), 0);
    return create->NewPipingSystem(out, setOf(all), Plumbing::PipeSystemType::DomesticHotWater);
  });
  // One gallon is 231 cubic inches and a cubic foot 1728, so this turns gallons per minute into
  // cubic feet per second, the unit of the flows.
  constexpr double kGallonAMinute = 231.0 / 1728 / 60;
  // Twenty basins make 10 units, half a unit each. The flow is looked up for the sum, where 10
  // units give 14.6 gallons per minute, and is not the sum of what each basin would give alone.
  EXPECT_NEAR(system->get_FixtureUnits(), 10, 1e-9);
  EXPECT_NEAR(system->get_Flow(), 14.6 * kGallonAMinute, 1e-9);
  EXPECT_NEAR(end(main, 0)->get_Flow(), system->get_Flow(), 1e-9);
  const auto stretches = document->native().overview<eng::Flows>().getStretches(
      static_cast<const eng::Run&>(main->native()));
  EXPECT_NEAR(stretches.front().flow, system->get_Flow(), 1e-9);
  EXPECT_LT(stretches.back().flow, stretches.front().flow);
}

// So that the water stays hot, the end of the main leads back to the heater, perhaps through a pump.
TEST_F(Systems, CarryWhatIsTakenWhereTheirMainsLeadBack) {
  using enum Plumbing::PipeSystemType;
  // Joins two connectors in the engine by owner and key, wherever they lie, so that no fittings
  // are needed to close the loop.
  const auto joinAt = [](const Ref<Connector>& one, const Ref<Connector>& other) {
    eng::join(one->get_Owner()->native(), one->key(), other->get_Owner()->native(), other->key());
  };
  // Both ways round the loop must give the same results: the main runs straight into the return
  // pipe, or passes through a pump first.
  for (const bool hasPump : {false, true}) {
    SCOPED_TRACE(hasPump);
    Ref<Plumbing::Pipe> main, back;
    Ref<FamilyInstance> basin;
    const auto system = changed([&] {
      const auto heater = put("Water heater", {-10, 0, 0});
      main = pipe({0, 0, 9}, {100, 0, 9}), back = pipe({100, 5, 9}, {0, 5, 9});
      std::vector<Ref<Connector>> taps;
      for (const double x : {20.0, 40.0}) {
        basin = put("Wash basin", {x, 3, 0});
        taps.push_back(carrying(basin, DomesticHotWater));
        auto& run = static_cast<const eng::Run&>(main->native());
        eng::join(run, run.document().edit(run)->addTap(), basin->native(), taps.back()->key());
      }
      // The cold connector of the heater is where the water comes back in.
      const auto out = carrying(heater, DomesticHotWater), in = carrying(heater, DomesticColdWater);
      joinAt(out, end(main, 0));
      const auto made = create->NewPipingSystem(out, setOf(taps), DomesticHotWater);
      // The flow is worked out once while the main still ends openly, and the loop is closed only
      // afterwards.
      document->Regenerate();
      if (!hasPump) joinAt(end(main, 1), end(back, 0));
      else {
        std::vector<Ref<Connector>> ways;
        const auto pump = put("Pump", {100, 2, 8});
        for (const Ref<Connector>& c : pump->get_MEPModel()->get_ConnectorManager()->get_Connectors())
          if (c->get_Domain() == Domain::DomainPiping) ways.push_back(c);
        // The order of the connectors of the pump is not given, so their direction decides: the
        // main leads to the one that takes in, the return pipe begins at the one that gives out.
        const bool isTurned = ways[0]->get_AssignedFlowDirection() == FlowDirectionType::Out;
        joinAt(end(main, 1), ways[isTurned ? 1 : 0]);
        joinAt(end(back, 0), ways[isTurned ? 0 : 1]);
      }
      joinAt(end(back, 1), in);
      return made;
    });
    const double taken = system->get_Flow();
    // The system and the start of the main must agree, so water that comes round the loop may not
    // be added to what the basins take.
    const auto expectFlow = [&](double flow, const char* when) {
      EXPECT_NEAR(system->get_Flow(), flow, 1e-9) << when;
      EXPECT_NEAR(end(main, 0)->get_Flow(), flow, 1e-9) << when;
    };
    constexpr double kGallonAMinute = 231.0 / 1728 / 60;
    EXPECT_LT(taken, 10 * kGallonAMinute);
    expectFlow(taken, "at first");
    // basin is the one put last, at x = 40.
    const auto tap = carrying(basin, DomesticHotWater);
    const double units = tap->get_AssignedFixtureUnits();
    // Repeated, since a loop that feeds on its own earlier result would creep up a little each
    // time. One more unit must raise the flow, and taking it back must restore the first value.
    for (int i = 0; i < 3; ++i) {
      changed([&] { tap->set_AssignedFixtureUnits(units + 1); });
      EXPECT_GT(end(main, 0)->get_Flow(), taken);
      changed([&] { tap->set_AssignedFixtureUnits(units); });
      expectFlow(taken, "changed and changed back");
    }
  }
}

// Whoever sizes the first pipes asks for it before there are any. With them, all of it stays so.
TEST_F(Systems, KnowWhatFlowsBeforeAnythingIsDrawn) {
  using enum Plumbing::PipeSystemType;
  const auto [heater, toilet, basin] = changed([&] {
    return std::tuple(put("Water heater", {}), put("Toilet", {20, 0, 0}), put("Wash basin", {30, 0, 0}));
  });
  const auto cold = changed([&] {
    // No equipment feeds this system. The heater is a member like the toilet and the basin,
    // because it takes cold water in.
    const auto made = create->NewPipingSystem(
        nullptr,
        setOf({carrying(heater, DomesticColdWater), carrying(toilet, DomesticColdWater),
               carrying(basin, DomesticColdWater)}),
        DomesticColdWater);
    // Valves instead of tanks changes the curve that turns units into flow. It is set on the type,
    // so it would hold for other systems of that type as well.
    as<Plumbing::PipingSystemType>(document->get_Element(made->GetTypeId()))
        ->set_FlowConversionMethod(Plumbing::FlowConversionMode::Valves);
    return made;
  });
  // Read before the hot system exists, when the heater has nothing to serve yet.
  const double withoutHeater = cold->get_FixtureUnits();
  const auto hot = changed([&] {
    return create->NewPipingSystem(carrying(heater, DomesticHotWater), setOf({carrying(basin, DomesticHotWater)}),
                                   DomesticHotWater);
  });
  // Gathers every figure that must not change by drawing: three for the systems, then flow, demand
  // and velocity pressure for each piping connector. The order is fixed, so two lists can be
  // compared as they are.
  const auto said = [&] {
    std::vector<double> all{cold->get_Flow(), cold->get_FixtureUnits(), hot->get_Flow()};
    for (const auto& e : {heater, toilet, basin})
      for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        if (c->get_Domain() == Domain::DomainPiping)
          for (const double value : {c->get_Flow(), c->get_Demand(), c->get_VelocityPressure()}) all.push_back(value);
    return all;
  };
  const std::vector<double> before = said();
  for (const double value : before) EXPECT_GT(value, 0);
  EXPECT_EQ(hot->get_Flow(), carrying(heater, DomesticHotWater)->get_Flow());
  const auto flushes = carrying(toilet, DomesticColdWater);
  EXPECT_EQ(flushes->get_Demand(),
            eng::flowOfUnits(flushes->get_AssignedFixtureUnits(), Plumbing::FlowConversionMode::Valves));
  // What the hot system serves also has to come in cold, so its units are added at the intake of
  // the heater.
  EXPECT_EQ(cold->get_FixtureUnits(), withoutHeater + hot->get_FixtureUnits());
  changed([&] {
    const auto out = carrying(heater, DomesticHotWater), in = carrying(basin, DomesticHotWater);
    const auto drawn = pipe({0, 0, 9}, {30, 0, 9});
    eng::join(heater->native(), out->key(), drawn->native(), 0);
    // A pipe joined at one end carries nothing, and it must not hide what is known without it.
    EXPECT_EQ(said(), before) << "it leads nowhere yet";
    EXPECT_EQ(end(drawn, 0)->get_Flow(), 0);
    eng::join(basin->native(), in->key(), drawn->native(), 1);
    // With its second end joined, the pipe carries the whole hot flow, while the figures of the
    // systems stay exactly equal, not just near.
    EXPECT_EQ(end(drawn, 0)->get_Flow(), hot->get_Flow());
  });
  EXPECT_EQ(said(), before) << "drawn";
}

// What flows into a machine flows on: what it takes in is what it serves. What a fan could give counts nowhere.
TEST_F(Systems, ReachThroughMachines) {
  using enum FlowDirectionType;
  constexpr int kCalculated = 0, kPreset = 1;
  // Turns a fan family into a machine: names it, sets up both connectors from their tuples, links
  // them and loads the result. The family document has a transaction of its own, which must be
  // committed before the loading.
  const auto typeOf = [&](FanFamily& family, const char* name, const auto& setIn, const auto& setOut) {
    Transaction t(family.document, name);
    t.Start();
    family.document->get_OwnerFamily()->set_Name(name);
    const auto set = [](const Ref<Mechanical::DuctConnector>& c, DuctSystemType carries, FlowDirectionType way, int how,
                        double flow) {
      c->set_SystemType(carries);
      c->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_DIRECTION_PARAM)->Set(int(way));
      c->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_CONFIGURATION_PARAM)->Set(how);
      c->get_Parameter(BuiltInParameter::QYN_DUCT_FLOW_PARAM)->Set(flow);
    };
    // The tuple is unpacked behind the connector, so its order has to match the parameters of set:
    // system type, direction, configuration, flow.
    std::apply([&](auto... is) { set(family.in, is...); }, setIn);
    std::apply([&](auto... is) { set(family.out, is...); }, setOut);
    // This link ties the intake to the outlet inside the machine. Through it the booster can ask
    // for what lies beyond.
    family.in->set_LinkedConnector(family.out);
    t.Commit();
    return as<FamilySymbol>(*family.document->LoadFamily(document)->get_Symbols()->begin());
  };
  const auto connector = [](const Ref<FamilyInstance>& e, const Ref<Mechanical::DuctConnector>& c) {
    return end(e, c->get_Id().get_IntegerValue());
  };
  FanFamily booster(host, BuiltInCategory::OST_MechanicalEquipment),
      exchanger(host, BuiltInCategory::OST_MechanicalEquipment);
  changed([&] {
    const auto near = newOutlet({20, 0, 0}, 3), far = newOutlet({60, 0, 0}, 5);
    const auto between = place(typeOf(booster, "Booster", std::tuple(DuctSystemType::SupplyAir, In, kCalculated, 0.0),
                                      std::tuple(DuctSystemType::SupplyAir, Out, kPreset, 20.0)),
                               {40, 0, 0});
    const auto system = create->NewMechanicalSystem(blows(), setOf({neck(near), connector(between, booster.in)}),
                                                    DuctSystemType::SupplyAir);
    // The booster is a member already but serves nobody yet, so only the near outlet counts.
    EXPECT_EQ(system->get_Flow(), 3);
    create->NewMechanicalSystem(connector(between, booster.out), setOf({neck(far)}), DuctSystemType::SupplyAir);
    // Now the far outlet hangs on the booster, whose intake asks for its 5: 3 + 5 = 8. The preset
    // 20 at its outlet appears in neither sum.
    EXPECT_EQ(system->get_Flow(), 8);
    EXPECT_EQ(blows()->get_Flow(), 8);
    EXPECT_EQ(connector(between, booster.in)->get_Flow(), 5);

    const auto gives = place(typeOf(exchanger, "Exchanger", std::tuple(DuctSystemType::SupplyAir, In, kPreset, 4.0),
                                    std::tuple(DuctSystemType::ReturnAir, Out, kCalculated, 0.0)),
                             {0, 40, 0});
    const auto back = create->NewMechanicalSystem(nullptr, setOf({connector(gives, exchanger.out)}),
                                                  DuctSystemType::ReturnAir);
    // Here it goes the other way: the outlet is calculated and has no flow of its own, so it gives
    // the preset 4 of the intake.
    EXPECT_EQ(back->get_Flow(), 4);
  });
}

// Two pumps, each of which serves the other one.
TEST_F(Systems, MayLeadBackToThemselves) {
  const auto way = [](const Ref<FamilyInstance>& pump, FlowDirectionType flows) -> Ref<Connector> {
    for (const Ref<Connector>& c : pump->get_MEPModel()->get_ConnectorManager()->get_Connectors())
      if (c->get_Domain() == Domain::DomainPiping && c->get_AssignedFlowDirection() == flows) return c;
    return nullptr;
  };
  using enum Plumbing::PipeSystemType;
  std::vector<Ref<Connector>> all;
  std::vector<Ref<Plumbing::PipingSystem>> systems;
  Ref<Connector> warm;
  changed([&] {
    const Ref<FamilyInstance> pumps[]{put("Pump", {}), put("Pump", {10, 0, 0})};
    for (const int i : {0, 1}) {
      const auto radiator = carrying(put("Radiator", {20.0 + 10 * i, 0, 0}), SupplyHydronic);
      radiator->set_AssignedFlow(i + 1);
      // Crossed on purpose: each system is fed by one pump and has the intake of the other as a
      // member, so the question of what is needed runs in a circle.
      const auto out = way(pumps[i], FlowDirectionType::Out), in = way(pumps[1 - i], FlowDirectionType::In);
      systems.push_back(create->NewPipingSystem(out, setOf({radiator, in}), SupplyHydronic));
      all.insert(all.end(), {out, in});
      // Ends up as the second radiator, a member of systems[1].
      warm = radiator;
    }
  });
  // Each radiator counts once at every connector: 1 + 2 = 3. Going round the circle again would
  // count more.
  for (const auto& c : all) EXPECT_EQ(c->get_Flow(), 3);
  changed([&] { warm->set_AssignedFlow(4); });
  // Asked in the opposite order after the change, so the answer, 1 + 4 = 5, may not depend on
  // where the question enters the circle.
  std::reverse(all.begin(), all.end());
  for (const auto& c : all) EXPECT_EQ(c->get_Flow(), 5);
  for (const int first : {0, 1}) {  // one radiator has its pipe by now: whoever is asked first, nothing counts twice
    changed([&] {
      const auto drawn = pipe({0, 0, 9}, {30, 0, 9});
      const auto out = systems[1]->get_BaseEquipmentConnector();
      // The second pass first removes the pipe of the first. The owners are checked, because a
      // connector can refer to more than pipes.
      for (const Ref<Connector>& c : out->get_AllRefs())
        if (as<Plumbing::Pipe>(c->get_Owner())) document->Delete(c->get_Owner());
      eng::join(out->get_Owner()->native(), out->key(), drawn->native(), 0);
      eng::join(warm->get_Owner()->native(), warm->key(), drawn->native(), 1);
    });
    // Each pass has a freshly drawn pipe and starts with the other system, so neither can lean on
    // an answer the other has already worked out.
    EXPECT_EQ(systems[first]->get_Flow(), 5) << first;
    EXPECT_EQ(systems[1 - first]->get_Flow(), 5) << first;
  }
}

// One more outlet, joined to the main afterwards.
TEST_F(Systems, ServeWhatIsJoinedToTheirRuns) {
  Ref<Mechanical::Duct> main;
  // This outlet never gets a duct. It belongs to the system by being named, which is why the main
  // carries nothing for it further down.
  const auto a = changed([&] { return newOutlet({20, 20, 0}, 3); });
  const auto system = changed([&] {
    main = create->NewDuct({60, 0, 0.5}, blows(), nullptr);
    return create->NewMechanicalSystem(blows(), setOf({neck(a)}), DuctSystemType::SupplyAir);
  });
  const auto late = changed([&] {
    const XYZ at(40, 20, 0);
    const auto made = newOutlet(at, 5);
    // Turned so that the neck looks at the main, and then tied to it like the branches in
    // KnowWhatFlows.
    ElementTransformUtils::RotateElement(document, made->get_Id(), Line::get_Unbound(at, {0, 0, 1}), std::acos(0.0));
    const auto branch = create->NewDuct(neck(made)->get_Origin() + XYZ(0, -10, 0), neck(made), nullptr);
    create->NewTakeoffFitting(end(branch, 0), main);
    return made;
  });
  // Joining is enough to become a member: nobody has called Add for this outlet, and its 5 already
  // counts beside the 3.
  EXPECT_EQ(neck(late)->get_MEPSystem(), system);
  EXPECT_EQ(system->get_Elements()->get_Size(), 2);
  EXPECT_NEAR(system->get_Flow(), 8, 1e-9);
  // Naming a member that came in through its joints is accepted and does not make it count twice,
  // unlike adding one that was named before.
  changed([&] { system->Add(setOf({neck(late)})); });  // nobody has put it there yet
  EXPECT_EQ(system->get_Elements()->get_Size(), 2);
  // It is gone by now, though still joined.
  changed([&] {
    late->get_Parameter(BuiltInParameter::PHASE_DEMOLISHED)->Set(document->get_Phases()->get_Item(1)->get_Id());
  });
  EXPECT_NEAR(system->get_Flow(), 3, 1e-9);
  // Only the demolished outlet hung on the main, so nothing flows there, while the other one still
  // asks for its 3.
  EXPECT_NEAR(end(main, 1)->get_Flow(), 0, 1e-9);
  EXPECT_EQ(neck(late)->get_Flow(), 0);
  EXPECT_EQ(neck(a)->get_Flow(), 3);
}

// Nothing feeds a drain: nobody but its basins names it.
TEST_F(Systems, ComeAlongWithAllTheirMembers) {
  std::vector<ElementId> basins;
  // With no equipment to name the system, its members are the only way by which a copy can find
  // it.
  const auto drain = changed([&] {
    std::vector<Ref<Connector>> all;
    for (const double x : {10.0, 20.0}) {
      const auto basin = put("Wash basin", {x, 3, 0});
      basins.push_back(basin->get_Id());
      for (const Ref<Connector>& c : basin->get_MEPModel()->get_ConnectorManager()->get_Connectors())
        if (c->get_PipeSystemType() == Plumbing::PipeSystemType::Sanitary) all.push_back(c);
    }
    return create->NewPipingSystem(nullptr, setOf(all), Plumbing::PipeSystemType::Sanitary);
  });
  // Copies the given elements 10 higher and gathers the systems of their drains. Being a set, it
  // holds a single id if the copies share one system. The cast skips whatever is copied that is
  // not a family instance.
  const auto drainsOf = [&](const std::vector<ElementId>& some) {
    std::set<ElementId> drains;
    for (const ElementId id : changed([&] { return ElementTransformUtils::CopyElements(document, some, {0, 0, 10}); }))
      if (const auto basin = as<FamilyInstance>(document->get_Element(id)))
        for (const Ref<Connector>& c : basin->get_MEPModel()->get_ConnectorManager()->get_Connectors())
          if (c->get_PipeSystemType() == Plumbing::PipeSystemType::Sanitary)
            drains.insert(c->get_MEPSystem()->get_Id());
    return drains;
  };
  const auto made = drainsOf(basins);
  ASSERT_EQ(made.size(), 1u) << "both are in one again";
  const auto copy = as<Plumbing::PipingSystem>(document->get_Element(*made.begin()));
  // A real system has been made for the copies: not a default one, and not the first drain, which
  // keeps its two basins.
  EXPECT_FALSE(copy->get_IsDefaultSystem());
  EXPECT_FALSE(copy == drain);
  EXPECT_EQ(drain->get_Elements()->get_Size(), 2);
  // One of two members does not bring the system along, so its copy lands in a default one.
  const auto alone = drainsOf({basins[0]});
  EXPECT_TRUE(as<MEPSystem>(document->get_Element(*alone.begin()))->get_IsDefaultSystem());
}

// Also at what carries air as well. Fittings number their connectors in their own way, and may be asked first.
TEST_F(Systems, KnowWaterFromAir) {
  using enum Plumbing::PipeSystemType;
  std::vector<ElementId> ids;
  const auto system = changed([&] {
    const auto boiler = put("Boiler", {}), handler = put("Air handler", {40, 0, 0});
    const auto out = carrying(boiler, SupplyHydronic), in = carrying(handler, SupplyHydronic);
    // The corner is straight above the connector of the boiler, at a height of 12, so the riser is
    // vertical and the main level.
    const XYZ from = out->get_Origin(), to = in->get_Origin(), corner(from.get_X(), from.get_Y(), 12);
    const auto riser = create->NewPipe(corner, out, named<Plumbing::PipeType>("Steel 40"));
    const auto main = pipe(corner, {to.get_X(), from.get_Y(), 12}, 2.0 / 12);
    // The riser was drawn from the boiler, so its end 0 is at the corner, where the main begins as
    // well.
    const auto elbow = create->NewElbowFitting(end(riser, 0), end(main, 0));
    eng::join(main->native(), 1, handler->native(), in->key());
    // The elbow comes first, so after opening the file a fitting is the first to be asked for its
    // flow.
    ids = {elbow->get_Id(), handler->get_Id(), boiler->get_Id()};
    return create->NewPipingSystem(out, setOf({in}), SupplyHydronic);
  });
  // Only numbers and ids are kept from here on, since references would belong to the document that
  // is about to be closed.
  const double density = system->get_FluidDensity(), lost = system->get_StaticPressure();
  const ElementId systemId = system->get_Id();
  // The process id keeps test runs that go on side by side from writing the same file.
  const std::string path = testing::TempDir() + "water" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  // The document of the fixture is replaced, so everything has to be found again by id. Its flows
  // are asked for afresh, with nothing read from it before.
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  for (const ElementId id : ids)
    for (const Ref<Connector>& c :
         as<FamilyInstance>(document->get_Element(id))->get_MEPModel()->get_ConnectorManager()->get_Connectors()) {
      // Skips the air connectors of the handler and the return connectors, which were not put into
      // this system.
      if (c->get_Domain() != Domain::DomainPiping || c->get_PipeSystemType() == ReturnHydronic) continue;
      // The pressure is checked against flow and size: velocity is the flow over the area, and the
      // pressure is half the density times its square.
      const double velocity = c->get_Flow() / (std::numbers::pi * c->get_Radius() * c->get_Radius());
      EXPECT_GT(velocity, 0);
      EXPECT_NEAR(c->get_VelocityPressure(), density * velocity * velocity / 2, 1e-6);
      EXPECT_EQ(c->get_MEPSystem()->get_Id(), systemId);
    }
  EXPECT_NEAR(as<Plumbing::PipingSystem>(document->get_Element(systemId))->get_StaticPressure(), lost, 1e-9);
}

// Checks the formulas on plain numbers, without a document, so a failure here points to the
// arithmetic and not to the network.
TEST(Hydraulics, FollowFromFlowAndSize) {
  using namespace Vantrel::Engine;
  const Profile half{ConnectorProfileType::RoundProfile, 0.5, 0.5},
      inch{ConnectorProfileType::RoundProfile, 1.0 / 12, 1.0 / 12};
  // The profile gives the diameter, not the radius: 1 / (pi * 0.25 * 0.25) = 5.093.
  const Stream air = streamOf(1, half, 0.0003, kAir);
  EXPECT_NEAR(air.velocity, 5.093, 0.0005);
  EXPECT_NEAR(air.reynolds, 15719, 0.5);
  EXPECT_EQ(air.state, PipeFlowState::TurbulentState);
  // The loss is given per foot, so this is what ten feet of duct lose.
  EXPECT_NEAR(air.lossPerFoot * 10, 0.25, 0.005);
  // Converted to feet, with kilograms kept: mass per cubic foot and viscosity per foot. With
  // velocity 1.833 and a diameter of 1/12, density * velocity * diameter / viscosity gives about
  // 14141.
  const Fluid water{998.2 * 0.028316846592, 1.002e-3 * 0.3048};
  EXPECT_NEAR(streamOf(0.01, inch, 0, water).velocity, 1.833, 0.0005);
  EXPECT_NEAR(streamOf(0.01, inch, 0, water).reynolds, 14141, 1);
  // Turns cubic feet per second back into gallons per minute, the reverse of the constant in the
  // tests above.
  const auto gallons = [](double units, FlowConversionMode mode) { return flowOfUnits(units, mode) * 60 * 1728 / 231; };
  // The same 100 units need more with valves than with tanks, 67.5 against 43.5, so the mode must
  // reach the lookup.
  EXPECT_NEAR(gallons(100, FlowConversionMode::Tanks), 43.5, 1e-9);
  EXPECT_NEAR(gallons(100, FlowConversionMode::Valves), 67.5, 1e-9);
  EXPECT_NEAR(gallons(10, FlowConversionMode::Tanks), 14.6, 1e-9);
  // Without any units the result is exactly zero, not the lowest entry of the curve.
  EXPECT_EQ(gallons(0, FlowConversionMode::Tanks), 0);
}
