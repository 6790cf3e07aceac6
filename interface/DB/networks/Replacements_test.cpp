// Planned things make room for those of another maker: all that was joined to them is on its own connector as before.
#include <random>
#include "engine/templates/family.h"
#include "engine/units/volt.h"
#include "interface/Creation/FamilyItemFactory.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/connectors/DuctConnector.h"
#include "interface/DB/connectors/ElectricalConnector.h"
#include "interface/DB/connectors/PipeConnector.h"
#include "interface/DB/families/FamilyManager.h"
#include "interface/DB/groups/Group.h"
#include "interface/testing/fanFamily.h"
#include "interface/testing/networkModel.h"
#include "interface/testing/warnings.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using Electrical::ElectricalSystemType, Mechanical::DuctSystemType, Plumbing::PipeSystemType;
using enum BuiltInParameter;

// A test builds a machine or fitting as a family of its own, joins ducts, pipes or circuits to it,
// exchanges its type and compares. machine() makes such a family from a list of nozzles, and
// toldOf() writes down what is joined to an instance, so that two states can be compared as text.
// Chance comes from the one generator here, so the order of the draws is part of what a seed
// repeats.
struct Replacements : NetworkModel {
  std::mt19937 random{unsigned(std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 7)};
  struct Nozzle {  // on top of a small box, at x feet from the middle of the machine
    Domain domain;
    // A DuctSystemType or a PipeSystemType as a number, depending on the domain, and cast back in
    // machine(). For power it is not read.
    int carries;
    double x, load = 0;  // in VA
    double radius = 0;   // 0: the usual one
  };
  // From 0 to n - 1. n must be above 0, as it divides.
  int below(int n) { return int(random() % unsigned(n)); }

  // In that order: so they are numbered.
  Ref<FamilySymbol> machine(const std::vector<Nozzle>& nozzles, const std::string& name) {
    // The family is drawn in a document of its own, with its own transaction. This has to be
    // committed before the family is loaded into the model below.
    eng::ADocument& made = host.newDocument();
    const Ref<Document> family = Document::of(made);
    {
      eng::Transaction t(made, "New family");
      t.start();
      eng::addFamilyContent(made, BuiltInCategory::OST_MechanicalEquipment);
      made.edit(*eng::getOwnerFamily(made))->name = name;
      const auto draws = family->get_FamilyCreate();
      const auto ground = draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ()));
      for (const Nozzle& n : nozzles) {
        // A box one foot wide, whose top face carries the connector. Boxes whose x differ by 3
        // therefore stand apart.
        const auto square = profileOf({{n.x, -1, 0}, {n.x + 1, -1, 0}, {n.x + 1, 1, 0}, {n.x, 1, 0}});
        const auto top = FanFamily::faceOf(draws->NewExtrusion(true, square, ground, 1), {0, 0, 1});
        if (n.domain == Domain::DomainHvac) draws->NewDuctConnector(top, DuctSystemType(n.carries));
        else if (n.domain == Domain::DomainPiping) {
          const auto pipe = draws->NewPipeConnector(top, PipeSystemType(n.carries));
          if (n.radius > 0) pipe->get_Parameter(CONNECTOR_RADIUS)->Set(n.radius);
        } else
          draws->NewElectricalConnector(top, ElectricalSystemType::PowerCircuit)
              ->get_Parameter(QYN_ELEC_APPARENT_LOAD)
              ->Set(n.load * eng::kVolt);
      }
      // The loaded family needs at least one type, since its first symbol is what machine()
      // returns.
      family->get_FamilyManager()->NewType("A");
      EXPECT_EQ(t.commit(), TransactionStatus::Committed);
    }
    return changed([&] { return as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin()); });
  }
  static std::vector<Ref<Connector>> connectorsOf(const Ref<FamilyInstance>& e) {
    std::vector<Ref<Connector>> all;
    for (const Ref<Connector>& c : e->get_MEPModel()->get_ConnectorManager()->get_Connectors()) all.push_back(c);
    return all;
  }
  // What is joined to it, and each circuit with its load.
  std::string toldOf(const Ref<FamilyInstance>& e) const {
    std::vector<std::string> lines;
    for (const Ref<Connector>& c : connectorsOf(e)) {
      // A connector is told by its place, in hundredths of a foot, and not by its number. Numbers
      // follow the order of drawing, which differs between two makes of the same machine.
      const std::string place = std::to_string(std::lround(100 * c->get_Origin().get_X()));
      for (const eng::ConnectorId& to : eng::getJoined(e->native(), c->key()))
        lines.push_back(place + " joined to " + std::to_string(to.ownerId.get_IntegerValue()));
      const auto system = as<Electrical::ElectricalSystem>(c->get_MEPSystem());
      if (system)
        lines.push_back(place + " on " + std::to_string(system->get_Id().get_IntegerValue()) + " with " +
                        std::to_string(std::lround(system->get_ApparentLoad() / eng::kVolt)));
    }
    // Sorted, so that the order in which the connectors come leaves no trace in the text.
    std::sort(lines.begin(), lines.end());
    std::string all;
    for (const std::string& line : lines) all += line + "\n";
    return all;
  }
};

