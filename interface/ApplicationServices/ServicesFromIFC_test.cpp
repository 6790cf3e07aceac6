// Ducts, pipes and lamps of IFC files are joined as there, and belong to the same systems and circuits.
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/families/FamilyInstance.h"
#include "engine/networks/insulation.h"
#include "engine/networks/runs.h"
#include "engine/networks/systems.h"
#include "engine/networks/trays.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/exchange/ExportOptions.h"
#include "interface/DB/ifcexchange/writtenIfc.h"
#include "interface/DB/networks/CableTray.h"
#include "interface/DB/networks/DuctInsulation.h"
#include "interface/testing/electricFamily.h"
#include "interface/testing/ifcRounds.h"
#include "interface/testing/networkModel.h"
#include "interface/testing/retoldIfc.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;

// Takes ducts, circuits, cable trays and pipes through IFC files and checks what they are
// afterwards. A test changes the model, exports it and opens the export as the new document, or
// begins with a file written by hand. The helpers read whatever document is current when they are
// called, so a count taken before the export can be held against the same call after it. Pointers
// to elements belong to the document they came from and have to be gathered again once it is
// replaced. The folder is made before a test and removed after it.
struct ServicesFromIFC : NetworkModel {
  // The process number keeps test programs that run side by side out of each other's files. The
  // field is set before the constructor's body runs, which needs it to make the folder.
  const std::string folder = testing::TempDir() + "services" + std::to_string(getpid()) + "/";
  ServicesFromIFC() { std::filesystem::create_directories(folder); }
  ~ServicesFromIFC() { std::filesystem::remove_all(folder); }

  // The filter by class is what the static_cast relies on. The order is that in which the elements
  // are visited, and some tests pick from it by index.
  template<class E> std::vector<const E*> all() const {
    std::vector<const E*> found;
    document->native().elements().each(eng::classOf<E>(),
                                       [&](const eng::Element& e) { found.push_back(static_cast<const E*>(&e)); });
    return found;
  }
  // An element that owns no connectors adds nothing, and neither does an open end. Two joints
  // therefore count as 4.
  int countJoints() const {  // each from both sides
    int count = 0;
    document->native().elements().each([&](const eng::Element& e) {
      if (const auto* owner = eng::ConnectorOwner::find(e))
        for (const eng::Connector& c : owner->getConnectors()) count += int(eng::getJoined(e, c.number).size());
    });
    return count;
  }
};

TEST_F(ServicesFromIFC, AreLinedAsBefore) {
  changed([&] {
    double y = 0;
    // One duct of each shape, 10 apart in y so that they do not touch.
    for (const char* const type : {"Round duct", "Rectangular duct", "Oval duct"}) {
      const auto lined = duct({0, y, 8}, {20, y, 8}, type);
      y += 10;
      const ElementId lining = first<Mechanical::DuctLiningType>()->get_Id(),
                      wool = first<Mechanical::DuctInsulationType>()->get_Id();
      Mechanical::DuctLining::Create(document, lined->get_Id(), lining, 0.05);
      Mechanical::DuctInsulation::Create(document, lined->get_Id(), wool, 0.1);
    }
  });
  EXPECT_TRUE(document->Export(folder, "lined", New<IFCExportOptions>()));
  document = application->OpenIFCDocument(folder + "lined.ifc");
  // Asserted, because the loop over the linings would check nothing if there were none.
  ASSERT_EQ(all<eng::QynDuctLining>().size(), 3);
  EXPECT_EQ(all<eng::QynDuctInsulation>().size(), 3);
  for (const eng::QynDuctLining* lining : all<eng::QynDuctLining>()) EXPECT_NEAR(lining->thickness, 0.05, 1e-6);
}

