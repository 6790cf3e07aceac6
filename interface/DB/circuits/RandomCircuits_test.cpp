// Whatever is done to circuits: each sum is that of the whole model, no two share a slot, and no panel feeds itself.
#include <random>
#include "engine/circuits/ElectricalLoads.h"
#include "engine/circuits/Panel.h"
#include "engine/families/FamilyInstance.h"
#include "engine/placement/ElementTransformUtils.h"
#include "interface/testing/electricFamily.h"

using namespace Vantrel::Tarsil;
using namespace Vantrel::Tarsil::DB;
using eng::QynElectricalSystem;
using Board = eng::Panel;
using Vantrel::FunctionRef;
using Device = eng::FamilyInstance;

// Changes the model by random steps and compares the sums that the engine keeps with sums added up
// from nothing. The steps ask the engine's own checks before they connect or feed, so a step that
// does not fit simply does nothing.
struct RandomCircuits : ElectricModel {
  const ElementId
      lamp = loadElectricFamily(host, document, {})->get_Id(),
      heavyLamp =
          loadElectricFamily(host, document, {"Heavy lamp", BuiltInCategory::OST_LightingFixtures, 2, 208})->get_Id(),
      motor = loadElectricFamily(host, document, {"Motor", BuiltInCategory::OST_MechanicalEquipment, 3, 208})->get_Id(),
      board = loadElectricFamily(host, document, {"Board", BuiltInCategory::OST_ElectricalEquipment, 3, 208})->get_Id(),
      transformer = loadElectricFamily(host, document,
                                       {.family = "Transformer",
                                        .category = BuiltInCategory::OST_ElectricalEquipment,
                                        .poles = 3,
                                        .volts = 480,
                                        .gives = 208})
                        ->get_Id();
  eng::ADocument& model = document->native();
  // The fixed seed gives the same steps in each run, so the step number in a failure leads back to
  // the same state.
  std::mt19937 random{7};

  // Gives 0 to count - 1, so count must be above 0. The remainder is taken unsigned, before the
  // cast to int, so it cannot be negative.
  int pick(int count) { return int(random() % unsigned(count)); }
  // Gathers the matches in a list before anyone acts on them, so callers may change the model
  // afterwards without disturbing the walk over its elements. The pointers are fetched anew for
  // each step and not kept across steps.
  template<class E> std::vector<const E*> all(FunctionRef<bool(const E&)> test) {
    std::vector<const E*> list;
    model.elements().each(eng::classOf<E>(), [&](const eng::Element& e) {
      if (test(static_cast<const E&>(e))) list.push_back(static_cast<const E*>(&e));
    });
    return list;
  }
  std::vector<const Device*> things() {
    return all<Device>([](const Device&) { return true; });
  }
  std::vector<const Device*> panels() {
    return all<Device>([](const Device& e) { return Board::is(e); });
  }
  std::vector<const QynElectricalSystem*> circuits() {
    return all<QynElectricalSystem>([](const QynElectricalSystem&) { return true; });
  }
  // Gives null for an empty list, which is common in the first steps; callers have to expect it.
  template<class T> const T* oneOf(const std::vector<const T*>& list) {
    return list.empty() ? nullptr : list[std::size_t(pick(int(list.size())))];
  }

  void place() {
    // Types listed twice come up twice as often: a lamp in 2 of 8 cases, a transformer in 1 of 8.
    const ElementId types[]{lamp, lamp, heavyLamp, motor, motor, board, board, transformer};
    const auto& type = model.at<eng::FamilySymbol>(types[pick(8)]);
    const ElementId made = Device::create(model, XYZ(pick(100), pick(100), 0), type, nullptr, level->get_Id(),
                                          eng::StructuralType::NonStructural);
    setLoad(model.find<Device>(made));
    // About half of the boards get 3 to 12 slots and one of three configurations; the others keep
    // what they begin with.
    if (type.id() == board && pick(2))
      Board::setSlots(*model.find(made), {3 + pick(10), eng::PanelConfiguration(pick(3))});
  }
  void setLoad(const Device* thing) {
    if (thing && !Board::is(*thing))
      wrap<DB::FamilyInstance>(thing)->get_Parameter(String("Load"))->Set(pick(1000) * VA);
  }
  // Where there is a circuit to join, tries that about half of the time; otherwise, or if the
  // thing has no connector for it, a new circuit is made if the engine allows one.
  void connect(const Device* thing) {
    using eng::ElectricalSystemType;
    if (!thing) return;
    const auto* circuit = oneOf(circuits());
    if (circuit && pick(2) && circuit->findJoining(*thing)) circuit->add(*thing);
    else if (QynElectricalSystem::canCreate({thing}, ElectricalSystemType::PowerCircuit))
      QynElectricalSystem::create(model, {thing}, ElectricalSystemType::PowerCircuit);
  }
  // Relies on canBeFedBy to refuse loops. If one got through, the depth limit in sumOf would show
  // it.
  void feed(const QynElectricalSystem* circuit, const Device* panel) {
    if (circuit && panel && circuit->canBeFedBy(*panel)) circuit->selectPanel(*panel);
  }
  void step() {
    using Utils = eng::ElementTransformUtils;
    const auto* circuit = oneOf(circuits());
    const auto* thing = oneOf(things());
    // Of 13 equal chances three go to placing, two each to connecting and feeding, and one to each
    // other kind of step.
    switch (pick(13)) {
      case 0:
      case 1:
      case 2:
        // With 40 things or more the list was not empty, so thing is not null here. Removing
        // instead of placing keeps the model small enough to add up after every step.
        return things().size() < 40 ? place() : void(model.remove({thing->id()}));
      case 3:
      case 4:
        return connect(thing);
      case 5:
      case 6:
        return feed(circuit, oneOf(panels()));
      case 7:
        // Asks for slots 1 to 12 although a board may have as few as 3, so moves past its end are
        // tried, too.
        return circuit ? void(circuit->moveToSlot(1 + pick(12))) : void();
      case 8:
        return setLoad(thing);
      case 9:
        return circuit && pick(3) == 0 ? void(model.remove({circuit->id()})) : void();
      case 10:
        if (thing && things().size() < 40) {
          // The thing may be drawn again in the loop, so its id can be in the list twice.
          std::vector<ElementId> chosen{thing->id()};
          for (const auto* other : things())
            if (pick(4) == 0) chosen.push_back(other->id());
          Utils::copyElements(model, chosen, eng::geo::Trf::move({10, 0, 0}));
        }
        return;
      case 11:
        return circuit && circuit->getBaseEquipment() ? circuit->disconnectPanel() : void();
      case 12:  // it is replaced by one of another family
        if (thing)
          for (const ElementId other : {lamp, heavyLamp, board, transformer})
            if (!(thing->typeId == other) && isValidType(*thing, other)) return changeTypeId(*thing, other);
        return;
    }
  }

