/*
 * Keeps the ordered list of a document's phases and works out from it how an element stands in a
 * given phase. Phases are compared by their places in that list, so its order decides what is
 * earlier. The span from an element's creation to its demolition is cut down to the time in which
 * its supports stand, and the phase asked for is then compared with both ends.
 */
#include "engine/phases/ProjectPhase.h"
#include <climits>
#include "engine/document/wholes.h"

namespace Vantrel::Engine {

// Where two people have each added one, the list is that of the first.
void AllProjectPhases::regenerate(ADocument& document) const {
  std::vector<ElementId> missing;
  document.each<ProjectPhase>([&](const ProjectPhase& e) {
    if (!isInArr(phaseIds, e.id())) missing.push_back(e.id());
  });
  // Nothing is opened for editing when the list is complete or the document can't be modified.
  if (missing.empty() || !document.isModifiable()) return;
  const auto all = document.edit(*this);
  for (const ElementId id : missing) all->phaseIds.appendOne(id);
}

const Arr<ElementId>& AllProjectPhases::of(const ADocument& document) {
  static const Arr<ElementId> none;
  const auto* all = document.only<AllProjectPhases>();
  return all ? all->phaseIds : none;
}

ElementId AllProjectPhases::getLastPhaseId(const ADocument& document) {
  const Arr<ElementId>& phases = of(document);
  return phases.empty() ? ElementId() : phases.last();
}

bool AllProjectPhases::isOrderCorrect(const ADocument& document, ElementId created, ElementId demolished) {
  const Arr<ElementId>& phases = of(document);
  // One phase may serve for both, as 2 <= 2 holds.
  return findInArr(phases, created) <= findInArr(phases, demolished);
}

ElementId AllProjectPhases::add(ADocument& document, const std::string& name) {
  const auto phase = document.add<ProjectPhase>();
  phase->name = name;
  // The first phase added also brings the list into being.
  const auto* all = document.only<AllProjectPhases>();
  (all ? document.edit(*all) : document.add<AllProjectPhases>())->phaseIds.appendOne(phase->id());
  return phase->id();
}

void AllProjectPhases::welcome(const ADocument& document, Element& made) {
  if (made.phaseCreated == ElementId() && made.knowsPhases()) made.phaseCreated = getLastPhaseId(document);
}

// From one phase to another, by their places in the list of all. It was always there: -1; it stays: kEver.
namespace {
constexpr int kEver = INT_MAX;
struct Stretch {
  int created = -1, demolished = kEver;
};
}  // namespace

static Stretch ownStretchOf(const Element& e, const Arr<ElementId>& phases) {
  const int demolished = findInArr(phases, e.phaseDemolished);
  // A demolition phase that is not in the list has a negative place, which here means that the
  // element stays.
  return {findInArr(phases, e.phaseCreated), demolished < 0 ? kEver : demolished};
}
static Stretch stretchOf(const Element& e, const Arr<ElementId>& phases, int depth = 0) {
  // Bounds the recursion: supports further down no longer count, and a ring of them comes to an
  // end.
  constexpr int kDeepest = 8;
  // Starts inverted, so the first support replaces both ends, and a created still at kEver shows
  // that there was none.
  Stretch own = ownStretchOf(e, phases), held{kEver, -1};  // held: while any of them stands
  if (depth < kDeepest)
    eachSupport(e.getWhole(), [&](const Element& on) {
      const Stretch there = stretchOf(on, phases, depth + 1);
      held = {std::min(held.created, there.created), std::max(held.demolished, there.demolished)};
    });
  // A door built in 1 and never demolished, in a wall that stands from 0 to 2, gets 1 to 2.
  if (held.created < kEver) own = {std::max(own.created, held.created), std::min(own.demolished, held.demolished)};
  return own;
}

ElementOnPhaseStatus getElementPhaseStatus(const Element& e, ElementId phaseId) {
  using enum ElementOnPhaseStatus;
  const Arr<ElementId>& phases = AllProjectPhases::of(e.document());
  const int phase = findInArr(phases, phaseId);
  if (phase < 0) throw ArgumentException("The element is no phase of this document.", "phaseId");
  if (findInArr(phases, e.phaseCreated) < 0) return None;
  const auto [created, demolished] = stretchOf(e, phases);
  // Must come before the next test: with created 2 and demolished 1, phase 1 is still Future, and
  // Past begins at 2.
  if (phase < created) return Future;
  if (demolished < created) return Past;  // what should hold it was gone before it came
  if (phase == created) return phase == demolished ? Temporary : New;
  if (phase < demolished) return Existing;
  return phase == demolished ? Demolished : Past;
}

ElementOnPhaseStatus getStatusWithWhole(const Element& e, ElementId phaseId) {
  return getElementPhaseStatus(e.phaseCreated == ElementId() ? e.getWhole() : e, phaseId);
}

}  // namespace Vantrel::Engine
