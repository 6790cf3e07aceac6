#include "engine/rooms/roomSlabs.h"
#include "engine/document/places.h"
#include "engine/geometry/planes.h"
#include "engine/links/TxlLink.h"
#include "engine/roofs/Roof.h"
#include "engine/rooms/circuits.h"
#include "engine/rooms/RoomBounds.h"
#include "engine/rooms/RoomElem.h"
#include "engine/rooms/StandingWalls.h"
#include "engine/solids/extrusion.h"
#include "engine/solids/make.h"

namespace Vantrel::Engine {

using geo::Arrangement, geo::Curve, geo::CurveLoop, geo::GeometryError, geo::Outline, geo::Origin, geo::Plane,
    geo::Region, geo::Ring, geo::Role, geo::Solid, geo::SolidPtr, geo::Surface, geo::Vec;
using geo::kNear, geo::kShortCurve;

// --- slabs, wherever they are drawn

Outline RoomSlab::getBox() const {
  const Outline own = slab->getExtent();
  return place.link && !own.isEmpty() ? geo::BoundedSpace{place.trf, own.min, own.max}.outline() : own;
}

std::vector<SolidPtr> RoomSlab::getSolids() const {
  const auto* glass = slab->getThickness() > 0 ? nullptr : cast<RoofBase>(slab);
  const SolidPtr skin = glass ? glass->getSkin() : nullptr;
  const geo::RepPtr rep = skin ? std::make_shared<const geo::Rep>(geo::Rep{{{.shape = skin}}}) : slab->getShapeAt(when);
  std::vector<SolidPtr> all = rep ? solidsOf(*rep, place.trf) : std::vector<SolidPtr>();
  std::erase_if(all, [](const SolidPtr& solid) { return !solid->faces(); });
  return all;
}

Origin RoomSlab::sideAt(int number) const {
  if (!place.link) return {slab->id(), number, 0, Role::side};
  const int first = slab->id().get_IntegerValue() * kLinkedFaces;
  return {place.link->id(), first + number % kLinkedFaces, number / kLinkedFaces, Role::side, place.number};
}

std::vector<RoomSlab> slabsAround(const RoomElem& room, const Outline& box) {
  std::vector<RoomSlab> all;
  const PlanKey plan = room.getPlanKey();
  for (const ModelPlace& place : ModelPlace::in(room.document())) {
    if (place.link && !RoomBounds::stands(*place.link, plan)) continue;
    place.model->overview<Places>().eachNear<Slab>(place.into(box), [&](const Slab& slab) {
      const RoomSlab there{&slab, place, place.link ? Standpoint() : plan.when()};
      if (slab.boundsRooms && box.intersects(there.getBox()) &&
          (place.link ? ModelPlace::stands(slab) : RoomBounds::stands(slab, plan)))
        all.push_back(there);
    });
  }
  return all;
}

geo::Heights heightsIn(const Solid& slab, Vec2 at, Vec* normal) {
  const auto [min, max] = slab.outline();
  const Curve way = Curve::line({at.u, at.v, min.z - 1}, {at.u, at.v, max.z + 1});
  geo::Heights heights;
  for (int face = 0; face < slab.faces(); ++face)
    for (const geo::Hit& hit : slab.hits(face, way)) {
      if (slab.where(face, hit.uv).at == geo::Place::outside) continue;
      if (normal && hit.point.z < heights.low) *normal = -slab.at(face, hit.uv).normal;
      heights.add({hit.point.z, hit.point.z});
    }
  return heights;
}

// --- what they take

namespace {

constexpr double kKneeHigh = 2;     // walls that rise no higher carry no roof over a hole, and glass lies no higher
constexpr double kLowRoof = 1;      // nobody builds a stage of it; a room may stand on that of the storey below
constexpr double kAtEdge = 0.02;    // so near to its edge, a slab that ends in a wall has wall on both sides
constexpr double kOffMiddle = 0.4;  // of a wall: in its middle, corners are nobody's
constexpr double kStep = 0.25;      // so much higher or lower, finishes lie on a floor
constexpr double kBeyond = 0.125;   // what covers a room up to its border goes on so far

// A straight piece of the border of a room, which lies on its left.
struct RoomBorder {
  Vec2 from, to;
  Vec2 way() const { return unit(to - from); }
  Vec2 out() const { return aside(way()) * -1; }
};

class Taking {
  const RoomElem& room_;
  const Outline box_;
  const RoomReach reach_;
  const std::vector<RoomSlab> slabs_;
  const StandingWalls walls_;
  std::vector<RoomBorder> borders_;
  std::vector<SolidPtr> taken_;

