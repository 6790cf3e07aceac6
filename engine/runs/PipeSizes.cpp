/*
 * Keeps lists of pipe sizes, one per combination of material, connection and schedule. A lookup
 * takes two steps: the three ids choose a PipeSizes, then the nominal diameter chooses a QynSize
 * in it. add and remove check by the same two steps before they change kinds, and regenerate drops
 * lists whose types have left the document.
 */
#include "engine/runs/PipeSizes.h"
#include "engine/geometry/vec.h"

namespace Vantrel::Engine {

bool QynSize::isPossible() const {
  return isWithin(Limit::Size, nominal) && isWithin(Limit::Size, inner) && isWithin(Limit::Size, outer) &&
         inner <= outer;
}
// Equal within geo::kNear, so a diameter that went through arithmetic still finds its size, and
// add refuses a second size that close to a known one.
static bool isNominal(const QynSize& s, double nominal) { return std::abs(s.nominal - nominal) <= geo::kNear; }

const QynSize* PipeSizes::find(double nominal) const {
  const auto found = std::find_if(sizes.begin(), sizes.end(), [&](auto& s) { return isNominal(s, nominal); });
  return found == sizes.end() ? nullptr : &*found;
}

const PipeSizes* QynPipeSizesElem::find(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId) const {
  const auto found = std::find_if(kinds.begin(), kinds.end(), [&](const PipeSizes& k) {
    return k.materialId == materialId && k.connectionTypeId == connectionTypeId && k.scheduleId == scheduleId;
  });
  return found == kinds.end() ? nullptr : &*found;
}

Err QynPipeSizesElem::add(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId, const QynSize& size) {
  const PipeSizes* known = find(materialId, connectionTypeId, scheduleId);
  if (!size.isPossible() || (known && known->find(size.nominal))) return Err::Failed;
  PipeSizes now = known ? *known : PipeSizes{materialId, connectionTypeId, scheduleId, {}};
  std::vector<QynSize> all(now.sizes.begin(), now.sizes.end());
  // Inserting before the first larger nominal keeps the list ascending: among 1, 2 and 4, a 3
  // lands before 4, while a 5 finds none larger and goes to the end.
  all.insert(std::find_if(all.begin(), all.end(), [&](const QynSize& s) { return s.nominal > size.nominal; }), size);
  now.sizes = {};
  for (const QynSize& s : all) now.sizes.appendOne(s);
  if (known) kinds[int(known - kinds.begin())] = now;
  else kinds.appendOne(now);
  return Err::None;
}
Err QynPipeSizesElem::remove(ElementId materialId, ElementId connectionTypeId, ElementId scheduleId, double nominal) {
  const PipeSizes* known = find(materialId, connectionTypeId, scheduleId);
  if (!known || !known->find(nominal)) return Err::Failed;
  PipeSizes& kind = kinds[int(known - kinds.begin())];
  kind.sizes.removeIf([&](const QynSize& s) { return isNominal(s, nominal); });
  // A kind leaves with its last size, so find gives null for it and a later add starts it anew.
  kinds.removeIf([](const PipeSizes& k) { return k.sizes.empty(); });
  return Err::None;
}

void QynPipeSizesElem::regenerate(ADocument& document) const {
  const auto isGone = [&](const PipeSizes& k) {
    return !document.find(k.materialId) || !document.find(k.connectionTypeId) || !document.find(k.scheduleId);
  };
  // The element is const here, so the change goes through edit; asking any_of first avoids an edit
  // when nothing is to be dropped.
  if (document.isModifiable() && std::any_of(kinds.begin(), kinds.end(), isGone))
    document.edit(*this)->kinds.removeIf(isGone);
}

const QynSize* findSize(const QynPipeType& type, double nominal) {
  const auto* all = type.document().only<QynPipeSizesElem>();
  const PipeSizes* kind = all ? all->find(type.materialId, type.connectionTypeId, type.scheduleId) : nullptr;
  return kind ? kind->find(nominal) : nullptr;
}

}  // namespace Vantrel::Engine
