/*
 * Answers questions about the plan circuits of a level in a phase, and hands out the objects that
 * ask them. A document makes a PlanTopology, which in turn makes the PlanCircuits. These objects
 * hold the document and ids, not engine data, and look the engine's topology up anew when they
 * need it. A plan follows the active design option, while a circuit stays with the option it was
 * made under.
 */
#include "interface/DB/rooms/PlanTopology.h"
#include "engine/datums/Level.h"
#include "engine/families/Family.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/RoomSettings.h"
#include "interface/core/elements.h"
#include "interface/DB/datums/Datums.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/elements/Collections.h"
#include "interface/DB/phases/Phase.h"

namespace Vantrel::Tarsil::DB {

using namespace Exceptions;

// The one way from ids to the engine's topology, shared by plans and circuits. It checks the
// document first, then that the level is still there, because the objects can outlive both. The
// phase and option are not checked here, they only form the key. The result is a reference into
// the model's overview, so callers use it at once and do not store it.
static const eng::PlanTopology& topologyOf(const Ref<Document>& document, ElementId level, ElementId phase,
                                           ElementId option) {
  validateManagedInstance(document.ptr());
  eng::ADocument& model = engine(document);
  if (!model.find(level)) throw InvalidObjectException("This Plan Topology does not exist!");
  return model.overview<eng::PlanTopologies>().of({eng::RoomKind::Room, level, phase, option, {}});
}

PlanTopology::PlanTopology(Ref<Document> document, ElementId levelId, ElementId phaseId)
    : document_(std::move(document)),
      levelId_(levelId),
      phaseId_(phaseId) {}
// The option is read at each call, so the same object can answer differently after another design
// option becomes active.
const eng::PlanTopology& PlanTopology::native() const {
  return topologyOf(document_, levelId_, phaseId_, eng::DesignOption::getActiveDesignOptionId(engine(document_)));
}

// Looks the level up directly and needs no topology, as get_Phase does for the phase.
Ref<DB::Level> PlanTopology::get_Level() const {
  return call([&] { return wrap<DB::Level>(engine(document_).find(levelId_)); });
}
Ref<DB::Phase> PlanTopology::get_Phase() const {
  return call([&] { return wrap<DB::Phase>(engine(document_).find(phaseId_)); });
}

// Joins two sources: the rooms that the topology lists, and the unplaced rooms found by going
// through the model. An unplaced room is matched by phase and option but not by level, so it turns
// up in the plans of all levels of that phase.
Ref<ElementSet> PlanTopology::get_Rooms() const {
  return call([&] {
    const eng::ADocument& model = engine(document_);
    std::vector<ElementId> ids = native().rooms();
    const ElementId option = eng::DesignOption::getActiveDesignOptionId(model);
    model.elements().each(eng::classOf<eng::RoomElem>(), [&](const eng::Element& e) {
      const auto& room = static_cast<const eng::RoomElem&>(e);
      // Areas and spaces share the class RoomElem, so the kind has to be tested as well.
      if (room.kind == eng::RoomKind::Room && !room.isPlaced && room.phaseId == phaseId_ &&
          room.designOptionId == option)
        ids.push_back(room.id());
    });
    return list<ElementSet, Element>(model, ids);
  });
}

Ref<PlanCircuitSet> PlanTopology::get_Circuits() const {
  return call([&] {
    const auto all = New<PlanCircuitSet>();
    const eng::PlanTopology& plan = native();
    for (const auto& [id, circuit] : plan.circuits()) {
      // Takes the option from the key of the plan just read, so that circuit ids are later looked
      // up in the same topology they came from.
      const auto made = New<PlanCircuit>(document_, levelId_, phaseId_, plan.key.optionId, id);
      made->set_IsReadOnlyInternal(true);
      all->Insert(made);
    }
    // Marked only after the last Insert, since the set is to be read-only for the caller but has
    // to be filled here.
    all->set_IsReadOnlyInternal(true);
    return all;
  });
}

// --- PlanCircuit

PlanCircuit::PlanCircuit(Ref<Document> document, ElementId levelId, ElementId phaseId, ElementId optionId, int id)
    : document_(std::move(document)),
      levelId_(levelId),
      phaseId_(phaseId),
      optionId_(optionId),
      id_(id) {}

const eng::PlanTopology& PlanCircuit::topology() const { return topologyOf(document_, levelId_, phaseId_, optionId_); }
// Throws when the id is no longer in the topology, as happens once the walls around the circuit
// have changed enough to make it another one.
const eng::Circuit& PlanCircuit::native() const {
  const eng::Circuit* circuit = topology().find(id_);
  if (!circuit) throw InvalidObjectException("This Circuit does not exist!");
  return *circuit;
}
// Counts the curves of the first loop alone, so a column or other island inside adds no sides.
// Without a loop it is 0.
int PlanCircuit::get_SideNum() const {
  return call([&] {
    const auto loops = native().getBoundary(eng::RoomSettings::getBoundaryLocation(engine(document_)), 0);
    return loops.empty() ? 0 : int(loops[0].curves.size());
  });
}
double PlanCircuit::get_Area() const {
  return call(
      [&] { return eng::areaOf(native().getBoundary(eng::RoomSettings::getBoundaryLocation(engine(document_)), 0)); });
}
// native() is called for its exception only and its result is dropped. Without it, a circuit that
// is gone would be looked up by id as if it still existed.
bool PlanCircuit::get_IsRoomLocated() const {
  return call([&] { return (native(), !topology().roomsIn(id_).empty()); });
}
// Compares phase ids first and circuit ids second: phase 5 with id 9 comes before phase 7 with id
// 2. Level, option and document do not count, so 0 does not mean the same circuit. Anything sorts
// after null.
int PlanCircuit::CompareTo(const Ref<PlanCircuit>& other) const {
  if (!other) return 1;
  const auto order = [](const PlanCircuit& c) { return std::pair(c.phaseId_.get_IntegerValue(), c.id_); };
  return order(*this) < order(*other) ? -1 : order(*this) > order(*other) ? 1 : 0;
}

// --- of a document

static void requirePlan(bool good) {
  if (!good)
    throw InvalidOperationException("There is no Plan Topology in current Phase and Design Option!",
                                    Exceptions::FunctionId::ofMember());
}

// In a family document the answer is null, even for null arguments, because that test comes first.
// Elsewhere both are required and must belong to this document. Only ids are stored, and no
// topology is looked up until the result is asked for something.
Ref<DB::PlanTopology> Document::get_PlanTopology(const Ref<Level>& level, const Ref<Phase>& phase) const {
  return call([&]() -> Ref<DB::PlanTopology> {
    const eng::ADocument& model = engine(this);
    if (eng::getOwnerFamily(model)) return nullptr;
    if (!level || !phase) throw ArgumentOutOfRangeException("", "");
    requireIn(model, level, "level");
    requireIn(model, phase, "phase");
    return New<DB::PlanTopology>(Document::of(engine(this)), engine(level).id(), engine(phase).id());
  });
}
// Uses the last phase of the project. If none is found, the null is left to the other overload to
// judge.
Ref<DB::PlanTopology> Document::get_PlanTopology(const Ref<Level>& level) const {
  return call([&] {
    const eng::ADocument& model = engine(this);
    return get_PlanTopology(level, wrap<Phase>(model.find(eng::AllProjectPhases::getLastPhaseId(model))));
  });
}
// Makes one plan for each level, all in the given phase. A family document gives an empty set, but
// a project without levels is an error, so the family test must stay ahead of requirePlan.
Ref<PlanTopologySet> Document::get_PlanTopologies(const Ref<Phase>& phase) const {
  return call(
      this,
      [&](const eng::ProjectPhase& in) {
        const auto all = New<PlanTopologySet>();
        eng::ADocument& model = engine(this);
        if (eng::getOwnerFamily(model)) return all;
        model.elements().each(eng::classOf<eng::Level>(), [&](const eng::Element& level) {
          all->Insert(New<DB::PlanTopology>(Document::of(model), level.id(), in.id()));
        });
        requirePlan(!all->get_IsEmpty());
        all->set_IsReadOnlyInternal(true);
        return all;
      },
      ARG(phase));
}
Ref<PlanTopologySet> Document::get_PlanTopologies() const {
  return call([&]() -> Ref<PlanTopologySet> {
    const eng::ADocument& model = engine(this);
    if (eng::getOwnerFamily(model)) return New<PlanTopologySet>();
    const Ref<Phase> last = wrap<Phase>(model.find(eng::AllProjectPhases::getLastPhaseId(model)));
    // Checked here so that a project without a phase reports a missing plan, not a null argument
    // that the caller never passed.
    requirePlan(bool(last));
    return get_PlanTopologies(last);
  });
}

}  // namespace Vantrel::Tarsil::DB
