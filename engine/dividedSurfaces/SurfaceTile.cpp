#include "engine/dividedSurfaces/SurfaceTile.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using geo::Vec;

// A quarter turn of the panels: they begin with the next side.
static std::size_t firstCorner(const DividedSurface& surface, std::size_t count) {
  return std::size_t(int(surface.componentRotation) / 90) % count;
}

// Counterclockwise seen from where the panel looks; mirrored ones go the other way round.
std::vector<geo::Frame> SurfaceTile::getPlaces() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  const auto* surface = document().find<DividedSurface>(surfaceId);
  const DividedSurface::Corners* corners = surface ? surface->getCorners(place) : nullptr;
  if (!symbol || !corners || AdaptivePoints::of(document().at<Family>(symbol->familyId)).empty()) return {};
  const std::size_t count = corners->size(), first = firstCorner(*surface, count);
  const bool isBackwards = surface->isComponentFlipped != surface->isComponentMirrored;
  const Vec out = surface->getOut(place) * (surface->isComponentFlipped ? -1 : 1);
  const auto corner = [&](std::size_t i) {
    return (*corners)[(first + (isBackwards ? count - i % count : i)) % count];
  };
  std::vector<geo::Frame> places;
  for (std::size_t i = 0; i < count; ++i) {
    const Vec along = corner(i + 1) - corner(i), x = unit(along - out * dot(along, out));
    places.push_back({corner(i), x, cross(out, x)});
  }
  return places;
}
geo::Reference SurfaceTile::referToPlace(std::size_t) const {
  return document().at<DividedSurface>(surfaceId).referToTile(place);
}

geo::Trf SurfaceTile::getTrf() const {
  if (!getPlaces().empty()) return Parent::getTrf();
  const auto& surface = document().at<DividedSurface>(surfaceId);
  const DividedSurface::Corners* corners = surface.getCorners(place);
  if (!corners) return {};
  const std::size_t count = corners->size();
  const std::size_t first = firstCorner(surface, count);
  const Vec start = (*corners)[first], along = (*corners)[(first + 1) % count] - start;
  const Vec out = surface.getOut(place) * (surface.isComponentFlipped ? -1 : 1);
  const Vec x = unit(along - out * dot(along, out)) * (surface.isComponentFlipped ? -1 : 1);
  return {x, -out, cross(out, x), start + along / 2};
}

// A panel without a drawing of its own fills its place. One that is drawn stands on the middle of the first side.
geo::RepPtr SurfaceTile::getGeometry() const {
  if (!getPlaces().empty()) return Parent::getGeometry();
  const FamilySymbol* symbol = getMasterFamilySymbol();
  const auto* surface = document().find<DividedSurface>(surfaceId);
  const DividedSurface::Corners* corners = surface ? surface->getCorners(place) : nullptr;
  if (!symbol || !corners) return nullptr;
  geo::Trf trf = getTrf();
  geo::RepPtr shape;
  if (document().at<Family>(symbol->familyId).definition) {
    shape = symbol->getRep();
    if (shape && surface->isComponentMirrored) shape = geo::transformed(*shape, {{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {}});
  } else {
    trf = {trf.x, trf.z, -trf.y, trf.origin};  // flat on the surface
    const geo::Trf inward = *trf.inverse();
    DividedSurface::Corners local;
    for (const Vec p : *corners) local.push_back(inward.point(p));
    if (surface->isComponentFlipped) std::reverse(local.begin(), local.end());
    shape = surface->getPanel(local, symbol->thickness);
  }
  if (!shape) return nullptr;
  return std::make_shared<const geo::Rep>(geo::Rep{{geo::Node{geo::Instance{ElementId(0), typeId, trf, shape}}}});
}

void SurfaceTile::regenerate(ADocument& document) const {
  if (!getPlaces().empty()) Parent::regenerate(document);
  location_ = geo::toXYZ(getTrf().origin);
}

}  // namespace Vantrel::Engine
