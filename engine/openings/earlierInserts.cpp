#include "engine/openings/earlierInserts.h"
#include "engine/document/UndoScope.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/properties.h"
#include "engine/hosts/HostObj.h"
#include "engine/openings/openings.h"

namespace Vantrel::Engine {

void bringInsertsUpToDate(ADocument& document) {
  std::vector<const Insert*> late;
  document.each<Insert>([&](const Insert& e) {
    const auto* instance = cast<FamilyInstance>(&e);
    const bool isInWall = instance ? instance->getStand() == FamilyInstance::Stand::InWall
                                   : bool(cast<WallRectOpening>(&e));
    const auto* wall = isInWall && !e.countsFromLevel ? document.find<HostObj>(e.hostId) : nullptr;
    if (wall && document.find(instance ? e.levelId : wall->levelId)) late.push_back(&e);
  });
  if (late.empty()) return;
  Transaction t(document, "Bring what stands in walls up to date");
  t.start();
  for (const Insert* e : late) {
    const double height = e->getSillAt();
    if (const auto* opening = cast<WallRectOpening>(e)) document.edit(*opening)->standOnStorey(height);
    else {
      const Edit<FamilyInstance> own = document.edit(static_cast<const FamilyInstance&>(*e));
      own->standAt(height);
      own->besideWidth = hostWidthOf(*own);
    }
  }
  t.commit();
}

}  // namespace Vantrel::Engine
