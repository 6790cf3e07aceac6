// A small clinic with air, water and power, changed at random: whatever is done to it, each number that follows is that
// of the same model opened anew. SEED=n makes another history, ROUNDS=n one that is n times as long.
#include <random>
#include "engine/circuits/QynElectricalSystem.h"
#include "engine/documentFile/DocumentFile.h"
#include "engine/networks/Run.h"
#include "engine/phases/ProjectPhase.h"
#include "interface/DB/circuits/ElectricalSystem.h"
#include "interface/DB/rooms/Space.h"
#include "interface/DB/rooms/Zone.h"
#include "interface/networkModel.h"
#include "runtime/rounds.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using namespace Vantrel::Tarsil::Exceptions;
using Electrical::ElectricalSystem, Electrical::ElectricalSystemType;
using eng::Domain;
using Mechanical::Duct, Mechanical::DuctSystemType;
using Thing = Ref<FamilyInstance>;
using enum BuiltInParameter;

// Builds three storeys in one model, edits them at random, and after each step compares the live
// model's numbers with those of a second document read from its image. Steps look up their targets
// by type or category when they run, so they hold no references to elements that an earlier step
// deleted.
struct Clinic : NetworkModel {
  static constexpr double kStorey = 9;  // spaces are 10 feet high at first
  static constexpr int kStoreys = 3;
  // The standard fixes the sequence of mt19937, and every choice goes through pick(), so equal
  // seeds make equal choices as long as the order of the calls stays the same.
  std::mt19937 random{unsigned(std::getenv("SEED") ? std::atoi(std::getenv("SEED")) : 3)};
  std::vector<Thing> boards;

