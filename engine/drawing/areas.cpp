#include "engine/drawing/areas.h"

namespace Vantrel::Engine {

using geo::Vec;

// Its border in the picture, one ring after the other. None: the view looks along it, or does not reach it.
static std::vector<geo::Ring> ringsOf(const Scene::Area& area, const Look& look) {
  std::vector<geo::Ring> rings;
  std::optional<double> height;
  Vec last;
  for (const geo::Curve& side : area.border) {
    if (rings.empty() || distance(side.from(), last) > geo::kNear) rings.emplace_back();
    last = side.to();
    std::vector<Vec> path = side.tessellate(2e-5 * look.scale);
    path.pop_back();  // where the next one begins
    for (const Vec p : path) {
      const Vec seen = look.see(p);
      if (!height) height = seen.z;
      if (std::abs(seen.z - *height) > 1e-4 || (look.cuts && (seen.z > 0 || seen.z < -look.depth))) return {};
      rings.back().push_back({{seen.x, seen.y}});
    }
  }
  return rings;
}

std::vector<geo::Region> areaOnPaper(std::vector<geo::Ring> rings, const Look& look) {
  geo::Arrangement all(1e-5);
  for (geo::Ring& ring : rings) {
    if (geo::area(ring) < 0) std::reverse(ring.begin(), ring.end());
    all.add(ring, geo::Arrangement::first);
  }
  const geo::Vec2 a = look.min, b = look.max;
  all.add(geo::Ring{{a}, {{b.u, a.v}}, {b}, {{a.u, b.v}}}, geo::Arrangement::second);
  std::vector<geo::Region> seen;
  try {
    seen = all.regions([](int inside, int inView) { return inside % 2 == 1 && inView > 0; });
  } catch (const geo::GeometryError&) {}  // nobody can tell what lies within a tangle
  for (geo::Region& r : seen) {
    for (geo::Side& s : r.outer) s.at = look.onPaper(s.at);
    for (geo::Ring& hole : r.holes)
      for (geo::Side& s : hole) s.at = look.onPaper(s.at);
  }
  return seen;
}

void drawAreas(Drawing& out, const Scene& scene) {
  for (const Scene::Area& area : scene.areas) {
    const std::vector<geo::Region> seen = areaOnPaper(ringsOf(area, scene.look), scene.look);
    if (!seen.empty()) out.area(area.fill, seen);
  }
}

}  // namespace Vantrel::Engine
