/*
 * Appends shade surfaces to a list for two kinds of things: the parts of slabs that no space
 * covers in plan, and walls that belong to no space. Both work by laying outlines over each other
 * in an arrangement and keeping what the covering ones leave free, then cutting this into pieces
 * without holes. The two share no state and may be called in either order, but the caller must
 * have gathered the feet of the spaces and the bounding walls before.
 */
#include "engine/energy/shades.h"
#include "engine/energy/EnergySlabs.h"
#include "engine/energy/pieces.h"
#include "engine/geometry/SpaceGrid.h"
#include "engine/hosts/Insert.h"
#include "engine/solids/extent.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallJoints.h"
#include "engine/walls/WallLine.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Region, geo::Ring, geo::Vec;

static constexpr double kNarrow = 1;

// Across the narrowest way between two sides.
static double widthOf(const Region& region) {
  double least = 1e300;
  const Ring& ring = region.outer;
  for (const auto& [from, to] : sidesOf(ring)) {
    const Vec2 way = to - from;
    // Too short to give a reliable direction.
    if (geo::length(way) < geo::kSag) continue;
    const Vec2 across = aside(unit(way));
    // The extent of the ring square to this side; a strip 10 by 0.5 gives 0.5 along its long sides
    // and 10 along the short ones, and the least counts.
    const auto [low, high] = std::ranges::minmax(ring, {}, [&](const geo::Side& s) { return dot(s.at, across); });
    least = std::min(least, dot(high.at - low.at, across));
  }
  return least;
}

// Cut along its sides, what is narrow falls off.
static std::vector<Region> withoutNarrow(const Region& region) {
  constexpr std::size_t most = 60;  // sides; with more it is round, and judged as a whole
  std::vector<std::pair<Vec2, Vec2>> sides;
  double around = 0, far = 0;
  eachRing(region, [&](const Ring& ring) {
    for (const auto& [a, b] : sidesOf(ring)) {
      around += geo::length(b - a);
      far = std::max(far, geo::length(a - region.outer[0].at));
      if (geo::length(b - a) > geo::kSag) sides.push_back({a, b});
    }
  });
  if (sides.size() > most) return 2 * area(region) < kNarrow * around ? std::vector<Region>() : std::vector{region};
  Arrangement cut(10 * geo::kNear), left(10 * geo::kNear);
  cut.add(region, Arrangement::first);
  for (const auto& [a, b] : sides) {
    // No two corners are farther apart than twice far, so the prolonged side leaves the region
    // wherever it starts.
    const Vec2 way = unit(b - a) * (2 * far + 1);
    cut.add(a - way, a, 0, Arrangement::divider);
    cut.add(b, b + way, 0, Arrangement::divider);
  }
  for (const Region& r : cut.regions([](int own, int) { return own > 0; }))
    if (widthOf(r) >= kNarrow - geo::kSag) left.add(r, Arrangement::first);
  return left.regions([](int own, int) { return own > 0; });
}

void addSlabShades(std::vector<EnergySurface>& shades, const std::vector<SlabShade>& slabs,
                   const std::vector<SpaceFoot>& feet) {
  constexpr double kReach = 3;  // with all that lies between a slab and the space
  geo::SpaceGrid grid;
  for (std::size_t i = 0; i < feet.size(); ++i) grid.insert(int(i), feet[i].box.grown(geo::kSag));
  for (const auto& [id, linkedId, solid] : slabs)
    for (int face = 0; face < solid->faces(); ++face) {
      const geo::Surface surface = solid->surface(face);
      const auto* plane = std::get_if<geo::Plane>(&surface);
      // Upright and downward faces go, as do round ones. The limit also keeps the division by the
      // same z below away from zero.
      if (!plane || plane->frame.z().z < 0.01) continue;  // it does not look up
      Arrangement plan(10 * geo::kNear);
      geo::Outline box;
      for (const int first : solid->loops(face)) {
        Ring ring;
        for (const int half : solid->loop(first)) {
          const Vec corner = solid->curveAlong(half).from();
          box.add(corner);
          ring.push_back({flat(corner)});
        }
        plan.add(ring, Arrangement::first);
      }
      const geo::Outline near = box.grown(kReach);
      grid.eachNear(near, [&](int i) {
        // The grid only offers candidates; their boxes are compared once more. As these have the
        // full height of the space, slabs within it are covered too.
        if (!feet[std::size_t(i)].box.intersects(near)) return;
        Ring ring;
        for (const Vec2 p : feet[std::size_t(i)].outline) ring.push_back({p});
        // Feet may run either way round, but must count as positive to cover the slab.
        if (area(ring) < 0) std::ranges::reverse(ring);
        plan.add(ring, Arrangement::second);
      });
      const auto there = [&](Vec2 p) {  // upright up to the face
        const Vec at{p.u, p.v, 0};
        // The distance from the plane, divided by the upright part of its normal, is the height to
        // climb: with the normal (0, -0.6, 0.8) through the origin, the point (0, 4) has -2.4,
        // which gives -3 and so the height 3.
        return at - Vec{0, 0, plane->frame.height(at) / plane->frame.z().z};
      };
      for (const Region& beyond : plan.regions([](int own, int covered) { return own > 0 && covered <= 0; }))
        for (const Region& wide : withoutNarrow(beyond))
          for (const Region& piece : withoutHoles(wide)) {
            if (!isSurface(piece)) continue;
            // Outlined in plan first, then each corner is lifted onto the sloping face.
            Outline3 outline = outlineOf(piece, {});
            for (Vec& p : outline) p = there(flat(p));
            shades.push_back({analysis::gbXMLSurfaceType::Shade, {}, id, std::move(outline), {}, -1, linkedId});
          }
    }
}

