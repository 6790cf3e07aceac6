// A panel that stands in a place of a divided surface, and is made to fit it.
#pragma once
#include "engine/dividedSurfaces/DividedSurface.h"
#include "engine/families/FamilyInstance.h"

namespace Vantrel::Engine {

class SurfaceTile : public ElementClass<SurfaceTile, FamilyInstance> {
public:
  FIELD(ElementId, surfaceId, {}, Link::DiesWith);
  FIELD(TilePlace, place);
  bool canBeMoved() const override { return false; }
  geo::Trf getTrf() const override;  // its first side runs along x, and it looks along -y
  std::shared_ptr<const geo::Rep> getGeometry() const override;
  void regenerate(ADocument& document) const override;
};

}  // namespace Vantrel::Engine