  static bool looksDown(const Solid& solid, int face) {
    const Surface surface = solid.surface(face);
    if (const auto* plane = std::get_if<Plane>(&surface)) return plane->frame.z().z < -0.01;
    const auto [least, most] = solid.envelope(face);
    return solid.at(face, (least + most) * 0.5).normal.z < -0.01;
  }
  static bool isFlat(const Solid& solid, int face) { return std::holds_alternative<Plane>(solid.surface(face)); }

  // --- walls on which a slab ends

  // It does not matter to which face of its walls a slab was drawn. Where there is nothing but wall between its edge
  // and the border of the room, it ends at that: it is wider there, or narrower.
  struct Strips {
    std::vector<Ring> more{}, less{};
  };
  void addUpToBorder(Strips& strips, Vec2 from, Vec2 to, const geo::Heights& heights) const {
    const double length = geo::length(to - from);
    if (length < kShortCurve) return;
    const Vec2 way = (to - from) * (1 / length), out = aside(way) * -1;  // the slab lies on its left
    for (const RoomBorder& b : borders_) {
      const double gap = dot(b.from - from, out), side = gap > 0 ? 1 : -1;
      if (std::abs(gap) < kNear || std::abs(gap) > kThickestWall || dot(b.out(), out) * side < 1 - 1e-4) continue;
      const double first = std::min(dot(b.from - from, way), dot(b.to - from, way)),
                   last = std::max(dot(b.from - from, way), dot(b.to - from, way));
      double start = std::max(first, 0.0), end = std::min(last, length);
      const auto isWall = [&](double along) {
        const double atEdge = side * std::min(kAtEdge, std::abs(gap) / 2);
        return std::ranges::all_of(  // in a room beside a wall, there may be a gap behind another one
            std::array{atEdge, gap * kOffMiddle, gap - atEdge},
            [&](double across) { return walls_.areAt(from + way * along + out * across, heights); });
      };
      if (end - start < kShortCurve || !isWall((start + end) / 2)) continue;
      if (first < 0 && first > -kThickestWall && isWall(first * kOffMiddle))
        start = first - kBeyond;  // around the corner
      if (last > length && last < length + kThickestWall && isWall(length + (last - length) * kOffMiddle))
        end = last + kBeyond;
      const Vec2 a = from + way * start, c = from + way * end, up = out * (gap + side * kBeyond);
      Ring ring{{a, -1}, {a + up, -1}, {c + up, -1}, {c, -1}};
      if (side < 0) std::ranges::reverse(ring);
      (side > 0 ? strips.more : strips.less).push_back(std::move(ring));
    }
  }

