// Roofs as shapes of their own, without a document: planes that rise from the sides of a plan.
#pragma once
#include "engine/solids/sew.h"

namespace Vantrel::Engine::geo {

// A side of a roof's plan, and the plane that rises from it. The roof lies on its left.
struct Eave {
  Origin origin;  // names the faces over it, each with its own role
  Vec2 from, to;
  double height = 0;              // where the plane begins
  std::optional<double> slope{};  // from the horizontal; none: a gable, or the side of a hole
};

// How a roof is built up from the planes of its eaves.
struct RoofBody {
  double low = 0, high = 1;        // from the planes to its lower and upper side, measured across the slope
  std::optional<double> soffit{};  // nothing hangs below this height: there its eaves are cut level
};

// Planes rise from all eaves and end where they meet: hips, valleys and ridges. Labels of the plan's sides are indexes
// into `eaves`; a side may be a piece of its eave. An eave's faces have the roles side (upright), start (below) and end
// (above); a negative part looks back from a step in the roof. What no plane closes ends level, named by its first
// gable. The soffit is {0, start}, and a roof without slopes has {0, start} and {0, end}.
SolidPtr roofSolid(std::span<const Region> plan, std::span<const Eave> eaves, const RoofBody&);

}  // namespace Vantrel::Engine::geo