TEST_F(ServicesFromIFC, AreNetworksAndCircuitsAgain) {
  const auto lamp = loadElectricFamily(host, document, {});
  const auto board = loadElectricFamily(host, document, {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208});
  const auto machine = loadElectricFamily(host, document, {"Machine", BuiltInCategory::OST_ElectricalFixtures, 3, 208});
  using enum BuiltInParameter;
  changed([&] {  // a fan blows around a corner to an outlet, and past another one
    const auto fan = put("Duct fan", {0, 0, 9}), outlet = put("Supply diffuser", {30, 20, 8});
    const Ref<Connector> from = of(fan, Domain::DomainHvac), to = of(outlet, Domain::DomainHvac);
    // The duct has to leave the fan along the axis of its connector, so the corner is found from
    // there and not from fixed coordinates.
    const XYZ start = from->get_Origin(), way = from->get_CoordinateSystem()->get_BasisZ();
    const XYZ corner = start + way * 20;
    const auto main = create->NewDuct(corner, from, nullptr);
    // (-y, x) is the direction turned by a quarter in plan: (0, 1) becomes (-1, 0). The elbow thus
    // has a right angle to fill.
    const auto next = create->NewDuct(corner, corner + XYZ(-way.get_Y(), way.get_X(), 0) * 15, nullptr);
    // Both ducts need the size of the fan's connector where the elbow joins them.
    end(next, 0)->set_Radius(from->get_Radius());
    // Which end of the first duct lies at the corner is found by its position, since it was drawn
    // from a connector. The second was drawn from the corner, so its end 0 lies there.
    create->NewElbowFitting(end(main, 1)->get_Origin().IsAlmostEqualTo(corner) ? end(main, 1) : end(main, 0),
                            end(next, 0));
    // Only the first duct is wrapped, hence the single insulation expected after reopening.
    Mechanical::DuctInsulation::Create(document, main->get_Id(), first<Mechanical::DuctInsulationType>()->get_Id(),
                                       0.1);
    const auto served = New<ConnectorSet>();
    served->Insert(to);
    // The fan's connector makes it the base equipment and the outlet is the one member. The name
    // is how the system is found again below.
    create->NewMechanicalSystem(from, served, Mechanical::DuctSystemType::SupplyAir)->set_Name("Kitchen air");
  });
  changed([&] {
    const auto place = [&](const Ref<FamilySymbol>& type, const XYZ& at, double load) {
      const auto made = create->NewFamilyInstance(at, type, level, Structure::StructuralType::NonStructural);
      // A load of 0 leaves the parameter as the family has it, which is meant for the board and
      // the machine.
      if (load > 0) made->get_Parameter(String("Load"))->Set(load * eng::kVolt);
      return made;
    };
    const auto panel = place(board, {0, 50, 0}, 0);
    panel->get_Parameter(QYN_ELEC_PANEL_NAME)->Set(String("P1"));
    const auto lamps = New<ElementSet>();
    // Dividing by 60 sets the lamps apart, at x = 10 and x = 15. Their loads add up to the 1500
    // expected at the end.
    for (const double load : {600.0, 900.0}) lamps->Insert(place(lamp, {load / 60, 60, 0}, load));
    const auto circuit = create->NewElectricalSystem(lamps, Electrical::ElectricalSystemType::PowerCircuit);
    circuit->SelectPanel(panel);
    circuit->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(5);
    const auto machines = New<ElementSet>();
    machines->Insert(place(machine, {20, 60, 0}, 0));
    // The circuit is made with a machine on it, gets its panel, slot and rating, and loses the
    // machine last. What remains is a spare that still holds its place on the panel.
    const auto spare = create->NewElectricalSystem(machines, Electrical::ElectricalSystemType::PowerCircuit);
    spare->SelectPanel(panel);
    spare->get_Parameter(QYN_ELEC_CIRCUIT_START_SLOT)->Set(8);
    spare->set_Rating(63);
    spare->RemoveFromCircuit(machines);
  });
  const int joints = countJoints();
  // A function and not a number, as it is asked again of the reopened document.
  const auto flowOf = [&] { return all<eng::QynHvacSystem>().back()->getMembers().size(); };
  const std::size_t flows = flowOf();
  // Each change is a failure of its own, so one run shows all that were found.
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;

  EXPECT_TRUE(document->Export(folder, "services", New<IFCExportOptions>()));
  // Refers into the document that was exported, so it has to be used before that one is replaced
  // below.
  const eng::Run& insulated = document->native().at<eng::Run>(all<eng::QynDuctInsulation>().at(0)->hostElementId);
  // A shell of thickness t around a duct of width d has the section pi * t * (d + t). With d = 1
  // and t = 0.1 that is pi * (0.6 * 0.6 - 0.5 * 0.5) = pi * 0.11. The model measures in feet and
  // the file in metres, hence 0.3048 three times.
  EXPECT_NEAR(WrittenIfc::read(folder + "services.ifc").all("IFCCOVERING").at(0).volume,
              eng::geo::kPi * 0.1 * (insulated.width + 0.1) * insulated.line->length() * 0.3048 * 0.3048 * 0.3048, 1e-3)
      << "nothing of the duct itself";
  document = application->OpenIFCDocument(folder + "services.ifc");
  EXPECT_EQ(all<eng::QynDuctCurve>().size(), 2);
  ASSERT_EQ(all<eng::QynDuctInsulation>().size(), 1) << "goes with its duct";
  EXPECT_NEAR(all<eng::QynDuctInsulation>()[0]->thickness, 0.1, 1e-6);
  EXPECT_EQ(countJoints(), joints);
  EXPECT_EQ(openJoints(), 0);
  EXPECT_EQ(flowOf(), flows);
  // Counted, because the checks inside the loop would be passed over in silence if no system had
  // the name.
  int found = 0;
  for (const auto* system : all<eng::QynHvacSystem>())
    if (system->name == "Kitchen air") {
      ++found;
      EXPECT_EQ(system->getClassification(), eng::MEPSystemClassification::SupplyAir);
      ASSERT_TRUE(system->getBaseEquipment());
      EXPECT_EQ(system->getBaseEquipment()->getCategoryId(), BuiltInCategory::OST_MechanicalEquipment);
      // The outlet alone: the fan is the base equipment and does not count as a member.
      EXPECT_EQ(system->getMembers().size(), 1);
    }
  EXPECT_EQ(found, 1);
  for (const auto* fitting : all<eng::FamilyInstance>())
    if (fitting->getCategoryId() == BuiltInCategory::OST_DuctFitting) {
      EXPECT_FALSE(fitting->boundParameters->empty()) << "it takes other sizes, as that of the library";
    }
  changed([&] {  // what is joined follows
    // Joints that were only drawn end to end would come apart here. That none is open afterwards
    // shows that they are joints again.
    ElementTransformUtils::MoveElement(document, all<eng::QynDuctCurve>()[1]->id(), XYZ(0.5, 0.5, 0));
  });
  EXPECT_EQ(openJoints(), 0);
  const auto circuits = all<eng::QynElectricalSystem>();
  ASSERT_EQ(circuits.size(), 2);
  EXPECT_EQ(circuits[0]->getPanelName(), "P1");
  EXPECT_EQ(circuits[0]->getNumber(), "5");
  EXPECT_EQ(circuits[0]->getMemberOwners().size(), 2);
  // 600 and 900 of the two lamps.
  EXPECT_NEAR(circuits[0]->getLoads().getTotal().apparent, 1500 * eng::kVolt, 1e-6);
  EXPECT_EQ(circuits[1]->getCircuitType(), Electrical::CircuitType::Spare);
  // The machine's circuit takes three slots on one side of the panel, from 8 in steps of two. The
  // lamps' circuit takes one and is plainly "5".
  EXPECT_EQ(circuits[1]->getNumber(), "8,10,12");
  EXPECT_EQ(circuits[1]->rating, 63);
}

