#include "engine/ifcimport/IFCImport.h"
#include "engine/datums/Level.h"

namespace Vantrel::Engine {

const Level& IFCImport::levelOf(const IFCAnyHandle& product, double foot) const {
  if (const auto* own = ledger.findMade<Level>(from.getStorey(product))) return *own;
  return *findLevelBelow(document, foot);
}

}  // namespace Vantrel::Engine
