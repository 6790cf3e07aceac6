/*
 * Turns the rooms of a building into closed spaces and typed surfaces with openings. Maker splits
 * the solid of each space into flat facets, then gathers slabs, the holes in them and the terrain.
 * Facets of different spaces that closely face each other are paired, nearest first; what they
 * have in common leaves both and becomes a surface between two spaces. What is left at the end
 * borders on one space. A point within a surface decides its type, and its openings come from the
 * walls it was made from or from holes in nearby slabs.
 */
#include "engine/exchange/EnergyModel.h"
#include <ranges>
#include "engine/curtains/CGDriver.h"
#include "engine/families/FamilyInstance.h"
#include "engine/families/FamilySymbol.h"
#include "engine/geometry/PlanGrid.h"
#include "engine/geometry/region.h"
#include "engine/hosts/Insert.h"
#include "engine/openings/openings.h"
#include "engine/options/DesignOption.h"
#include "engine/phases/ProjectPhase.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/roomSolid.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/terrain/SiteSurface.h"
#include "engine/walls/VWall.h"
#include "engine/walls/WallLine.h"
#include "engine/walls/WallType.h"

namespace Vantrel::Engine {

namespace {

using geo::Arrangement, geo::Frame, geo::Region, geo::Ring, geo::SolidPtr, geo::Vec;

constexpr double kChord = 0.1;       // how far flat surfaces may lie off a round wall
constexpr double kThickestSlab = 3;  // with all that hangs below it

// A flat face of a space. Whatever another space has of it as well leaves it.
struct Facet {
  const RoomElem* space;
  Frame frame;               // z looks out of the space; y leads up, x to the right of who looks at it
  // Starts as one region, holes included. takeCommon replaces it by what remains, which may be
  // several regions or none.
  std::vector<Region> left;  // in its frame
  std::vector<ElementId> sources;
  geo::Outline box;
  // The cosine of 60 degrees is 0.5, so a face counts as a side if it is steeper than that. A roof
  // at 45 degrees has 0.71 and counts as lying.
  bool isSide() const { return std::abs(frame.z().z) < 0.5; }
  bool looksDown() const { return frame.z().z <= -0.5; }
};

// Regions in one frame as they look from another one, which looks back.
Region seenFromBehind(const Region& region, const Frame& from, const Frame& to) {
  // Seen from behind, counterclockwise becomes clockwise, so the corners are taken in reverse;
  // outlines keep a positive area and holes a negative one. The distance between the two planes is
  // lost in the projection.
  const auto turned = [&](const Ring& ring) {
    Ring all;
    for (const geo::Side& s : std::views::reverse(ring)) all.push_back({to.in(from.at(s.at))});
    return all;
  };
  Region seen{turned(region.outer), {}};
  for (const Ring& hole : region.holes) seen.holes.push_back(turned(hole));
  return seen;
}

// What inaccurate corners leave between two surfaces is none.
bool isSurface(const Region& region) {
  double around = 0;
  for (std::size_t i = 0; i < region.outer.size(); ++i)
    around += geo::length(region.outer[(i + 1) % region.outer.size()].at - region.outer[i].at);
  // Weighs the area against the outline: a strip of length L and width w has w * L against about
  // kSag * 2 * L, so it counts from a width of about 2 * kSag.
  return area(region) > geo::kSag * around;
}

// Takes what two facets share out of both and returns it in the frame of a. If they share nothing
// but slivers, both stay as they were.
std::vector<Region> takeCommon(Facet& a, Facet& b) {
  Arrangement both(10 * geo::kNear);
  for (const Region& r : a.left) both.add(r, Arrangement::first);
  for (const Region& r : b.left) both.add(seenFromBehind(r, b.frame, a.frame), Arrangement::second);
  std::vector<Region> common = both.regions([](int ofA, int ofB) { return ofA > 0 && ofB > 0; });
  std::erase_if(common, [](const Region& r) { return !isSurface(r); });
  if (common.empty()) return common;
  a.left = both.regions([](int ofA, int ofB) { return ofA > 0 && ofB <= 0; });
  // What remains of b is found in the frame of a and has to be turned back into its own.
  b.left.clear();
  for (const Region& r : both.regions([](int ofA, int ofB) { return ofA <= 0 && ofB > 0; }))
    b.left.push_back(seenFromBehind(r, a.frame, b.frame));
  return common;
}

// Cut through the middle of each hole, so that each piece has one outline.
std::vector<Region> withoutHoles(const Region& region) {
  if (region.holes.empty()) return {region};
  Arrangement cut(10 * geo::kNear);
  cut.add(region, Arrangement::first);
  const auto [low, high] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.v; });
  for (const Ring& hole : region.holes) {
    const auto [left, right] = std::ranges::minmax(hole, {}, [](const geo::Side& s) { return s.at.u; });
    // The cut reaches 1 past the lowest and highest corner and so crosses the whole region. In a
    // square from 0 to 10 with a hole from 4 to 6, it runs at 5 and leaves two pieces, each with a
    // notch for its half of the hole.
    const double middle = (left.at.u + right.at.u) / 2;
    cut.add({middle, low.at.v - 1}, {middle, high.at.v + 1}, 0, Arrangement::divider);
  }
  return cut.regions([](int own, int) { return own > 0; });
}

