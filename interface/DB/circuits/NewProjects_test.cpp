// What projects bring for circuits as people begin them, and the library's things that circuits serve.
#include "interface/DB/categories/Category.h"
#include "interface/DB/circuits/ElectricalSetting.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/circuits/Wire.h"
#include "interface/DB/circuits/WireType.h"
#include "interface/DB/demand/ElectricalDemand.h"
#include "interface/DB/filters/FilteredElementCollector.h"
#include "interface/DB/panelSchedules/PanelSchedule.h"
#include "interface/DB/tags/IndependentTag.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::DB::Electrical;
using enum BuiltInParameter;

struct ElectricProjects : ElectricModel {
  // Swaps the fixture's document and level for those of a new project. It has to run before the
  // helpers below, since they look into whatever document is set when they are called.
  void begin(const std::string& units) {
    document = application->NewProjectDocument(units + "/Default");
    level = first<Level>();
  }
  // Joins the names with bars in the order in which the collector finds them, so the tests that
  // compare the result check the order and the count as well as the names.
  template<class P> std::string namesOf() {
    std::string all;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>())
      all += (all.empty() ? "" : "|") + std::string(e->get_Name());
    return all;
  }
  // Uses the family if the project has it already and loads it by name only if not, so a test can
  // ask for the same family repeatedly. Of its types the first is taken.
  Ref<FamilySymbol> typeOf(const char* family) {
    Ref<Family> loaded;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<Family>())
      if (e->get_Name() == String(family)) loaded = as<Family>(e);
    if (!loaded) document->LoadFamily(family, loaded);
    return *loaded->get_Symbols()->begin();
  }
  Instance placeOf(const char* family, const XYZ& at) { return place(typeOf(family), at); }
};

// Begins one project for each system of units and compares its electrical types with the row. What
// does not depend on units, such as materials, temperature ratings and load classifications, is
// compared with the same text both times.
TEST_F(ElectricProjects, BeginWithWhatCircuitsNeed) {
  struct Row {
    const char *units, *voltages, *distributions, *thinnest, *thickest;
  };
  for (const Row& row : {Row{"imperial", "120|208|240|277|480", "120/208 Wye|277/480 Wye|120/240 Single", "14", "2000"},
                         {"metric", "230|400", "230/400 Wye|230 Single", "1.5", "630"}}) {
    SCOPED_TRACE(row.units);
    begin(row.units);
    EXPECT_EQ(namesOf<VoltageType>(), row.voltages);
    EXPECT_EQ(namesOf<DistributionSysType>(), row.distributions);
    EXPECT_EQ(namesOf<WireMaterialType>(), "Copper|Aluminium");
    EXPECT_EQ(namesOf<TemperatureRatingType>(), "60|75|90");
    EXPECT_EQ(namesOf<WireType>(), "Copper wire|Aluminium wire");
    EXPECT_EQ(namesOf<ElectricalLoadClassification>(), "Lighting|Receptacle|Power|HVAC|Motor|Other");
    const auto settings = document->get_Settings()->get_ElectricalSetting();
    EXPECT_EQ(settings->get_WireConduitTypes()->get_Size(), 2);
    const auto copper = *settings->get_WireMaterialTypes()->begin();
    EXPECT_FALSE(copper->get_GroundConductorSizes()->get_IsEmpty());
    const auto sizes = (*copper->get_TemperatureRatings()->begin())->get_WireSizes();
    EXPECT_EQ((*sizes->begin())->get_Size(), String(row.thinnest));
    String last;
    // Starting from 0 makes the first size prove that it carries something at all; after that each
    // size must carry strictly more than the one before, so two equal ampacities fail as well.
    std::int64_t before = 0;
    for (const Ref<WireSize>& size : sizes) {
      EXPECT_GT(size->get_Ampacity(), before) << "thicker wires carry more";
      before = size->get_Ampacity();
      last = size->get_Size();
    }
    // The loop leaves the name of the final size here, so together with the check of the first one
    // both ends of the table are fixed.
    EXPECT_EQ(last, String(row.thickest));
    // Adds up booleans, so this is the number of templates marked as default.
    int usual = 0;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<PanelScheduleTemplate>())
      usual += as<PanelScheduleTemplate>(e)->get_IsDefault();
    EXPECT_EQ(usual, 3) << "one for each type";
  }
}

