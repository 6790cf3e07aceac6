// Where buildings stand in the ground, chimneys in a roof, and that in a wall: the line in which its surface meets
// theirs. Nobody looks at the underside.
#pragma once
#include <vector>
#include "engine/solids/solid.h"

namespace Vantrel::Engine {

class GroundLine {
  std::vector<std::array<geo::Vec, 3>> triangles_;  // those that look up; of a solid, also upright ones
  geo::Outline box_;
  std::vector<std::vector<int>> cells_;  // of each square from above, the triangles that reach into it
  double square_ = 1;
  int across_ = 1, along_ = 1;
  GroundLine(std::span<const geo::Mesh> surfaces, const geo::Trf& placed, double leastSeen);  // from above
  template<class F> void eachCell(const geo::Outline& part, F found) const;
public:
  explicit GroundLine(const geo::Mesh& ground) : GroundLine(std::span(&ground, 1), {}, 1e-9) {}
  GroundLine(const geo::Solid& solid, const geo::Trf& placed);
  void eachMeeting(const geo::Solid& solid, const geo::Trf& placed, FunctionRef<void(geo::Vec, geo::Vec)> draw) const;
};

}  // namespace Vantrel::Engine
