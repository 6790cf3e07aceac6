#include "engine/options/isBuilt.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

bool isBuilt(const Element& e, ElementId phaseId) {
  using enum ElementOnPhaseStatus;
  const auto* option = e.document().find<DesignOption>(e.designOptionId);
  if (option && !option->getIsPrimary()) return false;
  if (phaseId == ElementId()) return true;
  const ElementOnPhaseStatus status = getElementPhaseStatus(e, phaseId);
  return status == None || status == New || status == Existing;
}

}  // namespace Vantrel::Engine
