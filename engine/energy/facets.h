// The flat faces of spaces, and how two spaces share what lies between them.
#pragma once
#include <span>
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
// The same while it may still move: its rings, the outer one first.
struct SpaceFace {
  geo::Vec normal;  // out of the space
  std::vector<std::vector<geo::Vec>> rings;
  std::vector<geo::Origin> origins;
  bool isBent = false;
  bool isUpright() const { return std::abs(normal.z) < 0.01; }
};
// The face of a solid, or triangles in place of one that is not flat.
void addFaces(std::vector<SpaceFace>& faces, const geo::Solid& solid, int face);
Facet facetOf(int space, const SpaceFace& face);
void addFacets(std::vector<Facet>& facets, int space, const geo::Solid& solid, int face);
// Moves all faces of a space up, each by its own way. Corners go where those now meet that met there: it stays closed.
void lift(std::span<SpaceFace> faces, std::span<const double> rises);
double volumeOf(std::span<const SpaceFace> faces);                        // of what they enclose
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
