// A solid as a picture needs it: triangles, edges with the faces beside them, and what a cut through it leaves.
#pragma once
#include "engine/drawing/Scene.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

struct Shell {
  struct Edge {
    geo::Vec from, to;
    geo::Vec left, right;                // outward normals of the faces at its sides, seen from outside
    double leftBend = 0, rightBend = 0;  // of round ones: see Faces::bendOf
  };
  std::vector<std::array<geo::Vec, 3>> triangles;
  std::vector<int> faces;   // of each triangle
  std::vector<Edge> edges;  // without those inside of smooth surfaces, but with their outlines
  geo::Outline box;

  Shell(const Scene::Body& body, const Look& look);
  // Towards the viewer. The faces of a pipe that lies level turn away along its sides, where rounding decides nothing.
  static bool looksUp(const geo::Vec& normal) { return normal.z > 1e-6; }
  std::vector<geo::Region> cut() const;  // at z = 0
};

}  // namespace Vantrel::Engine
