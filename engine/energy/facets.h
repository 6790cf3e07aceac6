// The flat faces of spaces, and how two spaces share what lies between them.
#pragma once
#include "engine/energy/pieces.h"
#include "engine/geometry/box.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

inline constexpr double kFlat = 0.1;        // how far flat surfaces may lie off a round wall
inline constexpr double kThickestSlab = 3;  // with all that hangs below it

// A flat face of a space. Whatever another space has of it as well leaves it.
struct Facet {
  int space;
  geo::Frame frame;               // z looks out of the space; y leads up, x to the right of who looks at it
  std::vector<geo::Region> left;  // in its frame
  std::vector<geo::Origin> origins;
  geo::Outline box;
  bool isBent = false;   // a flat piece of something round
  double reach = kFlat;  // upright ones look so far for another space, and as far as that one looks
  bool isSide() const { return std::abs(frame.z().z) < 0.5; }
  bool looksDown() const { return frame.z().z <= -0.5; }
};
// The face of a solid, or triangles in place of one that is not flat.
void addFacets(std::vector<Facet>& facets, int space, const geo::Solid& solid, int face);
std::vector<geo::Vec> cornersOf(const geo::Solid& solid, int firstHalf);  // along a loop

// Two that look at each other: in the middle of a wall, or above and below a floor.
struct FacetPair {
  double distance;
  int first, second;  // the first looks down, where they do not stand upright
  auto operator<=>(const FacetPair&) const = default;
};
std::vector<FacetPair> findPairs(const std::vector<Facet>& facets);  // the nearest first
std::vector<geo::Region> takeCommon(Facet& a, Facet& b);             // in the frame of the first

}  // namespace Vantrel::Engine
