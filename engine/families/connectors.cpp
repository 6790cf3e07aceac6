// Where instances are joined to others.
#include "engine/families/Family.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/families/shape.h"

namespace Vantrel::Engine {

std::span<const Connector> FamilyInstance::getConnectors() const {
  // The span looks into the shape's own list and copies nothing, so it must not outlive that
  // shape. Without a shape it is empty.
  const SymbolShapePtr shape = getShape();
  return shape ? std::span<const Connector>(shape->connectors) : std::span<const Connector>();
}

geo::Frame FamilyInstance::placeOf(const Connector& connector) const {
  const geo::Frame& own = connector.place;
  const geo::Trf within{own.x, own.y, own.z(), own.origin};
  // The right-hand transform acts first: the place within the family, reflected if the instance is
  // mirrored, is then carried to where the instance stands.
  const geo::Trf there = getTrf() * (isMirrored() ? inMirror(within) : within);
  return {there.origin, there.x, there.y};
}

bool FamilyInstance::canDrive(ElementId driverId) const {
  return hasOwnParameter(driverId) && isParameterModifiable(driverId);
}

}  // namespace Vantrel::Engine
