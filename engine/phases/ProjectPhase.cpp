#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

// Where two people have each added one, the list is that of the first.
void AllProjectPhases::regenerate(ADocument& document) const {
  std::vector<ElementId> missing;
  document.elements().each(classOf<ProjectPhase>(), [&](const Element& e) {
    if (!isInArr(phaseIds, e.id())) missing.push_back(e.id());
  });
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
  return findInArr(phases, created) <= findInArr(phases, demolished);
}

ElementId AllProjectPhases::add(ADocument& document, const std::string& name) {
  const auto phase = document.add<ProjectPhase>();
  phase->name = name;
  const auto* all = document.only<AllProjectPhases>();
  (all ? document.edit(*all) : document.add<AllProjectPhases>())->phaseIds.appendOne(phase->id());
  return phase->id();
}

ElementOnPhaseStatus getElementPhaseStatus(const Element& e, ElementId phaseId) {
  using enum ElementOnPhaseStatus;
  const Arr<ElementId>& phases = AllProjectPhases::of(e.document());
  const int phase = findInArr(phases, phaseId);
  if (phase < 0) throw ArgumentException("The element is no phase of this document.", "phaseId");
  const int created = findInArr(phases, e.phaseCreated), demolished = findInArr(phases, e.phaseDemolished);
  if (created < 0) return None;
  if (phase < created) return Future;
  if (phase == created) return phase == demolished ? Temporary : New;
  if (demolished < 0 || phase < demolished) return Existing;
  return phase == demolished ? Demolished : Past;
}

}  // namespace Vantrel::Engine