// Puts each of the 14 families alone on a new circuit, in both systems of units. This shows that
// each has a connector of the right system type and, for power, a load that fits its row.
TEST_F(ElectricProjects, ServeAllThatTheLibraryHas) {
  using enum ElectricalSystemType;
  struct Row {
    const char* family;
    ElectricalSystemType type;
    // Read for power circuits only. False means that the circuit can be made but must have no
    // load, as with a switch or a board that feeds nothing yet.
    bool needsPower;
  };
  for (const char* units : {"imperial", "metric"}) {
    begin(units);
    for (const Row& row : {Row{"Ceiling lamp", PowerCircuit, true},
                           {"Wall lamp", PowerCircuit, true},
                           {"Switch", PowerCircuit, false},
                           {"Socket", PowerCircuit, true},
                           {"Data outlet", Data, false},
                           {"Smoke detector", FireAlarm, false},
                           {"Panel board", PowerCircuit, false},
                           {"Switchboard", PowerCircuit, false},
                           {"Transformer", PowerCircuit, false},
                           {"Air handler", PowerCircuit, true},
                           {"Duct fan", PowerCircuit, true},
                           {"Pump", PowerCircuit, true},
                           {"Boiler", PowerCircuit, true},
                           {"Water heater", PowerCircuit, true}}) {
      SCOPED_TRACE(std::string(units) + " " + row.family);
      // The thing is placed and its circuit made in one change, so the circuit has to find the
      // connectors of an instance that is not committed yet.
      const Circuit circuit = changed(
          [&] { return document->get_Create()->NewElectricalSystem(setOf({placeOf(row.family, {})}), row.type); });
      if (row.type == PowerCircuit) {
        EXPECT_EQ(circuit->get_ApparentLoad() > 0, row.needsPower);
        EXPECT_GT(circuit->get_Voltage(), 100 * VA);
        EXPECT_NE(circuit->get_WireSizeString(), String(""));
      }
    }
  }
}

// A lamp and its wire are tagged with panel name and slot, the panel with its name alone: name P1
// and start slot 3 give P1-3 and P1.
TEST_F(ElectricProjects, HaveTagsThatNameCircuits) {
  begin("imperial");
  const auto plan = first<ViewPlan>();
  // Each tag is made in a change of its own, and its text is read only after that change has
  // ended.
  const auto tagOf = [&](const Ref<Element>& e) {
    return changed([&] {
             return document->get_Create()->NewTag(plan, e, false, TagMode::TM_ADDBY_CATEGORY,
                                                   TagOrientation::Horizontal, {5, 5, 0});
           })
        ->get_TagText();
  };
  const Instance panel = changed([&] { return placeOf("Panel board", {}); });
  const Instance lamp = changed([&] { return placeOf("Ceiling lamp", {9, 0, 8}); });
  const Circuit circuit = changed([&] {
    panel->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String("P1"));
    const Circuit made = circuitOf({lamp});
    made->SelectPanel(panel);
    // The slot is one of the panel's, so the panel has to be selected first.
    made->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(3);
    return made;
  });
  EXPECT_EQ(tagOf(lamp), String("P1-3"));
  EXPECT_EQ(tagOf(panel), String("P1"));
  const auto wires = changed([&] { return circuit->NewWires(plan, WiringType::Chamfer); });
  // Stops the test if there is no wire, as the next line takes the first one without asking.
  ASSERT_EQ(wires->get_Size(), 1);
  EXPECT_EQ(tagOf(*wires->begin()), String("P1-3"));
}

// Each family numbers its connectors in its own way.
TEST_F(ElectricProjects, GoOnWithWhatReplacesTheirThings) {
  begin("imperial");
  const auto [panel, lamp] = changed([&] {
    return std::pair(placeOf("Panel board", {}), placeOf("Ceiling lamp", {9, 0, 8}));
  });
  const Circuit circuit = changed([&] {
    const Circuit made = circuitOf({lamp});
    made->SelectPanel(panel);
    return made;
  });
  const Ref<Wire> wire = *changed([&] { return circuit->NewWires(first<ViewPlan>(), WiringType::Arc); })->begin();
  // Both ends of the circuit are replaced in a single change. The instances stay the same and only
  // their types differ, so the circuit and the wire have to find their connectors again under
  // other numbers.
  changed([&] {
    lamp->set_Symbol(typeOf("Wall lamp"));
    panel->set_Symbol(typeOf("Switchboard"));
  });
  EXPECT_EQ(circuit->get_Elements()->get_Size(), 1);
  EXPECT_EQ(circuit->get_BaseEquipment(), panel);
  // The lamp's end must still be joined, which leaves the end towards the panel as the only unused
  // one. Had the change of type cut the lamp off, there would be more.
  EXPECT_EQ(wire->get_ConnectorManager()->get_UnusedConnectors()->get_Size(), 1) << "it leads from lamp to panel";
  EXPECT_GT(circuit->get_ApparentLoad(), 0);
  // The panel feeds just this circuit, so its total must equal the circuit's load after the
  // change, too.
  EXPECT_NEAR(panel->get_Parameter(QYN_ELEC_PANEL_TOTALLOAD_PARAM)->AsDouble(), circuit->get_ApparentLoad(), 1e-6);
}
