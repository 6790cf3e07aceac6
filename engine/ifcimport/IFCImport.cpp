#include "engine/ifcimport/IFCImport.h"
#include "engine/datums/Level.h"

namespace Vantrel::Engine {

const Level& IFCImport::levelOf(const IFCAnyHandle& product, double foot) const {
  if (const auto* own = ledger.findMade<Level>(from.getStorey(product))) return *own;
  const Level *below = nullptr, *lowest = nullptr;
  document.elements().each(classOf<Level>(), [&](const Element& e) {
    const auto& level = static_cast<const Level&>(e);
    if (!lowest || level.elevation < lowest->elevation) lowest = &level;
    if (level.elevation <= foot + geo::kShortCurve && (!below || level.elevation > below->elevation)) below = &level;
  });
  return *(below ? below : lowest);
}

}  // namespace Vantrel::Engine
