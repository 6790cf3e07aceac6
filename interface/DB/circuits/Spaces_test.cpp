// What the things in a space need of electricity, and the light that they give.
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/phases/Phase.h"
#include "interface/DB/placement/Location.h"
#include "interface/DB/rooms/Space.h"
#include "interface/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Electrical::ElectricalSystemType;
using enum BuiltInParameter;

struct ElectricSpaces : ElectricModel {
  // Loads a family with one pole at 120 volts for power circuits; kind names the load
  // classification, which decides in which of a space's sums its load is counted.
  Ref<FamilySymbol> load(const char* name, BuiltInCategory category, const char* kind) {
    return loadElectricFamily(host, document, {name, category, 1, 120, ElectricalSystemType::PowerCircuit, kind});
  }
};

// The four kinds of load must end up in four separate sums: lighting, receptacles as power, motors
// as HVAC, and the rest as other.
TEST_F(ElectricSpaces, KnowWhatTheirThingsNeed) {
  const auto lamp = load("Lamp", BuiltInCategory::OST_LightingFixtures, "Lighting"),
             socket = load("Socket", BuiltInCategory::OST_ElectricalFixtures, "Receptacle"),
             fan = load("Fan", BuiltInCategory::OST_MechanicalEquipment, "Motor"),
             clock = load("Clock", BuiltInCategory::OST_ElectricalFixtures, "Clocks");
  std::vector<Ref<Wall>> walls;
  const auto space = changed([&] {
    const XYZ corners[]{{}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
    // The remainder closes the ring: the last wall runs from corner 3 back to corner 0.
    for (int i = 0; i < 4; ++i) walls.push_back(newWall(corners[i], corners[(i + 1) % 4]));
    return document->get_Create()->NewSpace(level, UV(5, 5));
  });
  const auto inside = changed([&] {
    place(lamp, {30, 5, 5}, 7000);  // next door
    place(socket, {5, 9, 1}, 180);
    place(fan, {15, 5, 1}, 400);
    place(clock, {15, 9, 5}, 5);
    // Only the two lamps in the space are returned, for the later steps. Their loads give 100 + 60
    // = 160, while the lamp at x = 30 stands beyond the wall at x = 20 and must not count.
    return std::vector{place(lamp, {5, 5, 5}, 100), place(lamp, {10, 5, 5}, 60)};
  });
  EXPECT_NEAR(space->get_ActualLightingLoad(), 160 * VA, 1e-6);
  EXPECT_NEAR(space->get_ActualPowerLoad(), 180 * VA, 1e-6);
  EXPECT_NEAR(space->get_ActualHVACLoad(), 400 * VA, 1e-6);
  EXPECT_NEAR(space->get_ActualOtherLoad(), 5 * VA, 1e-6) << "a kind of load that came with its family";
  EXPECT_EQ(space->get_AverageEstimatedIllumination(), 0);
  changed([&] {
    // The unit decides where the design load comes from: the entered 900 for lighting, the sum of
    // the things for power.
    space->set_LightingLoadUnit(BaseLoadOn::kUseEnteredLoad);
    space->set_DesignLightingLoad(900);
    space->set_PowerLoadUnit(BaseLoadOn::kUseActualLoad);
  });
  EXPECT_EQ(space->get_DesignLightingLoad(), 900);
  EXPECT_NEAR(space->get_DesignPowerLoad(), 180 * VA, 1e-6) << "as its sockets need";
  // Back on the actual load, the entered 900 no longer shows and the lamps' 160 does.
  changed([&] { space->set_LightingLoadUnit(BaseLoadOn::kUseActualLoad); });
  EXPECT_NEAR(space->get_DesignLightingLoad(), 160 * VA, 1e-6);
  changed([&] {
    // The flux is set on the type, so both lamps give 3000, but the second one's coefficient
    // halves its share: 3000 + 1500 = 4500, spread over the area of the space.
    lamp->get_Parameter(BuiltInParameter::FBX_LIGHT_LIMUNOUS_FLUX)->Set(3000.0);
    inside[1]->get_Parameter(BuiltInParameter::QYN_ROOM_COEFFICIENT_UTILIZATION)->Set(0.5);
  });
  EXPECT_NEAR(space->get_AverageEstimatedIllumination(), 4500 / space->get_Area(), 1e-9);
  // Takes the lamp of 100 out of the space, which leaves 160 - 100 = 60.
  changed([&] { document->Move(inside[0], {0, 100, 0}); });
  EXPECT_NEAR(space->get_ActualLightingLoad(), 60 * VA, 1e-6);
  for (const Ref<Wall>& wall : walls) {  // a box in each of them, which makes no hole
    // Read anew for each wall, because the boxes of the walls before stay: 180 at first, then 270,
    // 360 and 450.
    const double before = space->get_ActualPowerLoad();
    const auto line = as<LocationCurve>(wall->get_Location())->get_Curve();
    changed([&] {
      // The point lies on the wall's own line, at 30% of its length, so the box is at the edge of
      // the space and not within it. It must count all the same.
      const auto box = document->get_Create()->NewFamilyInstance(line->Evaluate(0.3, true) + XYZ(0, 0, 1), socket, wall,
                                                                 Structure::StructuralType::NonStructural);
      box->get_Parameter(String("Load"))->Set(90 * VA);
    });
    EXPECT_NEAR(space->get_ActualPowerLoad(), before + 90 * VA, 1e-6);
  }
}

// Old lamps are replaced by new ones on the same circuit.
TEST_F(ElectricSpaces, CountWhatStandsInTheirPhase) {
  // The old lamp stands only in the first phase and the new one only in the second, yet both are
  // on one circuit. Circuit, panel and spaces must each count just what stands in the phase
  // concerned.
  const auto lamp = load("Lamp", BuiltInCategory::OST_LightingFixtures, "Lighting"),
             board = loadElectricFamily(host, document, {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  const auto phases = document->get_Phases();
  ASSERT_EQ(phases->get_Size(), 2);
  const auto before = phases->get_Item(0), now = phases->get_Item(1);
  const auto [panel, circuit] = changed([&] {
    const XYZ corners[]{{}, {20, 0, 0}, {20, 10, 0}, {0, 10, 0}};
    // The walls are put into the earlier phase and not demolished, so they enclose the space in
    // both.
    for (int i = 0; i < 4; ++i)
      newWall(corners[i], corners[(i + 1) % 4])->get_Parameter(PHASE_CREATED)->Set(before->get_Id());
    const Instance old = place(lamp, {5, 5, 5}, 200), fresh = place(lamp, {10, 5, 5}, 60),
                   feeds = place(board, {30, 0, 0});
    old->get_Parameter(PHASE_CREATED)->Set(before->get_Id());
    old->get_Parameter(PHASE_DEMOLISHED)->Set(now->get_Id());
    const Circuit made = circuitOf({old, fresh});
    made->SelectPanel(feeds);
    return std::pair(feeds, made);
  });
  const auto spaceOf = [&](const Ref<Phase>& phase) {
    return changed([&] { return document->get_Create()->NewSpace(level, phase, UV(5, 5)); });
  };
  // 60 and not 260: the demolished lamp stays on the circuit but adds nothing to it.
  EXPECT_NEAR(circuit->get_ApparentLoad(), 60 * VA, 1e-6);
  EXPECT_NEAR(panel->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), 60 * VA, 1e-6);
  EXPECT_NEAR(spaceOf(now)->get_ActualLightingLoad(), 60 * VA, 1e-6);
  EXPECT_NEAR(spaceOf(before)->get_ActualLightingLoad(), 200 * VA, 1e-6);
}

// What its setters refuse, its parameters refuse, too.
TEST_F(ElectricSpaces, TakeNoValueThatDoesNotCount) {
  const auto space = changed([&] { return document->get_Create()->NewSpace(level, UV(5, 5)); });
  changed([&] {
    // A refusal may be a false result or an exception; either is fine as long as the whole model
    // is the same as before.
    const auto refuses = [&](BuiltInParameter id, double value) {
      const std::string before = pictureOf(document->native());
      // Stays false if Set throws.
      bool isTaken = false;
      try {
        isTaken = space->get_Parameter(id)->Set(value);
      } catch (const Exceptions::ApplicationException&) {}
      EXPECT_FALSE(isTaken) << int(id) << ' ' << value;
      // Compared by hand so that a failure does not print two pictures of a whole model.
      EXPECT_TRUE(pictureOf(document->native()) == before);
    };
    // Even 5 is refused here, since the space does not yet take its occupancy from a number of
    // people. Once the unit is set below, 5 is taken and only -5 is still refused.
    for (const double people : {5.0, -5.0}) refuses(ROOM_NUMBER_OF_PEOPLE_PARAM, people);
    space->set_OccupancyUnit(Mechanical::OccupancyUnit::NumberOfPeople);
    refuses(ROOM_NUMBER_OF_PEOPLE_PARAM, -5);
    refuses(ROOM_DESIGN_SUPPLY_AIRFLOW_PARAM, -1);
    // The number itself would do, but the space has not been told to use an entered lighting load.
    refuses(ROOM_DESIGN_LIGHTING_LOAD_PARAM, 100);
    EXPECT_TRUE(space->get_Parameter(ROOM_NUMBER_OF_PEOPLE_PARAM)->Set(5.0));
  });
  EXPECT_EQ(space->get_NumberofPeople(), 5);
}
