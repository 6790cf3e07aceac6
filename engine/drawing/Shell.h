// A solid as a picture needs it: triangles, edges with the faces beside them, and what a cut through it leaves.
#pragma once
#include "engine/drawing/Look.h"
#include "engine/geometry/region.h"
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

struct Shell {
  struct Edge {
    geo::Vec from, to;
    geo::Vec left, right;  // outward normals of the faces at its sides, seen from outside
  };
  std::vector<std::array<geo::Vec, 3>> triangles;
  std::vector<int> faces;   // of each triangle
  std::vector<Edge> edges;  // without those inside of smooth surfaces, but with their outlines
  geo::Outline box;

  Shell(const geo::Solid& solid, const geo::Trf& placed, const Look& look);
  std::vector<geo::Region> cut() const;  // at z = 0
};

}  // namespace Vantrel::Engine
