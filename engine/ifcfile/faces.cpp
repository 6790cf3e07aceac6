/*
 * Turns loose faces, given as loops of corners, into solids and flat outlines, and solids back
 * into faces. For a solid, faces are grouped by plane, the sides that they share cancel out in
 * Outlines, and the regions that remain are sewn together; if the sewing fails, triangles are
 * tried instead. The order of corners in a loop tells where a face looks, and holes run against
 * their outer loop, so areas and volumes have signs on which the steps rely. Faces that enclose
 * nothing can become thin plates.
 */
#include "engine/ifcfile/faces.h"
#include <algorithm>
#include "engine/solids/sew.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Frame, geo::Patch, geo::Region, geo::Ring, geo::SolidPtr, geo::Vec, geo::Vec2;

// Holes run the other way and so subtract themselves: a square of 4 by 4 with a hole of 1 by 1
// gives (0, 0, 16) + (0, 0, -1) = (0, 0, 15). The length is the area, the direction is where the
// face looks.
Vec areaVector(const IFCFace& face) {
  Vec sum;
  for (const std::vector<Vec>& loop : face) sum += geo::areaVector(loop);
  return sum;
}

// Positive if the faces look outwards, negative if inwards. For a cube of side 1, the three faces
// through the tip give 0 and the other three 1/3 each, together 1.
double volumeOf(std::span<const IFCFace> faces) {  // of the pyramids over them
  double volume = 0;
  const Vec* tip = nullptr;
  for (const IFCFace& face : faces)
    if (!face.empty() && !face[0].empty()) {
      // For a closed skin any tip gives the same sum; a corner of the body keeps the distances
      // short, and so the rounding small, where it stands far from the origin.
      if (!tip) tip = &face[0][0];
      volume += dot(face[0][0] - *tip, areaVector(face)) / 3;
    }
  return volume;
}

// Turns all faces or none: it helps where they agree with each other, not where some of them look
// the wrong way among others.
std::vector<IFCFace> outward(std::vector<IFCFace> faces) {
  if (volumeOf(faces) < 0)
    for (IFCFace& face : faces)
      for (std::vector<Vec>& loop : face) std::ranges::reverse(loop);
  return faces;
}

void addSweep(std::vector<IFCFace>& faces, IFCFace outline, Vec sweep) {
  // The first loop is the outer one and has to turn along the sweep, the others against it. Only
  // then do the sides made below look outwards, or into the holes, whichever way the caller's
  // loops ran.
  for (std::vector<Vec>& loop : outline)
    if ((dot(areaVector({loop}), sweep) > 0) != (&loop == &outline[0])) std::ranges::reverse(loop);
  IFCFace foot = outline, head = outline;
  for (std::vector<Vec>& loop : foot) std::ranges::reverse(loop);
  for (std::vector<Vec>& loop : head)
    for (Vec& p : loop) p = p + sweep;
  for (const std::vector<Vec>& loop : outline)
    for (const auto& [a, b] : sidesOf(loop)) faces.push_back({{a, b, b + sweep, a + sweep}});
  faces.push_back(std::move(foot));
  faces.push_back(std::move(head));
}

std::vector<Vec> cornersOf(const std::vector<geo::Curve>& loop, const geo::Trf& place) {
  std::vector<Vec> corners;
  for (const geo::Curve& c : loop) {
    const std::vector<Vec> points = c.transformed(place).tessellate();
    // The last point of a curve is the first of the next, so it is left out: two half circles of 9
    // points each give 16 corners. This needs a closed loop.
    corners.insert(corners.end(), points.begin(), points.end() - 1);
  }
  return corners;
}

void addSweep(std::vector<IFCFace>& faces, const IFCSweep& sweep) {
  IFCFace outline;
  for (const std::vector<geo::Curve>& loop : sweep.loops) outline.push_back(cornersOf(loop));
  addSweep(faces, std::move(outline), sweep.by);
}

bool hasSlope(const IFCFace& face) {
  constexpr double kSlip = 0.01;
  for (const std::vector<Vec>& loop : face)
    for (const auto& [from, to] : sidesOf(loop)) {
      // Both the rise and the run have to exceed the slip: a side that rises 0.005 over a length
      // of 3 still counts as level.
      const Vec side = to - from;
      if (std::abs(side.z) > kSlip && std::hypot(side.x, side.y) > kSlip) return true;
    }
  return false;
}