  // Without any sum that is kept.
  struct Plain {
    std::map<ElementId, double> own;                       // of circuits: what their things need themselves
    std::map<ElementId, std::vector<ElementId>> panels;    // on them
    std::map<ElementId, std::vector<ElementId>> circuits;  // of panels
    // Adds the circuit's own needs to those of the panels on it, and so on downwards. If a circuit
    // needs 50 itself and carries a panel whose only circuit needs 100, the sum is 50 + 100 = 150.
    // Ids without an entry count as 0.
    double sumOf(ElementId circuit, int depth = 0) {
      // No finite sum is near infinity, so a loop fails the comparison in check instead of
      // recursing without end.
      if (depth > 50) return HUGE_VAL;  // it feeds itself
      double sum = own[circuit];
      for (const ElementId panel : panels[circuit]) sum += sumOfPanel(panel, depth + 1);
      return sum;
    }
    double sumOfPanel(ElementId panel, int depth = 0) {
      double sum = 0;
      for (const ElementId circuit : circuits[panel]) sum += sumOf(circuit, depth);
      return sum;
    }
  };
  Plain addUp() {
    Plain plain;
    for (const Device* thing : things())
      for (const eng::OwnConnector& own : thing->ownConnectors) {
        // Skips connectors that are on no circuit.
        if (!model.find(own.systemId)) continue;
        for (const eng::Load& line : loadsAt(*thing, *eng::Connector::find(*thing, own.number), 3))
          plain.own[own.systemId] += line.apparent;
        if (Board::is(*thing)) plain.panels[own.systemId].push_back(thing->id());
      }
    for (const QynElectricalSystem* c : circuits()) plain.circuits[c->base.ownerId].push_back(c->id());
    return plain;
  }
  // Compares each circuit and panel with the plain sums, then looks at the slots. A failed
  // assertion leaves only this method, so the caller has to ask HasFatalFailure.
  void check() {
    auto& loads = model.overview<eng::ElectricalLoads>();
    Plain plain = addUp();
    for (const QynElectricalSystem* c : circuits())
      ASSERT_NEAR(loads.of(*c).getTotal().apparent, plain.sumOf(c->id()), 1e-6 * VA);
    for (const Device* p : panels()) {
      ASSERT_NEAR(loads.ofPanel(*p).getTotal().apparent, plain.sumOfPanel(p->id()), 1e-6 * VA);
      const Board panel(*p);
      std::set<int> taken;
      for (const QynElectricalSystem* c : panel.circuits) {
        const std::vector<int> slots = panel.slots.slotsFrom(c->startSlot, c->poles);
        // Fewer slots than poles would mean that the circuit does not fit on the panel.
        ASSERT_EQ(int(slots.size()), c->poles);
        // insert reports false for a slot that an earlier circuit, or another pole of this one,
        // has taken.
        for (const int slot : slots) ASSERT_TRUE(taken.insert(slot).second) << "two circuits in slot " << slot;
      }
    }
  }
};

TEST_F(RandomCircuits, KeepTheirSums) {
  // Without this, undo could go back past the loading of the families, whose ids the fixture
  // holds.
  model.forgetUndo();
  for (int i = 0; i < 10'000 && !HasFatalFailure(); ++i) {
    // In ten steps about one is an undo, one a redo, one is rolled back and seven are committed.
    const int way = pick(10);
    if (way == 0) model.undo();
    else if (way == 1) model.redo();
    else {
      eng::Transaction t(model, "Step");
      t.start();
      step();
      if (way == 2) t.rollBack();
      else ASSERT_EQ(t.commit(), eng::TransactionStatus::Committed) << i;
    }
    // Runs after undo, redo and rollback as well, since the kept sums must follow those just as
    // they follow a commit.
    check();
    if (HasFatalFailure()) ADD_FAILURE() << "after step " << i;
  }
}