// Holes are ignored here, so the region must have none; withoutHoles sees to that beforehand.
Outline3 outlineOf(const Region& region, const Frame& frame) {
  Outline3 outline;
  const std::size_t count = region.outer.size();
  for (std::size_t i = 0; i < count; ++i) {
    // Measured from the last corner that was kept, so that many slight bends add up instead of
    // vanishing one by one.
    const Vec2 before = outline.empty() ? region.outer.back().at : frame.in(outline.back());
    const Vec2 own = region.outer[i].at - before, way = region.outer[(i + 1) % count].at - before;
    // The cross product divided by the length of way is the distance of the corner from the line
    // between its neighbours. For (0, 0), (5, 0), (10, 0) it is 0, and the middle corner goes.
    if (std::abs(way.u * own.v - way.v * own.u) > 10 * geo::kNear * geo::length(way))  // it does not go straight on
      outline.push_back(frame.at(region.outer[i].at));
  }
  return outline;
}

// A room up to the middle of its walls; round ones become flat pieces.
SolidPtr flatSolidOf(const RoomElem& room) {
  std::vector<geo::CurveLoop> loops = room.getBoundary(BoundaryLocationType::WallCenter);
  for (geo::CurveLoop& loop : loops) {
    geo::CurveLoop flat;
    for (std::size_t i = 0; i < loop.curves.size(); ++i) {
      const std::vector<Vec> points = loop.curves[i].tessellate(kChord);
      for (std::size_t k = 1; k < points.size(); ++k) {
        flat.curves.push_back(geo::Curve::line(points[k - 1], points[k]));
        // Keeps one origin per piece, so that a flat piece still knows what its round curve came
        // from. A curve without one gets an empty origin, which keeps both lists equally long.
        flat.origins.push_back(i < loop.origins.size() ? loop.origins[i] : geo::Origin());
      }
    }
    loop = std::move(flat);
  }
  return roomSolid(room, loops, true, false);
}

std::vector<Vec> cornersOf(const geo::Solid& solid, int firstHalf) {
  std::vector<Vec> corners;
  for (const int half : solid.loop(firstHalf)) {
    const std::vector<Vec> points = solid.curveAlong(half).tessellate(kChord);
    // The last point of a curve is the first one of the next, so it is left out.
    corners.insert(corners.end(), points.begin(), points.end() - 1);
  }
  return corners;
}

// The face, or triangles in place of one that is not flat.
void addFacets(std::vector<Facet>& facets, const RoomElem& space, const geo::Solid& solid, int face) {
  Facet facet{&space, {}, {}, {solid.origin(face).source}, {}};
  for (const auto& [of, origin] : solid.merged)
    if (of == face) facet.sources.push_back(origin.source);
  // Each call copies what the pieces of one face have in common and gives the copy a frame of its
  // own, which starts at the first corner.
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
    add(plane->frame.z(), rings);
    return;
  }
  const geo::Mesh mesh = solid.mesh(face, kChord);
  for (const auto& [a, b, c] : mesh.triangles) {
    const auto at = [&](int i) { return mesh.points[std::size_t(i)]; };
    // This normal is as long as twice the area of the triangle. One that is nearly 0 gives no
    // reliable direction, so the triangle is left out.
    const Vec normal = cross(at(b) - at(a), at(c) - at(a));
    if (length(normal) > geo::kShortCurve) add(normal, {{at(a), at(b), at(c)}});
  }
}

