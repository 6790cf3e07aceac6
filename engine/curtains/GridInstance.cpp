#include "engine/curtains/GridInstance.h"
#include "engine/document/ADocument.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

const CGDriver& GridInstance::getGrid() const { return document().at<CGDriver>(gridId); }
ElementId GridInstance::getHostId() const { return getGrid().hostId; }

bool GridInstance::isParameterModifiable(ElementId id) const {
  const bool isPhase = id == BuiltInParameter::PHASE_CREATED || id == BuiltInParameter::PHASE_DEMOLISHED;
  return !isPhase && Parent::isParameterModifiable(id);
}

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
