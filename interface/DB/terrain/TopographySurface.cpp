/*
 * Takes points for the ground from a caller and adds them to the engine's surface. They go through
 * groundOf first, and the change begins only after that, so a point that is refused leaves the
 * surface untouched.
 */
#include "interface/DB/terrain/TopographySurface.h"
#include "engine/terrain/SiteSurface.h"
#include "interface/core/Geometry.h"
#include "interface/DB/terrain/ground.h"

namespace Vantrel::Tarsil {

std::vector<geo::Vec> groundOf(const std::vector<DB::XYZ>& points) {
  for (const DB::XYZ& p : points) {
    const geo::Vec at = geo::toVec(p);
    // Each axis is held to the limit by itself, and a point exactly on it is still accepted.
    const bool isNear = std::max({std::abs(at.x), std::abs(at.y), std::abs(at.z)}) <= geo::kFarthest;
    if (!isNear) throw Exceptions::ArgumentException("A point lies too far away.", "points", FunctionId::ofMember());
  }
  return pointsOf(points);
}

void DB::TopographySurface::AddPoints(const std::vector<XYZ>& points) {
  call(
      [&](const std::vector<XYZ>& more) {
        // Without points no change is begun at all.
        if (more.empty()) return;
        const std::vector<geo::Vec> ground = groundOf(more);
        change(this, "Failed to add the points to the TopographySurface.", [&] { edit(this)->addPoints(ground); });
      },
      ARG(points));
}

}  // namespace Vantrel::Tarsil