// Up to six connectors for air, water and power, drawn in any order, and perhaps some more.
TEST_F(Replacements, StayOnTheConnectorsThatCarryTheSame) {
  for (int round = 0, last = Vantrel::rounds(15); round < last; ++round) {
    SCOPED_TRACE(round);
    std::vector<Nozzle> nozzles;
    // Two to six nozzles, 3 feet apart. Each load is different, 100, 1100, 2100 and so on, so a
    // circuit that lands on the wrong connector shows by its load.
    for (int i = 0, count = 2 + below(5); i < count; ++i) {
      const DuctSystemType air[]{DuctSystemType::SupplyAir, DuctSystemType::ReturnAir, DuctSystemType::ExhaustAir};
      const PipeSystemType water[]{PipeSystemType::SupplyHydronic, PipeSystemType::ReturnHydronic,
                                   PipeSystemType::DomesticHotWater, PipeSystemType::DomesticColdWater};
      const int kind = below(3);
      if (kind == 0) nozzles.push_back({Domain::DomainHvac, int(air[below(3)]), 3.0 * i});
      else if (kind == 1) nozzles.push_back({Domain::DomainPiping, int(water[below(4)]), 3.0 * i});
      else nozzles.push_back({Domain::DomainElectrical, 0, 3.0 * i, 100.0 + 1000 * i});
    }
    std::vector<Nozzle> others = nozzles;
    // Up to two more that carry the same as one of the others, at -3 and -6 feet. What is carried
    // does not settle the choice then, and a circuit taken there would tell of a load of 5.
    for (int i = below(3); i > 0; --i) {
      Nozzle more = nozzles[std::size_t(below(int(nozzles.size())))];
      more.x = -3.0 * i, more.load = 5;
      others.push_back(more);
    }
    // The other make numbers its connectors in a different order.
    std::shuffle(others.begin(), others.end(), random);
    const auto planned = machine(nozzles, "Planned " + std::to_string(round)),
               bought = machine(others, "Bought " + std::to_string(round));
    // Each round has its own place, 100 feet on, as the machines of earlier rounds stay in the
    // model.
    const Ref<FamilyInstance> unit = changed([&] {
      const auto made = create->NewFamilyInstance({100.0 * round, 0, 0}, planned, level,
                                                  Structure::StructuralType::NonStructural);
      // Regenerated first, so that the connectors are read where the new instance stands.
      document->Regenerate();
      for (const Ref<Connector>& c : connectorsOf(made)) {
        const XYZ up = c->get_Origin() + XYZ(0, 0, 9);
        if (c->get_Domain() == Domain::DomainHvac) create->NewDuct(up, c, nullptr);
        else if (c->get_Domain() == Domain::DomainPiping) create->NewPipe(up, c, nullptr);
        else create->NewElectricalSystem(c, ElectricalSystemType::PowerCircuit);
      }
      return made;
    });
    // The text holds the ids of the pipes, ducts and circuits. Equal text later means that the
    // same ones are joined at the same places, not just as many.
    const std::string before = toldOf(unit);
    changed([&] { unit->set_Symbol(bought); });
    EXPECT_EQ(toldOf(unit), before);
    EXPECT_EQ(openJoints(), 0);
    changed([&] { unit->set_Symbol(planned); });
    EXPECT_EQ(toldOf(unit), before) << "back again";
  }
}

