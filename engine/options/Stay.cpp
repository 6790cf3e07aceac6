#include "engine/options/Stay.h"
#include <climits>
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

Stay Stay::of(const Element& e) {
  Stay stay{e.designOptionId, e.phaseCreated, e.phaseDemolished};
  if (stay.option == ElementId()) return stay;  // as most
  const auto* option = e.document().find<DesignOption>(stay.option);
  stay.isPrimary = option && option->getIsPrimary();
  return stay;
}

bool coexist(const ADocument& document, const Stay& a, const Stay& b) {
  if (a == b) return true;
  const auto goneBefore = [&](const Stay& a, const Stay& b) {
    return a.demolished != ElementId() && AllProjectPhases::isOrderCorrect(document, a.demolished, b.created);
  };
  if (a.option != b.option) {
    const auto *ofA = document.find<DesignOption>(a.option), *ofB = document.find<DesignOption>(b.option);
    if (ofA && ofB && ofA->optionSetId == ofB->optionSetId) return false;
  }
  return !goneBefore(a, b) && !goneBefore(b, a);
}

Standpoint seenAt(const ADocument& document, ElementId phase) {
  return phase == ElementId() ? Standpoint() : Standpoint{phase, DesignOption::getActiveDesignOptionId(document)};
}

bool isAmongChosen(const ADocument& document, ElementId optionId, std::initializer_list<ElementId> wanted) {
  const auto* option = document.find<DesignOption>(optionId);
  if (!option) return true;
  for (const ElementId id : wanted)
    if (const auto* chosen = document.find<DesignOption>(id); chosen && chosen->optionSetId == option->optionSetId)
      return chosen == option;
  return option->getIsPrimary();
}

bool isThereBeside(const ADocument& document, const Stay& other, const Stay& own, const Standpoint& when) {
  if (other == own) return true;
  if (other.option != own.option && !isAmongChosen(document, other.option, {own.option, when.option})) return false;
  if (other.created == own.created && other.demolished == own.demolished) return true;
  const Arr<ElementId>& phases = AllProjectPhases::of(document);
  const auto numberOf = [&](ElementId phase, int ifNone) {
    const int number = findInArr(phases, phase);
    return number < 0 ? ifNone : number;
  };
  const int last = std::min(numberOf(when.phase, phases.size() - 1), numberOf(own.demolished, INT_MAX) - 1);
  const int then = std::max(last, numberOf(own.created, -1));
  return numberOf(other.created, -1) <= then && then < numberOf(other.demolished, INT_MAX);
}

}  // namespace Vantrel::Engine