// What is open in a wall, along it and above its foot.
static std::vector<Ring> holesIn(const VWall& wall, const ModelPlace& place, ElementId phaseId) {
  std::vector<Ring> holes;
  const auto add = [&](const HostOpening& opening) {
    Ring& ring = holes.emplace_back();
    for (const Vec2 p : opening.boundary) ring.push_back({p});
    if (area(ring) < 0) std::ranges::reverse(ring);
  };
  // Inserts that do not stand in this phase leave the wall whole.
  for (const Insert* insert : place.model->users<&Insert::hostId>(wall.id()))
    if (standsIn(place, *insert, phaseId)) std::ranges::for_each(insert->getOpenings(), add);
  std::ranges::for_each(place.model->overview<WallJoints>().getGlass(wall), add);
  return holes;
}

void addWallShades(std::vector<EnergySurface>& shades, const ModelPlace& place, ElementId phaseId,
                   const std::set<const Element*>& bounding,
                   FunctionRef<bool(Vec2 at, double low, double high)> isInSpace) {
  place.model->each<VWall>([&](const VWall& wall) {
    if (!wall.axis || wall.isStacked() || bounding.contains(&wall) || !standsIn(place, wall, phaseId)) return;
    const auto* type = place.model->find<WallType>(wall.typeId);
    if (type && type->getKind() == WallKind::Curtain) return;  // the sun shines through glass
    const geo::Outline box = wall.getExtent();
    const WallLine line = wall.getLine();
    const Vec2 middle = line.plan(line.length() / 2, 0);
    if (box.isEmpty()) return;
    // The box is in the wall's own model, whereas isInSpace expects heights in the document that
    // shows it.
    const double up = place.trf.origin.z;
    // The middle of the wall speaks for the whole of it.
    if (isInSpace(flat(place.trf.point({middle.u, middle.v, 0})), box.min.z + up, box.max.z + up)) return;
    const std::vector<Ring> holes = holesIn(wall, place, phaseId);
    const std::vector<Vec> foot = wall.axis->tessellate(0.1);
    // Holes are measured from the start of the wall, so each flat piece must cover its own stretch
    // of that length.
    double along = 0;
    for (std::size_t i = 1; i < foot.size(); ++i) {
      const Vec from{foot[i - 1].x, foot[i - 1].y, wall.getFoot()};
      const double length = distance(foot[i - 1], foot[i]), low = box.min.z - from.z, high = box.max.z - from.z;
      Arrangement face(10 * geo::kNear);
      face.add(Ring{{{along, low}}, {{along + length, low}}, {{along + length, high}}, {{along, high}}},
               Arrangement::first);
      for (const Ring& hole : holes) face.add(hole, Arrangement::second);
      const Vec way = unit(foot[i] - foot[i - 1]);
      // The origin is set back by what has been passed: for a piece that begins at 7, it lies 7
      // before its first point, and the hole at 8 falls 1 into the piece.
      const geo::Frame frame{place.trf.point(from - way * along), place.trf.vector(way), {0, 0, 1}};
      for (const Region& region : face.regions([](int own, int open) { return own > 0 && open <= 0; }))
        for (const Region& piece : withoutHoles(region)) {
          EnergySurface& shade = shades.emplace_back(
              EnergySurface{analysis::gbXMLSurfaceType::Shade, {}, place.idOf(wall), outlineOf(piece, frame)});
          shade.linkedId = place.linkedIdOf(wall);
          shade.nameAfter(wall);
        }
      along += length;
    }
  });
}

}  // namespace Vantrel::Engine