// In a floor or a roof: upright through it, whatever its slope.
struct SlabHole {
  const Element* element;
  std::vector<Vec> corners;
  double low, high;  // of the slab
};

// Good for one call of make, which moves the model out at the end. The grids hold indices into
// slabs_ and holes_, and pairs hold indices into facets_, so these lists may grow but must not be
// reordered.
class Maker {
  const ADocument& document_;
  EnergyModel model_;
  std::vector<Facet> facets_;
  std::vector<const SiteSurface*> terrain_;
  std::vector<SolidPtr> slabs_;
  geo::PlanGrid slabsGrid_;
  std::vector<SlabHole> holes_;
  geo::PlanGrid holesGrid_;
  double lowest_ = INFINITY;  // where the building stands, unless there is terrain

  static geo::Box2 planOf(const geo::Outline& box) { return {flat(box.min), flat(box.max)}; }

  std::vector<const RoomElem*> findSpaces(RoomKind kind) const {
    const ElementId last = AllProjectPhases::getLastPhaseId(document_);
    std::vector<const RoomElem*> found;
    document_.elements().each(classOf<RoomElem>(), [&](const Element& e) {
      const auto& room = static_cast<const RoomElem&>(e);
      const auto* option = document_.find<DesignOption>(room.designOptionId);
      if (room.kind == kind && room.isPlaced && room.phaseId == last && (!option || option->getIsPrimary()) &&
          room.getCircuit())
        found.push_back(&room);
    });
    return found;
  }
  void addSpace(const RoomElem& room) {
    // Two solids of one room: the one up to the middle of the walls gives facets that can meet
    // those of the neighbours, the other, from the default boundary, gives the volume. If either
    // is missing, the room is left out.
    const SolidPtr solid = flatSolidOf(room), own = solid ? roomSolid(room, room.getBoundary(), true, false) : nullptr;
    if (!own) return;
    EnergySpace space{&room, own->mass().volume, {}};
    const std::size_t first = facets_.size();
    for (int face = 0; face < solid->faces(); ++face) addFacets(facets_, room, *solid, face);
    // The shell is drawn now, while a facet still has its one whole region; pairing takes parts of
    // it away later.
    for (const Facet& f : std::span(facets_).subspan(first))
      for (const Region& r : withoutHoles(f.left[0])) space.shell.push_back(outlineOf(r, f.frame));
    lowest_ = std::min(lowest_, solid->outline().min.z);
    model_.spaces.push_back(std::move(space));
  }
  void addHole(const Element& element, std::vector<Vec> corners, const geo::Outline& slab) {
    geo::Outline box;
    for (const Vec p : corners) box.add(p);
    if (box.isEmpty()) return;
    // The number is the index that the hole gets in the next line, so the two steps belong
    // together.
    holesGrid_.insert(int(holes_.size()), planOf(box));
    holes_.push_back({&element, std::move(corners), slab.min.z, slab.max.z});
  }
  void addHolesIn(const Slab& slab) {
    const geo::Extent reach = slab.getExtent();
    for (const Element* e : slab.getOpenings()) {
      std::vector<Vec> corners;
      for (const geo::Curve& side : static_cast<const OpeningBase*>(e)->getBoundary()) {
        const std::vector<Vec> points = side.tessellate(kChord);
        corners.insert(corners.end(), points.begin(), points.end() - 1);
      }
      addHole(*e, std::move(corners), reach);
    }
    for (const Insert* insert : document_.users<&Insert::hostId>(slab.id())) {
      const auto* instance = cast<FamilyInstance>(insert);
      const FamilySymbol* type = instance && instance->liesOnHost ? instance->getMasterFamilySymbol() : nullptr;
      if (!type) continue;
      for (const SolidPtr& cut : type->getShape(0, instance->boundParameters).voids()) {
        // Takes the box around the cut before the instance places it, and then moves its four
        // lower corners into the model. A round cut thus counts as the rectangle around it.
        const auto [min, max] = cut->outline();
        std::vector<Vec> corners{min, {max.x, min.y, min.z}, {max.x, max.y, min.z}, {min.x, max.y, min.z}};
        for (Vec& p : corners) p = instance->getTrf().point(p);
        addHole(*instance, std::move(corners), reach);
      }
    }
  }
  void addGlass(const Slab& slab, const geo::Solid& solid) {
    for (int face = 0; face < solid.faces(); ++face) {
      const geo::Surface surface = solid.surface(face);
      const auto* plane = std::get_if<geo::Plane>(&surface);
      // A pane counts once, by its lower face; upright and upper faces fail this test. The slab
      // itself becomes the element of the hole.
      if (plane && plane->frame.z().z < -0.01) addHole(slab, cornersOf(solid, solid.loops(face)[0]), solid.outline());
    }
  }
  void findSlabs() {
    document_.elements().each(classOf<Slab>(), [&](const Element& e) {
      const auto& slab = static_cast<const Slab&>(e);
      // A slab that does not bound rooms counts neither as a floor nor with its holes.
      const geo::RepPtr rep = slab.boundsRooms ? e.getGeometry() : nullptr;
      if (!rep) return;
      const bool isGlass = !CGDriver::gridsOf(slab).empty();
      for (const geo::Node& node : rep->nodes)
        if (const auto* solid = std::get_if<SolidPtr>(&node.shape); solid && *solid && (*solid)->faces()) {
          slabsGrid_.insert(int(slabs_.size()), planOf((*solid)->outline()));
          slabs_.push_back(*solid);
          if (isGlass) addGlass(slab, **solid);
        }
      if (!isGlass) addHolesIn(slab);
    });
  }

