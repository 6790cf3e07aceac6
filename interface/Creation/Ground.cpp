/*
 * Makes a topography surface from a list of points, which are first counted and then turned into
 * ground vectors before the element is created.
 */
#include "interface/DB/terrain/ground.h"
#include "engine/terrain/SiteSurface.h"
#include "interface/core/Geometry.h"
#include "interface/Creation/Document.h"
#include "interface/DB/document/Document.h"
#include "interface/DB/terrain/TopographySurface.h"

namespace Vantrel::Tarsil {

Ref<DB::TopographySurface> Creation::Document::NewTopographySurface(const std::vector<DB::XYZ>& points) {
  return call(
      [&](const std::vector<DB::XYZ>& all) {
        // Two points are refused and three pass. groundOf runs before create, so what it throws
        // comes before an element is made.
        if (all.size() < 3) throw Exceptions::ArgumentException("It needs at least 3 points.", "points");
        const std::vector<geo::Vec> ground = groundOf(all);
        return create<DB::TopographySurface>(
            engine(getDocument()), "Failed to create the TopographySurface.",
            [&](eng::ADocument& document) { return eng::SiteSurface::create(document, ground); });
      },
      ARG(points));
}

}  // namespace Vantrel::Tarsil
