/*
 * Fits a panel into its tile of a divided surface and cuts its shape at the surface's border.
 * getPlaces() turns the tile's corners into frames, and getTrf() derives the position from the
 * first two. getUncutRep() chooses the shape by whether the family is adaptive, has a definition
 * or has none, and getWholeRep() keeps the cut result until regenerate() drops it.
 */
#include "engine/dividedSurfaces/SurfaceTile.h"
#include "engine/adaptive/AdaptivePoints.h"
#include "engine/families/Family.h"
#include "engine/families/FamilySymbol.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

std::vector<Frame> SurfaceTile::getPlaces() const {
  const auto* surface = document().find<DividedSurface>(surfaceId);
  const DividedSurface::Corners* corners = surface ? surface->getCorners(place) : nullptr;
  if (!corners) return {};
  DividedSurface::Corners around = *corners;
  // The first corner keeps its place: 0 1 2 3 becomes 0 3 2 1.
  if (surface->isMirrored) std::reverse(around.begin() + 1, around.end());  // what ran to the left runs to the right
  // With four corners, 180 begins at corner 2; with three, 270 gives 3 % 3 = 0, the first again.
  const std::size_t count = around.size(), first = std::size_t(int(surface->componentRotation) / 90) % count;
  std::rotate(around.begin(), around.begin() + std::ptrdiff_t(first), around.end());  // a quarter turn: the next side
  if (surface->isComponentMirrored) std::reverse(around.begin(), around.end());
  const Vec out = surface->getOut(place) * (surface->isComponentFlipped ? -1 : 1);
  std::vector<Frame> places;
  for (const auto& [from, to] : sidesOf(around)) {
    // A side may lean out of the plane across out; taking that part away keeps the axes at right
    // angles.
    const Vec along = to - from, x = unit(along - out * dot(along, out));
    places.push_back({from, x, cross(out, x)});
  }
  return places;
}

geo::Reference SurfaceTile::referToPlace(std::size_t) const {
  return document().at<DividedSurface>(surfaceId).referToTile(place);
}

bool SurfaceTile::isAdaptive() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  const auto* family = symbol ? document().find<Family>(symbol->familyId) : nullptr;
  return family && family->definition && !AdaptivePoints::of(*family).empty();
}

// Others stand on the middle of their first side, upright on the surface, and look out of it.
geo::Trf SurfaceTile::getTrf() const {
  const std::vector<Frame> places = getPlaces();
  if (places.empty() || isAdaptive()) return Parent::getTrf();
  const Frame& at = places[0];
  const auto& surface = document().at<DividedSurface>(surfaceId);
  // One mirroring reverses the order of the sides, two restore it. The sign makes up for a single
  // one, so that the third axis keeps to the same side of the first edge.
  const double inward = surface.isMirrored == surface.isComponentMirrored ? 1
                                                                          : -1;  // its sides run the other way round
  return {at.x, -at.z(), at.y * inward, (at.origin + places[1].origin) / 2};
}

// A panel without a drawing of its own fills its place.
geo::RepPtr SurfaceTile::getUncutRep() const {
  const FamilySymbol* symbol = getMasterFamilySymbol();
  const std::vector<Frame> places = getPlaces();
  if (!symbol || places.empty()) return nullptr;
  // The parent's version is named because the one of this class would call back here without end.
  if (isAdaptive()) return Parent::getWholeRep();
  if (document().at<Family>(symbol->familyId).definition) return symbol->getRep();
  const geo::Trf inward = *getTrf().inverse();
  DividedSurface::Corners corners;
  for (const Frame& f : places) corners.push_back(inward.point(f.origin));
  return document().at<DividedSurface>(surfaceId).getPanel(corners, symbol->thickness);
}

geo::RepPtr SurfaceTile::getWholeRep() const {
  // A null result is not remembered, so it is worked out again at each call.
  if (!cut_) cut_ = cutAtPlace(getUncutRep(), getTrf());
  return cut_;
}

geo::RepPtr SurfaceTile::cutAtPlace(const geo::RepPtr& whole, const geo::Trf& at) const {
  return whole ? document().at<DividedSurface>(surfaceId).cutAtBorder(place, whole, at) : nullptr;
}

void SurfaceTile::regenerate(ADocument& document) const {
  // Dropped before the parent runs, so that nothing asking for the shape meanwhile gets the old
  // cut.
  cut_ = nullptr;
  Parent::regenerate(document);
}

}  // namespace Vantrel::Engine