  // --- what a surface is

  bool isSlabBelow(Vec at) const {
    // The line starts a little above the point, so as to meet a slab whose top lies exactly there.
    // For a point at 10 and a slab from 9 to 10, the hits at 10 and 9 both count; one at 6.5 would
    // lie below 10 - 3 = 7 and does not.
    const geo::Curve way = geo::Curve::line(at + Vec{0, 0, geo::kSag}, at - Vec{0, 0, kThickestSlab});
    bool is = false;
    slabsGrid_.eachNear({flat(at), flat(at)}, [&](int number) {
      const geo::Solid& slab = *slabs_[std::size_t(number)];
      for (int face = 0; face < slab.faces() && !is; ++face)
        for (const geo::Hit& hit : slab.hits(face, way))
          is |= hit.point.z <= at.z + geo::kSag && hit.point.z >= at.z - kThickestSlab &&
                slab.where(face, hit.uv).at != geo::Place::outside;
    });
    return is;
  }
  // The centre of an L-shaped region could lie outside of it, the middle of a triangle cannot.
  // Holes are ignored, so the region must have none.
  static Vec pointIn(const Region& region, const Frame& frame) {  // the middle of its largest triangle
    std::vector<Vec2> points;
    std::vector<int> ring;
    for (const geo::Side& s : region.outer) ring.push_back(int(points.size())), points.push_back(s.at);
    double most = 0;
    Vec2 found = points[0];
    for (const auto& [a, b, c] : geo::triangulate(points, {ring})) {
      const Vec2 p = points[std::size_t(a)], q = points[std::size_t(b)], r = points[std::size_t(c)];
      if (const double size = std::abs(cross(q - p, r - p)); size > most) most = size, found = (p + q + r) * (1.0 / 3);
    }
    return frame.at(found);
  }
  // Of several terrains at one spot, the highest counts. Where none covers it, the lowest point of
  // the spaces takes its place, so the spaces have to be added before.
  double groundAt(Vec at) const {
    std::optional<double> height;
    for (const SiteSurface* s : terrain_)
      if (const auto own = s->getHeightAt(flat(at))) height = std::max(height.value_or(*own), *own);
    return height.value_or(lowest_);
  }
  std::vector<const VWall*> wallsOf(const Facet& f) const {
    std::vector<const VWall*> walls;
    for (const ElementId id : f.sources)
      if (const auto* wall = document_.find<VWall>(id)) walls.push_back(wall);
    return walls;
  }
  // One point decides for the whole region. With the ground at 0, a floor that borders on one
  // space is SlabOnGrade at 0.5, RaisedFloor at 10 and UndergroundSlab at -2.
  EnergySurfaceType typeOf(const Facet& f, const Region& region, bool isShared) const {
    using enum EnergySurfaceType;
    constexpr double kStep = 1;  // by which a floor on the ground may lie above or below it
    const Vec at = pointIn(region, f.frame);
    if (f.isSide()) {
      const bool isBuilt = std::ranges::any_of(f.sources, [&](ElementId id) { return document_.find<HostObj>(id); });
      // Air is asked first: a side with no host element among its sources is Air even if it is
      // shared or lies below the ground.
      return !isBuilt ? Air : isShared ? InteriorWall : at.z < groundAt(at) ? UndergroundWall : ExteriorWall;
    }
    // The facet of a shared region that is no side looks down, because findPairs puts that one
    // first. So the search for a slab starts at the floor of the upper space.
    if (isShared) return isSlabBelow(at) ? InteriorFloor : Air;
    const double above = at.z - groundAt(at);
    if (!f.looksDown()) return above < 0 ? UndergroundCeiling : Roof;
    return above > kStep ? RaisedFloor : above < -kStep ? UndergroundSlab : SlabOnGrade;
  }

