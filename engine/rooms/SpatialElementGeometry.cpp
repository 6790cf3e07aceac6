#include "engine/rooms/SpatialElementGeometry.h"
#include <algorithm>
#include <cmath>
#include "engine/curtains/CurtaSystem.h"
#include "engine/links/TxlLink.h"
#include "engine/rooms/roomSolid.h"
#include "engine/rooms/StandingWalls.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/solids/extrusion.h"
#include "engine/walls/VWall.h"

namespace Vantrel::Engine {

namespace {

using geo::Vec, geo::Vec2, geo::Frame, geo::Solid;

geo::SurfacePoint middleOf(const Solid& solid, int face) {
  const auto [least, most] = solid.envelope(face);
  return solid.at(face, (least + most) * 0.5);
}

// What a face lies on, as far as faces can be compared: a plane, or a cylinder.
struct Ground {
  Frame frame;            // of a plane, z points out of the solid; of a cylinder, it is the axis
  double radius = 0;      // 0: a plane
  Vec normal{};           // of the face, in its middle
  bool isHollow = false;  // it looks at the axis
  Vec across(Vec from) const { return from - frame.z() * dot(from, frame.z()); }
};
std::optional<Ground> groundOf(const Solid& solid, int face) {
  const geo::Surface surface = solid.surface(face);
  if (const auto* plane = std::get_if<geo::Plane>(&surface)) return Ground{plane->frame, 0, plane->frame.z()};
  const auto* round = std::get_if<geo::Cylinder>(&surface);
  if (!round) return {};
  const auto [point, du, dv, normal] = middleOf(solid, face);
  return Ground{round->frame, round->radius, normal, dot(normal, point - round->frame.origin) < 0};
}

// Where faces are drawn flat to be compared. A round one is seen from the front, in sectors that are less than half
// round; what lies before or behind it goes to it along the radius.
struct Canvas {
  Frame plane;
  double radius = 0;
  double turn = 0, half = 0;  // of a sector: where its middle is from that of the face, and how far it goes from there
  Frame axis{};               // z is that of the cylinder, x leads to the middle of the face