  struct Underside {
    geo::Frame plane;
    std::vector<Curve> curves{};     // of its edges
    std::vector<CurveLoop> loops{};  // the same, without holes through which nobody reaches
    Region region{};                 // seen from above; labels are numbers of curves
    Vec there(Vec2 p) const { return plumbOnto(plane, {p.u, p.v, 0}); }
  };
  Underside undersideOf(const Solid& solid, int face, const RoomSlab& slab) const {
    Underside under{std::get<Plane>(solid.surface(face)).frame};
    for (const int first : solid.loops(face)) {
      Ring ring;
      CurveLoop loop;
      for (const int h : solid.loop(first)) {
        loop.curves.push_back(solid.curveAlong(h));
        loop.origins.push_back(slab.sideAt(int(under.curves.size())));
        under.curves.push_back(loop.curves.back());
        const std::vector<Vec> points = under.curves.back().tessellate();
        for (std::size_t i = 0; i + 1 < points.size(); ++i)
          ring.push_back({flat(points[i]), int(under.curves.size()) - 1});
      }
      const bool isOuter = under.region.outer.empty();
      if ((area(ring) > 0) != isOuter) ring = walkedBack(ring);
      if (!isOuter && reach_ != RoomReach::ThroughHoles && !goesOnThrough(ring, under, slab)) continue;
      (isOuter ? under.region.outer : under.region.holes.emplace_back()) = std::move(ring);
      under.loops.push_back(std::move(loop));
    }
    return under;
  }
  // The lowest slab over a point, wherever the room ends. None: it sees the sky.
  std::optional<double> coverAt(Vec at) const {
    constexpr double kHighest = 100;
    std::optional<double> lowest;
    for (const RoomSlab& other : slabsAround(room_, {at, at + Vec{0, 0, kHighest}}))
      for (const SolidPtr& solid : other.getSolids())
        if (const double low = heightsIn(*solid, flat(at)).low; low > at.z && low < lowest.value_or(HUGE_VAL))
          lowest = low;
    return lowest;
  }
  // Through a floor, into the next storey of a stairwell or an atrium: something covers that further up, and no other
  // room begins there. Through a roof, up to what stands on walls around the hole, as a dormer does, or lies on it, as
  // glass does.
  bool goesOnThrough(const Ring& hole, const Underside& under, const RoomSlab& slab) const {
    Ring around = hole;
    if (area(around) < 0) around = walkedBack(around);
    const Vec2 middle = geo::pointIn({around, {}});
    const double thickness = slab.slab->getThickness() / std::abs(under.plane.z().z);
    const Vec at = under.there(middle) + Vec{0, 0, thickness + kShortCurve};
    const std::optional<double> cover = coverAt(at);
    if (!cover || findFootAt(room_, middle, {at.z - thickness, at.z + kLowRoof})) return false;
    if (!cast<RoofBase>(slab.slab)) return box_.max.z > at.z + kKneeHigh;
    if (*cover < at.z + kKneeHigh) return true;
    Outline edges;
    for (const geo::Side& s : hole) edges.add(under.there(s.at));
    bool hasWalls = false;
    walls_.eachNear(edges.grown(1), [&](const StandingWalls::Wall& w) {
      hasWalls |= w.plan.top + w.place.trf.origin.z > edges.min.z + kKneeHigh;
    });
    return hasWalls;
  }

  // --- what hangs above