  // --- surfaces

  static void addOpening(EnergySurface& surface, const Facet& f, const Region& region, const Element& element,
                         Ring ring) {
    // The test below asks for a positive winding, so the ring has to run counterclockwise. An
    // opening that reaches past the region is cut off at its edge; if it falls apart, each piece
    // becomes an opening of the same element.
    if (area(ring) < 0) std::ranges::reverse(ring);
    Arrangement both(10 * geo::kNear);
    both.add(region, Arrangement::first);
    both.add(ring, Arrangement::second);
    for (const Region& r : both.regions([](int own, int hole) { return own > 0 && hole > 0; }))
      if (isSurface(r)) surface.openings.push_back({&element, outlineOf(r, f.frame)});
  }
  void addHoles(EnergySurface& surface, const Facet& f, const Region& region) const {
    holesGrid_.eachNear(planOf(f.box), [&](int number) {
      const SlabHole& hole = holes_[std::size_t(number)];
      // Leaves out slabs at other heights: for one from 9 to 10, facets that lie wholly above 13
      // or wholly below 6.
      if (f.box.min.z > hole.high + kThickestSlab || f.box.max.z < hole.low - kThickestSlab) return;
      Ring ring;
      // Moves the corner straight up or down onto the plane of the facet. With the normal (0, 0,
      // -1) and a corner 2 above the plane, height is -2, and -2 / -1 = 2 is what it goes down.
      // Sides do not come here, so the divisor is at least 0.5 in size.
      for (const Vec p : hole.corners) ring.push_back({f.frame.in(p - Vec{0, 0, f.frame.height(p) / f.frame.z().z})});
      addOpening(surface, f, region, *hole.element, std::move(ring));
    });
  }
  void addOpenings(EnergySurface& surface, const Facet& f, const Region& region, const VWall& wall) const {
    const auto* type = document_.find<WallType>(wall.typeId);
    // A curtain wall counts as a single opening as large as the surface, and its inserts are not
    // asked.
    if (type && type->getKind() == WallKind::Curtain) {
      surface.openings.push_back({&wall, surface.outline});
      return;
    }
    // Inserts of the whole wall are looked up too, if that is another one, and are measured along
    // its own line and from its own foot.
    const auto* whole = document_.find<VWall>(wall.getWholeId());
    for (const VWall* host : whole&& whole != &wall ? std::vector{&wall, whole} : std::vector{&wall}) {
      // How far along the wall the ends of the surface lie; between them, it runs beside it.
      const WallLine line = host->getLine();
      const auto [first, last] = std::ranges::minmax(region.outer, {}, [](const geo::Side& s) { return s.at.u; });
      const double left = first.at.u, width = last.at.u - left;
      const double from = line.unrolled(flat(f.frame.at({left, 0}))).v;
      // Negative where the wall runs against the x axis of the surface.
      const double length = line.unrolled(flat(f.frame.at({left + width, 0}))).v - from;
      // A surface across the wall has almost no length along it, and the division below needs one.
      if (std::abs(length) < geo::kShortCurve) continue;
      for (const Insert* insert : document_.users<&Insert::hostId>(host->id()))
        for (const HostOpening& opening : insert->getOpenings()) {
          // Goes from the measure of the wall to that of the surface. With left 0, width 10, from
          // 12 and length -10, a corner at 5 along the wall comes to (5 - 12) / -10 * 10 = 7.
          // Heights start at the foot of the wall and are taken relative to the origin of the
          // frame.
          Ring ring;
          for (const Vec2 p : opening.boundary)
            ring.push_back({{left + (p.u - from) / length * width, host->getFoot() + p.v - f.frame.origin.z}});
          const auto [start, end] = std::ranges::minmax(ring, {}, [](const geo::Side& s) { return s.at.u; });
          if (end.at.u <= left || start.at.u >= left + width) continue;
          addOpening(surface, f, region, *insert, std::move(ring));
        }
    }
  }
  void addSurfaces(const Facet& f, const std::vector<Region>& regions, const RoomElem* other) {
    for (const Region& whole : regions)
      for (const Region& region : withoutHoles(whole)) {
        // Asked again here, since the cuts through holes can leave new slivers.
        if (!isSurface(region)) continue;
        EnergySurface surface{typeOf(f, region, other), {f.space}, outlineOf(region, f.frame)};
        // The outline looks out of the space of f, so that one stays first in the list.
        if (other) surface.spaces.push_back(other);
        if (f.isSide())
          for (const VWall* wall : wallsOf(f)) addOpenings(surface, f, region, *wall);
        else addHoles(surface, f, region);
        model_.surfaces.push_back(std::move(surface));
      }
  }

