// A panel that stands in a place of a divided surface, and is made to fit it.
#pragma once
#include "engine/adaptive/FittedInstance.h"
#include "engine/dividedSurfaces/DividedSurface.h"

namespace Vantrel::Engine {

class SurfaceTile : public ElementClass<SurfaceTile, FittedInstance> {
public:
  FIELD(ElementId, surfaceId, {}, Link::PartOf);
  FIELD(TilePlace, place);
  bool canBeMoved() const override { return false; }
  bool hasOwnPlace() const override { return false; }
  // The corners of its place, with axes along the next side and out of the surface. An adaptive family has a point for
  // each.
  std::vector<geo::Frame> getPlaces() const override;
  geo::Reference referToPlace(std::size_t i) const override;
  geo::RepPtr getWholeRep() const override;
  geo::Trf getTrf() const override;
  void regenerate(ADocument& document) const override;
protected:
  geo::RepPtr cutAtPlace(const geo::RepPtr& whole, const geo::Trf& at) const override;
private:
  bool isAdaptive() const;
  geo::RepPtr getUncutRep() const;
  mutable geo::RepPtr cut_;  // made when somebody looks
};

}  // namespace Vantrel::Engine