// solidOf asks this first, since corners are later rounded to whole cells, and llround gives no
// defined result for what is too large or no number.
bool areInReach(std::span<const IFCFace> faces) {
  return std::ranges::all_of(faces, [](const IFCFace& face) {
    return std::ranges::all_of(face, [](const std::vector<Vec>& loop) {
      return std::ranges::all_of(loop, [](Vec p) { return length(p) < geo::kFarthest; });  // what is no number is not
    });
  });
}

// --- in one plane

void Outlines::add(const IFCFace& face, const Frame& plane) {
  // Corners that round to one cell count as the same: within 1e-5, both 0.999996 and 1.000004 give
  // 100000.
  const auto cell = [&](double x) { return std::int64_t(std::llround(x / within_)); };
  for (const std::vector<Vec>& loop : face)
    for (const auto& [start, end] : sidesOf(loop)) {
      const Vec2 a = plane.in(start), b = plane.in(end);
      // The ends are put in order, so that a side gets the same key from both of its faces, and
      // the sign of turns keeps the way it ran. A side whose ends fall into one cell passes
      // neither test and is dropped.
      const std::array from{cell(a.u), cell(a.v)}, to{cell(b.u), cell(b.v)};
      if (from < to) edges_.push_back({{from[0], from[1], to[0], to[1]}, a, b, 1});
      if (to < from) edges_.push_back({{to[0], to[1], from[0], from[1]}, b, a, -1});
    }
}

std::optional<std::vector<Region>> Outlines::regions() {
  constexpr std::size_t kMostSides = 2000;  // beyond, it is a mesh
  // Brings sides with the same ends next to each other, so that comparing with the last one kept
  // is enough to add up their turns.
  std::ranges::sort(edges_, {}, &Edge::ends);
  std::vector<Edge> left;
  for (const Edge& e : edges_) {
    if (!left.empty() && left.back().ends == e.ends) left.back().turns += e.turns;
    else left.push_back(e);
    // Only odd or even matters here, and -1 & 1 is 1 as well, so two uses cancel whichever way
    // they ran.
    if (isAnyWay_) left.back().turns &= 1;
    // Two faces that look the same way run along a shared side in opposite directions: 1 - 1 = 0,
    // and it vanishes. A third use would start a new entry, so the sum stays right.
    if (left.back().turns == 0) left.pop_back();
  }
  edges_ = std::move(left);
  if (edges_.size() > kMostSides) return {};
  Arrangement all(within_);
  for (const Edge& e : edges_)
    for (int i = 0; i < std::abs(e.turns); ++i)
      all.add(e.turns > 0 ? e.from : e.to, e.turns > 0 ? e.to : e.from, 0, Arrangement::first);
  // With faces looking anywhere, the directions of sides mean nothing any more. Turning one round
  // changes a count by 2 or not at all, so odd stays odd.
  return all.regions([&](int turns, int) { return isAnyWay_ ? turns & 1 : turns != 0; });
}

// Goes round until it has passed every corner in a row without a loss, or only two are left.
static void simplify(Ring& ring, double within) {
  for (std::size_t i = 0, kept = 0; ring.size() > 2 && kept < ring.size();) {
    const std::size_t n = ring.size(), next = (i + 1) % n;
    const Vec2 before = ring[(i + n - 1) % n].at, way = ring[next].at - before, to = ring[i].at - before;
    // The corner's distance from the line between its neighbours is the cross product divided by
    // that line's length. For neighbours (0, 0) and (4, 0) and a corner (2, 0.002), 0.008 is less
    // than 0.003 * 4 = 0.012, and it goes. Neighbours in one place mean a spike, which goes too.
    const bool isStraight = length(way) < geo::kShortCurve || std::abs(cross(way, to)) < within * length(way);
    if (isStraight || length(to) < geo::kShortCurve) {
      ring.erase(ring.begin() + std::ptrdiff_t(i));
      // The corner before the lost one has a new neighbour and may now lie straight itself, so
      // step back and count a whole round afresh.
      kept = 0;
      i = (i > 0 ? i - 1 : 0) % ring.size();
    } else i = next, ++kept;
  }
}
// Averages opposite sides and sets the shorter direction square to the longer. With 0.003 allowed,
// (0, 0), (4, 0), (4.002, 2), (0, 2) becomes a rectangle of 4.001 by 2. If any corner would have
// to move farther than allowed, the ring stays as it is.
static void squareUp(Ring& ring, double within) {
  if (ring.size() != 4) return;
  const auto at = [&](std::size_t i) { return ring[i].at; };
  const Vec2 middle = (at(0) + at(1) + at(2) + at(3)) * 0.25;
  Vec2 along = (at(1) - at(0) + at(2) - at(3)) * 0.5, across = (at(3) - at(0) + at(2) - at(1)) * 0.5;
  const double width = length(along), depth = length(across);
  // Also keeps the divisions below from dividing by zero.
  if (width < within || depth < within) return;
  // The sign of the cross product is kept, so that a hole still runs the way it did.
  if (width > depth) across = Vec2{-along.v, along.u} * (std::copysign(depth, cross(along, across)) / width);
  else along = Vec2{across.v, -across.u} * (std::copysign(width, cross(along, across)) / depth);
  const Vec2 corners[]{middle - (along + across) * 0.5, middle + (along - across) * 0.5,
                       middle + (along + across) * 0.5, middle + (across - along) * 0.5};
  for (std::size_t i = 0; i < 4; ++i)
    if (length(corners[i] - at(i)) > within) return;
  for (std::size_t i = 0; i < 4; ++i) ring[i].at = corners[i];
}
bool simplify(Region& region, double within) {
  // Squaring comes second, because a rectangle may have more than four corners until the straight
  // ones are gone.
  geo::eachRing(region, [&](Ring& ring) { simplify(ring, within), squareUp(ring, within); });
  std::erase_if(region.holes, [](const Ring& hole) { return hole.size() < 3; });
  return region.outer.size() > 2;
}