// Level, upright and aslant.
TEST_F(ServicesFromIFC, GoOnToLeadFromShapeToShape) {
  changed([&] {
    double x = 0;
    // The directions have length 1, so the factors below are lengths: two ducts of 8 with a gap of
    // 2 between them, 18 in all. Steps of 20 in x keep one pair clear of the next.
    for (const XYZ& way : {XYZ(0.8, 0.6, 0), XYZ(0, 0, 1), XYZ(0.6, 0, 0.8), XYZ(0, 0.6, -0.8)})
      for (const auto& [one, other] : {std::pair("Rectangular duct", "Round duct"),
                                       {"Round duct", "Rectangular duct"},
                                       {"Oval duct", "Round duct"}}) {
        const XYZ start(x += 20, 500, 30);
        // End 1 of the first duct and end 0 of the second face each other across the gap.
        create->NewTransitionFitting(end(duct(start, start + way * 8, one), 1),
                                     end(duct(start + way * 10, start + way * 18, other), 0));
      }
  });
  changed([&] { end(duct({0, 400, 30}, {9, 400, 30}, "Oval duct"), 0)->set_Width(1.325); });  // nearly round
  const std::size_t fittings = all<eng::FamilyInstance>().size();
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
  EXPECT_TRUE(document->Export(folder, "shapes", New<IFCExportOptions>()));
  document = application->OpenIFCDocument(folder + "shapes.ifc");
  EXPECT_EQ(all<eng::FamilyInstance>().size(), fittings);
  // Two ducts to each transition, and the single oval one that has no fitting.
  EXPECT_EQ(all<eng::QynDuctCurve>().size(), 2 * fittings + 1);
  for (const auto* fitting : all<eng::FamilyInstance>())
    EXPECT_FALSE(fitting->boundParameters->empty()) << fitting->getName() << " takes no other sizes any more";
}

