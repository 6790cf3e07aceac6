/*
 * Decides whether two elements can stand at the same time, first by their alternatives, then by
 * their phases; swapping them does not change the answer.
 */
#include "engine/checks/Stay.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

bool coexist(const ADocument& document, const Stay& a, const Stay& b) {
  if (a == b) return true;
  const auto goneBefore = [&](const Stay& a, const Stay& b) {
    return a.demolished != ElementId() && AllProjectPhases::isOrderCorrect(document, a.demolished, b.created);
  };
  if (a.option != b.option) {
    // Outside the alternatives no DesignOption is found, so such an element is not ruled out here.
    const auto *ofA = document.find<DesignOption>(a.option), *ofB = document.find<DesignOption>(b.option);
    if (ofA && ofB && ofA->optionSetId == ofB->optionSetId) return false;
  }
  return !goneBefore(a, b) && !goneBefore(b, a);
}

}  // namespace Vantrel::Engine
