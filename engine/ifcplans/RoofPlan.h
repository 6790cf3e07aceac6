// What is drawn of a roof, and from where its planes rise.
#pragma once
#include <optional>
#include <vector>
#include "engine/ifcfile/IFCSource.h"

namespace Vantrel::Engine {

inline constexpr double kWeld = 1e-3;  // corners that are closer are one: many files have whole millimetres

struct RoofSide {
  geo::Vec from, to;
  std::optional<double> slope{};  // of the plane that rises from it
  // Of a face that looks down, and lies on its right, seen from above.
  static RoofSide of(geo::Vec from, geo::Vec to, geo::Vec normal);
};
using RoofLoop = std::vector<RoofSide>;  // seen from above, outlines run clockwise and holes counterclockwise

struct RoofHole {
  std::vector<geo::Curve> outline{};
  bool isAcross = false;  // cut at right angles to the slope, else upright
};

struct RoofPlan {
  std::vector<RoofSide> sides{};
  std::vector<RoofHole> holes{};
  double eaves = INFINITY, edge = INFINITY;  // the lowest of each: where a plane begins, and the upper edge over that
};

RoofPlan planOf(std::vector<RoofLoop> loops, double thickness, bool isFromAbove);

struct ShownRoof {
  RoofPlan plan;
  double thickness;                // square to its planes
  std::optional<double> soffit{};  // a level one under the eaves: its height
};
std::optional<ShownRoof> readRoof(
    const std::vector<IFCFace>& faces);  // seen from outside; none: it is of another shape

}  // namespace Vantrel::Engine