// The pipe keeps its size: a transition leads over to the wider neck.
// Its neck lies across the duct then, which was drawn as the neck lay.
TEST_F(Replacements, MayBeTurned) {
  eng::ADocument& made = host.newDocument();
  const Ref<Document> family = Document::of(made);
  {
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_MechanicalEquipment);
    const auto draws = family->get_FamilyCreate();
    const auto box = draws->NewExtrusion(true, profileOf({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}}),
                                         draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ())), 1);
    const auto neck = draws->NewDuctConnector(FanFamily::faceOf(box, {0, 0, 1}), DuctSystemType::SupplyAir);
    // The width makes the neck oblong, so a quarter turn puts it across the duct while a half turn
    // does not.
    neck->get_Parameter(CONNECTOR_WIDTH)->Set(1.5);
    family->get_FamilyManager()->NewType("Standard");
    t.commit();
  }
  const auto unit = changed([&] {
    const auto type = as<FamilySymbol>(*family->LoadFamily(document)->get_Symbols()->begin());
    const auto at = create->NewFamilyInstance({0, 0, 0}, type, level, Structure::StructuralType::NonStructural);
    // Turned by half a radian before the duct is drawn, so neither neck nor duct lies along an
    // axis.
    ElementTransformUtils::RotateElement(document, at->get_Id(), Line::get_Unbound({}, {0, 0, 1}), 0.5);
    document->Regenerate();
    const Ref<Connector> neck = of(at, Domain::DomainHvac);
    create->NewDuct(neck->get_Origin() + XYZ(0, 0, 9), neck, named<Mechanical::DuctType>("Rectangular duct"));
    return at;
  });
  // The machine itself is counted among the fittings, so 1 means that duct and neck fit directly.
  EXPECT_EQ(fittings().size(), 1u);
  // The first quarter turn puts the neck across and calls for a transition. The second makes it a
  // half turn in all, the neck fits again, and the transition has to go.
  for (const bool isAcross : {true, false}) {
    changed([&] {
      ElementTransformUtils::RotateElement(document, unit->get_Id(), Line::get_Unbound({}, {0, 0, 1}), std::acos(0));
    });
    EXPECT_EQ(fittings().size(), isAcross ? 2u : 1u) << "the machine, and perhaps a transition";
    EXPECT_EQ(openJoints(), 0);
  }
}

// The pipe is drawn at the narrow neck and takes its size from there. Going wide, narrow and wide
// again shows that the transition comes, is removed, and can come once more.
TEST_F(Replacements, MayHaveWiderNecks) {
  const auto type = [&](double radius, const char* name) {
    return machine({{Domain::DomainPiping, int(PipeSystemType::SupplyHydronic), 0, 0, radius}}, name);
  };
  const auto narrow = type(0.1, "Narrow"), wide = type(0.2, "Wide");
  const auto unit = changed([&] {
    const auto made = create->NewFamilyInstance({0, 0, 0}, narrow, level, Structure::StructuralType::NonStructural);
    document->Regenerate();
    const Ref<Connector> neck = connectorsOf(made)[0];
    create->NewPipe(neck->get_Origin() + XYZ(0, 0, 9), neck, nullptr);
    return made;
  });
  for (const bool isWide : {true, false, true}) {
    changed([&] { unit->set_Symbol(isWide ? wide : narrow); });
    EXPECT_EQ(fittings().size(), isWide ? 2u : 1u) << "the machine, and perhaps a transition";
    EXPECT_EQ(openJoints(), 0);
  }
}

// In a group that stands twice, and after saving and opening.
TEST_F(Replacements, HappenInAllPlacesOfAGroup) {
  const std::vector<Nozzle> nozzles{{Domain::DomainHvac, int(DuctSystemType::SupplyAir), 0},
                                    {Domain::DomainHvac, int(DuctSystemType::ReturnAir), 3},
                                    {Domain::DomainPiping, int(PipeSystemType::SupplyHydronic), 6},
                                    {Domain::DomainPiping, int(PipeSystemType::ReturnHydronic), 9}};
  // The same four nozzles at the same places, numbered differently.
  const auto planned = machine(nozzles, "Planned"),
             bought = machine({nozzles[3], nozzles[1], nozzles[0], nozzles[2]}, "Bought");
  const auto [unit, second] = changed([&] {
    const auto made = create->NewFamilyInstance({0, 0, 0}, planned, level, Structure::StructuralType::NonStructural);
    document->Regenerate();
    const auto members = New<ElementSet>();
    members->Insert(made);
    for (const Ref<Connector>& c : connectorsOf(made)) {
      const XYZ up = c->get_Origin() + XYZ(0, 0, 9);
      if (c->get_Domain() == Domain::DomainHvac) members->Insert(create->NewDuct(up, c, nullptr));
      else members->Insert(create->NewPipe(up, c, nullptr));
    }
    const auto group = create->NewGroup(members);
    // The second group is placed 100 feet from the point of the first, so the copy shares nothing
    // with it but the group type.
    const XYZ at = as<LocationPoint>(group->get_Location())->get_Point();
    return std::pair(made, create->PlaceGroup(at + XYZ(0, 100, 0), group->get_GroupType()));
  });
  EXPECT_EQ(openJoints(), 0);
  // One machine is changed, inside one group. The one in the other place must follow.
  changed([&, unit = unit] { unit->set_Symbol(bought); });
  // It reads the document through the fixture, so the second call looks at the one that was opened
  // again.
  const auto expectJoined = [&](const char* when) {
    EXPECT_EQ(openJoints(), 0) << when;
    int machines = 0;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilyInstance>()) {
      const auto made = as<FamilyInstance>(e);
      ++machines;
      EXPECT_EQ(made->get_Symbol()->get_Family()->get_Name(), String("Bought")) << when;
      for (const Ref<Connector>& c : connectorsOf(made)) EXPECT_TRUE(c->get_IsConnected()) << when;
    }
    // A transition would be a family instance as well. So the count of 2 and the name asked of
    // each also say that everything fits without one.
    EXPECT_EQ(machines, 2) << when;
  };
  expectJoined("replaced");
  // The process id keeps test runs side by side from writing to the same file.
  const std::string path = testing::TempDir() + "replaced" + std::to_string(getpid()) + ".tarsil";
  document->SaveAs(path);
  document->Close(false);
  document = application->OpenDocumentFile(path);
  std::filesystem::remove(path);
  expectJoined("opened");
}