  // Gives 0 to n - 1. n must be above zero, as a remainder by zero is undefined.
  int pick(int n) { return int(random() % unsigned(n)); }
  // Looks for a type of the family in the document and loads the family only if there is none, so
  // later calls reuse what is loaded. The search runs again after loading, because the load yields
  // a family and not a type; it gives null if there is still none.
  Ref<FamilySymbol> typeOf(const char* family) {
    const auto find = [&]() -> Ref<FamilySymbol> {
      for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<FamilySymbol>())
        if (const auto type = as<FamilySymbol>(e); type->get_Family()->get_Name() == String(family)) return type;
      return nullptr;
    };
    if (const auto known = find()) return known;
    Ref<Family> loaded;
    document->LoadFamily(family, loaded);
    return find();
  }
  // The height counts from the level: with a level at 9 and above at 7, the instance stands at z =
  // 16. The model is regenerated before returning, so callers can go on to read the connectors of
  // what was placed.
  Thing place(const char* family, const Ref<Level>& on, double x, double y, double above) {
    const auto made = create->NewFamilyInstance({x, y, on->get_Elevation() + above}, typeOf(family), on,
                                                Structure::StructuralType::NonStructural);
    document->Regenerate();
    return made;
  }
  // Keeps the engine's order, on which callers rely when they take a connector by index. An
  // element that owns no connectors gives an empty list.
  static std::vector<Ref<Connector>> connectorsOf(const Ref<Element>& e) {
    std::vector<Ref<Connector>> all;
    if (const auto* owner = eng::ConnectorOwner::find(e->native()))
      for (const eng::Connector& c : owner->getConnectors()) all.push_back(New<Connector>(e, c.number));
    return all;
  }
  // Finds the first connector of that domain and system type, or null. The domain is tested first,
  // so that the system type is asked only of connectors in the wanted domain. T decides at compile
  // time whether the duct or the pipe type is compared.
  template<class T> static Ref<Connector> thatCarries(const Thing& e, T type, Domain domain) {
    for (const auto& c : connectorsOf(e)) {
      if (c->get_Domain() != domain) continue;
      if constexpr (std::is_same_v<T, DuctSystemType>) {
        if (c->get_DuctSystemType() == type) return c;
      } else if (c->get_PipeSystemType() == type) return c;
    }
    return nullptr;
  }
  static Ref<ConnectorSet> setOf(const std::vector<Ref<Connector>>& all) {
    const auto set = New<ConnectorSet>();
    for (const auto& c : all) set->Insert(c);
    return set;
  }
  Ref<ElectricalSystem> circuitOf(const std::vector<Thing>& things) {
    const auto set = New<ElementSet>();
    for (const Thing& e : things) set->Insert(e);
    return create->NewElectricalSystem(set, ElectricalSystemType::PowerCircuit);
  }

  // --- what stands on each storey

  void ventilate(const Ref<Level>& on) {
    const double z = on->get_Elevation();
    const Thing fan = place("Duct fan", on, -5, 10, 7);
    // The family's order of the two air connectors is not relied on: if the first one takes air
    // in, they are swapped, so that blows starts the supply main and draws is fed by the handler.
    auto blows = connectorsOf(fan)[1], draws = connectorsOf(fan)[2];
    if (blows->get_AssignedFlowDirection() == FlowDirectionType::In) std::swap(blows, draws);
    const XYZ from = blows->get_Origin(), middle(20, 10, from.get_Z());
    // All three ducts are given the middle point first, so their ends 0 meet there and the tee can
    // join them.
    const auto west = create->NewDuct(middle, blows, nullptr),
               east = duct(middle, {38, 10, from.get_Z()}, "Round duct"),
               north = duct(middle, {20, 18, from.get_Z()}, "Round duct");
    create->NewTeeFitting(end(west, 0), end(east, 0), end(north, 0));
    std::vector<Ref<Connector>> necks;
    // The tee stands at x = 20, so the outlets at 6 and 14 tap the west duct and those at 26 and
    // 34 the east one.
    for (const double x : {6.0, 14.0, 26.0, 34.0}) {
      const Thing outlet = place("Supply diffuser", on, x, 10, 5);
      necks.push_back(of(outlet, Domain::DomainHvac));
      const auto drop = create->NewDuct(XYZ(x, 10, z + 7), necks.back(), nullptr);
      create->NewTakeoffFitting(end(drop, 0), x < 20 ? west : east);
    }
    const Thing last = place("Supply diffuser", on, 20, 18, 5);
    necks.push_back(of(last, Domain::DomainHvac));
    // The fifth outlet stands where the north duct ends, and is joined straight to its end 1,
    // without a drop or a takeoff.
    eng::join(last->native(), necks.back()->key(), north->native(), 1);
    create->NewMechanicalSystem(blows, setOf(necks), DuctSystemType::SupplyAir);
    const Thing handler = place("Air handler", on, -15, 10, 0);  // the fan passes on what it gives
    const auto source = thatCarries(handler, DuctSystemType::SupplyAir, Domain::DomainHvac);
    const auto supply = create->NewDuct(XYZ(-13, 10, from.get_Z()), draws, nullptr);
    eng::join(handler->native(), source->key(), supply->native(), 0);
    // The handler's system has the fan's intake as its only member, while the five outlets belong
    // to the fan's own system. Flow thus has to be carried across two systems.
    create->NewMechanicalSystem(source, setOf({draws}), DuctSystemType::SupplyAir);
    place("Return diffuser", on, 10, 4, 0.4);
    place("Return diffuser", on, 30, 4, 0.4);
  }
  void bringWater(const Ref<Level>& on) {
    using enum Plumbing::PipeSystemType;
    const double z = on->get_Elevation() + 1;
    const Thing heater = place("Water heater", on, -5, 17, 0);
    const auto hot = pipe({0, 18, z}, {40, 18, z}), cold = pipe({0, 19, z}, {40, 19, z}),
               waste = pipe({0, 17, z}, {40, 17, z}, 1);
    // Adds a tap to the main and joins the fixture to the key it returns. The cast to Run is
    // unchecked, so main must be a pipe run.
    const auto draw = [&](const Ref<Plumbing::Pipe>& main, const Ref<Connector>& c) {
      eng::join(main->native(), document->native().edit(static_cast<const eng::Run&>(main->native()))->addTap(),
                c->get_Owner()->native(), c->key());
    };
    std::vector<Ref<Connector>> warm, fresh, used;
    for (int i = 0; i < 5; ++i) {
      // Even i gives a wash basin and odd i a bath, at x = 4, 11, 18, 25 and 32.
      const Thing basin = place(i % 2 ? "Bath" : "Wash basin", on, 4 + 7 * i, 18, 0);
      warm.push_back(thatCarries(basin, DomesticHotWater, Domain::DomainPiping));
      fresh.push_back(thatCarries(basin, DomesticColdWater, Domain::DomainPiping));
      used.push_back(thatCarries(basin, Sanitary, Domain::DomainPiping));
      draw(hot, warm.back()), draw(cold, fresh.back()), draw(waste, used.back());
    }
    const auto out = thatCarries(heater, DomesticHotWater, Domain::DomainPiping),
               in = thatCarries(heater, DomesticColdWater, Domain::DomainPiping);
    // Hot water leaves the heater into end 0 of its main; the heater's cold inlet hangs on end 1
    // of the cold main, beyond the fixtures.
    eng::join(heater->native(), out->key(), hot->native(), 0);
    eng::join(heater->native(), in->key(), cold->native(), 1);
    create->NewPipingSystem(out, setOf(warm), DomesticHotWater);
    create->NewPipingSystem(nullptr, setOf(used), Sanitary);
    // The heater draws cold water too, so its inlet must be in the list before the system is made:
    // five fixtures and the heater, six members.
    fresh.push_back(in);
    create->NewPipingSystem(nullptr, setOf(fresh), DomesticColdWater);
  }
  void light(const Ref<Level>& on) {
    boards.push_back(place("Panel board", on, -3, 2, 0));
    // One circuit of three lamps for each side of the middle wall: x = 5, 10, 15 and x = 25, 30,
    // 35.
    for (const double x : {5.0, 25.0}) {
      std::vector<Thing> lamps;
      for (int i = 0; i < 3; ++i) lamps.push_back(place("Ceiling lamp", on, x + 5 * i, 8, 8));
      circuitOf(lamps)->SelectPanel(boards.back());
    }
    circuitOf({place("Socket", on, 10, 0.7, 1)})->SelectPanel(boards.back());
    // Boards above the first storey are themselves a load on the first board, so a change upstairs
    // also counts in the numbers below. This needs the storeys to be built from the bottom up.
    if (boards.size() > 1) circuitOf({boards.back()})->SelectPanel(boards[0]);
  }
  void build() {
    const auto walls = first<WallType>();
    for (int storey = 0; storey < kStoreys; ++storey) {
      const Ref<Level> on = storey == 0 ? level : create->NewLevel(kStorey * storey);
      // The remainder in the loop closes the outline: the wall from corner 3 runs back to corner
      // 0.
      const XYZ corners[]{{0, 0, 0}, {0, 20, 0}, {40, 20, 0}, {40, 0, 0}};
      for (int i = 0; i < 4; ++i)
        create->NewWall(Line::get_Bound(corners[i], corners[(i + 1) % 4]), walls, on, 8.5, 0, false, false);
      create->NewWall(Line::get_Bound({20, 0, 0}, {20, 20, 0}), walls, on, 8.5, 0, false, false);
      document->Regenerate();
      // The wall at x = 20 halves the 40 by 20 outline, and each space is placed at the middle of
      // its half. The walls are regenerated first, so that they are there to bound the spaces.
      for (const double x : {10.0, 30.0}) create->NewSpace(on, UV(x, 10));
      ventilate(on);
      bringWater(on);
      light(on);
    }
  }

  // --- what happens to it

  template<class P> Ref<P> any(const std::function<bool(const Ref<P>&)>& suits = nullptr) {
    // Picks evenly among the elements of class P that suit. An empty list throws before pick() is
    // reached, which could not take zero.
    std::vector<Ref<P>> all;
    for (const Ref<Element>& e : New<FilteredElementCollector>(document)->OfClass<P>())
      if (const auto own = as<P>(e); own && (!suits || suits(own))) all.push_back(own);
    if (all.empty()) throw InvalidOperationException("There is none left.");
    return all[std::size_t(pick(int(all.size())))];
  }
  Thing anyOf(BuiltInCategory category) {
    return any<FamilyInstance>([&](const Thing& e) { return e->native().getCategoryId() == category; });
  }
  // Only instances that have a connector in the domain are candidates, so the outer call finds
  // one.
  Ref<Connector> anyConnector(Domain domain) {
    return of(any<FamilyInstance>([&](const Thing& e) { return bool(of(e, domain)); }), domain);
  }
  // One entry is drawn evenly for each change. The lambdas read the members when they run, not
  // when the table is made, and the names serve only the STEPS output. An entry may well ask for
  // something the interface refuses.
  const std::vector<std::pair<const char*, std::function<void()>>> steps{
      {"a terminal needs more air", [&] { anyConnector(Domain::DomainHvac)->set_AssignedFlow(pick(9)); }},
      {"a basin needs more water", [&] { anyConnector(Domain::DomainPiping)->set_AssignedFixtureUnits(pick(9)); }},
      {"a lamp goes", [&] { document->Delete(anyOf(BuiltInCategory::OST_LightingFixtures)); }},
      {"a lamp goes, and its circuit gets another board",
       [&] {
         // Empty circuits are left out, because the next line takes the first element without a
         // check.
         const auto circuit = any<ElectricalSystem>([](const auto& c) { return !c->get_IsEmpty(); });
         document->Delete(*circuit->get_Elements()->begin());
         // Both arms of the conditional must have the same type, hence the cast to void.
         pick(2) ? void(document->Delete(circuit))
                 : circuit->SelectPanel(anyOf(BuiltInCategory::OST_ElectricalEquipment));
       }},
      {"a circuit goes", [&] { document->Delete(any<ElectricalSystem>()); }},
      {"a system goes", [&] { document->Delete(any<MEPSystem>()); }},
      {"anything goes", [&] { document->Delete(any<FamilyInstance>()); }},
      {"a run goes", [&] { document->Delete(any<MEPCurve>()); }},
      {"another board", [&] { any<ElectricalSystem>()->SelectPanel(anyOf(BuiltInCategory::OST_ElectricalEquipment)); }},
      {"no board", [&] { any<ElectricalSystem>()->DisconnectPanel(); }},
      {"a new circuit", [&] { circuitOf({any<FamilyInstance>()}); }},
      {"on a circuit",
       [&] {
         const auto thing = New<ElementSet>();
         thing->Insert(any<FamilyInstance>());
         pick(2) ? void(any<ElectricalSystem>()->AddToCircuit(thing))
                 : any<ElectricalSystem>()->RemoveFromCircuit(thing);
       }},
      {"a tee, a cap",
       [&] {
         anyOf(BuiltInCategory::OST_DuctFitting)
             ->ChangeTypeId(typeOf(pick(2) ? "Round duct cap" : "Round duct tee")->get_Id());
       }},
      {"another size", [&] { end(any<MEPCurve>(), pick(2))->set_Radius(0.25 * (1 + pick(3))); }},
      {"apart",
       [&] {
         // Only the first end of the run is freed; the rest of its connections stay.
         const auto one = connectorsOf(any<MEPCurve>())[0];
         for (const Ref<Connector>& other : one->get_AllRefs()) one->DisconnectFrom(other);
       }},
      {"together", [&] { end(any<MEPCurve>(), pick(2))->ConnectTo(end(any<MEPCurve>(), pick(2))); }},
      {"into a system",
       [&] { any<MEPSystem>()->Add(setOf({anyConnector(pick(2) ? Domain::DomainHvac : Domain::DomainPiping)})); }},
      {"moved", [&] { document->Move(any<FamilyInstance>(), XYZ(pick(9) - 4, pick(9) - 4, pick(3) - 1)); }},
      {"copied",
       [&] {
         std::vector<ElementId> some;
         // Takes one to nine instances, possibly the same one twice. The copies go one storey
         // down, nowhere or one storey up: -9, 0 or 9 feet.
         for (int i = pick(9); i >= 0; --i) some.push_back(any<FamilyInstance>()->get_Id());
         ElementTransformUtils::CopyElements(document, some, {0, 0, kStorey * (pick(3) - 1)});
       }},
      {"demolished",
       [&] {
         any<FamilyInstance>()->get_Parameter(PHASE_DEMOLISHED)->Set(pick(2) ? first<Phase>()->get_Id() : ElementId());
       }},
      {"a wall elsewhere", [&] { document->Move(any<Wall>(), XYZ(pick(5) - 2, pick(5) - 2, 0)); }},
      {"a higher storey", [&] { any<Level>()->set_Elevation(any<Level>()->get_Elevation() + pick(3) - 1); }},
  };
  // A refusal counts as an outcome and not as a failure. What the step had done before it threw
  // stays in the open transaction, so half-finished edits are tested as well.
  void change() {
    const auto& [name, f] = steps[std::size_t(pick(int(steps.size())))];
    std::string outcome = "done";
    try {
      f();
    } catch (const ApplicationException& x) { outcome = x.what(); }  // it said why not
    if (std::getenv("STEPS")) std::cout << name << ": " << outcome << std::endl;
  }
  // Out of ten ways, 0 is a redo, 1 an undo, 2 a transaction that is rolled back, and 3 to 9 are
  // committed. Undo and redo return before a transaction is started.
  void goOn() {
    const int way = pick(10);
    if (way < 2) {
      if (std::getenv("STEPS")) std::cout << (way ? "undo" : "redo") << std::endl;
      way ? model().undo() : model().redo();
      return;
    }
    Transaction t(document, "Step");
    t.Start();
    // Counts down to zero inclusive, so one to three changes share a transaction.
    for (int i = pick(3); i >= 0; --i) change();
    way == 2 ? t.RollBack() : t.Commit();
  }
  eng::ADocument& model() const { return document->native(); }

  // --- each number that follows

  static std::map<std::string, double> numbersOf(const Ref<Document>& clinic) {
    std::map<std::string, double> all;
    clinic->native().elements().each([&](const eng::Element& e) {
      if (e.getRuntimeClass().internal) return;
      const auto element = as<Element>(wrap<Element>(&e));
      if (!element) return;
      const std::string name = e.getRuntimeClass().name + ' ' + std::to_string(e.id().get_IntegerValue()) + ": ";
      for (const Ref<Parameter>& p : element->get_Parameters())
        if (p->get_IsReadOnly() && p->get_StorageType() == StorageType::Double)
          all[name + std::string(p->get_Definition()->get_Name())] = p->AsDouble();
      if (eng::ConnectorOwner::find(e))
        for (const auto& c : connectorsOf(element)) {
          const std::string at = name + "connector " + std::to_string(c->key());
          const auto system = c->get_MEPSystem();
          // The system is noted for connectors of every domain, with -1 for none; the numbers
          // after it are read for air and piping only.
          all[at + ", system"] = system ? system->get_Id().get_IntegerValue() : -1;
          if (c->get_Domain() != Domain::DomainHvac && c->get_Domain() != Domain::DomainPiping) continue;
          all[at + ", flow"] = c->get_Flow();
          all[at + ", pressure drop"] = c->get_PressureDrop();
          all[at + ", direction"] = int(c->get_Direction());
        }
    });
    return all;
  }
  void expectAllAsOpenedAnew(int step) {
    // The live numbers are read before the image is made, so that they show the model as the step
    // left it.
    const auto now = numbersOf(document);
    eng::ADocument& copy = host.newDocument();
    eng::DocumentFile::openImage(copy, eng::DocumentFile::image(document->native()));
    const auto anew = numbersOf(Document::of(copy));
    // Equal sizes alone don't prove equal names; a name that is missing from the copy makes at()
    // throw below.
    ASSERT_EQ(now.size(), anew.size()) << "step " << step;
    int most = 5;
    // The tolerance grows with the number: 1e-7 near 0, about 1e-4 at 1000. The comparison is
    // negated so that a NaN counts as a difference. The counter falls only on a mismatch, so at
    // most five are reported for a step.
    for (const auto& [name, number] : now)
      if (const double other = anew.at(name);
          !(std::abs(number - other) <= 1e-7 * (1 + std::abs(number))) && most-- > 0)
        ADD_FAILURE() << "after step " << step << ", " << name << " is " << number << ", and " << other << " anew";
    host.closeDocument(copy);
  }
};

TEST_F(Clinic, KnowsWhatFlows) {
  changed([&] { build(); });
  expectAllAsOpenedAnew(0);
  // Without this, an undo among the first steps could take back the building itself.
  model().forgetUndo();
  // Stops at the first step that fails, as an ASSERT in the helper leaves only the helper and not
  // this loop.
  for (int step = 1; step <= Vantrel::rounds(50) && !HasFailure(); ++step) {
    goOn();
    expectAllAsOpenedAnew(step);
  }
}