std::vector<Region> outlinesAt(double height, std::span<const IFCFace> faces) {
  // Level faces count whether they look up or down, hence any way.
  Outlines outlines(kRounded, true);
  for (const IFCFace& face : faces)
    if (std::ranges::all_of(face, [&](const std::vector<Vec>& loop) {
          return std::ranges::all_of(loop, [&](Vec p) { return std::abs(p.z - height) <= kRounded; });
        }))
      outlines.add(face, {});
  std::vector<Region> regions = outlines.regions().value_or(std::vector<Region>());
  std::erase_if(regions, [](Region& r) { return !simplify(r, kRounded); });
  return regions;
}

// --- as solids

static geo::Origin originOf(std::size_t face) { return {{}, std::int32_t(face) + 1, 0, geo::Role::side}; }

// Those in one plane as one.
static std::vector<Patch> patchesOf(std::span<const IFCFace> faces, std::size_t most) {
  // The key is the rounded normal and the distance from the origin: a face looking up at height
  // 2.5 gives {0, 0, 10000, 25000}. The two sides of a thin plate have opposite normals and so
  // never meet in one group.
  std::map<std::array<std::int64_t, 4>, std::vector<const IFCFace*>> planes;
  for (const IFCFace& face : faces) {
    const Vec spread = areaVector(face);
    // Without an area there is no normal to divide out.
    if (length(spread) < 1e-12) continue;
    const Vec normal = unit(spread);
    const auto cell = [](double x) { return std::int64_t(std::llround(x * 1e4)); };
    planes[{cell(normal.x), cell(normal.y), cell(normal.z), cell(dot(normal, face[0][0]))}].push_back(&face);
  }
  std::vector<Patch> patches;
  if (planes.size() > most) return patches;
  for (const auto& [plane, together] : planes) {
    const Frame frame = Frame::onNormal((*together[0])[0][0], areaVector(*together[0]));
    Outlines outlines(kExact, false);
    for (const IFCFace* face : together) outlines.add(*face, frame);
    for (Region& r : outlines.regions().value_or(std::vector<Region>()))
      patches.push_back({originOf(patches.size()), frame, std::move(r)});
  }
  return patches;
}

// Corners of a face that were rounded lie in no plane: those of a triangle do.
static std::vector<Patch> trianglesOf(std::span<const IFCFace> faces, std::size_t most) {
  std::vector<Patch> patches;
  if (faces.size() > most) return patches;
  for (const IFCFace& face : faces) {
    const Vec spread = areaVector(face);
    if (length(spread) < 1e-12) continue;
    // This plane serves only to divide the face. Each triangle gets its own below, through its
    // three real corners, so that neighbours still meet there.
    const Frame plane = Frame::onNormal(face[0][0], spread);
    std::vector<Vec> corners;
    std::vector<Vec2> drawn;
    // The rings hold indices that are good for corners and drawn alike, so both have to grow
    // together.
    std::vector<std::vector<int>> rings;
    for (const std::vector<Vec>& loop : face) {
      rings.emplace_back();
      for (const Vec p : loop)
        rings.back().push_back(int(corners.size())), corners.push_back(p), drawn.push_back(plane.in(p));
    }
    for (const std::array<int, 3>& triangle : geo::triangulate(drawn, std::move(rings))) {
      const auto at = [&](std::size_t i) { return corners[std::size_t(triangle[i])]; };
      const Vec normal = cross(at(1) - at(0), at(2) - at(0));
      if (length(normal) < 1e-12) continue;
      const Frame own = Frame::onNormal(at(0), normal);
      patches.push_back({originOf(patches.size()), own, {{{own.in(at(0))}, {own.in(at(1))}, {own.in(at(2))}}, {}}});
    }
  }
  return patches;
}

