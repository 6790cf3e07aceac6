#include "engine/rooms/SpatialElementGeometry.h"
#include "engine/slabs/Slab.h"
#include "engine/solids/extent.h"
#include "engine/solids/extrusion.h"

namespace Vantrel::Engine {

namespace {

using geo::Vec, geo::Frame, geo::Solid;

std::optional<Frame> planeOf(const Solid& solid, int face) {
  const geo::Surface surface = solid.surface(face);
  const auto* plane = std::get_if<geo::Plane>(&surface);
  return plane ? std::optional(plane->frame) : std::nullopt;
}

// A face as it is drawn on a plane: counterclockwise, from whichever side it is seen.
void draw(geo::Arrangement& on, const Frame& plane, const Solid& solid, int face, geo::Arrangement::Shape shape) {
  bool isOuter = true;
  for (const int first : solid.loops(face)) {
    geo::Ring ring;
    for (const int h : solid.loop(first)) {
      const std::vector<Vec> points = solid.curveAlong(h).tessellate(geo::kSag / 10);
      for (std::size_t i = 0; i + 1 < points.size(); ++i) ring.push_back({plane.in(points[i])});
    }
    if ((area(ring) > 0) != isOuter) std::reverse(ring.begin(), ring.end());
    on.add(ring, shape);
    isOuter = false;
  }
}

// The pieces that two faces in one plane share, each as the face of a thin solid.
std::vector<geo::Extract> sharedBy(const Solid& a, int faceOfA, const Solid& b, int faceOfB) {
  constexpr double kThin = 0.01;
  const Frame plane = *planeOf(a, faceOfA);
  geo::Arrangement both(10 * geo::kNear);
  draw(both, plane, a, faceOfA, geo::Arrangement::first);
  draw(both, plane, b, faceOfB, geo::Arrangement::second);
  std::vector<geo::Extract> pieces;
  for (const geo::Region& r : both.regions([](int inA, int inB) { return inA > 0 && inB > 0; })) {
    if (area(r) < geo::kShortCurve) continue;
    std::vector<geo::CurveLoop> loops{drawnBack(r.outer, plane, {})};
    for (const geo::Ring& hole : r.holes) loops.push_back(drawnBack(hole, plane, {}));
    const geo::SolidPtr piece = extrude(loops, -plane.z(), kThin);
    for (int f = 0; f < piece->faces(); ++f)
      if (const auto own = planeOf(*piece, f); own && dot(own->z(), plane.z()) > 0.999)
        pieces.push_back(geo::Extract::own({.shape = piece}).ofFace(f));
  }
  return pieces;
}

// The face of an element that looks into the room at one of its faces, and how far behind that it lies.
struct Opposite {
  geo::Extract face;
  double distance;
};
std::optional<Opposite> findOpposite(const Element& e, const Solid& room, int face, double most) {
  const auto plane = planeOf(room, face);
  const geo::RepPtr rep = e.getGeometry();
  std::optional<Opposite> nearest;
  if (!plane || !rep) return nearest;
  for (const geo::Node& node : rep->nodes) {
    const auto* held = std::get_if<geo::SolidPtr>(&node.shape);
    if (!held || !*held) continue;
    for (int f = 0; f < (*held)->faces(); ++f) {
      const auto other = planeOf(**held, f);
      if (!other || dot(other->z(), plane->z()) > -0.9999) continue;
      const double away = std::abs(plane->height(other->origin));
      if (away > most || (nearest && nearest->distance <= away)) continue;
      geo::Extract found{rep, {e.id()}, &node, f};
      found.wanted.references = true;
      found.document = WeakPointer(&e.document());
      nearest = Opposite{found, away};
    }
  }
  return nearest;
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
  std::vector<const Element*> slabs;
  document.elements().each(classOf<Slab>(), [&](const Element& e) {
    if (static_cast<const Slab&>(e).boundsRooms && box.intersects(e.getExtent())) slabs.push_back(&e);
  });
  for (int f = 0; f < shape->faces(); ++f) {
    auto& own = results->subfaces.emplace_back();
    const auto plane = planeOf(*shape, f);
    const double rise = plane ? plane->z().z : 0;
    const SubfaceType type = rise < -geo::kNear  ? SubfaceType::Bottom
                             : rise > geo::kNear ? SubfaceType::Top
                                                 : SubfaceType::Side;
    const geo::Extract whole = results->solid.ofFace(f);
    // Within walls, their faces lie before those of the room.
    const double most = options.location == Tarsil::DB::SpatialElementBoundaryLocation::Center ? 5 : 10 * geo::kNear;
    const Element* behind = document.find(shape->origin(f).source);
    for (const Element* e : type == SubfaceType::Side ? std::vector{behind} : slabs) {
      if (!e) continue;
      const auto opposite = findOpposite(*e, *shape, f, type == SubfaceType::Side ? most : 10 * geo::kNear);
      if (opposite)
        for (const geo::Extract& piece : sharedBy(*shape, f, opposite->face.solid(), opposite->face.face))
          own.push_back({LinkElementId(e->id()), true, type, whole, piece, opposite->face});
      else if (type == SubfaceType::Side) own.push_back({LinkElementId(e->id()), false, type, whole, whole, whole});
    }
  }
  return results;
}

}  // namespace Vantrel::Engine
