/*
 * Turns the description of what a point is hosted on into a frame in the model, and a wanted place
 * back into such a description. Both directions look up the host element first and then its plane,
 * curve, face or point, by kind. Where two things cross there may be several places, and the one
 * nearest to a given point is taken. Hosts that cannot be found give no frame, and moving then
 * returns the description unchanged.
 */
#include "engine/points/PointHost.h"
#include "engine/document/ADocument.h"
#include "engine/points/ReferencePoint.h"
#include "engine/sketches/FollowingCurve.h"
#include "engine/solids/feature.h"

namespace Vantrel::Engine {

using geo::Frame, geo::Vec;

static const Element* elementOf(const ADocument& document, const geo::Reference& r) {
  return r.path.empty() ? nullptr : document.find(r.path[0]);
}

// --- faces

static std::optional<geo::Located> faceAt(const ADocument& document, const geo::Reference& r) {
  // Requires a name as well as an element, and refuses a result that is not a face, so callers can
  // use found->face as an index.
  const Element* e = elementOf(document, r);
  std::optional<geo::Located> found = e && r.name ? geo::locate(e->getGeometry(), r) : std::nullopt;
  return found && found->face >= 0 ? found : std::nullopt;
}

// --- where two things cross

namespace {
struct Nearest {
  Vec to;
  std::optional<Frame> frame{};
  double distance = 0;
  // The first offer is accepted at any distance; later ones must be strictly nearer, so on a tie
  // the earlier one stays.
  void offer(const Frame& f) {
    if (const double d = geo::distance(f.origin, to); !frame || d < distance) {
      frame = f;
      distance = d;
    }
  }
};
}  // namespace

static std::optional<Frame> crossing(const ADocument& document, const geo::Reference& edge, const geo::Reference& face,
                                     bool orientWithEdge, const Vec& near) {
  const auto curve = curveAt(document, edge);
  const auto found = faceAt(document, face);
  // The solid is intersected in its own coordinates, so the curve is carried there; without an
  // inverse there is no crossing.
  const auto inside = found ? found->trf.inverse() : std::nullopt;
  if (!curve || !inside) return {};
  Nearest nearest{near};
  const geo::Solid& solid = found->solid();
  // One name can stand for several pieces of a face, and each is tried. Hits are taken on the
  // piece's surface, so those beyond its boundary have to be dropped.
  for (const int piece : geo::find(solid, *face.name))
    for (const geo::Hit& hit : solid.hits(piece, curve->transformed(*inside)))
      if (solid.where(piece, hit.uv).at != geo::Place::outside) {
        const Frame onFace = touching(*found, piece, hit.uv);
        // The curve is still in model coordinates here, as is the frame's origin, so its direction
        // needs no transforming.
        const Vec way = curve->at(curve->closest(onFace.origin).parameter).d1;
        nearest.offer(orientWithEdge ? Frame::onNormal(onFace.origin, way) : onFace);
      }
  return nearest.frame;
}
static std::optional<Frame> crossing(const ADocument& document, const geo::Reference& first,
                                     const geo::Reference& second, const Vec& near) {
  const auto a = curveAt(document, first), b = curveAt(document, second);
  if (!a || !b) return {};
  Nearest nearest{near};
  const geo::Crossings all = intersect(*a, *b);
  // The normal follows the first curve, so swapping the two references turns the frame.
  for (const geo::Crossing& c : all.points) nearest.offer(Frame::onNormal(c.point, a->at(c.a).d1));
  return nearest.frame;
}

// --- all kinds

std::optional<Frame> PointHost::getFrame(const ADocument& document, const Vec& near) const {
  // Kinds with two references also need the first one's element here; the second is looked up in
  // crossing. The near point matters only to those two kinds.
  const Element* host = elementOf(document, on);
  if (!host) return {};
  switch (kind) {
    case Nothing:
      return {};
    case OnPlane: {
      const auto plane = host->getPlane();
      // The offset lifts the origin off the plane, while the axes stay those of the plane.
      return plane ? std::optional(Frame{plane->at({u, v}, offset), plane->x, plane->y}) : std::nullopt;
    }
    case OnCurve: {
      const auto curve = curveAt(document, on);
      if (!curve) return {};
      // The location is turned into a parameter on the curve as it is now, so the point follows
      // when the curve changes.
      const geo::Curve::Jet here = curve->at(location.parameterOn(*curve));
      return Frame::onNormal(here.point, here.d1);
    }
    case OnFace: {
      const auto found = faceAt(document, on);
      return found ? std::optional(touching(*found, found->face, {u, v})) : std::nullopt;
    }
    case CurveAndFace:
      return crossing(document, on, other, orientWithEdge, near);
    case TwoCurves:
      return crossing(document, on, other, near);
    case FromPoint: {
      const auto* point = cast<ReferencePoint>(host);
      // Here u, v and offset are distances along the model's axes: from a point at (1, 2, 3), the
      // values 1, 0 and 2 lead to (2, 2, 5).
      return point ? std::optional(Frame{geo::toVec(point->position) + Vec{u, v, offset}}) : std::nullopt;
    }
  }
  return {};
}

// Works against getFrame: it picks the values from which that would give the wanted place, or the
// nearest one the host allows. The kinds for crossings have no such values and come back as they
// were.
PointHost PointHost::movedTo(const ADocument& document, const Vec& point) const {
  PointHost moved = *this;
  const auto place = [&](double x, double y, double z) {
    moved.u = x;
    moved.v = y;
    moved.offset = z;
  };
  const Element* host = elementOf(document, on);
  if (!host) return moved;
  if (kind == OnPlane) {
    if (const auto plane = host->getPlane()) place(plane->in(point).u, plane->in(point).v, plane->height(point));
  } else if (kind == OnCurve) {
    // The point slides to the closest place on the curve, and the old location makes the new one
    // from that parameter.
    if (const auto curve = curveAt(document, on)) moved.location = location.at(*curve, curve->closest(point).parameter);
  } else if (kind == OnFace) {
    const auto found = faceAt(document, on);
    const auto inside = found ? found->trf.inverse() : std::nullopt;
    const auto uv = inside ? found->solid().project(found->face, inside->point(point)) : std::nullopt;
    // A point on a face cannot leave it, so the wanted place is projected and no offset is kept.
    if (uv) place(uv->u, uv->v, 0);
  } else if (kind == FromPoint) {
    if (const auto* from = cast<ReferencePoint>(host)) {
      // The inverse of the sum in getFrame: wanted (2, 2, 5) from (1, 2, 3) stores 1, 0 and 2.
      const Vec way = point - geo::toVec(from->position);
      place(way.x, way.y, way.z);
    }
  }
  return moved;
}

}  // namespace Vantrel::Engine
