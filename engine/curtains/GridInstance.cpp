/*
 * Answers for the host, place and shape of a panel or mullion from its grid and type whenever
 * asked, so no copy has to follow the grid.
 */
#include "engine/curtains/GridInstance.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

const CGDriver& GridInstance::getGrid() const { return document().at<CGDriver>(gridId); }
ElementId GridInstance::getHostId() const { return getGrid().hostId; }

geo::Feature GridInstance::getFeature(const geo::Reference& part) const {
  return part.name ? Parent::getFeature(part) : geo::Feature{geo::toVec(getLocation())};
}

void GridInstance::setLocked(bool lock) {
  pinned = lock;
  // Unlocking leaves the type alone. Without a ruled type pinned is still set, but isLocked()
  // stays false.
  if (const ElementId ruled = getRuledTypeId(); lock && !(ruled == ElementId())) typeId = ruled;
}

SymbolShapePtr GridInstance::getShapeWith(const ParameterValues& own) const {
  const FamilySymbol* type = getMasterFamilySymbol();
  return type ? fitShape(*type, own) : nullptr;
}

}  // namespace Vantrel::Engine
