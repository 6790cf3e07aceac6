// A panel that stands in a place of a divided surface, and is made to fit it. The points of an adaptive family lie in
// the corners of the place.
#pragma once
#include "engine/adaptive/FittedInstance.h"
#include "engine/dividedSurfaces/DividedSurface.h"

namespace Vantrel::Engine {

class SurfaceTile : public ElementClass<SurfaceTile, FittedInstance> {
public:
  FIELD(ElementId, surfaceId, {}, Link::DiesWith);
  FIELD(TilePlace, place);
  bool canBeMoved() const override { return false; }
  std::vector<geo::Frame> getPlaces() const override;  // none: its family has no such points
  geo::Reference referToPlace(std::size_t i) const override;
  geo::Trf getTrf() const override;  // its first side runs along x, and it looks along -y
  std::shared_ptr<const geo::Rep> getGeometry() const override;
  void regenerate(ADocument& document) const override;
};

}  // namespace Vantrel::Engine
