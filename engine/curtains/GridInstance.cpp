#include "engine/curtains/GridInstance.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

const CGDriver& GridInstance::getGrid() const { return document().at<CGDriver>(gridId); }
ElementId GridInstance::getHostId() const { return getGrid().hostId; }

void GridInstance::setLocked(bool lock) {
  pinned = lock;
  if (const ElementId ruled = getRuledTypeId(); lock && !(ruled == ElementId())) typeId = ruled;
}

geo::RepPtr GridInstance::getWholeRep() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  const geo::RepPtr rep = type ? fitShape(*type) : nullptr;
  return rep && isMirrored() ? geo::mirrored(*rep) : rep;
}

}  // namespace Vantrel::Engine
