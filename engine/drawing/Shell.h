// A solid as a picture needs it: triangles, edges with the faces beside them, and what a cut through it leaves.
#pragma once
#include <unordered_map>
#include "engine/drawing/Scene.h"
#include "engine/geometry/region.h"

namespace Vantrel::Engine {

// Thousands of doors are one solid: it is cut into triangles once.
class SharedMeshes {
  std::unordered_map<const geo::Solid*, std::vector<geo::Mesh>> known_;
public:
  SharedMeshes() = default;
  SharedMeshes(const Scene& scene, const std::vector<char>& wanted);
  const std::vector<geo::Mesh>* of(const Scene::Body& body) const {  // null: it has its own
    const auto found = known_.find(body.solid.get());
    return found == known_.end() ? nullptr : &found->second;
  }
};

// Of many bodies, one shell takes the next after another: kept side by side, they would fill the memory.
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

  void take(const Scene::Body& body, const Look& look, const SharedMeshes& meshes = {});
  // Towards the viewer. The faces of a pipe that lies level turn away along its sides, where rounding decides nothing.
  static bool looksUp(const geo::Vec& normal) { return normal.z > 1e-6; }
  std::vector<geo::Region> cut() const;                                  // at z = 0
  bool isRound(int face) const { return areRound_[std::size_t(face)]; }  // of a body that is seen

private:
  using Ends = std::array<std::array<long long, 3>, 2>;
  struct Open {  // an edge of which only one face has come
    Ends ends;
    Edge edge;
    int next;  // in its list
  };
  std::vector<char> areRound_;  // by face
  std::vector<Open> open_;
  std::vector<int> lists_;  // by what their ends come to
  int& find(const Ends& ends);
  void addEdges(bool mayEnd);
};

}  // namespace Vantrel::Engine