// A cube with a pipe at some of its sides, in that order.
static Ref<FamilySymbol> fittingOf(Replacements& model, PartType part, const std::vector<XYZ>& sides,
                                   const char* name) {
  // The part type is set besides the shape, as it is what makes the cube a tee or a cross.
  eng::ADocument& made = model.host.newDocument();
  const Ref<Document> family = Document::of(made);
  {
    eng::Transaction t(made, "New family");
    t.start();
    eng::addFamilyContent(made, BuiltInCategory::OST_PipeFitting);
    made.edit(*eng::getOwnerFamily(made))->name = name;
    made.edit(*eng::getOwnerFamily(made))->partType = part;
    const auto draws = family->get_FamilyCreate();
    // Half an edge. The sketch lies at z = -0.6 and is drawn up by 1.2, so the middle of the cube
    // is the origin and each connector is 0.6 from it.
    const double a = 0.6;
    const auto cube = draws->NewExtrusion(true, profileOf({{-a, -a, -a}, {a, -a, -a}, {a, a, -a}, {-a, a, -a}}),
                                          draws->NewSketchPlane(New<Plane>(XYZ(0, 0, 1), XYZ(0, 0, -a))), 2 * a);
    for (const XYZ& side : sides)
      draws->NewPipeConnector(FanFamily::faceOf(cube, side), PipeSystemType::Fitting)
          ->get_Parameter(CONNECTOR_RADIUS)
          ->Set(0.25);
    family->get_FamilyManager()->NewType("A");
    EXPECT_EQ(t.commit(), TransactionStatus::Committed);
  }
  return model.changed([&] { return as<FamilySymbol>(*family->LoadFamily(model.document)->get_Symbols()->begin()); });
}

// Some makers begin with the branch.
TEST_F(Replacements, LetTeesAndCrossesOfOtherMakesJoinWhatTheyJoined) {
  const XYZ east(1, 0, 0), west(-1, 0, 0), north(0, 1, 0), south(0, -1, 0);
  // In the second tee the branch is the one to the east, between south and north. To fit, it must
  // be turned a quarter to the left: south comes to the east, north to the west, and the branch to
  // the north, where the pipe is.
  const auto tee = fittingOf(*this, PartType::Tee, {north, west, east}, "Another tee"),
             turned = fittingOf(*this, PartType::Tee, {south, east, north}, "A tee that lies across"),
             cross = fittingOf(*this, PartType::Cross, {north, east, south, west}, "Another cross");
  double y = 0;
  for (const auto& [type, isCross] : {std::pair(tee, false), std::pair(turned, false), std::pair(cross, true)}) {
    const XYZ o(500, y += 50, 9);
    std::vector<Ref<MEPCurve>> pipes;
    const auto fitting = changed([&, isCross = isCross] {
      // West and east come first, as they are the run, then the branch to the north. A tee leaves
      // out the south, the one way with a negative y.
      for (const XYZ& way : {west, east, north, south})
        if (isCross || !(way.get_Y() < 0)) pipes.push_back(pipe(o + way * 2, o + way * 10));
      return isCross ? create->NewCrossFitting(end(pipes[0], 0), end(pipes[1], 0), end(pipes[2], 0), end(pipes[3], 0))
                     : create->NewTeeFitting(end(pipes[0], 0), end(pipes[1], 0), end(pipes[2], 0));
    });
    changed([&, type = type] { fitting->set_Symbol(type); });
    EXPECT_EQ(openJoints(), 0) << std::string(type->get_Family()->get_Name());
    for (const auto& p : pipes) {
      // The near ends are drawn up to the new connectors, 0.6 from the middle, while the far ends
      // stay at 10. So the pipes change their length and are not moved.
      EXPECT_NEAR(at(p, 0).DistanceTo(o), 0.6, 1e-6);
      EXPECT_NEAR(at(p, 1).DistanceTo(o), 10, 1e-6);
      EXPECT_TRUE(end(p, 0)->get_IsConnected());
    }
  }
}