  // Two faces that look at each other: in the middle of a wall, or above and below a floor.
  struct Pair {
    double distance;
    int first, second;  // the first looks down, where they do not stand upright
    // Compares the distance first; the numbers settle ties, so that the order does not depend on
    // how the pairs were found.
    auto operator<=>(const Pair&) const = default;
  };
  std::vector<Pair> findPairs() const {
    geo::PlanGrid grid;
    for (int i = 0; i < int(facets_.size()); ++i) grid.insert(i, planOf(facets_[std::size_t(i)].box));
    std::vector<Pair> pairs;
    for (int i = 0; i < int(facets_.size()); ++i) {
      const Facet& a = facets_[std::size_t(i)];
      if (!a.isSide() && !a.looksDown()) continue;
      // Flat pieces of a round wall may be off by kChord on either side, hence twice that. Between
      // a ceiling and the floor above it, a whole slab may lie.
      const double most = a.isSide() ? 2 * kChord : kThickestSlab;
      grid.eachNear(planOf(a.box.grown(a.isSide() ? most : 0)), [&](int k) {
        const Facet& b = facets_[std::size_t(k)];
        // Two sides would find each other twice, so the one with the lower number takes the pair.
        // Other facets need no such rule, because a looks down and b has to face it.
        if (b.space == a.space || a.isSide() != b.isSide() || (a.isSide() && k < i)) return;
        // Allows for about 11 degrees by which the two may miss facing each other exactly.
        if (dot(a.frame.z(), b.frame.z()) > -0.98 || !a.box.grown(most).intersects(b.box)) return;
        // Measured outwards from a: a floor at 10 that looks down and a ceiling at 9 below it give
        // 1. A negative height means that the spaces overlap, which is accepted up to twice the
        // chord.
        const double height = a.frame.height(b.frame.origin);
        if (height <= most && height >= -2 * kChord) pairs.push_back({std::abs(height), i, k});
      });
    }
    std::ranges::sort(pairs);
    return pairs;
  }

public:
  explicit Maker(const ADocument& document) : document_(document) {}
  EnergyModel make() {
    std::vector<const RoomElem*> spaces = findSpaces(RoomKind::Space);
    if (spaces.empty()) spaces = findSpaces(RoomKind::Room);
    for (const RoomElem* space : spaces) addSpace(*space);
    findSlabs();
    document_.elements().each(classOf<SiteSurface>(),
                              [&](const Element& e) { terrain_.push_back(static_cast<const SiteSurface*>(&e)); });
    // What takeCommon hands out is gone for later pairs. So where several facets lie behind one
    // another, the nearest gets the surface and those farther off share what is left.
    for (const Pair& p : findPairs()) {
      Facet &a = facets_[std::size_t(p.first)], &b = facets_[std::size_t(p.second)];
      addSurfaces(a, takeCommon(a, b), b.space);
    }
    // Has to wait until the pairs are done, since until then left still holds what a neighbour may
    // take.
    for (const Facet& f : facets_) addSurfaces(f, f.left, nullptr);
    return std::move(model_);
  }
};

}  // namespace

EnergyModel EnergyModel::of(const ADocument& document) { return Maker(document).make(); }

}  // namespace Vantrel::Engine