// The rungs of ladders are counted from one end, whichever of their ports comes first in the file.
TEST_F(ServicesFromIFC, AreLadders) {
  changed([&] {
    for (int i = 0; i < 8; ++i) {
      // Directions from 0 to 2.8 radians and lengths from 2.3 to 3, so that neither a particular
      // direction nor a particular length makes the rungs come out right.
      const XYZ start(0, 3 * i, 9), way(std::cos(0.4 * i), std::sin(0.4 * i), 0);
      Electrical::CableTray::Create(document, named<Electrical::CableTrayType>("Ladder tray")->get_Id(), start,
                                    start + way * (2.3 + 0.1 * i), level->get_Id());
    }
  });
  EXPECT_TRUE(document->Export(folder, "ladders", New<IFCExportOptions>()));
  for (const std::string& change : changedWhenRetold(application, folder + "ladders.ifc", 2)) ADD_FAILURE() << change;
  document = application->OpenIFCDocument(folder + "ladders.ifc");
  EXPECT_EQ(all<eng::CableTray>().size(), 8u);
}

// As other programs write them: hollow, with ports that say nothing but where they are, and systems known by their
// names alone.
TEST_F(ServicesFromIFC, OfOthersAreRead) {
  std::ofstream out(folder + "others.ifc");
  // #4 turns the axis of a body to x, so the ring #10 drawn out by 3 becomes a pipe that lies
  // along x. #13 is a block of 0.3 by 0.3 by 0.2 that stands upright. The types #14 and #15 tell
  // that the segments are pipes and the terminal is a sink.
  out << "ISO-10303-21;\nHEADER;\nFILE_SCHEMA(('IFC2X3'));\nENDSEC;\nDATA;\n"
         "#1=IFCDIRECTION((1.,0.,0.)); #2=IFCDIRECTION((0.,0.,1.)); #3=IFCCARTESIANPOINT((0.,0.,0.));\n"
         "#4=IFCAXIS2PLACEMENT3D(#3,#1,#2); #5=IFCAXIS2PLACEMENT2D(#3,$); #6=IFCAXIS2PLACEMENT3D(#3,$,$);\n"
         "#10=IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,#5,0.1,0.002);\n"
         "#11=IFCEXTRUDEDAREASOLID(#10,#4,#2,3.);\n"
         "#12=IFCRECTANGLEPROFILEDEF(.AREA.,$,#5,0.3,0.3); #13=IFCEXTRUDEDAREASOLID(#12,#6,#2,0.2);\n"
         "#14=IFCPIPESEGMENTTYPE('0000000000000000000014',$,'Cast iron',$,$,$,$,$,$,.RIGIDSEGMENT.);\n"
         "#15=IFCSANITARYTERMINALTYPE('0000000000000000000015',$,'Sink:Small',$,$,$,$,$,$,.SINK.);\n";
  // Takes the numbers n to n + 6. The product itself is n + 5, which is why 105, 115 and 125 are
  // named further down.
  const auto product = [&](int n, const char* entity, double x, double z, int item, int type) {
    const auto id = [&](int more) { return "#" + std::to_string(n + more); };
    const auto guid = [&](int more) {
      char text[30];
      // An IFC id has 22 characters, here the record's own number with zeros before it, so no two
      // are alike.
      std::snprintf(text, sizeof text, "'%022d'", n + more);
      return std::string(text);
    };
    out << id(0) << "=IFCCARTESIANPOINT((" << x << ","
        << "2.," << z << ")); " << id(1) << "=IFCAXIS2PLACEMENT3D(" << id(0) << ",$,$); " << id(2)
        << "=IFCLOCALPLACEMENT($," << id(1) << ");\n"
        << id(3) << "=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#" << item << ")); " << id(4)
        << "=IFCPRODUCTDEFINITIONSHAPE($,$,(" << id(3) << "));\n"
        << id(5) << "=" << entity << "(" << guid(5) << ",$,'" << n << "',$,$," << id(2) << "," << id(4) << ",$);\n"
        << id(6) << "=IFCRELDEFINESBYTYPE(" << guid(6) << ",$,$,$,(" << id(5) << "),#" << type << ");\n";
  };
  // Takes the numbers n to n + 4, the port being n + 3. The ids come to 22 characters only while
  // the number has two digits, as it has for n from 20 to 70.
  const auto port = [&](int n, int of, double x) {
    out << "#" << n << "=IFCCARTESIANPOINT((" << x << ",2.,1.)); #" << n + 1 << "=IFCAXIS2PLACEMENT3D(#" << n
        << ",$,$); #" << n + 2 << "=IFCLOCALPLACEMENT($,#" << n + 1 << ");\n#" << n + 3
        << "=IFCDISTRIBUTIONPORT('00000000000000000000" << n + 3 << "',$,$,$,$,#" << n + 2 << ",$,.SOURCEANDSINK.); #"
        << n + 4 << "=IFCRELCONNECTSPORTTOELEMENT('00000000000000000000" << n + 4 << "',$,$,$,#" << n + 3 << ",#" << of
        << ");\n";
  };
  // The pipes reach from x = 1 to 4 and from 4 to 7. The sink is 0.3 wide around 7.15, so its side
  // is at 7, and its middle is at the height 0.9 + 0.1 = 1 of the pipes.
  product(100, "IFCFLOWSEGMENT", 1, 1, 11, 14);
  product(110, "IFCFLOWSEGMENT", 4, 1, 11, 14);
  product(120, "IFCFLOWTERMINAL", 7.15, 0.9, 13, 15);
  out << std::fixed;
  // These become the ports 23, 33, 43, 53 and 63. Below, 33 is connected with 43 and 53 with 63,
  // while 23 stays open.
  const std::pair<int, double> ends[]{{105, 1}, {105, 4}, {115, 4}, {115, 7}, {125, 7}};
  int n = 20;
  for (const auto& [of, x] : ends) port(n, of, x), n += 10;
  port(n, 105, 2.5);  // nothing branches off there
  out << "#200=IFCRELCONNECTSPORTS('0000000000000000000200',$,$,$,#33,#43,$);\n"
         "#201=IFCRELCONNECTSPORTS('0000000000000000000201',$,$,$,#53,#63,$);\n"
         "#202=IFCSYSTEM('0000000000000000000202',$,'Waste water 3',$,$);\n"
         "#203=IFCRELASSIGNSTOGROUP('0000000000000000000203',$,$,$,(#105,#115,#125),$,#202);\n"
         "ENDSEC;\nEND-ISO-10303-21;\n";
  // Closed before it is opened for reading, or its last lines might still wait in the buffer.
  out.close();
  document = application->OpenIFCDocument(folder + "others.ifc");
  const auto pipes = all<eng::QynPipeCurve>();
  ASSERT_EQ(pipes.size(), 2);
  for (const eng::QynPipeCurve* pipe : pipes) {
    // Twice the outer radius of 0.1; the thickness of the wall lies within it.
    EXPECT_NEAR(pipe->getOuterProfile().width * 0.3048, 0.2, 1e-6);
    EXPECT_NEAR(pipe->line->length() * 0.3048, 3, 1e-6);
    EXPECT_EQ(pipe->getType()->name, "Cast iron");
    const eng::QynSystem* system = eng::findSystemOf(*pipe);
    ASSERT_TRUE(system);
    EXPECT_EQ(system->name, "Waste water 3");
    EXPECT_EQ(system->getClassification(), eng::MEPSystemClassification::Sanitary);
  }
  // Two connections, each counted from both sides.
  EXPECT_EQ(countJoints(), 4);
  EXPECT_EQ(openJoints(), 0);
  EXPECT_TRUE(std::ranges::any_of(host.journal, [](const auto& line) {
    return line.find("1 IfcDistributionPort left out. What it belongs to has no connector there.") != line.npos;
  }));
  for (const std::string& change : changedInRounds(application, document)) ADD_FAILURE() << change;
  EXPECT_TRUE(document->Export(folder, "again", New<IFCExportOptions>()));
  // The ring holds about 0.0037 cubic metres. A solid pipe would have 0.094, far beyond the
  // tolerance.
  for (const auto& pipe : WrittenIfc::read(folder + "again.ifc").all("IFCFLOWSEGMENT"))
    EXPECT_NEAR(pipe.volume, eng::geo::kPi * (0.1 * 0.1 - 0.098 * 0.098) * 3, 1e-4) << "it is hollow, as it was";
}