  void takeAbove(const RoomSlab& slab, const Solid& solid, int face) {
    const Underside under = undersideOf(solid, face, slab);
    const Outline own = solid.outline();
    const double height = box_.max.z - own.min.z + 1;
    if (height <= kShortCurve) return;
    Strips strips;
    eachRing(under.region, [&](const Ring& ring) {
      for (const auto& [from, to] : sidesOf(ring)) {
        const Vec a = under.there(from), b = under.there(to);
        Outline edge;
        edge.add(a), edge.add(b);
        Outline near = box_;
        near.min.z = -HUGE_VAL, near.max.z = HUGE_VAL;
        if (near.grown(kBeyond).intersects(edge))
          addUpToBorder(strips, from, to, {edge.min.z - kStep, edge.max.z + slab.slab->getThickness() + kStep});
      }
    });
    if (strips.more.empty() && strips.less.empty()) {
      taken_.push_back(extrude(under.loops, {0, 0, 1}, height));
      return;
    }
    Arrangement plan(10 * kNear);
    plan.add(under.region, Arrangement::first);
    for (const Ring& ring : strips.more) plan.add(ring, Arrangement::first);
    for (const Ring& ring : strips.less) plan.add(ring, Arrangement::second);
    for (const Region& region : plan.regions([](int own, int gone) { return own > 0 && gone <= 0; })) {
      std::vector<CurveLoop> loops;
      eachRing(region, [&](const Ring& ring) { loops.push_back(drawn(ring, under, slab)); });
      taken_.push_back(extrude(loops, {0, 0, 1}, height));
    }
  }
  static CurveLoop drawn(const Ring& ring, const Underside& under, const RoomSlab& slab) {
    CurveLoop loop;
    const std::size_t n = ring.size();
    const auto isRound = [&](int label) {
      return label >= 0 && under.curves[std::size_t(label)].kind() != Curve::Kind::line;
    };
    if (under.plane.z().z < -1 + geo::kParallel) loop = drawnBack(ring, {under.there({})}, under.curves);
    else
      for (const auto& [here, next] : sidesOf(ring)) {
        const Vec a = under.there(here), b = under.there(next);
        loop.curves.push_back(Curve::unboundLine(a, b - a).bound(0, distance(a, b)));
      }
    // Which side each of them comes from: they begin at its corners.
    for (std::size_t i = 0, at = 0; i < loop.curves.size(); ++i) {
      const Vec2 from = flat(loop.curves[i].from());
      for (std::size_t k = 0; k < n; ++k)
        if (geo::length(ring[k].at - from) < geo::length(ring[at].at - from)) at = k;
      const int label = ring[at].label;
      Origin origin = slab.sideAt(std::max(label, 0));
      if (isRound(label) && loop.curves[i].kind() == Curve::Kind::line) origin.part += int(i) + 1;
      loop.origins.push_back(origin);
    }
    return loop;
  }

  // --- what lies on the foot of the room

  // Stages, raised floors and finishes, and floors that rise from the foot, as in a lecture hall. What leaves less room
  // above it than below is a lid, as over a plenum, and so is a floor on which another room stands, or that is the
  // roof.
  bool isStoodUpon(const RoomSlab& slab, const Solid& solid) const {
    const double foot = box_.min.z, head = solid.outline().max.z;
    geo::Heights under;
    for (int face = 0; face < solid.faces(); ++face) {
      if (!looksDown(solid, face)) continue;
      if (!isFlat(solid, face)) under.add({head, head});
      for (const int h : solid.loop(solid.loops(face)[0])) {
        const double height = solid.corners[std::size_t(solid.halves[std::size_t(h)].from)].z;
        under.add({height, height});
      }
    }
    if (cast<RoofBase>(slab.slab)) return under.high < foot + kLowRoof;
    const double below = under.high - foot, above = box_.max.z - head;
    if (under.low < foot + kShortCurve) return above > std::min(below, kStage) || !isClosedBelow(solid);
    if (below > kStage || above < below) return false;
    const Outline box = solid.outline();
    const Vec2 middle = flat((box.min + box.max) / 2);
    if (findFootAt(room_, middle, {std::max(head - kStep, foot + kShortCurve), head + kStep})) return false;
    const bool isThick = slab.slab->getThickness() > kStep;
    return below < kStep || !isThick || coverAt({middle.u, middle.v, head + kShortCurve});
  }
  static bool isInnerEdge(const Solid& solid, int half) {
    return looksDown(solid, solid.halves[std::size_t(half ^ 1)].face);
  }
  // Nobody walks under a stage, nor under a floor that ends at walls wherever it is higher.
  bool isClosedBelow(const Solid& solid) const {
    const Circuit* circuit = room_.getCircuit();
    for (int face = 0; face < solid.faces(); ++face) {
      if (!looksDown(solid, face)) continue;
      for (const int h : solid.loop(solid.loops(face)[0])) {
        const Curve edge = solid.curveAlong(h);
        const Vec from = edge.from(), to = edge.to();
        if (std::max(from.z, to.z) < box_.min.z + kStage || isInnerEdge(solid, h)) continue;
        const Vec2 way = flat(to) - flat(from);
        if (geo::length(way) < kShortCurve) continue;
        const Vec2 beyond = flat((from + to) / 2) + aside(unit(way)) * kBeyond;  // seen from above, it runs clockwise
        if (circuit && circuit->contains(beyond)) return false;
      }
    }
    return true;
  }
  void takeItself(const RoomSlab& slab, const Solid& solid) {
    const ElementId id = slab.place.idOf(*slab.slab);
    taken_.push_back(toolOf(id, solid, false));
    if (!isClosedBelow(solid)) return;
    for (int face = 0; face < solid.faces(); ++face) {
      if (!looksDown(solid, face) || !isFlat(solid, face)) continue;
      CurveLoop loop;
      double highest = -HUGE_VAL;
      for (const int h : solid.loop(solid.loops(face)[0])) {
        loop.curves.push_back(solid.curveAlong(h));
        loop.origins.push_back(slab.sideAt(int(loop.origins.size())));
        highest = std::max(highest, loop.curves.back().from().z);
      }
      const double hollow = highest - box_.min.z;
      if (hollow > kShortCurve) taken_.push_back(extrude(std::array{loop}, {0, 0, -1}, hollow + 1));
    }
  }