  std::vector<Vec2> flat(const std::vector<Vec>& points) const {
    std::vector<Vec2> all;
    if (!radius) {
      for (const Vec p : points) all.push_back(plane.in(p));
      return all;
    }
    std::vector<double> angles;  // they go on where a full turn is over
    for (const Vec p : points) {
      const Vec2 at = axis.in(p);
      const double angle = std::atan2(at.v, at.u), before = angles.empty() ? angle : angles.back();
      angles.push_back(before + std::remainder(angle - before, 2 * geo::kPi));
    }
    const auto [least, most] = std::minmax_element(angles.begin(), angles.end());
    const double middle = (*least + *most) / 2, turns = middle - std::remainder(middle, 2 * geo::kPi);
    const double sense = dot(plane.x, axis.y * std::cos(turn) - axis.x * std::sin(turn));
    for (std::size_t i = 0; i < points.size(); ++i) {
      const double angle = std::clamp(angles[i] - turns - turn, -half, half);
      all.push_back({sense * radius * std::sin(angle), dot(points[i] - plane.origin, plane.y)});
    }
    return all;
  }
  double depth() const { return radius * (1 - std::cos(half)); }
};

std::vector<Canvas> canvasesFor(const Solid& solid, int face) {
  constexpr double kWidest = 2;
  const std::optional<Ground> ground = groundOf(solid, face);
  if (!ground) return {};
  if (!ground->radius) return {Canvas{ground->frame}};
  const Vec up = ground->frame.z(), to = ground->isHollow ? -ground->normal : ground->normal;
  const auto [least, most] = solid.envelope(face);
  const Frame axis{ground->frame.origin, to, cross(up, to)};
  const double width = most.u - least.u, count = std::ceil(width / kWidest);
  std::vector<Canvas> all;
  for (int i = 0; i < int(count); ++i) {
    const double turn = width * ((i + 0.5) / count - 0.5);
    const Vec radial = axis.x * std::cos(turn) + axis.y * std::sin(turn);
    const Vec front = ground->isHollow ? -radial : radial;
    all.push_back(
        {{axis.origin + radial * ground->radius, cross(up, front), up}, ground->radius, turn, width / count / 2, axis});
  }
  return all;
}

// Counterclockwise, from whichever side the face is seen.
void draw(geo::Arrangement& on, const Canvas& canvas, const Solid& solid, int face, geo::Arrangement::Shape shape) {
  bool isOuter = true;
  for (const int first : solid.loops(face)) {
    std::vector<Vec> corners;
    for (const int h : solid.loop(first)) {
      const std::vector<Vec> points = solid.curveAlong(h).tessellate(geo::kSag / 10);
      corners.insert(corners.end(), points.begin(), points.end() - 1);
    }
    geo::Ring ring;
    for (const Vec2 p : canvas.flat(corners)) ring.push_back({p});
    if ((area(ring) > 0) != isOuter) std::reverse(ring.begin(), ring.end());
    on.add(ring, shape);
    isOuter = false;
  }
}

// A piece of a face, as the face of a thin solid. Slivers are none: no solid is that thin.
constexpr double kLeastPiece = geo::kNear;
void addPiece(std::vector<geo::Extract>& pieces, const Canvas& canvas, const geo::Region& region, const Solid& of) {
  constexpr double kThin = 0.01;
  const double depth = canvas.radius ? canvas.depth() + kThin : 0;
  const Vec out = canvas.plane.z();
  Frame start = canvas.plane;
  start.origin = start.origin + out * depth;
  const geo::Ring outer = turnsOf(region.outer);
  if (std::abs(area(outer)) < kLeastPiece) return;
  std::vector<geo::CurveLoop> loops{drawnBack(outer, start, {})};
  for (const geo::Ring& hole : region.holes)
    if (const geo::Ring turns = turnsOf(hole); std::abs(area(turns)) > kLeastPiece)
      loops.push_back(drawnBack(turns, start, {}));
  geo::SolidPtr piece = extrude(loops, -out, 2 * depth + kThin);
  if (canvas.radius) piece = combine(of, std::vector{piece}, geo::Combine::intersect);
  const auto isOf = [&](const Ground& g) {
    return canvas.radius ? std::abs(g.radius - canvas.radius) < geo::kNear &&
                               length(g.across(g.frame.origin - canvas.axis.origin)) < geo::kNear
                         : !g.radius && dot(g.normal, out) > 0.999;
  };
  for (int f = 0; f < piece->faces(); ++f)
    if (const auto own = groundOf(*piece, f); own && isOf(*own))
      pieces.push_back(geo::Extract::own({.shape = piece}).ofFace(f));
}

// The pieces of a face that these others cover, or those that they leave free. What is taken is no piece any more.
std::vector<geo::Extract> piecesOf(const Solid& solid, int face, const std::vector<geo::Extract>& others, bool covered,
                                   const std::vector<geo::Extract>& taken = {}) {
  std::vector<geo::Extract> pieces;
  for (const Canvas& canvas : canvasesFor(solid, face)) {
    geo::Arrangement all(10 * geo::kNear);
    draw(all, canvas, solid, face, geo::Arrangement::first);
    for (const geo::Extract& e : others) draw(all, canvas, e.solid(), e.face, geo::Arrangement::second);
    geo::Arrangement gone(10 * geo::kNear);
    for (const geo::Extract& e : taken) draw(gone, canvas, e.solid(), e.face, geo::Arrangement::first);
    const std::vector<geo::Region> before = gone.regions([](int by, int) { return by > 0; });
    for (const geo::Region& r : all.regions([&](int own, int by) { return own > 0 && (by > 0) == covered; }))
      for (const geo::Region& left : before.empty() ? std::vector{r} : subtract(r, before))
        if (area(left) >= geo::kShortCurve) addPiece(pieces, canvas, left, solid);
  }
  return pieces;
}

// How one face lies beside another in parallel. None: it does not.
struct Beside {
  double distance;
  bool looksBack;  // at the other one
};
std::optional<Beside> findBeside(const Ground& face, const Ground& other) {
  constexpr double kParallel = 0.9999;
  if (!face.radius != !other.radius || std::abs(dot(face.frame.z(), other.frame.z())) < kParallel) return {};
  if (!face.radius) return Beside{std::abs(face.frame.height(other.frame.origin)), dot(face.normal, other.normal) < 0};
  if (length(face.across(other.frame.origin - face.frame.origin)) > 10 * geo::kNear) return {};
  return Beside{std::abs(face.radius - other.radius), face.isHollow != other.isHollow};
}

// How far a nearly level face lies from the level one that it looks at, where it comes closest.
std::optional<double> findDepth(const Ground& face, const Ground& other, const Solid& solid, int number) {
  constexpr double kGentle = 0.995;  // the cosine of 10 %
  if (face.radius || other.radius || std::abs(face.normal.z) < kGentle || -dot(face.normal, other.normal) < kGentle)
    return {};
  double least = INFINITY;
  for (const int first : solid.loops(number))
    for (const int h : solid.loop(first))
      least = std::min(least, std::abs(face.frame.height(solid.curveAlong(h).from())));
  return least;
}

constexpr double kTouches = 10 * geo::kNear;

// What bounds a room at one of its faces.
struct Behind {
  const Element* element;  // whose shape lies there
  LinkElementId known;     // under which it is told
  ModelPlace place;
  Standpoint when{};       // the room looks at it
  double most = kTouches;  // so far its faces may lie off that of the room
  geo::Extract getShape(ADocument& document) const {
    const auto* host = cast<HostObj>(element);
    geo::Extract shape{host ? host->getShapeAt(when) : element->getGeometry(), place.path};
    shape.path.push_back(element->id());
    shape.wanted = {Tarsil::DB::DetailLevels::Fine, true};
    shape.document = WeakPointer(&document);
    return shape;
  }
};

// The same solid where it stands. References find its faces in the shape that it has there.
geo::Extract placedBy(const geo::Extract& solid, const geo::Trf& trf) {
  if (trf.isNear({})) return solid;
  geo::Node node = *solid.node;
  node.shape = solid.solid().transformed(trf);
  geo::Extract placed = solid;
  placed.rep = std::make_shared<const geo::Rep>(geo::Rep{{std::move(node)}});
  placed.node = &placed.rep->nodes[0];
  return placed;
}

// What there is along a face of the room, not farther off than it may be; the nearest first that looks into the room.
// Of a slab that touches the foot of the room, all is its floor: also what falls to a drain, or is sunk for a shower.
struct Along {
  geo::Extract face;
  Beside place;
};
std::vector<Along> findAlong(ADocument& document, const Behind& behind, const Solid& room, int face) {
  constexpr double kSunk = 1;
  const auto ground = groundOf(room, face);
  std::vector<Along> all, sunk;
  if (!ground) return all;
  const auto look = [&](const geo::Extract& own, const geo::Trf& trf) {
    if (!std::holds_alternative<geo::SolidPtr>(own.node->shape)) return;
    const geo::Extract solid = placedBy(own, trf);
    for (int f = 0; f < solid.solid().faces(); ++f) {
      const auto other = groundOf(solid.solid(), f);
      if (!other) continue;
      const auto place = findBeside(*ground, *other);
      const auto depth = findDepth(*ground, *other, solid.solid(), f);
      if (place && place->distance <= behind.most) all.push_back({solid.ofFace(f), *place});
      else if (depth && *depth < kSunk) sunk.push_back({solid.ofFace(f), {*depth, true}});
    }
  };
  eachPiece(behind.getShape(document), look, behind.place.trf);
  const auto isBefore = [](const Along& a, const Along& b) {
    return std::pair(!a.place.looksBack, a.place.distance) < std::pair(!b.place.looksBack, b.place.distance);
  };
  std::ranges::stable_sort(all, isBefore);
  std::ranges::stable_sort(sunk, isBefore);
  const bool touches = !all.empty() && all[0].place.looksBack;
  if (!sunk.empty() && (touches || sunk[0].place.distance <= behind.most))
    all.insert(touches ? all.end() : all.begin(), sunk.begin(), sunk.end());
  return all;
}

// All that is made for an element and shown in its place: of a curtain wall its grid, and the panels and mullions
// there.
void eachPart(const Element& whole, FunctionRef<void(const Element&)> f) {
  kvx::set<ElementId> parts;
  whole.document().elements().eachUser(whole.id(), [&](const Element& user, const Field& link) {
    if (link.traits.link == Link::PartOf) parts.insert(user.id());
  });
  for (const ElementId id : parts) {
    const Element& part = whole.document().at<Element>(id);
    f(part);
    eachPart(part, f);
  }
}

LinkElementId knownAs(const Element& e, const ModelPlace& place) {
  return place.link ? LinkElementId(place.link->id(), e.id()) : LinkElementId(e.id());
}

// Of a stacked wall, the plan of rooms knows the part at its height alone; a curtain wall is there as thin as its line.
std::vector<Behind> findBehind(const RoomElem& room, const geo::Origin& side, bool isWithinWalls) {
  constexpr double kFrame = 1;
  const auto [e, place] = Bounding::find(room.document(), side);
  const Standpoint when = place.link ? Standpoint() : room.getPlanKey().when();
  if (!e) return {};
  const auto known = [&place = place](const Element& own) { return knownAs(own, place); };
  const auto* wall = cast<VWall>(e);
  std::vector<Behind> all;
  if (cast<CurtaSystem>(e))
    eachPart(*e, [&](const Element& part) { all.push_back({&part, known(*e), place, when, kFrame}); });
  else if (!wall) all.push_back({e, known(*e), place, when});
  if (!wall) return all;
  const double most = isWithinWalls ? kThickestWall : kTouches;  // there, their faces lie before those of the room
  const auto* whole = e->document().find<VWall>(wall->getWholeId());
  if (whole && whole->isStacked())
    for (const VWall* part : whole->getParts()) all.push_back({part, known(*part), place, when, most});
  else if (wall->getWidth() > 0) all.push_back({wall, known(*wall), place, when, most});
  else eachPart(*wall, [&](const Element& part) { all.push_back({&part, known(*wall), place, when, kFrame}); });
  if (all.empty()) all.push_back({wall, known(*wall), place, when});
  return all;
}

}  // namespace

std::vector<SpatialElementBoundarySubface> SpatialElementGeometryResults::at(const geo::Extract& face) const {
  const bool isOwn = face.face >= 0 && face.node && std::holds_alternative<geo::SolidPtr>(face.node->shape) &&
                     &face.solid() == &solid.solid();
  return isOwn ? subfaces[std::size_t(face.face)] : std::vector<SpatialElementBoundarySubface>();
}

Owner<SpatialElementGeometryResults> SpatialElementGeometryCalculator::calculate(const RoomElem& room) const {
  ADocument& document = room.document();
  const geo::SolidPtr shape = canCalculate(room) ? room.getSolid(options.getLocation()) : nullptr;
  if (!shape) return nullptr;
  Owner<SpatialElementGeometryResults> results(
      new SpatialElementGeometryResults{geo::Extract::own({.shape = shape}), {}});
  const geo::Outline box = shape->outline().grown(geo::kShortCurve);
  std::vector<Behind> slabs;
  for (const RoomSlab& s : slabsAround(room, box))
    slabs.push_back({s.slab, knownAs(*s.slab, s.place), s.place, s.when});
  const bool isWithinWalls = options.location == Tarsil::DB::SpatialElementBoundaryLocation::Center;
  for (int f = 0; f < shape->faces(); ++f) {
    auto& own = results->subfaces.emplace_back();
    const double rise = middleOf(*shape, f).normal.z;
    const SubfaceType type = rise < -geo::kNear  ? SubfaceType::Bottom
                             : rise > geo::kNear ? SubfaceType::Top
                                                 : SubfaceType::Side;
    const geo::Extract whole = results->solid.ofFace(f);
    const std::vector<Behind> behind = type == SubfaceType::Side ? findBehind(room, shape->origin(f), isWithinWalls)
                                                                 : slabs;
    for (const Behind& b : behind) {
      const std::vector<Along> along = findAlong(document, b, *shape, f);
      if (along.empty() || !along[0].place.looksBack) continue;
      std::vector<geo::Extract> faces;  // in corners, a boundary within walls goes on where only their outer faces do
      for (const Along& a : along) faces.push_back(a.face);
      std::vector<geo::Extract> taken;  // mullions hold the panels, which reach into them
      const geo::Outline reach = along[0].face.solid().outline().grown(b.most + geo::kShortCurve);
      for (const SpatialElementBoundarySubface& s : own)
        if (s.element == b.known && reach.intersects(s.elementFace.solid().outline())) taken.push_back(s.subface);
      for (const geo::Extract& piece : piecesOf(*shape, f, faces, true, taken))
        own.push_back({b.known, true, type, whole, piece, along[0].face});
    }
    if (type == SubfaceType::Side && !behind.empty() && own.empty())  // a line that only separates rooms
      own.push_back({behind[0].known, false, type, whole, whole, {}});
    if (!options.storeFreeBoundaryFaces) continue;
    std::vector<geo::Extract> bounded;
    for (const SpatialElementBoundarySubface& s : own) bounded.push_back(s.subface);
    for (const geo::Extract& piece : piecesOf(*shape, f, bounded, false))
      own.push_back({LinkElementId(ElementId()), false, type, whole, piece, {}});
  }
  return results;
}

}  // namespace Vantrel::Engine
