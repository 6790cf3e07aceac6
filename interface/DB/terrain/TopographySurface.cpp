#include "interface/DB/terrain/TopographySurface.h"
#include "engine/terrain/SiteSurface.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"

namespace Vantrel::Tarsil {

// Checked before anything is made.
static std::vector<geo::Vec> groundOf(const std::vector<DB::XYZ>& points) {
  for (const DB::XYZ& p : points) {
    const geo::Vec at = geo::toVec(p);
    const bool isNear = std::max({std::abs(at.x), std::abs(at.y), std::abs(at.z)}) <= geo::kFarthest;
    if (!isNear) throw Exceptions::ArgumentException("A point lies too far away.", "points", FunctionId::ofMember());
  }
  return pointsOf(points);
}

void DB::TopographySurface::AddPoints(const std::vector<XYZ>& points) {
  call(
      [&](const std::vector<XYZ>& more) {
        if (more.empty()) return;
        const std::vector<geo::Vec> ground = groundOf(more);
        change(this, "Failed to add the points to the TopographySurface.", [&] { edit(this)->addPoints(ground); });
      },
      ARG(points));
}

Ref<DB::TopographySurface> Creation::Document::NewTopographySurface(const std::vector<DB::XYZ>& points) {
  return call(
      [&](const std::vector<DB::XYZ>& all) {
        if (all.size() < 3) throw Exceptions::ArgumentException("It needs at least 3 points.", "points");
        const std::vector<geo::Vec> ground = groundOf(all);
        return create<DB::TopographySurface>(
            engine(getDocument()), "Failed to create the TopographySurface.",
            [&](eng::ADocument& document) { return eng::SiteSurface::create(document, ground); });
      },
      ARG(points));
}

}  // namespace Vantrel::Tarsil
