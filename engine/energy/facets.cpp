/*
 * Turns the faces of solids into flat pieces, moves them while a space is still being shaped, and
 * finds where two spaces face each other. addFaces yields rings in space, which lift may shift;
 * facetOf then lays them into a frame of their own as regions. findPairs lists candidates by
 * distance, and takeCommon cuts what two facets share out of both, so the order in which pairs are
 * taken decides who gets what.
 */
#include "engine/energy/facets.h"
#include <map>
#include <ranges>
#include "engine/geometry/SpaceGrid.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::Vec;

// Each curve leaves out its last point, because the next one along the loop begins there.
std::vector<Vec> cornersOf(const geo::Solid& solid, int firstHalf) {
  std::vector<Vec> corners;
  for (const int half : solid.loop(firstHalf)) {
    const std::vector<Vec> points = solid.curveAlong(half).tessellate(kFlat);
    corners.insert(corners.end(), points.begin(), points.end() - 1);
  }
  return corners;
}

void addFaces(std::vector<SpaceFace>& faces, const geo::Solid& solid, int face) {
  std::vector<geo::Origin> origins{solid.origin(face)};
  for (const auto& [of, origin] : solid.merged)
    if (of == face) origins.push_back(origin);
  const geo::Surface surface = solid.surface(face);
  if (const auto* plane = std::get_if<geo::Plane>(&surface)) {
    SpaceFace& flat = faces.emplace_back(SpaceFace{plane->frame.z(), {}, std::move(origins)});
    for (const int first : solid.loops(face)) {
      std::vector<Vec>& ring = flat.rings.emplace_back(cornersOf(solid, first));
      // The first loop is taken as the outer one and turns with the normal, the others against it.
      // Sums of area vectors then subtract the holes, on which lift and volumeOf rely.
      if ((dot(geo::areaVector(ring), flat.normal) > 0) != (flat.rings.size() == 1)) std::ranges::reverse(ring);
    }
    return;
  }
  const geo::Mesh mesh = solid.mesh(face, kFlat);
  for (const auto& [a, b, c] : mesh.triangles) {
    const auto at = [&](int i) { return mesh.points[std::size_t(i)]; };
    const Vec normal = cross(at(b) - at(a), at(c) - at(a));
    // Triangles with hardly any area are dropped, as their normal would have no usable direction.
    if (length(normal) > geo::kShortCurve) faces.push_back({unit(normal), {{at(a), at(b), at(c)}}, origins, true});
  }
}
Facet facetOf(int space, const SpaceFace& face) {
  Facet facet{space, Frame::onNormal(face.rings[0][0], face.normal), {}, face.origins, {}, face.isBent};
  Region region;
  for (const std::vector<Vec>& corners : face.rings) {
    Ring ring;
    for (const Vec p : corners) ring.push_back({facet.frame.in(p)}), facet.box.add(p);
    const bool isOuter = region.outer.empty();
    if ((area(ring) > 0) != isOuter) std::ranges::reverse(ring);
    (isOuter ? region.outer : region.holes.emplace_back()) = std::move(ring);
  }
  facet.left.push_back(std::move(region));
  return facet;
}
void addFacets(std::vector<Facet>& facets, int space, const geo::Solid& solid, int face) {
  std::vector<SpaceFace> faces;
  addFaces(faces, solid, face);
  for (const SpaceFace& f : faces) facets.push_back(facetOf(space, f));
}

// --- faces that move

static Vec areaVector(const SpaceFace& face) {  // less its holes
  Vec sum;
  for (const Outline3& ring : face.rings) sum += geo::areaVector(ring);
  return sum;
}

// Where several planes that have moved now meet. Where they leave it free, it goes straight up or down.
class MovedCorner {
  // These small weights keep the equations solvable where fewer than three independent planes
  // meet. The vertical one is the smallest, so what the planes leave open goes up or down rather
  // than sideways.
  double sums_[3][3] = {{1e-5, 0, 0}, {0, 1e-5, 0}, {0, 0, 1e-8}};
  Vec right_;
  double least_ = 0, most_ = 0;
public:
  void add(Vec normal, double rise) {
    const double n[]{normal.x, normal.y, normal.z};
    for (int i = 0; i < 3; ++i)
      for (int k = 0; k < 3; ++k) sums_[i][k] += n[i] * n[k];
    // A rise is measured plumb, a plane moves along its normal: with normal (0.6, 0, 0.8), a rise
    // of 1 is 0.8 that way. Upright faces add 0, so corners slide within them.
    right_ += normal * (rise * normal.z);
    least_ = std::min(least_, rise), most_ = std::max(most_, rise);
  }
  Vec way() const {
    if (least_ == 0 && most_ == 0) return {};
    const auto column = [&](int i) { return Vec{sums_[0][i], sums_[1][i], sums_[2][i]}; };
    const Vec a = column(0), b = column(1), c = column(2);
    const double all = dot(a, cross(b, c));
    // Cramer's rule: the right side takes the place of one column after the other.
    const Vec way{dot(right_, cross(b, c)) / all, dot(a, cross(right_, c)) / all, dot(a, cross(b, right_)) / all};
    const double furthest = 2 * std::max(most_, -least_);  // planes that hardly differ meet far away
    // With rises of 0 and 1, a corner may go 2 at most; beyond that it goes straight up by 1, the
    // rise that is largest in size.
    return length(way) <= furthest ? way : Vec{0, 0, std::abs(least_) > most_ ? least_ : most_};
  }
};

