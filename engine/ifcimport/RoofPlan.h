// What is drawn of a roof, and from where its planes rise.
#pragma once
#include <optional>
#include <vector>
#include "engine/geometry/curve.h"

namespace Vantrel::Engine {

struct RoofSide {
  geo::Vec from, to;
  std::optional<double> slope{};  // of the plane that rises from it
  // Of a face that looks down, and lies on its right, seen from above.
  static RoofSide of(geo::Vec from, geo::Vec to, geo::Vec normal);
};
using RoofLoop = std::vector<RoofSide>;  // seen from above, outlines run clockwise and holes counterclockwise

struct RoofPlan {
  std::vector<RoofSide> sides{};
  std::vector<std::vector<geo::Curve>> holes{};
  double eaves = INFINITY, edge = INFINITY;  // the lowest of each: where a plane begins, and the upper edge over that
};

}  // namespace Vantrel::Engine
