#include "engine/options/isBuilt.h"
#include "engine/document/wholes.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

static bool isChosen(const Element& e, const DesignOption* wanted) {
  const auto* option = e.document().find<DesignOption>(e.designOptionId);
  if (!option || option == wanted) return true;
  return option->getIsPrimary() && !(wanted && wanted->optionSetId == option->optionSetId);
}

// With its whole, and with what holds it: a door goes where its wall is another one.
static bool isChosen(const Element& e, const DesignOption* wanted, int depth) {
  constexpr int kDeepest = 8;
  const Element& whole = e.getWhole();
  if (!isChosen(e, wanted) || (&whole != &e && !isChosen(whole, wanted))) return false;
  bool isHeld = false, isFree = true;
  if (depth < kDeepest)
    eachSupport(whole, [&](const Element& on) {
      isFree = false;
      isHeld = isHeld || isChosen(on, wanted, depth + 1);
    });
  return isHeld || isFree;
}

bool isChosen(const Element& e, ElementId optionId) {
  if (!e.document().only<DesignOption>()) return true;  // as in most models
  return isChosen(e, e.document().find<DesignOption>(optionId), 0);
}

bool isBuilt(const Element& e, ElementId phaseId, ElementId optionId) {
  using enum ElementOnPhaseStatus;
  if (!isChosen(e, optionId)) return false;
  if (findInArr(AllProjectPhases::of(e.document()), phaseId) < 0) return true;
  const ElementOnPhaseStatus status = getStatusWithWhole(e, phaseId);
  return status == None || status == New || status == Existing;
}

bool cutsThen(const Element& cutter, const Element& cut, ElementId phaseId) {
  const ADocument& document = cut.document();
  if (!(cutter.designOptionId == cut.designOptionId)) {
    const ElementId option = phaseId == ElementId() ? cut.designOptionId
                                                    : DesignOption::getActiveDesignOptionId(document);
    if (!isChosen(cutter, document.find<DesignOption>(option))) return false;
  }
  return standsWith(cutter, cut, phaseId == ElementId() ? AllProjectPhases::getLastPhaseId(document) : phaseId);
}

}  // namespace Vantrel::Engine