  void take(const RoomSlab& slab) {
    for (const SolidPtr& solid : slab.getSolids()) {
      if (isStoodUpon(slab, *solid)) {
        if (reach_ != RoomReach::ToSlabs) takeItself(slab, *solid);
        continue;
      }
      bool isPlain = true;
      for (int face = 0; face < solid->faces(); ++face) isPlain &= !looksDown(*solid, face) || isFlat(*solid, face);
      if (const SolidPtr above = isPlain ? nullptr : allAbove(slab)) {
        taken_.push_back(toolOf(slab.place.idOf(*slab.slab), *above, false));
        continue;
      }
      for (int face = 0; face < solid->faces(); ++face)
        if (looksDown(*solid, face) && isFlat(*solid, face)) takeAbove(slab, *solid, face);
      if (!isPlain) taken_.push_back(toolOf(slab.place.idOf(*slab.slab), *solid, false));
    }
  }
  SolidPtr allAbove(const RoomSlab& slab) const {  // of a barrel or a cone
    const auto* roof = cast<RoofBase>(slab.slab);
    try {
      const SolidPtr above = roof ? roof->getAllAbove(box_.max.z - slab.place.trf.origin.z + 1) : nullptr;
      return above && slab.place.link ? above->transformed(slab.place.trf) : above;
    } catch (const GeometryError&) { return nullptr; }
  }

public:
  Taking(const RoomElem& room, std::span<const CurveLoop> foot, const Outline& box, RoomReach reach)
      : room_(room),
        box_(box),
        reach_(reach),
        slabs_(slabsAround(room, box)),
        walls_(room.document(), [plan = room.getPlanKey()](const Element& e) { return RoomBounds::stands(e, plan); }) {
    for (const CurveLoop& loop : foot)
      for (const Curve& c : loop.curves) {
        const std::vector<Vec> points = c.tessellate();
        for (std::size_t i = 1; i < points.size(); ++i)
          if (const RoomBorder b{flat(points[i - 1]), flat(points[i])}; geo::length(b.to - b.from) > kNear)
            borders_.push_back(b);
      }
  }
  std::vector<SolidPtr> run() {
    for (const RoomSlab& slab : slabs_)
      if (slab.getBox().max.z > box_.min.z + kShortCurve) take(slab);
    return std::move(taken_);
  }
};

}  // namespace

std::vector<SolidPtr> takenBySlabs(const RoomElem& room, std::span<const CurveLoop> foot, const Outline& box,
                                   RoomReach reach) {
  return Taking(room, foot, box, reach).run();
}

}  // namespace Vantrel::Engine