void lift(std::span<SpaceFace> faces, std::span<const double> rises) {
  if (std::ranges::all_of(rises, [](double rise) { return rise == 0; })) return;
  const auto place = [](Vec p) {
    // Corners of neighbouring faces may differ by rounding and must still get one key. The offset
    // keeps round values off the edge between two keys: 0.0005 becomes 0.8137, not 0.5.
    const auto step = [](double x) { return std::llround(x * 1000 + 0.3137); };
    return std::array{step(p.x), step(p.y), step(p.z)};
  };
  std::map<std::array<long long, 3>, MovedCorner> corners;
  for (std::size_t i = 0; i < faces.size(); ++i)
    for (const std::vector<Vec>& ring : faces[i].rings)
      for (const Vec p : ring) corners[place(p)].add(faces[i].normal, rises[i]);
  for (SpaceFace& f : faces) {
    // All corners were gathered before the first one moves, and each is looked up by its old
    // place, so it is always found.
    for (std::vector<Vec>& ring : f.rings)
      for (Vec& p : ring) p += corners.find(place(p))->second.way();
    if (dot(areaVector(f), f.normal) < 0) f.normal = -f.normal;  // what was above lies below now
  }
}

// Adds up pyramids from one corner to each face. In a cube of side 2, the three faces at that
// corner give 0 and the others 4 * 2 / 3 each, together 8. The faces must be closed, with rings
// that turn outwards.
double volumeOf(std::span<const SpaceFace> faces) {
  double sum = 0;
  for (const SpaceFace& f : faces) sum += dot(areaVector(f), f.rings[0][0] - faces[0].rings[0][0]) / 3;
  return sum;
}

// Regions in one frame as they look from another one, which looks back.
static Region seenFromBehind(const Region& region, const Frame& from, const Frame& to) {
  // Seen from the other side a ring turns the other way, so its order is reversed to keep outer
  // rings and holes apart.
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
  // Leaves before either facet is changed: without a common part, both keep all they had.
  if (common.empty()) return common;
  a.left = both.regions([](int ofA, int ofB) { return ofA > 0 && ofB <= 0; });
  b.left.clear();
  for (const Region& r : both.regions([](int ofA, int ofB) { return ofA <= 0 && ofB > 0; }))
    b.left.push_back(seenFromBehind(r, a.frame, b.frame));
  return common;
}

// Spaces close only where the two are parallel. Round walls fall into other pieces on either side.
static bool areOpposite(const Facet& a, const Facet& b) {
  // About 11 degrees off for pieces of one round wall, less than a tenth of a degree for all
  // others.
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
    // The reach of the other facet is not known yet, so the search allows for the largest of all;
    // the sum of both reaches decides below.
    const geo::Outline near = a.box.grown(a.isSide() ? a.reach + furthest : kThickestSlab);
    grid.eachNear(near, [&](int k) {
      const Facet& b = facets[std::size_t(k)];
      // Upright pairs would turn up from both sides, so only the lower index reports them. Slabs
      // are searched only from the face that looks down, so there k may be smaller.
      if (b.space == a.space || a.isSide() != b.isSide() || (a.isSide() && k < i)) return;
      if (!b.box.intersects(near) || !areOpposite(a, b)) return;
      const double height = a.frame.height(b.frame.origin), most = a.isSide() ? a.reach + b.reach : kThickestSlab;
      if (height > most || height < -2 * kFlat) return;
      // Rounding must not throw those that are as near into another order: they lie side by side in memory.
      pairs.push_back({std::round(std::abs(height) / geo::kSag) * geo::kSag, i, k});
    });
  }
  // Equal distances are ordered by the two indices, so the order in which the grid finds them does
  // not matter.
  std::ranges::sort(pairs);
  return pairs;
}

}  // namespace Vantrel::Engine
