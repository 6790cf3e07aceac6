#include "engine/curtains/GridInstance.h"
#include "engine/cuts/SolidCut.h"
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

geo::RepPtr GridInstance::getGeometry() const {
  const FamilySymbol* type = getMasterFamilySymbol();
  geo::RepPtr rep = type ? fitShape(*type) : nullptr;
  if (!rep) return nullptr;
  if (isMirrored()) rep = geo::mirrored(*rep);
  const geo::Instance placed{ElementId(0), typeId, getTrf(), rep};
  return shapeLessCuts(*this, std::make_shared<const geo::Rep>(geo::Rep{{{placed}}}));
}

}  // namespace Vantrel::Engine