SolidPtr solidOf(std::span<const IFCFace> faces, std::size_t most) {
  if (!areInReach(faces)) return nullptr;
  std::vector<IFCFace> turned;
  // The span has to point at something that lives on: turned holds the reversed copy until the
  // sewing is over.
  if (volumeOf(faces) < 0) faces = turned = outward({faces.begin(), faces.end()});
  for (const auto patchesFrom : {&patchesOf, &trianglesOf}) try {
      const std::vector<Patch> patches = patchesFrom(faces, most);
      // Four faces are the fewest that enclose anything, as in a tetrahedron. A wrong count ends
      // the search at once; triangles get their turn only after a failed sewing.
      if (patches.size() < 4 || patches.size() > most) return nullptr;
      if (SolidPtr solid = geo::sew(patches)) return solid;
    } catch (const geo::GeometryError&) {}  // they leave gaps
  return nullptr;
}

// Makes a closed plate of each patch: its front, a back moved behind it, and a narrow face along
// each side of each ring.
SolidPtr sheetsOf(std::span<const IFCFace> faces, std::size_t most) {
  const std::vector<Patch> patches = patchesOf(faces, most);
  if (patches.empty() || patches.size() > most) return nullptr;
  geo::Outline box;
  for (const IFCFace& face : faces)
    for (const std::vector<Vec>& loop : face)
      for (const Vec p : loop) box.add(p);
  // Small things get thinner plates: a diagonal of 2 gives 0.003, one of 0.1 gives 0.001.
  const double thickness = std::min(kRounded, 0.01 * distance(box.min, box.max));
  geo::PlanarBuilder solid;
  std::size_t made = 0;
  for (const Patch& patch : patches) {
    Region region = patch.region;
    if (!simplify(region, kExact)) continue;
    const Frame& front = patch.frame;
    // Turning y while x stays makes the back look the other way.
    const Frame back{front.at({}, -thickness), front.x, -front.y};
    std::vector<std::vector<int>> fronts, backs;
    geo::eachRing(region, [&](const Ring& ring) {
      fronts.emplace_back(), backs.emplace_back();
      for (const geo::Side& s : ring) {
        fronts.back().push_back(solid.corner(front.at(s.at)));
        backs.back().push_back(solid.corner(front.at(s.at, -thickness)));
      }
    });
    const auto addSide = [&](const std::vector<std::vector<int>>& rings, const Frame& frame) {
      solid.face(originOf(made++), frame, rings[0]);
      for (std::size_t i = 1; i < rings.size(); ++i) solid.hole(rings[i]);
    };
    addSide(fronts, front);
    for (std::size_t ring = 0; ring < fronts.size(); ++ring)
      for (std::size_t i = 0, n = fronts[ring].size(); i < n; ++i) {
        const std::size_t next = (i + 1) % n;
        const geo::Ring& drawn = ring == 0 ? region.outer : region.holes[ring - 1];
        const Vec a = front.at(drawn[i].at), b = front.at(drawn[next].at);
        // Outer rings and holes run in opposite ways, so this normal points away from the material
        // for both.
        solid.face(originOf(made++), Frame::onNormal(a, cross(b - a, front.z())),
                   std::array{backs[ring][i], backs[ring][next], fronts[ring][next], fronts[ring][i]});
      }
    // Only now: the narrow faces above pair the corners of back and front by index.
    for (std::vector<int>& ring : backs) std::ranges::reverse(ring);
    addSide(backs, back);
  }
  return made > 0 ? solid.finish() : nullptr;
}

// Takes the corner at which each half edge starts, so a loop of n sides gives n corners and none
// is repeated at the end.
void addFaces(std::vector<IFCFace>& faces, const geo::Solid& solid) {
  for (int face = 0; face < solid.faces(); ++face) {
    IFCFace& made = faces.emplace_back();
    for (const int half : solid.loops(face)) {
      std::vector<Vec>& corners = made.emplace_back();
      for (const int side : solid.loop(half))
        corners.push_back(solid.corners[std::size_t(solid.halves[std::size_t(side)].from)]);
    }
  }
}

}  // namespace Vantrel::Engine
