#include "engine/energy/facets.h"
#include <ranges>
#include "engine/geometry/SpaceGrid.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::Vec;

std::vector<Vec> cornersOf(const geo::Solid& solid, int firstHalf) {
  std::vector<Vec> corners;
  for (const int half : solid.loop(firstHalf)) {
    const std::vector<Vec> points = solid.curveAlong(half).tessellate(kFlat);
    corners.insert(corners.end(), points.begin(), points.end() - 1);
  }
  return corners;
}

void addFacets(std::vector<Facet>& facets, int space, const geo::Solid& solid, int face) {
  Facet facet{space, {}, {}, {solid.origin(face)}, {}, false};
  for (const auto& [of, origin] : solid.merged)
    if (of == face) facet.origins.push_back(origin);
  const auto add = [&](Vec normal, const std::vector<std::vector<Vec>>& rings) {
    Facet own = facet;
    own.frame = Frame::onNormal(rings[0][0], normal);
    Region region;
    for (const std::vector<Vec>& corners : rings) {
      Ring ring;
      for (const Vec p : corners) ring.push_back({own.frame.in(p)}), own.box.add(p);
      const bool isOuter = region.outer.empty();
      if ((area(ring) > 0) != isOuter) std::ranges::reverse(ring);
      (isOuter ? region.outer : region.holes.emplace_back()) = std::move(ring);
    }
    own.left.push_back(std::move(region));
    facets.push_back(std::move(own));
  };
  const geo::Surface surface = solid.surface(face);
  if (const auto* plane = std::get_if<geo::Plane>(&surface)) {
    std::vector<std::vector<Vec>> rings;
    for (const int first : solid.loops(face)) rings.push_back(cornersOf(solid, first));
    return add(plane->frame.z(), rings);
  }
  const geo::Mesh mesh = solid.mesh(face, kFlat);
  facet.isBent = true;
  for (const auto& [a, b, c] : mesh.triangles) {
    const auto at = [&](int i) { return mesh.points[std::size_t(i)]; };
    const Vec normal = cross(at(b) - at(a), at(c) - at(a));
    if (length(normal) > geo::kShortCurve) add(normal, {{at(a), at(b), at(c)}});
  }
}

// Regions in one frame as they look from another one, which looks back.
static Region seenFromBehind(const Region& region, const Frame& from, const Frame& to) {
  const auto turned = [&](const Ring& ring) {
    Ring all;
    for (const geo::Side& s : std::views::reverse(ring)) all.push_back({to.in(from.at(s.at))});
    return all;
  };
  Region seen{turned(region.outer), {}};
  for (const Ring& hole : region.holes) seen.holes.push_back(turned(hole));
  return seen;
}
std::vector<Region> takeCommon(Facet& a, Facet& b) {
  Arrangement both(10 * geo::kNear);
  for (const Region& r : a.left) both.add(r, Arrangement::first);
  for (const Region& r : b.left) both.add(seenFromBehind(r, b.frame, a.frame), Arrangement::second);
  std::vector<Region> common = both.regions([](int ofA, int ofB) { return ofA > 0 && ofB > 0; });
  std::erase_if(common, [](const Region& r) { return !isSurface(r); });
  if (common.empty()) return common;
  a.left = both.regions([](int ofA, int ofB) { return ofA > 0 && ofB <= 0; });
  b.left.clear();
  for (const Region& r : both.regions([](int ofA, int ofB) { return ofA <= 0 && ofB > 0; }))
    b.left.push_back(seenFromBehind(r, a.frame, b.frame));
  return common;
}

// Spaces close only where the two are parallel. Round walls fall into other pieces on either side.
static bool areOpposite(const Facet& a, const Facet& b) {
  constexpr double kRound = -0.98, kParallel = -1 + 1e-6;
  const auto isOfOther = [&](const geo::Origin& o) {
    return std::ranges::any_of(b.origins, [&](const geo::Origin& p) { return o.source == p.source; });
  };
  const bool isOneRound = a.isBent && b.isBent && std::ranges::any_of(a.origins, isOfOther);
  return dot(a.frame.z(), b.frame.z()) <= (isOneRound ? kRound : kParallel);
}
std::vector<FacetPair> findPairs(const std::vector<Facet>& facets) {
  geo::SpaceGrid grid;
  double furthest = 0;
  for (int i = 0; i < int(facets.size()); ++i) {
    grid.insert(i, facets[std::size_t(i)].box);
    furthest = std::max(furthest, facets[std::size_t(i)].reach);
  }
  std::vector<FacetPair> pairs;
  for (int i = 0; i < int(facets.size()); ++i) {
    const Facet& a = facets[std::size_t(i)];
    if (!a.isSide() && !a.looksDown()) continue;
    const geo::Outline near = a.box.grown(a.isSide() ? a.reach + furthest : kThickestSlab);
    grid.eachNear(near, [&](int k) {
      const Facet& b = facets[std::size_t(k)];
      if (b.space == a.space || a.isSide() != b.isSide() || (a.isSide() && k < i)) return;
      if (!b.box.intersects(near) || !areOpposite(a, b)) return;
      const double height = a.frame.height(b.frame.origin), most = a.isSide() ? a.reach + b.reach : kThickestSlab;
      if (height > most || height < -2 * kFlat) return;
      // Rounding must not throw those that are as near into another order: they lie side by side in memory.
      pairs.push_back({std::round(std::abs(height) / geo::kSag) * geo::kSag, i, k});
    });
  }
  std::ranges::sort(pairs);
  return pairs;
}

}  // namespace Vantrel::Engine
