/*
 * Decides whether an element is there in a given phase and a given choice of design options. The
 * option is asked first, through the element, its whole and what supports it; then comes the
 * status that the phase gives it. Cuts are left to the standpoint of the one who looks.
 */
#include "engine/options/isBuilt.h"
#include "engine/document/wholes.h"
#include "engine/options/DesignOption.h"
#include "engine/options/Stay.h"
#include "engine/phases/ProjectPhase.h"

namespace Vantrel::Engine {

// With its whole, and with what holds it: a door goes where its wall is another one.
static bool isChosen(const Element& e, ElementId wanted, int depth) {
  constexpr int kDeepest = 8;
  const Element& whole = e.getWhole();
  for (const Element* one : {&e, &whole})
    if (!isAmongChosen(e.document(), one->designOptionId, {wanted})) return false;
  bool isHeld = false, isFree = true;
  // One chosen support is enough, and an element without supports stands by itself. At depth 8
  // supports are no longer asked, so a ring of them ends too.
  if (depth < kDeepest)
    eachSupport(whole, [&](const Element& on) {
      isFree = false;
      isHeld = isHeld || isChosen(on, wanted, depth + 1);
    });
  return isHeld || isFree;
}

bool isChosen(const Element& e, ElementId optionId) {
  if (!e.document().only<DesignOption>()) return true;  // as in most models
  return isChosen(e, optionId, 0);
}

bool isBuilt(const Element& e, ElementId phaseId, ElementId optionId) {
  using enum ElementOnPhaseStatus;
  if (!isChosen(e, optionId)) return false;
  // A phase that the document does not list, the invalid one included, leaves the option alone to
  // decide.
  if (findInArr(AllProjectPhases::of(e.document()), phaseId) < 0) return true;
  const ElementOnPhaseStatus status = getStatusWithWhole(e, phaseId);
  return status == None || status == New || status == Existing;
}

bool cutsThen(const Element& cutter, const Element& cut, const Standpoint& when) {
  return isThereBeside(cut.document(), Stay::of(cutter), Stay::of(cut), when);
}

}  // namespace Vantrel::Engine
